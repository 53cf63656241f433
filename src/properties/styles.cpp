// styles.cpp: the properties of text styles, dimension styles and multiline styles.
#include "database/dim_style.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "foundation/text.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

// The table is a function-local static, built on the first call; later calls return the same
// object, so references handed out stay good while the program runs.
const QmPropTable<QmDbTableRecord>& GetTextStyleProps() {
    using S = QmDbTextStyle;
    // The captures are copies because `bit` is a parameter that is gone once `flag` returns, while
    // the table keeps both lambdas. A capture by reference would dangle.
    const auto flag = [](int32_t id, const char* name, uint32_t bit) {
        return QmProp<S>(
            id, name, [=](auto& s) { return (s.flags & bit) != 0; }, [=](S& s, bool on) { s.SetFlag(bit, on); });
    };
    // Entries with a setter go through the style's own method rather than writing the field. Entry
    // 1188 asks for the font before its `filled`, so a style without a font reads as false instead
    // of following a null pointer.
    static const QmProps<S> props({
        {1175, "font file or name; empty looks for it again", &S::font_name, &S::SetFontName},
        {1176, "font", &S::font},
        {1177, "height of new texts", &S::height, &S::SetHeight},
        {1178, "width factor", &S::width_factor, &S::SetWidthFactor},
        {1179, "obliquing angle", &S::oblique, &S::SetOblique},
        {1180, "rotation of new texts", &S::rotation, &S::SetRotation},
        {1181, "alignment of new texts", &S::alignment, &S::SetAlignment},
        flag(1182, "backward", StyBackward),
        flag(1183, "upside down", StyUpsideDown),
        {1184, "line spacing", &S::line_spacing, &S::SetLineSpacing},
        {1185, "character spacing", &S::char_spacing, &S::SetCharSpacing},
        {1186, "cannot be deleted", &S::IsFixed},
        {1187, "vertical", [](auto& s) { return (s.flags & 0x8) != 0; }},
        {1188, "the font is filled", [](auto& s) { return s.font && s.font->filled; }},
        flag(1189, "bold", StyBold),
        flag(1190, "italic", StyItalic),
        flag(1191, "underlined", StyUnderline),
        flag(1192, "struck out", StyStrikeOut),
    });
    return props;
}

/// A value of a dimension style that is stored without telling anybody.
template <class V>
static QmProp<QmDbDimStyle> Setting(int32_t id, const char* name, V QmDimSettings::*member, QmStored range = Stored) {
    // `.*` yields an lvalue, so `decltype(auto)` returns a reference to the member itself; plain
    // `auto` would return a copy. As `style` is deduced, the reference is const for a const style
    // and writable otherwise.
    return {id, name, [=](auto& style) -> decltype(auto) { return style.set.*member; }, range};
}

/// One that is 0 or 1, as a number or a flag.
template <uint8_t QmDimSettings::*member>
static QmProp<QmDbDimStyle> Choice(int32_t id, const char* name) {
    // The getter gives the value both as a flag and as a number. The member is a template
    // argument, so the lambdas need no capture.
    return {id, name,
            [](auto& style) {
                // Whatever is not 0 reads as on: a stored 2 comes out as true and 1.
                const bool on = style.set.*member != 0;
                return std::pair(on, int32_t{on});
            },
            [](QmDbDimStyle& style, const Exchange& in) {
                // Other kinds of cell are refused before the member is touched. A number is
                // brought down to 0 or 1, so 5 is stored as 1.
                if (in.cell != in.Int && in.cell != in.Bool) return false;
                style.set.*member = in.cell == in.Int ? in.number != 0 : in.flag;
                return true;
            }};
}

/// An arrowhead, as a number or by the name of its block.
template <int64_t QmDimSettings::*member>
static QmProp<QmDbDimStyle> Arrow(int32_t id, const char* name) {
    return {id, name,
            [](auto& style) {
                // A kind without a block name has no text to show; the number still goes out, with
                // an empty text beside it.
                const char16_t* block = DbArrowBlockName(style.set.*member);
                return std::pair(style.set.*member, std::u16string(block ? block : u""));
            },
            [](QmDbDimStyle& style, const Exchange& in) {
                // Text is looked up as a block name and a number is taken as the kind itself. Any
                // other cell becomes -1. The next test then asks for the block name of the result,
                // so a kind that has none is refused and the old arrowhead stays.
                const int32_t kind = in.cell == in.Text ? DbArrowKind(in.text) : in.cell == in.Int ? in.number : -1;
                if (!DbArrowBlockName(kind)) return false;
                style.set.*member = kind;
                return true;
            }};
}

const QmPropTable<QmDbTableRecord>& GetDimStyleProps() {
    using S = QmDbDimStyle;
    using V = QmDimSettings;
    // `Setting`, `Choice` and `Arrow` write straight into `style.set`, so `Saved` has to wrap
    // them. It reads the value before and after each write and marks the drawing modified if the
    // two differ: 4 written over 4 leaves the mark alone, 5 over 4 sets it. The style must belong
    // to a drawing by then.
    static const QmProps<S> props(Saved<S>({
        {1205, "cannot be deleted", &S::IsFixed},
        Setting(1211, "decimals of angles", &V::angle_precision, Between(0, 8)),
        Setting(1212, "size of arrowheads", &V::arrow_size),
        Setting(1213, "form of angles", &V::angle_format, Between(0, 3)),
        Setting(1214, "zeros of angles", &V::angle_zeros),
        Arrow<&V::arrow1>(1215, "first arrowhead"),
        Arrow<&V::arrow2>(1216, "second arrowhead"),
        Setting(1217, "size of centre marks; centre lines below 0", &V::center_mark),
        Setting(1218, "colour of dimension lines", &V::line_color),
        Setting(1219, "colour of extension lines", &V::extension_color),
        Setting(1220, "colour of texts", &V::text_color),
        Setting(1221, "decimals", &V::precision, Between(0, 8)),
        Setting(1222, "decimal separator", &V::separator),
        Setting(1223, "how far extension lines go on", &V::extension_beyond),
        Setting(1224, "how far they keep from the origin", &V::extension_offset),
        Setting(1225, "gap around texts; framed below 0", &V::text_gap),
        Arrow<&V::leader_arrow>(1226, "arrowhead of leaders"),
        Setting(1227, "factor of measured lengths", &V::measure_scale),
        Setting(1228, "lineweight of dimension lines", &V::line_lineweight),
        Setting(1229, "lineweight of extension lines", &V::extension_lineweight),
        {1230, "text around the measurement `<>`", [](auto& s) { return s.set.text_template; }, &S::SetTemplate},
        Setting(1231, "what lengths are rounded to", &V::round_off),
        Setting(1232, "overall scale", &V::overall_scale),
        Choice<&V::text_above>(1233, "texts stand above the line"),
        Choice<&V::text_horizontal>(1234, "texts are horizontal"),
        Setting(1235, "height of texts", &V::text_height),
        {1236, "text style", &S::text_style, &S::SetTextStyle},
        Setting(1237, "form of lengths", &V::format, Between(1, 5)),
        Setting(1238, "zeros of lengths", &V::zeros),
    }));
    return props;
}

/// The setters of multiline styles tell nobody of a change.
template <class Get, class Set>
static QmProp<QmDbMlineStyle> Told(int32_t id, const char* name, Get get, Set set) {
    using V = std::remove_cvref_t<std::invoke_result_t<Get, const QmDbMlineStyle&>>;
    // The type of the setter's value is taken from what the getter returns, without const or
    // reference, so the two can't drift apart. `Changed()` follows an accepted value, even one
    // equal to the old; a refused value returns false and announces nothing.
    return {id, name, get, [=](QmDbMlineStyle& style, const V& value) {
                if (!set(style, value)) return false;
                style.Changed();
                return true;
            }};
}

static QmProp<QmDbMlineStyle> MlineFlag(int32_t id, const char* name, uint32_t bit) {
    // `Told` needs a bool to know whether the value was taken. A flag has no bad value, so the
    // setter answers true.
    return Told(
        id, name, [=](auto& s) { return (s.flags & bit) != 0; },
        [=](auto& s, bool on) {
            s.SetFlag(bit, on);
            return true;
        });
}

static QmProp<QmDbMlineStyle> MlineAngle(int32_t id, const char* name, double QmDbMlineStyle::*member) {
    // The member pointer serves as the getter as it is, since it can be invoked on a style; the
    // value type then comes out as double.
    return Told(id, name, member, [=](auto& s, double angle) {
        s.*member = angle;
        return true;
    });
}

// Passed in place of an index, it means the line held in `current_line`. A caller therefore writes
// 1444 first and then reads or writes 1445 to 1447.
static constexpr int32_t ChosenLine = QmDbMlineStyle::CurrentLine;

const QmPropTable<QmDbTableRecord>& GetMlineStyleProps() {
    using S = QmDbMlineStyle;
    // Most entries go through `Told`. Entry 1444 does not: it only moves the choice of line, so no
    // `Changed()` follows it.
    static const QmProps<S> props({
        Told(
            1431, "fill colour", [](auto& s) { return KwFormatColor(s.fill_color); },
            [](auto& s, auto& text) { return KwParseColor(text, true, s.fill_color); }),
        MlineAngle(1432, "angle at the start", &S::start_angle),
        MlineAngle(1433, "angle at the end", &S::end_angle),
        MlineFlag(1434, "joints are shown", MlsShowJoints),
        MlineFlag(1435, "a line closes the start", MlsStartLine),
        MlineFlag(1436, "an arc closes the start", MlsStartArc),
        MlineFlag(1437, "a line closes the end", MlsEndLine),
        MlineFlag(1438, "an arc closes the end", MlsEndArc),
        {1439, "number of lines", [](auto& s) { return s.GetLines().size(); }},
        {1440, "cannot be deleted", &S::IsFixed},

        // Of the line that 1444 chooses.
        {1444, "line that 1445 to 1447 belong to", [](auto& s) { return s.current_line; },
         [](S& s, int32_t index) {
             // With three lines, 0 to 2 are taken; -1 and 3 are refused and the earlier choice
             // stays. A style without lines refuses every index. The size is cast to a signed type
             // so that both sides compare as signed numbers.
             const bool valid = 0 <= index && index < static_cast<int32_t>(s.GetLines().size());
             if (valid) s.current_line = index;
             return valid;
         }},
        Told(
            1445, "colour of that line", [](auto& s) { return KwFormatColor(s.GetLineColor(ChosenLine)); },
            [](auto& s, auto& text) {
                // It has no value until the parser succeeds. The `&&` below keeps `SetLineColor`
                // from reading it after a text that is no colour.
                uint32_t color;
                return KwParseColor(text, true, color) && s.SetLineColor(ChosenLine, color);
            }),
        Told(
            1446, "linetype of that line", [](auto& s) { return s.GetLineLinetype(ChosenLine); },
            [](auto& s, auto* linetype) { return s.SetLineLinetype(ChosenLine, linetype); }),
        Told(
            1447, "offset of that line", [](auto& s) { return s.GetLineOffset(ChosenLine); },
            [](auto& s, double offset) { return s.SetLineOffset(ChosenLine, offset); }),
    });
    return props;
}
