// join.cpp: makes one polyline of pieces that meet end to end.
#include "database/block.h"

bool QmDbBlock::JoinSelection(QmDbEntity**, double) { return false; }
