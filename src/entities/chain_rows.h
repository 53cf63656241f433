// chain_rows.h: what the property windows of polylines and multilines have in common.
#pragma once

#include "database/property.h"
#include "entities/chain.h"

std::u16string EntNameFit(int32_t fit, const QmPropOwner& owner);
/// One of the ways in which such a chain can follow its vertices.
template <const auto& fits>
constexpr QmPropFormat AsFitOf = {
    .kind = PropList,
    .print = PrintLike<AsWhole>,
    .parse = ParseLike<AsWhole>,
    .list =
        [](QmPropDesc& row, const QmPropOwner&) {
            for (const GePlineFit fit : fits) row.AddChoice(fit);
        },
    .name = EntNameFit,
};
/// The index of the vertex that the rows below show.
QmProp<QmDbChain> EntCurrentVertex();
/// One of the vertex's own properties.
QmPropLine<QmDbEntity> EntVertexRow(int32_t id, const QmPropFormat& format, const char16_t* key);
/// The indices of the vertices at both ends of the segment.
QmProp<QmDbChain> EntSegmentVertices();

/* The corner at the vertex: its radius, how far from it the arc begins, and how far away the arc is. */
QmPropLine<QmDbEntity> EntCornerRadius();
QmProp<QmDbChain> EntCornerTangent();
QmProp<QmDbChain> EntCornerApex();
