// printer_pdf.h: the printer, whose paper is a PDF file.
#pragma once

#include "platform/graphics/printer_page.h"
#include "platform/system/files.h"

#include <cairo.h>

#include <map>

class FontFace;
class SizedFont;

/// Where its last document went; empty before the first one, and for what is no printer.
std::u16string GetPrintedFile(HDC dc);

class PdfPrinter : public PrinterPage {
public:
    /// The margin is 5 mm.
    static constexpr int PixelsPerInch = 600, Margin = 118;
    const SIZE paper;
    std::u16string path;  ///< of the last document

    explicit PdfPrinter(SIZE paper) : paper(paper) {}
    ~PdfPrinter() override { Abort(); }

    bool Begin(std::u16string_view new_path, std::u16string_view title);
    bool BeginPage();
    bool EndPage();
    /// Whether the file is complete.
    bool End();
    void Abort();
    bool IsOpen() const { return context != nullptr; }

    void Stroke(const DeviceContext& dc, const POINT* points, size_t count, bool closed) override;
    void Fill(const DeviceContext& dc, const Outlines& outlines) override;
    void Shade(const DeviceContext& dc, const POINT* corners, const TRIVERTEX* const* colors) override;
    void DrawLetters(const DeviceContext& dc, const TextLine& line) override;
    void DrawPicture(const DeviceContext& dc, int64_t left, int64_t top, int64_t width, int64_t height,
                     const uint32_t* pixels, int columns, int rows) override;

private:
    File file;
    cairo_t* context = nullptr;
    bool on_page = false;

    /* What is alike goes onto the paper together: lines of one pen, and triangles. */
    std::shared_ptr<const GdiObject> pen;
    size_t line_points = 0;
    cairo_pattern_t* triangles = nullptr;
    unsigned clip_version = 0;
    std::map<std::shared_ptr<FontFace>, cairo_font_face_t*> fonts;

    bool Prepare(const DeviceContext& dc);
    void Finish();
    void Close();
    void SetColor(COLORREF color);
    void SetPen(const PenObject& pen);
    cairo_font_face_t* GetFont(const std::shared_ptr<FontFace>& face);
    void ShowGlyphs(const SizedFont& font, const std::vector<cairo_glyph_t>& glyphs);
};
