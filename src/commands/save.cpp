// save.cpp: saving the drawing of a window.
#include "commands/dialogs.h"
#include "database/drawing.h"
#include "database/file.h"
#include "database/recent.h"
#include "foundation/engine.h"
#include "foundation/errors.h"
#include "foundation/language.h"
#include "foundation/paths.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "view/command.h"
#include "view/raster.h"

// Writes a drawing to its file together with a preview picture. `CmdSaveDrawing` settles the name,
// asking if need be, then calls `Save` and reports a failure with its reason. When an existing
// file is to be kept, a backup comes first, and if that fails nothing is written.
static bool Save(QmDrawing& drawing, const std::u16string& file, bool keeps_old, QmDbView& shown) {
    if (keeps_old && FileExists(file) && !KwMakeBackup(file)) return false;
    std::vector<uint8_t> preview;
    {
        // The host does not hear of painting that it cannot see.
        const KwQuiet quiet;
        preview = ViewRenderPreview(shown);
    }
    return DbSaveDrawingFile(drawing, file, preview);
}

bool CmdSaveDrawing(QmWindow& window, bool ask) {
    ViewWndEndBlockEdit(window);
    if (!window.view) return false;
    QmDrawing& drawing = *window.GetDrawing();
    std::u16string file = drawing.GetFileName();
    // Saving under the drawing's own name keeps a backup of the old file; a name chosen in the
    // dialog does not.
    const bool keeps_old = !ask && !file.empty();
    if (!keeps_old) {
        const bool chosen = DgSaveFile(window.hwnd, file);
        ViewWndSetFocus(window);
        ViewWndRedraw(window);
        // Messages go on while the dialog is open, so the window may hold another drawing by now,
        // for which the chosen name was not meant.
        if (!chosen || window.GetDrawing() != &drawing) return false;
    }
    // Old errors are cleared so that the reason shown below comes from this attempt.
    LastErrorCode = ErrNone;
    KwSetFileError(nullptr);
    if (Save(drawing, file, keeps_old, *window.view)) {
        RecentFiles->Push(file);
        RecentFiles->Save();
        return true;
    }
    std::u16string text = KwTranslateFormat(u"APP_CANT_SAVE_FILE", file);
    if (const std::u16string reason = KwGetErrorText(); !reason.empty()) text += u"\n\n" + reason;
    ViewWndAsk(window, text, MB_ICONERROR);
    ViewWndRedraw(window);
    return false;
}
