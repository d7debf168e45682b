#pragma once

// The game in the test yard, and what its camera sees.

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/world/ground/FlatGeometry.h"

#include <gtest/gtest.h>

class CameraBench : public testing::Test {
protected:
    static CCamTransitionManager& Cameras() { return *Player()->m_pCamTransitionManager; }
    static Vector Eye() { return MainCamera()->GetPosition(); }

    // How far from the picture's middle the point is seen: 1 at its nearest edge, and more outside it.
    static float OffCentre(const Vector& point) {
        const Vector seen = -MainCamera()->GetOrientation() * (point - Eye());
        const float halfHeight = -seen.z * std::tan(DegToRad(MainCamera()->GetViewAngle() / 2));
        const float halfWidth = halfHeight * GameBench::Width / GameBench::Height;
        return seen.z < 0 ? std::max(std::abs(seen.x) / halfWidth, std::abs(seen.y) / halfHeight) : INFINITY;
    }

    static void Put(CCreature& creature, const Vector& position, const Vector& facing) {
        creature.SetPositionFar(position, true);
        creature.SetOrientationFar(facing);
    }

    bool WaitFor(CameraType type) {
        return game.RunUntil([&] { return CurrentCameraType() == type; }, 3);
    }

    GameBench game;
};
