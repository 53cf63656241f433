// viewport.cpp: VPORT: a window in a layout through which the model is seen.
#include "commands/box.h"
#include "commands/table.h"

namespace {

class Viewport : public QmBoxCommand {
public:
    explicit Viewport(QmWindow& window) : QmBoxCommand(window) { wants_points = true; }

private:
    /// Shows all of the model. In the model itself there can be none, and the command waits on.
    void Take(const CGeRect& box) override {
        constexpr double to_fit = 0;
        QmDbEntity* const made = GetSpace().AddViewport(box, {}, to_fit, 0);
        if (!made) return;
        Commit(made);
        Stop();
    }
};

}  // namespace

QmCommand* CmdMakeViewport(QmWindow& window) { return new Viewport(window); }
