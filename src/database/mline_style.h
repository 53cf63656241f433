// mline_style.h: the parallel lines that a multiline is made of.
#pragma once

#include "database/drawing.h"
#include "database/record.h"
#include "database/table.h"

#include <memory>
#include <vector>

enum QmMlineStyleFlag : uint32_t {
    MlsShowJoints = 0x2,
    MlsStartLine = 0x10,
    MlsStartArc = 0x40,
    MlsEndLine = 0x100,
    MlsEndArc = 0x400,
    MlsStandard = 0x1000,
};

class QmDbMlineStyle : public QmDbTableRecord {
public:
    static constexpr size_t MaxLines = 16;
    /// As an index: the line that a dialog has chosen.
    static constexpr int32_t CurrentLine = 100;

    struct Line {
        double offset = 0;
        uint32_t color = KwColorByLayer;
        QmDbLinetype* linetype = nullptr;
    };

    uint32_t fill_color = KwColorByLayer;
    double start_angle = 0, end_angle = 0;
    int32_t current_line = 0;
    /// Set while the order of the lines may be wrong.
    bool lines_changed = false;

    explicit QmDbMlineStyle(QmDrawing* drawing) : QmDbTableRecord(drawing, TableMlineStyle) {}

    QmDbMlineStyle* GetNext() const { return static_cast<QmDbMlineStyle*>(next); }

    void OnNameSet() override;
    bool SaveRecord(CKwStream& stream) const override;
    bool LoadRecord(CKwStream& stream) override;
    bool IsFixed() const override { return flags & MlsStandard; }

    /// The highest offset first, once they are sorted.
    const std::vector<Line>& GetLines() const { return lines; }
    double GetLowestOffset() const { return lowest; }
    double GetHighestOffset() const { return highest; }

    /// Without a linetype a continuous one. False when there are 16.
    bool AddLine(double offset, uint32_t color, QmDbLinetype* linetype);
    void AddLineLikeLast();
    /// Two lines have to stay; an index of 100 or more puts the first two back.
    bool DelLine(int32_t index);
    void SortLines();

    uint32_t GetLineColor(int32_t index) const;
    QmDbLinetype* GetLineLinetype(int32_t index) const;
    double GetLineOffset(int32_t index) const;
    bool SetLineColor(int32_t index, uint32_t color);
    bool SetLineLinetype(int32_t index, QmDbLinetype* linetype);
    bool SetLineOffset(int32_t index, double offset);
    void SetFlag(uint32_t flag, bool on) { flags = on ? flags | flag : flags & ~flag; }

    /// Everything but the name. Linetypes of another drawing are found by name or copied.
    void CopyFrom(const QmDbMlineStyle& other);
    /// The record's own state and the lines, for a dialog that can be cancelled. What they use stays in use.
    void SaveBackup(bool keep);
    void RestoreBackup();
    /// Those of the backup as well.
    template <class Use>
    void ForEachLinetype(Use use) const {
        for (const Line& line : lines) use(line.linetype);
        if (!backup) return;
        for (const Line& line : backup->lines) use(line.linetype);
    }

private:
    struct Backup {
        uint32_t fill_color;
        double start_angle, end_angle, lowest, highest;
        bool lines_changed;
        std::vector<Line> lines;
    };

    const Line* GetLine(int32_t index) const;
    Line* GetLine(int32_t index) { return const_cast<Line*>(const_cast<const QmDbMlineStyle*>(this)->GetLine(index)); }

    std::vector<Line> lines;
    double lowest = 0, highest = 0;
    std::unique_ptr<Backup> backup;
};

class QmDbMlineStyleTable : public QmDbTableOf<QmDbMlineStyle, TableMlineStyle> {
public:
    using QmDbTableOf::QmDbTableOf;

    /// With lines at 1 and -1. An empty name takes the next free one. Null when the name is taken.
    QmDbMlineStyle* Add(std::u16string_view name);
    /// The style of that name, or a copy of one of another drawing.
    QmDbMlineStyle* FindOrCopy(const QmDbMlineStyle& other);
    void SaveBackups(bool keep);
};
