// face.cpp: 3DFACE: a triangle or a quadrilateral, as it is seen from above.
#include "entities/face.h"
#include "commands/command.h"
#include "commands/prompt.h"
#include "commands/table.h"

namespace {

// Gathers corners in points and makes the entity only when the last one is in, so a run that ends
// early leaves nothing in the drawing.
class Face : public QmStepCommand {
public:
    explicit Face(QmWindow& window);

    bool Start(int32_t parameter) override {
        // 1 asks for three corners, 2 for four. Any other parameter keeps the number from the run
        // before.
        if (parameter == 1 || parameter == 2) corners = static_cast<size_t>(parameter) + 2;
        Restart();
        return true;
    }

private:
    static const QmCmdStep Steps[];
    static const QmCmdItem Menu[];

    size_t corners = 3;  // stays for the next run
    std::vector<CGePoint> points;

    // Also runs when the number of corners changes midway: corners already taken are dropped, and
    // the base point with them, so that the first corner is not measured from an old one.
    void Restart() {
        points.clear();
        CmdClearBasePoint(window);
        Ask(1);
    }
    void Take(const CGePoint& at) {
        points.push_back(at);
        if (points.size() < corners) {
            SetBasePoint(at);
            // Step numbers run along with the points: after the first corner there is one point
            // and step 2 is asked. With three corners, the third click commits, and step 4 is
            // never reached.
            return Ask(step + 1);
        }
        const auto corner = [this](size_t i) { return CGePoint3{points[i].x, points[i].y, 0}; };
        constexpr int32_t none_hidden = 0;
        Commit(corners == 3 ? GetSpace().AddFace3(none_hidden, corner(0), corner(1), corner(2))
                            : GetSpace().AddFace4(none_hidden, corner(0), corner(1), corner(2), corner(3)));
        Stop();
    }
    void ShowOutline(const CGePoint& cursor) {
        for (size_t i = 0; i < points.size(); ++i) {
            DrawCross(points[i]);
            DrawLine(points[i], i + 1 < points.size() ? points[i + 1] : cursor);
        }
        // Closes the outline once the cursor stands for the last corner: for a triangle after two
        // points, for a quadrilateral after three.
        if (points.size() + 1 == corners) DrawLine(cursor, points[0]);
    }

    // The menu numbers 3 and 4 are themselves the numbers of corners, so an item with another
    // number would ask for that many.
    void ChooseCorners(int32_t id) {
        corners = static_cast<size_t>(id);
        Restart();
    }
    bool HasCorners(int32_t id) const { return corners == static_cast<size_t>(id); }
};

const QmCmdStep Face::Steps[] = {
    {1, u"FACE_POINT_1", &Face::Take},
    {2, u"FACE_POINT_2", &Face::Take, &Face::ShowOutline},
    {3, u"FACE_POINT_3", &Face::Take, &Face::ShowOutline},
    {4, u"FACE_POINT_4", &Face::Take, &Face::ShowOutline},
};

const QmCmdItem Face::Menu[] = {
    ExitItem(1),
    Separator,
    {3, u"FACE_MENU_3P", &Face::ChooseCorners, &Face::HasCorners},
    {4, u"FACE_MENU_4P", &Face::ChooseCorners, &Face::HasCorners},
    Separator,
    InputItem(5),
    SnapItems,
};

Face::Face(QmWindow& window) : QmStepCommand(window, Steps, Menu) {}

}  // namespace

QmCommand* CmdMakeFace(QmWindow& window) { return new Face(window); }
