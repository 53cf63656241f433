// block_ref.h: references, which insert a block without copying what is in it.
#pragma once

#include "database/block.h"
#include "database/entity_value.h"
#include "foundation/list.h"

class QmDbAttrib;

/// Where the block's base point lies, and how the block is scaled along its own axes, and turned.
struct QmInsertion {
    CGePoint point;
    double scale_x = 1, scale_y = 1, angle = 0;
};

class QmDbBlockRef : public QmDbValued<QmInsertion> {
public:
    /// A reference that would show more, or that lies deeper in others, is only a frame.
    static constexpr double MostShown = 10'000'000;
    static constexpr int MostLevels = 100;

    /// Of the block. Its own as long as it is not bound, and also when no block has it.
    uint64_t block_id = 0;

    QmDbBlockRef(QmDbBlock* block, uint64_t id) : QmDbValued(block, EntBlockRef, id) {}

    /// Null as long as the reference is not bound. Then all that depends on the block is 0, false or empty.
    QmDbBlock* GetReferencedBlock() const override { return inserted; }
    bool HasAttributes() const { return HasInserted(BlkHasAttributes); }
    bool HasUniformScale() const { return HasInserted(BlkUniformScale); }
    /// From the block to where the reference stands, and on through those that it stands in.
    CGeInsertLink GetLink(const CGeInsertLink* outer = nullptr) const;
    /// Whether it is more than a frame.
    bool ShowsBlock(const CGeInsertLink* outer) const;

    /// Chooses another block; the attributes begin with its default values. False when it would stand in itself.
    bool SetBlock(QmDbBlock* value);
    bool SetReferencedBlock(QmDbBlock* value) override;
    bool ResolveIds() override;

    void SetInsertPoint(const CGePoint& to) { Put(point, to, 3542); }
    void SetInsertX(double x) { Put(point.x, x, 3532); }
    void SetInsertY(double y) { Put(point.y, y, 3533); }
    /// Scales that are next to nothing, or beyond all measure, are refused.
    static bool CanScale(double scale) { return GeTolerance < std::fabs(scale) && std::fabs(scale) < 1e9; }
    bool SetScale(double x, double y) { return PutScales(x, y, 3535); }
    bool SetUniformScale(double value) { return SetScale(value, value); }
    bool SetScaleX(double value) { return PutScales(value, scale_y, 3536); }
    bool SetScaleY(double value) { return PutScales(scale_x, value, 3537); }
    void SetAngle(double value) { Put(angle, GeNormalizeAngle(value), 3540); }

    /* Attributes. Their places are those in the block. */

    QmDbAttrib* GetFirstAttrib() const;
    QmDbAttrib* GetAttrib(size_t index) const;
    /// The first one with the tag, in any letter case.
    QmDbAttrib* FindAttrib(std::u16string_view tag) const;
    /// The definition in the block that an attribute follows; null when there is none.
    QmDbAttrib* FindDefinition(std::u16string_view tag) const;
    QmDbAttrib* AddAttrib(std::u16string_view tag, std::u16string_view value);
    QmDbAttrib* AddAttribFromDef(const QmDbAttrib& source);
    /// Those without a definition go, those that lack are added; the others keep their values and follow their
    /// definitions in all but the overrides. With `record` all that differs becomes an override.
    void SyncAttribs(bool record);
    void SyncAttributes() override { SyncAttribs(false); }

    void Retire() override;
    void CopyValue(const QmDbEntity& source) override;
    QmDbEntity* CloneTo(QmDbBlock& target) const override;
    void CopyRefs(const QmDbEntity& source, QmDrawing& target) override;
    void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const override;
    bool UsesTextStyle(const QmDbTextStyle* style) const override;

    /// With the places of the attributes.
    std::unique_ptr<QmEntValue> TakeValue() const override;
    void PutValue(const QmEntValue& kept) override;
    void SwapValue(QmEntValue& kept) override;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;

    const QmPropTable<QmDbEntity>& GetProps() const override;
    /// With a row for each attribute.
    int GetPropCount() const override;
    bool GetPropDesc(int row, QmPropDesc& desc) const override;
    bool GetPropValue(int32_t id, std::u16string& text) const override;
    bool SetPropValue(int32_t id, std::u16string_view text) override;

    bool GetSnapPoint(QmSnapRequest& request) override;
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    void Update() override;
    /// The point, the direction, and each attribute that can be moved.
    bool GetGrip(int index, QmGrip& grip) const override;
    bool PutGrip(int index, const CGePoint& to, double turn, bool final) override;

    void Move(const CGePoint& by) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    void Rotate(const CGePoint& center, double turn) override;
    void Mirror(const CGePoint& a, const CGePoint& b) override;
    void Transform(const CGeInsertLink& placement) override;
    void Stretch(const CGePoint& by) override { Move(by); }
    bool Explode(std::vector<QmDbEntity*>& made) override;

private:
    struct Kept;

    QmDbBlock* inserted = nullptr;
    CKwList attributes;

    bool HasInserted(QmBlockFlag flag) const { return inserted && (inserted->flags & flag); }
    bool CanInsert(const QmDbBlock& value) const;
    void Bind(QmDbBlock* value);
    bool PutScales(double x, double y, int32_t property);
    void DropAttrib(QmDbAttrib& attrib);
    void DropAttribs();
    /// The attribute that a grip stands for.
    QmDbAttrib* GetGripAttrib(int index) const;
    void RegenFrame(CDorvaView& view, const CGeInsertLink& link);
    void RegenAttribs(CDorvaView& view, const CGeInsertLink& link, bool preview);
};
