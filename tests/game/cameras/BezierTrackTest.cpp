/*
 * Small tracks of cubic curves are built by hand, and points on them or near them are compared
 * with results worked out on paper. The projection tests start from a chosen current curve,
 * because the search walks from there to its neighbours and leaves the curve it has found in the
 * track.
 */
#include "core/math/Near.h"
#include "game/cameras/CBezierTrack.h"
#include "support/Diagnostics.h"

namespace {

// Three straight curves of length 3 lead east, east and north.
CBezierTrack BentTrack() {
    CBezierTrack track;
    Vector at{};
    for (const Vector& way : {xaxis, xaxis, yaxis}) {
        track.AddCurve(at, at + way, at + way * 2, at + way * 3);
        at += way * 3;
    }
    return track;
}

TEST(BezierTrack, ACurveIsPulledTowardItsControlPoints) {
    CBezierTrack track;
    track.AddCurve({}, {0, 8, 0}, {8, 0, 8}, {8, 0, 0});
    // At 0.25 the four points weigh 0.421875, 0.421875, 0.140625 and 0.015625, so y is 8 *
    // 0.421875 = 3.375. A place beyond 1 is held to the curve's end.
    ExpectNear(track.BezierGetPointOnCurve(0, 0.25f), {1.25f, 3.375f, 1.125f});
    ExpectNear(track.BezierGetPointOnCurve(0, 1.5f), {8, 0, 0});
}

TEST(BezierTrack, APointIsMatchedByItsPlaceAlongTheChords) {
    const struct {
        const char* name;
        int from;
        Vector point;
        bool walk;
        int curve;
        Vector onTrack;
    } cases[] = {
        {"beside the curve", 0, {1, 5, 0}, true, 0, {1, 0, 0}},
        {"far before", 2, {-9, -1, 0}, true, 0, {}},
        {"far behind", 0, {9, 9, 0}, true, 2, {6, 3, 0}},
        {"one step only", 0, {9, 9, 0}, false, 1, {6, 0, 0}},
        {"outside the bend", 0, {8, -2, 0}, true, 2, {6, 0, 0}},
    };
    for (const auto& [name, from, point, walk, curve, onTrack] : cases) {
        SCOPED_TRACE(name);
        CBezierTrack track = BentTrack();
        track.SetCurrentCurve(from);
        Vector out{};
        // The last case lies past the end of curve 1 and before the start of curve 2. The walk
        // must settle at the corner and not go back and forth between them.
        track.ProjectPointToCurve(point, out, walk);
        EXPECT_EQ(track.m_nCurrentCurve, curve);
        ExpectNear(out, onTrack);
    }

    Vector onLine{};
    // The line runs from the track's start to its end at {6, 3, 0}: 30 / 45 of it gives {4, 2, 0}.
    BentTrack().ProjectPointToTrackLine({5, 0, 0}, onLine);
    ExpectNear(onLine, {4, 2, 0});
}

TEST(BezierTrack, RefusesCurvesThatItDoesNotHave) {
    CBezierTrack track;
    Vector out{};
    EXPECT_EQ(track.ProjectPointToCurve(xaxis, out, true), Vector{});

    const RecordedWarnings warnings;
    // Eight curves fit; the ninth is dropped with one warning.
    for (int i = 0; i < 9; ++i)
        track.AddCurve({}, {}, {}, xaxis);
    EXPECT_EQ(track.m_nCurveCount, 8);
    EXPECT_EQ(warnings.texts.size(), 1);
    track.m_fCurvePosition = 0.5f;
    // Index 8 is one past the last curve, so the call must leave the position on the track
    // untouched as well.
    track.SetCurrentCurve(8);
    EXPECT_EQ(track.m_fCurvePosition, 0.5f);
}

} // namespace
