#pragma once

// A figure of the sample game in a scene, armed and moved as the game does it. It needs no test framework, so
// measurements can use it too.

#include "engine/support/SceneBench.h"

struct Role {
    const char* model;
    const char* weapon = nullptr;
    const char* style = nullptr; // the model of the animations that go with the weapon
};

inline constexpr Role Apprentice{"apprentice", "lamp_pole", "pole_style"};
inline constexpr Role UnarmedApprentice{"apprentice"};
inline constexpr Role Wader{"wader"};
inline constexpr Role Teveth{"teveth"};
inline constexpr Role Ysolt{"ysolt"};
inline constexpr Role Orsa{"orsa"};
inline constexpr Role NetMender{"netmender"};

class Actor {
public:
    // The bench owns the objects. Throws when a model is missing.
    Actor(SceneBench& bench, const Role& role);

    // A heading of 0 degrees faces north, and one of 90 west.
    void Place(const Vector& feet, float heading);

    // Starts the animation without a blend, and gives its length. Throws when there is none of that name.
    float Play(const char* animation);
    // The game calls this as each move begins. The weapon's own animation times the trail from then on.
    void ShowTrail(bool on);
    void Advance(float metres);

    Vector PartPosition(const char* part) const;

    Gob* body;
    Gob* weapon = nullptr;
};
