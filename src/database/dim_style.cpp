/*
 * Keeps the dimension styles of a drawing: their arrow names, their settings and their records in
 * drawing files. SaveRecord writes the settings in the order in which LoadSettings reads them,
 * without any field marks, so the two must change together. LoadRecord sends records from before
 * version 60 to LoadOldSettings instead. Both ways then meet again for the range checks and for
 * the four ids at the end of the record.
 */
#include "database/dim_style.h"

#include "database/text_style.h"
#include "foundation/stream.h"
#include "platform/system/utf.h"

#include <algorithm>
#include <string>

// The position in this table is the arrow kind: DbArrowBlockName(3) gives _DOT, and DbArrowKind
// finds 3 for "_dot", since case does not count. A name put in between would shift the kinds after
// it.
static constexpr const char16_t* ArrowNames[DbArrowKinds] = {
    u"",          u"_CLOSEDBLANK", u"_CLOSED",     u"_DOT",         u"_ARCHTICK", u"_OBLIQUE",  u"_OPEN",
    u"_ORIGIN",   u"_ORIGIN2",     u"_OPEN90",     u"_OPEN30",      u"_DOTSMALL", u"_DOTBLANK", u"_SMALL",
    u"_BOXBLANK", u"_BOXFILLED",   u"_DATUMBLANK", u"_DATUMFILLED", u"_INTEGRAL", u"_NONE",
};

// The range is tested at the full 64 bits, so a huge value cannot be cut down to a valid index.
// Outside the table the answer is null.
const char16_t* DbArrowBlockName(int64_t kind) { return 0 <= kind && kind < DbArrowKinds ? ArrowNames[kind] : nullptr; }

// An unknown name gives -1, which DbArrowBlockName in turn answers with null.
int32_t DbArrowKind(std::u16string_view name) {
    for (int32_t kind = 0; kind < DbArrowKinds; ++kind)
        if (EqualNoCase(name, ArrowNames[kind])) return kind;
    return -1;
}

// The flag depends on the name alone, in upper or lower case. Nothing here takes it off again when
// the style gets another name.
void QmDbDimStyle::OnNameSet() {
    if (EqualNoCase(GetName(), u"Standard")) flags |= RecFixed;
}

void QmDbDimStyle::SetTextStyle(QmDbTextStyle* value) {
    text_style = value;
    Changed();
}

void QmDbDimStyle::SetTemplate(std::u16string_view text) {
    // The same limit holds when LoadSettings reads the text from a file.
    set.text_template = CutText(text, QmDimSettings::MaxTemplate);
}

// The prefix is what stands before the first "<", the suffix what follows the last ">". "R<> mm"
// gives "R" and " mm". A text without either mark becomes all prefix, because substr then runs to
// the end, and the suffix is empty.
void QmDimSettings::SplitTemplate(std::u16string& prefix, std::u16string& suffix) const {
    const std::u16string& text = text_template;
    const size_t end = text.rfind(u'>');
    prefix = text.substr(0, text.find(u'<'));
    suffix = end == text.npos ? std::u16string() : text.substr(end + 1);
}

void QmDbDimStyle::CopyValues(const QmDbDimStyle& other) {
    set = other.set;
    text_style = other.text_style;
    // A style must point to a text style of its own drawing. SaveRecord writes only the id, and
    // LoadRecord looks that id up among the drawing's own text styles.
    if (text_style && other.drawing != drawing) text_style = drawing->text_styles->FindOrCopy(*text_style);
}

bool QmDbDimStyle::SaveRecord(CKwStream& stream) const {
    SaveBase(stream, "DIMSTYLE");
    const auto whole = [&](int16_t value) { stream.WriteInt2(nullptr, value); };
    const auto real = [&](double value) { stream.WriteFloat8(nullptr, value); };
    whole(set.angle_precision);
    real(set.arrow_size);
    whole(set.angle_format);
    whole(set.angle_zeros);
    real(set.center_mark);
    whole(set.line_color);
    whole(set.extension_color);
    whole(set.text_color);
    whole(set.precision);
    whole(static_cast<int16_t>(set.separator));
    real(set.extension_beyond);
    real(set.extension_offset);
    real(set.text_gap);
    real(set.measure_scale);
    whole(set.line_lineweight);
    whole(set.extension_lineweight);
    stream.WriteText(nullptr, set.text_template);
    real(set.round_off);
    real(set.overall_scale);
    stream.WriteInt1(nullptr, set.text_above);
    stream.WriteInt1(nullptr, set.text_horizontal);
    real(set.text_height);
    whole(set.format);
    stream.WriteInt1(nullptr, set.zeros);
    stream.WriteInt8("idBlock1", set.arrow1);
    stream.WriteInt8("idBlock2", set.arrow2);
    stream.WriteInt8("idBlockLdr", set.leader_arrow);
    // Zero stands for no text style. On loading it becomes the first text style of the drawing, so
    // a null pointer does not come back as null.
    stream.WriteInt8("Text style ID", text_style ? static_cast<int64_t>(text_style->id) : 0);
    return !stream.HasError();
}

void QmDbDimStyle::LoadSettings(CKwStream& stream) {
    set.angle_precision = stream.ReadInt2();
    set.arrow_size = stream.ReadFloat8();
    set.angle_format = stream.ReadInt2();
    set.angle_zeros = stream.ReadInt2();
    set.center_mark = stream.ReadFloat8();
    set.line_color = stream.ReadInt2();
    set.extension_color = stream.ReadInt2();
    set.text_color = stream.ReadInt2();
    set.precision = stream.ReadInt2();
    set.separator = static_cast<char16_t>(stream.ReadInt2());
    set.extension_beyond = stream.ReadFloat8();
    set.extension_offset = stream.ReadFloat8();
    set.text_gap = stream.ReadFloat8();
    set.measure_scale = stream.ReadFloat8();
    set.line_lineweight = stream.ReadInt2();
    set.extension_lineweight = stream.ReadInt2();
    set.text_template = stream.ReadText(QmDimSettings::MaxTemplate);
    set.round_off = stream.ReadFloat8();
    set.overall_scale = stream.ReadFloat8();
    set.text_above = stream.ReadInt1();
    set.text_horizontal = stream.ReadInt1();
    set.text_height = stream.ReadFloat8();
    set.format = stream.ReadInt2();
    set.zeros = stream.ReadInt1();
}

/// Before version 60 the record held much that is gone. The widths of what is skipped are written out in its order: 1, 2
/// and 8 for numbers, 16 for data.
void QmDbDimStyle::LoadOldSettings(CKwStream& stream) {
    // Each 16-byte item is read into this same buffer, so it holds the last one that was passed
    // over.
    char data[16] = {};
    // Only the widths 1, 2, 8 and 16 move the stream. Any other number would be ignored without an
    // error, and all later fields would be read from the wrong place.
    const auto skip = [&](std::initializer_list<int> widths) {
        for (const int width : widths) {
            if (width == 1) stream.ReadInt1();
            if (width == 2) stream.ReadInt2();
            if (width == 8) stream.SkipReals(1);
            if (width == 16) stream.ReadData(data, sizeof data);
        }
    };
    set.angle_precision = stream.ReadInt2();
    skip({1, 1, 8, 8, 16});
    set.arrow_size = stream.ReadFloat8();
    set.angle_zeros = stream.ReadInt2();
    set.center_mark = stream.ReadFloat8();
    set.line_color = stream.ReadInt2();
    set.extension_color = stream.ReadInt2();
    set.text_color = stream.ReadInt2();
    skip({8, 8});
    set.extension_beyond = stream.ReadFloat8();
    set.extension_offset = stream.ReadFloat8();
    set.text_gap = stream.ReadFloat8();
    set.measure_scale = stream.ReadFloat8();
    // The 16 bytes passed over here are not lost: they stay in `data` and are the template for the
    // next line.
    skip({1, 16});
    // The text ends at the first zero byte. If there is none, find returns the end of the array
    // and all 16 bytes are used.
    SetTemplate(ToUtf16(std::string_view(data, std::find(std::begin(data), std::end(data), '\0'))));
    set.round_off = stream.ReadFloat8();
    skip({1});
    set.overall_scale = stream.ReadFloat8();
    skip({1, 1, 8});
    set.text_horizontal = stream.ReadInt1();
    skip({8, 1, 1, 1, 8, 8});
    set.text_height = stream.ReadFloat8();
    skip({8, 1});
    set.text_above = stream.ReadInt1();
    skip({1});
    set.zeros = stream.ReadInt1();
    skip({2, 1, 2, 1});
    // The old layout has these two far behind the place where LoadSettings expects them, so the
    // two loaders cannot share their order.
    set.angle_format = stream.ReadInt2();
    set.precision = stream.ReadInt2();
    skip({1, 1, 1, 1, 2, 1, 1});
    set.format = stream.ReadInt2();
    skip({1, 2});
    set.separator = static_cast<char16_t>(stream.ReadInt2());
    skip({2});
    set.line_lineweight = stream.ReadInt2();
    set.extension_lineweight = stream.ReadInt2();
}

bool QmDbDimStyle::LoadRecord(CKwStream& stream) {
    if (!LoadBase(stream)) return false;
    if (stream.file_version < 60)
        LoadOldSettings(stream);
    else
        LoadSettings(stream);
    // These say how many digits to print and which row of a table to use.
    set.precision = std::clamp<int16_t>(set.precision, 0, 8);
    // Too many digits are cut to the nearest limit: 12 becomes 8, and -1 becomes 0.
    set.angle_precision = std::clamp<int16_t>(set.angle_precision, 0, 8);
    // A format is a choice and not an amount, so a value out of range gets a fixed default instead
    // of the nearest limit: 9 becomes 2, not 5.
    if (set.format < 1 || set.format > 5) set.format = 2;
    if (set.angle_format < 0 || set.angle_format > 3) set.angle_format = 0;

    // The ids follow the settings in old and new records alike, in the order arrow1, arrow2,
    // leader_arrow and text style.
    set.arrow1 = static_cast<int64_t>(stream.ReadId());
    set.arrow2 = static_cast<int64_t>(stream.ReadId());
    set.leader_arrow = static_cast<int64_t>(stream.ReadId());
    const uint64_t style = stream.ReadId();
    // The text styles must be there before this runs. Id 0 takes the first of them, while any
    // other id that is not found makes the record fail.
    text_style = style ? drawing->text_styles->FindRecord(style) : drawing->text_styles->GetFirst();
    if (style && !text_style) stream.SetError();
    return !stream.HasError();
}

QmDbDimStyle* QmDbDimStyleTable::Add(std::u16string_view name) {
    const std::u16string chosen = ChooseStyleName(name);
    // Without a usable name nothing has been created yet, so the table stays unchanged.
    if (chosen.empty()) return nullptr;
    auto* style = new QmDbDimStyle(drawing);
    QmDbSymbolTable::Add(style);
    // The first style added becomes the current one; later ones leave the choice alone.
    if (!active) active = style;
    style->SetName(chosen);
    return style;
}
