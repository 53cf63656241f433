// text_bench.cpp: a map's hundred thousand names, against the same letters as polylines.
#include "api/arguments.h"
#include "database/view.h"
#include "display/shape.h"
#include "fonts/registry.h"
#include "morvelant.h"
#include "platform/graphics/device.h"
#include "ratio.h"
#include "text/mtext.h"

#include <algorithm>
#include <memory>
#include <vector>

// Measures what text costs beyond its bare strokes. One Map holds names as text entities, another
// gets the same glyphs written straight into its display list, and the two are compared for layout
// and then for painting. A third Map mixes paragraphs with texts and is compared with the first.
// Two smaller parts time the wrapping of one long paragraph against many short ones, and glyph
// lookup in the font against a ready array of pointers.
static constexpr int Count = 100'000, Width = 1920, Height = 1080;

struct Map {
    // The members are initialized in this order, and each of model, view and dc needs one above
    // it. The destructor body deletes the dc first; the surface is released after it, when the
    // members go.
    void* const drawing = qmCreateDrawing();
    QmDbBlock& model = *AsBlock(qmDrwGetFirstObject(drawing, TableBlock));
    QmDbView& view = *model.drawing->views->GetFirst();
    std::shared_ptr<Surface> surface = CreateSurface(Width, Height);
    HDC dc = CreateSurfaceDC(surface, {}, Region(RECT{0, 0, Width, Height}));

    ~Map() {
        DeleteDC(dc);
        qmDeleteDrawing(drawing);
    }
    // Fills the picture with 250 columns and 400 rows, 7.68 by 2.7 units apart: i = 251 gives
    // column 1, row 1, at (7.68, 2.7).
    static CGePoint GetPlace(int i) { return {i % 250 * (Width / 250.0), i / 250 * (Height / 400.0)}; }
    void Paint() {
        CDispDrawParams request;
        request.dc = dc;
        request.pixels = {0, 0, Width - 1, Height - 1};
        request.units_per_pixel = 1;
        request.center = {Width / 2, Height / 2};
        view.list.Draw(request);
    }
};

int main() {
    qmInitialize();
    constexpr std::u16string_view name = u"Riverside!";
    constexpr double height = 8;
    Map texts, plain;
    for (int i = 0; i < Count; ++i) {
        const CGePoint at = Map::GetPlace(i);
        // data() ends with a zero here only because name views a whole literal.
        qmBlockAddText2(&texts.model, name.data(), at.x, at.y, 0, height, 1, 0, 0);
    }
    // One real line serves as the owner of every polyline, so no entity is made per letter.
    QmDbEntity* const owner = AsEntity(qmBlockAddLine(&plain.model, 0, 0, 1, 1));
    QmFont& font = *TxtFindFont(u"simplex");

    const auto add_polylines = [&] {
        CDispList& list = plain.view.list;
        // This runs several times; without clearing, each run would add another million shapes to
        // those of the last.
        list.Clear();
        for (int i = 0; i < Count; ++i) {
            CGePoint at = Map::GetPlace(i);
            for (const char16_t c : name) {
                const QmGlyph& glyph = font.GetShape(c);
                list.BeginGroup(owner);
                // The shape is made with exactly as many points and strokes as the glyph has, so
                // the two copies below fill it without running over.
                CDispShape* shape = list.AddShape(owner, static_cast<uint32_t>(glyph.points.size()),
                                                  static_cast<uint32_t>(glyph.strokes.size()), false, false);
                // Glyph points are scaled by the height and moved to the pen: (0.5, 1) lands 4 to
                // the right of it and 8 above.
                std::transform(glyph.points.begin(), glyph.points.end(), shape->GetPoints().begin(),
                               [&](const CGePoint& p) { return CGePoint(at.x + p.x * height, at.y + p.y * height); });
                std::copy(glyph.strokes.begin(), glyph.strokes.end(), shape->GetPartSizes().begin());
                list.EndGroup();
                at.x += glyph.advance * height;
            }
        }
    };
    bool fast = PrintRatio(
        "a hundred thousand names, laid out", 1.5, [&] { texts.view.RegenAll(); }, add_polylines, 5);
    // Relies on the comparison before it, whose baseline has left the polylines in the list of
    // plain.
    fast &= PrintRatio(
        "and painted", 1.5, [&] { texts.Paint(); }, [&] { plain.Paint(); }, 5);

    Map paragraphs;
    for (int i = 0; i < Count; ++i) {
        const CGePoint at = Map::GetPlace(i);
        if (i % 2)
            qmBlockAddMText(&paragraphs.model, u"River\\Pside!", at.x, at.y, 90, 6, 0, height, 1);
        else
            qmBlockAddText2(&paragraphs.model, name.data(), at.x, at.y, 0, height, 1, 0, 0);
    }
    fast &= PrintRatio(
        "the same, half of them paragraphs", 2, [&] { paragraphs.view.RegenAll(); }, [&] { texts.view.RegenAll(); }, 5,
        [&] {
            // The baseline is the map of plain texts, so its drawing is flagged as well as the one
            // under test.
            for (Map* map : {&paragraphs, &texts}) map->model.drawing->FlagTextsForUpdate(nullptr);
        });

    // The same letters in one text and in many short ones, with and without blanks to break at.
    const QmDbTextStyle* const style = paragraphs.model.drawing->text_styles->GetFirst();
    QmMTextFormat format;
    format.wrap_width = 30;
    for (const bool has_blanks : {true, false}) {
        constexpr size_t most = QmDbStyledText::MaxText, part = 45;
        std::u16string text(most, u'n');
        // Blanks at 4, 9, 14 and so on make words of four letters. A part of 45 is a multiple of
        // five, so each piece begins with a word and ends with a blank; 4,095 letters make 91
        // pieces.
        for (size_t i = 4; has_blanks && i < most; i += 5) text[i] = u' ';
        QmMTextLayout layout;
        fast &= PrintRatio(
            has_blanks ? "4,095 letters as a paragraph, to short ones" : "and without a blank", 1.5,
            [&] {
                for (int i = 0; i < 100; ++i) layout.LayOut(text, format, style);
            },
            [&] {
                for (int i = 0; i < 100; ++i)
                    for (size_t from = 0; from < most; from += part)
                        layout.LayOut(std::u16string_view(text).substr(from, part), format, style);
            });
    }

    size_t sum = 0;
    std::vector<const QmGlyph*> glyphs;
    // Codes 33 to 122, from the exclamation mark to z; i % 90 below stays within them.
    for (char16_t c = 33; c < 33 + 90; ++c) glyphs.push_back(font.GetGlyph(c));
    const auto add_million = [&](auto get) {
        // Whole numbers stay in registers, whatever is called.
        size_t million = 0;
        for (int i = 0; i < 1'000'000; ++i) million += get(i % 90)->points.size();
        sum += million;
    };
    fast &= PrintRatio(
        "a million letters looked up", 5,
        [&] { add_million([&](int i) { return font.GetGlyph(static_cast<char16_t>(33 + i)); }); },
        [&] { add_million([&](int i) { return glyphs[static_cast<size_t>(i)]; }); });
    return !fast || sum == 0;
}
