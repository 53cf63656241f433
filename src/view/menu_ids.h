// menu_ids.h: the numbers of what the menu of a right click offers for one grip, vertex or reference only.
#pragma once

#include <cstdint>

enum QmMenuId : int32_t {
    /* While grips are dragged */
    MenuDropGrips = 32101,
    MenuGripInput,
    MenuGripSnapEnd,
    MenuGripSnapMid,
    MenuGripSnapIntersection,
    MenuGripSnapCenter,
    MenuGripSnapQuadrant,
    MenuGripSnapTangent,
    MenuGripSnapPerpendicular,
    MenuGripSnapNode,
    MenuGripSnapInsert,
    MenuGripSnapNear,
    MenuGripSnapNone,

    /* On a vertex of a road, or between two */
    MenuRoadCurrent = 32141,
    MenuRoadContinue,
    MenuRoadInsert,
    MenuRoadDelete,
    MenuRoadValues = 32146,

    /* On a reference to a block */
    MenuEditBlock = 32151,

    MenuFirst = MenuDropGrips,
    MenuLast = 32199
};

/// On a vertex; 0 where there is no such item.
struct QmVertexMenu {
    int32_t set_current, insert, go_on, remove, fillet, reverse, fix, unfix;
};
constexpr QmVertexMenu PolylineMenu = {32121, 32122, 32123, 32124, 32125, 32126, 32127, 32128};
constexpr QmVertexMenu MultilineMenu = {32131, 32132, 32133, 32134, 0, 32135, 32136, 32137};
