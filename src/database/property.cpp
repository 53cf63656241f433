#include "database/property.h"

#include "database/layer.h"
#include "database/table.h"
#include "foundation/color.h"
#include "foundation/handle.h"
#include "foundation/ids.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "foundation/units.h"

#include <algorithm>

/* Typed values. */

void QmPropExchange::SetRecord(const QmDbTableRecord* record) {
    handle = KwToHandle(const_cast<QmDbTableRecord*>(record));
    if (record) text = record->GetName();
}

template <>
void QmPropExchange::Set(const QmPropId& id) {
    number = static_cast<int32_t>(id.value);
    text = KwIdToHex(id.value);
}

QmDbTableRecord* QmPropExchange::FindRecord(const QmDrawing* drawing, QmTableKind table) const {
    if (!drawing) return nullptr;
    if (cell == Text) return drawing->GetTable(table)->FindByName(text);
    auto* record = cell == Handle ? KwFromHandle<QmDbTableRecord>(handle, TagRecord) : nullptr;
    return record && record->kind == table && record->drawing == drawing ? record : nullptr;
}

template <>
bool QmPropExchange::Take(QmPropId& id, const QmDrawing*) const {
    // A negative number stands for the id whose upper half is all ones.
    id.value = cell == Text ? KwHexToId(text) : static_cast<uint64_t>(int64_t{number});
    return cell == Text || cell == Int;
}

/* Rows. */

void QmPropDesc::SetCategory(std::u16string_view caption) {
    Set(0, PropCategory, {}, ReadOnly);
    name = CutText(caption, MaxName);
}

void QmPropDesc::Set(int32_t new_id, QmPropKind new_kind, std::u16string_view label, int flags) {
    id = new_id;
    kind = new_kind;
    disabled = flags & Disabled;
    read_only = flags & (ReadOnly | Disabled);
    rebuild_rows = flags & RebuildRows;
    choices.clear();
    const size_t first = label.find(u"//"), last = label.rfind(u"//");
    name = CutText(label.substr(0, first), MaxName);
    description = first == label.npos ? std::u16string_view() : CutText(label.substr(last + 2), MaxDescription);
}

void QmPropDesc::SetValueLabels(std::u16string_view label0, std::u16string_view label1, std::u16string_view label2) {
    value_labels[0] = CutText(label0, MaxLabel);
    value_labels[1] = CutText(label1, MaxLabel);
    value_labels[2] = CutText(label2, MaxLabel);
}

void QmPropDesc::AddChoice(int32_t value) {
    if (choices.size() < MaxChoices) choices.push_back(value);
}

static QmTableKind GetTableOfRow(int32_t id) {
    static constexpr struct {
        QmTableKind table;
        std::initializer_list<int32_t> ids;
    } lists[] = {
        {TableLayer, {511, 3013}},    {TableLinetype, {512, 3014}},   {TableTextStyle, {514, 3401, 3431, 3451, 3481}},
        {TableDimStyle, {515, 4001}}, {TableMlineStyle, {516, 3351}},
    };
    for (const auto& [table, ids] : lists)
        if (std::find(ids.begin(), ids.end(), id) != ids.end()) return table;
    return {};
}

void QmPropDesc::SortChoices(const QmDrawing& drawing) {
    const QmDbSymbolTable* table = drawing.GetTable(GetTableOfRow(id));
    if (!table) return;
    struct Choice {
        std::u16string_view name;
        int32_t serial;
    };
    std::vector<Choice> sorted;
    for (const QmDbTableRecord* record = table->GetFirst(); record; record = record->GetNext())
        sorted.push_back({record->GetName(), record->serial});
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const Choice& a, const Choice& b) { return CompareNoCase(a.name, b.name) < 0; });
    const auto is_choice = [this](const Choice& choice) {
        return std::find(choices.begin(), choices.end(), choice.serial) != choices.end();
    };
    std::erase_if(sorted, std::not_fn(is_choice));
    if (sorted.size() != choices.size()) return;
    std::transform(sorted.begin(), sorted.end(), choices.begin(), [](const Choice& choice) { return choice.serial; });
}

/* Formats. */

static const KwUnits* GetUnits(const QmPropOwner& owner) { return owner.drawing ? &owner.drawing->header : nullptr; }

static bool ParseReal(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Real;
    value.real = ParseFloat(text);
    return true;
}

static bool ParseAngle(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    value.cell = value.Real;
    value.real = KwParseAngle(text, GetUnits(owner));
    return true;
}

static std::u16string PrintLength(const QmPropExchange& value, const QmPropOwner& owner) {
    return KwFormatLength(value.real, GetUnits(owner));
}

template <bool one_turn>
static std::u16string PrintAngle(const QmPropExchange& value, const QmPropOwner& owner) {
    return KwFormatAngle(value.real, GetUnits(owner), one_turn);
}

const QmPropFormat AsLength = {PropEdit, PrintLength, ParseReal};
const QmPropFormat AsTurn = {PropEdit, PrintAngle<true>, ParseAngle};
const QmPropFormat AsSweep = {PropEdit, PrintAngle<false>, ParseAngle};

static std::u16string PrintReal(const QmPropExchange& value, const QmPropOwner&) {
    return KwFormatFloat(value.real, 5);
}
const QmPropFormat AsReal = {PropEdit, PrintReal, ParseReal};

static std::u16string PrintWhole(const QmPropExchange& value, const QmPropOwner&) {
    return FormatText(u"%d", value.number);
}
static bool ParseWhole(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Int;
    value.number = ParseInt(text);
    return true;
}
const QmPropFormat AsWhole = {PropEdit, PrintWhole, ParseWhole};

static std::u16string PrintText(const QmPropExchange& value, const QmPropOwner&) { return value.text; }
static bool ParseText(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Text;
    value.text = text;
    return true;
}
const QmPropFormat AsPlainText = {PropEdit, PrintText, ParseText};

static std::u16string PrintYesNo(const QmPropExchange& value, const QmPropOwner&) { return value.flag ? u"1" : u"0"; }
static bool ParseYesNo(std::u16string_view text, const QmPropOwner&, QmPropExchange& value) {
    value.cell = value.Bool;
    value.flag = ParseInt(text) != 0;
    return true;
}
static void LabelYesNo(QmPropDesc& row, const QmPropOwner&) {
    row.SetValueLabels(KwTranslate(u"PROP_NO"), KwTranslate(u"PROP_YES"), {});
}
static bool ParseBorder(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    return owner.entity && owner.entity->Has(EntFilled) && ParseYesNo(text, owner, value);
}
const QmPropFormat AsYesNo = {PropState, PrintYesNo, ParseYesNo, LabelYesNo};
const QmPropFormat AsBorder = {PropState, PrintYesNo, ParseBorder, LabelYesNo};

static std::u16string PrintUsedColor(const QmPropExchange& value, const QmPropOwner& owner) {
    if (!owner.drawing) return u"-1";
    const std::vector<uint32_t>& colors = owner.drawing->used_colors;
    const auto found = std::find(colors.begin(), colors.end(), static_cast<uint32_t>(value.number));
    return found == colors.end() ? u"-1" : FormatText(u"%d", found - colors.begin());
}
static bool ParseUsedColor(std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
    const auto index = static_cast<uint32_t>(ParseInt(text));
    if (!owner.drawing || index >= owner.drawing->used_colors.size()) return false;
    value.cell = value.Int;
    value.number = static_cast<int32_t>(owner.drawing->used_colors[index]);
    return true;
}
static void ListUsedColors(QmPropDesc& row, const QmPropOwner& owner) {
    const size_t count = owner.drawing ? owner.drawing->used_colors.size() : 0;
    for (size_t index = 0; index < count; ++index) row.AddChoice(static_cast<int32_t>(index));
    row.AddChoice(PropSelectColor);
}
const QmPropFormat AsUsedColor = {PropList, PrintUsedColor, ParseUsedColor, ListUsedColors};

/// Records go by their serial numbers.
template <QmTableKind table>
static constexpr QmPropFormat AsRecordOf = {
    PropList,
    [](const QmPropExchange& value, const QmPropOwner&) {
        const auto* record = KwFromHandle<QmDbTableRecord>(value.handle, TagRecord);
        return record ? record->GetSerialText() : std::u16string();
    },
    [](std::u16string_view text, const QmPropOwner& owner, QmPropExchange& value) {
        value.cell = value.Handle;
        value.handle =
            owner.drawing ? KwToHandle(owner.drawing->GetTable(table)->FindBySerial(ParseInt(text))) : nullptr;
        return value.handle != nullptr;
    },
    [](QmPropDesc& row, const QmPropOwner& owner) {
        if (!owner.drawing) return;
        for (const QmDbTableRecord* record = owner.drawing->GetTable(table)->GetFirst(); record;
             record = record->GetNext())
            row.AddChoice(record->serial);
        row.SortChoices(*owner.drawing);
    },
};
const QmPropFormat AsTextStyle = AsRecordOf<TableTextStyle>;
const QmPropFormat AsDimStyle = AsRecordOf<TableDimStyle>;
const QmPropFormat AsMlineStyle = AsRecordOf<TableMlineStyle>;
const QmPropFormat AsBlockName = AsRecordOf<TableBlock>;
