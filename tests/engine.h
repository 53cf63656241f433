// engine.h: starts the engine for a test, in a library folder of its own, and writes down the events it fires.
#pragma once

#include "foundation/engine.h"
#include "foundation/events.h"

#include "morvelant.h"

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

/// One event: `what` is its name and its numbers and texts, as in "EntProp 3021" or "FioProgress 0 1 plan.qmd".
struct FiredEvent {
    std::string what;
    std::vector<void*> handles;
};

/// The engine as a host finds it: just loaded, then started, and stopped in the end. One lives at a time.
class TestEngine {
public:
    enum Kept { WithConfig, WithoutConfig };

    /// Loads the engine; `qmInitialize` is left to the test when `start` is false.
    explicit TestEngine(Kept kept = WithoutConfig, bool start = true);
    ~TestEngine();

    /// Where the library seems to lie; gone when the test ends.
    const std::filesystem::path folder;
    /// Where the user's own settings seem to be. Made by the engine, if at all, and gone as well.
    const std::filesystem::path user_folder = folder.string() + ".user";

    /// What was fired since `RecordEvents`, in order.
    std::vector<FiredEvent> events;
    void RecordEvents();
    /// The names and values of all events so far, separated by "; ". Starts over.
    std::string TakeEvents();

    /// The code that the callback of an event leaves, by the event's name.
    std::map<std::string, int32_t> answers;
    /// Called from inside every callback.
    std::function<void(const FiredEvent&)> during;
};
