/*
 * Turns the text of a linetype definition into elements, finds the fonts, symbols and text styles
 * these name, and builds the dashes, gaps, dots and shapes to draw. SetDefinition parses and hands
 * over to Resolve, which ends in BuildDisplay; a new scale needs only BuildDisplay. A text is tied
 * to a style of its own drawing by name first and by pointer afterwards, so a renamed style is
 * written back into element and definition. Records hold names and codes, no pointers, so loaded
 * elements have yet to go through Resolve. The table keeps names unique, whether linetypes come
 * from a caller, another drawing or a library file.
 */
#include "database/linetype.h"

#include "database/text_style.h"
#include "fonts/registry.h"
#include "foundation/paths.h"
#include "foundation/stream.h"
#include "foundation/text.h"
#include "platform/system/files.h"

#include <algorithm>
#include <utility>

// The place in the list gives the kind, so the order has to follow QmLinetypeKind: "ByBlock" is at
// 1 and gets 2. Other names leave the low bits alone, and a linetype keeps its kind when it is
// renamed to one of them.
void QmDbLinetype::OnNameSet() {
    static constexpr std::u16string_view names[] = {u"Continuous", u"ByBlock", u"ByLayer"};
    for (uint32_t i = 0; i < std::size(names); ++i)
        if (EqualNoCase(GetName(), names[i])) flags = (flags & ~3u) | (i + 1);
}

/* The definition. */

/// Takes the text up to the next comma off the front, without leading blanks.
static std::u16string TakeToken(std::u16string_view& text) {
    // Without a comma, find gives npos and the minimum takes the whole rest, which leaves the text
    // empty and ends the callers' loops. A token of nothing but blanks comes out empty. Blanks at
    // its end stay.
    const size_t comma = std::min(text.find(u','), text.size());
    std::u16string_view token = text.substr(0, comma);
    text.remove_prefix(std::min(comma + 1, text.size()));
    token.remove_prefix(std::min(token.find_first_not_of(u' '), token.size()));
    return std::u16string(token);
}

/// Fills in the symbol or text that stands between "[" and "]".
static void ParseComplex(std::u16string_view text, QmLinetypeElement& element) {
    // From "GAS" in quotes, then STANDARD,S=.1,R=90, come the text GAS, the style name STANDARD,
    // the scale 0.1 and a relative rotation of Pi / 2.
    std::u16string what = TakeToken(text);
    element.kind = QmLinetypeElement::Symbol;
    // A pair of quotes with nothing between them is no text and stays a symbol.
    if (what.size() > 2 && what.front() == u'"' && what.back() == u'"') {
        element.kind = QmLinetypeElement::Text;
        what = what.substr(1, what.size() - 2);
    }
    element.text = CutText(what, QmDbLinetype::MaxText);
    element.font = CutText(TakeToken(text), QmDbLinetype::MaxFont);
    while (!text.empty()) {
        const std::u16string field = TakeToken(text);
        // Fields that are not a letter, "=" and a value are passed over, so the element keeps its
        // default there.
        if (field.size() < 3 || field[1] != u'=') continue;
        const double value = ParseFloat(std::u16string_view(field).substr(2));
        // Setting bit 0x20 turns a capital ASCII letter into a small one: "S=" and "s=" are the
        // same field.
        switch (field[0] | 0x20) {
            case u's':
                element.scale = value;
                break;
            case u'x':
                element.x = value;
                break;
            case u'y':
                element.y = value;
                break;
            case u'a':
            case u'r':
                // Definitions give degrees, elements hold radians. Both letters set the same
                // angle, and only "A" makes it absolute.
                element.rotation = value * Pi / 180;
                element.absolute_rotation = (field[0] | 0x20) == u'a';
                break;
        }
    }
}

// In A,.5,-.2,["GAS",STANDARD,S=.1],-.25 the "A" is skipped, .5 and -.2 become elements, the text
// joins the -.2 element, which is still simple, and -.25 makes the third. In [X,f],.5 the symbol
// comes first and gets an element of its own, whose length the .5 then fills in.
std::vector<QmLinetypeElement> DbParseLinetypeDef(std::u16string_view text) {
    std::vector<QmLinetypeElement> parts;
    // Symbols in front of the first number belong to its element.
    bool has_number = false;
    while (!text.empty()) {
        std::u16string token = TakeToken(text);
        if (token.empty() || token[0] == u'A' || token[0] == u'a') continue;
        if (token[0] != u'[') {
            const double length = ParseFloat(token);
            if (!has_number && !parts.empty())
                parts.back().length = length;
            else if (parts.size() < QmDbLinetype::MaxParts)
                parts.push_back({.length = length});
            // From here on each number opens a new element instead of filling in the one that a
            // leading symbol made.
            has_number = true;
            continue;
        }
        // The commas inside the brackets have cut the symbol into several tokens, so they are
        // joined again up to the closing bracket. If it never comes, the rest of the text is used
        // up and the symbol dropped.
        std::u16string complex = token.substr(1);
        while (!complex.ends_with(u']') && !text.empty()) complex += u"," + TakeToken(text);
        if (!complex.ends_with(u']')) continue;
        complex.pop_back();
        if (complex.size() <= 2) continue;
        // Each symbol needs an element of its own.
        if (parts.empty() || parts.back().kind != QmLinetypeElement::Simple) {
            if (parts.size() == QmDbLinetype::MaxParts) continue;
            // The length is too small to be seen but below 0, so that BuildDisplay makes a gap of
            // it. With 0 a dot would be drawn beside the symbol.
            parts.push_back({.length = -1e-8});
        }
        ParseComplex(complex, parts.back());
    }
    // Symbols alone give no pattern to repeat; the empty result makes SetDefinition refuse the
    // text.
    if (!has_number) parts.clear();
    return parts;
}

bool QmDbLinetype::SetDefinition(std::u16string_view text) {
    // Parsed into a vector of its own, so that a refused text leaves the old elements and
    // definition standing.
    std::vector<QmLinetypeElement> found = DbParseLinetypeDef(text);
    if (found.empty()) return false;
    parts = std::move(found);
    definition = text;
    Resolve();
    Changed();
    return true;
}

bool QmDbLinetype::SetScale(double value) {
    // Written as a negated range so that NaN, which fails every comparison, is refused too.
    if (!(0 <= value && value <= 1000000)) return false;
    scale = value == 0 ? 1 : value;
    Changed();
    // The scale comes in only when the display is built; fonts, codes and styles do not depend on
    // it.
    BuildDisplay();
    return true;
}

double QmDbLinetype::GetLength() const {
    double sum = 0;
    // Gaps count with their size: .5,-.25,0,-.25 has a length of 1, and its dashes one of 0.5.
    for (const QmLinetypeElement& part : parts) sum += std::fabs(part.length);
    return sum;
}

double QmDbLinetype::GetDashLength() const {
    double sum = 0;
    for (const QmLinetypeElement& part : parts) sum += std::max(part.length, 0.0);
    return sum;
}

// Takes over everything but the name. The style pointers belong to the other drawing, so they are
// cleared and this drawing is made to have a style of each name; Resolve then finds those by the
// font field. A pointer left in place would reach into a drawing that may be closed first.
void QmDbLinetype::CopyFrom(const QmDbLinetype& other) {
    flags = other.flags;
    SetDescription(other.GetDescription());
    CopyUserValues(other);
    std::vector<QmLinetypeElement> copied = other.parts;
    for (QmLinetypeElement& part : copied)
        if (const QmDbTextStyle* const style = std::exchange(part.style, nullptr))
            drawing->text_styles->FindOrCopy(*style);
    parts = std::move(copied);
    definition = other.definition;
    scale = other.scale;
    Resolve();
}

/// The font of a symbol: the library names its file, which may be one for other systems.
static QmFont* FindSymbolFont(const QmLinetypeElement& part) {
    return TxtFindFont(KwGetFileName(part.font, false) + u".qmf");
}

/// In a definition, the name of a style stands behind a quoted text.
static void RenameStyle(std::u16string& definition, std::u16string_view old_name, std::u16string_view name) {
    constexpr std::u16string_view end_of_text = u"\",";
    for (size_t at = definition.find(end_of_text); at != definition.npos; at = definition.find(end_of_text, at)) {
        at = std::min(definition.find_first_not_of(u' ', at + end_of_text.size()), definition.size());
        const size_t size = std::min(definition.find_first_of(u",]", at), definition.size()) - at;
        const std::u16string_view found = std::u16string_view(definition).substr(at, size);
        if (EqualNoCase(CutText(found, QmDbLinetype::MaxFont), old_name)) definition.replace(at, size, name);
    }
}

// Without a style the name leads to one; once there is a style, its name leads, and the element
// follows a renaming. When no style fits, the pointer stays null and the next Resolve tries again.
void QmDbLinetype::FindTextStyle(QmLinetypeElement& part) {
    const auto has_its_name = [&](const QmDbTextStyle& style) {
        return EqualNoCase(part.font, CutText(style.GetName(), MaxFont));
    };
    if (!part.style) {
        part.style = drawing->text_styles->FindByName(part.font);
        // That may be only the beginning of a long name.
        if (!part.style && part.font.size() == MaxFont) part.style = drawing->text_styles->GetFirst();
        while (part.style && !has_its_name(*part.style)) part.style = part.style->GetNext();
        // The linetype now uses one more style, so what the drawing knows about uses is out of
        // date.
        if (part.style) drawing->ForgetUses();
    } else if (!has_its_name(*part.style)) {
        // This has to come before the font field changes, because that still holds the old name to
        // look for. A second text with the same style then finds the definition already changed
        // and only updates its own field.
        RenameStyle(definition, part.font, part.style->GetName());
        part.font = CutText(part.style->GetName(), MaxFont);
    }
}

bool QmDbLinetype::HasTexts() const {
    return std::any_of(parts.begin(), parts.end(), [](auto& part) { return part.kind == QmLinetypeElement::Text; });
}

void QmDbLinetype::Resolve() {
    for (QmLinetypeElement& part : parts) {
        if (part.kind == QmLinetypeElement::Text) FindTextStyle(part);
        // A code other than 0 is final. A symbol that was not found keeps 0 and is looked up again
        // by the next call, when its font may be there.
        if (part.kind != QmLinetypeElement::Symbol || part.code) continue;
        // A symbol may be given by its number instead of its name: "132" becomes code 132 even
        // without the font, and numbers above 0xFFFF are held at that.
        const bool is_number = part.text.find_first_not_of(u"0123456789") == part.text.npos;
        QmFont* font = FindSymbolFont(part);
        if (is_number)
            part.code = static_cast<char16_t>(std::clamp(ParseInt(part.text), 0, 0xFFFF));
        else if (font)
            font->FindGlyphByName(part.text, &part.code);
    }
    BuildDisplay();
}

void QmDbLinetype::BuildDisplay() {
    std::vector<Element> elements;
    for (const QmLinetypeElement& part : parts) {
        const double length = part.length * scale;
        // At a scale of 2, a length of -.25 becomes a gap of 0.5. The sign goes into the kind, and
        // the size is kept without it.
        elements.push_back({length > 0 ? Dash : length < 0 ? Gap : Dot, std::fabs(length), {}});
        if (part.kind == QmLinetypeElement::Simple) continue;

        QmFont* font = nullptr;
        // A symbol is one character, its code; a text replaces this by its whole string.
        std::u16string characters(1, part.code);
        if (part.kind == QmLinetypeElement::Symbol) {
            font = FindSymbolFont(part);
        } else {
            characters = part.text;
            if (part.style) font = part.style->font;
        }
        // With no font to draw from, a dot of no length takes the place of the shapes.
        if (!font) {
            elements.push_back({Dot, 0, {}});
            continue;
        }
        QmTextPlacement placement;
        placement.origin = {part.x * scale, part.y * scale};
        // The linetype's scale works on offset and height alike: a text scale of .1 at a linetype
        // scale of 2 gives a height of 0.2.
        placement.height = part.scale * scale;
        placement.rotation = part.rotation;
        CGeVertexList stroke;
        for (const char16_t character : characters) {
            const QmGlyph* glyph = font->GetGlyph(character);
            // A character that the font lacks is left out and takes up no room.
            if (!glyph) continue;
            for (size_t i = 0; placement.BuildStroke(*glyph, i, 1, stroke); ++i) {
                Element shape{Shape, 0, {}};
                for (const CGeVertex& vertex : stroke.vertices) shape.points.push_back(vertex.point);
                // The shape is an open run of points, so a closed stroke has to end where it
                // began.
                if (stroke.closed) shape.points.push_back(shape.points.front());
                elements.push_back(std::move(shape));
            }
            placement.Advance(*glyph);
        }
    }
    SetElements(std::move(elements));
}

/* Files. */

bool QmDbLinetype::SaveRecord(CKwStream& stream) const {
    SaveBase(stream, "LINETYPE");
    stream.WriteText("Format", definition);
    stream.WriteFloat8("Scale", scale);
    stream.WriteInt1("Number of linetype elements", static_cast<uint8_t>(parts.size()));
    for (const QmLinetypeElement& part : parts) {
        stream.WriteFloat8("Element's length", part.length);
        stream.WriteInt1("Element type: 0-simple, 1-symbol, 2-text, and 0x80 - abs rot angle",
                         static_cast<uint8_t>(part.kind | (part.absolute_rotation ? 0x80 : 0)));
        if (part.kind == QmLinetypeElement::Simple) continue;
        if (part.kind == QmLinetypeElement::Symbol) {
            // Only the code of a symbol is written, not its name. Codes above 0x7FFF turn negative
            // here, and the cast in LoadRecord brings them back: 0xE000 goes out as -8192.
            stream.WriteInt2("Symbol's Code", static_cast<int16_t>(part.code));
            stream.WriteText("Font filename", part.font);
        } else {
            stream.WriteText("Element's Text", part.text);
            stream.WriteText("Text style", part.font);
        }
        stream.WriteFloat8("X offset", part.x);
        stream.WriteFloat8("Y offset", part.y);
        stream.WriteFloat8("Scale", part.scale);
        stream.WriteFloat8("Rotation angle", part.rotation);
    }
    return !stream.HasError();
}

// A stream with more than MaxParts elements is refused before any is read. Styles and display are
// not set up here but by Resolve.
bool QmDbLinetype::LoadRecord(CKwStream& stream) {
    parts.clear();
    if (!LoadBase(stream)) return false;
    definition = stream.ReadText();
    scale = stream.ReadFloat8();
    if (!(0 < scale && scale <= 1000000)) scale = 1;
    const size_t count = stream.ReadInt1();
    if (count > MaxParts) stream.SetError();
    for (size_t i = 0; i < count && !stream.HasError(); ++i) {
        QmLinetypeElement part;
        part.length = stream.ReadFloat8();
        // The top bit is the absolute rotation and the rest the kind: 0x82 is a text with an
        // absolute angle. An unknown kind is taken as simple, with no more fields read.
        const uint8_t type = stream.ReadInt1();
        part.absolute_rotation = type & 0x80;
        const int kind = type & 0x7F;
        if (kind == QmLinetypeElement::Symbol) {
            part.kind = QmLinetypeElement::Symbol;
            part.code = static_cast<uint16_t>(stream.ReadInt2());
            part.font = stream.ReadText(MaxFont);
        } else if (kind == QmLinetypeElement::Text) {
            part.kind = QmLinetypeElement::Text;
            part.text = stream.ReadText(MaxText);
            part.font = stream.ReadText(MaxFont);
        }
        if (part.kind != QmLinetypeElement::Simple) {
            part.x = stream.ReadFloat8();
            part.y = stream.ReadFloat8();
            part.scale = stream.ReadFloat8();
            part.rotation = stream.ReadFloat8();
        }
        parts.push_back(std::move(part));
    }
    return !stream.HasError();
}

/* The table. */

QmDbLinetype* QmDbLinetypeTable::Add(std::u16string_view name, std::u16string_view definition,
                                     std::u16string_view description) {
    // Compared as cut to the greatest length, so that two long names that differ only beyond it
    // count as the same.
    if (FindByName(CutText(name, QmDbTableRecord::MaxName))) return nullptr;
    auto* linetype = new QmDbLinetype(drawing);
    QmDbSymbolTable::Add(linetype);
    if (!active) active = linetype;
    linetype->SetName(name);
    // A definition that names no element is refused, but the linetype stays in the table without a
    // pattern.
    if (!definition.empty()) linetype->SetDefinition(definition);
    if (!description.empty()) linetype->SetDescription(description);
    return linetype;
}

// Meant for a table without these names: if ByLayer were there, Add would give null and leave no
// linetype active.
void QmDbLinetypeTable::AddDefaults() {
    Add(u"Continuous", {}, u"Continuous solid line");
    Add(u"ByBlock", {}, {});
    active = Add(u"ByLayer", {}, {});
}

QmDbLinetype* QmDbLinetypeTable::FindOrCopy(const QmDbLinetype& other) {
    // The name decides alone; a linetype found here is used even when its pattern differs.
    if (QmDbLinetype* found = FindByName(other.GetName())) return found;
    QmDbLinetype* linetype = Add(other.GetName(), {}, {});
    linetype->CopyFrom(other);
    return linetype;
}

void QmDbLinetypeTable::FollowTextStyles() {
    for (QmDbLinetype* linetype = GetFirst(); linetype; linetype = linetype->GetNext())
        if (linetype->HasTexts()) linetype->Resolve();
}

// Goes by the kind in the flags, not by the name; null when the table has none.
QmDbLinetype* QmDbLinetypeTable::FindContinuous() const {
    QmDbLinetype* linetype = GetFirst();
    while (linetype && linetype->GetKind() != LtypeContinuous) linetype = linetype->GetNext();
    return linetype;
}

// An entry is a line such as *DASHED,Dashed line and the definition in the line after it. For that
// line the comma is at 7, and the 6 characters from 1 on are the name.
QmDbLinetype* QmDbLinetypeTable::AddFromFile(std::u16string_view name_in_file, std::u16string_view file,
                                             std::u16string_view name) {
    std::u16string path;
    if (FindByName(name) || KwFindFile(file, &path) == NotFound) return nullptr;
    File library(path, File::ReadText);
    std::string bytes;
    std::u16string description;
    bool found = false;
    while (library.GetLine(bytes)) {
        std::u16string line = ToUtf16(bytes);
        while (!line.empty() && (line.back() == u'\n' || line.back() == u'\r')) line.pop_back();
        if (line.starts_with(u'*')) {
            const size_t comma = line.find(u',');
            if (found || comma == line.npos ||
                !EqualNoCase(std::u16string_view(line).substr(1, comma - 1), name_in_file))
                continue;
            // The next line that does not start with "*" is taken as the definition, whatever it
            // holds. An empty one ends the search with null.
            found = true;
            description = CutText(std::u16string_view(line).substr(comma + 1), 255);
        } else if (found) {
            return line.size() > 1 ? Add(name, line, description) : nullptr;
        }
    }
    return nullptr;
}
