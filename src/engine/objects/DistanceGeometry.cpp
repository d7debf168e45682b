/*
 * Computes squared distances between points, segments and parallelograms, along with the places
 * where they are reached. The segment against parallelogram test first looks for a crossing, then
 * takes the least of both end points against the shape and of the segment against the four edges.
 * Those cases rest on the simpler point and segment tests. The only state is the corners, which
 * Init has to set before a query.
 */
#include "engine/objects/DistanceGeometry.h"

namespace {

constexpr int Corners = CCdParallelogram::Corners;

template <class T>
void Report(T* out, const T& value) {
    if (out)
        *out = value;
}

// A place on a segment, kept as a fraction until it is known to lie between 0 and 1.
struct Fraction {
    float numerator, denominator;

    float Value() const { return numerator / denominator; }
};

// The denominator must be positive. -2 over 4 becomes 0/1, 5 over 4 becomes 1/1, and 3 over 4
// stays as it is.
Fraction Clamped(float numerator, float denominator) {
    if (numerator < 0)
        return {0, 1};
    return numerator > denominator ? Fraction{1, 1} : Fraction{numerator, denominator};
}

// The share of v that points along the direction, which may be zero.
Vector Along(const Vector& direction, const Vector& v) {
    // Dividing by the squared length lets the direction have any length: for (2, 0, 0) and v = (3,
    // 4, 0) the factor is 6 / 4, which gives (3, 0, 0).
    const float lengthSqr = magnitudesqr(direction);
    return lengthSqr > 0 ? direction * (dot(v, direction) / lengthSqr) : Vector{};
}

} // namespace

float DistPointSeg(const Vector& p, const Vector& a, const Vector& b, Vector* nearest) {
    const Vector v = b - a;
    // t is still multiplied by the squared length, so the ends are told apart without dividing. A
    // segment of no length has t = 0 and yields a.
    const float t = dot(p - a, v);
    const float lengthSqr = dot(v, v);
    const Vector point = t <= 0 ? a : t >= lengthSqr ? b : a + v * (t / lengthSqr);
    const float distanceSqr = magnitudesqr(p - point);
    Report(nearest, point);
    return distanceSqr;
}

float DistSegSeg(const Vector& p0, const Vector& p1, const Vector& q0, const Vector& q1, Vector* nearestP,
                 Vector* nearestQ) {
    const Vector u = p1 - p0, v = q1 - q0, w = p0 - q0;
    const float a = dot(u, u), b = dot(u, v), c = dot(v, v), d = dot(u, w), e = dot(v, w);
    // A segment without length would put a zero under the fractions below, so it is treated as a
    // point. If both have none, DistPointSeg copes with that.
    if (c == 0) {
        Report(nearestQ, q0);
        return DistPointSeg(q0, p0, p1, nearestP);
    }
    if (a == 0) {
        Report(nearestP, p0);
        return DistPointSeg(p0, q0, q1, nearestQ);
    }

    // Rounding can make the determinant of parallel segments negative.
    const float determinant = a * c - b * b;
    // Where the infinite lines come nearest. From (0, 0, 0)-(4, 0, 0) and (1, 1, 0)-(1, 5, 0) come
    // s = 64/256 and t = -64/256, so t is then pinned to 0, s becomes 4/16, and the result is 1.
    Fraction s{b * e - c * d, determinant}, t{a * e - b * d, determinant};
    // Once s is pinned to an end, t has to be solved anew for that end, as (e + s * b) / c.
    // Parallel segments have no single answer and start from s = 0.
    if (determinant <= 0 || s.numerator < 0) {
        s = {0, 1};
        t = {e, c};
    } else if (s.numerator > s.denominator) {
        s = {1, 1};
        t = {e + b, c};
    }

    // Pinning t moves the best s in turn, now (t * b - d) / a. Nothing is divided before both
    // fractions are in range.
    if (t.numerator < 0) {
        t = {0, 1};
        s = Clamped(-d, a);
    } else if (t.numerator > t.denominator) {
        t = {1, 1};
        s = Clamped(b - d, a);
    }

    const Vector alongP = u * s.Value(), alongQ = v * t.Value();
    if (nearestP && nearestQ) {
        *nearestP = p0 + alongP;
        *nearestQ = q0 + alongQ;
    }
    return magnitudesqr(w + alongP - alongQ);
}

void CCdParallelogram::Init(const Vector& c0, const Vector& c1, const Vector& c2) {
    m_corners[0] = c0;
    m_corners[1] = c1;
    m_corners[2] = c2;
    // The corner opposite c1: (0, 0), (2, 0) and (3, 1) give (1, 1).
    m_corners[3] = c0 - c1 + c2;
}

bool CCdParallelogram::PointInside(const Vector& p) const {
    // Two perpendicular axes in the plane. Measuring along them drops the height of the point, so
    // the test can run in two dimensions.
    const Vector origin = m_corners[0], side = m_corners[3] - origin;
    const Vector x = normalize(m_corners[1] - origin);
    const Vector y = normalize(side - x * dot(side, x));
    const auto flat = [&](const Vector& point) {
        return Vector{dot(point - origin, x), dot(point - origin, y), 0};
    };

    // The corners may run either way round, so only a point to the left of one edge and to the
    // right of another is outside. A turn of 0, on an edge's line, sets neither.
    bool left = false, right = false;
    for (int i = 0; i < Corners; i++) {
        const Vector from = flat(m_corners[i]), to = flat(m_corners[(i + 1) % Corners]);
        const float turn = cross_z(to - from, flat(p) - from);
        left |= turn > 0;
        right |= turn < 0;
    }
    return !(left && right);
}

// The nearest corner doesn't tell the nearest edge of a slanted parallelogram, so all four edges are asked.
// Those at the nearest corner come first and win a tie.
void CCdParallelogram::GetDistanceSqr(const Vector& p, bool* inside, float* distanceSqr,
                                      Vector* nearest) const {
    const Vector normal = cross(m_corners[1] - m_corners[0], m_corners[3] - m_corners[0]);
    const Vector inPlane = p - Along(normal, p - m_corners[0]);

    // The normal comes from the same corners, so its sign fits their order. Without an area it is
    // zero, and no point is inside.
    if (inside) {
        *inside = magnitudesqr(normal) > 0;
        for (int i = 0; i < Corners; i++)
            if (dot(cross(m_corners[(i + 1) % Corners] - m_corners[i], inPlane - m_corners[i]), normal) < 0)
                *inside = false;
    }
    if (!distanceSqr && !nearest)
        return;

    int corner = 0;
    for (int i = 1; i < Corners; i++)
        if (magnitudesqr(p - m_corners[i]) < magnitudesqr(p - m_corners[corner]))
            corner = i;

    Vector best{};
    float least = std::numeric_limits<float>::infinity();
    for (int i = 0; i < Corners; i++) {
        // Starts with the edge that ends at the nearest corner: for corner 2 the edges begin at 1,
        // 2, 3 and 0.
        const int from = (corner + Corners - 1 + i) % Corners;
        Vector point;
        const float candidate =
            DistPointSeg(inPlane, m_corners[from], m_corners[(from + 1) % Corners], &point);
        if (candidate < least) {
            least = candidate;
            best = point;
        }
    }
    Report(distanceSqr, least);
    Report(nearest, best);
}

float DistPointParallelogram(const Vector& p, const CCdParallelogram& g, const Vector& normal,
                             Vector* nearest) {
    // Height and distance in the plane are perpendicular, so their squares add up: 3 above and 4
    // beyond an edge give 9 + 16 = 25.
    const float aboveSqr = magnitudesqr(Along(normal, p - g.GetVertex(0)));
    bool inside = false;
    float planar = 0;
    g.GetDistanceSqr(p, &inside, &planar, nearest);
    return aboveSqr + (inside ? 0 : planar);
}

float DistSegParallelogram(const Vector& p0, const Vector& p1, const CCdParallelogram& g,
                           const Vector& normal, Vector* nearestSeg, Vector* nearestPara) {
    // A segment parallel to the plane has no single crossing and goes on to the edges. With
    // heights 2 and -2 over a unit normal, t is -2 / -4 = 0.5.
    if (const float rise = dot(p1 - p0, normal); rise != 0) {
        const float t = -dot(normal, p0 - g.GetVertex(0)) / rise;
        const Vector crossing = p0 + (p1 - p0) * t;
        if (t >= 0 && t <= 1 && g.PointInside(crossing)) {
            Report(nearestSeg, crossing);
            Report(nearestPara, crossing);
            return 0;
        }
    }

    // onSegment starts as p1 for the first call of consider; the edge tests then overwrite it.
    // Both pointers are passed to DistSegSeg because it may write neither otherwise.
    Vector bestOnSegment = p0, bestOnShape{}, onSegment = p1, onShape{};
    float least = DistPointParallelogram(p0, g, normal, &bestOnShape);
    const auto consider = [&](float distanceSqr) {
        if (distanceSqr < least) {
            least = distanceSqr;
            bestOnSegment = onSegment;
            bestOnShape = onShape;
        }
    };
    consider(DistPointParallelogram(p1, g, normal, &onShape));
    for (int i = 0; i < Corners; i++)
        consider(DistSegSeg(p0, p1, g.GetVertex(i), g.GetVertex((i + 1) % Corners), &onSegment, &onShape));

    Report(nearestSeg, bestOnSegment);
    Report(nearestPara, bestOnShape);
    return least;
}
