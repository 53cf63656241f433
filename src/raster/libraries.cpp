#include "raster/libraries.h"

#include "platform/module.h"

#include <cstdint>

// Never destroyed by itself: `ImgFreeFreeImage` says when.
static Module* FreeImage;

bool ImgLoadFreeImage() {
    if (FreeImage) return true;
    Module library(u"FreeImage.dll");
    if (!library) return false;
    constexpr int32_t local_plugins_only = 1;
    if (const auto initialise = library.Find<void (*)(int32_t)>("FreeImage_Initialise")) initialise(local_plugins_only);
    FreeImage = new Module(std::move(library));
    return true;
}

void ImgFreeFreeImage() {
    if (!FreeImage) return;
    if (const auto leave = FreeImage->Find<void (*)()>("FreeImage_DeInitialise")) leave();
    delete FreeImage;
    FreeImage = nullptr;
}

bool ImgLoadEcwLibrary() { return false; }
