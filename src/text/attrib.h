// attrib.h: attributes: texts of a block that each reference to it can give a value of its own.
#pragma once

#include "text/text.h"

class QmDbBlockRef;

enum QmAttribMode : uint32_t {
    AttInvisible = 0x1,
    AttConstant = 0x2,
    AttVerify = 0x4,
    AttPreset = 0x8,
    /// Has no grip in references.
    AttLockPosition = 0x10,
    AttMultiline = 0x20,
};

/// In a block it is a definition and shows its tag. A reference owns one for each definition, which shows the value and
/// follows the definition in all that is not overridden. Its place is the one in the block.
class QmDbAttrib : public QmDbText {
public:
    CDispCounted<uint32_t, AttInvisible> mode = 0;
    /// Upper case, without blanks. The value is `text`.
    std::u16string tag, prompt;
    /// Of the lines of a multi-line attribute, for dialogs. Not saved.
    double boundary_width = 0;
    /// Bits of `QmAttribOverride`. Not saved: they are recorded anew when a drawing was read.
    uint32_t overrides = 0;

    QmDbAttrib(QmDbBlock* block, uint64_t id, QmDbBlockRef* owner = nullptr);

    QmDbAttrib* GetNext() const { return static_cast<QmDbAttrib*>(next); }
    QmDbEntity* GetOwner() const override;
    /// Null for a definition, and when the block has no definition any more.
    const QmDbAttrib* GetDefinition() const;

    void SetMode(uint32_t value) { Store(mode, value, 3501); }
    void SetModeBit(QmAttribMode bit, bool on) { SetMode(on ? mode | bit : mode & ~bit); }
    void SetTag(std::u16string_view value);
    void SetPrompt(std::u16string_view value) { Store(prompt, std::u16string(value), 3504); }
    void SetValue(std::u16string_view value);

    /// Takes over all but the place in a list. A copy of a definition in the same block gets a tag of its own.
    void CopyFrom(const QmDbAttrib& source);
    /// Takes over what is not overridden, or with `record` notes as overridden what differs.
    void Follow(const QmDbAttrib& definition, bool record);
    void RecordOverrides(const QmDbAttrib& definition);

    void CopyValue(const QmDbEntity& source) override;
    QmDbEntity* CloneTo(QmDbBlock& target) const override;

    bool SaveData(CKwStream& stream) const override;
    bool LoadData(CKwStream& stream) override;
    const QmPropTable<QmDbEntity>& GetProps() const override;

    /// In a reference whatever the layer is. An invisible definition is seen, but not picked.
    bool IsShown() const override { return !(mode & AttInvisible) && (owner || QmDbText::IsShown()); }
    /// Definitions are not to be seen in references, nor attributes without theirs.
    void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) override;
    void Scale(const CGePoint& base, double sx, double sy) override;
    bool Explode(std::vector<QmDbEntity*>&) override { return false; }
    const QmTextIds& GetIds() const override;

protected:
    std::u16string GetShownText() const override { return std::u16string(CutText(owner ? text : tag, MaxText)); }

private:
    QmDbBlockRef* const owner;

    void MakeUniqueTag();
};
