// dbent.h: all that display code knows of an entity and of its layer.
#pragma once

#include <cstdint>

#include "morvelant_windows.h"

class CDispLinetype;
class CDispList;
class CGePoint;
class CGeRect;
class CGeVertexList;
class CGeLine;

class CDispLayer {
public:
    virtual bool IsOn() const = 0;
    virtual bool IsPrintable() const = 0;
    virtual bool IsCurrent() const = 0;
    virtual bool IsUnlocked() const = 0;

protected:
    ~CDispLayer() = default;
};

/// Colours and lineweights are the ones to draw with: ByLayer and ByBlock are resolved already. A part code picks one
/// of several parts of an entity that have colours of their own.
class CDispDbEnt {
public:
    /// Where the entity's group stands in the display list that showed it last; others look there first.
    mutable uint32_t group_hint = 0;

    virtual bool IsErased() const = 0;
    bool IsNotErased() const { return !IsErased(); }
    virtual bool IsShown() const = 0;
    virtual bool IsHidden() const = 0;
    virtual bool IsNotPrinted() const = 0;
    virtual bool IsSelected() const = 0;
    bool IsNotSelected() const { return !IsSelected(); }

    virtual uint16_t GetTypeCode() const = 0;
    virtual uint64_t GetId() const = 0;
    /// Null when the line is continuous. The scale is the entity's own in either case.
    virtual CDispLinetype* GetLinetype(double& scale) const = 0;
    /// The border colour is left out when null is given for it.
    virtual uint32_t GetColor(uint32_t* border, int32_t part) const = 0;
    /// Pixels, or with `raw` hundredths of a millimetre.
    virtual int32_t GetLineweight(int32_t part, bool raw) const = 0;
    virtual CDispLayer* GetLayer() const = 0;

    virtual void SetPickMark(bool on) = 0;
    virtual bool IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) = 0;
    /// Answers nothing but question 1 of a viewport: whether its view is being edited.
    virtual bool QueryState(int32_t question, int32_t& answer) const = 0;

    /* For entities that draw and test themselves. */
    virtual void Draw(HDC, CDispList&) {}
    virtual bool HitFence(const CGeVertexList&) { return false; }
    virtual bool HitRect(const CGeRect&, const CDispList&) { return false; }
    virtual bool InsideRegion(const CGeVertexList&) { return false; }
    virtual bool HitPoint(const CGePoint&) { return false; }
    virtual bool UsesPen() const { return false; }
    virtual bool UsesBrush() const { return false; }
    virtual bool IsFilled() const { return false; }

protected:
    ~CDispDbEnt() = default;
};
