#pragma once

// The question and the answer of a test whether a body can move along a straight line.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

#include <cfloat>

// Which faces of a walk mesh stand in a body's way.
enum BlockingMask : int {
    Blocking_NonWalkable = 1,
    Blocking_Camera = 2, // The faces that stop a walker stop the camera too.
    Blocking_NoneWhileDriving = 3,
    Blocking_NonDrivable = 4,
    Blocking_None = 5,
};

// What a test of a straight line answers. Every value below 1 means that the line is blocked.
enum LineResult : int {
    Line_Free = 1,
    Line_Wall = 0,
    Line_NoGround = -1, // at the start
    Line_Placeable = -2,
    Line_Creature = -3,
    Line_Trigger = -4,
    Line_Corner = -5,
};

enum class WalkHitKind { Nothing, Edge, Other };

class CWalkHitInfo {
public:
    // The caller sets these two.
    int m_nBlockingMask = Blocking_NonWalkable;
    int m_bTestTriggers = 0;

    WalkHitKind m_eKind = WalkHitKind::Nothing;
    // The hit point lies on the wall. At a corner it is the body's centre at the moment of contact instead,
    // so that a body which slides along the normal's plane passes the corner.
    Vector m_vHitPoint{};
    Vector m_vNormal{}; // horizontal, of unit length, toward the body
    bool m_bCorner = false;
    float m_fDistance = FLT_MAX; // how far the body gets, seen from above
    CObjectId m_oidHitObject;
};
