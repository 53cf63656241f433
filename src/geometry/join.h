// join.h: in which order pieces that meet end to end make one chain.
#pragma once

#include "geometry/line.h"

#include <cstdint>
#include <vector>

struct GeChainLink {
    uint32_t piece;
    /// Passed from its end to its start.
    bool reversed;
};

/// Of each piece only the ends matter. Two ends meet when neither coordinate differs by more than the tolerance. The chain
/// begins at the first free end there is, or else with the first piece, and where several pieces go on it takes the first
/// one. Answers true when it ends where it began.
bool GeFindChain(const std::vector<CGeLine>& pieces, double tolerance, std::vector<GeChainLink>& chain);
