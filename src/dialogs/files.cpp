// files.cpp: the files that drawings are saved in.
#include "commands/dialogs.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/questions.h"

#include <algorithm>

bool DgSaveFile(HWND owner, std::u16string& file) {
    static constexpr std::u16string_view extensions[] = {u"qmd", u"qmt"};
    const auto is_of = [](const std::u16string& name) {
        return [ext = KwGetFileExt(name)](std::u16string_view known) { return known == ext; };
    };
    KwFileQuestion question{owner, u"*.qmd|*.qmd|*.qmt|*.qmt|", KwEngine().last_folder, file};
    question.type = is_of(file)(extensions[1]) ? 2 : 1;
    if (!KwSaveFileDialog(question)) return false;
    KwEngine().last_folder = question.folder;
    file = question.file;
    if (std::none_of(std::begin(extensions), std::end(extensions), is_of(file)))
        file += u'.' + std::u16string(extensions[question.type == 2]);
    return true;
}
