// libraries.h: the image libraries that the engine uses when they are there.
#pragma once

#include <cstdint>
#include <string>

/* Picture files that are no BMP files, through FreeImage; see also display/dib.h. */

/// Opens the library: one in our own folder, else the system's. False when there is none.
bool ImgLoadFreeImage();
/// Closes it again, as the last thing before our own library goes.
void ImgFreeFreeImage();
/// What file dialogs offer to open and to save.
std::u16string ImgOpenFilter();
std::u16string ImgSaveFilter();
/// Of a new picture, as its proposed name has it.
const char16_t* ImgSaveExtension();

/* ECW images, through an adapter that others write; see morvelant_ecw.h. */

/// Opens the adapter in our own folder. False when there is none, or it lacks a function, which the user is told of.
bool ImgLoadEcwLibrary();
