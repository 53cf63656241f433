// print.cpp: what of a view is printed, where on which paper, and how large.
#include "view/print.h"
#include "commands/dialogs.h"
#include "database/view.h"
#include "dialogs/dialog.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "foundation/units.h"
#include "view/printer.h"

namespace {

// A copy of the view's print settings, which reach the view only when DgPrint writes them back.
// Lengths on paper are kept in millimetres and converted for display.
struct PrintChoice {
    QmPrintSettings print;
    QmDbView* view;
    /// The user has chosen a window, which he has to show first.
    bool has_to_pick = false;

    /// Who deletes the view while the dialog is open leaves everything as it was.
    void Follow() {
        // The area is taken from the view only while that still exists. The fit comes second, as
        // it works on the area just taken.
        if (view->GetTag()) ViewTakePrintArea(print, *view);
        ViewFitPrint(print);
    }

    // The divisor from millimetres to the unit shown, and the factor on the way back.
    double GetUnit() const { return print.inches ? Inch : 1; }
    std::u16string GetUnitName() const { return KwTranslate(print.inches ? u"DG_PRN_INCH" : u"DG_PRN_MM"); }

    /* The printer. */

    std::u16string DescribeResolution() const { return FormatText(u"%d x %d dpi", Printer->dots_x, Printer->dots_y); }
    std::u16string DescribeSize(double width, double height) const {
        return FormatText(u"%.2f x %.2f %s", width / GetUnit(), height / GetUnit(), GetUnitName());
    }
    std::u16string DescribePaper() const {
        const QmPaperSize& paper = Printer->paper;
        return DescribeSize(paper.width, paper.height) + u",  " +
               KwTranslate(paper.landscape ? u"DG_PRN_ALBUM" : u"DG_PRN_BOOK");
    }
    /// The shorter side first, as the paper is described.
    std::u16string DescribePrintable() const {
        const double width = Printer->GetPrintableWidth(), height = Printer->GetPrintableHeight();
        // Width and height change places for a landscape sheet.
        return Printer->paper.landscape ? DescribeSize(height, width) : DescribeSize(width, height);
    }
    std::u16string DescribeMargins() const {
        const QmPrinter& printer = *Printer;
        const double unit = GetUnit();
        return KwTranslateFormat(u"DG_PRN_MARGINS2", printer.left / unit, printer.top / unit, printer.right / unit,
                                 printer.bottom / unit);
    }
    void ChangePrinter(DgDialog& dialog) {
        // A layout offers its own paper, any other view that of the printer. The tag is tested
        // first so that a deleted view is not asked anything more.
        const bool has_paper = view->GetTag() && view->IsLayout();
        // Nothing is recalculated unless a printer was really chosen.
        if (ViewChoosePrinter(dialog.window, has_paper ? view->page->paper : Printer->paper)) Follow();
    }

    /* What is printed, and how large. */

    std::vector<DgChoice> ListAreas() const {
        std::vector<DgChoice> areas = {{PrintDisplay, KwTranslate(u"DG_PRN_DISPLAY")},
                                       {PrintExtents, KwTranslate(u"DG_PRN_EXTENTS")},
                                       {PrintWindow, KwTranslate(u"DG_PRN_WINDOW")}};
        // Only a layout has a sheet that could be printed whole.
        if (view->IsLayout()) areas.push_back({PrintPaper, KwTranslate(u"DG_PRN_PAPER")});
        return areas;
    }
    int32_t GetArea() const { return print.area; }
    void SetArea(int32_t area) {
        // Has to be worked out before the new area is stored, since it compares with the old one.
        // Only a change to the window asks for picking; choosing the window again does not, and
        // the button serves for that.
        has_to_pick = area == PrintWindow && print.area != PrintWindow;
        print.area = area;
        Follow();
    }
    // The list of areas uses this as its action, so that picking can start as soon as the window
    // is chosen.
    bool HasToPick(DgDialog&) { return has_to_pick; }
    bool HasNoWindow() const { return print.area != PrintWindow; }

    bool IsFit() const { return print.fit; }
    void SetFit(bool on) {
        // The fit is calculated at once, so the other fields show its result.
        print.fit = on;
        ViewFitPrint(print);
    }
    template <double QmPrintSettings::*length>
    void SetLength(double value) {
        print.*length = value;
        // Millimetres on paper for one drawing unit. With 1 = 50 the scale is 0.02 in millimetres,
        // and 0.508 in inches, as 25.4 / 50. The limits on both fields in the table keep the
        // divisor from being zero.
        print.scale = print.printed_length / print.drawing_length * GetUnit();
        ViewFitPrint(print);
    }

    /* Where. */

    bool IsCentered() const { return print.center; }
    void SetCentered(bool on) {
        print.center = on;
        ViewFitPrint(print);
    }
    template <double QmPrintSettings::*offset>
    double GetOffset() const {
        // What fits has no more than rounding beside it.
        constexpr double nothing = 0.7;
        // While the print is fitted, an offset under 0.7 mm shows as 0, and 0.5 mm therefore looks
        // like none. The stored value is not touched, and without fitting it is shown as it is.
        const double value = print.*offset;
        return print.fit && std::fabs(value) < nothing ? 0 : value / GetUnit();
    }
    template <double QmPrintSettings::*offset>
    void SetOffset(double value) {
        // Typed in the unit shown and stored in millimetres, so 1 inch becomes 25.4.
        print.*offset = value * GetUnit();
    }
};

// DgRun answers with the number of the control that closed the dialog, and DgPrint tells these
// apart.
enum { PickButton = 125, AreaList = 121, PreviewButton = 171 };

}  // namespace

// Runs the dialog on a copy of the settings and says what the caller has to do next. The dialog
// does not print, preview or pick anything itself.
QmPrintAnswer DgPrint(HWND owner, QmDbView& view) {
    using enum ControlKind;
    using C = PrintChoice;
    using S = QmPrintSettings;
    // Shared by both sides of the scale. It excludes zero and negative lengths, which SetLength
    // could not divide by or make sense of.
    static const QmStored length = Between(1e-9, 1e9);
    static const DgTable<C> table(
        {.number = 1952, .title = u"DG_PRINT", .help = 24},
        {{Group, 101, u"DG_PRN_DEVICE"},
         {Label, 102, u"DG_PRN_NAME"},
         {Label, 103, [](const C&) { return Printer->name; }, Beside, Wide},
         {Label, 104, u"DG_PRN_RES"},
         {Label, 105, &C::DescribeResolution, Beside, Wide},
         {Label, 106, u"DG_PRN_PAPERSIZE"},
         {Label, 107, &C::DescribePaper, Beside, Wide},
         {Label, 108, u"DG_PRN_PRINTABLE"},
         {Label, 109, &C::DescribePrintable, Beside, Wide},
         {Label, 110, u"DG_PRN_MARGINS"},
         {Label, 111, &C::DescribeMargins, Beside, Wide},
         {Button, 112, u"DG_PRN_CHANGE", &C::ChangePrinter},
         {End},
         {Box},
         {Group, 120, u"DG_PRN_AREA"},
         {Choice, AreaList, DgValue{&C::GetArea, &C::SetArea}, DgListOf{&C::ListAreas}, &C::HasToPick, First},
         {Button, PickButton, u"DG_PRN_PICK", Beside, GreyIf(&C::HasNoWindow)},
         {End},
         {Group, 151, u"DG_PRN_OFFSET"},
         {Check, 152, u"DG_PRN_CENTER", DgValue{&C::IsCentered, &C::SetCentered}},
         {Label, 0, u"X :"},
         {Edit, 153, DgDecimals<2>, DgValue{&C::GetOffset<&S::offset_x>, &C::SetOffset<&S::offset_x>},
          GreyIf(&C::IsCentered)},
         {Label, 154, &C::GetUnitName, Beside},
         {Label, 0, u"Y :"},
         {Edit, 155, DgDecimals<2>, DgValue{&C::GetOffset<&S::offset_y>, &C::SetOffset<&S::offset_y>},
          GreyIf(&C::IsCentered)},
         {Label, 156, &C::GetUnitName, Beside},
         {End},
         {End},
         {Box, 0, Beside},
         {Group, 141, u"DG_PRN_SCALE"},
         {Check, 145, u"DG_PRN_SCALEFIT", DgValue{&C::IsFit, &C::SetFit}},
         {Label, 142, u"DG_PRN_SCALE2"},
         {Edit, 143, AsReal,
          DgValue{[](const C& c) { return c.print.printed_length; }, &C::SetLength<&S::printed_length>}, length,
          GreyIf(&C::IsFit)},
         {Label, 0, u"=", Beside},
         {Edit, 144, AsReal,
          DgValue{[](const C& c) { return c.print.drawing_length; }, &C::SetLength<&S::drawing_length>}, length, Beside,
          GreyIf(&C::IsFit)},
         {Check, 146, u"DG_PRN_SCALELW", DgPart(&C::print, &S::scale_lineweights)},
         {End},
         {Label, 161, u"DG_PRN_NCOPIES"},
         {Edit, 162, AsWhole, DgPart(&C::print, &S::copies)},
         {Check, 163, u"DG_PRN_NOCOLOR", DgPart(&C::print, &S::all_black)},
         {End},
         {Button, PreviewButton, u"DG_PRN_PREVIEW"},
         {DefaultButton, IDOK, u"DG_OK"}});
    C choice{view.page->print, &view};
    // The unit follows the user's options and not what was stored with the view. It is set before
    // the dialog shows or converts any length.
    choice.print.inches = Options->print_in_inches;
    ViewNameScale(choice.print);
    view.Refresh();
    // Brings the area and the fit up to date with the view before the first display.
    choice.Follow();
    const int button = DgRun(table, choice, owner, view.drawing);
    // The view may have been deleted while the dialog was open, so the tag is checked before its
    // page is touched. That counts as cancelled, and the settings are lost.
    if (!button || !view.GetTag()) return PrintCancelled;
    // Stored for a preview or a pick as well, so the choices made so far are there when the dialog
    // is opened again.
    view.page->print = choice.print;
    // Whatever is neither preview nor OK means picking: both the pick button and the list of areas
    // end up here.
    return button == PreviewButton ? PrintPreviewed : button == IDOK ? PrintNow : PrintPickWindow;
}
