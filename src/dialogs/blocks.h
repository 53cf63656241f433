// blocks.h: blocks in lists, with small pictures of them: what people look for is a shape, more often than a name.
#pragma once

#include "database/block.h"
#include "dialogs/grid.h"
#include "dialogs/preview.h"

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

/// The ids of the user blocks that pass, in the order in which they are listed.
std::vector<uint64_t> DgListBlocks(const QmDrawing& drawing, const std::function<bool(const QmDbBlock& block)>& passes);

/// Each picture is drawn when it is first seen, and kept.
class DgBlockPictures {
public:
    static constexpr SIZE Size{48, 34};
    /// What holds more than that has no picture: the list would have to wait for it.
    static constexpr double MostShown = 5000;

    explicit DgBlockPictures(const QmDrawing& drawing) : preview(drawing) {}

    /// The column that shows them.
    DgColumn<QmDbBlock> MakeColumn(int id) const;

private:
    struct Picture {
        HGDIOBJ bitmap = nullptr;
        /// Of the drawing, when it was drawn.
        std::optional<uint32_t> changes;

        ~Picture() { DeleteObject(bitmap); }
    };

    DgPreview preview;
    /// By the ids of the blocks. Copies of a dialog's values show the same.
    std::shared_ptr<std::unordered_map<uint64_t, Picture>> pictures =
        std::make_shared<std::unordered_map<uint64_t, Picture>>();

    void Draw(QmDbBlock& block, HDC dc) const;
    void Paint(const QmDbBlock& block, const DgCell& cell) const;
};

/// The user chooses a file and, of what is in it, blocks to be copied. Answers the id of the last one, or 0.
uint64_t DgSelBlocksFromFile(HWND owner, QmDrawing& drawing);
