/*
 * Carries a creature through its ring-out one frame at a time. The first call throws it outward,
 * and each later one lowers and fades it until the sunk depth reaches the limit, when it dies. The
 * step, the depth and the position are kept in the record between frames, so the caller has to
 * keep calling for as long as the status is set.
 */
#include "game/combat/hits/CRingOutInfo.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/cameras/CameraType.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

constexpr float ThrowDistance = 3;
constexpr float SinkPerFrame = 0.2f;
// From full opacity the fade takes 50 frames.
constexpr float FadePerFrame = 0.02f;

} // namespace

void CRingOutInfo::ControlRingOut() {
    if (!m_pCreature->GetBodyModel())
        return;
    m_pCreature->SetStatus(Status::KnockedBack, false);
    m_pCreature->SetStatus(Status::ReactingToDamage, false);
    m_pCreature->m_pAI->ClearAllActions();

    if (m_nStep <= 0)
        Throw();
    else
        Sink();
    // With a limit of 0.5 the depth goes 0.2, 0.4, 0.6, so the creature dies on the third frame of
    // sinking, the fourth in all.
    if (m_fSunk >= m_fSinkLimit)
        Drown();
}

void CRingOutInfo::Throw() {
    const CKnockbackInfo& knockback = *m_pCreature->m_pKnockbackInfo;
    // The throw continues the way the body has really come since the push began.
    const Vector way = m_pCreature->GetPosition() - knockback.m_vStart;
    // One who already stood at the edge falls before the push has moved him.
    const Vector direction = way == Vector{} ? knockback.m_vDirection : normalize(way);
    m_vPosition = m_pCreature->GetPosition() + direction * ThrowDistance;
    m_pCreature->SetPosition(m_vPosition);
    m_nStep = 1;
}

void CRingOutInfo::Sink() {
    // The height is counted down in the record's own position, not read back from the creature, so
    // nothing that shifts the creature in between slows the fall.
    m_vPosition.z -= SinkPerFrame;
    m_pCreature->SetPosition(m_vPosition);
    m_fSunk += SinkPerFrame;
    SetAlpha(std::max(m_pCreature->GetBodyModel()->GetModAlpha() - FadePerFrame, 0.f));
}

void CRingOutInfo::Drown() {
    SetAlpha(0);
    m_pCreature->VisualEffect_Destroy(m_nVisualEffect);
    if (Player())
        Player()->SetCombatCameraBehavior(CombatCameraBehavior::Default);
    m_pCreature->SetStatus(Status::RingOut, false);
    m_nStep = 0;
    // The result is below zero and whole: a health of 50 becomes -100.
    m_pCreature->SetHealth(std::trunc(-2 * m_pCreature->m_fHealth));
}

void CRingOutInfo::SetAlpha(float alpha) {
    for (Gob* model : m_pCreature->GetModels())
        model->SetModAlpha(alpha);
}
