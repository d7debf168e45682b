#pragma once

// Where an evasion of the player leads in a fight. Its animation tells how far and how fast, and in the open also
// where. Beside walls and between foes the whole leap is turned aside, as little as gets him clear. The dive past a foe
// leads ahead in the picture, and past that side of him on which the player stands there, unless something is in the
// way. That is chosen once, as the leap begins.

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"

class CPlayerCreature;

class EvasionCourse {
public:
    // As the animation leads.
    EvasionCourse() = default;
    // For the leap that the animation of that name is about to play.
    static EvasionCourse Choose(CPlayerCreature& player, const char* animation);

    // A step of the animation, as the course leads it.
    Vector Lead(const Vector& step) const;

private:
    EvasionCourse(float degrees, const Vector& mirrored)
        : m_turn(zaxis, DegToRad(degrees))
        , m_vMirrored(mirrored) {}

    Quaternion m_turn;
    Vector m_vMirrored{}; // the direction that is reversed, if any
};
