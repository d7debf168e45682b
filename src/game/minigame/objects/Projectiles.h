#pragma once

// The kinds of projectile. A and B are the two parameters of the weapon's row.

#include "game/minigame/objects/CMGProjectile.h"

// Flies straight on.
class CMGAirRocket : public CMGProjectile {
    void Launch() override { PlayOnce("start"); }
    void Fly(float dt) override;
};

// Steers towards the nearest opponent for A seconds, as sharply as B says.
class CMGHomingProjectile : public CMGProjectile {
    void Launch() override;
    void Fly(float dt) override;
    void FindTarget();

    CMGObject* m_pTarget = nullptr;
    float m_fLifeTime = 0;
};

// Drops with the acceleration B, and then skims forward over the ground with the acceleration A.
class CMGGroundRocket : public CMGProjectile {
    void Launch() override;
    void Fly(float dt) override;
    void Drop();
    void Skim();

    bool m_bSkimming = false;
    float m_fPhaseTime = 0;
    Vector m_vStart{}; // of the phase
    Vector m_vVelocity{};
    float m_fClearance = 0;
};

// Falls at the speed A onto the ground that the camera sees B ahead of the owner.
class CMGBomb : public CMGProjectile {
public:
    void Deactivate() override;

    // The level's mark for the place where a bomb of the players will land.
    static inline CResRef m_ReticleResRef;
    static inline float m_fReticleScale = 1;

private:
    void Launch() override;
    void Fly(float dt) override;
    void ComputeHitPoint();
    void ShowReticle();

    bool m_bAimed = false;
    float m_fFlightTime = 0;
    Vector m_vStart{};
    Vector m_vCameraPos{};
    Vector m_vHitPoint{};
    std::unique_ptr<CZypObject> m_pReticle;
};

// Rises from the ground, and bursts a little above the ships.
class CMGFlak : public CMGProjectile {
    void Fly(float dt) override;
};

// Drifts down the screen.
class CMGMine : public CMGProjectile {
    void Fly(float dt) override { Move(Scrolled(dt) / 2); }
};

// Tumbles about for A seconds, and bursts into a shock wave.
class CMGBarrel : public CMGProjectile {
    void Launch() override;
    void Fly(float dt) override;
    void SelectGoalDir();
    void Blink();

    float m_fTime = 0;
    Vector m_vGoalDir{};
    Vector m_vAnchor{};
    bool m_bFlashOn = false;
};

// A shield. It stays on its owner when A is 0, and otherwise rides on the hook that it came from.
class CMGTrackingProjectile : public CMGProjectile {
public:
    void Update(float dt) override;
    bool IsShield() const override { return true; }
    void Deactivate() override;
    bool TakeDamage(int damage) override;
    void SetOwner(CMGObject* owner, CZypPart* hook) override;
    // Fires a weapon for the owner from each of the shield's primary hooks.
    void FireSideCar(int weapon);

private:
    void Fly(float) override {}
    bool RidesOnHook() const { return m_pParams->m_fParamA != 0; }
    void LeaveOwner();
};

// After A seconds it hurts all enemies on the screen B times. The row's speed is the interval.
class CMGDamageOverTimeAttack : public CMGProjectile {
public:
    bool TakeDamage(int) override { return false; }

private:
    void Launch() override;
    void Fly(float dt) override;

    float m_fElapsed = 0;
    float m_fTickTime = 0;
    int m_nTickCount = 0;
};

// The growing blast of a barrel, from a model of radius 1. It hurts one ship at most.
class CMGShockWave : public CMGObject {
public:
    bool Spawn(const CMGWeaponParams& weapon, const Vector& position, MGSide side, CMGElement element);
    void Update(float dt) override;
    float GetReach() const { return m_fScale; }

    bool m_bDone = false; // It has hit.

private:
    float m_fScale = 1;
};
