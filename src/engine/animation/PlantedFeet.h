#pragma once

// Keeps the feet of people where they stand.
//
// An animation that blends into another drags feet over the ground, and so does a body that stops or turns in the
// middle of a step. Here a foot that is down stays in its place, and the leg bends to it, until the animations lift
// the foot or the leg can't reach it. A foot that is left beside its place when the body has come to rest makes a
// small step.
//
// Only legs are bent, and only between the posing of an object and the next. The figures' thighs, shins, feet, heels
// and toes are found by their names.

#include "core/base/SafePointer.h"
#include "core/math/Quaternion.h"

#include <array>
#include <memory>
#include <optional>

class Gob;
class Part;

class PlantedFeet {
public:
    // Null for an object without a pair of human legs.
    static std::unique_ptr<PlantedFeet> Of(const Gob& object);

    // Gives the legs back the pose that Hold has changed, before animations blend on from it.
    void LetGo();
    void Hold(const Gob& object, float dt);
    // In place of Hold: leaves the feet as they are posed.
    void Watch(const Gob& object);
    // The feet come along with an object that is put elsewhere, or that isn't posed for a while.
    void Forget();

private:
    struct Joints;

    // The heel or the toe, as posed.
    struct SolePoint {
        SafePointer<Part> part;
        Vector place{};
        bool isDown = false;
    };

    struct Leg {
        bool IsWhole() const;
        void StandAsPosed();
        std::optional<Vector> FindSlip(const Joints& joints, float ground, float dt);
        void Follow(const Joints& joints, const std::optional<Vector>& slip, float dt, bool mayStep);
        void Ease(float dt);
        void Bend(const Joints& joints);

        std::array<SafePointer<Part>, 3> bones; // thigh, shin and foot
        std::array<Quaternion, 3> posed;
        bool isBent = false;

        std::array<SolePoint, 2> sole;
        Vector behind{};    // from where the foot is posed to where it stands
        float risen = 1;    // from lying to standing, as a share
        float sunk = 0;     // by how much the foot is raised, because it is posed below the ground
        float stepLeft = 0; // seconds of the step that it makes
        float stepHeight = 0;
    };

    std::array<Leg, 2> m_legs;
};
