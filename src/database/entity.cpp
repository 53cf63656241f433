/*
 * Changes and copies entities and passes the news on to their block, their drawing and the host.
 * Simple setters store a value together with the number of the property that the host hears of,
 * while erasing, holding and new ids also make the block drop what it has remembered. Copies build
 * on one another: CloneTo makes the bare entity, CloneTransformed adds attributes, references and
 * placement, and CopyToDrawing adds key, sort key and extra data.
 */
#include "database/entity.h"

#include "database/block.h"
#include "database/drawing.h"
#include "database/kinds.h"
#include "database/layer.h"
#include "database/leaving.h"
#include "database/linetype.h"
#include "foundation/color.h"
#include "geometry/point.h"

// The block may be null. The id is taken as given and does not raise the drawing's last_id.
QmDbEntity::QmDbEntity(QmDbBlock* block, QmEntType type, uint64_t id) : block(block) {
    SetTag(TagEntity);
    kind = type;
    this->id = id;
}

QmDrawing* QmDbEntity::GetDrawing() const { return block ? block->drawing : nullptr; }
const char16_t* QmDbEntity::GetTypeName() const { return DbFindKind(kind)->name; }

/* Telling of changes. */

void QmDbEntity::MarkModified() {
    // What a command holds would not be saved.
    if (!Has(EntHeld)) block->drawing->modified = true;
    // Grows for held entities too, since what they refer to affects the use counts.
    ++block->drawing->change_count;
}

uint32_t QmDbEntity::CountChanges() const { return block ? block->drawing->change_count : 0; }

void QmDbEntity::MarkHatches() {
    if (block) block->NotifyHatchBoundary(*this);
}

// With property 0 only the change of the drawing is told. The entity must be in a block.
void QmDbEntity::FireChanged(int32_t property) {
    KwFirePropChanged(block->drawing, 599, block->drawing);
    // The callback may have switched events off.
    if (property) HostEvents.EntProp.Fire(this, property);
}

/* Setters. */

void QmDbEntity::PutKey(int32_t value) {
    // The block hears of it while key still has the old value, so it can find the entity under
    // that one.
    if (block && !GetOwner()) block->OnKeyChange(*this, value);
    key = value;
}

void QmDbEntity::SetKey(int32_t value) {
    PutKey(value);
    Changed(3002);
}

void QmDbEntity::SetId(uint64_t value) {
    id = value;
    if (!block) return;
    // With 0 the drawing looks for the largest id in use again, and the one just given up no
    // longer counts.
    block->drawing->RaiseId(value);
    block->ForgetIndex();
}

void QmDbEntity::SetColor(uint32_t value) { Store(color, value, 3003); }
void QmDbEntity::SetBorderColor(uint32_t value) { Store(border_color, value, 3004); }

void QmDbEntity::SetLayer(QmDbLayer* value) { Store(layer, value, 3013); }
void QmDbEntity::SetLinetype(QmDbLinetype* value) { Store(linetype, value, 3014); }

bool QmDbEntity::SetLtScale(double value) {
    // Written as a negation so that NaN is refused as well.
    if (!(0.001 <= value && value <= 1000)) return false;
    Store(ltscale, static_cast<float>(value), 3015);
    return true;
}

void QmDbEntity::SetLineweight(int16_t value) { Store(lineweight, value, 3016); }
void QmDbEntity::SetZ(double value) { Store(z, value, 3035); }

void QmDbEntity::SetHasBorder(bool on) {
    SetFlag(EntHasBorder, on);
    Changed(3019);
}

void QmDbEntity::SetFilled(bool on) {
    SetFlag(EntFilled, on);
    Changed(3021);
}

void QmDbEntity::SetHidden(bool on) {
    SetFlag(EntHidden, on);
    Changed(3023);
}

void QmDbEntity::SetErased(bool on) {
    if (Has(EntProtected) || (block && block->drawing->in_file)) return;
    // The host can prevent erasing by answering true, but is not asked when an entity comes back.
    if (on && HostEvents.EntErase.Fire(this)) return;
    SetFlag(EntErased, on);
    if (block) block->ForgetContents();
    if (on && block && kind == EntViewport) EntEndViewportEdit(*this);
    if (bounds_hatch) MarkHatches();
    Changed(3026);
}

void QmDbEntity::SetProtected(bool on) {
    SetFlag(EntProtected, on);
    // Cleared directly, because SetErased refuses to touch a protected entity.
    if (on) SetFlag(EntErased, false);
    Changed(3027);
}

void QmDbEntity::SetHeld(bool on) {
    if (Has(EntHeld) == on) return;
    SetFlag(EntHeld, on);
    // What it refers to is in use, or no longer.
    ++block->drawing->change_count;
    // Asked with the new flag in place: an entity that has just been let go is now to be saved.
    if (IsInDrawing()) block->drawing->modified = true;
    block->ForgetContents();
}

/* Copies. */

QmDbEntity* QmDbEntity::CloneTo(QmDbBlock& target) const {
    QmDbEntity* copy = DbFindKind(kind)->create(&target);
    copy->CopyValue(*this);
    return target.AddEntity(copy);
}

void QmDbEntity::CopyAttribsFrom(const QmDbEntity& source, bool with_flags) {
    PutKey(0);
    QmDbLayer* its_layer = source.layer;
    QmDbLinetype* its_linetype = source.linetype;
    // In another drawing the layer and linetype are looked up there or copied. Both are fetched
    // before either is assigned, as fetching the second may affect the first.
    if (QmDrawing* drawing = GetDrawing(); drawing && drawing != source.GetDrawing()) {
        if (its_layer) its_layer = drawing->layers->FindOrCopy(*its_layer);
        if (its_linetype) its_linetype = drawing->linetypes->FindOrCopy(*its_linetype);
    }
    // A new attribute of a reference has none, and the host may have deleted them when it heard of the copy.
    if (its_layer && !its_layer->IsGone()) layer = its_layer;
    if (its_linetype && !its_linetype->IsGone()) linetype = its_linetype;
    if (block) MarkModified();
    ltscale = source.ltscale;
    lineweight = source.lineweight;
    color = source.color;
    border_color = source.border_color;
    z = source.z;
    // The bits in EntOfKind belong to the kind. Between different kinds the copy keeps its own and
    // takes only the others; between equal kinds it takes all.
    const uint32_t own = kind == source.kind ? 0u : uint32_t{EntOfKind};
    if (with_flags) flags = (source.flags & ~own) | (flags & own);
    // A copy is never selected or held, even if only the other attributes were asked for.
    flags &= ~(EntSelected | EntPickMark | EntHeld);
}

bool QmDbEntity::AddPiece(QmDbEntity* piece, std::vector<QmDbEntity*>& made) const {
    block->AddEntity(piece);
    piece->CopyAttribsFrom(*this, true);
    made.push_back(piece);
    return true;
}

QmDbEntity* QmDbEntity::CloneTransformed(QmDbBlock* target, const CGeInsertLink* link) const {
    QmDbEntity* copy = CloneTo(target ? *target : *block);
    if (!copy) return nullptr;
    copy->CopyAttribsFrom(*this, true);
    copy->flags |= EntNeedsUpdate;
    if (copy->GetDrawing() != GetDrawing()) copy->CopyRefs(*this, *copy->GetDrawing());
    if (link) {
        // Scaling comes before turning, so that uneven factors act along the original axes. With
        // base (1,0), scale 2, a quarter turn counter-clockwise and insertion (5,5), the point
        // (2,0) goes to (3,0), (1,2) and finally (5,7).
        copy->Scale(link->base, link->scale_x, link->scale_y);
        copy->Rotate(link->base, link->rotation);
        copy->Move(link->insertion - link->base);
    }
    return copy;
}

QmDbEntity* QmDbEntity::CopyToDrawing(QmDbBlock& target) const {
    QmDbEntity* copy = CloneTransformed(&target, nullptr);
    if (!copy) return nullptr;
    // CopyAttribsFrom has set the key to 0, so it is put back here, without the notice that SetKey
    // gives.
    copy->PutKey(key);
    copy->sort_key = sort_key;
    copy->xdata = xdata;
    return copy;
}
