// drawing_info.cpp: what there is to know of a drawing as a whole. What can be changed is changed at once.
#include "commands/dialogs.h"
#include "database/block_table.h"
#include "database/drawing.h"
#include "database/view.h"
#include "dialogs/values.h"
#include "foundation/paths.h"
#include "foundation/units.h"
#include "properties/tables.h"

namespace {

using Line = QmPropLine<QmDrawing>;

// The kinds a property can hold are bits in cells, so a line with the bit for Text shows text,
// else one with the bit for Real shows a number with 5 passed as its format, and whatever is left
// shows as an integer.
std::u16string GetText(const QmDrawing& drawing, const Line& line) {
    using E = QmPropExchange;
    E value;
    line.get(drawing, value);
    return line.cells & 1 << E::Text   ? value.text
           : line.cells & 1 << E::Real ? KwFormatFloat(value.real, 5)
                                       : FormatText(u"%d", value.number);
}

// Counterpart of GetText. The kind is chosen by the same tests in the same order, so a value goes
// back as the kind it was shown as.
void PutText(QmDrawing& drawing, const Line& line, std::u16string_view text) {
    using E = QmPropExchange;
    E value;
    value.cell = line.cells & 1 << E::Text ? E::Text : line.cells & 1 << E::Real ? E::Real : E::Int;
    value.text = text;
    // The text is parsed as every kind, whether it fits or not. Only value.cell tells which of the
    // three results counts.
    value.real = ParseFloat(WithDecimalPoint(text));
    value.number = ParseInt(text);
    line.put(drawing, value);
}

/// A property of the drawing.
DgValueRow MakeProp(QmDrawing& drawing, int32_t id, std::u16string name) {
    // A path can be copied from its cell, but the drawing stays where it is.
    constexpr int32_t guid = 401, file = 402, size = 590;
    // The id has to be one that the table has, as the result is used without a test for null. What
    // the closures below refer to lies outside this function, so the drawing has to outlive the
    // rows.
    const Line& line = *GetDrawingProps().FindTyped(id);
    DgValueRow row{std::move(name), [&] { return GetText(drawing, line); }};
    const bool is_fixed = id == guid || id == file;
    // The size gets no put at all. The other rows get one that looks at read_only when it is
    // called, and for the path and the GUID it drops the text.
    if (id != size)
        row.put = [&drawing, &line, is_fixed](std::u16string_view text) {
            if (!is_fixed && !drawing.read_only) PutText(drawing, line, text);
        };
    return row;
}

// A colour travels as the integer of its property. In a read-only drawing the new one is dropped
// without a message.
DgValueRow MakeColor(QmDrawing& drawing, int32_t id, const char16_t* key) {
    const Line& line = *GetDrawingProps().FindTyped(id);
    return DgColorRow(
        key,
        [&] {
            QmPropExchange value;
            line.get(drawing, value);
            return static_cast<KwColor>(value.number);
        },
        [&](KwColor color) {
            QmPropExchange value;
            value.number = static_cast<int32_t>(color);
            if (!drawing.read_only) line.put(drawing, value);
        });
}

/* Counts. They are taken when the dialog opens. */

template <class Record, class Test>
int CountIf(const Record* first, Test test) {
    // Each test adds 0 or 1, and an empty list, whose first record is null, gives 0.
    int count = 0;
    for (const Record* record = first; record; record = record->GetNext()) count += test(*record);
    return count;
}

// Walks all blocks that are not marked and adds up those of their entities that say they are in
// the drawing. An entity of a block is counted once, however often the block is inserted.
int CountEntities(const QmDrawing& drawing) {
    int count = 0;
    for (const QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext())
        if (!block->IsMarked())
            count += CountIf(block->GetFirst(), [](const QmDbEntity& entity) { return entity.IsInDrawing(); });
    return count;
}
int CountBlocks(const QmDrawing& drawing) {
    return CountIf(drawing.blocks->GetFirst(), [](const QmDbBlock& block) { return !block.IsMarked(); });
}
// A view without a block is not on paper, so it counts for false. Each view is therefore in
// exactly one of the two counts, and together they give the number of views.
template <bool on_paper>
int CountViews(const QmDrawing& drawing) {
    return CountIf(drawing.views->GetFirst(),
                   [](const QmDbView& view) { return (view.block && view.block->type == BlockPaper) == on_paper; });
}
// Relies on the count that the table keeps, so unlike CountBlocks it makes no test of the single
// records.
template <QmTableKind table>
int CountRecords(const QmDrawing& drawing) {
    return static_cast<int>(drawing.GetTable(table)->GetCount());
}

// The rows appear in this order. The templates are named with their arguments so that all entries
// are plain functions of one type.
constexpr struct {
    const char16_t* key;
    int (*count)(const QmDrawing& drawing);
} Counts[] = {
    {u"DG_DPR_ENTS", CountEntities},
    {u"DG_DPR_BLOCKS", CountBlocks},
    {u"DG_DPR_MVIEWS", CountViews<false>},
    {u"DG_DPR_PVIEWS", CountViews<true>},
    {u"DG_DPR_LAYERS", CountRecords<TableLayer>},
    {u"DG_DPR_LINETYPES", CountRecords<TableLinetype>},
    {u"DG_DPR_TEXTSTYLES", CountRecords<TableTextStyle>},
    {u"DG_DPR_DIMSTYLES", CountRecords<TableDimStyle>},
    {u"DG_DPR_IMAGES", CountRecords<TableImage>},
};

// The ids are those of the drawing's properties. The order is that of the rows and need not follow
// the numbers.
constexpr struct {
    int32_t id;
    const char16_t* key;
} Colors[] = {
    {418, u"DG_DPR_COLORCURSORM"}, {416, u"DG_DPR_COLORFOREM"}, {414, u"DG_DPR_COLORBACKM"},
    {419, u"DG_DPR_COLORCURSORP"}, {417, u"DG_DPR_COLORFOREP"}, {420, u"DG_DPR_COLORPAPER"},
    {421, u"DG_DPR_COLORPAPER2"},  {415, u"DG_DPR_COLORBACKP"},
};

std::vector<DgValueRow> ListRows(QmDrawing& drawing) {
    constexpr int32_t file = 402, guid = 401, comment = 559, size = 590;
    std::vector<DgValueRow> rows = {
        {KwTranslate(u"DG_DPR_FILENAME"), [&] { return KwGetFileName(drawing.GetFileName(), true); },
         [](std::u16string_view) {}},
        MakeProp(drawing, file, KwTranslate(u"DG_DPR_PATH")),
        MakeProp(drawing, guid, KwTranslate(u"DG_DPR_GUID")),
        MakeProp(drawing, comment, KwTranslate(u"DG_DPR_DESCR"))};
    // The count is turned into text here and the closure owns that text, so it stays as it is
    // while the dialog is open. The property rows read the drawing anew each time instead.
    for (const auto& [key, count] : Counts)
        rows.push_back({KwTranslate(key), [text = FormatText(u"%d", count(drawing))] { return text; }});
    for (const auto& [id, key] : Colors) rows.push_back(MakeColor(drawing, id, key));
    // Each kind has ten ids in a row: 560 to 569, 570 to 579 and 580 to 589. For example, first
    // 570 and i 3 give property 573, shown as User Float 3.
    for (const auto& [first, format] :
         {std::pair(560, u"User Int %d"), {570, u"User Float %d"}, {580, u"User String %d"}})
        for (int i = 0; i < 10; ++i) rows.push_back(MakeProp(drawing, first + i, FormatText(format, i)));
    rows.push_back(MakeProp(drawing, size, KwTranslate(u"DG_DPR_XDATASIZE")));
    return rows;
}

struct DrawingInfo {
    QmDrawing* drawing;
    DgValueList values;

    void Open(HWND control) {
        // As much as a file takes.
        constexpr size_t longest = 4090;
        // The columns have to be there before the rows are filled in. The limit is raised in
        // between, as the grid would otherwise stop at 2047 characters.
        values.Open(control, {u"DG_DPR_H_NAME", 180}, {u"DG_DPR_H_VALUE", 270}, DialogDrawingInfo);
        values.GetGrid().longest_text = longest;
        values.Fill(ListRows(*drawing));
    }
    void Hear(DgDialog& dialog) { values.Hear(dialog); }
};

}  // namespace

// The table is built once and shared by all calls, while what belongs to one dialog lives in
// values. The answer of DgRun is not needed, as changes have reached the drawing by then.
void DgDrwInfo(HWND owner, QmDrawing& drawing) {
    using enum ControlKind;
    using D = DrawingInfo;
    static const DgTable<D> table(
        {.number = 2011,
         .title = u"DG_DRWPROPS",
         .help = 35,
         .resizable = true,
         .least = {400, 200},
         .settings = DialogDrawingInfo},
        {{Custom, 101, CKwGrid::ClassName, SIZE{450, 300}, Wide, First, DgStyle{WS_BORDER}, DgOpen{&D::Open}, &D::Hear},
         {DefaultButton, 901, u"DG_OK"}});
    D values{&drawing, {}};
    DgRun(table, values, owner, &drawing);
}
