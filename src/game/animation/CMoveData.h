#pragma once

// One step of one object, as the movement system takes it: where the object is, where it wants to go, how
// fast it may get there and what stands in its way. A record is made for one step and thrown away.
//
// The plain record only finds the reachable place nearest to its target, and leaves it in m_vPosition.

#include "core/math/Vector.h"
#include "game/animation/MoveDirection.h"
#include "game/world/CObjectId.h"
#include "game/world/ground/CWalkHitInfo.h"

class CArea;
class CCreature;
class CGroundPile;
class CMoveDataCreature;
class CPathInfo;
class CPlayerCreature;

namespace MoveFlag {
enum : int {
    NoSpinLimit = 0x2,
    EvenIfInvalid = 0x4,
    IgnoreWalkmesh = 0x8,
};
}

class CMoveData {
public:
    enum class Mode : int { Explore = 0, Combat = 1 };

    explicit CMoveData(CArea* area)
        : m_pArea(area) {}
    virtual ~CMoveData() = default;

    virtual bool CheckPositionOnly() const { return true; }
    virtual CMoveDataCreature* IsCMoveDataCreature() { return nullptr; }
    virtual void SetDesiredVelocity(const Vector& velocity) { m_vDesiredVelocity = velocity; }
    // True when the object deals with this step itself.
    virtual bool UseOwnRules() { return false; }
    virtual void ApplyNewValuesToObject(const Vector& position, const Vector& orientation,
                                        const Vector& velocity);

    // Both masks are values of BlockingMask. Creatures and piles have fixed ones.
    virtual int GetBlockingMaterialMask() const { return m_nBlockingMaterialMask; }
    virtual int GetNonBlockingMaterialMask() const { return m_nNonBlockingMaterialMask; }
    void SetBlockingMaterialMask(int mask) { m_nBlockingMaterialMask = mask; }
    void SetNonBlockingMaterialMask(int mask) { m_nNonBlockingMaterialMask = mask; }

    bool GetTestTriggers() const { return m_bTestTriggers; }
    // Switches the tests on, whatever it is given.
    void SetTestTriggers(bool) { m_bTestTriggers = true; }

    // The player, who alone remembers the last slide so as not to jitter against an obstacle. Else null.
    virtual CPlayerCreature* GetPlayer() const { return nullptr; }

    bool m_bValid = false;
    CArea* m_pArea;
    CPathInfo* m_pPathInfo = nullptr;
    int m_nMoveFlags = 0; // MoveFlag
    bool m_bUseRK4 = false;
    Mode m_nMoveMode = Mode::Explore;
    CObjectId m_oidObject;
    float m_fMaxMoveSpeed = 0;
    float m_fTimeStep = 0;
    float m_fAcceleration = 0;
    float m_fSpinRate = 0; // in degrees a second
    float m_fPersonalSpace = 0;
    float m_fLineTestHeight = 0;
    Vector m_vPosition{};
    Vector m_vTargetPosition{};
    Vector m_vVelocity{};
    Vector m_vDesiredVelocity{};
    Vector m_vOrientation{};
    Vector m_vDesiredOrientation{};
    int m_nBlockingMaterialMask = Blocking_NonWalkable;
    int m_nNonBlockingMaterialMask = 0;
    bool m_bTestTriggers = false;
};

// Also chooses the creature's turns and gaits. The caller sets the time step and the desired velocity.
class CMoveDataCreature : public CMoveData {
public:
    // A smaller part of the stick's direction counts as none.
    static constexpr float StickDeadZone = 0.1f;

    // Not valid without a creature, or while its combat animation forbids it to move.
    explicit CMoveDataCreature(CCreature* creature);

    // Which of the eight directions the movement has, and that direction's clockwise angle from the facing
    // in degrees. Either result may be null.
    static void GetCombatMovementDirection(Vector facing, Vector movement, float* angle,
                                           MoveDirection* direction);

    bool CheckPositionOnly() const override { return false; }
    CMoveDataCreature* IsCMoveDataCreature() override { return this; }
    // A creature that uses its combat walk moves in the nearest of the eight directions.
    void SetDesiredVelocity(const Vector& velocity) override;
    bool UseOwnRules() override { return UseTurnAnim(); }
    void ApplyNewValuesToObject(const Vector& position, const Vector& orientation,
                                const Vector& velocity) override;
    int GetBlockingMaterialMask() const override;
    int GetNonBlockingMaterialMask() const override;
    CPlayerCreature* GetPlayer() const override;

    // True when the creature turns by an animation instead of moving.
    bool UseTurnAnim();

    CCreature* m_pCreature;
    Vector m_vStickInput{}; // the player's: x to the right, y forward

private:
    void ApplyStanding(const Vector& position, const Vector& orientation);
    void ApplyMoving(const Vector& position, const Vector& orientation, const Vector& velocity);
    MoveDirection AdjustByStick(MoveDirection direction) const;
    void Place(const Vector& position, const Vector& orientation);
};

class CMoveDataGroundPile : public CMoveData {
public:
    explicit CMoveDataGroundPile(CGroundPile* pile);

    bool CheckPositionOnly() const override { return false; }
    void ApplyNewValuesToObject(const Vector& position, const Vector& orientation,
                                const Vector& velocity) override;
    int GetBlockingMaterialMask() const override { return Blocking_NonWalkable; }
    int GetNonBlockingMaterialMask() const override { return 0; }

    CGroundPile* m_pGroundPile;
};

// The player's last step in a fight.
extern MoveDirection g_nLastCombatMoveDirection;
extern float g_fLastEightWayAngle;
// Counts down from the delay while the player keeps moving forward in a fight. Below 0 the player runs.
extern float g_fTimeInCombatDirectionForward;
inline constexpr float g_fCombatRunDelay = 0.2f;
