/*
 * Builds a creature's models and what depends on them when it enters the active area, and takes
 * them down again when it leaves. Activate works in a fixed order: a follower's stored data, then
 * models and placement, then pose and gait, then effects, sounds and looks. Deactivate may first
 * play a farewell animation, after which FinishDeactivation clears that animation and calls it
 * again for the real work. Both share m_nHenchmanActivation, which goes from None through Pending
 * to Active, then back to Pending for a parked follower and to None for another.
 */
#include "core/base/CExoDebug.h"
#include "core/resources/CExoResMan.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CCutsceneStuntModelManager.h"
#include "game/animation/CReplayAnimState.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/Arrivals.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRandomRewards.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "game/world/triggers/CTriggerList.h"
#include "sound/CSoundCue.h"

#include <algorithm>

namespace {

// Runs before the models are built, because the stored appearance decides what gets built. A
// follower who is already Pending is passed over, so his level data isn't loaded again when a
// postponed activation is taken up.
void RecogniseFollower(CCreature& creature) {
    CPlayerCreature* player = Player();
    if (!player || creature.IsPlayer() || creature.m_nHenchmanActivation != HenchmanActivation::None)
        return;
    const int slot = CPlayerCreature::GetHenchmanIndex(&creature);
    if (slot == -1)
        return;
    player->LoadHenchmanLevelData(slot, &creature, false);
    creature.m_bIsHenchman = true;
    if (const int appearance = player->GetHenchmanInfo(slot)->m_nCurrAppearance;
        appearance != CHenchmanInfo::OwnAppearance)
        creature.m_nAppearance = appearance;
}

// A follower who stands in no room isn't built until the update finds it in one.
bool PostponeFollower(CCreature& creature) {
    if (!creature.m_bIsHenchman || creature.m_nHenchmanActivation != HenchmanActivation::None)
        return false;
    // Set even if the build goes on at once, since Activate admits only a Pending follower at its
    // end. It also makes the test above fail next time, so the build isn't put off twice.
    creature.m_nHenchmanActivation = HenchmanActivation::Pending;
    creature.DetermineRoom();
    CPlayerCreature* player = Player();
    if (!player)
        return false;
    if (player->m_nRoom == CGameObject::NoRoom)
        player->DetermineRoom();
    // A follower who shares the player's room value is built even if that value is negative, and
    // so is everyone during a cutscene.
    return !IsCutsceneRunning() && player->m_nRoom != creature.m_nRoom && creature.m_nRoom < 0;
}

void PlaceSafely(CCreature& creature, const CArea& area) {
    constexpr float SearchRadius = 1;
    Vector place = creature.GetPosition(), safePlace{};
    // Any result but 1 keeps the creature's own position, so the zero vector in safePlace isn't
    // taken for a place.
    if (area.ComputeSafeLocation(place, SearchRadius, &creature.GetPathInfo(), true, &safePlace) == 1)
        place = safePlace;
    creature.SetPositionFar(place, true);
    // The room is worked out anew from the final position, so this has to follow the move.
    creature.m_nRoom = CGameObject::NoRoom;
    creature.DetermineRoom();
    creature.SetOrientationFar(creature.GetOrientation());
    creature.m_fSpeed = creature.m_fStrafe = creature.m_fSpeedRatio = 0;
}

// The first animation blends in from this pose, instead of from the one in which the model was made.
void StrikePausePose(Gob& body) {
    constexpr float Moment = 0.01f;
    // The transition of 0 lets the pose take hold without blending, and the tiny step below moves
    // the model into it. The run is then removed with the usual transition, which leaves room for
    // the real animation.
    body.PlayAnimation("pause", 1, 0, 0, 0, nullptr);
    CZypScene* scene = body.GetScene();
    const bool frozen = scene && !scene->IsAnimating();
    // A scene whose animations are switched off is switched on for this one step and put back
    // afterwards.
    if (frozen)
        scene->EnableAnimations();
    body.AnimateExternal(Moment);
    body.PlayAnimation("pause", 1, AnimFlag::Remove, 0, DefaultTransition, nullptr);
    if (frozen)
        scene->DisableAnimations();
}

void StartGait(CCreature& creature) {
    const auto play = [&] {
        return creature.PlayAnimationBySpeed(MoveDirection::Forward, AnimFlag::NoFadeIn);
    };
    // A reference, so the assignments below change the controller itself.
    AnimationId& current = creature.m_cAnimationController->m_nCurrentAnimation;
    if (play()) {
        if (Gob* body = creature.GetBodyModel())
            body->PlayAnimation(nullptr, 1, AnimFlag::RemoveQueued, 0, DefaultTransition, nullptr);
    } else if (current == AnimationId::Pause) {
        // The controller believes that the pause of the earlier models is still playing.
        current = AnimationId::None;
        // If the second try fails too, the pause wasn't the obstacle, and the controller gets its
        // old value back.
        if (!play())
            current = AnimationId::Pause;
    }
}

void ApplyMaterialOverride(CCreature& creature) {
    constexpr int MaterialColumn = 1;
    // Rows from 1 upwards are overrides; with 0 or less the models keep the materials they were
    // built with.
    if (creature.m_nMaterialOverride <= 0)
        return;
    const CExoString material =
        TableRow(RulesTable::OverrideMaterials, creature.m_nMaterialOverride).Text(MaterialColumn);
    for (Gob* model : creature.GetModels())
        model->SetLocalMaterial(material.CStr());
}

void RestoreChargedChi(CCreature& creature) {
    if (creature.m_fChargedChi <= 0)
        return;
    auto charge = std::make_unique<CGameEffect>(CGameEffect::NewId);
    charge->m_nType = EFFECT_CHICHARGED;
    charge->SetFloat(1, creature.m_fChargedChi);
    creature.ApplyEffect(std::move(charge), true);
    creature.m_bChiGlowShown = true;
}

void StartSounds(CCreature& creature) {
    creature.m_pSoundSource->SetSoundSet(creature.GetSoundSet());
    creature.m_pDefaultSoundCue.reset();
    if (const CExoString cue = creature.GetAppearanceRow().Text("DefaultSoundCue"); !cue.IsEmpty()) {
        creature.m_pDefaultSoundCue = std::make_unique<CSoundCue>();
        // The sound source gets a bare pointer. The creature keeps ownership of the cue and frees
        // it in Deactivate.
        creature.m_pSoundSource->PlayCue(creature.m_pDefaultSoundCue.get(), cue);
    }
}

// For one who was hidden in the middle of his fall or later. What would have ended the fall went with the
// earlier models.
void LieDead(CCreature& creature) {
    // DoDeath turns Dying into Dead. A creature that is already dead skips it and only takes up
    // the pose.
    if (creature.GetStatus(Status::Dying))
        creature.DoDeath();
    for (Gob* model : creature.GetModels())
        model->SetForceAnimate(true);
    creature.m_pCombatAnimation->PlayDeadAnimation();
}

void AdmitFollower(CCreature& follower) {
    follower.m_nHenchmanActivation = HenchmanActivation::Active;
    // The flag is cleared as it is read, so one request shows one arrival.
    if (std::exchange(follower.m_bFadeInOnActivate, false))
        ShowArrival(follower);
}

void PlayDeactivateAnimation(CCreature& creature) {
    constexpr float SecondsPerMillisecond = 0.001f;
    creature.SetAnimation(creature.m_nDeactivateAnimation);
    const float milliseconds = creature.m_pAnimBase->GetAnimationLength(creature.m_nDeactivateAnimation);
    // A length of 1500 gives 1.5 seconds. A length of 0 is raised to 1 and gives 0.001, so the
    // timer starts above zero in any case.
    creature.m_fDeactivateTimer = std::max(milliseconds, 1.f) * SecondsPerMillisecond;
}

void EndStunt(const CCreature& creature) {
    CCampaign* campaign = Campaign();
    if (creature.HasFlag(GameObjectFlag::Stunt) && campaign && campaign->GetStuntModelManager())
        campaign->GetStuntModelManager()->CleanOwner(creature.GetId(), campaign->GetCutsceneObject());
}

} // namespace

// Returns 0 only if no area is active. A postponed follower and a creature that lost its body to
// an effect also yield 1, so 1 doesn't prove that there are models.
int CCreature::Activate() {
    const CArea* area = ActiveArea();
    if (!area) {
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CCreature::Activate() : Trying to activate a creating in a non-existant area!\n");
        return 0;
    }
    CGameObject::Activate();
    RecogniseFollower(*this);
    if (PostponeFollower(*this))
        return 1;

    m_pPlotGiverCrust = {};
    CheckStyleList();
    m_pTriggerList->m_oidOwner = GetId();
    m_pCombatAnimation = std::make_unique<CCombatAnimation>(this);
    // ApplyPauseType does nothing without an appearance, and the poses and materials further down
    // need models to work on, so this has to come before them.
    BuildAppearance();
    m_pAppearance->CreateSpawnCrust(GetAppearanceType());
    SetOverrideBodyMaterial(m_nOverrideBody);
    SetOverrideHeadMaterial(m_nOverrideHead);
    AttachToArea();
    ApplyPauseType();
    ReadWeaponHooks();
    ReadHeadAndSpace();
    PlaceSafely(*this, *area);

    AttachAreaStuntModel();
    RegisterSoundCallbacks();
    LoadSharedCombatStuntmodel();
    if (Gob* body = GetBodyModel())
        StrikePausePose(*body);
    // The saved state goes into the new models and is then deleted, so a later activation doesn't
    // bring it back.
    if (m_pReplayAnimState)
        m_pAnimBase->LoadModelAnimState(*m_pReplayAnimState);
    DeleteReplayModelAnimState();
    m_oidLookAtTarget = {};
    StartGait(*this);
    ApplyMaterialOverride(*this);
    SetTimeFactorOverall(1); // gives it to the new models
    // The field is Normal again by the time SetEmotion runs, so the stored emotion is applied as
    // if the creature had none yet.
    if (m_nEmotion != ECreatureEmotions::Normal)
        SetEmotion(std::exchange(m_nEmotion, ECreatureEmotions::Normal), m_nEmotionValue);

    m_pEffects->Activate();
    // One of the effects may have been a death that leaves no body.
    if (!m_pAnimBase)
        return 1;
    RestoreChargedChi(*this);
    m_bCombatAreaCheckPending = true;
    RegisterAnimationCallbacks();
    StartSounds(*this);
    m_vLastPosition = GetPosition();
    SetChiMode(ChiMode::Powered);
    if (m_nActivateAnimation != AnimationId::None)
        SetAnimation(m_nActivateAnimation, 1, AnimFlag::GameMark | AnimFlag::NoFadeIn);

    if (const Gob* body = GetBodyModel())
        ScaleBody(body->m_scale * m_fSize);
    if (m_fIlluminationDuration > 0)
        IlluminationSet(m_vIllumination, m_fIlluminationDuration);
    m_cRandomRewards->Load(this);
    UpdateIsAllowedToFade(!m_bPlotGiver);
    if (m_fDestAlpha != 1)
        m_pAnimBase->FadeAlpha(m_fDestAlpha, 0);
    if (m_bIsHenchman && m_nHenchmanActivation == HenchmanActivation::Pending)
        AdmitFollower(*this);
    if (!m_bFirstUpdate && IsDeadOrDying()) // Otherwise the first update lays out the dead.
        LieDead(*this);
    if (App().IsInFocusMode())
        App().ActivateFocusMode(App().m_oidFocusCreature);
    return 1;
}

// With a farewell animation set and models to show it, this call only starts the animation and its
// timer. The teardown waits for the call from FinishDeactivation.
int CCreature::Deactivate(int argument) {
    if (m_nDeactivateAnimation != AnimationId::None && m_pAnimBase) {
        PlayDeactivateAnimation(*this);
        return 1;
    }
    // Read here because the state is overwritten at the end.
    const bool parked = m_bIsHenchman && m_nHenchmanActivation == HenchmanActivation::Parked;

    CCrustEffect::Finish(std::exchange(m_pPlotGiverCrust, {}), false);
    CCrustEffect::Finish(std::exchange(m_pTravelGiverCrust, {}), false);
    CCrustEffect::FinishAllEffects(GetId());
    ShowSelectionMarker(SelectionMarker::None);
    m_cAnimationController->m_nCurrentAnimation = AnimationId::None;
    SetFlag(GameObjectFlag::AnimationHold, false);
    m_pTriggerList->RemoveFromCombatAreas(false);
    // Time would stand still for as long as the creature is away.
    m_pEffects->RemoveEffect(m_pEffects->FindEffect(EffectType::Transformation));
    // A parked follower stays active without models, so that its update can fetch it back.
    if (!parked)
        CGameObject::Deactivate(argument);

    // Has to come before DeleteModels, as RemoveStyleRIM gives up on a creature without models.
    if (!m_lstStyles.empty())
        RemoveStyleRIM(GetCurrentStyle());
    if (m_pAnimBase)
        EndStunt(*this);
    DeleteModels();
    m_pCombatAnimation.reset();
    m_pDefaultSoundCue.reset();
    // Pending lets the next Activate build a parked follower without loading his level data again
    // or postponing him. None sends him through both checks.
    if (m_bIsHenchman)
        m_nHenchmanActivation = parked ? HenchmanActivation::Pending : HenchmanActivation::None;
    return 1;
}

void CCreature::FinishDeactivation() {
    // Must be cleared before the call, or Deactivate would start the animation again instead of
    // taking the creature down.
    m_nDeactivateAnimation = AnimationId::None;
    m_fDeactivateTimer = 0;
    Deactivate(0);
}

void CCreature::CheckStyleList() {
    // A creature without a current style gets the one its appearance names. It is added first, so
    // that the lookup of its index can find it.
    if (m_nCurrentStyleIndex == -1 || m_lstStyles.empty()) {
        const int style = GetAppearanceRow().Int("StyleSuper");
        AddStyle(style);
        m_nPreviousStyle = NoStyle;
        m_nCurrentStyleIndex = GetStyleIndex(style);
    }
    CheckForStyleInitialization();
}

// The result tells whether the group has a valid animation set, not whether an image was removed.
// A style with an image but no such set loses the image and still yields false.
bool CCreature::RemoveStyleRIM(int style) {
    const CStyleGroup* group = FindStyleGroup(style);
    if (!group || GetModels().empty())
        return false;
    if (group->m_refStyleImage.IsValid()) {
        g_pExoResMan->RemoveResourceImageFile(StyleImagePath(group->m_refStyleImage));
        // While this is false, ShowStanceCrust starts no crust for the stance.
        m_bStyleImageLoaded = false;
    }
    if (!group->m_refAnimSet.IsValid())
        return false;
    if (group->m_refAnimSetImage.IsValid())
        g_pExoResMan->RemoveResourceImageFile(StyleImagePath(group->m_refAnimSetImage));
    return true;
}
