// The shot in which the hero falls.

#include "engine/scene/CZypCamera.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/cameras/CCutsceneCamera.h"
#include "game/cameras/SightLine.h"
#include "game/combat/Fighters.h"
#include "game/creatures/CCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>
#include <array>

namespace {

constexpr float Height = 2.5f, LeastHeight = 1.2f;    // of the eye, over flat ground and any
constexpr float BodyHeight = 0.4f, HalfLength = 0.7f; // of the hero as he lies
constexpr float LeastFallDistance = 4.9f, LeastTargetHeight = 0.6f;
// Times the height of the tallest who stands over him, so that his head is free of the bands.
constexpr float DistanceByHeight = 2.4f, TargetByHeight = 0.45f;
constexpr float Seconds = 0.9f;
constexpr float WidestMove = 75; // A camera that has to go further round the hero jumps there.

// Degrees to either side of where the camera stands.
constexpr float Sides[] = {0, 25, -25, 50, -50, 75, -75, 100, -100, 130, -130, 160, -160};

// With what he wears on his head. 0 when nobody is near.
float HeightOfTallestNear(const CGameObject& hero) {
    constexpr float Near = 3, Headdress = 0.3f;
    float tallest = 0;
    for (const CCreature* creature : CreaturesOfArea())
        if (creature->IsActive() && !creature->IsDeadOrDying() && creature->m_pAppearance &&
            DistanceBetween(*creature, hero) < Near)
            tallest = std::max(tallest, creature->m_pAppearance->GetHeadHeightOffset() + Headdress);
    return tallest;
}

// Robes, wings and weapons hide more than the body that a line of sight would meet.
bool IsBehindSomeone(const Vector& eye, const Vector& part, const CGameObject& hero) {
    return std::ranges::any_of(CreaturesOfArea(), [&](const CCreature* creature) {
        return creature != &hero && creature->IsActive() && !creature->IsDeadOrDying() &&
               FlatDistance(creature->GetPosition(), eye, part) < creature->GetPersonalSpace();
    });
}

} // namespace

void CCutsceneCamera::WatchFall(CGameObject& hero) {
    const float tallest = HeightOfTallestNear(hero);
    const float distance = std::max(LeastFallDistance, tallest * DistanceByHeight);
    const float targetHeight = std::max(LeastTargetHeight, tallest * TargetByHeight);
    const Vector feet = hero.GetPosition(), body = feet + zaxis * BodyHeight;
    const Vector towardEye = FlatDirection(m_pObject->GetPosition() - feet);
    const auto eyeAt = [&](float side) {
        Vector eye = feet + YawPitchRoll(side, 0, 0) * towardEye * distance + zaxis * Height;
        if (const std::optional<float> ground = FindGroundUnder(eye))
            eye.z = std::max(eye.z, *ground + LeastHeight);
        return eye;
    };
    const Vector along = FlatDirection(hero.GetOrientation()) * HalfLength;
    const std::array parts{body - along, body, body + along};
    const auto countSeen = [&](float side) {
        return std::ranges::count_if(parts, [&](const Vector& part) {
            return CameraHitCheck(eyeAt(side), part, hero, hero) == SightBlocker::Nothing;
        });
    };
    const auto countFree = [&](float side) {
        return std::ranges::count_if(
            parts, [&](const Vector& part) { return !IsBehindSomeone(eyeAt(side), part, hero); });
    };
    const float side = *std::ranges::max_element(
        Sides, {}, [&](float each) { return std::pair(countSeen(each), countFree(each)); });
    // It would look past him for a while if it jumped and then turned slowly.
    const float seconds = std::abs(side) > WidestMove ? 0 : Seconds;
    if (countSeen(side) > 0)
        MoveToPosition(eyeAt(side), 0, seconds, false, true);
    TargetObject(hero.GetId(), seconds, targetHeight - ChestHeight, TargetMode::LookAt, false);
}
