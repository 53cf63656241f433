// create.h: how commands and hosts add dimensions to a block: in its current style.
#pragma once

#include "annotation/angular.h"
#include "annotation/linear.h"
#include "annotation/ordinate.h"
#include "annotation/radial.h"

/// Measures from `a` to `b`. The line runs through `at`, where the text stands.
QmDbDim* DimPlace(QmDbDimLinear& dim, const CGePoint& a, const CGePoint& b, const CGePoint& at);
QmDbDim* DimAddRotated(QmDbBlock& block, const CGePoint& a, const CGePoint& b, const CGePoint& at, double angle);
QmDbDim* DimAddAligned(QmDbBlock& block, const CGePoint& a, const CGePoint& b, const CGePoint& at);
QmDbDim* DimAddOrdinate(QmDbBlock& block, const CGePoint& point, const CGePoint& text, bool along_x);
/// Of the circle through `point`.
QmDbDim* DimAddRadius(QmDbBlock& block, const CGePoint& center, const CGePoint& point, const CGePoint& text);
QmDbDim* DimAddDiameter(QmDbBlock& block, const CGePoint& center, const CGePoint& point, const CGePoint& text);
/// The angle is the one where the arc point is.
QmDbDim* DimAddAngle(QmDbBlock& block, const CGePoint& center, const CGePoint& a, const CGePoint& b,
                     const CGePoint& arc, double text_pos);
QmDbDim* DimAddAngle(QmDbBlock& block, const CGeLine& one, const CGeLine& other, const CGePoint& arc, double text_pos);
