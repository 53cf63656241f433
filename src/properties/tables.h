// tables.h: where the properties of everything but entities stand.
#pragma once

#include "database/property.h"
#include "fonts/font.h"
#include "foundation/options.h"

/// For lines whose setters tell nobody of values that are saved: a change makes the drawing modified, but the host does
/// not hear of it. The others follow as they are.
template <class T>
std::vector<QmProp<T>> Saved(std::vector<QmProp<T>> lines, const std::vector<QmProp<T>>& others = {}) {
    using Root = QmPropRoot<T>;
    for (QmProp<T>& line : lines) {
        if (!line.put) continue;
        line.put = [get = line.get, put = std::move(line.put)](Root& object, const QmPropExchange& in) {
            QmPropExchange before, after;
            get(object, before);
            const bool done = put(object, in);
            get(object, after);
            if (before == after) return done;
            if constexpr (std::is_same_v<Root, QmDrawing>)
                object.modified = true;
            else
                object.drawing->modified = true;
            return done;
        };
    }
    lines.insert(lines.end(), others.begin(), others.end());
    return lines;
}

class QmCmdwin;
class QmPropWnd;
class QmCommand;
class QmHostCommand;
class QmWindow;

const QmPropTable<KwOptions>& GetEngineProps();
const QmPropTable<QmDrawing>& GetDrawingProps();
const QmPropTable<QmFont>& GetFontProps();
const QmPropTable<QmWindow>& GetWindowProps();
const QmPropTable<QmCmdwin>& GetCmdwinProps();
const QmPropTable<QmPropWnd>& GetPropwinProps();
/// Those of all commands, and those that only the commands of hosts have.
const QmPropTable<QmCommand>& GetCommandProps();
const QmPropTable<QmHostCommand>& GetHostCommandProps();

/// Those of all records, and those of one kind; null for a kind that has none.
const QmPropTable<QmDbTableRecord>& GetRecordProps();
const QmPropTable<QmDbTableRecord>* GetRecordProps(uint16_t kind);

const QmPropTable<QmDbTableRecord>& GetLayerProps();
const QmPropTable<QmDbTableRecord>& GetLinetypeProps();
const QmPropTable<QmDbTableRecord>& GetTextStyleProps();
const QmPropTable<QmDbTableRecord>& GetDimStyleProps();
const QmPropTable<QmDbTableRecord>& GetMlineStyleProps();
const QmPropTable<QmDbTableRecord>& GetImageProps();
const QmPropTable<QmDbTableRecord>& GetBlockProps();
const QmPropTable<QmDbTableRecord>& GetViewProps();
