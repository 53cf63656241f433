// nesting.h: blocks that stand in one another through references.
//
// Files can nest blocks as deep and as often as they like, so nothing here recurses, and each block is looked at once.
#pragma once

#include "database/block.h"

#include <unordered_set>
#include <vector>

/// Goes through the blocks that stand in others.
class QmBlockWalk {
public:
    /// Visits a block and all that stand in it, each once and behind those that it holds itself. `enter(outer, inner)`
    /// answers whether to go into a block; it is asked for every way to it that the walk comes by. `leave(block)` may
    /// change the block.
    template <class Enter, class Leave>
    void Visit(QmDbBlock& from, Enter enter, Leave leave) {
        struct Step {
            QmDbBlock* block;
            std::vector<QmBlockContents::Insertion> insertions;
            size_t next = 0;
        };
        std::vector<Step> way;
        const auto go_into = [&](QmDbBlock* outer, QmDbBlock& block) {
            if (!enter(outer, block) || !seen.insert(&block).second) return;
            way.push_back({&block, block.GetContents().insertions});
        };
        go_into(nullptr, from);
        while (!way.empty()) {
            Step& step = way.back();
            QmDbBlock* const block = step.block;
            if (step.next < step.insertions.size()) {
                go_into(block, *step.insertions[step.next++].block);
                continue;
            }
            way.pop_back();
            leave(*block);
        }
    }
    bool HasSeen(const QmDbBlock& block) const { return seen.contains(&block); }

private:
    std::unordered_set<const QmDbBlock*> seen;
};

/// Erases the references by which blocks stand in themselves.
void DbBreakCycles(QmDrawing& drawing);
/// Those that are marked as changed, or are the given one, and all that show one of these.
std::unordered_set<const QmDbBlock*> DbFindChanged(QmDrawing& drawing, const QmDbBlock* changed);
/// Unbinds what refers to a block that is about to be deleted.
void DbForgetBlock(QmDbBlock& leaving);
