// grid_bench.cpp: grids of many rows, against making their texts, and against grids of few rows.
#include "dialogs/grid.h"
#include "ratio.h"

#include <cstdlib>

namespace {

// Times filling and scrolling a grid control in a window without a screen. A Grid owns the records
// and their ids and gives the control a function that finds a record by its id. Filling 10,000
// rows is set against making their texts once, and scrolling them against scrolling 100 rows,
// which shows whether the cost grows with the number of rows. Fills and scroll steps each end with
// a painted picture, so painting is part of both times.
struct Record {
    int number;
    std::u16string name;

    std::u16string Describe() const { return FormatText(u"%s, number %d", name, number); }
};

struct Grid {
    std::vector<Record> records;
    std::vector<uint64_t> ids;
    HWND window;
    CKwGrid& grid;

    Grid(HWND host, int count)
        : window(CreateWindowExW(0, CKwGrid::ClassName, u"", WS_CHILD | WS_VISIBLE | WS_BORDER, 0, 0, 600, 400, host,
                                 nullptr, nullptr, nullptr)),
          grid(*static_cast<CKwGrid*>(Control::Find(window))) {
        for (int i = 0; i < count; ++i) {
            // 7919 shares no factor with 10,000 or 100, so the numbers are a shuffled 0 to count -
            // 1. Names repeat after 1,000 rows, but the number in the text keeps the texts apart.
            records.push_back({i * 7919 % count, FormatText(u"Layer%d", i * 31 % 1000)});
            ids.push_back(static_cast<uint64_t>(i + 1));
        }
        const DgColumns<Record> columns = {{0, u"Name", 200, &Record::Describe},
                                           {1, u"Number", 60, &Record::number, ToRight}};
        // Ids start at 1, hence the - 1. The function keeps a pointer to this Grid, which
        // therefore must not be copied or moved.
        grid.SetColumns({columns.begin(), columns.end()}, nullptr, [this](uint64_t id) { return &records[id - 1]; });
        grid.SortRows(0);
        Fill();
    }
    void Paint() const {
        SIZE size;
        int stride;
        // The size and stride are not used; the call is there to have the window painted.
        DrivePicture(window, &size, &stride);
    }
    void Fill() {
        // Emptied first, so that each run fills the grid from nothing.
        grid.Fill({});
        grid.Fill(ids);
        Paint();
    }
    void Scroll() const {
        // Goes down and up in turn, 25 times each, so a run ends on the row where it began.
        for (int i = 0; i < 50; ++i) {
            SendMessageW(window, WM_VSCROLL, i % 2 ? SB_LINEUP : SB_LINEDOWN, 0);
            Paint();
        }
    }
};

}  // namespace

int main() {
    unsetenv("DISPLAY");
    WNDCLASSW made{};
    made.lpszClassName = u"Bench";
    made.lpfnWndProc = DefWindowProcW;
    RegisterClassW(&made);
    const HWND host = CreateWindowExW(0, u"Bench", u"", WS_VISIBLE, 0, 0, 800, 600, nullptr, nullptr, nullptr, nullptr);
    Grid many(host, 10000), few(host, 100);

    size_t letters = 0;
    const auto make_texts = [&] {
        for (const Record& record : many.records) letters += record.Describe().size();
    };
    bool fine = PrintRatio(
        "fill a grid of 10,000 rows, sorted by texts", 3, [&] { many.Fill(); }, make_texts);
    fine &= PrintRatio(
        "scroll it, against one of 100 rows", 1.3, [&] { many.Scroll(); }, [&] { few.Scroll(); });
    // Using the sum of letters here keeps the making of texts from being optimized away.
    return fine && letters ? 0 : 1;
}
