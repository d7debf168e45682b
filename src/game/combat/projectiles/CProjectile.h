#pragma once

// A spell or a ranged move on its way from its source to a target.
//
// Whoever fires one takes it from the object storage, fills in who fired it and what it carries, resolves its
// flight from a row of the table of projectiles, and activates it. When the flight has ended and the model
// has played its end, the projectile deletes itself. It doesn't survive a save.

#include "game/world/CGameObject.h"

class CAnimBaseProjectile;
class CGameEffect;
class CProjectileBehavior;
class CSoundCue;
class CZypObject;
class Gob;
class TableRow;

class CProjectile final : public CGameObject {
public:
    static constexpr int None = -1;

    CProjectile();
    ~CProjectile() override;

    // False when the caller must delete the projectile instead of activating it.
    bool ResolveBehaviors(int row, CObjectId source, CObjectId target, float speed, float range);
    // For a source that isn't a creature: a bolt from `start`.
    bool ResolveBehaviorsNonCreatureOwner(int row, CObjectId owner, const Vector& start, CObjectId target,
                                          float speed, float range);
    // Ends the flight, without a hit.
    void EndCurrentBehavior();
    void SetOrientation(const Vector& orientation);
    void LoadAnimBase(const CResRef& model);
    // Null while there is none.
    Gob* GetModel() const;

    void Clean() override;
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;
    int Activate() override;
    int Deactivate(int flag) override;
    void Update() override;
    void EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload) override;
    void SetPositionFar(const Vector& position, int = 0) override;
    CProjectile* AsCProjectile() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return m_pPositional.get(); }
    CGameObject_AI* GetCGameObject_AI() override { return m_pAI.get(); }
    CGameObject_SoundSource* GetCGameObject_SoundSource() override { return m_pSoundSource.get(); }

    // --- What the caller fills in.
    CObjectId m_oidSource;
    CObjectId m_oidDesiredTarget;
    int32_t m_nSpellId = None; // the spell whose impact script runs at the end
    // A creature that is hit suffers this move. Without one, it gets the effect of this row, and without that
    // the effect that the projectile carries.
    int m_nMoveStyle = None;
    int m_nMoveAnimation = None;
    int m_nEffectRow = None;
    int m_nEffectValue = None;
    std::unique_ptr<CGameEffect> m_pPayloadEffect;

    bool m_bFlying = false;
    float m_fTimeFactor = 1; // of a bolt's speed

private:
    bool HoldStyleImage();
    void ReleaseStyleImage();
    void BuildModel(int row);
    bool LaunchAimedBolt(CCreature& source, CCreature* target, float speed, float range);
    void LaunchBeam(CCreature& source, CCreature* target, bool chain, float speed, float range);
    void LaunchBolt(const Vector& direction, bool chain, float speed, float range);
    void LaunchHoming(CObjectId target, bool spiralling, float speed);
    void AttachBeam(CCreature& source);
    Vector GetSpawnPoint(CCreature& source) const;
    TableRow Row() const;

    void Fly();
    bool IgnoresHitOn(CCreature& target) const;
    void HitCreature(CCreature& target, const Vector& point);
    void DeliverEffect(CCreature& target);
    void ShowMoveImpact(CObjectId target);
    void SignalHit(CObjectId placeable) const;
    void EndFlight(bool expired);
    void PlayEndAnimation();
    bool IsPlaying(const char* animation) const;
    void ReleaseFlight();

    std::unique_ptr<CGameObject_Positional> m_pPositional;
    std::unique_ptr<CGameObject_AI> m_pAI;
    std::unique_ptr<CGameObject_SoundSource> m_pSoundSource;
    std::unique_ptr<CSoundCue> m_SoundCue;
    std::unique_ptr<CAnimBaseProjectile> m_pAnimBase;
    std::unique_ptr<CZypObject> m_pBeam;
    std::unique_ptr<CProjectileBehavior> m_pBehavior;
    int m_nProjectileRow = None;
    Vector m_vDesiredPos{}; // It is only saved.
    CExoString m_sSoundName;
    CExoString m_sHeldImage; // the style's resource image, while the projectile keeps it loaded
    bool m_bExpired = false; // the flight ended without a hit
};
