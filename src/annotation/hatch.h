// hatch.h: areas filled with a pattern or a colour.
#pragma once

#include "annotation/hatch_fill.h"
#include "entities/figure.h"
#include "geometry/box.h"

#include <optional>

/// Where a hatch lies.
struct QmHatchArea : QmHatchLoops {
    void Move(double dx, double dy);
    void Rotate(const CGePoint& center, double angle);
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);

    /// All zero for less than three points.
    CGeRect GetExtents() const;
    /// Of the outline, each part as heavy as it is long.
    CGePoint GetCentroid() const;
    /// Less than three points are none.
    void AddLoop(const std::vector<CGePoint>& loop);
};

/// It either has points of its own, or follows closed entities of its block; then it goes where they go.
class QmDbHatch : public QmDbFigure<QmDbHatch, QmHatchArea, EntHatch> {
public:
    static constexpr size_t MaxName = 63, MaxLines = 100, MaxPoints = 32000, MaxLoops = 1000;

    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    void CopyValue(const QmDbEntity& source) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    /// Takes the outline of the entities anew, and fills it.
    void Update() override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& center, double angle) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    bool Explode(std::vector<QmDbEntity*>& made) override;

    /* The entities that it follows. */

    bool ResolveIds() override;
    void LoseBoundary() override;
    void FollowAgain() override;
    void DropDeleted() override;
    /// False when it is no closed shape, or there are too many.
    bool AddBoundaryEntity(QmDbEntity& entity);
    bool Follows() const { return associative && !followed.empty(); }

    /* The pattern. */

    bool IsSolid() const { return solid; }
    const QmHatchPattern& GetPattern() const { return pattern; }
    /// "CUSTOM" for one without a name.
    std::u16string GetPatternName() const;
    bool IsCustom() const { return !solid && pattern_name.empty() && !pattern.empty(); }
    void SetSolid();
    /// From a file by name. False when it isn't there; then the old one stays.
    bool LoadPattern(std::u16string_view file, std::u16string_view name);
    /// From a definition. A text without any leaves a solid hatch, and is false.
    bool ParsePattern(std::u16string_view text);
    bool SetPatternScale(double value);
    void SetPatternAngle(double value);
    /// From a file by name, or without one from a definition, which "SOLID" is as well. False changes nothing else.
    bool SetPattern(std::u16string_view file, std::u16string_view name, double scale, double angle);

    /* Given by the host, piece by piece. Each answers false where it is out of order, or there are too many. */

    void StartPattern();
    bool AddPatternLine(const QmHatchPatternLine& line);
    void EndPattern();
    void StartArea();
    bool AddPoint(const CGePoint& point);
    bool EndLoop();
    void EndArea();

private:
    std::u16string pattern_name;
    QmHatchPattern pattern;
    double pattern_scale = 1, pattern_angle = 0;
    /// As it was asked for: the one in use fits the area.
    double wanted_scale = 1;
    bool solid = true;
    /// A new one is ready to follow entities.
    bool associative = true;
    /// Kept in files for others; nothing here looks at them.
    uint8_t style = 0, pattern_type = 1;

    /// Also while it has stopped to, because one of them is erased.
    std::vector<QmDbEntity*> followed;
    /// Of those, while a drawing is read.
    std::vector<uint64_t> followed_ids;
    std::vector<CGeLine> strokes;
    /// Updated while the block was previewing: the strokes may be old.
    bool was_tried = false;
    /// What the host is about to give.
    bool takes_lines = false, takes_points = false;
    /// Points of the loop that is not ended yet.
    uint32_t open_points = 0;
    /// The one that hosts read by its properties.
    uint32_t shown_line = 0;

    template <class Edit>
    void EditArea(Edit edit);
    void Refill() { flags |= EntNeedsUpdate; }
    void Fill();
    void FillIfTried();
    QmHatchPatternLine GetShownLine() const;
    bool ShowLine(int32_t index);
    void ShowOutline(CDorvaView& view, const CGeInsertLink* chain, bool filled);
    void SetPatternName(std::u16string_view name);
    bool Follow(QmDbEntity& entity);
    /// None when an entity no longer bounds anything.
    std::optional<QmHatchArea> FindOutlines() const;
    /// Where it is by now: entities may have moved since it was last shown.
    QmHatchArea GetArea() const;
    void TakeOutlines();
    void StopFollowing();
};
