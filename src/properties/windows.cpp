// windows.cpp: the properties of drawing windows and of commands.
#include "commands/host.h"
#include "commands/prompt.h"
#include "database/block.h"
#include "foundation/units.h"
#include "geometry/point.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

/// The pixel and the drawing units of the cursor.
template <LONG POINT::*pixel, double CGePoint::*coordinate>
static void GetCursor(const QmWindow& window, Exchange& out) {
    out.number = CmdGetCursorPixel(window).*pixel;
    out.real = window.cursor.*coordinate;
}

static CGePoint GetBasePoint(const QmWindow& window) { return window.base.is_set ? window.base.point : CGePoint(); }

static void GetBaseAngle(const QmWindow& window, Exchange& out) {
    if (!window.base.is_set) return;
    out.real = GeAngleOfLine(window.base.point, window.cursor);
    const QmDrawing* const drawing = window.GetDrawing();
    if (drawing) out.text = KwFormatAngle(out.real, &drawing->header);
}

const QmPropTable<QmWindow>& GetWindowProps() {
    using W = QmWindow;
    static const QmProps<W> props({
        {301, &W::host_value, Stored},
        {302, [](auto& w) { return KwToHandle(w.view); }},
        {303, [](auto& w) { return KwToHandle(w.GetBlock()); }},
        {304, [](auto& w) { return KwToHandle(w.GetDrawing()); }},
        {306, &W::width},
        {307, &W::height},
        {308, &W::hwnd},
        {309, [](auto& w) -> int32_t { return w.HasFocus(); }},
        {310, &W::idle_text, [](W& w, const std::u16string& text) { ViewWndSetIdleText(w, text); }},
        {311, GetCursor<&POINT::x, &CGePoint::x>},
        {312, GetCursor<&POINT::y, &CGePoint::y>},
        {314, [](auto& w) -> int32_t { return w.base.is_set; }},
        {315, [](auto& w) { return GetBasePoint(w).x; }},
        {316, [](auto& w) { return GetBasePoint(w).y; }},
        {318, [](auto& w) { return w.base.is_set ? GeDistance(w.base.point, w.cursor) : 0; }},
        {319, GetBaseAngle},
        {321, &W::host_handle, Stored},
        {322, [](auto& w) -> int32_t { return w.shows_pickbox; }, [](W& w, int32_t on) { w.shows_pickbox = on; }},
        {323, [](auto& w) { return w.command ? w.command->id : 0; }},
        {324, &W::GetPixelSize},
        {325, CmdGetPickboxSize},
        {326, [](auto& w) { return CmdGetPickBox(w).xmin; }},
        {327, [](auto& w) { return CmdGetPickBox(w).ymin; }},
        {328, [](auto& w) { return CmdGetPickBox(w).xmax; }},
        {329, [](auto& w) { return CmdGetPickBox(w).ymax; }},
    });
    return props;
}

/* Commands. */

template <auto read>
static void OfWindow(const QmCommand& command, Exchange& out) {
    read(command.window, out);
}

static void GetSnap(const QmCommand& command, Exchange& out) {
    const QmDbView* const view = command.window.view;
    if (!view) return;
    out.number = static_cast<int32_t>(view->osnap.modes);
    out.flag = view->osnap.IsActive();
}

static bool PutSnap(QmCommand& command, const Exchange& in) {
    QmDbView* const view = command.window.view;
    if (!view || (in.cell != in.Int && in.cell != in.Bool)) return false;
    if (in.cell == in.Bool)
        view->SetOsnapOn(in.flag);
    else
        view->osnap.modes = static_cast<uint32_t>(in.number);
    return true;
}

const QmPropTable<QmCommand>& GetCommandProps() {
    using C = QmCommand;
    static const QmProps<C> props({
        {5102, &C::id},
        {5103, [](auto& c) { return c.step & 0xFFFF; }, [](C& c, int32_t step) { c.step = step; }},
        {5104, [](auto& c) { return KwToHandle(&c.window); }},
        {5105, [](auto& c) { return c.window.hwnd; }},
        {5106, [](auto& c) { return KwToHandle(c.window.GetDrawing()); }},
        {5107, [](auto& c) { return KwToHandle(c.window.GetBlock()); }},
        {5108, [](auto& c) { return KwToHandle(c.window.view); }},
        {5109, OfWindow<GetCursor<&POINT::x, &CGePoint::x>>},
        {5110, OfWindow<GetCursor<&POINT::y, &CGePoint::y>>},
        {5111, [](auto& c) { return c.window.GetPixelSize(); }},
        {5112, [](auto& c) { return CmdGetPickboxSize(c.window); }},
        {5113, [](auto& c) { return CmdGetPickBox(c.window).xmin; }},
        {5114, [](auto& c) { return CmdGetPickBox(c.window).ymin; }},
        {5115, [](auto& c) { return CmdGetPickBox(c.window).xmax; }},
        {5116, [](auto& c) { return CmdGetPickBox(c.window).ymax; }},
        {5117, GetSnap, PutSnap},
        {5118, [](auto& c) -> uint32_t { return c.window.view ? c.window.view->osnap.override_modes : 0; },
         [](C& c, uint32_t modes) {
             if (c.window.view) c.window.view->osnap.override_modes = modes;
             return c.window.view != nullptr;
         }},
    });
    return props;
}

/// Ten values of one kind.
template <class T>
static void AddTen(std::vector<QmProp<QmHostCommand>>& lines, int32_t first, T (QmHostCommand::*values)[10]) {
    for (int i = 0; i < 10; ++i)
        lines.emplace_back(
            first + i, [=](const QmHostCommand& c) { return (c.*values)[i]; },
            [=](QmHostCommand& c, const T& value) { (c.*values)[i] = value; });
}

const QmPropTable<QmHostCommand>& GetHostCommandProps() {
    using C = QmHostCommand;
    static const QmProps<C> props([] {
        std::vector<QmProp<C>> lines{
            {5119, [](auto& c) { return static_cast<int32_t>(c.points.size()); }},
            {5150, &C::user_text, [](C& c, const std::u16string& text) { c.user_text = CutText(text, C::MaxText); }},
            {5151, &C::typed_text},
        };
        AddTen(lines, 5120, &C::user_ints);
        AddTen(lines, 5130, &C::user_reals);
        AddTen(lines, 5140, &C::user_handles);
        return lines;
    }());
    return props;
}
