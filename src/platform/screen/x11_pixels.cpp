/*
 * Brings a rectangle of a picture to a window. Put asks Share for memory that the display can read
 * too, copies the rows there without gaps and has the display draw from it; when there is none,
 * the pixels go through the connection. The segment is kept between calls and replaced when a
 * larger one is needed, and size is zero while none is attached.
 */
#include "platform/screen/x11_pixels.h"

#include "platform/screen/x11_errors.h"

#include <sys/ipc.h>
#include <sys/shm.h>

#include <bit>
#include <cstring>

/// The root window may have another depth than ours.
static GC CreateContext(X11Display& x11) {
    // A graphics context fits only drawables of the depth it was made for, so a short-lived pixmap
    // lends it ours.
    const Pixmap like = XCreatePixmap(x11.display, x11.root, 1, 1, x11.visual.depth);
    const GC context = XCreateGC(x11.display, like, 0, nullptr);
    XFreePixmap(x11.display, like);
    return context;
}

X11Pixels::X11Pixels(X11Display& x11)
    : x11(x11),
      context(CreateContext(x11)),
      can_share(ImageByteOrder(x11.display) == LSBFirst && XShmQueryExtension(x11.display)) {}

X11Pixels::~X11Pixels() {
    EndSharing();
    XFreeGC(x11.display, context);
}

void X11Pixels::EndSharing() {
    if (!size) return;
    XShmDetach(x11.display, &shared);
    shmdt(shared.shmaddr);
    size = 0;
}

bool X11Pixels::Share(size_t bytes) {
    if (!can_share || bytes <= size) return can_share;
    EndSharing();
    // A window that grows would ask for more with every step.
    bytes = std::bit_ceil(bytes);
    // 1000 by 700 pixels need 2,800,000 bytes and get 4,194,304.
    shared.shmid = shmget(IPC_PRIVATE, bytes, IPC_CREAT | 0600);
    // A failed shmget takes the value that a failed shmat returns, so one test covers both.
    void* const memory = shared.shmid < 0 ? reinterpret_cast<void*>(-1) : shmat(shared.shmid, nullptr, 0);
    can_share = memory != reinterpret_cast<void*>(-1);
    if (can_share) {
        shared.shmaddr = static_cast<char*>(memory);
        // A display on another machine, or in a container of its own, refuses.
        const unsigned errors = CountErrors();
        XShmAttach(x11.display, &shared);
        // A refusal arrives later than the request. Waiting here brings it into the count, and
        // lets the display attach before the segment is marked for removal.
        XSync(x11.display, False);
        can_share = errors == CountErrors();
        if (can_share)
            size = bytes;
        else
            shmdt(memory);
    }
    // Goes with its last user, whatever becomes of us.
    if (shared.shmid >= 0) shmctl(shared.shmid, IPC_RMID, nullptr);
    return can_share;
}

XImage X11Pixels::Describe(int width, int height, int stride, const void* pixels) const {
    XImage image{};
    image.width = width;
    image.height = height;
    image.format = ZPixmap;
    image.data = static_cast<char*>(const_cast<void*>(pixels));
    // Through the connection, Xlib swaps the bytes for a display of the other order. Shared memory
    // is read as it stands, which is why can_share asks for this order.
    image.byte_order = image.bitmap_bit_order = LSBFirst;
    image.bitmap_unit = image.bitmap_pad = image.bits_per_pixel = 32;
    image.depth = x11.visual.depth;
    image.bytes_per_line = stride * 4;
    image.red_mask = x11.visual.red_mask;
    image.green_mask = x11.visual.green_mask;
    image.blue_mask = x11.visual.blue_mask;
    XInitImage(&image);
    return image;
}

void X11Pixels::Put(Window window, const WindowPicture& picture, const RECT& area) {
    const int width = area.right - area.left, height = area.bottom - area.top;
    // With a stride of 800, an area at left 10 and top 20 starts at pixel 16,010.
    const uint32_t* const first = picture.pixels + ptrdiff_t{area.top} * picture.stride + area.left;
    if (!Share(size_t(width) * height * 4)) {
        XImage image = Describe(width, height, picture.stride, first);
        XPutImage(x11.display, window, context, &image, 0, 0, area.left, area.top, width, height);
        return;
    }
    // The display may still be reading what came before.
    XSync(x11.display, False);
    uint32_t* const to = reinterpret_cast<uint32_t*>(shared.shmaddr);
    for (int y = 0; y < height; ++y)
        std::memcpy(to + size_t(y) * width, first + ptrdiff_t{y} * picture.stride, size_t(width) * 4);
    XImage image = Describe(width, height, width, to);
    // XShmPutImage finds the segment through this field.
    image.obdata = reinterpret_cast<char*>(&shared);
    XShmPutImage(x11.display, window, context, &image, 0, 0, area.left, area.top, width, height, False);
}
