#include "game/cameras/CCameraTransition.h"

#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/cameras/CCameraParameters.h"
#include "game/cameras/Pointer.h"
#include "game/cameras/SightLine.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

// In seconds.
constexpr float UsualDuration = 0.3f;
constexpr float LongDuration = 1; // to or from a fight, and back from a track

constexpr float AlreadyThere = 0.0001f;
// The next camera takes over as soon as this one is so far from the player.
constexpr float HandOverDistance = 4;
// On its way into the player's head, the camera doesn't show the player from nearer than this.
constexpr float HidePlayerWithin = 1;

// The share of the move that is done after this share of the time.
float Progress(CCameraTransition::BlendMode mode, float time) {
    switch (mode) {
    case CCameraTransition::BlendMode::SineOut:
        return std::sin(time * HalfTurn / 2);
    case CCameraTransition::BlendMode::QuadraticIn:
        return time * time;
    case CCameraTransition::BlendMode::SquareRootOut:
        return std::sqrt(time);
    default:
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
    if (!parameters || magnitude(camera->GetPosition() - destination) < AlreadyThere) {
        JumpTo(destination);
        return;
    }
    m_pParameters = parameters;
    m_fTargetOffset = parameters->m_fCamTargetOffset;
    m_pTrack = m_bHeadCamera ? nullptr : parameters->m_pBezierTrack.get();
    m_vDestination = m_pTrack ? destination + m_pTrack->m_vCamPathOffset : destination;
    ChooseBlend();

    m_vLookTarget = followed ? GetLookPoint() : previousLook;
    m_vMove = m_vDestination - camera->GetPosition();
    m_vLookDelta = m_pTrack && m_pTrack->m_nCamTargetType
                       ? ProjectedOnto(*m_pTrack, m_vLookTarget) - m_vLookTarget
                       : m_vLookTarget - previousLook;
    m_fElapsed = 0;
    m_bTransitioning = true;
    NotePlayersPlace();
    if (LeavesFight()) {
        const CGameObject* foe = m_pTransitionManager->m_pCombatCamera->GetOtherTarget();
        m_oidLastFoe = foe ? foe->GetId() : CObjectId();
    }
}

void CCameraTransition::ChooseBlend() {
    using enum CameraType;
    const CameraType current = m_pTransitionManager ? m_pTransitionManager->m_nCurrentType : None;
    const CameraType previous = m_pTransitionManager ? m_pTransitionManager->m_nPreviousType : None;
    if (m_pParameters->m_fCamTransTime > 0 && !m_bHeadCamera &&
        (current == Track || current == Exploration)) {
        m_nBlendMode = static_cast<BlendMode>(m_pParameters->m_anCamTransitions[0]);
        m_fDuration = m_pParameters->m_fCamTransTime;
        return;
    }
    const auto involves = [&](CameraType type) { return current == type || previous == type; };
    m_nBlendMode = BlendMode::SineOut;
    m_fDuration =
        (involves(Combat) && !involves(FirstPerson)) || LeavesTrack() ? LongDuration : UsualDuration;
}

void CCameraTransition::JumpTo(const Vector& destination) {
    m_pObject->SetPosition(destination);
    Deactivate();
}

void CCameraTransition::Deactivate() {
    m_bTransitioning = m_bHeadCamera = false;
    StopWatchingFoe();
}

Vector CCameraTransition::GetLookPoint() const {
    return m_pFollowed ? GetHookPosition() + zaxis * m_fTargetOffset : m_vLookTarget;
}

float CCameraTransition::GetBlendFactor(float dt) {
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
    // The fight's camera glides on from here by itself, also when another foe has come as the last one fell.
    const bool fightGoesOn = LeavesFight() && Player()->IsInCombatMode() && MainTargetOf(*Player());
    if (fightGoesOn || (EntersFight() && IsFarOff())) {
        Deactivate();
        return 1;
    }
    if (m_oidLastFoe && WatchLastFoe(dt))
        return 1;

    Advance(dt, look);
    PointToTarget(dt);
    if (m_fElapsed >= m_fDuration || (IsFarOff() && !MustArrive()))
        Deactivate();
    return 1;
}

bool CCameraTransition::IsFarOff() const {
    return Player() && magnitude(m_pObject->GetPosition() - Player()->GetPosition()) > HandOverDistance;
}

bool CCameraTransition::EndsBehindPlayer() const {
    return !m_pTrack && m_pTransitionManager &&
           m_pTransitionManager->m_nCurrentType == CameraType::Exploration;
}

// The exploring camera would go the rest of a long way in a moment, and that of a stationary track not at all.
bool CCameraTransition::MustArrive() const {
    return LeavesFight() || LeavesTrack() ||
           (m_pTrack && m_pTrack->m_bCamStationary && m_pTransitionManager &&
            m_pTransitionManager->m_nCurrentType == CameraType::Track);
}

bool CCameraTransition::EntersFight() const {
    return m_pTransitionManager && m_pTransitionManager->m_nCurrentType == CameraType::Combat;
}

bool CCameraTransition::LeavesFight() const {
    return m_pTransitionManager && m_pTransitionManager->HasLeftFight();
}

bool CCameraTransition::LeavesTrack() const {
    return m_pTransitionManager && m_pTransitionManager->m_nPreviousType == CameraType::Track &&
           m_pTransitionManager->m_nCurrentType == CameraType::Exploration;
}

// From behind the player nobody would see how his last foe falls. Then, or as soon as he is steered, he turns to where
// the view looks: so the exploring camera, which stands behind him, needn't turn, and he walks on into the picture.
// False once he has turned.
bool CCameraTransition::WatchLastFoe(float dt) {
    CPlayerCreature& player = *Player();
    const CCreature* foe = FindCreature(*m_oidLastFoe);
    // A blow, a leap or a throw moves him, too.
    const bool isCarried = player.m_pCombatAnimation && player.m_pCombatAnimation->IsAnimationPlaying();
    const bool isSteered = (player.IsMoving() || player.m_fStickX != 0) && !isCarried;
    const bool isFalling = foe && foe->GetStatus(Status::Dying);
    if ((isFalling && !isSteered) || !player.SetOrientation(GetViewDirection(), false)) {
        if (foe)
            m_pTransitionManager->m_pCombatCamera->ShowFall(*foe, dt);
        return true;
    }
    // The rest of his turn would follow after the cameras, and lead the view aside for a frame.
    player.UpdateOrientation();
    TakeUpExploring();
    StopWatchingFoe();
    return false;
}

void CCameraTransition::TakeUpExploring() {
    CCameraKingdom& next = *m_pTransitionManager->m_pKingdomCamera;
    next.Activate(m_pParameters, m_pObject, m_pFollowed, true);
    m_vDestination = next.GetCameraPosition(m_pObject->GetPosition(), true);
    m_vMove = m_vDestination - m_pObject->GetPosition();
    NotePlayersPlace();
}

void CCameraTransition::NotePlayersPlace() {
    m_vFollowedTo = GetLookPoint();
    m_fFollowedFacing = Player() ? Yaw(Player()->GetHeading()) : 0;
}

Vector CCameraTransition::GetViewDirection() const {
    return FlatDirection(m_pObject->AsCZypCamera()->GetLookDir());
}

void CCameraTransition::StopWatchingFoe() {
    if (std::exchange(m_oidLastFoe, std::nullopt))
        m_pTransitionManager->m_pCombatCamera->ResetAlpha();
}

void CCameraTransition::Advance(float dt, const Vector& look) {
    const float share = GetBlendFactor(dt);
    const float left = 1 - Progress(m_nBlendMode, std::min(m_fElapsed / m_fDuration, 1.0f));
    m_fPartOfRest = share > 0 ? share / (share + left) : 0;
    if (EndsBehindPlayer()) {
        GoWithPlayer(look);
    } else {
        // Without a track the blend keeps up with a player who moves meanwhile.
        const Vector move = m_pTrack ? m_vMove : m_vMove + (look - m_vLookTarget);
        const bool arrives = m_fElapsed >= m_fDuration && (!m_pTrack || m_pTrack->m_bCamStationary);
        m_pObject->SetPosition(arrives ? m_vDestination : m_pObject->GetPosition() + move * share);
    }

    m_vLookTarget = m_pFollowed ? look + zaxis * m_fTargetOffset : look;
    if (m_pTrack && m_pTrack->m_nCamTargetType)
        m_vLookTarget = ProjectedOnto(*m_pTrack, m_vLookTarget) + m_vLookDelta * share;
}

// The player may turn meanwhile, and run on, also past walls.
void CCameraTransition::GoWithPlayer(const Vector& look) {
    constexpr float HitRadius = 0.1f; // The exploring camera, which comes next, goes as near to walls.
    const Vector lastLook = m_vFollowedTo;
    const float lastFacing = m_fFollowedFacing;
    NotePlayersPlace();
    const Quaternion turn(zaxis, DegToRad(m_fFollowedFacing - lastFacing));
    m_vDestination = look + turn * (m_vDestination - lastLook);
    const Vector from = m_pObject->GetPosition() + look - lastLook;
    const Vector position = from + (m_vDestination - from) * m_fPartOfRest;
    m_pObject->SetPosition(FindWallOnLine(look, position, HitRadius).value_or(position));
}

// A fight's camera looks past the player to his foe, so the view turns no sooner than the camera gets to its place.
void CCameraTransition::TurnOnTheWay() {
    const Vector now = m_pObject->AsCZypCamera()->GetLookDir();
    const Vector aim = normalize(m_vLookTarget - m_vDestination);
    const float endPitch =
        EndsBehindPlayer() ? m_pTransitionManager->m_pKingdomCamera->m_fPitch - LevelPitch : Pitch(aim);
    const float yaw = Yaw(now) + std::remainder(Yaw(aim) - Yaw(now), 360.0f) * m_fPartOfRest;
    const float pitch = std::lerp(Pitch(now), endPitch, m_fPartOfRest);
    m_pObject->SetOrientation(CZypCamera::GetLookAtOrientation(YawPitchRoll(yaw, pitch, 0) * yaxis, zaxis));
}

void CCameraTransition::PointToTarget(float dt) {
    if (!m_pObject)
        return;
    if (m_bHeadCamera && Player()) {
        m_pObject->SetOrientation(YawPitchRoll(Yaw(Player()->GetOrientation()), LevelPitch, 0));
        return;
    }
    if (EndsBehindPlayer() || EntersFight()) {
        TurnOnTheWay();
    } else {
        constexpr float HalvingsPerSecond = 1000; // of what is left to turn
        const Quaternion aim =
            CZypCamera::GetLookAtOrientation(normalize(m_vLookTarget - m_pObject->GetPosition()), zaxis);
        m_pObject->SetOrientation(
            slerp(m_pObject->GetOrientation(), aim, 1 - std::pow(0.5f, HalvingsPerSecond * dt)));
    }
    if (m_pFollowed && m_pFollowed->GetScene())
        FocusSceneOnFollowed();
    else if (Player() && m_pObject->GetScene())
        m_pObject->GetScene()->SetSceneFocus(Player()->GetPosition());
}
