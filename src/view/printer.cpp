#include "view/printer.h"

bool ViewInitDefaultPrinter() { return false; }
