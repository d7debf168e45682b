#pragma once

// The two bosses. Their death ends the combat music. That of the timeline's last one also wins the level, if
// the screen stands still.

#include "game/minigame/objects/CMGEnemy.h"

class CMGSpiritBoss;

// Flies to a place of the screen and stays there.
class CMGEndBoss : public CMGEnemy {
public:
    bool Spawn(const CMGEnemyParams& enemy, const Vector& start, const Vector& end, float speed,
               MGPowerUpType powerUp);
    void Update(float dt) override;
    bool TakeDamage(int damage) override;

protected:
    void SetCourse(const Vector& start, const Vector& end);

private:
    void Approach(float dt);

    Vector m_vDestination{};
    bool m_bHolding = false;
    bool m_bIsLast = false;
    float m_fClosest = 0;
};

// One of the guards that circle the spirit boss. It keeps its model, so that the boss can call it back.
class CMGSpiritBossBall : public CMGEnemy {
public:
    CMGSpiritBossBall() { m_bDeleteModel = false; }

    bool Spawn(CMGSpiritBoss& boss, const CMGEnemyParams& enemy, const Vector& position);
    void Update(float dt) override;
    void Activate() override;
    bool TakeDamage(int damage) override;

    bool IsInOrbit() const { return IsAlive() && m_fOrbitRadius >= FullOrbit; }
    // The two signs of the boss's attack. With the second the ball fires.
    void Prepare() { PlayOnce("pre"); }
    void Discharge();

    float m_fOrbitRadius = 0;
    bool m_bSpinning = true;

private:
    static constexpr float FullOrbit = 40;

    void FirePrimary() override { FireAlongHooks(CMGWeaponId::Primary); }
    void FireSecondary() override { FireAlongHooks(CMGWeaponId::Secondary); }
    void FireAlongHooks(CMGWeaponId set);

    CMGSpiritBoss* m_pBoss = nullptr;
    float m_fSelfSpinSpeed = 0; // degrees a second
    float m_fSelfAngle = 0;
};

// Can't be hurt while one of its balls lives, and calls one back every two seconds. Its ring spins the faster
// the fewer there are. In place of firing its primary weapon it halts the ring and attacks through the balls.
class CMGSpiritBoss : public CMGEndBoss {
public:
    static constexpr int BallCount = 5;

    // Of the row it takes neither the model, nor the hit points, nor the damage.
    bool Spawn(const CMGEnemyParams& enemy, const Vector& start, const Vector& end, float speed,
               MGPowerUpType powerUp);
    void SpawnBalls(std::span<CMGSpiritBossBall, BallCount> balls, const CMGEnemyParams& enemy,
                    const Vector& position);
    void Update(float dt) override;
    bool TakeDamage(int damage) override;

    float m_fRespawnTimer = 0;

private:
    void FirePrimary() override;
    int CountBalls() const; // those alive
    void UpdateRing(float dt);
    void CallBallBack(float dt);
    void UpdateAttack(float dt);
    void ShootAtBalls();
    float AngleOfBall(size_t index) const;

    std::span<CMGSpiritBossBall> m_balls;
    // In degrees, and degrees a second.
    float m_fRingAngle = 0;
    float m_fSpin = 0;
    float m_fTargetSpin = 0;
    float m_fSavedSpin = 0;

    bool m_bAttacking = false;
    bool m_bShotAtBalls = false;
    bool m_bPreEnd = false;
    float m_fAttackTime = 0;
};
