// spaces.cpp: the properties of blocks, and of views and layouts.
#include "database/block.h"
#include "database/view.h"
#include "properties/tables.h"

using Exchange = QmPropExchange;

const QmPropTable<QmDbTableRecord>& GetBlockProps() {
    using B = QmDbBlock;
    static const QmProps<B> props({
        {1305, &B::base_x, [](B& b, double x) { b.SetBasePoint(x, b.base_y, b.base_z); }},
        {1306, &B::base_y, [](B& b, double y) { b.SetBasePoint(b.base_x, y, b.base_z); }},
        {1307, &B::base_z, [](B& b, double z) { b.SetBasePoint(b.base_x, b.base_y, z); }},
        {1308, [](auto& b) { return (b.flags & BlkUniformScale) != 0; }, &B::SetUniformScale},
        {1309, &B::GetUnits, &B::SetUnits},
        {1310, &B::GetUnitsScale},
        {1311, [](auto& b) { return b.type == BlockModel; }},
        {1312, [](auto& b) { return b.type == BlockPaper; }},
        {1313, [](auto& b) { return b.type != BlockUser; }},
        {1314, [](auto& b) { return b.type == BlockUser; }},
        {1315, [](auto& b) { return (b.flags & BlkAnonymous) != 0; }},
        {1316, [](auto& b) { return b.GetName().starts_with(u"*D"); }},
        {1317, [](auto& b) { return b.GetName().starts_with(u"*H"); }},
        {1319, &B::CountNonErased},
        {1320, [](auto& b) { return b.selection.GetCount(); }},
        {1327, [](auto& b) { return (b.flags & BlkHasAttributes) != 0; }},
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
static QmProp<V> Extent(int32_t id) {
    return {id, [](auto& view) { return GetExtents(view).*side; }};
}
template <double CGeRect::*side>
static QmProp<V> Visible(int32_t id) {
    return {id, [](auto& view) { return view.GetShownBox().*side; }};
}

/// Of the page of a layout; other views have none.
template <class Get>
static QmProp<V> Paper(int32_t id, Get get) {
    return {id, [=](auto& view) { return view.IsLayout() ? get(*view.page) : decltype(get(*view.page))(); }};
}
template <double QmPageSetup::*member>
static QmProp<V> PaperOrigin(int32_t id) {
    return {id, [](auto& view) { return view.IsLayout() ? view.page->*member : 0; },
            [](V& view, double value) {
                if (view.IsLayout()) view.page->*member = value;
                return view.IsLayout();
            }};
}

const QmPropTable<QmDbTableRecord>& GetViewProps() {
    static const QmProps<V> props({
        {1355, &V::block, [](V& v, QmDbBlock* block) { return v.SetBlock(block, false); }},
        {1356, [](auto& v) { return !v.IsLayout(); }},
        {1358, [](auto& v) { return v.IsLayout(); }},
        Extent<&CGeRect::xmin>(1361),
        Extent<&CGeRect::ymin>(1362),
        Extent<&CGeRect::xmax>(1363),
        Extent<&CGeRect::ymax>(1364),
        {1365, [](auto& v) { return GetExtents(v).GetWidth(); }},
        {1366, [](auto& v) { return GetExtents(v).GetHeight(); }},
        {1367, [](auto& v) { return v.GetShownBox().GetWidth(); }},
        {1368, [](auto& v) { return v.GetShownBox().GetHeight(); }},
        Visible<&CGeRect::xmin>(1369),
        Visible<&CGeRect::ymin>(1370),
        Visible<&CGeRect::xmax>(1371),
        Visible<&CGeRect::ymax>(1372),
        {1373, &V::units_per_pixel},
        {1374, &V::GetPickboxSize},
        {1375, &V::has_limits, &V::SetHasLimits},
        {1376, [](auto& v) { return v.GetColor(ColorBackground); }},
        {1377, [](auto& v) { return v.GetColor(ColorForeground); }},
        {1378, [](auto& v) { return v.GetColor(ColorCursor); }},
        {1381, &V::grid_on, &V::SetGridOn},
        {1382, &V::grid_snap_on, &V::SetGridSnapOn},
        {1383, [](auto& v) { return v.osnap.IsActive(); }, &V::SetOsnapOn},
        {1384, [](auto& v) { return v.osnap.modes; }, [](V& v, uint32_t modes) { v.osnap.modes = modes; }},
        {1385, [](auto& v) { return v.polar.on; }, &V::SetPolarOn},
        {1386, &V::ortho_on, &V::SetOrthoOn},
        {1390, &V::host_value, Stored},
        Paper(1391, [](auto& page) { return page.paper.code; }),
        Paper(1392, [](auto& page) -> int32_t { return page.paper.landscape; }),
        Paper(1393, [](auto& page) { return page.paper.width; }),
        Paper(1394, [](auto& page) { return page.paper.height; }),
        PaperOrigin<&QmPageSetup::origin_x>(1395),
        PaperOrigin<&QmPageSetup::origin_y>(1396),
        {1397, &V::scale_on_load, Stored},
    });
    return props;
}
