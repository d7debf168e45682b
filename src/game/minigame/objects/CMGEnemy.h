#pragma once

// What all craft of the timeline share: a row of the enemy table, two weapons that fire by themselves from
// all hooks of their set, an engine's sound, and a power-up that they drop. The kinds (Enemies.h, Bosses.h)
// differ in how they move. A row with negative allegiance points makes a friendly craft.

#include "game/minigame/objects/CMGPowerUp.h"

class CMGEnemy : public CMGObject {
public:
    void Update(float dt) override;
    bool IsEnemy() const override { return true; }
    void Deactivate() override;
    bool TakeDamage(int damage) override;

    // From the first primary hook. Null when no projectile was made.
    CMGProjectile* FireWeaponAt(int weapon, const CMGObject& target);

    // These two are for a craft that has been spawned.
    const CMGEnemyParams& GetParams() const { return *m_pParams; }
    bool IsFriendly() const { return m_pParams->IsFriendly(); }

protected:
    bool Spawn(const CMGEnemyParams& enemy, const Vector& position, float speed, MGPowerUpType powerUp);
    // For a craft that takes its body from elsewhere than its row.
    void Enlist(const CMGEnemyParams& enemy, MGPowerUpType powerUp);

    virtual void FirePrimary() { FireVolley(CMGWeaponId::Primary); }
    virtual void FireSecondary() { FireVolley(CMGWeaponId::Secondary); }

    // The row of the weapon for a set of hooks.
    int GetWeapon(CMGWeaponId set) const;
    // The way that a hook points, without any lead.
    Vector GetHookDirection(CMGWeaponId set, const CZypPart& hook) const;
    // What a shot of this speed must add to its direction to keep up with the screen.
    static Vector ScrollLead(const CMGObject& shot);
    // Sends a shot that was just fired on its way.
    void Release(CMGProjectile& shot, CMGWeaponId set, CZypPart* hook, const Vector& direction);
    // Along the direction, and with the screen.
    void FlyOn(float dt) { Move(m_vDirection * (m_fSpeed * dt) + Scrolled(dt)); }

    // Null when every ship is invisible.
    CMGObject* FindVisibleShip() const;

private:
    bool IsDue(CMGWeaponId set, float& timer) const;
    void FireVolley(CMGWeaponId set);
    void UpdateEngineSound();

    const CMGEnemyParams* m_pParams = nullptr;
    MGPowerUpType m_nPowerUp = MGPowerUpType::None;
    float m_fPrimaryTimer = 0;
    float m_fSecondaryTimer = 0;
    CSoundCue m_EngineCue;
};
