// host_loop.h: hosts that wait in a loop of their own hear through a file descriptor when there are messages to take.
#pragma once

#include <optional>

/// There is something to do that no device reports.
void WakeHostLoop();
/// Everything is done for now. The next timer comes in so many milliseconds; no value: there is none.
void RestHostLoop(std::optional<int> milliseconds);
