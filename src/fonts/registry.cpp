#include "fonts/registry.h"

void TxtAddBuiltInFont(uint32_t, const char16_t*) {}
void TxtScanFonts() {}
