#include "platform/system/clock.h"

#include <chrono>
#include <ctime>

static std::optional<uint64_t> stopped_at;

uint64_t GetTickCount() {
    using namespace std::chrono;
    return stopped_at ? *stopped_at : duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void SetTickCount(std::optional<uint64_t> ticks) { stopped_at = ticks; }

bool IsClockStopped() { return stopped_at.has_value(); }

LocalTime GetLocalTime(int64_t seconds) {
    const time_t time = seconds;
    tm local{};
    localtime_r(&time, &local);
    return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec};
}
