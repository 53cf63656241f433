// new_text.cpp: the dialogs in which new texts are written. They edit a text by the ids of its properties.
#include "commands/command.h"
#include "commands/preview.h"
#include "dialogs/records.h"
#include "foundation/engine.h"
#include "foundation/remembered.h"
#include "platform/controls/dialog_keys.h"
#include "text/attrib.h"

#include <bit>
#include <map>

using enum ControlKind;

namespace {

// Runs the dialogs for a line of text, a text along an arc and the definition of an attribute.
// NewText reads a property by its id from the entity, unless the user has changed it; changes are
// collected in a map and reach the entity in Run, after OK. The bits of on_screen say what is left
// to be shown in the drawing instead of typed, and go back to the caller by reference. An
// attribute definition has further fields, which DgAttDef stores itself once Run is through. The
// id here belongs to the Z field, which is the same in all tables.
constexpr int32_t Z = 3035;

/// A new text. What the user leaves as it is stays exact; the rest is stored when he accepts it.
struct NewText {
    // A reference that is looked up at each use: Find gives null once the host has deleted the
    // text.
    QmEntityRef text;
    QmDrawing* drawing;
    const QmTextIds* ids;
    uint32_t on_screen;
    // By property id. A later change of the same property replaces the earlier one, and Run stores
    // them in ascending order of their ids.
    std::map<int32_t, QmPropExchange> changed;

    NewText(QmDbEntity& entity, uint32_t on_screen)
        : text(&entity),
          drawing(entity.GetDrawing()),
          ids(&static_cast<QmDbStyledText&>(entity).GetIds()),
          on_screen(on_screen) {}

    /* Its properties. */

    QmPropExchange Read(int32_t id) const {
        QmPropExchange value;
        const auto found = changed.find(id);
        // A change comes before what the entity has, so the dialog shows the user's own entries
        // again. With neither, an empty value is returned.
        if (found != changed.end()) return found->second;
        if (const QmDbEntity* const entity = text.Find()) entity->GetTypedProp(id, value);
        return value;
    }
    template <class V>
    V Get(int32_t id) const {
        V value{};
        Read(id).Take(value, drawing);
        return value;
    }
    template <class V>
    void Put(int32_t id, const V& value) {
        QmPropExchange put;
        put.Set(value);
        // The position of the lowest set bit is the number of the cell: bits of 4 would give cell
        // 2.
        put.cell = static_cast<QmPropExchange::Cell>(std::countr_zero(QmPropCells<V>::bits));
        // Only real numbers are tried out first. One that the text refuses is dropped, and what
        // was there before stays in force.
        if (put.cell != put.Real || Takes(id, put)) changed[id] = put;
    }
    /// Whether the text can have such a number.
    bool Takes(int32_t id, const QmPropExchange& value) const {
        QmDbEntity* const entity = text.Find();
        if (!entity) return false;
        const QmPreview preview(*entity->block);
        const uint32_t flags = entity->flags;
        // The number is tried on the entity itself, so its value and its flags are kept here and
        // put back below whether it was taken or not. What is left of the attempt is the answer.
        const std::unique_ptr<QmEntValue> before = entity->TakeValue();
        const bool takes = preview.Edit([&] { return entity->PutTypedProp(id, value); });
        entity->PutValue(*before);
        entity->flags = flags;
        return takes;
    }

    /* Its style. */

    /// The one chosen may have been deleted meanwhile.
    QmDbTextStyle* GetStyle() const {
        auto* const chosen = Get<QmDbTextStyle*>(ids->style);
        const QmDbEntity* const entity = text.Find();
        // Until another style is chosen, it is the one that the text has. Null remains when the
        // text is gone.
        return chosen || !entity ? chosen : static_cast<const QmDbStyledText*>(entity)->style;
    }
    int32_t GetStyleSerial() const { return GetStyle() ? GetStyle()->serial : 0; }
    void SetStyleSerial(int32_t serial) { Put(ids->style, drawing->text_styles->FindBySerial(serial)); }
    void EditStyles(DgDialog& dialog) { DgTextStyles(dialog.window, *drawing); }
    std::vector<DgChoice> ListStyles() const { return DgListStyles(*drawing->text_styles); }

    /* Its height. 0 stands for the one that the style has. Labels count theirs in pixels, with a minus in front. */

    double GetHeight() const {
        // An own height of 0 with a style of 2.5 shows 2.5. A label with a height of 12 shows -12.
        // An id of 0 for label means that this kind of text cannot be one.
        const double own = Get<double>(ids->height);
        const QmDbTextStyle* const style = GetStyle();
        const double height = own == 0 && style ? style->height : own;
        return ids->label && Get<bool>(ids->label) ? -height : height;
    }
    void SetHeight(double value) {
        // The reverse of GetHeight: -12 becomes a label with a height of 12, and 12 makes it an
        // ordinary text again. Without a label id the sign is kept, and Takes decides about the
        // number.
        if (ids->label) Put(ids->label, value < 0);
        Put(ids->height, ids->label ? std::fabs(value) : value);
    }

    /* Its alignment. */

    int32_t GetAlign() const { return Get<int32_t>(ids->align); }
    /// What fits between two points has no height of its own.
    void SetAlign(int32_t value) {
        Put(ids->align, value);
        // The check box for it is grey then, so the user could not clear the bit himself. AlignFit
        // keeps its height and gives up the width factor instead.
        if (value == AlignAligned) on_screen &= ~SizeOnScreen;
    }
    bool IsAligned() const { return GetAlign() == AlignAligned; }
    bool IsFitted() const { return GetAlign() == AlignFit; }
    /// None for a text that the host has deleted meanwhile.
    std::vector<DgChoice> ListAlignments() const {
        const QmDbEntity* const entity = text.Find();
        return entity ? DgListChoices(AsTextAlign, {drawing, entity}) : std::vector<DgChoice>();
    }
};

template <class V>
auto Value(int32_t id) {
    // The id is captured by value, because the tables are static and outlive the call that made
    // them.
    return DgValue{[=](const NewText& text) { return text.Get<V>(id); },
                   [=](NewText& text, const V& value) { text.Put(id, value); }};
}

/// 0 stands for what the style has.
auto Styled(int32_t id, double QmDbTextStyle::*usual, double unit = 1) {
    // Reading falls back on the style and then divides by the unit; writing multiplies by it. With
    // a unit of Pi / 180, a style with an oblique of Pi / 12 shows 15, and typing 30 stores Pi /
    // 6. Typing 0 makes the text follow its style again.
    return DgValue{[=](const NewText& text) {
                       const double value = text.Get<double>(id);
                       const QmDbTextStyle* const style = text.GetStyle();
                       return (value == 0 && style ? style->*usual : value) / unit;
                   },
                   [=](NewText& text, double value) { text.Put(id, value * unit); }};
}

// The same bit ticks the check box and, through its get, greys the field that it replaces.
auto OnScreen(uint32_t thing) { return DgBit(&NewText::on_screen, thing); }

// Returns true in every case, so that an accept function can say "not empty, or not missing" in
// one expression. The title arrives translated already, the complaint as a key. The focus is set
// after the message has closed, to lead the user back to the field.
bool IsMissing(DgDialog& dialog, int field, const char16_t* title, const char16_t* complaint) {
    MessageBoxW(dialog.window, KwTranslate(complaint), title, MB_ICONERROR);
    FocusControl(GetDlgItem(dialog.window, field));
    return true;
}

template <class Text>
bool Run(const DgTable<Text>& table, Text& text, HWND owner, uint32_t& on_screen) {
    // Cancelling leaves both the entity and the caller's on_screen as they were.
    if (!DgRun(table, text, owner, text.drawing)) return false;
    // The entity is looked up for each value. If it has been deleted, the values go nowhere and
    // the result is still true, so a caller that goes on using the entity has to check for itself.
    for (const auto& [id, value] : text.changed)
        if (QmDbEntity* const entity = text.text.Find()) entity->PutTypedProp(id, value);
    on_screen = text.on_screen;
    return true;
}

/* One line of text. */

DgTable<NewText> MakeLineTable(int number, const char16_t* title, const QmTextIds& ids) {
    using T = NewText;
    static const auto shows_place = OnScreen(PlaceOnScreen), shows_height = OnScreen(SizeOnScreen),
                      shows_angle = OnScreen(TurnOnScreen);
    // Captures just the id, by value: a reference to ids might not last as long as the table.
    const auto accept = [id = ids.text](T& text, DgDialog& dialog) {
        return !text.Get<std::u16string>(id).empty() ||
               !IsMissing(dialog, 102, KwTranslate(u"DG_TEXT"), u"DG_TXT_NOTEXT");
    };
    std::vector<DgItem<T>> items = {
        {Label, 101, u"DG_TXT_TEXT"},
        {Edit, 102, Value<std::u16string>(ids.text), Wide, SIZE{40, 0}},
        {Label, 103, u"DG_TXT_HEIGHT"},
        {Edit, 104, AsReal, DgValue{&T::GetHeight, &T::SetHeight}, GreyIf(shows_height.get), GreyIf(&T::IsAligned)},
        {Check, 124, u"DG_ONSCREEN", shows_height, GreyIf(&T::IsAligned), Beside},
        {Label, 109, u"DG_TXT_ANGLE"},
        {Edit, 110, AsTurn, Value<double>(ids.angle), GreyIf(shows_angle.get)},
        {Check, 123, u"DG_ONSCREEN", shows_angle, Beside},
        {Label, 105, u"DG_TXT_WSCALE"},
        {Edit, 106, AsReal, Styled(ids.width_factor, &QmDbTextStyle::width_factor), GreyIf(&T::IsFitted)},
        {Label, 107, u"DG_TXT_OBLIQUE"},
        {Edit, 108, AsReal, Styled(ids.oblique, &QmDbTextStyle::oblique, Pi / 180)},
        {Label, 118, u"DG_TXT_ALIGN"},
        {Choice, 119, DgValue{&T::GetAlign, &T::SetAlign}, DgListOf{&T::ListAlignments}},
        {Label, 115, u"DG_TXT_STYLE"},
        {Choice, 116, DgValue{&T::GetStyleSerial, &T::SetStyleSerial}, DgListOf{&T::ListStyles}},
        {Button, 117, u"<<", Beside, &T::EditStyles},
        {Check, 120, u"DG_TXT_UPDOWN", Value<bool>(ids.upside_down)},
        {Check, 121, u"DG_TXT_BACKWARD", Value<bool>(ids.backward), Beside},
        {Group, 111, u"DG_TXT_XYZ"},
        {Check, 122, u"DG_ONSCREEN", shows_place},
        {Label, 0, u"X :"},
        {Edit, 112, AsReal, Value<double>(ids.x), GreyIf(shows_place.get)},
        {Label, 0, u"Y :"},
        {Edit, 113, AsReal, Value<double>(ids.y), GreyIf(shows_place.get)},
        {Label, 0, u"Z :"},
        {Edit, 114, AsReal, Value<double>(Z), GreyIf(shows_place.get)},
        {End},
        {DefaultButton, 1, u"DG_OK", accept},
    };
    // Only drawn letters have these.
    const auto is_of_letters = [](const DgItem<T>& line) {
        // The label and the field for the oblique angle, and the check boxes for upside down and
        // backward.
        const int id = line.item.id;
        return id == 107 || id == 108 || id == 120 || id == 121;
    };
    // An oblique id of 0 marks a text without these properties. The items are taken out and not
    // just greyed, so their ids are not asked for at all.
    if (!ids.oblique) std::erase_if(items, is_of_letters);
    return {{.number = number, .title = title, .help = 18}, items};
}

/* The definition of an attribute. */

struct AttDef : NewText {
    // Copies of the attribute's own fields, which have no entry in the map. Run does not store
    // them; DgAttDef does so afterwards.
    uint32_t mode;
    std::u16string tag, prompt;
    double boundary_width;
    /// It stands below the previous one, in the same letters.
    bool is_below;

    AttDef(QmDbAttrib& text, uint32_t on_screen, bool is_below)
        : NewText(text, on_screen),
          mode(text.mode),
          tag(text.tag),
          prompt(text.prompt),
          boundary_width(text.boundary_width),
          is_below(is_below) {}

    // A width to break lines at has no use for a single line, so its field is grey until the
    // multiline box is ticked.
    bool HasOneLine() const { return !(mode & AttMultiline); }
    bool Accept(DgDialog& dialog) {
        // The tag is the one entry that must not be empty; 112 is its field in this table. Prompt
        // and value may stay empty.
        return !tag.empty() || !IsMissing(dialog, 112, KwEngine().base_name.c_str(), u"DG_ATTDEF_NOTAG");
    }
};

/// False when there is none.
bool PutBelowPrevious(QmDbAttrib& text) {
    const auto& all = text.block->GetContents().attributes;
    // Searches from the end, so the latest definition counts. The text itself may be in the list
    // already and is skipped, as are erased ones.
    const auto previous =
        std::find_if(all.rbegin(), all.rend(), [&](auto* other) { return other != &text && !other->IsErased(); });
    if (previous == all.rend()) return false;
    const auto& above = static_cast<const QmDbAttrib&>(**previous);
    const QmTextValue& value = above.GetValue();
    // From here on the letters of the previous definition replace what Run has stored from the
    // dialog: style, height, width factor, oblique, angle and alignment.
    text.SetStyle(above.style);
    text.SetHeight(value.height);
    text.SetWidthFactor(value.width_factor);
    text.SetOblique(value.oblique);
    text.SetAngle(value.rotation);
    text.SetAlign(value.alignment);
    // As lines of a paragraph stand.
    const double way = above.GetShownHeight() / 0.6;
    // A right angle clockwise from the direction of the text is below it. Without rotation, a
    // distance of 5 leads from 10, 20 to 10, 15; a text that runs upwards gets the next one on its
    // right.
    text.SetPosition(GePolarPoint(value.position, value.rotation - HalfPi, way));
    return true;
}

}  // namespace

bool DgText(HWND owner, QmDbEntity& text, uint32_t& on_screen) {
    NewText edited(text, on_screen);
    // Made in the first call, with the ids of the text given there. Later calls use the same
    // table, so the texts that come here must share their ids.
    static const DgTable<NewText> table = MakeLineTable(1936, u"DG_TEXT", *edited.ids);
    return Run(table, edited, owner, on_screen);
}

bool DgTextWin(HWND owner, QmDbEntity& text, uint32_t& on_screen) {
    NewText edited(text, on_screen);
    // Not the table of DgText, since number, title and ids are fixed in a table when it is made.
    static const DgTable<NewText> table = MakeLineTable(1937, u"DG_TEXTWIN", *edited.ids);
    return Run(table, edited, owner, on_screen);
}

bool DgArcText(HWND owner, QmDbEntity& text, uint32_t& on_screen) {
    using T = NewText;
    // The radius takes the bit that stands for the height in a line of text, so the height needs
    // another one here.
    static const auto shows_place = OnScreen(PlaceOnScreen), shows_radius = OnScreen(SizeOnScreen),
                      shows_angle = OnScreen(TurnOnScreen), shows_height = OnScreen(HeightOnScreen);
    // Most property ids are written out in this table, so it fits arc texts alone. The style is
    // the exception and goes through the ids of the text.
    static const DgTable<T> table(
        {.number = 1939, .title = u"DG_ARCTEXT", .help = 31},
        {{Label, 101, u"DG_ATXT_TEXT"},
         {Edit, 102, Value<std::u16string>(3482), Wide, SIZE{40, 0}},
         {Label, 107, u"DG_ATXT_RADIUS"},
         {Edit, 108, AsLength, Value<double>(3487), GreyIf(shows_radius.get)},
         {Check, 122, u"DG_ONSCREEN", shows_radius, Beside},
         {Label, 109, u"DG_ATXT_ANGLE"},
         {Edit, 110, AsTurn, Value<double>(3488), GreyIf(shows_angle.get)},
         {Check, 123, u"DG_ONSCREEN", shows_angle, Beside},
         {Label, 103, u"DG_ATXT_HEIGHT"},
         {Edit, 104, AsLength, Styled(3492, &QmDbTextStyle::height), GreyIf(shows_height.get)},
         {Check, 124, u"DG_ONSCREEN", shows_height, Beside},
         {Label, 105, u"DG_ATXT_WSCALE"},
         {Edit, 106, AsReal, Styled(3493, &QmDbTextStyle::width_factor)},
         {Label, 118, u"DG_ATXT_ALIGN"},
         {Choice, 119, Value<int32_t>(3495), DgChoices{0, {u"PROP_LEFT", u"PROP_CENTER", u"PROP_RIGHT"}}},
         {Label, 115, u"DG_ATXT_STYLE"},
         {Choice, 116, DgValue{&T::GetStyleSerial, &T::SetStyleSerial}, DgListOf{&T::ListStyles}},
         {Button, 117, u"<<", Beside, &T::EditStyles},
         {Check, 120, u"DG_ATXT_CLOCKWISE", Value<bool>(3491)},
         {Group, 111, u"DG_ATXT_XYZ"},
         {Check, 121, u"DG_ONSCREEN", shows_place},
         {Label, 0, u"X :"},
         {Edit, 112, AsLength, Value<double>(3485), GreyIf(shows_place.get)},
         {Label, 0, u"Y :"},
         {Edit, 113, AsLength, Value<double>(3486), GreyIf(shows_place.get)},
         {Label, 0, u"Z :"},
         {Edit, 114, AsLength, Value<double>(Z), GreyIf(shows_place.get)},
         {End}});
    T edited(text, on_screen);
    return Run(table, edited, owner, on_screen);
}

bool DgAttDef(HWND owner, QmDbEntity& text, uint32_t& on_screen) {
    using T = AttDef;
    static const auto shows_place = OnScreen(PlaceOnScreen);
    // Alignment, style, height, angle and position are grey with it, because PutBelowPrevious
    // would overwrite whatever is typed there.
    static const auto is_below = GreyIf(&T::is_below);
    static const DgTable<T> table(
        {.number = 1946, .title = u"DG_ATTDEF", .help = 33},
        {{Group, 110, u"DG_ATTDEF_ATT"},
         {Label, 111, u"DG_ATTDEF_TAG"},
         {Edit, 112, &T::tag, Wide, SIZE{40, 0}},
         {Label, 113, u"DG_ATTDEF_PROMPT"},
         {Edit, 114, &T::prompt, Wide},
         {Label, 115, u"DG_ATTDEF_VALUE"},
         {Edit, 116, Value<std::u16string>(3505), Wide},
         {End},
         {Group, 101, u"DG_ATTDEF_MODE"},
         {Check, 102, u"DG_ATTDEF_INVIS", DgBit(&T::mode, AttInvisible)},
         {Check, 103, u"DG_ATTDEF_CONST", DgBit(&T::mode, AttConstant)},
         {Check, 104, u"DG_ATTDEF_VERIFY", DgBit(&T::mode, AttVerify)},
         {Check, 105, u"DG_ATTDEF_PRESET", DgBit(&T::mode, AttPreset)},
         {Check, 106, u"DG_ATTDEF_LOCK", DgBit(&T::mode, AttLockPosition)},
         {Check, 107, u"DG_ATTDEF_MTEXT", DgBit(&T::mode, AttMultiline)},
         {End},
         {Group, 120, u"DG_ATTDEF_TSET", Beside},
         {Label, 121, u"DG_ATTDEF_ALIGN"},
         {Choice, 122, DgValue{&T::GetAlign, &T::SetAlign}, DgListOf{&T::ListAlignments}, is_below},
         {Label, 123, u"DG_ATTDEF_STYLE"},
         {Choice, 124, DgValue{&T::GetStyleSerial, &T::SetStyleSerial}, DgListOf{&T::ListStyles}, is_below},
         {Label, 125, u"DG_ATTDEF_HEIGHT"},
         {Edit, 126, AsReal, Value<double>(3510), is_below, GreyIf(&T::IsAligned)},
         {Label, 128, u"DG_ATTDEF_ANGLE"},
         {Edit, 129, AsTurn, Value<double>(3512), is_below},
         {Label, 131, u"DG_ATTDEF_WIDTH"},
         {Edit, 132, AsReal, &T::boundary_width, Between(0, HUGE_VAL), is_below, GreyIf(&T::HasOneLine)},
         {End},
         {Group, 140, u"DG_ATTDEF_XYZ"},
         {Check, 141, u"DG_ONSCREEN", shows_place},
         {Label, 142, u"X :"},
         {Edit, 143, AsReal, Value<double>(3507), is_below, GreyIf(shows_place.get)},
         {Label, 144, u"Y :"},
         {Edit, 145, AsReal, Value<double>(3508), is_below, GreyIf(shows_place.get)},
         {Label, 146, u"Z :"},
         {Edit, 147, AsReal, Value<double>(Z), is_below, GreyIf(shows_place.get)},
         {End},
         {Check, 148, u"DG_ATTDEF_PREV", &T::is_below},
         {DefaultButton, 1, u"DG_OK", &T::Accept}});
    // Carries the user's last accepted choice over to the next definition.
    static constinit KwRemembered<bool> is_next_below;
    auto& definition = static_cast<QmDbAttrib&>(text);
    T edited(definition, on_screen, *is_next_below);
    // Run returns true even if the attribute was deleted during the dialog. definition is a plain
    // reference, so the attribute has to be found again before it is used below.
    if (!Run(table, edited, owner, on_screen) || !edited.text.Find()) return false;
    *is_next_below = edited.is_below;
    definition.SetMode(edited.mode);
    definition.SetTag(edited.tag);
    definition.SetPrompt(edited.prompt);
    definition.boundary_width = edited.boundary_width;
    // Has to come after Run, whose values it overrides and which has just written on_screen. The
    // place is settled only if there was a previous definition; otherwise the bit stays as the
    // user left it.
    if (edited.is_below && PutBelowPrevious(definition)) on_screen &= ~PlaceOnScreen;
    return true;
}
