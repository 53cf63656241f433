#include "platform/windows/host_loop.h"

#include "platform/screen/presenter.h"

#include <sys/epoll.h>
#include <sys/timerfd.h>
#include <unistd.h>

/// Both descriptors in one. Nothing is made before a host asks.
static struct {
    int all = -1, timer = -1, screen = -1;
    bool awake = false;
} loop;

static void SetAlarm(std::optional<int> milliseconds) {
    itimerspec alarm{};
    if (milliseconds) alarm.it_value = {*milliseconds / 1000, *milliseconds % 1000 * 1'000'000 + 1};
    timerfd_settime(loop.timer, 0, &alarm, nullptr);
}

static void Watch(int descriptor) {
    epoll_event event{};
    event.events = EPOLLIN;
    epoll_ctl(loop.all, EPOLL_CTL_ADD, descriptor, &event);
}

/// The screen may be another by now, or gone. What is watched already stays so.
static void WatchScreen() {
    const int screen = GetPresenter().GetConnection();
    if (loop.screen >= 0 && loop.screen != screen) epoll_ctl(loop.all, EPOLL_CTL_DEL, loop.screen, nullptr);
    loop.screen = screen;
    if (screen >= 0) Watch(screen);
}

void WakeHostLoop() {
    if (loop.all < 0 || loop.awake) return;
    loop.awake = true;
    SetAlarm(0);
}

void RestHostLoop(std::optional<int> milliseconds) {
    if (loop.all < 0) return;
    WatchScreen();
    loop.awake = false;
    SetAlarm(GetPresenter().HasReports() ? 0 : milliseconds);
}

int GetMessageConnection() {
    if (loop.all < 0) {
        loop.all = epoll_create1(EPOLL_CLOEXEC);
        loop.timer = timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC);
        Watch(loop.timer);
        // Whatever was done before may have left something to do.
        WakeHostLoop();
    }
    WatchScreen();
    return loop.all;
}
