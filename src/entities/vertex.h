// vertex.h: the vertices of polylines and multilines as hosts hold them.
#pragma once

#include "foundation/object.h"
#include "geometry/polyline.h"

#include <type_traits>
#include <vector>

class QmDbChain;
template <class Root>
class QmPropTable;

/// Stands for a vertex, whose values are in the chain. It is made when somebody asks for it, and stays while other
/// vertices come and go.
class QmVertex : public CKwHandled {
public:
    QmDbChain& chain;
    /// One of the points that a host has had made of a curve. They cannot be changed.
    const bool simple;

    QmVertex(QmDbChain& chain, bool simple, size_t index)
        : CKwHandled(TagVertex), chain(chain), simple(simple), place(index) {}

    /// The number of vertices once this one has gone.
    size_t GetIndex() const;
    const CGePlineVertex& Get() const;
    /// Round the ends of a closed chain; null where there is none.
    const CGePlineVertex* GetNext() const;
    const CGePlineVertex* GetPrev() const;
    bool IsFirst() const { return GetIndex() == 0; }
    bool IsLast() const;
    /// Whether the next one, if there is any, is that at the start of its path.
    bool EndsPath() const;

    /* The setters answer false for a vertex that cannot be changed. */

    bool SetPoint(const CGePoint& point);
    bool SetX(double x);
    bool SetY(double y);
    bool SetZ(double z);
    bool SetEndOfPath(bool on);
    bool SetFixed(bool on);
    /// No segment begins at the last vertex of an open polyline: its bulge stays 0.
    bool SetBulge(double value);
    /// There is no corner at the ends of an open polyline, and none has a radius of its own where all have the same.
    bool SetRadius(double value);
    bool SetStartWidth(double width);
    bool SetEndWidth(double width);

    /* The segment behind the vertex. To change it moves the next vertex. */

    CGePoint GetDelta() const;
    double GetSegAngle() const { return GeAngleOfLine({}, GetDelta()); }
    double GetSegLength() const { return GeDistance({}, GetDelta()); }
    bool SetDeltaX(double dx);
    bool SetDeltaY(double dy);
    bool SetSegAngle(double angle);
    bool SetSegLength(double length);

    /* Its arc; 0 for a straight one, and for the segment that closes a path. */

    double GetArcAngle() const;
    double GetArcHeight() const;
    double GetArcLength() const;
    double GetArcRadius() const;
    bool SetArcAngle(double angle);
    bool SetArcHeight(double height);

private:
    friend class QmVertexHandles;

    /// Where it was when it was last looked for.
    mutable size_t place;

    /// A property of 0 is one that hosts don't hear of.
    template <class T>
    bool Put(T CGePlineVertex::*field, const std::type_identity_t<T>& value, int32_t property);
    bool SetWidth(double CGePlineVertex::*field, double width, int32_t property);
    bool MoveNext(const CGePoint& point);
};

/// What hosts read and write of a vertex by numbers.
const QmPropTable<QmVertex>& GetVertexProps();

/// The vertices of one chain that somebody has asked for.
class QmVertexHandles {
public:
    QmVertexHandles() = default;
    QmVertexHandles(const QmVertexHandles&) = delete;
    QmVertexHandles& operator=(const QmVertexHandles&) = delete;
    ~QmVertexHandles() { Replace(0, handles.size(), 0); }

    QmVertex& Get(QmDbChain& chain, bool simple, size_t index);
    size_t Find(const QmVertex& vertex) const;
    /// From the first one on, so many vertices have gone and so many others have come. Those in the same place go on.
    void Replace(size_t first, size_t gone, size_t come);
    void Reverse(size_t count);
    void Retire();

private:
    /// By index. Those at the end can be missing.
    std::vector<QmVertex*> handles;
    /// Whoever edits a chain goes along it.
    mutable size_t last_found = 0;
};
