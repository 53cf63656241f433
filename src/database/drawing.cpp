/*
 * Sets up, empties and refreshes a drawing, whose eight tables hold its blocks, views, layers,
 * linetypes, styles and images. The constructor only makes the tables; InitNew fills them with the
 * defaults that the other methods count on, such as the model space. Setters such as that of the
 * active colour go through Change to SetModified, which raises change_count and tells the host.
 * CountTableRefs takes that count as part of its stamp to see whether its use counts still hold,
 * and DeleteUnused decides by them.
 */
#include "database/drawing.h"

#include "database/block_table.h"
#include "database/dim_style.h"
#include "database/image.h"
#include "database/layer.h"
#include "database/leaving.h"
#include "database/linetype.h"
#include "database/mline_style.h"
#include "database/nesting.h"
#include "database/text_style.h"
#include "database/view.h"
#include "foundation/events.h"
#include "foundation/memory.h"
#include "foundation/text.h"

#include <algorithm>
#include <utility>

// The tables get the pointer while the drawing is still being built, so their constructors cannot
// rely on members declared further down. Where no uuid can be made the guid is all zeros.
QmDrawing::QmDrawing()
    : CKwHandled(SignDrawing),
      guid(CreateUuid().value_or(Uuid())),
      linetypes(std::make_unique<QmDbLinetypeTable>(this)),
      layers(std::make_unique<QmDbLayerTable>(this)),
      text_styles(std::make_unique<QmDbTextStyleTable>(this)),
      dim_styles(std::make_unique<QmDbDimStyleTable>(this)),
      mline_styles(std::make_unique<QmDbMlineStyleTable>(this)),
      images(std::make_unique<QmDbImageTable>(this)),
      views(std::make_unique<QmDbViewTable>(this)),
      blocks(std::make_unique<QmDbBlockTable>(this)) {
    ResetUsedColors();
}

// What is told of its end may still ask the drawing.
QmDrawing::~QmDrawing() { ClearTables(); }

// The leaving is told before anything is retired, so that whoever hears of it still finds the
// drawing and its tables in place.
void QmDrawing::Retire() {
    DbTellLeaving({*this});
    CKwHandled::Retire();
    for (int32_t kind = 1; kind <= TableKinds; ++kind) GetTable(kind)->Retire();
}

// Kinds start at 1, so kind 1 gives tables[0], the layers, and kind 0 gives null. The array has to
// follow the order of the Table constants and grow with TableKinds, or the loops over all kinds
// would read past its end.
QmDbSymbolTable* QmDrawing::GetTable(int32_t kind) const {
    QmDbSymbolTable* const tables[] = {layers.get(), linetypes.get(), text_styles.get(), dim_styles.get(),
                                       blocks.get(), images.get(),    views.get(),       mline_styles.get()};
    return 1 <= kind && kind <= TableKinds ? tables[kind - 1] : nullptr;
}

// The model is known only by its place as the first block, so AddDefaults has to create it before
// any other.
QmDbBlock* QmDrawing::GetModelSpace() const { return blocks->GetFirst(); }

// Visits erased entities too. The successor is read after the visit, so a visitor must not delete
// the entity it is given.
template <class Visit>
void QmDrawing::ForEachEntity(Visit visit) const {
    for (QmDbBlock* block = blocks->GetFirst(); block; block = block->GetNext())
        for (QmDbEntity* entity = block->GetFirst(); entity; entity = entity->GetNext()) visit(*entity);
}

/* New and empty. */

void QmDrawing::InitNew() {
    // Covers the time in which the tables are empty or half filled. It ends before the notice at
    // the bottom, which the host is to hear.
    KwQuiet quiet;
    guid = CreateUuid().value_or(Uuid());
    file_name.clear();
    comment.clear();
    ClearUserValues();
    ClearTables();
    header.color = header.border_color = KwColorByLayer;
    header.lineweight = LweightByLayer;
    // Nothing works without these. Where memory was short a moment ago, there is some now that the drawing is empty.
    for (int left = 3; !KwWithMemory([this] { return AddDefaults(); });) {
        // A failed try may have added some of the defaults already. With left going 3, 2, 1, 0
        // there are three tries, and the third failure throws.
        ClearTables();
        if (!--left) throw std::bad_alloc();
    }

    quiet.End();
    // Set this late because the steps above may have marked the drawing as modified.
    modified = false;
    KwFirePropChanged(this, 599, this);
}

/// Answers true.
bool QmDrawing::AddDefaults() {
    blocks->CreateModelSpace();
    linetypes->AddDefaults();
    layers->AddDefault();
    text_styles->Add(u"Standard", {});
    dim_styles->Add(u"Standard");
    mline_styles->Add(u"Standard");
    ResetUsedColors();
    RegenViews();
    return true;
}

void QmDrawing::ClearTables() {
    // Blocks and views go first: they refer to all the others.
    DbTellLeaving({*this});
    blocks->Clear();
    views->Clear();
    layers->Clear();
    linetypes->Clear();
    dim_styles->Clear();
    text_styles->Clear();
    mline_styles->Clear();
    images->Clear();
    // Nothing with an id is left, so the next TakeId gives 1 again.
    last_id = largest_read = 0;
}

void QmDrawing::ClearUserValues() {
    std::fill(std::begin(user_ints), std::end(user_ints), 0);
    std::fill(std::begin(user_reals), std::end(user_reals), 0.0);
    for (std::u16string& text : user_strings) text.clear();
    extra_data.SetSize(0);
}

/* Identity. */

std::u16string QmDrawing::GetGuidText() const { return UuidToText(guid); }

// The old guid is lost even on failure. False also comes back for an empty text when no new uuid
// could be made.
bool QmDrawing::SetGuidText(std::u16string_view text) {
    const std::optional<Uuid> value = text.empty() ? CreateUuid() : UuidFromText(text);
    guid = value.value_or(Uuid());
    return value.has_value();
}

// A longer name is cut without notice. The drawing does not count as modified by it.
void QmDrawing::SetFileName(std::u16string_view text) {
    file_name = CutText(text, MaxFileName);
    KwFirePropChanged(this, 402, this);
}

void QmDrawing::SetModified() {
    modified = true;
    ++change_count;
    // During a copy of blocks the host is spared the notices, but change_count still grows, so use
    // counts taken before are not mistaken for current ones.
    if (!block_copies) KwFirePropChanged(this, 599, this);
}

/* Header variables. */

template <class T>
void QmDrawing::Change(T& field, T value) {
    // Setting the same value again neither marks the drawing modified nor tells the host.
    if (field == value) return;
    field = value;
    SetModified();
}

void QmDrawing::SetActiveColor(uint32_t color) { Change(header.color, color); }
void QmDrawing::SetActiveBorderColor(uint32_t color) { Change(header.border_color, color); }

// Values outside the range are ignored without notice. NaN fails both comparisons and so never
// gets into the header.
void QmDrawing::SetActiveLtScale(double value) {
    if (0.001 <= value && value <= 1000) Change(header.ltscale, value);
}

void QmDrawing::SetActiveLineweight(int32_t value) {
    if (DbIsLineweight(value)) Change(header.lineweight, value);
}

void QmDrawing::SetDefaultLineweight(int32_t value) {
    if (0 <= value && value <= 300) Change(header.default_lineweight, value);
}

void QmDrawing::SetLineweightScale(int32_t value) {
    if (1 <= value && value <= 50) Change(header.lineweight_scale, value);
}

void QmDrawing::SetShowLineweights(bool on) {
    // Tested here as well, since Change does not report whether anything changed and 435 is to be
    // fired only if it did.
    if (header.show_lineweights == on) return;
    Change(header.show_lineweights, on);
    KwFirePropChanged(this, 435, this);
}

void QmDrawing::SetSyncLayoutZoom(bool on) {
    const bool was_on = std::exchange(header.sync_zoom, on);
    const auto* from = views->GetActive();
    // Only switching from off to on lines the views up, and only if there is an active view to
    // take the box from. The flag is stored in any case.
    if (!on || was_on || !from) return;
    for (QmDbView* view = views->GetFirst(); view; view = view->GetNext())
        if (view->block && view->block->type == BlockPaper) view->SetViewBox(from->view_box);
}

bool QmDrawing::SetActiveBlock(QmDbBlock* block) { return blocks->SetCurrentBlock(block); }

bool QmDrawing::SetActiveView(QmDbView* view) {
    if (!view || view == views->active) return false;
    views->active = view;
    SetModified();
    return true;
}

// With an id it only ever raises: at last_id 10 an id of 7 is refused, while 12 makes the next
// TakeId give 13. With 0 it counts anew over all entities and table records, so last_id can also
// fall.
bool QmDrawing::RaiseId(uint64_t id) {
    if (id) {
        if (id <= last_id || id > MaxCountedId) return false;
        last_id = id;
        return true;
    }
    last_id = 0;
    const auto raise = [this](const CKwObject& object) {
        // An object without an id must be skipped: passing its 0 on would start the whole count
        // again from within itself, without end.
        if (object.id) RaiseId(object.id);
    };
    ForEachEntity(raise);
    for (int32_t kind = 1; kind <= TableKinds; ++kind)
        for (const QmDbTableRecord* record = GetTable(kind)->GetFirst(); record; record = record->GetNext())
            raise(*record);
    return true;
}

/* Colours in use. */

void QmDrawing::ResetUsedColors() {
    used_colors = {KwColorByLayer, KwColorByBlock};
    // A colour left over from before the reset would be skipped by AddUsedColorsOf and then be
    // missing from the new list.
    last_used_color = KwColorByLayer;
    for (uint32_t index = 1; index <= 7; ++index) used_colors.push_back(KwColorByBlock + index);
}

// True only if the colour was appended. The index is set in every case, to the place of the colour
// or, in a full list, to the last entry.
bool QmDrawing::AddUsedColor(uint32_t color, int32_t& index) {
    const auto found = std::find(used_colors.begin(), used_colors.end(), color);
    index = static_cast<int32_t>(found - used_colors.begin());
    if (found != used_colors.end()) return false;
    if (used_colors.size() == MaxUsedColors) {
        // The search ended behind the list, at 150, so this gives 149, which is a valid index.
        --index;
        return false;
    }
    used_colors.push_back(color);
    return true;
}

void QmDrawing::AddUsedColorsOf(const QmDbEntity& entity) {
    for (const uint32_t color : {entity.color, entity.border_color}) {
        // Neighbours mostly have the same colour.
        if (color == last_used_color || color == KwColorByLayer || color == KwColorByBlock || color == KwColorByColor)
            continue;
        last_used_color = color;
        int32_t index;
        if (used_colors.size() < MaxUsedColors) AddUsedColor(color, index);
    }
}

void QmDrawing::RebuildUsedColors() {
    ResetUsedColors();
    ForEachEntity([&](const QmDbEntity& entity) { AddUsedColorsOf(entity); });
}

bool QmDrawing::IsPreviewing() const {
    for (const QmDbBlock* block = blocks->GetFirst(); block; block = block->GetNext())
        if (block->previewing) return true;
    return false;
}

/* The whole drawing. */

void QmDrawing::RegenViews() {
    // Before the views, so that they draw texts with the fonts that are now valid.
    text_styles->ResolveFonts();
    for (QmDbView* view = views->GetFirst(); view; view = view->GetNext()) view->RegenAll();
}

void QmDrawing::RegenViews(QmDbEntity& entity) {
    if (entity.IsGone()) return;
    for (QmDbView* view = views->GetFirst(); view; view = view->GetNext()) view->Regen(entity);
}

void QmDrawing::RegenViews(const std::vector<QmDbEntity*>& changed) {
    if (IsGone()) return;
    for (QmDbView* view = views->GetFirst(); view; view = view->GetNext()) view->Regen(changed);
}

void QmDrawing::FixupAfterMerge() {
    for (QmDbLinetype* linetype = linetypes->GetFirst(); linetype; linetype = linetype->GetNext()) linetype->Resolve();
    // Starts from the basic colours, so a colour that AddUsedColor put in and no entity has drops
    // out.
    RebuildUsedColors();
    text_styles->ResolveFonts();
}

void QmDrawing::SyncBlockRefs(QmDbBlock* changed, bool regen) {
    const auto found = DbFindChanged(*this, changed);
    if (found.empty()) return;
    // Collected first and worked on afterwards, since updating attributes can change the lists of
    // entities being walked here.
    std::vector<std::pair<QmDbEntity*, const QmDbBlock*>> references;
    for (QmDbBlock* outer = blocks->GetFirst(); outer; outer = outer->GetNext()) {
        // No other block has any of them.
        if (!found.contains(outer)) continue;
        for (QmDbEntity* entity = outer->GetFirst(); entity; entity = entity->GetNext()) {
            // Also of what is erased: it may come back.
            const QmDbBlock* const block = entity->GetReferencedBlock();
            if (block && found.contains(block)) references.emplace_back(entity, block);
        }
    }
    for (const auto& [entity, block] : references) {
        // The blocks found include those that merely contain a changed one. References to them
        // need a new picture but no new attributes. Without a given block the flag tells which
        // ones have changed.
        const bool is_changed = changed ? block == changed : (block->flags & BlkChanged) != 0;
        if (is_changed && (block->flags & BlkHasAttributes) && !entity->IsGone()) entity->SyncAttributes();
    }
    // Behind the others: with an attribute that has gone all pictures are made anew.
    if (regen)
        for (const auto& [entity, block] : references) RegenViews(*entity);
}

void QmDrawing::ResolveBlockRefs() {
    std::vector<QmDbEntity*> lost;
    for (QmDbBlock* block = blocks->GetFirst(); block; block = block->GetNext()) {
        if (!(block->flags & BlkHasReferences)) continue;
        for (QmDbEntity* entity = block->GetFirst(); entity; entity = entity->GetNext())
            if (entity->kind == EntBlockRef && !entity->ResolveIds()) lost.push_back(entity);
    }
    // Cycles show only once the references point to their blocks, so this follows the loop above.
    DbBreakCycles(*this);
    // The host hears of it, and may have all shown.
    for (QmDbEntity* const entity : lost)
        if (!entity->IsGone()) entity->SetErased(true);
}

// Has to come after SyncBlockRefs without a block, which goes by BlkChanged.
void QmDrawing::ClearBlockChangeFlags() {
    for (QmDbBlock* block = blocks->GetFirst(); block; block = block->GetNext())
        block->flags &= ~(BlkFilled | BlkChanged);
}

/// Adds to the counts of all that a record uses.
static void CountUses(const QmDbTableRecord& record, int32_t added) {
    // The lasting count takes in everything, the other only what is in the drawing now. A layer
    // with three entities, one of them erased, has 3 and 2. With -1 the same walk takes the uses
    // back.
    const auto count = [=](QmDbTableRecord* used, bool is_there) {
        if (!used) return;
        used->lasting_use_count += added;
        if (is_there) used->use_count += added;
    };
    switch (record.kind) {
        case TableBlock:
            for (QmDbEntity* entity = static_cast<const QmDbBlock&>(record).GetFirst(); entity;
                 entity = entity->GetNext()) {
                const bool is_there = entity->IsInDrawing();
                count(entity->layer, is_there);
                count(entity->linetype, is_there);
                entity->ForEachRecord([&](QmDbTableRecord* used) { count(used, is_there); });
            }
            break;
        case TableLayer:
            count(static_cast<const QmDbLayer&>(record).linetype, !record.IsMarked());
            break;
        case TableLinetype:
            for (const auto& part : static_cast<const QmDbLinetype&>(record).GetParts())
                count(part.style, !record.IsMarked());
            break;
        case TableMlineStyle:
            // These styles have no erased state that matters here, so their uses go into both
            // counts.
            static_cast<const QmDbMlineStyle&>(record).ForEachLinetype([&](auto* linetype) { count(linetype, true); });
            break;
        case TableDimStyle:
            count(static_cast<const QmDbDimStyle&>(record).text_style, true);
            break;
    }
}

QmDrawing::Changes QmDrawing::GetChanges() const { return {change_count, DispStateChanges}; }

void QmDrawing::CountTableRefs() {
    if (counted == GetChanges()) return;
    const auto for_each = [this](auto use) {
        for (int32_t kind = 1; kind <= TableKinds; ++kind)
            for (QmDbTableRecord* record = GetTable(kind)->GetFirst(); record; record = record->GetNext()) use(*record);
    };
    // All counts are cleared before any is raised: records refer to records of other tables, and
    // clearing and counting in one pass would wipe out uses already counted.
    for_each([](QmDbTableRecord& record) { record.use_count = record.lasting_use_count = 0; });
    for_each([](QmDbTableRecord& record) { CountUses(record, 1); });
    counted = GetChanges();
}

bool QmDrawing::DeleteUnused(QmDbTableRecord* record) {
    if (record->IsFixed()) return false;
    CountTableRefs();
    // What erased entities refer to is in use as well: they can come back.
    if (record->lasting_use_count) return false;
    const bool is_view = record->kind == TableView;
    // Kept to notice whether someone counted anew or forgot the counts while the record was being
    // deleted.
    const std::optional<Changes> before = counted;
    // Has to happen while the record still exists, because its uses are read from it. If the
    // deletion then fails, the counts are wrong and are forgotten below.
    CountUses(*record, -1);
    const bool deleted = GetTable(record->kind)->Delete(record);
    // The other counts are still right, so that many records can be deleted in a row: unless a block has gone with its
    // view, or the host has heard of it and changed something.
    if (deleted && !is_view && counted == before && GetChanges() == before)
        counted = {change_count + 1, DispStateChanges};
    else
        ForgetUses();
    // Raises change_count by the one that the stamp already includes: at 41 the stamp became 42,
    // and now the count does too, so the next CountTableRefs returns at once. Further changes by
    // the host make the two differ.
    if (deleted) SetModified();
    return deleted;
}

// Relies on the counts as they stand, so CountTableRefs has to run first. A block that only erased
// entities refer to is marked too, unlike in DeleteUnused, which goes by the lasting count.
int32_t QmDrawing::MarkUnusedBlocks() {
    int32_t marked = 0;
    for (QmDbBlock* block = blocks->GetFirst(); block; block = block->GetNext()) {
        if (block->type != BlockUser || block->use_count) continue;
        block->SetMarked(true);
        ++marked;
    }
    return marked;
}

void QmDrawing::FlagTextsForUpdate(const QmDbTextStyle* style) {
    ForEachEntity([&](QmDbEntity& entity) {
        // Only a mark; nothing is redrawn here.
        if (entity.UsesTextStyle(style)) entity.flags |= EntNeedsUpdate;
    });
    linetypes->FollowTextStyles();
}

void QmDrawing::FlagDimsForUpdate() {
    ForEachEntity([](QmDbEntity& entity) {
        if (IsDimension(entity.kind)) entity.flags |= EntNeedsUpdate;
    });
}
