// file_write.cpp: writes a drawing, field by field, in the current version of the format.
#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/drawing.h"
#include "database/file.h"
#include "database/image.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "database/view.h"
#include "foundation/compress.h"
#include "foundation/stream.h"

#include <cstdio>

// "QMD" and four digits make seven characters, for version 62 "QMD0062". With the closing zero
// they fill the eight bytes that `DbReadSignature` reads.
static void WriteSignature(CKwStream& stream) {
    char signature[8], label[40];
    std::snprintf(signature, sizeof signature, "QMD%04d", DrawingVersion);
    std::snprintf(label, sizeof label, "Format Signature (%s)", signature);
    stream.WriteData(label, signature, sizeof signature);
}

// The packed size goes first: loading uses it to pass over the picture, and `DbReadFilePreview` to
// fetch it.
static void WritePreview(const std::vector<uint8_t>& preview, CKwStream& stream) {
    const std::vector<uint8_t> packed = KwCompress(preview);
    stream.WriteInt4("Size of Preview Image", static_cast<int32_t>(packed.size()));
    stream.WriteData("Data of Preview Image", packed.data(), packed.size());
}

// A GUID made for a file goes only into that file; the drawing in memory keeps its own. The fields
// have to stay in the order of `ReadIdentity`.
static void WriteIdentity(const QmDrawing& drawing, CKwStream& stream) {
    // Each file is a drawing of its own; a copy in memory is still the same one.
    stream.WriteText("GUID", stream.IsMemory() ? drawing.GetGuidText() : UuidToText(CreateUuid().value_or(Uuid())));
    stream.WriteText("Comment", drawing.comment);
    for (const int32_t value : drawing.user_ints) stream.WriteInt4("User Int", value);
    for (const double value : drawing.user_reals) stream.WriteFloat8("User Float", value);
    for (const std::u16string& text : drawing.user_strings) stream.WriteText("User String", text);
    const QmHostData& extra = drawing.extra_data;
    // Written even when it is 0, because the reader expects a size in any case.
    stream.WriteInt4("size of extra data", extra.GetSize());
    if (extra.GetSize()) stream.WriteData("extra data", extra.GetBytes(), extra.GetSize());
}

// Order and width of each field have to match what `ReadHeader` does for the current version. A
// field added here needs a higher `DrawingVersion` and a test for it there, or older files would
// be read out of step. Ranges are not tested here, but the reader drops some values that are
// outside of them.
static void WriteHeader(const QmDrawingHeader& header, CKwStream& stream) {
    const auto color = [&](const char* label, uint32_t value) { stream.WriteInt4(label, static_cast<int32_t>(value)); };
    const auto small = [&](const char* label, int32_t value) { stream.WriteInt1(label, static_cast<uint8_t>(value)); };
    const auto middle = [&](const char* label, int32_t value) { stream.WriteInt2(label, static_cast<int16_t>(value)); };
    color("ColorCursorModel", header.cursor_model);
    color("ColorForeModel", header.fore_model);
    color("ColorBackModel", header.back_model);
    color("ColorCursorPaper", header.cursor_paper);
    color("ColorForePaper", header.fore_paper);
    color("ColorPaper", header.paper);
    color("ColorPaperShadow", header.paper_shadow);
    color("ColorBackPaper", header.back_paper);
    middle("Point mode", header.pdmode);
    stream.WriteFloat4("Point size", header.pdsize);
    small("AUNITS", header.aunits);
    stream.WriteFloat8("ANGBASE", header.angbase);
    small("ANGDIR, 0-CW 1-CCW", header.angdir);
    small("AUPREC", header.auprec);
    color("Active color", header.color);
    color("Active border color", header.border_color);
    middle("Active lineweight", header.lineweight);
    middle("Default lineweight", header.default_lineweight);
    middle("Scale for lineweights, pixels/mm", header.lineweight_scale);
    small("Display lineweights", header.show_lineweights);
    // Only four bytes are kept: a scale of 0.1 comes back as about 0.1000000015.
    stream.WriteFloat4("Active linetype scale", header.ltscale);
    small("INSUNITS", header.insunits);
    small("LUNITS", header.lunits);
    small("LUPREC", header.luprec);
    small("Synchronize layouts zoom", header.sync_zoom);
    small("CMLJUST", header.mline_justify);
    stream.WriteFloat4("CMLSCALE", header.mline_scale);
}

/* Tables. */

static bool IsAlwaysSaved(const QmDbTableRecord&) { return true; }
// A marked block stays out of the file, and `IsViewSaved` then leaves out its layouts too.
static bool IsBlockSaved(const QmDbTableRecord& block) { return !block.IsMarked(); }
/// A layout goes with its block.
static bool IsViewSaved(const QmDbTableRecord& record) {
    // The cast holds only for records of the view table, the one table this test is passed with. A
    // view that is no layout is saved in any case, a layout without a block is not.
    const auto& view = static_cast<const QmDbView&>(record);
    return !view.IsLayout() || (view.block && IsBlockSaved(*view.block));
}

static bool WriteRecords(const char* count_label, const QmDbSymbolTable& table, CKwStream& stream,
                         bool (*is_saved)(const QmDbTableRecord&) = IsAlwaysSaved) {
    // Two passes, because the reader needs the number before the first record. Of five records
    // with two left out, 3 is written, and the second pass counts it down to 0.
    int32_t count = 0;
    for (const QmDbTableRecord* record = table.GetFirst(); record; record = record->GetNext())
        count += is_saved(*record);
    stream.WriteInt4(count_label, count);
    for (const QmDbTableRecord* record = table.GetFirst(); record; record = record->GetNext()) {
        if (!is_saved(*record)) continue;
        if (!record->SaveRecord(stream)) return false;
        --count;
    }
    // A rest means that `is_saved` has answered differently in the two passes. The number in the
    // file is then wrong, so the stream is marked as failed.
    if (count) stream.SetError();
    return !stream.HasError();
}

static void WriteActive(const char* label, const QmDbSymbolTable& table, CKwStream& stream) {
    // 0 stands for no active record, and `ReadActive` takes it so.
    stream.WriteInt8(label, table.active ? static_cast<int64_t>(table.active->id) : 0);
}

/// Files know two levels: the root, and everything below it.
static void WriteFilter(const QmLayFilter& filter, int32_t level, CKwStream& stream) {
    stream.WriteInt4("Filter level", level);
    filter.Save(stream);
    // Each filter comes before its children, and all of them get level 2. If B lies in A and A in
    // the root, both come back as children of the root.
    for (const auto& child : filter.children) WriteFilter(*child, 2, stream);
}

static void WriteLayerSettings(QmDbLayerTable& layers, CKwStream& stream) {
    // The 1 is the root, which `WriteFilter` writes too. A root with three filters below it, at
    // whatever depth, gives 4.
    stream.WriteInt4("Number of layers filters", 1 + layers.filters.CountDescendants());
    WriteFilter(layers.filters, 1, stream);
    const QmLayFilter* current = layers.filters.FindCurrent();
    // An empty name is written when there is no current filter.
    stream.WriteText("Name of current filter", current ? current->name : std::u16string());
    stream.WriteInt1("Invert filter", layers.invert_filter);
    stream.WriteInt1("Apply to layers toolbar", layers.filter_toolbar);
    stream.WriteInt4("Number of layers states", static_cast<int32_t>(layers.states.size()));
    for (const auto& state : layers.states) state->Save(stream);
}

static bool WriteBlocks(const QmDrawing& drawing, CKwStream& stream) {
    // The total stands before the number of blocks, so that `ReadBlocks` can announce it to the
    // host before it reads the first one.
    const int32_t entities = drawing.blocks->CountAllEntities();
    stream.WriteInt4("Total number of entities in blocks", entities);
    DbBeginProgress(drawing, entities);
    return WriteRecords("Number of blocks", *drawing.blocks, stream, IsBlockSaved);
}

// The tables go out in the order in which `DbReadDrawing` takes them, and a change to one needs
// the same change to the other.
bool DbWriteDrawing(const QmDrawing& drawing, CKwStream& stream, const std::vector<uint8_t>& preview) {
    // Nothing is written and the stream is not marked, so the caller has to look at the answer.
    if (drawing.IsPreviewing()) return false;
    // Has to be done before the blocks and views are counted and written.
    drawing.blocks->KeepUsed();
    WriteSignature(stream);
    if (!stream.text_mode) WritePreview(preview, stream);
    WriteIdentity(drawing, stream);
    WriteHeader(drawing.header, stream);

    if (!WriteRecords("Number of linetypes", *drawing.linetypes, stream)) return false;
    WriteActive("ID of active linetype", *drawing.linetypes, stream);
    if (!WriteRecords("Number of layers", *drawing.layers, stream)) return false;
    WriteActive("ID of active layer", *drawing.layers, stream);
    WriteLayerSettings(*drawing.layers, stream);
    if (!WriteRecords("Number of text styles", *drawing.text_styles, stream)) return false;
    WriteActive("ID of active text style", *drawing.text_styles, stream);
    if (!WriteRecords("Number of dimension styles", *drawing.dim_styles, stream)) return false;
    WriteActive("ID of active dimension style", *drawing.dim_styles, stream);
    if (!WriteRecords("Number of multiline styles", *drawing.mline_styles, stream)) return false;
    WriteActive("ID of active multiline style", *drawing.mline_styles, stream);
    // No active id follows the images; after loading, the first one is made active.
    if (!WriteRecords("Number of raster images", *drawing.images, stream)) return false;
    if (!WriteBlocks(drawing, stream)) return false;
    if (!WriteRecords("Number of views", *drawing.views, stream, IsViewSaved)) return false;
    WriteActive("ID of active view", *drawing.views, stream);
    return !stream.HasError();
}
