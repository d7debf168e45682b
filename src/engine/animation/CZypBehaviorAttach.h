#pragma once

// Behaviours that keep an object fixed to a part of another one, the target. The object also follows the
// target's scene, colours and visibility.
//
// When the target dies the behaviour ends itself, or deletes its object after the message
// "diewithoutparent 1". An amputated part counts as a dead target.

#include "core/math/Vector.h"
#include "engine/animation/CZypBehavior.h"
#include "engine/animation/ZyphraEvent.h"
#include "engine/objects/ObjectFlags.h"

class CZypPart;
class Gob;
class Part;

class CZypBehaviorAttach : public CZypBehavior {
public:
    CZypBehaviorAttach(CZypObject* object, CZypObject* target, CZypPart* part, int flags);
    ~CZypBehaviorAttach() override;

    void SetScene(int flags) override;
    int Control(float dt) override;
    void Message(const char* text) override;
    int GetType() override { return BehaviorType::Attach; }
    CZypBehaviorAttach* AsBehaviorAttach() override { return this; }

    // Puts the object at the part and tells the objects attached to it in turn.
    virtual void UpdateGobPosition();

    // Null once the target is gone.
    Gob* GetTarget() const;

    static void AttachCallback(CZypObject* target, ZyphraEvent event, void* behavior, void* data);

protected:
    Gob* Object() const;

    // Adds a kind's own offset once the object stands at the part. It had `ownOrientation` before.
    virtual void Adjust(const Quaternion& ownOrientation) {}

private:
    void JoinTarget();
    bool HasSuccessorOn(const Gob& target) const;
    void PlaceAtPart();
    void Follow(Gob& target, ZyphraEvent event, void* data);
    void EndWithoutTarget();

    SafePointer<CZypObject> m_pTarget;
    SafePointer<Part> m_pTargetPart;
    int m_nDieWithoutParent = 0;
    IDCallBack* m_pCallback = nullptr;
    int m_nFlags;
    uint32_t m_nEventsUnderway = 0; // a bit for each event, so that a ring of attachments ends
};

// "m_vTranslation x y z" sets an offset.
class CZypBehaviorAttachTranslate : public CZypBehaviorAttach {
public:
    using CZypBehaviorAttach::CZypBehaviorAttach;

    void Message(const char* text) override;
    int GetType() override { return BehaviorType::AttachTranslate; }

    Vector m_vTranslation{};
    int m_nWorldSpace = 0; // otherwise the offset is in the object's own axes

private:
    void Adjust(const Quaternion& ownOrientation) override;
};

// "m_vRotation x y z" sets a turn in degrees.
class CZypBehaviorAttachRotate : public CZypBehaviorAttach {
public:
    using CZypBehaviorAttach::CZypBehaviorAttach;

    void Message(const char* text) override;
    int GetType() override { return BehaviorType::AttachRotate; }

    Vector m_vRotation{};

private:
    void Adjust(const Quaternion& ownOrientation) override;
};

// Follows the part's position only.
class CZypBehaviorAttachNoOrientation : public CZypBehaviorAttach {
public:
    using CZypBehaviorAttach::CZypBehaviorAttach;

    int GetType() override { return BehaviorType::AttachNoOrientation; }

private:
    void Adjust(const Quaternion& ownOrientation) override;
};
