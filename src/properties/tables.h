// tables.h: where the properties of everything but entities stand.
#pragma once

#include "database/property.h"
#include "fonts/font.h"
#include "foundation/options.h"

const QmPropTable<KwOptions>& GetEngineProps();
const QmPropTable<QmDrawing>& GetDrawingProps();
const QmPropTable<QmFont>& GetFontProps();

/// Those of all records, and those of one kind; null for a kind that has none.
const QmPropTable<QmDbTableRecord>& GetRecordProps();
const QmPropTable<QmDbTableRecord>* GetRecordProps(uint16_t kind);

const QmPropTable<QmDbTableRecord>& GetLayerProps();
const QmPropTable<QmDbTableRecord>& GetLinetypeProps();
const QmPropTable<QmDbTableRecord>& GetTextStyleProps();
const QmPropTable<QmDbTableRecord>& GetDimStyleProps();
const QmPropTable<QmDbTableRecord>& GetMlineStyleProps();
const QmPropTable<QmDbTableRecord>& GetBlockProps();
const QmPropTable<QmDbTableRecord>& GetViewProps();
