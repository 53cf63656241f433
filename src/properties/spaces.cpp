// spaces.cpp: the properties of blocks, and of views and layouts.
#include "database/block.h"
#include "database/view.h"
#include "foundation/command_ids.h"
#include "foundation/units.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

// Makes the tables of properties for blocks and for views with their layouts. GetRows gives the
// rows that the property window shows, with a format, a caption key and conditions for hiding or
// locking; GetViewLines puts the lines without a format behind them and adds three more through
// Saved. Small templates build lines that differ only in a side, an axis or a member. What belongs
// to the paper sits in view.page, which only layouts have, so those lines test IsLayout or are
// hidden. Changes of the paper from the window go through PutPaper.
const QmPropTable<QmDbTableRecord>& GetBlockProps() {
    using B = QmDbBlock;
    static const QmProps<B> props({
        {1305, "base point X", &B::base_x, [](B& b, double x) { b.SetBasePoint(x, b.base_y, b.base_z); }},
        {1306, "base point Y", &B::base_y, [](B& b, double y) { b.SetBasePoint(b.base_x, y, b.base_z); }},
        {1307, "base point Z", &B::base_z, [](B& b, double z) { b.SetBasePoint(b.base_x, b.base_y, z); }},
        {1308, "references have one scale", [](auto& b) { return (b.flags & BlkUniformScale) != 0; },
         &B::SetUniformScale},
        {1309, "unit", &B::GetUnits, &B::SetUnits},
        {1310, "factor from that unit to the drawing's", &B::GetUnitsScale},
        {1311, "is the model", [](auto& b) { return b.type == BlockModel; }},
        {1312, "is a layout's paper", [](auto& b) { return b.type == BlockPaper; }},
        {1313, "is the model or paper", [](auto& b) { return b.type != BlockUser; }},
        {1314, "can be inserted", [](auto& b) { return b.type == BlockUser; }},
        {1315, "anonymous", [](auto& b) { return (b.flags & BlkAnonymous) != 0; }},
        {1316, "made for a dimension", [](auto& b) { return b.GetName().starts_with(u"*D"); }},
        {1317, "made for a hatch", [](auto& b) { return b.GetName().starts_with(u"*H"); }},
        {1319, "number of entities that are not erased", &B::CountNonErased},
        {1320, "number of selected entities", [](auto& b) { return b.selection.GetCount(); }},
        {1327, "has attribute definitions", [](auto& b) { return (b.flags & BlkHasAttributes) != 0; }},
    });
    return props;
}

using V = QmDbView;

/// Where everything in the view lies, also when entities were deleted since it was last made.
static const CGeRect& GetExtents(const V& view) {
    // Refresh has to run before the extents are read; the cast lets it be called through a const
    // view.
    const_cast<V&>(view).Refresh();
    return view.GetExtents();
}

template <double CGeRect::*side>
static QmProp<V> Extent(int32_t id, const char* name) {
    return {id, name, [](auto& view) { return GetExtents(view).*side; }};
}
template <double CGeRect::*side>
static QmProp<V> Visible(int32_t id, const char* name) {
    return {id, name, [](auto& view) { return view.GetShownBox().*side; }};
}

/// Of the page of a layout; other views have none.
template <class Get>
static QmProp<V> Paper(int32_t id, const char* name, Get get) {
    // The getter is copied into the lambda, which outlives this call. For a view that is no layout
    // the answer is an empty value of the getter's type, such as 0 for the width in 1393, and page
    // is not touched.
    return {id, name, [=](auto& view) { return view.IsLayout() ? get(*view.page) : decltype(get(*view.page))(); }};
}
template <double QmPageSetup::*member>
static QmProp<V> PaperOrigin(int32_t id, const char* name) {
    return {id, name, [](auto& view) { return view.IsLayout() ? view.page->*member : 0; },
            [](V& view, double value) {
                if (view.IsLayout()) view.page->*member = value;
                return view.IsLayout();
            }};
}

/* Rows of the property window. */

/// Of the block that the view shows; of the model, the unit is that of the drawing.
static void SetUnits(V& view, int32_t unit) {
    if (view.block->type != BlockModel) return view.block->SetUnits(unit);
    // Written straight into the header, so the drawing has to be marked as modified here.
    view.drawing->header.insunits = unit;
    view.drawing->SetModified();
}

static constexpr double QmDbBlock::*BasePoint[] = {&QmDbBlock::base_x, &QmDbBlock::base_y, &QmDbBlock::base_z};
template <int axis>
static QmProp<V> BasePointRow(int32_t id, const char16_t* key) {
    return {id,
            AsLength,
            key,
            [](auto& view) { return view.block ? view.block->*BasePoint[axis] : 0; },
            [](V& view, double value) {
                // SetBasePoint wants all three coordinates, so they are copied and one is
                // replaced: with axis 2 and 7 put, (1, 2, 3) becomes (1, 2, 7). UpdateBasePoint
                // comes last, when the block has been given the new point.
                double at[] = {view.block->base_x, view.block->base_y, view.block->base_z};
                at[axis] = value;
                view.block->SetBasePoint(at[0], at[1], at[2]);
                view.UpdateBasePoint();
            },
            PropRowOnly};
}

static const QmPropFormat AsViewName = {
    .kind = PropEdit, .print = PrintLike<AsPlainText>, .parse = ParseLike<AsPlainText>, .command = IdLayouts};
/// With two decimals.
static const QmPropFormat AsSize = {
    PropEdit, [](const QmPropExchange& value, const QmPropOwner&) { return KwFormatFloat(value.real, 2); },
    ParseLike<AsReal>};
// The value is the code of a sheet, and name turns it into the text that PaintValue shows. Code 0,
// the sheet whose size can be edited, comes last in the list.
static const QmPropFormat AsPaper = {
    .kind = PropList,
    .print = PrintLike<AsWhole>,
    .parse = ParseLike<AsWhole>,
    .list =
        [](QmPropDesc& row, const QmPropOwner&) {
            for (const QmPaperSize& paper : ViewListPapers()) row.AddChoice(paper.code);
            row.AddChoice(0);
        },
    .name =
        [](int32_t code, const QmPropOwner&) {
            QmPaperSize paper;
            ViewGetPaperSize(paper, code);
            return ViewGetPaperName(paper);
        },
};
static const QmPropFormat AsOrientation = {
    PropState, PrintLike<AsYesNo>, ParseLike<AsYesNo>, [](QmPropDesc& row, const QmPropOwner&) {
        // The labels go by the value: the first is for false, upright, and the second for true,
        // across. The third stays empty, as landscape has only two states.
        row.SetValueLabels(KwTranslate(u"PROP_BOOK"), KwTranslate(u"PROP_ALBUM"), {});
    }};

// The rows of the window change the paper through here, so that Changed follows each SetPaper.
static void PutPaper(V& view, const QmPaperSize& paper) {
    view.SetPaper(paper);
    view.Changed();
}

/// Moves or zooms the view; the user can go back.
template <auto change>
static void Change(V& view, double value) {
    // Recorded before the change, so that going back returns to the view as it was.
    view.PushHistory(0);
    change(view, value);
}
// Pan takes a distance, not a place: from a centre at 10 to one at 25 it gets 15.
static void CenterX(V& view, double x) { view.Pan(x - view.GetViewCenter().x, 0); }
static void CenterY(V& view, double y) { view.Pan(0, y - view.GetViewCenter().y); }
static void SetHeight(V& view, double height) {
    // Zoom takes a factor: a box 200 high that shall be 50 high gives 4. Zero and negative heights
    // are ignored, which also keeps zero out of the division.
    if (height > 0) view.Zoom(view.view_box.GetHeight() / height, nullptr);
}

/// As the paper lies, in millimetres or inches.
template <bool is_width>
static QmProp<V> PaperSide(int32_t id, const char16_t* key) {
    // The paper keeps width and height as for an upright sheet, and landscape swaps them when they
    // are read. A sheet of 210 by 297 that lies across gives 297 for across = true and 210 for
    // false.
    static constexpr auto get = [](const V& view, bool across) {
        const QmPaperSize& paper = view.page->paper;
        return paper.landscape == across ? paper.height : paper.width;
    };
    // Sizes are kept in millimetres. With units 1 the getter divides by Inch, so that 297 is shown
    // as 11.69, and the setter multiplies again.
    static constexpr auto get_unit = [](const V& view) { return view.page->units == 1 ? Inch : 1; };
    return {id, AsSize, key, [](auto& view) { return get(view, is_width) / get_unit(view); },
            [](V& view, double side) {
                side *= get_unit(view);
                // Written as a negation so that a NaN, for which the comparisons fail, is refused
                // too.
                if (!(0 < side && side < 1e6)) return false;
                const double other = get(view, !is_width);
                // Both calls pass the width as the sheet lies first, then the height. On a sheet
                // 297 wide and 210 high, 300 typed as width asks for (300, 210), and 200 typed as
                // height for (297, 200).
                PutPaper(view, is_width ? ViewFindPaperSize(side, other) : ViewFindPaperSize(other, side));
                return true;
            },
            PropRowOnly, HiddenIf([](auto& view) { return !view.IsLayout(); }),
            // A sheet has the size that it has.
            LockedIf([](auto& view) { return view.page->paper.code != 0; })};
}

template <double QmPageSetup::*member>
static QmProp<V> PaperOriginRow(int32_t id, const char16_t* key) {
    // The getter and the setter use page without a test, so these rows depend on being hidden for
    // views that are no layout.
    return {id,
            AsSize,
            key,
            [](auto& view) { return view.page->*member; },
            [](V& view, double value) {
                // The origin is stored first; putting the unchanged paper again then runs SetPaper
                // and Changed with the new origin in place.
                view.page->*member = value;
                PutPaper(view, view.page->paper);
            },
            PropRowOnly,
            HiddenIf([](auto& view) { return !view.IsLayout(); })};
}

// The order here is the order in the window, and a caption opens the group of the rows after it.
// Rows without a setter, such as the block's name in 32, cannot be put.
static std::vector<QmProp<V>> GetRows() {
    const auto no_layout = HiddenIf([](auto& view) { return !view.IsLayout(); });
    return {
        {424, AsUnit, u"PROP_DWG_UNITS", [](auto& view) { return view.block ? view.block->GetUnits() : 0; }, SetUnits,
         PropRowOnly, LockedIf(&V::IsLayout)},
        BasePointRow<0>(404, u"PROP_DWG_BLOCKX"),
        BasePointRow<1>(405, u"PROP_DWG_BLOCKY"),
        BasePointRow<2>(406, u"PROP_DWG_BLOCKZ"),

        PropCaptionOf<V>(u"PROP_VIEW"),
        {31, AsViewName, u"PROP_VIEW_NAME", &V::GetDisplayName,
         [](V& view, const std::u16string& name) { return view.table->RenameRecord(name, &view); }, PropRowOnly,
         LockedIf(&V::IsFixed)},
        {32, AsPlainText, u"PROP_VIEW_BLOCK",
         [](auto& view) { return view.block ? view.block->GetDisplayName() : std::u16string(); }, nullptr, PropRowOnly},
        {33, AsReal, u"PROP_VIEW_XCEN", [](auto& view) { return view.GetViewCenter().x; }, Change<CenterX>,
         PropRowOnly},
        {34, AsReal, u"PROP_VIEW_YCEN", [](auto& view) { return view.GetViewCenter().y; }, Change<CenterY>,
         PropRowOnly},
        {37, AsReal, u"PROP_VIEW_HEIGHT", [](auto& view) { return view.view_box.GetHeight(); }, Change<SetHeight>,
         PropRowOnly},

        {PropCaptionOf<V>(u"PROP_LAYOUT"), no_layout},
        {82, AsPaper, u"PROP_LO_PAPERSIZE", [](auto& view) { return view.page->paper.code; },
         [](V& view, int32_t code) {
             // Starts as a copy, so that whatever ViewGetPaperSize does not fill in keeps the
             // value of the former sheet.
             QmPaperSize paper = view.page->paper;
             // The same sheet, but the user may change its size.
             paper.code = 0;
             ViewGetPaperSize(paper, code);
             // Restored after the lookup, so that choosing another size does not turn the sheet.
             paper.landscape = view.page->paper.landscape;
             PutPaper(view, paper);
         },
         PropRowOnly, no_layout},
        {83, AsOrientation, u"PROP_LO_PAPERDIR", [](auto& view) { return view.page->paper.landscape; },
         [](V& view, bool landscape) {
             // Only the flag changes, while width and height stay: 210 by 297 then reads as 297 by
             // 210 in rows 84 and 85.
             QmPaperSize paper = view.page->paper;
             paper.landscape = landscape;
             PutPaper(view, paper);
         },
         PropRowOnly, no_layout},
        PaperSide<true>(84, u"PROP_LO_PAPERW"),
        PaperSide<false>(85, u"PROP_LO_PAPERH"),
        PaperOriginRow<&QmPageSetup::origin_x>(86, u"PROP_LO_PAPERX0"),
        PaperOriginRow<&QmPageSetup::origin_y>(87, u"PROP_LO_PAPERY0"),
    };
}

static std::vector<QmProp<V>> GetViewLines() {
    std::vector<QmProp<V>> rows = GetRows();
    // Lines without a format and a key, asked for by their numbers. Those that use GetExtents
    // refresh the view at each question.
    const std::vector<QmProp<V>> typed = {
        {1355, "block that it shows", &V::block, [](V& v, QmDbBlock* block) { return v.SetBlock(block, false); }},
        {1356, "shows the model", [](auto& v) { return !v.IsLayout(); }},
        {1358, "is a layout", [](auto& v) { return v.IsLayout(); }},
        Extent<&CGeRect::xmin>(1361, "left end of all that it shows"),
        Extent<&CGeRect::ymin>(1362, "lower end of all that it shows"),
        Extent<&CGeRect::xmax>(1363, "right end of all that it shows"),
        Extent<&CGeRect::ymax>(1364, "upper end of all that it shows"),
        {1365, "width of all that it shows", [](auto& v) { return GetExtents(v).GetWidth(); }},
        {1366, "height of all that it shows", [](auto& v) { return GetExtents(v).GetHeight(); }},
        {1367, "width of the visible part", [](auto& v) { return v.GetShownBox().GetWidth(); }},
        {1368, "height of the visible part", [](auto& v) { return v.GetShownBox().GetHeight(); }},
        Visible<&CGeRect::xmin>(1369, "left end of the visible part"),
        Visible<&CGeRect::ymin>(1370, "lower end of the visible part"),
        Visible<&CGeRect::xmax>(1371, "right end of the visible part"),
        Visible<&CGeRect::ymax>(1372, "upper end of the visible part"),
        {1373, "drawing units for a pixel", &V::units_per_pixel},
        {1374, "size of the pickbox in drawing units", &V::GetPickboxSize},
        {1376, "background colour", [](auto& v) { return v.GetColor(ColorBackground); }},
        {1377, "foreground colour", [](auto& v) { return v.GetColor(ColorForeground); }},
        {1378, "cursor colour", [](auto& v) { return v.GetColor(ColorCursor); }},
        {1381, "grid is shown", &V::grid_on, &V::SetGridOn},
        {1382, "cursor snaps to the grid", &V::grid_snap_on, &V::SetGridSnapOn},
        {1383, "object snap is on", [](auto& v) { return v.osnap.IsActive(); }, &V::SetOsnapOn},
        {1384, "object snaps, one bit each", [](auto& v) { return v.osnap.modes; },
         [](V& v, uint32_t modes) { v.osnap.modes = modes; }},
        {1385, "polar tracking is on", [](auto& v) { return v.polar.on; }, &V::SetPolarOn},
        {1386, "ortho mode is on", &V::ortho_on, &V::SetOrthoOn},
        {1390, "value of the host", &V::host_value, Stored},
        Paper(1391, "size of paper", [](auto& page) { return page.paper.code; }),
        Paper(1392, "paper lies across", [](auto& page) -> int32_t { return page.paper.landscape; }),
        Paper(1393, "width of the paper in mm", [](auto& page) { return page.paper.width; }),
        Paper(1394, "height of the paper in mm", [](auto& page) { return page.paper.height; }),
        {1397, "lengths of an old file become millimetres", &V::scale_on_load, Stored},
    };
    rows.insert(rows.end(), typed.begin(), typed.end());
    return Saved<V>({{1375, "keeps to its limits", &V::has_limits, &V::SetHasLimits},
                     PaperOrigin<&QmPageSetup::origin_x>(1395, "origin on the paper X"),
                     PaperOrigin<&QmPageSetup::origin_y>(1396, "origin on the paper Y")},
                    rows);
}

const QmPropTable<QmDbTableRecord>& GetViewProps() {
    // Made once, at the first call. It is handed out as a table for records, but the objects given
    // to it have to be views.
    static const QmProps<V> props(GetViewLines());
    return props;
}
