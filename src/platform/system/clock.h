// clock.h: the time that has passed, and the time of day.
#pragma once

#include <cstdint>
#include <optional>

/// Milliseconds on a clock that runs steadily.
uint64_t GetTickCount();
/// Stops that clock at a time of the caller's choice, so that what waits can be driven; no time lets it run again.
void SetTickCount(std::optional<uint64_t> ticks);
bool IsClockStopped();

struct LocalTime {
    int year, month, day, hour, minute, second;
};

/// The time of day here, for seconds since 1970.
LocalTime GetLocalTime(int64_t seconds);
