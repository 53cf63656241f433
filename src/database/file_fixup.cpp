// file_fixup.cpp: after a drawing was read: what its parts know of each other only by id or name.
#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/drawing.h"
#include "database/file.h"
#include "database/image.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/nesting.h"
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

static void ResolveEntities(QmDbBlock& block) {
    for (QmDbEntity* entity : block.unresolved) {
        // An id of 0 marks what is to be deleted.
        if (!entity->id) entity->id = block.drawing->TakeId();
        const bool stays = entity->ResolveIds() || (entity->kind == EntBlockRef && entity->Has(EntProtected));
        if (!stays) entity->flags |= EntErased;
    }
    block.unresolved.clear();
}

/// An empty layout goes, but for one that is the drawing's first view.
static void FixupLayouts(QmDrawing& drawing) {
    bool any_gone = false;
    for (QmDbView *view = drawing.views->GetFirst(), *after; view; view = after) {
        after = view->GetNext();
        if (view->block->type != BlockPaper) continue;
        if (!view->block->GetFirst() && !view->fixed) {
            any_gone = drawing.views->Delete(view);
        } else if (view->scale_on_load) {
            constexpr double inch = 25.4;
            view->scale_on_load = false;
            view->block->ScaleAll(inch, inch);
            view->ScaleViewBox(inch);
        }
    }
    // New ids go on behind the largest that is left.
    if (any_gone) drawing.RaiseId(0);
}

void DbFixupAfterLoad(QmDrawing& drawing) {
    drawing.text_styles->FindFonts();
    for (QmDbLinetype* linetype = drawing.linetypes->GetFirst(); linetype; linetype = linetype->GetNext())
        linetype->Resolve();
    drawing.images->LoadPictures();
    for (QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext()) {
        if (block->GetName().empty()) drawing.blocks->NameBlock(block, {});
        ResolveEntities(*block);
    }
    DbBreakCycles(drawing);
    FixupLayouts(drawing);
    ActivateSome(drawing);
}
