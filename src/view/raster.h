// raster.h: pictures of a view, as BMP files hold them.
#pragma once

#include "geometry/box.h"

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

class QmDbView;

/* `scale` is the number of pixels for one drawing unit. A region that is all zero stands for everything there is to
 * see. Pictures with a side below 2 pixels, or of more than 2 GB, are refused. */

/// The content of a BMP file. Answers its size, also for no buffer; 0 when it is refused.
size_t ViewRasterizeToMemory(QmDbView& view, const CGeRect& region, double scale, void* buffer);
bool ViewRasterizeToFile(QmDbView& view, const CGeRect& region, double scale, std::u16string_view file);
/// A small picture of what the view shows; empty when that cannot be drawn.
std::vector<uint8_t> ViewRenderPreview(QmDbView& view);
