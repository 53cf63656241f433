// entity_props.cpp: the properties that all entities have, and how the table of a kind answers for its entities.
#include "database/block.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/property.h"
#include "foundation/color.h"
#include "foundation/ids.h"
#include "foundation/text.h"

#include <bit>

// Gives the host and the property window access to an entity's values by numeric id, typed or as
// text. The table built here serves all kinds for ids below 3100, while `GetProps` supplies the
// table of the kind; both are static and shared by all entities, so their lines get the entity
// passed in. Typed calls choose between the two tables by the id, but rows are looked up in the
// kind's table alone. Edits from either side meet in `Put`, which sees to it that the change is
// told and that huge numbers do no harm, except for lines marked `PropSilent`, which are put
// directly.
const QmPropTable<QmDbEntity>& QmDbEntity::GetCommonProps() {
    using Entity = QmDbEntity;
    using Main = QmColorProps<Entity, &Entity::color, &Entity::SetColor>;
    using Border = QmColorProps<Entity, &Entity::border_color, &Entity::SetBorderColor>;
    // In decimal and hexadecimal digits.
    static const QmPropFormat as_id = {PropEdit,
                                       [](const QmPropExchange& value, const QmPropOwner&) {
                                           // The text holds the id in hexadecimal digits, so "1f"
                                           // is shown as "31 (1F)".
                                           return FormatText(u"%llu (%s)", KwHexToId(value.text),
                                                             UpperCase(value.text));
                                       },
                                       nullptr};
    const auto get_id = [](auto& e) { return QmPropId{e.id}; };
    static const QmProps<Entity> props(
        u"PROP_GENERAL",
        {
            {3001, as_id, u"PROP_ENT_ID", get_id, nullptr, PropRowOnly},
            {3001, "identifier", get_id,
             [](Entity& e, QmPropId id) {
                 // Lists delete what has the id 0.
                 if (id.value) e.SetId(id.value);
                 // False tells the caller that nothing was stored. As the line is silent,
                 // `PutTypedProp` passes this answer straight on.
                 return id.value != 0;
             },
             PropSilent},
            {3002, AsWhole, u"PROP_ENT_KEY", &Entity::key, &Entity::SetKey, PropRowOnly},
            {3002, "the host's own key", &Entity::key, &Entity::SetKey},
            {3003, AsUsedColor, u"PROP_ENT_COLOR", &Entity::color, &Entity::SetColor, PropRowOnly},
            Main::Text(3003, "colour"),
            Border::Text(3004, "border colour"),
            Main::ByLayer(3005, "the colour is the layer's"),
            Main::ByBlock(3006, "the colour is the block's"),
            Border::ByLayer(3007, "the border colour is the layer's"),
            Border::ByBlock(3008, "the border colour is the block's"),
            Main::Index(3009, "colour by its index"),
            Main::Rgb(3010, "colour as RGB"),
            Border::Index(3011, "border colour by its index"),
            Border::Rgb(3012, "border colour as RGB"),
            {3013, AsLayer, u"PROP_ENT_LAYER", [](auto& e) -> QmDbLayer* { return e.layer; }, &Entity::SetLayer},
            {3014, AsLinetype, u"PROP_ENT_LINETYPE", &Entity::linetype, &Entity::SetLinetype},
            {3015, AsReal, u"PROP_ENT_LTSCALE", &Entity::ltscale, &Entity::SetLtScale, Between(0.001, 1000)},
            {3016, AsLineweight, u"PROP_ENT_LWEIGHT", &Entity::lineweight, &Entity::SetLineweight, PropRowOnly},
            {3016, "lineweight in 1/100 mm; -1 ByLayer, -2 ByBlock, -3 default", &Entity::lineweight,
             &Entity::SetLineweight},
            {3017, "block", &Entity::block},
            {3018, "drawing", &Entity::GetDrawing},
            {3019, "a filled shape has a border", [](auto& e) { return e.Has(EntHasBorder); }, &Entity::SetHasBorder},
            {3020, "its layer is locked", [](auto& e) { return e.layer && !e.layer->IsUnlocked(); }},
            {3021, "filled", [](auto& e) { return e.Has(EntFilled); }, &Entity::SetFilled},
            {3022, "shown: not hidden, on a layer that is on", &Entity::IsShown},
            {3023, "hidden", [](auto& e) { return e.Has(EntHidden); }, &Entity::SetHidden},
            {3025, "kind of entity", &Entity::GetTypeCode},
            // The host may have refused it.
            {3026, "erased", &Entity::IsErased, &Entity::SetErased, PropSilent},
            {3027, "cannot be erased", [](auto& e) { return e.Has(EntProtected); }, &Entity::SetProtected},
            {3028, "selected", &Entity::IsSelected},
            {3029, "tag that orders the entities of a block; not saved", [](auto& e) { return QmPropId{e.sort_key}; },
             [](Entity& e, QmPropId tag) { e.sort_key = tag.value; }, PropSilent},
            {3031, "size of the host's data in bytes", [](auto& e) { return e.xdata.GetSize(); },
             [](Entity& e, int32_t size) { e.xdata.SetSize(size); }},
            {3032, "the host's data", [](auto& e) { return e.xdata.GetBytes(); },
             [](Entity& e, void* bytes) { return e.xdata.SetBytes(bytes); }},
            {3033, "the host's data as a text", [](auto& e) { return e.xdata.GetText(); },
             [](Entity& e, const std::u16string& text) { e.xdata.SetText(text); }},
            {3034, "the host's data as a GUID; `<create>` makes a new one",
             [](auto& e) { return e.xdata.GetGuidText(); },
             [](Entity& e, const std::u16string& text) { return e.xdata.SetGuidFromText(text); }},
            {3035, "height above the plane", &Entity::z, &Entity::SetZ},
        });
    return props;
}

// A line for the tables of kinds that show their height as a row. Rows are not looked up in the
// common table, so a kind without this line has no such row, though typed access to 3035 still
// works through the common table.
QmPropLine<QmDbEntity> PropZ() {
    return QmProp<QmDbEntity>(3035, AsLength, u"PROP_ENT_Z", &QmDbEntity::z, &QmDbEntity::SetZ);
}

// The same for the border colour: a kind adds this line to have the row, while typed access to
// 3004 goes to the common table.
QmPropLine<QmDbEntity> PropBorderColor() {
    return QmProp<QmDbEntity>(3004, AsUsedColor, u"PROP_ENT_BCOLOR", &QmDbEntity::border_color,
                              &QmDbEntity::SetBorderColor);
}

/* Typed access. */

const QmPropTable<QmDbEntity>& QmDbEntity::GetProps() const {
    // For kinds without properties of their own. The null heading makes `GetPropCount` answer 0,
    // and typed access to the common ids is not affected.
    static const QmProps<QmDbEntity> none(nullptr, {});
    return none;
}

// The id alone decides which table is asked: 3035 goes to the common one, 3100 and above to the
// kind's. A kind that gave its own typed value an id below 3100 would never be asked for it.
static const QmPropLine<QmDbEntity>* FindTyped(const QmDbEntity& entity, int32_t id) {
    constexpr int32_t first_of_kinds = 3100;
    return (id < first_of_kinds ? QmDbEntity::GetCommonProps() : entity.GetProps()).FindTyped(id);
}

// Besides the value, the caller learns which cell holds it. `cells` is a bit mask, and its lowest
// set bit is taken: a mask of 4 gives cell 2. With an unknown id, `value` stays untouched.
bool QmDbEntity::GetTypedProp(int32_t id, QmPropExchange& value) const {
    const auto* line = FindTyped(*this, id);
    if (!line) return false;
    line->get(*this, value);
    // So that it can be put into another entity.
    value.cell = static_cast<QmPropExchange::Cell>(std::countr_zero(line->cells));
    return true;
}

/// Only a huge number can make others infinite.
static bool Put(QmDbEntity& entity, const QmPropLine<QmDbEntity>& line, const QmPropExchange& value) {
    constexpr double huge = 1e100;
    // Some setters, such as `SetColor`, tell of the change themselves; others, such as the one for
    // the size of the host's data, only store. `TellOf` compares the count of changes before and
    // after, and so tells only in the second case. A setter that answers false is not told of.
    const auto put = [&] { return entity.TellOf([&] { return line.put(entity, value); }); };
    // `EditFinite` takes a copy of the geometry and writes the record to test it, which ordinary
    // values are spared. NaN fails the comparison and so goes the careful way too.
    return std::fabs(value.real) < huge ? put() : entity.EditFinite(put);
}

bool QmDbEntity::PutTypedProp(int32_t id, const QmPropExchange& value) {
    const auto* line = FindTyped(*this, id);
    // Lines without a setter, such as the block and the drawing, can only be read.
    if (!line || !line->put || line->use & PropHostReads) return false;
    // Put without `TellOf`, so no event is added and the geometry gets no new version: a new
    // `sort_key`, for one, goes unannounced.
    if (line->use & PropSilent) return line->put(*this, value);
    return Put(*this, *line, value);
}

/* Rows. */

int QmDbEntity::GetPropCount() const { return GetProps().heading ? GetProps().CountRows(*this) : 0; }

bool QmDbEntity::GetPropDesc(int row, QmPropDesc& desc) const {
    // The formats get the drawing along with the entity; it is null when the entity has no block.
    return GetProps().Describe(*this, row, {GetDrawing(), this}, desc);
}

bool QmDbEntity::GetPropValue(int32_t id, std::u16string& text) const {
    // Only the kind's own table is searched, and an id that is not in it leaves `text` as it was.
    const auto* line = GetProps().FindRow(id);
    if (line) text = line->Print(*this, {GetDrawing(), this});
    return line;
}

bool QmDbEntity::SetPropValue(int32_t id, std::u16string_view text) {
    const auto* line = GetProps().FindRow(id);
    // False means that there is no such row or that it can only be read. The null setter has to be
    // caught here, because `Put` calls it unchecked.
    if (!line || !line->put) return false;
    QmPropExchange value;
    // A value that is refused leaves the entity as it is, but the row was the right one.
    if (line->format->parse(text, {GetDrawing(), this}, value)) PutRow(*line, value);
    // So true does not prove that the value was stored: neither a failed parse nor the answer of
    // `PutRow` shows in it.
    return true;
}

// The state is asked of this very entity before anything is put, as a row may be open to edits in
// one entity and not in another. The line must have a setter. `PutTypedProp` does not ask for the
// state.
bool QmDbEntity::PutRow(const QmPropLine<QmDbEntity>& line, const QmPropExchange& value) {
    return line.GetState(*this) == PropShown && Put(*this, line, value);
}
