// block_table.h: the blocks of a drawing: the model space first, then layouts and user blocks.
#pragma once

#include "database/block.h"
#include "database/drawing.h"
#include "database/table.h"

class QmDbBlockTable : public QmDbTableOf<QmDbBlock, TableBlock> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// The model and its view, for a drawing without blocks and views.
    QmDbBlock* CreateModelSpace();
    /// A new user block; an empty name makes one. When the name is taken: the block that has it if `existed` is given, else
    /// null.
    QmDbBlock* Add(std::u16string_view name, bool* existed = nullptr);
    /// Null also for a block that is about to be deleted: it has given the name up then.
    QmDbBlock* FindKept(std::u16string_view name);
    /// Blocks that were to be deleted stay when something has come to use them again, as by undoing.
    void KeepUsed();
    /// An empty name becomes the first free one.
    bool NameBlock(QmDbBlock* block, std::u16string_view name);
    /// The block of a new layout, and its view. Null when a view has the name.
    QmDbBlock* AddViewPaper(std::u16string_view layout, QmDbView** view);
    /// Also deletes the block's layout.
    bool Delete(QmDbTableRecord* record) override;

    bool SetCurrentBlock(QmDbBlock* block);
    bool SetCurrentBlockByName(std::u16string_view name);
    int32_t CountBlocks() const;
    int32_t CountAllEntities() const;

    /* Blocks from other drawings and files. */

    QmDbBlock* CopyBlockFrom(QmDbBlock& source, QmBlockMode mode, HWND window);
    /// Whether the model shows a block of that name. Then it cannot become one itself: only one of the two can have the
    /// name, and the other one would be missing in it.
    bool ModelShows(std::u16string_view name) const;
    /// One block made of another drawing's model space.
    QmDbBlock* AddDrawingAsBlock(std::u16string_view name, QmDrawing& source, QmBlockMode mode, HWND window);
    /// Copies of another drawing's blocks. Answers the first.
    QmDbBlock* AddBlocksOfDrawing(const std::vector<QmDbBlock*>& wanted, QmBlockMode mode, HWND window);
    /// The same from files: the named user block, or all of them. A window gets the error messages.
    QmDbBlock* AddFromFile(std::u16string_view name, const std::u16string& file, QmBlockMode mode, HWND window);
    QmDbBlock* AddBlocksOfFile(std::u16string_view name, const std::u16string& file, QmBlockMode mode, HWND window);

private:
    /// Whether a block of that name is to be filled. Otherwise `kept` is the one that stays as it is, if it can be used.
    bool IsWanted(std::u16string_view name, QmBlockMode mode, HWND window, QmDbBlock*& kept);
    QmDbBlock* Fill(std::u16string_view name, QmDbBlock& source, QmBlockMode mode, HWND window);
};

/* Defined in dialogs/. */

/// Asks the user whether the contents of a block that the drawing has are to be replaced.
bool DgAskBlockReload(HWND window, const std::u16string& name);
/// An answer to all questions ends with the copy that they belong to.
void DgForgetBlockReload();
