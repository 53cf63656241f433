// angle.h: the one thing of plane geometry that texts and options need, too.
#pragma once

/// Into [0, 2 pi); a millionth beside a full turn is 0, and so is an angle beyond a million. Defined in geometry/point.cpp.
double GeNormalizeAngle(double angle);
