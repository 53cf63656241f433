// canvas.h: one pass over a display list: where it draws, and what it shows of the objects.
#pragma once

#include "display/settings.h"
#include "display/strokes.h"

class CDispList;

class CDispCanvas : public CDispStrokes {
public:
    const CDispDrawParams& request;
    const DispDrawSettings& settings;
    DispPass pass;
    /// Whatever touches this can be in sight: the marks of points reach into the picture from outside.
    const CGeRect reach;
    /// How many dots of the device are as large as a pixel of the screen, in which marks and letters are measured.
    const double screen_pixel;

    explicit CDispCanvas(const CDispDrawParams& request);

    bool IsPanning() const { return request.pan && pass != DispPass::Drag; }
    bool ShowsFills() const { return pass != DispPass::Drag && (!request.pan || settings.pan_fills); }
    bool ShowsLinetypes() const { return pass != DispPass::Drag && (!request.pan || settings.pan_linetypes); }
    /// The colour of the screen or the paper for one of an object.
    uint32_t Resolve(uint32_t color) const {
        return request.print && request.print->all_black ? settings.foreground : settings.Resolve(color);
    }

    /// Ends a path that is an area, and paints it.
    void PaintPath(bool outline) const;
    /// The model as it is seen through a viewport: `center` in the middle, at so many units of it to one of the paper.
    void DrawModel(CDispList& model, const RECT& frame, const CGePoint& center, double scale, double twist) const;
};
