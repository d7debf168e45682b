// Where the combat camera stands round the player, so that both fighters are seen.
//
// The camera is lazy. It keeps its direction in the world while the fighters move before it, so that the player
// always knows where he is. Only when it no longer shows the fight well does it go round him, the shortest way
// and calmly.

#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>
#include <utility>

namespace {

// Between the camera and the player. It goes only where he can back away further.
constexpr float EnoughRoom = 4, AmpleRoom = 4.8f;

} // namespace

// Nothing when the player's combat area asks for the usual angle, which leaves the choice to the camera.
std::optional<float> CCameraCombat::TakeAngleOfArea(const CPlayerCreature& player) {
    constexpr bool ActiveOnly = true;
    constexpr float LeastAngle = 1, GreatestAngle = 90;
    const CTrigger* trigger = player.m_pTriggerList->GetFirstCombatArea(ActiveOnly);
    const float angle =
        trigger ? trigger->GetCombatAreaInfo()->m_fInitialCameraAngle : CCombatAreaInfo::UsualCameraAngle;
    if (angle == CCombatAreaInfo::UsualCameraAngle || std::isnan(angle))
        return std::nullopt;
    m_fBehaviorAngle = std::clamp(std::abs(angle), LeastAngle, GreatestAngle);
    return std::copysign(std::min(m_fBehaviorAngle, GetAngleRange(player).greatest), angle);
}

// At once: for the start of a fight, and after the player has turned the view.
void CCameraCombat::LookTo(float yaw) {
    m_fView = m_fDirection = yaw;
    m_fTurning = 0;
}

// The fighters' line turns beneath the view, which stays as it is.
void CCameraCombat::UpdateAngle(const CPlayerCreature& player) {
    m_fLine = Yaw(GetFacing(player));
    m_fAngle = std::remainder(m_fView - m_fLine, 360.0f);
}

// The player may come round by himself, so the view waits for him, but not with a fighter out of sight, without room, or
// when a move asks for an angle. `angleBefore` is that of the last frame.
void CCameraCombat::ChooseDirection(float dt, const CPlayerCreature& player, const Framing& framing,
                                    float angleBefore) {
    constexpr float Brisk = 20; // in degrees per second
    const float goal = std::remainder(m_fDirection - m_fLine, 360.0f);
    const Sight here = SightFrom(player, GetReachablePlace(player, framing, m_fAngle), m_fAngle, EnoughRoom);
    const Sight there = SightFrom(player, GetReachablePlace(player, framing, goal), goal, AmpleRoom);
    if (m_fDirection != m_fView && there > here)
        return;

    const auto [least, greatest] = GetAngleRange(player);
    const auto missesGood = [&](float angle) {
        return std::abs(std::abs(angle) - std::clamp(std::abs(angle), least, greatest));
    };
    const bool comesRound = missesGood(angleBefore) - missesGood(m_fAngle) > Brisk * dt;
    const bool waits = here == Sight::Good || comesRound || player.GetStatus(Status::Evading) ||
                       player.GetStatus(Status::KnockedBack);
    m_fUneasy = std::clamp(m_fUneasy + (waits ? -dt : dt), 0.0f, Patience);
    if (here < Sight::Aside || m_fUneasy == Patience || HasWish())
        m_fDirection = m_fView + FindWay(player, framing);
    else if (here == Sight::Good || there < here)
        m_fDirection = m_fView;
    // The camera has come to the side that a move has asked for, or there is no room for it.
    if (m_fDirection == m_fView)
        m_fChosenSide = 0;
}

bool CCameraCombat::HasWish() const {
    return m_fChosenSide != 0 || m_bAngleToBehavior || m_bReaims;
}

CCameraCombat::Sight CCameraCombat::SightFrom(const CPlayerCreature& player, const Vector& place, float angle,
                                              float roomToBackAway) const {
    constexpr float LeastRoom = 2.5f;
    if (!SeesBothFrom(place, m_fLine + angle))
        return Sight::Lost;
    if (const float room = FlatDistance(place, player.GetPosition()); room < roomToBackAway)
        return room < LeastRoom ? Sight::Cramped : Sight::Narrow;
    const auto [least, greatest] = GetAngleRange(player);
    const bool isGood = std::abs(angle) >= least && std::abs(angle) <= greatest && angle * m_fChosenSide >= 0;
    return isGood ? Sight::Good : Sight::Aside;
}

// How far round the player the camera has to go, in degrees, to show the fight better. It stays where nothing is better,
// and passes over a fighter only to see both of them or for some room.
float CCameraCombat::FindWay(const CPlayerCreature& player, const Framing& framing) const {
    constexpr float Step = 10, LeastClearance = 2.2f;
    const CGameObject* foe = GetOtherTarget();
    const auto clearanceAt = [&](const Vector& place) {
        const float room = FlatDistance(place, player.GetPosition());
        return foe ? std::min(room, FlatDistance(place, foe->GetPosition())) : room;
    };
    // From a place that is narrow itself, every way leads out.
    const Vector here = GetReachablePlace(player, framing, m_fAngle);
    const float clearance = std::min(clearanceAt(here), LeastClearance);
    Sight best = SightFrom(player, here, m_fAngle, EnoughRoom);
    float found = 0;
    bool clear[] = {true, true};
    for (float way = Step; way < 180 && best != Sight::Good; way += Step) {
        for (const int side : {0, 1}) {
            const float turn = side == 0 ? way : -way, angle = std::remainder(m_fAngle + turn, 360.0f);
            const Vector place = GetReachablePlace(player, framing, angle);
            clear[side] = clear[side] && clearanceAt(place) >= clearance;
            const Sight sight = SightFrom(player, place, angle, AmpleRoom);
            if (const Sight worth = clear[side] ? sight : std::min(sight, Sight::Narrow); worth > best) {
                best = worth;
                found = turn;
            }
        }
    }
    return found;
}

// The greatest angle at which fighters so far apart fit the picture.
float CCameraCombat::ConstraintAngle(float distance) {
    constexpr float FarApart = 12;
    return std::lerp(90.0f, 0.0f, std::min(distance / FarApart, 1.0f));
}

// How far beside the player's back the camera stands: so far that he doesn't hide a foe at arm's length, and not
// so far that a distant one leaves the picture, or that his keys lead him to the wrong side of it.
CCameraCombat::AngleRange CCameraCombat::GetAngleRange(const CPlayerCreature& player) const {
    constexpr float ArmsLength = 1.55f, Touching = 0.5f, FarAside = 60, KeysFit = 35, LeastRange = 10;
    constexpr float NearAngle = 5; // to the one from which a move is to be seen
    const CGameObject* foe = GetOtherTarget();
    const float distance = foe ? std::max(DistanceBetween(player, *foe), Touching) : ArmsLength;
    if (m_bAngleToBehavior) {
        const float angle = std::min(m_fBehaviorAngle, ConstraintAngle(distance));
        return {angle - NearAngle, angle + NearAngle};
    }
    const float least = std::min(m_fBehaviorAngle * ArmsLength / distance, FarAside);
    return {least, std::max(std::min(ConstraintAngle(distance), KeysFit), least + LeastRange)};
}

// The only place where the view turns during a fight, unless its player turns it: slowly enough for him to know where
// everybody is, with a gentle start and end, and in an arc round the hero.
void CCameraCombat::TurnView(float dt, const CPlayerCreature& player) {
    constexpr float Fastest = 70;   // in degrees per second
    constexpr float ShareOfWay = 2; // in a second
    constexpr float Change = 240;   // of the speed in a second
    const float way = std::remainder(m_fDirection - m_fView, 360.0f);
    const float speed = std::clamp(way * ShareOfWay, -Fastest, Fastest);
    m_fTurning = std::clamp(speed, m_fTurning - Change * dt, m_fTurning + Change * dt);
    m_fView += m_fTurning * dt;
    m_fAngle = std::remainder(m_fView - m_fLine, 360.0f);

    // The spring would cut the arc short.
    const Quaternion turn(zaxis, DegToRad(m_fTurning * dt));
    m_pObject->SetPosition(player.GetPosition() + turn * (m_pObject->GetPosition() - player.GetPosition()));
    m_vVelocity = turn * m_vVelocity;
}

// In the middle of a blow, and as he runs or evades, the player may look elsewhere than to his foe.
Vector CCameraCombat::GetFacing(const CPlayerCreature& player) const {
    const CGameObject* foe = GetOtherTarget();
    const bool apart = foe && Flat(foe->GetPosition()) != Flat(player.GetPosition());
    return apart ? FlatDirection(foe->GetPosition() - player.GetPosition()) : player.GetOrientation();
}

// Behind the player at 0 degrees, and before him at 180, and always so far off and so far aside that both fighters are
// equally far from the picture's middle. A move that is about him alone has him there.
Vector CCameraCombat::GetPlaceAround(const CPlayerCreature& player, const Framing& framing,
                                     float angle) const {
    constexpr float BeyondFoe = 4;
    const Vector sight = Rotate2D(GetFacing(player), angle), right = cross(sight, zaxis);
    const CGameObject* foe = m_moveCamera.m_bFollowPlayer ? nullptr : GetOtherTarget();
    const Vector toFoe = foe ? Flat(foe->GetPosition() - player.GetPosition()) : Vector{};
    const float beyond = dot(sight, toFoe), aside = dot(right, toFoe);
    const float widest = std::tan(DegToRad(GetHalfWidth()));
    const float distance =
        std::max({framing.distance, BeyondFoe - beyond, (std::abs(aside) / widest - beyond) / 2});
    const float shift = aside * distance / (2 * distance + beyond);
    return Raised(player.GetPosition() - sight * distance + right * shift, framing);
}

// Where a wall lets the camera go at this view angle.
Vector CCameraCombat::GetReachablePlace(const CPlayerCreature& player, const Framing& framing,
                                        float angle) const {
    const Vector place = GetPlaceAround(player, framing, angle);
    return FindWallFrom(framing.clipFrom, place).value_or(place);
}

// A place that has a free view of the player may still have the corner of a wall before his foe. What is low
// hides nobody from the camera's height, and the wall that holds the camera is behind it.
bool CCameraCombat::SeesBothFrom(const Vector& place, float yaw) const {
    if (!GetTarget1() || !GetTarget2())
        return true;
    if (!HasBothBefore(place, yaw))
        return false;
    const CGameObject& foe = *GetOtherTarget();
    const std::optional<Vector> wall = FindWallFrom(Flat(foe.GetPosition()) + zaxis * place.z, place);
    return !wall || FlatDistance(*wall, place) <= 2 * HitRadius;
}

// Whether both fighters are in the picture that looks there.
bool CCameraCombat::HasBothBefore(const Vector& place, float yaw) const {
    constexpr float Tolerance = 1; // in degrees
    const float halfWidth = GetHalfWidth() + Tolerance;
    const auto isBefore = [&](const CGameObject* target) {
        return std::abs(std::remainder(Yaw(target->GetPosition() - place) - yaw, 360.0f)) <= halfWidth;
    };
    return isBefore(GetTarget1()) && isBefore(GetTarget2());
}

// In degrees, of what a screen of that shape shows well inside its edges.
float CCameraCombat::GetHalfWidth(float aspect) const {
    constexpr float Inside = 0.8f;
    const float halfHeight = DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() / 2);
    return std::atan(std::tan(halfHeight) * aspect) * DegreesPerRadian * Inside;
}

// He may stand nearer to a wide screen's edge than his foe.
float CCameraCombat::GetHalfWidthForPlayer() const {
    const float screen =
        static_cast<float>(g_nScreenWidth) / static_cast<float>(std::max(g_nScreenHeight, 1));
    return GetHalfWidth(std::max(screen, NarrowScreen));
}

// The camera goes with a player who would leave the picture, in place of turning to him, and isn't run over.
Vector CCameraCombat::KeepPlayerInView(const Vector& camera, const CPlayerCreature& player) const {
    constexpr float LeastDistance = 3;
    const float widest = std::tan(DegToRad(GetHalfWidthForPlayer()));
    const Vector ahead = Quaternion(zaxis, DegToRad(m_fView)) * yaxis, right = cross(ahead, zaxis);
    const Vector toPlayer = player.GetPosition() - camera;
    const float distance = dot(toPlayer, ahead), aside = dot(toPlayer, right);
    const float most = std::max(distance, LeastDistance) * widest;
    return camera - ahead * std::max(LeastDistance - distance, 0.0f) +
           right * (aside - std::clamp(aside, -most, most));
}

// What the camera looks at: ahead, at the height of `lookAt`, and lower as far as both fighters need it. For a player
// who lies on the ground it looks down only a little more: he may have been thrown right below it.
Vector CCameraCombat::LookDownToFighters(const Vector& camera, Vector lookAt) const {
    constexpr float FeetInside = 0.46f, LyingInside = 0.35f; // shares of the view angle
    constexpr float MostForLying = 6;                        // in degrees
    constexpr float LeastDistance = 1;
    const CPlayerCreature* player = GetPlayerTarget();
    const Vector ahead = Quaternion(zaxis, DegToRad(m_fView)) * yaxis;
    lookAt = Flat(camera) + ahead * std::max(dot(lookAt - camera, ahead), LeastDistance) + zaxis * lookAt.z;
    const auto pitchTo = [&](const Vector& point) {
        return std::atan2(point.z - camera.z, std::max(dot(point - camera, ahead), 0.0f));
    };
    const auto lookDownTo = [&](const Vector& point, float inside, float steepest) {
        const float needed = pitchTo(point) + DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() * inside);
        lookAt.z = std::min(lookAt.z,
                            camera.z + std::tan(std::max(needed, steepest)) * FlatDistance(lookAt, camera));
    };
    for (const CGameObject* target : {GetTarget1(), GetTarget2()}) {
        if (target)
            lookDownTo(target->GetPosition(), FeetInside, -HalfTurn / 2);
    }
    if (player && (player->GetStatus(Status::KnockedBack) || player->GetStatus(Status::GettingUp))) {
        const float steepest = pitchTo(lookAt) - DegToRad(MostForLying);
        lookDownTo(player->GetPosition(), LyingInside, steepest);
        Vector head;
        if (Gob* body = player->GetBodyModel(); body && body->GetPartPosition("HeadBone", &head, nullptr))
            lookDownTo(head, LyingInside, steepest);
    }
    return lookAt;
}
