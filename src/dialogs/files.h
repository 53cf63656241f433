// files.h: what dialogs about drawing files share.
#pragma once

#include "platform/graphics/look.h"

#include <string>

/// The picture that a drawing file has of itself, as large as there is room. Without one the place stays empty.
void DgPaintFilePreview(HDC dc, const RECT& place, const char16_t* path);

/// Whether there is a reader for files with this extension.
bool DgCanOpen(std::u16string_view file);

/// The dialog for opening files begins with the first type again, after the types have changed.
void DgForgetOpenType();
