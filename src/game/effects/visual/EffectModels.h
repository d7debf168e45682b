#pragma once

// What visual effects and crusts share: their table, their animations, and the variations of their sounds.

#include "game/world/TableRow.h"

#include <cstdint>

class CBehaviourCamera;
class CZypObject;

// An effect's model plays the first once, then loops the second, and ends with the third.
namespace EffectAnimation {
inline constexpr const char* Impact = "impact";
inline constexpr const char* Duration = "duration";
inline constexpr const char* Cessation = "cessation";
} // namespace EffectAnimation

namespace EffectSound {
enum : uint32_t { Cessation = 0, Duration = 1, Impact = 2, OwnEnding = 3 };
}

inline constexpr int NoRumblePattern = -1;

// Every cell of an id that the table lacks is empty.
TableRow VisualEffectRow(int id);

// From its start, at its own pace. False when the model has no such animation.
bool PlayEffectAnimation(CZypObject& model, const char* name, int flags);

// Pushes a file of colour curves onto the active area's picture.
void ShowAmpEffect(const CExoString& file, float blendTime);

// A shake that is running goes on undisturbed. The camera may be null.
void ShakeUnlessShaking(CBehaviourCamera* camera, int type, int delay, int duration);

// Whether the player is within that distance, measured to the edge of his personal space.
bool IsPlayerInReach(float distanceSquared, float reach);
void Rumble(int pattern, int count, bool force);
