// figure.h: what all kinds of entity have in common whose geometry is one plain value of geometry/.
#pragma once

#include "database/block.h"

#include <cmath>
#include <cstring>
#include <type_traits>

/// `Kind` is the entity, `Shape` its geometry. The kind adds its record in files, its properties, snaps, grips and looks.
template <class Kind, class Shape, QmEntType type>
class QmDbFigure : public QmDbEntity, public Shape {
    static_assert(std::is_trivially_copyable_v<Shape>);

public:
    QmDbFigure(QmDbBlock* block, uint64_t id) : QmDbEntity(block, type, id) {}

    const Shape& GetShape() const { return *this; }
    void SetShape(const Shape& shape) { static_cast<Shape&>(*this) = shape; }

    QmDbEntity* CloneTo(QmDbBlock& target) const override { return target.AddEntity(MakeAlike(&target, *this)); }

    // Through a value of its own: members of the kind may lie in the padding behind the shape.
    size_t SaveState(void* buffer, size_t size) const override {
        const Shape shape = *this;
        if (size >= sizeof shape) std::memcpy(buffer, &shape, sizeof shape);
        return sizeof shape;
    }
    void RestoreState(const void* buffer, size_t size) override {
        Shape shape;
        if (size < sizeof shape) return;
        std::memcpy(static_cast<void*>(&shape), buffer, sizeof shape);
        SetShape(shape);
    }

    void Move(const CGePoint& by) override {
        Shape::Move(by.x, by.y);
        Reshaped();
    }
    void Scale(const CGePoint& base, double sx, double sy) override {
        Shape::Scale(base, sx, sy);
        Reshaped();
    }
    void Rotate(const CGePoint& center, double angle) override {
        Shape::Rotate(center, angle);
        Reshaped();
    }
    void Mirror(const CGePoint& a, const CGePoint& b) override {
        Shape::Mirror(a, b);
        Reshaped();
    }
    void Stretch(const CGePoint& by) override { Move(by); }

    /// For shapes that have a parallel.
    bool Offset(double distance, std::vector<QmDbEntity*>& made) override {
        if constexpr (requires(Shape & shape) { shape.Offset(distance); }) {
            Shape parallel = *this;
            return block && std::isfinite(distance) && parallel.Offset(distance) &&
                   AddPiece(MakeAlike(block, parallel), made);
        }
        return false;
    }

private:
    static Kind* MakeAlike(QmDbBlock* block, const Shape& shape) {
        auto* made = new Kind(block, 0);
        made->SetShape(shape);
        return made;
    }
};
