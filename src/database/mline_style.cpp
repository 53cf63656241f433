/*
 * Keeps the lines of a multiline style, each with an offset, a color and a linetype. Adding a line
 * or moving one only marks the order as doubtful; SortLines puts the highest offset first, brings
 * the lowest and highest up to date and clears the mark. Whatever changes the linetypes in use
 * also calls ForgetUses on the drawing. A backup lets a dialog undo its changes, and records refer
 * to linetypes by id.
 */
#include "database/mline_style.h"

#include "database/linetype.h"
#include "foundation/stream.h"

#include <algorithm>

// The flag is set here and not taken back, so a style stays fixed under another name.
void QmDbMlineStyle::OnNameSet() {
    if (EqualNoCase(GetName(), u"Standard")) flags |= MlsStandard;
}

const QmDbMlineStyle::Line* QmDbMlineStyle::GetLine(int32_t index) const {
    // 100 and above mean the chosen line. The range is checked after that, so a choice beyond the
    // end gives null like any other bad index.
    if (index >= CurrentLine) index = current_line;
    return 0 <= index && index < static_cast<int32_t>(lines.size()) ? &lines[static_cast<size_t>(index)] : nullptr;
}

bool QmDbMlineStyle::AddLine(double offset, uint32_t color, QmDbLinetype* linetype) {
    if (lines.size() == MaxLines) return false;
    // The choice goes back to the first line whenever lines are added or deleted, as the old index
    // may not fit.
    current_line = 0;
    lines.push_back({offset, color, linetype ? linetype : drawing->linetypes->FindContinuous()});
    drawing->ForgetUses();
    // Assigns and returns true at once. The lowest and highest offsets stay as they were until
    // SortLines.
    return lines_changed = true;
}

void QmDbMlineStyle::AddLineLikeLast() {
    // The new line lies at offset 0. With 16 lines, or none to copy from, nothing happens.
    if (!lines.empty()) AddLine(0, lines.back().color, lines.back().linetype);
}

// Here 100 does not mean the chosen line, unlike in GetLine. With three lines, index 1 deletes the
// middle one; with two it gives false, and 100 starts again with the two default lines.
bool QmDbMlineStyle::DelLine(int32_t index) {
    current_line = 0;
    if (lines.size() > 2 && 0 <= index && index < static_cast<int32_t>(lines.size())) {
        lines.erase(lines.begin() + index);
        drawing->ForgetUses();
        return lines_changed = true;
    }
    if (index < CurrentLine) return false;
    lines.clear();
    AddLine(-1, KwColorByLayer, nullptr);
    AddLine(1, KwColorByLayer, nullptr);
    // Added as -1 and 1, the lines now stand as 1 and -1, with the lowest and highest offsets set.
    SortLines();
    return true;
}

void QmDbMlineStyle::SortLines() {
    // Stable, so lines with the same offset keep their order. Offsets 0, 1, -1 become 1, 0, -1.
    // The chosen index is not moved along.
    std::stable_sort(lines.begin(), lines.end(), [](const Line& a, const Line& b) { return a.offset > b.offset; });
    lines_changed = false;
    highest = lines.empty() ? 0 : lines.front().offset;
    lowest = lines.empty() ? 0 : lines.back().offset;
}

uint32_t QmDbMlineStyle::GetLineColor(int32_t index) const {
    const Line* line = GetLine(index);
    return line ? line->color : KwColorByBlock;
}

QmDbLinetype* QmDbMlineStyle::GetLineLinetype(int32_t index) const {
    const Line* line = GetLine(index);
    return line ? line->linetype : nullptr;
}

double QmDbMlineStyle::GetLineOffset(int32_t index) const {
    const Line* line = GetLine(index);
    return line ? line->offset : 0;
}

bool QmDbMlineStyle::SetLineColor(int32_t index, uint32_t color) {
    Line* line = GetLine(index);
    if (line) line->color = color;
    return line;
}

bool QmDbMlineStyle::SetLineLinetype(int32_t index, QmDbLinetype* linetype) {
    // Null is refused, so a line cannot lose its linetype this way.
    Line* line = linetype ? GetLine(index) : nullptr;
    if (!line) return false;
    line->linetype = linetype;
    drawing->ForgetUses();
    return true;
}

bool QmDbMlineStyle::SetLineOffset(int32_t index, double offset) {
    Line* line = GetLine(index);
    if (!line) return false;
    line->offset = offset;
    // The line stays in its place until SortLines, so its index holds while offsets are being
    // edited.
    return lines_changed = true;
}

void QmDbMlineStyle::CopyFrom(const QmDbMlineStyle& other) {
    flags = other.flags;
    fill_color = other.fill_color;
    start_angle = other.start_angle;
    end_angle = other.end_angle;
    lines = other.lines;
    if (other.drawing != drawing)
        for (Line& line : lines)
            if (line.linetype) line.linetype = drawing->linetypes->FindOrCopy(*line.linetype);
    drawing->ForgetUses();
    SortLines();
    // SortLines has cleared the mark, so the other style's is taken over only after it.
    lines_changed = other.lines_changed;
}

void QmDbMlineStyle::SaveBackup(bool keep) {
    SaveState(keep);
    // The values follow the order of the members in Backup; the four doubles would change places
    // unnoticed. Without keep, the old backup is dropped.
    backup = keep ? std::make_unique<Backup>(
                        Backup{fill_color, start_angle, end_angle, lowest, highest, lines_changed, lines})
                  : nullptr;
    // ForEachLinetype also visits the backup's lines, so making or dropping one changes what is in
    // use.
    drawing->ForgetUses();
}

void QmDbMlineStyle::RestoreBackup() {
    RestoreState();
    if (!backup) return;
    fill_color = backup->fill_color;
    start_angle = backup->start_angle;
    end_angle = backup->end_angle;
    lowest = backup->lowest;
    highest = backup->highest;
    lines_changed = backup->lines_changed;
    lines = std::move(backup->lines);
    // The lines have been moved out, so the backup is spent; another call restores only the
    // record's own state.
    backup.reset();
    drawing->ForgetUses();
}

bool QmDbMlineStyle::SaveRecord(CKwStream& stream) const {
    SaveBase(stream, "Mline style");
    stream.WriteInt4("FillColor", static_cast<int32_t>(fill_color));
    stream.WriteFloat8("Start Angle", start_angle);
    stream.WriteFloat8("End Angle", end_angle);
    stream.WriteInt1("Number of lines", static_cast<uint8_t>(lines.size()));
    for (const Line& line : lines) {
        stream.WriteInt4("Line color", static_cast<int32_t>(line.color));
        stream.WriteInt8("Linetype ID", line.linetype ? static_cast<int64_t>(line.linetype->id) : 0);
        stream.WriteFloat8("Offset", line.offset);
    }
    return !stream.HasError();
}

bool QmDbMlineStyle::LoadRecord(CKwStream& stream) {
    current_line = 0;
    lines.clear();
    if (!LoadBase(stream)) return false;
    fill_color = static_cast<uint32_t>(stream.ReadInt4());
    start_angle = stream.ReadFloat8();
    end_angle = stream.ReadFloat8();
    const size_t count = stream.ReadInt1();
    if (count > MaxLines) stream.SetError();
    for (size_t i = 0; i < count && !stream.HasError(); ++i) {
        Line line;
        line.color = static_cast<uint32_t>(stream.ReadInt4());
        // The linetypes have to be loaded before the styles: an id that finds none makes the whole
        // load fail.
        line.linetype = drawing->linetypes->FindRecord(stream.ReadId());
        if (!line.linetype) stream.SetError();
        line.offset = stream.ReadFloat8();
        lines.push_back(line);
    }
    SortLines();
    return !stream.HasError();
}

QmDbMlineStyle* QmDbMlineStyleTable::Add(std::u16string_view name) {
    const std::u16string chosen = ChooseStyleName(name);
    if (chosen.empty()) return nullptr;
    auto* style = new QmDbMlineStyle(drawing);
    QmDbSymbolTable::Add(style);
    if (!active) active = style;
    // A new style has no lines, so this takes the branch that puts in the two default ones.
    style->DelLine(QmDbMlineStyle::CurrentLine);
    style->SetName(chosen);
    return style;
}

QmDbMlineStyle* QmDbMlineStyleTable::FindOrCopy(const QmDbMlineStyle& other) {
    if (QmDbMlineStyle* found = FindByName(other.GetName())) return found;
    QmDbMlineStyle* style = Add(other.GetName());
    // Add gives null when it cannot settle on a name, and that is passed on to the caller.
    if (style) style->CopyFrom(other);
    return style;
}

void QmDbMlineStyleTable::SaveBackups(bool keep) {
    for (QmDbMlineStyle* style = GetFirst(); style; style = style->GetNext()) style->SaveBackup(keep);
}
