// dialog_bench.cpp: looking through a folder of many drawings, against asking the system for the same.
#include "database/file.h"
#include "database/plugins.h"
#include "foundation/engine.h"
#include "morvelant.h"
#include "platform/control.h"
#include "platform/file_list.h"
#include "ratio.h"

#include <dirent.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

constexpr int Files = 5000, Lines = 200'000;

/// The names and times of all files.
size_t ListPlainly(const std::string& folder) {
    DIR* const names = opendir(folder.c_str());
    size_t sum = 0;
    while (const dirent* entry = readdir(names)) {
        struct stat found;
        if (stat((folder + '/' + entry->d_name).c_str(), &found) == 0) sum += static_cast<size_t>(found.st_mtime);
    }
    closedir(names);
    return sum;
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
    qmDrwSave(drawing, small.c_str(), 0, nullptr);
    for (int i = 0; i < Files; ++i)
        std::filesystem::copy_file(folder / "small.qmd", folder / ("plan " + std::to_string(i) + ".qmd"),
                                   std::filesystem::copy_options::overwrite_existing);
    for (int i = 0; i < Lines; ++i) qmBlockAddLine(model, 0, 0, 1, 1);
    qmDrwSave(drawing, large.c_str(), 0, nullptr);

    const HWND window =
        CreateWindowExW(0, FileList::ClassName, u"", WS_VISIBLE, 0, 0, 440, 260, nullptr, nullptr, nullptr, nullptr);
    auto& list = static_cast<FileList&>(*Control::Find(window));
    size_t sum = 0;
    bool fine = PrintRatio(
        "list a folder of 5,000 drawings", 6, [&] { list.Fill(folder.u16string(), u"*.qmd"); },
        [&] { sum += ListPlainly(folder.string()); });
    std::vector<uint8_t> picture(512000);
    const auto read = [&](const std::u16string& file) {
        for (int i = 0; i < 20; ++i)
            sum += static_cast<size_t>(DbReadFilePreview(file, picture.data(), picture.size()));
    };
    fine &= PrintRatio(
        "preview of 200,000 lines, against one line", 1.5, [&] { read(large); }, [&] { read(small); });
    DestroyWindow(window);
    qmDeleteDrawing(drawing);
    std::filesystem::remove_all(folder);
    qmUninitialize(0);
    return !fine || sum == 0;
}
