/*
 * Asks for two corners, showing the box from the first to the cursor, and hands the rectangle to
 * Take; a second corner too near the first is ignored.
 */
#include "commands/box.h"

void QmBoxCommand::Begin(const CGePoint& at) {
    corner = at;
    hides_crosshair = true;
    Ask(Second);
}

void QmBoxCommand::End(const CGePoint& at) {
    if (!IsSame(corner, at)) Take(CGeRect(corner, at));
}

void QmBoxCommand::ShowBox(const CGePoint& cursor) { DrawRect(CGeRect(corner, cursor)); }

const QmCmdStep QmBoxCommand::Steps[] = {
    {First, u"CORNER_1", &QmBoxCommand::Begin},
    {Second, u"CORNER_2", &QmBoxCommand::End, &QmBoxCommand::ShowBox},
};

QmBoxCommand::QmBoxCommand(QmWindow& window) : QmStepCommand(window, Steps, {}) { wants_points = false; }
