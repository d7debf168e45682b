// The combat camera's targets and behaviours, and where it stands and looks.

#include "game/cameras/CCameraCombat.h"

#include "core/base/CExoDebug.h"
#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/cameras/Pointer.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/CXbInput.h"

#include <algorithm>

namespace {

// Column numbers in the camera moves table, whose row is the behaviour's own enum value.
// `SetBehaviorParameters` is the reader here, so numbers and table have to change together.
enum class MoveColumn {
    FollowPlayer = 1,
    DistanceFactor = 2,
    HeightFactor = 3,
    LookHeightFactor = 4,
    Angle = 5,
    OtherSide = 6,
    Reaim = 7,
    Snap = 8,
};

// Handed to the move camera with its changed flag; each marked change of targets starts the count
// again.
constexpr int NewTargetsFrames = 60;
// The share of the remaining gap closed by each call of `AdjustCameraFocusFactors`: from 1 toward
// 2 a factor goes 1.25, 1.4375 and so on.
constexpr float FactorBlendRate = 0.25f;

// The base of `m_fMinDistance`, before the personal space of both targets is added.
constexpr float LeastDistanceToFighters = 2;
constexpr float NearestDistance = 5;
constexpr float FarthestDistance = 20;
// Added above the fighters' rectangle during play; `GetCameraPosition` frames without it.
constexpr float Headroom = 0.75f;
// Keeps the camera farther from the look-at point than the rectangle's base is long.
constexpr float Margin = 0.6f;
// From this height above the player's feet the camera looks for a place with a free view, over crates and low walls.
constexpr float OverLowWalls = 3.75f;
// The rectangle's width takes this share of the view angle to either side, and its look-at height 18 degrees.
constexpr float WidthShare = 0.3f;
// The tangent of those 18 degrees: a look-at height of 1 needs a distance of about 3.08.
constexpr float HeightTangent = 0.32492f;

// Of a fight in which no move and no effect asks for another.
CombatCameraBehavior GetUsualBehavior() {
    // Focus mode is asked first, so it wins over a transformed player.
    if (App().IsInFocusMode())
        return CombatCameraBehavior::FocusMode;
    return Player() && Player()->GetStatus(Status::Transformed) ? CombatCameraBehavior::Transformed
                                                                : CombatCameraBehavior::Default;
}

} // namespace

// Loads the factors with a reload, so that the saved ones hold table values before a remembered
// behaviour first falls back on them.
CCameraCombat::CCameraCombat(CZypObject* camera, CObjectId target1, CObjectId target2)
    : CBehaviourCamera(camera, CameraType::Combat) {
    SetTargets(target1, target2, true);
    TakeBehaviorFactors();
}

// Gives the player his controls back, in case they are still disabled when the camera goes.
CCameraCombat::~CCameraCombat() {
    if (Player() && Player()->m_pPlayerControl)
        Player()->m_pPlayerControl->SetEnabled(true);
}

// Starts the camera afresh. The behaviour is written directly and its factors are loaded in any
// case, because `SetCombatCameraBehavior` does nothing when the behaviour stays the same.
void CCameraCombat::Activate() {
    m_moveCamera.m_nBehavior = GetUsualBehavior();
    // Makes the next `SetCameraPosition` start from the view the camera has then.
    m_bReset = true;
    TakeBehaviorFactors();
    if (Player() && m_pObject)
        LookTo(Yaw(Player()->GetPosition() - m_pObject->GetPosition()));
    m_bPushedIn = m_bClipped = m_bOrbitReleased = false;
    m_fChosenSide = 0;
    m_fUneasy = Patience; // The fight begins with a good view.
    m_fOrbitFactor = m_fOrbitRadius = 0;
    m_vVelocity = {};
    m_vLastClip.reset();
    m_vGoal.reset();
}

// --- Targets

CGameObject* CCameraCombat::GetTarget1() const {
    return FindObject(m_oidTarget1);
}

CGameObject* CCameraCombat::GetTarget2() const {
    return FindObject(m_oidTarget2);
}

CPlayerCreature* CCameraCombat::GetPlayerTarget() const {
    CPlayerCreature* player = Player();
    return player && (player->GetId() == m_oidTarget1 || player->GetId() == m_oidTarget2) ? player : nullptr;
}

// When the player is neither of the two, this is the first target.
CGameObject* CCameraCombat::GetOtherTarget() const {
    return Player() && Player()->GetId() == m_oidTarget1 ? GetTarget2() : GetTarget1();
}

// The change is marked only for a pair of valid ids; with one of them empty the targets are still
// replaced.
void CCameraCombat::SetTargets(CObjectId target1, CObjectId target2, bool markChanged) {
    if (markChanged && target1.IsValid() && target2.IsValid()) {
        m_moveCamera.m_bTargetsChanged = true;
        m_moveCamera.m_nTargetsChangedFrames = NewTargetsFrames;
    }
    // Has to be compared before the ids are overwritten below. The flag lets a paused view move to
    // the new foe.
    if (App().m_bCombatPaused && target2 != m_oidTarget2)
        m_bChosenInPause = true;
    m_oidTarget1 = target1;
    m_oidTarget2 = target2;
}

bool CCameraCombat::IsPlayerDoingCombatMove(CPlayerCreature* player) {
    // A body model outside the view volume rules the move out; a player without a body model is
    // judged by his animation alone.
    if (!player || !player->m_pCombatAnimation ||
        (player->GetBodyModel() && !player->GetBodyModel()->IsInViewVolume()))
        return false;
    return player->m_pCombatAnimation->IsAnimationPlaying() && !player->GetStatus(Status::Evading) &&
           !player->GetStatus(Status::KnockedBack);
}

// --- Behaviours

void CCameraCombat::SetCombatCameraBehavior(CombatCameraBehavior behavior, bool reload) {
    // Resolved before the comparison below, so that asking for the default during focus mode
    // doesn't count as a change.
    if (behavior == CombatCameraBehavior::Default)
        behavior = GetUsualBehavior();
    // `std::exchange` gives the old behaviour. If it is the same one, nothing is loaded, even with
    // `reload`.
    if (std::exchange(m_moveCamera.m_nBehavior, behavior) != behavior)
        SetBehaviorParameters(reload);
}

// The camera comes back to these as it left them.
bool CCameraCombat::IsBehaviorRemembered() const {
    const CombatCameraBehavior behavior = m_moveCamera.m_nBehavior;
    return behavior == CombatCameraBehavior::Default || behavior == CombatCameraBehavior::SecondDefault ||
           behavior == CombatCameraBehavior::ThirdDefault;
}

// The others last, and leave the player to fight as he likes.
bool CCameraCombat::IsBehaviorOfMove() const {
    const CombatCameraBehavior behavior = m_moveCamera.m_nBehavior;
    // Decided by exclusion: a behaviour that isn't named here or in `IsBehaviorRemembered` counts
    // as one of a move.
    return !IsBehaviorRemembered() && behavior != CombatCameraBehavior::FocusMode &&
           behavior != CombatCameraBehavior::Transformed && behavior != CombatCameraBehavior::OneTarget;
}

void CCameraCombat::SetBehaviorParameters(bool reload) {
    const TableRow row(g_pRules->m_tables.GetCamMoveBehaviorTable(),
                       static_cast<int>(m_moveCamera.m_nBehavior));
    const bool remembered = IsBehaviorRemembered();
    m_fDistanceFactor = row.Float(MoveColumn::DistanceFactor);
    m_fHeightFactor = row.Float(MoveColumn::HeightFactor);
    m_fLookHeightFactor = row.Float(MoveColumn::LookHeightFactor);
    // With `reload` the table's values become the saved ones. Without it a remembered behaviour
    // takes back the saved distance and height, and all remembered behaviours share that one pair.
    // The look-at height comes from the table in either case.
    if (remembered && reload) {
        m_fSavedDistanceFactor = m_fDistanceFactor;
        m_fSavedHeightFactor = m_fHeightFactor;
    } else if (remembered) {
        m_fDistanceFactor = m_fSavedDistanceFactor;
        m_fHeightFactor = m_fSavedHeightFactor;
    }

    m_bReaims = row.Int(MoveColumn::Reaim) != 0;
    // A behaviour that reaims ignores the angle column. Otherwise the sign is dropped and the size
    // capped, so -120 gives 90; the side is chosen separately below.
    const float angle = m_bReaims ? 0 : std::min(std::abs(row.Float(MoveColumn::Angle)), 90.0f);
    m_bAngleToBehavior = angle != 0 && IsBehaviorOfMove();
    // A row without an angle leaves the previous one standing.
    if (angle != 0)
        m_fBehaviorAngle = angle;
    // Picks the side opposite to the present angle: from -20 the sign becomes 1, and from 20 or 0
    // it becomes -1.
    if (m_moveCamera.m_nBehavior == CombatCameraBehavior::AlternatingSides ||
        (angle != 0 && row.Int(MoveColumn::OtherSide)))
        m_fChosenSide = m_fAngle < 0 ? 1 : -1;
    if (HasWish())
        m_fUneasy = 0; // The camera stays a little longer than the move lasts.
    // A cut instead of a turn. The chosen side decides the sign, or the present side if none is
    // chosen: with the line at 30, an angle of 40 and side -1, the view jumps to -10.
    if (angle != 0 && row.Int(MoveColumn::Snap))
        LookTo(m_fLine + std::copysign(angle, m_fChosenSide != 0 ? m_fChosenSide : m_fAngle));
    m_moveCamera.m_bFollowPlayer = row.Int(MoveColumn::FollowPlayer) != 0;
}

// Jumps to the behaviour's factors, where `AdjustCameraFocusFactors` would blend toward them.
void CCameraCombat::TakeBehaviorFactors() {
    SetBehaviorParameters(true);
    m_fCurDistanceFactor = m_fDistanceFactor;
    m_fCurHeightFactor = m_fHeightFactor;
    m_fCurLookHeightFactor = m_fLookHeightFactor;
}

// With a wall close behind him, the player is seen from above, so that he doesn't hide the fight.
void CCameraCombat::AdjustCameraFocusFactors() {
    constexpr float PushedInHeight = 1.8f, PushedInLookHeight = 0.9f;
    const auto approach = [](float& factor, float aim) { factor += FactorBlendRate * (aim - factor); };
    // A move that is to be seen from its own angle keeps its own heights, even with a wall close
    // behind.
    const bool close = m_bPushedIn && !m_bAngleToBehavior;
    approach(m_fCurDistanceFactor, m_fDistanceFactor);
    approach(m_fCurHeightFactor, close ? PushedInHeight : m_fHeightFactor);
    approach(m_fCurLookHeightFactor, close ? PushedInLookHeight : m_fLookHeightFactor);
}

// --- Placement

int CCameraCombat::Control(float dt) {
    // Comes before the check for targets, so the shake goes on without them.
    UpdateShake(dt);
    // One valid id is enough to go on; 0 tells that the camera did nothing.
    if (!m_oidTarget1.IsValid() && !m_oidTarget2.IsValid())
        return 0;
    HidePointerInPlayUnlessUp({Panel::InGameLoop});
    if (CPlayerCreature* player = Player(); player && m_pObject) {
        // The fight would leave the picture on a slow machine otherwise.
        const int steps = std::max(g_usualFrames, 1);
        // The frame is cut into equal steps: 0.1 seconds with three steps gives three of about
        // 0.033. Rates that are per call, such as `FactorBlendRate`, therefore apply once a step.
        for (int step = 0; step < steps; ++step)
            SetCameraPosition(dt / static_cast<float>(steps), *player);
    }
    return 1;
}

void CCameraCombat::SetMemberVariables(CPlayerCreature& player) {
    m_fMinDistance = LeastDistanceToFighters;
    // With personal spaces of 0.5 and 0.7 the least distance is 2 + 0.5 + 0.7 = 3.2. If either
    // target is gone, it stays at 2.
    if (GetTarget1() && GetTarget2())
        m_fMinDistance += GetTarget1()->GetPersonalSpace() + GetTarget2()->GetPersonalSpace();
    m_fPlayerDistance =
        FlatDistance(m_pObject->GetPosition(), CCombatMoveCamera::GetCameraHookPosition(&player));

    // The picture is the player's alone while he runs to his foe. He may be called off, and keep the foe.
    CObjectId& other = m_oidTarget1 == player.GetId() ? m_oidTarget2 : m_oidTarget1;
    // `other` refers to the id itself, so these lines change the targets. They bypass
    // `SetTargets`, and so don't mark the pair as changed. After the walk-off the empty id is
    // filled from the targeting system.
    if (player.GetStatus(Status::CombatWalkOff))
        other = CObjectId();
    else if (!other.IsValid())
        other = player.m_TargetingSystem->GetMainCombatTarget();
}

// One step of the camera: bring the targets up to date, let the orbit go first, then choose a
// direction, turn the view, find the place and look from there. The later parts use the angle,
// factors and framing of the earlier ones.
void CCameraCombat::SetCameraPosition(float dt, CPlayerCreature& player) {
    SetMemberVariables(player);
    // Cleared first, so that no early return leaves an old goal behind.
    m_vGoal.reset();
    if (m_bReset)
        TakeOverView(player);
    // The choice counts until the pause ends.
    m_bChosenInPause = m_bChosenInPause && App().m_bCombatPaused;
    const bool rests = App().m_bCombatPaused && !m_bReset && !m_bChosenInPause;
    // The orbit stands first in the condition, so the player can turn the camera even while a
    // paused view rests.
    if (AdjustOrbitAngle(App().m_pInput->m_combat.GetTriggers(), player) || rests)
        return;
    // Kept because `UpdateAngle` changes it and `ChooseDirection` needs both values.
    const float angleBefore = m_fAngle;
    UpdateAngle(player);
    AdjustCameraFocusFactors();
    const Framing framing = Frame(m_moveCamera.GetCameraRectangle(), Headroom);
    // After an orbit the camera stays where the player left it until the fighters' rectangle
    // moves.
    if (m_bOrbitReleased && !m_bRectangleMoved)
        return;
    m_bOrbitReleased = false;

    ChooseDirection(dt, player, framing, angleBefore);
    TurnView(dt, player);
    // The goal is taken at the angle the view is turning to, the place below at the angle it has
    // now.
    m_vGoal = GetReachablePlace(player, framing, m_fDirection - m_fLine);
    Vector position = ClipCamera(GetPlaceAround(player, framing, m_fAngle), framing.clipFrom);
    CreatureHitCheck(position);
    // In a walk-off without a combat move the camera is set on its place at once, without spring
    // or speed limit.
    if (!player.GetStatus(Status::CombatWalkOff) || IsPlayerDoingCombatMove(&player))
        position = GoTo(position, dt, player, framing.clipFrom);
    m_pObject->SetPosition(position);
    SetCameraOrientation(position, framing.lookAt, dt, player);
    // Cleared only when the camera has been placed. After an early return the next step takes over
    // the view again.
    m_bReset = false;
}

// The blend into the fight hands over on its way, and the view goes on from there.
void CCameraCombat::TakeOverView(const CPlayerCreature& player) {
    const Vector eye = m_pObject->GetPosition(), look = m_pObject->AsCZypCamera()->GetLookDir();
    // An angle set by the combat area comes before the direction in which the camera happens to
    // look.
    if (!TakeAngleOfArea(player))
        m_fView = Yaw(look);
    m_fPitch = Pitch(look);
    // A point on the present line of sight, as far away as the player, so that the smoothing
    // begins with what is already seen.
    m_vSmoothedLookAt = eye + look * magnitude(player.GetPosition() - eye);
}

// A spring draws the camera to its place. The player stays in the picture, and walls turn it aside.
Vector CCameraCombat::GoTo(const Vector& place, float dt, const CPlayerCreature& player,
                           const Vector& reference) {
    // The damping is twice the root of the stiffness, which is critical for a spring of unit mass:
    // it settles without swinging.
    constexpr float Stiffness = 49, Damping = 14;
    constexpr float Fastest = 14; // in metres per second; beyond, the picture would seem cut
    const Vector from = m_pObject->GetPosition();
    const Vector drawn = InterpolatePosition(dt, place, Stiffness, Damping);
    Vector position = KeepClear(KeepPlayerInView(drawn, player), reference);
    // Comes last and so bounds the corrections too. At 0.02 seconds the limit is 0.28 metres, and
    // a way of 0.7 is cut to 0.4 of itself.
    if (const float way = magnitude(position - from); way > Fastest * dt)
        position = from + (position - from) * (Fastest * dt / way);
    // The spring's speed is replaced by that of the way really gone; otherwise it would keep
    // pushing against the wall or the limit.
    if (position != drawn && dt > 0)
        m_vVelocity = (position - from) / dt;
    return position;
}

// Runs the same steps as a frame, but without spring and headroom, and leaves the camera object
// where it is. It does change the view, the angle and the blended factors. Without a player or
// camera object both results stay untouched.
void CCameraCombat::GetCameraPosition(Vector& position, Vector& lookAt) {
    CPlayerCreature* player = Player();
    if (!player || !m_pObject)
        return;
    SetMemberVariables(*player);
    UpdateAngle(*player);
    AdjustCameraFocusFactors();
    const Framing framing = Frame(m_moveCamera.GetCameraRectangle(), 0);
    const std::optional<float> wanted = TakeAngleOfArea(*player);
    LookTo(wanted ? m_fLine + *wanted : m_fView + FindWay(*player, framing));
    // Once more, because `LookTo` has changed the view and the place below is taken from the
    // angle.
    UpdateAngle(*player);
    position = ClipCamera(GetPlaceAround(*player, framing, m_fAngle), framing.clipFrom);
    lookAt = LookDownToFighters(position, framing.lookAt);
}

// Corners 0 and 3 are the ends of the base, with 1 and 2 above them. The distance is the greater
// of what width and look-at height need, times the distance factor.
CCameraCombat::Framing CCameraCombat::Frame(const CCombatMoveCamera::Rectangle& corners,
                                            float headroom) const {
    Framing framing;
    const Vector base = corners[3] - corners[0];
    // The mean of both sides: 1.8 and 2.2 with a headroom of 0.75 give 2.75.
    framing.height = (corners[1].z - corners[0].z + corners[2].z - corners[3].z) / 2 + headroom;
    const float lookHeight = m_fCurLookHeightFactor * framing.height;
    framing.lookAt = framing.clipFrom = corners[0] + base / 2 + zaxis * lookHeight;
    if (CPlayerCreature* player = GetPlayerTarget())
        framing.clipFrom = Flat(CCombatMoveCamera::GetCameraHookPosition(player)) +
                           zaxis * std::max(framing.lookAt.z, player->GetPosition().z + OverLowWalls);

    // With a view angle of 60 degrees, a base of 4 needs 2 / tan(18°), about 6.2. A look-at height
    // of 1.5 needs only 4.6, so the width decides, and a factor of 1.2 makes it 7.4.
    const float viewAngle = DegToRad(m_pObject->AsCZypCamera()->GetViewAngle());
    float forWidth = 0;
    if (viewAngle > 0)
        forWidth = magnitude(Flat(base)) / 2 / std::tan(viewAngle * WidthShare);
    else
        CExoDebug::Assert(__LINE__, __FILE__, "The combat camera has no view angle");
    const float distance = std::max(m_fCurDistanceFactor * std::max(forWidth, lookHeight / HeightTangent),
                                    Margin + magnitude(base));
    // The clamp comes last and outranks the margin: a base of 25 asks for at least 25.6 and gets
    // 20.
    framing.distance = std::clamp(distance, NearestDistance, FarthestDistance);
    return framing;
}

Vector CCameraCombat::Raised(Vector position, const Framing& framing) const {
    position.z = CheckHeight(position) + m_fCurHeightFactor * framing.height;
    return position;
}

// The position's height, kept within reach of the ground on which the fighters stand.
float CCameraCombat::CheckHeight(const Vector& position) const {
    // The first target's ground is taken, or the second's when the first is gone.
    const CGameObject* reference = GetTarget1() ? GetTarget1() : GetTarget2();
    const std::optional<float> ground = reference ? FindGroundUnder(reference->GetPosition()) : std::nullopt;
    if (!ground)
        return position.z;
    // With ground at 10 and a greatest height of 3, a position at 8.5 is lifted to 10, one at 9.5
    // stays, and one at 14 comes down to 13.
    return position.z < *ground - 1 ? *ground : std::min(position.z, *ground + m_fMaxHeightAboveGround);
}

// The next foe may be chosen right below the camera or behind it.
float CCameraCombat::LimitPitch(float wanted, float dt) {
    constexpr float Fastest = 90; // in degrees per second
    // Without a last pitch the wanted one is taken at once.
    const float last = m_fPitch.value_or(wanted);
    // At 0.02 seconds the pitch moves by 1.8 degrees at most.
    m_fPitch = std::clamp(wanted, last - Fastest * dt, last + Fastest * dt);
    return *m_fPitch;
}

void CCameraCombat::SetCameraOrientation(const Vector& position, const Vector& lookAt, float dt,
                                         CPlayerCreature& player) {
    // The slerp weight follows from the time: 0.01 seconds turns half of the rest, 0.02 three
    // quarters. Two short steps thus turn as far as one long one.
    constexpr float HalvingsPerSecond = 100; // of what is left to turn
    constexpr float OrbitRate = 0.05f, RestingRate = 0.15f, MovingRate = 0.25f;
    const bool moves =
        player.GetStatus(Status::Evading) || player.GetStatus(Status::KnockedBack) || player.IsMoving();
    const bool turnedByPlayer = m_fOrbitFactor > 1;
    m_vSmoothedLookAt += (lookAt - m_vSmoothedLookAt) * (turnedByPlayer ? OrbitRate
                                                         : moves        ? MovingRate
                                                                        : RestingRate);
    if (CZypScene* scene = m_pObject->GetScene())
        scene->SetSceneFocus(CCombatMoveCamera::GetCameraHookPosition(&player));
    // While the player turns the camera, his foe may leave the picture.
    const Vector seen = turnedByPlayer ? m_vSmoothedLookAt : LookDownToFighters(position, m_vSmoothedLookAt);
    // Forgotten on every call of an orbit, so the limit below doesn't hold the pitch back, and
    // starts from the orbit's last pitch afterwards.
    if (turnedByPlayer)
        m_fPitch.reset();
    const Vector sight = normalize(seen - position);
    const float pitch = LimitPitch(Pitch(sight), dt);
    // The shake is multiplied in after the aim, so it turns the camera about its own axes and
    // never enters the pitch that `LimitPitch` remembers.
    const Quaternion aim =
        CZypCamera::GetLookAtOrientation(YawPitchRoll(Yaw(sight), pitch, 0) * yaxis, zaxis) *
        YawPitchRoll(m_fShakeYaw, m_fShakePitch, 0);
    m_pObject->SetOrientation(
        normalize(slerp(m_pObject->GetOrientation(), aim, 1 - std::pow(0.5f, HalvingsPerSecond * dt))));
}
