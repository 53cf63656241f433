// spaces.cpp: the properties of blocks, and of views and layouts.
#include "database/block.h"
#include "database/view.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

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

const QmPropTable<QmDbTableRecord>& GetViewProps() {
    static const QmProps<V> props({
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
        {1375, "keeps to its limits", &V::has_limits, &V::SetHasLimits},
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
        PaperOrigin<&QmPageSetup::origin_x>(1395, "origin on the paper X"),
        PaperOrigin<&QmPageSetup::origin_y>(1396, "origin on the paper Y"),
        {1397, "lengths of an old file become millimetres", &V::scale_on_load, Stored},
    });
    return props;
}
