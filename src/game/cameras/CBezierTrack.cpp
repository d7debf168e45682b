/*
 * Keeps a chain of curves and finds the place on it that matches a point in the world. The
 * matching works on the straight chords: StepToward chooses the chord, ProjectToChord gives the
 * nearest point on it, and the share of the chord covered there becomes the curve's t.
 * SetCurrentCurve has to follow a change of the index, because it renews the chord length that
 * this share is taken from.
 */
#include "game/cameras/CBezierTrack.h"

#include "core/base/CExoDebug.h"
#include "core/math/Splines.h"
#include "engine/objects/DistanceGeometry.h"

#include <algorithm>

void CBezierTrack::AddCurve(const Vector& p0, const Vector& p1, const Vector& p2, const Vector& p3) {
    if (m_nCurveCount == MaxCurves) {
        CExoDebug::Warning(__LINE__, __FILE__, "CBezierTrack::AddCurve() - No Curves Left.");
        return;
    }
    m_aCurves[m_nCurveCount++] = {p0, p1, p2, p3};
    m_vTrackDirection = normalize(p3 - m_aCurves[0].p0);
}

void CBezierTrack::SetCurrentCurve(int index) {
    if (index < 0 || index >= m_nCurveCount)
        return;
    const Vector chord = m_aCurves[index].p3 - m_aCurves[index].p0;
    m_nCurrentCurve = index;
    m_fCurvePosition = 0;
    m_fCurveLength = magnitude(chord);
    m_vCurveDirection = chord / m_fCurveLength;
}

Vector CBezierTrack::BezierGetPointOnCurve(int index, float t, Vector* out) const {
    const Curve curve = index >= 0 && index < MaxCurves ? m_aCurves[index] : Curve{};
    // InterpolateBezier takes both end points first and then the two pulling points.
    const Vector point = InterpolateBezier(curve.p0, curve.p3, curve.p1, curve.p2, std::min(t, 1.0f));
    if (out)
        *out = point;
    return point;
}

void CBezierTrack::ProjectPointToTrackLine(const Vector& point, Vector& out) const {
    DistPointSeg(Vector(point), m_aCurves[0].p0, m_aCurves[std::max(m_nCurveCount - 1, 0)].p3, &out);
}

Vector CBezierTrack::ProjectPointToCurve(const Vector& point, Vector& out, int walk) {
    // The walk never turns back. Outside a bend a point lies behind one chord and before the next, and the
    // walk would go to and fro for ever.
    const int step = StepToward(point);
    // This first step is taken even without a walk. It is 0 at the ends of the track, so the index
    // stays within the added curves.
    m_nCurrentCurve += step;
    while (walk && step != 0 && StepToward(point) == step)
        m_nCurrentCurve += step;
    SetCurrentCurve(m_nCurrentCurve);

    const float along = magnitude(ProjectToChord(point) - m_aCurves[m_nCurrentCurve].p0);
    // On a chord 8 long, a point matched 2 from the start gives 0.25. A chord without length gives
    // 0 instead of a division by zero.
    m_fCurvePosition = m_fCurveLength > 0 ? along / m_fCurveLength : 0;
    return BezierGetPointOnCurve(m_nCurrentCurve, m_fCurvePosition, &out);
}

Vector CBezierTrack::ProjectToChord(const Vector& point) const {
    Vector nearest{};
    DistPointSeg(point, m_aCurves[m_nCurrentCurve].p0, m_aCurves[m_nCurrentCurve].p3, &nearest);
    return nearest;
}

int CBezierTrack::StepToward(const Vector& point) const {
    const Curve& curve = m_aCurves[m_nCurrentCurve];
    const Vector chord = curve.p3 - curve.p0;
    if (dot(point - curve.p0, chord) <= 0)
        return m_nCurrentCurve > 0 ? -1 : 0;
    return dot(point - curve.p3, chord) >= 0 && m_nCurrentCurve + 1 < m_nCurveCount ? 1 : 0;
}
