// chain.h: what polylines and multilines have in common: entities that are a chain of vertices.
#pragma once

#include "entities/figure.h"
#include "entities/vertex.h"

/// Inside the engine vertices go by their index; hosts hold a `QmVertex`.
class QmDbChain : public QmDbEntity {
public:
    /// The vertex whose values the property window shows.
    size_t current = 0;

    using QmDbEntity::QmDbEntity;

    virtual const CGePolyline& GetLine() const = 0;
    size_t GetCount() const { return GetLine().vertices.size(); }
    size_t CountVertices() const override { return GetCount(); }
    /// With `simple` the points that a host has had made of the curve.
    virtual const std::vector<CGePlineVertex>& GetVertices(bool simple) const { return GetLine().vertices; }
    /// Null beyond the last one.
    QmVertex* GetVertex(size_t index) const;
    /// The points that a host has had made of the curve, which it walks through then instead.
    virtual bool HasSimpleVertices() const { return false; }
    virtual QmVertex* GetSimpleVertex(size_t index) const { return nullptr; }
    QmVertex* GetCurrent() const { return GetVertex(current); }
    /// The number of vertices, or more, for one that has gone.
    virtual size_t FindVertex(const QmVertex& vertex) const { return handles.Find(vertex); }
    void SetCurrent(int32_t index) {
        if (0 <= index && static_cast<size_t>(index) < GetCount()) current = static_cast<size_t>(index);
    }

    void AddVertex(const CGePlineVertex& vertex) { InsertVertex(GetCount(), vertex); }
    void InsertVertex(size_t before, CGePlineVertex vertex);
    /// Where the user asks for one: on the way to the next vertex, at most so far from this one. Answers its index.
    size_t InsertVertexAfter(size_t index, double most);
    /// The last vertex that is left can't be deleted.
    bool DeleteVertex(size_t index);
    void ClearVertices();
    void Reverse();
    virtual void SetClosed(bool on) = 0;

    /// These answer the number of vertices when there is none. The box has the point in its middle; a segment has to
    /// cross its border, and goes by the vertex before it.
    size_t FindVertexAt(const CGePoint& point, double half_size) const;
    size_t FindSegmentAt(const CGePoint& point, double half_size) const;

    void Retire() override;
    /// The vertices, and behind them the middles of the arcs.
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Stretch(const CGePoint& by) override;

protected:
    friend class QmVertex;

    CGePolyline& EditLine() { return const_cast<CGePolyline&>(GetLine()); }
    /// Tells of a change that is no property of the entity itself.
    virtual void TellVertex(int32_t property) = 0;
    virtual void OnWidthChange(double width) {}
    /// The drawing has to be saved, but nobody hears of it.
    void ChangedSilently();
    /// The last vertex follows one that has gone.
    void KeepCurrent() { current = std::min(current, GetCount() - 1); }

    mutable QmVertexHandles handles;

private:
    /// The arc that was asked for last, and the vertex before it.
    mutable struct {
        uint32_t version;
        size_t arc, vertex;
    } walk{};

    /// The vertex before the arc that a grip stands for.
    size_t FindArc(int index) const;
};

/// `Value` is a chain, or a struct that adds to it.
template <class Kind, class Value, QmEntType type>
class QmDbChainOf : public QmDbFigure<Kind, Value, type, QmDbChain> {
public:
    using QmDbFigure<Kind, Value, type, QmDbChain>::QmDbFigure;
    using QmDbChain::Reverse;

    const CGePolyline& GetLine() const final { return this->GetValue(); }
    void Stretch(const CGePoint& by) override { QmDbChain::Stretch(by); }

    std::unique_ptr<QmEntValue> TakeValue() const override {
        return std::make_unique<Kept>(this->GetValue(), this->version, this->Has(EntFilled));
    }
    void PutValue(const QmEntValue& kept) override {
        const size_t count = this->GetCount();
        this->SetValue(static_cast<const Kept&>(kept).value);
        this->SetFlag(EntFilled, static_cast<const Kept&>(kept).filled);
        this->version = kept.version;
        this->handles.Replace(0, count, this->GetCount());
        this->KeepCurrent();
        this->flags |= EntNeedsUpdate;
    }
    void KeepDifference(QmEntValue& before) const override {
        auto& kept = static_cast<Kept&>(before);
        kept.fills = kept.filled != this->Has(EntFilled);
        if (kept.first || kept.behind) return;
        auto& old = kept.value.vertices;
        const auto& now = this->vertices;
        const size_t most = std::min(old.size(), now.size());
        while (kept.first < most && old[kept.first] == now[kept.first]) ++kept.first;
        while (kept.first + kept.behind < most && *(old.rbegin() + kept.behind) == *(now.rbegin() + kept.behind))
            ++kept.behind;
        old = {old.begin() + kept.first, old.end() - kept.behind};
        kept.other_version = this->version;
    }
    void SwapValue(QmEntValue& other) override {
        auto& kept = static_cast<Kept&>(other);
        auto& now = this->vertices;
        const auto from = now.begin() + kept.first, to = now.end() - kept.behind;
        // What is kept becomes the whole chain again, and the other way round.
        std::vector<CGePlineVertex> stretch(from, to);
        this->handles.Replace(kept.first, stretch.size(), kept.value.vertices.size());
        now.insert(now.erase(from, to), kept.value.vertices.begin(), kept.value.vertices.end());
        kept.value.vertices.swap(now);
        std::swap(static_cast<Value&>(*this), kept.value);
        kept.value.vertices = std::move(stretch);
        this->KeepCurrent();
        if (const bool was_filled = this->Has(EntFilled); kept.fills)
            this->SetFlag(EntFilled, std::exchange(kept.filled, was_filled));
        // What was left out may have changed meanwhile: then this is not the old chain.
        if (!kept.other_version || kept.other_version == this->version) {
            if (kept.other_version) kept.other_version = kept.version;
            std::swap(this->version, kept.version);
        } else {
            this->ChangedSilently();
        }
        this->flags |= EntNeedsUpdate;
    }

private:
    /// Without the vertices at both ends that are the same before and after.
    struct Kept : QmEntValue {
        Value value;
        size_t first = 0, behind = 0;
        /// That of the chain which a difference leads back from; 0 for a whole one.
        uint32_t other_version = 0;
        /// Closing a chain may fill it, and opening it takes that away: only such an edit has a part in the fill.
        bool filled, fills = false;
        Kept(const Value& of, uint32_t at, bool filled) : value(of), filled(filled) { version = at; }
        size_t GetSize() const override {
            return sizeof *this + value.vertices.capacity() * sizeof value.vertices.front();
        }
    };
};
