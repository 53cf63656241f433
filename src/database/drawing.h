// drawing.h: a drawing: its identity, its header variables and its tables, in which everything else hangs.
#pragma once

#include "database/record.h"
#include "foundation/color.h"
#include "foundation/object.h"
#include "foundation/units.h"
#include "platform/system/uuid.h"

#include <memory>
#include <string>
#include <vector>

class QmDbBlock;
class QmDbBlockTable;
class QmDbDimStyle;
class QmDbDimStyleTable;
class QmDbEntity;
class QmDbImage;
class QmDbImageTable;
class QmDbLayer;
class QmDbLayerTable;
class QmDbLinetype;
class QmDbLinetypeTable;
class QmDbMlineStyle;
class QmDbMlineStyleTable;
class QmDbTextStyle;
class QmDbTextStyleTable;
class QmDbView;
class QmDbViewTable;

/// Variables that are saved with the drawing.
struct QmDrawingHeader : KwUnits {
    uint32_t color = KwColorByLayer;
    uint32_t border_color = KwColorByLayer;
    double ltscale = 1;
    int32_t lineweight = -1;
    int32_t default_lineweight = 25;
    /// Pixels per millimetre.
    int32_t lineweight_scale = 7;
    bool show_lineweights = false;

    int32_t mline_justify = 1;
    double mline_scale = 1;

    uint32_t cursor_model = 0xFFFFFF, fore_model = 0xFFFFFF, back_model = 0;
    uint32_t cursor_paper = 0, fore_paper = 0;
    uint32_t paper = 0xFFFFFF, paper_shadow = 0x404040, back_paper = 0xA9A9A9;
    bool sync_zoom = false;
};

class QmDrawing : public CKwHandled {
public:
    static constexpr size_t MaxFileName = 254;
    static constexpr size_t MaxUsedColors = 150;

    Uuid guid;
    std::u16string comment;
    int32_t user_ints[10] = {};
    double user_reals[10] = {};
    std::u16string user_strings[10];
    QmHostData extra_data;
    QmDrawingHeader header;

    bool read_only = false;
    bool modified = false;
    /// While the host hears how far reading or writing has come, the drawing has to stay as it is.
    bool in_file = false;
    /// A plug-in reads into the drawing or writes it, and may do anything but delete it.
    bool lent = false;
    /// What the plug-in reads is not all there yet, and so not to be saved.
    bool importing = false;
    /// Grows with every change that the host hears of.
    uint32_t change_count = 0;
    /// Copies of blocks that are under way, one inside the other.
    int32_t block_copies = 0;
    /// The largest id handed out.
    uint64_t last_id = 0;
    /// While a file is read: the largest id found in it.
    uint64_t largest_read = 0;
    void* host_pointer = nullptr;
    /// For colour choosers; no colour twice.
    std::vector<uint32_t> used_colors;

    const std::unique_ptr<QmDbLinetypeTable> linetypes;
    const std::unique_ptr<QmDbLayerTable> layers;
    const std::unique_ptr<QmDbTextStyleTable> text_styles;
    const std::unique_ptr<QmDbDimStyleTable> dim_styles;
    const std::unique_ptr<QmDbMlineStyleTable> mline_styles;
    const std::unique_ptr<QmDbImageTable> images;
    const std::unique_ptr<QmDbViewTable> views;
    const std::unique_ptr<QmDbBlockTable> blocks;

    QmDrawing();
    ~QmDrawing() override;
    void Retire() override;

    QmDbSymbolTable* GetTable(int32_t kind) const;
    QmDbBlock* GetModelSpace() const;

    /// A new, empty drawing: one layer, three linetypes, the standard styles, the model and its view.
    void InitNew();
    /// Allocates nothing, so that it works when memory has run out.
    void ClearTables();
    void ClearUserValues();

    std::u16string GetGuidText() const;
    /// An empty text makes a new one; one that cannot be read leaves zeros.
    bool SetGuidText(std::u16string_view text);
    const std::u16string& GetFileName() const { return file_name; }
    void SetFileName(std::u16string_view text);

    /// The same as long as nothing was changed, shown, hidden or selected.
    struct Changes {
        uint32_t told = 0, states = 0;
        bool operator==(const Changes&) const = default;
    };
    Changes GetChanges() const;
    /// Whether entities stand elsewhere for a moment, to show what an edit would do. Such a drawing is not saved.
    bool IsPreviewing() const;
    /// Marks the drawing modified and tells the host.
    void SetModified();
    /// For what is saved without the host hearing of it. In a drawing that cannot be edited it is no reason to save.
    void SetModifiedQuietly() { modified |= !read_only; }

    void SetActiveColor(uint32_t color);
    void SetActiveBorderColor(uint32_t color);
    void SetActiveLtScale(double value);
    void SetActiveLineweight(int32_t value);
    void SetDefaultLineweight(int32_t value);
    void SetLineweightScale(int32_t value);
    void SetShowLineweights(bool on);
    void SetSyncLayoutZoom(bool on);
    bool SetActiveBlock(QmDbBlock* block);
    bool SetActiveView(QmDbView* view);

    /// Never 0, which means none.
    uint64_t TakeId() {
        if (!++last_id) ++last_id;
        return last_id;
    }
    /// Ids go on behind the given one, or with 0 behind the largest that is in use.
    bool RaiseId(uint64_t id);
    /// Counting never comes to larger ones, which are what hosts make of negative numbers.
    static constexpr uint64_t MaxCountedId = INT64_MAX;
    void NoteReadId(uint64_t id) {
        if (largest_read < id && id <= MaxCountedId) largest_read = id;
    }

    /// After blocks or entities came from another drawing: references, fonts and ids are put in order.
    void FixupAfterMerge();

    void ResetUsedColors();
    bool AddUsedColor(uint32_t color, int32_t& index);
    void AddUsedColorsOf(const QmDbEntity& entity);
    void RebuildUsedColors();

    /// Regenerates one entity, or many, or everything, in every view.
    void RegenViews();
    void RegenViews(QmDbEntity& entity);
    void RegenViews(const std::vector<QmDbEntity*>& changed);
    /// Refreshes the references to a block, or to all that have changed, and with `regen` also what shows them.
    void SyncBlockRefs(QmDbBlock* block, bool regen);
    /// Finds the blocks of all references by their ids, and erases those that have none.
    void ResolveBlockRefs();
    void ClearBlockChangeFlags();
    /// Brings every record's use counts up to date.
    void CountTableRefs();
    /// For what changes them although nothing in the drawing changes.
    void ForgetUses() { counted.reset(); }
    /// Deletes a record that nothing uses, and that is not fixed.
    bool DeleteUnused(QmDbTableRecord* record);
    /// Also erases all that shows it, as far as the host lets it. Defined in raster/.
    bool DeleteImage(QmDbImage& image);
    int32_t MarkUnusedBlocks();
    void FlagTextsForUpdate(const QmDbTextStyle* style);
    void FlagDimsForUpdate();

private:
    bool AddDefaults();
    template <class Visit>
    void ForEachEntity(Visit visit) const;
    template <class T>
    void Change(T& field, T value);

    /// When the uses were counted.
    std::optional<Changes> counted;
    std::u16string file_name;
    uint32_t last_used_color = KwColorByLayer;
};
