/*
 * Fires host events directly and checks what the registered callbacks make of them. A callback
 * vetoes through qmEventReturnCode, and Fire returns that as true. The fixture counts calls and
 * picks the code in two variables that SetUp clears, and it empties the shared HostEvents
 * afterwards.
 */
#include "foundation/events.h"

#include "morvelant.h"

#include <gtest/gtest.h>

namespace {

int calls;
int32_t answer;

class Events : public testing::Test {
protected:
    void SetUp() override { calls = answer = 0; }
    void TearDown() override { HostEvents = {}; }
};

void OnEntErase(void*) { ++calls, qmEventReturnCode(answer); }
void OnRegen(void*, void*, int32_t) { ++calls; }

}  // namespace

TEST_F(Events, ACallbackThatSetsACodeVetoesThisEventAlone) {
    EXPECT_EQ(qmOnEventEntErase(reinterpret_cast<void*>(&OnEntErase)), reinterpret_cast<void*>(&OnEntErase));
    answer = 7;
    EXPECT_TRUE(HostEvents.EntErase.Fire(nullptr));
    // The callback still runs and reports 0, so the 7 of the event before must not linger.
    answer = 0;
    EXPECT_FALSE(HostEvents.EntErase.Fire(nullptr));
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(qmOnEventEntErase(nullptr), nullptr);
    EXPECT_FALSE(HostEvents.EntErase.Fire(nullptr));
    EXPECT_EQ(calls, 2);
}

TEST_F(Events, DisablingHoldsBackAllButProgressAndHostCommands) {
    qmOnEventEntErase(reinterpret_cast<void*>(&OnEntErase));
    qmOnEventRegen(reinterpret_cast<void*>(&OnRegen));
    answer = 1;
    EXPECT_EQ(qmEventsEnable(0), 0);
    EXPECT_FALSE(HostEvents.EntErase.Fire(nullptr));
    EXPECT_EQ(calls, 0);
    HostEvents.Regen.Fire(nullptr, nullptr, 50);
    EXPECT_EQ(calls, 1);
    // The return value is the new state, with 5 counted as 1.
    EXPECT_EQ(qmEventsEnable(5), 1);
    EXPECT_TRUE(HostEvents.EntErase.Fire(nullptr));
}

TEST_F(Events, AnEventFiredFromACallbackLeavesTheOuterVetoAlone) {
    static int depth;
    depth = 0;
    HostEvents.EntErase.callback = [](void*) {
        // The inner Fire comes back to this callback and leaves here without a code, so it returns
        // false while the outer code 1 has to survive.
        if (depth++) return;
        qmEventReturnCode(1);
        EXPECT_FALSE(HostEvents.EntErase.Fire(nullptr));
    };
    EXPECT_TRUE(HostEvents.EntErase.Fire(nullptr));
}
