/*
 * Holds the setters, style values and file fields that single-line texts share. A setter stores
 * its value and calls `Edited` with the number that the actual kind gives in `GetIds`.
 */
#include "text/text_line.h"

#include "database/snap.h"
#include "foundation/stream.h"

/* Setters. */

void QmDbTextLine::SetPosition(const CGePoint& point) {
    // Virtual, so that a drawn text can carry its start along.
    MovePosition(point);
    Edited(GetIds().position);
}

void QmDbTextLine::TakeStyle() {
    if (!style) return;
    // Plain assignments without `Edited`: marking the layout as stale is left to the caller.
    height = style->height;
    width_factor = style->width_factor;
    rotation = GeNormalizeAngle(style->rotation);
    alignment = static_cast<int8_t>(style->alignment);
}

bool QmDbTextLine::SetAlign(int32_t value) {
    if (!DbIsAlignment(value)) return false;
    alignment = static_cast<int8_t>(value);
    Edited(GetIds().align);
    return true;
}

void QmDbTextLine::SetAngle(double angle) {
    rotation = GeNormalizeAngle(angle);
    Edited(GetIds().angle);
}

bool QmDbTextLine::SetWidthFactor(double value) {
    if (!TxtIsWidthFactor(value)) return false;
    width_factor = value;
    Edited(GetIds().width_factor);
    return true;
}

/* The rest that is alike. */

void QmDbTextLine::CopyValue(const QmDbEntity& source) {
    QmDbValued::CopyValue(source);
    // Style and string are no part of `QmTextValue`, so they are copied separately.
    CopyText(source);
}

bool QmDbTextLine::GetSnapPoint(QmSnapRequest& request) {
    QmSnapChoice choice(request);
    choice.Add(SnapInsert, position);
    return choice.Answer();
}

void QmDbTextLine::WritePlacing(CKwStream& stream) const {
    // Written first, but read by `ReadStyle`; `ReadPlacing` begins at the position.
    stream.WriteInt8("Text style ID", static_cast<int64_t>(style ? style->id : 0));
    stream.WriteFloat8("Position X", position.x);
    stream.WriteFloat8("Position Y", position.y);
    stream.WriteFloat8("Height", height);
    stream.WriteFloat8("Width scale factor", width_factor);
    stream.WriteFloat8("Rotation angle", rotation);
}

void QmDbTextLine::ReadPlacing(CKwStream& stream) {
    stream.ReadFloat8(position.x);
    stream.ReadFloat8(position.y);
    // Older files keep z between position and height.
    if (stream.file_version < 54) stream.ReadFloat8(z);
    stream.ReadFloat8(height);
    stream.ReadFloat8(width_factor);
    stream.ReadFloat8(rotation);
}
