#pragma once

// The base of everything that flies or explodes in the minigame: a model with its collision parts, hit points
// and weapon hooks.
//
// An object is spawned, lives until it is destroyed or has crossed the screen, and can then be spawned again.
// Any damage may take its model away, so callers ask IsAlive before they go on.
//
// A model may have the animations "spawn", "pause", "damage01" to "damage03", "die", "Fire_prim" and
// "fire_sec". One that has "spawn" needs "pause" too. Without collision parts it is never hit.

#include "engine/objects/CZypObject.h"
#include "game/combat/CCdTree.h"
#include "game/minigame/MGParams.h"
#include "sound/CSoundCue.h"

#include <memory>
#include <span>
#include <vector>

class CMGProjectile;

enum MGState {
    MGSTATE_INACTIVE = 0,
    MGSTATE_SPAWNED = 1, // It hasn't been on the screen yet.
    MGSTATE_ONSCREEN = 2,
    MGSTATE_DYING = 3,
    MGSTATE_INVULNERABLE = 4,
};

enum class MGSide { Enemy = 0, Player = 1 };

// The two sets of weapon hooks.
enum class CMGWeaponId { Primary = 0, Secondary = 1 };

// Destroys whatever can be destroyed.
inline constexpr int KillDamage = 1 << 30;

class CMGObject {
public:
    static constexpr int Indestructible = -1; // as hit points

    // Two models that behave in their own way. The siege engine dies slowly and stays as a wreck.
    static constexpr const char* SiegeModel = "C_SiegeSAM_";
    static constexpr const char* SpiritModel = "MG_095_SpiritS";
    static constexpr float SiegeDeathSpeed = 0.66f;

    CMGObject() = default;
    virtual ~CMGObject();
    CMGObject(const CMGObject&) = delete;
    CMGObject& operator=(const CMGObject&) = delete;

    virtual void Update(float dt);
    virtual bool IsInvulnerable() const { return m_eState == MGSTATE_INVULNERABLE; }
    virtual bool IsProjectile() const { return false; }
    virtual bool IsPlayerShip() const { return false; }
    virtual bool IsShield() const { return false; }
    virtual bool IsEnemy() const { return false; }
    virtual void Activate();
    virtual void Deactivate();
    // Whether this damage destroyed the object. One that isn't alive takes none.
    virtual bool TakeDamage(int damage);
    void Kill() { TakeDamage(KillDamage); }

    bool IsAlive() const { return m_eState != MGSTATE_INACTIVE && m_eState != MGSTATE_DYING; }
    bool IsOnScreen() const;
    CZypObject* GetModel() const { return m_pModel.get(); }
    const CResRef& GetModelName() const { return m_ModelResRef; }
    float GetRadius() const { return m_fRadius; }
    void SetRadius(float radius) { m_fRadius = radius; }
    Vector GetPosition() const;
    // These two need a model.
    void SetPosition(const Vector& position) { m_pModel->SetPosition(position); }
    void SetOrientation(const Quaternion& orientation) { m_pModel->SetOrientation(orientation); }

    // Whether the bounding spheres overlap, and whether the collision parts do.
    bool InRange(const CMGObject& other) const;
    bool Touches(CMGObject& other);
    bool TouchesSphere(const Vector& centre, float radius);

    // The parts whose names start with "WeapHook_prim" or "WeapHook_sec", by their last two digits.
    std::span<CZypPart* const> GetHooks(CMGWeaponId set) const { return m_hooks[static_cast<size_t>(set)]; }
    // The object's own position stands in for a hook that it lacks.
    Vector GetWeaponHook(CMGWeaponId set, size_t index) const;

    MGState m_eState = MGSTATE_INACTIVE;
    MGSide m_eSide = MGSide::Enemy;
    CMGElement m_eElement = CMGElement::None;
    float m_fSpeed = 0;
    Vector m_vDirection{};
    int m_nHitPoints = 0;
    int m_nDamageTaken = 0;
    int m_nCollisionDamage = 0; // dealt to what it touches

protected:
    static constexpr const char* FlashMaterial = "om_MGFlash";

    // False when the model can't be made.
    bool Spawn(const CExoString& model, const Vector& position, float speed, int hitPoints,
               int collisionDamage, MGSide side, CMGElement element);
    bool LoadModel(const CExoString& name);
    CMGProjectile* Fire(int weapon, CMGWeaponId set, size_t hook);

    void Move(const Vector& by) { SetPosition(GetPosition() + by); }
    // How far the screen scrolls in this time.
    static Vector Scrolled(float dt);

    // These two are false when the model lacks the animation.
    bool PlayOnce(const char* animation, float speed = 1);
    bool PlayLoop(const char* animation);
    void StopAnimations() { PlayLoop(nullptr); }
    // The quarters of its hit points that the object has lost, and the name of their animation.
    int GetDamageStage() const;
    static CExoString DamageAnimation(int stage) { return "damage0" + CExoString(stage); }
    void Flash();
    void UpdateFlash();

    std::unique_ptr<CZypObject> m_pModel;
    bool m_bDeleteModel = true; // when the object is deactivated
    float m_fRadius = 0;
    int m_nDamageStage = -1; // the one that was played last
    CExoString m_sDeathSound;

private:
    static void DoneSpawn(CZypObject* model, const char* event, void* object, void* data);
    static void DoneDie(CZypObject* model, const char* event, void* object, void* data);

    void DeleteModel();
    void Deregister(StringCallBack*& handle);
    void Die();

    CResRef m_ModelResRef;
    CCdTree m_collisionTree;
    std::array<std::vector<CZypPart*>, 2> m_hooks;
    StringCallBack* m_hDeathCallback = nullptr;
    StringCallBack* m_hSpawnCallback = nullptr;
    int m_nFlashFrames = 0;
    CSoundCue m_Cue;
};
