/*
 * Keeps two tables that give commands their names and ids, and finds a command for a window by
 * either. The commands of the first table are made once for a window and kept in its list, where
 * registered ones join them. Those of the second have no object of their own: a lookup fills the
 * window's one shared object with the entry that was found. CmdCreateCommands has to run before
 * any lookup, since it makes that shared object and fills the list. A search goes through the list
 * first and then the second table, and a typed name is tried as it stands before its alias.
 */
#include "commands/table.h"

#include "commands/host.h"
#include "commands/layer.h"
#include "database/drawing.h"
#include "foundation/hotkeys.h"
#include "foundation/text.h"

#include <algorithm>

namespace {

// A command that may run over several clicks. CmdCreateCommands calls its maker once for a window
// and then writes name and id into the new object, so the makers need not know them.
struct Kind {
    std::u16string_view name;
    int32_t id;
    /// Null for one that cannot be started yet.
    QmCmdMaker* make = nullptr;
};

/// Names are looked for in this order.
constexpr Kind Kinds[] = {
    {u"ZOOM", IdZoomWindow, CmdMakeZoom},
    {u"ZOOMRT", IdZoom, CmdMakeZoomRT},
    {u"PANRT", IdPan, CmdMakePanRT},
    {u"LAYER", IdLayers, CmdMakeLayer},
    {u"POINT", IdPoint, CmdMakePoint},
    {u"LINE", IdLine, CmdMakeLine},
    {u"XLINE", IdXline, CmdMakeXline},
    {u"RAY", IdRay, CmdMakeRay},
    {u"PLINE", IdPline, CmdMakePline},
    {u"POLYGON", IdPolygon, CmdMakePolygon},
    {u"SPLINE", IdSpline, CmdMakeSpline},
    {u"MLINE", IdMline, CmdMakeMline},
    {u"RECT", IdRect, CmdMakeRect},
    {u"CIRCLE", IdCircle, CmdMakeCircle},
    {u"ARC", IdArc, CmdMakeArc},
    {u"ELLIPSE", IdEllipse, CmdMakeEllipse},
    {u"TEXT", IdText, CmdMakeText},
    {u"MTEXT", IdMText, CmdMakeMText},
    {u"ATEXT", IdArcText, CmdMakeArcText},
    {u"WTEXT", IdTextWin, CmdMakeTextWin},
    {u"IMAGE", IdImages, CmdMakeImage},
    {u"BLOCK", IdMakeBlock, CmdMakeBlock},
    {u"BLOCKS", IdBlocks, CmdMakeBlocks},
    {u"INSERT", IdInsert, CmdMakeInsert},
    {u"BASEPOINT", IdBasePoint, CmdMakeBasePoint},
    {u"ATTDEF", IdAttDef, CmdMakeAttDef},
    {u"HATCH", IdHatch, CmdMakeHatch},
    {u"BOUNDARY", IdBoundary, CmdMakeBoundary},
    {u"3DFACE", IdFace, CmdMakeFace},
    {u"DIMROT", IdDimRotated, CmdMakeDimRot},
    {u"DIMALI", IdDimAligned, CmdMakeDimAli},
    {u"DIMORD", IdDimOrdinate, CmdMakeDimOrd},
    {u"DIMRAD", IdDimRadius, CmdMakeDimRad},
    {u"DIMDIA", IdDimDiameter, CmdMakeDimDia},
    {u"DIMANG", IdDimAngle, CmdMakeDimAng},
    {u"LEADER", IdLeader, CmdMakeLeader},
    {u"CENTER", IdCenter, CmdMakeCenter},
    {u"VPORT", IdViewport, CmdMakeViewport},
    {u"RPLAN", IdRoadPlan, CmdMakeRPlan},
    {u"BEZIER", IdBezier, CmdMakeBezier},
    {u"PRINT", IdPrint, CmdMakePrint},
    {u"RASTERIZE", IdRasterize, CmdMakeRasterize},
    {u"ERASE", IdErase, CmdMakeErase},
    {u"COPY", IdCopy, CmdMakeCopy},
    {u"MOVE", IdMove, CmdMakeMove},
    {u"SCALE", IdScale, CmdMakeScale},
    {u"ROTATE", IdRotate, CmdMakeRotate},
    {u"MIRROR", IdMirror, CmdMakeMirror},
    {u"EXPLODE", IdExplode, CmdMakeExplode},
    {u"ORDER", IdOrder, CmdMakeOrder},
    {u"JOIN", IdJoin, CmdMakeJoin},
    {u"OFFSET", IdOffset, CmdMakeOffset},
    {u"TRIM", IdTrim, CmdMakeTrim},
    {u"EXTEND", IdExtend, CmdMakeExtend},
    {u"BREAK", IdBreak, CmdMakeBreak},
    {u"STRETCH", IdStretch, CmdMakeStretch},
    {u"FILLET", IdFillet, CmdMakeFillet},
    {u"SWAPTINTR", IdSwapTinEdge, CmdMakeSwapTinEdge},
    {u"DELTINTR", IdDeleteTinTriangle, CmdMakeDeleteTinTriangle},
    {u"PASTE", IdPaste, CmdMakePaste},
    {u"DIST", IdDist, CmdMakeDist},
    {u"AREA", IdArea, CmdMakeArea},
    {u"SELPGON", IdSelectPolygon, CmdMakeSelectPolygon},
    {u"", CmdUserPoint, CmdMakeUserPoint},
};

// A command that is a single call. It is found by FindOneStep and never put into the window's
// list.
struct OneStep {
    std::u16string_view name;
    int32_t id;
    /// Null for one that does nothing.
    QmCmdAction* act = nullptr;
};

void DoNothing(QmWindow&) {}
void Regen(QmWindow& window) { window.GetDrawing()->RegenViews(); }

// The first match wins. DSET and DAIDI share an id, so a search by that id gives DSET, while both
// names are found; as their action is the same, it makes no difference to what runs. An entry
// without an action still keeps its name and id from being registered by others.
constexpr OneStep OneSteps[] = {
    {u"COLOR", IdColor, CmdAskColor},
    {u"BCOLOR", IdBorderColor, CmdAskBorderColor},
    {u"LINEWEIGHT", IdLineweight, CmdAskLineweight},
    {u"LINETYPE", IdLinetypes, CmdEditLinetypes},
    {u"LAYER2", IdLayersPlain, CmdEditLayers},
    {u"LAYOUT", IdLayouts, CmdEditLayouts},
    {u"STYLE", IdTextStyles, CmdEditTextStyles},
    {u"DIMS", IdDimStyles, CmdEditDimStyles},
    {u"MLSTYLE", IdMlineStyles, CmdEditMlineStyles},
    {u"PSTYLE", IdPointStyle, CmdAskPointStyle},
    {u"SNAP", IdGridSnapSettings, CmdAskGrid},
    {u"GRID", IdGridSettings, CmdAskGrid},
    {u"POLAR", IdPolarSettings, CmdAskPolar},
    {u"OSNAP", IdOsnapSettings, CmdAskSnaps},
    {u"DSET", IdDraftingSettings, CmdAskAids},
    {u"DAIDI", IdDraftingSettings, CmdAskAids},
    {u"OPTIONS", IdOptions, CmdAskOptions},
    {u"DRWPRM", IdDrawingInfo, CmdShowDrawingInfo},
    {u"UNITS", IdUnits, CmdAskUnits},
    {u"PLUGIN", IdPlugins, CmdShowPlugins},
    {u"LIMITS", IdLimits, CmdAskLimits},
    {u"REGEN", IdRegen, Regen},
    {u"PURGE", IdPurge, DoNothing},
    {u"ECW", IdLoadEcw, CmdLoadEcwImage},
    {u"TIN", IdLoadTin, CmdLoadTinModel},
    {u"TINPTYPES", IdTinPointTypes},
};

// The window's single object for all of OneSteps. What it does depends on the last lookup that
// ended in that table.
class OneStepCommand : public QmCommand {
public:
    // Set by FindOneStep together with name and id; null until the first such lookup.
    QmCmdAction* act = nullptr;

    using QmCommand::QmCommand;

    // Does all its work here and returns false in either case. Without an action it leaves at
    // once, with no redraw. DoNothing is not the same as null: with it the view is still drawn
    // again and gets the focus back, which an action that opened a dialog may have taken.
    bool Start(int32_t) override {
        if (!act) return false;
        act(window);
        ViewWndRedraw(window);
        ViewWndSetFocus(window);
        return false;
    }
};

// Gives the shared object the name, id and action of the first entry that passes the test. The
// pointer stays good as long as the window keeps the object, but the next lookup that ends here
// changes what it stands for, so use it before searching again.
template <class Test>
QmCommand* FindOneStep(QmWindow& window, Test test) {
    const auto* const found = std::find_if(std::begin(OneSteps), std::end(OneSteps), test);
    if (found == std::end(OneSteps)) return nullptr;
    // The cast holds because CmdCreateCommands puts a OneStepCommand there, and it has to have run
    // by now.
    auto& command = static_cast<OneStepCommand&>(*window.one_step);
    command.name = found->name;
    command.id = found->id;
    command.act = found->act;
    return &command;
}

// Goes through the made and registered commands in the order in which they were appended. The cast
// relies on nothing but commands being put into this list.
template <class Test>
QmCommand* FindInList(QmWindow& window, Test test) {
    for (CKwObject* at = window.commands.head; at; at = at->next)
        if (auto& command = static_cast<QmCommand&>(*at); test(command)) return &command;
    return nullptr;
}

}  // namespace

// To be called once for a window: a second call would append the whole first table again.
void CmdCreateCommands(QmWindow& window) {
    window.one_step = std::make_unique<OneStepCommand>(window);
    for (const Kind& kind : Kinds) {
        // Such an entry has no object, so lookups do not find it, though RegisterWndCommand still
        // counts its name as taken.
        if (!kind.make) continue;
        QmCommand* const command = kind.make(window);
        window.commands.Append(command);
        command->name = kind.name;
        command->id = kind.id;
    }
}

// One test serves both searches, as commands and table entries alike have an id and a name.
QmCommand* FindWndCommand(QmWindow& window, int32_t id) {
    const auto test = [=](const auto& known) { return known.id == id; };
    QmCommand* const command = FindInList(window, test);
    return command ? command : FindOneStep(window, test);
}

/// Also the name of a command that cannot be started yet.
static std::u16string_view ResolveAlias(std::u16string_view name) {
    // The first alias that fits wins, whatever its case. An empty result means that there is none.
    for (const CKwObject* at = CommandAliasList->head; at; at = at->next)
        if (const auto& alias = static_cast<const QmCmdAlias&>(*at); EqualNoCase(alias.alias, name))
            return alias.command;
    return {};
}

// Takes the name itself through both searches before the alias, so an alias cannot hide a command
// of the same name. If the alias is empty the loop ends after the first round; else an unknown
// name would go on to find the command whose name is empty.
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

// Refuses a command whose id, name or alias target is already in use, without regard to case. An
// alias target counts because a command named like an alias would otherwise be found in place of
// the one the alias leads to.
QmCommand* RegisterWndCommand(QmWindow& window, std::unique_ptr<QmCommand> command) {
    const std::u16string_view names[] = {command->name, ResolveAlias(command->name)};
    const auto is_taken = [&](const auto& known) {
        return known.id == command->id || EqualNoCase(known.name, names[0]) ||
               (!names[1].empty() && EqualNoCase(known.name, names[1]));
    };
    // Both tables are searched besides the list: entries of Kinds without a maker and all of
    // OneSteps are not in it.
    if (FindInList(window, is_taken) || std::any_of(std::begin(Kinds), std::end(Kinds), is_taken) ||
        std::any_of(std::begin(OneSteps), std::end(OneSteps), is_taken))
        return nullptr;
    // Ownership passes to the list here and not before, so on the early return the unique_ptr
    // still deletes the command.
    return static_cast<QmCommand*>(window.commands.Append(command.release()));
}
