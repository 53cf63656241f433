/* morvelant_ecw.h: what a decoder of ECW images has to offer.
 *
 * The engine has none of its own. Build these functions into a shared object `libmorvelant-ecw.so` and put it beside
 * `libmorvelant.so`: the next start of the engine finds it. Paths are UTF-8, and an answer of 1 is success. Everything is
 * called from one thread.
 */
#ifndef MORVELANT_ECW_H
#define MORVELANT_ECW_H

#include <stdint.h>

#define MORVELANT_ECW_API __attribute__((visibility("default")))

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
    /** The size of the image in cells. */
    uint32_t columns, rows;
    /** Where the top left corner lies, and the size of a cell; `cell_y` is negative when the rows go south. */
    double origin_x, origin_y, cell_x, cell_y;
    /** The unit of the cell sizes, the number of colour bands, and the rate of compression. */
    int32_t units, bands, rate;
    /** End with a 0. */
    char datum[16], projection[16];
} QmEcwFile;

/** Answers a view of the file, or 0 when it can't be opened. Several views can be open at once. */
MORVELANT_ECW_API void* QmEcw_Open(const char* path);
MORVELANT_ECW_API void QmEcw_Close(void* view);
MORVELANT_ECW_API int32_t QmEcw_GetInfo(void* view, QmEcwFile* file);

/** The cells from the top left one, both ends included, as so many pixels: never more than there are cells. */
MORVELANT_ECW_API int32_t QmEcw_SetWindow(void* view, uint32_t x0, uint32_t y0, uint32_t x1, uint32_t y1,
                                          uint32_t width, uint32_t height);
/** The next line of the window from the top: blue, green and red of each pixel. */
MORVELANT_ECW_API int32_t QmEcw_ReadLine(void* view, uint8_t* bgr);

#ifdef __cplusplus
}
#endif

#endif
