// viewport.h: a window of a layout through which the model is seen.
#pragma once

#include "display/object.h"

class CDispList;

class CDispVport : public CDispObj {
public:
    /// Shows `center` of the model in the middle, at so many units of the model to one of the paper.
    CDispVport(CDispDbEnt* entity, const CGeRect& frame, const CGePoint& center, CDispList* model, double scale,
               double twist)
        : CDispObj(DispVport, entity), frame(frame), center(center), model(model), scale(scale), twist(twist) {}

    void CalcExtents() override { SetExtents(frame); }
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    /// That is for its frame to say, which stands beside it.
    bool InsideRegion(const CGeVertexList&) const override { return true; }
    bool UsesPen() const override { return false; }

    /// Its view is being edited: a mark stands in place of the frame, but not in a file or on paper.
    bool IsMarked(const CDispCanvas& canvas) const;

private:
    CGeRect frame;
    CGePoint center;
    CDispList* model;
    double scale, twist;
};
