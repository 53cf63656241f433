// record.cpp: views and layouts as records of a drawing.
#include "database/block_table.h"
#include "database/drawing.h"
#include "database/view.h"
#include "foundation/errors.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "foundation/stream.h"
#include "foundation/temporary.h"
#include "foundation/text.h"
#include "view/window.h"

#include <algorithm>
#include <cmath>
#include <tuple>

// The view owns the page setup made here and page only points at it, so whoever replaces own_page
// must set page too. A layout starts with its whole paper in sight, a view of the model with 0 to
// 100 and a margin of 10 on each side.
QmDbView::QmDbView(QmDrawing* drawing, bool layout, bool fixed)
    : QmDbTableRecord(drawing, TableView),
      CDorvaView(&drawing->header),
      fixed(fixed),
      own_page(std::make_unique<QmPageSetup>(layout)) {
    handle = KwToHandle(this);
    CDorvaView::drawing = drawing;
    page = own_page.get();
    SetViewBox(layout ? ViewGetPaperBox(*page) : CGeRect(-10, -10, 110, 110));
}

// Turns the view to another block, or to none. Once it has a block it keeps to its kind: paper
// cannot follow model nor model paper, and LastErrorCode tells of the refusal. The other way to
// get false is that the host deleted the view or the new block during the unselecting.
bool QmDbView::SetBlock(QmDbBlock* value, bool regen) {
    if (!value) {
        block = nullptr;
        return true;
    }
    if (block) {
        const bool was_paper = block->type == BlockPaper, is_paper = value->type == BlockPaper;
        if (was_paper != is_paper) {
            LastErrorCode = was_paper ? ErrModelBlock : ErrPaperBlock;
            return false;
        }
        block->UnselectAll();
        // The host hears of that, and may have deleted either.
        if (!GetTag() || !value->GetTag()) return false;
        // It hears no more of what goes from the old one.
        if (value != block) ForgetDisplay();
    }
    block = value;
    show_block_base = block->type == BlockUser && Options->show_block_base;
    UpdateBasePoint();
    UpdateTransform();
    if (regen) RegenAll();
    return true;
}

void QmDbView::UpdateBasePoint() {
    if (block) block_base = {block->base_x, block->base_y};
}

// True means that there is a block, not that anything was drawn: a stale view leaves the entity to
// the next RegenAll.
bool QmDbView::Regen(QmDbEntity& entity) {
    // One that has to be made anew waits until it is needed.
    if (block && !stale) block->Regen(entity, *this);
    return block;
}

void QmDbView::Regen(const std::vector<QmDbEntity*>& changed) {
    // Where that is most of the picture, it takes less time as a whole than one by one.
    constexpr size_t many = 1000;
    // Both bounds must be passed. 1500 changes in a list of 2000 are more than 1000 and more than
    // half, so all is made anew; 1500 in a list of 10000 are taken one by one.
    if (!stale && changed.size() > many && changed.size() > list.GetCount() / 2) {
        // The caller is in the midst of a change, which is no time for the host to look in.
        const KwTemporary quiet(HostEvents.Regen.callback, nullptr);
        RegenAll();
        return;
    }
    for (QmDbEntity* entity : changed)
        if (!entity->IsGone()) Regen(*entity);
}

bool QmDbView::RegenAll() {
    if (!block) return false;
    ClearDisplay();
    // Cleared before the drawing starts, because Regen passes over single entities as long as it
    // is set.
    stale = false;
    QmDbBlock* const shown = block;
    shown->RegenAll(*this, nullptr, false);
    if (block != shown) {
        // The host has turned the view to another block meanwhile, and now it shows something of both.
        const KwTemporary quiet(HostEvents.Regen.callback, nullptr);
        // The second pass starts from an empty list. With the callback taken out, this event
        // cannot turn the view once more, so the recursion comes to an end.
        return RegenAll();
    }
    // A view box without width gets one here, from the paper or from the extents. Extents that
    // lack a width or a height cannot fill a window, so 0 to 100 is taken instead; the test is
    // written with ! so that NaN ends there too.
    if (view_box.GetWidth() == 0) {
        CGeRect box = IsLayout() ? ViewGetPaperBox(*page) : GetExtents();
        if (!(box.GetWidth() > 0 && box.GetHeight() > 0)) box = CGeRect(0, 0, 100, 100);
        SetViewBox(box);
    }
    return true;
}

// The list is empty after this, and stale keeps single entities out of it until RegenAll fills it
// as a whole.
void QmDbView::ForgetDisplay() {
    ClearDisplay();
    stale = true;
}

// The star counts only for views of the model that are not fixed. A layout may have such a name
// and is still not hidden.
bool QmDbView::IsHiddenName() const { return !fixed && !IsLayout() && GetName().starts_with(u'*'); }

void QmDbView::SetPaper(const QmPaperSize& paper) {
    // Measured before the change, since the box is worked out from the paper and the old one could
    // not be had afterwards.
    const CGeRect before = ViewGetPaperBox(*page);
    page->paper = paper;
    // Another sheet is shown whole.
    if (const CGeRect sheet = ViewGetPaperBox(*page); IsLayout() && sheet != before) SetViewBox(sheet);
    // The limits of a layout are its paper.
    if (IsLayout() && limits.IsNonZero()) SetLimits(limits_low, limits_high);
}

// Runs the change and marks the drawing as modified only if one of the listed settings differs
// afterwards. The tuples hold copies, so the first keeps the old values. A setting that is not
// listed goes unnoticed here.
void QmDbView::Arrange(const std::function<void()>& change) {
    const auto get = [this] {
        return std::tuple(has_limits, limits_low, limits_high, grid_origin, grid_step, bold_step_x, bold_step_y,
                          page->paper);
    };
    const auto before = get();
    change();
    if (get() != before) drawing->SetModifiedQuietly();
}

/* Grips. */

bool QmDbView::SnapToGrip(CGePoint& point, const CGePoint* apart_from, double tolerance) const {
    if (!block) return false;
    // Distances are taken from the cursor as it came, since point is overwritten by each nearer
    // grip.
    const CGePoint cursor = point;
    double least = HUGE_VAL;
    for (const QmGrip& grip : block->selection.grips) {
        const CGePoint at = grip.GetDrawPos(units_per_pixel);
        const double distance = GeDistance(at, cursor);
        // The strict comparison keeps the first of several grips at the same distance.
        if (!GeIsNearPoint(at, cursor, tolerance) || !(distance < least)) continue;
        if (apart_from && GeIsNearPoint(at, *apart_from, tolerance)) continue;
        least = distance;
        point = at;
    }
    return least < HUGE_VAL;
}

// Makes the grips at the hit place hot, tells the host of each and returns the first, or null if
// none was hit or it is gone after the events. The pointer leads into the selection's own list and
// holds only until that list changes.
QmGrip* QmDbView::HitGrips(const CGePoint& point, double tolerance) {
    // The nearest one, and those that lie on it, as at the corner that two entities share.
    CGePoint place = point;
    if (!SnapToGrip(place, nullptr, tolerance)) return nullptr;
    // Copies, because a handler may change the selection while the events are still being sent.
    std::vector<QmGrip> hit;
    for (QmGrip& grip : block->selection.grips) {
        // Now one pixel around the grip that was found, no longer the tolerance around the cursor.
        if (!GeIsNearPoint(grip.GetDrawPos(units_per_pixel), place, units_per_pixel)) continue;
        grip.hot = true;
        hit.push_back(grip);
    }
    for (const QmGrip& grip : hit) {
        const KwTemporary rebuilds(GripRebuildOnRegen, false);
        const CGePoint at = grip.GetDrawPos(units_per_pixel);
        HostEvents.GripSelect.Fire(KwToHandle(grip.entity), grip.index, at.x, at.y);
    }
    // The host may have changed the selection, and with it the grips.
    auto& grips = block->selection.grips;
    // Looked up again by entity and index, as an address from before the events may no longer
    // hold.
    const auto first = std::find_if(grips.begin(), grips.end(), [&](const QmGrip& grip) {
        return grip.entity == hit[0].entity && grip.index == hit[0].index;
    });
    return first == grips.end() ? nullptr : &*first;
}

/* Files. */

bool QmDbView::SaveRecord(CKwStream& stream) const {
    // LoadRecord reads the values by their order and not by their labels, so both must change
    // together, with a check of the file version there for older drawings.
    SaveBase(stream, "VIEW");
    // A block that is about to be deleted is not in the file.
    const QmDbBlock* shown = block && !block->IsMarked() ? block : drawing->GetModelSpace();
    stream.WriteInt8("Block ID", shown ? static_cast<int64_t>(shown->id) : 0);
    const auto box = [&](const char* const(&labels)[4], const CGeRect& r) {
        const double values[] = {r.xmin, r.ymin, r.xmax, r.ymax};
        for (int i = 0; i < 4; ++i) stream.WriteFloat8(labels[i], values[i]);
    };
    box({"View left", "View bottom", "View right", "View top"}, view_box);
    stream.WriteInt1("Has limits", has_limits);
    box({"Limits left", "Limits bottom", "Limits right", "Limits top"}, limits);
    stream.WriteInt1("Grid On", grid_on);
    stream.WriteInt1("Grid Snap On", grid_snap_on);
    stream.WriteFloat8("Grid origin X", grid_origin.x);
    stream.WriteFloat8("Grid origin Y", grid_origin.y);
    stream.WriteFloat8("Grid step X", grid_step.x);
    stream.WriteFloat8("Grid step Y", grid_step.y);
    stream.WriteFloat8("Grid bold step X", bold_step_x);
    stream.WriteFloat8("Grid bold step Y", bold_step_y);
    stream.WriteInt1("Ortho mode On", ortho_on);
    stream.WriteInt1("Object Snap On", osnap.on);
    stream.WriteInt4("Object snap mode", static_cast<int32_t>(osnap.modes));
    stream.WriteInt1("Polar Tracking On", polar.on);
    stream.WriteInt1("Increment angle", static_cast<uint8_t>(polar.increment));
    // Stored as absolute, the opposite of the member; SetAbsolute takes it in the same sense.
    stream.WriteInt1("Absolute/relative", !polar.relative);
    stream.WriteInt1("Snap dist On", polar.distance_on);
    stream.WriteFloat8("Snap dist value", polar.distance);
    stream.WriteInt1("Additional angles On", polar.more_angles_on);
    // LoadRecord reads as many angles as this byte says.
    stream.WriteInt1("Number of additional angles", static_cast<uint8_t>(polar.GetAngleCount()));
    for (int32_t i = 0; i < polar.GetAngleCount(); ++i) stream.WriteFloat8("Additional angle", polar.GetAngle(i));
    if (IsLayout()) page->Save(stream);
    return !stream.HasError();
}

static CGeRect ReadBox(CKwStream& stream) {
    double v[4];
    // Read in a loop, because C++ does not fix the order in which the arguments of a constructor
    // call are worked out.
    for (double& value : v) value = stream.ReadFloat8();
    return CGeRect(v[0], v[1], v[2], v[3]);
}

// Reads what SaveRecord writes, and older forms of it. After a false the view may hold just a part
// of the record, as the values are set while they are read.
bool QmDbView::LoadRecord(CKwStream& stream) {
    const int32_t version = stream.file_version;
    block = nullptr;
    ClearHistory();
    if (!LoadBase(stream)) return false;
    if (id) drawing->RaiseId(id);
    block = drawing->blocks->FindRecord(stream.ReadId());
    // The type of the block decides which page the view gets and whether one follows in the
    // record, so loading cannot go on without it.
    if (!block) stream.SetError();
    if (stream.HasError()) return false;
    // A view that was saved while it showed a user block comes back with the model.
    if (block->type == BlockUser) block = drawing->GetModelSpace();
    // The kind of page is known only with the block, so it is made again here. That deletes the
    // former one, and page must be pointed at the new one at once.
    own_page = std::make_unique<QmPageSetup>(block->type == BlockPaper);
    page = own_page.get();

    SetViewBox(ReadBox(stream));
    SetHasLimits(stream.ReadInt1());
    const CGeRect read_limits = ReadBox(stream);
    SetLimits(read_limits.GetLowerLeft(), read_limits.GetUpperRight());

    // Points had a z of their own once.
    const auto read_point = [&] {
        const double x = stream.ReadFloat8(), y = stream.ReadFloat8();
        if (version < 54) stream.SkipReals(1);
        return CGePoint(x, y);
    };
    SetGridOn(stream.ReadInt1());
    // Before 36 two reals come first that are not used, the steps stand ahead of the origin, and
    // there are no bold steps, which are set to 10.
    if (version < 36) {
        stream.SkipReals(2);
        SetGridSnapOn(stream.ReadInt1());
        const double step_x = stream.ReadFloat8(), step_y = stream.ReadFloat8();
        SetGridStep({step_x, step_y});
        bold_step_x = bold_step_y = 10;
        SetGridOrigin(read_point());
    } else {
        SetGridSnapOn(stream.ReadInt1());
        SetGridOrigin(read_point());
        SetGridStep(read_point());
        const CGePoint bold = read_point();
        // Adds a half and cuts off the fraction: 4.6 becomes 5. It clamps before the cast, which
        // is undefined for a number that the integer cannot hold; so 1e12 gives 1000, and -3 gives
        // 0.
        const auto round = [](double value) { return static_cast<int32_t>(std::clamp(value + 0.5, 0.0, 1000.0)); };
        SetBoldStepX(round(bold.x));
        SetBoldStepY(round(bold.y));
    }
    SetOrthoOn(stream.ReadInt1());
    SetOsnapOn(stream.ReadInt1());
    osnap.modes = static_cast<uint32_t>(stream.ReadInt4());
    SetPolarOn(stream.ReadInt1());
    polar.SetIncrementType(stream.ReadInt1());
    polar.SetAbsolute(stream.ReadInt1());
    polar.SetSnapDistanceOn(stream.ReadInt1());
    polar.SetSnapDistance(stream.ReadFloat8());
    polar.SetAddAnglesOn(stream.ReadInt1());
    for (int32_t count = stream.ReadInt1(); count > 0; --count) polar.AddAngle(stream.ReadFloat8());

    // A layout from before 33 has no page in its record and keeps the one made above.
    if (IsLayout() && version >= 33) {
        page->Load(stream);
        // The paper is known only now.
        SetLimits(limits_low, limits_high);
    }
    return !stream.HasError();
}

/* The table. */

std::u16string QmDbViewTable::MakeViewName(bool layout, bool star) const {
    // Layouts count from 1, views of the model from 2. For a view of the model both forms must be
    // free: with a base of X, an existing *X2 also rules out X2, and X3 is next. Layouts get no
    // star. The result is empty when all numbers up to 999 are taken.
    const std::u16string base = KwTranslate(layout ? u"BLK_LAYOUT" : u"BLK_MODEL");
    for (int n = layout ? 1 : 2; n <= 999; ++n) {
        const std::u16string name = FormatText(u"%s%d", base, n), hidden = u"*" + name;
        if (!FindByName(name) && (layout || !FindByName(hidden))) return star && !layout ? hidden : name;
    }
    return {};
}

// A name is made up for an empty one or a lone star; any other is cut to the longest allowed. A
// taken name is refused before the view is made, so nothing has to be undone. The first view in
// the table becomes the fixed one and is not given the name.
QmDbView* QmDbViewTable::AddView(std::u16string_view name, QmDbBlock* block) {
    const bool layout = block && block->type == BlockPaper, star = name == u"*";
    const std::u16string chosen =
        name.empty() || star ? MakeViewName(layout, star) : std::u16string(CutText(name, QmDbTableRecord::MaxName));
    if (chosen.empty() || FindByName(chosen)) return nullptr;
    auto* view = new QmDbView(drawing, layout, !head);
    Add(view);
    if (!active) active = view;
    view->SetBlock(block ? block : drawing->GetModelSpace(), false);
    // The host hears of the name, and may delete what there is so far.
    if (!view->fixed) view->SetName(chosen);
    // Sorted only after the naming, since the order goes by name, without regard to case.
    Sort(
        [](CKwObject* a, CKwObject* b) {
            return CompareNoCase(static_cast<QmDbView*>(a)->GetName(), static_cast<QmDbView*>(b)->GetName());
        },
        [](const CKwObject* one) { return static_cast<const QmDbView*>(one)->fixed; });
    return view->GetTag() ? view : nullptr;
}

// Starts as a view of the model whatever the record holds; LoadRecord replaces the page once it
// knows the block.
QmDbView* QmDbViewTable::NewForLoad() {
    auto* view = new QmDbView(drawing, false, !head);
    Add(view, false);
    return view;
}

bool QmDbViewTable::Delete(QmDbTableRecord* record) {
    auto* view = static_cast<QmDbView*>(record);
    // Noted beforehand, because the view must not be touched once it is deleted. The paper goes
    // only if no other view shows it.
    QmDbBlock* const paper = view->IsLayout() ? view->block : nullptr;
    if (!QmDbSymbolTable::Delete(view)) return false;
    // Nobody would see it again, but all that it uses would stay in use.
    if (paper && !FindByBlock(paper)) drawing->blocks->Delete(paper);
    return true;
}

QmDbView* QmDbViewTable::FindByBlock(const QmDbBlock* block) const {
    // The first match in the order of the table. For null that is a view without a block.
    QmDbView* view = GetFirst();
    while (view && view->block != block) view = view->GetNext();
    return view;
}
