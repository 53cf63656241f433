// viewport.h: windows of a layout through which the model is seen.
#pragma once

#include "database/block.h"
#include "database/entity_value.h"

class QmDbLayer;

/// The frame lies on the paper, the centre in the model.
struct QmViewportValue {
    CGeRect frame{0, 0, 10, 10};
    CGePoint center;
    /// Units of the model to one of the paper.
    double scale = 1;
    double angle = 0;
};

/// An entity flag: the user can't change the scale.
constexpr QmEntFlag EntFixedScale = EntOfKind;

/// The handle that is hot goes to a point. With `preview` only the handles as they would be are written there. False when
/// none is hot.
bool EntDragHandle(QmActVport& entry, const CGePoint& to, CGePoint* preview);

class QmDbViewport : public QmDbValued<QmViewportValue> {
public:
    /// The user edits its view in place; see `QmDbBlock::ActivateViewport`.
    bool active = false;

    QmDbViewport(QmDbBlock* block, uint64_t id) : QmDbValued(block, EntViewport, id) {}

    void SetFrame(const CGeRect& box);
    /* These two keep the size, the next two the other side. */
    void SetLeft(double x);
    void SetBottom(double y);
    void SetRight(double x) { PutFrame({frame.xmin, frame.ymin, x, frame.ymax}, 3707); }
    void SetTop(double y) { PutFrame({frame.xmin, frame.ymin, frame.xmax, y}, 3708); }
    /// A size of 0 or less is ignored, and so is such a scale.
    void SetWidth(double value);
    void SetHeight(double value);
    void SetView(const CGePoint& at, double units, double twist);
    void SetViewCenter(const CGePoint& at) { SetView(at, scale, angle); }
    void SetViewCenterX(double x) { SetViewCenter({x, center.y}); }
    void SetViewCenterY(double y) { SetViewCenter({center.x, y}); }
    void SetViewScale(double units) { SetView(center, units, angle); }
    void SetViewAngle(double twist) { SetView(center, scale, twist); }
    void SetFixedScale(bool on);
    /// Around all of the model that is seen.
    CGeRect GetModelBox() const;

    /* Layers that are frozen here. It is for the host to know. */

    std::vector<QmDbLayer*> GetFrozenLayers() const;
    bool IsLayerFrozen(const QmDbLayer& layer) const;
    void FreezeLayer(const QmDbLayer& layer);
    void ThawLayers();

    void PutValue(const QmEntValue& kept) override;
    void SwapValue(QmEntValue& kept) override;
    /// Only on paper.
    QmDbEntity* CloneTo(QmDbBlock& target) const override {
        return target.type == BlockPaper ? QmDbValued::CloneTo(target) : nullptr;
    }
    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    bool QueryState(int32_t question, int32_t& answer) const override;

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    /// The middle, then the corners from the lower left one clockwise.
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& to, double turn, bool final) override;

    /* These act on the frame, which stays upright. */
    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& about, double turn) override;
    void Stretch(const CGePoint& by) override { Move(by); }

private:
    /// Some may have been deleted meanwhile.
    std::vector<uint64_t> frozen_layers;

    void PutFrame(const CGeRect& box, int32_t property);
    /// Its handles in the model go with it while it is being edited.
    void MoveHandles();
    void Tell(int32_t property);
};
