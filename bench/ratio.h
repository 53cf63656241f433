// ratio.h: runs work and its floor side by side and prints how many times the floor the work takes.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

inline void NothingToPrepare() {}

/// The median of `rounds` pairs, so that a machine whose speed drifts does not tip the result. Prints a line and
/// answers true when the ratio is at most `limit`. `prepare` runs before each of them and does not count.
template <class Work, class Floor, class Prepare = void (*)()>
bool PrintRatio(const char* name, double limit, Work work, Floor floor, int rounds = 9,
                Prepare prepare = NothingToPrepare) {
    using Clock = std::chrono::steady_clock;
    const auto seconds = [&](auto& call) {
        prepare();
        const auto start = Clock::now();
        call();
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    struct Pair {
        double ratio, work, floor;
    };
    std::vector<Pair> pairs;
    seconds(work);
    seconds(floor);
    for (int i = 0; i < rounds; ++i) {
        const double w = seconds(work), f = seconds(floor);
        pairs.push_back({w / f, w, f});
    }
    std::sort(pairs.begin(), pairs.end(), [](const Pair& a, const Pair& b) { return a.ratio < b.ratio; });
    const Pair& middle = pairs[pairs.size() / 2];
    std::printf("%-52s %9.3f ms, floor %9.3f ms, ratio %6.2f (at most %.2f)%s\n", name, middle.work * 1e3,
                middle.floor * 1e3, middle.ratio, limit, middle.ratio <= limit ? "" : "  TOO SLOW");
    return middle.ratio <= limit;
}
