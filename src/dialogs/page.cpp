// page.cpp: the paper of a layout: a standard sheet, or one of any size.
#include "database/page.h"
#include "commands/dialogs.h"
#include "dialogs/dialog.h"
#include "geometry/point.h"
#include "platform/controls/dialog_keys.h"

namespace {

// Named because Accept sends the focus to these fields.
constexpr int WidthField = 106, HeightField = 108;

// A copy of the caller's paper, which the dialog edits in place.
struct Page : QmPaperSize {
    explicit Page(const QmPaperSize& paper) : QmPaperSize(paper) {}

    static std::vector<DgChoice> ListPapers(const Page&) {
        // Code 0 comes first and stands for a sheet of any size.
        std::vector<DgChoice> papers = {{0, ViewGetPaperName({})}};
        for (const QmPaperSize& paper : ViewListPapers()) papers.push_back({paper.code, ViewGetPaperName(paper)});
        return papers;
    }
    /// Of a sheet that is not known, the size is all there is.
    int32_t GetCode() const {
        // The lookup fills a scratch sheet, so that asking for the code leaves the width and
        // height of this one alone.
        QmPaperSize known;
        ViewGetPaperSize(known, code);
        return known.code;
    }
    void SetCode(int32_t chosen) {
        // Looking up a standard sheet writes over this whole object, so the orientation is put
        // aside and restored at the end. Going from a standard sheet to a free size swaps the
        // sides if it is landscape: 210 x 297 becomes 297 x 210. From free to free nothing is
        // swapped.
        const bool was_landscape = landscape;
        if (chosen)
            ViewGetPaperSize(*this, chosen);
        else if (code && landscape)
            // The fields show how the sheet lies.
            std::swap(width, height);
        code = chosen;
        landscape = was_landscape;
    }
    bool IsStandard() const { return code != 0; }
    /// Paper has a size.
    bool Accept(DgDialog& dialog) {
        // Only a free size is checked, the width first. The first wrong field gets the focus and
        // the dialog stays open.
        const int wrong = code ? 0 : !GeIsSize(width) ? WidthField : !GeIsSize(height) ? HeightField : 0;
        if (wrong) FocusControl(GetDlgItem(dialog.window, wrong));
        return !wrong;
    }
};

}  // namespace

bool DgPageProp(HWND owner, QmPaperSize& paper, QmDrawing* drawing) {
    using enum ControlKind;
    using P = Page;
    static const QmPropFormat length{PropEdit, DgDecimals<1>.print, DgParseAny};
    static const DgTable<P> table({.number = 1967, .title = u"DG_PAGEPROP", .help = 27},
                                  {{Group, 103, u"DG_PG_SIZE"},
                                   {Choice, 104, DgValue{&P::GetCode, &P::SetCode}, DgListOf{&P::ListPapers}, First},
                                   {Label, 105, u"DG_PG_WIDTH"},
                                   {Edit, WidthField, length, &P::width, GreyIf(&P::IsStandard)},
                                   {Label, 107, u"DG_PG_HEIGHT"},
                                   {Edit, HeightField, length, &P::height, GreyIf(&P::IsStandard)},
                                   {End},
                                   {Group, 109, u"DG_PG_ORIENT"},
                                   {Radio, 110, u"DG_PG_BOOK", &P::landscape, DgIs{false}},
                                   {Radio, 111, u"DG_PG_ALBUM", &P::landscape, DgIs{true}, Beside},
                                   {End},
                                   {DefaultButton, IDOK, u"DG_OK", &P::Accept}});
    Page page(paper);
    if (!DgRun(table, page, owner, drawing)) return false;
    // A free size is looked up with the shorter side first, so 297 x 210 is sought as 210 x 297.
    // The orientation is set after this, because the assignment has just replaced it.
    paper = page.code ? page : ViewFindPaperSize(std::min(page.width, page.height), std::max(page.width, page.height));
    paper.landscape = page.landscape;
    return true;
}
