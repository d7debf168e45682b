#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/StepAside.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

// How closely the follower keeps to the player.
struct Pace {
    uint64_t frames; // between two steps, and between two crumbs
    float slack;     // it stays where it is while it is this near
    float secondsUntilForced;
};
constexpr Pace FIGHTING_PACE{10, 1, 2.5f};
constexpr Pace EXPLORING_PACE{30, 2, 5};

// Where frames are long, that many would leave the follower far behind.
uint64_t FramesOf(const Pace& pace) {
    constexpr float LONG_FRAME = 0.034f;
    return static_cast<uint64_t>(static_cast<float>(pace.frames) * std::min(LONG_FRAME / DeltaT, 1.0f));
}

constexpr size_t MOST_BREADCRUMBS = 5;
constexpr float BREADCRUMB_SPACING = 1;
constexpr float RUNNING_DISTANCE = 4;
constexpr float NEAR_ENOUGH = 3;

// Null unless the selected follower is in the world.
CCreature* FindCompanion(const CPlayerCreature& player) {
    const int slot = player.m_nSelectedHenchman;
    CCreature* follower = player.GetHenchmanObject(slot);
    return follower && follower->IsActive() &&
                   player.GetHenchmanState(slot, player.m_aHenchmen[slot].m_nCurSubtype) != HenchmanState::Unknown
               ? follower
               : nullptr;
}

bool FightsOnItsOwn(const CPlayerCreature& player, const CCreature& follower) {
    return follower.IsInCombatMode() && !player.GetHenchmanFollowPlayer(player.m_nSelectedHenchman);
}

void TurnTo(const CPlayerCreature& player, CCreature& follower) {
    constexpr int32_t FIRST_FRAME = 1;
    follower.m_pAI->AddAction(ActionId::SetFacing, ACTION_GROUP_NEW, player.GetId(),
                              static_cast<int32_t>(TurnDirection::Shortest), FIRST_FRAME);
}

bool CanBeSeenGoing(const CCreature& follower, const Vector& goal) {
    Gob* body = follower.GetBodyModel();
    return body && (body->IsInViewVolume() || body->CheckPositionInView(goal, MainCamera()));
}

void SendTo(CPlayerCreature& player, CCreature& follower, const Vector& crumb, bool fighting) {
    constexpr int32_t WITHOUT_SEARCH = 0;
    const MoveMode gait = DistanceBetween(player, follower) > RUNNING_DISTANCE ? MoveMode::Run : MoveMode::Walk;
    CGameObject_AI& ai = *follower.m_pAI;
    player.m_vHenchmanGoal = crumb;

    if (!CanBeSeenGoing(follower, crumb)) {
        ai.ClearAllActions();
        ai.AddAction(ActionId::JumpToPoint, ACTION_GROUP_NEW, crumb, ActiveArea()->GetId(), WITHOUT_SEARCH);
        TurnTo(player, follower);
    } else if (!fighting) {
        ai.ClearAllActions();
        follower.AddMoveToPointAction(ACTION_GROUP_NEW, crumb, {}, gait, 0, EXPLORING_PACE.secondsUntilForced);
    } else if (ai.GetCurrentActionId() == ActionId::None) {
        follower.AddMoveToPointActionToFront(ACTION_GROUP_NEW, crumb, player.GetId(), gait,
                                             follower.GetPersonalSpace(), FIGHTING_PACE.secondsUntilForced);
    }
}

// Behind the player, but not right between him and the camera, if there is room.
Vector BesideTrail(const CPlayerCreature& player, const CCreature& follower, const Vector& crumb) {
    constexpr float ASIDE = 1.3f;
    const Vector trail = FlatDirection(player.GetPosition() - crumb);
    const Vector right{trail.y, -trail.x, 0};
    const float side = dot(follower.GetPosition() - crumb, right) < 0 ? -ASIDE : ASIDE;
    Vector point = crumb + right * side;
    point.z = ActiveArea()->ComputeHeight(point);
    const bool isFree =
        follower.SafePoint(point, true) &&
        ActiveArea()->TestDirectLine(crumb, point, follower.GetPersonalSpace(), HeightOf(follower), nullptr,
                                     follower.GetId()) == Line_Free;
    return isFree ? point : crumb;
}

// True when there is nothing else to do. One who is on its way may pass through the picture, and one whom a script has
// sent somewhere gets there first.
bool WaitBeside(CPlayerCreature& player, CCreature& follower) {
    const std::list<CAIActionNode>& actions = follower.m_pAI->GetActions();
    const auto isSentByScript = [&](const CAIActionNode& action) {
        return action.m_nActionId == ActionId::MoveToPoint && action.GetVector(0) != player.m_vHenchmanGoal;
    };
    if (std::ranges::any_of(actions, isSentByScript))
        return true;
    const bool walks = !actions.empty() && actions.front().m_nActionId == ActionId::MoveToPoint;
    const bool turns = !actions.empty() && actions.front().m_nActionId == ActionId::SetFacing;
    if (!follower.m_pAI->m_bCommandable || !(walks || turns || actions.empty()))
        return false;
    const Vector goal = walks ? player.m_vHenchmanGoal : follower.GetPosition();
    const std::optional<Vector> place = FindPlaceBeside(player, follower, goal);
    if (place && *place != goal)
        SendTo(player, follower, *place, false);
    else if (place && !walks)
        TurnTo(player, follower);
    return place.has_value();
}

} // namespace

void CPlayerCreature::UpdateBreadcrumbs() {
    const CCreature* follower = FindCompanion(*this);
    if (!follower || IsCutsceneRunning())
        return;
    if (FightsOnItsOwn(*this, *follower))
        return RemoveBreadcrumbs();
    const Pace& pace = IsInCombatMode() ? FIGHTING_PACE : EXPLORING_PACE;
    if (g_nCurrentUpdate - m_nLastBreadcrumbFrame <= FramesOf(pace))
        return;

    m_nLastBreadcrumbFrame = g_nCurrentUpdate;
    if (m_lstBreadcrumbs.size() >= MOST_BREADCRUMBS)
        m_lstBreadcrumbs.pop_front();
    if (m_lstBreadcrumbs.empty() || magnitude(GetPosition() - m_lstBreadcrumbs.back()) > BREADCRUMB_SPACING)
        m_lstBreadcrumbs.push_back(GetPosition());
}

void CPlayerCreature::UpdateHenchman() {
    CCreature* follower = FindCompanion(*this);
    if (!follower || HandleHenchmanResurrection(follower))
        return;
    StepAside(*this, *follower);
    if (FightsOnItsOwn(*this, *follower) || follower->m_pCombatAI->GetIsMoving(false))
        return;
    const bool fighting = IsInCombatMode() && !IsCombatEnding();
    const Pace pace = fighting ? FIGHTING_PACE : EXPLORING_PACE;
    if (g_nCurrentUpdate - m_nLastHenchmanStepFrame <= FramesOf(pace))
        return;
    m_nLastHenchmanStepFrame = g_nCurrentUpdate;
    if ((IsResting(*this) && WaitBeside(*this, *follower)) || m_lstBreadcrumbs.empty())
        return;

    const Vector crumb = m_lstBreadcrumbs.front();
    const float toCrumb = magnitude(crumb - GetPosition());
    const float toFollower = DistanceBetween(*this, *follower);
    if (toFollower <= pace.slack || (toCrumb <= pace.slack && !IsInCombatMode()))
        return TurnTo(*this, *follower);
    // One who is near enough doesn't come to where it would have to step aside.
    if (toFollower <= NEAR_ENOUGH && WouldStandInTheWay(*this, *follower, crumb))
        return TurnTo(*this, *follower);
    m_lstBreadcrumbs.pop_front();
    if (toCrumb < toFollower)
        SendTo(*this, *follower, IsInCombatMode() ? crumb : BesideTrail(*this, *follower, crumb), fighting);
}
