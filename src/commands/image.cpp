// image.cpp: IMAGE shows the pictures of the drawing, and places one of them.
#include "commands/fill_in.h"
#include "commands/table.h"
#include "database/drawing.h"
#include "raster/image_ref.h"

namespace {

// Lets the user look through the pictures of the drawing and, on request, places a reference to
// the active one. Start runs the first dialog and goes on to the fill-in base only for an
// insertion. AskAll then takes place and resolution from a second dialog, and what is left open
// there is pointed at through Steps. SetPlace and SetCorner write straight into the new reference,
// from which ShowFrame draws. The new entity and its image are looked up again after dialogs and
// changes, as either can be gone by then.
class ImageCommand : public QmFillInCommand {
public:
    explicit ImageCommand(QmWindow& window) : QmFillInCommand(window, EntImageRef, Steps) {}

    /// Who only looks at the pictures changes nothing.
    bool Start(int32_t parameter) override {
        const QmDrawing* const drawing = window.GetDrawing();
        const bool inserts = DgImages(window.hwnd, *window.GetDrawing()) == ImagesInsert;
        // The window can show another drawing once the dialog closes, so the old pointer is only
        // compared, not followed.
        return inserts && window.GetDrawing() == drawing && FindImage() && QmFillInCommand::Start(parameter);
    }
    void OnRButtonDown(const CGePoint&) override { Stop(); }

private:
    static const QmCmdStep Steps[2];
    QmImageChoice choice;  // stays for the next run

    QmDbImage* FindImage() const { return window.GetDrawing()->images->GetActive(); }

    bool AskAll() override {
        choice.on_screen = open;
        if (!DgInsImage(window.hwnd, *FindImage(), choice) || !FindNew() || !FindImage()) return false;
        open = choice.on_screen;
        GetNew<QmDbImageRef>().SetImage(FindImage());
        // The host hears of it.
        if (!FindNew()) return false;
        GetNew<QmDbImageRef>().SetBorder(false);
        if (!FindNew() || !GetNew<QmDbImageRef>().GetImage()) return false;
        // Width 0 marks a size still to be pointed at. Otherwise 600 columns at a resolution of
        // 300 give 2 * Inch.
        Place(open & SizeOnScreen ? 0 : GetColumns() / choice.resolution * Inch);
        return true;
    }
    CGePoint GetPlace() const override { return choice.at; }

    double GetColumns() const { return GetNew<QmDbImageRef>().GetImage()->GetColumns(); }
    // A picture without rows or columns counts as square, which keeps the division in Place away
    // from 0.
    double GetAspect() const {
        const double rows = GetNew<QmDbImageRef>().GetImage()->GetRows();
        return rows && GetColumns() ? GetColumns() / rows : 1;
    }
    /// In its proportions.
    void Place(double width) {
        auto& image = GetNew<QmDbImageRef>();
        QmImagePlace place = image.GetValue();
        place.at = choice.at;
        place.width = width;
        place.height = width / GetAspect();
        image.SetValue(place);
    }
    bool SetPlace(const CGePoint& at) {
        if (!GetNew<QmDbImageRef>().GetImage()) return false;
        choice.at = at;
        Place(GetNew<QmDbImageRef>().GetValue().width);
        return true;
    }
    /// It touches the box on one side, and reaches over it on the other.
    bool SetCorner(const CGePoint& at) {
        const double across = std::fabs(at.x - choice.at.x), up = std::fabs(at.y - choice.at.y);
        if (!GetNew<QmDbImageRef>().GetImage() || across == 0 || up == 0) return false;
        // With an aspect of 2, a cursor 100 across and 80 up gives max(100, 160) = 160, so the
        // frame is 160 by 80.
        Place(std::max(across, up * GetAspect()));
        return true;
    }
    void ShowFrame(const CGePoint&) {
        constexpr int pixels = 8;
        const QmImagePlace& place = GetNew<QmDbImageRef>().GetValue();
        // While the size is still open the width is 0, and there is no frame to draw yet.
        if (!(place.width > 0 && place.height > 0)) return;
        DrawRect(place.GetExtents());
        CDispStrokes(GetRubber(), GetView().GetTransform(), GetView().GetShownBox()).DrawGrid(place, pixels);
    }
    /// The next one can be as large.
    void Done() override {
        const auto& image = GetNew<QmDbImageRef>();
        // Turns the calculation in AskAll round: 600 columns placed 3 * Inch wide leave a
        // resolution of 200 for the next run.
        if (image.GetValue().width > 0 && image.GetImage() && GetColumns())
            choice.resolution = GetColumns() / image.GetValue().width * Inch;
        QmFillInCommand::Done();
    }
};

const QmCmdStep ImageCommand::Steps[2] = {
    {ForOpen(PlaceOnScreen), u"IMG_INSPNT", &ImageCommand::SetPlace, &ImageCommand::ShowFrame},
    {ForOpen(SizeOnScreen, 2), u"IMG_SCALE", &ImageCommand::SetCorner, &ImageCommand::ShowFrame},
};

}  // namespace

QmCommand* CmdMakeImage(QmWindow& window) { return new ImageCommand(window); }
