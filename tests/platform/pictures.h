// pictures.h: lets people look at what a test has drawn.
#pragma once

#include "morvelant_windows.h"

#include <cstdlib>
#include <fstream>
#include <string>

/// Writes the picture of a window as NAME.bmp into the folder that MORVELANT_PICTURES names, if any.
inline void SavePicture(HWND window, const std::string& name) {
    const char* const folder = std::getenv("MORVELANT_PICTURES");
    SIZE size{};
    int stride;
    const uint32_t* const pixels = folder ? DrivePicture(window, &size, &stride) : nullptr;
    if (!pixels) return;
    std::ofstream file(std::string(folder) + "/" + name + ".bmp", std::ios::binary);
    const auto write = [&](const auto& value) { file.write(reinterpret_cast<const char*>(&value), sizeof value); };
    const BITMAPINFOHEADER header{sizeof header, size.cx, -size.cy, 1, 32};
    const uint32_t offset = 14 + sizeof header;
    file.write("BM", 2);
    for (const uint32_t value : {offset + static_cast<uint32_t>(4 * size.cx * size.cy), 0u, offset}) write(value);
    write(header);
    for (int y = 0; y < size.cy; ++y) file.write(reinterpret_cast<const char*>(pixels + y * stride), 4 * size.cx);
}
