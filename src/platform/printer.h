// printer.h: the printer there is.
#pragma once

#include "morvelant_windows.h"

/// Draws on the paper's printable area. Null when nothing can be printed.
HDC CreatePrinterDC(bool landscape);
