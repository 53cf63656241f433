/*
 * Picks the stretches that remain of a way after a cut, or the longer one after an extension, by
 * comparing distances from its start. Trimming and breaking hand their candidates to KeepLong,
 * which drops those no longer than the way's hair. An empty answer can therefore also mean that
 * nothing long enough was left.
 */
#include "geometry/cut.h"

#include <algorithm>

double GeWay::GetLength(const GeStretch& part) const {
    const double length = part.to.at - part.from.at;
    // On a ring of length 10, a stretch from 8 to 3 gives -5 + 10 = 5.
    return length < 0 && ring ? length + end.at : length;
}

static std::vector<GeStretch> KeepLong(const GeWay& way, std::vector<GeStretch> parts) {
    std::erase_if(parts, [&](const GeStretch& part) { return !(way.GetLength(part) > way.GetHair()); });
    return parts;
}

std::vector<GeStretch> GeTrim(const GeWay& way, const std::vector<GeStation>& cuts, double pick) {
    const GeStation *before = nullptr, *after = nullptr, *first = nullptr, *last = nullptr;
    for (const GeStation& cut : cuts) {
        if (cut.at == pick) return {};
        if (cut.at < pick && !(before && cut.at < before->at)) before = &cut;
        if (cut.at > pick && !(after && cut.at >= after->at)) after = &cut;
        if (!first || cut.at < first->at) first = &cut;
        if (!last || cut.at >= last->at) last = &cut;
    }
    if (!first) return {};
    // Runs from the cut after the pick to the one before it, going round where one is lacking: on
    // a ring of 10 with cuts at 2 and 6, a pick at 8 keeps 2 to 6. A single cut gives length 0 and
    // so no part.
    if (way.ring) return KeepLong(way, {{after ? *after : *first, before ? *before : *last}});
    std::vector<GeStretch> parts;
    if (before) parts.push_back({way.start, *before});
    if (after) parts.push_back({*after, way.end});
    return KeepLong(way, parts);
}

std::vector<GeStretch> GeBreak(const GeWay& way, const GeStation& first, const GeStation& second) {
    if (way.ring) return KeepLong(way, {{second, first}});
    const bool in_order = first.at < second.at;
    return KeepLong(way, {{way.start, in_order ? first : second}, {in_order ? second : first, way.end}});
}

std::vector<GeStretch> GeBreakAt(const GeWay& way, const GeStation& point) {
    if (way.ring) return {};
    const std::vector<GeStretch> parts = KeepLong(way, {{way.start, point}, {point, way.end}});
    return parts.size() == 2 ? parts : std::vector<GeStretch>();
}

std::vector<GeStretch> GeExtend(const GeWay& way, const std::vector<GeStation>& edges, bool at_start) {
    const GeStation* nearest = nullptr;
    for (const GeStation& edge : edges) {
        // An edge within a hair of the end is where the way already stops, so it doesn't count.
        const bool is_beyond = at_start ? edge.at < -way.GetHair() : edge.at > way.end.at + way.GetHair();
        if (is_beyond && (!nearest || (at_start ? edge.at > nearest->at : edge.at < nearest->at))) nearest = &edge;
    }
    if (!nearest) return {};
    return {at_start ? GeStretch{*nearest, way.end} : GeStretch{way.start, *nearest}};
}
