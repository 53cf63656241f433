// leaving.h: who is told before entities, records or drawings are deleted.
//
// Whoever keeps a pointer to such a thing lets go of it here: declare the function below, define it where the pointer is
// kept, and add it to the list in leaving.cpp. All deletions come by.
#pragma once

class QmDbBlock;
class QmDbEntity;
class QmDbTableRecord;
class QmDrawing;

struct QmLeaving {
    QmDrawing& drawing;
    /// The block whose entities go: those that have the id 0.
    QmDbBlock* block = nullptr;
    /// The only one of them, when no more than one goes.
    QmDbEntity* entity = nullptr;
    /// The record that goes.
    QmDbTableRecord* record = nullptr;
    /// An attribute that goes out of its reference: only pictures know it.
    QmDbEntity* attribute = nullptr;

    /// When nothing is set, the whole content of the drawing goes.
    bool IsAll() const { return !block && !record && !attribute; }
};

void DbTellLeaving(const QmLeaving& leaving);
/// Deletes an entity that a command has begun and not completed.
void DbWithdraw(QmDbEntity& entity);

/* Defined in database/leaving.cpp: selection, undo, hatches and active viewports of a block, references to it, and the
   pictures of views. */
void DbLetGo(const QmLeaving& leaving);
/* Defined in view/window.cpp: the windows that show a view. */
void ViewLetGo(const QmLeaving& leaving);
/* Defined in commands/insert.cpp: the block to insert, and the last reference. */
void CmdLetGo(const QmLeaving& leaving);
/* Defined in entities/active_viewport.cpp: the handles of a viewport that is erased. */
void EntEndViewportEdit(QmDbEntity& viewport);
