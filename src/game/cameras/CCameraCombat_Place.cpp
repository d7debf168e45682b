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
#include <array>

namespace {

// Nearer to a fighter than this, the camera would pass over him.
constexpr float LeastClearance = 2.2f;

constexpr float NarrowScreen = 4.0f / 3;

} // namespace

// Whether the player's combat area asks for an angle, and not for the usual one, which leaves the choice to the
// camera.
bool CCameraCombat::TakeAngleOfArea() {
    constexpr bool ActiveOnly = true;
    constexpr float LeastAngle = 1, GreatestAngle = 90;
    const CTrigger* trigger = Player() ? Player()->m_pTriggerList->GetFirstCombatArea(ActiveOnly) : nullptr;
    const float angle =
        trigger ? trigger->GetCombatAreaInfo()->m_fInitialCameraAngle : CCombatAreaInfo::UsualCameraAngle;
    if (angle == CCombatAreaInfo::UsualCameraAngle || std::isnan(angle))
        return false;
    m_fBehaviorAngle = std::clamp(std::abs(angle), LeastAngle, GreatestAngle);
    const float greatest = GetAngleRange(*Player()).greatest;
    m_fAngle = std::copysign(std::min(m_fBehaviorAngle, greatest), angle);
    return true;
}

// The fighters' line turns beneath the camera, which stays where it is.
void CCameraCombat::FollowLine(const CPlayerCreature& player) {
    if (m_bReset && !m_bAreaChoosesAngle)
        return UpdateAngle(player);
    const float line = Yaw(GetFacing(player));
    if (m_bReset)
        m_fDirection = line + m_fAngle;
    else
        m_fAngle = std::remainder(m_fAngle + m_fLine - line, 360.0f);
    m_fLine = line;
}

// Takes the angle at which the camera stands now.
void CCameraCombat::UpdateAngle(const CPlayerCreature& player) {
    m_fLine = Yaw(GetFacing(player));
    m_fDirection = Yaw(player.GetPosition() - m_pObject->GetPosition());
    m_fAngle = std::remainder(m_fDirection - m_fLine, 360.0f);
    m_fTurning = 0;
}

// A choice stands for a while, and the player isn't turned about while he evades or is thrown, unless a fighter is
// out of sight or a wall presses the camera against the player, or soon will.
void CCameraCombat::ChooseDirection(float dt, const CPlayerCreature& player, const Framing& framing) {
    constexpr float Lasting = 1, AfterThrow = 0.2f; // in seconds
    constexpr float NewDirection = 15, LittleRoom = 2.5f;
    const Vector place = GetReachablePlace(player, framing, m_fAngle);
    m_bLacksRoom = FlatDistance(place, player.GetPosition()) < LittleRoom;
    m_bWallAhead = GetRoomAhead(player, framing, m_fAngle) < LittleRoom;
    m_bInTrouble = !SeesBothFrom(m_pObject->GetPosition());
    m_fCoversFoe = std::abs(m_fAngle) < GetAngleRange(player).least ? m_fCoversFoe + dt : 0;
    m_fChoiceStands -= dt;
    if (player.GetStatus(Status::Evading) || player.GetStatus(Status::KnockedBack))
        m_fChoiceStands = std::max(m_fChoiceStands, AfterThrow);
    if (m_fChoiceStands > 0 && !m_bInTrouble && !m_bLacksRoom && !m_bWallAhead)
        return;
    const float direction = m_fLine + m_fAngle + FindWay(player, framing);
    if (std::abs(std::remainder(direction - m_fDirection, 360.0f)) > NewDirection)
        m_fChoiceStands = Lasting;
    m_fDirection = direction;
}

// How far round the player the camera has to go, in degrees, to show the fight better. It stays where it is
// unless that is worth the way, and doesn't pass over a fighter if it can help it.
float CCameraCombat::FindWay(const CPlayerCreature& player, const Framing& framing) const {
    constexpr float Step = 10, PerDegree = 0.3f, NoPassage = 60, LeastGain = 5;
    const CGameObject* foe = GetOtherTarget();
    const auto clearanceOf = [&](const Vector& place) {
        const float room = FlatDistance(place, player.GetPosition());
        return foe ? std::min(room, FlatDistance(place, foe->GetPosition())) : room;
    };
    const Vector here = GetReachablePlace(player, framing, m_fAngle);
    // From a place that is narrow itself, every way leads out.
    const float wide = std::min(clearanceOf(here), LeastClearance);
    float least = GetFlaws(player, framing, m_fAngle, here) - LeastGain, best = 0;
    for (const float side : {1.0f, -1.0f}) {
        float passage = wide;
        for (float way = Step; way <= 180; way += Step) {
            const float angle = std::remainder(m_fAngle + side * way, 360.0f);
            const Vector place = GetReachablePlace(player, framing, angle);
            passage = std::min(passage, clearanceOf(place));
            const float effort = way * PerDegree + (wide - passage) * NoPassage;
            if (effort >= least)
                break;
            if (const float cost = effort + GetFlaws(player, framing, angle, place); cost < least) {
                least = cost;
                best = side * way;
            }
        }
    }
    return best;
}

// What is wrong with a place, in the measure of FindWay.
float CCameraCombat::GetFlaws(const CPlayerCreature& player, const Framing& framing, float angle,
                              const Vector& place) const {
    constexpr float AmpleRoom = 4, ShareOfDistance = 0.8f;
    constexpr float NoRoom = 40, FoeUnseen = 60, OtherSide = 100; // the first for each metre
    constexpr float PerDegree = 1, BeforePlayer = 70;
    const auto [least, greatest] = GetAngleRange(player);
    const float aside = std::abs(angle);
    const float enough = std::max(m_fMinDistance, std::min(framing.distance * ShareOfDistance, AmpleRoom));
    const float room =
        std::min(FlatDistance(place, player.GetPosition()), GetRoomAhead(player, framing, angle));
    float flaws = std::max(enough - room, 0.0f) * NoRoom +
                  std::clamp((aside - greatest) * PerDegree, 0.0f, BeforePlayer);
    if (m_fCoversFoe >= Patience || m_bReset)
        flaws += std::max(least - aside, 0.0f) * PerDegree;
    if (angle * m_fChosenSide < 0)
        flaws += OtherSide;
    return SeesBothFrom(place) ? flaws : flaws + FoeUnseen;
}

// How far from the player the camera can stand where his steps lead him. With his back at a wall it is too late to
// go round him.
float CCameraCombat::GetRoomAhead(const CPlayerCreature& player, const Framing& framing, float angle) const {
    constexpr float Ahead = 3, Thin = 0.1f; // in metres
    if (!player.IsMoving() || player.GetStatus(Status::Evading) || player.GetStatus(Status::KnockedBack))
        return framing.distance;
    const Vector steps = FlatDirection(player.GetPosition() - player.m_vLastPosition) * Ahead;
    const Vector next = framing.clipFrom + steps;
    const Vector from = FindWallOnLine(framing.clipFrom, next, Thin).value_or(next);
    const Vector place = from - Rotate2D(GetFacing(player), angle) * framing.distance;
    return FlatDistance(FindWallFrom(from, place).value_or(place), from);
}

// The greatest angle at which fighters so far apart fit the picture.
float CCameraCombat::ConstraintAngle(float distance) {
    constexpr float FarApart = 12;
    return std::lerp(90.0f, 0.0f, std::min(distance / FarApart, 1.0f));
}

// How far beside the player's back the camera stands: so far that he doesn't hide a foe at arm's length, and not
// so far that a distant one leaves the picture, or that his keys lead him to the wrong side of it.
CCameraCombat::AngleRange CCameraCombat::GetAngleRange(const CPlayerCreature& player) const {
    constexpr float ArmsLength = 1.55f, Touching = 0.5f, FarAside = 60, LeastRange = 15;
    const CGameObject* foe = GetOtherTarget();
    const float distance = foe ? std::max(DistanceBetween(player, *foe), Touching) : ArmsLength;
    const float least = std::min(m_fBehaviorAngle * ArmsLength / distance, FarAside);
    return {least, std::max(std::min(ConstraintAngle(distance), FarAside), least + LeastRange)};
}

// In an arc, slowly enough for whoever watches to know where everybody is, and with a gentle start and end. It
// comes back sooner from before the player, where his left is the picture's right.
void CCameraCombat::AdjustCameraAngle(float dt, const CPlayerCreature& player) {
    struct Pace {
        float fastest;    // in degrees per second
        float shareOfWay; // in a second
        float change;     // of the speed in a second
    };
    constexpr Pace Calm{60, 2, 180}, Brisk{130, 2.5f, 520}, Hurried{300, 6, 2700};
    constexpr float BeforePlayer = 115;
    const bool isBefore = std::abs(m_fAngle) > BeforePlayer;
    const bool presses = isBefore || m_bLacksRoom || m_bWallAhead;
    const Pace& pace = m_bInTrouble || m_fChosenSide != 0 ? Hurried : presses ? Brisk : Calm;
    const float way = std::remainder(m_fDirection - m_fLine - m_fAngle, 360.0f);
    const float speed = std::clamp(way * pace.shareOfWay, -pace.fastest, pace.fastest);
    // After a hurry it would run past its goal.
    const float change = (std::abs(m_fTurning) > Calm.fastest ? Hurried : pace).change * dt;
    m_fTurning = std::clamp(speed, m_fTurning - change, m_fTurning + change);

    // The spring would cut the arc short.
    const Quaternion turn(zaxis, DegToRad(m_fTurning * dt));
    m_pObject->SetPosition(player.GetPosition() + turn * (m_pObject->GetPosition() - player.GetPosition()));
    m_vVelocity = turn * m_vVelocity;
    m_fAngle = std::remainder(m_fAngle + m_fTurning * dt, 360.0f);
}

// In the middle of a blow, and as he runs or evades, the player may look elsewhere than to his foe.
Vector CCameraCombat::GetFacing(const CPlayerCreature& player) const {
    const CGameObject* foe = GetOtherTarget();
    const bool apart = foe && Flat(foe->GetPosition()) != Flat(player.GetPosition());
    return apart ? FlatDirection(foe->GetPosition() - player.GetPosition()) : player.GetOrientation();
}

// Behind the player at 0 degrees, and before him at 180, from where it has to stand further off to show his foe.
Vector CCameraCombat::GetPlaceAround(const CPlayerCreature& player, const Framing& framing,
                                     float angle) const {
    constexpr float BeyondFoe = 4;
    const Vector facing = GetFacing(player), sight = Rotate2D(facing, angle);
    const CGameObject* foe = GetOtherTarget();
    const float nearer = foe ? -dot(sight, Flat(foe->GetPosition() - player.GetPosition())) : 0;
    return Raised(player.GetPosition() - sight * std::max(framing.distance, nearer + BeyondFoe), framing);
}

// Where a wall lets the camera go at this view angle.
Vector CCameraCombat::GetReachablePlace(const CPlayerCreature& player, const Framing& framing,
                                        float angle) const {
    const Vector place = GetPlaceAround(player, framing, angle);
    return FindWallFrom(framing.clipFrom, place).value_or(place);
}

// A place that has a free view of the player may still have the corner of a wall before his foe. What is low
// hides nobody from the camera's height, and the wall that holds the camera is behind it.
bool CCameraCombat::SeesBothFrom(const Vector& place) const {
    if (!GetTarget1() || !GetTarget2())
        return true;
    if (!HasBothBefore(place))
        return false;
    const CGameObject& foe = *GetOtherTarget();
    const std::optional<Vector> wall = FindWallFrom(Flat(foe.GetPosition()) + zaxis * place.z, place);
    return !wall || FlatDistance(*wall, place) <= 2 * HitRadius;
}

// Whether one picture is wide enough for both fighters.
bool CCameraCombat::HasBothBefore(const Vector& place) const {
    if (!GetTarget1() || !GetTarget2())
        return true;
    const float apart = Yaw(GetTarget1()->GetPosition() - place) - Yaw(GetTarget2()->GetPosition() - place);
    return std::abs(std::remainder(apart, 360.0f)) <= 2 * GetHalfWidth(NarrowScreen);
}

// In degrees, of what a screen of that shape shows well inside its edges.
float CCameraCombat::GetHalfWidth(float aspect) const {
    constexpr float Inside = 0.8f;
    const float halfHeight = DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() / 2);
    return std::atan(std::tan(halfHeight) * aspect) * DegreesPerRadian * Inside;
}

// A camera that a wall holds close to the player would look past him to the middle of the fight. It turns
// away from there as far as the foe needs it, and then the player, who may stand nearer to a wide screen's
// edge.
Vector CCameraCombat::KeepInView(const Vector& camera, Vector lookAt) const {
    constexpr float FeetInside = 0.46f, LyingInside = 0.35f; // shares of the view angle
    constexpr float MostForLying = 6;                        // in degrees
    const float screen =
        static_cast<float>(g_nScreenWidth) / static_cast<float>(std::max(g_nScreenHeight, 1));
    const CPlayerCreature* player = GetPlayerTarget();
    const std::array<const CGameObject*, 2> targets{GetOtherTarget(), player};
    for (const CGameObject* target : targets) {
        if (!target)
            continue;
        const float halfWidth =
            GetHalfWidth(target == player ? std::max(screen, NarrowScreen) : NarrowScreen);
        const float aside =
            std::remainder(Yaw(target->GetPosition() - camera) - Yaw(lookAt - camera), 360.0f);
        const float turn = aside - std::clamp(aside, -halfWidth, halfWidth);
        lookAt = camera + Quaternion(zaxis, DegToRad(turn)) * (lookAt - camera);
    }
    // It also looks down as far as they need it. For a player who lies on the ground it does so only a little:
    // he may have been thrown right below it.
    const Vector ahead = FlatDirection(lookAt - camera);
    const auto pitchTo = [&](const Vector& point) {
        return std::atan2(point.z - camera.z, std::max(dot(point - camera, ahead), 0.0f));
    };
    const auto lookDownTo = [&](const Vector& point, float inside, float steepest) {
        const float needed = pitchTo(point) + DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() * inside);
        lookAt.z = std::min(lookAt.z,
                            camera.z + std::tan(std::max(needed, steepest)) * FlatDistance(lookAt, camera));
    };
    for (const CGameObject* target : targets) {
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
