// block.h: the records that own entities: model space, the layouts' paper and the blocks that references insert.
#pragma once

#include "database/entity.h"
#include "database/record.h"
#include "database/selection.h"
#include "database/undo.h"
#include "foundation/list.h"
#include "geometry/vertices.h"

#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

class QmDbImage;
class QmDbViewport;

enum QmBlockType : uint8_t { BlockModel = 1, BlockPaper = 2, BlockUser = 3 };

enum QmBlockFlag : uint32_t {
    /// A space, or a block whose name begins with "*".
    BlkAnonymous = 0x1,
    /// Filled during the copy that is under way; see `QmBlockCopy`.
    BlkFilled = 0x2,
    /// References to the block have to be refreshed.
    BlkChanged = 0x4,
    BlkCopied = 0x8,
    BlkUniformScale = 0x20,
    BlkHasReferences = 0x40,
    BlkHasAttributes = 0x80,
};

/// What happens to a block that a copied reference needs and the drawing has already.
enum QmBlockMode : int32_t { BlockKeep = 0, BlockReplace = 1, BlockAsk = 2 };

/// While one lives, a block of the drawing that was filled is not filled or asked for again. All that is copied is one
/// change, which the host hears of in the end.
class QmBlockCopy {
public:
    explicit QmBlockCopy(QmDrawing& drawing);
    ~QmBlockCopy();

private:
    QmDrawing& drawing;
    const uint32_t changes_before;
};

/// A viewport of a layout whose view is being edited in place.
class QmActVport {
public:
    /// A `QmDbViewport`.
    QmDbEntity* viewport = nullptr;
    /// In the model: the view's centre, the rotation handle, the four corners, the direction mark.
    CGePoint handles[7];
    int32_t hot = -1;

    bool Contains(const CGePoint& point) const;
    /// Each changes the viewport, or with `preview` only writes where the handles would be.
    void MoveTo(const CGePoint& point, CGePoint* preview);
    void RotateTo(const CGePoint& point, CGePoint* preview);
    void ScaleTo(const CGePoint& point, CGePoint* preview);
};

/// What stands in a block, sorted by what others ask for.
struct QmBlockContents {
    struct Insertion {
        QmDbBlock* block;
        /// References that are to be seen. There can be none left.
        uint32_t count;
    };
    std::vector<Insertion> insertions;
    /// Definitions, also erased ones.
    std::vector<QmDbEntity*> attributes;
    /// What is to be seen besides references.
    uint32_t others = 0;

    /// See `QmDbBlock::CountShown`, and when it was counted.
    double shown = 0;
    uint32_t shown_time = 0;
};

class QmDbBlock : public QmDbTableRecord {
public:
    QmBlockType type;
    double base_x = 0, base_y = 0, base_z = 0;
    /// Of a user block; see `GetUnits`.
    int32_t units = 0;
    /// In drawing order.
    CKwList entities;
    QmSelSet selection;
    QmUndoStack undo;
    /// Of all layouts; only the model has them.
    std::vector<std::unique_ptr<QmActVport>> active_viewports;
    /// How many do now what can be undone.
    int32_t recording_undo = 0;
    /// Entities are changed for a moment, to show them so while the mouse moves. Hatches don't follow.
    bool previewing = false;
    bool editing = false;
    /// A reference has been bound to the block, and may still be.
    bool was_inserted = false;
    /// While a drawing is read: the entities that know others by id, and those that have no id themselves.
    std::vector<QmDbEntity*> unresolved;
    /// The hatches whose outline has changed, by their ids. The next regeneration shows them.
    std::set<uint64_t> changed_hatches;

    QmDbBlock(QmDrawing* drawing, QmBlockType type);
    ~QmDbBlock() override;

    void OnNameSet() override;
    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;
    bool IsFixed() const override { return type == BlockModel; }

    void SetBasePoint(double x, double y, double z);
    void SetUnits(int32_t code);
    /// The drawing's units for the model, millimetres for paper.
    int32_t GetUnits() const;
    /// One unit of the block in units of the drawing. References show it, but don't apply it.
    double GetUnitsScale() const;
    void SetUniformScale(bool on);

    QmDbBlock* GetNext() const { return static_cast<QmDbBlock*>(next); }
    QmDbEntity* GetFirst() const { return static_cast<QmDbEntity*>(entities.head); }
    QmDbEntity* GetLast() const { return static_cast<QmDbEntity*>(entities.tail); }
    uint32_t CountEntities() const { return entities.GetCount(); }
    uint32_t CountNonErased() const;
    QmDbEntity* FindEntity(uint64_t id) const;
    /// The first one with the host's own identifier.
    QmDbEntity* FindByKey(int32_t key) const;
    QmDbEntity* GetTIN(int32_t index) const;
    QmDbViewport* FindViewportAt(const CGePoint& point) const;
    bool IsHatchBoundary(const QmDbEntity& entity) const;

    /* Blocks that stand in others; see nesting.h. */

    QmBlockContents& GetContents() const;
    /// Whenever an entity comes, goes, is erased or refers to another block.
    void ForgetContents() const;
    /// Whether the other block is this one or stands in it at any depth.
    bool ContainsBlock(const QmDbBlock& other) const;
    /// How many entities a reference to the block shows, at any depth.
    double CountShown() const;

    /// The only way for an entity into a block: gives it the next id and the drawing's current values.
    QmDbEntity* AddEntity(QmDbEntity* entity);
    /// Makes an entity of a kind with its default values; null when there is no such kind.
    QmDbEntity* New(QmEntType type);
    /// A command has made the entity, and lets go of it: the host hears of it.
    void NotifyEntityAdded(QmDbEntity* entity);

    /* The same with their geometry; defined in the folders of the kinds. A value that the entity refuses keeps its default. */

    QmDbEntity* AddLine(const CGePoint& start, const CGePoint& end);
    /// That touches two circles or arcs: one of up to four, the outer ones first. Null when there is none.
    QmDbEntity* AddLineTan(const QmDbEntity& a, const QmDbEntity& b, int32_t variant);
    QmDbEntity* AddXline(const CGePoint& base, double angle, bool ray);
    QmDbEntity* AddPoint(const CGePoint& at);
    /// In a style of its own.
    QmDbEntity* AddPointStyled(const CGePoint& at, int32_t mode, double size);
    /// Without vertices.
    QmDbEntity* AddPolyline(int32_t fit, bool closed, bool filled);
    /// Null when the block would stand in itself, or is of another drawing.
    QmDbEntity* AddBlockRef(QmDbBlock& inserted, const CGePoint& at, double sx, double sy, double rotation);
    /// By an id that is looked up later; see `QmDrawing::ResolveBlockRefs`.
    QmDbEntity* AddBlockRefById(uint64_t inserted, const CGePoint& at, double sx, double sy, double rotation);
    /// At so many units of the model to one of the paper, or with 0 so that all of it fits. Null outside of layouts.
    QmDbEntity* AddViewport(const CGeRect& frame, const CGePoint& center, double scale, double twist);
    /// In the drawing's current style, scale and justification, without vertices.
    QmDbEntity* AddMline(int32_t fit, bool closed);
    QmDbEntity* AddRect(const CGePoint& center, bool chamfer, double width, double height, double rotation,
                        double radius);
    QmDbEntity* AddCircle(const CGePoint& center, bool filled, double radius);
    QmDbEntity* AddArc(const CGePoint& center, double radius, double start, double sweep);
    /// Null when the points lie on a line.
    QmDbEntity* AddArc3P(const CGePoint& start, const CGePoint& middle, const CGePoint& end);
    QmDbEntity* AddEllipse(const CGePoint& center, double radius1, double radius2, double rotation, double start,
                           double sweep);
    QmDbEntity* AddBezier(const CGePoint& start, const CGePoint& end, double start_angle, double end_angle);
    /// In the current text style, and with its values.
    QmDbEntity* AddText(std::u16string_view text, const CGePoint& at);
    QmDbEntity* AddText(std::u16string_view text, const CGePoint& at, int32_t alignment, double height,
                        double width_factor, double rotation, double oblique);
    /// The same, drawn by the system's own text output.
    QmDbEntity* AddTextWin(std::u16string_view text, const CGePoint& at);
    QmDbEntity* AddTextWin(std::u16string_view text, const CGePoint& at, int32_t alignment, double height,
                           double width_factor, double rotation);
    /// Around the selected closed entities. With a name the source is a pattern file, else the pattern itself.
    QmDbEntity* AddHatch(std::u16string_view name, std::u16string_view source, double scale, double angle);
    /// By its lower left corner. Where one size is missing the picture keeps its proportions. Null when both are negative.
    QmDbEntity* AddImageRef(QmDbImage& image, const CGePoint& at, double width, double height, bool border);
    /// So many pixels to an inch of the paper.
    QmDbEntity* AddImageRefDpi(QmDbImage& image, const CGePoint& at, double dpi, bool border);
    /// Where the file says. Null when it can't be opened.
    QmDbEntity* AddEcw(std::u16string_view file);
    /// Of several lines, which break at the width unless that is 0; see text/mtext_layout.h.
    QmDbEntity* AddMText(std::u16string_view text, const CGePoint& at, double wrap_width, int32_t alignment,
                         double rotation, double height, double width_factor);
    /// Along a circle; the alignment is 0 to 2 for left, centre and right.
    QmDbEntity* AddArcText(std::u16string_view text, const CGePoint& center, double radius, double angle,
                           bool clockwise, double height, double width_factor, int32_t alignment);
    /// The definition of an attribute; the mode has bits of `QmAttribMode`.
    QmDbEntity* AddAttDef(uint32_t mode, std::u16string_view tag, std::u16string_view prompt, std::u16string_view value,
                          const CGePoint& at, int32_t alignment, double height, double width_factor, double rotation,
                          double oblique);
    QmDbEntity* AddFace3(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c);
    QmDbEntity* AddFace4(int32_t edges, const CGePoint3& a, const CGePoint3& b, const CGePoint3& c, const CGePoint3& d);

    /// For look-ups, when an entity's id has changed.
    void ForgetIndex() const {
        index.clear(), indexed = false;
        keys.clear(), has_keys = false;
    }
    /// For look-ups, before an entity's key changes.
    void OnKeyChange(QmDbEntity& entity, int32_t key) const;

    /// Delete entities for good: all, those of a layer, the erased ones, those with a pick mark.
    void ClearEntities();
    void ClearLayer(const QmDbLayer& layer);
    void Purge();
    void DeleteMarked();
    void SortEntities(bool by_layer);
    void ScaleAll(double sx, double sy);

    /// Makes the display groups of all entities in the view's display list; with a chain of insertions adds to the
    /// current group.
    void RegenAll(CDorvaView& view, const CGeInsertLink* chain, bool preview);
    /// Makes those of one entity anew.
    void Regen(QmDbEntity& entity, CDorvaView& view);
    /// Hatches tell whose outline they follow, and when they stop to.
    void AddFollower(const QmDbEntity& entity, QmDbEntity& hatch) { followers.emplace(&entity, &hatch); }
    void DropFollower(const QmDbEntity& entity, const QmDbEntity& hatch);
    /// Marks the hatches that follow the entity's outline.
    bool NotifyHatchBoundary(QmDbEntity& entity);
    /// The same for those that the host has erased while `previewing`, once all are back in their place.
    void ForgetErasedEdges();

    /// Copies the entities of another block, of this drawing or another, and answers how many.
    uint32_t CopyFrom(QmDbBlock& source, bool clear_first, bool marked_only, QmBlockMode mode, HWND window);

    void UnselectAll();
    bool SelectEntity(QmDbEntity* entity, bool select);
    /// These two answer how many entities are selected then.
    uint32_t SelectAll();
    uint32_t SelectCurrentLayer();
    /// Selects what picking has found; `toggle` while the user holds Shift.
    void SelectPicked(const std::vector<QmDbEntity*>& picked, bool toggle);

    /* Undo; see undo.h. */

    /// While a command runs, but not while a step is undone.
    bool IsRecording() const { return recording_undo && undo.open; }
    void RecordUndo(QmUndoStep step);
    void RecordUndoCreate(QmDbEntity* entity) { RecordUndo({.appeared = {entity}}); }
    /// False when there is nothing to undo or redo.
    bool Undo();
    bool Redo();

    /* Viewports that are being edited, and the handles by which they are; defined in entities/active_viewport.cpp. */

    /// Begins or ends it; with null ends it for all.
    void ActivateViewport(bool activate, QmDbViewport* viewport);
    /// Puts the handles where the viewport's view lies.
    void UpdateActVport(const QmDbViewport& viewport);
    QmActVport* FindActVportAt(const CGePoint& point) const;
    bool HitActVportHandle(CGePoint& point, bool make_hot, double tolerance);
    QmActVport* GetHotActVport() const;
    bool DragActVportHandle(const CGePoint& point, QmActVport& entry);

    /// Lets go, within the block, of the entities that are about to be deleted: those whose id is 0.
    void DropDeleted();
    void Retire() override {
        QmDbTableRecord::Retire();
        entities.Retire();
    }

private:
    /// Deletes the entities whose id is 0, after all that knows them has let go.
    uint32_t DeleteWithoutId();
    template <class Test>
    uint32_t DeleteWhere(Test test);
    void RegenHatches(CDorvaView& view);
    void LetFollow(const std::vector<QmDbEntity*>& hatches, bool is_erased);
    template <class Test>
    uint32_t SelectWhere(Test test);
    void FireSelection(bool added, int32_t changed, QmDbEntity* entity);

    // Built on the first look-up, and kept up while entities are added.
    mutable std::unordered_map<uint64_t, QmDbEntity*> index;
    mutable bool indexed = false;
    // The same by the host's own identifiers, but for 0, which most have. A null stands for several entities: which of
    // them is the first only the list knows.
    mutable std::unordered_map<int32_t, QmDbEntity*> keys;
    mutable bool has_keys = false;
    mutable std::unique_ptr<QmBlockContents> contents;
    std::unordered_multimap<const QmDbEntity*, QmDbEntity*> followers;
    /// Since the last `ForgetErasedEdges`.
    bool erased_edge = false;
};
