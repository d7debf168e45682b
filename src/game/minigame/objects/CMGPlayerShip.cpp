// How a ship is loaded, and how it moves in each of its states.

#include "game/minigame/objects/CMGPlayerShip.h"

#include "engine/objects/ObjectFlags.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/objects/Steering.h"
#include "game/minigame/panels/CPanelMGInGameStats.h"
#include "game/world/SavedFields.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

constexpr const char* GhostMaterial = "om_MGGhost";
// An invisible ship blinks ever faster, each time after this many times less than before.
constexpr float BlinkQuickening = 2.2f;

} // namespace

CMGPlayerShip::CMGPlayerShip(float rollLimit, float rollRate)
    : m_fRollLimit(rollLimit)
    , m_fRollRate(rollRate) {
    m_eSide = MGSide::Player;
    // The base Deactivate then only takes the model out of the scene, and Activate can use it
    // again for the next life.
    m_bDeleteModel = false;
}

bool CMGPlayerShip::Load(const SavedFields& record) {
    m_fSpeed = g_fMiniGameShipSpeedBase +
               static_cast<float>(record.Value<int32_t>("Speed")) * g_fMiniGameShipSpeedIncrement;
    m_nHitPoints = std::max(record.Value<int32_t>("MaxArmor"), 0);
    m_nBaseArmor = std::max(record.Value<int32_t>("BaseArmor"), 0);
    // With 1000 at most and a base of 600 this is 400, which leaves GetHealth at 600.
    m_nDamageTaken = m_nHitPoints - m_nBaseArmor;
    record.Read("InflictDamage", m_nCollisionDamage);
    m_WeaponStyle.Load(record.Value<CResRef>("WeaponStyle"));
    if (!LoadModel(record.Value<CResRef>("Model").GetResRefStr()))
        return false;
    Vector min, max;
    m_pModel->GetBoundingBox(min, max);
    m_fRadius = magnitude(max - min) / 2;
    return true;
}

bool CMGPlayerShip::LoadReticle(const CResRef& model) {
    m_pReticle.reset(NewCZypObject(model.GetResRefStr(), ""));
    m_ReticleResRef = m_pReticle ? model : CResRef();
    SetReticleScale(m_fReticleScale);
    ShowReticle(true);
    return m_pReticle != nullptr;
}

void CMGPlayerShip::SetReticleScale(float scale) {
    m_fReticleScale = scale;
    if (m_pReticle)
        m_pReticle->SetObjectScale(scale, true);
}

void CMGPlayerShip::ShowReticle(bool show) {
    if (m_pReticle)
        m_pReticle->AttachToScene(show ? &g_pMiniGame->GetScene() : nullptr, AttachFlag::All);
}

void CMGPlayerShip::SetModelScale(float scale) {
    m_fModelScale = scale;
    // The radius is multiplied in place, so call this once after Load, which sets it unscaled. The
    // model itself gets the scale in Activate.
    m_fRadius *= scale;
}

void CMGPlayerShip::SetSpecials(const MGSpecialRows& rows) {
    m_aSpecials = rows;
    // Rows {5, 7, NoRow} count as 2. SwitchSpecial then steps through slots 0 and 1 alone, so the
    // filled rows have to come first.
    m_nNumSpecials = static_cast<int>(std::ssize(rows) - std::ranges::count(rows, NoRow));
    m_nCurrentSpecial = m_nNumSpecials > 0 ? 0 : NoSpecial;
}

void CMGPlayerShip::SwitchSpecial(int step) {
    // The count is added so that a step of 1 can't make the remainder negative: from slot 0 of 3
    // it goes to (0 - 1 + 3) % 3 = 2.
    if (m_nNumSpecials > 0)
        m_nCurrentSpecial = (m_nCurrentSpecial - step + m_nNumSpecials) % m_nNumSpecials;
}

void CMGPlayerShip::HandleInputEvent(const CActionTrigger* triggers) {
    const Vector stick{triggers[MinigameAction::MoveX].m_fValue, triggers[MinigameAction::MoveY].m_fValue, 0};
    Move(stick * (m_fSpeed * App().m_fFrameTime));
    m_fTargetRoll = stick.x * m_fRollLimit;
}

void CMGPlayerShip::Scroll(float distance) {
    // Enter already moves a spawned ship.
    if (m_eState != MGSTATE_SPAWNED)
        Move(yaxis * distance);
}

void CMGPlayerShip::Update(float dt) {
    if (m_eState == MGSTATE_INACTIVE)
        Activate();
    else if (m_eState == MGSTATE_SPAWNED)
        Enter(dt);
    else if (m_eState == MGSTATE_DYING)
        SpiralDown(dt);
    else
        Fly(dt);
    UpdateStats();
    m_fPrimaryTimer += dt;
    m_fBombTimer += dt;
}

void CMGPlayerShip::Activate() {
    m_eState = MGSTATE_SPAWNED;
    m_fRoll = m_fPitch = m_fTargetRoll = 0;
    SetPosition(CMGTimeLine::GeneratePosition(MGPlace::BC, m_fRadius));
    SetOrientation({});
    m_pModel->AttachToScene(&g_pMiniGame->GetScene(), AttachFlag::All);
    m_pModel->SetObjectScale(m_fModelScale, true);
    m_nDamageTaken = m_nHitPoints - m_nBaseArmor;
    PlayDamageAnimation();
    // The life is paid for on entry, so the first flight uses one as well; SpiralDown lets a ship
    // come back here only with a spare one left.
    --m_nLives;
    if (CPanelMGInGameStats* stats = Gui().m_pMiniGameStats)
        stats->SetLives(m_nLives);
}

void CMGPlayerShip::Enter(float dt) {
    constexpr float LeastSpeed = 40, TimesScrollSpeed = 4;
    if (!g_pMiniGame->FullyInScreen(GetPosition(), m_fRadius))
        return Move(yaxis * (std::max(LeastSpeed, TimesScrollSpeed * g_pMiniGame->m_fScrollSpeed) * dt));
    m_eState = MGSTATE_INVULNERABLE;
    m_fPhaseTime = 0;
    // Weapon and bomb levels don't outlast a life.
    m_nWeaponLevel = m_nBombLevel = 0;
}

void CMGPlayerShip::Fly(float dt) {
    // This comes first because it sets the target roll to 0, over what the stick asked for, and
    // moves the ship before the reticle is placed.
    if (g_pMiniGame->IsFadingOut())
        ZipAway(dt);
    m_fRoll = FollowAngle(m_fRoll, m_fTargetRoll, m_fRollRate * dt);
    SetOrientation(YawPitchRoll(0, 0, m_fRoll));
    if (m_pReticle)
        m_pReticle->SetPosition(GetReticlePosition());
    if (m_eState == MGSTATE_INVULNERABLE)
        UpdateInvulnerability(dt);
    UpdateFlash();
    if (m_bInvisible)
        UpdateInvisibility(dt);
}

// The speed is in units a tick, and grows with each tick.
void CMGPlayerShip::ZipAway(float dt) {
    constexpr float TicksPerSecond = 30, Growth = 1.05f, Fastest = 100;
    const float ticks = dt * TicksPerSecond;
    m_fTargetRoll = 0;
    Move(yaxis * (m_fZipSpeed * ticks));
    // The power makes the growth independent of the frame rate: one step of 2 ticks multiplies by
    // 1.1025, as two steps of 1 tick do.
    m_fZipSpeed = std::min(m_fZipSpeed * std::pow(Growth, ticks), Fastest);
}

void CMGPlayerShip::UpdateInvulnerability(float dt) {
    constexpr float Seconds = 2;
    m_fPhaseTime += dt;
    if (m_fPhaseTime < Seconds)
        return;
    // An invisible ship has to keep its ghost material.
    if (!m_bInvisible)
        m_pModel->DeleteLocalMaterial();
    m_eState = MGSTATE_ONSCREEN;
    ShowReticle(true);
}

void CMGPlayerShip::SetInvisibility(float duration) {
    m_bInvisible = true;
    m_fInvisibleDuration = duration;
    m_fInvisibleTime = m_fBlinkTime = 0;
    // A duration of 11 seconds gives a first interval of 5 and a second of about 2.27. Together
    // the intervals approach five sixths of the duration, so the ship flickers quickly at the end.
    m_fBlinkInterval = duration / BlinkQuickening;
    m_bBlinkOff = false;
    m_pModel->SetLocalMaterial(GhostMaterial);
}

void CMGPlayerShip::UpdateInvisibility(float dt) {
    m_fInvisibleTime += dt;
    m_fBlinkTime += dt;
    // The ghost material is off for one update only, and this puts it back in the next.
    if (std::exchange(m_bBlinkOff, false)) {
        m_pModel->SetLocalMaterial(GhostMaterial);
    } else if (m_fBlinkTime >= m_fBlinkInterval) {
        m_fBlinkInterval /= BlinkQuickening;
        m_fBlinkTime = 0;
        m_bBlinkOff = true;
        m_pModel->DeleteLocalMaterial();
    }
    // This check stands last because the step above may just have put the material back.
    if (m_fInvisibleTime >= m_fInvisibleDuration) {
        m_bInvisible = false;
        m_pModel->DeleteLocalMaterial();
    }
}

// The ship pulls up towards the camera, rolls over at the top of its loop and flies back.
void CMGPlayerShip::SpiralDown(float dt) {
    constexpr float Upright = 90, RollingOver = 80, TurnedOver = 178, OnItsBack = 180; // degrees of pitch
    constexpr float SpeedShare = 0.8f, Climb = 9;
    m_fRoll = FollowAngle(m_fRoll, m_fTargetRoll, m_fRollRate * dt);
    m_fPitch = FollowAngle(m_fPitch, OnItsBack, m_fRollRate * dt);
    SetOrientation(YawPitchRoll(0, m_fPitch, m_fRoll));
    // Rolling by 180 degrees while the pitch nears 180 turns the ship the right way up again for
    // the flight back.
    if (m_fPitch >= RollingOver)
        m_fTargetRoll = OnItsBack;

    m_fSpiralTime += dt;
    Vector position = GetPosition();
    // The factor falls from 1 in level flight to 0 at a pitch of 90 degrees and to -1 at 180,
    // where the ship moves backwards along y.
    position.y += (1 - m_fPitch / Upright) * m_fSpeed * dt * SpeedShare;
    position.z = g_pMiniGame->m_fFlightHeight + Climb * m_fSpiralTime * m_fSpiralTime;
    SetPosition(position);
    if (m_fPitch >= TurnedOver && m_nLives > 0)
        Deactivate();
}

void CMGPlayerShip::UpdateStats() const {
    constexpr int ChiPerStep = 10, HealthPerStep = 100;
    // The divisions drop the rest: a health of 250 goes to the panel as 2, and a chi of 1000 as
    // 100.
    if (CPanelMGInGameStats* stats = Gui().m_pMiniGameStats)
        stats->UpdateStats(m_nChi / ChiPerStep, GetHealth() / HealthPerStep);
}
