// plugins.cpp: the options of plug-ins, as hosts reach them.
#include "database/plugins.h"
#include "api/arguments.h"

#include "morvelant.h"

#include <algorithm>

// Both calls turn the plug-in's name into text and hand over to the database; answers share one
// static 512-byte buffer, zeroed and refilled by every read.
const void* qmPlugGetOption(const char16_t* plugin, int32_t option) {
    alignas(8) static uint8_t answer[512];
    std::fill(std::begin(answer), std::end(answer), uint8_t{0});
    DbGetPluginOption(AsText(plugin), option, answer);
    return answer;
}

int32_t qmPlugSetOption(const char16_t* plugin, int32_t option, int32_t value, int32_t flag) {
    return DbSetPluginOption(AsText(plugin), option, value, flag);
}
