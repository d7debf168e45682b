#pragma once

// What a creature asks about the game around it. Each question may be asked without a campaign.

#include "game/Game.h"
#include "game/cameras/CameraType.h"

#include <cstdint>
#include <optional>

struct Vector;

// The follower whom the player has chosen, or null.
CCreature* SelectedFollower();

// Nothing without a camera.
std::optional<Vector> CameraPosition();
// False without a camera.
bool IsNearCamera(const Vector& point, float distance);

// The camera that the player has, or that is being blended to.
CameraType PlayersCameraType();

// The world's clock, cut to 32 bits.
uint32_t WorldMilliseconds();
// The time by which a walk or a slide advances in this frame. A very long frame counts as a usual one.
float SecondsOfStep();
