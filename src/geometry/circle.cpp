#include "geometry/circle.h"

#include "geometry/turn.h"

/// The sines of the first quarter in 32 steps: what most circles on a screen are drawn with.
// clang-format off
static constexpr double QuarterSines[] = {
    0, 0.049067674327418015, 0.0980171403295606, 0.14673047445536175, 0.19509032201612825, 0.24298017990326387,
    0.29028467725446233, 0.33688985339222005, 0.3826834323650898, 0.4275550934302821, 0.47139673682599764,
    0.5141027441932217, 0.5555702330196022, 0.5956993044924334, 0.6343932841636455, 0.6715589548470183,
    0.7071067811865475, 0.7409511253549591, 0.773010453362737, 0.8032075314806448, 0.8314696123025452,
    0.8577286100002721, 0.8819212643483549, 0.9039892931234433, 0.9238795325112867, 0.9415440651830208,
    0.9569403357322089, 0.970031253194544, 0.9807852804032304, 0.989176509964781, 0.9951847266721968,
    0.9987954562051724, 1
};
// clang-format on

void CGeCircle::GetPoints(int count, std::vector<CGePoint>& points) const {
    count = std::max(count, 8);
    points.resize(static_cast<size_t>(count));
    CGePoint* const out = points.data();
    if (count % 4) {
        GeTurn(0, TwoPi / count, count, [&](int i, double x, double y) {
            out[i] = {center.x + radius * x, center.y - radius * y};
        });
        return;
    }
    // The other quarters are the first one turned, and the points on the axes are exact.
    const int quarter = count / 4;
    const auto put = [&](int i, double x, double y) {
        x *= radius;
        y *= radius;
        out[i] = {center.x + x, center.y - y};
        out[i + quarter] = {center.x - y, center.y - x};
        out[i + 2 * quarter] = {center.x - x, center.y + y};
        out[i + 3 * quarter] = {center.x + y, center.y + x};
    };
    if (32 % quarter)
        GeTurn(0, TwoPi / count, quarter, put);
    else
        for (int i = 0, step = 32 / quarter; i < quarter; ++i)
            put(i, QuarterSines[32 - i * step], QuarterSines[i * step]);
}

bool CGeCircle::CrossesRect(const CGeRect& box) const {
    if (CGeRect extents = GetExtents();
        box.xmin < extents.xmin && box.ymin < extents.ymin && box.xmax > extents.xmax && box.ymax > extents.ymax)
        return false;
    // Otherwise some of the box must be nearer to the centre than the outline, and some farther away.
    const double left = box.xmin - center.x, right = box.xmax - center.x;
    const double bottom = box.ymin - center.y, top = box.ymax - center.y;
    const double near_x = std::max({left, -right, 0.0}), near_y = std::max({bottom, -top, 0.0});
    const double far_x = std::max(-left, right), far_y = std::max(-bottom, top), square = radius * radius;
    return near_x * near_x + near_y * near_y <= square && square <= far_x * far_x + far_y * far_y;
}

void CGeCircle::Scale(const CGePoint& base, double sx, double sy) {
    if (!GeCanScale(sx, sy)) return;
    GeScalePoint(base, center, sx, sy);
    radius *= std::min(std::fabs(sx), std::fabs(sy));
}

bool CGeCircle::Insert(const CGeInsertLink* chain) {
    if (!chain) return true;
    const CGePoint to = GeTransformedPoint(chain, center);
    const CGePoint right = GeTransformedPoint(chain, center + CGePoint(radius, 0)) - to;
    const CGePoint up = GeTransformedPoint(chain, center + CGePoint(0, radius)) - to;
    // It stays round exactly when two of its radii stay equal and at right angles.
    const double size = GeLength(right.x, right.y), hair = size / 1000;
    const double difference = GeLength(up.x, up.y) - size, lean = right.x * up.x + right.y * up.y;
    if (!(std::fabs(difference) < hair && std::fabs(lean) < hair * size)) return false;
    center = to;
    radius = size;
    return true;
}

bool GeTangentPointsOfCircle(const CGePoint& from, const CGeCircle& circle, CGePoint (&points)[2]) {
    const double distance = GeDistance(from, circle.center), radius = circle.radius;
    if (!(distance > radius && distance < HUGE_VAL)) return false;
    const CGePoint u = GeUnitDirection(from, circle.center);
    const double tangent = std::sqrt((distance - radius) * (distance + radius));
    const double along = tangent * tangent / distance, across = tangent * radius / distance;
    points[0] = {from.x + along * u.x - across * u.y, from.y + along * u.y + across * u.x};
    points[1] = {from.x + along * u.x + across * u.y, from.y + along * u.y - across * u.x};
    return true;
}

int GeCircleTangentLines(const CGeCircle& a, const CGeCircle& b, CGePoint (&points)[8]) {
    const double distance = GeDistance(b.center, a.center);
    if (!(std::max(a.radius, b.radius) < std::min(a.radius, b.radius) + distance && distance < HUGE_VAL)) return 0;

    const CGePoint u = GeUnitDirection(b.center, a.center);
    int count = 0;
    // The radius of b to a touching point leans by this cosine towards a. That of a is parallel to it, or runs against
    // it where the line passes between the circles.
    const auto add = [&](double cosine, double radius_a) {
        const double sine = std::sqrt(std::max(0.0, 1 - cosine * cosine));
        for (double side : {sine, -sine}) {
            const CGePoint normal(u.x * cosine - u.y * side, u.y * cosine + u.x * side);
            points[count++] = b.center + normal * b.radius;
            points[count++] = a.center + normal * radius_a;
        }
    };
    add((b.radius - a.radius) / distance, a.radius);
    if (distance > a.radius + b.radius) add((a.radius + b.radius) / distance, -a.radius);
    return count;
}
