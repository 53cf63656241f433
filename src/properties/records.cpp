// records.cpp: the properties that all table records have, those of layers and linetypes, and of fonts.
#include "database/block.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "properties/tables.h"

using R = QmDbTableRecord;

// Builds the tables of properties for table records and fonts. A line ties a number to a getter
// and, where the value can be changed, to a setter, which may refuse by returning false.
// GetCommonLines makes what all records share, the layer and linetype tables add their own
// numbers, and GetRecordProps picks the table for a kind of record. The tables are statics made at
// the first call, so the references handed out stay valid.
static std::vector<QmProp<R>> GetCommonLines() {
    const std::vector<QmProp<R>> lines = {
        {1001, "identifier", [](auto& r) { return QmPropId{r.id}; },
         [](R& r, QmPropId id) {
             // Nothing can be found by the id 0, and only one record by any other.
             if (!id.value || (id.value != r.id && r.table && r.table->FindRecord(id.value))) return false;
             r.SetId(id.value);
             r.drawing->RaiseId(id.value);
             return true;
         }},
        {1002, "name", &R::GetName,
         [](R& r, const std::u16string& name) { return r.table && r.table->RenameRecord(name, &r); }},
        {1003, "description", &R::GetDescription, &R::SetDescription},
        {1004, "drawing", &R::drawing},
        {1005, "will be deleted", &R::IsMarked},
        {1010, "the host's own key; not saved", [](auto& r) { return QmPropId{r.key}; },
         [](R& r, QmPropId key) { r.key = key.value; }},
        {1011, "kind of record", &R::kind},
        {1012, "place in a sorted table; not saved", &R::order, Stored},
        {1014, "the host's data", [](auto& r) { return r.xdata.GetBytes(); },
         [](R& r, void* bytes) {
             // Refused bytes do not count as a change; Changed is called only after they were
             // taken.
             if (!r.xdata.SetBytes(bytes)) return false;
             r.Changed();
             return true;
         }},
        {1015, "the host's data as a text", [](auto& r) { return r.xdata.GetText(); },
         [](R& r, const std::u16string& text) {
             r.xdata.SetText(text);
             r.Changed();
         }},
        {1099, "how often it is used",
         [](auto& r) {
             // The count is made anew at each question, and use_count is read only after it.
             r.drawing->CountTableRefs();
             return r.use_count;
         }},
    };
    std::vector<QmProp<R>> saved = {
        {1013, "size of the host's data in bytes", [](auto& r) { return r.xdata.GetSize(); },
         // A text stays one.
         [](R& r, int32_t size) { r.xdata.SetSize(size, r.xdata.GetKind()); }},
    };
    // Gives 1016 to 1020 to the whole numbers and 1021 to 1025 to the reals; i = 2 makes 1018 and
    // 1023.
    for (int i = 0; i < 5; ++i) {
        // The index is captured by value because the lambda outlives the loop, and decltype(auto)
        // hands out the element itself instead of a copy.
        saved.push_back(
            {1016 + i, "numbers of the host", [i](auto& r) -> decltype(auto) { return r.user_ints[i]; }, Stored});
        saved.push_back(
            {1021 + i, "numbers of the host", [i](auto& r) -> decltype(auto) { return r.user_reals[i]; }, Stored});
    }
    return Saved(saved, lines);
}

const QmPropTable<R>& GetRecordProps() {
    static const QmProps<R> props(GetCommonLines());
    return props;
}

// Null for a kind that is not listed here, so callers have to test the result.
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
        case TableImage:
            return &GetImageProps();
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
    // Two lines turn their flag round: 1133 answers the opposite of IsUnlocked, and 1134 negates
    // both ways, so that true put there calls SetPrintable(false).
    static const QmProps<L> props(Saved<L>({
        Color::Text(1125, "colour"),
        Border::Text(1126, "border colour"),
        Color::Index(1127, "colour by its index"),
        Color::Rgb(1128, "colour as RGB"),
        Border::Index(1129, "border colour by its index"),
        Border::Rgb(1130, "border colour as RGB"),
        {1131, "linetype", &L::linetype, &L::SetLinetype},
        {1132, "lineweight in 1/100 mm", &L::lineweight, &L::SetLineweight},
        {1133, "locked", [](auto& l) { return !l.IsUnlocked(); }, &L::SetLocked},
        {1134, "not printed", [](auto& l) { return !l.IsPrintable(); }, [](L& l, bool on) { l.SetPrintable(!on); }},
        {1135, "shown", &L::IsOn, &L::SetVisible},
        {1136, "layer 0", &L::IsFixed},
        {1138, "mark of the host", [](auto& l) { return (l.flags & LayFree) != 0; },
         [](L& l, bool on) { l.flags = on ? l.flags | LayFree : l.flags & ~LayFree; }},
    }));
    return props;
}

const QmPropTable<R>& GetLinetypeProps() {
    using L = QmDbLinetype;
    // Only the definition and the scale can be put; the other lines have no setter.
    static const QmProps<L> props({
        {1141, "definition", &L::GetDefinition, &L::SetDefinition},
        {1142, "scale", &L::GetScale, &L::SetScale},
        {1143, "number of dashes and gaps", [](auto& l) { return l.GetParts().size(); }},
        {1144, "length of the pattern", &L::GetLength},
        {1145, "length of its dashes", &L::GetDashLength},
        {1146, "cannot be deleted", &L::IsFixed},
    });
    return props;
}

const QmPropTable<QmFont>& GetFontProps() {
    using F = QmFont;
    // 287 and 288 work as a pair: the host first stores a letter's code in current_character, then
    // asks 288 for its shape. Since that code is a field of the font, it stays chosen for later
    // questions.
    static const QmProps<F> props({
        {281, "file", &F::file_name},
        {282, "name", &F::name},
        {283, "units of a letter's height", &F::units},
        {284, "letters are filled", &F::filled},
        {285, "letters have pens", &F::has_pens},
        {286, "number of letters", &F::glyph_count},
        {287, "letter that 288 answers", &F::current_character, Stored},
        {288, "its shape",
         [](auto& font) {
             // The cast keeps the low 16 bits: 65601 would become 65, which is another letter. The
             // comparison on the next line notices that, and the answer is null.
             const auto code = static_cast<char16_t>(font.current_character);
             const QmGlyph* glyph = code == font.current_character ? const_cast<F&>(font).GetGlyph(code) : nullptr;
             return const_cast<void*>(static_cast<const void*>(glyph));
         }},
    });
    return props;
}
