// Starting the head of the queue: its costs, its hits, its animation and what is shown with it.

#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/animation/CAnimationController.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/hits/MoveEffects.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>
#include <string_view>

int g_nOverrideFocusCost = 0;

namespace {

// A creature whose time runs slower than this has been stopped.
constexpr float StoppedTime = 1e-6f;

void Charge(CCreature& creature, int effectRow, int cost, float factor) {
    if (auto effect = cost > 0 ? CCampaign::Create2DAEffect(effectRow) : nullptr) {
        effect->SetInteger(0, -cost);
        effect->SetFloat(0, factor);
        creature.ApplyEffect(std::move(effect));
    }
}

bool PaysFocus(CCreature& creature) {
    const CPlayerCreature* player = creature.AsCPlayerCreature();
    return player && !player->m_bPolymorphed && !player->GetStatus(Status::NoWeaponDrain);
}

} // namespace

CExoString CCombatAnimation::NameOf(const CCombatAnimationElement& element) {
    const CExoString& name = StyleAnimation(element.m_nStyle, element.m_nAnimation).m_sAnimName;
    // ReportDone builds its event from the same name, and PlayAnimationSafe looks for this ending
    // to leave the combo window open.
    return element.m_bTransition ? name + TransitionEnding : name;
}

bool CCombatAnimation::ModelsKnow(const CExoString& name) const {
    return std::ranges::any_of(m_pCreature->GetModels(), [&](Gob* model) {
        float length = 0;
        return model->GetAnimationInfo(name.CStr(), &length, nullptr);
    });
}

bool CCombatAnimation::IsRunning(const CExoString& name) const {
    Gob* body = m_pCreature->GetBodyModel();
    return body && body->GetAnimation(name.CStr(), nullptr, nullptr);
}

bool CCombatAnimation::HasJustBegun(const CExoString& name) const {
    Gob* body = m_pCreature->GetBodyModel();
    float time = 0;
    // Time 0 means that the animation was set but hasn't advanced yet, as when two requests come
    // in the same frame.
    return body && body->GetAnimation(name.CStr(), &time, nullptr) && time <= 0;
}

void CCombatAnimation::ReportDone(const CCombatAnimationElement& element) {
    // Goes the way of a report from the model, so the queue continues as after a real end. The
    // name is built before the call, since the element may be the head itself, which the call can
    // replace.
    NotifyAnimationDone(("done" + NameOf(element)).CStr());
}

// Starts whatever is the head: a meta element is carried out, anything else is paid for, armed for
// hits and animated, in that order. The element isn't taken from the queue for this, so it stays
// the head while it plays.
void CCombatAnimation::PlayNextAnimationInQueue(bool useBlend, float blend) {
    if (!IsAnimationPlaying() || !m_pCreature->IsActive())
        return;
    if (m_cQueue.Head().IsEmpty()) {
        m_cQueue.AdvanceQueue();
        return;
    }
    // Kept to compare after PayForHead: a different count means that a callback has started
    // another head, and going on would arm and play the wrong one.
    const uint32_t start = ++m_nStarts;
    if (m_cQueue.Head().IsMeta()) {
        PlayMetaAnimation();
        return;
    }
    m_fHeadAge = 0;
    PayForHead();
    // The cost in health may have killed the creature, whose death is playing now.
    if (start != m_nStarts || !IsAnimationPlaying())
        return;

    // Copied only now, because PayForHead may have put a fallback move into the head, and by
    // value, because what follows may advance the ring.
    const CCombatAnimationElement head = m_cQueue.Head();
    if (!Has(Status::ReactingToDamage) && !head.m_bTransition) {
        CCombatCD& hits = *Combat().m_pCombatCD;
        hits.StopCollisionCheck(m_pCreature->GetId());
        hits.CollisionCheckAllInRange(m_pCreature->GetId(), head.m_nAnimation, head.m_nMoveRow, head.m_nStyle,
                                      head.m_nStyleLevel);
    }
    if (!useBlend)
        blend = head.m_fBlendTime > 0 ? head.m_fBlendTime : UsualBlend;

    // False means that nothing will report the end of this element, so it is reported here and the
    // queue goes on.
    if (!Animate(head, blend))
        ReportDone(head);
    else if (!head.m_bTransition)
        ShowMoveCrusts(StyleAnimation(head.m_nStyle, head.m_nAnimation), head.m_nKind);
}

bool CCombatAnimation::Animate(const CCombatAnimationElement& head, float blend) {
    const CAnimMoveStorage& row = StyleAnimation(head.m_nStyle, head.m_nAnimation);
    if (!head.m_bTransition)
        ApplyCameraBehaviour(row);
    m_pCreature->ToggleWeaponStreak(!head.m_bTransition && row.m_bWeaponStreak);

    const CExoString name = NameOf(head);
    const bool started = !row.m_sAnimName.IsEmpty() &&
                         PlayAnimationSafe(name, SpeedFactor(row) * head.m_fSpeed, head.m_nPlayFlags, blend);
    if (!head.m_bTransition && head.m_nKind == ElementKind::Move && Has(Status::ChiPowered))
        Set(Status::CombatAnimationQueued, true);
    if (head.m_nKind == ElementKind::Block) {
        Set(Status::Blocking, true);
        if (!m_pCreature->IsPlayer())
            m_pCreature->m_nBlockFramesLeft = m_pCreature->m_pCombatAI->m_nBlockFrames;
    }
    // These go on with the pose that the body has already: a switch of styles leaves it in that of a block,
    // and one hit may ask for its reaction twice, as for its effect or its chi and for its damage.
    const bool keepsPose = head.m_nKind == ElementKind::Block || head.m_nKind == ElementKind::BlockReaction ||
                           (head.m_nKind == ElementKind::HitReaction && HasJustBegun(name));
    // PlayAnimationSafe refuses a name that is running already. For these kinds that still counts
    // as playing; for a move, false makes the caller report it done.
    return started || (keepsPose && IsRunning(name));
}

void CCombatAnimation::PlayMetaAnimation() {
    const CCombatAnimationElement head = m_cQueue.Head();
    if (!head.IsMeta())
        return;
    switch (static_cast<MetaKind>(head.m_nAnimation)) {
    // EmptyQueue drops the elements alone, while Reset also ends the detection of hits and the
    // effects of the playing move.
    case MetaKind::EmptyQueue:
        m_cQueue.Reset();
        break;
    case MetaKind::Reset:
        Reset();
        break;
    case MetaKind::StyleSwitch:
        if (!StartStyleSwitchAnimations(head.m_nStyle, head.m_nStyleLevel, head.m_nMoveRow)) {
            // A refused switch would otherwise stay at the head with its status on and hold up
            // what is queued behind it.
            Set(Status::SwitchingStyle, false);
            FinishMetaElement();
        }
        break;
    case MetaKind::ControllerAnimation:
        m_pCreature->m_cAnimationController->SetAnimation(AnimationIdOf(head.m_nMoveRow), head.m_fSpeed);
        m_pCreature->EndBlockEffects();
        Set(Status::Turning, true);
        break;
    case MetaKind::Skip:
        NotifyAnimationDone("ignore");
        break;
    }
}

bool CCombatAnimation::CanPay(const CMoveStorage& move) const {
    // Health equal to the cost is enough, so paying can kill. Of chi just 1 is needed, whatever
    // the move costs, because PayCosts takes no more than there is. Focus isn't looked at.
    return FloatToInt(m_pCreature->m_fHealth) >= move.m_nHealthCost && FloatToInt(m_pCreature->m_fChi) >= 1 &&
           FloatToInt(m_pCreature->m_fDrunk) >= move.m_nDrunkCost;
}

void CCombatAnimation::PayForHead() {
    const CCombatAnimationElement& head = m_cQueue.Head();
    const CStyleStorage* moves = FindStyleMoves(head.m_nStyle);
    int row = head.m_nMoveRow;
    // A transition or a follow-up belongs to a move that was charged when it began.
    if (head.m_bTransition || head.m_bFollowUp || !moves || !moves->GetMove(row))
        return;

    // Fallbacks may lead in a circle.
    for (int steps = moves->GetCount(); steps > 0 && !CanPay(*moves->GetMove(row)); --steps) {
        const int fallback = moves->GetMove(row)->m_nFallbackMove;
        if (!moves->GetMoveExists(fallback))
            break;
        // With three moves and a circle from A to B and back, neither of them affordable, the
        // steps go to B, A and B, and B is the one that is played.
        row = fallback;
    }
    if (row != head.m_nMoveRow)
        ReplaceHeadMove(row);
    PayCosts(*moves->GetMove(row));
}

void CCombatAnimation::PayCosts(const CMoveStorage& move) {
    CCreature& creature = *m_pCreature;
    const CStyleDescriptor& style = *creature.GetCurrentStyleDescriptor();
    Charge(creature, EffectRow::ModHealth, move.m_nHealthCost, style.m_fStyleHealthMod);
    // Takes at most what is left: with 3 chi and a cost of 10 the effect gets -3.
    Charge(creature, EffectRow::ModChi, std::min(FloatToInt(creature.m_fChi), move.m_nChiCost),
           style.m_fStyleChiMod);
    if (PaysFocus(creature)) {
        const int focus = g_nOverrideFocusCost >= 1 ? g_nOverrideFocusCost : move.m_nFocusCost;
        Charge(creature, EffectRow::ModFocus, focus, style.m_fStyleFocusMod);
    }
    Charge(creature, EffectRow::ModDrunk, move.m_nDrunkCost, 0);
}

void CCombatAnimation::ReplaceHeadMove(int moveRow) {
    // Read first, because RemoveAllExceptHead takes the block out too. It goes back in behind the
    // new follow-ups.
    const int block = QueuedBlockAnimation();
    CCombatAnimationElement& head = m_cQueue.Head();
    head.m_nMoveRow = moveRow;
    head.m_nAnimation = FindStyleMoves(head.m_nStyle)->GetAnimationOfMove(moveRow);
    head.m_fSpeed = StyleAnimation(head.m_nStyle, head.m_nAnimation).m_fSpeed;
    // m_Current is the copy of the head, so it has to change along with it. The follow-ups below
    // are looked up from it.
    m_cQueue.m_Current = head;

    m_cQueue.RemoveAllExceptHead(false);
    AddFollowUpAnimationsToQueue(m_cQueue.m_Current);
    if (block != CombatAnim::None) {
        CCombatAnimationElement element = MakeElement(block, ElementKind::Block);
        element.m_nPlayFlags = AnimFlag::NeverReuse;
        m_cQueue.AddToQueue(element);
    }
}

float CCombatAnimation::SpeedFactor(const CAnimMoveStorage& row) const {
    const float time = m_pCreature->m_fTimeFactor;
    // A time factor of 0.5 gives 2, which makes up for the slowed time. A factor of 0 gives 1
    // instead of a division by zero.
    const float undoTime = time != 0 ? 1 / time : 1;
    float speed = row.m_bTimeScaled ? undoTime : 1;

    // Whoever is killed while time stands still falls all the same.
    const ElementKind kind = m_cQueue.Head().m_nKind;
    if (m_pCreature->IsDeadOrDying() && time <= StoppedTime &&
        (kind == ElementKind::Death || kind == ElementKind::Knockback)) {
        const CCreature* focused = FindCreature(App().m_oidFocusCreature);
        // Applies even to a row that isn't time scaled. With a time factor of 0.000001 and a focus
        // factor of 0.5 it gives 500000, which comes to 0.5 once the slowed time is applied.
        speed = undoTime * (focused ? focused->m_cFocus->m_fFocusTimeFactor : 1);
    }
    return row.m_bKeepStyleSpeed ? speed : speed * m_pCreature->GetCurrentStyleDescriptor()->m_fSpeedMult;
}

void CCombatAnimation::ApplyCameraBehaviour(const CAnimMoveStorage& row) {
    CPlayerCreature* player = m_pCreature->AsCPlayerCreature();
    const auto wanted = static_cast<CombatCameraBehavior>(row.m_nCameraBehaviour);
    if (!player || wanted == CombatCameraBehavior::Default || CurrentCameraType() != CameraType::Combat)
        return;
    if (CCameraCombat& camera = *player->m_pCamTransitionManager->m_pCombatCamera;
        camera.GetCombatCameraBehavior() != wanted) {
        camera.SetCombatCameraBehavior(wanted);
        m_bCameraBehaviourSet = true;
    }
}

void CCombatAnimation::RestoreCameraBehaviour() {
    if (std::exchange(m_bCameraBehaviourSet, false) && Player())
        Player()->SetCombatCameraBehavior(CombatCameraBehavior::Default);
}

void CCombatAnimation::ShowMoveCrusts(const CAnimMoveStorage& row, ElementKind kind) {
    FinishCurrentCrustEffects();
    const CCreature& creature = *m_pCreature;
    // -1 in the row takes the style's effect. 0 in the row shows none, whatever the style has, as
    // only crusts from 1 up are started.
    const int crust =
        row.m_nCrustEffect != -1 ? row.m_nCrustEffect : creature.GetCurrentStyleDescriptor()->m_nVisualEffect;
    if (crust >= 1 && !(kind == ElementKind::Block && Has(Status::CombatVFXOverride))) {
        m_nMoveCrust = crust;
        CreatureCrust::Start(crust, creature.GetId());
    }
    // The effect that makes all blows unblockable has a mark of its own.
    if (IsUnblockable(creature, row) &&
        !CreatureCrust::IsRunning(CreatureCrust::UnblockableEffect, creature.GetId()))
        CreatureCrust::Start(CreatureCrust::Unblockable, creature.GetId());
}

bool CCombatAnimation::PlayAnimationSafe(const CExoString& name, float speed, int flags, float blend) {
    if (!m_pCreature->m_pAnimBase)
        return false;
    const std::string_view text = name.CStr();
    // Any other animation closes the combo window, while the way back to the stance and the ready
    // animations leave it as it is.
    if (!text.ends_with(TransitionEnding) && !text.starts_with("ready"))
        CloseComboWindow();
    // A count above 1 means that more is waiting behind the head. Without a blend time of its own
    // the animation doesn't get this flag here.
    if (blend != UsualBlend && m_cQueue.NumberOfAnimsPlaying() > 1)
        flags |= AnimFlag::Queued;

    CAnimationController& controller = *m_pCreature->m_cAnimationController;
    controller.m_nCurrentAnimation = AnimationId::None;
    // A running animation isn't started over; Animate decides whether it will do as it is.
    if (IsRunning(name))
        return false;
    const bool started = controller.PlayAnimationControlled(name, speed, flags, 0, blend);
    if (!started && Has(Status::SafeAnimationPending)) {
        ZypPostString("Console queued animation failed to play. It probably doesn't exist.", 5, 5, 3);
        Set(Status::SafeAnimationPending, false);
    }
    return started;
}
