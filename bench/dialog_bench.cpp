// dialog_bench.cpp: looking through a folder of many drawings, against asking the system for the same; fonts in a list and
// drawings in a preview, against smaller ones and the drawing alone.
#include "commands/dialogs.h"
#include "database/block.h"
#include "database/file.h"
#include "database/plugins.h"
#include "dialogs/preview.h"
#include "dialogs/text_styles.h"
#include "fonts/registry.h"
#include "foundation/engine.h"
#include "foundation/handle.h"
#include "morvelant.h"
#include "platform/controls/control.h"
#include "platform/dialogs/file_list.h"
#include "ratio.h"
#include "view/paint.h"

#include <dirent.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

namespace {

constexpr int Files = 5000, Lines = 200'000, Fonts = 1000;

/// The names and times of all files.
size_t ListPlainly(const std::string& folder) {
    // One readdir and one stat per name, the least that a list with times has to ask for. The
    // folder must exist, and main makes it beforehand. Names for which stat fails are left out of
    // the sum.
    DIR* const names = opendir(folder.c_str());
    size_t sum = 0;
    while (const dirent* entry = readdir(names)) {
        struct stat found;
        if (stat((folder + '/' + entry->d_name).c_str(), &found) == 0) sum += static_cast<size_t>(found.st_mtime);
    }
    closedir(names);
    return sum;
}

/// Vector fonts that are so large.
void MakeFonts(const std::filesystem::path& folder, size_t size) {
    // Both folders get the same names and number of fonts, so they differ only in the size of the
    // files.
    std::filesystem::create_directories(folder);
    for (int i = 0; i < Fonts; ++i) {
        std::string font = "YKFONT02Font " + std::to_string(i);
        // Fills up with zero bytes. The longest beginning has 16 characters, so even a size of 100
        // cuts nothing off.
        font.resize(size);
        std::ofstream(folder / (std::to_string(i) + ".qmf"), std::ios::binary) << font;
    }
}

/// For the first time in that folder.
void OpenFontList(QmDrawing& drawing, const std::filesystem::path& folder) {
    // The folder has to be set before the scan that reads it.
    KwEngine().font_folder = folder.u16string();
    TxtScanFonts();
    // Closes the dialog by pressing and releasing Escape. DgSelFont does not return while the
    // dialog is open, so this is handed to DriveIdle before the call.
    const auto leave = [](void*) {
        DriveKey(VK_ESCAPE, true);
        DriveKey(VK_ESCAPE, false);
        // A plain true would make the lambda return bool, and it would no longer convert to the
        // function pointer that DriveIdle takes.
        return BOOL{true};
    };
    DriveIdle(leave, nullptr);
    std::u16string name;
    DgSelFont(nullptr, drawing, name);
    // Takes the function away again, so that no Escape is sent at a later idle moment.
    DriveIdle(nullptr, nullptr);
}

}  // namespace

int main() {
    unsetenv("DISPLAY");
    qmInitialize();
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "morvelant_dialog_bench";
    std::filesystem::create_directories(folder);
    void* const drawing = qmCreateDrawing();
    void* const model = qmDrwGetFirstObject(drawing, 5);
    const std::u16string small = (folder / "small.qmd").u16string(), large = (folder / "large.qmd").u16string();
    qmBlockAddLine(model, 0, 0, 1, 1);
    // Saved while the model has a single line. The large file comes from the same drawing after
    // 200,000 more were added.
    qmDrwSave(drawing, small.c_str(), 0, nullptr);
    // Overwriting lets the run go on if an earlier one left its files behind. With small.qmd and
    // large.qmd the pattern finds 5,002 files.
    for (int i = 0; i < Files; ++i)
        std::filesystem::copy_file(folder / "small.qmd", folder / ("plan " + std::to_string(i) + ".qmd"),
                                   std::filesystem::copy_options::overwrite_existing);
    for (int i = 0; i < Lines; ++i) qmBlockAddLine(model, 0, 0, 1, 1);
    qmDrwSave(drawing, large.c_str(), 0, nullptr);

    const HWND window =
        CreateWindowExW(0, FileList::ClassName, u"", WS_VISIBLE, 0, 0, 440, 260, nullptr, nullptr, nullptr, nullptr);
    auto& list = static_cast<FileList&>(*Control::Find(window));
    // Gathers results of the yardsticks and previews so that their work counts for something. A
    // sum of zero at the end makes the run fail.
    size_t sum = 0;
    bool fine = PrintRatio(
        "list a folder of 5,000 drawings", 6, [&] { list.Fill(folder.u16string(), u"*.qmd"); },
        [&] { sum += ListPlainly(folder.string()); });
    std::vector<uint8_t> picture(512000);
    const auto read = [&](const std::u16string& file) {
        // Twenty reads in a row, as a single one may be too short to time well.
        for (int i = 0; i < 20; ++i)
            sum += static_cast<size_t>(DbReadFilePreview(file, picture.data(), picture.size()));
    };
    // The limit holds only if reading a preview does not depend on how many lines the file has.
    fine &= PrintRatio(
        "preview of 200,000 lines, against one line", 1.5, [&] { read(large); }, [&] { read(small); });
    DestroyWindow(window);

    QmDrawing& plan = *KwFromHandle<QmDrawing>(drawing, SignDrawing);
    MakeFonts(folder / "small fonts", 100);
    MakeFonts(folder / "large fonts", 200'000);
    fine &= PrintRatio(
        "open a list of 1,000 fonts, against empty ones", 1.3, [&] { OpenFontList(plan, folder / "large fonts"); },
        [&] { OpenFontList(plan, folder / "small fonts"); });

    // The members not named here are zero. Preview and plain view paint into the same DC, so the
    // target is no reason for a difference.
    const DRAWITEMSTRUCT item{.hDC = CreateCompatibleDC(nullptr), .rcItem = {0, 0, 300, 200}};
    const HGDIOBJ pixels = CreateCompatibleBitmap(nullptr, 300, 200);
    SelectObject(item.hDC, pixels);
    const DgPreview preview(plan);
    CDorvaView alone(&plan.header);
    alone.SetPixelSize(300, 200);
    // Regenerated and zoomed once, outside the time, so that only the painting is compared.
    plan.GetModelSpace()->RegenAll(alone, nullptr, false);
    alone.ZoomExtents(false);
    fine &= PrintRatio(
        "paint the preview of 200,000 lines again", 1.2,
        [&] {
            // The same block is shown in each round, so the preview may reuse what it made before.
            preview.ShowBlock(plan.GetModelSpace());
            preview.Paint(item);
        },
        [&] {
            QmPaintCtx request;
            request.dc = item.hDC;
            alone.Paint(request);
        });
    // The DC goes first, because GDI does not delete a bitmap that is still selected into one.
    DeleteDC(item.hDC);
    DeleteObject(pixels);
    qmDeleteDrawing(drawing);
    std::filesystem::remove_all(folder);
    qmUninitialize(0);
    return !fine || sum == 0;
}
