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

// Nearer to a fighter than this, the camera would pass over him.
constexpr float LeastClearance = 2.2f;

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
    m_fLastLine.reset();
}

// The fighters' line turns beneath the view, which stays as it is.
void CCameraCombat::UpdateAngle(const CPlayerCreature& player) {
    m_fLine = Yaw(GetFacing(player));
    m_fAngle = std::remainder(m_fView - m_fLine, 360.0f);
}

// A player who walks round his foe on the far side is soon on the near one. A view that turned with him would keep him
// where he is in the picture.
bool CCameraCombat::ComesRoundHimself(float dt) {
    constexpr float FarSide = 90, Brisk = 40; // the second in degrees per second
    constexpr float ChangePerSecond = 6;
    if (!m_fLastLine)
        m_fCircling = 0;
    const float turned = std::remainder(m_fLine - m_fLastLine.value_or(m_fLine), 360.0f);
    m_fLastLine = m_fLine;
    m_fCircling += (turned - m_fCircling * dt) * ChangePerSecond;
    return std::abs(m_fAngle) > FarSide && std::abs(m_fCircling) > Brisk;
}

// A choice stands for a while, and the player isn't turned about while he evades or is thrown, unless a fighter is
// out of sight or a wall presses the camera against the player.
void CCameraCombat::ChooseDirection(float dt, const CPlayerCreature& player, const Framing& framing) {
    constexpr float Lasting = 1, AfterThrow = 0.2f; // in seconds
    constexpr float NewDirection = 15, LittleRoom = 2.5f;
    const Vector place = GetReachablePlace(player, framing, m_fAngle);
    const bool lacksRoom = FlatDistance(place, player.GetPosition()) < LittleRoom;
    const float least = GetAngleRange(player).least;
    m_fCoversFoe = std::abs(m_fAngle) < least ? m_fCoversFoe + dt : 0;
    m_fChoiceStands -= dt;
    if (ComesRoundHimself(dt) && !lacksRoom && SeesBothFrom(place, m_fView)) {
        m_fDirection = m_fView;
        return;
    }
    if (player.GetStatus(Status::Evading) || player.GetStatus(Status::KnockedBack))
        m_fChoiceStands = std::max(m_fChoiceStands, AfterThrow);
    if (m_fChoiceStands > 0 && !lacksRoom && SeesBothFrom(place, m_fView)) {
        // The fighters may have moved so that the way no longer leads to anything better.
        const float chosen = std::remainder(m_fDirection - m_fLine, 360.0f);
        if (m_fTurning != 0 &&
            GetFlaws(player, framing, m_fAngle, place) <=
                GetFlaws(player, framing, chosen, GetReachablePlace(player, framing, chosen)))
            m_fDirection = m_fView;
        return;
    }
    const float way = FindWay(player, framing), direction = m_fView + way;
    // The camera has come to the side that a move has asked for, or as far round as there is room.
    if (way == 0)
        m_fChosenSide = 0;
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
    const float room = FlatDistance(place, player.GetPosition());
    float flaws = std::max(enough - room, 0.0f) * NoRoom +
                  std::clamp((aside - greatest) * PerDegree, 0.0f, BeforePlayer);
    if (m_fCoversFoe >= Patience || m_fChosenSide != 0)
        flaws += std::max(least - aside, 0.0f) * PerDegree;
    if (angle * m_fChosenSide < 0)
        flaws += OtherSide;
    return SeesBothFrom(place, m_fLine + angle) ? flaws : flaws + FoeUnseen;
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
    const CGameObject* foe = GetOtherTarget();
    const float distance = foe ? std::max(DistanceBetween(player, *foe), Touching) : ArmsLength;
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
// equally far from the picture's middle.
Vector CCameraCombat::GetPlaceAround(const CPlayerCreature& player, const Framing& framing,
                                     float angle) const {
    constexpr float BeyondFoe = 4;
    const Vector sight = Rotate2D(GetFacing(player), angle), right = cross(sight, zaxis);
    const CGameObject* foe = GetOtherTarget();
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
