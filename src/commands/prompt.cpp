/*
 * Writes prompts and messages to the command line and finds the entity under the cursor. A new
 * prompt first sends the old line to the history, which belongs to the view; the command line
 * window, if there is one, gets a copy. Picking turns a pixel or the cursor into a box in drawing
 * coordinates and lets the view search it.
 */
#include "commands/prompt.h"

#include "commands/cmdwin.h"
#include "database/block.h"
#include "foundation/language.h"
#include "foundation/text.h"

/* Texts. */

/// The line that was there goes into the history. What was typed of an answer goes with its question.
static QmCmdwin* EndLine(QmWindow& window) {
    QmCmdwin* const line = QmCmdwin::Find(window.command_line);
    window.typed.clear();
    if (line) CmdAppendHistory(window, line->GetLine());
    return line;
}

void CmdSetPrompt(QmWindow& window, const char16_t* key) {
    if (key) return CmdSetPromptText(window, KwTranslate(key));
    // Without a key the line goes back to its plain prompt.
    if (QmCmdwin* const line = EndLine(window)) line->SetPrompt();
}

void CmdSetPromptText(QmWindow& window, std::u16string_view text) {
    constexpr size_t most = 255;
    text = CutText(text, most);
    // With no command line to show it, the text goes straight to the history.
    if (QmCmdwin* const line = EndLine(window))
        line->SetPrompt(text);
    else
        CmdAppendHistory(window, text);
    if (window.view) window.view->last_prompt = text;
}

void CmdMessage(QmWindow& window, const char16_t* key) { CmdAppendHistory(window, KwTranslate(key)); }

void CmdAppendHistory(QmWindow& window, std::u16string_view text) {
    constexpr size_t most = 4096;
    if (!window.view || text.empty()) return;
    std::u16string& history = window.view->command_history;
    if (history.size() + text.size() + 8 >= most) {
        // The oldest lines go.
        const size_t end = history.find(u"\r\n", text.size() + 1);
        // For a text of 100 characters the break is sought from index 101, so at least 103
        // characters go, more than text and break add. Without such a break everything goes.
        history.erase(0, end == history.npos ? end : end + 2);
    }
    if (!history.empty()) history += u"\r\n";
    history += text;
    if (QmCmdwin* const line = QmCmdwin::Find(window.command_line)) line->SetHistory(history);
}

void CmdReportSelection(QmWindow& window, uint32_t found) {
    const QmDbBlock* const block = window.GetBlock();
    if (!block) return;
    CmdAppendHistory(window, KwTranslate(u"SELECT_OBJECTS") +
                                 (u' ' + KwTranslateFormat(u"SELECTED", found, block->selection.GetCount())));
}

void CmdSetCursorPrompt(QmWindow& window, std::u16string_view text) {
    constexpr size_t most = 60;
    window.cursor_prompt = u' ' + std::u16string(CutText(text, most)) + u' ';
}

/* Points. */

POINT CmdGetCursorPixel(const QmWindow& window) {
    return window.view ? window.view->PointToPixel(window.cursor) : POINT{};
}

CGeRect CmdGetPickBox(const QmWindow& window) {
    CGeRect box;
    // The size is half a side, so a size of 3 makes a box 6 wide, the same that CmdPickEntityAt
    // searches. Without a view the box stays as it was made.
    const double size = 2 * CmdGetPickboxSize(window);
    if (size > 0) box.SetCenterSize(window.cursor, size, size);
    return box;
}

double CmdGetPickboxSize(const QmWindow& window) { return window.view ? window.view->GetPickboxSize() : 0; }

QmDbEntity* CmdPickEntity(QmWindow& window, POINT pixel) {
    if (!window.view) return nullptr;
    // Both coordinates must be negative to mean the cursor: (-1, -1) does, (-1, 5) is taken as a
    // pixel.
    const bool at_cursor = pixel.x < 0 && pixel.y < 0;
    return CmdPickEntityAt(window, at_cursor ? window.cursor : window.view->PixelToPoint(pixel));
}

QmDbEntity* CmdPickEntityAt(QmWindow& window, const CGePoint& point) {
    CGeRect box;
    box.SetCenterHalf(point, CmdGetPickboxSize(window));
    // The caller must have made sure that there is a view.
    QmDbView& view = *window.view;
    view.Refresh();
    // The host hears of that.
    return window.view == &view ? view.PickEntity(box, false) : nullptr;
}
