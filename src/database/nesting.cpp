/*
 * Caches which blocks a block inserts and answers questions about nesting from these lists.
 * GetContents builds a list on first use, ForgetContents drops it, and QmBlockWalk follows the
 * lists, handing over inner blocks before outer ones. A global time shared by all blocks tells
 * whether a shown count still holds. In a cycle the inner results cannot all be ready first, so
 * CountShown and DbFindChanged count on DbBreakCycles having run.
 */
#include "database/nesting.h"

#include "database/block_table.h"
#include "database/drawing.h"

#include <algorithm>
#include <unordered_map>

/// Another one after each change of what any block holds.
static uint32_t ContentsTime = 1;

// The new time makes the counts of outer blocks stale too, without a search for them. References
// got from GetContents end with the reset.
void QmDbBlock::ForgetContents() const {
    ++ContentsTime;
    contents.reset();
}

QmBlockContents& QmDbBlock::GetContents() const {
    if (contents) return *contents;
    contents = std::make_unique<QmBlockContents>();
    auto& insertions = contents->insertions;
    std::unordered_map<const QmDbBlock*, size_t> places;
    for (QmDbEntity* entity = GetFirst(); entity; entity = entity->GetNext()) {
        const bool is_seen = entity->IsSeen();
        if (QmDbBlock* inserted = entity->GetReferencedBlock()) {
            // A place equal to the size means that the block is new and its entry is still to be
            // added. Two seen references and a hidden one to the same block give one entry with
            // count 2; hidden ones alone leave it at 0, yet walks still find it.
            const size_t place = places.try_emplace(inserted, insertions.size()).first->second;
            if (place == insertions.size()) insertions.push_back({inserted, 0});
            insertions[place].count += is_seen;
        } else {
            contents->others += is_seen;
        }
        if (entity->kind == EntAttrib) contents->attributes.push_back(entity);
    }
    return *contents;
}

bool QmDbBlock::ContainsBlock(const QmDbBlock& other) const {
    if (this == &other) return true;
    if (!(flags & BlkHasReferences)) return false;
    bool found = false;
    const auto enter = [&](QmDbBlock*, const QmDbBlock& inner) { return !(found |= &inner == &other); };
    QmBlockWalk().Visit(const_cast<QmDbBlock&>(*this), enter, [](QmDbBlock&) {});
    return found;
}

double QmDbBlock::CountShown() const {
    const auto is_stale = [](const QmDbBlock& block) { return block.GetContents().shown_time != ContentsTime; };
    // Runs as the walk leaves a block, when the inner counts are ready. Two lines beside four
    // insertions of a block that shows 3 give 2 + 4 * 3 = 14; if that block is empty, 2 + 4 * 1 =
    // 6.
    const auto count = [](const QmDbBlock& block) {
        QmBlockContents& own = block.GetContents();
        own.shown = own.others;
        // An empty one takes time, too.
        for (const auto& [inner, times] : own.insertions)
            own.shown += times * std::max(inner->GetContents().shown, 1.0);
        own.shown_time = ContentsTime;
    };
    if (is_stale(*this))
        QmBlockWalk().Visit(
            const_cast<QmDbBlock&>(*this), [&](QmDbBlock*, const QmDbBlock& inner) { return is_stale(inner); }, count);
    return GetContents().shown;
}

void DbBreakCycles(QmDrawing& drawing) {
    std::unordered_set<const QmDbBlock*> on_the_way;
    std::vector<std::pair<QmDbBlock*, const QmDbBlock*>> closing;
    QmBlockWalk walk;
    const auto enter = [&](QmDbBlock* outer, const QmDbBlock& inner) {
        const bool closes = on_the_way.contains(&inner);
        if (closes) closing.emplace_back(outer, &inner);
        // A block that the walk has left must not be put in again: leave comes once for each, so
        // it would stay and later references to it would pass for cycles.
        if (!walk.HasSeen(inner)) on_the_way.insert(&inner);
        return !closes;
    };
    for (QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext())
        if ((block->flags & BlkHasReferences) && !walk.HasSeen(*block))
            walk.Visit(*block, enter, [&](QmDbBlock& done) { on_the_way.erase(&done); });
    // Erasing waits until the walks are over. If A holds B and B holds A, a walk from A notes (B,
    // A), so B loses its references to A and A keeps B.
    for (const auto& [outer, inner] : closing)
        for (QmDbEntity* entity = outer->GetFirst(); entity; entity = entity->GetNext()) {
            if (entity->GetReferencedBlock() != inner) continue;
            entity->SetReferencedBlock(nullptr);
            entity->flags |= EntErased;
        }
}

std::unordered_set<const QmDbBlock*> DbFindChanged(QmDrawing& drawing, const QmDbBlock* changed) {
    std::unordered_set<const QmDbBlock*> found;
    // Serves as leave, so the inner blocks have been judged and a look at the direct insertions
    // passes a change outwards through any depth.
    const auto add_if = [&](const QmDbBlock& block) {
        const auto& insertions = block.GetContents().insertions;
        const bool is_changed = changed ? &block == changed : (block.flags & BlkChanged) != 0;
        if (is_changed || std::any_of(insertions.begin(), insertions.end(),
                                      [&](const auto& insertion) { return found.contains(insertion.block); }))
            found.insert(&block);
    };
    QmBlockWalk walk;
    for (QmDbBlock* block = drawing.blocks->GetFirst(); block; block = block->GetNext())
        walk.Visit(
            *block, [](QmDbBlock*, const QmDbBlock&) { return true; }, add_if);
    return found;
}

void DbForgetBlock(QmDbBlock& leaving) {
    // Thousands that nobody uses may go in a row.
    if (!leaving.was_inserted) return;
    for (QmDbBlock* block = leaving.drawing->blocks->GetFirst(); block; block = block->GetNext()) {
        if (!(block->flags & BlkHasReferences)) continue;
        const auto& insertions = block->GetContents().insertions;
        if (std::none_of(insertions.begin(), insertions.end(),
                         [&](const auto& insertion) { return insertion.block == &leaving; }))
            continue;
        for (QmDbEntity* entity = block->GetFirst(); entity; entity = entity->GetNext())
            if (entity->GetReferencedBlock() == &leaving) entity->SetReferencedBlock(nullptr);
    }
}
