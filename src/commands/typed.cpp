// typed.cpp: what is typed into a drawing window: names of commands, points and values. There has to be a command line to
// show it.
#include "commands/cmdwin.h"
#include "commands/prompt.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "foundation/text.h"

/* Points. */

/// "10,20", also with a height, which counts for nothing.
static bool ParsePair(std::u16string_view text, size_t comma, CGePoint& point) {
    const std::u16string_view x = text.substr(0, comma), rest = text.substr(comma + 1);
    const size_t second = rest.find(u',');
    const std::u16string_view y = rest.substr(0, second);
    // Both numbers have to be there, and a second comma needs something behind it. "10,20,5" gives
    // x "10" and y "20", and the 5 is dropped; "10," and "10,20," are refused.
    if (x.empty() || y.empty() || (second != rest.npos && second + 1 == rest.size())) return false;
    point = {ParseFloat(x), ParseFloat(y)};
    return true;
}

// Reads "x,y", "distance<angle", either of them after "@" to count from the base point, or a bare
// distance. On false the point is left as it was.
bool CmdParsePoint(const QmWindow& window, std::u16string_view text, bool full, CGePoint& point) {
    const QmDrawing* const drawing = window.GetDrawing();
    const CGePoint& base = window.base.point;
    const bool relative = text.starts_with(u'@');
    if (relative) text.remove_prefix(1);
    const size_t angle = text.find(u'<'), comma = text.find(u',');
    CGePoint found;
    // Looked for before the comma. "@5<90" loses its "@", gives a vector of length 5 in the
    // direction that the drawing's angle settings make of 90, and the base is added below.
    if (angle != text.npos) {
        const double direction = KwParseAngle(text.substr(angle + 1), drawing ? &drawing->header : nullptr);
        found = GeVector(direction, ParseFloat(text.substr(0, angle)));
    } else if (comma != text.npos) {
        if (!ParsePair(text, comma, found)) return false;
    } else {
        // A distance towards the cursor, which has to lie somewhere else.
        constexpr double least = 5;
        // A bare distance is no full point and makes no sense after "@", so in both cases it
        // becomes 0 and is refused on the next line.
        const double distance = full || relative ? 0 : ParseFloat(text);
        if (distance == 0 || GeIsNearPoint(window.cursor, base, least * window.GetPixelSize())) return false;
        // With the base at (0,0) and the cursor at (10,0), "25" gives (25,0). If the cursor were
        // on the base there would be no direction, hence the least distance of 5 pixels above.
        found = base + GeVector(GeAngleOfLine(base, window.cursor), distance);
    }
    if (relative) found = found + base;
    // Numbers too large for a double must not get into the drawing as a point.
    if (!std::isfinite(found.x) || !std::isfinite(found.y)) return false;
    point = found;
    return true;
}

/* Enter. */

static void RunByName(QmWindow& window, const std::u16string& name) {
    if (const QmCommand* const command = FindWndCommand(window, name)) {
        // Started by id, so an alias and the full name run the same command.
        ExecWndCommand(window, command->id, 0);
        return;
    }
    CmdSetPromptText(window, KwTranslateFormat(u"UNKNOWN_COMMAND", u'"', name, u'"'));
    CmdSetPrompt(window, nullptr);
}

void RepeatWndCommand(QmWindow& window) {
    if (!window.view) return;
    // A copy, so that the name stays whole even if starting the command changes last_command.
    const std::u16string name = window.view->last_command;
    // The user reads which it is.
    CmdSetPromptText(window, name);
    RunByName(window, name);
}

// While grips are dragged, a full point places them; anything else goes on to the lines below. A
// running command gets the text, unless it is done and the text is dropped. With no command, an
// empty line repeats the last one and other text is taken as a name.
void RunCommandLine(QmWindow& window, std::u16string_view text) {
    if (!window.view || !QmCmdwin::Find(window.command_line)) return;
    CGePoint at;
    if (window.drag && CmdParsePoint(window, text, true, at)) return ViewWndPlaceGrips(window, at);
    if (window.command)
        window.command->done ? false : window.command->OnText(text);
    else if (text.empty())
        RepeatWndCommand(window);
    else
        RunByName(window, std::u16string(text));
}

void CmdEchoInput(QmWindow& window, std::u16string_view text) {
    if (QmCmdwin* const line = QmCmdwin::Find(window.command_line)) line->SetInput(text);
}

void ViewWndRefreshCmdwin(QmWindow& window) {
    QmCmdwin* const line = QmCmdwin::Find(window.command_line);
    if (!line || !window.view) return;
    line->SetHistory(window.view->command_history);
    // The last prompt belongs to a running command; without one the line shows its own.
    window.command ? line->SetPrompt(window.view->last_prompt) : line->SetPrompt();
}
