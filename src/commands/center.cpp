// center.cpp: CENTER: marks the centre of a circle or an arc as the dimension style tells.
#include "commands/command.h"
#include "commands/table.h"
#include "database/dim_style.h"
#include "database/drawing.h"
#include "entities/arc.h"

#include <cmath>

namespace {

class Center : public QmStepCommand {
public:
    explicit Center(QmWindow& window) : QmStepCommand(window, Steps, {}) { hides_crosshair = hides_snaps = true; }

    bool Start(int32_t) override {
        Ask(1);
        return true;
    }
    void Finish() override {
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
    }

private:
    static const QmCmdStep Steps[1];

    void ShowPickbox(const CGePoint& cursor) { DrawPickbox(cursor); }
    void Pick(const CGePoint& at) {
        CGeCircle circle;
        if (EntGetCircle(PickAt(at), circle)) Mark(circle);
    }

    void Mark(const CGeCircle& circle) {
        Stop();
        const double mark = GetView().drawing->dim_styles->GetActive()->set.center_mark, size = std::fabs(mark);
        if (size == 0) return;
        const auto draw = [&](double x0, double y0, double x1, double y1) {
            // The host hears of each line, and may close the drawing.
            if (QmDbBlock* const space = window.GetBlock())
                Commit(space->AddLine(circle.center + CGePoint(x0, y0), circle.center + CGePoint(x1, y1)));
        };
        draw(-size, 0, size, 0);
        draw(0, -size, 0, size);
        // A negative size asks for lines beyond the outline, too.
        const double from = 2 * size, to = circle.radius + size;
        if (mark > 0 || from >= circle.radius) return;
        draw(-from, 0, -to, 0);
        draw(from, 0, to, 0);
        draw(0, -from, 0, -to);
        draw(0, from, 0, to);
    }
};

const QmCmdStep Center::Steps[1] = {{1, u"DIMRAD_SELARC", &Center::Pick, &Center::ShowPickbox}};

}  // namespace

QmCommand* CmdMakeCenter(QmWindow& window) { return new Center(window); }
