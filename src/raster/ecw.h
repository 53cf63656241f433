// ecw.h: open ECW files. Only what is seen of them is ever read.
#pragma once

#include "morvelant_ecw.h"
#include "morvelant_windows.h"

#include <string_view>
#include <utility>

class CDispCanvas;
class CGeRect;

/// One view of a file, through the adapter; see morvelant_ecw.h.
class ImgEcwView {
public:
    ImgEcwView() = default;
    /// Not open when there is no adapter, or it can't read the file.
    explicit ImgEcwView(std::u16string_view path);
    ImgEcwView(ImgEcwView&& other) noexcept : view(std::exchange(other.view, nullptr)) {}
    ImgEcwView& operator=(ImgEcwView&& other) noexcept {
        std::swap(view, other.view);
        return *this;
    }
    ~ImgEcwView();

    explicit operator bool() const { return view; }
    bool GetInfo(QmEcwFile& file) const;
    /// What is in sight of an image of that many cells, which fills the box.
    bool Draw(const CDispCanvas& canvas, const CGeRect& box, uint32_t columns, uint32_t rows) const;

private:
    void* view = nullptr;
};
