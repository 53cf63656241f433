// drawing.cpp: drawings and the records in their tables, as hosts reach them.
#include "api/arguments.h"
#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/image.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/text_style.h"
#include "database/view.h"
#include "foundation/color.h"
#include "foundation/ids.h"
#include "foundation/lifetime.h"

#include "morvelant.h"

// Makes, resets and deletes drawings, and gives the host the records in their tables and the
// entities in their blocks. Handles are resolved first; EditDrawing stands before records are
// added, sorted or deleted, and OpenDrawing before a drawing is reset or deleted. A kind number
// picks a table through GetTable, and entity lookups walk the blocks through FindInBlocks. A main
// handle that does not resolve ends in null or 0.
void* qmCreateDrawing() {
    // Cleared first, so that an error left by an earlier call is not taken for one of this call.
    LastErrorCode = ErrNone;
    auto* drawing = new QmDrawing;
    drawing->InitNew();
    return KwToHandle(drawing);
}

int32_t qmDeleteDrawing(void* handle) {
    QmDrawing* drawing = OpenDrawing(handle);
    // A drawing marked as lent is refused just like a bad handle, with the same error code, so the
    // host cannot delete it by this call.
    if (!drawing || drawing->lent) {
        LastErrorCode = ErrWrongObject;
        return 0;
    }
    KwDelete(drawing);
    return 1;
}

void ShowIn(void* window, void* drawing) {
    if (!window) return;
    // A drawing that does not resolve only skips the choice of view; the window still gets the
    // focus.
    if (const QmDrawing* const shown = AsDrawing(drawing))
        qmWndSelectView(window, KwToHandle(shown->views->GetActive()));
    qmWndSetFocus(window);
}

int32_t qmDrwNew(void* handle, const char16_t* name, void* window) {
    QmDrawing* drawing = OpenDrawing(handle);
    if (!drawing) return 0;
    // The drawing is set up anew in place, so the host's handle goes on naming the same object.
    drawing->InitNew();
    // Without a name the drawing keeps whatever InitNew left.
    if (!AsText(name).empty()) drawing->SetFileName(AsText(name));
    ShowIn(window, handle);
    return 1;
}

int32_t qmDrwPurge(void* drawing) { return AsDrawing(drawing) != nullptr; }

int32_t qmDrwRegenViews(void* handle, void* entity) {
    QmDrawing* drawing = AsDrawing(handle);
    if (!drawing) return 0;
    QmDbEntity* one = AsEntity(entity);
    // An entity handle that does not resolve counts as none and regenerates everything, unlike in
    // qmCmdRegen, which refuses it.
    one ? drawing->RegenViews(*one) : drawing->RegenViews();
    const auto* view = drawing->views->GetActive();
    // Grips are rebuilt only for the block in the active view, and only while the option asks for
    // it. This comes after the regeneration, so they are built from the new state.
    if (view && view->block && GripRebuildOnRegen) view->block->selection.BuildGrips();
    return 1;
}

int32_t qmDrwResolveBlocks(void* handle, int32_t) {
    QmDrawing* drawing = EditDrawing(handle);
    if (drawing) drawing->ResolveBlockRefs();
    return drawing != nullptr;
}

/* Tables. */

static QmDbSymbolTable* GetTable(void* handle, int32_t kind) {
    const QmDrawing* drawing = AsDrawing(handle);
    // Null stands for a bad drawing as well as for a table that is not there, so callers need only
    // one test.
    return drawing ? drawing->GetTable(kind) : nullptr;
}

int32_t qmDrwClearXData(void* handle, int32_t kind, int32_t) {
    QmDrawing* drawing = AsDrawing(handle);
    QmDbSymbolTable* table = GetTable(handle, kind);
    if (table) table->ClearXData();
    // Kind 0 means the drawing itself, whose user values are cleared here.
    if (drawing && kind == 0) {
        drawing->ClearUserValues();
        drawing->SetModifiedQuietly();
    }
    // Kind 0 succeeds with any valid drawing, even when no table was found for it.
    return table || (drawing && kind == 0);
}

int32_t qmDrwCountObjects(void* drawing, int32_t kind) {
    const QmDbSymbolTable* table = GetTable(drawing, kind);
    // An empty table and a missing one both give 0, so the count cannot tell them apart.
    return table ? static_cast<int32_t>(table->GetCount()) : 0;
}

void* qmDrwGetFirstObject(void* drawing, int32_t kind) {
    const QmDbSymbolTable* table = GetTable(drawing, kind);
    return table ? KwToHandle(table->GetFirst()) : nullptr;
}

void* qmDrwGetNextObject(void* drawing, void* record) {
    // The drawing handle only has to be valid; the next step is taken from the record itself.
    const QmDbTableRecord* found = AsDrawing(drawing) ? AsRecord(record) : nullptr;
    return found ? KwToHandle(found->GetNext()) : nullptr;
}

static void* GetById(void* drawing, int32_t kind, uint64_t id) {
    const QmDbSymbolTable* table = GetTable(drawing, kind);
    // Id 0 is never looked up and gives null, for both the number and the hexadecimal form.
    return table && id ? KwToHandle(table->FindRecord(id)) : nullptr;
}

void* qmDrwGetObjectByID(void* drawing, int32_t kind, int32_t id) { return GetById(drawing, kind, AsId(id)); }
void* qmDrwGetObjectByIDH(void* drawing, int32_t kind, const char16_t* id) {
    return GetById(drawing, kind, KwHexToId(AsText(id)));
}

void* qmDrwGetObjectByName(void* drawing, int32_t kind, const char16_t* name) {
    const QmDbSymbolTable* table = GetTable(drawing, kind);
    return table ? KwToHandle(table->FindByName(AsText(name))) : nullptr;
}

int32_t qmDrwSortObjects(void* drawing, int32_t kind) {
    // EditDrawing is asked before the table is fetched, so a drawing that may not be edited is not
    // sorted.
    QmDbSymbolTable* table = EditDrawing(drawing) ? GetTable(drawing, kind) : nullptr;
    if (table) table->SortByOrder();
    return table != nullptr;
}

int32_t qmDrwDeleteObject(void* handle, void* record_handle) {
    QmDrawing* drawing = EditDrawing(handle);
    QmDbTableRecord* record = AsRecord(record_handle);
    // The record must belong to this very drawing, and DeleteUnused has the last word on whether
    // it goes.
    return drawing && record && record->drawing == drawing && drawing->DeleteUnused(record);
}

/* New records. */

void* qmDrwAddLayer(void* handle, const char16_t* name, const char16_t* color, void* linetype, int32_t lineweight) {
    QmDrawing* drawing = EditDrawing(handle);
    if (!drawing) return nullptr;
    // The result of the parse below is not tested, so value needs a start of its own.
    uint32_t value = KwColorByBlock;
    KwParseColor(AsText(color).empty() ? u"foreground" : AsText(color), true, value);
    // AsRecord gets the table kind and the drawing along with the handle, since a layer should
    // point only to a linetype of its own drawing.
    auto* own_linetype = AsRecord<QmDbLinetype>(linetype, TableLinetype, drawing);
    return KwToHandle(drawing->layers->Add(AsText(name), value, own_linetype, lineweight));
}

void* qmDrwAddLinetype(void* handle, const char16_t* name, const char16_t* definition) {
    QmDrawing* drawing = EditDrawing(handle);
    return drawing ? KwToHandle(drawing->linetypes->Add(AsText(name), AsText(definition), {})) : nullptr;
}

void* qmDrwAddLinetypeF(void* handle, const char16_t* name, const char16_t* file, const char16_t* name_in_file) {
    QmDrawing* drawing = EditDrawing(handle);
    // AddFromFile wants the name in the file first and the new record's name last, the reverse of
    // the host's order.
    return drawing ? KwToHandle(drawing->linetypes->AddFromFile(AsText(name_in_file), AsText(file), AsText(name)))
                   : nullptr;
}

void* qmDrwAddTextStyle(void* handle, const char16_t* name, const char16_t* font) {
    QmDrawing* drawing = EditDrawing(handle);
    return drawing ? KwToHandle(drawing->text_styles->Add(AsText(name), AsText(font))) : nullptr;
}

void* qmDrwAddDimStyle(void* handle, const char16_t* name) {
    QmDrawing* drawing = EditDrawing(handle);
    return drawing ? KwToHandle(drawing->dim_styles->Add(AsText(name))) : nullptr;
}

void* qmDrwAddMlineStyle(void* handle, const char16_t* name) {
    QmDrawing* drawing = EditDrawing(handle);
    return drawing ? KwToHandle(drawing->mline_styles->Add(AsText(name))) : nullptr;
}

void* qmDrwAddBlock(void* handle, const char16_t* name, double x, double y) {
    // The base point goes through EditDrawing before the block is made, so a refused point leaves
    // no block behind.
    QmDrawing* drawing = EditDrawing(handle, x, y);
    QmDbBlock* block = drawing ? drawing->blocks->Add(AsText(name)) : nullptr;
    if (block) block->SetBasePoint(x, y, 0);
    return KwToHandle(block);
}

void* qmDrwAddBlockFromDrw(void* handle, const char16_t* name, void* source, int32_t mode, void* parent) {
    // The source must pass EditDrawing too, not just the drawing that receives the block.
    QmDrawing *drawing = EditDrawing(handle), *from = EditDrawing(source);
    if (!drawing || !from) return nullptr;
    return KwToHandle(
        drawing->blocks->AddDrawingAsBlock(AsText(name), *from, static_cast<QmBlockMode>(mode), AsWindow(parent)));
}

void* qmDrwAddViewPaper(void* handle, const char16_t* name, int32_t size_code, int32_t landscape, double width,
                        double height) {
    // Width and height are put to EditDrawing only for size code 0; with any other code they
    // cannot make the call fail here.
    QmDrawing* drawing = size_code ? EditDrawing(handle) : EditDrawing(handle, width, height);
    QmDbView* view = nullptr;
    // Success and the view are tested separately, because the view is needed for everything below.
    if (!drawing || !drawing->blocks->AddViewPaper(AsText(name), &view) || !view) return nullptr;
    // Works on a copy and gives it back through SetPaper, so the view changes in one step. If
    // ViewChoosePaper fails, the copy gets just its orientation from the host.
    QmPaperSize paper = view->page->paper;
    if (!ViewChoosePaper(paper, size_code, landscape, width, height)) paper.landscape = landscape;
    view->SetPaper(paper);
    // Comes after SetPaper, so that the view is built for the new paper.
    view->RegenAll();
    return KwToHandle(view);
}

void* qmDrwGetViewByBlock(void* handle, void* block) {
    const QmDrawing* drawing = AsDrawing(handle);
    const QmDbBlock* shown = AsBlock(block);
    return drawing && shown ? KwToHandle(drawing->views->FindByBlock(shown)) : nullptr;
}

/* Entities wherever they are. */

template <class Find>
static void* FindInBlocks(void* handle, Find find) {
    const QmDrawing* drawing = AsDrawing(handle);
    // Goes through the blocks in table order and stops at the first hit. With a bad drawing handle
    // the loop does not run at all.
    for (QmDbBlock* block = drawing ? drawing->blocks->GetFirst() : nullptr; block; block = block->GetNext())
        if (QmDbEntity* entity = find(*block)) return KwToHandle(entity);
    return nullptr;
}

static void* GetEntity(void* drawing, uint64_t id) {
    // Id 0 ends here without a search through the blocks.
    return id ? FindInBlocks(drawing, [=](const QmDbBlock& block) { return block.FindEntity(id); }) : nullptr;
}

void* qmDrwGetEntByID(void* drawing, int32_t id) { return GetEntity(drawing, AsId(id)); }
void* qmDrwGetEntByIDH(void* drawing, const char16_t* id) { return GetEntity(drawing, KwHexToId(AsText(id))); }
void* qmDrwGetEntByKey(void* drawing, int32_t key) {
    // Should two blocks hold the same key, the one earlier in the table answers.
    return FindInBlocks(drawing, [=](const QmDbBlock& block) { return block.FindByKey(key); });
}

int32_t qmLayerClear(void* handle, void* block_handle) {
    auto* layer = AsRecord<QmDbLayer>(handle, TableLayer);
    // A layer has no drawing handle from the host, so its own drawing is the one put to
    // EditDrawing.
    if (!layer || !EditDrawing(KwToHandle(layer->drawing))) return 0;
    // No block handle means the layer is cleared everywhere. One that is given but is no block of
    // the layer's drawing clears nothing and answers 0, so a wrong handle does not widen the call.
    if (!block_handle) {
        layer->ClearEntities();
        return 1;
    }
    QmDbBlock* block = AsRecord<QmDbBlock>(block_handle, TableBlock, layer->drawing);
    if (block) block->ClearLayer(*layer);
    return block != nullptr;
}

/* Multiline styles. */

int32_t qmMLStyleAddLine(void* handle, double offset, const char16_t* text, void* linetype) {
    auto* style = AsRecord<QmDbMlineStyle>(handle, TableMlineStyle);
    if (!style || !std::isfinite(offset)) return 0;
    uint32_t color = KwColorByLayer;
    // An empty text keeps by layer, while one that cannot be read becomes by block.
    if (!AsText(text).empty() && !KwParseColor(AsText(text), true, color)) color = KwColorByBlock;
    const bool added = style->AddLine(offset, color, AsRecord<QmDbLinetype>(linetype, TableLinetype, style->drawing));
    // Sorting may move the new line, so the host should not count on its index being the last one.
    style->SortLines();
    if (added) style->drawing->modified = true;
    return added;
}

int32_t qmMLStyleDelLine(void* handle, int32_t index) {
    auto* style = AsRecord<QmDbMlineStyle>(handle, TableMlineStyle);
    // Any negative index stands for CurrentLine. The drawing is marked as modified only after a
    // line has really gone.
    if (!style || !style->DelLine(index < 0 ? QmDbMlineStyle::CurrentLine : index)) return 0;
    style->drawing->modified = true;
    return 1;
}

int32_t qmMLStyleSortLines(void* handle) {
    auto* style = AsRecord<QmDbMlineStyle>(handle, TableMlineStyle);
    if (style) style->SortLines();
    return style != nullptr;
}
