// noting_presenter.h: a screen without a person before it.
#pragma once

#include "platform/screen/presenter.h"

/// A screen that only notes what it is shown.
class NotingPresenter : public Presenter {
public:
    std::vector<DeviceEvent> reports;
    std::vector<RECT> shown;
    uint32_t last_pixel = 0;  ///< the first of what was shown last
    SIZE minimum{};

    SIZE GetScreenSize() override { return {800, 600}; }
    void Open(const PresentedWindow&) override {}
    void Close(HWND) override {}
    void Place(HWND, const RECT&) override {}
    void Show(HWND, bool) override {}
    void Raise(HWND) override {}
    void SetTitle(HWND, std::u16string_view) override {}
    void SetMinimumSize(HWND, SIZE size) override { minimum = size; }
    void Activate(HWND) override {}
    void SetPointer(const PointerShape&) override {}
    void HoldPointer(HWND) override {}
    void Present(HWND, const WindowPicture& picture, const RECT& area) override {
        shown.push_back(area);
        last_pixel = picture.pixels[area.top * picture.stride + area.left];
    }
    bool Wait(std::optional<int>, std::vector<DeviceEvent>& events) override {
        events.swap(reports);
        return !events.empty();
    }
};
