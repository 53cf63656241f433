/*
 * Holds the text styles of a drawing: it checks new values, finds the font for a font name, and
 * writes and reads the record. A new font name, height, width factor or oblique angle flags the
 * texts of the style for update before the change is reported; rotation, alignment, spacings and
 * flags just report it. Loading fills in the font name but no font, so FindFont has to run
 * afterwards, for one style or through the table.
 */
#include "database/text_style.h"

#include "database/linetype.h"
#include "fonts/registry.h"
#include "foundation/paths.h"
#include "foundation/stream.h"

#include <algorithm>
#include <cmath>

// 80 degrees in radians, 80 * pi / 180; SetOblique accepts it with either sign.
constexpr double MaxOblique = 1.3962634015954636;

QmDbTextStyle::QmDbTextStyle(QmDrawing* drawing, std::u16string_view font)
    : QmDbTableRecord(drawing, TableTextStyle), font_name(font.empty() ? u"simplex" : CutText(font, MaxFontName)) {
    FindFont();
}

void QmDbTextStyle::OnNameSet() {
    // The comparison ignores case, so "STANDARD" becomes fixed as well.
    if (EqualNoCase(GetName(), u"Standard")) flags |= RecFixed;
    drawing->linetypes->FollowTextStyles();
}

void QmDbTextStyle::TextsChanged() {
    drawing->FlagTextsForUpdate(this);
    Changed();
}

void QmDbTextStyle::SetFontName(std::u16string_view text) {
    // The stored name stays and is looked up again, which helps when fonts have been added since.
    // The texts are flagged, but no change is reported.
    if (text.empty() && !font_name.empty()) return ResolveFont();
    font_name = CutText(text, MaxFontName);
    FindFont();
    TextsChanged();
}

void QmDbTextStyle::FindFont() {
    font = TxtFindFont(font_name);
    // A name given as a file gives way to the font's own name, but just when the font found
    // matches that file. Otherwise the wanted name is kept for the next search.
    if (font && !KwGetFileExt(font_name).empty() && font->NameMatchesFile(font_name)) font_name = font->name;
}

void QmDbTextStyle::ResolveFont() {
    FindFont();
    drawing->FlagTextsForUpdate(this);
}

bool QmDbTextStyle::SetHeight(double value) {
    // Written as a negation so that NaN, which fails every comparison, is refused along with
    // negative heights. Zero is accepted.
    if (!(value >= 0)) return false;
    height = value;
    TextsChanged();
    return true;
}

bool QmDbTextStyle::SetWidthFactor(double value) {
    // Zero stands for the normal width: it is stored as 1, while 0.01 is refused.
    if (value == 0) value = 1;
    if (!(0.05 <= value && value <= 20)) return false;
    width_factor = value;
    TextsChanged();
    return true;
}

bool QmDbTextStyle::SetOblique(double value) {
    if (!(std::fabs(value) <= MaxOblique)) return false;
    oblique = value;
    TextsChanged();
    return true;
}

void QmDbTextStyle::SetRotation(double value) {
    if (std::isfinite(value)) rotation = value;
    Changed();
}

bool QmDbTextStyle::SetAlignment(int32_t value) {
    // Values 0 to 8, 11 and 12 pass; 9 and 10 do not.
    if (!DbIsAlignment(value)) return false;
    alignment = value;
    Changed();
    return true;
}

void QmDbTextStyle::SetLineSpacing(double value) {
    if (0 <= value && value <= 3) line_spacing = value;
    Changed();
}

void QmDbTextStyle::SetCharSpacing(double value) {
    if (0 <= value && value <= 3) char_spacing = value;
    Changed();
}

void QmDbTextStyle::SetFlag(uint32_t flag, bool on) {
    flags = on ? flags | flag : flags & ~flag;
    Changed();
}

// The style's own name is left alone. The font pointer is not copied either, but found from the
// copied font name at the end, which also flags the texts.
void QmDbTextStyle::CopyFrom(const QmDbTextStyle& other) {
    flags = other.flags;
    SetDescription(other.GetDescription());
    CopyUserValues(other);
    order = other.order;
    font_name = other.font_name;
    height = other.height;
    width_factor = other.width_factor;
    oblique = other.oblique;
    rotation = other.rotation;
    alignment = other.alignment;
    line_spacing = other.line_spacing;
    char_spacing = other.char_spacing;
    overrides_flags = other.overrides_flags;
    ResolveFont();
}

bool QmDbTextStyle::SaveRecord(CKwStream& stream) const {
    // LoadRecord reads the values in this same order, so a change here needs the same change
    // there.
    SaveBase(stream, "TEXTSTYLE");
    stream.WriteText("Font filename", font_name);
    stream.WriteFloat8("Oblique angle", oblique);
    stream.WriteFloat8("Width scale factor", width_factor);
    stream.WriteFloat8("Height", height);
    stream.WriteFloat8("Default rotation angle", rotation);
    stream.WriteInt1("Default alignment", static_cast<uint8_t>(alignment));
    stream.WriteFloat8("MText: default line spacing", line_spacing);
    stream.WriteFloat8("MText: default char spacing", char_spacing);
    return !stream.HasError();
}

bool QmDbTextStyle::LoadRecord(CKwStream& stream) {
    // Cleared first, so that a load that fails halfway leaves no font that belongs to the former
    // name.
    font = nullptr;
    if (!LoadBase(stream)) return false;
    font_name = stream.ReadText(MaxFontName);
    oblique = stream.ReadFloat8();
    width_factor = stream.ReadFloat8();
    height = stream.ReadFloat8();
    rotation = stream.ReadFloat8();
    // The byte is read as signed: 200 becomes -56, which is no alignment and so turns into 0.
    alignment = static_cast<int8_t>(stream.ReadInt1());
    if (!DbIsAlignment(alignment)) alignment = 0;
    line_spacing = stream.ReadFloat8();
    char_spacing = stream.ReadFloat8();
    return !stream.HasError();
}

QmDbTextStyle* QmDbTextStyleTable::Add(std::u16string_view name, std::u16string_view font) {
    // Chosen before anything is made, so a taken name leaves the table as it was.
    const std::u16string chosen = ChooseStyleName(name);
    if (chosen.empty()) return nullptr;
    auto* style = new QmDbTextStyle(drawing, font);
    QmDbSymbolTable::Add(style);
    if (!active) active = style;
    style->SetName(chosen);
    return style;
}

QmDbTextStyle* QmDbTextStyleTable::FindOrCopy(const QmDbTextStyle& other) {
    // A style of that name wins even if its values differ from those of the other one.
    if (QmDbTextStyle* found = FindByName(other.GetName())) return found;
    QmDbTextStyle* style = Add(other.GetName(), other.font_name);
    if (style) style->CopyFrom(other);
    return style;
}

bool QmDbTextStyleTable::FindFonts() {
    bool found_others = false;
    for (QmDbTextStyle* style = GetFirst(); style; style = style->GetNext()) {
        const auto* const before = style->font;
        style->FindFont();
        // Compares pointers, so gaining or losing a font counts too. The loop goes on after a
        // difference, because the remaining styles need their fonts as well.
        found_others |= style->font != before;
    }
    return found_others;
}

void QmDbTextStyleTable::ResolveFonts() {
    FindFonts();
    drawing->FlagTextsForUpdate(nullptr);
}
