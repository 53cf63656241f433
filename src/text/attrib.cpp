/*
 * Keeps attributes in two roles told apart by `owner`: without one it is a definition in a block,
 * with one it belongs to a block reference. The two are tied by the tag, which GetDefinition hands
 * to the owner's lookup. RecordOverrides compares an attribute with its definition and sets a bit
 * for each difference; Follow later takes over whatever has no bit, so the bits must be recorded
 * before following if differences are to survive. The rest copies, stores, draws and lists
 * attributes on top of the plain text class.
 */
#include "text/attrib.h"

#include "database/drawing.h"
#include "entities/block_ref.h"
#include "foundation/stream.h"

#include <algorithm>

// One bit for each group of values that an attribute can hold against its definition.
// RecordOverrides sets them and Follow tests them, so a new bit needs a line in both.
enum QmAttribOverride : uint32_t {
    OverPosition = 0x1,
    OverAlign = 0x2,
    OverStyle = 0x4,
    OverHeight = 0x8,
    OverRotation = 0x10,
    OverWidthFactor = 0x20,
    OverOblique = 0x40,
    OverBoundary = 0x80,
    OverLayer = 0x100,
    OverColor = 0x200,
    OverLineweight = 0x400,
};

QmDbAttrib::QmDbAttrib(QmDbBlock* block, uint64_t id, QmDbBlockRef* owner)
    : QmDbText(block, EntAttrib, id), owner(owner) {
    // A starting value only; CopyValue and LoadData replace it.
    height = 2.5;
}

QmDbEntity* QmDbAttrib::GetOwner() const { return owner; }
const QmDbAttrib* QmDbAttrib::GetDefinition() const { return owner ? owner->FindDefinition(tag) : nullptr; }

/* Tag and value. */

void QmDbAttrib::SetTag(std::u16string_view value) {
    std::u16string changed = UpperCase(value);
    std::replace(changed.begin(), changed.end(), u' ', u'_');
    tag = std::move(changed);
    Edited(3503);
}

void QmDbAttrib::SetValue(std::u16string_view value) {
    text = value;
    Edited(3505);
}

// Gives the first free name from TAG1 to TAG1000, whatever the tag was before: beside TAG1 and
// TAG3 it becomes TAG2. If all are taken the tag stays as it is. The attribute skips itself in the
// search, so it may already be in the block's list.
void QmDbAttrib::MakeUniqueTag() {
    constexpr int most = 1000;
    const auto& others = block->GetContents().attributes;
    const auto is_taken = [&](std::u16string_view wanted) {
        return std::any_of(others.begin(), others.end(), [&](const QmDbEntity* other) {
            return other != this && EqualNoCase(static_cast<const QmDbAttrib*>(other)->tag, wanted);
        });
    };
    for (int i = 1; i <= most; ++i) {
        const std::u16string wanted = FormatText(u"TAG%d", i);
        if (!is_taken(wanted)) return SetTag(wanted);
    }
}

/* Definitions and those who follow them. */

void QmDbAttrib::CopyValue(const QmDbEntity& source) {
    QmDbText::CopyValue(source);
    const auto& attrib = static_cast<const QmDbAttrib&>(source);
    mode = attrib.mode;
    tag = attrib.tag;
    prompt = attrib.prompt;
    boundary_width = attrib.boundary_width;
}

QmDbEntity* QmDbAttrib::CloneTo(QmDbBlock& target) const {
    // No owner is passed, so the clone is a definition even when this attribute belongs to a
    // reference.
    auto* copy = new QmDbAttrib(&target, 0);
    copy->CopyValue(*this);
    target.AddEntity(copy);
    // Only now: the host hears of it.
    if (&target == block) copy->MakeUniqueTag();
    return copy;
}

void QmDbAttrib::CopyFrom(const QmDbAttrib& source) {
    CopyAttribsFrom(source, true);
    CopyValue(source);
    // Comes after the values were copied, as these may still refer to things of the source's
    // drawing.
    if (GetDrawing() != source.GetDrawing()) CopyRefs(source, *GetDrawing());
    // An attribute of a reference keeps the copied tag, because its definition is found by it.
    if (!owner && source.block == block) MakeUniqueTag();
    Update();
}

void QmDbAttrib::RecordOverrides(const QmDbAttrib& definition) {
    const QmTextValue &own = GetValue(), &other = definition.GetValue();
    const auto note = [&](QmAttribOverride bit, bool differs) {
        if (differs) overrides |= bit;
    };
    // `note` can only set bits, so differences that have since vanished must be cleared first.
    overrides = 0;
    // A text between two points has its place from both.
    note(OverPosition, own.position != other.position || (IsBetweenPoints() && own.second != other.second));
    note(OverAlign, own.alignment != other.alignment);
    note(OverStyle, style != definition.style);
    note(OverHeight, own.height != other.height);
    note(OverRotation, own.rotation != other.rotation);
    note(OverWidthFactor, own.width_factor != other.width_factor);
    note(OverOblique, own.oblique != other.oblique);
    note(OverBoundary, boundary_width != definition.boundary_width);
    note(OverLayer, layer != definition.layer);
    note(OverColor, color != definition.color);
    note(OverLineweight, lineweight != definition.lineweight);
}

void QmDbAttrib::Follow(const QmDbAttrib& definition, bool record) {
    // Recording takes over nothing; it only notes the differences for later calls.
    if (record) {
        RecordOverrides(definition);
        return Update();
    }
    const QmTextValue& other = definition.GetValue();
    const auto take = [&](QmAttribOverride bit, auto& own, const auto& value) {
        // With overrides at 0x8 the attribute keeps its height and takes the position, style,
        // rotation and the rest. The value text is not among them, as each reference has its own.
        if (!(overrides & bit)) own = value;
    };
    take(OverPosition, position, other.position);
    // Shares its bit with the position, so both points are kept or replaced together.
    take(OverPosition, second, other.second);
    take(OverAlign, alignment, other.alignment);
    take(OverStyle, style, definition.style);
    take(OverHeight, height, other.height);
    take(OverRotation, rotation, other.rotation);
    take(OverWidthFactor, width_factor, other.width_factor);
    take(OverOblique, oblique, other.oblique);
    take(OverBoundary, boundary_width, definition.boundary_width);
    // The host hears of these.
    const auto follows = [&](QmAttribOverride bit, bool differs) { return !(overrides & bit) && differs; };
    if (follows(OverLayer, layer != definition.layer)) SetLayer(definition.layer);
    if (follows(OverColor, color != definition.color)) SetColor(definition.color);
    if (follows(OverLineweight, lineweight != definition.lineweight)) SetLineweight(definition.lineweight);
    Update();
}

/* In files. */

bool QmDbAttrib::SaveData(CKwStream& stream) const {
    stream.WriteInt2("Mode", static_cast<int16_t>(mode));
    WritePlacing(stream);
    stream.WriteFloat8("Obliquing angle", oblique);
    WriteAlignment(stream);
    stream.WriteText("Tag string (Unicode)", tag);
    stream.WriteText("Prompt string (Unicode)", prompt);
    stream.WriteText("Value string (Unicode)", text);
    return !stream.HasError();
}

bool QmDbAttrib::LoadData(CKwStream& stream) {
    // Cutting to 16 bits keeps a set top bit from spreading as a sign: 0x8000 stays 0x8000 and
    // does not fill the upper half of the mode.
    mode = static_cast<uint16_t>(stream.ReadInt2());
    const QmDbTextStyleTable& styles = *block->drawing->text_styles;
    style = styles.FindRecord(stream.ReadId());
    // A file may name a style that is not in the table; the first one stands in.
    if (!style) style = styles.GetFirst();
    // The three extra reals of older files lie between the style and the placing, so they have to
    // be skipped exactly here.
    if (stream.file_version < 41) stream.SkipReals(3);
    ReadPlacing(stream);
    stream.ReadFloat8(oblique);
    ReadAlignment(stream);
    // Through the setter, so that tags from files get the same form as typed ones and can be
    // matched.
    SetTag(stream.ReadText());
    prompt = stream.ReadText();
    SetValue(stream.ReadText());
    return !stream.HasError();
}

/* In views. */

void QmDbAttrib::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    // Drawn only when both or neither are present: an owned attribute needs the chain of its
    // reference, a definition must be drawn without one.
    if ((owner != nullptr) != (chain != nullptr)) return;
    // An empty value or one of spaces alone ends here, since the search finds npos for both. A
    // definition goes on, because it shows its tag.
    if (owner && text.find_first_not_of(u' ') == text.npos) return;
    QmDbText::Regen(view, chain, preview);
}

void QmDbAttrib::Scale(const CGePoint& base, double sx, double sy) {
    // Remembered before the base class scales, since 0 means the style's height. Putting 0 back
    // keeps the attribute bound to its style, where otherwise it could end up with a fixed height.
    const bool is_by_style = height == 0;
    QmDbText::Scale(base, sx, sy);
    if (is_by_style) height = 0;
}

/* Properties. */

const QmTextIds& QmDbAttrib::GetIds() const {
    static constexpr QmTextIds ids{.style = 3502,
                                   .text = 3505,
                                   .align = 3506,
                                   .position = 3520,
                                   .x = 3507,
                                   .y = 3508,
                                   .height = 3510,
                                   .width_factor = 3511,
                                   .angle = 3512,
                                   .second = 3521,
                                   .oblique = 3513,
                                   .upside_down = 3518,
                                   .backward = 3519};
    return ids;
}

/// Hosts and the property window know the same values by different numbers.
const QmPropTable<QmDbEntity>& QmDbAttrib::GetProps() const {
    using T = QmDbAttrib;
    // Builds a test for one alignment code. The code is captured by value, because the table keeps
    // the test long after this call has returned.
    const auto is = [](int code) { return [=](auto& text) { return text.alignment == code; }; };
    const auto has_one_point = [](auto& text) { return !text.IsBetweenPoints(); };
    const auto x = [](auto& text) { return text.position.x; };
    const auto y = [](auto& text) { return text.position.y; };
    const auto end_x = [](auto& text) { return text.second.x; };
    const auto end_y = [](auto& text) { return text.second.y; };
    const auto align = [](auto& text) { return int32_t{text.alignment}; };
    // Makes a yes or no row for a single mode bit. Setting it goes through SetModeBit, which
    // leaves the other bits as they are.
    const auto mode_row = [](int32_t id, const char16_t* key, QmAttribMode bit) -> QmProp<T> {
        return {id,
                AsYesNo,
                key,
                [=](auto& text) { return (text.mode & bit) != 0; },
                [=](T& text, bool on) { text.SetModeBit(bit, on); },
                PropRowOnly};
    };
    // Built on the first call and shared by all attributes, so rows must reach their data through
    // the argument and never through `this`. The alignment row rebuilds the others because it
    // decides their state: aligned text locks the height, fitted text the width factor, text
    // between two points the angle, and the second point is empty for the remaining alignments.
    static const QmProps<T> props(
        u"PROP_ATT",
        {
            {3731, AsPlainText, u"PROP_ATT_TAG", &T::tag, &T::SetTag, PropRowOnly},
            {3732, AsPlainText, u"PROP_ATT_PROMPT", &T::prompt, &T::SetPrompt, PropRowOnly},
            {3733, AsPlainText, u"PROP_ATT_VALUE", &T::text, &T::SetValue, PropRowOnly},
            {3734, AsTextStyle, u"PROP_TEXT_STYLE", &T::style, &T::SetStyle, PropRowOnly},
            {3735, AsTextAlign, u"PROP_TEXT_ALIGN", align, &T::SetAlign, PropRowOnly | PropRebuildsRows},
            {3736, AsStyledLength, u"PROP_TEXT_H", &T::height, &T::SetHeight, PropRowOnly, LockedIf(is(AlignAligned))},
            {3737, AsTurn, u"PROP_TEXT_ANGLE", &T::rotation, &T::SetAngle, PropRowOnly, LockedIf(&T::IsBetweenPoints)},
            {3738, AsStyledLength, u"PROP_TEXT_W", &T::width_factor, &T::SetWidthFactor, PropRowOnly,
             LockedIf(is(AlignFit))},
            {3739, AsOblique, u"PROP_TEXT_OBL", &T::oblique, &T::SetOblique, PropRowOnly},
            {3740, AsLength, u"PROP_TEXT_X", x, &T::SetPositionX, PropRowOnly},
            {3741, AsLength, u"PROP_TEXT_Y", y, &T::SetPositionY, PropRowOnly},
            PropZ(),
            {3743, AsLength, u"PROP_TEXT_ADX", end_x, &T::SetSecondPointX, PropRowOnly, EmptyIf(has_one_point)},
            {3744, AsLength, u"PROP_TEXT_ADY", end_y, &T::SetSecondPointY, PropRowOnly, EmptyIf(has_one_point)},
            PropCaption(u"PROP_ATTMISC"),
            {3745, AsYesNo, u"PROP_TEXT_UPDOWN", &T::upside_down, &T::SetUpsideDown, PropRowOnly},
            {3746, AsYesNo, u"PROP_TEXT_BACKWARD", &T::backward, &T::SetBackward, PropRowOnly,
             GreyIf(&T::IsBetweenPoints)},
            mode_row(3747, u"PROP_ATT_INVIS", AttInvisible),
            mode_row(3748, u"PROP_ATT_CONST", AttConstant),
            mode_row(3749, u"PROP_ATT_VERIFY", AttVerify),
            mode_row(3750, u"PROP_ATT_PRESET", AttPreset),
            mode_row(3752, u"PROP_ATT_MTEXT", AttMultiline),
            mode_row(3751, u"PROP_ATT_LOCK", AttLockPosition),
            {3501, "mode: 1 invisible, 2 constant, 4 to verify, 8 preset, 16 locked in place, 32 of several lines",
             [](auto& text) { return uint32_t{text.mode}; }, &T::SetMode},
            {3502, "text style", &T::style, &T::SetStyle},
            {3503, "tag", &T::tag},
            {3504, "prompt", &T::prompt},
            {3505, "value", &T::text, &T::SetValue},
            {3506, "alignment", align, &T::SetAlign},
            {3507, "position X", x, &T::SetPositionX},
            {3508, "position Y", y, &T::SetPositionY},
            {3510, "height; 0 is the style's", &T::height, &T::SetHeight},
            {3511, "width factor; 0 is the style's", &T::width_factor, &T::SetWidthFactor},
            {3512, "rotation", &T::rotation, &T::SetAngle},
            {3513, "oblique angle; 0 is the style's", &T::oblique, &T::SetOblique},
            {3514, "first letter X", [](auto& text) { return text.start.x; }},
            {3515, "first letter Y", [](auto& text) { return text.start.y; }},
            {3516, "end of the base line X", end_x, &T::SetSecondPointX},
            {3517, "end of the base line Y", end_y, &T::SetSecondPointY},
            {3518, "upside down", &T::upside_down, &T::SetUpsideDown},
            {3519, "backward", &T::backward, &T::SetBackward},
        });
    return props;
}
