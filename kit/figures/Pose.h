#pragma once

// Poses as sources give them: a few numbers for each bone, which can be blended one by one.
// kit/figures/README.md tells what they mean; Solver.h turns them into the places of the bones.

#include "kit/figures/Skeleton.h"

namespace kit::figures {

using Numbers = std::array<float, 6>;

// The places in Numbers, for each kind of bone. Those of a foot and a hand begin with a point.
namespace slot {
enum Joint { Turn = 0, Shift = 3 };
enum Foot { Lift = 2, FootPitch = 3, FootYaw = 4 };
enum Hand { Elbow = 3 };
enum Grip { Pitch = 0, Yaw = 1, Roll = 2, Aimed = 3 };
enum Travel { TravelTurn = 2 };
enum Hold { Along = 0, Held = 1 };
} // namespace slot

// By the index of a bone, or by one of the two below. What a pose doesn't name, it leaves as it was.
using Pose = std::map<int, Numbers>;
constexpr int TravelChannel = -1;
constexpr int HoldChannel = -2;

inline Vec3 VectorAt(const Numbers& numbers, int first = 0) {
    return {numbers[first], numbers[first + 1], numbers[first + 2]};
}

// How far the whole figure has moved and turned.
Placement TravelOf(const Pose& pose);

// Names every channel.
Pose RestPose(const Skeleton& skeleton);
// From the fields below the statement.
Pose ReadPose(const Skeleton& skeleton, shapes::Call& call);
// The channels of one field. The name of a pair sets the right bone, and the left one to its mirror image.
Pose ReadField(const Skeleton& skeleton, const std::string& name, const shapes::Value& value);
// With left and right exchanged.
Pose Flipped(const Skeleton& skeleton, const Pose& pose);
Pose Overlaid(Pose below, const Pose& above);

} // namespace kit::figures
