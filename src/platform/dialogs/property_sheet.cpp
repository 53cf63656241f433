/*
 * Runs a modal dialog whose pages are child dialogs under a strip of tabs. Run measures all pages,
 * builds a frame with room for the largest and passes the Sheet along as the dialog's parameter. A
 * click or key on the strip sets the new index and notifies the frame, which asks the old page to
 * let go and swaps the pages; if that page refuses, the strip takes its old index back. OK lets
 * the pages made so far apply in order and stays open at the first refusal, while Cancel tells
 * them to reset and closes.
 */
#include "platform/dialogs/property_sheet.h"

#include "platform/controls/control.h"
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/dialog.h"

namespace {

// TabPadding stands on both sides of a title. GetPlace and Run must add it alike, or the strip may
// be too narrow for its tabs.
constexpr int TabsId = 0x3020, HelpId = 9, TabPadding = 12, Underline = 2;

// ---- The tabs

enum { TCN_SELCHANGE = -551 };

int GetTabsHeight() { return Look::GetControlHeight() + 4; }

/// The titles of all pages; its text is that of the page shown.
class Tabs : public Control {
public:
    // In the order of the sheet's pages, so an index here is also the number of a page.
    std::vector<std::u16string> titles;
    int current = 0;

    std::u16string GetValue() const override { return titles.empty() ? u"" : titles[static_cast<size_t>(current)]; }
    // An unknown title changes nothing; of two equal titles the first is taken.
    void ChooseValue(std::u16string_view title) override {
        const auto found = std::find(titles.begin(), titles.end(), title);
        if (found != titles.end()) Choose(static_cast<int>(found - titles.begin()));
    }
    /// The parent shows the page, or chooses the old one again.
    void Choose(int tab) {
        // Steps past either end wrap round: with 3 tabs, -1 gives (-1 + 3) % 3 = 2 and 3 gives 0.
        // There must be a title, or this divides by zero; PropertySheetW turns away sheets without
        // pages.
        const int count = static_cast<int>(titles.size());
        const int old = std::exchange(current, (tab + count) % count);
        NMHDR header;
        // The new index is already in place here because the sheet reads it while it handles the
        // notification. An answer other than 0 means that the old page refused.
        if (old != current && Notify(TCN_SELCHANGE, header)) current = old;
        Repaint();
    }

private:
    // Adds up widths from the left until it reaches the tab. The loop has no other end, so the
    // index must be valid. Titles of 40 and 50 pixels give 0 to 64 and 64 to 138.
    RECT GetPlace(size_t tab) const {
        int left = 0;
        for (size_t i = 0;; ++i) {
            const int right = left + Look::Measure(titles[i], -1, GetFont()).cx + 2 * TabPadding;
            if (i == tab) return {left, 0, right, GetTabsHeight()};
            left = right;
        }
    }

    void Paint(HDC dc, const RECT& client) override {
        Look::Fill(dc, client, Look::Face);
        // Drawn before the tabs, so that the accent line of the chosen one covers it.
        Look::Fill(dc, {client.left, client.bottom - 1, client.right, client.bottom}, Look::SoftLine);
        for (size_t i = 0; i < titles.size(); ++i) {
            const RECT place = GetPlace(i);
            const bool chosen = static_cast<int>(i) == current;
            Look::DrawLine(dc, place, titles[i], chosen ? Look::Accent : Look::Text, DT_CENTER);
            if (!chosen) continue;
            Look::Fill(dc, {place.left, place.bottom - Underline, place.right, place.bottom}, Look::Accent);
            if (HasFocus()) Look::DrawFrame(dc, {place.left + 4, 2, place.right - 4, place.bottom - 4}, Look::Accent);
        }
    }

    LRESULT Handle(UINT message, WPARAM wparam, LPARAM lparam) override {
        switch (message) {
            case WM_GETDLGCODE:
                // Without this the dialog would take the arrow keys to move between controls, and
                // WM_KEYDOWN below would not see them.
                return DLGC_WANTARROWS;
            case WM_LBUTTONDOWN:
                SetFocus(window);
                for (size_t i = 0; i < titles.size(); ++i)
                    if (IsInside(GetPlace(i), {GetX(lparam), GetY(lparam)})) Choose(static_cast<int>(i));
                return 0;
            case WM_KEYDOWN:
                if (wparam == VK_LEFT) Choose(current - 1);
                if (wparam == VK_RIGHT) Choose(current + 1);
                return 0;
        }
        return Control::Handle(message, wparam, lparam);
    }
};

// The initializer registers the class, so that Run can name it in its template.
const bool HasTabs = RegisterControl<Tabs>(u"SysTabControl32", 0);

// ---- The sheet

class Sheet {
public:
    // A start beyond the end means the last page: 7 of 3 pages becomes 2. With no pages the
    // subtraction would wrap, so the list must not be empty.
    explicit Sheet(const PropertySheet& made)
        : made(made), start(std::min(made.start, made.pages.size() - 1)), pages(made.pages.size()) {}
    bool Run(HWND owner);
    intptr_t Handle(HWND dialog, UINT message, WPARAM wparam, LPARAM lparam);

private:
    // Not a copy: the caller's sheet must outlive the run.
    const PropertySheet& made;
    const size_t start;
    std::vector<HWND> pages;  ///< those that were shown already
    HWND window = nullptr;
    /// Stay as long as the dialog, also when the host destroys their window.
    Tabs* tabs = nullptr;
    // -1 until the first Show, so that page 0 does not pass for shown already and no old page is
    // asked to let go.
    int current = -1;
    SIZE largest{};  ///< that any page needs

    HWND GetPage() const { return current < 0 ? nullptr : pages[static_cast<size_t>(current)]; }
    LRESULT Tell(HWND page, int code) const;
    void Open();
    bool Show(int page);
    void EnterPage() const;
    void Accept();
};

// Gives back what the page left in DWLP_MSGRESULT; anything but 0 is a refusal.
LRESULT Sheet::Tell(HWND page, int code) const {
    NMHDR header{window, 0, static_cast<UINT>(code)};
    return SendMessageW(page, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&header));
}

/// False when the page shown does not let go.
bool Sheet::Show(int next) {
    if (next == current) return true;
    const HWND old = GetPage();
    // Asked before anything changes, so a refusal leaves the sheet as it was.
    if (old && Tell(old, PSN_KILLACTIVE)) return false;
    const SheetPage& page = made.pages[static_cast<size_t>(next)];
    HWND& shown = pages[static_cast<size_t>(next)];
    const HWND strip = GetDlgItem(window, TabsId);
    if (!shown) {
        // Its own edges stand where those of the sheet do.
        RECT place{};
        GetWindowRect(strip, &place);
        DialogTemplate made_page = page.made;
        // Run took both edges off the width of the strip and they are put back here: with an edge
        // of 10, a largest page of 300 makes a strip of 280 and again a page of 300. All pages so
        // get at least the same size.
        made_page.least = {GetWidth(place) + 2 * Look::Edge, largest.cy};
        shown = CreateDialogParamW(made_page, window, page.procedure, page.data);
        // Behind the tabs also for the Tab key.
        POINT corner{place.left, place.bottom};
        ScreenToClient(window, &corner);
        SetWindowPos(shown, strip, corner.x - Look::Edge, corner.y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    }
    // Set before the page hears of it, so that GetPage already gives the new one.
    current = next;
    Tell(shown, PSN_SETACTIVE);
    ShowWindow(shown, SW_SHOWNA);
    ShowWindow(old, SW_HIDE);
    return true;
}

void Sheet::Open() {
    if (made.open) made.open(window);
    tabs = static_cast<Tabs*>(Control::Find(GetDlgItem(window, TabsId)));
    for (const SheetPage& page : made.pages) tabs->titles.push_back(page.made.title);
    RECT client{};
    const HWND strip = GetDlgItem(window, TabsId);
    GetClientRect(strip, &client);
    // The template made the strip as high as tabs and page together, to reserve the room. Now it
    // shrinks to the tabs and the pages take the rest.
    SetWindowPos(strip, nullptr, 0, 0, client.right, GetTabsHeight(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Set directly, not through Choose: with start 0 that would see no change, send nothing, and
    // no page would appear.
    tabs->current = static_cast<int>(start);
    Show(tabs->current);
    EnterPage();
}

/// The keyboard goes to the first control of the page shown.
void Sheet::EnterPage() const {
    if (const HWND first = GetNextDlgTabItem(window, GetDlgItem(window, TabsId), false)) FocusControl(first);
}

void Sheet::Accept() {
    if (Tell(GetPage(), PSN_KILLACTIVE)) return;
    for (size_t i = 0; i < pages.size(); ++i) {
        // Pages that were not made have nothing to apply. If pages 0 and 2 were made and 2
        // refuses, 0 has applied already, the sheet turns to 2 and stays open.
        if (!pages[i] || !Tell(pages[i], PSN_APPLY)) continue;
        // It has told what is wrong; there it can be mended.
        tabs->Choose(static_cast<int>(i));
        return;
    }
    EndDialog(window, IDOK);
}

intptr_t Sheet::Handle(HWND dialog, UINT message, WPARAM wparam, LPARAM lparam) {
    window = dialog;
    switch (message) {
        case WM_INITDIALOG:
            Open();
            // False keeps the dialog from setting the focus itself, as EnterPage has done so.
            return false;
        case WM_NOTIFY: {
            const NMHDR& header = *reinterpret_cast<const NMHDR*>(lparam);
            if (header.idFrom != TabsId) return false;
            // Tabs::Choose gets this as the result of its Notify: 1 when the old page stays.
            SetWindowLongPtrW(window, DWLP_MSGRESULT, !Show(tabs->current));
            return true;
        }
        case WM_NEXTPAGE: {
            const int before = current;
            tabs->Choose(before + (wparam ? -1 : 1));
            // The turn may be refused, or lead back to the same page when there is just one; then
            // the focus stays where it is.
            if (current != before) EnterPage();
            return true;
        }
        case WM_GOTOPAGE:
            // Checked here because Choose would wrap a number that is too large to some other
            // page.
            if (wparam < pages.size()) tabs->Choose(static_cast<int>(wparam));
            return true;
        case WM_COMMAND:
            if (wparam == IDOK) Accept();
            if (wparam == HelpId) Tell(GetPage(), PSN_HELP);
            if (wparam != IDCANCEL) return true;
            for (const HWND page : pages)
                if (page) Tell(page, PSN_RESET);
            EndDialog(window, IDCANCEL);
            return true;
        case WM_DESTROY:
            if (made.close) made.close(window);
            return true;
    }
    return false;
}

bool Sheet::Run(HWND owner) {
    using enum ControlKind;
    for (const SheetPage& page : made.pages) {
        const SIZE needed = LayOutDialog(page.made).size;
        // Width and height are taken apart: pages of 300 x 200 and 250 x 260 need 300 x 260.
        largest = {std::max(largest.cx, needed.cx), std::max(largest.cy, needed.cy)};
    }
    int titles = 0;
    for (const SheetPage& page : made.pages) titles += Look::Measure(page.made.title).cx + 2 * TabPadding;
    // Room for the largest page below the tabs; its edges are those of the sheet.
    const SIZE room{std::max<int>(largest.cx - 2 * Look::Edge, titles), GetTabsHeight() + largest.cy - Look::Edge};
    DialogTemplate sheet{made.pages[start].made.number, made.title, {}, false};
    sheet.items = {{Custom, TabsId, u"SysTabControl32", room},
                   {DefaultButton, IDOK, GetOwnText(u"DG_OK")},
                   {Button, IDCANCEL, GetOwnText(u"DG_CANCEL")}};
    if (made.has_help) sheet.items.push_back({Button, HelpId, GetOwnText(u"DG_HELP")});
    const auto procedure = [](HWND dialog, UINT message, WPARAM wparam, LPARAM lparam) -> intptr_t {
        // Messages that come before this one find no Sheet and are answered with false.
        if (message == WM_INITDIALOG) SetWindowLongPtrW(dialog, DWLP_USER, lparam);
        Sheet* const sheet = reinterpret_cast<Sheet*>(GetWindowLongPtrW(dialog, DWLP_USER));
        return sheet && sheet->Handle(dialog, message, wparam, lparam);
    };
    return DialogBoxParamW(sheet, owner, procedure, reinterpret_cast<LPARAM>(this)) == IDOK;
}

}  // namespace

// The test for pages must come first, as the constructor counts on at least one.
bool PropertySheetW(const PropertySheet& sheet, HWND owner) { return !sheet.pages.empty() && Sheet(sheet).Run(owner); }
