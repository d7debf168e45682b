#include "game/player/StepAside.h"

#include "engine/FrameGlobals.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CBehaviourCamera.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>
#include <limits>

namespace {

// Between the two bodies.
constexpr float LEAST_ROOM = 0.15f;
constexpr float AMPLE_ROOM = 0.4f;
// So far ahead the player's way is kept free: outside a fight as he goes, and in one towards his foe.
constexpr float SECONDS_AHEAD = 0.7f;
constexpr float WAY_TO_FOE = 2.5f;
// How far from the middle of a body the view of it may be covered.
constexpr float SHOULDERS = 0.25f;
// Outside a fight, a long weapon on the back is as much in the way as its bearer.
constexpr float NEAR_CAMERA = 1.7f;
constexpr float NEAR_CAMERA_IN_FIGHT = 1.2f;
// What else has to stay free when the player stands outside a fight, as seen from the camera: the middle of the
// picture, and all of it where a body would be much larger than the player's. In metres aside for each ahead.
constexpr float MIDDLE_OF_PICTURE = 0.2f;
constexpr float WHOLE_PICTURE = 0.9f;

// That a supporter keeps from a foe's body.
constexpr float SUPPORTERS_DISTANCE = 3;
// How many metres a supporter would go to be one metre farther from a foe.
constexpr float PRICE_OF_DANGER = 3;

constexpr float WAYS[] = {0.7f, 1.1f, 1.6f, 2.2f, 3};
constexpr int DIRECTIONS = 16;
constexpr float HIGHEST_STEP = 1;

// How far from a player who stands his companion waits.
constexpr float WAITING_DISTANCES[] = {1.5f, 1.9f, 2.4f};

// Where the player is about to be: straight on from here, and in a fight nearer to the foe.
Vector WhereHeGoes(const CPlayerCreature& player) {
    const Vector position = player.GetPosition();
    if (!player.IsInCombatMode())
        return position + player.GetOrientation() * (player.m_fSpeed * SECONDS_AHEAD);
    const CCreature* foe = MainTargetOf(player);
    if (!foe)
        return position;
    const Vector way = Flat(foe->GetPosition() - position);
    const float length = magnitude(way), gap = length - player.GetPersonalSpace() - foe->GetPersonalSpace();
    return gap > 0 ? position + way * (std::min(gap, WAY_TO_FOE) / length) : position;
}

// What the follower keeps clear of.
class Surroundings {
public:
    Surroundings(const CPlayerCreature& player, const CCreature& follower)
        : m_bodies(player.GetPersonalSpace() + follower.GetPersonalSpace())
        , m_nearCamera(player.IsInCombatMode() ? NEAR_CAMERA_IN_FIGHT : NEAR_CAMERA)
        , m_player(player.GetPosition())
        , m_playerSoon(WhereHeGoes(player)) {
        constexpr bool ActiveOnly = true;
        if (player.IsInCombatMode())
            m_fight = player.m_pTriggerList->GetFirstCombatArea(ActiveOnly);
        m_seen.push_back(m_player);
        if (const CCreature* foe = player.IsInCombatMode() ? MainTargetOf(player) : nullptr)
            m_seen.push_back(foe->GetPosition());
        if (!follower.GetStatus(Status::Supporting))
            return;
        for (CGameObject* participant : FellowParticipants(player)) {
            CCreature* foe = participant->AsCCreature();
            if (foe && !foe->IsDeadOrDying() &&
                player.m_TargetingSystem->GetCombatTargetValidity(foe, true) == TargetValidity::Hostile)
                m_foes.push_back(foe);
        }
    }

    bool BlocksThePlayer(const Vector& point, float room) const {
        return FlatDistance(point, m_player, m_playerSoon) < m_bodies + room;
    }

    bool BlocksTheView(const Vector& point, float room) const {
        return std::ranges::any_of(m_seen, [&](const Vector& body) { return Hides(point, body, room); });
    }

    // Whether a body there is seen larger than the player's, and not at the edge.
    bool StandsOut(const Vector& point, float room) const {
        constexpr float MUCH_NEARER = 0.35f; // as a share of the player's distance
        const float nearness = 1 - GetPlaceInView(point).ahead / GetCameraDistance();
        const float width =
            std::lerp(MIDDLE_OF_PICTURE, WHOLE_PICTURE, std::clamp(nearness / MUCH_NEARER, 0.0f, 1.0f));
        return IsCovered(point, width, room);
    }

    bool PassesTheMiddle(const Vector& from, const Vector& to) const {
        constexpr int STEPS = 8;
        for (int i = 1; i <= STEPS; ++i) {
            const float share = static_cast<float>(i) / STEPS;
            if (IsCovered(from + (to - from) * share, MIDDLE_OF_PICTURE, 0))
                return true;
        }
        return false;
    }

    // One who stays outside its area has no part in the player's fight.
    bool MissesTheFight(const Vector& point) const {
        return m_fight && !m_fight->GetGeometry().InTrigger(point);
    }

    // How much too near the point is to the nearest foe. Only one who supports the player keeps off them.
    float GetDanger(const Vector& point) const {
        float danger = 0;
        for (const CCreature* foe : m_foes)
            danger = std::max(danger, SUPPORTERS_DISTANCE + foe->GetPersonalSpace() -
                                          FlatDistance(point, foe->GetPosition()));
        return danger;
    }

private:
    // From the camera, in metres.
    struct PlaceInView {
        float ahead, aside;
    };

    PlaceInView GetPlaceInView(const Vector& point) const {
        const Vector camera = MainCamera()->GetPosition(), ahead = FlatDirection(m_player - camera);
        const Vector way = Flat(point - camera);
        return {dot(way, ahead), std::abs(cross_z(way, ahead))};
    }

    float GetCameraDistance() const { return FlatDistance(m_player, MainCamera()->GetPosition()); }

    // Whether a body there covers some of the picture that reaches so far aside for each metre ahead.
    bool IsCovered(const Vector& point, float width, float room) const {
        constexpr float BODY = 0.35f, AS_FAR = 0.3f;
        const auto [ahead, aside] = GetPlaceInView(point);
        return ahead > -room && ahead < GetCameraDistance() - AS_FAR + room &&
               aside < BODY + room + ahead * width;
    }

    // Right before the camera a body fills the picture, whomever it hides.
    bool Hides(const Vector& point, const Vector& body, float room) const {
        const Vector camera = MainCamera()->GetPosition(), sight = Flat(body - camera);
        const float share = dot(Flat(point - camera), sight) / magnitudesqr(sight);
        return share > 0 && share < 1 &&
               (FlatDistance(point, camera) < m_nearCamera + room ||
                FlatDistance(point, camera, body) < SHOULDERS * (1 + share) + room / 2);
    }

    float m_bodies, m_nearCamera;
    Vector m_player, m_playerSoon;
    std::vector<Vector> m_seen;
    std::vector<const CCreature*> m_foes;
    const CTrigger* m_fight = nullptr;
};

// The combat AI carries a step out, and would never end one while it is switched off.
bool CanStep(const CCreature& follower) {
    return follower.m_pAI->m_bCommandable && !follower.m_bDisableCombatAI &&
           !follower.m_bDisableCombatAIEngine;
}

bool IsBusy(const CCreature& follower) {
    return !CanStep(follower) || follower.IsDeadOrDying() || follower.m_pCombatAI->IAmBeingDamaged() ||
           follower.GetStatus(Status::Blocking) || follower.GetStatus(Status::GettingUp) ||
           follower.m_pCombatAI->GetIsMoving(false) ||
           (follower.m_pCombatAnimation && follower.m_pCombatAnimation->IsAnimationPlaying());
}

// How far the follower would go rather than stay where it is. One who is on its way somewhere passes through
// the view, and only makes way. So does one who waits beside a resting player, out of the picture's middle.
float GetUrgency(const CPlayerCreature& player, const Surroundings& surroundings, const CCreature& follower) {
    constexpr float MUST_MOVE = std::numeric_limits<float>::infinity();
    const Vector position = follower.GetPosition();
    const bool overlaps =
        follower.HasFlag(GameObjectFlag::NoCollision) && !follower.SafePoint(position, true);
    if (overlaps || surroundings.BlocksThePlayer(position, LEAST_ROOM))
        return MUST_MOVE;
    const ActionId action = follower.m_pAI->GetCurrentActionId();
    if ((action != ActionId::None && action != ActionId::SetFacing) || IsResting(player))
        return 0;
    if (surroundings.BlocksTheView(position, LEAST_ROOM) || surroundings.MissesTheFight(position))
        return MUST_MOVE;
    const float danger = surroundings.GetDanger(position);
    return danger > AMPLE_ROOM ? danger * PRICE_OF_DANGER : 0;
}

bool CanWalkStraightTo(CCreature& follower, const Vector& place) {
    return (!follower.IsInCombatMode() || follower.IsPointInActiveCombatAreas(place)) &&
           follower.SafePoint(place, true) &&
           ActiveArea()->TestDirectLine(follower.GetPosition(), place, follower.GetPersonalSpace(),
                                        HeightOf(follower), nullptr, follower.GetId()) == Line_Free;
}

struct Refuge {
    Vector point;
    float effort;
};

std::optional<Vector> FindEasiest(std::vector<Refuge> places, CCreature& follower) {
    std::ranges::sort(places, {}, &Refuge::effort);
    const auto place = std::ranges::find_if(
        places, [&](const Refuge& place) { return CanWalkStraightTo(follower, place.point); });
    return place == places.end() ? std::nullopt : std::optional(place->point);
}

// The nearest one, and for a fighter one from which its foe is as near as now. A supporter rather goes
// further than to stay near a foe.
std::optional<Vector> FindPlaceAside(const Surroundings& surroundings, CCreature& follower,
                                     float mostEffort) {
    std::vector<Refuge> places;
    const Vector from = follower.GetPosition();
    const CCreature* foe = follower.IsInCombatMode() ? follower.m_pCombatAI->GetTarget() : nullptr;
    for (const float way : WAYS) {
        for (int i = 0; i < DIRECTIONS; ++i) {
            Vector point =
                from + YawPitchRoll(360.0f * static_cast<float>(i) / DIRECTIONS, 0, 0) * yaxis * way;
            point.z = ActiveArea()->ComputeHeight(point);
            if (std::abs(point.z - from.z) > HIGHEST_STEP ||
                surroundings.BlocksThePlayer(point, AMPLE_ROOM) ||
                surroundings.BlocksTheView(point, AMPLE_ROOM) || surroundings.MissesTheFight(point))
                continue;
            const float detour = foe ? std::abs(FlatDistance(point, foe->GetPosition()) -
                                                FlatDistance(from, foe->GetPosition()))
                                     : 0;
            const float effort = way + detour + PRICE_OF_DANGER * surroundings.GetDanger(point);
            if (effort < mostEffort)
                places.push_back({point, effort});
        }
    }
    return FindEasiest(std::move(places), follower);
}

} // namespace

bool IsResting(const CPlayerCreature& player) {
    constexpr float SETTLED = 0.2f; // in metres a second
    const CBehaviourCamera* camera = CurrentCameraBehavior();
    return camera && !player.IsInCombatMode() && player.m_fSpeed == 0 && !IsCutsceneRunning() &&
           magnitude(camera->m_vVelocity) < SETTLED;
}

// Near where the follower is or near the player, whichever is less trouble. One who stands behind the camera stays
// there, since the way to the player leads through the picture.
std::optional<Vector> FindPlaceBeside(const CPlayerCreature& player, CCreature& follower,
                                      const Vector& goal) {
    constexpr float FARTHEST = 5, FARTHEST_GOAL = 3.9f;
    constexpr float AHEAD = 0.5f; // the cosine of the angle from his facing
    constexpr float PRICE_OF_DISTANCE = 0.5f, PRICE_OF_PASSING = 4;
    const Surroundings surroundings(player, follower);
    const Vector from = follower.GetPosition(), position = player.GetPosition();
    if (FlatDistance(position, goal) < FARTHEST && !surroundings.StandsOut(goal, LEAST_ROOM))
        return goal;
    const Vector facing = FlatDirection(player.GetOrientation());
    std::vector<Refuge> places;
    const auto consider = [&](const Vector& centre, float distance, int direction) {
        Vector point = centre + YawPitchRoll(360.0f * static_cast<float>(direction) / DIRECTIONS, 0, 0) *
                                    facing * distance;
        point.z = ActiveArea()->ComputeHeight(point);
        const float toPlayer = FlatDistance(point, position);
        if (toPlayer > FARTHEST_GOAL || dot(point - position, facing) > AHEAD * toPlayer ||
            std::abs(point.z - centre.z) > HIGHEST_STEP || surroundings.BlocksThePlayer(point, AMPLE_ROOM) ||
            surroundings.StandsOut(point, AMPLE_ROOM))
            return;
        places.push_back({point, FlatDistance(from, point) + PRICE_OF_DISTANCE * toPlayer +
                                     (surroundings.PassesTheMiddle(from, point) ? PRICE_OF_PASSING : 0)});
    };
    for (int direction = 0; direction < DIRECTIONS; ++direction) {
        for (const float distance : WAITING_DISTANCES)
            consider(position, distance, direction);
        for (const float way : WAYS)
            consider(from, way, direction);
    }
    return FindEasiest(std::move(places), follower);
}

bool WouldStandInTheWay(const CPlayerCreature& player, const CCreature& follower, const Vector& point) {
    const Surroundings surroundings(player, follower);
    return MainCamera() &&
           (surroundings.BlocksThePlayer(point, LEAST_ROOM) || surroundings.BlocksTheView(point, LEAST_ROOM));
}

void StepAside(CPlayerCreature& player, CCreature& follower) {
    // One who fights rests in between, or it would never come to strike. Where no place is free, none will be
    // in the next frame either.
    constexpr uint64_t FRAMES_BETWEEN_SEARCHES = 10;
    constexpr float FIGHTERS_REST = 2, SHORTEST_FRAME = 0.001f; // in seconds
    if (g_nCurrentUpdate < player.m_nNextStepAsideFrame || IsCutsceneRunning() || !MainCamera() ||
        IsBusy(follower))
        return;
    const Surroundings surroundings(player, follower);
    const float urgency = GetUrgency(player, surroundings, follower);
    if (urgency == 0)
        return;
    const std::optional<Vector> place = FindPlaceAside(surroundings, follower, urgency);
    if (!place) {
        player.m_nNextStepAsideFrame = g_nCurrentUpdate + FRAMES_BETWEEN_SEARCHES;
        return;
    }
    if (follower.m_pCombatAI->GetTarget())
        player.m_nNextStepAsideFrame =
            g_nCurrentUpdate + static_cast<uint64_t>(FIGHTERS_REST / std::max(DeltaT, SHORTEST_FRAME));
    follower.m_pAI->ClearAllActions();
    follower.m_pCombatAI->StepTo(*place);
}
