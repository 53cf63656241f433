// entity.h: the base of everything that is drawn.
#pragma once

#include "database/host_data.h"
#include "display/dbent.h"
#include "foundation/events.h"
#include "foundation/object.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class CDorvaView;
class CGeInsertLink;
class CKwStream;
class QmDbBlock;
class QmDbLayer;
class QmDbLinetype;
class QmDbTableRecord;
class QmDbTextStyle;
class QmDrawing;
class QmGrip;
class QmPropDesc;
struct QmPropExchange;
template <class Root>
class QmPropTable;
template <class Root>
struct QmPropLine;
struct QmSnapRequest;

enum QmEntType : uint16_t {
    EntLine = 101,
    EntPolyline = 102,
    EntCircle = 103,
    EntArc = 104,
    EntBlockRef = 105,
    EntPoint = 107,
    EntXline = 108,
    EntEllipse = 109,
    EntText = 110,
    EntTextWin = 111,
    EntImageRef = 115,
    EntViewport = 116,
    EntRect = 118,
    EntAttrib = 120,
    EntEcw = 121,
    EntMText = 122,
    EntArcText = 123,
    EntHatch = 124,
    EntBezier = 125,
    EntFace = 126,
    EntMline = 127,
    EntDimRot = 131,
    EntDimAli = 132,
    EntDimOrd = 133,
    EntDimRad = 134,
    EntDimDia = 135,
    EntDimAng = 136,
    EntLeader = 137,
    EntRPlan = 141,
    EntTIN = 142,
    EntCustom = 1000,
};

/// Dimensions and leaders share a style, its colours and its lineweights.
inline bool IsDimension(uint16_t type) { return type >= EntDimRot && type <= EntLeader; }

enum QmEntFlag : uint32_t {
    EntErased = 0x1,
    EntReserved = 0x4,
    EntSelected = 0x8,
    EntFilled = 0x10,
    /// Only with it does the border colour mean anything.
    EntHasBorder = 0x20,
    EntHidden = 0x80,
    EntPickMark = 0x200,
    EntCopyMark = 0x400,
    /// Cannot be erased.
    EntProtected = 0x800,
    /// `Update` runs before the next regeneration.
    EntNeedsUpdate = 0x2000,
    EntExplodeMark = 0x4000,
    EntOldMark = 0x20000,
    /// A running command holds it and may still take it away: see `SetHeld`.
    EntHeld = 0x100000,
    /// Each kind gives it a meaning and a name of its own.
    EntOfKind = 0x1000000,
};

/// What was taken out of an entity to be put back; see entity_value.h. Only the entity's kind can look inside.
class QmEntValue {
public:
    /// Of the entity, when it had this value.
    uint32_t version = 0;

    virtual ~QmEntValue() = default;
    /// In bytes.
    virtual size_t GetSize() const = 0;
};

class QmDbEntity : public CKwObject, public CDispDbEnt {
public:
    /// Stands first, beside the links: whoever walks a block looks at it.
    CDispCounted<uint32_t, EntErased | EntSelected | EntHidden> flags;
    QmHostData xdata;
    /// Orders the entities of a block for the host. Not saved.
    uint64_t sort_key = 0;
    double z = 0;
    CDispCounted<QmDbLayer*> layer;
    QmDbLinetype* linetype = nullptr;
    /// The host's own identifier.
    int32_t key = 0;
    float ltscale = 1;
    int16_t lineweight = -1;
    /// Hatches of the block follow the entity's outline.
    bool bounds_hatch = false;
    uint32_t color = 0x80000000;
    uint32_t border_color = 0x80000000;
    // These two last: every change of the geometry, which lies behind them, needs them too.
    /// Another one after each change of the geometry. An old value brings its own back.
    uint32_t version = 0;
    QmDbBlock* const block;

    QmDbEntity(QmDbBlock* block, QmEntType type, uint64_t id);

    QmDbEntity* GetNext() const { return static_cast<QmDbEntity*>(next); }
    QmDbEntity* GetPrev() const { return static_cast<QmDbEntity*>(prev); }
    bool Has(QmEntFlag flag) const { return flags & flag; }
    void SetFlag(QmEntFlag flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
    /// Null for an entity without a block.
    QmDrawing* GetDrawing() const;
    const char16_t* GetTypeName() const;

    /* Each kind answers these for itself. */

    /// Writes and reads what follows the common record. False when the stream has failed.
    virtual bool SaveData(CKwStream& stream) const = 0;
    virtual bool LoadData(CKwStream& stream) = 0;
    /// For an entity of a kind we do not know: the code that a file gives it.
    virtual void SetFileCode(uint16_t code) {}
    /// Adds a copy of the geometry to the block; the common values are the caller's to copy. Null: cannot be copied.
    virtual QmDbEntity* CloneTo(QmDbBlock& target) const;
    /// Takes over all that another one of the same kind is, but the common values.
    virtual void CopyValue(const QmDbEntity& source) {}
    /// After a copy into another drawing: finds or makes the records there that the source refers to.
    virtual void CopyRefs(const QmDbEntity& source, QmDrawing& target) {}

    /// All values of the kind, typed and as rows; see property.h. The functions below answer from it.
    virtual const QmPropTable<QmDbEntity>& GetProps() const;
    /// Those that all kinds have, with ids below 3100.
    static const QmPropTable<QmDbEntity>& GetCommonProps();

    /// Rows of the property window; row 0 is the heading.
    virtual int GetPropCount() const;
    virtual bool GetPropDesc(int row, QmPropDesc& desc) const;
    virtual bool GetPropValue(int32_t id, std::u16string& text) const;
    virtual bool SetPropValue(int32_t id, std::u16string_view text);
    /// The value of a row of the kind, or of one that all entities have. False when the row can't be edited now.
    bool PutRow(const QmPropLine<QmDbEntity>& line, const QmPropExchange& value);
    /// Typed values by id, also those that all entities have.
    virtual bool GetTypedProp(int32_t id, QmPropExchange& value) const;
    virtual bool PutTypedProp(int32_t id, const QmPropExchange& value);

    /// For kinds with parts that have a colour or lineweight of their own.
    virtual uint32_t GetPartColor(int32_t part) const { return color; }
    virtual int32_t GetPartLineweight(int32_t part) const { return lineweight; }

    virtual bool GetSnapPoint(QmSnapRequest& request) { return false; }
    /// Adds what is to be seen to the current group of the view's display list. With a chain of insertions every point
    /// goes through it first; a preview may be rougher.
    virtual void Regen(CDorvaView& view, const CGeInsertLink* chain, bool preview) {}
    /// Derives anew what depends on other values.
    virtual void Update() {}
    void UpdateIfNeeded() {
        if (!Has(EntNeedsUpdate)) return;
        Update();
        SetFlag(EntNeedsUpdate, false);
    }

    /// The block that a reference inserts.
    virtual QmDbBlock* GetReferencedBlock() const { return nullptr; }
    /// Binds a reference to a block of its drawing, or with null to none. Its attributes keep the values that they have.
    /// False when the block would stand in itself.
    virtual bool SetReferencedBlock(QmDbBlock* inserted) { return false; }
    /// After a drawing was read: finds the block of a reference, or the outline of a hatch, whose entities get
    /// `bounds_hatch`. False when it is not there, which leaves the entity without a sense. Blocks that stand in
    /// themselves are for the caller to find; see `DbBreakCycles`.
    virtual bool ResolveIds() { return true; }
    /// The reference that an attribute belongs to. Null for all that stands in the list of its block.
    virtual QmDbEntity* GetOwner() const { return nullptr; }
    /// Makes a reference's attributes match the definitions in its block.
    virtual void SyncAttributes() {}
    /// Calls `visit` for the styles, blocks and images that the entity refers to besides its layer and linetype.
    virtual void ForEachRecord(const std::function<void(QmDbTableRecord*)>& visit) const {}
    /// Whether it has to be laid out anew when the style changes; null stands for any style.
    virtual bool UsesTextStyle(const QmDbTextStyle* style) const { return false; }
    /// One of those that a hatch follows is erased: it stays as it is, and follows them again once undo brings all back.
    virtual void LoseBoundary() {}
    virtual void FollowAgain() {}
    /// Lets go of other entities that are about to be deleted: those whose id is 0.
    virtual void DropDeleted() {}

    /* The geometry as a value; see entity_value.h. Null for a kind that cannot be edited. */

    virtual std::unique_ptr<QmEntValue> TakeValue() const { return nullptr; }
    virtual void PutValue(const QmEntValue& kept) {}
    virtual void SwapValue(QmEntValue& kept) {}
    virtual void KeepDifference(QmEntValue& before) const {}

    /// Of a chain; 0 for all that has no such number.
    virtual size_t CountVertices() const { return 0; }
    virtual bool GetGrip(int index, QmGrip& grip) const { return false; }
    /// `final` is clear while the user still drags.
    virtual bool PutGrip(int index, const CGePoint& point, double angle, bool final) { return false; }

    virtual void Move(const CGePoint& by) {}
    virtual void Scale(const CGePoint& base, double sx, double sy) {}
    virtual void Rotate(const CGePoint& center, double angle) {}
    virtual void Mirror(const CGePoint& a, const CGePoint& b) {}
    /// Moves what lies in the stretch windows of the block's selection.
    virtual void Stretch(const CGePoint& by) {}
    virtual void Transform(const CGeInsertLink& placement) {}
    /// Add entities to the block, which go into `made`; the entity itself stays. False when there is nothing to make.
    virtual bool Explode(std::vector<QmDbEntity*>& made) { return false; }
    virtual bool Offset(double distance, std::vector<QmDbEntity*>& made) { return false; }
    /// The distance at which an offset passes through the point. False when there is none, or the point lies on the entity.
    virtual bool OffsetDistanceTo(const CGePoint& point, double& distance) const { return false; }

    /* What follows is the same for all kinds. */

    /// The common record, and behind it the one of the kind.
    bool SaveBase(CKwStream& stream) const;
    bool LoadBase(CKwStream& stream);
    /// Whether a file can hold all numbers of the kind's own record.
    bool IsFinite() const;

    /// Copies with the common values into a block of the same drawing, through the insertion if one is given.
    QmDbEntity* CloneTransformed(QmDbBlock* target, const CGeInsertLink* link) const;
    /// Copies into a block of another drawing, where layer and linetype are found by name or made.
    QmDbEntity* CopyToDrawing(QmDbBlock& target) const;
    /// Colour, layer, linetype and the like of another entity, for the pieces that are made of it.
    void CopyAttribsFrom(const QmDbEntity& source, bool with_flags);
    /// Puts an entity that was made of this one into the block, with the same common values. Answers true.
    bool AddPiece(QmDbEntity* piece, std::vector<QmDbEntity*>& made) const;

    void SetKey(int32_t value);
    /// The same without telling anybody.
    void PutKey(int32_t value);
    void SetId(uint64_t value);
    void SetColor(uint32_t value);
    void SetBorderColor(uint32_t value);
    void SetLayer(QmDbLayer* value);
    void SetLinetype(QmDbLinetype* value);
    /// Takes 0.001 to 1000.
    bool SetLtScale(double value);
    void SetLineweight(int16_t value);
    void SetHasBorder(bool on);
    void SetFilled(bool on);
    void SetHidden(bool on);
    /// The host can refuse that an entity is erased.
    void SetErased(bool on);
    /// Protecting an erased entity brings it back.
    void SetProtected(bool on);
    void SetZ(double value);
    /// What a running command holds is not yet in the drawing: nobody else saves, copies, picks or edits it. Views show it
    /// only when it is selected, and so it stays: what has been pasted and needs a place. They take notice when its picture
    /// is made anew: asking all others costs time in a large drawing.
    void SetHeld(bool on);
    /// Neither erased nor held.
    bool IsInDrawing() const { return !(flags & (EntErased | EntHeld)); }
    /// Whether views have a picture of it.
    bool IsSeen() const { return IsInDrawing() || (flags & (EntErased | EntSelected)) == EntSelected; }

    /// Every setter ends with this: the drawing is modified, and the host hears of it and of the property; 0 stands
    /// for an edit that is no single one.
    void Changed(int32_t property = 0) {
        if (!block) return;
        MarkModified();
        if (HostEvents.PropChanged.callback || HostEvents.EntProp.callback) FireChanged(property);
    }
    /// What changes the geometry ends with this instead: hatches follow the outline.
    void Reshaped(int32_t property = 0) {
        NewVersion();
        // An attribute is a part of its reference.
        if (QmDbEntity* const owner = GetOwner()) owner->NewVersion();
        if (bounds_hatch) MarkHatches();
        Changed(property);
    }
    /// Runs an edit that answers whether it was done, and tells of it if the edit itself did not.
    template <class Edit>
    bool TellOf(Edit edit) {
        const uint32_t before = CountChanges();
        if (!edit()) return false;
        if (CountChanges() == before) Reshaped();
        return true;
    }
    /// Runs an edit of the geometry, which may answer whether it was done. One that leads beyond what numbers can hold is
    /// taken back, and the answer is false.
    template <class Edit>
    bool EditFinite(Edit edit) {
        const std::unique_ptr<QmEntValue> before = TakeValue();
        bool done = true;
        if constexpr (std::is_void_v<decltype(edit())>)
            edit();
        else
            done = edit();
        if (IsFinite()) return done;
        if (before) PutValue(*before);
        return false;
    }
    /// Stores a value and tells of it.
    template <class T>
    void Store(T& field, std::type_identity_t<const T&> value, int32_t property) {
        field = value;
        Changed(property);
    }

    /* For display code. */

    bool IsErased() const final { return flags & EntErased; }
    bool IsShown() const override;
    bool IsHidden(const CDispDbEnt& shown) const override;
    bool IsNotPrinted(const CDispDbEnt& shown) const override;
    bool IsSelected() const override { return flags & EntSelected; }
    /// The layer and the flags count their changes. A kind that answers by other values, too, must be `DispUncounted`.
    uint8_t GetState() const override {
        return (CDispDbEnt::GetState() & ~DispUncounted) | (flags & EntHeld ? DispNotPicked : 0);
    }
    uint16_t GetTypeCode() const override { return kind; }
    uint64_t GetId() const override { return id; }
    CDispLinetype* GetLinetype(double& scale, const CDispDbEnt& shown) const override;
    uint32_t GetColor(uint32_t* border, int32_t part, const CDispDbEnt& shown) const override;
    int32_t GetLineweight(int32_t part, bool raw, const CDispDbEnt& shown) const override;
    CDispLayer* GetLayer() const override;
    QmDbLayer* GetShownLayer(const QmDbEntity& shown) const;
    bool QueryState(int32_t question, int32_t& answer) const override;
    /// Defined in entities/.
    bool IntersectSegment(const CGeLine& segment, const CGeRect& box, CGePoint& point) override;

protected:
    /// Values that were kept before are no longer put back.
    void NewVersion() { version = ++last_version; }
    /// Without an event.
    void MarkModified();

private:
    static inline uint32_t last_version = 0;

    uint32_t CountChanges() const;
    void MarkHatches();
    void FireChanged(int32_t property);
};

/* Defined in entities/. */

/// The intersection of two entities nearest to the middle of the box and inside it.
bool DbIntersectNearestInBox(QmDbEntity& a, QmDbEntity& b, const CGeRect& box, CGePoint& point);
