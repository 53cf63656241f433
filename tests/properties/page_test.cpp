// page_test.cpp: docs/properties.md, which tells hosts of all properties and is made of their tables, and the names in
// docs/commands.md.
#include "database/page.h"
#include "commands/cmdwin.h"
#include "commands/host.h"
#include "commands/table.h"
#include "database/block.h"
#include "database/dim_style.h"
#include "database/kinds.h"
#include "database/snap.h"
#include "entities/vertex.h"
#include "foundation/language.h"
#include "foundation/text.h"
#include "platform/system/utf.h"
#include "properties/tables.h"
#include "tests/entities/scene.h"
#include "tests/window_scene.h"

#include <cstdlib>
#include <fstream>
#include <sstream>

namespace {

using Infos = std::vector<const QmPropInfo*>;

/// What hosts reach, in the order of the ids.
template <class Root>
Infos ListProps(const QmPropTable<Root>& table, int32_t first = 0) {
    // Rows marked PropRowOnly and ids below first are left out. The list holds the addresses of
    // the table's own lines, so the table has to outlive it.
    Infos infos;
    for (const auto& line : table.GetLines())
        if (!(line.use & PropRowOnly) && line.id >= first) infos.push_back(&line);
    // Print joins neighbours whose ids follow one another, so the list must be in order.
    std::sort(infos.begin(), infos.end(), [](auto* a, auto* b) { return a->id < b->id; });
    return infos;
}

// A property without a name of its own gets the translation of its key. What follows "//" is cut
// off: find gives npos when there is none, and the smaller of npos and the size keeps the whole
// name. "layer//of entities" becomes "Layer".
std::string GetName(const QmPropInfo& prop) {
    std::string name = prop.name ? prop.name : ToUtf8(KwTranslate(prop.key));
    name.resize(std::min(name.find("//"), name.size()));
    name[0] = static_cast<char>(std::toupper(name[0]));
    return name;
}

/// The ends of the functions that read and write it.
std::string GetTypes(const QmPropInfo& prop) {
    // Each kind of cell is one bit of cells, so a property with the Int and Text bits gives "Int,
    // Str".
    std::string types;
    for (const auto& [cell, name] : {std::pair(QmPropExchange::Bool, "Bool"),
                                     {QmPropExchange::Int, "Int"},
                                     {QmPropExchange::Real, "Float"},
                                     {QmPropExchange::Handle, "Handle"},
                                     {QmPropExchange::Text, "Str"}})
        if (prop.cells & 1 << cell) types += (types.empty() ? "" : ", ") + std::string(name);
    return types;
}

// What has no setter, or is marked PropHostReads, gets an empty cell. Otherwise the lower limit
// alone decides: finite gives both limits, as "0 to 255", and anything else just "yes".
std::string GetLimits(const QmPropInfo& prop) {
    if (!prop.has_setter || prop.use & PropHostReads) return "";
    std::ostringstream limits;
    if (std::isfinite(prop.range.low))
        limits << prop.range.low << " to " << prop.range.high;
    else
        limits << "yes";
    return limits.str();
}

void Print(std::ostream& out, const std::string& title, const Infos& props) {
    if (props.empty()) return;
    out << "\n## " << title << "\n\n| Id | What it is | Type | Writable |\n|---|---|---|---|\n";
    for (size_t i = 0; i < props.size(); ++i) {
        const int32_t first = props[i]->id;
        // The row without its id, used both to compare neighbours and to write. Two properties
        // thus join only if name, types and limits all read the same.
        const auto tell = [](const QmPropInfo& prop) {
            return " | " + GetName(prop) + " | " + GetTypes(prop) + " | " + GetLimits(prop) + " |\n";
        };
        // Several of one kind in a row.
        while (i + 1 < props.size() && props[i + 1]->id == props[i]->id + 1 && tell(*props[i + 1]) == tell(*props[i]))
            ++i;
        // Here i stands on the last id of the run and first on its beginning: ids 10, 11 and 12
        // that read alike become one row "10 to 12".
        out << "| " << first;
        if (props[i]->id != first) out << " to " << props[i]->id;
        out << tell(*props[i]);
    }
}

/// What hosts choose by number.
void PrintChoices(std::ostream& out) {
    out << R"(
## Object snaps

Several are added up: in a view's property 1384, and for `qmWndGetPoint`.

| Number | What the cursor snaps to |
|---|---|
)";
    // The numbers come from the enumeration but the rows do not: a new mode appears on the page
    // only when it gets a line here.
    static constexpr std::pair<QmOsnapMode, const char*> snaps[] = {{SnapNode, "Points"},
                                                                    {SnapEnd, "Ends"},
                                                                    {SnapMid, "Middles"},
                                                                    {SnapCenter, "Centres"},
                                                                    {SnapNear, "The nearest point"},
                                                                    {SnapIntersection, "Intersections"},
                                                                    {SnapPerpendicular, "Perpendiculars"},
                                                                    {SnapTangent, "Tangents"},
                                                                    {SnapQuadrant, "Quadrants"},
                                                                    {SnapInsert, "Insertion points"},
                                                                    {SnapNone, "Nothing, for the next point"}};
    for (const auto& [mode, name] : snaps) out << "| " << mode << " | " << name << " |\n";

    out << R"(
## Arrowheads

Dimension styles take the number, or the name as a text.

| Number | Name |
|---|---|
)";
    for (int32_t kind = 0; kind < DbArrowKinds; ++kind) {
        const std::string name = ToUtf8(DbArrowBlockName(kind));
        out << "| " << kind << " | " << (name.empty() ? "an empty text: closed and filled" : name) << " |\n";
    }

    out << R"(
## Paper

For `qmDrwAddViewPaper` and `qmViewSetPaperSize`.

| Number | Paper, in mm |
|---|---|
)";
    for (const QmPaperSize& paper : ViewListPapers())
        out << "| " << paper.code << " | " << ToUtf8(ViewGetPaperName(paper)) << " |\n";
}

// The result is compared whole with the stored page, so a change to a word, a table or the order
// of the sections calls for the page to be made again. Entities are created in the block to be
// asked for their properties.
std::string MakePage(QmDbBlock& block) {
    std::ostringstream page;
    page << R"(# Properties

Every value of every object has a number. The type of the value says which functions read and write it: an entity's
layer is `qmPropGetHandle(entity, 3013)`, its name `qmPropGetStr(entity, 3013)`. Records are set by handle or by name.
The engine's own properties go with the handle 0.

Lengths are in drawing units and angles in radians where nothing else is said. A number out of its limits changes
nothing. The numbers of object snaps, arrowheads and paper are at the end.

A colour by its index or as RGB is written as Int; as Bool it only tells whether the colour was given in that way. What
says that a colour is the layer's or the block's becomes true whatever is written, even 0.

This page is made by `tools/list-properties`.
)";
    Print(page, "The engine", ListProps(GetEngineProps()));
    Print(page, "Drawings", ListProps(GetDrawingProps()));
    Print(page, "All records of a drawing", ListProps(GetRecordProps()));
    // Titles go by position: kind 5 takes tables[4], "Blocks". They must keep the order of the
    // kinds, and there must be as many as TableKinds.
    const char* const tables[] = {"Layers", "Linetypes", "Text styles", "Dimension styles",
                                  "Blocks", "Images",    "Views",       "Multiline styles"};
    for (uint16_t kind = 1; kind <= TableKinds; ++kind)
        if (GetRecordProps(kind)) Print(page, tables[kind - 1], ListProps(*GetRecordProps(kind)));
    Print(page, "All entities", ListProps(QmDbEntity::GetCommonProps()));
    for (const QmEntKind& kind : DbGetKinds()) {
        if (!kind.create) continue;
        // Smaller numbers are left to the section "All entities" above instead of being repeated
        // for each kind.
        constexpr int32_t first_of_kinds = 3100;
        const std::unique_ptr<QmDbEntity> entity(kind.create(&block));
        const std::string title = "Entity " + std::to_string(kind.type) + ": " + ToUtf8(kind.name);
        const Infos props = ListProps(entity->GetProps(), first_of_kinds);
        Print(page, title, props);
        if (kind.type != EntDimAng) continue;
        // An angular dimension made from two lines can have numbers that the one created above
        // lacks, so one is added to the block to reach its table.
        void* const between_lines = qmBlockAddDimAng2(KwToHandle(&block), 0, 0, 1, 0, 0, 0, 0, 1, 1, 1, 0.5, nullptr);
        Infos more = ListProps(Scene::Entity(between_lines).GetProps(), first_of_kinds);
        // What the first list has already shown is dropped by its id, so the extra section holds
        // just the difference.
        std::erase_if(more, [&](auto* one) {
            return std::any_of(props.begin(), props.end(), [=](auto* known) { return known->id == one->id; });
        });
        Print(page, title + " between two lines", more);
    }
    Print(page, "Vertices of polylines and multilines", ListProps(GetVertexProps()));
    Print(page, "Fonts", ListProps(GetFontProps()));
    Print(page, "Drawing windows", ListProps(GetWindowProps()));
    Print(page, "Command lines", ListProps(GetCmdwinProps()));
    Print(page, "Property windows", ListProps(GetPropwinProps()));
    Print(page, "Commands", ListProps(GetCommandProps()));
    Print(page, "Commands of hosts", ListProps(GetHostCommandProps()));
    PrintChoices(page);
    return page.str();
}

TEST_F(Scene, ThePageOfPropertiesIsUpToDate) {
    const std::string page = MakePage(Block());
    // `tools/list-properties` names the file.
    if (const char* file = std::getenv("MORVELANT_PROPERTIES")) std::ofstream(file) << page;
    // With the variable set, the page is written before it is read. The unnamed stream closes at
    // the end of its statement, so the file is complete by now. A file that cannot be opened gives
    // an empty text and fails.
    std::ifstream in(TEST_DATA "/../../docs/properties.md");
    // EXPECT_TRUE keeps both long pages out of the message of a failure; EXPECT_EQ would print
    // them.
    EXPECT_TRUE(std::string(std::istreambuf_iterator<char>(in), {}) == page) << "Run tools/list-properties.";
}

TEST_F(WindowScene, ThePageOfCommandsNamesThemAsTheyAreTyped) {
    QmWindow& shown = *KwFromHandle<QmWindow>(window, SignWindow);
    std::ifstream in(TEST_DATA "/../../docs/commands.md");
    int named = 0;
    for (std::string line; std::getline(in, line);) {
        int id = 0;
        char name[16];
        // Headings, prose and other rows do not give two values and are passed over. The width 15
        // leaves room in name for the closing zero.
        if (std::sscanf(line.c_str(), "| %d | %15[0-9A-Z] |", &id, name) != 2) continue;
        ++named;
        const QmCommand* const command = FindWndCommand(shown, ToUtf16(name));
        EXPECT_EQ(command ? command->id : 0, id) << name;
    }
    // Without this a page that is missing, or whose rows have another form, would pass with
    // nothing compared.
    EXPECT_GT(named, 80);
}

}  // namespace
