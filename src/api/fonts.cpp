// fonts.cpp: fonts that hosts bring along.
#include "api/arguments.h"
#include "fonts/registry.h"
#include "platform/system/resources.h"

#include "morvelant.h"

void* qmAddFontFile(const char16_t* file, const char16_t* name) {
    return KwToHandle(TxtAddFontFile(AsText(file), AsText(name)));
}

void* qmAddFontBin(const void* font, const char16_t* name) {
    return font ? KwToHandle(TxtAddFontMem(font, SIZE_MAX, AsText(name))) : nullptr;
}

// The library is the only module whose resources can be reached.
void* qmAddFontRes(void* module, int32_t id, const char16_t* name) {
    const std::string_view data = module ? std::string_view() : FindResource("BINARY", id);
    return data.empty() ? nullptr : KwToHandle(TxtAddFontMem(data.data(), data.size(), AsText(name)));
}
