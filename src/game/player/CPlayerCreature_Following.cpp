/*
 * Leads the selected follower after the player along a trail of crumbs. UpdateBreadcrumbs adds the
 * player's position at the back of a short queue, and UpdateHenchman takes the oldest from the
 * front and sends the follower there. Both let some updates pass between two steps, fewer in a
 * fight, and neither leads a follower that fights on its own.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"

namespace {

// How closely the follower keeps to the player.
struct Pace {
    // Just this many frames is still too soon: with 10, the next step comes on the 11th at the
    // earliest.
    uint64_t frames; // between two steps, and between two crumbs
    float slack;     // it stays where it is while it is this near
    float secondsUntilForced;
};
constexpr Pace FightingPace{10, 1, 2.5f};
constexpr Pace ExploringPace{30, 2, 5};

constexpr size_t MostBreadcrumbs = 5;
constexpr float BreadcrumbSpacing = 1;
constexpr float RunningDistance = 4;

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
    constexpr int32_t FirstFrame = 1;
    follower.m_pAI->AddAction(ActionId::SetFacing, NewActionGroup, player.GetId(),
                              static_cast<int32_t>(TurnDirection::Shortest), FirstFrame);
}

bool CanBeSeenGoing(const CCreature& follower, const Vector& goal) {
    Gob* body = follower.GetBodyModel();
    // Either end of the way is enough, the follower's body or the goal. With neither in view, or
    // with no body, SendTo lets it jump.
    return body && (body->IsInViewVolume() || body->CheckPositionInView(goal, MainCamera()));
}

void SendTo(const CPlayerCreature& player, CCreature& follower, const Vector& crumb, bool fighting) {
    constexpr int32_t WithoutSearch = 0;
    // The gait depends on the distance to the player, not to the crumb.
    const MoveMode gait =
        DistanceBetween(player, follower) > RunningDistance ? MoveMode::Run : MoveMode::Walk;
    CGameObject_AI& ai = *follower.m_pAI;

    if (!CanBeSeenGoing(follower, crumb)) {
        ai.ClearAllActions();
        ai.AddAction(ActionId::JumpToPoint, NewActionGroup, crumb, ActiveArea()->GetId(), WithoutSearch);
        TurnTo(player, follower);
    } else if (!fighting) {
        ai.ClearAllActions();
        follower.AddMoveToPointAction(NewActionGroup, crumb, {}, gait, 0, ExploringPace.secondsUntilForced);
    } else if (ai.GetCurrentActionId() == ActionId::None) {
        follower.AddMoveToPointActionToFront(NewActionGroup, crumb, player.GetId(), gait,
                                             follower.GetPersonalSpace(), FightingPace.secondsUntilForced);
    }
}

} // namespace

void CPlayerCreature::UpdateBreadcrumbs() {
    const CCreature* follower = FindCompanion(*this);
    if (!follower || IsCutsceneRunning())
        return;
    if (FightsOnItsOwn(*this, *follower))
        return RemoveBreadcrumbs();
    if (g_nCurrentUpdate - m_nLastBreadcrumbFrame <= (IsInCombatMode() ? FightingPace : ExploringPace).frames)
        return;

    // The frame is noted even if no crumb is laid, so a player who stands still is also checked at
    // this pace.
    m_nLastBreadcrumbFrame = g_nCurrentUpdate;
    // Room is made before the distance is tested. A full trail of five thus shrinks to four while
    // the player stands still.
    if (m_lstBreadcrumbs.size() >= MostBreadcrumbs)
        m_lstBreadcrumbs.pop_front();
    if (m_lstBreadcrumbs.empty() || magnitude(GetPosition() - m_lstBreadcrumbs.back()) > BreadcrumbSpacing)
        m_lstBreadcrumbs.push_back(GetPosition());
}

void CPlayerCreature::UpdateHenchman() {
    CCreature* follower = FindCompanion(*this);
    // The second test also does work: it revives or heals the follower after a fight, and this
    // step is then skipped.
    if (!follower || HandleHenchmanResurrection(follower) || FightsOnItsOwn(*this, *follower))
        return;
    const bool fighting = IsInCombatMode() && !IsCombatEnding();
    const Pace pace = fighting ? FightingPace : ExploringPace;
    if (g_nCurrentUpdate - m_nLastHenchmanStepFrame <= pace.frames || m_lstBreadcrumbs.empty())
        return;
    m_nLastHenchmanStepFrame = g_nCurrentUpdate;

    const Vector crumb = m_lstBreadcrumbs.front();
    const float toCrumb = magnitude(crumb - GetPosition());
    const float toFollower = DistanceBetween(*this, *follower);
    // The crumb stays in the queue here, for when the player moves on.
    if (toFollower <= pace.slack || (toCrumb <= pace.slack && !IsInCombatMode()))
        return TurnTo(*this, *follower);
    m_lstBreadcrumbs.pop_front();
    // A crumb farther from the player than the follower is would lead it away from him. With the
    // crumb at 6 and the follower at 4, the crumb is dropped without a move.
    if (toCrumb < toFollower)
        SendTo(*this, *follower, crumb, fighting);
}
