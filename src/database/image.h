// image.h: the table of raster images. Records come with the image kinds.
#pragma once

#include "database/table.h"

class QmDbImageTable : public QmDbSymbolTable {
public:
    explicit QmDbImageTable(QmDrawing* drawing) : QmDbSymbolTable(drawing, TableImage) {}
};
