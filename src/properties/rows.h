// rows.h: what the property window shows of a drawing window: the values of what is selected, or with nothing selected
// those of the drawing, the view and its paper. All of them come from the tables of properties.
#pragma once

#include "database/property.h"
#include "database/view.h"

#include <optional>

/// Entities of one kind that are selected.
struct QmSelKind {
    uint16_t type;
    std::u16string name;
    uint32_t count;

    bool operator==(const QmSelKind&) const = default;
};

/// Holds pointers, and so lives no longer than until the host is called.
class QmSelRows {
public:
    static constexpr int32_t AllKinds = 32767;

    /// Of all kinds, until one is chosen.
    explicit QmSelRows(QmDbView& view);
    /// In the order in which they were selected; none when the rows are those of the drawing.
    std::vector<QmSelKind> ListKinds() const;
    /// Those of one kind, or of all kinds with the rows that these have in common.
    void Choose(int32_t type);

    /// The first one stands for all.
    QmPropOwner GetOwner() const { return {view.drawing, first, &view}; }
    /// False behind the last row.
    bool GetSelPropDesc(int row, QmPropDesc& desc) const;
    /// Of several rows, in one walk through the selection. Nothing for a value that is not the same everywhere.
    std::vector<std::optional<std::u16string>> GetSelPropValues(const std::vector<int32_t>& ids) const;
    /// Hosts hear of every change, and may delete anything meanwhile.
    void PropSetSelValue(int32_t id, std::u16string_view text) const;

private:
    QmDbView& view;
    /// All that are selected. Going through them costs most of the time, so that it is left to who does it anyway to pass
    /// over those that are not shown here.
    const std::vector<QmDbEntity*> members;
    int32_t chosen = AllKinds;
    QmDbEntity* first = nullptr;

    bool Shows(const QmDbEntity& entity) const;
};
