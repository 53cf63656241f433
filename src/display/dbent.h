// dbent.h: all that display code knows of an entity and of its layer.
#pragma once

#include "morvelant_windows.h"

#include <cstdint>
#include <type_traits>

class CDispCanvas;
class CDispLinetype;
class CDispTransform;
class CGeLine;
class CGePoint;
class CGeRect;
class CGeVertexList;

class CDispLayer {
public:
    virtual bool IsOn() const = 0;
    virtual bool IsPrintable() const = 0;
    virtual bool IsCurrent() const = 0;
    virtual bool IsUnlocked() const = 0;

protected:
    ~CDispLayer() = default;
};

/// What is looked up for every entity in sight, as bits. `DispHidden` is not drawn; `DispNotShown` is not picked and
/// has no extents.
enum CDispState : uint8_t {
    DispErased = 1,
    DispHidden = 2,
    DispNotShown = 4,
    DispNotPrinted = 8,
    DispSelected = 16,
    /// Nobody counts the changes: the entity has to be asked each time.
    DispUncounted = 32,
    DispNotPicked = 64,
};

/// Counts the changes that can make any entity answer with another state. Until the next one display lists need not
/// ask.
extern uint32_t DispStateChanges;

/// A field on which such states depend: it counts its changes by itself, or those of some of its bits.
template <class T, uint32_t Bits = 0xFFFFFFFF>
class CDispCounted {
public:
    CDispCounted(T value = T()) : value(value) {}
    CDispCounted(const CDispCounted&) = default;
    operator T() const { return value; }
    T operator->() const { return value; }
    CDispCounted& operator=(T to) {
        if constexpr (std::is_pointer_v<T>)
            DispStateChanges += value != to;
        else
            DispStateChanges += ((value ^ to) & Bits) != 0;
        value = to;
        return *this;
    }
    CDispCounted& operator=(const CDispCounted& other) { return *this = other.value; }
    CDispCounted& operator|=(T bits) { return *this = value | bits; }
    CDispCounted& operator&=(T bits) { return *this = value & bits; }
    CDispCounted& operator^=(T bits) { return *this = value ^ bits; }

private:
    T value;
};

/// Colours, linetypes and lineweights are the ones to draw with: ByLayer and ByBlock are resolved already. `shown` is
/// the entity itself, or the outermost block reference that shows it. A part code picks one of several parts of an
/// entity that have colours of their own.
class CDispDbEnt {
public:
    static constexpr uint32_t NoGroup = 0xFFFFFFFF;
    /// Where the entity's group stands in the display list that showed it last; others look there first.
    mutable uint32_t group_hint = NoGroup;

    virtual bool IsErased() const = 0;
    bool IsNotErased() const { return !IsErased(); }
    virtual bool IsShown() const = 0;
    virtual bool IsHidden(const CDispDbEnt& shown) const = 0;
    virtual bool IsNotPrinted(const CDispDbEnt& shown) const = 0;
    virtual bool IsSelected() const = 0;
    bool IsNotSelected() const { return !IsSelected(); }
    /// The same as bits of `CDispState`.
    virtual uint8_t GetState() const {
        const auto bit = [](bool on, CDispState state) { return on ? state : 0; };
        return static_cast<uint8_t>(bit(IsErased(), DispErased) | bit(IsHidden(*this), DispHidden) |
                                    bit(!IsShown(), DispNotShown) | bit(IsNotPrinted(*this), DispNotPrinted) |
                                    bit(IsSelected(), DispSelected) | DispUncounted);
    }

    virtual uint16_t GetTypeCode() const = 0;
    virtual uint64_t GetId() const = 0;
    /// Null when the line is continuous. The scale is the entity's own in either case.
    virtual CDispLinetype* GetLinetype(double& scale, const CDispDbEnt& shown) const = 0;
    /// The border colour is left out when null is given for it.
    virtual uint32_t GetColor(uint32_t* border, int32_t part, const CDispDbEnt& shown) const = 0;
    /// Pixels, or with `raw` hundredths of a millimetre.
    virtual int32_t GetLineweight(int32_t part, bool raw, const CDispDbEnt& shown) const = 0;
    virtual CDispLayer* GetLayer() const = 0;

    virtual bool IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) = 0;
    /// Answers nothing but question 1 of a viewport: whether its view is being edited.
    virtual bool QueryState(int32_t question, int32_t& answer) const = 0;

    /* For entities that draw and test themselves. */

    virtual void Draw(const CDispCanvas&) {}
    virtual bool HitFence(const CGeVertexList&) { return false; }
    virtual bool HitRect(const CGeRect&, const CDispTransform&) { return false; }
    virtual bool InsideRegion(const CGeVertexList&) { return false; }
    virtual bool HitPoint(const CGePoint&) { return false; }
    virtual bool UsesPen() const { return false; }
    virtual bool UsesBrush() const { return false; }
    virtual bool IsFilled() const { return false; }

protected:
    ~CDispDbEnt() = default;
};
