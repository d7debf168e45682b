/*
 * Flies the end boss to its place and holds it there while the screen scrolls, and runs the spirit
 * boss with its ring of balls. In each frame the spirit boss first moves and fires as an end boss
 * does, then sets its balls around the new position, and then either goes on with an attack or
 * calls fallen balls back. It only borrows the balls, and each ball points back at it, so neither
 * may move or go away while the other is in use.
 */
#include "game/minigame/objects/Bosses.h"

#include "game/minigame/CMiniGame.h"
#include "game/minigame/Captions.h"
#include "game/minigame/objects/Steering.h"
#include "platform/win32/runtime/Runtime.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

constexpr int SpiritDamage = 1000; // of the boss and of its balls

// With all five balls the ring turns at 610 - 560 = 50 degrees a second, with one at 498, with
// none at 610.
float SpinOfRing(int balls) {
    constexpr float WithoutBalls = 610, LessForEachBall = 112;
    return WithoutBalls - LessForEachBall * static_cast<float>(balls);
}

} // namespace

// --- The end boss.

bool CMGEndBoss::Spawn(const CMGEnemyParams& enemy, const Vector& start, const Vector& end, float speed,
                       MGPowerUpType powerUp) {
    if (!CMGEnemy::Spawn(enemy, start, speed, powerUp))
        return false;
    SetCourse(start, end);
    return true;
}

// It starts its own radius further back, so that it comes into the screen from outside.
void CMGEndBoss::SetCourse(const Vector& start, const Vector& end) {
    m_vDirection = normalize(end - start);
    m_vDestination = end;
    m_bHolding = false;
    // Asked once, at the start of the course. TakeDamage relies on the answer when the boss dies.
    m_bIsLast = !g_pMiniGame->m_TimeLine.HasBossToCome();
    // The first distance measured is below this, so it can't be taken for a growing one.
    m_fClosest = std::numeric_limits<float>::max();
    SetPosition(start - m_vDirection * m_fRadius);
}

// While it holds, it moves just as far as the screen does and so seems to stand still. Only a new
// course ends the holding.
void CMGEndBoss::Update(float dt) {
    if (m_bHolding)
        Move(Scrolled(dt));
    else
        Approach(dt);
    CMGEnemy::Update(dt);
}

void CMGEndBoss::Approach(float dt) {
    FlyOn(dt);
    float yaw = 0;
    if (GetParams().m_nOrientation == MGOrientation::Reversed)
        yaw = FullCircle / 2;
    else if (GetParams().m_nOrientation == MGOrientation::AlongCourse)
        yaw = YawOr(m_vDirection, 0) + FullCircle / 2;
    SetOrientation(YawPitchRoll(yaw, 0, 0));

    // Far along the level, rounding alone makes the distance grow by a hair in slow motion.
    constexpr float Rounding = 0.01f;
    // The destination travels with the screen, as the boss does in FlyOn, so the distance shrinks
    // by the boss's own flight alone.
    m_vDestination += Scrolled(dt);
    const float distance = magnitude(m_vDestination - GetPosition());
    // Arrival shows by the distance growing again. After 3 and 1, a distance of 1.5 exceeds the
    // closest by more than the rounding, and the boss stays there, a little past its destination.
    // The test has to come before the closest distance is updated.
    m_bHolding = distance - Rounding > m_fClosest;
    m_fClosest = std::min(m_fClosest, distance);
}

bool CMGEndBoss::TakeDamage(int damage) {
    constexpr float CaptionSeconds = 5, CaptionOpacity = 0.5f;
    if (!CMGEnemy::TakeDamage(damage))
        return false;
    g_pMiniGame->EndCombatMusic();
    // The last shots of a lost ship may still sink the boss, which turns no defeat into a victory.
    if (m_bIsLast && !g_pMiniGame->m_bEnding && g_pMiniGame->m_fScrollSpeed == 0) {
        ShowMGCaption(MGVictoryText, CaptionSeconds, CaptionOpacity);
        CelebrateMGVictory();
        g_pMiniGame->m_TimeLine.Reset();
    }
    return true;
}

// --- The spirit boss.

bool CMGSpiritBoss::Spawn(const CMGEnemyParams& enemy, const Vector& start, const Vector& end, float speed,
                          MGPowerUpType powerUp) {
    constexpr int HitPoints = 5000;
    // This goes round CMGEnemy::Spawn, so the row must be enlisted by hand and its model scale is
    // not applied. An engine sound, if the row has one, is started later by UpdateEngineSound.
    if (!CMGObject::Spawn(SpiritModel, start, speed, HitPoints, SpiritDamage, MGSide::Enemy, CMGElement::None))
        return false;
    Enlist(enemy, powerUp);
    SetCourse(start, end);
    m_fRespawnTimer = m_fAttackTime = 0;
    m_bAttacking = m_bShotAtBalls = m_bPreEnd = false;
    // Both start at the speed for a full ring, so that it doesn't have to speed up first.
    m_fSpin = m_fTargetSpin = SpinOfRing(BallCount);
    return true;
}

void CMGSpiritBoss::SpawnBalls(std::span<CMGSpiritBossBall, BallCount> balls, const CMGEnemyParams& enemy,
                               const Vector& position) {
    m_balls = balls;
    for (CMGSpiritBossBall& ball : balls)
        ball.Spawn(*this, enemy, position);
}

// The base class comes first, since it moves the boss and may start an attack through FirePrimary.
// The ring then follows the new position in the same frame.
void CMGSpiritBoss::Update(float dt) {
    CMGEndBoss::Update(dt);
    if (!IsAlive())
        return;
    UpdateRing(dt);
    if (m_bAttacking) {
        UpdateAttack(dt);
    } else {
        m_fTargetSpin = SpinOfRing(CountBalls());
        CallBallBack(dt);
    }
}

// The balls stand 72 degrees apart. At a ring angle of 30, ball 2 is at 174.
float CMGSpiritBoss::AngleOfBall(size_t index) const {
    return m_fRingAngle + static_cast<float>(index) * FullCircle / BallCount;
}

// Speeding up is steady: from 50 to 162, after the first ball is lost, takes 1.12 seconds. Slowing
// down closes a share of the gap in each frame, so a halt from 50 leaves about a third of a degree
// a second after five seconds.
void CMGSpiritBoss::UpdateRing(float dt) {
    constexpr float Acceleration = 100;
    m_fSpin += (m_fSpin < m_fTargetSpin ? Acceleration : m_fTargetSpin - m_fSpin) * dt;
    m_fRingAngle = std::fmod(m_fRingAngle + m_fSpin * dt, FullCircle);
    // Fallen balls keep their models and are carried along too. At angle 0 a ball lies on the
    // negative y axis.
    for (size_t i = 0; i < m_balls.size(); ++i)
        if (CMGSpiritBossBall& ball = m_balls[i]; ball.GetModel())
            ball.SetPosition(GetPosition() + YawPitchRoll(AngleOfBall(i), 0, 0) * (yaxis * -ball.m_fOrbitRadius));
}

// At most one ball returns at a time, the first fallen one in the array. The timer stands still
// during an attack, and the loss of another ball sets it back to 0.
void CMGSpiritBoss::CallBallBack(float dt) {
    constexpr float Interval = 2, Braking = 80;
    m_fRespawnTimer += dt;
    if (m_fRespawnTimer <= Interval)
        return;
    m_fRespawnTimer = 0;
    const auto fallen =
        std::ranges::find_if(m_balls, [](const CMGObject& ball) { return !ball.IsAlive() && ball.GetModel(); });
    if (fallen == m_balls.end())
        return;
    fallen->Activate();
    fallen->SetPosition(GetPosition());
    m_fTargetSpin -= Braking;
    g_pExoSound->Play2DOneShotCue("mg_spiritspawn");
}

// Starts an attack that UpdateAttack carries on. The row's fire delay must exceed the eight
// seconds this lasts, as a second call would restart the clock and save the halted spin of 0.
void CMGSpiritBoss::FirePrimary() {
    m_bAttacking = true;
    m_fAttackTime = 0;
    m_fSavedSpin = std::exchange(m_fTargetSpin, 0);
    for (CMGSpiritBossBall& ball : m_balls)
        if (ball.IsAlive())
            ball.Prepare();
}

// After five seconds the boss shoots at its balls, at 5.8 they discharge, and at eight the ring is
// released. Each flag lets its step happen once, and a long frame that passes several times still
// takes the steps in order.
void CMGSpiritBoss::UpdateAttack(float dt) {
    constexpr float ShootingTime = 5, DischargeTime = 5.8f, EndTime = 8;
    m_fAttackTime += dt;
    if (m_fAttackTime > ShootingTime && !std::exchange(m_bShotAtBalls, true))
        ShootAtBalls();
    if (m_fAttackTime > DischargeTime && !std::exchange(m_bPreEnd, true))
        for (CMGSpiritBossBall& ball : m_balls)
            if (ball.IsInOrbit())
                ball.Discharge();
    if (m_fAttackTime > EndTime) {
        for (CMGSpiritBossBall& ball : m_balls)
            ball.m_bSpinning = true;
        m_fTargetSpin = m_fSavedSpin;
        m_bAttacking = m_bShotAtBalls = m_bPreEnd = false;
    }
}

// Balls still on their way outwards stop spinning as well, but get no shot. The half turn is
// needed because a ball lies on the negative y side of its angle.
void CMGSpiritBoss::ShootAtBalls() {
    constexpr int SpokeWeapon = 33;
    for (size_t i = 0; i < m_balls.size(); ++i) {
        m_balls[i].m_bSpinning = false;
        if (CMGProjectile* shot = m_balls[i].IsInOrbit() ? FireWeaponAt(SpokeWeapon, m_balls[i]) : nullptr)
            shot->SetOrientation(YawPitchRoll(AngleOfBall(i) + FullCircle / 2, 0, 0));
    }
}

// A hit is dropped entirely while a ball lives, even one that hasn't reached its orbit yet.
bool CMGSpiritBoss::TakeDamage(int damage) {
    return CountBalls() == 0 && CMGEndBoss::TakeDamage(damage);
}

int CMGSpiritBoss::CountBalls() const {
    return static_cast<int>(std::ranges::count_if(m_balls, &CMGObject::IsAlive));
}

// --- Its balls.

bool CMGSpiritBossBall::Spawn(CMGSpiritBoss& boss, const CMGEnemyParams& enemy, const Vector& position) {
    constexpr int HitPoints = 4000, SlowestSpin = 90, SpinRange = 270;
    m_pBoss = &boss;
    // The speed is 0 because UpdateRing places the ball.
    if (!CMGObject::Spawn("MG_096_SpirBall", position, 0, HitPoints, SpiritDamage, MGSide::Enemy,
                          CMGElement::None))
        return false;
    Enlist(enemy, MGPowerUpType::None);
    m_bSpinning = true;
    m_fSelfAngle = 0;
    // A remainder from 0 to 269 gives 90 to 359 degrees a second.
    m_fSelfSpinSpeed = static_cast<float>(SlowestSpin + rand_wincompatible() % SpinRange);
    return true;
}

// The ball starts again from the boss's centre. Without the reset at the end it would return with
// the damage that felled it.
void CMGSpiritBossBall::Activate() {
    StopAnimations();
    m_fOrbitRadius = 0;
    CMGEnemy::Activate();
    m_nDamageTaken = 0;
}

bool CMGSpiritBossBall::TakeDamage(int damage) {
    if (!CMGEnemy::TakeDamage(damage))
        return false;
    // The wait for the next recall starts over with each ball lost.
    m_pBoss->m_fRespawnTimer = 0;
    return true;
}

void CMGSpiritBossBall::Update(float dt) {
    constexpr float OutwardSpeed = 10;
    // The way out takes four seconds. The minimum ends at exactly FullOrbit, which IsInOrbit
    // relies on.
    m_fOrbitRadius = std::min(m_fOrbitRadius + OutwardSpeed * dt, FullOrbit);
    if (m_bSpinning) {
        m_fSelfAngle = std::fmod(m_fSelfAngle + m_fSelfSpinSpeed * dt, FullCircle);
        SetOrientation(YawPitchRoll(m_fSelfAngle, 0, 0));
    }
    CMGEnemy::Update(dt);
}

// Fires at once, without asking or resetting the ball's own primary timer.
void CMGSpiritBossBall::Discharge() {
    PlayOnce("preend");
    FirePrimary();
}

void CMGSpiritBossBall::FireAlongHooks(CMGWeaponId set) {
    // A primary shot is a long beam, which counts as on the screen while any part of it may be.
    constexpr float BeamRadius = 113;
    for (size_t i = 0; i < GetHooks(set).size(); ++i) {
        CMGProjectile* shot = Fire(GetWeapon(set), set, i);
        if (!shot)
            continue;
        CZypPart* hook = GetHooks(set)[i];
        Release(*shot, set, hook, GetHookDirection(set, *hook) + ScrollLead(*shot));
        // The radius is set after the release and only for primary shots. A secondary shot that
        // starts outside the screen is removed at once.
        if (set == CMGWeaponId::Primary)
            shot->SetRadius(BeamRadius);
        else if (!shot->IsOnScreen())
            shot->Kill();
    }
}
