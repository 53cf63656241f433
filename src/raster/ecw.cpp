/*
 * Reads ECW images through an adapter library that is loaded at run time, and paints the part of
 * them in sight. `ImgLoadEcwLibrary` has to succeed before a view is made, as the functions it
 * finds are shared by all views; without them a view stays closed. Drawing works out which cells
 * are visible, asks the library for no more pixels than are needed, and stretches the result onto
 * the canvas.
 */
#include "raster/ecw.h"

#include "display/canvas.h"
#include "foundation/engine.h"
#include "foundation/lasting.h"
#include "foundation/paths.h"
#include "foundation/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "platform/system/module.h"
#include "raster/libraries.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

struct Adapter {
    Module module;
    decltype(&QmEcw_Open) open = nullptr;
    decltype(&QmEcw_Close) close = nullptr;
    decltype(&QmEcw_GetInfo) get_info = nullptr;
    decltype(&QmEcw_SetWindow) set_window = nullptr;
    decltype(&QmEcw_ReadLine) read_line = nullptr;
    /// All functions are there.
    bool ready = false;

    bool FindFunctions();
    template <class Function>
    bool Find(const char* name, Function& function);
};

template <class Function>
bool Adapter::Find(const char* name, Function& function) {
    function = module.Find<Function>(name);
    if (function) return true;
    const std::u16string text = u"Can't find function '" + ToUtf16(name) + u"'";
    MessageBoxW(nullptr, text.c_str(), KwEngine().base_name.c_str(), MB_ICONERROR);
    return false;
}

bool Adapter::FindFunctions() {
    // The chain stops at the first function that is missing, so the user sees one message and not
    // five.
    return Find("QmEcw_Open", open) && Find("QmEcw_Close", close) && Find("QmEcw_GetInfo", get_info) &&
           Find("QmEcw_SetWindow", set_window) && Find("QmEcw_ReadLine", read_line);
}

constinit KwLasting<Adapter> Ecw;

}  // namespace

bool ImgLoadEcwLibrary() {
    // A loaded library is not searched again, even if a function was missing, so the message is
    // not repeated. If the library itself could not be loaded, the next call tries once more.
    if (Ecw->module) return Ecw->ready;
    Ecw->module = Module(KwJoinPath(KwEngine().library_folder, u"libmorvelant-ecw.so"));
    Ecw->ready = Ecw->module && Ecw->FindFunctions();
    return Ecw->ready;
}

ImgEcwView::ImgEcwView(std::u16string_view path) {
    if (Ecw->ready && FileExists(path)) view = Ecw->open(NativePath(path).c_str());
}

ImgEcwView::~ImgEcwView() {
    if (view) Ecw->close(view);
}

bool ImgEcwView::GetInfo(QmEcwFile& file) const { return view && Ecw->get_info(view, &file) == 1; }

/// The cells that show between two places, which are parts of the whole side: all that are more than touched.
static std::pair<uint32_t, uint32_t> GetCells(double first, double last, uint32_t count) {
    // The tolerance drops cells that are only touched at an edge. With 8 cells, 0.25 to 0.5 gives
    // 2 to 3, not 4. The clamps need a count of at least 1, which `Draw` ensures.
    constexpr double touch = 1e-6;
    const double most = count - 1.0, from = std::clamp(std::floor(first * count + touch), 0.0, most);
    return {static_cast<uint32_t>(from),
            static_cast<uint32_t>(std::clamp(std::ceil(last * count - touch) - 1, from, most))};
}

bool ImgEcwView::Draw(const CDispCanvas& canvas, const CGeRect& box, uint32_t columns, uint32_t rows) const {
    const double unit = canvas.GetUnitsPerPixel(), width = box.GetWidth(), height = box.GetHeight();
    const CGeRect& seen = canvas.GetVisibleBox();
    if (!view || !columns || !rows || !(width / unit >= 2) || !(height / unit >= 2) || !seen.Overlaps(box))
        return false;
    const auto [x0, x1] = GetCells((seen.xmin - box.xmin) / width, (seen.xmax - box.xmin) / width, columns);
    // Rows count from the top while y grows upwards, so the distances are taken from `ymax`.
    const auto [y0, y1] = GetCells((box.ymax - seen.ymax) / height, (box.ymax - seen.ymin) / height, rows);

    // Whole cells are drawn, and cut at the edge of the paint rectangle.
    const POINT corner = canvas.ToPixel({box.xmin + width * x0 / columns, box.ymax - height * (y1 + 1.0) / rows});
    // Adding 0.5 rounds to whole pixels. The cap keeps the cast within an int when zoomed in far.
    const int across = static_cast<int>(std::min(width * (x1 - x0 + 1.0) / columns / unit + 0.5, 1e9));
    const int along = static_cast<int>(std::min(height * (y1 - y0 + 1.0) / rows / unit + 0.5, 1e9));
    // No screen is larger, and a printer need not be finer.
    constexpr uint32_t most = 1 << 14;
    // Ten cells over 500 pixels are read as 10 and enlarged by the stretch; 3000 cells are read as
    // 500.
    const uint32_t pixels_across = std::clamp<uint32_t>(static_cast<uint32_t>(across), 1, std::min(x1 - x0 + 1, most));
    const uint32_t pixels_along = std::clamp<uint32_t>(static_cast<uint32_t>(along), 1, std::min(y1 - y0 + 1, most));
    if (Ecw->set_window(view, x0, y0, x1, y1, pixels_across, pixels_along) != 1) return false;

    // Lines of a bitmap are padded to 4 bytes: 5 pixels take 15 bytes and get 16.
    const size_t stride = (size_t{3} * pixels_across + 3) / 4 * 4;
    std::vector<uint8_t> picture(stride * pixels_along);
    // A positive `biHeight` means the bottom line comes first, so the lines are filled in from the
    // end.
    for (uint32_t line = pixels_along; line-- > 0;)
        if (Ecw->read_line(view, &picture[stride * line]) != 1) return false;
    const BITMAPINFO info{{.biSize = sizeof(BITMAPINFOHEADER),
                           .biWidth = static_cast<LONG>(pixels_across),
                           .biHeight = static_cast<LONG>(pixels_along),
                           .biPlanes = 1,
                           .biBitCount = 24},
                          {}};
    const int saved = SaveDC(canvas.dc);
    const RECT& clip = canvas.request.pixels;
    // Right and bottom of a clip region are exclusive, hence the + 1.
    IntersectClipRect(canvas.dc, clip.left, clip.top, clip.right + 1, clip.bottom + 1);
    SetStretchBltMode(canvas.dc, COLORONCOLOR);
    // `corner` is the lower left pixel, but the call wants the top: with y 99 and 100 lines that
    // is 0.
    StretchDIBits(canvas.dc, corner.x, corner.y - along + 1, across, along, 0, 0, info.bmiHeader.biWidth,
                  info.bmiHeader.biHeight, picture.data(), &info, DIB_RGB_COLORS, SRCCOPY);
    RestoreDC(canvas.dc, saved);
    return true;
}
