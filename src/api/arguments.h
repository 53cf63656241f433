// arguments.h: what hosts pass to us, checked and turned into what the engine works with.
#pragma once

#include "database/block.h"
#include "database/drawing.h"
#include "foundation/errors.h"
#include "foundation/handle.h"
#include "platform/windows/input.h"

#include <cmath>
#include <string_view>

inline QmDrawing* AsDrawing(void* handle) { return KwFromHandle<QmDrawing>(handle, SignDrawing); }
/// For functions that leave an error code, and that a drawing does not take while it is being read or written.
inline QmDrawing* OpenDrawing(void* handle) {
    QmDrawing* drawing = AsDrawing(handle);
    if (drawing && drawing->in_file) drawing = nullptr;
    LastErrorCode = drawing ? ErrNone : ErrWrongObject;
    return drawing;
}
/// A drawing window, if one is given, shows the drawing and takes the keyboard. The host may have deleted both by now.
void ShowIn(void* window, void* drawing);
inline QmDbEntity* AsEntity(void* handle) { return KwFromHandle<QmDbEntity>(handle, TagEntity); }
inline QmDbTableRecord* AsRecord(void* handle) { return KwFromHandle<QmDbTableRecord>(handle, TagRecord); }

/// Null also for a record of another kind.
template <class T>
T* AsRecord(void* handle, QmTableKind kind) {
    QmDbTableRecord* record = AsRecord(handle);
    return record && record->kind == kind ? static_cast<T*>(record) : nullptr;
}
/// Null also for one of another drawing.
template <class T>
T* AsRecord(void* handle, QmTableKind kind, const QmDrawing* drawing) {
    T* record = AsRecord<T>(handle, kind);
    return record && record->drawing == drawing ? record : nullptr;
}
inline QmDbBlock* AsBlock(void* handle) { return AsRecord<QmDbBlock>(handle, TableBlock); }

/* Null also when one of the numbers is not finite: nothing in a drawing can be made of it, or saved. */

template <class... Reals>
QmDrawing* AsDrawing(void* handle, Reals... reals) {
    return (std::isfinite(reals) && ...) ? AsDrawing(handle) : nullptr;
}
template <class... Reals>
QmDbBlock* AsBlock(void* handle, Reals... reals) {
    return (std::isfinite(reals) && ...) ? AsBlock(handle) : nullptr;
}
template <class... Reals>
QmDbEntity* AsEntity(void* handle, Reals... reals) {
    return (std::isfinite(reals) && ...) ? AsEntity(handle) : nullptr;
}

/* For what adds, deletes or reorders records and entities: null also while the drawing is being read or written. */

template <class... Reals>
QmDrawing* EditDrawing(void* handle, Reals... reals) {
    QmDrawing* drawing = AsDrawing(handle, reals...);
    return drawing && !drawing->in_file ? drawing : nullptr;
}
template <class... Reals>
QmDbBlock* EditBlock(void* handle, Reals... reals) {
    QmDbBlock* block = AsBlock(handle, reals...);
    return block && !block->drawing->in_file ? block : nullptr;
}
template <class... Reals>
QmDbEntity* EditEntity(void* handle, Reals... reals) {
    QmDbEntity* entity = AsEntity(handle, reals...);
    return entity && !entity->GetDrawing()->in_file ? entity : nullptr;
}

/// Null for an entity of another kind.
template <class T>
T* AsKind(QmDbEntity* entity, QmEntType kind) {
    return entity && entity->kind == kind ? static_cast<T*>(entity) : nullptr;
}

/// A null text is an empty one.
inline std::u16string_view AsText(const char16_t* text) {
    return text ? std::u16string_view(text) : std::u16string_view();
}

/// Null for what is no window of ours, such as one of the host's toolkit.
inline HWND AsWindow(void* handle) { return IsWindow(static_cast<HWND>(handle)) ? static_cast<HWND>(handle) : nullptr; }
inline HWND AsWindowOrActive(void* handle) {
    const HWND window = AsWindow(handle);
    return window ? window : GetActiveWindow();
}

/// Hosts know ids as 32-bit numbers; a negative one stands for the id whose upper half is all ones.
inline uint64_t AsId(int32_t id) { return static_cast<uint64_t>(int64_t{id}); }

/// Hosts may leave out what they don't ask for.
template <class T, class Value>
void Put(T* to, const Value& value) {
    if (to) *to = value;
}
template <class T, class Point>
void Put(T* x, T* y, const Point& point) {
    Put(x, point.x);
    Put(y, point.y);
}
