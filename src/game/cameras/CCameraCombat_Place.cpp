// Where the combat camera stands round the player, so that both fighters are seen.
//
// The view angle has been chosen by the fight's rules (CCameraCombat_Angle.cpp). Of that, only the side is
// kept: how far round the player the camera goes depends on the room that the walls leave it.

#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>
#include <array>
#include <limits>

namespace {

constexpr float AmpleRoom = 5, ShareOfDistance = 0.8f;
// Nearer to a fighter than this, the camera would pass over him.
constexpr float LeastClearance = 2.2f;

// The directions round the player that are looked at, in degrees. Further round than the greatest angle behind,
// the camera is before the player.
constexpr float Step = 10, GreatestAngleBehind = 85, GreatestAngle = 140;
constexpr int Steps = 36;

constexpr float NarrowScreen = 4.0f / 3;

int StepTo(float angle) {
    return (static_cast<int>(std::lround(angle / Step)) % Steps + Steps) % Steps;
}

} // namespace

// Straight behind the player, the camera would see nothing of a foe at arm's length. So it stands beside his
// back, and goes further round him only where walls leave it no room there.
void CCameraCombat::ChooseAngleAside(const CPlayerCreature& player, Framing& framing) {
    const float usual = std::min(m_fAngleAside, ConstraintAngle(false));
    if (m_bBehaviorChoosesSide)
        m_fAngle = std::copysign(m_fAngle, m_fBehaviorAngle);
    else if (!m_bReset && !m_bAreaChoosesSide)
        TakeNearerSide(player, usual);
    m_fAngle = std::copysign(usual, m_fAngle);
    if (!HasRoom(player, framing))
        TakeBestPlace(player, framing, usual);
}

// Whether the camera can stand at the view angle, and get there.
bool CCameraCombat::HasRoom(const CPlayerCreature& player, const Framing& framing) const {
    constexpr float Stride = 25;
    const Vector place = GetReachablePlace(player, framing, m_fAngle);
    if (FlatDistance(place, player.GetPosition()) < GetEnoughRoom(framing) || !SeesBothFrom(place))
        return false;
    const float now = m_fSight - Yaw(GetFacing(player)), way = std::remainder(m_fAngle - now, 360.0f);
    if (!m_bReset) {
        for (float gone = Stride; gone < std::abs(way); gone += Stride) {
            const Vector point = GetReachablePlace(player, framing, now + std::copysign(gone, way));
            if (FlatDistance(point, player.GetPosition()) < LeastClearance)
                return false;
        }
    }
    return true;
}

float CCameraCombat::GetEnoughRoom(const Framing& framing) const {
    return std::max(m_fMinDistance, std::min(framing.distance * ShareOfDistance, AmpleRoom));
}

// Weighs the places all round the player: how much room there is, whether both fighters are seen from there,
// and how far the camera has to go. It doesn't pass over a fighter if it can help it. In a corner all the room
// is before the player. From there the camera has to stand further off, to show both.
void CCameraCombat::TakeBestPlace(const CPlayerCreature& player, Framing& framing, float usual) {
    constexpr float BeyondFoe = 3, NearestToFoe = 4.5f;
    // In degrees, what each metre or flaw is worth.
    constexpr float NoRoom = 40, NoPassage = 60, FoeUnseen = 60, BeforePlayer = 15, OtherSide = 90;
    constexpr float PerDegreeOfWay = 0.5f, PerDegreeAside = 0.3f;
    const CGameObject* foe = GetOtherTarget();
    Framing wider = framing;
    if (foe)
        wider.distance = std::max(framing.distance, DistanceBetween(player, *foe) + BeyondFoe);

    const Vector middle = player.GetPosition();
    std::array<Vector, Steps> places;
    std::array<float, Steps> clearances;
    for (int i = 0; i < Steps; ++i) {
        const float angle = std::remainder(static_cast<float>(i) * Step, 360.0f);
        places[i] = GetReachablePlace(player, std::abs(angle) > GreatestAngleBehind ? wider : framing, angle);
        clearances[i] = FlatDistance(places[i], middle);
        if (foe)
            clearances[i] = std::min(clearances[i], FlatDistance(places[i], foe->GetPosition()));
    }
    const float now = std::remainder(m_fSight - Yaw(GetFacing(player)), 360.0f);
    const float side = m_fAngle, enough = GetEnoughRoom(framing);
    const bool sideIsChosen = m_bBehaviorChoosesSide || m_bAreaChoosesSide;
    float least = std::numeric_limits<float>::max();
    const auto weigh = [&](float angle) {
        const int index = StepTo(angle);
        const bool isBefore = std::abs(angle) > GreatestAngleBehind;
        if (isBefore && !foe)
            return;
        const float way = m_bReset ? 0 : std::remainder(angle - now, 360.0f);
        float cost = std::abs(way) * PerDegreeOfWay + (std::abs(angle) - usual) * PerDegreeAside;
        cost += std::max(enough - FlatDistance(places[index], middle), 0.0f) * NoRoom;
        if (isBefore)
            cost += BeforePlayer +
                    std::max(NearestToFoe - FlatDistance(places[index], foe->GetPosition()), 0.0f) * NoRoom;
        if (sideIsChosen && side * angle < 0)
            cost += OtherSide;
        // From a place that is narrow itself, every way leads out.
        const float wide = std::min(clearances[StepTo(now)], LeastClearance);
        float passage = wide;
        for (float gone = Step; gone < std::abs(way); gone += Step)
            passage = std::min(passage, clearances[StepTo(now + std::copysign(gone, way))]);
        cost += (wide - passage) * NoPassage;
        if (cost >= least || (!SeesBothFrom(places[index]) && (cost += FoeUnseen) >= least))
            return;
        least = cost;
        m_fAngle = angle;
    };
    for (float angle = std::ceil(usual / Step) * Step; angle <= GreatestAngle; angle += Step) {
        weigh(std::copysign(angle, side));
        weigh(-std::copysign(angle, side));
    }
    if (std::abs(m_fAngle) > GreatestAngleBehind)
        framing.distance = wider.distance;
}

// When the player turns to another foe, the camera goes round him in an arc, slowly enough for whoever
// watches to know where everybody is, and starts and stops gently. While the foe is out of the picture, and
// while a wall presses it against the player, it hurries, but never for a foe who is beaten. Gives the view
// angle that it has reached.
float CCameraCombat::GoRound(float dt, const CPlayerCreature& player) {
    constexpr float DegreesPerSecond = 150, Hurried = 330, Calm = 90;
    constexpr float Gentle = 900, Abrupt = 4500; // in degrees per second, each second
    CCreature* foe = GetOtherTarget() ? GetOtherTarget()->AsCCreature() : nullptr;
    const bool atEase = HasBothBefore(m_pObject->GetPosition()) && !m_bPushedIn;
    const float fastest = foe && foe->IsDeadOrDying() ? Calm : atEase ? DegreesPerSecond : Hurried;
    const float acceleration = atEase && std::abs(m_fTurning) <= fastest ? Gentle : Abrupt;
    const float facing = Yaw(GetFacing(player));
    const float way = std::remainder(facing + m_fAngle - m_fSight, 360.0f);
    float step = way;
    if (!m_bReset) {
        // From the greater speeds it would swing past its goal.
        const float speed = std::min(fastest, std::sqrt(2 * Gentle * std::abs(way)));
        m_fTurning = std::clamp(std::copysign(speed, way), m_fTurning - acceleration * dt,
                                m_fTurning + acceleration * dt);
        step = m_fTurning * dt;
        if (step * way > 0 && std::abs(step) > std::abs(way))
            step = way;
        TurnAround(player, step);
    }
    m_fTurning = dt > 0 && !m_bReset ? step / dt : 0;
    m_fSight += step;
    return std::remainder(m_fSight - facing, 360.0f);
}

// Takes the camera along its arc, which the spring would cut short.
void CCameraCombat::TurnAround(const CPlayerCreature& player, float degrees) {
    const Quaternion turn(zaxis, DegToRad(degrees));
    m_pObject->SetPosition(player.GetPosition() + turn * (m_pObject->GetPosition() - player.GetPosition()));
    m_vVelocity = turn * m_vVelocity;
}

// A player who has turned round is not to have the camera pass through him.
void CCameraCombat::TakeNearerSide(const CPlayerCreature& player, float angle) {
    constexpr float Margin = 20;
    const float bearing = GetBearing(player);
    const auto way = [&](float side) {
        return std::abs(std::remainder(bearing - std::copysign(angle, side), 360.0f));
    };
    if (way(-m_fAngle) + Margin < way(m_fAngle))
        m_fAngle = -m_fAngle;
}

// In the middle of a blow, and as he runs or evades, the player may look elsewhere than to his foe.
Vector CCameraCombat::GetFacing(const CPlayerCreature& player) const {
    const CGameObject* foe = GetOtherTarget();
    return foe ? FlatDirection(foe->GetPosition() - player.GetPosition()) : player.GetOrientation();
}

// Behind the player at 0 degrees, and before him at 180.
Vector CCameraCombat::GetPlaceAround(const CPlayerCreature& player, const Framing& framing,
                                     float angle) const {
    const Vector sight = Rotate2D(GetFacing(player), angle);
    return Raised(player.GetPosition() - sight * framing.distance, framing);
}

// Where a wall lets the camera go at this view angle.
Vector CCameraCombat::GetReachablePlace(const CPlayerCreature& player, const Framing& framing,
                                        float angle) const {
    const Vector place = GetPlaceAround(player, framing, angle);
    return FindWallOnLine(framing.clipFrom, place, HitRadius).value_or(place);
}

// The view angle at which the camera is now.
float CCameraCombat::GetBearing(const CPlayerCreature& player) const {
    return std::remainder(Yaw(player.GetPosition() - m_pObject->GetPosition()) - Yaw(GetFacing(player)),
                          360.0f);
}

// A place that has a free view of the player may still have the corner of a wall before his foe. What is low
// hides nobody from the camera's height, and the wall that holds the camera is behind it.
bool CCameraCombat::SeesBothFrom(const Vector& place) const {
    if (!GetTarget1() || !GetTarget2())
        return true;
    if (!HasBothBefore(place))
        return false;
    const std::optional<Vector> wall =
        FindWallOnLine(Flat(GetOtherTarget()->GetPosition()) + zaxis * place.z, place, HitRadius);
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
    constexpr float HalfHeightShare = 0.35f, MostForLying = 6;
    const float screen =
        static_cast<float>(g_nScreenWidth) / static_cast<float>(std::max(g_nScreenHeight, 1));
    for (CGameObject* target : {GetOtherTarget(), static_cast<CGameObject*>(GetPlayerTarget())}) {
        if (!target)
            continue;
        const float halfWidth =
            GetHalfWidth(target->AsCPlayerCreature() ? std::max(screen, NarrowScreen) : NarrowScreen);
        const float aside =
            std::remainder(Yaw(target->GetPosition() - camera) - Yaw(lookAt - camera), 360.0f);
        const float turn = aside - std::clamp(aside, -halfWidth, halfWidth);
        lookAt = camera + Quaternion(zaxis, DegToRad(turn)) * (lookAt - camera);
    }
    // It also looks down as far as they need it. For a player who lies on the ground it does so only a little:
    // he may have been thrown right below it.
    const auto pitchTo = [&](const Vector& point) {
        return std::atan2(point.z - camera.z, FlatDistance(point, camera));
    };
    const auto lookDownTo = [&](const Vector& point, float steepest) {
        const float needed =
            pitchTo(point) + DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() * HalfHeightShare);
        lookAt.z = std::min(lookAt.z,
                            camera.z + std::tan(std::max(needed, steepest)) * FlatDistance(lookAt, camera));
    };
    for (CGameObject* target : {GetOtherTarget(), static_cast<CGameObject*>(GetPlayerTarget())}) {
        if (target)
            lookDownTo((CCombatMoveCamera::GetCameraHookPosition(target) + target->GetPosition()) / 2,
                       -HalfTurn / 2);
    }
    if (CPlayerCreature* player = GetPlayerTarget()) {
        if (player->GetStatus(Status::KnockedBack) || player->GetStatus(Status::GettingUp)) {
            const float steepest = pitchTo(lookAt) - DegToRad(MostForLying);
            Vector head = player->GetPosition();
            lookDownTo(head, steepest);
            if (Gob* body = player->GetBodyModel())
                body->GetPartPosition("HeadBone", &head, nullptr);
            lookDownTo(head, steepest);
        }
    }
    return lookAt;
}
