#pragma once

// A camera that orbits an object on a spring, steered by text messages. It removes itself when that object
// is gone.
//
// Angles are degrees: pitch 0 looks straight down and pitch 90 along the horizon. A rate acts for one step
// only, so a steady turn needs its message every frame.

#include "core/math/Vector.h"
#include "engine/animation/CZypBehavior.h"

class CZypBehaviorCameraFollow : public CZypBehavior {
public:
    CZypBehaviorCameraFollow(CZypObject* camera, CZypObject* followed);
    ~CZypBehaviorCameraFollow() override;

    int Control(float dt) override;
    void Message(const char* text) override;
    int GetType() override { return BehaviorType::CameraFollow; }
    CZypBehaviorCameraFollow* AsBehaviorCameraFollow() override { return this; }

    float GetYaw() const { return m_Yaw.value; }
    float GetPitch() const { return m_Pitch.value; }
    float GetDist() const { return m_Distance.value; }

private:
    struct Steered {
        float value;
        float maximum;
        float minimum = 0;
        float rate = 0;
        float clamped = 0;

        // Takes the value that the rate has led to, and uses the rate up.
        void Settle(float next);
    };

    SafePointer<CZypObject> m_pFollowed;
    Vector m_vSmoothedPoint{};
    Vector m_vOffset{0, 0, 1};
    float m_fSpring = 1; // halvings of the gap in a second
    Steered m_Distance{.value = 8, .maximum = 10};
    Steered m_Yaw{.value = 0, .maximum = 360};
    Steered m_Pitch{.value = 45, .maximum = 360};
};
