// export.cpp: which part of a view becomes a picture file, and of how many pixels.
#include "commands/dialogs.h"
#include "database/view.h"
#include "dialogs/dialog.h"
#include "foundation/engine.h"
#include "foundation/paths.h"
#include "foundation/questions.h"
#include "foundation/text.h"
#include "raster/libraries.h"

#include <algorithm>
#include <cmath>

namespace {

// A working copy of the parameters that the controls read and write. The caller's own stay
// untouched until the dialog ends with a button.
struct Export : QmRasterExportParams {
    QmDbView* view;

    Export(const QmRasterExportParams& params, QmDbView& view) : QmRasterExportParams(params), view(&view) {
        // Takes the rectangle from the view for the region that was handed in, so that the size
        // shown at first fits it.
        SetRegion(region);
    }

    int32_t GetRegion() const { return region; }
    void SetRegion(int32_t chosen) {
        region = chosen;
        // Without a tag only the choice is stored and the rectangle stays. It also stays for
        // Window, where it is the one that the caller brought along.
        if (!view->GetTag()) return;
        if (region == Extents) rect = view->GetExtents();
        if (region == Display) rect = view->GetShownBox();
    }
    bool HasNoWindow() const { return region != Window; }

    /// Drawing units count as millimetres.
    double GetDots() const { return resolution * Inch; }
    // Inverse of GetDots: resolution is kept in pixels per drawing unit, the field shows dots per
    // inch.
    void SetDots(double dots) { resolution = dots / Inch; }
    std::u16string DescribeSize() const {
        const auto to_pixels = [this](double side) {
            // Rounds to the nearest pixel, halves upwards: a side of 2.5 at resolution 3 gives 7.5
            // and so 8. The upper bound keeps huge products within what an int32_t can hold.
            return static_cast<int32_t>(std::clamp(std::floor(side * resolution + 0.5), 0.0, 2e9));
        };
        return KwTranslateFormat(u"DG_BMP_SIZE", to_pixels(rect.GetWidth()), to_pixels(rect.GetHeight()));
    }

    std::u16string GetFile() const { return file; }
    void SetFile(const std::u16string& name) { file = CutText(name, MaxFile); }
    void Browse(DgDialog& dialog) {
        // The dialog starts in the folder of the present name, or in the last one used when the
        // name has none.
        const std::u16string types = ImgSaveFilter(), folder = KwGetFileFolder(file, false);
        KwFileQuestion question{dialog.window, types, folder.empty() ? KwEngine().last_folder : folder, file};
        question.extension = ImgSaveExtension();
        if (KwSaveFileDialog(question)) SetFile(question.file);
    }
};

}  // namespace

QmExportAnswer DgBmpExport(HWND owner, QmDbView& view, QmRasterExportParams& params) {
    using enum ControlKind;
    using E = Export;
    constexpr int pick = 115;
    // One binding serves all three radio buttons. Each stands for the value in its DgIs.
    static const DgValue region{&E::GetRegion, &E::SetRegion};
    static const DgTable<E> table({.number = 1905, .title = u"DG_BMPEXPORT", .help = 25, .place = DgFrame::OnScreen},
                                  {{Label, 101, u"DG_BMP_FILE"},
                                   {Edit, 102, DgValue{&E::GetFile, &E::SetFile}, SIZE{50, 0}, Wide},
                                   {Button, 130, u"...", Beside, &E::Browse},
                                   {Group, 104, u"DG_BMP_AREA"},
                                   {Radio, 110, u"DG_BMP_ALL", region, DgIs{E::Extents}},
                                   {Radio, 111, u"DG_BMP_DISP", region, DgIs{E::Display}},
                                   {Radio, 112, u"DG_BMP_WIN", region, DgIs{E::Window}},
                                   {Button, pick, u"DG_BMP_PICK", Beside, GreyIf(&E::HasNoWindow)},
                                   {End},
                                   {Label, 124, u"DG_BMP_RES"},
                                   {Edit, 125, AsReal, DgValue{&E::GetDots, &E::SetDots}},
                                   {Label, 127, &E::DescribeSize, Wide}});
    // Has to come before Export is built, whose constructor already reads the extents or the shown
    // box.
    view.Refresh();
    Export edited(params, view);
    // Written as a negation so that NaN is replaced too. The default gives one pixel of the
    // picture for each pixel of the view: 0.25 units per pixel become a resolution of 4.
    if (!(edited.resolution > 0)) edited.resolution = 1 / view.units_per_pixel;
    const int button = DgRun(table, edited, owner, view.drawing);
    if (!button) return ExportCancelled;
    // Copies only the part that Export inherits. This happens for the pick button as well, so the
    // name and resolution are still there after a window was picked.
    params = edited;
    return button == pick ? ExportPickWindow : ExportNow;
}
