// pens.h: the pens, brushes and fonts of a running drawing.
#pragma once

#include "display/canvas.h"
#include "display/object.h"
#include "display/text.h"

#include <unordered_map>
#include <vector>

/// Puts back what was selected before when it goes.
class CDispPens {
public:
    explicit CDispPens(const CDispCanvas& canvas);
    ~CDispPens();
    CDispPens(const CDispPens&) = delete;
    CDispPens& operator=(const CDispPens&) = delete;

    /// The pen in the object's colour and width.
    void SelectPen(const CDispObj& object);
    int32_t GetWidth(const CDispObj& object) const;
    void SelectBrush(const CDispObj& object);
    /// The pen and the cross-hatch brush for what is selected.
    void SelectHighlight();
    void SelectDragPen();
    /// The font, the colour and the alignment.
    void SelectText(const CDispText& text);

private:
    struct Tool {
        HGDIOBJ object;
        uint32_t color;
        int32_t width;
    };

    static constexpr size_t MaxTools = 64;

    template <class Make>
    void Use(Tool& current, std::vector<Tool>& made, uint32_t color, int32_t width, Make make);
    void UsePen(uint32_t color, int32_t width);
    void UseBrush(uint32_t color);

    const CDispCanvas& canvas;
    const HDC dc = canvas.dc;
    const HGDIOBJ old_pen, old_brush;
    const int old_mode;
    const COLORREF old_text_color;
    const UINT old_align;

    // Drawings change between few colours and widths all the time.
    std::vector<Tool> pens, brushes;
    Tool pen{}, brush{};
    std::vector<HGDIOBJ> others;

    std::unordered_map<const CDispTStyle*, HGDIOBJ> fonts;
    const CDispTStyle* text_style = nullptr;
    HGDIOBJ old_font = nullptr;
};
