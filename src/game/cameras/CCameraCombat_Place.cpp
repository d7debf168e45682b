// Where the combat camera stands round the player, so that both fighters are seen.
//
// The view angle has been chosen by the fight's rules (CCameraCombat_Angle.cpp). Of that, only the side is
// kept: how far round the player the camera goes depends on the room that the walls leave it.

#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

// In degrees. Further round, the camera is before the player.
constexpr float GreatestAngleBehind = 85;

} // namespace

// Straight behind the player, the camera would see nothing of a foe at arm's length. So it stands beside his
// back, and goes further round him only where a wall is at his back.
void CCameraCombat::ChooseAngleAside(const CPlayerCreature& player, Framing& framing) {
    const float usual = std::min(m_fAngleAside, ConstraintAngle(false));
    if (m_bBehaviorChoosesSide)
        m_fAngle = std::copysign(m_fAngle, m_fBehaviorAngle);
    else if (!m_bReset && !m_bAreaChoosesSide)
        TakeNearerSide(player, usual);
    const float room = FindPlaceBehind(player, framing, usual);
    // It comes back from before the player only for distinctly more room.
    const float enough = m_fMinDistance + (std::abs(GetBearing(player)) > GreatestAngleBehind ? 1 : 0);
    if (room < enough)
        FindPlaceBefore(player, framing);
}

// When the player turns to another foe, the camera goes round him in an arc, slowly enough for whoever
// watches to know where everybody is. It hurries while the foe is out of the picture, and while a wall presses
// it against the player, but never for a foe who is beaten. Gives the view angle that it has reached.
float CCameraCombat::GoRound(float dt, const CPlayerCreature& player) {
    constexpr float DegreesPerSecond = 150, Hurried = 400, Calm = 90;
    CCreature* foe = GetOtherTarget() ? GetOtherTarget()->AsCCreature() : nullptr;
    const bool atEase = HasBothBefore(m_pObject->GetPosition()) && !m_bPushedIn;
    const float step = (foe && foe->IsDeadOrDying() ? Calm : atEase ? DegreesPerSecond : Hurried) * dt;
    const float facing = Yaw(GetFacing(player));
    const float way = std::remainder(facing + m_fAngle - m_fSight, 360.0f);
    m_fSight += m_bReset ? way : std::clamp(way, -step, step);
    return std::remainder(m_fSight - facing, 360.0f);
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

// Takes the first angle with enough room, on the other side if there is none on this one, or else that with
// the most. Gives the room there.
float CCameraCombat::FindPlaceBehind(const CPlayerCreature& player, const Framing& framing, float usual) {
    constexpr float Step = 5, ShareOfDistance = 0.8f, AmpleRoom = 5, WorthWithoutFoe = 0.5f;
    const float enough = std::max(m_fMinDistance, std::min(framing.distance * ShareOfDistance, AmpleRoom));
    float mostRoom = 0;
    const float nearSide = m_fAngle;
    for (const float side : {nearSide, -nearSide}) {
        // On its way to the other side, the camera would pass over a player who has a wall at his back.
        if (side != nearSide && mostRoom >= m_fMinDistance &&
            FlatDistance(GetReachablePlace(player, framing, 0), player.GetPosition()) < m_fMinDistance)
            break;
        for (float angle = usual; angle <= std::max(usual, GreatestAngleBehind); angle += Step) {
            const float candidate = std::copysign(angle, side);
            const Vector place = GetReachablePlace(player, framing, candidate);
            float room = FlatDistance(place, player.GetPosition());
            if (room > mostRoom && !SeesBothFrom(place))
                room *= WorthWithoutFoe;
            if (room <= mostRoom)
                continue;
            mostRoom = room;
            m_fAngle = candidate;
            if (room >= enough)
                return room;
        }
    }
    return mostRoom;
}

// In a corner all the room is before the player. From there the camera shows both fighters, and so it has to
// stand further off than behind him. It takes the free place that is nearest to where it is now, if there is
// one.
void CCameraCombat::FindPlaceBefore(const CPlayerCreature& player, Framing& framing) {
    constexpr float Step = 5, Least = 90, Greatest = 140, BeyondFoe = 3, Nearest = 4.5f;
    const CGameObject* foe = GetOtherTarget();
    if (!foe)
        return;
    Framing wider = framing;
    wider.distance = std::max(framing.distance, DistanceBetween(player, *foe) + BeyondFoe);
    const float bearing = GetBearing(player);
    float shortestWay = 360;
    for (float angle = Least; angle <= Greatest; angle += Step) {
        for (const float candidate : {angle, -angle}) {
            const float way = std::abs(std::remainder(bearing - candidate, 360.0f));
            if (way >= shortestWay)
                continue;
            const Vector place = GetReachablePlace(player, wider, candidate);
            if (FlatDistance(place, player.GetPosition()) < Nearest ||
                FlatDistance(place, foe->GetPosition()) < Nearest || !SeesBothFrom(place))
                continue;
            shortestWay = way;
            m_fAngle = candidate;
            framing.distance = wider.distance;
        }
    }
}

// In the middle of a blow the player may still have his back to the foe to whom he turns next.
Vector CCameraCombat::GetFacing(const CPlayerCreature& player) const {
    constexpr float AlmostAhead = 0.5f;
    const Vector ahead = player.GetOrientation();
    const CGameObject* foe = GetOtherTarget();
    const Vector toFoe = foe ? FlatDirection(foe->GetPosition() - player.GetPosition()) : ahead;
    return dot(ahead, toFoe) < AlmostAhead ? toFoe : ahead;
}

// Behind the player at 0 degrees, and before him at 180.
Vector CCameraCombat::GetPlaceAround(const CPlayerCreature& player, const Framing& framing, float angle) {
    const Vector sight = Rotate2D(GetFacing(player), angle);
    return Raised(player.GetPosition() - sight * framing.distance, framing);
}

// Where a wall lets the camera go at this view angle.
Vector CCameraCombat::GetReachablePlace(const CPlayerCreature& player, const Framing& framing, float angle) {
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
    return std::abs(std::remainder(apart, 360.0f)) <= 2 * GetHalfWidth();
}

// In degrees, of what even a narrow screen shows well inside its edges.
float CCameraCombat::GetHalfWidth() const {
    constexpr float NarrowScreen = 4.0f / 3, Inside = 0.8f;
    const float halfHeight = DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() / 2);
    return std::atan(std::tan(halfHeight) * NarrowScreen) * DegreesPerRadian * Inside;
}

// A camera that a wall holds close to the player would look past him to the middle of the fight. It turns
// away from there as far as the foe needs it, and then the player.
Vector CCameraCombat::KeepInView(const Vector& camera, Vector lookAt) const {
    constexpr float HalfHeightShare = 0.35f, MostForLying = 6;
    const float halfWidth = GetHalfWidth();
    for (CGameObject* target : {GetOtherTarget(), static_cast<CGameObject*>(GetPlayerTarget())}) {
        if (!target)
            continue;
        const float aside =
            std::remainder(Yaw(target->GetPosition() - camera) - Yaw(lookAt - camera), 360.0f);
        const float turn = aside - std::clamp(aside, -halfWidth, halfWidth);
        lookAt = camera + Quaternion(zaxis, DegToRad(turn)) * (lookAt - camera);
    }
    // It also looks down as far as the player needs it. For one who lies on the ground it does so only a
    // little: he may have been thrown right below it.
    const auto pitchTo = [&](const Vector& point) {
        return std::atan2(point.z - camera.z, FlatDistance(point, camera));
    };
    const auto lookDownTo = [&](const Vector& point, float steepest) {
        const float needed =
            pitchTo(point) + DegToRad(m_pObject->AsCZypCamera()->GetViewAngle() * HalfHeightShare);
        lookAt.z = std::min(lookAt.z,
                            camera.z + std::tan(std::max(needed, steepest)) * FlatDistance(lookAt, camera));
    };
    if (CPlayerCreature* player = GetPlayerTarget()) {
        lookDownTo(CCombatMoveCamera::GetCameraHookPosition(player), -HalfTurn / 2);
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
