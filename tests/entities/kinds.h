// kinds.h: an entity of every kind, in its rarer states too, for tests that hold for all of them.
#pragma once

#include "database/mline_style.h"
#include "tests/entities/scene.h"

#include <initializer_list>

// Lists entities of every kind together with what tests expect of them. Each row of Kinds has a
// function that builds one entity in a given block and returns its handle. The helpers above the
// table share the steps: Change switches properties on, SetRow writes a property as text, and the
// Make functions build what takes more than a few calls. Functions that need a style, block or
// image look it up in the drawing by name first and create it only if it is not there, so they can
// run repeatedly in one drawing.
struct Kind {
    // Also becomes part of the test's name, so it must be unique and made of letters and digits
    // only.
    const char* name;
    // What property 3025 answers. Rows may share a type when they show different states of it, as
    // the polylines do.
    int32_t type;
    const char16_t* type_name;
    // All rows of the property list, headings included. It depends on the state as well as the
    // type: a polyline has 30 rows with fit 0, but 17 with fit 5 or 6.
    int rows;
    // A plain function pointer, so the lambdas in the table cannot capture anything.
    void* (*make)(void* block);
};

// Sets the flags in the order given and hands back the same entity, so that it can wrap the call
// that creates it.
inline void* Change(void* entity, std::initializer_list<int32_t> flags) {
    for (int32_t id : flags) qmPropPutBool(entity, id, 1);
    return entity;
}

// GoogleTest finds this by its name and prints the parameter with it, instead of the bytes of the
// struct.
inline void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

// Puts the same four vertices under any fit. With fit 0 the value of 1 makes each side a half
// circle; fit 101 gets 0.5 instead.
inline void* MakePolyline(void* block, int32_t fit, bool closed, std::initializer_list<int32_t> flags = {}) {
    void* const line = qmBlockAddPolyline(block, fit, closed, 0);
    const double points[][2] = {{1, 2}, {7, 3}, {8, 9}, {2, 6}};
    for (const auto& [x, y] : points) qmPlineAddVer2(line, nullptr, x, y, fit == 101 ? 0.5 : 1, 0, 0);
    // The first vertex has a segment behind it, so that all rows have values.
    KwFromHandle<QmDbEntity>(line, TagEntity)->SetPropValue(1, u"0");
    return Change(line, flags);
}

// Writes the value in its text form, as typing it into the row would. Property 1 chooses the
// vertex whose values the rows show, counted from 0.
inline void* SetRow(void* entity, int32_t id, const char16_t* text) {
    KwFromHandle<QmDbEntity>(entity, TagEntity)->SetPropValue(id, text);
    return entity;
}

/// Two triangles, one in the other when they are closed. One side of each is an arc.
inline void* MakeTwoPaths(void* block, bool closed) {
    void* const line = qmBlockAddPolyline(block, 0, closed, closed);
    const double points[][2] = {{0, 0}, {12, 0}, {4, 9}, {4, 2}, {8, 2}, {5, 5}};
    // The test on x picks (4, 9) and (4, 2). The first bends the side that closes the outer
    // triangle, the second the side to (8, 2).
    for (const auto& [x, y] : points) qmPlineAddVer2(line, nullptr, x, y, x == 4 ? 0.3 : 0, 0, 0);
    // Ends the first path at the third vertex, as indexes start at 0. The other three vertices
    // form the second path.
    qmPropPutBool(qmPlineGetVer(line, 2), 5005, 1);
    return SetRow(line, 1, u"0");
}

/// To the right of its vertices, with three lines that are not alike.
inline void* MakeWall(void* block) {
    void* const drawing = qmPropGetHandle(block, 1004);
    // The drawing may hold the style from an earlier call, and then it is used as it is.
    void* style = qmDrwGetObjectByName(drawing, 8, u"Wall");
    if (!style) {
        style = qmDrwAddMlineStyle(drawing, u"Wall");
        auto* const wall = static_cast<QmDbMlineStyle*>(KwFromHandle<QmDbTableRecord>(style, TagRecord));
        wall->AddLine(0.2, 0xFF, nullptr);
        wall->SortLines();
    }
    void* const line = qmBlockAddMline(block, 0, 0);
    // The points lie on the parabola y = x * x / 9, here (1, 0.11), (9, 9) and (12, 16), so three
    // of them are never in one line and the middle one is a real corner.
    for (const double x : {1, 9, 12}) qmMlineAddVer(line, nullptr, x, x * x / 9);
    qmPropPutHandle(line, 3351, style);
    qmPropPutInt(line, 3352, 0);
    return SetRow(line, 1, u"0");
}

/// Of a block that looks different from every side, and holds another one.
inline void* MakeReference(void* block) {
    void* const drawing = KwToHandle(KwFromHandle<QmDbTableRecord>(block, TagRecord)->drawing);
    // Only the outer block is looked up. Dot is created together with it, and has to come first
    // because Symbol inserts it.
    void* symbol = qmDrwGetObjectByName(drawing, 5, u"Symbol");
    if (!symbol) {
        void* const dot = qmDrwAddBlock(drawing, u"Dot", 0, 0);
        qmBlockAddCircle(dot, 1, 1, 1, 0);
        symbol = qmDrwAddBlock(drawing, u"Symbol", 1, 1);
        qmBlockAddLine(symbol, 0, 0, 5, 2);
        qmBlockAddBlockRef(symbol, dot, 7, 3, 0.5, 0.2);
    }
    // Scales multiply and turns add up through both levels: the circle of radius 1 is halved in
    // Symbol and doubled here, so it shows with radius 1, turned by 0.2 + 0.7 = 0.9.
    return qmBlockAddBlockRef(block, symbol, 3, 4, 2, 0.7);
}

inline void* MakeAttribute(void* block) {
    void* const attribute = qmBlockAddAttDef(block, 0, u"TAG", u"Which?", u"none", 1, 2, 12, 1, 1, 0, 0);
    qmPropPutFloat(attribute, 3516, 5);
    qmPropPutFloat(attribute, 3517, 5);
    return attribute;
}

// A row added here is at once run through every test that uses the table. Its type, name and row
// count have to fit the state that its function leaves the entity in.
inline const Kind Kinds[] = {
    {"Line", 101, u"Line", 12, [](void* b) { return qmBlockAddLine(b, 1, 2, 4, 6); }},
    {"Polyline", 102, u"Polyline", 30, [](void* b) { return MakePolyline(b, 0, false); }},
    {"ClosedPolyline", 102, u"Polyline", 30, [](void* b) { return MakePolyline(b, 0, true, {3311}); }},
    {"QuadraticSpline", 102, u"Polyline", 17, [](void* b) { return MakePolyline(b, 5, false); }},
    {"CubicSpline", 102, u"Polyline", 17, [](void* b) { return MakePolyline(b, 6, true); }},
    {"FitSpline", 102, u"Polyline", 20, [](void* b) { return MakePolyline(b, 99, false); }},
    {"LinearQuadratic", 102, u"Polyline", 18, [](void* b) { return MakePolyline(b, 102, true); }},
    {"TwoPaths", 102, u"Polyline", 30, [](void* b) { return MakeTwoPaths(b, true); }},
    {"TwoOpenPaths", 102, u"Polyline", 30, [](void* b) { return MakeTwoPaths(b, false); }},
    {"WidePolyline", 102, u"Polyline", 30,
     [](void* b) {
         void* const line = MakePolyline(b, 0, true);
         // The width of the line as a whole, while the next entry sets one at a single vertex.
         qmPropPutFloat(line, 3305, 0.4);
         return line;
     }},
    {"TaperedPolyline", 102, u"Polyline", 30,
     [](void* b) {
         void* const line = MakePolyline(b, 0, false);
         qmPropPutFloat(qmPlineGetVer(line, 1), 5012, 0.6);
         return line;
     }},
    {"DirectedSpline", 102, u"Polyline", 20,
     [](void* b) {
         void* const line = MakePolyline(b, 99, false, {3313, 3315});
         qmPropPutFloat(line, 3314, 2.5);
         return line;
     }},
    {"RoundCorners", 102, u"Polyline", 22, [](void* b) { return SetRow(MakePolyline(b, 101, true), 2, u"1"); }},
    {"CutCorners", 102, u"Polyline", 22, [](void* b) { return SetRow(MakePolyline(b, 101, false, {3307}), 1, u"1"); }},
    {"Rectangle", 118, u"Rectangle", 14, [](void* b) { return qmBlockAddRect(b, 3, 4, 5, 2, 0.7, 1); }},
    {"RoundRectangle", 118, u"Rectangle", 14, [](void* b) { return qmBlockAddRect2(b, 3, 4, 5, 2, 0.5, 0); }},
    {"Multiline", 127, u"MLine", 25,
     [](void* b) {
         void* const line = qmBlockAddMline(b, 0, 1);
         for (const double x : {1, 5, 9}) qmMlineAddVer(line, nullptr, x, x * x / 9);
         // Chooses the first vertex to be shown. Like all rows that depend on a vertex, those of a
         // multiline show only one at a time.
         KwFromHandle<QmDbEntity>(line, TagEntity)->SetPropValue(1, u"0");
         return line;
     }},
    {"TopMultiline", 127, u"MLine", 25,
     [](void* b) {
         void* const line = qmBlockAddMline(b, 0, 0);
         for (const double x : {1, 5, 9}) qmMlineAddVer(line, nullptr, x, x * x / 9);
         qmPropPutInt(line, 3352, 0);
         return SetRow(line, 1, u"0");
     }},
    {"Wall", 127, u"MLine", 25, MakeWall},
    {"Image", 115, u"Image", 14,
     [](void* b) {
         void* const drawing = qmPropGetHandle(b, 1004);
         void* image = qmDrwGetObjectByName(drawing, 6, u"plan");
         // The image belongs to the drawing and may be shared, while each call makes its own
         // reference to it.
         if (!image) image = qmDrwAddImage2(drawing, u"plan", 8, 4, 24);
         qmPropPutStr(image, 1405, u"plan.bmp");
         void* const ref = qmBlockAddImageRef(b, image, 1, 2, 8, 3, 1);
         qmPropPutFloat(ref, 3561, 0.5);
         return ref;
     }},
    {"Hatch", 124, u"Hatch", 5,
     [](void* b) {
         void* const hatch = qmBlockAddHatch(b, nullptr, nullptr, 1, 0);
         qmPropPutBool(hatch, 3636, 0);
         // The boundary is given in a fixed order: start, the points of a loop, the end of that
         // loop, then the end of all. The first point is not repeated.
         qmHatchBoundStart(hatch);
         // Gives the triangle (1, 0.11), (6, 4) and (4, 1.78).
         for (const double x : {1, 6, 4}) qmHatchBoundPoint(hatch, x, x * x / 9);
         qmHatchBoundEndLoop(hatch);
         qmHatchBoundEnd(hatch);
         // Without strokes the whole area is shown.
         qmHatchSetPattern(hatch, nullptr, u"0,0,0,0,0", 1, 0.3);
         return hatch;
     }},
    {"Circle", 103, u"Circle", 11, [](void* b) { return qmBlockAddCircle(b, 3, 4, 2, 1); }},
    {"Arc", 104, u"Arc", 19, [](void* b) { return qmBlockAddArc(b, 3, 4, 2, 0.3, 1.9); }},
    {"Sector", 104, u"Arc", 19,
     [](void* b) {
         // The sweep is negative, so the arc runs clockwise from 1 to -1.5. Property 3250 closes
         // it through its centre.
         return Change(qmBlockAddArc(b, 3, 4, 2, 1, -2.5), {3248, 3250});
     }},
    {"Point", 107, u"Point", 13, [](void* b) { return qmBlockAddPoint(b, 3, 4); }},
    {"StyledPoint", 107, u"Point", 13, [](void* b) { return qmBlockAddPoint2(b, 3, 4, 34, 1.5); }},
    {"Xline", 108, u"Xline", 8, [](void* b) { return qmBlockAddXline(b, 3, 4, 0.7, 0); }},
    {"Ray", 108, u"Xline", 8, [](void* b) { return qmBlockAddXline(b, 3, 4, 2.7, 1); }},
    {"Ellipse", 109, u"Ellipse", 21, [](void* b) { return qmBlockAddEllipse(b, 3, 4, 3, 1, 0.5, 0, 0); }},
    {"EllipticArc", 109, u"Ellipse", 21, [](void* b) { return qmBlockAddEllipse(b, 3, 4, 3, 1, 0.5, 0.4, 2.1); }},
    {"EllipticSector", 109, u"Ellipse", 21,
     [](void* b) {
         // Runs clockwise from 6 to 4.8, and 3282 closes it as 3250 does for an arc.
         return Change(qmBlockAddEllipse(b, 3, 4, 3, 1, 0.5, 6, -1.2), {3280, 3282});
     }},
    {"Bezier", 125, u"Bezier curve", 11, [](void* b) { return qmBlockAddBezier(b, 1, 2, 0.2, 7, 9, 1.4); }},
    {"BlockReference", 105, u"Block Reference", 10, MakeReference},
    {"AttributeDefinition", 120, u"Attribute Definition", 24, MakeAttribute},
    {"Text", 110, u"Text", 16, [](void* b) { return qmBlockAddText2(b, u"Text", 3, 4, 4, 2, 0.7, 0.4, 0.2); }},
    {"Label", 111, u"WinText", 11, [](void* b) { return qmBlockAddTextWin2(b, u"Label", 3, 4, 4, -12, 1, 0, 0); }},
    {"MText", 122, u"MText", 19,
     [](void* b) { return qmBlockAddMText(b, u"Two {\\H2x;lines}\\Pand \\S1/2;", 3, 4, 9, 7, 0.4, 1, 1); }},
    {"ArcText", 123, u"Arc Text", 15, [](void* b) { return qmBlockAddArcText(b, u"around", 3, 4, 9, 1, 1, 2, 1, 1); }},
    {"RotatedDimension", 131, u"Rotated Dimension", 12,
     [](void* b) { return qmBlockAddDimRot(b, 0, 0, 20, 5, 5, 8, 0.2, nullptr); }},
    {"AlignedDimension", 132, u"Aligned Dimension", 11,
     [](void* b) { return qmBlockAddDimAli2(b, 0, 0, 20, 5, 3, nullptr); }},
    {"OrdinateDimension", 133, u"Ordinate Dimension", 9,
     [](void* b) { return qmBlockAddDimOrd(b, 10, 20, 12, 50, 1, nullptr); }},
    {"RadialDimension", 134, u"Radial Dimension", 11,
     [](void* b) { return qmBlockAddDimRad(b, 0, 0, 3, 4, 9, 12, nullptr); }},
    {"DiametricDimension", 135, u"Diametric Dimension", 11,
     [](void* b) { return qmBlockAddDimDia(b, 0, 0, 3, 4, 9, 12, nullptr); }},
    {"AngularDimension", 136, u"Angular Dimension", 17,
     [](void* b) { return qmBlockAddDimAng(b, 0, 0, 10, 0, 0, 10, 15, 15, 0.5, nullptr); }},
    {"Leader", 137, u"Leader", 12, [](void* b) { return qmBlockAddLeader(b, u"Two\\Plines", 20, 12, 3, 1, 2, 0, 1); }},
    {"RoadPlan", 141, u"Road Plan", 26,
     [](void* b) {
         void* const road = qmBlockAddRPlan(b);
         // Gives the vertices (0, 0), (200, 40), (500, 250) and (600, 360).
         for (const double x : {0, 200, 500, 600}) qmRPlanAddVer(road, x, x * x / 1000);
         // The curve goes to the second vertex, which has a straight piece on either side. The
         // ends of the road have only one.
         qmRPlanSetCurve(qmRPlanGetVer(road, 1), 300, 30, 20);
         // Shows the values of vertex 1, the one with the curve, so that its rows are filled.
         return SetRow(road, 3782, u"1");
     }},
    {"Triangle", 126, u"3D Face", 13, [](void* b) { return qmBlockAddFace(b, 2, 0, 0, 0, 1, 0, 0, 0, 1, 5); }},
    {"Quadrilateral", 126, u"3D Face", 17,
     [](void* b) { return qmBlockAddFace4(b, 5, 0, 0, 0, 4, 0, 1, 3, 3, 2, 0, 2, 3); }},
};
