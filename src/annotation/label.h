// label.h: the text of a dimension, laid out in one line, and the frame around it.
#pragma once

#include "fonts/font.h"
#include "geometry/line.h"

#include <string>

/// Within a hair of level or upright a text keeps its direction; else it is turned so that it reads from the left.
double DimMakeReadable(double angle);

struct QmDimLabel {
    std::u16string text;
    QmFont* font = nullptr;
    double letter_height = 0;
    /// Between the letters and the frame.
    double gap = 0;
    /// Of the letters; 0 when there are none but blanks.
    double width = 0, height = 0;
    /// Where the first letter stands on the base line, and the direction of that.
    CGePoint origin;
    double angle = 0;

    /// Measures the letters.
    void SetText(std::u16string content);
    bool IsEmpty() const { return width == 0; }
    /// Puts the point of the text that is `anchor` away from its origin at a place.
    void Place(const CGePoint& at, double direction, const CGePoint& anchor);
    /// With the gap on both sides.
    double GetLength() const { return width + 2 * gap; }

    void GetFrame(CGePoint (&corners)[4]) const;
    bool Covers(const CGePoint& point) const;
    /// Which part of a line lies within the frame, from 0 at its start to 1 at its end. False when none does.
    bool Cuts(const CGeLine& line, double& from, double& to) const;

private:
    /// So much of the gap belongs to the frame: a line that runs along the text at that distance is free of it.
    double GetMargin() const { return gap - 0.0001; }
    CGePoint ToLocal(const CGePoint& point) const { return GeRotatedPoint({}, point - origin, -angle); }
};
