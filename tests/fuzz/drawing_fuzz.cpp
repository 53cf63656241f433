// drawing_fuzz.cpp: feeds damaged drawing files to the loader, led by which code they reach.
//
//     tools/build fuzz drawing_fuzz
//     mkdir found && build/fuzz/tests/drawing_fuzz -max_len=20000 found tests/data/drawings
//
// Needs the packages clang and libclang-rt-14-dev.
#include "morvelant.h"
#include "morvelant_windows.h"

#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static void* const drawing = (qmInitialize(), qmCreateDrawing());
    static const std::string folder = "/dev/shm/drawing_fuzz." + std::to_string(getpid());
    DriveReset();

    const bool text = size > 0 && (data[0] == '/' || (data[0] >= '0' && data[0] <= '9'));
    const std::string file = folder + (text ? ".qmt" : ".qmd");
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(data), size);
    const bool loaded = qmDrwLoad(drawing, std::u16string(file.begin(), file.end()).c_str(), nullptr, nullptr);
    unlink(file.c_str());
    if (!loaded) return 0;

    // What was saved must open, however strange it is.
    std::vector<char> image(qmDrwSaveMem(drawing, nullptr, 0));
    qmDrwSaveMem(drawing, image.data(), static_cast<int32_t>(image.size()));
    if (qmGetErrorCode() != 0 || !qmDrwLoadMem(drawing, image.data(), nullptr)) std::abort();
    return 0;
}
