/*
 * Takes the hero into and out of fights and answers what the combat areas around him are doing.
 * SetCombatState is the way in: it stores the state, clears the main target and runs EnterCombat
 * or LeaveCombat, which switch input, screens, music, rooms and rewards in a fixed order. At the
 * end of a fight, PlayReadyToPauseAnimation times a closing stance by the foes who are still
 * dying, and LeaveCombat later releases the camera and clears what remains. The questions about
 * areas go through the hero's trigger list anew at each call, so their answers hold only for that
 * moment.
 */
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypScene.h"
#include "engine/scene/SceneManager.h"
#include "game/Game.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CMoveData.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/hud/overlays/Prompts.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/StatTexts.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// Only in the first chapters is the player told how to get his target back.
constexpr int LastChapterWithPrompt = 1;

std::vector<CCombatAreaInfo*> CombatAreasOf(const CPlayerCreature& player, bool activeOnly) {
    std::vector<CCombatAreaInfo*> areas;
    for (const CTrigger* trigger : player.m_pTriggerList->GetCombatAreas(activeOnly))
        areas.push_back(trigger->GetCombatAreaInfo());
    return areas;
}

// Somebody who stands in two areas is listed twice. That doesn't matter for setting a status or
// finding a maximum, but it does for counting.
std::vector<CCreature*> FightersAround(const CPlayerCreature& player) {
    std::vector<CCreature*> fighters;
    for (CGameObject* participant : FellowParticipants(player))
        if (CCreature* creature = participant->AsCCreature())
            fighters.push_back(creature);
    return fighters;
}

// --- Entering and leaving a fight.

// No room is loaded in the middle of a fight.
void AllowRoomLoading(bool allowed) {
    if (!ActiveArea())
        return;
    CZypScene* scene = ActiveArea()->GetScene();
    // The scene's permission changes last, after the loaded rooms have been brought into line with
    // the new need.
    scene->SetNeedRoomType(RoomAdjacency_VisibleFromWalkable, allowed);
    ZypForceLoadedRoomsUpdate();
    scene->AllowRoomLoading(allowed);
}

void ResizeSpokenLine() {
    if (auto* box = Gui().Find<CPanelFloatingText>(); box && box->GetVisible())
        box->ResizeForCurrentText();
}

// Entering a fight lowers both flags and leaving it raises them, so rewards gained in between are
// held back until the fight is over.
void SetRewardsPending(CPlayerCreature& player, bool pending) {
    player.SetStatus(Status::StatsChanged, pending);
    player.SetStatus(Status::RewardsToDisplay, pending);
}

// Applies only to styles with a cost above 0. The player is told what he lacks, and the previous
// style comes back. If he no longer knows that one, its index is negative and the present style
// stays.
void DropUnaffordableStyle(CPlayerCreature& player) {
    const int style = player.GetCurrentStyle();
    if (TableRow(RulesTable::Styles, style).Int("StyleCost") <= 0 || player.CanAffordStyleSwitch(style, true))
        return;
    if (const int previous = player.GetStyleIndex(player.m_nPreviousStyle); previous >= 0)
        player.m_nCurrentStyleIndex = previous;
}

void StartCombatMusic(CPlayerCreature& player) {
    for (const CCombatAreaInfo* area : CombatAreasOf(player, true)) {
        if (g_pExoSound) {
            // An area's own music state goes first, and 0 means that it has none and takes that of
            // the world area. With several active combat areas, the last one in the list decides
            // what plays.
            const int own = area->m_nCombatMusicState;
            g_pExoSound->SetCombatMusicState(own != 0 ? own : ActiveArea()->GetCombatMusicState());
            g_pExoSound->SetMusicState(g_pExoSound->GetCombatMusicState(), false, false);
            g_pExoSound->PauseAmbient_Combat();
        }
        player.PlaySoundSetOnHenchman(CreatureCry::FightBegins);
    }
}

// May run twice for one fight: when the closing stance begins, and again in LeaveCombat.
void StopCombatMusic() {
    if (!g_pExoSound)
        return;
    g_pExoSound->StopCombatMusic(true);
    g_pExoSound->ResumeAmbient_Combat();
}

void EnterCombat(CPlayerCreature& player) {
    CArtPlaceable::RelinquishInput(); // He may be turning a winch.
    // When a fight begins inside a cut-scene, combat input stays off.
    App().EnableCombatInput(!IsCutsceneRunning());
    g_EndingCombat = false;
    AllowRoomLoading(false);
    CCombatLog::LogMessage(CombatLogRow::PlayerCombatMode, "Player Combat Mode Activated");
    player.SetStatus(Status::FocusMode, false);
    App().UpdateGlobalSaturationSetting();
    App().ActivateCombatGUI();
    SetRewardsPending(player, false);
    // Each fight asks for the lock anew, so free targeting from the last one isn't carried over.
    // While he is transformed, SetTargetLock leaves everything as it is.
    player.SetTargetLock(true);
    Combat().ResetCombatSystem();
    player.m_cAmulet.ResolveCombatGems(true);
    player.ClearPassiveSelection(true);
    DropUnaffordableStyle(player);
    ResizeSpokenLine();
    player.UpdateHeartbeatFeedback();
    StartCombatMusic(player);
}

// The effect that pays for the form switches back as it ends.
void EndTransformation(CPlayerCreature& player) {
    CTemporaryStyle* form = player.m_cTransformationList->GetCurrentTransformation();
    // A temporary style that isn't a transformation is left alone here.
    if (!form || !form->AsCTransformation())
        return;
    player.SetStatus(Status::TransformedByStyle, true, 1);
    // While the effect exists, removing it is enough, and the status set above stays up for the
    // effect's end to deal with.
    if (player.m_pEffects->FindEffect(EffectType::Transformed)) {
        player.m_pEffects->RemoveEffectById(form->m_nEffectId);
        return;
    }
    // Without the effect nothing else would switch him back, so the return style is started here.
    // The status is up during that call and lowered straight after it.
    player.StartStyleSwitch(form->m_nReturnStyle, false, 1);
    player.SetStatus(Status::TransformedByStyle, false);
}

void PlayVictoryAnimation(CPlayerCreature& player) {
    // Asks for inactive areas too, since the area of the fight just won may no longer be active.
    for (const CCombatAreaInfo* area : CombatAreasOf(player, false)) {
        const int animation = area->m_cRandomRewards.m_nVictoryAnimation;
        // A negative number means no animation. The first area that has one and holds no more foes
        // decides, and the return keeps a second area from replacing it.
        if (animation >= 0 && !area->IsHostileInCombatArea()) {
            player.m_cAnimationController->SetAnimation(AnimationIdOf(animation));
            return;
        }
    }
}

void ReleaseCombatCamera(CCamTransitionManager& cameras) {
    if (CCameraCombat* camera = cameras.m_pCombatCamera.get()) {
        camera->ResetAlpha();
        camera->Shake(0, 0, 0);
        cameras.m_bNoCombatInputOverride = false;
    }
    // Transition input is cleaned only if the closing transition was under way. From here on
    // IsCombatEnding gives false.
    if (std::exchange(cameras.m_bCombatEnding, false))
        cameras.CleanTransitionInput();
}

void LeaveCombat(CPlayerCreature& player) {
    App().EnableCombatInput(false);
    EndTransformation(player);
    AllowRoomLoading(true);
    // A cut-scene keeps its own camera, so the room's camera is restored only outside one.
    if (!IsCutsceneRunning())
        player.RestoreDefRoomCameraBehavior();
    App().DeactivateCombatGUI();
    player.StopHeartbeatFeedback();
    ResizeSpokenLine();
    PlayVictoryAnimation(player);
    if (App().IsInFocusMode())
        App().DeactivateFocusMode();
    SetRewardsPending(player, true);
    StopCombatMusic();
    player.CleanHenchmenCombatMode(player.m_nSelectedHenchman, false);
    player.m_bReadyToPausePlayed = false;
    CPlayerCreature::DeactivateProjectiles();
    // There is no manager while he is in no area, and then there is no camera to release.
    if (player.m_pCamTransitionManager)
        ReleaseCombatCamera(*player.m_pCamTransitionManager);
}

// --- The closing stance, which shows the player's best attribute.

// 0 for an animation that the body doesn't have.
float LengthOf(const CCreature& creature, int animation) {
    float length = 0;
    Gob* body = creature.GetBodyModel();
    const CExoString& name = StyleAnimation(creature.GetCurrentStyle(), animation).m_sAnimName;
    return body && body->GetAnimationInfo(name.CStr(), &length, nullptr) ? length : 0;
}

// Adds the rest of the present animation to the full lengths of those that follow it. At 1 of 3
// seconds and speed 2, (3 - 1) / 2 = 1 second is left, and follow-ups of 0.5 and 1.5 seconds make
// it 3. The follow-ups count at normal speed.
float SecondsLeftToDie(const CCreature& creature) {
    const char* name;
    float time, length, speed;
    int flags;
    Gob* body = creature.GetBodyModel();
    const bool plays = body && body->GetCurrentAnimationState(&name, &time, &length, &flags, &speed);
    // The five values are set only when an animation plays, so `plays` is tested first. A speed of
    // 0 counts as no time left, which also avoids dividing by it.
    float seconds = plays && speed > 0 ? (length - time) / speed : 0;
    for (const int next :
         Combat().m_pCombatStyles->GetFollowUps(creature.GetCurrentAnimation(), creature.GetCurrentStyle()))
        seconds += LengthOf(creature, next);
    return seconds;
}

struct Attributes {
    explicit Attributes(const CPlayerCreature& player)
        : body(player.GetStatBase(Stat::Body))
        , mind(player.GetStatBase(Stat::Mind))
        , spirit(player.GetStatBase(Stat::Spirit)) {}

    int body, mind, spirit;
};

// The stance is slowed down to last until the last foe has fallen.
void QueueClosingStance(CPlayerCreature& player) {
    enum { BodyStance = 188, MindStance = 189, SpiritStance = 190 };
    constexpr float UsualSpeed = 1.8f;
    constexpr float BlendSeconds = 1.5f;

    const Attributes has(player);
    const int best = std::max({has.body, has.mind, has.spirit});
    // On a tie mind goes before body, and body before spirit: 5, 5 and 3 for body, mind and spirit
    // give the mind stance.
    const int animation = has.mind == best ? MindStance : has.body == best ? BodyStance : SpiritStance;
    const float length = LengthOf(player, animation);
    const float dying = player.GetMaxDyingAnimLength();

    CCombatAnimationElement stance =
        player.m_pCombatAnimation->MakeElement(animation, ElementKind::ReadyToPause);
    // Played at length / dying, the stance lasts as long as the dying does: 3.6 seconds against 3
    // gives speed 1.2. Against 1 second it would be 3.6, so the cap of 1.8 holds and the stance
    // outlasts the fall by a second. When nobody is dying the time is -1, and the usual speed
    // applies.
    stance.m_fSpeed = dying > 0 && length > 0 ? std::min(length / dying, UsualSpeed) : UsualSpeed;
    stance.m_fBlendTime = BlendSeconds;
    player.m_pCombatAnimation->QueueCombatAnimation(stance);
}

void PlayClosingGesture(CPlayerCreature& player) {
    const Attributes has(player);
    // Unlike the closing stance, mind or spirit must be strictly above both others. Any tie for
    // the highest gives the body gesture: 4, 4 and 2 for body, mind and spirit choose body.
    const AnimationId gesture = has.mind > std::max(has.body, has.spirit)   ? AnimationId::LevelUpMind
                                : has.spirit > std::max(has.body, has.mind) ? AnimationId::LevelUpSpirit
                                                                            : AnimationId::LevelUpBody;
    player.SetAnimation(gesture, 0, AnimFlag::PlayOnce);
    player.SetAnimation(AnimationId::Pause, 1, AnimFlag::Replaceable);
}

} // namespace

// The new state is stored and the old target dropped before the rest runs, so the steps of
// entering and leaving already see both. The state isn't compared with the old one, so a repeated
// call runs the steps again.
void CPlayerCreature::SetCombatState(int inCombat) {
    m_nCombatState = inCombat;
    m_TargetingSystem->SetMainCombatTarget({});
    if (inCombat)
        EnterCombat(*this);
    else
        LeaveCombat(*this);
}

void CPlayerCreature::SetTargetLock(bool on) {
    if (GetStatus(Status::Transformed))
        return;
    const bool wasOn = std::exchange(m_bTargetLock, on);
    // The prompt is closed even if the lock was already on, whereas the name of the target changes
    // only when the lock really does.
    if (on)
        Gui().DeletePanel(Panel::FreeTargetMode);
    else if (Campaign()->m_nChapter <= LastChapterWithPrompt)
        Gui().NewPanel(Panel::FreeTargetMode);
    if (CPanelCurrentSelectedObject* name = Gui().m_pSelectedObject; name && on != wasOn)
        name->SetVisible(on);
}

void CPlayerCreature::ClearStyleTypeDamage() {
    m_nStyleTypeDamageType = -1;
    m_fStyleTypeDamageFactor = -1;
}

// Either a main or a background target will do. A move in a cut-scene counts in place of a target,
// but the fight, the lock and the status are still required.
bool CPlayerCreature::GetUseCombatWalk() {
    return IsInCombatMode() && m_bTargetLock && !GetStatus(Status::CombatWalkOff) &&
           (m_TargetingSystem->GetMainCombatTarget().IsValid() ||
            m_TargetingSystem->GetBackgroundCombatTarget().IsValid() || m_bCutsceneMove);
}

// The time is negative while he keeps going forwards. He breaks into a run, unless his target is near.
float CPlayerCreature::GetCombatForwardRunOverrideFactor() {
    constexpr float SecondsToFullRun = 0.25f;
    constexpr float WalkingDistance = 2;
    constexpr float SlowingDistance = 0.5f;

    if (GetStatus(Status::Transformed) || g_fTimeInCombatDirectionForward > 0 ||
        g_nLastCombatMoveDirection != MoveDirection::Forward)
        return 0;
    // Grows from 0 to 1 over a quarter of a second: a time of -0.1 gives 0.4. It can't be negative
    // here, because positive times have already returned, and the clamp below relies on that for
    // its upper bound.
    float factor = std::min(-g_fTimeInCombatDirectionForward / SecondsToFullRun, 1.f);
    // The distance can only lower the factor. At 2 or nearer he walks, and from 2.5 the distance
    // no longer holds him back. At 2.3 it allows 0.6, so a factor of 1 drops to 0.6 while 0.4
    // stays.
    if (const CCreature* target = MainTargetOf(*this))
        factor =
            std::clamp((DistanceBetween(*this, *target) - WalkingDistance) / SlowingDistance, 0.f, factor);
    return factor;
}

bool CPlayerCreature::CanAffordStyleSwitch(int style, bool showFeedback) {
    // Refused without a word to the player, even when feedback is asked for.
    if (GetStatus(Status::StayTransformed))
        return false;
    // Chi, focus and health are tried in this order, and only the first that falls short is
    // reported.
    for (const Stat stat : {Stat::Chi, Stat::Focus, Stat::Health}) {
        int crust = 0;
        // Having exactly the required amount is enough. While he is transformed, a lack of chi is
        // overlooked, but focus and health still count.
        if (GetStat(stat) >= GetRequirementForStyle(style, stat, &crust) ||
            (stat == Stat::Chi && GetStatus(Status::Transformed)))
            continue;
        if (showFeedback) {
            CCrustEffect::Create(crust, GetId(), EffectLodability::Lodable,
                                 CCrustEffect::DurationOfAnimation);
            ShowLackOf(stat, *this);
        }
        return false;
    }
    return true;
}

void CPlayerCreature::StyleSwitchProgression(int index, int style) {
    // The base class goes first, and the temporary style and its remaining uses are read only
    // after it has run.
    CCreature::StyleSwitchProgression(index, style);
    if (!m_bTemporaryStyle)
        return;
    // The style becomes the current one only after this.
    if (auto* panel = Gui().Open<CPanelImprovWeapon>())
        panel->InitWeapon(m_lstStyles[index]->m_sIconRef, m_nTemporaryStyleUses);
}

// --- The combat areas around him.

void CPlayerCreature::OverrideAllCombatAreas() {
    for (CCombatAreaInfo* area : CombatAreasOf(*this, true))
        area->SetPlayerHasFallen(true);
}

int CPlayerCreature::GetNumberOfHostilesInCombatArea() {
    return static_cast<int>(std::ranges::count_if(
        FightersAround(*this), [&](CCreature* other) { return IsValidCombatTarget(other); }));
}

bool CPlayerCreature::IsInCombatOverrideArea() {
    return std::ranges::any_of(CombatAreasOf(*this, true), &CCombatAreaInfo::IsOverridden);
}

bool CPlayerCreature::IsCombatEnding() const {
    return m_pCamTransitionManager && m_pCamTransitionManager->m_bCombatEnding;
}

// The area is tested as well because the number of foes is also 0 when he is in no fight at all.
bool CPlayerCreature::ShouldPlayCombatEndTransition() {
    return m_pTriggerList->IsInCombatArea(true) && GetNumberOfHostilesInCombatArea() == 0 &&
           !IsInCombatOverrideArea();
}

// The status stays on these fighters until EndCombatCameraTransition lowers it, so the two calls
// belong together.
void CPlayerCreature::StartCombatCameraTransition() {
    for (CCreature* fighter : FightersAround(*this))
        fighter->SetStatus(Status::CombatCameraTransition, true);
}

void CPlayerCreature::EndCombatCameraTransition() {
    for (CCreature* fighter : FightersAround(*this))
        fighter->SetStatus(Status::CombatCameraTransition, false);
}

// Takes the longest time and not the sum, since they fall side by side. A result of 0 means that
// somebody is dying but has no animation left to play.
float CPlayerCreature::GetMaxDyingAnimLength() {
    float longest = -1;
    for (const CCreature* fighter : FightersAround(*this))
        if (fighter->GetStatus(Status::Dying))
            longest = std::max(longest, SecondsLeftToDie(*fighter));
    return longest;
}

void CPlayerCreature::PlayReadyToPauseAnimation() {
    if (IsCutsceneRunning() || m_bIgnoreCombatEndTransition || !m_pCombatAnimation)
        return;
    // Outside a fight there is no stance to queue. He makes a gesture instead, and only if his
    // current animation is negative, so that one in progress isn't cut off.
    if (!IsInCombatMode()) {
        if (GetCurrentAnimation() < 0)
            PlayClosingGesture(*this);
        return;
    }
    UnEquipWeapons();
    RemoveSlamVisualEffect();
    QueueClosingStance(*this);
    StopCombatMusic();
    // A supporting follower plays its way out here, alongside the stance. LeaveCombat later cleans
    // up its combat mode without a transition. With no follower selected the object is null.
    if (CCreature* follower = GetHenchmanObject(m_nSelectedHenchman);
        follower && follower->GetStatus(Status::Supporting))
        PlayHenchmanSupportTransitionAnimation(false, follower);
}

void CPlayerCreature::DeactivateProjectiles() {
    for (CGameObject* projectile : Objects().GetAll(ObjectType::Projectile)) {
        if (!projectile->IsActive())
            continue;
        // The behaviour is ended while the projectile still exists, and only then is it deleted by
        // its id.
        projectile->AsCProjectile()->EndCurrentBehavior();
        // Deactivated alone, it would keep its slot for as long as the area lasts.
        Objects().DeleteGameObject(projectile->GetId());
    }
}
