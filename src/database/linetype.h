// linetype.h: linetypes: dashes, gaps and dots, with symbols and texts between them.
#pragma once

#include "database/drawing.h"
#include "database/record.h"
#include "database/table.h"
#include "display/linetype.h"

#include <string>
#include <vector>

/// The low bits of a linetype's flags.
enum QmLinetypeKind : uint32_t { LtypeOrdinary = 0, LtypeContinuous = 1, LtypeByBlock = 2, LtypeByLayer = 3 };

/// One step of the pattern, and what stands at its start.
struct QmLinetypeElement {
    /// A dash above 0, a gap below, a dot at 0.
    double length = 0;
    enum Kind : uint8_t { Simple = 0, Symbol = 1, Text = 2 } kind = Simple;
    /// A symbol is given by its code, or until its font is known by its name.
    char16_t code = 0;
    std::u16string text;
    /// The symbol's font file, or the name of the text's style, and that style if there is one.
    std::u16string font;
    QmDbTextStyle* style = nullptr;
    double scale = 1, rotation = 0, x = 0, y = 0;
    bool absolute_rotation = false;
};

class QmDbLinetype : public QmDbTableRecord, public CDispLinetype {
public:
    static constexpr size_t MaxParts = 15, MaxText = 15, MaxFont = 31;

    explicit QmDbLinetype(QmDrawing* drawing) : QmDbTableRecord(drawing, TableLinetype) {}

    QmDbLinetype* GetNext() const { return static_cast<QmDbLinetype*>(next); }
    QmLinetypeKind GetKind() const { return static_cast<QmLinetypeKind>(flags & 3); }

    void OnNameSet() override;
    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;
    bool IsFixed() const override { return GetKind() != LtypeOrdinary; }

    const std::vector<QmLinetypeElement>& GetParts() const { return parts; }
    const std::u16string& GetDefinition() const { return definition; }
    /// As in "A,.5,-.25,0,-.25". False, and nothing changed, when it names no element.
    bool SetDefinition(std::u16string_view text);
    double GetScale() const { return scale; }
    /// 0 stands for 1; below 0 and above a million is refused.
    bool SetScale(double value);
    /// One repeat, and the dashes in it, at scale 1.
    double GetLength() const;
    double GetDashLength() const;

    void CopyFrom(const QmDbLinetype& other);
    /// Finds fonts, symbols and text styles again and rebuilds what is drawn.
    void Resolve();
    bool HasTexts() const;

private:
    void FindTextStyle(QmLinetypeElement& part);
    void BuildDisplay();

    std::vector<QmLinetypeElement> parts;
    std::u16string definition;
    double scale = 1;
};

/// The elements that a definition names; at most 15.
std::vector<QmLinetypeElement> DbParseLinetypeDef(std::u16string_view text);

class QmDbLinetypeTable : public QmDbTableOf<QmDbLinetype, TableLinetype> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// Null when the name is taken.
    QmDbLinetype* Add(std::u16string_view name, std::u16string_view definition, std::u16string_view description);
    void AddDefaults();
    /// The linetype of that name, or a copy of one of another drawing.
    QmDbLinetype* FindOrCopy(const QmDbLinetype& other);
    /// When a text style has another name or font, or is new.
    void FollowTextStyles();
    /// What entities and layers fall back on.
    QmDbLinetype* FindContinuous() const;
    /// Reads one from a linetype library; null when the file or the linetype is not there, or `name` is taken.
    QmDbLinetype* AddFromFile(std::u16string_view name_in_file, std::u16string_view file, std::u16string_view name);
};
