// styles.cpp: the properties of text styles, dimension styles and multiline styles.
#include "database/dim_style.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "foundation/text.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

const QmPropTable<QmDbTableRecord>& GetTextStyleProps() {
    using S = QmDbTextStyle;
    const auto flag = [](int32_t id, uint32_t bit) {
        return QmProp<S>(
            id, [=](auto& s) { return (s.flags & bit) != 0; }, [=](S& s, bool on) { s.SetFlag(bit, on); });
    };
    static const QmProps<S> props({
        {1175, &S::font_name, &S::SetFontName},
        {1176, &S::font},
        {1177, &S::height, &S::SetHeight},
        {1178, &S::width_factor, &S::SetWidthFactor},
        {1179, &S::oblique, &S::SetOblique},
        {1180, &S::rotation, &S::SetRotation},
        {1181, &S::alignment, &S::SetAlignment},
        flag(1182, StyBackward),
        flag(1183, StyUpsideDown),
        {1184, &S::line_spacing, &S::SetLineSpacing},
        {1185, &S::char_spacing, &S::SetCharSpacing},
        {1186, &S::IsFixed},
        {1187, [](auto& s) { return (s.flags & 0x8) != 0; }},
        {1188, [](auto& s) { return s.font && s.font->filled; }},
        flag(1189, StyBold),
        flag(1190, StyItalic),
        flag(1191, StyUnderline),
        flag(1192, StyStrikeOut),
    });
    return props;
}

/// A value of a dimension style that is stored without telling anybody.
template <class V>
static QmProp<QmDbDimStyle> Setting(int32_t id, V QmDimSettings::*member, QmStored range = Stored) {
    return {id, [=](auto& style) -> decltype(auto) { return style.set.*member; }, range};
}

/// One that is 0 or 1, as a number or a flag.
template <uint8_t QmDimSettings::*member>
static QmProp<QmDbDimStyle> Choice(int32_t id) {
    return {id, [](auto& style, Exchange& out) { out.number = out.flag = style.set.*member != 0; },
            [](QmDbDimStyle& style, const Exchange& in) {
                if (in.cell != in.Int && in.cell != in.Bool) return false;
                style.set.*member = in.cell == in.Int ? in.number != 0 : in.flag;
                return true;
            }};
}

/// An arrowhead, as a number or by the name of its block.
template <int64_t QmDimSettings::*member>
static QmProp<QmDbDimStyle> Arrow(int32_t id) {
    return {id,
            [](auto& style, Exchange& out) {
                const char16_t* name = DbArrowBlockName(style.set.*member);
                out.number = static_cast<int32_t>(style.set.*member);
                out.text = name ? name : u"";
            },
            [](QmDbDimStyle& style, const Exchange& in) {
                const int32_t kind = in.cell == in.Text ? DbArrowKind(in.text) : in.cell == in.Int ? in.number : -1;
                if (!DbArrowBlockName(kind)) return false;
                style.set.*member = kind;
                return true;
            }};
}

const QmPropTable<QmDbTableRecord>& GetDimStyleProps() {
    using S = QmDbDimStyle;
    using V = QmDimSettings;
    static const QmProps<S> props(Saved<S>({
        {1205, &S::IsFixed},
        Setting(1211, &V::angle_precision, Between(0, 8)),
        Setting(1212, &V::arrow_size),
        Setting(1213, &V::angle_format, Between(0, 3)),
        Setting(1214, &V::angle_zeros),
        Arrow<&V::arrow1>(1215),
        Arrow<&V::arrow2>(1216),
        Setting(1217, &V::center_mark),
        Setting(1218, &V::line_color),
        Setting(1219, &V::extension_color),
        Setting(1220, &V::text_color),
        Setting(1221, &V::precision, Between(0, 8)),
        Setting(1222, &V::separator),
        Setting(1223, &V::extension_beyond),
        Setting(1224, &V::extension_offset),
        Setting(1225, &V::text_gap),
        Arrow<&V::leader_arrow>(1226),
        Setting(1227, &V::measure_scale),
        Setting(1228, &V::line_lineweight),
        Setting(1229, &V::extension_lineweight),
        {1230, [](auto& s) { return s.set.text_template; }, &S::SetTemplate},
        Setting(1231, &V::round_off),
        Setting(1232, &V::overall_scale),
        Choice<&V::text_above>(1233),
        Choice<&V::text_horizontal>(1234),
        Setting(1235, &V::text_height),
        {1236, &S::text_style, &S::SetTextStyle},
        Setting(1237, &V::format, Between(1, 5)),
        Setting(1238, &V::zeros),
    }));
    return props;
}

/// The setters of multiline styles tell nobody of a change.
template <class Get, class Set>
static QmProp<QmDbMlineStyle> Told(int32_t id, Get get, Set set) {
    using V = std::remove_cvref_t<std::invoke_result_t<Get, const QmDbMlineStyle&>>;
    return {id, get, [=](QmDbMlineStyle& style, const V& value) {
                if (!set(style, value)) return false;
                style.Changed();
                return true;
            }};
}

static QmProp<QmDbMlineStyle> MlineFlag(int32_t id, uint32_t bit) {
    return Told(
        id, [=](auto& s) { return (s.flags & bit) != 0; },
        [=](auto& s, bool on) {
            s.SetFlag(bit, on);
            return true;
        });
}

static QmProp<QmDbMlineStyle> MlineAngle(int32_t id, double QmDbMlineStyle::*member) {
    return Told(id, member, [=](auto& s, double angle) {
        s.*member = angle;
        return true;
    });
}

static constexpr int32_t ChosenLine = QmDbMlineStyle::CurrentLine;

const QmPropTable<QmDbTableRecord>& GetMlineStyleProps() {
    using S = QmDbMlineStyle;
    static const QmProps<S> props({
        Told(
            1431, [](auto& s) { return KwFormatColor(s.fill_color); },
            [](auto& s, auto& text) { return KwParseColor(text, true, s.fill_color); }),
        MlineAngle(1432, &S::start_angle),
        MlineAngle(1433, &S::end_angle),
        MlineFlag(1434, MlsShowJoints),
        MlineFlag(1435, MlsStartLine),
        MlineFlag(1436, MlsStartArc),
        MlineFlag(1437, MlsEndLine),
        MlineFlag(1438, MlsEndArc),
        {1439, [](auto& s) { return s.GetLines().size(); }},
        {1440, &S::IsFixed},

        // Of the line that 1444 chooses.
        {1444, [](auto& s) { return s.current_line; },
         [](S& s, int32_t index) {
             const bool valid = 0 <= index && index < static_cast<int32_t>(s.GetLines().size());
             if (valid) s.current_line = index;
             return valid;
         }},
        Told(
            1445, [](auto& s) { return KwFormatColor(s.GetLineColor(ChosenLine)); },
            [](auto& s, auto& text) {
                uint32_t color;
                return KwParseColor(text, true, color) && s.SetLineColor(ChosenLine, color);
            }),
        Told(
            1446, [](auto& s) { return s.GetLineLinetype(ChosenLine); },
            [](auto& s, auto* linetype) { return s.SetLineLinetype(ChosenLine, linetype); }),
        Told(
            1447, [](auto& s) { return s.GetLineOffset(ChosenLine); },
            [](auto& s, double offset) { return s.SetLineOffset(ChosenLine, offset); }),
    });
    return props;
}
