// propwin_edit.cpp: how values are changed in the property window: in the row itself, or in a dialog.
#include "commands/dialogs.h"
#include "database/drawing.h"
#include "foundation/questions.h"
#include "foundation/text.h"
#include "platform/controls/cell_editor.h"
#include "platform/controls/control.h"
#include "properties/propwin.h"
#include "view/command.h"
#include "view/tabs.h"

void QmPropWnd::OpenEditor(bool activated) {
    /// A click on another row does no more than choose it, where more than a field would open.
    static constexpr struct {
        QmPropKind kind;
        bool at_once;
        void (QmPropWnd::*open)(const Row& row);
    } editors[] = {
        {PropEdit, true, &QmPropWnd::OpenField},           {PropList, true, &QmPropWnd::OpenList},
        {PropLongText, false, &QmPropWnd::AskText},        {PropAssociativity, true, &QmPropWnd::AskToStep},
        {PropState, false, &QmPropWnd::TakeNextState},     {PropRgb, true, &QmPropWnd::AskRgb},
        {PropHatchPattern, false, &QmPropWnd::AskPattern},
    };
    // All of the row has to be seen.
    if (!editor) GoTo(current);
    const Row* const row = FindRow(current);
    // A row under a closed heading has no place where an editor could stand.
    if (editor || !row || row->read_only || row->top < 0) return;
    // Kinds that are not in the table open nothing.
    for (const auto& [kind, at_once, open] : editors)
        // The row goes as soon as the host is called.
        if (kind == row->kind && (at_once || activated)) return (this->*open)(Row(*row));
}

/* In the row. */

void QmPropWnd::OpenField(const Row& row) {
    edited = row.id;
    // CloseEditor compares with this. A row whose values differ starts with the text that says so,
    // and leaving that as it is applies nothing.
    unedited = row.value;
    editor = OpenCellEditor(frame, GetValuePlace(row), FieldId, row.value, MaxText);
}

void QmPropWnd::OpenList(const Row& row) {
    QmDbView* const view = GetView();
    if (!view || !row.format) return;
    QmSelRows selection(*view);
    selection.Choose(GetChosenKind());
    const QmPropOwner owner = selection.GetOwner();
    // The choices are filled into a copy, so the row shown stays as it was.
    Row filled = row;
    filled.ListChoices(owner);
    // What it is now can be chosen, too.
    const int32_t now = row.GetChoice();
    const auto at = std::find(filled.choices.begin(), filled.choices.end(), now);
    // When the selected objects differ there is no present value to add, and none is preselected
    // below.
    if (!row.varies && at == filled.choices.end()) filled.choices.insert(filled.choices.begin(), now);

    const RECT cell = GetValuePlace(row);
    // The height given to a combo box includes its dropped list.
    constexpr int dropped = 300;
    const DWORD drawn = row.format->draw ? CBS_OWNERDRAWFIXED : 0;
    edited = row.id;
    unedited = row.value;
    // Has to start false, or moving through this list would count as a choice because of the one
    // before.
    has_chosen = false;
    editor = CreateWindowExW(
        0, u"COMBOBOX", u"", WS_CHILD | WS_VISIBLE | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_INPLACE | drawn, cell.left,
        cell.top, GetWidth(cell), dropped, frame, reinterpret_cast<HMENU>(intptr_t{ListId}), nullptr, nullptr);
    // Index -1 means the closed field, not the entries of the list.
    SendMessageW(editor, CB_SETITEMHEIGHT, static_cast<WPARAM>(-1), GetRowHeight() - 4);
    for (size_t i = 0; i < filled.choices.size(); ++i) {
        const int32_t choice = filled.choices[i];
        const std::u16string name = row.format->name ? row.format->name(choice, owner) : FormatText(u"%d", choice);
        SendMessageW(editor, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
        // The list is not sorted, so the entry just added stands at `i`.
        SendMessageW(editor, CB_SETITEMDATA, i, choice);
        if (choice == now && !row.varies) SendMessageW(editor, CB_SETCURSEL, i, 0);
    }
    SetFocus(editor);
    SendMessageW(editor, CB_SHOWDROPDOWN, true, 0);
}

void QmPropWnd::CloseEditor(bool accept) {
    if (!editor) return;
    // Cleared before anything is sent: destroying an edit field that has the focus reports
    // EN_KILLFOCUS, and Hear would close it a second time.
    const HWND old = std::exchange(editor, nullptr);
    const int32_t id = std::exchange(edited, 0);
    // Starts as the old text, so a list in which nothing is chosen counts as unchanged.
    std::u16string text = unedited;
    int32_t choice = 0;
    if (GetWindowLongPtrW(old, GWLP_ID) == FieldId) {
        text = GetEditedText(old);
    } else if (const LRESULT item = SendMessageW(old, CB_GETCURSEL, 0, 0); item >= 0) {
        choice = static_cast<int32_t>(SendMessageW(old, CB_GETITEMDATA, static_cast<WPARAM>(item), 0));
        // Choices travel as decimal numbers: choosing 7 where the row already says "7" applies
        // nothing.
        text = FormatText(u"%d", choice);
    }
    DestroyWindow(old);
    InvalidateRect(frame, nullptr, false);
    // What is selected by now may be something else, which nobody has seen here yet.
    if (!accept || text == unedited || !(source == Source(GetView()))) return;
    // One kind of choice is no value but a request for the colour dialog, whose answer is applied
    // instead.
    PropAsksColor(choice) ? AskColor(id) : Apply(id, text);
}

void QmPropWnd::TakeChoice() {
    CloseEditor(true);
    FocusDrawing();
}

/* In dialogs. */

template <class Ask>
bool QmPropWnd::AskFor(Ask ask) {
    const Source before(GetView());
    // The order matters: other messages are handled while the dialog is open, so IsGone is asked
    // before GetView reads members. Without a view at the start the answer is dropped.
    return ask() && !IsGone() && before.view && before == Source(GetView());
}

void QmPropWnd::AskText(const Row& row) {
    // Differing values start as an empty text, so confirming without typing changes none of them.
    const std::u16string before = row.varies ? u"" : row.value;
    std::u16string text = before;
    const bool has_lines = row.format && row.format->has_lines;
    const auto ask = [&] { return DgTextInput(frame, KwTranslate(u"TEXT_EDIT"), text, MaxText, has_lines); };
    if (AskFor(ask) && text != before) Apply(row.id, text);
}

void QmPropWnd::AskPattern(const Row& row) {
    QmDbView* const view = GetView();
    std::u16string pattern = row.varies ? u"" : row.value;
    if (view && AskFor([&] { return DgHatchPattern(frame, *view->drawing, pattern); })) Apply(row.id, pattern);
    FocusDrawing();
}

/// "Select Color..."
void QmPropWnd::AskColor(int32_t id) {
    QmDbView* const view = GetView();
    KwColor color = KwColorByBlock;
    if (!view || !AskFor([&] { return DgColor(frame, color, *view, true); })) return;
    int32_t place;
    // Possible after the question because AskFor has confirmed that the same view is still shown.
    view->drawing->AddUsedColor(color, place);
    Apply(id, FormatText(u"%d", static_cast<int32_t>(color)));
}

void QmPropWnd::AskRgb(const Row& row) {
    auto color = static_cast<KwColor>(row.varies ? 0 : row.GetChoice());
    const RECT place = GetValuePlace(row);
    // The dialog gets the lower left corner of the value, in coordinates of the screen.
    POINT at{place.left, place.bottom};
    ClientToScreen(frame, &at);
    if (AskFor([&] { return KwChooseColor(frame, color, &at); })) Apply(row.id, FormatText(u"%d", color));
    FocusDrawing();
}

void QmPropWnd::AskToStep(const Row& row) {
    QmWindow* const window = GetWindow();
    if (!window) return;
    const QmWindowUse use(*window);
    const auto ask = [=] {
        return ViewWndAsk(*window, KwTranslate(u"HAT_DEASSOC"), MB_YESNO | MB_ICONWARNING) == IDYES;
    };
    // The state moves on only after a yes; with another answer the row keeps its value.
    if (AskFor(ask)) TakeNextState(row);
}

void QmPropWnd::TakeNextState(const Row& row) {
    // With a third label the states go 0, 1, 2, 0; without one 0, 1, 0. Differing values count as
    // -1 and so become 0 together.
    const int32_t now = row.varies ? -1 : row.GetChoice(), last = row.value_labels[2].empty() ? 1 : 2;
    Apply(row.id, FormatText(u"%d", 0 <= now && now < last ? now + 1 : 0));
}

void QmPropWnd::OpenTable(const Row& row) {
    QmWindow* const window = GetWindow();
    if (!window || !window->view || !row.format || !row.format->command) return;
    const QmWindowUse use(*window);
    // Copied first, since `row` leads into `rows`, which may be read anew once make_current or the
    // command runs.
    const int32_t command = row.format->command;
    // Done before the command, so that it starts with the value of this row as the current one;
    // differing values leave that alone.
    if (row.format->make_current && !row.varies) row.format->make_current(*window->GetDrawing(), row.GetChoice());
    ExecWndCommand(*window, command, 0);
    // The command may have changed the names that rows and lists show, so everything is rebuilt.
    if (!IsGone()) Update(true);
}

/* What becomes of it. */

void QmPropWnd::Apply(int32_t id, const std::u16string& text) {
    QmWindow* const window = GetWindow();
    if (!window || !window->view || window->GetDrawing()->read_only) return;
    const QmWindowUse use(*window);
    // Box and name are kept from before the change, to tell afterwards whether scroll bars and
    // tabs have to follow.
    const CGeRect seen = window->view->visible_box;
    const std::u16string name = window->view->GetName();
    QmSelRows selection(*window->view);
    selection.Choose(GetChosenKind());
    selection.PropSetSelValue(id, text);
    // The view is tested again, as setting a value can take it away from the window.
    if (window->view && !(window->view->visible_box == seen)) ViewWndUpdateScrollBars(*window);
    if (QmViewTabs* const tabs = QmViewTabs::Find(*window); tabs && window->view && window->view->GetName() != name)
        tabs->Fill();
    ViewWndRedraw(*window);
    // The new value is not written into the row here; the next Refresh reads back what the drawing
    // made of it.
    if (!IsGone()) Update(false);
}

void QmPropWnd::FocusDrawing() const {
    if (QmWindow* const window = GetWindow()) ViewWndSetFocus(*window);
}
