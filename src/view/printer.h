// printer.h: what the engine prints with.
#pragma once

/// Takes over the settings of the default printer; false when there is none.
bool ViewInitDefaultPrinter();
