// ecw_image.h: aerial photographs in ECW files, which know where in the world they belong.
#pragma once

#include "database/entity.h"
#include "geometry/box.h"
#include "raster/ecw.h"

/// It lies where its file says, so that it can't be moved, edited or copied.
class QmDbECW : public QmDbEntity {
public:
    static constexpr size_t MaxFileName = 255;

    QmDbECW(QmDbBlock* block, uint64_t id) : QmDbEntity(block, EntEcw, id) {}

    /// False when the file can't be opened; then the place stays what it was.
    bool OpenFile(std::u16string_view path);

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    QmDbEntity* CloneTo(QmDbBlock&) const override { return nullptr; }
    const QmPropTable<QmDbEntity>& GetProps() const override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    /// The corners, only to be seen.
    bool GetGrip(int index, QmGrip& grip) const override;

    void Draw(const CDispCanvas& canvas) override;
    bool HitRect(const CGeRect& rect, const CDispTransform& picture) override;
    bool HitPoint(const CGePoint& point) override;
    bool IsFilled() const override { return true; }
    bool UsesPen() const override { return true; }

    void SetBorder(bool on) { Store(border, on, 3614); }
    double GetPixelSizeX() const { return info.columns ? width / info.columns : 0; }
    double GetPixelSizeY() const { return info.rows ? height / info.rows : 0; }

private:
    ImgEcwView file;
    std::u16string file_name;
    CGePoint position;
    double width = 1, height = 1;
    bool border = true;
    QmEcwFile info{};

    CGeRect GetBox() const { return {position, position + CGePoint(width, height)}; }
};
