/*
 * Turns property values into the text of rows and back. A QmPropExchange carries one value, with
 * cell telling which field holds it; a QmPropFormat bundles the functions that print, parse, list,
 * name and draw one sort of value. Setting up a QmPropDesc from a QmPropInfo ties the row to its
 * format, through which ListChoices later fills the list. A parser may set cell and the field
 * before it knows whether the text is good, so its answer counts and not the value.
 */
#include "database/property.h"

#include "database/layer.h"
#include "database/table.h"
#include "foundation/color.h"
#include "foundation/command_ids.h"
#include "foundation/handle.h"
#include "foundation/ids.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "foundation/units.h"

#include <algorithm>
#include <unordered_map>

/* Typed values. */

void QmPropExchange::SetRecord(const QmDbTableRecord* record) {
    handle = KwToHandle(const_cast<QmDbTableRecord*>(record));
    // With null, the text keeps what it held before.
    if (record) text = record->GetName();
}

// The number takes the lower 32 bits alone, the text the whole id: 0x100000005 gives the number 5.
template <>
void QmPropExchange::Set(const QmPropId& id) {
    number = static_cast<int32_t>(id.value);
    text = KwIdToHex(id.value);
}

QmDbTableRecord* QmPropExchange::FindRecord(const QmDrawing* drawing, QmTableKind table) const {
    if (!drawing) return nullptr;
    if (cell == Text) return drawing->GetTable(table)->FindByName(text);
    // A handle may lead to a record of another table or drawing, which must not be used here, so
    // both are compared. A cell that is neither text nor handle finds nothing.
    auto* record = cell == Handle ? KwFromHandle<QmDbTableRecord>(handle, TagRecord) : nullptr;
    return record && record->kind == table && record->drawing == drawing ? record : nullptr;
}

// Widening keeps the sign, so -2 becomes 0xFFFFFFFFFFFFFFFE. The id is written even if cell holds
// another type; the answer tells whether it counts.
template <>
bool QmPropExchange::Take(QmPropId& id, const QmDrawing*) const {
    // A negative number stands for the id whose upper half is all ones.
    id.value = cell == Text ? KwHexToId(text) : static_cast<uint64_t>(int64_t{number});
    return cell == Text || cell == Int;
}

/* Rows. */

void QmPropDesc::SetCategory(std::u16string_view caption) {
    Set(0, PropCategory, {}, ReadOnly);
    // Set directly and not as a label, so that "//" in a caption does not split it.
    name = CutText(caption, MaxName);
}

void QmPropDesc::Set(int32_t new_id, QmPropKind new_kind, std::u16string_view label, int flags) {
    id = new_id;
    kind = new_kind;
    disabled = flags & Disabled;
    read_only = flags & (ReadOnly | Disabled);
    rebuild_rows = flags & RebuildRows;
    // A row may be used again, and the format and choices of its last use must not stay.
    format = nullptr;
    choices.clear();
    // The name ends at the first "//" and the description starts behind the last:
    // "Color//Line//Sets it" gives "Color" and "Sets it". Without "//" the whole label is the
    // name.
    const size_t first = label.find(u"//"), last = label.rfind(u"//");
    name = CutText(label.substr(0, first), MaxName);
    description = first == label.npos ? std::u16string_view() : CutText(label.substr(last + 2), MaxDescription);
}

void QmPropDesc::Set(const QmPropInfo& line, bool can_edit, QmPropState state, const QmPropOwner& owner) {
    const int flags = (can_edit && state != PropLocked ? 0 : ReadOnly) |
                      (line.use & PropRebuildsRows ? RebuildRows : 0) | (state >= PropGrey ? Disabled : 0);
    Set(line.id, line.format->kind, KwTranslate(line.key), flags);
    // The other Set has just cleared the format, so it is stored afterwards. What describe does
    // comes last, on a row that is otherwise finished.
    format = line.format;
    if (format->describe) format->describe(*this, owner);
}

void QmPropDesc::SetValueLabels(std::u16string_view label0, std::u16string_view label1, std::u16string_view label2) {
    value_labels[0] = CutText(label0, MaxLabel);
    value_labels[1] = CutText(label1, MaxLabel);
    value_labels[2] = CutText(label2, MaxLabel);
}

void QmPropDesc::ListChoices(const QmPropOwner& owner) {
    choices.clear();
    if (format && format->list) format->list(*this, owner);
}

void QmPropDesc::SortChoices(const QmDbSymbolTable& table) {
    std::unordered_map<int32_t, std::u16string_view> names;
    for (const QmDbTableRecord* record = table.GetFirst(); record; record = record->GetNext())
        names.emplace(record->serial, record->GetName());
    // Choices are serial numbers but sort by name, without regard to case. The sort is stable, so
    // names that compare equal keep their order. A serial that the table lacks counts as an empty
    // name.
    std::stable_sort(choices.begin(), choices.end(),
                     [&](int32_t a, int32_t b) { return CompareNoCase(names[a], names[b]) < 0; });
}

/* Formats. */

static const KwUnits* GetUnits(const QmPropOwner& owner) { return owner.drawing ? &owner.drawing->header : nullptr; }

/// What is no number, or has something behind it, changes nothing.
template <class Number>
static bool IsNumber(std::u16string_view text, bool (*take)(std::u16string_view&, Number&), Number& value) {
    // The call moves the text past the number, so just blanks may be left: "12 " passes and "12
    // mm" does not.
    return take(text, value) && text.find_first_not_of(u' ') == text.npos;
}

static bool ParseReal(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Real;
    return IsNumber(WithDecimalPoint(text), TakeFloat, value.real);
}

template <bool relative>
static bool ParseAngle(std::u16string_view typed, const QmPropOwner& owner, QmPropExchange& value) {
    const std::u16string text = WithDecimalPoint(typed);
    value.cell = value.Real;
    value.real = KwParseAngle(text, GetUnits(owner), relative);
    // The conversion above returns just a number and cannot tell of a failure, so the same text is
    // judged here on its own.
    return KwIsAngle(text, GetUnits(owner));
}

static std::u16string PrintLength(const QmPropExchange& value, const QmPropOwner& owner) {
    return KwFormatLength(value.real, GetUnits(owner));
}

static std::u16string PrintTurn(const QmPropExchange& value, const QmPropOwner& owner) {
    return KwFormatAngle(value.real, GetUnits(owner), true);
}
template <bool with_sign>
static std::u16string PrintBetween(const QmPropExchange& value, const QmPropOwner& owner) {
    const KwUnits* const own = GetUnits(owner);
    // An angle between two directions does not depend on where zero lies, so the base is taken
    // out. This happens in a copy, as the drawing must keep its units. Masking with false sets
    // angdir to 0; with true its lowest bit stays.
    KwUnits units = own ? *own : *Options;
    units.angbase = 0;
    units.angdir &= with_sign;
    return KwFormatAngle(value.real, &units);
}

const QmPropFormat AsLength = {PropEdit, PrintLength, ParseReal};
const QmPropFormat AsTurn = {PropEdit, PrintTurn, ParseAngle<false>};
const QmPropFormat AsSweep = {PropEdit, PrintBetween<true>, ParseAngle<true>};
// Without a parser there is no way from typed text to a value.
const QmPropFormat AsOpening = {PropEdit, PrintBetween<false>, nullptr};

static std::u16string PrintReal(const QmPropExchange& value, const QmPropOwner&) {
    return KwFormatFloat(value.real, 5);
}
const QmPropFormat AsReal = {PropEdit, PrintReal, ParseReal};

static std::u16string PrintWhole(const QmPropExchange& value, const QmPropOwner&) {
    return FormatText(u"%d", value.number);
}
static bool ParseWhole(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Int;
    return IsNumber<int32_t>(text, TakeInt, value.number);
}
const QmPropFormat AsWhole = {PropEdit, PrintWhole, ParseWhole};

static std::u16string PrintText(const QmPropExchange& value, const QmPropOwner&) { return value.text; }
static bool ParseText(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Text;
    value.text = text;
    return true;
}
const QmPropFormat AsPlainText = {PropEdit, PrintText, ParseText};
const QmPropFormat AsLongText = {PropLongText, PrintText, ParseText};

static std::u16string PrintLines(const QmPropExchange& value, const QmPropOwner&) {
    std::u16string lines;
    const std::u16string& text = value.text;
    for (size_t i = 0; i < text.size(); ++i) {
        // A backslash and the unit behind it are read as one code. So in \\P the two backslashes
        // belong together and the P is plain text, not a line break. Other codes are copied whole,
        // and a lone backslash at the end is copied as it is.
        const bool is_code = text[i] == u'\\' && i + 1 < text.size();
        if (is_code && text[i + 1] == u'P')
            lines += u'\n';
        else
            lines.append(text, i, is_code ? 2 : 1);
        i += is_code;
    }
    return lines;
}
static bool ParseLines(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Text;
    value.text.clear();
    bool is_code = false;
    for (const char16_t c : text) {
        // Dropped before is_code changes, so CR LF makes one break and a backslash in front of it
        // is still remembered at the LF.
        if (c == u'\r') continue;
        // A backslash at the end of a line would take the one that follows.
        if (c == u'\n')
            value.text += is_code ? u"\\\\P" : u"\\P";
        else
            value.text += c;
        is_code = c == u'\\' && !is_code;
    }
    return true;
}
const QmPropFormat AsTextLines = {.kind = PropLongText, .print = PrintLines, .parse = ParseLines, .has_lines = true};

static std::u16string PrintNothing(const QmPropExchange&, const QmPropOwner&) { return {}; }
const QmPropFormat AsCaption = {PropCategory, PrintNothing, nullptr};

static std::u16string PrintYesNo(const QmPropExchange& value, const QmPropOwner&) { return value.flag ? u"1" : u"0"; }
static bool ParseYesNo(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Bool;
    value.flag = ParseInt(text) != 0;
    return true;
}
static void LabelYesNo(QmPropDesc& row, const QmPropOwner&) {
    // The labels stand in the order of the printed values: no for 0, yes for 1.
    row.SetValueLabels(KwTranslate(u"PROP_NO"), KwTranslate(u"PROP_YES"), {});
}
const QmPropFormat AsYesNo = {PropState, PrintYesNo, ParseYesNo, LabelYesNo};

/* Lists. */

static void ListUsedColors(QmPropDesc& row, const QmPropOwner& owner) {
    if (owner.drawing)
        for (const KwColor color : owner.drawing->used_colors) row.AddChoice(static_cast<int32_t>(color));
    // This entry asks for a color instead of being one. It comes last and is there even without a
    // drawing.
    row.AddChoice(owner.entity ? PropSelectColor : PropSelectDrawingColor);
}
static std::u16string NameColor(int32_t choice, const QmPropOwner&) {
    return PropAsksColor(choice) ? KwTranslate(u"PROP_ENT_SELCOLOR") : KwColorDisplayName(static_cast<KwColor>(choice));
}
/// Where a color is "Select Color...", the user is asked first.
static bool ParseColor(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    // ParseWhole has to run first, as it fills the number that is then checked.
    return ParseWhole(text, owner, value) && !PropAsksColor(value.number);
}
static constexpr QmPropFormat MakeColorFormat(int32_t command) {
    return {.kind = PropList,
            .print = PrintWhole,
            .parse = ParseColor,
            .list = ListUsedColors,
            .name = NameColor,
            .draw = DgDrawColorChoice,
            .command = command};
}
constinit const QmPropFormat AsUsedColor = MakeColorFormat(0), AsCurrentColor = MakeColorFormat(IdColor);

static void ListLineweights(QmPropDesc& row, const QmPropOwner&) {
    row.choices = {LweightByLayer, LweightByBlock, LweightDefault};
    row.choices.insert(row.choices.end(), std::begin(StandardLineweights), std::end(StandardLineweights));
}
const QmPropFormat AsLineweight = {.kind = PropList,
                                   .print = PrintWhole,
                                   .parse = ParseWhole,
                                   .list = ListLineweights,
                                   .name = DgNameLweight,
                                   .draw = DgDrawLweightChoice,
                                   .command = IdLineweight};

// A unit's number is its place here, from 0 for IU_UNDEF to 20 for IU_PARS, with IU_MILLI at 4.
// Moving an entry would change what its number means.
static constexpr const char16_t* Units[] = {
    u"IU_UNDEF", u"IU_INCH",      u"IU_FEET",   u"IU_MILE",  u"IU_MILLI", u"IU_CENTI", u"IU_METER",
    u"IU_KILOM", u"IU_MICROINCH", u"IU_MILS",   u"IU_YARDS", u"IU_ANGST", u"IU_NANOM", u"IU_MICRON",
    u"IU_DECIM", u"IU_DEKAM",     u"IU_HECTOM", u"IU_GIGAM", u"IU_ASTRO", u"IU_LIGHT", u"IU_PARS"};
const QmPropFormat AsUnit = {
    .kind = PropList,
    .print = PrintWhole,
    .parse = ParseWhole,
    .list =
        [](QmPropDesc& row, const QmPropOwner&) {
            for (size_t unit = 0; unit < std::size(Units); ++unit) row.AddChoice(static_cast<int32_t>(unit));
        },
    .name = NameByKey<Units>,
};

/* Records go by their serial numbers. */

static std::u16string PrintRecord(const QmPropExchange& value, const QmPropOwner&) {
    // The text is the serial number, which ParseRecord reads back; a handle that leads to no
    // record prints as nothing.
    const auto* record = KwFromHandle<QmDbTableRecord>(value.handle, TagRecord);
    return record ? record->GetSerialText() : std::u16string();
}
template <QmTableKind table>
static QmDbTableRecord* FindRecord(int32_t serial, const QmPropOwner& owner) {
    return owner.drawing ? owner.drawing->GetTable(table)->FindBySerial(serial) : nullptr;
}
template <QmTableKind table>
static bool ParseRecord(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    value.cell = value.Handle;
    value.handle = KwToHandle(FindRecord<table>(ParseInt(text), owner));
    // A serial that the table does not have leaves a null handle and is refused.
    return value.handle != nullptr;
}
template <QmTableKind table>
static void ListRecords(QmPropDesc& row, const QmPropOwner& owner) {
    if (!owner.drawing) return;
    const QmDbSymbolTable& records = *owner.drawing->GetTable(table);
    for (const QmDbTableRecord* record = records.GetFirst(); record; record = record->GetNext())
        row.AddChoice(record->serial);
    // Sorted by GetName, although NameRecord answers GetDisplayName, so the order follows the
    // plain names.
    row.SortChoices(records);
}
template <QmTableKind table>
static std::u16string NameRecord(int32_t choice, const QmPropOwner& owner) {
    const QmDbTableRecord* const record = FindRecord<table>(choice, owner);
    return record ? record->GetDisplayName() : std::u16string();
}
/// `command` edits the table.
template <QmTableKind table, int32_t command>
static constexpr QmPropFormat AsRecordOf = {.kind = PropList,
                                            .print = PrintRecord,
                                            .parse = ParseRecord<table>,
                                            .list = ListRecords<table>,
                                            .name = NameRecord<table>,
                                            .command = command};
// Each pairs a table with the command that edits it, so the two arguments have to match.
const QmPropFormat AsLinetype = AsRecordOf<TableLinetype, IdLinetypes>;
const QmPropFormat AsTextStyle = AsRecordOf<TableTextStyle, IdTextStyles>;
const QmPropFormat AsDimStyle = AsRecordOf<TableDimStyle, IdDimStyles>;
const QmPropFormat AsMlineStyle = AsRecordOf<TableMlineStyle, IdMlineStyles>;
const QmPropFormat AsBlockName = AsRecordOf<TableBlock, IdBlocks>;

/// Those that pass the filter of the layer dialog, if it is meant for lists of layers too, and in any case what there is
/// now.
static void ListLayers(QmPropDesc& row, const QmPropOwner& owner) {
    if (!owner.drawing) return;
    const QmDbLayerTable& layers = *owner.drawing->layers;
    // Skips null and what is listed already, so a layer that passed the filter does not appear
    // twice.
    const auto add = [&](const QmDbLayer* layer) {
        if (layer && std::find(row.choices.begin(), row.choices.end(), layer->serial) == row.choices.end())
            row.AddChoice(layer->serial);
    };
    // One filter lets only those pass that are in use.
    if (layers.filter_toolbar) layers.drawing->CountTableRefs();
    for (const QmDbLayer* layer = layers.GetFirst(); layer; layer = layer->GetNext())
        if (!layers.filter_toolbar || layers.Passes(*layer)) row.AddChoice(layer->serial);
    // The active layer, and below it that of the entity, are listed even if the filter holds them
    // back; otherwise the list could lack the row's own value.
    add(layers.GetActive());
    // With an entity the list is sorted by name in any case. Without one, four listed out of ten
    // layers get sorted, while all ten keep the table's order.
    if (owner.entity) add(owner.entity->layer);
    // Without a filter, the current layer is chosen in the order that the user gave them.
    if (owner.entity || row.choices.size() < layers.GetCount()) row.SortChoices(layers);
}
// Like what AsRecordOf makes, but with a list that heeds the layer filter.
const QmPropFormat AsLayer = {.kind = PropList,
                              .print = PrintRecord,
                              .parse = ParseRecord<TableLayer>,
                              .list = ListLayers,
                              .name = NameRecord<TableLayer>,
                              .command = IdLayers};
