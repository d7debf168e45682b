#pragma once

// What a player flies: its movement, health, lives, score, and the energy (chi) for its special weapons.
//
// An inactive ship uses up a life and flies in from the bottom edge. It is invulnerable for two seconds, and
// then in play until it is destroyed. It then loops over backwards, and becomes inactive again if it has a spare
// life. It keeps its model throughout, and always moves in real time.

#include "game/minigame/objects/CMGPowerUp.h"
#include "game/minigame/objects/CMGWeaponStyle.h"

class CMGTrackingProjectile;
class SavedFields;
struct CActionTrigger;

// A ship's speed is the base, and as many increments as its record says.
inline float g_fMiniGameShipSpeedBase = 0;
inline float g_fMiniGameShipSpeedIncrement = 0;

class CMGPlayerShip : public CMGObject {
public:
    static constexpr int FullChi = 1000;
    static constexpr int NoSpecial = -1;

    // --- Loading. Both loaders are false when the model can't be made.

    bool Load(const SavedFields& record);
    bool LoadReticle(const CResRef& model);
    void SetReticleScale(float scale);
    void SetModelScale(float scale);
    void SetSpecials(const MGSpecialRows& rows);

    // --- The frame.

    void HandleInputEvent(const CActionTrigger* triggers);
    void Scroll(float distance);
    void Update(float dt) override;
    void Activate() override;

    // --- Weapons.

    virtual void FireAir() = 0;
    virtual void FireGround() = 0;
    virtual void FireSpecial() = 0;
    virtual Vector GetReticlePosition() const = 0;
    int GetPrimaryWeapon() const { return m_WeaponStyle.GetWeapon(m_nWeaponLevel, CMGWeaponStyle::Primary); }
    int GetBombWeapon() const { return m_WeaponStyle.GetWeapon(m_nBombLevel, CMGWeaponStyle::Bomb); }
    // A step of -1 selects the next slot.
    void SwitchSpecial(int step);
    void SetInvisibility(float duration);
    void ResetShield() { m_pShield = nullptr; }

    // --- Gains and losses.

    bool IsPlayerShip() const override { return true; }
    bool IsInvulnerable() const override { return m_bInvisible || CMGObject::IsInvulnerable(); }
    // The difficulty scales the damage. A negative one heals.
    bool TakeDamage(int damage) override;
    int GetHealth() const { return m_nHitPoints - m_nDamageTaken; }
    void PowerUp(MGPowerUpType type);
    void AddScorePoints(int points);

    int m_nController = -1;
    int m_nLives = 1; // spare ones
    int m_nDeaths = 0;
    int m_nScore = 0;
    int m_nKills = 0;
    int m_nShots = 0;
    int m_nChi = FullChi;
    int m_nWeaponLevel = 0;
    int m_nBombLevel = 0;
    MGSpecialRows m_aSpecials = {NoRow, NoRow, NoRow};
    int m_nCurrentSpecial = NoSpecial;
    bool m_bInvisible = false;
    CMGTrackingProjectile* m_pShield = nullptr; // only while it is alive
    CResRef m_ReticleResRef;

protected:
    // In degrees at full sideways stick, and in degrees a second.
    CMGPlayerShip(float rollLimit, float rollRate);

    // Seconds since the last shot and the last bomb.
    float m_fPrimaryTimer = 0;
    float m_fBombTimer = 0;
    int m_nSideCarWeapon = NoRow; // what the shield fires beside each shot

private:
    void Enter(float dt);
    void Fly(float dt);
    void ZipAway(float dt);
    void UpdateInvulnerability(float dt);
    void UpdateInvisibility(float dt);
    void SpiralDown(float dt);
    void ShowReticle(bool show);
    void UpdateStats() const;

    void Bark(int damageBefore) const;
    void Rumble(int hit) const;
    void StartSpiral();
    void PlayDamageAnimation();

    CMGWeaponStyle m_WeaponStyle;
    int m_nNumSpecials = 0;
    int m_nBaseArmor = 0; // the health with which each life starts
    float m_fModelScale = 1;
    std::unique_ptr<CZypObject> m_pReticle;
    float m_fReticleScale = 1;

    const float m_fRollLimit;
    const float m_fRollRate;
    float m_fRoll = 0;
    float m_fPitch = 0;
    float m_fTargetRoll = 0;
    float m_fPhaseTime = 0;
    float m_fSpiralTime = 0;
    float m_fZipSpeed = 1;

    float m_fInvisibleDuration = 0;
    float m_fInvisibleTime = 0;
    float m_fBlinkInterval = 0;
    float m_fBlinkTime = 0;
    bool m_bBlinkOff = false;
};
