#pragma once

// Turns one part of an object, typically its head, toward a part of another object.
//
// It is a tiny generated animation, played by an ordinary layer run, whose two orientation keys are rewritten
// every frame. An object has at most one, and deletes it once it is no longer active.

#include "core/base/SafePointer.h"
#include "core/math/Quaternion.h"

#include <memory>

class AnimRun;
class Animation;
class CZypObject;
class Gob;
class MdlNodeAnim;
class Part;

class CustomAnimation {
public:
    CustomAnimation();
    virtual ~CustomAnimation();

    virtual bool IsActive() = 0;
    virtual void Deactivate() = 0;
    virtual void Control() = 0;

    bool m_bDeactivated = false;
    std::unique_ptr<Animation> m_pAnimation;
    SafePointer<AnimRun> m_pRun; // stands in the object's list; null once it is being deleted
};

class LookAtAnimation : public CustomAnimation {
public:
    // The limits are degrees to either side; the ease time is the length of the release.
    LookAtAnimation(Gob* object, Part* turningPart, CZypObject* target, Part* targetPart, float yawLimit,
                    float pitchLimit, float easeTime, float maximumDistance);
    ~LookAtAnimation() override;

    bool IsActive() override;
    void Deactivate() override { m_bDeactivated = true; }
    void Control() override;
    virtual void BuildAnimation();

private:
    bool HasLostTarget() const;
    void Aim();
    void Release();
    void SetKeys(const Quaternion& first, const Quaternion& second);

    SafePointer<CZypObject> m_pTarget;
    Gob* m_pObject;
    SafePointer<Part> m_pTargetPart;
    SafePointer<Part> m_pTurningPart;
    float m_fYawLimit;
    float m_fPitchLimit;
    float m_fEaseTime;
    float m_fMaximumDistance;
    MdlNodeAnim* m_pKeyNode = nullptr;
    bool m_bReleased = false;
};
