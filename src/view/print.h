// print.h: views on paper.
//
// What is printed begins at its offsets from the edges of the part of the paper that can be printed on. Both follow the
// sheet when it is turned: the first one runs along its shorter side.
#pragma once

#include "database/page.h"
#include "morvelant_windows.h"

#include <string>
#include <vector>

class QmDbView;
class QmWindow;

/// A part of the view, with nothing of what its page says of where and how large. Without a device context, our own
/// printer takes it. False without a printer, with a scale that makes no sense, or when the printer did not take it all.
bool ViewPrintRegion(QmDbView& view, HDC dc, const CGeRect& rect, double offset_x, double offset_y, double scale);
/// On our own printer as the view's page says, and nothing beside its rectangle. `files` gets that of each copy.
bool ViewPrint(QmDbView& view, std::vector<std::u16string>& files);

/* For our own printer: what its paper and the part that can be printed on cover of the drawing. */

CGeRect ViewGetPreviewPaperBox(const QmPrintSettings& print);
CGeRect ViewGetPreviewPrintableBox(const QmPrintSettings& print);
/// The part of a layout's own paper that can be printed on.
CGeRect ViewGetLayoutPrintableBox(const QmPageSetup& page);

/// What is to be printed, as the chosen area says; for none it chooses one.
void ViewTakePrintArea(QmPrintSettings& print, const QmDbView& view);
/// What length of the drawing the printed length stands for.
void ViewNameScale(QmPrintSettings& print);
/// The largest scale, and the middle of the paper, where the settings ask for that.
void ViewFitPrint(QmPrintSettings& print);

/// Over the window's picture: the paper, what can be printed on, and what is printed.
void ViewDrawPrintPreview(const QmWindow& window, HDC dc);
