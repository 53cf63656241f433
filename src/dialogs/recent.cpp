// recent.cpp: the drawings that were opened last, to open one of them again.
#include "database/recent.h"
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "dialogs/files.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "platform/graphics/gdi.h"
#include "platform/system/clock.h"
#include "platform/system/files.h"

namespace {

/// The list of the engine is what this dialog shows and changes.
struct Recent {
    // An index past the end gives an empty name. Windows can ask to draw item -1 when a list box
    // is empty, and as an unsigned number that is past the end too.
    static std::u16string GetFile(size_t index) {
        return index < RecentFiles->files.size() ? RecentFiles->files[index] : std::u16string();
    }

    // The value of an entry is the index of its file, as names.size() is read before the entry is
    // added: the first gets 0, the second 1. The `selected` value in DgRecent stores that same
    // index, so the order here must stay that of the engine's list.
    std::vector<DgChoice> ListNames() const {
        std::vector<DgChoice> names;
        for (const std::u16string& file : RecentFiles->files)
            names.push_back({static_cast<int32_t>(names.size()), KwGetFileName(file, true)});
        return names;
    }
    void PaintName(const DRAWITEMSTRUCT& item) const {
        const std::u16string file = GetFile(item.itemID);
        // The selected row is never dimmed: it keeps the text colour that is already set in the
        // device context.
        const bool dim = !(item.itemState & ODS_SELECTED) && !DgCanOpen(file);
        const RECT& place = item.rcItem;
        Look::DrawLine(item.hDC, {place.left + 5, place.top, place.right, place.bottom}, KwGetFileName(file, true),
                       dim ? Look::DimText : GetTextColor(item.hDC));
    }

    std::u16string GetPath() const { return RecentFiles->GetSelected(); }
    // 1536 bytes show as 1.5 Kb, and a file without information as 0.0 Kb.
    std::u16string DescribeSize() const {
        constexpr double kilobyte = 1024;
        const auto info = GetFileInfo(GetPath());
        return FormatText(u"%.1f Kb", info ? static_cast<double>(info->size) / kilobyte : 0.0);
    }
    std::u16string DescribeTime() const {
        const auto info = GetFileInfo(GetPath());
        // Without file information the fields of a default LocalTime are printed, so the text
        // keeps its form.
        const LocalTime time = info ? GetLocalTime(info->change_time) : LocalTime{};
        return FormatText(u"%02d/%02d/%04d  %02dh%02dmin", time.day, time.month, time.year, time.hour, time.minute);
    }
    void PaintPreview(const DRAWITEMSTRUCT& item) const {
        // The frame comes last, as the preview would otherwise paint over it.
        DgPaintFilePreview(item.hDC, item.rcItem, GetPath().c_str());
        Look::DrawFrame(item.hDC, item.rcItem, Look::SoftLine);
    }

    // Belongs to the OK button: a selected file that can't be opened gives a message and false
    // instead of an answer.
    bool Check(DgDialog& dialog) {
        if (DgCanOpen(GetPath())) return true;
        dialog.Ask(KwTranslate(u"DG_MRU_NOEXT"), MB_ICONERROR);
        return false;
    }
};

}  // namespace

QmRecentAnswer DgRecent(HWND owner, std::u16string& file) {
    using enum ControlKind;
    using R = Recent;
    // The index goes straight into the engine's list, from which GetPath takes the file for the
    // preview, the size and the time. Nothing puts an earlier index back after a Cancel.
    static const DgValue selected{[](const R&) { return static_cast<int32_t>(RecentFiles->selected); },
                                  [](R&, int32_t index) { RecentFiles->selected = static_cast<size_t>(index); }};
    // Also after a Cancel.
    static const DgValue shows{[](const R&) { return Settings->show_recent; },
                               [](R&, bool on) { Settings->show_recent = on; }};
    static const DgTable<R> table(
        {.number = 27902, .title = u"DG_MRU", .place = DgFrame::OnScreen},
        {{DrawnList, 101, selected, DgListOf{&R::ListNames}, &R::PaintName, SIZE{36, 14}, DgDoubleClick{IDOK}},
         {Group, 136, u"DG_MRU_PREVIEW", Beside},
         {Picture, 137, SIZE{260, 200}, &R::PaintPreview},
         {End},
         {Edit, 135, &R::GetPath, Wide, DgStyle{ES_READONLY}},
         {Box},
         {Label, 133, u"DG_MRU_SIZE"},
         {Label, 103, &R::DescribeSize, Beside, Wide},
         {Label, 134, u"DG_MRU_DATE"},
         {Label, 102, &R::DescribeTime, Beside, Wide},
         {End},
         {Check, 104, u"DG_MRU_SHOW", shows},
         {Button, RecentBrowse, u"DG_MRU_BROWSE"},
         {Button, RecentNew, u"DG_MRU_NEW"},
         {DefaultButton, IDOK, u"DG_OK", &R::Check}});
    // Cleared before any way out, so the caller finds a name in `file` only together with
    // RecentChosen.
    file.clear();
    if (RecentFiles->files.empty()) {
        MessageBoxW(owner, KwTranslate(u"APP_NORECENT"), KwEngine().base_name.c_str(), MB_ICONERROR);
        return RecentCancelled;
    }
    // The list isn't empty here, so index 0 exists; each opening begins with the first file.
    RecentFiles->selected = 0;
    Recent values;
    // The cast needs the ids of the buttons to be values of QmRecentAnswer: RecentBrowse and
    // RecentNew are such ids in the table, and IDOK has to match RecentChosen. A further button
    // needs its value there too.
    const auto answer = static_cast<QmRecentAnswer>(DgRun(table, values, owner));
    if (answer == RecentChosen) file = RecentFiles->GetSelected();
    return answer;
}
