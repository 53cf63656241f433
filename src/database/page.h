// page.h: the paper of a layout and how it is printed.
#pragma once

#include "geometry/box.h"

#include <cstdint>
#include <string>
#include <vector>

class CKwStream;

/// In millimetres.
constexpr double Inch = 25.4;

/// Millimetres; the width is the shorter side whichever way the paper is turned.
struct QmPaperSize {
    /// Of a standard sheet; 0 for any other size.
    int32_t code = 0;
    bool landscape = false;
    double width = 0, height = 0;

    bool operator==(const QmPaperSize&) const = default;
};

enum QmPrintArea : int32_t { PrintDisplay = 1, PrintExtents = 2, PrintWindow = 3, PrintPaper = 4 };

struct QmPrintSettings {
    CGeRect rect{0, 0, 100, 100};
    double offset_x = 0, offset_y = 0;
    /// Millimetres on paper for one drawing unit.
    double scale = 1;
    bool scale_lineweights = false;
    bool fit = true;
    bool center = true;
    bool inches = false;
    /// The scale as a dialog shows it.
    double printed_length = 1, drawing_length = 1;
    /// One of `QmPrintArea`, or 0 until it is first chosen.
    int32_t area = 0;
    int32_t copies = 1;
    bool all_black = false;
};

/* All that follows is defined in view/. */

class QmPageSetup {
public:
    /// 1 inches, 4 millimetres.
    int32_t units = 4;
    const bool is_layout;
    QmPrintSettings print;
    QmPaperSize paper;
    double origin_x = 0, origin_y = 0;

    explicit QmPageSetup(bool layout);
    bool IsLayout() const { return is_layout; }
    bool Save(CKwStream& stream) const;
    bool Load(CKwStream& stream);
};

QmPaperSize ViewPaperDefault();
/// An unknown code leaves the paper as it is.
void ViewGetPaperSize(QmPaperSize& paper, int32_t code);
/// The sheet with these sides within a tenth of a millimetre, else one with just these sides.
QmPaperSize ViewFindPaperSize(double width, double height);
/// As hosts choose it: a sheet by its code and which way it is turned, or with 0 one by its sides. A negative code only
/// turns the paper. False when there is no such paper.
bool ViewChoosePaper(QmPaperSize& paper, int32_t code, bool landscape, double width, double height);
/// All standard sheets, upright.
std::vector<QmPaperSize> ViewListPapers();
std::u16string ViewGetPaperName(const QmPaperSize& paper);
CGeRect ViewGetPaperRect(const QmPaperSize& paper, double origin_x, double origin_y);
/// The paper in the layout's units.
CGeRect ViewGetPaperBox(const QmPageSetup& page);
std::u16string ViewGetPageSetupText(const QmPageSetup& page);
