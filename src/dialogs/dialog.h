// dialog.h: how a dialog is made: a struct of what it edits, and a table of its controls.
//
//     struct Limits {
//         bool on;
//         double xmin, ymin;
//     };
//
//     int DgLimits(Limits& limits, HWND owner, QmDrawing* drawing) {
//         using enum ControlKind;
//         using L = Limits;
//         static const DgTable<L> table({.number = 1998, .title = u"DG_LIMITS", .help = 1}, {
//             {Check, 101, u"DG_LIM_ON", &L::on},
//             {Label, 103, u"Xmin :"}, {Edit, 104, AsReal, &L::xmin},
//             {Label, 105, u"Ymin :"}, {Edit, 106, AsReal, &L::ymin, GreyIf(&L::on)},
//             {Button, 102, u"DG_LIM_ZOOM"},
//         });
//         return DgRun(table, limits, owner, drawing);
//     }
//
// Behind the kind and the id of a control stands, in any order, what there is to say of it: the key of its text; what it
// shows of the struct, and in which format; when it is grey; and what happens when it is pressed or changed. Where each
// stands follows from the texts: see platform/dialogs/dialog_template.h.
//
// While the dialog is open, a copy of the struct always holds what the controls show. A change is stored at once, and
// all that depends on it follows: other fields, texts, pictures, and what is grey. So a member function can be a field,
// too. A number that the user does not touch stays exactly as it is, whatever its text shows of it.
#pragma once

#include "database/property.h"
#include "foundation/language.h"
#include "foundation/settings.h"
#include "foundation/units.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/dialog_box.h"

#include <functional>
#include <optional>

/* What lines are made of. */

/// A member function or lambda that answers a value, and what stores it. A member needs neither, and what has only the
/// first can't be changed.
template <class Get, class Put>
struct DgValue {
    Get get;
    Put put;
};
template <class Get, class Put>
DgValue(Get, Put) -> DgValue<Get, Put>;

/// What a member of the struct consists of, as in `DgPart(&Circle::center, &CGePoint::x)`.
template <class T, class Member, class Part>
auto DgPart(Member T::*member, Part Member::*part) {
    const auto get = [=](auto& values) -> auto& { return values.*member.*part; };
    return DgValue{get, Stored};
}

/// One bit of a member, as a yes or no.
template <class T, class Member>
auto DgBit(Member T::*member, std::type_identity_t<Member> bit) {
    return DgValue{[=](const T& values) { return (values.*member & bit) != 0; },
                   [=](T& values, bool on) { values.*member = on ? values.*member | bit : values.*member & ~bit; }};
}

/// A real with at most so many decimals.
template <int decimals>
inline const QmPropFormat DgDecimals = {
    PropEdit, [](const QmPropExchange& value, const QmPropOwner&) { return KwFormatFloat(value.real, decimals); },
    ParseLike<AsReal>};

/// What is no number is read as 0: for a dialog that does not end with such a value.
bool DgParseAny(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value);

/// A radio button stands for this value.
struct DgIs {
    int32_t value;
};

/// An entry of a list, and what the struct holds when it is chosen: the number, or else the text.
struct DgChoice {
    int32_t value;
    std::u16string text;

    bool operator==(const DgChoice&) const = default;
};
/// Keys of the entries; the values count from `first`.
struct DgChoices {
    int32_t first;
    std::vector<const char16_t*> keys;
};
/// A function that answers the entries. They may change with everything else.
template <class List>
struct DgListOf {
    List list;
};
template <class List>
DgListOf(List) -> DgListOf<List>;

/// All that a property of this format can be, as a function for such a list.
std::vector<DgChoice> DgListChoices(const QmPropFormat& format, const QmPropOwner& owner);

/// What a control has besides the style of its kind.
struct DgStyle {
    DWORD bits;
};

/// What a tool button shows. Its text appears beside the pointer.
struct DgPicture {
    int resource;
};

/// What is typed into the field is stored when it is left, not with every letter: names that others may have already.
struct DgWhenLeft {};
constexpr DgWhenLeft WhenLeft;

/// A function that gets the struct when the list comes to have the keyboard: what counts is not what the user then passes
/// on the way.
template <class Enter>
struct DgEnter {
    Enter enter;
};
template <class Enter>
DgEnter(Enter) -> DgEnter<Enter>;

/// A function that gets the struct and the dialog after every change, and before anything is shown. What counts at once,
/// and not only with OK, goes from here to where it belongs.
template <class Follow>
struct DgFollow {
    Follow follow;
};
template <class Follow>
DgFollow(Follow) -> DgFollow<Follow>;

/// A double click in a list presses this button.
struct DgDoubleClick {
    int button;
};

/// A function that gets a custom control when it is there; that fills a grid, for example.
template <class Open>
struct DgOpen {
    Open open;
};
template <class Open>
DgOpen(Open) -> DgOpen<Open>;

/// Before a splitter: as wide as the user makes it. The settings of the dialog keep that.
struct DgPane {};
constexpr DgPane Pane;
/// Takes what room there is to its right; a list or picture also below.
struct DgWide {};
constexpr DgWide Wide;
/// Has the keyboard at first, in place of the first control that can.
struct DgFirst {};
constexpr DgFirst First;
/// Where a control stands, unless it is as usual.
constexpr DialogItem::Place Beside = DialogItem::Beside, Below = DialogItem::Below;

/* The dialog while it is open, for the functions of its controls. They can be member functions of the struct. */

/// A line without an id parts the others.
struct DgMenuLine {
    int id = 0;
    const char16_t* key = u"";
    UINT flags = 0;
};

struct DgDialog {
    HWND window;
    QmDrawing* drawing;
    /// Of a picture that was clicked: where, from its own corner.
    POINT click{};
    /// What a custom control has told; with more behind it, if it came as WM_NOTIFY.
    int event = 0;
    const NMHDR* notice = nullptr;
    /// What the control hears of it.
    intptr_t answer = 0;

    /// A message box with the name of the engine.
    int Ask(std::u16string_view text, UINT type = MB_ICONWARNING) const;
    /// A menu at the pointer: the id of what was chosen, or 0.
    int AskMenu(const std::vector<DgMenuLine>& lines) const;
};

/// A control, and what it has to do with the struct.
struct DgLine {
    /// Its text is a key.
    DialogItem item;
    const QmPropFormat* format = nullptr;
    QmStored range = Stored;
    std::optional<int32_t> choice;
    bool is_first = false, is_pane = false, waits = false;
    int picture = 0, double_click = 0;
    /// See `QmPropCells`.
    uint8_t cells = 0;
    std::function<void(const void*, QmPropExchange&)> get;
    std::function<bool(void*, const QmPropExchange&)> put;
    std::function<bool(const void*)> is_grey;
    std::function<std::vector<DgChoice>(const void*)> list;
    std::function<void(const void*, const DRAWITEMSTRUCT&)> paint;
    std::function<bool(void*, DgDialog&)> act;
    std::function<void(void*, HWND)> open;
    std::function<void(void*)> enter;
    std::function<void(void*, DgDialog&)> follow;
};

/// What follows kind and id, in any order, is described above. A function that takes the struct and
///
/// - nothing else is what the control shows,
/// - a `DgDialog&` is called when it was pressed, clicked or changed,
/// - a `const DRAWITEMSTRUCT&` paints it.
///
/// A button ends the dialog with its id, unless it has a function: then only when that answers true.
template <class T>
struct DgItem : DgLine {
    template <class... Rules>
    DgItem(ControlKind kind, int id = 0, const Rules&... rules) {
        item.kind = kind;
        item.id = id;
        (Add(rules), ...);
    }

private:
    static const T& See(const void* values) { return *static_cast<const T*>(values); }

    void Add(const char16_t* key) { item.text = key; }
    void Add(const QmPropFormat& how) { format = &how; }
    void Add(DialogItem::Place place) { item.place = place; }
    void Add(SIZE size) { item.size = size; }
    void Add(DgWide) { item.wide = true; }
    void Add(DgPane) { is_pane = true; }
    void Add(DgFirst) { is_first = true; }
    void Add(DgWhenLeft) { waits = true; }
    void Add(DgStyle style) { item.style = style.bits; }
    void Add(DgIs is) { choice = is.value; }
    void Add(DgPicture shown) { picture = shown.resource; }
    void Add(DgDoubleClick pressed) { double_click = pressed.button; }
    template <class Open>
    void Add(const DgOpen<Open>& how) {
        open = [how](void* values, HWND control) { std::invoke(how.open, *static_cast<T*>(values), control); };
    }
    template <class Enter>
    void Add(const DgEnter<Enter>& how) {
        enter = [how](void* values) { std::invoke(how.enter, *static_cast<T*>(values)); };
    }
    template <class Follow>
    void Add(const DgFollow<Follow>& how) {
        follow = [how](void* values, DgDialog& dialog) { std::invoke(how.follow, *static_cast<T*>(values), dialog); };
    }
    void Add(QmStored least_and_most) { range = least_and_most; }

    void Add(const DgChoices& choices) {
        list = [choices](const void*) {
            std::vector<DgChoice> entries;
            for (const char16_t* key : choices.keys)
                entries.push_back({choices.first + static_cast<int32_t>(entries.size()), KwTranslate(key)});
            return entries;
        };
    }
    template <class List>
    void Add(const DgListOf<List>& choices) {
        list = [list = choices.list](const void* values) { return std::invoke(list, See(values)); };
    }

    template <class Test>
    void Add(const QmPropWhen<Test>& when) {
        is_grey = [test = when.test, others = std::move(is_grey)](const void* values) {
            return static_cast<bool>(std::invoke(test, See(values))) || (others && others(values));
        };
    }
    template <class Get, class Put>
    void Add(const DgValue<Get, Put>& value) {
        const QmProp<T> line(item.id, "", value.get, value.put);
        cells = line.cells;
        get = [get = line.get](const void* values, QmPropExchange& out) { get(See(values), out); };
        if (line.put)
            put = [put = line.put](void* values, const QmPropExchange& in) {
                return put(*static_cast<T*>(values), in);
            };
    }
    template <class What>
    void Add(const What& what) {
        if constexpr (std::is_member_object_pointer_v<What>) {
            Add(DgValue{what, Stored});
        } else if constexpr (std::is_invocable_v<const What&, const T&, const DRAWITEMSTRUCT&>) {
            paint = [what](const void* values, const DRAWITEMSTRUCT& at) { std::invoke(what, See(values), at); };
        } else if constexpr (std::is_invocable_v<const What&, T&, DgDialog&>) {
            act = [what](void* values, DgDialog& dialog) {
                if constexpr (std::is_same_v<std::invoke_result_t<const What&, T&, DgDialog&>, bool>)
                    return std::invoke(what, *static_cast<T*>(values), dialog);
                std::invoke(what, *static_cast<T*>(values), dialog);
                return false;
            };
        } else {
            Add(DgValue{what, nullptr});
        }
    }
};

/// A built-in picture, which stays for as long as the library.
HGDIOBJ DgGetPicture(int resource);

/* The dialog as a whole. */

struct DgFrame {
    /// By which hosts know it.
    int number = 0;
    /// A key.
    const char16_t* title = u"";
    /// What the host is told when the user asks for help; 0: there is no such button.
    int help = 0;
    /// Else it ends with OK and Cancel. The table can have a button of its own in place of each.
    bool has_own_buttons = false;
    bool resizable = false;
    /// It can be made no smaller than this, and no smaller than its texts need.
    SIZE least{};
    /// Where it opens. What was moved opens there again, the ones that the settings keep also after the next start.
    enum { WhereItWas, OnScreen, OnOwner } place = WhereItWas;
    /// Its corner on the screen the first time; else it is in the middle.
    std::optional<POINT> first_place;
    std::optional<KwDialog> settings;
};

template <class T>
struct DgTable {
    DgFrame frame;
    std::vector<DgLine> lines;

    DgTable(const DgFrame& frame, const std::vector<DgItem<T>>& items)
        : frame(frame), lines(items.begin(), items.end()) {}
};

/// What can differ each time.
struct DgOpening {
    /// In place of the one of the table.
    std::u16string title;
    /// The corner, on the screen.
    std::optional<POINT> place;
};

/// The struct of a dialog, and room for another one of its kind.
struct DgValues {
    void *edited, *kept;
    void (*assign)(void* to, const void* from);
};

/// The id of the button that ended it; 0 when it was cancelled.
int DgRunLines(const DgFrame& frame, const std::vector<DgLine>& lines, const DgValues& values, HWND owner,
               QmDrawing* drawing, const DgOpening& opening);

/// Leaves the values as they are when `run` answers 0.
template <class T, class Run>
auto DgEdit(T& values, Run run) {
    T edited = values, kept = values;
    const auto assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    const auto answer = run(DgValues{&edited, &kept, assign});
    if (answer) values = std::move(edited);
    return answer;
}

template <class T>
int DgRun(const DgTable<T>& table, T& values, HWND owner, QmDrawing* drawing = nullptr, const DgOpening& opening = {}) {
    return DgEdit(values, [&](const DgValues& edited) {
        return DgRunLines(table.frame, table.lines, edited, owner, drawing, opening);
    });
}

/* Several pages that edit one struct. What the frame of the first one says of its place holds for the whole dialog. */

struct DgPage {
    const DgFrame& frame;
    const std::vector<DgLine>& lines;
};
bool DgRunPages(const char16_t* title, const std::vector<DgPage>& pages, const DgValues& values, int32_t& shown,
                HWND owner, QmDrawing* drawing);

/// The title of each table stands on its tab. `shown` is the page that it opens at, and later the one seen last.
template <class T>
bool DgRunSheet(const char16_t* title, const std::vector<const DgTable<T>*>& tables, T& values, int32_t& shown,
                HWND owner, QmDrawing* drawing = nullptr) {
    std::vector<DgPage> pages;
    for (const DgTable<T>* table : tables) pages.push_back({table->frame, table->lines});
    return DgEdit(values,
                  [&](const DgValues& edited) { return DgRunPages(title, pages, edited, shown, owner, drawing); });
}
