// libraries.h: the image libraries that the engine uses when they are there.
#pragma once

/// Opens the FreeImage library: one in our own folder, else the system's. False when there is none.
bool ImgLoadFreeImage();
/// Closes it again, as the last thing before our own library goes.
void ImgFreeFreeImage();

/// Opens the library that decodes ECW images. False when there is none.
bool ImgLoadEcwLibrary();
