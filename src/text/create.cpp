// create.cpp: how blocks make the texts of this folder.
#include "text/arc_text.h"
#include "text/attrib.h"
#include "text/mtext.h"
#include "text/text.h"
#include "text/text_win.h"

/// In the current style, with its values.
template <class T>
static T* Make(QmDbBlock* block, std::u16string_view content, const CGePoint& at) {
    // TakeStyle writes height, angle, alignment and more straight into the fields, so it has to
    // run before any value of the caller's is set, or that value would be lost.
    auto* text = new T(block, 0);
    text->TakeStyle();
    block->AddEntity(text);
    text->SetPosition(at);
    text->SetText(content);
    return text;
}

// Builds on the shorter Make, so that each argument replaces what the style gave. The answers of
// the setters are not looked at: a QmDbMText refuses a negative height or an alignment above 8 and
// keeps the style's value.
template <class T>
static T* Make(QmDbBlock* block, std::u16string_view content, const CGePoint& at, int32_t alignment, double height,
               double width_factor, double rotation) {
    T* text = Make<T>(block, content, at);
    text->SetAlign(alignment);
    text->SetAngle(rotation);
    text->SetHeight(height);
    text->SetWidthFactor(width_factor);
    return text;
}

QmDbEntity* QmDbBlock::AddText(std::u16string_view text, const CGePoint& at) { return Make<QmDbText>(this, text, at); }
QmDbEntity* QmDbBlock::AddTextWin(std::u16string_view text, const CGePoint& at) {
    return Make<QmDbTextWin>(this, text, at);
}

QmDbEntity* QmDbBlock::AddText(std::u16string_view text, const CGePoint& at, int32_t alignment, double height,
                               double width_factor, double rotation, double oblique) {
    auto* made = Make<QmDbText>(this, text, at, alignment, height, width_factor, rotation);
    made->SetOblique(oblique);
    return made;
}

QmDbEntity* QmDbBlock::AddTextWin(std::u16string_view text, const CGePoint& at, int32_t alignment, double height,
                                  double width_factor, double rotation) {
    return Make<QmDbTextWin>(this, text, at, alignment, height, width_factor, rotation);
}

QmDbEntity* QmDbBlock::AddAttDef(uint32_t mode, std::u16string_view tag, std::u16string_view prompt,
                                 std::u16string_view value, const CGePoint& at, int32_t alignment, double height,
                                 double width_factor, double rotation, double oblique) {
    // The content starts out empty, as tag, prompt and value are set one by one below.
    auto* made = Make<QmDbAttrib>(this, {}, at, alignment, height, width_factor, rotation);
    made->SetMode(mode);
    made->SetTag(tag);
    made->SetPrompt(prompt);
    made->SetValue(value);
    made->SetOblique(oblique);
    return made;
}

QmDbEntity* QmDbBlock::AddMText(std::u16string_view text, const CGePoint& at, double wrap_width, int32_t alignment,
                                double rotation, double height, double width_factor) {
    // Make wants height and width factor before the rotation, while this method gets the rotation
    // first. All three are doubles, so the compiler would not notice a swap.
    auto* made = Make<QmDbMText>(this, text, at, alignment, height, width_factor, rotation);
    // With 0 lines break only where the text says so. A negative width is refused and leaves the
    // old one.
    made->SetWrapWidth(wrap_width);
    return made;
}

QmDbEntity* QmDbBlock::AddArcText(std::u16string_view text, const CGePoint& center, double radius, double angle,
                                  bool clockwise, double height, double width_factor, int32_t alignment) {
    // Does not go through Make: the place is a centre with a radius, not a position, and no style
    // values are taken over here. The text joins the block before its values are set, as in Make.
    auto* made = new QmDbArcText(this, 0);
    AddEntity(made);
    made->SetText(text);
    made->SetCenter(center);
    made->SetRadius(radius);
    made->SetAngle(angle);
    made->SetClockwise(clockwise);
    made->SetHeight(height);
    made->SetWidthFactor(width_factor);
    made->SetAlign(alignment);
    return made;
}
