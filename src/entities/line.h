// line.h: the straight segment of a drawing.
#pragma once

#include "database/entity.h"
#include "geometry/line.h"

class QmDbLine : public QmDbEntity, public CGeLine {
public:
    /// Carried for the host; no computation in the plane uses them.
    double start_z = 0, end_z = 0;

    QmDbLine(QmDbBlock* block, uint64_t id) : QmDbEntity(block, EntLine, id) {}

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const char16_t* GetTypeName() const override { return u"Line"; }
    QmDbEntity* CloneTo(QmDbBlock& target) const override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    size_t SaveState(void* buffer, size_t size) const override;
    void RestoreState(const void* buffer, size_t size) override;
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& point, double angle, bool final) override;
    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& center, double angle) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Stretch(const CGePoint& by) override;
    bool Offset(double distance, std::vector<QmDbEntity*>& made) override;

    void SetStart(const CGePoint& point) { Store(start, point, 3132); }
    void SetEnd(const CGePoint& point) { Store(end, point, 3133); }
    void SetStartX(double value) { Store(start.x, value, 3121); }
    void SetStartY(double value) { Store(start.y, value, 3122); }
    void SetStartZ(double value) { Store(start_z, value, 3123); }
    void SetEndX(double value) { Store(end.x, value, 3124); }
    void SetEndY(double value) { Store(end.y, value, 3125); }
    void SetEndZ(double value) { Store(end_z, value, 3126); }
    /// These two keep the start.
    void SetAngle(double value) {
        CGeLine::SetAngle(value);
        Changed(3130);
    }
    void SetLength(double value) {
        CGeLine::SetLength(value);
        Changed(3131);
    }
};
