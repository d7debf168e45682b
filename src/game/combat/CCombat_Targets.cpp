// The player's main target, and the camera that goes with it.

#include "core/base/CExoDebug.h"
#include "engine/backend/Zyphra.h"
#include "engine/backend/ZyphraWindow.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/cameras/CameraType.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/TargetOrder.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CFactions.h"
#include "game/world/things/CArtPlaceable.h"

#include <algorithm>

namespace {

// Limits the search for a target, the check for remaining opponents, and cycling when there is no
// crowd.
constexpr float TargetRadius = 20;
// With a crowd this near, cycling passes over those who stand further off.
constexpr float CrowdRadius = 6;
// Counts candidates, the present target included: three within 6 units shrink the cycling range
// from 20 to 6, two leave it at 20.
constexpr int CrowdSize = 3;
constexpr size_t MostCandidates = 30;

// Two points on the ground would be hidden from each other by every step between them.
constexpr Vector SightOffset{0, 0, 1};

CObjectId TargetOf(const CPlayerCreature& player) {
    return player.m_TargetingSystem->GetMainCombatTarget();
}

void ShowSelection(CGameObject* object) {
    if (CPanelCurrentSelectedObject* panel = Gui().m_pSelectedObject.Get())
        panel->SetCurrentSelectedObject(object);
}

// An invalid target id is allowed and means that nobody is to be framed beside the player. Without
// a combat camera nothing happens.
void FrameWithCamera(CPlayerCreature& player, CObjectId target, bool markChanged) {
    const CCamTransitionManager* cameras = player.m_pCamTransitionManager.get();
    if (cameras && cameras->m_pCombatCamera)
        cameras->m_pCombatCamera->SetTargets(player.GetId(), target, markChanged);
}

void TurnToTargetIfIdle(CPlayerCreature& player) {
    if (!App().m_bCombatPaused && player.m_pCombatAnimation &&
        !player.m_pCombatAnimation->IsAnimationPlaying())
        player.ReorientToCombatTarget(nullptr, true, false);
}

// No blow reaches a thing beside the fight, or one without a volume. A broken thing would be chosen again in every
// frame, however many foes stood behind it.
bool CanBeSmashed(const CPlayerCreature& player, const CArtPlaceable& placeable) {
    const std::vector<CGameObject*> participants = FellowParticipants(player);
    return placeable.m_nState != CArtPlaceable::BrokenState && placeable.HasCollisionVolume() &&
           std::ranges::find(participants, &placeable) != participants.end();
}

// Creatures must share the player's combat areas and be valid opponents, placeables must be
// smashable, and both must be in sight. The line of sight comes last, so it is traced only for
// objects that passed the other tests.
bool CanBeNearestTarget(CPlayerCreature& player, CGameObject& object) {
    if (object.HasFlag(GameObjectFlag::Untargetable))
        return false;
    CCreature* creature = object.AsCCreature();
    if (creature && !(CTargetingSystem::ShareSameCombatAreas(&player, creature) &&
                      creature->IsValidCombatTarget(&player)))
        return false;
    if (const CArtPlaceable* placeable = object.AsCArtPlaceable(); placeable && !CanBeSmashed(player, *placeable))
        return false;
    return ActiveArea()->ClearLineOfSight(player.GetPosition() + SightOffset,
                                          object.GetPosition() + SightOffset);
}

CGameObject* FindNearestTarget(CPlayerCreature& player) {
    CGameObject* nearest = nullptr;
    // Starting at the radius with a strict comparison leaves out anything exactly 20 away.
    // Creatures are visited first, so a placeable at the same distance doesn't displace one.
    float nearestDistance = TargetRadius;
    for (const ObjectType type : {ObjectType::Creature, ObjectType::ArtPlaceable})
        for (const CObjectId id : ActiveArea()->GetAllInRange(player.GetPosition(), type, TargetRadius)) {
            CGameObject& object = *FindObject(id);
            const float distance = DistanceBetween(player, object);
            // The distance is compared first because the other test may gather the participants of
            // the fight and trace a line, which is needless for an object that can't win.
            if (distance < nearestDistance && CanBeNearestTarget(player, object)) {
                nearest = &object;
                nearestDistance = distance;
            }
        }
    return nearest;
}

void SelectNearestTarget(CPlayerCreature& player) {
    if (CGameObject* nearest = FindNearestTarget(player)) {
        player.m_TargetingSystem->SetMainCombatTarget(nearest->GetId());
        ShowSelection(nearest);
        // Also in a paused fight: afterwards nobody would show it.
        FrameWithCamera(player, nearest->GetId(), true);
        TurnToTargetIfIdle(player);
        return;
    }

    const CObjectId target = TargetOf(player);
    const CCreature* creature = FindCreature(target);
    // Finding nobody new doesn't by itself end the old choice. It is cleared only if its object
    // has gone or its creature is dead or dying; a living creature that merely became untargetable
    // stays the main target, and the search runs again at the next update.
    if (target.IsValid() && (!FindObject(target) || (creature && creature->IsDeadOrDying())))
        player.m_TargetingSystem->SetMainCombatTarget({});
    ShowSelection(nullptr);
}

void FrameSelectedCreature(CPlayerCreature& player) {
    const CCreature* selected = FindCreature(player.GetSelectedObjectId());
    if (selected && selected->IsActive() && player.m_bTargetLock && !App().m_bCombatPaused)
        FrameWithCamera(player, selected->GetId(), true);
}

// Wider than the test for a new target: neither sight nor shared combat areas matter here, so an
// opponent behind a wall still counts as near.
bool IsOpponentNear(CPlayerCreature& player) {
    return std::ranges::any_of(
        ActiveArea()->GetAllInRange(player.GetPosition(), ObjectType::Creature, TargetRadius),
        [&](CObjectId id) { return FindCreature(id)->IsValidCombatTarget(&player); });
}

// A transition, the first-person view and the flying camera are left alone.
void ChooseCamera(CPlayerCreature& player, CameraType wanted) {
    const CameraType current = CurrentCameraType();
    // Comparing with the wanted type keeps the behaviour from being set anew in every frame.
    if (current != wanted && current != CameraType::Transition && current != CameraType::FirstPerson &&
        current != CameraType::Fly)
        player.SetCameraBehavior(wanted);
}

void SetDepthOfFieldFocus(CObjectId object) {
    if (ZypIsDepthOfFieldEnabled())
        App().m_oidDepthOfFieldFocus = object;
}

// Whoever is short is hidden from the player's eyes by a taller one close behind him, but not from his feet.
bool CanBeReached(const CPlayerCreature& player, const CGameObject& object) {
    return IsWayFreeTo(player, object) || IsWayFreeTo(player, object, StandingHeightOf(player));
}

bool CanBeCycledTo(CPlayerCreature& player, CGameObject& object) {
    if (object.HasFlag(GameObjectFlag::Untargetable) || !CanBeReached(player, object))
        return false;
    CCreature* creature = object.AsCCreature();
    // Apart from creatures only placeables can be cycled to; the pointer itself serves as the
    // answer.
    if (!creature)
        return object.AsCArtPlaceable();
    // A hostile creature qualifies by its faction alone; one of another faction must be a valid
    // combat target for the player.
    return !creature->IsDeadOrDying() && CTargetingSystem::ShareSameCombatAreas(&player, creature) &&
           (FactionOf(*creature) == Faction::Hostile || creature->IsValidCombatTarget(&player));
}

std::vector<CCombatTargetInfo> CollectCandidates(CPlayerCreature& player) {
    std::vector<CCombatTargetInfo> candidates;
    for (CGameObject* object : FellowParticipants(player)) {
        // An object met twice among the participants must become one candidate, or cycling would
        // stop at it twice.
        const bool listed = std::ranges::find(candidates, object->GetId(), &CCombatTargetInfo::m_oidTarget) !=
                            candidates.end();
        if (listed || !CanBeCycledTo(player, *object))
            continue;
        // Participants after the thirtieth candidate are left out with an assertion. If the
        // present target is among them, cycling starts from index 0 instead.
        if (candidates.size() < MostCandidates)
            candidates.push_back({object->GetId(), object->GetPosition()});
        else
            CExoDebug::Assert(__LINE__, __FILE__, "Too many targets in area. Increase list size.");
    }
    return candidates;
}

} // namespace

// The target is settled before the camera, so one found in this frame already brings up the combat
// camera in the same frame. In a paused fight targets are still chosen and dropped, but the camera
// type and the depth of field stay as they are.
void CCombat::CombatCameraUpdate() {
    CPlayerCreature* player = Player();
    if (!player || !ActiveArea())
        return;

    // The order matters: CheckSelectNewTarget may reset the combo, and in an inactive window it
    // isn't called at all.
    if (WindowActive && CheckSelectNewTarget())
        SelectNearestTarget(*player);
    if (!TargetOf(*player).IsValid())
        FrameSelectedCreature(*player);
    // The exchange takes the request down as it is read, so one request costs one search for
    // opponents.
    const bool noneLeft = std::exchange(m_bCheckRemainingTargets, false) && !IsOpponentNear(*player);
    // Without the lock CheckSelectNewTarget asks for no new target, so the one cleared here stays
    // cleared and the exploration camera follows.
    if (!player->m_bTargetLock && TargetOf(*player).IsValid())
        player->m_TargetingSystem->SetMainCombatTarget({});
    if (App().m_bCombatPaused)
        return;

    if (noneLeft || !TargetOf(*player).IsValid()) {
        ChooseCamera(*player, CameraType::Exploration);
        FrameWithCamera(*player, {}, true);
        SetDepthOfFieldFocus(App().m_oidFocusCreature);
    } else {
        ChooseCamera(*player, CameraType::Combat);
        SetDepthOfFieldFocus(TargetOf(*player));
    }
}

// More than a query: when the target has fallen, it also resets the player's combat animation.
// Without a target lock the answer is false, even if there is no target.
bool CCombat::CheckSelectNewTarget() {
    CPlayerCreature* player = Player();
    if (!player || !player->m_bTargetLock)
        return false;
    CGameObject* target = FindObject(TargetOf(*player));
    // An id that was never set and one whose object has gone both end here, since neither finds an
    // object.
    if (!target || target->HasFlag(GameObjectFlag::Untargetable))
        return true;
    if (const CArtPlaceable* placeable = target->AsCArtPlaceable())
        return placeable->m_nState == CArtPlaceable::BrokenState;

    const CCreature* creature = target->AsCCreature();
    if (creature && creature->IsDeadOrDying()) {
        // The rest of the combo was meant for the one who has fallen.
        if (!player->IsDeadOrDying() && player->m_pCombatAnimation)
            player->m_pCombatAnimation->ResetExcludingMeta(false);
        return true;
    }
    // A creature that has turned neutral is given up. An object that is neither creature nor
    // placeable is kept.
    return creature && FactionOf(*creature) == Faction::Neutral;
}

// Cycling only moves on from an existing target; the first one comes from CombatCameraUpdate. The
// neighbour is sought among the candidates around the player, and the panel, the camera and the
// player's facing follow the new choice.
void CCombat::SelectNextCombatTarget(TargetCycle direction) {
    CPlayerCreature* player = Player();
    if (!player || !FindObject(TargetOf(*player)))
        return;
    const std::vector<CCombatTargetInfo> candidates = CollectCandidates(*player);
    if (candidates.empty())
        return;

    const Vector origin = player->GetPosition();
    const auto found = std::ranges::find(candidates, TargetOf(*player), &CCombatTargetInfo::m_oidTarget);
    // The present target may be missing from the candidates, for example when the way to it is
    // blocked. The first candidate then serves as the starting point.
    const size_t current = found == candidates.end() ? 0 : found - candidates.begin();
    const auto nearCount = std::ranges::count_if(candidates, [&](const CCombatTargetInfo& candidate) {
        return magnitude(candidate.m_vPosition - origin) < CrowdRadius;
    });
    const size_t next = GetNextTarget(candidates, current, origin, direction == TargetCycle::CounterClockwise,
                                      nearCount < CrowdSize ? TargetRadius : CrowdRadius);

    const CObjectId chosen = candidates[next].m_oidTarget;
    // Coming back to the same target means there was nobody else to turn to. The panel pulses as
    // an answer to the button, and the countdown isn't restarted.
    if (chosen == TargetOf(*player)) {
        if (CPanelCurrentSelectedObject* panel = Gui().m_pSelectedObject.Get())
            panel->Pulse();
        return;
    }
    player->m_TargetingSystem->m_nTargetChangeCountdown = CTargetingSystem::TargetChangeFrames;
    player->m_TargetingSystem->SetMainCombatTarget(chosen);
    FrameWithCamera(*player, chosen, false);
    ShowSelection(FindObject(chosen));
    TurnToTargetIfIdle(*player);
}
