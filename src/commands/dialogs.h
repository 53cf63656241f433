// dialogs.h: the dialogs that commands open, defined in dialogs/. Each answers false when the user cancelled it, and
// leaves what it edits as it was.
#pragma once

#include "foundation/color.h"
#include "view/window.h"

#include <optional>
#include <string>
#include <string_view>

class QmDbImage;
class QmDbRPlan;
struct QmBlockRequest;
struct QmInsertChoice;

/// Begins with the point, and shows it relative to the base point of the window, too.
bool DgInputCoord(QmWindow& window, CGePoint& point);
/// Asks in the same way how far something goes. False also for no way at all.
bool DgInputDisplacement(QmWindow& window, CGePoint& by);

/// One text of at most so many characters. The dialog opens there in the parent's client area, or in the middle of the
/// parent when the place is negative.
bool DgInputValue(HWND parent, POINT at, std::u16string_view title, std::u16string_view prompt, std::u16string& text,
                  size_t most);

/// Text of several lines, of at most so many characters. Else Enter does not begin a new line, but ends the dialog.
bool DgTextInput(HWND owner, std::u16string_view title, std::u16string& text, size_t most, bool has_lines);

/// A width and a height; the previous ones are shown beside them.
bool DgInputSize(HWND owner, CGePoint& size, const CGePoint& previous);

/// Also false for a drawing that can only be read. `view` has the colours of what is drawn in that of the layer.
bool DgColor(HWND owner, KwColor& color, QmDbView& view, bool allows_by_layer);

/// The curve at the current vertex of a road. What does not fit there changes nothing, but counts as confirmed, too.
void DgInputRPlanVertex(HWND owner, QmDbRPlan& road);

/// What a dialog can leave to the screen: the user shows it there afterwards. See fill_in.h.
enum QmOnScreen : uint32_t { PlaceOnScreen = 1, SizeOnScreen = 2, TurnOnScreen = 4, HeightOnScreen = 8 };

struct QmPolygonChoice {
    int32_t vertices = 3;
    CGePoint center;
    double radius = 1, rotation = 0;
    /// In the circle, else around it.
    bool inscribed = true;
    uint32_t on_screen = PlaceOnScreen | SizeOnScreen | TurnOnScreen;
};
bool DgPolygon(HWND owner, QmPolygonChoice& polygon);

/* These edit a new text. */

using DgNewText = bool(HWND owner, QmDbEntity& text, uint32_t& on_screen);
DgNewText DgText, DgTextWin, DgArcText, DgAttDef;

/// What an area is filled with.
struct HatDialogSettings {
    /// Of a pattern file, with what is said of it there; a name that is not there stands for one colour.
    std::u16string pattern_file, pattern;
    double angle = 0, scale = 1;
    /// Around what is to be filled.
    CGeRect box;
};
bool DgHatch(HWND owner, QmDrawing& drawing, HatDialogSettings& settings);
/// Only the pattern. Begins with the current one.
bool DgHatchPattern(HWND owner, QmDrawing& drawing, std::u16string& pattern);

struct QmLimits {
    bool on = false;
    CGePoint low, high;
};
/// With the last one, the view is to show its limits afterwards.
enum QmLimitsAnswer { LimitsCancelled, LimitsTaken, LimitsToZoom };
QmLimitsAnswer DgLimits(HWND owner, QmLimits& limits, QmDrawing* drawing);

/// Where a drawing is to be saved. Begins with its name.
bool DgSaveFile(HWND owner, std::u16string& file);
/// A drawing to be opened, in any format that there is a reader for.
bool DgOpenFile(HWND owner, std::u16string& file);
/// One of those that were opened last. The user may want another one, or a new drawing instead.
enum QmRecentAnswer { RecentCancelled, RecentChosen = 1, RecentBrowse = 105, RecentNew = 106 };
QmRecentAnswer DgRecent(HWND owner, std::u16string& file);
/// What a new drawing begins as, named as `KwGetTemplatePath` takes it; or "<NoTemplate>".
bool DgTemplate(HWND owner, std::u16string& file);

/// How the cursor's point is bent in a view. Without a page it opens at the one shown last.
enum QmDraftPage : int32_t { GridPage, PolarPage, SnapPage };
bool DgDraftSettings(HWND owner, const QmDbView& view, CDorvaAids& aids, std::optional<int32_t> page);

/// The libraries that read and write other formats.
void DgPlugins(HWND owner);
/// What the user prefers.
bool DgOptions(HWND owner, QmDrawing& drawing);

/// How a view is printed, in its page. Only what the answer needs is kept: who cancels keeps the old settings.
enum QmPrintAnswer { PrintCancelled, PrintNow, PrintPickWindow, PrintPreviewed };
QmPrintAnswer DgPrint(HWND owner, QmDbView& view);

/// A picture file of a view.
struct QmRasterExportParams {
    static constexpr size_t MaxFile = 250;
    enum Region : int32_t { Extents, Display, Window };

    /// The extension says what kind of file it is.
    std::u16string file;
    /// Pixels for one drawing unit; 0: as the view shows it.
    double resolution = 0;
    int32_t region = Display;
    /// What the region stands for.
    CGeRect rect;
};
enum QmExportAnswer { ExportCancelled, ExportNow, ExportPickWindow };
QmExportAnswer DgBmpExport(HWND owner, QmDbView& view, QmRasterExportParams& params);

/// The paper of a layout.
bool DgPageProp(HWND owner, QmPaperSize& paper, QmDrawing* drawing);

/// Where and how large a picture is placed.
struct QmImageChoice {
    CGePoint at;
    /// Pixels to an inch of the paper.
    double resolution = 300;
    uint32_t on_screen = PlaceOnScreen | SizeOnScreen;
};
bool DgInsImage(HWND owner, const QmDbImage& image, QmImageChoice& choice);

/// What is to become a block. With the last two the user has something to do in the drawing first.
enum QmDefineAnswer { DefineCancelled, DefineNow, DefinePickPoint, DefineSelect };
QmDefineAnswer DgBlockDef(HWND owner, QmDbBlock& space, QmBlockRequest& request);

/* These edit a drawing themselves, unless it can only be read. */

bool DgSelPtype(HWND owner, QmDrawing& drawing);
bool DgDrwUnits(HWND owner, QmDrawing& drawing);
void DgDrwInfo(HWND owner, QmDrawing& drawing);

/// The dimension styles of a drawing. What is changed stays also when the user cancels it.
bool DgDimStyles(HWND owner, QmDrawing& drawing);

/// The linetypes of a drawing: loads, edits and deletes them, and chooses the current one.
bool DgLinetypes(HWND owner, QmDrawing& drawing);
/// The same for its text styles.
bool DgTextStyles(HWND owner, QmDrawing& drawing);
/// Its multiline styles, and how new multilines are drawn.
bool DgMlStyles(HWND owner, QmDrawing& drawing);

/// The layouts of the drawing that a window shows: makes, deletes and renames them, changes their paper, and chooses the
/// one that the window shows.
bool DgLayouts(QmWindow& window);

/// The pictures of a drawing. The user can go on to place the current one.
enum QmImagesAnswer { ImagesClosed, ImagesInsert };
QmImagesAnswer DgImages(HWND owner, QmDrawing& drawing);

/// The blocks of a drawing: renames, deletes and describes them, copies more out of files, and chooses one, which becomes
/// the current one unless it is hidden. The user can go on to edit or to insert it, unless he only chooses.
enum QmBlocksAnswer { BlocksClosed, BlocksEdit = 1, BlocksInsert = 214 };
QmBlocksAnswer DgBlocks(HWND owner, QmDrawing& drawing, QmDbBlock*& chosen, bool only_chooses);
/// Which block is inserted, and how.
bool DgInsBlock(HWND owner, QmDrawing& drawing, QmInsertChoice& choice);
