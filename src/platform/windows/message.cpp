// message.cpp: the queue, its order, timers, and how loops wait. Messages sent are plain calls.
#include "platform/windows/message.h"

#include "platform/screen/input_keys.h"
#include "platform/system/clock.h"
#include "platform/windows/host_loop.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "platform/windows/window_paint.h"
#include "platform/windows/window_tree.h"

#include <algorithm>
#include <deque>

namespace {

// Hands out messages one at a time from a single queue of posted messages and device reports. Take
// looks in a fixed order: queued entries, quit, painting, timers. GetMessageW and GetModalMessage
// repeat it and wait in between, while PeekMessageW tries once. Two input states are kept: `state`
// goes with the message last taken, `latest` with the newest report, and each entry carries its
// own copy from one to the other.
struct Entry {
    MSG message{};                     ///< as posted; or
    std::optional<DeviceEvent> event;  ///< turned into a message only when taken, for the focus may change before
    InputState state;
};

struct Timer {
    HWND window;
    uintptr_t id;
    UINT period;
    TIMERPROC procedure;
    uint64_t due;
};

struct Filter {
    HWND window;
    UINT first, last;

    bool Accepts(HWND to, UINT message) const {
        // A null window lets messages to every window through, and a range of 0 to 0 every
        // message.
        return (!window || to == window || IsChild(window, to)) &&
               ((!first && !last) || (message >= first && message <= last));
    }
};

/// Never destroyed: a host may end its windows from its last exit handlers.
struct Queue {
    std::deque<Entry> entries;
    std::vector<Timer> timers;
    // Empty between calls of ReadDevices; kept only so that its memory is used again.
    std::vector<DeviceEvent> reports;
    std::optional<int> quit;
    InputState state, latest;
    /// The last key message taken, and the characters that the user's own keyboard gives for it.
    MSG key{};
    // No value means that the keyboard said nothing and the character is worked out; an empty text
    // means that the key gives none.
    std::optional<std::u16string> key_text;
    uintptr_t last_timer = 0x7FFF0000;
    // Raised by WakeLoops. A loop compares it with the count at its own start.
    uint64_t wakes = 0;
    IDLEPROC idle = nullptr;
    void* idle_data = nullptr;
};

Queue& GetQueue() {
    static Queue& queue = *new Queue;
    return queue;
}

/// False when nothing can ever come from there.
bool ReadDevices(std::optional<int> milliseconds) {
    Queue& queue = GetQueue();
    std::vector<DeviceEvent> reports;
    reports.swap(queue.reports);
    const bool possible = GetPresenter().Wait(milliseconds, reports);
    for (const DeviceEvent& event : reports) AddDeviceEvent(event);
    reports.clear();
    queue.reports.swap(reports);
    return possible;
}

/// Windows move while reports of them wait. The pointer is where it was in its window.
void LocatePointer(const DeviceEvent& event, InputState& state) {
    // Relies on the order of the kinds: those from PointerMoved to Wheel have a position. When the
    // window is gone, the pointer stays where it was last known.
    if (event.kind < DeviceEvent::PointerMoved || event.kind > DeviceEvent::Wheel) return;
    if (const WindowRecord* const window = FindWindowRecord(event.window))
        state.pointer = {window->place.left + event.at.x, window->place.top + event.at.y};
}

MSG MakeMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam, const InputState& state) {
    return {window, message, wparam, lparam, static_cast<DWORD>(GetTickCount()), state.pointer};
}

bool TakeQueued(const Filter& filter, bool remove, MSG& out) {
    Queue& queue = GetQueue();
    // Taking a message may run procedures that change the queue: after each such step the search begins anew.
    for (size_t i = 0; i < queue.entries.size();) {
        Entry& entry = queue.entries[i];
        if (!entry.event) {
            out = entry.message;
            if (!filter.Accepts(out.hwnd, out.message)) {
                ++i;
                continue;
            }
            if (!remove) return true;
            // The state is set and the entry erased before AcceptInput, for procedures run from
            // there may ask for the state or take messages themselves.
            queue.state = entry.state;
            queue.entries.erase(queue.entries.begin() + i);
            if (AcceptInput(out, nullptr)) return true;
            i = 0;
            continue;
        }

        LocatePointer(*entry.event, entry.state);
        const InputMessages messages = GetInputMessages(*entry.event, entry.state);
        const InputMessages::Item* const end = messages.items + messages.count;
        // The first message that the filter accepts, even if others stand before it: who asks only
        // for presses gets the press without its move.
        const InputMessages::Item* const item = std::find_if(
            messages.items, end, [&](const auto& item) { return filter.Accepts(item.window, item.message); });
        if (item != end) {
            out = MakeMessage(item->window, item->message, item->wparam, item->lparam, entry.state);
            out.time = static_cast<DWORD>(entry.event->time);
        }
        // When only looking, a match is returned and anything else passed over. When taking, a
        // report whose messages are all filtered out stays for another caller; one that has no
        // messages goes on to HandleDeviceEvent.
        if (!remove || (item == end && messages.count)) {
            if (item != end) return true;
            ++i;
            continue;
        }
        queue.state = entry.state;
        // A copy, because the entry may be erased before the report is used below.
        const DeviceEvent event = *entry.event;
        // A press with a mouse move before it takes two calls: the first returns the move and
        // leaves the entry, the second returns the press and erases it. If the messages are not
        // complete, the entry outlives them all and is handled once none are left.
        const bool last = item == end || (messages.complete && item + 1 == end);
        if (last) queue.entries.erase(queue.entries.begin() + i);
        if (item == end) {
            HandleDeviceEvent(event);
        } else if (AcceptInput(out, last ? &event : nullptr)) {
            return true;
        }
        i = 0;
    }
    return false;
}

Timer* FindTimer(HWND window, uintptr_t id) {
    for (Timer& timer : GetQueue().timers)
        if (timer.window == window && timer.id == id) return &timer;
    return nullptr;
}

bool TakeTimer(const Filter& filter, bool remove, MSG& out) {
    Queue& queue = GetQueue();
    const uint64_t now = GetTickCount();
    Timer* due = nullptr;
    // The timer longest overdue wins; among equals, the one that stands first in the list.
    for (Timer& timer : queue.timers)
        if (timer.due <= now && (!due || timer.due < due->due) && filter.Accepts(timer.window, WM_TIMER)) due = &timer;
    if (!due) return false;
    // Counted from now, so missed ticks do not pile up: with period 10, due at 100 and taken at
    // 135, the next is due at 145, and one message comes instead of four.
    if (remove) due->due = now + due->period;
    out = MakeMessage(due->window, WM_TIMER, due->id, reinterpret_cast<LPARAM>(due->procedure), queue.latest);
    return true;
}

bool Take(const Filter& filter, bool remove, MSG& out) {
    Queue& queue = GetQueue();
    ReadDevices(0);
    FlushPictures(FlushWhen::Due);
    if (TakeQueued(filter, remove, out)) return true;
    // Nothing acceptable is queued, so whoever handles a paint or timer message sees the newest
    // input.
    if (remove) queue.state = queue.latest;
    // Quit waits until no queued message passes the filter, but is itself not filtered. Only
    // looking leaves it in place.
    if (queue.quit) {
        out = MakeMessage(nullptr, WM_QUIT, *queue.quit, 0, queue.state);
        if (remove) queue.quit.reset();
        return true;
    }
    // The window always fits its own filter, so this tests just the range of messages.
    if (filter.Accepts(filter.window, WM_PAINT)) {
        if (const HWND window = FindWindowToPaint(filter.window, remove)) {
            out = MakeMessage(window, WM_PAINT, 0, 0, queue.latest);
            return true;
        }
    }
    return TakeTimer(filter, remove, out);
}

/// When memory runs out, a message may be lost, but not the loop that it was for, nor the program.
template <class Call>
auto Survive(Call call) {
    try {
        return call();
    } catch (const std::bad_alloc&) {
        // The empty value of the result: 0, or false. Other exceptions pass through.
        return decltype(call())();
    }
}

/// Until the next timer; no value: there is none.
std::optional<int> GetPause() {
    std::optional<int> pause;
    // On a stopped clock no timer comes due by waiting.
    if (IsClockStopped()) return pause;
    const uint64_t now = GetTickCount();
    for (const Timer& timer : GetQueue().timers) {
        // An overdue timer gives 0. The limit keeps a far one within an int; the loop then merely
        // wakes early and waits again.
        const int left = timer.due > now ? static_cast<int>(std::min<uint64_t>(timer.due - now, 1 << 30)) : 0;
        pause = std::min(pause.value_or(left), left);
    }
    return pause;
}

/// What the idle procedure says, if there is one.
std::optional<bool> AskIdle() {
    Queue& queue = GetQueue();
    FlushPictures(FlushWhen::Now);
    // No value differs from false: there is no procedure, rather than one that wants to end.
    // GetModalMessage tells them apart.
    if (!queue.idle) return {};
    // It may wait in the host's own loop.
    RestHostLoop(GetPause());
    return queue.idle(queue.idle_data) != 0;
}

/// False when nothing can wake the loop.
bool Sleep() { return AskIdle().value_or(false) || ReadDevices(GetPause()); }

}  // namespace

const InputState& GetInputState() { return GetQueue().state; }

const InputState& GetLatestInputState() { return GetQueue().latest; }

void SetInputState(const InputState& state) { GetQueue().state = GetQueue().latest = state; }

void AddDeviceEvent(const DeviceEvent& event) {
    // Goes straight to the picture and never enters the queue.
    if (event.kind == DeviceEvent::Exposed) return ShowPicture(event.window, event.area);
    Queue& queue = GetQueue();
    if (event.kind >= DeviceEvent::PointerMoved) {
        queue.latest.held = event.held;
        queue.latest.caps_lock = event.caps_lock;
        queue.latest.alt = event.alt;
    }
    LocatePointer(event, queue.latest);
    WakeHostLoop();

    if (event.kind == DeviceEvent::PointerMoved) {
        // Only the latest position waits. What was posted since the older one sees the pointer at the new one.
        for (size_t i = queue.entries.size(); i--;) {
            Entry& entry = queue.entries[i];
            if (!entry.event) continue;
            // Any other report ends the search: joining moves across a press would change what
            // came before it.
            if (entry.event->kind != DeviceEvent::PointerMoved) break;
            // Replaced in place, so the move keeps its turn among the posted messages.
            entry.event = event;
            entry.state = queue.latest;
            while (++i < queue.entries.size()) queue.entries[i].state.pointer = queue.latest.pointer;
            return;
        }
    }
    queue.entries.push_back({{}, event, queue.latest});
}

void ResetMessages() {
    Queue& queue = GetQueue();
    queue.entries.clear();
    queue.quit.reset();
    queue.state = queue.latest = {};
    queue.idle = nullptr;
}

void ForgetMessages(HWND window) {
    Queue& queue = GetQueue();
    std::erase_if(queue.timers, [=](const Timer& timer) { return timer.window == window; });
    std::erase_if(queue.entries, [=](const Entry& entry) {
        // Compares this one handle only; what waits for children stays until they are forgotten
        // themselves.
        return entry.event ? entry.event->window == window : entry.message.hwnd == window;
    });
}

void ForgetPlaces(HWND window) {
    std::erase_if(GetQueue().entries, [=](const Entry& entry) {
        return entry.event && entry.event->kind == DeviceEvent::Moved && entry.event->window == window;
    });
}

/// A message; or an empty one when the loops were woken since.
static bool TakeOrWake(const Filter& filter, uint64_t wakes, MSG& out) {
    if (Take(filter, true, out)) return true;
    // The search may have written messages here that the filter then refused.
    out = {};
    return GetQueue().wakes != wakes;
}

int GetMessageW(MSG* message, HWND window, UINT first, UINT last) {
    const uint64_t wakes = GetQueue().wakes;
    MSG taken{};
    const auto get = [&] {
        for (;;) {
            // Asked in each round, for the window may go while the loop sleeps.
            if (window && !IsWindow(window)) return -1;
            if (TakeOrWake({window, first, last}, wakes, taken)) return 1;
            // With nothing left to wait for, the loop ends itself: the next round finds the quit
            // whatever the filter is.
            if (!Sleep()) PostQuitMessage(0);
        }
    };
    // 0 comes only when memory ran out. The caller then gets an empty message and true, so its
    // loop goes on.
    const int answer = Survive(get);
    *message = answer ? taken : MSG();
    return answer < 0 ? answer : message->message != WM_QUIT;
}

bool GetModalMessage(MSG* message) {
    const uint64_t wakes = GetQueue().wakes;
    MSG taken{};
    const auto get = [&] {
        while (!TakeOrWake({}, wakes, taken)) {
            const std::optional<bool> goes_on = AskIdle();
            // An idle procedure decides alone whether to go on. Without one, a screen is needed,
            // for otherwise nobody could ever answer.
            if (!goes_on.value_or(GetPresenter().HasScreen())) return -1;
            if (!goes_on && !ReadDevices(GetPause())) return -1;
        }
        return 1;
    };
    const int answer = Survive(get);
    *message = answer ? taken : MSG();
    if (answer < 0) return false;
    if (message->message != WM_QUIT) return true;
    // Put back for the loop outside, which has to end too.
    PostQuitMessage(static_cast<int>(message->wParam));
    return false;
}

bool IsDriven() { return GetQueue().idle; }

bool LetHostRun(int milliseconds) {
    Queue& queue = GetQueue();
    if (!queue.idle) return false;
    RestHostLoop(milliseconds);
    return queue.idle(queue.idle_data);
}

BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    if (Take({window, first, last}, remove & PM_REMOVE, *message)) return true;
    // Loops of hosts wait outside of our sight when there is nothing left.
    if (remove & PM_REMOVE) {
        FlushPictures(FlushWhen::Now);
        // Only a search without a filter shows that the host has nothing left to do.
        if (!window && !first && !last) RestHostLoop(GetPause());
    }
    return false;
}

std::u16string GetKeyText(HWND window, WPARAM key) {
    const Queue& queue = GetQueue();
    // The kept text counts only for the same key in the same window; otherwise the character
    // follows from Shift and Caps Lock.
    if (queue.key_text && queue.key.hwnd == window && queue.key.wParam == key) return *queue.key_text;
    const char16_t character =
        GetKeyCharacter(static_cast<int>(key), queue.state.held & MK_SHIFT, queue.state.caps_lock);
    return std::u16string(character ? 1 : 0, character);
}

void PassKeyOn(HWND window, WPARAM key, LPARAM data) {
    SetFocus(window);
    // Moves the kept key to the new window, so that GetKeyText still finds the characters of the
    // keyboard there.
    GetQueue().key.hwnd = window;
    SendMessageW(window, WM_KEYDOWN, key, data);
}

BOOL TranslateMessage(const MSG* message) {
    Queue& queue = GetQueue();
    // WM_CHAR lies between the key messages in number but is already a character.
    if (message->message < WM_KEYDOWN || message->message > WM_SYSKEYUP || message->message == WM_CHAR) return false;
    if (message->message != WM_KEYDOWN) return true;
    const InputState& state = queue.state;
    std::u16string text = GetKeyText(message->hwnd, message->wParam);
    if (state.held & MK_CONTROL) {
        // Letters give the control characters 1 to 26, and the rest nothing.
        const bool letter = message->wParam >= 'A' && message->wParam <= 'Z';
        // Ctrl+C: 67 - 65 + 1 = 3. For other keys the length is 0 and the value does not matter.
        text.assign(letter ? 1 : 0, static_cast<char16_t>(message->wParam - 'A' + 1));
    }
    // Characters come before whatever was typed after them.
    auto next = queue.entries.begin();
    // Each goes behind the one before, so "ab" stays in order. Inserting makes older iterators
    // invalid, hence the returned one.
    for (const char16_t character : text)
        next = queue.entries.insert(
                   next, {MakeMessage(message->hwnd, WM_CHAR, character, message->lParam, state), {}, state}) +
               1;
    return true;
}

void KeepKeyText(const MSG& key, const char16_t* text) {
    Queue& queue = GetQueue();
    queue.key = key;
    queue.key_text.reset();
    // The text ends at the first zero, or at the end of the array when it is full.
    if (text) queue.key_text.emplace(text, std::find(text, text + std::size(DeviceEvent().text), u'\0'));
}

LRESULT DispatchMessageW(const MSG* message) {
    if (message->message != WM_TIMER || !message->lParam)
        return SendMessageW(message->hwnd, message->message, message->wParam, message->lParam);
    // A timer with a procedure calls it directly, and the window procedure hears nothing of the
    // tick.
    return Survive([=] {
        reinterpret_cast<TIMERPROC>(message->lParam)(message->hwnd, WM_TIMER, message->wParam, message->time);
        return LRESULT{0};
    });
}

LRESULT CallWindow(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const WindowRecord* const record = FindWindowRecord(window);
    return record ? record->procedure(window, message, wparam, lparam) : 0;
}

LRESULT SendMessageW(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    return Survive([=] { return CallWindow(window, message, wparam, lparam); });
}

BOOL PostMessageW(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (window && !IsWindow(window)) return false;
    Queue& queue = GetQueue();
    const Entry entry{MakeMessage(window, message, wparam, lparam, queue.latest), {}, queue.latest};
    WakeHostLoop();
    // When memory runs out the answer is false, and the message is not queued.
    return Survive([&] { return queue.entries.push_back(entry), true; });
}

void WakeLoops() {
    ++GetQueue().wakes;
    WakeHostLoop();
}

void PostQuitMessage(int result) {
    // Not an entry of the queue but a single value: a second call replaces the result of the
    // first.
    GetQueue().quit = result;
    WakeHostLoop();
}

uintptr_t SetTimer(HWND window, uintptr_t id, UINT milliseconds, TIMERPROC procedure) {
    if (window && !IsWindow(window)) return 0;
    Queue& queue = GetQueue();
    // Faster ones would eat the machine, and what moves a step at each tick would fly.
    const UINT period = std::max(milliseconds, 10u);
    Timer* timer = FindTimer(window, id);
    // Without a window, an unknown id is replaced by a fresh one, while the id of a running timer
    // starts that one again.
    if (!window && !timer) id = ++queue.last_timer;
    if (!timer) timer = &queue.timers.emplace_back();
    *timer = {window, id, period, procedure, GetTickCount() + period};
    WakeHostLoop();
    // 0 would mean failure, so a timer of a window with id 0 answers 1.
    return id ? id : 1;
}

BOOL KillTimer(HWND window, uintptr_t id) {
    return std::erase_if(GetQueue().timers,
                         [=](const Timer& timer) { return timer.window == window && timer.id == id; });
}

void DriveIdle(IDLEPROC procedure, void* data) {
    GetQueue().idle = procedure;
    GetQueue().idle_data = data;
}

void DriveClock(int64_t milliseconds) {
    // A negative value hands on an empty time instead of adding to the current one; DriveReset
    // uses this.
    if (milliseconds < 0) return SetTickCount({});
    SetTickCount(GetTickCount() + milliseconds);
}
