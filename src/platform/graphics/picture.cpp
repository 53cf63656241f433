// picture.cpp: pictures of one device context on another, stretched, without one colour, or as if of glass.
#include "platform/graphics/picture.h"

namespace {

/// The pixels of a device context, as `Change` turns them into colours.
template <class Change>
struct SurfacePixels {
    // The surface is held by reference, so this must not outlive the `Blend` call that makes it.
    const Surface& surface;
    Change change;

    const uint32_t* GetRow(int y) const { return surface.GetRow(y); }
    uint32_t Get(const uint32_t* row, int x) const { return change(row[x]); }
};

// Shifts both boxes by the origins of their contexts, so that they count in pixels of the
// surfaces, and leaves the rest to `DrawPicture`. False when nothing could be drawn, but true also
// where the target's clip hides all of it.
template <class Change>
bool Blend(HDC to_handle, PixelBox to, HDC from_handle, PixelBox from, Change change) {
    DeviceContext *const target = FindContext(to_handle), *const source = FindContext(from_handle);
    if (!target || !source || !source->surface->pixels) return false;
    to.left += target->origin.x;
    to.top += target->origin.y;
    from.left += source->origin.x;
    from.top += source->origin.y;
    const Surface& surface = *source->surface;
    // `DrawPicture` reads the source without checks of its own. The sums are 64 bits wide, so a
    // large `x` plus a large width can't wrap around and pass.
    const bool is_inside = from.left >= 0 && from.top >= 0 && from.width > 0 && from.height > 0 &&
                           from.left + from.width <= surface.width && from.top + from.height <= surface.height;
    if (!is_inside || to.width < 1 || to.height < 1) return false;
    // What is drawn on must not change what is still to be read.
    const bool is_apart = to.left + to.width <= from.left || from.left + from.width <= to.left ||
                          to.top + to.height <= from.top || from.top + from.height <= to.top;
    if (source->surface == target->surface && !is_apart) return false;
    DrawPicture(*target, to, from, SurfacePixels<Change>{surface, change});
    return true;
}

}  // namespace

BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, int swidth, int sheight,
                    UINT color) {
    const uint32_t hole = GetPixelOf(color);
    return Blend(dc, {x, y, width, height}, source, {sx, sy, swidth, sheight}, [=](uint32_t pixel) {
        // The fourth byte goes before the comparison, as it is no part of the colour. A result of
        // 0 makes `LayOver` leave the target as it is.
        pixel &= 0xFFFFFF;
        return pixel == hole ? 0 : pixel | 0xFF000000;
    });
}

BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC source, int sx, int sy, int swidth, int sheight,
                BLENDFUNCTION blend) {
    if (blend.BlendOp != AC_SRC_OVER || blend.AlphaFormat > AC_SRC_ALPHA) return false;
    // Without alpha in the source, each pixel is made opaque first.
    const uint32_t opacity = blend.SourceConstantAlpha, always = blend.AlphaFormat == AC_SRC_ALPHA ? 0 : 0xFF000000;
    const PixelBox to{x, y, width, height}, from{sx, sy, swidth, sheight};
    if (opacity == 255) return Blend(dc, to, source, from, [=](uint32_t pixel) { return pixel | always; });
    return Blend(dc, to, source, from, [=](uint32_t pixel) {
        pixel |= always;
        uint32_t dimmed = 0;
        // Opacity and colours shrink by the same factor, as `LayOver` needs them. Adding 127
        // rounds: 200 at an opacity of 128 gives 25727 / 255 = 100.
        for (int channel = 0; channel < 32; channel += 8)
            dimmed |= ((pixel >> channel & 0xFF) * opacity + 127) / 255 << channel;
        return dimmed;
    });
}
