#include "commands/table.h"

#include "commands/host.h"
#include "commands/layers.h"
#include "database/drawing.h"
#include "foundation/hotkeys.h"
#include "foundation/text.h"

#include <algorithm>

namespace {

struct Kind {
    std::u16string_view name;
    int32_t id;
    /// Null for one that cannot be started yet.
    QmCmdMaker* make = nullptr;
};

/// Names are looked for in this order.
constexpr Kind Kinds[] = {
    {u"ZOOM", 421, CmdMakeZoom},
    {u"ZOOMRT", 420, CmdMakeZoomRT},
    {u"PANRT", 419, CmdMakePanRT},
    {u"LAYER", 501, CmdMakeLayer},
    {u"POINT", 201, CmdMakePoint},
    {u"LINE", 202, CmdMakeLine},
    {u"XLINE", 203, CmdMakeXline},
    {u"RAY", 204, CmdMakeRay},
    {u"PLINE", 205, CmdMakePline},
    {u"POLYGON", 206, CmdMakePolygon},
    {u"SPLINE", 241, CmdMakeSpline},
    {u"MLINE", 240, CmdMakeMline},
    {u"RECT", 207, CmdMakeRect},
    {u"CIRCLE", 208, CmdMakeCircle},
    {u"ARC", 209, CmdMakeArc},
    {u"ELLIPSE", 210, CmdMakeEllipse},
    {u"TEXT", 211, CmdMakeText},
    {u"MTEXT", 212, CmdMakeMText},
    {u"ATEXT", 213, CmdMakeArcText},
    {u"WTEXT", 220, CmdMakeTextWin},
    {u"IMAGE", 510, CmdMakeImage},
    {u"BLOCK", 508, CmdMakeBlock},
    {u"BLOCKS", 509, CmdMakeBlocks},
    {u"INSERT", 214, CmdMakeInsert},
    {u"BASEPOINT", 216, CmdMakeBasePoint},
    {u"ATTDEF", 217, CmdMakeAttDef},
    {u"HATCH", 218, CmdMakeHatch},
    {u"BOUNDARY", 219, CmdMakeBoundary},
    {u"3DFACE", 245, CmdMakeFace},
    {u"DIMROT", 231, CmdMakeDimRot},
    {u"DIMALI", 232, CmdMakeDimAli},
    {u"DIMORD", 233, CmdMakeDimOrd},
    {u"DIMRAD", 234, CmdMakeDimRad},
    {u"DIMDIA", 235, CmdMakeDimDia},
    {u"DIMANG", 236, CmdMakeDimAng},
    {u"LEADER", 237, CmdMakeLeader},
    {u"CENTER", 238, CmdMakeCenter},
    {u"VPORT", 215, CmdMakeViewport},
    {u"RPLAN", 242, CmdMakeRPlan},
    {u"BEZIER", 243, CmdMakeBezier},
    {u"PRINT", 7, CmdMakePrint},
    {u"RASTERIZE", 8, CmdMakeRasterize},
    {u"ERASE", 307, CmdMakeErase},
    {u"COPY", 306, CmdMakeCopy},
    {u"MOVE", 308, CmdMakeMove},
    {u"SCALE", 310, CmdMakeScale},
    {u"ROTATE", 309, CmdMakeRotate},
    {u"MIRROR", 311, CmdMakeMirror},
    {u"EXPLODE", 312, CmdMakeExplode},
    {u"ORDER", 316, CmdMakeOrder},
    {u"JOIN", 314, CmdMakeJoin},
    {u"OFFSET", 320, CmdMakeOffset},
    {u"TRIM", 318, CmdMakeTrim},
    {u"EXTEND", 319, CmdMakeExtend},
    {u"BREAK", 321, CmdMakeBreak},
    {u"STRETCH", 322, CmdMakeStretch},
    {u"FILLET", 323, CmdMakeFillet},
    {u"SWAPTINTR", 332, CmdMakeSwapTinEdge},
    {u"DELTINTR", 333, CmdMakeDeleteTinTriangle},
    {u"PASTE", 303, CmdMakePaste},
    {u"DIST", 124, CmdMakeDist},
    {u"AREA", 125, CmdMakeArea},
    {u"SELPGON", 126, CmdMakeSelectPolygon},
    {u"", CmdUserPoint, CmdMakeUserPoint},
};

struct OneStep {
    std::u16string_view name;
    int32_t id;
    /// Null for one that does nothing.
    QmCmdAction* act = nullptr;
};

void DoNothing(QmWindow&) {}
void Regen(QmWindow& window) { window.GetDrawing()->RegenViews(); }

constexpr OneStep OneSteps[] = {
    {u"COLOR", 503, CmdAskColor},
    {u"BCOLOR", 504, CmdAskBorderColor},
    {u"LINEWEIGHT", 506, CmdAskLineweight},
    {u"LINETYPE", 505, CmdEditLinetypes},
    {u"LAYER2", 502, CmdEditLayers},
    {u"LAYOUT", 514, CmdEditLayouts},
    {u"STYLE", 507, CmdEditTextStyles},
    {u"DIMS", 512, CmdEditDimStyles},
    {u"MLSTYLE", 513, CmdEditMlineStyles},
    {u"PSTYLE", 511, CmdAskPointStyle},
    {u"SNAP", 105, CmdAskGrid},
    {u"GRID", 107, CmdAskGrid},
    {u"POLAR", 108, CmdAskPolar},
    {u"OSNAP", 109, CmdAskSnaps},
    {u"DSET", 106, CmdAskAids},
    {u"DAIDI", 106, CmdAskAids},
    {u"OPTIONS", 118, CmdAskOptions},
    {u"DRWPRM", 517, CmdShowDrawingInfo},
    {u"UNITS", 516, CmdAskUnits},
    {u"PLUGIN", 119, CmdShowPlugins},
    {u"LIMITS", 515, CmdAskLimits},
    {u"REGEN", 120, Regen},
    {u"PURGE", 130, DoNothing},
    {u"ECW", 239, CmdLoadEcwImage},
    {u"TIN", 244, CmdLoadTinModel},
    {u"TINPTYPES", 335},
};

class OneStepCommand : public QmCommand {
public:
    QmCmdAction* act = nullptr;

    using QmCommand::QmCommand;

    bool Start(int32_t) override {
        act(window);
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
        return false;
    }
};

template <class Test>
QmCommand* FindOneStep(QmWindow& window, Test test) {
    const auto* const found = std::find_if(std::begin(OneSteps), std::end(OneSteps), test);
    if (found == std::end(OneSteps) || !found->act) return nullptr;
    auto& command = static_cast<OneStepCommand&>(*window.one_step);
    command.name = found->name;
    command.id = found->id;
    command.act = found->act;
    return &command;
}

template <class Test>
QmCommand* FindInList(QmWindow& window, Test test) {
    for (CKwObject* at = window.commands.head; at; at = at->next)
        if (auto& command = static_cast<QmCommand&>(*at); test(command)) return &command;
    return nullptr;
}

}  // namespace

void CmdCreateCommands(QmWindow& window) {
    window.one_step = std::make_unique<OneStepCommand>(window);
    for (const Kind& kind : Kinds) {
        if (!kind.make) continue;
        QmCommand* const command = kind.make(window);
        command->name = kind.name;
        command->id = kind.id;
        window.commands.Append(command);
    }
}

QmCommand* FindWndCommand(QmWindow& window, int32_t id) {
    const auto test = [=](const auto& known) { return known.id == id; };
    QmCommand* const command = FindInList(window, test);
    return command ? command : FindOneStep(window, test);
}

/// Also the name of a command that cannot be started yet.
static std::u16string_view ResolveAlias(std::u16string_view name) {
    for (const CKwObject* at = CommandAliasList->head; at; at = at->next)
        if (const auto& alias = static_cast<const QmCmdAlias&>(*at); EqualNoCase(alias.alias, name))
            return alias.command;
    return {};
}

QmCommand* FindWndCommand(QmWindow& window, std::u16string_view name) {
    const std::u16string_view alias = ResolveAlias(name);
    for (const std::u16string_view wanted : {name, alias}) {
        const auto test = [=](const auto& known) { return EqualNoCase(known.name, wanted); };
        if (QmCommand* const command = FindInList(window, test)) return command;
        if (QmCommand* const command = FindOneStep(window, test)) return command;
        // There is a command without a name.
        if (alias.empty()) break;
    }
    return nullptr;
}

QmCommand* RegisterWndCommand(QmWindow& window, std::unique_ptr<QmCommand> command) {
    const std::u16string_view names[] = {command->name, ResolveAlias(command->name)};
    const auto is_taken = [&](const auto& known) {
        return known.id == command->id || EqualNoCase(known.name, names[0]) ||
               (!names[1].empty() && EqualNoCase(known.name, names[1]));
    };
    if (FindInList(window, is_taken) || std::any_of(std::begin(Kinds), std::end(Kinds), is_taken) ||
        std::any_of(std::begin(OneSteps), std::end(OneSteps), is_taken))
        return nullptr;
    return static_cast<QmCommand*>(window.commands.Append(command.release()));
}
