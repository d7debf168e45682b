#pragma once

// An animation as its source gives it, and the pose that it has at any time.

#include "kit/figures/Pose.h"

namespace kit::figures {

struct Key {
    float time = 0;
    Pose pose{}; // what changes since the key before
    // How fast the motion arrives and leaves, against its mean speed. Without them it flows through the key,
    // and comes to rest where it turns round.
    std::optional<float> in{}, out{};
};

// A sine that is added to the keys.
struct Wave {
    Pose swing{};
    float times = 1; // in the length of the animation
    float peak = 0;  // as a share of one swing
};

// Two steps on the spot, which fit a figure that the game moves at `speed`.
struct Gait {
    float speed = 0;
    float heading = 0; // degrees to the left of ahead
    float stance = 0;  // the share of the time for which a foot is on the ground
    float lift = 0;
    float heel = 0, toe = 0; // the degrees by which a foot is tilted as it lands and as it leaves
};

struct Motion {
    enum class Kind {
        Body,   // it poses every bone
        Layer,  // it poses only the bones that it names
        Speech, // a layer whose keys are single poses, by the number of their frame
    };

    // Names every channel.
    Pose At(const Skeleton& skeleton, float time) const;
    // The events of feet that come down.
    std::vector<AnimationEvent> Footsteps(const Skeleton& skeleton) const;

    std::string name{};
    SourcePlace where{};
    Kind kind = Kind::Body;
    float length = 0;
    float transition = 0;
    bool loops = false;
    std::vector<Key> keys{}; // in the order of their times
    Pose kept{};             // it holds at all times, whatever the keys say
    std::vector<Wave> waves{};
    std::optional<Gait> gait{};
    std::vector<AnimationEvent> events{};
    std::vector<Track> tracks{}; // of nodes that aren't bones
};

} // namespace kit::figures
