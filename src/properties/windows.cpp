// windows.cpp: the properties of drawing windows and of commands.
#include "commands/cmdwin.h"
#include "commands/host.h"
#include "commands/prompt.h"
#include "database/block.h"
#include "foundation/units.h"
#include "geometry/point.h"
#include "properties/propwin.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

/// The pixel and the drawing units of the cursor.
template <LONG POINT::*pixel, double CGePoint::*coordinate>
static std::pair<int32_t, double> GetCursor(const QmWindow& window) {
    // One template serves both axes, as the members of the pixel and of the point are its
    // arguments. The pixel goes out as a whole number and the coordinate as a double, which gives
    // the two readings named in the tables below.
    return {static_cast<int32_t>(CmdGetCursorPixel(window).*pixel), window.cursor.*coordinate};
}

// Without a base point the result is a default point, which 315 and 316 can't tell from a real one
// at the same place. Ask 314 first.
static CGePoint GetBasePoint(const QmWindow& window) { return window.base.is_set ? window.base.point : CGePoint(); }

static std::pair<double, std::u16string> GetBaseAngle(const QmWindow& window) {
    // An unset base point gives the angle 0 and an empty text.
    if (!window.base.is_set) return {};
    const double angle = GeAngleOfLine(window.base.point, window.cursor);
    const QmDrawing* const drawing = window.GetDrawing();
    // The text is formatted by the settings in the drawing's header. A window without a drawing
    // still gives the number, with an empty text.
    return {angle, drawing ? KwFormatAngle(angle, &drawing->header) : std::u16string()};
}

const QmPropTable<QmWindow>& GetWindowProps() {
    using W = QmWindow;
    // The explicit `int32_t` results of 309, 314 and 322 turn a yes or no into a number instead of
    // a flag. Values that hang on something absent fall back to 0: the distance without a base
    // point, and the number of the command when none runs.
    static const QmProps<W> props({
        {301, "value of the host", &W::host_value, Stored},
        {302, "view", [](auto& w) { return KwToHandle(w.view); }},
        {303, "block", [](auto& w) { return KwToHandle(w.GetBlock()); }},
        {304, "drawing", [](auto& w) { return KwToHandle(w.GetDrawing()); }},
        {306, "width in pixels", &W::width},
        {307, "height in pixels", &W::height},
        {308, "window of the platform", &W::hwnd},
        {309, "has the keyboard", [](auto& w) -> int32_t { return w.HasFocus(); }},
        {310, "text shown without a view", &W::idle_text,
         [](W& w, const std::u16string& text) { ViewWndSetIdleText(w, text); }},
        {311, "cursor X, in pixels or drawing units", GetCursor<&POINT::x, &CGePoint::x>},
        {312, "cursor Y, in pixels or drawing units", GetCursor<&POINT::y, &CGePoint::y>},
        {314, "there is a base point", [](auto& w) -> int32_t { return w.base.is_set; }},
        {315, "base point X", [](auto& w) { return GetBasePoint(w).x; }},
        {316, "base point Y", [](auto& w) { return GetBasePoint(w).y; }},
        {318, "distance from the base point to the cursor",
         [](auto& w) { return w.base.is_set ? GeDistance(w.base.point, w.cursor) : 0; }},
        {319, "angle from the base point to the cursor", GetBaseAngle},
        {321, "handle of the host", &W::host_handle, Stored},
        {322, "the pickbox is shown", [](auto& w) -> int32_t { return w.shows_pickbox; },
         [](W& w, int32_t on) { w.shows_pickbox = on; }},
        {323, "number of the running command", [](auto& w) { return w.command ? w.command->id : 0; }},
        {324, "drawing units for a pixel", &W::GetPixelSize},
        {325, "size of the pickbox in drawing units", CmdGetPickboxSize},
        {326, "left end of the pickbox", [](auto& w) { return CmdGetPickBox(w).xmin; }},
        {327, "lower end of the pickbox", [](auto& w) { return CmdGetPickBox(w).ymin; }},
        {328, "right end of the pickbox", [](auto& w) { return CmdGetPickBox(w).xmax; }},
        {329, "upper end of the pickbox", [](auto& w) { return CmdGetPickBox(w).ymax; }},
    });
    return props;
}

const QmPropTable<QmCmdwin>& GetCmdwinProps() {
    // Writing calls `Show`, so the window itself acts on the change; setting the field alone would
    // not run that method.
    static const QmProps<QmCmdwin> props({
        {9001, "visible", &QmCmdwin::visible, &QmCmdwin::Show},
    });
    return props;
}

const QmPropTable<QmPropWnd>& GetPropwinProps() {
    using P = QmPropWnd;
    static const QmProps<P> props({
        {9002, "visible", &P::visible, &P::SetVisible},
        {9003, "share of the names in the width, between 0.2 and 0.8", &P::splitter, &P::SetSplitter},
    });
    return props;
}

/* Commands. */

static std::pair<int32_t, bool> GetSnap(const QmCommand& command) {
    // The snaps belong to the view, so a window without one reads as no modes and off.
    const QmDbView* const view = command.window.view;
    if (!view) return {};
    return {static_cast<int32_t>(view->osnap.modes), view->osnap.IsActive()};
}

static bool PutSnap(QmCommand& command, const Exchange& in) {
    QmDbView* const view = command.window.view;
    // Both conditions are checked before anything is written, so a refused value leaves the view
    // as it was.
    if (!view || (in.cell != in.Int && in.cell != in.Bool)) return false;
    // The kind of cell decides what changes. A flag calls `SetOsnapOn` and a number replaces the
    // whole set of modes: 5 leaves bits 0 and 2 set and clears the others. A caller who wants to
    // add one mode must read the number first and write it back with the new bit.
    if (in.cell == in.Bool)
        view->SetOsnapOn(in.flag);
    else
        view->osnap.modes = static_cast<uint32_t>(in.number);
    return true;
}

/// A command of the engine goes on when it has what the next step needs.
static bool PutStep(QmCommand& command, int32_t step) {
    // The tag tells the two kinds of command apart. For a command of the engine the step stays as
    // it is and the caller gets false.
    const bool is_hosts = command.GetTag() == TagHostCommand;
    if (is_hosts) command.step = step;
    return is_hosts;
}

const QmPropTable<QmCommand>& GetCommandProps() {
    using C = QmCommand;
    // Step 5103 reads `step_at_click` while the command tells of a click, and `step` otherwise, in
    // both cases the low 16 bits: 0x10002 reads as 2. Writing goes to `step` unmasked, so a step
    // written during such a call is not what a read gives back until `tells_of_click` is off. The
    // entries from 5109 to 5116 repeat those of the window table, reached through `c.window`.
    static const QmProps<C> props({
        {5102, "number of the command", &C::id},
        {5103, "step", [](auto& c) { return (c.tells_of_click ? c.step_at_click : c.step) & 0xFFFF; }, PutStep},
        {5104, "drawing window", [](auto& c) { return KwToHandle(&c.window); }},
        {5105, "window of the platform", [](auto& c) { return c.window.hwnd; }},
        {5106, "drawing", [](auto& c) { return KwToHandle(c.window.GetDrawing()); }},
        {5107, "block", [](auto& c) { return KwToHandle(c.window.GetBlock()); }},
        {5108, "view", [](auto& c) { return KwToHandle(c.window.view); }},
        {5109, "cursor X, in pixels or drawing units",
         [](auto& c) { return GetCursor<&POINT::x, &CGePoint::x>(c.window); }},
        {5110, "cursor Y, in pixels or drawing units",
         [](auto& c) { return GetCursor<&POINT::y, &CGePoint::y>(c.window); }},
        {5111, "drawing units for a pixel", [](auto& c) { return c.window.GetPixelSize(); }},
        {5112, "size of the pickbox in drawing units", [](auto& c) { return CmdGetPickboxSize(c.window); }},
        {5113, "left end of the pickbox", [](auto& c) { return CmdGetPickBox(c.window).xmin; }},
        {5114, "lower end of the pickbox", [](auto& c) { return CmdGetPickBox(c.window).ymin; }},
        {5115, "right end of the pickbox", [](auto& c) { return CmdGetPickBox(c.window).xmax; }},
        {5116, "upper end of the pickbox", [](auto& c) { return CmdGetPickBox(c.window).ymax; }},
        {5117, "object snaps, one bit each, and whether they are on", GetSnap, PutSnap},
        {5118, "object snaps for the next point",
         [](auto& c) -> uint32_t { return c.window.view ? c.window.view->osnap.override_modes : 0; },
         [](C& c, uint32_t modes) {
             // Without a view there is nowhere to keep the modes, so the write is refused. Reading
             // gives 0 in that case, the same as with no override.
             if (c.window.view) c.window.view->osnap.override_modes = modes;
             return c.window.view != nullptr;
         }},
    });
    return props;
}

/// Ten values of one kind.
template <class T>
static void AddTen(std::vector<QmProp<QmHostCommand>>& lines, int32_t first, const char* name,
                   T (QmHostCommand::*values)[10]) {
    // Each pair of lambdas keeps its own copy of `i`, so with `first` 5130 the entry 5133 stays
    // bound to element 3. A capture by reference would outlive the loop variable.
    for (int i = 0; i < 10; ++i)
        lines.emplace_back(
            first + i, name, [=](const QmHostCommand& c) { return (c.*values)[i]; },
            [=](QmHostCommand& c, const T& value) { (c.*values)[i] = value; });
}

const QmPropTable<QmHostCommand>& GetHostCommandProps() {
    using C = QmHostCommand;
    // The lambda is called on the spot to fill the vector with a loop inside the initializer of
    // the static, so this work is done once.
    static const QmProps<C> props([] {
        std::vector<QmProp<C>> lines{
            {5119, "number of points", [](auto& c) { return static_cast<int32_t>(c.points.size()); }},
            {5150, "text of the host", &C::user_text,
             [](C& c, const std::u16string& text) { c.user_text = CutText(text, C::MaxText); }},
            {5151, "what was typed", &C::typed_text},
        };
        // The three calls take 5120 to 5129, 5130 to 5139 and 5140 to 5149. They fill the gap up
        // to 5150 exactly, so longer arrays would run into the next numbers.
        AddTen(lines, 5120, "numbers of the host", &C::user_ints);
        AddTen(lines, 5130, "numbers of the host", &C::user_reals);
        AddTen(lines, 5140, "handles of the host", &C::user_handles);
        return lines;
    }());
    return props;
}
