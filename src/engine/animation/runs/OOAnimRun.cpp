/*
 * Poses objects from tables of keys instead of by an animation's own clock. The two play methods
 * copy the caller's tables into a run and put it at the front of the object's list. Pose then
 * turns the run's clock into two neighbouring keys and a blend between them, and PoseAt applies
 * these, either as two moments of the animation or as mouth shapes with turns of head and eyes.
 * One pair of indices serves all tables of a run, so they must have the same number of keys.
 * Stopping just marks the runs.
 */
#include "engine/animation/runs/OOAnimRun.h"

#include "engine/animation/keys/Hierarchy.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartTree.h"

#include <cstring>

namespace {

using Angles = WeightedOOAnimRun::Angles;
// The caller's angles are copied as raw floats, seven to a key, so the struct must have no
// padding.
static_assert(sizeof(Angles) == 7 * sizeof(float));

// Doubles the half angles and flips yaw and pitch: a headYaw of 10 turns the head by -20 degrees.
// The eyes keep the sign of their pitch and have no roll.
Quaternion HeadTurn(const Angles& angles) {
    return YawPitchRoll(-2 * angles.headYaw, -2 * angles.headPitch, 2 * angles.headRoll);
}

Quaternion LeftEyeTurn(const Angles& angles) {
    return YawPitchRoll(-2 * angles.leftEyeYaw, 2 * angles.leftEyePitch, 0);
}

Quaternion RightEyeTurn(const Angles& angles) {
    return YawPitchRoll(-2 * angles.rightEyeYaw, 2 * angles.rightEyePitch, 0);
}

// The parts are remembered in the object, and the tree is searched only for one that is still
// unknown or has been deleted since. False if any of the three is missing.
bool FindFace(Gob& object) {
    const auto find = [&](SafePointer<Part>& part, const char* name) {
        if (!part)
            part = FindPart(object.m_root, name);
        return part != nullptr;
    };
    return find(object.m_headPart, "head_bob") && find(object.m_leftEyePart, "FBeyeL") &&
           find(object.m_rightEyePart, "FBeyeR");
}

} // namespace

OOAnimRun::OOAnimRun(Animation* animation, std::span<const float> keyFractions, float duration)
    : AnimRun(animation)
    , m_fDuration(duration)
    , m_aKeyFractions(keyFractions.begin(), keyFractions.end()) {
    m_nFlags = AnimFlag::OutOfOrder | AnimFlag::Layer | AnimFlag::PlayOnce;
    m_fWeight = 0;
    m_fTransitionTime = animation->transtime;
    m_eState = AnimRunState::FadingIn;
}

float OOAnimRun::EndTime() const {
    return Has(AnimFlag::OutOfOrder) ? m_fDuration : AnimRun::EndTime();
}

void OOAnimRun::Pose(Gob& object) {
    if (Has(AnimFlag::OutOfOrder))
        PoseAt(object, PresentMoment());
    else
        AnimRun::Pose(object);
}

// Looks for the first key that the clock hasn't passed. With keys at 0, 0.25, 0.5 and 1, a
// duration of 2 and the clock at 0.75, the fraction is 0.375, which lies between keys 1 and 2 with
// an alpha of 0.5. The keys must be in rising order.
OOAnimRun::Moment OOAnimRun::PresentMoment() const {
    const std::vector<float>& keys = m_aKeyFractions;
    const float fraction = m_fDuration > 0 ? m_fCurrentTime / m_fDuration : 1;
    size_t after = 0;
    while (after + 1 < keys.size() && keys[after] < fraction)
        after++;
    // The clock hasn't passed the first key, or there is just one.
    if (after == 0)
        return {0, 0, 0};

    const size_t before = after - 1;
    const bool between = keys[after] >= fraction;
    // The loop passed the key before, so it is smaller than the fraction and the divisor is above
    // 0.
    return {before, after, between ? (fraction - keys[before]) / (keys[after] - keys[before]) : 0};
}

// A run that fades out no longer blends between two keys. It blends from the pose the object has
// now towards the later key, by the run's weight.
void OOAnimRun::PoseAt(Gob& object, const Moment& moment) {
    const bool fadingOut = m_eState == AnimRunState::FadingOut;
    AnimateHierarchy(object.m_root, RootOf(*m_pAnimation), m_pAnimation->isGobAnimation,
                     fadingOut ? FromPresentPose() : m_aAnimationTimes[moment.before],
                     m_aAnimationTimes[moment.after], fadingOut ? m_fWeight : moment.alpha);
}

// Poses nothing at all unless the head and both eyes are found.
void WeightedOOAnimRun::PoseAt(Gob& object, const Moment& moment) {
    if (!FindFace(object))
        return;

    const bool fadingOut = m_eState == AnimRunState::FadingOut;
    const size_t keySize = m_nPairBytes + VisemeBlend::DedicatedPoses;
    WeightedAnimateHierarchy(object.m_root, RootOf(*m_pAnimation),
                             {.from = fadingOut ? nullptr : &m_aVisemes[moment.before * keySize],
                              .to = &m_aVisemes[moment.after * keySize],
                              .mix = fadingOut ? m_fWeight : moment.alpha,
                              .pairBytes = m_nPairBytes,
                              .emotion = m_nEmotionalState,
                              .previousEmotion = m_nPreviousEmotionalState,
                              .emotionBlend = m_fCurrentTime});

    const float weight = fadingOut ? m_fWeight : 1;
    const auto turn = [&](Quaternion (*turnOf)(const Angles&)) {
        return slerp(turnOf(m_aAngles[moment.before]), turnOf(m_aAngles[moment.after]), moment.alpha);
    };
    // The animation hasn't posed an eye that is held, which would add up the turns of all frames.
    const auto turnEye = [&](Part& eye, const Quaternion& by) {
        const Quaternion straight =
            eye.m_holdCount == Part::NotHeld ? eye.m_orientation : eye.m_node->orientation;
        eye.m_orientation = slerp(straight, by * straight, weight);
    };
    Part& head = *object.m_headPart;
    // The turn replaces what the animation did to the head, because it starts from the orientation
    // in the model. For the eyes it is added to their straight position.
    head.m_orientation = slerp(head.m_node->orientation, turn(HeadTurn), weight);
    turnEye(*object.m_leftEyePart, turn(LeftEyeTurn));
    turnEye(*object.m_rightEyePart, turn(RightEyeTurn));
}

void Gob::PlayOutOfOrderAnimation(const char* name, const float* keyFractions,
                                  const float* animationFractions, int count, float duration) {
    Animation* animation = FindAnimation(this, name, nullptr);
    if (!animation || count <= 0)
        return;
    auto* run = new OOAnimRun(animation, {keyFractions, keyFractions + count}, duration);
    for (int key = 0; key < count; key++)
        run->m_aAnimationTimes.push_back(animationFractions[key] * animation->length);
    // The front is where PlaceOfNewRun expects out-of-order runs. No run is reused and no start
    // event is sent.
    m_animRuns.Insert(run, 0);
}

// The visemes must hold count times (visemeBytes + DedicatedPoses) bytes. A negative visemeBytes
// is refused before it can turn into a huge unsigned size.
void Gob::PlayWeightedOutOfOrderAnimation(const char* name, const float* keyFractions, const uint8_t* visemes,
                                          const float* angles, int count, float duration, int visemeBytes) {
    Animation* animation = FindAnimation(this, name, nullptr);
    if (!animation || count <= 0 || visemeBytes < 0)
        return;
    auto* run = new WeightedOOAnimRun(animation, {keyFractions, keyFractions + count}, duration);
    const size_t keySize = visemeBytes + VisemeBlend::DedicatedPoses;
    run->m_aVisemes.assign(visemes, visemes + count * keySize);
    run->m_aAngles.resize(count);
    std::memcpy(run->m_aAngles.data(), angles, count * sizeof(Angles));
    run->m_nPairBytes = visemeBytes;
    // Copied now, so a later change of the object's emotion doesn't reach a line already being
    // spoken.
    run->m_nEmotionalState = m_emotionalState;
    run->m_nPreviousEmotionalState = m_previousEmotionalState;
    m_animRuns.Insert(run, 0);
}

void Gob::StopOutOfOrderAnimation(const char* name) {
    // There may be several: a line can begin while the mouth is still fading out of the last one.
    for (AnimRun* run : m_animRuns) {
        if (run->Has(AnimFlag::OutOfOrder) && run->Plays(name))
            run->m_nFlags |= AnimFlag::Stop | AnimFlag::PlayOnce;
    }
}
