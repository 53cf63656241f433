// entity_display.cpp: what an entity looks like once ByLayer and ByBlock are resolved.
#include "database/block.h"
#include "database/drawing.h"
#include "database/entity.h"
#include "database/layer.h"
#include "database/linetype.h"
#include "display/settings.h"
#include "foundation/color.h"
#include "foundation/options.h"
#include "geometry/line.h"

QmBlockContext BlockContext;

void QmBlockContext::SetFrom(const QmDbEntity& reference) {
    linetype = reference.linetype;
    color = reference.color;
    border_color = reference.border_color;
    if (const QmDbLayer* layer = reference.layer) {
        layer_linetype = layer->linetype;
        layer_color = layer->color;
        layer_border_color = layer->border_color;
        layer_lineweight = layer->lineweight;
    }
}

bool QmDbEntity::IsShown() const { return !Has(EntHidden) && (!layer || layer->IsOn()); }

bool QmDbEntity::IsHidden() const {
    if (Has(EntHidden)) return true;
    // The frame of a viewport goes with its layer, but not what is seen through it.
    return layer && !layer->IsOn() && kind != EntViewport;
}

bool QmDbEntity::IsNotPrinted() const { return layer && !layer->IsPrintable(); }

CDispLayer* QmDbEntity::GetLayer() const { return layer; }

/// In a reference, layer "0" stands for the layer of the reference.
bool QmDbEntity::TakesReferenceLayer() const { return Has(EntInReference) && layer && layer->IsFixed(); }

CDispLinetype* QmDbEntity::GetLinetype(double& scale) const {
    scale = ltscale;
    QmDbLinetype* found = linetype;
    if (!found) return nullptr;
    if (found->GetKind() == LtypeByLayer)
        found = TakesReferenceLayer() ? BlockContext.layer_linetype : layer ? layer->linetype : nullptr;
    else if (found->GetKind() == LtypeByBlock)
        found = Has(EntInReference) ? BlockContext.linetype : nullptr;
    return found && found->GetElements().size() > 1 ? found : nullptr;
}

/// The colour to draw with, for one that is neither ByLayer nor ByBlock any more.
static uint32_t ToDisplayColor(uint32_t color) {
    if (color == KwColorByBlock + 7) return ForegroundColor;
    if (color == KwColorByLayer || color == KwColorByBlock || color == KwColorByColor)
        return Options->color_fore_model & 0xFFFFFF;
    return KwColorToRgb(color);
}

uint32_t QmDbEntity::GetColor(uint32_t* border, int32_t part) const {
    const bool in_reference = Has(EntInReference);
    const auto resolve = [&](uint32_t own, uint32_t QmBlockContext::*block_color,
                             uint32_t QmBlockContext::*layer0_color, uint32_t QmDbLayer::*layer_color) {
        if (own == KwColorByBlock) {
            if (!in_reference) return ForegroundColor;
            own = BlockContext.*block_color;
            if (own == KwColorByLayer) own = BlockContext.*layer0_color;
        } else if (own == KwColorByLayer && layer) {
            own = TakesReferenceLayer() ? BlockContext.*layer0_color : layer->*layer_color;
        }
        return ToDisplayColor(own);
    };
    const uint32_t main =
        resolve(GetPartColor(part), &QmBlockContext::color, &QmBlockContext::layer_color, &QmDbLayer::color);
    if (border)
        *border = IsDimension(kind) ? main
                                    : resolve(border_color, &QmBlockContext::border_color,
                                              &QmBlockContext::layer_border_color, &QmDbLayer::border_color);
    return main;
}

int32_t QmDbEntity::GetLineweight(int32_t part, bool raw) const {
    const QmDrawingHeader* header = block ? &block->drawing->header : nullptr;
    int32_t weight = GetPartLineweight(part);
    if (weight == LweightByLayer)
        weight = TakesReferenceLayer() ? BlockContext.layer_lineweight : layer ? layer->lineweight : LweightDefault;
    if (weight < 0) weight = header ? header->default_lineweight : 0;
    return raw || !header ? weight : weight * header->lineweight_scale / 100;
}

bool QmDbEntity::QueryState(int32_t, int32_t& answer) const {
    answer = 0;
    return false;
}
