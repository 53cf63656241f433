// image_table.cpp: what drawings need of raster images.
#include "database/image.h"

QmDbTableRecord* QmDbImageTable::NewForLoad() { return nullptr; }

void QmDbImageTable::LoadPictures() {}
