// screen.cpp: chooses the presenter, and the one without a screen.
#include "platform/screen/presenter.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <thread>

namespace {

class OffscreenPresenter : public Presenter {
public:
    bool HasScreen() override { return false; }
    SIZE GetScreenSize() override { return {1920, 1080}; }
    void Open(const PresentedWindow&) override {}
    void Close(HWND) override {}
    void Place(HWND, const RECT&) override {}
    void Show(HWND, bool) override {}
    void Raise(HWND) override {}
    void SetTitle(HWND, std::u16string_view) override {}
    void SetMinimumSize(HWND, SIZE) override {}
    void Activate(HWND) override {}
    void Present(HWND, const WindowPicture&, const RECT&) override {}
    void SetPointer(const PointerShape&) override {}
    void HoldPointer(HWND) override {}

    bool Wait(std::optional<int> milliseconds, std::vector<DeviceEvent>&) override {
        if (milliseconds) std::this_thread::sleep_for(std::chrono::milliseconds(*milliseconds));
        return milliseconds.has_value();
    }
};

/// Never destroyed: windows may outlive every other object.
std::unique_ptr<Presenter>& Current() {
    static auto& presenter = *new std::unique_ptr<Presenter>;
    return presenter;
}

/// The one that the screen belongs to; copies of it only share the connection.
pid_t process;

/// A host may unload the library and go on: nothing of us stays on its screen.
__attribute__((destructor)) void LeaveScreen() {
    if (getpid() == process) Current().reset();
}

}  // namespace

std::unique_ptr<Presenter> MakeOffscreenPresenter() { return std::make_unique<OffscreenPresenter>(); }

Presenter& GetPresenter() {
    auto& presenter = Current();
    if (presenter) return *presenter;
    const char* const display = std::getenv("DISPLAY");
    if (display && *display) presenter = MakeX11Presenter();
    if (!presenter) presenter = MakeOffscreenPresenter();
    process = getpid();
    return *presenter;
}

void SetPresenter(std::unique_ptr<Presenter> presenter) { Current() = std::move(presenter); }
