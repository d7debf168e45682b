#pragma once

// A chain of cubic Bezier curves along which a room's track camera slides.
//
// The track remembers a current curve and a place on it. A curve's chord is the straight line from its start
// to its end; a point is matched to the track by its place along the chords.

#include "core/math/Vector.h"

#include <array>

class CBezierTrack {
public:
    static constexpr int MaxCurves = 8;

    // The curve runs from p0 to p3, and is pulled toward p1 and p2.
    struct Curve {
        Vector p0, p1, p2, p3;
    };

    // A curve beyond the eighth is refused with a warning.
    void AddCurve(const Vector& p0, const Vector& p1, const Vector& p2, const Vector& p3);
    // Moves to the start of that curve. An index without a curve is ignored.
    void SetCurrentCurve(int index);

    // A t above 1 counts as 1. `out` may be null. A curve that was never added lies at the origin.
    Vector BezierGetPointOnCurve(int index, float t, Vector* out = nullptr) const;
    // The nearest point of the straight line from the track's start to its end.
    void ProjectPointToTrackLine(const Vector& point, Vector& out) const;
    // Moves to the place that matches the point, and gives it. Without `walk` it goes at most one curve on.
    Vector ProjectPointToCurve(const Vector& point, Vector& out, int walk);

    std::array<Curve, MaxCurves> m_aCurves{};
    int m_bCamStationary = 1;
    int m_nCamTargetType = 0;
    Vector m_vTrackDirection{}; // from the track's start to its end
    Vector m_vCurveDirection{}; // of the current chord; zero when that has no length
    int m_nCurveCount = 0;
    int m_nCurrentCurve = 0;
    float m_fCurveLength = 0; // of the current chord
    float m_fCurvePosition = 0;
    float m_fCamTargetDistance = 4;
    float m_fCamTargetDistanceMin = 0.5f;
    Vector m_vCamPathOffset{};

private:
    Vector ProjectToChord(const Vector& point) const;
    // -1 when the point lies before the current curve and there is an earlier one, 1 likewise behind it.
    int StepToward(const Vector& point) const;
};
