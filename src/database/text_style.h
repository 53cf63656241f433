// text_style.h: a font, and the values that texts begin with.
#pragma once

#include "database/drawing.h"
#include "database/record.h"
#include "database/table.h"
#include "fonts/font.h"

enum QmTextStyleFlag : uint32_t {
    StyUpsideDown = 0x2,
    StyBackward = 0x4,
    StyBold = 0x1000,
    StyItalic = 0x2000,
    StyUnderline = 0x4000,
    StyStrikeOut = 0x8000,
};

class QmDbTextStyle : public QmDbTableRecord {
public:
    static constexpr size_t MaxFontName = 159;

    /// Texts that take the style drop their own upside-down and backward flags. Not saved.
    bool overrides_flags = false;
    std::u16string font_name;
    /// Set by `ResolveFont`; fonts live as long as the engine.
    QmFont* font = nullptr;
    double height = 2.5, width_factor = 1;
    double oblique = 0, rotation = 0;
    int32_t alignment = 0;
    double line_spacing = 1, char_spacing = 0;

    /// "simplex" when no font is named.
    QmDbTextStyle(QmDrawing* drawing, std::u16string_view font);

    QmDbTextStyle* GetNext() const { return static_cast<QmDbTextStyle*>(next); }

    void OnNameSet() override;
    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;

    /// An empty name looks for the present font again.
    void SetFontName(std::u16string_view text);
    void FindFont();
    /// Also has the texts laid out anew.
    void ResolveFont();
    bool SetHeight(double value);
    bool SetWidthFactor(double value);
    bool SetOblique(double value);
    void SetRotation(double value);
    bool SetAlignment(int32_t value);
    void SetLineSpacing(double value);
    void SetCharSpacing(double value);
    void SetFlag(uint32_t flag, bool on);
    void CopyFrom(const QmDbTextStyle& other);

private:
    void TextsChanged();
};

/// Whether texts can be aligned in this way.
constexpr bool DbIsAlignment(int32_t value) { return (0 <= value && value <= 8) || value == 11 || value == 12; }

class QmDbTextStyleTable : public QmDbTableOf<QmDbTextStyle, TableTextStyle> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// An empty name takes the next free one. Null when the name is taken.
    QmDbTextStyle* Add(std::u16string_view name, std::u16string_view font);
    /// The style of that name, or a copy of one of another drawing.
    QmDbTextStyle* FindOrCopy(const QmDbTextStyle& other);
    /// Answers whether any style has another one now.
    bool FindFonts();
    void ResolveFonts();
};
