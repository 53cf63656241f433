// text.h: letters as outlines, and lines of text that the system's own fonts draw.
#pragma once

#include "display/object.h"
#include "display/parts.h"

#include <compare>
#include <string>

/// What a text looks like. Texts of the same looks share one.
struct DispTextLooks {
    std::u16string face;
    bool bold = false, italic = false, underline = false, strike_out = false;
    /// In drawing units, or in pixels: then the text keeps its size on the screen.
    double height = 0;
    bool in_pixels = false;
    /// 0: as wide as the font is.
    double width_factor = 0;
    /// Degrees.
    double angle = 0;

    auto operator<=>(const DispTextLooks&) const = default;
};

class CDispTStyle {
public:
    const DispTextLooks looks;

    explicit CDispTStyle(const DispTextLooks& looks);

    /// For capital letters of so many pixels, in a view turned by so many degrees. The caller deletes it.
    HGDIOBJ MakeFont(double pixels, double view_angle) const;
    /// How wide a text is, in the units of the height.
    double GetWidth(std::u16string_view text) const;

private:
    /// Of a capital I, and of the average letter, as parts of the font's height.
    double cap_ratio = 1, average_width = 0;

    int GetFontHeight(double pixels) const;
};

class CDispText : public CDispObj {
public:
    const CDispTStyle& style;

    /// Alignments run from 0 to 8: left, centre, right on the base line, then through the middle, then below the point.
    /// The offset, in pixels, is for texts that keep their size on the screen.
    CDispText(CDispDbEnt* entity, CDispArena& arena, std::u16string_view text, const CGePoint& at, int alignment,
              const CDispTStyle& style, POINT offset);

    UINT GetAlign() const { return text_align; }

    void CalcExtents() override;
    bool IsUnbounded() const override { return style.looks.in_pixels; }
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool HitRect(const CGeRect& box, const CDispTransform& picture) const override;
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool IsFilled() const override { return true; }

private:
    /// In drawing units, whatever the style's are.
    void GetBox(const CDispTransform& picture, CGePoint (&box)[4]) const;

    std::span<const char16_t> text;
    CGePoint insertion;
    /// Where the text is put out, and its box: in drawing units, or in pixels from the insertion point upwards.
    CGePoint anchor, corners[4];
    UINT text_align;
};

/// One letter of a text, as closed outlines or as strokes.
class CDispChar : public CDispObj {
public:
    CDispChar(CDispDbEnt* entity, CDispArena& arena, uint32_t points, uint32_t parts, double size, bool filled);

    /// The letter's cell, in the order of an outline.
    void SetCorner(uint32_t index, const CGePoint& point);
    /// Without corners they stay as they are.
    void SetPoints(const CGePoint* all, const uint32_t* sizes, const CGePoint (*cell)[4] = nullptr);
    std::span<CGePoint> GetPoints() { return parts.points; }
    std::span<uint32_t> GetPartSizes() { return parts.sizes; }

    void CalcExtents() override {}
    void Draw(const CDispCanvas& canvas) const override;
    bool AnyLine(const CGeRect& near, const CDispTransform& picture, const LineTest& test) const override;
    bool InsideRegion(const CGeVertexList& polygon) const override;
    bool UsesBrush() const override { return filled; }

private:
    CGePoint corners[4];
    DispParts parts;
    const bool filled;
};
