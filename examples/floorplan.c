/* floorplan.c: a host program that draws the plan of a small house, keeps it in the file floorplan.qmd, loads that file
 * again and writes a picture of it: floorplan.bmp, or the file that is named. With --window it opens the plan plan.qmd in a
 * window instead, and draws it only when it is not there yet. */
#include "floorplan.h"

#include <morvelant.h>
#include <stdio.h>
#include <string.h>
#include <unistd.h>

/* Properties, by their numbers. */
enum {
    EngineLeastFilledLetters = 82, /* in pixels */
    EngineSettingsName = 136,
    DrawingBackground = 414,
    DrawingForeground = 416,
    DrawingCursor = 418,
    DrawingShowsLineweights = 435,
    DrawingLayer = 511,
    DrawingDimensionStyle = 515,
    DimensionStrokeSize = 1212,
    DimensionArrowhead = 1215, /* and 1216 for the second one */
    DimensionDecimals = 1221,
    DimensionLineBeyond = 1223,
    DimensionLineBefore = 1224,
    DimensionTextGap = 1225,
    DimensionTextHeight = 1235,
    ViewGridOn = 1381,
    ViewSnapsOn = 1383,
    ViewSnaps = 1384,
    EntityColor = 3003,
    EntityBorderColor = 3004,
    EntityHasBorder = 3019
};

/* A quarter turn, in radians. */
static const double quarter = 1.5707963267948966;

/* What the cursor snaps to. */
enum { SnapEnd = 2, SnapMiddle = 4, SnapCentre = 8, SnapIntersection = 32 };

/* Tables of a drawing. */
enum { Blocks = 5, Views = 7 };

/* A kind of arrowhead. */
enum { ObliqueStroke = 5 };

static void* drawing;
static void* model;

/* Everything is in millimetres. */

static void Line(double x0, double y0, double x1, double y1) { qmBlockAddLine(model, x0, y0, x1, y1); }

static void Box(double x0, double y0, double x1, double y1) {
    Line(x0, y0, x1, y0);
    Line(x1, y0, x1, y1);
    Line(x1, y1, x0, y1);
    Line(x0, y1, x0, y0);
}

/* What is drawn next lies on a new layer, in its colour, linetype and width in hundredths of a millimetre. */
static void BeginLayer(const char16_t* name, const char16_t* color, void* linetype, int32_t width) {
    qmPropPutHandle(drawing, DrawingLayer, qmDrwAddLayer(drawing, name, color, linetype, width));
}

/* ---- The house ---- */

typedef struct {
    int count;
    double at[16][2];
} Outline;

static const Outline walls[] = {
    {6, {{0, 0}, {1200, 0}, {1200, 300}, {300, 300}, {300, 1400}, {0, 1400}}},
    {8, {{0, 3200}, {300, 3200}, {300, 4400}, {4600, 4400}, {4600, 4520}, {300, 4520}, {300, 5400}, {0, 5400}}},
    {6, {{0, 6800}, {300, 6800}, {300, 7700}, {1000, 7700}, {1000, 8000}, {0, 8000}}},
    {4, {{2600, 7700}, {3800, 7700}, {3800, 8000}, {2600, 8000}}},
    {4, {{3600, 0}, {4200, 0}, {4200, 300}, {3600, 300}}},
    {16,
     {{5000, 7700},
      {6600, 7700},
      {6600, 4520},
      {5800, 4520},
      {5800, 4400},
      {6600, 4400},
      {6600, 4300},
      {6720, 4300},
      {6720, 5000},
      {7200, 5000},
      {7200, 5120},
      {6720, 5120},
      {6720, 7700},
      {7500, 7700},
      {7500, 8000},
      {5000, 8000}}},
    {12,
     {{5800, 0},
      {8200, 0},
      {8200, 300},
      {6720, 300},
      {6720, 3200},
      {7000, 3200},
      {7000, 3320},
      {6720, 3320},
      {6720, 3400},
      {6600, 3400},
      {6600, 300},
      {5800, 300}}},
    {8,
     {{7800, 3200},
      {11700, 3200},
      {11700, 2400},
      {12000, 2400},
      {12000, 3600},
      {11700, 3600},
      {11700, 3320},
      {7800, 3320}}},
    {12,
     {{7900, 5000},
      {9500, 5000},
      {9500, 5120},
      {9120, 5120},
      {9120, 7700},
      {9900, 7700},
      {9900, 8000},
      {8300, 8000},
      {8300, 7700},
      {9000, 7700},
      {9000, 5120},
      {7900, 5120}}},
    {6, {{10200, 0}, {12000, 0}, {12000, 1200}, {11700, 1200}, {11700, 300}, {10200, 300}}},
    {8,
     {{10300, 5000},
      {11700, 5000},
      {11700, 4600},
      {12000, 4600},
      {12000, 5900},
      {11700, 5900},
      {11700, 5120},
      {10300, 5120}}},
    {6, {{11100, 7700}, {11700, 7700}, {11700, 7000}, {12000, 7000}, {12000, 8000}, {11100, 8000}}},
};

/* Slanting lines inside an outline: each begins and ends where it crosses a side. */
static void Hatch(const Outline* wall, double distance) {
    for (double sum = distance; sum < 20000; sum += distance) {
        double crossing[16];
        int count = 0;
        for (int i = 0; i < wall->count; i++) {
            const double *a = wall->at[i], *b = wall->at[(i + 1) % wall->count];
            const double from = a[0] + a[1], to = b[0] + b[1];
            if ((from <= sum) == (to <= sum)) continue;
            const double x = a[0] + (b[0] - a[0]) * (sum - from) / (to - from);
            int place = count++;
            for (; place && crossing[place - 1] > x; place--) crossing[place] = crossing[place - 1];
            crossing[place] = x;
        }
        for (int i = 0; i + 1 < count; i += 2)
            Line(crossing[i], sum - crossing[i], crossing[i + 1], sum - crossing[i + 1]);
    }
}

/* Openings in the outer walls. */
static const double windows[][4] = {
    {1200, 0, 3600, 300},     {4200, 0, 5800, 300},       {8200, 0, 10200, 300},      {1000, 7700, 2600, 8000},
    {3800, 7700, 5000, 8000}, {7500, 7700, 8300, 8000},   {9900, 7700, 11100, 8000},  {0, 1400, 300, 3200},
    {0, 5400, 300, 6800},     {11700, 1200, 12000, 2400}, {11700, 5900, 12000, 7000},
};

static void Window(const double* w) {
    Box(w[0], w[1], w[2], w[3]);
    /* The pane lies along the longer side. */
    if (w[2] - w[0] > w[3] - w[1])
        Box(w[0], w[1] + 120, w[2], w[1] + 180);
    else
        Box(w[0] + 120, w[1], w[0] + 180, w[3]);
}

/* The four ways along the walls: right, up, left, down. */
static const double way[4][2] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

typedef struct {
    double x, y, width; /* of the hinge */
    int open, closed;   /* the way that the leaf points */
} Door;

static const Door doors[] = {
    {5800, 4520, 1200, 1, 2}, {6720, 3400, 900, 0, 1}, {7000, 3200, 800, 3, 0},
    {7200, 5120, 700, 1, 0},  {9500, 5120, 800, 1, 0}, {11700, 4600, 1000, 2, 3},
};

/* The leaf stands open, and an arc shows how it closes. */
static void DrawDoor(const Door* door) {
    const double *open = way[door->open], *closed = way[door->closed], thickness = 40;
    Box(door->x, door->y, door->x + open[0] * door->width + closed[0] * thickness,
        door->y + open[1] * door->width + closed[1] * thickness);
    const int left = (door->open + 1) % 4 == door->closed;
    qmBlockAddArc(model, door->x, door->y, door->width, door->open * quarter, left ? quarter : -quarter);
}

static const double furniture[][4] = {
    /* Living room: sofa, shelf. */
    {500, 500, 1400, 3000},
    {500, 750, 1150, 1875},
    {500, 1875, 1150, 2750},
    {4900, 600, 6400, 950},
    /* Dining table with six chairs. */
    {3600, 2500, 5600, 3500},
    {3750, 2150, 4200, 2400},
    {4375, 2150, 4825, 2400},
    {5000, 2150, 5450, 2400},
    {3750, 3600, 4200, 3850},
    {4375, 3600, 4825, 3850},
    {5000, 3600, 5450, 3850},
    /* Kitchen: counter, sink, cooker, island. */
    {300, 7100, 6600, 7700},
    {1500, 7200, 2100, 7600},
    {3900, 7150, 4500, 7650},
    {2200, 5300, 4200, 6200},
    /* Bedroom: bed, pillows, blanket, bedside tables, wardrobe. */
    {8600, 300, 10400, 2400},
    {8700, 350, 9450, 750},
    {9550, 350, 10300, 750},
    {8600, 950, 10400, 2400},
    {8050, 300, 8500, 700},
    {10500, 300, 10950, 700},
    {8300, 2600, 11700, 3200},
    /* Bathroom: tub, basin. */
    {8200, 5120, 9000, 6900},
    {8300, 5220, 8900, 6800},
    {6720, 6200, 7200, 7000},
    /* Study: desk, chair, shelf. */
    {10000, 7000, 11600, 7650},
    {10550, 6450, 11050, 6850},
    {9120, 6100, 9450, 7700},
};

/* Low table, rings of the cooker, drains, lamps beside the bed. */
static const double round_things[][3] = {
    {2450, 1800, 450}, {4050, 7280, 70}, {4350, 7280, 90}, {4050, 7530, 90},  {4350, 7530, 70},
    {1800, 7400, 35},  {8600, 6650, 35}, {8275, 500, 110}, {10725, 500, 110},
};

/* Centre and size of each tree. */
static const double trees[][3] = {
    {10300, -1300, 750}, {11600, -2000, 500}, {7100, -2300, 400}, {-1000, -1700, 600}, {-1150, 2300, 450},
};

static void Tree(const double* tree) {
    void* crown = qmBlockAddCircle(model, tree[0], tree[1], tree[2], 1);
    qmPropPutStr(crown, EntityColor, u"214, 226, 200");
    qmPropPutBool(crown, EntityHasBorder, 1);
    qmPropPutStr(crown, EntityBorderColor, u"120, 160, 110");
    qmBlockAddPoint2(model, tree[0], tree[1], 2, 200);
}

/* The middle of each wall, which the builder marks first. */
static const double across[] = {150, 6660, 9060, 11850}, up[] = {150, 3260, 4460, 7850};

/* Where in a text its point lies. */
enum { TextCentre = 4 };

static const struct {
    const char16_t* name;
    double x, y;
} rooms[] = {
    {u"Living room", 1900, 3850}, {u"Kitchen", 3200, 6650}, {u"Bedroom", 7600, 1600},
    {u"Hall", 9900, 4150},        {u"Bath", 7700, 6150},    {u"Study", 10400, 6000},
};

static void Draw(void) {
    void* axis = qmDrwAddLinetype(drawing, u"Axis", u"A,500,-120,0,-120");
    void* dashed = qmDrwAddLinetype(drawing, u"Dashed", u"A,180,-120");

    BeginLayer(u"Terrace", u"120, 160, 110", dashed, 13);
    for (double x = 1000; x <= 6200; x += 650) Line(x, -2000, x, -150);
    for (double y = -2000; y <= -150; y += 616) Line(1000, y, 6200, y);

    BeginLayer(u"Garden", u"120, 160, 110", NULL, 18);
    for (size_t i = 0; i < sizeof trees / sizeof *trees; i++) Tree(trees[i]);
    /* A path leads from the terrace into the garden. */
    qmBlockAddBezier(model, 6200, -500, 0, 9000, -3000, -quarter);
    qmBlockAddBezier(model, 6200, -1300, 0, 8000, -3000, -quarter);

    BeginLayer(u"Axes", u"230, 165, 155", axis, 13);
    for (int i = 0; i < 4; i++) {
        Line(across[i], -2700, across[i], 8900);
        Line(-1700, up[i], 13000, up[i]);
    }

    BeginLayer(u"Wall hatch", u"150, 150, 155", NULL, 13);
    for (size_t i = 0; i < sizeof walls / sizeof *walls; i++) Hatch(&walls[i], 110);
    BeginLayer(u"Walls", u"35, 35, 45", NULL, 50);
    for (size_t i = 0; i < sizeof walls / sizeof *walls; i++)
        for (int k = 0; k < walls[i].count; k++) {
            const double *a = walls[i].at[k], *b = walls[i].at[(k + 1) % walls[i].count];
            Line(a[0], a[1], b[0], b[1]);
        }

    BeginLayer(u"Windows", u"40, 110, 190", NULL, 18);
    for (size_t i = 0; i < sizeof windows / sizeof *windows; i++) Window(windows[i]);

    BeginLayer(u"Doors", u"160, 95, 40", NULL, 25);
    for (size_t i = 0; i < sizeof doors / sizeof *doors; i++) DrawDoor(&doors[i]);

    BeginLayer(u"Furniture", u"110, 120, 130", NULL, 15);
    for (size_t i = 0; i < sizeof furniture / sizeof *furniture; i++)
        Box(furniture[i][0], furniture[i][1], furniture[i][2], furniture[i][3]);
    for (size_t i = 0; i < sizeof round_things / sizeof *round_things; i++)
        qmBlockAddCircle(model, round_things[i][0], round_things[i][1], round_things[i][2], 0);
    /* Basin and toilet. */
    qmBlockAddEllipse(model, 6960, 6600, 300, 170, quarter, 0, 0);
    qmBlockAddEllipse(model, 7650, 7400, 260, 190, quarter, 0, 0);
    Box(7430, 7560, 7870, 7700);

    BeginLayer(u"Rooms", u"60, 60, 75", NULL, 18);
    for (size_t i = 0; i < sizeof rooms / sizeof *rooms; i++)
        qmBlockAddText2(model, rooms[i].name, rooms[i].x, rooms[i].y, TextCentre, 220, 1, 0, 0);

    BeginLayer(u"Measures", u"90, 90, 100", NULL, 13);
    void* const sizes = qmPropGetHandle(drawing, DrawingDimensionStyle);
    static const struct {
        int32_t property;
        double value;
    } style[] = {{DimensionStrokeSize, 70},
                 {DimensionTextHeight, 110},
                 {DimensionTextGap, 50},
                 {DimensionLineBeyond, 70},
                 {DimensionLineBefore, 60}};
    for (size_t i = 0; i < sizeof style / sizeof *style; i++) qmPropPutFloat(sizes, style[i].property, style[i].value);
    for (int i = 0; i < 2; i++) qmPropPutInt(sizes, DimensionArrowhead + i, ObliqueStroke);
    qmPropPutInt(sizes, DimensionDecimals, 0);
    static const double across[] = {0, 300, 6600, 6720, 9000, 9120, 11700, 12000};
    static const double up[] = {0, 300, 3200, 3320, 5000, 5120, 7700, 8000};
    for (int i = 1; i < 8; i++) {
        qmBlockAddDimHor(model, across[i - 1], 8200, across[i], 8200, 8500, NULL);
        qmBlockAddDimVer(model, 12200, up[i - 1], 12200, up[i], 12600, NULL);
    }
    qmBlockAddDimHor(model, 0, 8200, 12000, 8200, 9000, NULL);
    qmBlockAddDimVer(model, 12200, 0, 12200, 8000, 13100, NULL);
}

/* Draws the plan and keeps it in a file. */
static int Save(const char16_t* file) {
    drawing = qmCreateDrawing();
    model = qmDrwGetFirstObject(drawing, Blocks);
    qmPropPutStr(drawing, DrawingBackground, u"252, 251, 247");
    qmPropPutStr(drawing, DrawingForeground, u"30, 30, 40");
    qmPropPutStr(drawing, DrawingCursor, u"30, 30, 40");
    qmPropPutBool(drawing, DrawingShowsLineweights, 1);
    void* const view = qmDrwGetFirstObject(drawing, Views);
    qmPropPutBool(view, ViewGridOn, 0);
    qmPropPutBool(view, ViewSnapsOn, 1);
    qmPropPutInt(view, ViewSnaps, SnapEnd | SnapMiddle | SnapCentre | SnapIntersection);
    Draw();
    const int saved = qmDrwSave(drawing, file, 0, NULL);
    qmDeleteDrawing(drawing);
    return saved;
}

static int WritePicture(void* view, const char16_t* picture) {
    return qmViewRasterize(view, picture, -2000, -3000, 13500, 9400, 0.1);
}

/* Loads a plan and writes its picture or, without a name for that, opens it in a window. */
static int Open(const char16_t* file, const char16_t* picture) {
    drawing = qmCreateDrawing();
    int opened = qmDrwLoad(drawing, file, 0, NULL);
    if (opened) {
        qmDrwRegenViews(drawing, NULL);
        void* view = qmDrwGetFirstObject(drawing, Views);
        if (picture)
            opened = WritePicture(view, picture);
        else
            ShowInWindow(drawing, view);
    }
    qmDeleteDrawing(drawing);
    return opened;
}

int main(int argc, char** argv) {
    const char* name = argc > 1 ? argv[1] : "floorplan.bmp";
    const int in_window = !strcmp(name, "--window");
    char16_t picture[260] = {0};
    for (size_t i = 0; name[i] && i < 259; i++) picture[i] = (unsigned char)name[i];
    /* What people draw in the window is theirs: nothing else is written there. */
    const char16_t* const plan = in_window ? u"plan.qmd" : u"floorplan.qmd";
    const char* const plan_name = in_window ? "plan.qmd" : "floorplan.qmd";

    qmPropPutStr(NULL, EngineSettingsName, u"Floorplan");
    qmPropPutInt(NULL, EngineLeastFilledLetters, 3);
    if (!qmInitialize()) return 1;
    int done = 0;
    const int is_there = in_window && access(plan_name, F_OK) == 0;
    if (!is_there && !Save(plan))
        fprintf(stderr, "%s cannot be written.\n", plan_name);
    else if (!Open(plan, in_window ? NULL : picture))
        fprintf(stderr, in_window ? "plan.qmd cannot be read.\n" : "%s cannot be written.\n", name);
    else {
        if (!in_window) printf("The drawing is in %s, its picture in %s.\n", plan_name, name);
        done = 1;
    }
    /* How the windows were left, and what was set in them, is kept for the next time. */
    return qmUninitialize(in_window) && done ? 0 : 1;
}
