// loaders.cpp: ECW puts an aerial photograph into the drawing, TIN a terrain model: each lies where its file says.
#include "commands/table.h"
#include "database/block.h"
#include "database/drawing.h"
#include "foundation/engine.h"
#include "foundation/language.h"
#include "foundation/questions.h"
#include "foundation/remembered.h"
#include "platform/dialogs/dialog.h"
#include "terrain/tin_entity.h"

namespace {

struct Loader {
    std::u16string types;
    const char16_t *extension, *error;
    /// Null when the file can't be read.
    QmDbEntity* (*load)(QmDbBlock& block, const std::u16string& file);
};

/// Where both looked last.
constinit KwRemembered<std::u16string> Folder;

void Load(QmWindow& window, const Loader& loader) {
    QmDbView* const view = window.view;
    KwFileQuestion question{window.hwnd, loader.types, Folder->empty() ? KwEngine().last_folder : *Folder, {}};
    question.extension = loader.extension;
    // While the dialog is open, the host may show something else.
    if (!KwOpenFileDialog(question) || window.view != view || !view->block) return;
    *Folder = question.folder;
    QmDbBlock& block = *view->block;
    QmDbEntity* const made = loader.load(block, question.file);
    if (!made) {
        ViewWndAsk(window, KwTranslateFormat(loader.error, question.file), MB_ICONERROR);
        return;
    }
    const uint64_t id = made->id;
    block.NotifyEntityAdded(made);
    if (window.view != view || view->block != &block || block.FindEntity(id) != made) return;
    block.RecordUndoCreate(made);
    block.drawing->RegenViews(*made);
    view->Refresh();
    CGeRect box;
    if (window.view != view || !view->GetEntityExtents(*made, box)) return;
    // With a little around it.
    box.Scale(1 / 0.9, true);
    ViewWndZoomRect(window, box.GetLowerLeft(), box.GetUpperRight());
}

}  // namespace

void CmdLoadEcwImage(QmWindow& window) {
    Load(window,
         {GetOwnText(u"TYPE_SUPPORTED") + std::u16string(u" (*.ecw;*.jp2)|*.ecw;*.jp2|") +
              u"Enhanced Compression Wavelet (*.ecw)|*.ecw|JPEG 2000 (*.jp2)|*.jp2|",
          u"ecw", u"ECW_CANTOPEN", [](QmDbBlock& block, const std::u16string& file) { return block.AddEcw(file); }});
}

void CmdLoadTinModel(QmWindow& window) {
    Load(window, {KwFileType(u"TYPE_TERRAIN", u"tin"), u"tin", u"TIN_CANTOPEN",
                  [](QmDbBlock& block, const std::u16string& file) -> QmDbEntity* {
                      auto tin = std::make_unique<QmDbTIN>(&block, 0);
                      return tin->LoadFile(file, true) ? block.AddEntity(tin.release()) : nullptr;
                  }});
}
