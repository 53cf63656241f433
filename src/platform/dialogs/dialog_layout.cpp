// dialog_layout.cpp: finds places for the controls of a dialog, so that no text is cut.
#include "platform/dialogs/dialog_template.h"
#include "platform/graphics/look.h"

#include <memory>
#include <utility>

namespace {

using enum ControlKind;

// Finds rectangles for the visible controls of a dialog template and the size that holds them all.
// The flat list of items is read into nested blocks of rows; sizes are then measured from the
// inside out, and places given from the outside in, where spare width and height go to the cells
// that can use them. The plain buttons at the end of the list stay out of this and form a row at
// the bottom right. Placing uses the sizes and column widths found by measuring, so the order of
// these steps is fixed.
constexpr int UsualLetters = 14, MostLetters = 100, MemoLetters = 60, MemoLines = 12, ListLines = 8;
constexpr int ButtonPadding = 12, ArrowRoom = 18, ToolButtonSize = 22;

struct Block;

/// A control, or a block of them.
struct Cell {
    size_t item;
    std::unique_ptr<Block> block;
    SIZE size{};
};
using Row = std::vector<Cell>;

struct Block {
    std::vector<Row> rows;
    // Width of each column, shared by the rows whose cells aren't free. It may be shorter than a
    // row, so IsFree has to be asked before it is indexed.
    std::vector<int> columns;
    SIZE size{};
};

class Layout {
public:
    explicit Layout(const DialogTemplate& made) : items(made.items), places(made.items.size()) {}
    DialogLayout Run(const DialogTemplate& made, SIZE client);

private:
    const std::vector<DialogItem>& items;
    // Hidden items and End markers keep the empty rectangle they start with.
    std::vector<RECT> places;
    const int letter = Look::Measure(u"0").cx, line = Look::GetLineHeight(), control = Look::GetControlHeight();

    std::unique_ptr<Block> Read(size_t& at, size_t end) const;
    SIZE Measure(const DialogItem& item) const;
    void Measure(Block& block) const;
    void AlignFields(Block& block) const;
    void MeasureRows(Block& block) const;
    void Place(const Block& block, int left, int top, int width, int more_height);
    int GetButtonWidth(size_t from, size_t to) const;

    bool IsText(size_t item) const {
        const ControlKind kind = items[item].kind;
        return kind == Label || kind == Check || kind == Radio;
    }
    // Relies on the order of ControlKind: every kind from Edit to Slider counts as a field.
    bool IsField(size_t item) const { return items[item].kind >= Edit && items[item].kind <= Slider; }
    bool IsButton(size_t item) const { return items[item].kind == Button || items[item].kind == DefaultButton; }
    /// What stands last in its row may reach over the columns that other rows have there; so does what is wide, and all
    /// behind it.
    bool IsFree(const Row& row, size_t column) const {
        // In a row of label, field, label the first two keep to their columns and the last is
        // free. A control alone in its row is free, and so is each cell of a row that begins with
        // a block.
        if (row.front().block || (column + 1 == row.size() && (column == 0 || IsText(row[column].item)))) return true;
        return std::any_of(row.begin(), row.begin() + static_cast<ptrdiff_t>(column) + 1,
                           [this](const Cell& cell) { return items[cell.item].wide; });
    }
    /// Takes more height than it needs, when there is some.
    bool Grows(const Cell& cell) const {
        const DialogItem& item = items[cell.item];
        if (cell.block)
            return std::any_of(cell.block->rows.begin(), cell.block->rows.end(),
                               [this](const Row& r) { return Grows(r); });
        return item.kind == Memo || item.kind == List || item.kind == DrawnList ||
               (item.wide && (item.kind == Custom || item.kind == Picture));
    }
    bool Grows(const Row& row) const {
        return std::any_of(row.begin(), row.end(), [this](const Cell& cell) { return Grows(cell); });
    }
    /// Before fields.
    bool HasLabels(const Block& block) const {
        return std::any_of(block.rows.begin(), block.rows.end(), [this](const Row& row) {
            // The last condition also ensures that columns[0] exists after measuring, which
            // AlignFields needs.
            return row.size() > 1 && items[row[0].item].kind == Label && IsField(row[1].item) &&
                   items[row[1].item].kind != Slider && !IsFree(row, 0);
        });
    }
    /// Looks better with more width: not so a column of pictures or buttons.
    bool Widens(const Cell& cell) const {
        if (!cell.block) return items[cell.item].wide && !IsButton(cell.item);
        return items[cell.item].kind == Group || std::any_of(cell.block->rows.begin(), cell.block->rows.end(),
                                                             [this](const Row& r) { return Widens(r); });
    }
    bool Widens(const Row& row) const {
        return std::any_of(row.begin(), row.end(), [this](const Cell& cell) { return Widens(cell); });
    }
    static int GetGap(const Row& row) { return row.front().block ? Look::GroupGap : Look::Gap; }
    int GetTitleHeight(const Cell& cell) const { return items[cell.item].kind == Group ? line + 6 : 0; }
};

// Recursive: at is shared with the inner calls, so after a group or box the outer one goes on
// behind it.
std::unique_ptr<Block> Layout::Read(size_t& at, size_t end) const {
    auto block = std::make_unique<Block>();
    while (at < end && items[at].kind != End) {
        const DialogItem& item = items[at];
        if (item.is_hidden) {
            ++at;
            continue;
        }
        // A field right after its label joins the label's row unless told otherwise; other items
        // begin a row of their own unless placed beside.
        const bool after_label = at > 0 && items[at - 1].kind == Label && IsField(at);
        const bool beside = item.place == DialogItem::Beside || (item.place == DialogItem::Usual && after_label);
        if (!beside || block->rows.empty()) block->rows.emplace_back();
        Cell cell{at++, nullptr, {}};
        if (item.kind == Group || item.kind == Box) {
            cell.block = Read(at, end);
            // Steps over the End where the inner call stopped; the loop here would otherwise take
            // it for its own.
            ++at;
        }
        block->rows.back().push_back(std::move(cell));
    }
    return block;
}

SIZE Layout::Measure(const DialogItem& item) const {
    // What hosts and files have to say may be longer than the screen.
    const int most = letter * (item.size.cx ? item.size.cx : MostLetters);
    const SIZE text = Look::Measure(item.text, item.kind == Label ? most : -1);
    const int letters = item.size.cx * letter, lines = item.size.cy * line;
    switch (item.kind) {
        case Label:
            return {std::max<int>(text.cx, letters), std::max<int>(text.cy, lines)};
        case Check:
        case Radio:
            return {Look::GetMarkRoom() + std::max<int>(text.cx, letters) + 4, std::max(line + 4, 17)};
        case Button:
        case DefaultButton:
            // Those without a word, as "..." behind a field, are small.
            return {std::max<int>(text.cx + 2 * ButtonPadding,
                                  item.text.find_first_not_of(u".<>") == item.text.npos ? control : Look::ButtonWidth),
                    control};
        case Picture:
        case DrawnButton:
        case Custom:
            return item.size;
        case ToolButton:
            return {ToolButtonSize, ToolButtonSize};
        case Memo:
            return {letter * (item.size.cx ? item.size.cx : MemoLetters),
                    line * (item.size.cy ? item.size.cy : MemoLines) + 2 * Look::Padding + 2};
        case List:
        case DrawnList:
            // With a scroll bar.
            return {letter * (item.size.cx ? item.size.cx : 2 * UsualLetters) + 2 * Look::Padding + 2 + ArrowRoom,
                    line * (item.size.cy ? item.size.cy : ListLines) + 2 * Look::Padding + 2};
        default:
            return {letter * (item.size.cx ? item.size.cx : UsualLetters) + 2 * Look::Padding + 2 +
                        (item.kind == Edit ? 0 : ArrowRoom),
                    control};
    }
}

void Layout::Measure(Block& block) const {
    // The inner blocks are measured first, as their sizes enter this one's rows. The widest button
    // with a word sets the width of all such buttons in the block; small ones, below ButtonWidth,
    // keep their own.
    int button = 0;
    for (Row& row : block.rows)
        for (Cell& cell : row) {
            if (cell.block) {
                Measure(*cell.block);
                cell.size = {std::max(cell.block->size.cx, Look::Measure(items[cell.item].text).cx),
                             cell.block->size.cy + GetTitleHeight(cell)};
            } else {
                cell.size = Measure(items[cell.item]);
                if (IsButton(cell.item) && cell.size.cx >= Look::ButtonWidth)
                    button = std::max<int>(button, cell.size.cx);
            }
        }
    for (Row& row : block.rows) {
        for (size_t i = 0; i < row.size(); ++i) {
            if (IsButton(row[i].item) && row[i].size.cx >= Look::ButtonWidth) row[i].size.cx = button;
            // Free cells don't count, so a long text alone in its row doesn't push the fields
            // aside.
            if (IsFree(row, i)) continue;
            if (block.columns.size() <= i) block.columns.resize(i + 1);
            block.columns[i] = std::max<int>(block.columns[i], row[i].size.cx);
        }
    }
    // May widen column 0, so the rows can be measured only afterwards.
    AlignFields(block);
    MeasureRows(block);
}

/// Fields below each other begin at the same place, whatever groups they belong to.
void Layout::AlignFields(Block& block) const {
    // Labels 60 wide in this block and 80 and 50 in its groups all get a column of 80. Only blocks
    // alone in their row take part.
    std::vector<Cell*> groups;
    int labels = HasLabels(block) ? block.columns[0] : 0;
    for (Row& row : block.rows) {
        if (row.size() != 1 || !row[0].block || !HasLabels(*row[0].block)) continue;
        groups.push_back(&row[0]);
        labels = std::max(labels, row[0].block->columns[0]);
    }
    if (HasLabels(block)) block.columns[0] = labels;
    for (Cell* group : groups) {
        group->block->columns[0] = labels;
        // The group was measured with the old column; its cell keeps at least the width of its
        // title.
        MeasureRows(*group->block);
        group->size.cx = std::max(group->size.cx, group->block->size.cx);
    }
}

void Layout::MeasureRows(Block& block) const {
    block.size = {};
    int before = 0;
    for (const Row& row : block.rows) {
        int width = 0, height = 0;
        for (size_t i = 0; i < row.size(); ++i) {
            width += (i ? GetGap(row) : 0) + (IsFree(row, i) ? row[i].size.cx : block.columns[i]);
            height = std::max<int>(height, row[i].size.cy);
        }
        // Two neighbouring rows are parted by the larger of their gaps, and nothing stands before
        // the first. Place steps down by the same rule; if the two differed, the rows would not
        // fit the height.
        const int gap = std::max(GetGap(row), before);
        block.size = {std::max<int>(block.size.cx, width), block.size.cy + (before ? gap : 0) + height};
        before = GetGap(row);
    }
}

void Layout::Place(const Block& block, int left, int top, int width, int more_height) {
    int before = 0;
    for (const Row& row : block.rows) {
        const int gap = GetGap(row);
        if (before) top += std::max(gap, before);
        before = gap;
        // behind is the width of the cells not yet placed, with the gaps between them; starting at
        // -gap makes three cells count two gaps.
        int height = 0, behind = -gap;
        for (const Cell& cell : row) {
            height = std::max<int>(height, cell.size.cy);
            behind += cell.size.cx + gap;
        }
        // The first row that can grow takes all the spare height and leaves 0 for the rest.
        const int more = Grows(row) ? std::exchange(more_height, 0) : 0;
        height += more;
        int x = left, rest = width - behind;
        auto blocks =
            static_cast<int>(std::count_if(row.begin(), row.end(), [this](auto& cell) { return Widens(cell); }));
        for (size_t i = 0; i < row.size(); ++i) {
            const Cell& cell = row[i];
            const DialogItem& item = items[cell.item];
            behind -= cell.size.cx + gap;
            // Dividing by the cells still to come loses nothing to rounding: 10 among three gives
            // 3, 3 and 4.
            if (cell.block) {
                // Blocks in a row share what is left.
                const int share = Widens(cell) ? rest / blocks-- : 0;
                rest -= share;
                const int size = cell.size.cx + share;
                places[cell.item] = {x, top, x + size, top + height};
                // The inner block gets as spare height whatever the row is taller than its cell,
                // whether the row grew or a neighbour is higher.
                Place(*cell.block, x, top + GetTitleHeight(cell), size, height - cell.size.cy);
                x += size + gap;
                continue;
            }
            const bool is_free = IsFree(row, i), is_last = i + 1 == row.size();
            int size = cell.size.cx;
            // Fills the row up to what stands behind: with a width of 300, a gap of 6 and a button
            // of 60 to follow, a wide field at the left gets 234. In the last cell behind has run
            // down to -gap and is left out.
            if (item.wide || (is_free && is_last && (item.kind == Label || IsField(cell.item))))
                size = left + width - x - (is_last ? 0 : behind + gap);
            else if (!is_free && (IsField(cell.item) || item.kind == Label))
                size = block.columns[i];
            // A list grows along with what stands beside it, and so does what is custom when there is more height.
            const int tall = Grows(cell) || (item.kind == Custom && more) ? height : cell.size.cy;
            // Beside something tall, one line stands where the first line is.
            const int room = height <= 2 * control ? height : control;
            // Centres what is lower than room: a label of 15 in a row of 23 moves down by 4. What
            // is taller starts at the top.
            const int y = top + (tall < room ? (room - tall) / 2 : 0);
            places[cell.item] = {x, y, x + size, y + tall};
            // Steps by the column, not the control, so that the next cell lines up with those
            // above and below.
            x += (is_free ? size : block.columns[i]) + gap;
        }
        top += height;
    }
}

int Layout::GetButtonWidth(size_t from, size_t to) const {
    int width = Look::ButtonWidth;
    for (size_t i = from; i < to; ++i) width = std::max<int>(width, Measure(items[i]).cx);
    return width;
}

DialogLayout Layout::Run(const DialogTemplate& made, SIZE client) {
    // Goes back from the end over the plain buttons. One placed beside something belongs to it and
    // ends the run, as does any other kind of item.
    size_t buttons = items.size();
    while (buttons && IsButton(buttons - 1) && items[buttons - 1].place != DialogItem::Beside) --buttons;
    size_t at = 0;
    const std::unique_ptr<Block> block = Read(at, buttons);
    Measure(*block);

    const int count = static_cast<int>(items.size() - buttons), size = GetButtonWidth(buttons, items.size());
    const int row = count * size + std::max(count - 1, 0) * Look::Gap;
    // The screen writes the title in a font of its own, beside its buttons.
    const int title = std::min<int>(Look::Measure(made.title).cx, letter * MostLetters) * 5 / 4 + 100;
    // The widest of the content, the buttons, the title and the size asked for, which is thus a
    // minimum.
    const int width =
        std::max({static_cast<int>(block->size.cx), row, title - 2 * Look::Edge, client.cx - 2 * Look::Edge});
    const int below = count ? control + (block->rows.empty() ? 0 : Look::GroupGap) : 0;
    const int height = std::max<int>(2 * Look::Edge + block->size.cy + below, client.cy);
    // The spare height is 0 unless the client asked for is taller than the content needs.
    Place(*block, Look::Edge, Look::Edge, width, height - 2 * Look::Edge - below - block->size.cy);
    for (int i = 0; i < count; ++i) {
        const int x = Look::Edge + width - row + i * (size + Look::Gap), bottom = height - Look::Edge;
        places[buttons + static_cast<size_t>(i)] = {x, bottom - control, x + size, bottom};
    }
    // The places are moved out, so a Layout is good for one Run.
    return {{width + 2 * Look::Edge, height}, std::move(places)};
}

}  // namespace

DialogLayout LayOutDialog(const DialogTemplate& made, SIZE client) { return Layout(made).Run(made, client); }
