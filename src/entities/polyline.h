// polyline.h: chains of lines and arcs, and curves that follow a chain of vertices.
#pragma once

#include "entities/chain.h"

class CGeVertexList;
class QmSnapChoice;
struct GeFillet;

class QmDbPolyline : public QmDbChainOf<QmDbPolyline, CGePolyline, EntPolyline> {
public:
    using QmDbChainOf::QmDbChainOf;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    void Update() override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;
    /// Done also when the polyline is too narrow for it, and nothing is made.
    bool Offset(double distance, std::vector<QmDbEntity*>& made) override;
    bool OffsetDistanceTo(const CGePoint& point, double& distance) const override;

    /// A curve through the vertices is closed by a copy of the first one.
    void SetClosed(bool on) override;
    void SetFitType(int32_t code);
    /// Of all segments; 0 for none.
    void SetConstWidth(double value);
    /// Without one that was given before, it is that of the current corner, or else of the first that is round.
    void SetHasConstRadius(bool on);
    void SetConstRadius(double value);
    void SetChamfer(bool on) { SetTrait(PlineChamfer, on, 3307); }
    void SetHasStartTangent(bool on) { SetTrait(PlineStartAngle, on, 3313); }
    void SetStartTangent(double angle);
    void SetHasEndTangent(bool on) { SetTrait(PlineEndAngle, on, 3315); }
    void SetEndTangent(double angle);
    /// Of the entity and all vertices.
    void SetElevation(double value);
    bool HasUniformZ() const;

    double GetLength() const;
    /// 0 for an open one.
    double GetArea() const;
    bool IsClockwise() const;

    /// With 3 to 100 corners that lie on a circle, or whose sides touch it.
    bool SetPolygon(int32_t corners, const CGePoint& center, bool inscribed, double size, double start);
    bool SetVertexList(const CGeVertexList& list);
    /// Rounds a corner between two straight segments by an arc of its own.
    bool CanFilletVertex(size_t index) const;
    bool FilletVertex(size_t index, double size);
    /// The arc that rounds a corner. False, and the corner itself, where there is none.
    bool GetRoundParams(size_t index, GeFillet& corner) const;
    /// Whether it is a rectangle.
    bool GetRectParams(CGePoint& center, double& across, double& along, double& angle) const;
    /// Of the chain that is drawn, closed; see `CGeVertexList::ClassifyPoint`.
    int ContainsPoint(const CGePoint& point) const;
    bool GetBoundary(CGeVertexList& outline) const;

    /// For hosts that want to walk along the curve. False when it has no more points than vertices.
    bool BuildSimpleVertices(bool on, int32_t steps);
    bool HasSimpleVertices() const override { return simple && simple->vertices.size() > 1; }
    QmVertex* GetSimpleVertex(size_t index) const override;

    const std::vector<CGePlineVertex>& GetVertices(bool of_curve) const override;
    size_t FindVertex(const QmVertex& vertex) const override;
    void Retire() override;

protected:
    void TellVertex(int32_t property) override { Reshaped(property); }
    void OnWidthChange(double width) override;

private:
    struct Simple {
        std::vector<CGePlineVertex> vertices;
        QmVertexHandles handles;
    };
    std::unique_ptr<Simple> simple;

    void Tell(int32_t property);
    void SetTrait(GePlineTrait trait, bool on, int32_t property);
    /// What is wide can't be filled.
    void ClearFill();
    void RegenWide(CDorvaView& view, const CGeInsertLink* chain);
    void SnapToPieces(const QmSnapRequest& request, QmSnapChoice& choice) const;
};
