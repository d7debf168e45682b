#pragma once

// Runs that don't play their animation by its clock, but through a table of keys.
//
// They are layers that play once: the clock runs to the duration, and then the run fades out. Each key has a
// moment, given as a fraction of the duration. A run that PlayAnimation has reused plays like any other.

#include "engine/animation/AnimRun.h"

#include <span>
#include <vector>

// Each key is a moment of the animation.
class OOAnimRun : public AnimRun {
public:
    // There is at least one key.
    OOAnimRun(Animation* animation, std::span<const float> keyFractions, float duration);

    virtual bool IsWeightedOOAnimRun() const { return false; }
    float EndTime() const override;
    void Pose(Gob& object) override;

    float m_fDuration;
    std::vector<float> m_aKeyFractions;
    std::vector<float> m_aAnimationTimes;

protected:
    // Where the clock stands between two keys.
    struct Moment {
        size_t before;
        size_t after;
        float alpha;
    };

    virtual void PoseAt(Gob& object, const Moment& moment);

private:
    Moment PresentMoment() const;
};

// Speech: each key holds mouth shapes (see VisemeBlend) and the turns of head and eyes.
class WeightedOOAnimRun : public OOAnimRun {
public:
    // Half angles in degrees.
    struct Angles {
        float headRoll, headPitch, headYaw;
        float leftEyePitch, leftEyeYaw;
        float rightEyePitch, rightEyeYaw;
    };

    using OOAnimRun::OOAnimRun;

    bool IsWeightedOOAnimRun() const override { return true; }

    std::vector<uint8_t> m_aVisemes;
    std::vector<Angles> m_aAngles;
    int m_nPairBytes = 0;
    int m_nEmotionalState = 0;
    int m_nPreviousEmotionalState = 0;

private:
    void PoseAt(Gob& object, const Moment& moment) override;
};
