// tin_entity.h: a terrain model in a drawing.
#pragma once

#include "database/entity.h"
#include "terrain/tin.h"

class QmDbTIN : public QmDbEntity, public CKwTIN {
public:
    static constexpr size_t MaxFileName = 255;

    /// While the user is to point at a triangle, also the inside of a terrain is picked.
    static inline bool picks_triangles = false;

    QmDbTIN(QmDbBlock* block, uint64_t id) : QmDbEntity(block, EntTIN, id) {}

    void Retire() override;
    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;
    /// A terrain is never copied.
    QmDbEntity* CloneTo(QmDbBlock&) const override { return nullptr; }

    /// Adds a file to the model. One that is not embedded is read again with the drawing, instead of being saved there.
    bool LoadFile(std::u16string_view file, bool embed);

    /* It is drawn from the model, each time what is in sight. */

    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    void Draw(const CDispCanvas& canvas) override;
    bool HitRect(const CGeRect& box, const CDispTransform& picture) override;
    bool IsFilled() const override { return picks_triangles; }
    bool HitPoint(const CGePoint& point) override { return FindTriangle(point); }
    bool UsesPen() const override { return true; }

private:
    std::u16string file_name;
    bool embedded = true;
};
