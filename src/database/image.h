// image.h: the table of raster images. Records come with the image kinds.
#pragma once

#include "database/table.h"

class QmDbImageTable : public QmDbSymbolTable {
public:
    explicit QmDbImageTable(QmDrawing* drawing) : QmDbSymbolTable(drawing, TableImage) {}

    /* Defined in raster/. */

    /// An empty record, which reads itself from a file. Null when images are not known here.
    QmDbTableRecord* NewForLoad();
    /// After loading: gets the pictures that lie in files of their own.
    void LoadPictures();
};
