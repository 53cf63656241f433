// entity_props.cpp: the properties that all entities have, and how the table of a kind answers for its entities.
#include "database/block.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/property.h"
#include "foundation/color.h"
#include "foundation/language.h"

using Exchange = QmPropExchange;

static const QmPropTable<QmDbEntity>& GetCommonProps() {
    using Entity = QmDbEntity;
    using Main = QmColorProps<Entity, &Entity::color, &Entity::SetColor>;
    using Border = QmColorProps<Entity, &Entity::border_color, &Entity::SetBorderColor>;
    static const QmProps<Entity> props({
        {3001, [](auto& e, Exchange& out) { out.SetId(e.id); },
         [](Entity& e, const Exchange& in) {
             uint64_t id;
             // Lists delete what has the id 0.
             if (!in.TakeId(id) || !id) return false;
             e.SetId(id);
             return true;
         },
         PropSilent},
        {3002, &Entity::key, &Entity::SetKey},
        Main::Text(3003),
        Border::Text(3004),
        Main::ByLayer(3005),
        Main::ByBlock(3006),
        Border::ByLayer(3007),
        Border::ByBlock(3008),
        Main::Index(3009),
        Main::Rgb(3010),
        Border::Index(3011),
        Border::Rgb(3012),
        {3013, [](auto& e) -> QmDbLayer* { return e.layer; }, &Entity::SetLayer},
        {3014, &Entity::linetype, &Entity::SetLinetype},
        {3015, &Entity::ltscale, &Entity::SetLtScale},
        {3016, &Entity::lineweight, &Entity::SetLineweight},
        {3017, &Entity::block},
        {3018, &Entity::GetDrawing},
        {3019, [](auto& e) { return e.Has(EntHasBorder); }, &Entity::SetHasBorder},
        {3020, [](auto& e) { return e.layer && !e.layer->IsUnlocked(); }},
        {3021, [](auto& e) { return e.Has(EntFilled); }, &Entity::SetFilled},
        {3022, &Entity::IsShown},
        {3023, [](auto& e) { return e.Has(EntHidden); }, &Entity::SetHidden},
        {3025, &Entity::GetTypeCode},
        // The host may have refused it.
        {3026, &Entity::IsErased, &Entity::SetErased, PropSilent},
        {3027, [](auto& e) { return e.Has(EntProtected); }, &Entity::SetProtected},
        {3028, &Entity::IsSelected},
        {3029, [](auto& e, Exchange& out) { out.SetId(e.sort_key); },
         [](Entity& e, const Exchange& in) { return in.TakeId(e.sort_key); }, PropSilent},
        {3031, &Entity::GetXDataSize, [](Entity& e, int32_t size) { e.AllocXData(size); }},
        {3032, [](auto& e) { return static_cast<void*>(const_cast<uint8_t*>(e.GetXData())); }, &Entity::SetXDataBytes},
        {3033, &Entity::GetXDataText, &Entity::SetXDataText},
        {3034, [](auto& e, Exchange& out) { e.GetXDataGuidText(out.text); },
         [](Entity& e, const Exchange& in) { return in.cell == in.Text && e.SetXDataGuidFromText(in.text); }},
        {3035, &Entity::z, &Entity::SetZ},
    });
    return props;
}

QmPropLine<QmDbEntity> PropZ() {
    return QmProp<QmDbEntity>(3035, AsLength, u"PROP_ENT_Z", &QmDbEntity::z, &QmDbEntity::SetZ);
}

QmPropLine<QmDbEntity> PropBorderColor() {
    return QmProp<QmDbEntity>(3004, AsUsedColor, u"PROP_ENT_BCOLOR", &QmDbEntity::border_color,
                              &QmDbEntity::SetBorderColor);
}

/* Typed access. */

const QmPropTable<QmDbEntity>& QmDbEntity::GetProps() const {
    static const QmProps<QmDbEntity> none(nullptr, {});
    return none;
}

static const QmPropLine<QmDbEntity>* FindTyped(const QmDbEntity& entity, int32_t id) {
    constexpr int32_t first_of_kinds = 3100;
    return (id < first_of_kinds ? GetCommonProps() : entity.GetProps()).FindTyped(id);
}

bool QmDbEntity::GetTypedProp(int32_t id, QmPropExchange& value) const {
    const auto* line = FindTyped(*this, id);
    if (line) line->get(*this, value);
    return line;
}

/// Only a huge number can make others infinite.
static bool Put(QmDbEntity& entity, const QmPropLine<QmDbEntity>& line, const QmPropExchange& value) {
    constexpr double huge = 1e100;
    const auto put = [&] { return entity.TellOf([&] { return line.put(entity, value); }); };
    return std::fabs(value.real) < huge ? put() : entity.EditFinite(put);
}

bool QmDbEntity::PutTypedProp(int32_t id, const QmPropExchange& value) {
    const auto* line = FindTyped(*this, id);
    if (!line || !line->put || line->use & PropHostReads) return false;
    if (line->use & PropSilent) return line->put(*this, value);
    return Put(*this, *line, value);
}

/* Rows. */

int QmDbEntity::GetPropCount() const { return GetProps().heading ? GetProps().GetRowCount() : 0; }

bool QmDbEntity::GetPropDesc(int row, QmPropDesc& desc) const {
    const auto& props = GetProps();
    if (row == 0 && props.heading) {
        desc.SetCategory(KwTranslate(props.heading));
        return true;
    }
    const auto* line = props.GetRow(row);
    if (!line) return false;
    const int flags = (line->put ? 0 : desc.ReadOnly) | (line->use & PropRebuildsRows ? desc.RebuildRows : 0);
    desc.Set(line->id, line->format->kind, KwTranslate(line->key), flags);
    if (line->format->describe) line->format->describe(desc, {GetDrawing(), this});
    return true;
}

bool QmDbEntity::GetPropValue(int32_t id, std::u16string& text) const {
    const auto* line = GetProps().FindRow(id);
    if (!line) return false;
    QmPropExchange value;
    line->get(*this, value);
    text = line->format->print(value, {GetDrawing(), this});
    return true;
}

bool QmDbEntity::SetPropValue(int32_t id, std::u16string_view text) {
    const auto* line = GetProps().FindRow(id);
    if (!line || !line->put) return false;
    QmPropExchange value;
    // A value that is refused leaves the entity as it is, but the row was the right one.
    if (line->format->parse(text, {GetDrawing(), this}, value)) Put(*this, *line, value);
    return true;
}
