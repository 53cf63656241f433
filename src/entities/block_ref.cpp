/*
 * Places a block in a drawing by pointing at it, with a point, two scales and an angle, so nothing
 * in the block is copied. Binding runs through Bind, and SyncAttribs then matches the reference's
 * own attributes to the definitions in the block. After loading only the id is known, and
 * ResolveIds has to turn it into a pointer before the contents can be reached. Drawing, grips and
 * exploding go from the block to the drawing through GetLink, while snapping and moved attributes
 * also need the way back, GetPointInBlock.
 */
#include "entities/block_ref.h"

#include "database/block_table.h"
#include "database/drawing.h"
#include "database/layer.h"
#include "database/leaving.h"
#include "database/linetype.h"
#include "database/property.h"
#include "database/snap.h"
#include "database/view.h"
#include "foundation/language.h"
#include "foundation/stream.h"
#include "foundation/temporary.h"
#include "text/attrib.h"

#include <algorithm>

/* Its block. */

bool QmDbBlockRef::CanInsert(const QmDbBlock& value) const {
    // A reference that stands in no block accepts any value. Otherwise both blocks must share a
    // drawing, and the value must not contain the owner, or drawing the one would lead into the
    // other without end.
    return !block || (value.drawing == block->drawing && !value.ContainsBlock(*block));
}

// Null unbinds but leaves block_id as it was, so that ResolveIds can look for the block again and
// SaveData still writes the id. The owner forgets its contents because they depend on what its
// references insert.
void QmDbBlockRef::Bind(QmDbBlock* value) {
    inserted = value;
    if (value) {
        block_id = value->id;
        value->was_inserted = true;
    }
    if (block) block->ForgetContents();
}

bool QmDbBlockRef::SetBlock(QmDbBlock* value) {
    if (!value || !CanInsert(*value)) return false;
    // Choosing the same block again counts as success and leaves the attribute values alone.
    if (value == inserted) return true;
    Bind(value);
    // With the old attributes gone, SyncAttribs finds no match for any tag and makes them all anew
    // from the definitions.
    DropAttribs();
    SyncAttribs(false);
    Reshaped();
    return true;
}

// Unlike SetBlock, this takes null and keeps the attributes there are. What differs from the
// definitions is recorded as overrides, so the synchronization does not level it.
bool QmDbBlockRef::SetReferencedBlock(QmDbBlock* value) {
    if (value && !CanInsert(*value)) return false;
    Bind(value);
    if (value) SyncAttribs(true);
    return true;
}

bool QmDbBlockRef::ResolveIds() {
    // The table is reached through the owner, so the reference must stand in a block here. A block
    // that is already bound is looked up by its present id, not by the one that was read.
    Bind(block->drawing->blocks->FindRecord(inserted ? inserted->id : block_id));
    if (inserted) SyncAttribs(true);
    return inserted;
}

// Pointers and ids mean nothing in another drawing, so the block is matched by name. If none is
// found, or it would contain the owner, the reference ends up unbound.
void QmDbBlockRef::CopyRefs(const QmDbEntity& source, QmDrawing& target) {
    const QmDbBlock* original = source.GetReferencedBlock();
    QmDbBlock* const found = original ? target.blocks->FindByName(original->GetName()) : nullptr;
    Bind(found && CanInsert(*found) ? found : nullptr);
}

// Gives null when the copy would make the target contain itself. That is asked only within one
// drawing; in another, CopyRefs chooses the block by name and checks it there.
QmDbEntity* QmDbBlockRef::CloneTo(QmDbBlock& target) const {
    const bool stays = inserted && inserted->drawing == target.drawing;
    return stays && inserted->ContainsBlock(target) ? nullptr : QmDbEntity::CloneTo(target);
}

void QmDbBlockRef::CopyValue(const QmDbEntity& source) {
    QmDbValued::CopyValue(source);
    const auto& reference = static_cast<const QmDbBlockRef&>(source);
    Bind(reference.inserted);
    // Bind sets the id only for a block that is there. For an unbound source it has to be copied
    // separately.
    block_id = reference.block_id;
    DropAttribs();
    // This asks the block just bound, so it has to come after Bind.
    if (!HasAttributes()) return;
    for (const QmDbAttrib* attrib = reference.GetFirstAttrib(); attrib; attrib = attrib->GetNext())
        AddAttribFromDef(*attrib)->overrides = attrib->overrides;
}

// The visitor is called with null, too, when the reference is not bound.
void QmDbBlockRef::ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const {
    visit(inserted);
    for (const QmDbAttrib* attrib = GetFirstAttrib(); attrib; attrib = attrib->GetNext()) {
        visit(attrib->layer);
        visit(attrib->linetype);
        attrib->ForEachRecord(visit);
    }
}

void QmDbBlockRef::Retire() {
    QmDbValued::Retire();
    attributes.Retire();
}

/* Attributes. */

QmDbAttrib* QmDbBlockRef::GetFirstAttrib() const { return static_cast<QmDbAttrib*>(attributes.head); }

// Walks the list from its head, so the cost grows with the index. An index past the end gives
// null.
QmDbAttrib* QmDbBlockRef::GetAttrib(size_t index) const {
    QmDbAttrib* attrib = GetFirstAttrib();
    while (attrib && index-- > 0) attrib = attrib->GetNext();
    return attrib;
}

QmDbAttrib* QmDbBlockRef::FindAttrib(std::u16string_view tag) const {
    QmDbAttrib* attrib = GetFirstAttrib();
    while (attrib && !EqualNoCase(attrib->tag, tag)) attrib = attrib->GetNext();
    return attrib;
}

QmDbAttrib* QmDbBlockRef::FindDefinition(std::u16string_view tag) const {
    if (!HasAttributes()) return nullptr;
    for (QmDbEntity* entity : inserted->GetContents().attributes) {
        auto* definition = static_cast<QmDbAttrib*>(entity);
        // A definition that is out of the drawing does not hide a later one with the same tag.
        if (definition->IsInDrawing() && EqualNoCase(definition->tag, tag)) return definition;
    }
    return nullptr;
}

QmDbAttrib* QmDbBlockRef::AddAttrib(std::u16string_view tag, std::u16string_view value) {
    auto* attrib = new QmDbAttrib(block, 0, this);
    // The list owns the attribute from here on; the pointer returned is good until DropAttrib
    // deletes it.
    attributes.Append(attrib);
    attrib->SetTag(tag);
    attrib->SetValue(value);
    return attrib;
}

QmDbAttrib* QmDbBlockRef::AddAttribFromDef(const QmDbAttrib& source) {
    auto* attrib = new QmDbAttrib(block, 0, this);
    attributes.Append(attrib);
    attrib->CopyFrom(source);
    return attrib;
}

void QmDbBlockRef::DropAttrib(QmDbAttrib& attrib) {
    // The notice goes out before the deletion, while the attribute can still be looked at. Without
    // an owner there is no drawing to name, and it is left out.
    if (block) DbTellLeaving({.drawing = *block->drawing, .attribute = &attrib});
    attributes.DeleteItem(&attrib);
}

// The head is read anew each time, so no pointer to a deleted attribute is carried along.
void QmDbBlockRef::DropAttribs() {
    while (QmDbAttrib* attrib = GetFirstAttrib()) DropAttrib(*attrib);
}

// Works in two passes: the first updates or adds an attribute for each definition and notes it in
// `following`, the second drops those not noted. With A, B and C here and definitions for A and C,
// B goes. If the block has no attributes or none is bound, `following` stays empty and all of them
// go.
void QmDbBlockRef::SyncAttribs(bool record) {
    NewVersion();
    std::vector<const QmDbAttrib*> following;
    // The host may hear of changes and delete what it likes, or insert another block.
    const QmDbBlock* const followed = inserted;
    if (HasAttributes())
        for (const QmDbEntity* entity : std::vector(inserted->GetContents().attributes)) {
            // The loop runs over a copy of the list, so an entry may have gone since the copy was
            // made.
            if (entity->IsGone() || !entity->IsInDrawing()) continue;
            const auto& definition = static_cast<const QmDbAttrib&>(*entity);
            // The search gives the first attribute with the tag, so two definitions with equal
            // tags meet in the same one.
            QmDbAttrib* attrib = FindAttrib(definition.tag);
            attrib ? attrib->Follow(definition, record) : void(attrib = AddAttribFromDef(definition));
            following.push_back(attrib);
            // The list in `following` belongs to the former block. Going on to the second pass
            // would drop the attributes of the new one.
            if (inserted != followed) return;
        }
    for (QmDbAttrib *attrib = GetFirstAttrib(), *after; attrib; attrib = after) {
        // Taken before the drop, which deletes the attribute and its link to the next.
        after = attrib->GetNext();
        if (std::find(following.begin(), following.end(), attrib) == following.end()) DropAttrib(*attrib);
    }
}

bool QmDbBlockRef::UsesTextStyle(const QmDbTextStyle* style) const {
    for (const QmDbAttrib* attrib = GetFirstAttrib(); attrib; attrib = attrib->GetNext())
        if (attrib->UsesTextStyle(style)) return true;
    return false;
}

void QmDbBlockRef::Update() {
    for (QmDbAttrib* attrib = GetFirstAttrib(); attrib; attrib = attrib->GetNext()) attrib->Update();
}

/* The value. */

struct QmDbBlockRef::Kept : QmEntValue {
    struct Attribute {
        // Only compared, never followed, so it may outlive the attribute it points to.
        const QmDbAttrib* of;
        std::unique_ptr<QmEntValue> value;
        uint32_t overrides;
        /// Nobody but the reference knows when one has to be laid out again.
        bool needs_update;
    };
    QmInsertion value;
    std::vector<Attribute> attributes;

    size_t GetSize() const override {
        size_t size = sizeof *this;
        // The values lie outside the vector's entries, so their sizes are added to those of the
        // entries.
        for (const Attribute& attribute : attributes) size += sizeof attribute + attribute.value->GetSize();
        return size;
    }
    /// For attributes that have come or gone meanwhile there is nothing to put back. New ones stand behind the others.
    template <class Visit>
    static void ForEach(QmDbAttrib* attrib, auto& attributes, Visit visit) {
        // One pass is enough because both lists have the same order. With A, B, C kept and A, C, D
        // present, A matches, B is passed over, C matches, and D is left as it is. Once the
        // present ones run out, nothing more matches.
        for (auto& own : attributes) {
            if (own.of != attrib) continue;
            visit(*attrib, own);
            attrib = attrib->GetNext();
        }
    }
};

// Takes the placement, the version and the state of the attributes, but not which block is
// inserted.
std::unique_ptr<QmEntValue> QmDbBlockRef::TakeValue() const {
    auto kept = std::make_unique<Kept>();
    kept->value = GetValue();
    kept->version = version;
    for (const QmDbAttrib* attrib = GetFirstAttrib(); attrib; attrib = attrib->GetNext())
        kept->attributes.push_back({attrib, attrib->TakeValue(), attrib->overrides, attrib->Has(EntNeedsUpdate)});
    return kept;
}

void QmDbBlockRef::PutValue(const QmEntValue& value) {
    // The value must come from TakeValue of a block reference; the cast does not check that.
    const auto& kept = static_cast<const Kept&>(value);
    SetValue(kept.value);
    // Follows SetValue, so that the kept version stands whatever that call does to it.
    version = kept.version;
    flags |= EntNeedsUpdate;
    Kept::ForEach(GetFirstAttrib(), kept.attributes, [](QmDbAttrib& attrib, const Kept::Attribute& own) {
        attrib.PutValue(*own.value);
        attrib.overrides = own.overrides;
        attrib.SetFlag(EntNeedsUpdate, own.needs_update);
    });
}

// Afterwards the kept value holds what the reference had before, so the same object can serve to
// go back and forth.
void QmDbBlockRef::SwapValue(QmEntValue& value) {
    auto& kept = static_cast<Kept&>(value);
    // The cast narrows the swap to the placement; the block and the list of attributes stay where
    // they are.
    std::swap(static_cast<QmInsertion&>(*this), kept.value);
    std::swap(version, kept.version);
    flags |= EntNeedsUpdate;
    Kept::ForEach(GetFirstAttrib(), kept.attributes, [](QmDbAttrib& attrib, Kept::Attribute& own) {
        attrib.SwapValue(*own.value);
        std::swap(attrib.overrides, own.overrides);
    });
}

/* In files. */

bool QmDbBlockRef::SaveData(CKwStream& stream) const {
    // An unbound reference writes the id it was loaded with, so saving does not lose the block it
    // asks for.
    stream.WriteInt8("Block's ID", static_cast<int64_t>(inserted ? inserted->id : block_id));
    stream.WriteFloat8("Position X", point.x);
    stream.WriteFloat8("Position Y", point.y);
    stream.WriteFloat8("Rotation Angle", angle);
    stream.WriteFloat8("Scale X", scale_x);
    stream.WriteFloat8("Scale Y", scale_y);
    // The count takes two bytes in the file. Of 40000 attributes 32767 are written, and the loop
    // runs on the same number, so count and records agree.
    constexpr uint32_t most = INT16_MAX;
    uint32_t left = HasAttributes() ? std::min(attributes.GetCount(), most) : 0;
    stream.WriteInt2("Number of Attributes", static_cast<int16_t>(left));
    for (const QmDbAttrib* attrib = GetFirstAttrib(); left; --left, attrib = attrib->GetNext())
        if (!attrib->SaveBase(stream)) return false;
    return !stream.HasError();
}

// Reads in the order in which SaveData writes. Older files hold more in between, which must be
// read or skipped at its place, or all that follows would be shifted. Before version 37 there is
// no attribute count.
bool QmDbBlockRef::LoadData(CKwStream& stream) {
    // Hides the entity's member of the same name; in this method it is the version of the file.
    const int32_t version = stream.file_version;
    // The block itself may not be there yet, so only the id is kept for ResolveIds.
    block_id = stream.ReadId();
    if (version < 41) stream.SkipReals(3);
    stream.ReadFloat8(point.x);
    stream.ReadFloat8(point.y);
    if (version < 54) stream.ReadFloat8(z);
    stream.ReadFloat8(angle);
    stream.ReadFloat8(scale_x);
    stream.ReadFloat8(scale_y);
    if (version < 54) stream.SkipReals(1);
    const int count = version >= 37 ? stream.ReadInt2() : 0;
    // The tag and value are mere fillers until LoadBase reads the real ones. The loop ends at the
    // first stream error, so a count beyond the data does not go on adding attributes.
    for (int i = 0; i < count && !stream.HasError(); ++i) AddAttrib(u"TAG", u"VALUE")->LoadBase(stream);
    return !stream.HasError();
}

/* Properties. */

static const QmPropFormat AsInsertedBlock = {
    .kind = PropList,
    .print = PrintLike<AsBlockName>,
    .parse = ParseLike<AsBlockName>,
    .list =
        [](QmPropDesc& row, const QmPropOwner& owner) {
            if (!owner.drawing) return;
            // Leaves out the block the reference stands in. One that contains it more deeply can
            // still be listed, but SetBlock refuses it.
            for (const QmDbBlock* block = owner.drawing->blocks->GetFirst(); block; block = block->GetNext())
                if (block->type == BlockUser && block != owner.entity->block) row.AddChoice(block->serial);
            row.SortChoices(*owner.drawing->blocks);
        },
    .name = [](int32_t choice, const QmPropOwner& owner) { return AsBlockName.name(choice, owner); },
    .command = 509,
    .make_current = [](QmDrawing& drawing,
                       int32_t choice) { drawing.SetActiveBlock(drawing.blocks->FindBySerial(choice)); },
};

/// The block has it; here it can only be read.
static const QmPropFormat AsUnitName = {
    PropEdit, [](const QmPropExchange& value, const QmPropOwner& owner) { return AsUnit.name(value.number, owner); },
    nullptr};

const QmPropTable<QmDbEntity>& QmDbBlockRef::GetProps() const {
    using R = QmDbBlockRef;
    // Built at the first call and shared by all references, so nothing in it may depend on a
    // single one.
    static const QmProps<R> props(
        u"PROP_BLKREF",
        {
            {3531, AsInsertedBlock, u"PROP_BLKREF_NAME", &R::GetReferencedBlock, &R::SetBlock},
            {3532, AsLength, u"PROP_BLKREF_X", [](auto& ref) { return ref.point.x; }, &R::SetInsertX},
            {3533, AsLength, u"PROP_BLKREF_Y", [](auto& ref) { return ref.point.y; }, &R::SetInsertY},
            PropZ(),
            {3536, AsReal, u"PROP_BLKREF_SCX", &R::scale_x,
             [](R& ref, double scale) {
                 // Where the block demands equal scales, the row for X sets both and the row for Y
                 // is locked, so the two cannot come apart here.
                 return ref.HasUniformScale() ? ref.SetUniformScale(scale) : ref.SetScaleX(scale);
             },
             PropRowOnly},
            {3537, AsReal, u"PROP_BLKREF_SCY", &R::scale_y, &R::SetScaleY, LockedIf(&R::HasUniformScale)},
            {3540, AsTurn, u"PROP_BLKREF_ANGLE", &R::angle, &R::SetAngle},
            {2, AsUnitName, u"PROP_BLKREF_UNIT", [](auto& ref) { return ref.inserted ? ref.inserted->GetUnits() : 0; },
             nullptr, PropRowOnly},
            {3, AsReal, u"PROP_BLKREF_UNITFAC",
             [](auto& ref) { return ref.inserted ? ref.inserted->GetUnitsScale() : 0; }, nullptr, PropRowOnly},
            {3535, "scale; reads that of X, and sets both", &R::scale_x, &R::SetUniformScale},
            {3536, "scale X", &R::scale_x, &R::SetScaleX},
            {3539, "both scales are the same", [](auto& ref) { return ref.scale_x == ref.scale_y; }},
            {3541, "the block has attributes", &R::HasAttributes},
        });
    return props;
}

/// Of the row of the first attribute.
constexpr int32_t FirstAttribId = 30100;

// The attributes add a heading and a row each: three attributes make four rows more, none make
// none.
int QmDbBlockRef::GetPropCount() const {
    const auto count = static_cast<int>(HasAttributes() ? attributes.GetCount() : 0);
    return QmDbEntity::GetPropCount() + (count ? 1 + count : 0);
}

bool QmDbBlockRef::GetPropDesc(int row, QmPropDesc& desc) const {
    const int first = QmDbEntity::GetPropCount();
    // Rows outside the attributes' range, also those past the end, are left to the base class to
    // answer.
    if (row < first || row >= GetPropCount()) return QmDbEntity::GetPropDesc(row, desc);
    if (row == first) {
        desc.SetCategory(KwTranslate(u"PROP_BLKATT"));
        return true;
    }
    // With 12 rows of the base, row 12 is the heading, row 13 is attribute 0 with the id 30100,
    // and row 15 is attribute 2 with 30102.
    const int index = row - first - 1;
    desc.Set(FirstAttribId + index, PropEdit, GetAttrib(static_cast<size_t>(index))->tag, 0);
    return true;
}

bool QmDbBlockRef::GetPropValue(int32_t id, std::u16string& text) const {
    if (id < FirstAttribId || !HasAttributes()) return QmDbEntity::GetPropValue(id, text);
    // The id stands for a place in the list, not for a certain attribute: after a drop the same id
    // can mean the next one. Past the end, the text is left untouched and the answer is false.
    const QmDbAttrib* attrib = GetAttrib(static_cast<size_t>(id - FirstAttribId));
    if (attrib) text = CutText(attrib->text, QmPropExchange::MaxText);
    return attrib;
}

bool QmDbBlockRef::SetPropValue(int32_t id, std::u16string_view text) {
    if (id < FirstAttribId || !HasAttributes()) return QmDbEntity::SetPropValue(id, text);
    QmDbAttrib* attrib = GetAttrib(static_cast<size_t>(id - FirstAttribId));
    // True says that the attribute exists; what SetValue made of the text is not looked at.
    if (attrib) attrib->SetValue(text);
    return attrib;
}

// Takes both scales or neither. If an edit has brought scale_y to 2e9, beyond what CanScale
// allows, SetScaleX(2) still works, because Y is passed on unchanged and not tested.
bool QmDbBlockRef::PutScales(double x, double y, int32_t property) {
    // One that stays may have come out of an edit.
    if ((x != scale_x && !CanScale(x)) || (y != scale_y && !CanScale(y))) return false;
    scale_x = x;
    scale_y = y;
    Reshaped(property);
    return true;
}

/* From the block to the drawing and back. */

CGeInsertLink QmDbBlockRef::GetLink(const CGeInsertLink* outer) const {
    CGeInsertLink link;
    if (inserted) link.base = {inserted->base_x, inserted->base_y};
    link.insertion = point;
    link.scale_x = scale_x;
    link.scale_y = scale_y;
    link.SetRotation(angle);
    // Only the pointer is kept, so the outer link must live at least as long as this one.
    link.next = outer;
    return link;
}

/// What was scaled to nothing comes back at the scale 1.
static CGePoint GetPointInBlock(const CGeInsertLink& link, const CGePoint& p) {
    // Undoes one link in reverse order: insertion, turn, scale, base. With base (1, 0), insertion
    // (10, 5), a quarter turn and scales of 2, the point (10, 9) gives d = (0, 4), turned back (4,
    // 0), unscaled (2, 0), and so (3, 0). Links behind this one are not undone.
    const CGePoint d = p - link.insertion;
    const auto unscale = [](double value, double scale) { return scale == 0 ? value : value / scale; };
    return {link.base.x + unscale(d.x * link.cosine + d.y * link.sine, link.scale_x),
            link.base.y + unscale(d.y * link.cosine - d.x * link.sine, link.scale_y)};
}

/// Looks into the references of a reference, too, as far as these are shown. Only what is touched offers its points, if
/// that is known.
static bool FindSnapPoint(const QmDbBlockRef& reference, QmSnapRequest& request, const CDispList::Parts* touched,
                          int level) {
    const QmInsertion& value = reference.GetValue();
    QmSnapChoice choice(request);
    choice.Add(SnapInsert, value.point);
    // Anything inside the block has to be nearer than the insertion point, if that was a match.
    double nearest = choice.Answer() ? request.distance : HUGE_VAL;
    const QmDbBlock* const inserted = reference.GetReferencedBlock();
    // The amount shown is asked just once, at the outermost reference; further in, the level alone
    // sets the limit.
    if (!inserted || level > QmDbBlockRef::MostLevels || (level == 1 && !reference.ShowsBlock(nullptr)))
        return nearest < HUGE_VAL;
    // Made without an outer link, because each level converts just its own step: the cursor on the
    // way in, the point found on the way out.
    const CGeInsertLink link = reference.GetLink();
    QmSnapRequest inner = request;
    inner.modes &= ~uint32_t{SnapInsert};
    inner.cursor = GetPointInBlock(link, request.cursor);
    inner.base = GetPointInBlock(link, request.base);
    // The aperture shrinks as the block grows: 5 units in the drawing are 0.5 in a block at scale
    // 10.
    if (value.scale_x != 0) inner.aperture = request.aperture / std::fabs(value.scale_x);
    // Nothing can be finished later from outside. And right angles stay right only at equal scales.
    if (!request.base_valid || std::fabs(value.scale_x) != std::fabs(value.scale_y))
        inner.modes &= ~uint32_t{SnapPerpendicular | SnapTangent};
    for (QmDbEntity* entity = inserted->GetFirst(); entity; entity = entity->GetNext()) {
        if (!entity->IsSeen() || !(touched ? touched->contains({&reference, entity}) : entity->IsShown())) continue;
        // A fresh copy for each entity, so that what one writes into its request does not reach
        // the next.
        QmSnapRequest asked = inner;
        const bool found = entity->kind == EntBlockRef
                               ? FindSnapPoint(static_cast<QmDbBlockRef&>(*entity), asked, touched, level + 1)
                               : entity->GetSnapPoint(asked);
        if (!found) continue;
        const CGePoint at = GeTransformedPoint(&link, asked.point);
        // Measured anew on this side of the link, since a distance inside the block is in the
        // block's own scale. Of equal distances the first one found stays.
        const double distance = GeDistance(at, request.cursor);
        if (!(distance < nearest)) continue;
        nearest = request.distance = distance;
        request.kind = asked.kind;
        request.point = at;
    }
    return nearest < HUGE_VAL;
}

bool QmDbBlockRef::GetSnapPoint(QmSnapRequest& request) {
    if (!request.view) return FindSnapPoint(*this, request, nullptr, 1);
    CGeRect square;
    square.SetCenterHalf(request.cursor, request.aperture);
    // Without a view the entities are judged by whether they are shown; with one, by what its list
    // holds in the square around the cursor.
    const auto touched = request.view->list.GetPartsInBox(*this, square);
    return FindSnapPoint(*this, request, &touched, 1);
}

/* In views. */

bool QmDbBlockRef::ShowsBlock(const CGeInsertLink* outer) const {
    if (!inserted) return false;
    if (!outer) return inserted->CountShown() <= MostShown;
    // What stands deeper shows less.
    int levels = 1;
    // The reference itself counts as one level: below 99 outer links it is at level 100 and still
    // shown, below 100 it is a frame.
    for (; outer; outer = outer->next) ++levels;
    return levels <= MostLevels;
}

void QmDbBlockRef::Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {
    if (!inserted) return;
    const CGeInsertLink link = GetLink(chain);
    CDispList& list = view.list;
    // Holds for the rest of this method, the early return with the frame included, and is then set
    // back, so siblings are not taken for parts of this reference.
    const KwTemporary nested(list.nested, chain ? list.MakeNested(this) : nullptr);
    if (!ShowsBlock(chain)) return RegenFrame(view, link);
    inserted->RegenAll(view, &link, preview);
    if (HasAttributes()) RegenAttribs(view, link, preview);
}

/// Around the grips of what the block holds: to look deeper would take as long as to show it.
void QmDbBlockRef::RegenFrame(CDorvaView& view, const CGeInsertLink& link) {
    // Limits the work for each entity, since some may have grips without number.
    constexpr int most = 9;
    CGeRect box;
    bool any = false;
    QmGrip grip;
    for (const QmDbEntity* entity = inserted->GetFirst(); entity; entity = entity->GetNext())
        for (int i = 0; i < most && entity->IsSeen() && entity->GetGrip(i, grip); ++i) {
            if (!any) box = CGeRect(grip.point, grip.point);
            box.AddPoint(grip.point);
            any = true;
        }
    // A box shrunk to a point would give a frame that cannot be seen, so it becomes a square one
    // block unit wide.
    if (box.GetWidth() == 0 && box.GetHeight() == 0) box.SetCenterHalf(box.GetCenter(), 0.5);
    CGePoint corners[4];
    box.GetCorners(corners);
    // The corners are transformed singly, so the frame turns with the block. The remainder joins
    // the last corner to the first.
    for (int i = 0; i < 4; ++i)
        view.list.AddLine(this, GeTransformedPoint(&link, corners[i]), GeTransformedPoint(&link, corners[(i + 1) % 4]),
                          true);
}

void QmDbBlockRef::RegenAttribs(CDorvaView& view, const CGeInsertLink& link, bool preview) {
    for (QmDbAttrib* attrib = GetFirstAttrib(); attrib; attrib = attrib->GetNext()) {
        // Comes before the test of what is shown, so that an attribute is laid out before it is
        // drawn.
        attrib->UpdateIfNeeded();
        if (!attrib->IsShown() || attrib->IsErased()) continue;
        CGeInsertLink own = link;
        if (scale_x < 0) {
            // The text stands where the block is mirrored to, but can still be read.
            const CGePoint at = attrib->GetValue().position;
            own.scale_x = -scale_x;
            // Both links are cut from the outer ones while comparing, since the insertion is
            // measured just outside this reference. With insertion 10, scale -1 and a text at 3,
            // the true place is 7 but the unmirrored link gives 13. The insertion becomes 10 + 7 -
            // 13 = 4, and 4 + 3 is 7 again.
            own.next = nullptr;
            CGeInsertLink true_way = link;
            true_way.next = nullptr;
            own.insertion = own.insertion + GeTransformedPoint(&true_way, at) - GeTransformedPoint(&own, at);
            own.next = link.next;
        }
        attrib->Regen(view, &own, preview);
    }
}

/* Grips. */

QmDbAttrib* QmDbBlockRef::GetGripAttrib(int index) const {
    if (index < 2 || !HasAttributes()) return nullptr;
    const auto has_grip = [](const QmDbAttrib& attrib) {
        return attrib.IsShown() && !attrib.IsErased() && !(attrib.mode & AttLockPosition);
    };
    // The index counts down only at attributes that have a grip. Index 4 passes two of them,
    // becoming 2, and so means the third.
    for (QmDbAttrib* attrib = GetFirstAttrib(); attrib; attrib = attrib->GetNext())
        if (has_grip(*attrib) && index-- == 2) return attrib;
    return nullptr;
}

bool QmDbBlockRef::GetGrip(int index, QmGrip& grip) const {
    // Point and direction share one place; the second differs by its angle.
    if (index == 0 || index == 1) {
        grip.Set(point, index == 1);
        grip.angle = index == 1 ? angle : 0;
        return true;
    }
    const QmDbAttrib* attrib = GetGripAttrib(index);
    if (!attrib) return false;
    const CGeInsertLink link = GetLink();
    grip.Set(GeTransformedPoint(&link, attrib->GetValue().position), 0);
    grip.angle = 0;
    return true;
}

bool QmDbBlockRef::PutGrip(int index, const CGePoint& to, double turn, bool final) {
    if (index == 0) SetInsertPoint(to);
    if (index == 1) SetAngle(turn);
    if (index == 0 || index == 1) return true;
    // An attribute is moved just by the final call. The steps of a drag before it get false and
    // change nothing.
    QmDbAttrib* attrib = final ? GetGripAttrib(index) : nullptr;
    if (!attrib) return false;
    attrib->SetPosition(GetPointInBlock(GetLink(), to));
    // Recorded as an override, the new place is kept when the attribute next follows its
    // definition.
    if (const QmDbAttrib* definition = attrib->GetDefinition()) attrib->RecordOverrides(*definition);
    return true;
}

/* Edits. */

void QmDbBlockRef::Move(const CGePoint& by) {
    point = point + by;
    Reshaped();
}

/// Of a turned block other axes are stretched than those of the drawing.
void QmDbBlockRef::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    point.Scale(base, sx, sy);
    // Here the stretched axes are those of the block, or both are stretched alike, so the factors
    // apply directly and the angle stays.
    if (sx == sy || angle == 0) {
        scale_x *= sx;
        scale_y *= sy;
    } else {
        // Each of the block's axes grows by the length that its unit vector has after the stretch.
        // At a quarter turn with sx = 2 and sy = 1, scale_x stays and scale_y doubles, as the
        // block's Y lies along the drawing's X.
        const CGePoint along(std::cos(angle), std::sin(angle));
        scale_x *= std::copysign(GeLength(sx * along.x, sy * along.y), sx);
        scale_y *= std::copysign(GeLength(sx * along.y, sy * along.x), sy);
        const double stretched = GeScaleAngle(angle, std::fabs(sx), std::fabs(sy));
        // One negative factor alone mirrors, which reverses the sense of the angle; two of them
        // make a half turn, already held by the signs of the scales.
        angle = GeNormalizeAngle((sx < 0) == (sy < 0) ? stretched : -stretched);
    }
    Reshaped();
}

void QmDbBlockRef::Rotate(const CGePoint& center, double turn) {
    point.Rotate(center, turn);
    angle = GeNormalizeAngle(angle + turn);
    Reshaped();
}

void QmDbBlockRef::Mirror(const CGePoint& a, const CGePoint& b) {
    angle = GeNormalizeAngle(GeMirrorAngle(a, b, angle));
    point.Mirror(a, b);
    // A point, an angle and positive scales cannot express a reflection. The changed sign carries
    // it, and a second mirroring takes it back.
    scale_y = -scale_y;
    Reshaped();
}

// The order is that of a link: scale and turn about the base, then carry the base to the
// insertion. Moving first would have the other two act around the wrong center.
void QmDbBlockRef::Transform(const CGeInsertLink& placement) {
    Scale(placement.base, placement.scale_x, placement.scale_y);
    Rotate(placement.base, placement.rotation);
    Move(placement.insertion - placement.base);
}

// Puts copies of what the block holds into the owner; the reference stays, and its own attributes
// are not among the copies. An entity that gives no copy is passed over. Without a block or an
// owner nothing is added.
bool QmDbBlockRef::Explode(std::vector<QmDbEntity*>& made) {
    if (!inserted || !block) return false;
    const CGeInsertLink link = GetLink();
    for (const QmDbEntity* entity = inserted->GetFirst(); entity; entity = entity->GetNext())
        if (QmDbEntity* copy = entity->CloneTransformed(block, &link)) made.push_back(copy);
    return true;
}
