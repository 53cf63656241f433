// odd_plugin.h: a plug-in that does what a test tells it, by default as well as it can.
#pragma once

#include "morvelant_plugin.h"

#include <functional>
#include <string>

struct OddPlugin {
    int32_t interfaces = 3;
    int32_t types[3] = {2, 3, 7};
    std::string name = "Odd", extensions = "dxf,dwg", filter = "DXF  (*.dxf)|*.dxf|";
    std::function<int32_t(int32_t index, void*drawing, std::u16string file, QmPlugProgress, char16_t*message)> import,
        write;
    std::function<int32_t(void* memory, int32_t capacity)> preview;
    std::function<int32_t(int32_t option, int32_t value, int32_t flag)> set_option;
    /// What else was called.
    std::string calls;
};

/// The plug-in answers its own one by this function.
extern "C" MORVELANT_PLUGIN_API OddPlugin* GetOddPlugin();
