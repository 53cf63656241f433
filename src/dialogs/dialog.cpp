/*
 * Runs dialogs that are described by tables of lines, alone or as pages of a property sheet. A
 * Runner makes a template from the lines, fills the controls from the edited values, and turns
 * messages into calls of the functions in the lines. What the user does goes through Hear, which
 * stores it or acts on it, and then FollowAll brings all controls in line with the values. While a
 * field is typed into, a second copy keeps the values from before the typing. Callbacks can take
 * the drawing away, so this is tested before values are used again.
 */
#include "dialogs/dialog.h"

#include "database/view.h"
#include "foundation/engine.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/language.h"
#include "foundation/remembered.h"
#include "foundation/temporary.h"
#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"
#include "platform/controls/tree_view.h"
#include "platform/dialogs/menu.h"
#include "platform/dialogs/property_sheet.h"
#include "platform/graphics/gdi.h"
#include "platform/screen/presenter.h"
#include "platform/windows/window.h"

#include <map>

namespace {

// Hear looks for a line with the id first, so a line must not use this number in a dialog that has
// help.
constexpr int HelpId = 9;

/// How dialogs were left that the settings know nothing of.
constinit KwRemembered<std::map<int, KwDialogState>> LeftStates;

// Answers a reference into a map, where an entry is made on first use. Dialogs without a place in
// the settings are told apart by their number.
KwDialogState& GetState(const DgFrame& frame) {
    return frame.settings ? Settings->dialogs[*frame.settings] : (*LeftStates)[frame.number];
}

/// A control that shows a value.
struct Field {
    // One of the Runner's own lines, not a copy: Hear finds the field by the address of its line.
    const DgLine& line;
    // What the control was last given to show. FollowAll fills a field again only when its value
    // differs from this.
    QmPropExchange value;
    /// As the dialog has written it.
    std::u16string text;
    // In the order of the control, since StoreChoice finds the chosen entry by its position.
    std::vector<DgChoice> entries;
};

bool IsEdit(const DgLine& line) { return line.item.kind == ControlKind::Edit || line.item.kind == ControlKind::Memo; }

// Relies on the list kinds standing next to each other in ControlKind, from List to EditChoice.
bool IsList(const DgLine& line) {
    return line.item.kind >= ControlKind::List && line.item.kind <= ControlKind::EditChoice;
}

/// A label is grey when its field is.
bool IsLabelOf(const DgLine& label, const DgLine& field) {
    return label.item.kind == ControlKind::Label &&
           (IsEdit(field) || IsList(field) || field.item.kind == ControlKind::Slider) &&
           field.item.place != DialogItem::Below;
}

// The cells are a set of bits, one for each kind of value: cell 2 is tested with 1 << 2 = 4.
bool Holds(const DgLine& line, QmPropExchange::Cell cell) { return line.cells & 1 << cell; }
int32_t GetNumber(const DgLine& line, const QmPropExchange& value) {
    return Holds(line, value.Bool) ? value.flag : value.number;
}

/// Lists and those that drop down say the same with other numbers.
struct ListMessages {
    UINT reset, add, choose, get_chosen;
};
ListMessages GetMessages(const DgLine& line) {
    // Kinds before Choice are list boxes, the others are combo boxes; it is called for lists only.
    if (line.item.kind < ControlKind::Choice) return {LB_RESETCONTENT, LB_ADDSTRING, LB_SETCURSEL, LB_GETCURSEL};
    return {CB_RESETCONTENT, CB_ADDSTRING, CB_SETCURSEL, CB_GETCURSEL};
}

/// A dialog, or a page of one.
class Runner {
public:
    enum Shape { Whole, Page };

    Runner(const DgFrame& frame, const std::vector<DgLine>& lines, const DgValues& values, QmDrawing* drawing)
        : frame(frame), lines(lines), storage(values), values(values.edited), dialog{nullptr, drawing} {
        // All fields are made here and none is added later, so the pointer in typed stays good.
        for (const DgLine& line : lines)
            if (line.get) fields.push_back({line, {}, {}, {}});
    }
    int Run(HWND owner, const DgOpening& opening);
    SheetPage MakePage();
    void PlaceWindow(HWND window) const;
    void KeepPlace(HWND window) const;
    friend intptr_t HandleMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    /// Of a page: it is the one shown now.
    std::function<void()> on_shown;

private:
    const DgFrame& frame;
    const std::vector<DgLine>& lines;
    // Knows two copies of the values: the edited one, and kept, to which StoreText goes back with
    // each letter.
    const DgValues storage;
    void* const values;
    DgDialog dialog;
    std::vector<Field> fields;
    /// Is being typed into. What is kept are the values without what was typed.
    Field* typed = nullptr;
    HWND parent = nullptr;
    std::optional<POINT> corner;
    Shape shape = Whole;
    // Controls tell of changes that the program makes, too. While this is set, Hear ignores them,
    // so filling a field does not count as typing.
    bool is_filling = false;

    /// The host may delete the drawing from any callback, or load another file into it, and let messages through while
    /// that is read: there is nothing left to edit.
    bool HasLostDrawing() const {
        const QmDrawing* const drawing = dialog.drawing;
        // The handle is tested first: only a drawing that still exists may be asked for its views.
        // A dialog that was opened without a drawing can't lose one.
        return drawing && !(KwIsHandle(KwToHandle(dialog.drawing), SignDrawing) && drawing->views->GetActive());
    }
    /// A page takes the others with it.
    bool GiveUp() const { return EndDialog(shape == Page ? GetParent(dialog.window) : dialog.window, IDCANCEL); }
    HWND Find(int id) const { return GetDlgItem(dialog.window, id); }
    QmPropOwner GetOwner() const { return {dialog.drawing, nullptr}; }
    DialogTemplate Make() const;
    void AddButtons(DialogTemplate& made) const;

    QmPropExchange Get(const DgLine& line) const;
    std::u16string Print(const DgLine& line, const QmPropExchange& value) const;
    bool Parse(const DgLine& line, std::u16string_view text, QmPropExchange& value) const;
    std::u16string Read(const Field& field) const;
    void Fill(Field& field, const QmPropExchange& value);
    void FillList(Field& field);
    void FollowAll();
    void StoreText(Field& field);
    void StoreChoice(Field& field);
    void EndTyping();

    void Open();
    void MakeToolTips() const;
    void Act(const DgLine& line, bool is_button);
    void Hear(int id, int code);
    void HearSheet(int code);
    void AskHelp() const;
    void ClickAt(POINT at);
    intptr_t Handle(UINT message, WPARAM wparam, LPARAM lparam);
};

/* What controls show. */

QmPropExchange Runner::Get(const DgLine& line) const {
    QmPropExchange value;
    line.get(values, value);
    return value;
}

std::u16string Runner::Print(const DgLine& line, const QmPropExchange& value) const {
    return line.format ? line.format->print(value, GetOwner()) : value.text;
}

/// False for what the field does not take.
bool Runner::Parse(const DgLine& line, std::u16string_view text, QmPropExchange& value) const {
    if (!(line.format ? *line.format : AsPlainText).parse(text, GetOwner(), value)) return false;
    // The number is read from the cell that the parser has chosen. Both ends of the range belong
    // to it.
    const double number = value.cell == value.Int ? value.number : value.real;
    return line.range.low <= number && number <= line.range.high;
}

/// What is no number to its end counts as the one it begins with, or as 0.
std::u16string GetNumberIn(const DgLine& line, std::u16string_view text) {
    std::u16string_view rest = text;
    int32_t whole;
    double real;
    // The number taken is cut off the front of rest, so the difference in length is the length of
    // the number: "12abc" leaves "abc" and gives "12", while "abc" gives "0".
    const bool any = Holds(line, QmPropExchange::Int) ? TakeInt(rest, whole) : TakeFloat(rest, real);
    return any ? std::u16string(text.substr(0, text.size() - rest.size())) : u"0";
}

std::u16string Runner::Read(const Field& field) const {
    const Control* const control = Control::Find(Find(field.line.item.id));
    return control ? control->GetValue() : std::u16string();
}

void Runner::Fill(Field& field, const QmPropExchange& value) {
    const DgLine& line = field.line;
    const HWND control = Find(line.item.id);
    // Has to come before FillList, which chooses the entry by field.value.
    field.value = value;
    // Holds until the function returns, because the messages below make the control report changes
    // at once.
    const KwTemporary fills(is_filling, true);
    if (line.item.kind == ControlKind::Check) {
        SendMessageW(control, BM_SETCHECK, value.flag, 0);
    } else if (line.item.kind == ControlKind::Radio) {
        SendMessageW(control, BM_SETCHECK, GetNumber(line, value) == line.choice, 0);
    } else if (IsList(line)) {
        FillList(field);
    } else if (line.item.kind == ControlKind::Slider) {
        const auto least = static_cast<LPARAM>(line.range.low), most = static_cast<LPARAM>(line.range.high);
        // The message takes both ends in one number, the least in the lower 16 bits: 0 to 100
        // becomes 100 * 65536 = 6553600. So both must fit into 16 bits, and the least must not be
        // negative.
        SendMessageW(control, TBM_SETRANGE, false, least | most << 16);
        SendMessageW(control, TBM_SETPOS, true, value.number);
    } else {
        // Remembered before it is written, so that a later comparison shows whether the user has
        // changed the text.
        field.text = Print(line, value);
        SetWindowTextW(control, field.text.c_str());
    }
}

void Runner::FillList(Field& field) {
    const DgLine& line = field.line;
    const HWND control = Find(line.item.id);
    const ListMessages messages = GetMessages(line);
    // The control is emptied only when the entries have changed; otherwise just the choice is set.
    if (std::vector<DgChoice> entries = line.list(values); entries != field.entries) {
        SendMessageW(control, messages.reset, 0, 0);
        for (const DgChoice& entry : entries)
            SendMessageW(control, messages.add, 0, reinterpret_cast<LPARAM>(entry.text.c_str()));
        field.entries = std::move(entries);
    }
    const auto chosen = std::find_if(field.entries.begin(), field.entries.end(), [&](const DgChoice& entry) {
        return Holds(line, QmPropExchange::Text) ? entry.text == field.value.text
                                                 : entry.value == GetNumber(line, field.value);
    });
    const bool found = chosen != field.entries.end();
    // When no entry fits the value, -1 takes the choice away.
    SendMessageW(control, messages.choose, static_cast<WPARAM>(found ? chosen - field.entries.begin() : -1), 0);
    if (line.item.kind != ControlKind::EditChoice) return;
    // Setting the choice also changes the text of the edit part. It is written afterwards, so that
    // a value that is in no entry shows as well.
    field.text = field.value.text;
    SetWindowTextW(control, field.text.c_str());
}

/// Lets everything show what the values are by now.
void Runner::FollowAll() {
    // These functions may change values, so they run before any control is compared. Each may also
    // lose the drawing, which is why it is tested before each call.
    for (const DgLine& line : lines)
        if (line.follow && !HasLostDrawing()) line.follow(values, dialog);
    if (HasLostDrawing()) return void(GiveUp());
    for (Field& field : fields) {
        const QmPropExchange value = Get(field.line);
        // A list may have got other entries while its value stayed the same. Fields that still
        // agree are left alone, which keeps the text and the caret of the one being typed into.
        if (!(value == field.value) || (IsList(field.line) && field.entries != field.line.list(values)))
            Fill(field, value);
    }
    for (size_t i = 0; i < lines.size(); ++i) {
        const DgLine& line = lines[i];
        const HWND control = Find(line.item.id);
        // What paints itself has no value to compare, so it is painted anew each time.
        if (line.paint || line.open) InvalidateRect(control, nullptr, true);
        if (!line.is_grey) continue;
        const bool is_on = !line.is_grey(values);
        EnableWindow(control, is_on);
        // The label is reached as the window before the control, because labels may have the id 0
        // and can't be found by it.
        if (i && IsLabelOf(lines[i - 1], line)) EnableWindow(GetWindow(control, GW_HWNDPREV), is_on);
    }
}

/// Each letter begins anew: on the way to 60, a 6 is nothing that counts. What reads as before stays exact.
void Runner::StoreText(Field& field) {
    // The first letter in this field. Typing elsewhere is ended before the values are copied, so
    // that its result is part of what is kept.
    if (typed != &field) {
        EndTyping();
        storage.assign(storage.kept, values);
        typed = &field;
    }
    // Such a field is stored only when it is left, in EndTyping.
    if (field.line.waits) return;
    // Storing may change other values, too. Going back first undoes what the letter before has
    // caused: for 60, the 6 is stored, taken back, and then 60 is stored.
    storage.assign(values, storage.kept);
    QmPropExchange value;
    const std::u16string text = Read(field);
    // A text that reads as the dialog wrote it is not parsed: 0.3333 may stand for a third, and
    // parsing would lose the rest of it.
    if (text != field.text && Parse(field.line, text, value)) field.line.put(values, value);
}

/// What was typed but not taken goes. What is no number is 0 when it is left so.
void Runner::EndTyping() {
    if (!typed) return;
    // Cleared before anything else happens, so that a call from within, as when the focus moves,
    // finds nothing to end.
    Field& field = *std::exchange(typed, nullptr);
    const std::u16string text = Read(field);
    QmPropExchange value;
    const bool is_taken = text == field.text || Parse(field.line, text, value);
    const bool is_number = field.line.format && !Holds(field.line, value.Text);
    // "12abc" is tried as 12, and an empty text as 0. That number must lie in the range as well;
    // for a range from 1 on, 0 is refused and the old value comes back.
    const bool is_left_so = !is_taken && is_number && Parse(field.line, GetNumberIn(field.line, text), value);
    if (text != field.text && (field.line.waits || is_left_so)) {
        // A waiting field whose text could not be read stores nothing, and is just filled again
        // below.
        if (is_taken || is_left_so) field.line.put(values, value);
        FollowAll();
        // FollowAll passes over a field whose value has not changed, and then what was typed would
        // stay in sight.
        if (!HasLostDrawing()) Fill(field, Get(field.line));
        return;
    }
    // The old value comes back if the text was refused, or if storing made something else of it.
    // If both print the same, the text stays as typed: "2.0" is not turned into "2".
    if (text != field.text && (!is_taken || Print(field.line, value) != Print(field.line, field.value)))
        Fill(field, field.value);
    else
        field.text = text;
}

void Runner::StoreChoice(Field& field) {
    const DgLine& line = field.line;
    const HWND control = Find(line.item.id);
    QmPropExchange value;
    if (IsList(line)) {
        const auto chosen = static_cast<size_t>(SendMessageW(control, GetMessages(line).get_chosen, 0, 0));
        // Without a choice the control answers -1, which as size_t is larger than any position.
        if (chosen >= field.entries.size()) return;
        value.number = field.entries[chosen].value;
        field.text = value.text = field.entries[chosen].text;
    } else if (line.item.kind == ControlKind::Slider) {
        value.number = static_cast<int32_t>(SendMessageW(control, TBM_GETPOS, 0, 0));
    } else {
        const bool is_on = SendMessageW(control, BM_GETCHECK, 0, 0);
        // A radio button that goes off stores nothing, as the one that goes on does it. A check
        // box has no choice of its own and stores 1 or 0.
        if (line.choice && !is_on) return;
        value.number = line.choice.value_or(is_on);
    }
    value.flag = value.number != 0;
    value.cell = Holds(line, value.Text) ? value.Text : Holds(line, value.Bool) ? value.Bool : value.Int;
    // What is chosen takes the place of what was typed there. What was typed elsewhere may have moved it in its list.
    const bool may_move = typed && typed != &field;
    // The choice was read above because EndTyping may fill this list again and set it back to the
    // old value. That is also why the field is filled once more after storing.
    may_move ? EndTyping() : void(typed = nullptr);
    line.put(values, value);
    if (may_move) Fill(field, Get(line));
}

/* The window. */

/// The room that the longest entry takes, as long as that leaves some for the rest of the dialog.
int CountLetters(const std::vector<DgChoice>& entries) {
    constexpr int most = 50;
    int width = 0;
    for (const DgChoice& entry : entries) width = std::max<int>(width, Look::Measure(entry.text).cx);
    const int letter = Look::Measure(u"0").cx;
    // Rounded up to whole letters: 100 pixels with letters of 7 are (100 + 6) / 7 = 15.
    return std::min((width + letter - 1) / letter, most);
}

DialogTemplate Runner::Make() const {
    using enum ControlKind;
    // Made before there is a window, so functions that print labels must work without their
    // controls. The text of a custom control is its class name and must not be translated.
    DialogTemplate made{frame.number, KwTranslate(frame.title), {}, frame.resizable, frame.least};
    for (const DgLine& line : lines) {
        DialogItem& item = made.items.emplace_back(line.item);
        if (item.kind == Label && line.get)
            item.text = Print(line, Get(line));
        else if (IsList(line))
            item.size.cx = std::max<int>(item.size.cx, CountLetters(line.list(values)));
        else if (item.kind != Custom && !item.text.empty())
            item.text = KwTranslate(item.text.c_str());
    }
    return made;
}

void Runner::AddButtons(DialogTemplate& made) const {
    using enum ControlKind;
    const auto has = [&](auto test) { return std::any_of(lines.begin(), lines.end(), test); };
    // Only what the lines don't bring themselves is added: OK without a default button, Cancel
    // without a line of that id. Pages don't come here, as the sheet has buttons of its own.
    if (!frame.has_own_buttons) {
        if (!has([](const DgLine& line) { return line.item.kind == DefaultButton; }))
            made.items.push_back({DefaultButton, IDOK, KwTranslate(u"DG_OK")});
        if (!has([](const DgLine& line) { return line.item.id == IDCANCEL; }))
            made.items.push_back({Button, IDCANCEL, KwTranslate(u"DG_CANCEL")});
    }
    if (frame.help) made.items.push_back({Button, HelpId, KwTranslate(u"DG_HELP")});
}

void Runner::PlaceWindow(HWND window) const {
    const KwDialogState& state = GetState(frame);
    RECT own{}, around = GetPresenter().GetFreeArea();
    const SIZE most{GetWidth(around), GetHeight(around)};
    GetWindowRect(window, &own);
    // A kept size never makes the window smaller than its template, and goes no further than the
    // free area allows. With 400 from the template and 1600 free, a kept 2000 gives 1600 and a
    // kept 300 gives 400.
    if (frame.resizable && state.width > 0 && state.height > 0)
        own = {0, 0, std::max<int>(GetWidth(own), std::min(state.width, most.cx)),
               std::max<int>(GetHeight(own), std::min(state.height, most.cy))};
    const SIZE size{GetWidth(own), GetHeight(own)};
    // Only now may the area be replaced, as the largest size was taken from it above.
    if (frame.place == frame.OnOwner) GetWindowRect(parent, &around);
    // Each line from here on overrules the one before: the middle, the first place, the place
    // kept, and the corner asked for by the caller.
    POINT at{(around.left + around.right - size.cx) >> 1, (around.top + around.bottom - size.cy) >> 1};
    if (frame.first_place) at = *frame.first_place;
    if (frame.place == frame.WhereItWas && state.x >= 0 && state.y >= 0) at = {state.x, state.y};
    if (corner) at = *corner;
    // Whatever the screen was before.
    at = KeepInSight(at, size);
    SetWindowPos(window, nullptr, at.x, at.y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}

void Runner::KeepPlace(HWND window) const {
    if (frame.place != frame.WhereItWas) return;
    KwDialogState& state = GetState(frame);
    RECT place{};
    GetWindowRect(window, &place);
    state.x = place.left;
    state.y = place.top;
    if (!frame.resizable) return;
    state.width = GetWidth(place);
    state.height = GetHeight(place);
    // A pane that is missing or has no width leaves the kept one as it was.
    for (const DgLine& line : lines)
        if (line.is_pane && GetWindowRect(Find(line.item.id), &place) && GetWidth(place))
            state.pane_width = GetWidth(place);
}

void Runner::Open() {
    // A page is placed by its sheet.
    if (shape == Whole) PlaceWindow(dialog.window);
    for (const DgLine& line : lines) {
        // The settings may be of a larger screen.
        constexpr int least = 50, rest = 250;
        RECT all{};
        GetClientRect(dialog.window, &all);
        // The upper limit is raised to 50 where it would be less, as a clamp needs its limits in
        // order. In a window of 600, a kept 500 becomes 350; in one of 280, the pane gets 50.
        if (line.is_pane)
            SetItemWidth(dialog.window, line.item.id,
                         std::clamp<int>(GetState(frame).pane_width, least, std::max(GetWidth(all) - rest, least)));
    }
    // Each field is filled without a comparison, because FollowAll would pass over a value that
    // equals an empty one.
    for (Field& field : fields) Fill(field, Get(field.line));
    MakeToolTips();
    // What is filled for the first time has nothing to tell.
    {
        const KwTemporary fills(is_filling, true);
        for (const DgLine& line : lines)
            if (line.open) line.open(values, Find(line.item.id));
    }
    // Comes last: the controls that were just opened are known to the values by now, and what is
    // to be grey becomes so.
    FollowAll();
}

/// Tool buttons have a picture, and say what they do when the pointer rests on them.
void Runner::MakeToolTips() const {
    HWND tips = nullptr;
    for (const DgLine& line : lines) {
        if (!line.picture) continue;
        const HWND button = Find(line.item.id);
        SendMessageW(button, BM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(DgGetPicture(line.picture)));
        // One window serves all buttons, and is made only when there is a picture. It belongs to
        // the dialog and goes with it.
        if (!tips)
            tips = CreateWindowExW(WS_EX_TOPMOST, u"tooltips_class32", u"", WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX, 0,
                                   0, 0, 0, dialog.window, nullptr, nullptr, nullptr);
        std::u16string text = KwTranslate(line.item.text.c_str());
        TOOLINFOW tool{sizeof tool, TTF_SUBCLASS, button,     static_cast<uintptr_t>(line.item.id),
                       {},          nullptr,      text.data()};
        SendMessageW(tips, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
    }
}

void Runner::Act(const DgLine& line, bool is_button) {
    // What was typed has to be in the values before the action reads them.
    EndTyping();
    // What the control was there for may have gone since it was last shown.
    if (HasLostDrawing() || (line.is_grey && line.is_grey(values))) return FollowAll();
    // An action says itself whether the dialog ends; a button without one always ends it.
    const bool ends = line.act ? line.act(values, dialog) : is_button;
    // The action may have closed the window, and then there are no controls left to update.
    if (!IsWindow(dialog.window)) return;
    // This only marks the dialog as ended. Its window stays until the message is done, so
    // FollowAll can still use the controls.
    if (ends) EndDialog(dialog.window, line.item.id);
    // Behind the answer: a drawing that is gone can't be accepted.
    FollowAll();
}

void Runner::Hear(int id, int code) {
    if (is_filling) return;
    // When the window closes, the field loses the focus; with nothing marked as typed, that stores
    // nothing more.
    if (id == IDCANCEL) typed = nullptr;
    const auto line = std::find_if(lines.begin(), lines.end(), [=](auto& known) { return known.item.id == id; });
    // Lines with the id 0 can't be told apart and are not heard. Enter and Escape come as IDOK and
    // IDCANCEL even if no line has these ids.
    if (id == 0 || line == lines.end()) {
        if (id == HelpId) AskHelp();
        if (id == IDOK) EndTyping();
        if (id == IDOK || id == IDCANCEL) EndDialog(dialog.window, id);
        return;
    }
    const ControlKind kind = line->item.kind;
    const auto field = std::find_if(fields.begin(), fields.end(), [&](auto& known) { return &known.line == &*line; });
    // A button may show a text that changes.
    const bool is_button = kind >= ControlKind::Button && kind <= ControlKind::DrawnButton;
    if (field == fields.end() || is_button) {
        dialog.event = code;
        // A custom control with an action hears each of its codes and can tell them apart by
        // dialog.event; others act on a click only.
        if (kind == ControlKind::Custom ? bool(line->act) : code == BN_CLICKED) Act(*line, is_button);
        return;
    }
    if (IsEdit(*line) && code == EN_KILLFOCUS) return EndTyping();
    if (line->enter && code == CBN_SETFOCUS) return line->enter(values);
    // The click on the other button comes back through Hear, and so runs its action with all
    // tests.
    if (line->double_click && code == LBN_DBLCLK) return void(SendMessageW(Find(line->double_click), BM_CLICK, 0, 0));
    const bool is_typed = code == (IsEdit(*line)                     ? int{EN_CHANGE}
                                   : kind == ControlKind::EditChoice ? int{CBN_EDITCHANGE}
                                                                     : -1);
    // List boxes and combo boxes use the same number for a changed choice. Sliders come here as
    // clicks, from WM_HSCROLL.
    if (!is_typed && code != (IsList(*line) ? int{CBN_SELCHANGE} : int{BN_CLICKED})) return;
    if (!line->put) return;
    is_typed ? StoreText(*field) : StoreChoice(*field);
    // Read back, since storing may have changed the value. It also counts as shown now, so
    // FollowAll does not write over the text being typed.
    field->value = Get(*line);
    if (line->act) return Act(*line, false);
    FollowAll();
}

void Runner::AskHelp() const {
    // The host answers this event and may take the drawing away, hence the test after it.
    if (frame.help) HostEvents.Help.Fire(KwToHandle(dialog.drawing), frame.help);
    if (HasLostDrawing()) GiveUp();
}

void Runner::HearSheet(int code) {
    if (code == PSN_HELP) AskHelp();
    // Comes when the user turns to another page and also before the sheet is accepted, so what was
    // typed is stored in both cases.
    if (code == PSN_KILLACTIVE) EndTyping();
    if (code == PSN_RESET) typed = nullptr;
    if (code != PSN_SETACTIVE) return;
    // Another page may have changed what this one shows.
    FollowAll();
    on_shown();
}

/// The mouse passes through pictures.
void Runner::ClickAt(POINT at) {
    // The places of the controls are in screen coordinates, so the click has to be, too.
    ClientToScreen(dialog.window, &at);
    for (const DgLine& line : lines) {
        RECT place{};
        if (line.item.kind != ControlKind::Picture || !line.act) continue;
        GetWindowRect(Find(line.item.id), &place);
        // Counted from the corner of the picture: a click at 117, 205 on one at 100, 200 is 17, 5.
        dialog.click = {at.x - place.left, at.y - place.top};
        if (IsInside(place, at)) return Act(line, false);
    }
}

intptr_t Runner::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // What is never painted would be asked to paint for ever, as long as a loop inside of the dialog's own runs.
    if (message != WM_DESTROY && HasLostDrawing()) return GiveUp() && message != WM_PAINT;
    switch (message) {
        case WM_INITDIALOG: {
            Open();
            const auto first = std::find_if(lines.begin(), lines.end(), [](auto& line) { return line.is_first; });
            if (first != lines.end()) FocusControl(Find(first->item.id));
            // False tells Windows that the focus has been set here; true lets it choose the first
            // control.
            return first == lines.end();
        }
        case WM_COMMAND:
            Hear(LowWord(wparam), HighWord(wparam));
            // An action may leave an answer for the sender of the message. It is set back to 0, so
            // that the next message does not get it as well.
            SetWindowLongPtrW(dialog.window, DWLP_MSGRESULT, std::exchange(dialog.answer, 0));
            return true;
        case WM_HSCROLL:
            // A slider sends its window instead of an id, so the id is asked from it.
            Hear(static_cast<int>(GetWindowLongPtrW(reinterpret_cast<HWND>(lparam), GWLP_ID)), BN_CLICKED);
            return true;
        case WM_NOTIFY: {
            const NMHDR& header = *reinterpret_cast<const NMHDR*>(lparam);
            const int code = static_cast<int>(header.code);
            // Messages from the sheet itself come with the id 0.
            if (shape == Page && header.idFrom == 0) {
                HearSheet(code);
                return false;
            }
            if (code == TVN_KEYDOWN && reinterpret_cast<const NMTREEVIEW&>(header).key == VK_F1) {
                AskHelp();
                return true;
            }
            // Points to data of the sender, so it may be used only until Hear returns.
            dialog.notice = &header;
            Hear(static_cast<int>(header.idFrom), code);
            dialog.notice = nullptr;
            SetWindowLongPtrW(dialog.window, DWLP_MSGRESULT, std::exchange(dialog.answer, 0));
            return true;
        }
        case WM_LBUTTONDOWN:
            ClickAt({GetX(lparam), GetY(lparam)});
            return true;
        case WM_DRAWITEM: {
            const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lparam);
            for (const DgLine& line : lines)
                if (line.paint && line.item.id == static_cast<int>(item.CtlID)) line.paint(values, item);
            return true;
        }
        case WM_DESTROY:
            // The window still has its place and its controls here. For pages, the sheet does this
            // when it closes.
            if (shape == Whole) KeepPlace(dialog.window);
            return false;
    }
    return false;
}

intptr_t HandleMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    // The Runner comes with this message and is kept in the window. Messages sent earlier find
    // none and are left to Windows.
    if (message == WM_INITDIALOG) {
        SetWindowLongPtrW(window, DWLP_USER, lparam);
        reinterpret_cast<Runner*>(lparam)->dialog.window = window;
    }
    Runner* const runner = reinterpret_cast<Runner*>(GetWindowLongPtrW(window, DWLP_USER));
    return runner ? runner->Handle(message, wparam, lparam) : 0;
}

int Runner::Run(HWND owner, const DgOpening& opening) {
    parent = owner;
    corner = opening.place;
    DialogTemplate made = Make();
    AddButtons(made);
    if (!opening.title.empty()) made.title = opening.title;
    // Returns when the dialog has ended, so this object outlives its window.
    const intptr_t button = DialogBoxParamW(made, owner, HandleMessage, reinterpret_cast<LPARAM>(this));
    // Cancel becomes 0; otherwise the answer is the id of the button that ended the dialog.
    return button == IDCANCEL ? 0 : static_cast<int>(button);
}

SheetPage Runner::MakePage() {
    shape = Page;
    // The page holds the address of this Runner, which must therefore stay in its place until the
    // sheet has closed.
    return {Make(), HandleMessage, reinterpret_cast<LPARAM>(this)};
}

}  // namespace

int DgDialog::Ask(std::u16string_view text, UINT type) const {
    return MessageBoxW(window, std::u16string(text).c_str(), KwEngine().base_name.c_str(), type);
}

int DgDialog::AskMenu(const std::vector<DgMenuLine>& lines) const {
    const HMENU menu = CreatePopupMenu();
    for (const DgMenuLine& line : lines)
        AppendMenuW(menu, line.id ? line.flags : UINT{MF_SEPARATOR}, static_cast<uintptr_t>(line.id),
                    KwTranslate(line.key));
    POINT at{};
    GetCursorPos(&at);
    // Answers the chosen id instead of sending a command, or 0 when the menu is left. As 0 marks a
    // separator, no line can be mistaken for that.
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, at.x, at.y, 0, window, nullptr);
    DestroyMenu(menu);
    return chosen;
}

std::vector<DgChoice> DgListChoices(const QmPropFormat& format, const QmPropOwner& owner) {
    QmPropDesc row;
    format.list(row, owner);
    std::vector<DgChoice> entries;
    for (const int32_t choice : row.choices) entries.push_back({choice, format.name(choice, owner)});
    return entries;
}

bool DgParseAny(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    value.cell = QmPropExchange::Real;
    // Takes every text: what is no number counts as 0, so a field with this parser refuses nothing
    // for its form.
    if (!AsReal.parse(text, owner, value)) value.real = 0;
    return true;
}

HGDIOBJ DgGetPicture(int resource) {
    static constinit KwLasting<std::map<int, HGDIOBJ>> pictures;
    // Each picture is loaded once and then shared, so callers must not delete it. A failed load is
    // kept as null and not tried again.
    const auto [picture, is_new] = pictures->try_emplace(resource);
    if (is_new) picture->second = LoadBitmapW(nullptr, MAKEINTRESOURCEW(resource));
    return picture->second;
}

int DgRunLines(const DgFrame& frame, const std::vector<DgLine>& lines, const DgValues& values, HWND owner,
               QmDrawing* drawing, const DgOpening& opening) {
    return Runner(frame, lines, values, drawing).Run(owner, opening);
}

bool DgRunPages(const char16_t* title, const std::vector<DgPage>& pages, const DgValues& values, int32_t& shown,
                HWND owner, QmDrawing* drawing) {
    // Held by pointers, because the pages know their Runners by address and the vector moves its
    // elements when it grows.
    std::vector<std::unique_ptr<Runner>> runners;
    PropertySheet sheet{KwTranslate(title), {}, static_cast<size_t>(std::max(shown, 0))};
    for (const auto& [frame, lines] : pages) {
        Runner& page = *runners.emplace_back(std::make_unique<Runner>(frame, lines, values, drawing));
        // The index is the number of pages so far, taken before this one is added: 0 for the
        // first. The caller's variable follows each change of page, even if the sheet is cancelled
        // later.
        page.on_shown = [&shown, index = static_cast<int32_t>(sheet.pages.size())] { shown = index; };
        sheet.pages.push_back(page.MakePage());
        sheet.has_help |= frame.help != 0;
    }
    // The frame of the first page stands for the whole sheet, where its place is concerned, so
    // there must be at least one page.
    const Runner& first = *runners.front();
    sheet.open = [&](HWND window) { first.PlaceWindow(window); };
    sheet.close = [&](HWND window) { first.KeepPlace(window); };
    return PropertySheetW(sheet, owner);
}
