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

// Answers what the display asks of an entity: whether it is seen or printed, and in which colour,
// linetype and lineweight. The question often comes with the entity that is shown as a whole,
// which is this entity itself or the reference through which it is drawn. `GetShownLayer` settles
// whose layer counts; colour and linetype then resolve ByBlock from the whole first and ByLayer
// from the layer second. Nothing is kept here, so a changed layer or reference shows at the next
// question.
bool QmDbEntity::IsShown() const { return !Has(EntHidden) && (!layer || layer->IsOn()); }

CDispLayer* QmDbEntity::GetLayer() const { return layer; }

/// In a block reference, layer "0" stands for the layer of the reference.
QmDbLayer* QmDbEntity::GetShownLayer(const QmDbEntity& shown) const {
    // An entity that is shown by itself keeps its own layer, even the fixed one, and so does one
    // whose reference has no layer.
    return &shown != this && layer && layer->IsFixed() && shown.layer ? shown.layer : layer;
}

bool QmDbEntity::IsHidden(const CDispDbEnt& whole) const {
    if (Has(EntHidden)) return true;
    const QmDbLayer* const from = GetShownLayer(static_cast<const QmDbEntity&>(whole));
    // The frame of a viewport goes with its layer, but not what is seen through it.
    return from && !from->IsOn() && kind != EntViewport;
}

bool QmDbEntity::IsNotPrinted(const CDispDbEnt& whole) const {
    const QmDbLayer* const from = GetShownLayer(static_cast<const QmDbEntity&>(whole));
    return Has(EntHeld) || (from && !from->IsPrintable());
}

CDispLinetype* QmDbEntity::GetLinetype(double& scale, const CDispDbEnt& whole) const {
    const auto& shown = static_cast<const QmDbEntity&>(whole);
    scale = ltscale;
    QmDbLinetype* found = linetype;
    const QmDbLayer* from = GetShownLayer(shown);
    // ByBlock takes the reference's linetype and, from here on, its layer too: if that linetype is
    // ByLayer, the reference's layer has to answer. This must therefore come before the ByLayer
    // step.
    if (found && found->GetKind() == LtypeByBlock) {
        found = &shown != this ? shown.linetype : nullptr;
        from = shown.layer;
    }
    if (found && found->GetKind() == LtypeByLayer) found = from ? from->linetype : nullptr;
    return found && found->GetElements().size() > 1 ? found : nullptr;
}

/// The colour to draw with, for one that is neither ByLayer nor ByBlock any more.
static uint32_t ToDisplayColor(uint32_t color) {
    if (color == KwColorByBlock + 7) return ForegroundColor;
    // ByLayer gets this far when there was no layer to ask, ByBlock when the reference is ByBlock
    // itself.
    if (color == KwColorByLayer || color == KwColorByBlock || color == KwColorByColor)
        return Options->color_fore_model & 0xFFFFFF;
    return KwColorToRgb(color);
}

uint32_t QmDbEntity::GetColor(uint32_t* border, int32_t part, const CDispDbEnt& whole) const {
    const auto& shown = static_cast<const QmDbEntity&>(whole);
    // Serves both colours: the member pointers say where the reference and the layer keep the
    // wanted one. A ByBlock part in a ByLayer reference becomes ByLayer first, then gets the
    // colour of the reference's layer.
    const auto resolve = [&](uint32_t own, uint32_t QmDbEntity::*color, uint32_t QmDbLayer::*layer_color) {
        const QmDbLayer* from = GetShownLayer(shown);
        if (own == KwColorByBlock) {
            if (&shown == this) return ForegroundColor;
            own = shown.*color;
            from = shown.layer;
        }
        if (own == KwColorByLayer && from) own = from->*layer_color;
        return ToDisplayColor(own);
    };
    const uint32_t main = resolve(GetPartColor(part), &QmDbEntity::color, &QmDbLayer::color);
    if (border)
        *border = IsDimension(kind) ? main : resolve(border_color, &QmDbEntity::border_color, &QmDbLayer::border_color);
    return main;
}

int32_t QmDbEntity::GetLineweight(int32_t part, bool raw, const CDispDbEnt& whole) const {
    const QmDrawingHeader* header = block ? &block->drawing->header : nullptr;
    int32_t weight = GetPartLineweight(part);
    if (weight == LweightByLayer) {
        const QmDbLayer* from = GetShownLayer(static_cast<const QmDbEntity&>(whole));
        weight = from ? from->lineweight : LweightDefault;
    }
    // The layer's own value can be negative too, so this comes after ByLayer is resolved.
    if (weight < 0) weight = header ? header->default_lineweight : 0;
    // The scale is in percent and fractions are cut off: 25 at 150 gives 37.
    return raw || !header ? weight : weight * header->lineweight_scale / 100;
}

bool QmDbEntity::QueryState(int32_t, int32_t& answer) const {
    answer = 0;
    return false;
}
