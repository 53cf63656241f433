/*
 * Answers what the property window lists for a selection, and writes an edited value back. The
 * constructor takes the selected entities once; Choose narrows them to a kind and sets first, the
 * entity that stands for all. While first is null, descriptions, values and changes go to the
 * drawing and its view instead. Numbers are looked up in the common table, then in the entity's
 * own, and what neither has is left to the entity itself.
 */
#include "properties/rows.h"

#include "database/block.h"
#include "database/kinds.h"
#include "platform/dialogs/dialog.h"
#include "properties/tables.h"

#include <algorithm>

using Line = QmPropLine<QmDbEntity>;

QmSelRows::QmSelRows(QmDbView& view)
    : view(view), members(view.block ? view.block->selection.GetMembers() : std::vector<QmDbEntity*>()) {
    Choose(AllKinds);
}

bool QmSelRows::Shows(const QmDbEntity& entity) const {
    return entity.IsInDrawing() && (chosen == AllKinds || entity.kind == chosen);
}

std::vector<QmSelKind> QmSelRows::ListKinds() const {
    std::vector<QmSelKind> kinds;
    const auto find = [&](uint16_t type) {
        return std::find_if(kinds.begin(), kinds.end(), [=](const QmSelKind& kind) { return kind.type == type; });
    };
    auto last = kinds.end();
    for (const QmDbEntity* entity : members) {
        if (!entity->IsInDrawing()) continue;
        // Neighbours are mostly of the same kind.
        if (last == kinds.end() || last->type != entity->kind) last = find(entity->kind);
        // Insertion may move the elements, so last is taken anew from insert. Line, line, circle,
        // line gives two kinds with the counts 3 and 1.
        if (last == kinds.end())
            last = kinds.insert(last, {entity->kind, GetOwnText(DbFindKind(entity->kind)->key), 0});
        ++last->count;
    }
    return kinds;
}

// A kind that no member has leaves first null, and the rows become those of the drawing.
void QmSelRows::Choose(int32_t type) {
    chosen = type;
    const auto found = std::find_if(members.begin(), members.end(), [this](auto* entity) { return Shows(*entity); });
    first = found == members.end() ? nullptr : *found;
}

/* What the rows are. */

bool QmSelRows::GetSelPropDesc(int row, QmPropDesc& desc) const {
    const QmPropOwner owner = GetOwner();
    if (owner.entity) {
        // With 12 common rows, row 12 is the entity's own row 0; for all kinds the list ends there
        // with false.
        const int common = QmDbEntity::GetCommonProps().CountRows(*owner.entity);
        if (row < common) return QmDbEntity::GetCommonProps().Describe(*owner.entity, row, owner, desc);
        return chosen != AllKinds && owner.entity->GetPropDesc(row - common, desc);
    }
    const auto& drawing = GetDrawingProps();
    // With 10 rows of the drawing, row 10 is row 1 of the view; its row 0 is passed over.
    const int general = drawing.CountRows(*view.drawing);
    if (row < general) return drawing.Describe(*view.drawing, row, owner, desc);
    // They have no heading of their own.
    return GetViewProps().Describe(view, row - general + 1, owner, desc);
}

/* Their values. */

/// Null for what an entity has besides its table, as the attributes of a reference.
static const Line* FindRow(const QmDbEntity& entity, int32_t id) {
    const Line* const common = QmDbEntity::GetCommonProps().FindRow(id);
    return common ? common : entity.GetProps().FindRow(id);
}

static std::u16string Print(const QmDbEntity& entity, const Line* line, int32_t id) {
    std::u16string text;
    if (line)
        text = line->Print(entity, {entity.GetDrawing(), &entity});
    else
        entity.GetPropValue(id, text);
    return text;
}

std::vector<std::optional<std::u16string>> QmSelRows::GetSelPropValues(const std::vector<int32_t>& ids) const {
    std::vector<std::optional<std::u16string>> values;
    if (!first) {
        for (const int32_t id : ids) {
            const auto* const line = GetDrawingProps().FindRow(id);
            const auto* const of_view = GetViewProps().FindRow(id);
            values.push_back(line      ? line->Print(*view.drawing, GetOwner())
                             : of_view ? of_view->Print(view, GetOwner())
                                       : std::u16string());
        }
        return values;
    }
    /// As long as all have the same value.
    struct Row {
        const Line* line;
        int32_t id;
        std::optional<std::u16string>* value;
        Line::Test is_same;
    };
    std::vector<Row> rows;
    // Sized before any address is taken: rows keeps pointers into values, which growing would
    // break.
    values.resize(ids.size());
    for (size_t i = 0; i < ids.size(); ++i) {
        values[i] = u"";
        // Headings have no value.
        if (!ids[i]) continue;
        const Line* const line = FindRow(*first, ids[i]);
        rows.push_back({line, ids[i], &values[i], line ? line->Match(*first) : nullptr});
        values[i] = Print(*first, line, ids[i]);
    }
    for (const QmDbEntity* const entity : members) {
        if (rows.empty()) break;
        if (!Shows(*entity)) continue;
        for (size_t i = rows.size(); i-- > 0;) {
            const Row& row = rows[i];
            // A passed test spares the printing. A failed or missing one decides nothing yet, and
            // the texts are compared.
            if (row.is_same && row.is_same(*entity)) continue;
            if (Print(*entity, row.line, row.id) == *row.value) continue;
            // The value is reset before its row is erased, because row refers into rows. Walking
            // backwards keeps the remaining indices right.
            row.value->reset();
            rows.erase(rows.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
    return values;
}

template <class Root>
static bool Put(const QmPropTable<Root>& table, Root& object, const QmPropOwner& owner, int32_t id,
                std::u16string_view text) {
    // The answer tells whether the table knows the number, not whether a value was put; so a text
    // refused for a property of the drawing is not tried on the view.
    const auto* const line = table.FindRow(id);
    QmPropExchange value;
    if (line && line->put && line->format->parse(text, owner, value)) line->Put(object, value);
    return line;
}

void QmSelRows::PropSetSelValue(int32_t id, std::u16string_view text) const {
    const QmPropOwner owner = GetOwner();
    if (!owner.entity) {
        if (!Put(GetDrawingProps(), *view.drawing, owner, id, text))
            Put<QmDbTableRecord>(GetViewProps(), view, owner, id, text);
        return;
    }
    const Line* const line = FindRow(*owner.entity, id);
    QmPropExchange value;
    // The text is parsed once for all entities; a line that cannot be put or a text that does not
    // parse changes nothing. Without a line, each entity gets the text itself.
    if (line && !(line->put && line->format->parse(text, owner, value))) return;
    QmDrawing& drawing = *view.drawing;
    QmDbBlock& block = *view.block;
    std::vector<QmDbEntity*> changed;
    changed.reserve(members.size());
    for (QmDbEntity* const entity : members) {
        if (drawing.IsGone()) return;
        if (entity->IsGone() || !Shows(*entity)) continue;
        if (line ? entity->PutRow(*line, value) : entity->SetPropValue(id, text)) changed.push_back(entity);
    }
    // Views are regenerated only after all values were put, and only for entities that accepted
    // theirs.
    for (QmDbEntity* const entity : changed) {
        if (drawing.IsGone()) return;
        drawing.RegenViews(*entity);
    }
    if (!drawing.IsGone() && !block.IsGone() && !block.selection.grips.empty()) block.selection.BuildGrips();
}
