// preview.h: entities as an edit would leave them, drawn while the mouse moves.
#pragma once

#include "database/block.h"
#include "database/drawing.h"
#include "database/view.h"
#include "foundation/events.h"

#include <memory>

/// While one lives, entities of the block are changed to have a look, and put back: the drawing stays as it is, and hosts
/// hear only of what they are asked.
class QmPreview {
public:
    /// Whether the host wants to hear of anything. Events are off, so that it takes `FireAnyway`.
    const bool tells_host = HostEvents.enabled;

    explicit QmPreview(QmDbBlock& block) : block(block), outer(block.previewing) { block.previewing = true; }
    ~QmPreview() { block.previewing = outer; }
    QmPreview(const QmPreview&) = delete;

    /// Lets `change` edit the entity, and adds it to the view's display list unless the answer is false.
    template <class Change>
    void Show(CDorvaView& view, QmDbEntity& entity, Change change) const {
        const uint32_t flags = entity.flags, group = entity.group_hint;
        const std::unique_ptr<QmEntValue> before = entity.TakeValue();
        if (!before) return;
        // The host may have deleted it, or led it beyond what numbers can hold.
        if (change() && !entity.IsGone() && entity.IsFinite()) {
            if (entity.Has(EntNeedsUpdate)) Edit([&] { entity.Update(); });
            view.list.BeginGroup(&entity);
            entity.Regen(view, nullptr, true);
            view.list.EndGroup();
        }
        entity.PutValue(*before);
        // The host may have erased or unselected it.
        constexpr uint32_t kept = EntErased | EntSelected;
        entity.flags = (flags & ~kept) | (entity.flags & kept);
        entity.group_hint = group;
        block.ForgetErasedEdges();
    }
    /// Runs what would leave a mark on the drawing.
    template <class Change>
    auto Edit(Change change) const {
        struct Restore {
            bool &modified, before = modified;
            ~Restore() { modified = before; }
        } const restore{block.drawing->modified};
        return change();
    }

private:
    QmDbBlock& block;
    const bool outer;
    const KwQuiet quiet;
};
