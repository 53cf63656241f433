/*
 * Reads and writes properties of objects that are known only by an untyped handle and a number.
 * The number picks a row of Families; its functions check that the handle is of the kind the row
 * stands for, then ask the entity itself or look the number up in a property table through Get or
 * Put. A null handle means the options of the engine, and Families is not consulted. An unknown
 * number or a handle of another kind ends in false.
 */
#include "properties/access.h"

#include "commands/cmdwin.h"
#include "commands/host.h"
#include "entities/vertex.h"
#include "properties/propwin.h"
#include "properties/tables.h"
#include "terrain/tin.h"

#include <algorithm>

/* The kinds of objects. Each pair answers false for a handle of another kind. */

template <class Root>
static bool Get(const QmPropTable<Root>* table, const Root& object, int32_t id, QmPropExchange& value) {
    const auto* line = table ? table->FindTyped(id) : nullptr;
    // The answer tells only whether the table has the number; nothing the getter does can turn it
    // to false.
    if (line) line->get(object, value);
    return line;
}

template <class Root>
static bool Put(const QmPropTable<Root>* table, Root& object, int32_t id, const QmPropExchange& value) {
    const auto* line = table ? table->FindTyped(id) : nullptr;
    // A line without a setter can only be read, so writing it fails here; a setter may still
    // refuse the value.
    return line && line->put && line->put(object, value);
}

static bool GetEntityProp(void* handle, int32_t id, QmPropExchange& value) {
    const auto* entity = KwFromHandle<QmDbEntity>(handle, TagEntity);
    return entity && entity->GetTypedProp(id, value);
}
static bool PutEntityProp(void* handle, int32_t id, const QmPropExchange& value) {
    auto* entity = KwFromHandle<QmDbEntity>(handle, TagEntity);
    return entity && entity->PutTypedProp(id, value);
}

// Numbers below 1100 are common to all records; from 1100 on the kind decides. So 1099 is looked
// up in the common table, 1100 in that of record.kind. Get and Put treat a null table as one
// without the number.
static const QmPropTable<QmDbTableRecord>* GetTable(const QmDbTableRecord& record, int32_t id) {
    return id < 1100 ? &GetRecordProps() : GetRecordProps(record.kind);
}
static bool GetRecordProp(void* handle, int32_t id, QmPropExchange& value) {
    const auto* record = KwFromHandle<QmDbTableRecord>(handle, TagRecord);
    return record && Get(GetTable(*record, id), *record, id, value);
}
static bool PutRecordProp(void* handle, int32_t id, const QmPropExchange& value) {
    auto* record = KwFromHandle<QmDbTableRecord>(handle, TagRecord);
    return record && Put(GetTable(*record, id), *record, id, value);
}

// `what` is the tag or sign the handle is checked against. `table` is a function, so that the
// constexpr Families can name it and the table is fetched only when needed.
template <class T, uint64_t what, const QmPropTable<T>& (*table)()>
static bool GetProp(void* handle, int32_t id, QmPropExchange& value) {
    const T* object = KwFromHandle<T>(handle, what);
    return object && Get(&table(), *object, id, value);
}
template <class T, uint64_t what, const QmPropTable<T>& (*table)()>
static bool PutProp(void* handle, int32_t id, const QmPropExchange& value) {
    T* object = KwFromHandle<T>(handle, what);
    return object && Put(&table(), *object, id, value);
}

static bool GetWindowProp(void* handle, int32_t id, QmPropExchange& value) {
    constexpr int32_t running = 323;
    const auto* const window = KwFromHandle<QmWindow>(handle, SignWindow);
    // Number 323 can be read only while the window has a command; otherwise it fails like an
    // unknown number.
    return window && (id != running || window->command) && Get(&GetWindowProps(), *window, id, value);
}

// A command may carry either of two tags. Numbers 5102 to 5118 accept both, so 5110 works on a
// host command too; 5119 to 5151 accept TagHostCommand alone.
static QmCommand* FindCommand(void* handle) {
    auto* const command = KwFromHandle<QmCommand>(handle, TagCommand);
    return command ? command : KwFromHandle<QmCommand>(handle, TagHostCommand);
}
static bool GetCommandProp(void* handle, int32_t id, QmPropExchange& value) {
    const QmCommand* const command = FindCommand(handle);
    return command && Get(&GetCommandProps(), *command, id, value);
}
static bool PutCommandProp(void* handle, int32_t id, const QmPropExchange& value) {
    QmCommand* const command = FindCommand(handle);
    return command && Put(&GetCommandProps(), *command, id, value);
}

/// Which objects a range of numbers belongs to. What hosts ask most for stands first.
static constexpr struct Family {
    // Both ends belong to the range. Ranges must not overlap, as the first that fits wins; numbers
    // between them, such as 3000 or 5041, fail.
    int32_t first, last;
    bool (*get)(void* handle, int32_t id, QmPropExchange& value);
    bool (*put)(void* handle, int32_t id, const QmPropExchange& value);
} Families[] = {
    {3001, 4999, GetEntityProp, PutEntityProp},
    {1000, 2999, GetRecordProp, PutRecordProp},
    {401, 599, GetProp<QmDrawing, SignDrawing, GetDrawingProps>, PutProp<QmDrawing, SignDrawing, GetDrawingProps>},
    {5001, 5040, GetProp<QmVertex, TagVertex, GetVertexProps>, PutProp<QmVertex, TagVertex, GetVertexProps>},
    {5051, 5054, GetProp<CTinPoint, TagTerrainPoint, GetTinPointProps>,
     PutProp<CTinPoint, TagTerrainPoint, GetTinPointProps>},
    {5061, 5064, GetProp<CTinTrian, TagTerrainTriangle, GetTinTrianProps>,
     PutProp<CTinTrian, TagTerrainTriangle, GetTinTrianProps>},
    {5102, 5118, GetCommandProp, PutCommandProp},
    {5119, 5151, GetProp<QmHostCommand, TagHostCommand, GetHostCommandProps>,
     PutProp<QmHostCommand, TagHostCommand, GetHostCommandProps>},
    {301, 329, GetWindowProp, PutProp<QmWindow, SignWindow, GetWindowProps>},
    {9001, 9001, GetProp<QmCmdwin, SignCmdwin, GetCmdwinProps>, PutProp<QmCmdwin, SignCmdwin, GetCmdwinProps>},
    {9002, 9003, GetProp<QmPropWnd, SignPropwin, GetPropwinProps>, PutProp<QmPropWnd, SignPropwin, GetPropwinProps>},
    {281, 299, GetProp<QmFont, TagFont, GetFontProps>, PutProp<QmFont, TagFont, GetFontProps>},
};

static const Family* FindFamily(int32_t id) {
    const auto found = std::find_if(std::begin(Families), std::end(Families),
                                    [=](const Family& family) { return family.first <= id && id <= family.last; });
    return found == std::end(Families) ? nullptr : found;
}

bool GetPropById(void* handle, int32_t id, QmPropExchange& value) {
    // Cleared before anything can fail, so that no cells of an earlier read remain.
    value.Clear();
    // The engine's own numbers work only without a handle: 31 is found here, while 401 needs a
    // drawing.
    if (!handle) return Get(&GetEngineProps(), *Options, id, value);
    const Family* family = FindFamily(id);
    return family && family->get(handle, id, value);
}

bool PutPropById(void* handle, int32_t id, const QmPropExchange& value) {
    if (!handle) return Put(&GetEngineProps(), *Options, id, value);
    const Family* family = FindFamily(id);
    return family && family->put(handle, id, value);
}
