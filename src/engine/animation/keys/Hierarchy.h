#pragma once

// Posing a tree of parts from the tree of an animation, whose nodes are matched to the parts by number.
//
// Every attribute becomes a blend, by the weight, from a first value to the animation's at the time `to`. The
// first value is the animation's at the time `from`, or the part's present one when `from` was made by
// FromPresentPose. Parts that the game holds are left alone, and so are parts too far away for their detail.
// A traced run raises events in the middle of this, and the posing ends when they delete the run or the part.

#include "engine/models/Controllers.h"
#include "engine/models/Model.h"

#include <cstdint>

// Such a `from` lies far below every time, and still carries the run's previous time for the key reports.
inline constexpr float PresentPoseMark = -100;

constexpr float FromPresentPose(float previousTime = 0) {
    return PresentPoseMark - previousTime;
}
constexpr bool IsFromPresentPose(float from) {
    return from < PresentPoseMark + 5;
}
constexpr float PreviousTimeOf(float from) {
    return IsFromPresentPose(from) ? PresentPoseMark - from : from;
}

inline constexpr float LatestKeyTime = 256;

inline MdlNodeAnim* RootOf(const Animation& animation) {
    return static_cast<MdlNodeAnim*>(animation.m_root);
}

// The pair at which posing starts: below the nodes that only lead down, and not above the model's animation
// root.
bool FindAnimationRoot(Part* part, MdlNodeAnim* node, Part** startPart, MdlNodeAnim** startNode);

void AnimateHierarchy(Part* root, MdlNodeAnim* node, bool isGobAnimation, float from, float to, float weight);
bool AnimateHierarchyR(Part* part, MdlNodeAnim* node, bool isGobAnimation, float from, float to,
                       float weight);

// A moment of speech, between two keys. A key is pairs of bytes, each the time of a mouth shape in the
// animation and its weight, followed by the weights of the dedicated poses.
struct VisemeBlend {
    static constexpr int DedicatedPoses = 3;

    const uint8_t* from; // null: the blend starts from the present pose
    const uint8_t* to;
    float mix;
    int pairBytes;

    // An expression is a frame of the animation. The blend between the two is complete at 1.
    int emotion;
    int previousEmotion;
    float emotionBlend;
};

void WeightedAnimateHierarchy(Part* root, MdlNodeAnim* node, const VisemeBlend& blend);
void WeightedAnimateHierarchyR(Part* part, MdlNodeAnim* node, const VisemeBlend& blend);
