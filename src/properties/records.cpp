// records.cpp: the properties that all table records have, those of layers and linetypes, and of fonts.
#include "database/block.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "properties/tables.h"

using R = QmDbTableRecord;
using Exchange = QmPropExchange;

static std::vector<QmProp<R>> GetCommonLines() {
    const std::vector<QmProp<R>> lines = {
        {1001, [](auto& r, Exchange& out) { out.SetId(r.id); },
         [](R& r, const Exchange& in) {
             uint64_t id;
             // Nothing can be found by the id 0, and only one record by any other.
             if (!in.TakeId(id) || !id || (id != r.id && r.table && r.table->FindRecord(id))) return false;
             r.SetId(id);
             r.drawing->RaiseId(id);
             return true;
         }},
        {1002, &R::GetName,
         [](R& r, const std::u16string& name) { return r.table && r.table->RenameRecord(name, &r); }},
        {1003, &R::GetDescription, &R::SetDescription},
        {1004, &R::drawing},
        {1005, &R::IsMarked},
        {1010, [](auto& r, Exchange& out) { out.SetId(r.key); },
         [](R& r, const Exchange& in) { return in.TakeId(r.key); }},
        {1011, &R::kind},
        {1012, &R::order, Stored},
        {1014, [](auto& r) { return const_cast<void*>(static_cast<const void*>(r.GetXData().data())); },
         [](R& r, void* bytes) {
             r.SetXData(bytes);
             return bytes && !r.GetXData().empty();
         }},
        {1015, &R::GetXDataText, &R::SetXDataText},
        {1099,
         [](auto& r) {
             r.drawing->CountTableRefs();
             return r.use_count;
         }},
    };
    std::vector<QmProp<R>> saved = {
        {1013, [](auto& r) { return static_cast<int32_t>(r.GetXData().size()); },
         [](R& r, int32_t size) { r.SetXDataSize(size); }},
    };
    for (int i = 0; i < 5; ++i) {
        saved.push_back({1016 + i, [i](auto& r) -> decltype(auto) { return r.user_ints[i]; }, Stored});
        saved.push_back({1021 + i, [i](auto& r) -> decltype(auto) { return r.user_reals[i]; }, Stored});
    }
    return Saved(saved, lines);
}

const QmPropTable<R>& GetRecordProps() {
    static const QmProps<R> props(GetCommonLines());
    return props;
}

const QmPropTable<R>* GetRecordProps(uint16_t kind) {
    switch (kind) {
        case TableLayer:
            return &GetLayerProps();
        case TableLinetype:
            return &GetLinetypeProps();
        case TableTextStyle:
            return &GetTextStyleProps();
        case TableDimStyle:
            return &GetDimStyleProps();
        case TableMlineStyle:
            return &GetMlineStyleProps();
        case TableBlock:
            return &GetBlockProps();
        case TableView:
            return &GetViewProps();
        default:
            return nullptr;
    }
}

const QmPropTable<R>& GetLayerProps() {
    using L = QmDbLayer;
    using Color = QmColorProps<L, &L::color, &L::SetColor>;
    using Border = QmColorProps<L, &L::border_color, &L::SetBorderColor>;
    static const QmProps<L> props(Saved<L>({
        Color::Text(1125),
        Border::Text(1126),
        Color::Index(1127),
        Color::Rgb(1128),
        Border::Index(1129),
        Border::Rgb(1130),
        {1131, &L::linetype, &L::SetLinetype},
        {1132, &L::lineweight, &L::SetLineweight},
        {1133, [](auto& l) { return !l.IsUnlocked(); }, &L::SetLocked},
        {1134, [](auto& l) { return !l.IsPrintable(); }, [](L& l, bool on) { l.SetPrintable(!on); }},
        {1135, &L::IsOn, &L::SetVisible},
        {1136, &L::IsFixed},
        {1138, [](auto& l) { return (l.flags & LayFree) != 0; },
         [](L& l, bool on) { l.flags = on ? l.flags | LayFree : l.flags & ~LayFree; }},
    }));
    return props;
}

const QmPropTable<R>& GetLinetypeProps() {
    using L = QmDbLinetype;
    static const QmProps<L> props({
        {1141, &L::GetDefinition, &L::SetDefinition},
        {1142, &L::GetScale, &L::SetScale},
        {1143, [](auto& l) { return l.GetParts().size(); }},
        {1144, &L::GetLength},
        {1145, &L::GetDashLength},
        {1146, &L::IsFixed},
    });
    return props;
}

const QmPropTable<QmFont>& GetFontProps() {
    using F = QmFont;
    static const QmProps<F> props({
        {281, &F::file_name},
        {282, &F::name},
        {283, &F::units},
        {284, &F::filled},
        {285, &F::has_pens},
        {286, &F::glyph_count},
        {287, &F::current_character, Stored},
        {288,
         [](auto& font) {
             const auto code = static_cast<char16_t>(font.current_character);
             const QmGlyph* glyph = code == font.current_character ? const_cast<F&>(font).GetGlyph(code) : nullptr;
             return const_cast<void*>(static_cast<const void*>(glyph));
         }},
    });
    return props;
}
