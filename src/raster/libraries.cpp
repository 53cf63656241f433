/*
 * Opens the FreeImage library at run time and closes it again, looking up its functions by name.
 * One shared module holds the state: loading returns at once while it is filled, and freeing
 * empties it, so that a later load starts anew.
 */
#include "raster/libraries.h"

#include "display/dib.h"
#include "foundation/lasting.h"
#include "platform/module.h"

#include <cstdint>

static constinit KwLasting<Module> FreeImage;

bool ImgLoadFreeImage() {
    if (*FreeImage) return true;
    *FreeImage = Module(u"FreeImage.dll");
    if (!*FreeImage) return false;
    constexpr int32_t local_plugins_only = 1;
    if (const auto initialise = FreeImage->Find<void (*)(int32_t)>("FreeImage_Initialise"))
        initialise(local_plugins_only);
    return true;
}

void ImgFreeFreeImage() {
    if (!*FreeImage) return;
    // Has to run while the module is still held, because the function lies inside it.
    if (const auto leave = FreeImage->Find<void (*)()>("FreeImage_DeInitialise")) leave();
    *FreeImage = Module();
}

bool ImgLoadEcwLibrary() { return false; }

bool ImgLoadWithFreeImage(std::u16string_view, CKwDib&) { return false; }
bool ImgSaveWithFreeImage(const CKwDib&, std::u16string_view) { return false; }
