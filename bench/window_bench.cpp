// window_bench.cpp: how soon a mouse move shows, and what a loop costs that has nothing to do.
#include "platform/graphics/gdi.h"
#include "platform/windows/window.h"
#include "ratio.h"

#include <sys/resource.h>

#include <cstdlib>
#include <cstring>
#include <vector>

// Checks two costs of the window layer itself, with no drawing engine involved. Each driven mouse
// move makes DrawOverlay copy back into the overlay bitmap and blit that to the window, and main
// reads the shown pixels to prove that they arrived. The baseline is two plain copies of the same
// size. Then the message loop sits idle until a timer fires, and the processor time spent
// meanwhile must stay within a millisecond.
constexpr int Width = 1920, Height = 1080;

static std::vector<uint32_t> back(size_t(Width) * Height);
static HGDIOBJ overlay;

/// Puts the clean picture back and shows it, as a drawing window does before it draws the crosshair.
static LRESULT DrawOverlay(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (message != WM_MOUSEMOVE) return DefWindowProcW(window, message, wparam, lparam);
    const HDC dc = GetDC(window), memory = CreateCompatibleDC(dc);
    const BitmapPixels to = GetBitmapPixels(overlay);
    // Copied row by row, as the bitmap has a stride of its own.
    for (int y = 0; y < Height; ++y) std::memcpy(to.pixels + y * to.stride, &back[size_t(y) * Width], Width * 4);
    const HGDIOBJ before = SelectObject(memory, overlay);
    BitBlt(dc, 0, 0, Width, Height, memory, 0, 0, SRCCOPY);
    // The overlay must be out of the memory DC before that is deleted, since the next move selects
    // it again.
    SelectObject(memory, before);
    DeleteDC(memory);
    ReleaseDC(window, dc);
    // A request for the leave message holds for one leaving only, so it is renewed with each move.
    TRACKMOUSEEVENT leave{sizeof leave, TME_LEAVE, window, 0};
    TrackMouseEvent(&leave);
    return 0;
}

static double GetProcessorTime() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // User and system time together: 1 s and 600,000 µs plus 0 s and 500,000 µs give 2.1.
    return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec + (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

int main() {
    unsetenv("DISPLAY");
    WNDCLASSW made{};
    made.lpszClassName = u"Bench";
    made.lpfnWndProc = DrawOverlay;
    RegisterClassW(&made);
    const HWND host =
        CreateWindowExW(0, u"Bench", u"", WS_VISIBLE, 0, 0, Width, Height, nullptr, nullptr, nullptr, nullptr);
    const HWND window =
        CreateWindowExW(0, u"Bench", u"", WS_CHILD | WS_VISIBLE, 0, 0, Width, Height, host, nullptr, nullptr, nullptr);
    const HDC screen = GetDC(nullptr);
    // Made from the screen's DC to get its colours; a new memory DC would give a monochrome
    // bitmap. DrawOverlay touches it only on mouse moves, which begin later.
    overlay = CreateCompatibleBitmap(screen, Width, Height);
    ReleaseDC(nullptr, screen);

    bool right = true;
    int step = 0;
    const auto move = [&] {
        ++step;
        // Every step has its own value in the first eight pixels, so finding it at pixel 7 shows
        // that this move was drawn, not an earlier one.
        std::fill_n(back.begin(), 8, step);
        DriveMouse(window, WM_MOUSEMOVE, step % Width, 5, 0);
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
        SIZE size;
        int stride;
        right = right && DrivePicture(window, &size, &stride)[7] == static_cast<uint32_t>(step);
    };
    std::vector<uint32_t> first(back.size()), second(back.size());
    // Two copies of 8,294,400 bytes, like the two that a move needs: into the overlay and onto the
    // window.
    const auto copy = [&] {
        std::memcpy(first.data(), back.data(), back.size() * 4);
        std::memcpy(second.data(), first.data(), back.size() * 4);
        right = right && second[7] == back[7];
    };
    bool good = PrintRatio("mouse move to pixels, 1920 x 1080", 1.5, move, copy, 51);
    if (!right) std::puts("the pixels are not those that were drawn");

    // The timer message ends the loop below undispatched, so the loop waits for about 500 ms.
    SetTimer(window, 1, 500, nullptr);
    const double before = GetProcessorTime();
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0 && message.message != WM_TIMER) DispatchMessageW(&message);
    const double used = (GetProcessorTime() - before) * 1e3;
    std::printf("idle for half a second %43.3f ms of processor time (at most 1.00)%s\n", used,
                used <= 1 ? "" : "  TOO MUCH");
    return !(good && right && used <= 1);
}
