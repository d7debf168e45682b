/*
 * Carries the camera to a destination over a fixed time while turning it towards a look target.
 * Activate sets up the destination, the duration and the curve, or jumps at once. Control then
 * runs each frame: Advance moves the camera and sets the look target, and PointToTarget turns the
 * camera to it. The move is handed out in shares, so the destination can shift with the followed
 * object during the blend. Activate reads the camera types from the transition manager, which must
 * hold them by then. The blend ends when its time is up, or earlier if the camera is far from the
 * player and MustArrive allows it.
 */
#include "game/cameras/CCameraTransition.h"

#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/cameras/CCameraParameters.h"
#include "game/cameras/CCameraTrackFollower.h"
#include "game/cameras/Pointer.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

// In seconds.
constexpr float UsualDuration = 0.3f;
constexpr float CombatDuration = 1;

constexpr float AlreadyThere = 0.0001f;
// The next camera takes over as soon as this one is so far from the player.
constexpr float HandOverDistance = 4;
// On its way into the player's head, the camera doesn't show the player from nearer than this.
constexpr float HidePlayerWithin = 1;

// The share of the move that is done after this share of the time.
float Progress(CCameraTransition::BlendMode mode, float time) {
    // The curves have to run from 0 to 1, as GetBlendFactor hands out their differences and these
    // must add up to the whole move. Halfway through the time, QuadraticIn has done 0.25 of it and
    // SquareRootOut about 0.71.
    switch (mode) {
    case CCameraTransition::BlendMode::SineOut:
        return std::sin(time * HalfTurn / 2);
    case CCameraTransition::BlendMode::QuadraticIn:
        return time * time;
    case CCameraTransition::BlendMode::SquareRootOut:
        return std::sqrt(time);
    default:
        // Linear ends up here, and so does a number from the parameters that names no mode.
        return time;
    }
}

Vector ProjectedOnto(CBezierTrack& track, const Vector& point) {
    Vector projected;
    return track.ProjectPointToCurve(point, projected, 0);
}

} // namespace

CCameraTransition::CCameraTransition(CZypObject* camera, CZypObject* followed)
    : CFollowingCamera(camera, followed, CameraType::Transition) {}

void CCameraTransition::Activate(const Vector& destination, const CCameraParameters* parameters,
                                 const Vector& previousLook, CZypObject* camera, CZypObject* followed) {
    m_pObject = camera;
    SetFollowedObject(followed);
    // A jump keeps the parameters and the track of the blend before.
    if (!parameters || magnitude(camera->GetPosition() - destination) < AlreadyThere) {
        JumpTo(destination);
        return;
    }
    m_pParameters = parameters;
    // GetLookPoint adds this height, so it is set before the first call below.
    m_fTargetOffset = parameters->m_fCamTargetOffset;
    // Null stands for a free move. MoveDestination, MustArrive and Advance all branch on it.
    m_pTrack = m_pTransitionManager->m_nCurrentType == CameraType::Track ? parameters->m_pBezierTrack.get()
                                                                         : nullptr;
    m_vDestination = m_pTrack ? destination + m_pTrack->m_vCamPathOffset : destination;
    ChooseBlend();

    m_vLookTarget = m_vLastLook = followed ? GetLookPoint() : previousLook;
    // The look point equals m_vLastLook here, so a free destination stays put. On a track that
    // isn't stationary, this puts the destination on the track before m_vMove is measured.
    MoveDestination(m_vLookTarget);
    m_vMove = m_vDestination - camera->GetPosition();
    m_vLookDelta = m_pTrack && m_pTrack->m_nCamTargetType
                       ? ProjectedOnto(*m_pTrack, m_vLookTarget) - m_vLookTarget
                       : m_vLookTarget - previousLook;
    m_fElapsed = 0;
    m_bTransitioning = true;
}

void CCameraTransition::ChooseBlend() {
    using enum CameraType;
    const CameraType current = m_pTransitionManager->m_nCurrentType;
    const CameraType previous = m_pTransitionManager->m_nPreviousType;
    // The parameters' own time counts only on the way to a track or exploration camera. It must be
    // above zero, because GetBlendFactor divides by it.
    if (m_pParameters->m_fCamTransTime > 0 && !m_bHeadCamera &&
        (current == Track || current == Exploration)) {
        m_nBlendMode = static_cast<BlendMode>(m_pParameters->m_anCamTransitions[0]);
        m_fDuration = m_pParameters->m_fCamTransTime;
        return;
    }
    const auto involves = [&](CameraType type) { return current == type || previous == type; };
    m_nBlendMode = BlendMode::SineOut;
    // Combat to exploration takes 1 second if the parameters give no time, and combat to first
    // person 0.3.
    m_fDuration = involves(Combat) && !involves(FirstPerson) ? CombatDuration : UsualDuration;
}

void CCameraTransition::JumpTo(const Vector& destination) {
    m_pObject->SetPosition(destination);
    Deactivate();
}

void CCameraTransition::MoveDestination(const Vector& look) {
    // m_vLastLook is renewed before any return, so that each call measures from the one before. A
    // look point that goes from x = 2 to x = 2.5 takes a free destination 0.5 along.
    const Vector moved = look - std::exchange(m_vLastLook, look);
    if (!m_pFollowed)
        return;
    if (!m_pTrack)
        m_vDestination += moved;
    else if (!m_pTrack->m_bCamStationary)
        m_vDestination =
            m_pTransitionManager->m_pTrackFollower->GetCameraPointOnTrack(GetHookPosition(), m_vDestination);
}

// Needs a player. Control asks only when farOff is set, which implies one.
bool CCameraTransition::MustArrive() const {
    // A fight has a camera of its own, and doesn't wait.
    if (Player()->IsInCombatMode())
        return false;
    using enum CameraType;
    const CameraType from = m_pTransitionManager->m_nPreviousType;
    // The camera of a stationary track would never go the rest of the way by itself. That of any other would jump
    // there, as it may only after a scene.
    if (m_pTrack)
        return m_pTrack->m_bCamStationary || from != Cutscene;
    return from == Track && m_pTransitionManager->m_nCurrentType == Exploration;
}

void CCameraTransition::Deactivate() {
    m_bTransitioning = m_bHeadCamera = false;
}

Vector CCameraTransition::GetLookPoint() const {
    return m_pFollowed ? GetHookPosition() + zaxis * m_fTargetOffset : m_vLookTarget;
}

float CCameraTransition::GetBlendFactor(float dt) {
    // The clamp makes the last step give just what is left. With a linear blend of 0.3 seconds, a
    // step of 0.2 from 0.2 gives a third, and later steps give 0.
    const auto done = [&] { return Progress(m_nBlendMode, std::min(m_fElapsed / m_fDuration, 1.0f)); };
    const float before = done();
    m_fElapsed += dt;
    return done() - before;
}

int CCameraTransition::Control(float dt) {
    HidePointerInPlayUnlessUp({});
    if (!m_pParameters || !m_pObject)
        return 0;
    const Vector look = GetLookPoint();
    if (m_bHeadCamera && m_pFollowed && FlatDistance(m_pObject->GetPosition(), look) < HidePlayerWithin &&
        m_pFollowed->GetModAlpha() > 0)
        m_pFollowed->SetModAlpha(0);
    if (!m_bTransitioning)
        return 1;

    // The move comes first, since PointToTarget aims from the new position at the look target that
    // Advance sets.
    Advance(dt, look);
    PointToTarget(dt);
    if (m_pTransitionManager->m_nCurrentType == CameraType::Exploration)
        m_pTransitionManager->m_pKingdomCamera->LookPastWalls();
    const bool farOff =
        Player() && magnitude(m_pObject->GetPosition() - Player()->GetPosition()) > HandOverDistance;
    if (m_fElapsed >= m_fDuration || (farOff && !MustArrive()))
        Deactivate();
    return 1;
}

void CCameraTransition::Advance(float dt, const Vector& look) {
    const float share = GetBlendFactor(dt);
    // The blend keeps up with a player who moves meanwhile.
    const Vector before = m_vDestination;
    MoveDestination(look);
    // The destination's shift is added in full, and m_vMove by its share: with a move of 4, a
    // share of 0.25 and a shift of 0.5, the camera goes 1.5. The last step sets the destination
    // itself, which leaves no rounding error.
    m_pObject->SetPosition(m_fElapsed >= m_fDuration
                               ? m_vDestination
                               : m_pObject->GetPosition() + m_vMove * share + m_vDestination - before);

    m_vLookTarget = m_pFollowed ? look + zaxis * m_fTargetOffset : look;
    if (m_pTrack && m_pTrack->m_nCamTargetType)
        m_vLookTarget = ProjectedOnto(*m_pTrack, m_vLookTarget) + m_vLookDelta * share;
}

void CCameraTransition::PointToTarget(float dt) {
    if (!m_pObject)
        return;
    // The look target isn't used here: the camera takes the player's yaw and stays level.
    if (m_bHeadCamera && Player()) {
        m_pObject->SetOrientation(YawPitchRoll(Yaw(Player()->GetOrientation()), LevelPitch, 0));
        return;
    }
    constexpr float HalvingsPerSecond = 1000; // of what is left to turn
    const Quaternion aim =
        CZypCamera::GetLookAtOrientation(normalize(m_vLookTarget - m_pObject->GetPosition()), zaxis);
    // The share depends on the time, not on the number of frames: 0.001 seconds turn it half of
    // the way, and a frame of a sixtieth nearly all of it.
    m_pObject->SetOrientation(
        slerp(m_pObject->GetOrientation(), aim, 1 - std::pow(0.5f, HalvingsPerSecond * dt)));
    if (m_pFollowed && m_pFollowed->GetScene())
        FocusSceneOnFollowed();
    else if (Player() && m_pObject->GetScene())
        m_pObject->GetScene()->SetSceneFocus(Player()->GetPosition());
}
