// image_ref.h: images as they stand in a block.
#pragma once

#include "database/image.h"
#include "display/image.h"
#include "entities/figure.h"

/// The rectangle of a picture. It is never seen from behind: a mirrored one is turned instead.
struct QmImagePlace : DispPlace {
    QmImagePlace() { width = height = 1; }

    /// From the lower left corner along the left side and on around it, corners and middles of sides in turn; 8 is the
    /// middle.
    static constexpr int Points = 9, TopLeft = 2, TopRight = 4, BottomRight = 6, Center = 8;
    CGePoint GetPoint(int index) const;

    void Move(double dx, double dy) { at.Move(dx, dy); }
    void Rotate(const CGePoint& about, double by);
    void Scale(const CGePoint& base, double sx, double sy);
    void Mirror(const CGePoint& a, const CGePoint& b);
    /// Drags a point to where the other one lies. Corners keep the proportions, sides change one size.
    void Drag(int index, const CGePoint& to);
};

class QmDbImageRef : public QmDbFigure<QmDbImageRef, QmImagePlace, EntImageRef> {
public:
    using QmDbFigure::QmDbFigure;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    void CopyValue(const QmDbEntity& source) override;
    void CopyRefs(const QmDbEntity& source, QmDrawing& target) override;
    void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;

    /// Null for none, which is shown as an empty frame.
    QmDbImage* GetImage() const { return image; }
    void SetImage(QmDbImage* value);
    /// The image is about to be deleted.
    void ForgetImage() { image = nullptr; }
    bool HasPicture() const { return image && image->bitmap.HasPixels(); }

    CGePoint GetCenter() const { return GetPoint(Center); }
    void SetPosition(const CGePoint& point) { Put(at, point, 3564); }
    void SetX(double x) { Put(at.x, x, 3552); }
    void SetY(double y) { Put(at.y, y, 3553); }
    void SetCenter(const CGePoint& point) { SetPosition(at + point - GetCenter()); }
    void SetCenterX(double x) { SetCenter({x, GetCenter().y}); }
    void SetCenterY(double y) { SetCenter({GetCenter().x, y}); }
    /// These refuse negative sizes.
    bool SetWidth(double value) { return SetSize(width, value, 3556); }
    bool SetHeight(double value) { return SetSize(height, value, 3557); }
    void SetAngle(double value) { Put(angle, GeNormalizeAngle(value), 3561); }
    void SetBorder(bool on);

    /// Drawing units to a pixel; 0 where there are no pixels. They can be set only while the picture is there.
    double GetScaleX() const;
    double GetScaleY() const;
    bool IsUniform() const;
    bool SetScale(double value);
    bool SetScaleX(double value);
    bool SetScaleY(double value);

private:
    QmDbImage* image = nullptr;
    bool border = true;
    /// Kept in files for others; nothing here looks at it.
    bool shadow = false;

    bool SetSize(double& size, double value, int32_t property);
};
