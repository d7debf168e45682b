#pragma once

// The push that a hard hit gives a creature. The knockback effect cleans and fills this record, and starts
// the push with SetMoving; the creature's push-back action then carries it out.

#include "core/math/Vector.h"
#include "game/combat/moves/CCombatAnimationElement.h"
#include "game/world/CObjectId.h"

class CCreature;

// Which way a hit pushes, as an effect tells it.
enum class HitDirection { AwayFromKnocker = 0, Backward = 1, Forward = 2, Left = 3, Right = 4 };

// Which way a push goes, for the creature that is pushed. The table of knockbacks holds these numbers.
enum class PushDirection { FromHit = -1, Backward = 0, Forward = 1, Right = 2, Left = 3 };

class CKnockbackInfo {
public:
    static constexpr int NoAnimation = -1;
    // The row of the table for a creature that blocked the hit.
    static constexpr int BlockedRow = 27;

    explicit CKnockbackInfo(CCreature& creature)
        : m_pCreature(&creature) {}

    void Clean();
    // Starts or ends the knockback.
    void SetMoving(bool moving);

    // Each of these sets the direction of the push. The second also sets its class, and the third the
    // animation and the kind as well.
    void ResolveOrientation(PushDirection direction);
    void ResolveKnockbackDirection(HitDirection hit);
    void ResolveKnockbackAnimation(HitDirection hit);
    static PushDirection GetTargetDirection(const Vector& facing, const Vector& push);

    // Nobody can walk onto the ground of a ring-out, so the push rings the creature out as soon as its body,
    // on the way to this position, comes to the edge of that ground. True when it has.
    bool RingOutAtEdge(const Vector& position);

    // A bulky creature is pushed only a little.
    bool UseShortKnockback() const;
    // The seconds of the animation and of those that follow it, but for the last.
    float GetTotalAnimLength() const;

    int m_nKnockbackRow = 0;
    bool m_bMoving = false; // the knockback is running
    bool m_bMoves = false;  // false for an animation in place
    float m_fDistance = 0;
    float m_fStartDistance = 0; // before walls shortened it
    float m_fSpeed = 0;
    Vector m_vStart{};
    Vector m_vDestination{}; // zero until it is known, and so is the direction
    Vector m_vDirection{};
    CObjectId m_oidKnocker;
    int m_nAnimation = NoAnimation;
    ElementKind m_nKind = ElementKind::Knockback; // also the value of Status::KnockedBack
    int m_nGetUpAnimation = NoAnimation;
    PushDirection m_nDirectionType = PushDirection::Backward;
    float m_fTotalAnimLength = 0;
    // The push ended early, as at a wall: a creature that can evade may roll away instead of getting up.
    bool m_bStoppedShort = false;

private:
    void StartPush();
    void LimitDestination();
    void AnimatePush();
    void QueueAnimation();
    void SetDirection(Vector direction);

    CCreature* m_pCreature;
};
