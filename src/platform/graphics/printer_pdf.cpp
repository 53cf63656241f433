/*
 * Turns the drawing calls of a device context into a PDF by way of Cairo. `Begin` opens the file
 * and sets up the coordinates, pages follow one another, and `End` lets Cairo write the rest
 * before the file is closed. Drawing methods go through `Prepare`, which asks for an open page and
 * keeps the clip up to date. Lines and shaded triangles are gathered and only painted by `Finish`,
 * which has to run before anything of another kind is drawn, or the order on paper would differ
 * from that of the calls.
 */
#include "platform/graphics/printer_pdf.h"

#include "platform/graphics/gdi.h"
#include "platform/graphics/raster.h"
#include "platform/graphics/text_draw.h"
#include "platform/system/utf.h"

#include <cairo-ft.h>
#include <cairo-pdf.h>

#include <cmath>

namespace {

/// Nothing on the paper is further out; Cairo's own numbers end at 60 million of our pixels.
constexpr double Farthest = 200'000;
constexpr Box Reachable{-Farthest, -Farthest, Farthest, Farthest};

// Made double before `std::abs`, as the smallest integer has no positive counterpart.
bool IsReachable(POINT p) { return std::abs(double(p.x)) <= Farthest && std::abs(double(p.y)) <= Farthest; }

/// Shortens a line to what is within reach. False when nothing is.
bool CutLine(Vector& a, Vector& b) {
    // The part that stays, as fractions of the way from `a` to `b`; each axis can only narrow it.
    // From 0 to 400000 along x, the limits are met at -0.5 and 0.5, so 0 to 0.5 stays and `b`
    // moves to 200000.
    double from = 0, to = 1;
    const Vector start = a, way{b.x - a.x, b.y - a.y};
    for (const auto axis : {&Vector::x, &Vector::y}) {
        // Without movement along this axis there is nothing to divide by: the line is either
        // within its limits all the way or nowhere.
        if (way.*axis == 0) {
            if (std::abs(start.*axis) > Farthest) return false;
            continue;
        }
        const double one = (-Farthest - start.*axis) / (way.*axis), other = (Farthest - start.*axis) / (way.*axis);
        from = std::max(from, std::min(one, other));
        to = std::min(to, std::max(one, other));
    }
    // Both ends are changed even when nothing is within reach, so the result has to be looked at
    // before they are used.
    a = {start.x + from * way.x, start.y + from * way.y};
    b = {start.x + to * way.x, start.y + to * way.y};
    // A line without length keeps 0 and 1 if it is within reach, so single dots are not lost.
    return from < to;
}

void AddOutline(cairo_t* context, const std::vector<Vector>& outline) {
    // Else it would be joined to the outline before.
    cairo_new_sub_path(context);
    // Without a current point, the first `cairo_line_to` only moves there.
    for (const Vector& p : outline) cairo_line_to(context, p.x, p.y);
    cairo_close_path(context);
}

}  // namespace

/* Documents and pages. */

bool PdfPrinter::Begin(std::u16string_view new_path, std::u16string_view title) {
    // Fails while a document is open, before its file or path is touched.
    if (context || !file.Open(new_path, File::Write)) return false;
    path = new_path;
    constexpr double points = 72.0 / PixelsPerInch;
    // Cairo calls this whenever it has bytes ready, even as late as when the surface is finished.
    // Once the file is no longer open it reports an error instead of writing.
    const auto write = [](void* to, const unsigned char* bytes, unsigned count) {
        File& out = *static_cast<File*>(to);
        return out.IsOpen() && out.Put(bytes, count) ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
    };
    // Cairo keeps the address of `file`, so the printer must stay at its place in memory until the
    // surface is gone. The size is given in points, 72 to an inch.
    cairo_surface_t* const surface =
        cairo_pdf_surface_create_for_stream(write, &file, paper.cx * points, paper.cy * points);
    cairo_pdf_surface_set_metadata(surface, CAIRO_PDF_METADATA_TITLE, ToUtf8(title).c_str());
    context = cairo_create(surface);
    // Gives up only this reference; the context holds its own.
    cairo_surface_destroy(surface);
    // Scaled first, so the margin and all later coordinates are in the printer's pixels.
    cairo_scale(context, points, points);
    cairo_translate(context, Margin, Margin);
    cairo_set_line_cap(context, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
    // Cairo keeps its first error, so one look covers all the calls above.
    if (cairo_status(context) == CAIRO_STATUS_SUCCESS) return true;
    Abort();
    return false;
}

bool PdfPrinter::BeginPage() {
    // Makes the first `Prepare` of the page set the clip, which `EndPage` took away. This relies
    // on areas never having version 0.
    clip_version = 0;
    // An open page stays open, but the answer is false.
    return context && !std::exchange(on_page, true);
}

bool PdfPrinter::EndPage() {
    if (!on_page) return false;
    // What is still gathered belongs to this page and has to be painted before it is shown.
    Finish();
    on_page = false;
    cairo_reset_clip(context);
    cairo_show_page(context);
    return cairo_status(context) == CAIRO_STATUS_SUCCESS;
}

bool PdfPrinter::End() {
    if (!context) return false;
    if (on_page) EndPage();
    // Keeps the surface alive beyond `Close`, as its status says whether writing went well, and
    // that is only known after it is finished.
    cairo_surface_t* const surface = cairo_surface_reference(cairo_get_target(context));
    // Read now, as `Close` destroys the context.
    const bool is_drawn = cairo_status(context) == CAIRO_STATUS_SUCCESS;
    Close();
    // Writes the remaining bytes through the callback, so `file` has to be open until here.
    cairo_surface_finish(surface);
    const bool is_written = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    // The file is kept only if both drawing and writing succeeded; otherwise it is discarded.
    if (is_drawn && is_written) return file.Close();
    file.Discard();
    return false;
}

void PdfPrinter::Abort() {
    // Comes first, since Cairo writes out the rest when `Close` gives up the last reference to the
    // surface, and that should no longer go into the file.
    file.Discard();
    Close();
}

void PdfPrinter::Close() {
    if (!context) return;
    // Gathered triangles are dropped, not painted; whoever wants them calls `Finish` before, as
    // `EndPage` does.
    if (triangles) cairo_pattern_destroy(std::exchange(triangles, nullptr));
    cairo_destroy(std::exchange(context, nullptr));
    for (const auto& [face, font] : fonts) cairo_font_face_destroy(font);
    fonts.clear();
    pen = nullptr;
    line_points = 0;
    on_page = false;
}

/* Drawing. */

/// False when there is no page to draw on.
bool PdfPrinter::Prepare(const DeviceContext& dc) {
    if (!on_page) return false;
    // With the same clip, gathering can go on over many calls.
    if (clip_version == dc.area_version) return true;
    // What was gathered so far was drawn under the old clip, so it is painted before that changes.
    Finish();
    clip_version = dc.area_version;
    // A Cairo clip can only get smaller, so it is taken away before the new one is set.
    cairo_reset_clip(context);
    // All rectangles become one path. An empty area gives an empty path, which clips everything
    // away.
    for (int i = 0, n = dc.area.GetCount(); i < n; ++i) {
        const RECT part = dc.area.GetRect(i);
        cairo_rectangle(context, part.left, part.top, GetWidth(part), GetHeight(part));
    }
    cairo_clip(context);
    return true;
}

void PdfPrinter::Finish() {
    // Triangles and lines never wait together, as `Stroke` and `Shade` each finish the other kind
    // first. Cairo holds its own reference to the pattern once it is the source.
    if (triangles) {
        cairo_set_source(context, triangles);
        cairo_pattern_destroy(std::exchange(triangles, nullptr));
        cairo_paint(context);
    }
    if (!pen) return;
    // Colour, width and dashes count when the path is stroked, not when it is built, so they are
    // set only here.
    SetPen(static_cast<const PenObject&>(*pen));
    cairo_stroke(context);
    pen = nullptr;
    line_points = 0;
}

void PdfPrinter::SetColor(COLORREF color) {
    // A COLORREF has red in its lowest byte: 0x0000FF is pure red.
    cairo_set_source_rgb(context, (color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0);
}

void PdfPrinter::SetPen(const PenObject& tool) {
    SetColor(tool.color);
    cairo_set_line_width(context, tool.width);
    // Dashes are as long as on a screen.
    constexpr double screen_pixel = PixelsPerInch / 96.0;
    std::vector<double> dashes;
    for (const int length : GetDashes(tool.style)) dashes.push_back(length * screen_pixel);
    // An empty list turns dashes off, which also clears those of an earlier pen.
    cairo_set_dash(context, dashes.data(), static_cast<int>(dashes.size()), 0);
}

void PdfPrinter::Stroke(const DeviceContext& dc, const POINT* points, size_t count, bool closed) {
    if (!Prepare(dc)) return;
    constexpr size_t most = 20'000;
    // Lines of one pen are gathered into a single path, but not without end. The limit is checked
    // before the new points are added, so one long call is never split.
    if (triangles || pen != dc.state.pen || line_points > most) Finish();
    pen = dc.state.pen;
    line_points += count;
    if (std::all_of(points, points + count, IsReachable)) {
        cairo_new_sub_path(context);
        // Half a pixel further is the middle of a pixel: a line at 10 runs along 10.5.
        for (size_t i = 0; i < count; ++i) cairo_line_to(context, points[i].x + 0.5, points[i].y + 0.5);
        if (closed) cairo_close_path(context);
        return;
    }
    // With points out of reach, each piece is cut and added by itself. A closed line begins with
    // the piece from the last point to the first: for three points 2-0, 0-1, 1-2. Round ends let
    // the pieces still look joined.
    for (size_t i = closed ? 0 : 1; i < count; ++i) {
        const POINT a = points[i ? i - 1 : count - 1], b = points[i];
        Vector from{a.x + 0.5, a.y + 0.5}, to{b.x + 0.5, b.y + 0.5};
        if (!CutLine(from, to)) continue;
        cairo_move_to(context, from.x, from.y);
        cairo_line_to(context, to.x, to.y);
    }
}

void PdfPrinter::Fill(const DeviceContext& dc, const Outlines& outlines) {
    const BrushObject& brush = dc.GetBrush();
    if (brush.hatch == BrushObject::Nothing || !Prepare(dc)) return;
    // Cairo has one current path, so lines still waiting there would be filled together with the
    // outlines.
    Finish();
    const bool all_reachable = std::all_of(outlines.points.begin(), outlines.points.end(), IsReachable);
    size_t start = 0;
    // Each end is the index after an outline's last point, and `start` runs on between them: ends
    // 4 and 7 stand for points 0 to 3 and 4 to 6.
    for (const size_t end : outlines.ends) {
        std::vector<Vector> points;
        for (; start < end; ++start)
            points.push_back({double(outlines.points[start].x), double(outlines.points[start].y)});
        if (!all_reachable) CutOff(points, Reachable);
        AddOutline(context, points);
    }
    cairo_set_fill_rule(context, outlines.winding ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
    if (brush.hatch == BrushObject::Solid) {
        SetColor(brush.color);
        cairo_fill(context);
        return;
    }
    // A hatch is a raster of lines that only shows inside.
    cairo_save(context);
    // Uses up the path of the outlines, so the lines of the hatch start with an empty one. Saving
    // and restoring around it brings the page's clip back.
    cairo_clip(context);
    if (dc.state.back_mode == OPAQUE) {
        SetColor(dc.state.back_color);
        cairo_paint(context);
    }
    double left, top, right, bottom;
    // Only what can be seen has to be hatched, however large the outlines are.
    cairo_clip_extents(context, &left, &top, &right, &bottom);
    constexpr double step = 8 * PixelsPerInch / 96.0;
    const double size = std::max(right - left, bottom - top);
    // From a line's place on the left or top edge, how it goes on.
    static constexpr struct {
        int hatch, hatch_too;
        double x, y;
    } ways[] = {{HS_HORIZONTAL, HS_CROSS, 1, 0},
                {HS_VERTICAL, HS_CROSS, 0, 1},
                {HS_FDIAGONAL, HS_DIAGCROSS, 1, 1},
                {HS_BDIAGONAL, HS_DIAGCROSS, 1, -1}};
    for (const auto& way : ways) {
        // The crossed hatches match two of the ways and so get both sets of lines.
        if (brush.hatch != way.hatch && brush.hatch != way.hatch_too) continue;
        const bool upright = way.x == 0;
        // Begins at a multiple of the step, not at the edge of the shape, so that the hatches of
        // neighbouring areas meet.
        const double first = std::floor((upright ? left : top) / step) * step;
        // Lines that fall to the right also enter through the left edge from above the top, so
        // they begin higher by the size, rounded up to whole steps. Rising ones may start below
        // the bottom, hence twice the size at the other end. What is too much is clipped.
        for (double at = first - (way.y > 0 && !upright ? std::ceil(size / step) * step : 0);
             at < first + 2 * size + step; at += step) {
            // Moves diagonals along with the left edge, so they too lie on a common raster. With a
            // step of 10 and a left edge of 23, a falling line starts at `at` + 3, and y - x is
            // `at` - 20, a multiple of 10 again.
            const double x = upright ? at : left, y = upright ? top : at + std::fmod(left, step) * way.y;
            cairo_move_to(context, x, y);
            cairo_line_to(context, x + way.x * size, y + way.y * size);
        }
    }
    SetPen({PS_SOLID, static_cast<int>(PixelsPerInch / 96), brush.color});
    cairo_stroke(context);
    cairo_restore(context);
}

void PdfPrinter::Shade(const DeviceContext& dc, const POINT* corners, const TRIVERTEX* const* colors) {
    if (!std::all_of(corners, corners + 3, IsReachable) || !Prepare(dc)) return;
    // Only lines are finished here. Triangles in a row go into one mesh and are painted at once.
    if (pen) Finish();
    if (!triangles) triangles = cairo_pattern_create_mesh();
    cairo_mesh_pattern_begin_patch(triangles);
    for (unsigned i = 0; i < 3; ++i) {
        // The first call only moves to its corner, and the patch closes itself when it ends, so
        // three calls make a triangle.
        cairo_mesh_pattern_line_to(triangles, corners[i].x, corners[i].y);
        constexpr double full = 65535;
        cairo_mesh_pattern_set_corner_color_rgb(triangles, i, colors[i]->Red / full, colors[i]->Green / full,
                                                colors[i]->Blue / full);
    }
    cairo_mesh_pattern_end_patch(triangles);
}

/* Letters and pictures. */

cairo_font_face_t* PdfPrinter::GetFont(const std::shared_ptr<FontFace>& face) {
    // A new entry starts as null and stays so if the file can't be opened, so the next call tries
    // again. The key shares ownership of the face as long as the entry exists.
    cairo_font_face_t*& font = fonts[face];
    if (font) return font;
    // Cairo changes the settings of a file and remembers them, so it gets the file for itself.
    FT_Face file;
    if (FT_New_Face(GetFreeType(), face->path, face->file->face_index, &file)) return nullptr;
    // Without hinting, shapes are not bent to a pixel grid, which would not fit a page shown at
    // any size.
    font = cairo_ft_font_face_create_for_ft_face(file, FT_LOAD_NO_HINTING);
    if (face->made_bold) cairo_ft_font_face_set_synthesize(font, CAIRO_FT_SYNTHESIZE_BOLD);
    static const cairo_user_data_key_t key{};
    // Cairo may hold the font longer than `Close` does, so the file is only closed when its last
    // reference goes. Of `key`, only the address counts, which is why it is static.
    cairo_font_face_set_user_data(font, &key, file, [](void* kept) { FT_Done_Face(static_cast<FT_Face>(kept)); });
    return font;
}

void PdfPrinter::DrawLetters(const DeviceContext& dc, const TextLine& line) {
    if (!Prepare(dc)) return;
    Finish();
    SetColor(dc.state.text_color);
    const SizedFont& font = line.font;
    const double width = font.face->em * font.scale_x, height = font.face->em * font.scale_y;
    // Beyond the longer side of the paper, letters are drawn as outlines cut to what is within
    // reach, instead of as text.
    if (std::max(width, height) > std::max(paper.cx, paper.cy)) {
        // Only a part of a letter fits the paper.
        cairo_set_fill_rule(context, CAIRO_FILL_RULE_WINDING);
        ForEachOutline(line, Reachable, [&](const std::vector<std::vector<Vector>>& outlines) {
            for (std::vector<Vector> outline : outlines) {
                CutOff(outline, Reachable);
                AddOutline(context, outline);
            }
            cairo_fill(context);
        });
        return;
    }
    // Letters that the font lacks come from others.
    std::map<SizedFont*, std::vector<cairo_glyph_t>> glyphs;
    // Cairo shows glyphs of one font at a time, so they are sorted by font first. Those placed out
    // of reach are left out.
    for (const PlacedGlyph& placed : line.glyphs) {
        const Vector place = line.GetPoint(placed.along, 0);
        if (std::abs(place.x) < Farthest && std::abs(place.y) < Farthest)
            glyphs[placed.glyph->font].push_back({placed.glyph->index, place.x, place.y});
    }
    for (const auto& [used, letters] : glyphs) ShowGlyphs(*used, letters);
}

void PdfPrinter::ShowGlyphs(const SizedFont& font, const std::vector<cairo_glyph_t>& glyphs) {
    const double width = font.face->em * font.scale_x, height = font.face->em * font.scale_y,
                 lean = font.face->made_italic ? FontFace::Lean : 0;
    // The first pair is where the letter's x axis goes, the second its y axis. As y points down, a
    // negative lean moves the tops to the right: unrotated, 10 wide and high with a lean of 0.2,
    // the second pair is -2, 10, so a point one em above the line lands at 2, -10.
    const cairo_matrix_t matrix{width * font.cosine,
                                -width * font.sine,
                                height * font.sine - lean * width * font.cosine,
                                height * font.cosine + lean * width * font.sine,
                                0,
                                0};
    cairo_font_face_t* const letters = GetFont(font.face);
    // Letters whose font can't be opened are missing, while those of other fonts still appear.
    if (!letters) return;
    cairo_set_font_face(context, letters);
    cairo_set_font_matrix(context, &matrix);
    cairo_show_glyphs(context, glyphs.data(), static_cast<int>(glyphs.size()));
}

void PdfPrinter::DrawPicture(const DeviceContext& dc, int64_t left, int64_t top, int64_t width, int64_t height,
                             const uint32_t* pixels, int columns, int rows) {
    if (!Prepare(dc)) return;
    Finish();
    cairo_surface_t* const picture = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, columns, rows);
    // A failed surface is still a valid object, so it is destroyed below like a good one.
    if (cairo_surface_status(picture) == CAIRO_STATUS_SUCCESS) {
        unsigned char* const memory = cairo_image_surface_get_data(picture);
        const int stride = cairo_image_surface_get_stride(picture);
        // Copied row by row, since Cairo may pad its rows. The pixels fit as they are: this format
        // also wants colours already dimmed by their opacity.
        for (int y = 0; y < rows; ++y)
            std::copy_n(pixels + ptrdiff_t{y} * columns, columns,
                        reinterpret_cast<uint32_t*>(memory + ptrdiff_t{y} * stride));
        // Cairo has to be told that its memory was changed from outside.
        cairo_surface_mark_dirty(picture);
        cairo_save(context);
        cairo_translate(context, static_cast<double>(left), static_cast<double>(top));
        // After the move, so that `left` and `top` are not scaled. One pixel then covers width /
        // columns of the printer's: 100 columns on a width of 400 give 4.
        cairo_scale(context, static_cast<double>(width) / columns, static_cast<double>(height) / rows);
        cairo_set_source_surface(context, picture, 0, 0);
        // Enlarged pixels keep hard edges instead of running into each other.
        cairo_pattern_set_filter(cairo_get_source(context), CAIRO_FILTER_NEAREST);
        cairo_rectangle(context, 0, 0, columns, rows);
        cairo_fill(context);
        cairo_restore(context);
    }
    cairo_surface_destroy(picture);
}
