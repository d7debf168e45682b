#pragma once

// Gradual changes of a scene's parameters (SceneParameters.h), for scripts and visual effects.
//
// An animation starts from the value that its parameter has when it is made. It runs on the world timer, so
// it holds still while the game is paused. An area keeps its animations in one list and updates it every
// frame. The scene and the timer must outlive them. Main thread only.

#include "game/effects/SceneParameters.h"

#include <memory>
#include <vector>

class CWorldTimer;

enum BlendType : uint8_t { Blend_Linear = 0, Blend_Square = 1, Blend_SquareRoot = 2, Blend_Sine = 3 };

// What the animations of an area act on, and their clock.
struct AnimatedScene {
    CZypScene& scene;
    const CWorldTimer& timer;
};

class CEngineAnimation {
public:
    virtual ~CEngineAnimation() = default;

    // Gives the parameter its value for the present time.
    virtual void Update() = 0;

    uint16_t GetParameterId() const { return m_nParameterId; }
    bool IsFinished() const { return m_bFinished; }

protected:
    // The duration is in seconds. Only the low 8 bits of the blend type count.
    CEngineAnimation(const AnimatedScene& where, uint16_t parameter, float duration, int blendType);

    // The share of the way from the start value to the target that has been gone by now.
    float DoInterpolation();

    CZypScene& m_scene;

private:
    uint64_t MillisecondsSinceStart(uint32_t day, uint32_t time) const;

    const CWorldTimer& m_timer;
    uint8_t m_nBlendType;
    uint32_t m_nStartDay = 0, m_nStartTime = 0;
    uint32_t m_nEndDay = 0, m_nEndTime = 0;
    uint16_t m_nParameterId;
    bool m_bFinished = false;
};

class CAnimateFloat final : public CEngineAnimation {
public:
    CAnimateFloat(const AnimatedScene& where, uint16_t parameter, float target, float duration,
                  int blendType);
    void Update() override;

private:
    float m_fStartValue, m_fTargetValue;
};

class CAnimateVector final : public CEngineAnimation {
public:
    CAnimateVector(const AnimatedScene& where, uint16_t parameter, const Vector& target, float duration,
                   int blendType);
    void Update() override;

private:
    Vector m_vStartValue, m_vTargetValue;
};

class EngineAnimationList {
public:
    // An animation of the same parameter is dropped where it stands.
    void Add(std::unique_ptr<CEngineAnimation> animation);
    // Drops the animation of a parameter, for a caller who sets it at once.
    void Cancel(uint16_t parameter);
    // Updates each animation once, and drops those that have finished.
    void Update();

private:
    std::vector<std::unique_ptr<CEngineAnimation>> m_animations;
};
