// file_fixup.cpp: after a drawing was read: what its parts know of each other only by id or name.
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

static void ActivateSome(const QmDrawing& drawing) {
    QmDbSymbolTable* const tables[] = {drawing.layers.get(),     drawing.linetypes.get(),    drawing.text_styles.get(),
                                       drawing.dim_styles.get(), drawing.mline_styles.get(), drawing.views.get()};
    for (QmDbSymbolTable* table : tables)
        if (!table->active) table->active = table->GetFirst();
    drawing.images->active = drawing.images->GetFirst();
    for (QmDbBlock* block = drawing.blocks->GetFirst(); block && !drawing.blocks->active; block = block->GetNext())
        drawing.blocks->SetCurrentBlock(block);
}

static void FixupEntities(QmDbBlock& block) {
    std::vector<QmDbEntity*> referring;
    for (QmDbEntity* entity = block.GetFirst(); entity; entity = entity->GetNext()) {
        // An id of 0 marks what is to be deleted.
        if (!entity->id) entity->id = block.drawing->TakeId();
        // The hatches mark anew what they follow.
        entity->SetFlag(EntHatchBoundary, false);
        if (entity->kind == EntBlockRef || entity->kind == EntHatch) referring.push_back(entity);
    }
    for (QmDbEntity* entity : referring)
        if (!entity->ResolveIds() && !(entity->kind == EntBlockRef && entity->Has(EntProtected))) entity->flags |= EntErased;
}

/// An empty layout goes, but for one that is the drawing's first view.
static void FixupLayouts(const QmDrawing& drawing) {
    for (QmDbView *view = drawing.views->GetFirst(), *after; view; view = after) {
        after = view->GetNext();
        if (view->block->type != BlockPaper) continue;
        if (!view->block->GetFirst() && !view->fixed) {
            drawing.views->DeleteView(view);
        } else if (view->scale_on_load) {
            constexpr double inch = 25.4;
            view->scale_on_load = false;
            view->block->ScaleAll(inch, inch);
            view->ScaleViewBox(inch);
        }
    }
}

void DbFixupAfterLoad(QmDrawing& drawing) {
    drawing.text_styles->ResolveFonts();
    for (QmDbLinetype* linetype = drawing.linetypes->GetFirst(); linetype; linetype = linetype->GetNext()) linetype->ResolveFonts();
    drawing.images->LoadPictures();
    for (QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext()) {
        if (block->GetName().empty()) drawing.blocks->NameBlock(block, {});
        FixupEntities(*block);
    }
    FixupLayouts(drawing);
    ActivateSome(drawing);
    drawing.RebuildUsedColors();
    drawing.RegenViews(nullptr);
    drawing.RaiseId(0);
}
