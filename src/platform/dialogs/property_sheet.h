// property_sheet.h: a dialog of several pages, one shown at a time.
#pragma once

#include "platform/dialogs/dialog_box.h"

#include <functional>

/// What a page hears as WM_NOTIFY. It answers through DWLP_MSGRESULT: anything but 0 refuses.
enum { PSN_SETACTIVE = -200, PSN_KILLACTIVE = -201, PSN_APPLY = -202, PSN_RESET = -203, PSN_HELP = -205 };

struct SheetPage {
    DialogTemplate made;  ///< its title stands on the tab
    DLGPROC procedure;
    LPARAM data = 0;
};

struct PropertySheet {
    std::u16string title;
    std::vector<SheetPage> pages;
    size_t start = 0;  ///< the page that is shown first
    bool has_help = false;
    std::function<void(HWND sheet)> open;   ///< once the window is there, and before any page
    std::function<void(HWND sheet)> close;  ///< before it goes
};

/// In a prepared answer a line "page=1" turns to the second page, and those behind it belong to that one.
///
/// Pages are made when they are first shown, with the sheet as their parent. True after OK: then the page shown has let
/// go, and all that were made have applied what they hold.
bool PropertySheetW(const PropertySheet& sheet, HWND owner);
