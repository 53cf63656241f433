// images.cpp: the pictures of a drawing, out of files or from a scanner, and how one of them is placed.
#include "commands/dialogs.h"
#include "database/image.h"
#include "dialogs/preview.h"
#include "dialogs/records.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "foundation/temporary.h"
#include "platform/controls/dialog_keys.h"
#include "platform/dialogs/menu.h"
#include "raster/libraries.h"
#include "raster/scan.h"

namespace {

using I = QmDbImage;

// Shared by the table, by the clicks sent from Hear and AskMenu, and by DgImages, which tells from
// this number that the user wants to insert.
constexpr int InsertButton = 109;

/// Where the last scan was saved.
constinit KwRemembered<std::u16string> ScanFolder;

// The list of images and what its buttons do. No image pointer is stored: GetImage looks the
// current record up each time, because an image or the whole drawing can go while a question or
// menu is open. After each of these the methods ask again before touching anything.
struct Images : DgRecords {
    // The first is set while the loop in Scan runs, so that pressing the button from within it
    // starts no second scan. The second is set by Close and ends that loop.
    bool is_scanning = false, is_closed = false;

    // The cast holds because DgImages hands in the image table of the drawing.
    QmDbImageTable& GetImages() const { return static_cast<QmDbImageTable&>(*table); }
    I* GetImage() const { return GetImages().FindRecord(grid->GetCurrent()); }
    // The order matters: the grid is missing until Open has run, and the table may be looked into
    // only while IsThere says so. GetImage may be dereferenced only after this has returned false.
    bool HasNone() const { return !grid || !IsThere() || !GetImage(); }
    bool IsLocked() const { return !CanEdit(); }
    bool CanNotChange() const { return HasNone() || IsLocked(); }
    std::u16string GetPath() const { return HasNone() ? std::u16string() : GetImage()->GetFileName(); }

    void Open(HWND control);
    void Hear(DgDialog& dialog);
    void AskMenu(DgDialog& dialog);
    void Paint(const DRAWITEMSTRUCT& item) const;
    // Null is allowed and becomes id 0, the same as Open passes when the table has no active
    // image.
    void Choose(const I* image) {
        Fill(image ? image->id : 0);
        grid->Focus();
    }
    /// The current one looks different now, wherever it is. The host hears of each step.
    void ShowChange() {
        if (HasNone()) return;
        DbRegenImageRefs(*GetImage());
        // Asked a second time because the first answer dates from before the references were
        // regenerated.
        if (!HasNone()) Choose(GetImage());
    }

    void Add(DgDialog& dialog);
    void Scan(DgDialog& dialog);
    void Keep(const CKwDib& picture, DgDialog& dialog);
    void Delete(DgDialog& dialog);
    void Reload(DgDialog& dialog);
    void Unload(DgDialog&);
    /// A scan ends with the dialog.
    bool Close(DgDialog&) { return is_closed = true; }
};

/* What is to be seen. */

std::u16string DescribeState(const I& image) {
    // The first match wins: a created image is shown as such even without ImageFound, and loaded
    // or unloaded is told apart only for a file that was found.
    const uint32_t flags = image.flags;
    return KwTranslate(flags & ImageCreated    ? u"DG_IMG_CREATED"
                       : !(flags & ImageFound) ? u"DG_IMG_NOTFOUND"
                       : flags & ImageLoaded   ? u"DG_IMG_LOADED"
                                               : u"DG_IMG_UNLOADED");
}

uint64_t GetKilobytes(const I& image) {
    const uint64_t size = image.bitmap.HasPixels() ? image.bitmap.file_size : 0;
    // Rounded down, but a file that has any bytes counts as at least 1: 500 bytes give 1, 2500
    // give 2. Without pixels in memory the result is 0.
    return size ? std::max<uint64_t>(size / 1024, 1) : 0;
}

std::u16string DescribeSize(const I& image) {
    const BITMAPINFOHEADER& format = image.bitmap.header;
    return image.bitmap.HasPixels() ? FormatText(u"%d x %d x %d", format.biWidth, format.biHeight, format.biBitCount)
                                    : u"0";
}

std::u16string DescribePlace(const I& image) {
    return image.flags & ImageEmbedded ? KwTranslate(u"DG_IMG_EMBEDDED") : image.GetFileName();
}

void Images::Open(HWND control) {
    // Columns whose text would sort badly bring their own key: names in lower case, so that case
    // does not matter, and sizes as numbers, since as text "10 Kb" would come before "9 Kb". The
    // pixel count is multiplied as double, so a large image cannot overflow an int.
    const DgColumns<I> columns = {
        {0, u"DG_IMG_H_NAME", 150, &I::GetName, DgRename,
         SortBy([](const I& image) { return LowerCase(image.GetName()); })},
        {1, u"DG_IMG_H_STATUS", 100, &DescribeState},
        {2, u"DG_IMG_H_FSIZE", 100, [](const I& image) { return FormatText(u"%d Kb", GetKilobytes(image)); },
         SortBy(GetKilobytes)},
        {3, u"DG_IMG_H_ISIZE", 120, &DescribeSize,
         SortBy([](const I& image) { return double(image.GetColumns()) * image.GetRows(); })},
        {4, u"DG_IMG_H_REFS", 50, &I::use_count},
        {5, u"DG_IMG_H_PATH", 250, &DescribePlace},
    };
    OpenGrid(control, {columns.begin(), columns.end()}, DialogImages);
    grid->SortRows(0);
    Fill(table->active ? table->active->id : 0);
}

void Images::Paint(const DRAWITEMSTRUCT& item) const {
    const RECT& place = item.rcItem;
    // The ground is painted first, so with no image an empty framed field remains instead of the
    // previous picture.
    Look::Fill(item.hDC, place, Look::Face);
    if (!HasNone()) DgPaintPicture(item.hDC, place, GetImage()->bitmap);
    Look::DrawFrame(item.hDC, place, Look::SoftLine);
}

void Images::Hear(DgDialog& dialog) {
    // Selecting a row makes its image the active one of the table, which is where Open starts the
    // next time.
    if (dialog.event == GRN_SELCHANGE && !HasNone()) table->active = GetImage();
    if (dialog.event == GRN_RCLICK) AskMenu(dialog);
    // A double click presses the insert button, so the dialog ends through Close with that
    // button's number, just as by hand.
    if (dialog.event == GRN_DBLCLK) SendDlgItemMessageW(dialog.window, InsertButton, BM_CLICK, 0, 0);
    if (dialog.event == GRN_INSERT) Add(dialog);
    if (dialog.event == GRN_DELETE) Delete(dialog);
}

void Images::AskMenu(DgDialog& dialog) {
    enum { MenuEmbed = 1, MenuInsert, MenuReload, MenuUnload, MenuDelete, MenuExit };
    if (HasNone()) return;
    const UINT grey = IsLocked() ? MF_GRAYED : 0;
    std::vector<DgMenuLine> lines = {{MenuInsert, u"DG_IMG_M_INSERT", grey},
                                     {},
                                     {MenuReload, u"DG_IMG_M_CURRENT", grey},
                                     {MenuUnload, u"DG_IMG_M_UNLOAD", grey},
                                     {MenuDelete, u"DG_IMG_M_DELETE", grey},
                                     {},
                                     {MenuExit, u"DG_IMG_M_EXIT"}};
    // Embedding is offered only for an image that is not embedded yet, as the top line with an
    // empty line below it.
    if (!(GetImage()->flags & ImageEmbedded)) lines.insert(lines.begin(), {{MenuEmbed, u"DG_IMG_M_EMBED", grey}, {}});
    const int chosen = dialog.AskMenu(lines);
    // The image may have gone while the menu was open.
    if (HasNone()) return;
    if (chosen == MenuEmbed && GetImage()->Embed()) Choose(GetImage());
    if (chosen == MenuReload) Reload(dialog);
    if (chosen == MenuUnload) Unload(dialog);
    if (chosen == MenuDelete) Delete(dialog);
    const int button = chosen == MenuInsert ? int{InsertButton} : chosen == MenuExit ? int{IDCANCEL} : 0;
    if (button) SendDlgItemMessageW(dialog.window, button, BM_CLICK, 0, 0);
}

/* What can be done. */

void Images::Add(DgDialog& dialog) {
    if (IsLocked()) return;
    const std::u16string types = ImgOpenFilter();
    KwFileQuestion question{dialog.window, types, KwEngine().last_folder};
    question.extension = u"bmp";
    // The drawing may be gone by the time the file dialog returns, even with a file chosen.
    if (!KwOpenFileDialog(question) || !IsThere()) return;
    KwEngine().last_folder = question.folder;
    if (const I* const added = GetImages().AddFromFile({}, question.file)) Choose(added);
}

void Images::Delete(DgDialog& dialog) {
    if (CanNotChange()) return;
    // The counts have to be fresh before use_count decides whether to ask; an image without
    // references is deleted without a question.
    drawing->CountTableRefs();
    if (GetImage()->use_count && dialog.Ask(Translate(u"CANT_DEL"), MB_YESNO | MB_ICONQUESTION) != IDYES) return;
    // The answer may have come after the image went, so it is looked up again rather than kept
    // from before the question.
    if (HasNone() || !drawing->DeleteImage(*GetImage())) return;
    Choose(GetImages().GetActive());
}

void Images::Reload(DgDialog& dialog) {
    if (CanNotChange() || GetImage()->flags & ImageCreated) return;
    I* image = GetImage();
    // Only a linked image that is loaded is read again from its own file. An embedded or unloaded
    // one, or one whose reading fails, leads to the question for a file, which starts at the
    // present name.
    if (image->flags & ImageEmbedded || !(image->flags & ImageLoaded) || !image->LoadPixels()) {
        const std::u16string types = ImgOpenFilter();
        KwFileQuestion question{dialog.window, types, KwGetFileFolder(image->GetFileName(), true),
                                KwGetFileName(image->GetFileName(), true)};
        question.extension = u"bmp";
        const bool has_file = KwOpenFileDialog(question);
        // The pointer from before the file dialog may no longer be valid, so it is replaced and
        // not reused.
        image = HasNone() ? nullptr : GetImage();
        if (!image) return;
        if (has_file && !image->LoadPixelsFrom(question.file))
            dialog.Ask(KwTranslateFormat(u"APP_CANT_OPEN_FILE", question.file));
    }
    // Reached also when the question was cancelled or the file could not be read; the list and the
    // references then show the state the image is in.
    ShowChange();
}

void Images::Unload(DgDialog&) {
    if (!CanNotChange() && GetImage()->Unload()) ShowChange();
}

/* Scanning. */

void Images::Scan(DgDialog& dialog) {
    if (IsLocked() || is_scanning) return;
    const KwTemporary scans(is_scanning, true);
    ImgScanner scanner([&](const CKwDib& picture) { Keep(picture, dialog); });
    if (!scanner.Open(dialog.window)) return;
    // Scan stays here and handles the messages of the dialog itself until the scanner closes,
    // Close is called or the window is gone. Pictures go to Keep through the callback above.
    while (scanner.IsOpen() && !is_closed && IsWindow(dialog.window)) {
        MSG message;
        // GetMessageW has taken WM_QUIT off the queue; it is posted again with its exit code so
        // that the outer loops end as well.
        if (GetMessageW(&message, nullptr, 0, 0) <= 0) return PostQuitMessage(static_cast<int>(message.wParam));
        // The scanner sees each message first, then the dialog for its keys. A message taken by
        // either is already dealt with and must not be dispatched again.
        if (scanner.Filter(message) || IsDialogMessageW(dialog.window, &message)) continue;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

/// Nothing of a scan is lost but by the user's own will.
void Images::Keep(const CKwDib& picture, DgDialog& dialog) {
    const std::u16string types = ImgSaveFilter();
    KwFileQuestion question{dialog.window, types, ScanFolder->empty() ? KwEngine().last_folder : *ScanFolder};
    question.extension = u"bmp";
    // Runs until the picture is saved or the user cancels; a failed save reports the file and asks
    // again with the same question.
    while (IsThere() && KwSaveFileDialog(question)) {
        *ScanFolder = question.folder;
        if (!picture.SaveFile(question.file)) {
            dialog.Ask(KwTranslateFormat(u"APP_CANT_SAVE_FILE", question.file));
            continue;
        }
        if (!IsThere()) return;
        // Another picture may have the name of the file.
        const std::u16string of_file = KwGetFileName(question.file, false);
        std::u16string name = of_file;
        // With "page" taken, "page 2" is tried, then "page 3", up to the first free name. The file
        // itself keeps the name the user gave it.
        for (int i = 2; GetImages().FindByName(name); ++i) name = of_file + FormatText(u" %d", i);
        if (const I* const added = GetImages().AddFromFile(name, question.file)) Choose(added);
        return;
    }
}

}  // namespace

QmImagesAnswer DgImages(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = Images;
    static const auto locked = GreyIf(&D::IsLocked), needs_one = GreyIf(&D::CanNotChange);
    static const DgTable<D> table({.number = 1942,
                                   .title = u"DG_IMAGES",
                                   .help = 20,
                                   .resizable = true,
                                   .least = {500, 300},
                                   .settings = DialogImages},
                                  {{Box},
                                   {Custom, 101, CKwGrid::ClassName, SIZE{560, 300}, Wide, First,
                                    DgStyle{WS_BORDER | WS_TABSTOP}, DgOpen{&D::Open}, &D::Hear},
                                   {End},
                                   {Box, 0, Beside},
                                   {Picture, 102, SIZE{160, 120}, &D::Paint},
                                   {Button, 104, u"DG_IMG_ADD", Wide, &D::Add, locked},
                                   {Button, 105, u"DG_IMG_SCAN", Wide, &D::Scan, locked},
                                   {Button, 106, u"DG_IMG_DELETE", Wide, &D::Delete, needs_one},
                                   {Button, 107, u"DG_IMG_RELOAD", Wide, &D::Reload, needs_one},
                                   {Button, 108, u"DG_IMG_UNLOAD", Wide, &D::Unload, needs_one},
                                   {Button, InsertButton, u"DG_IMG_INSERT", Wide, &D::Close, needs_one},
                                   {End},
                                   {Label, 110, &D::GetPath, Wide},
                                   {DefaultButton, 901, u"DG_OK", &D::Close},
                                   {Button, IDCANCEL, u"DG_CANCEL", &D::Close}});
    Images images{{&drawing, drawing.images.get(), u"DG_IMG_"}};
    // Insert, OK and Cancel all run Close, so only the number that DgRun returns tells them apart;
    // anything but the insert button counts as closed.
    return DgRun(table, images, owner, &drawing) == InsertButton ? ImagesInsert : ImagesClosed;
}
