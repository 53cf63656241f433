// figure.h: what all kinds of entity have in common whose geometry is one shape of geometry/.
#pragma once

#include "database/block.h"
#include "database/entity_value.h"

#include <cmath>

/// `Kind` is the entity, `Shape` its geometry, or a struct that adds to it what no computation in the plane uses. The
/// kind adds its record in files, its properties, snaps, grips and looks.
template <class Kind, class Shape, QmEntType type, class Base = QmDbEntity>
class QmDbFigure : public QmDbValued<Shape, Base> {
public:
    QmDbFigure(QmDbBlock* block, uint64_t id) : QmDbValued<Shape, Base>(block, type, id) {}

    void Move(const CGePoint& by) override {
        Shape::Move(by.x, by.y);
        this->Reshaped();
    }
    void Scale(const CGePoint& base, double sx, double sy) override {
        Shape::Scale(base, sx, sy);
        this->Reshaped();
    }
    void Rotate(const CGePoint& center, double angle) override {
        Shape::Rotate(center, angle);
        this->Reshaped();
    }
    void Mirror(const CGePoint& a, const CGePoint& b) override {
        Shape::Mirror(a, b);
        this->Reshaped();
    }
    void Stretch(const CGePoint& by) override { Move(by); }

    /// For shapes that have a parallel.
    bool Offset(double distance, std::vector<QmDbEntity*>& made) override {
        if constexpr (requires(Shape & shape) { shape.Offset(distance); }) {
            Shape parallel = *this;
            if (!this->block || !std::isfinite(distance) || !parallel.Offset(distance)) return false;
            auto* piece = new Kind(this->block, 0);
            piece->SetValue(parallel);
            return this->AddPiece(piece, made);
        }
        return false;
    }
};
