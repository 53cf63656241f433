// view.h: how a part of a drawing is shown: the transform, the aids for drawing, the display list. All of it is defined
// in view/.
#pragma once

#include "database/page.h"
#include "database/record.h"
#include "database/snap.h"
#include "database/table.h"
#include "display/list.h"
#include "display/strokes.h"
#include "geometry/box.h"
#include "geometry/vertices.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class CGeArc;
class CGeInsertLink;
class QmDbBlock;
class QmDbEntity;
class QmGrip;
struct KwOptions;
struct QmDrawingHeader;
struct QmPaintCtx;

enum QmViewColor : int32_t { ColorBackground = 1, ColorCursor = 2, ColorForeground = 3 };

/// Which part of a drawing is shown, and on which pixels.
struct CDorvaFrame {
    /// What the user asked to see, and what the pixels in fact cover.
    CGeRect view_box, visible_box;
    /// Nothing outside the limits is shown.
    bool has_limits = false;

    /// Drawing units; equal in x and y and always positive.
    double units_per_pixel = 1;
    /// The drawing point at the top left pixel.
    double origin_x = 0, origin_y = 0;
    int32_t pixel_x = 0, pixel_y = 0;
    double pixel_width = 0, pixel_height = 0;
    /// The pixels are a part of a larger picture, in which nothing else may be drawn on.
    bool explicit_origin = false;

    /// Visible boxes, the latest last.
    std::vector<CGeRect> history;
};

/// What bends the cursor's point on its way.
struct CDorvaAids {
    bool grid_on = true, grid_snap_on = false, ortho_on = false;
    CGePoint grid_origin, grid_step{1, 1};
    int32_t bold_step_x = 10, bold_step_y = 10;
    QmOsnapSettings osnap;
    QmPolarSettings polar;
};

/// What a copy of a view takes over.
struct CDorvaSettings : CDorvaFrame, CDorvaAids {
    CGeRect limits;
    CGePoint limits_low, limits_high;
    /// Of a view record; shared by copies of it. Null for a view that has no page.
    QmPageSetup* page = nullptr;
    /// The colours and point marks; without it those of the options.
    const QmDrawingHeader* header = nullptr;
    bool show_lineweights = true;
    bool show_block_base = false;
    CGePoint block_base;
};

/// Everything but the name and the block of a view: commands and previews work on copies of it.
class CDorvaView : public CDorvaSettings {
public:
    static constexpr size_t MaxHistory = 100;

    /// What events name it by; null for a copy.
    void* handle = nullptr;
    QmDrawing* drawing = nullptr;
    /// While a host draws in answer to a mouse event, and whether it does.
    HDC default_dc = nullptr;
    mutable bool host_draws = false;
    CDispList list;

    explicit CDorvaView(const QmDrawingHeader* colors) { header = colors; }
    CDorvaView(const CDorvaView& other) : CDorvaSettings(other) { explicit_origin = false; }
    ~CDorvaView() = default;
    CDorvaView& operator=(const CDorvaView&) = delete;

    bool IsLayout() const { return page && page->IsLayout(); }

    CDispTransform GetTransform() const {
        return CDispTransform::FromCorner({pixel_x, pixel_y}, {origin_x, origin_y}, units_per_pixel);
    }
    POINT WorldToPixel(double x, double y) const { return PointToPixel({x, y}); }
    POINT PointToPixel(const CGePoint& point) const { return GetTransform().ToPixel(point); }
    CGePoint PixelToPoint(POINT pixel) const { return GetTransform().ToWorld(pixel); }
    RECT GetPixelRect() const;
    CGePoint GetViewCenter() const { return view_box.GetCenter(); }
    double GetPickboxSize() const;

    void SetPixelRect(int32_t left, int32_t top, int32_t right, int32_t bottom, bool is_explicit);
    void SetPixelSize(int32_t width, int32_t height);
    void UpdateTransform();
    void SetViewBox(const CGeRect& box);
    const CGeRect& GetShownBox() const { return visible_box.IsZero() ? view_box : visible_box; }

    /// For drawing elsewhere in between.
    CDorvaFrame SaveState() const { return *this; }
    void RestoreState(CDorvaFrame saved) { static_cast<CDorvaFrame&>(*this) = std::move(saved); }

    void Zoom(double factor, const CGePoint* about);
    void ZoomIn(const CGePoint* about);
    void ZoomOut(const CGePoint* about);
    void ZoomRect(double x1, double y1, double x2, double y2);
    void ZoomBox(const CGeRect& box);
    void ZoomExtents(bool with_base_point);
    bool ZoomSelection();
    void ZoomLimits();
    void ZoomPrevious();
    void Pan(double dx, double dy);
    void PanStep(int32_t direction);
    void OnScroll(bool vertical, int32_t code, int32_t position, bool track);
    void ScaleViewBox(double factor);

    /// Equal tags in a row, other than 0, leave one entry.
    void PushHistory(int32_t tag);
    void ClearHistory() { history.clear(); }

    void SetLimits(const CGePoint& low, const CGePoint& high);
    void SetHasLimits(bool on);

    uint32_t GetColor(int32_t role, bool paper = false) const;

    /// False when waiting input has ended it.
    bool Paint(const QmPaintCtx& request);
    /// Everything in the list, with the pen and brush that are selected. What was made once can be shown wherever the
    /// mouse is: moved, turned and, by one factor, scaled.
    bool DrawPreview(HDC dc, const CGeInsertLink* placed = nullptr);
    /// What is selected, with the pen for what is dragged.
    bool DrawDrag(HDC dc);

    /* Over the painted view, with the pen that is selected. A null context stands for `default_dc`. */

    void DrawCross(HDC dc, const CGePoint& at) const;
    void DrawLine(HDC dc, const CGePoint& a, const CGePoint& b) const;
    void DrawRect(HDC dc, const CGeRect& rect) const;
    /// Through the first 16380 points.
    void DrawPolyline(HDC dc, const CGePoint* points, size_t count, bool closed) const;
    void DrawArc(HDC dc, const CGeArc& arc) const;
    /// Single pixels, one in seven. A ray goes on to the edge of the view.
    void DrawDottedLine(HDC dc, const CGePoint& a, const CGePoint& b, uint32_t color) const;
    void DrawDottedRay(HDC dc, const CGePoint& from, const CGePoint& through, uint32_t color) const;
    /// A dotted line in the foreground colour that goes on to the edge, behind both points unless it is a ray.
    void DrawGuideLine(HDC dc, const CGePoint& a, const CGePoint& b, bool ray) const;

    /// Of everything that is shown.
    const CGeRect& GetExtents() const { return list.GetExtents(); }
    bool GetSelExtents(CGeRect& box) const;
    bool GetEntityExtents(const QmDbEntity& entity, CGeRect& box) const;
    void ClearDisplay() { list.Clear(); }

    QmDbEntity* PickEntity(const CGeRect& box, bool interior);
    std::vector<QmDbEntity*> PickInWindow(const CGeRect& box, bool crossing, bool interior) const;
    std::vector<QmDbEntity*> PickInPolygon(const CGeVertexList& polygon, bool crossing) const;

    /// Moves the point onto what it snaps to, of the given kinds: an intersection in the aperture, or what the entities
    /// there offer nearest. Answers the kind, or 0.
    uint32_t FindSnap(CGePoint& point, double aperture, uint32_t modes, const CGePoint* base);
    /// Moves the point onto a ray from the base point that it is near to, or with `crossing` to where that meets an
    /// entity. Leaves it set only when it does.
    bool PolarTrack(CGePoint& point, double tolerance, const CGePoint& base, const CGePoint* previous, bool& crossing);
    bool SnapToGrid(CGePoint& point) const;

    /* These tell the host. */

    void SetAids(const CDorvaAids& aids);
    void SetGridOn(bool on);
    void SetGridSnapOn(bool on);
    void SetOsnapOn(bool on);
    void SetPolarOn(bool on);
    void SetOrthoOn(bool on);

    void SetGridStep(const CGePoint& step) { grid_step = step; }
    void SetGridOrigin(const CGePoint& origin);
    void SetBoldStepX(int32_t n);
    void SetBoldStepY(int32_t n);

private:
    bool KeepsToLimits() const;
    void ApplyLimits();
    void MoveTo(const CGeRect& box);
    void TellOf(int32_t property);
    /// A box around another one, or for one without a size, around its place.
    CGeRect Surround(CGeRect box, double factor) const;
    /// A colour of the drawing, or without one of the options.
    uint32_t GetScreenColor(uint32_t QmDrawingHeader::*own, uint32_t KwOptions::*common) const;
    HDC OrHostDC(HDC dc) const {
        if (dc) return dc;
        host_draws = true;
        return default_dc;
    }
    /// A request to draw the list as the view shows it.
    CDispDrawParams GetDrawing(HDC dc) const;
    CDispStrokes GetStrokes(HDC dc) const;
    void DrawPaper(HDC dc) const;
    void DrawGrid(HDC dc) const;
    void DrawBasePoint(HDC dc) const;
    /// Around the paper of a layout, or under the model.
    uint32_t GetBackColor() const;
};

/// A view or a layout of a drawing. The first one shows the model; it has no name and cannot be deleted.
class QmDbView : public QmDbTableRecord, public CDorvaView {
public:
    using QmDbTableRecord::drawing;

    QmDbBlock* block = nullptr;
    const bool fixed;
    std::u16string last_command, command_history, last_prompt;
    /// For a command that goes on where the last one ended.
    CGePoint last_point;
    double last_direction = 0;
    /// The loader of old files converts the block to millimetres once.
    bool scale_on_load = false;
    int32_t host_value = 0;

    QmDbView(QmDrawing* drawing, bool layout, bool fixed);

    QmDbView* GetNext() const { return static_cast<QmDbView*>(next); }

    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;
    bool IsFixed() const override { return fixed; }

    void SetPaper(const QmPaperSize& paper);
    /// For changes of limits, grid and paper: they are saved, but the host does not hear of them.
    void Arrange(const std::function<void()>& change);
    /// Paper cannot be bound to a view of the model, nor the model to a layout.
    bool SetBlock(QmDbBlock* value, bool regen);
    void UpdateBasePoint();
    /// Make the display groups of all entities, or of one, anew.
    bool RegenAll();
    bool Regen(QmDbEntity& entity);
    /// The same for many; some may be gone.
    void Regen(const std::vector<QmDbEntity*>& changed);
    /// Drops all display groups. `Refresh` makes them anew.
    void ForgetDisplay();
    /// Before the view is painted or asked what lies where.
    void Refresh() {
        if (stale) RegenAll();
    }
    bool IsHiddenName() const;

    /// Draws the point to the nearest grip, but for those near another point. False when there is none.
    bool SnapToGrip(CGePoint& point, const CGePoint* apart_from, double tolerance) const;
    /// Makes the grip nearest to the point hot, with all that lie on it, tells the host of them and answers the first.
    QmGrip* HitGrips(const CGePoint& point, double tolerance);

private:
    std::unique_ptr<QmPageSetup> own_page;
    bool stale = false;
};

class QmDbViewTable : public QmDbTableOf<QmDbView, TableView> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// A free name: "Layout1" for a layout, "Model2" for a model view, or with `star` one that is not shown.
    std::u16string MakeViewName(bool layout, bool star) const;
    /// No name makes one, and so does "*". Null when the name is taken. Without a block the view shows the model.
    QmDbView* AddView(std::u16string_view name, QmDbBlock* block);
    QmDbView* NewForLoad();
    /// With the last view of a layout's block goes the block.
    bool Delete(QmDbTableRecord* record) override;
    QmDbView* FindByBlock(const QmDbBlock* block) const;
};
