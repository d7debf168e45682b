#pragma once

// Builds a creature's models from its rows in the appearance and heads tables, and keeps what the appearance
// says about moving. Speeds are in metres a second.

#include "core/base/CExoString.h"
#include "core/resources/CResRef.h"
#include "game/combat/CCdFighter.h"

class CAnimBaseHead;
class CZypObject;
class TableRow;

class CCreatureAppearance {
public:
    static constexpr int NoRow = 65535;

    explicit CCreatureAppearance(CAnimBaseHead* animBase);

    // Reads the speeds afresh, and loads the body unless it is that row's already.
    bool CreateBodyAppearance(int appearance);
    // A negative type stands for the first head that fits the body's neck, or for a random one of them.
    // False when a head is wanted and can't be loaded.
    bool CreateHeadAppearance(int headType, bool random);
    // True when the appearance's crust effect is running.
    bool CreateSpawnCrust(int appearance);

    bool InitShadowSets(int appearance);
    bool EnableFullShadows();
    bool EnableHalfShadows();

    // The object whose part "camerahook" the cameras follow. Null without a body.
    CZypObject* GetCameraFollowPart() const;
    // Of the head bone above the feet.
    float GetHeight() const;
    float GetHeadHeightOffset() const;

    void SetSkeletonType(const CExoString& name);

    CAnimBaseHead* m_pAnimBase; // not owned
    int m_nAppearance = NoRow;
    int m_nHeadType = NoRow;
    bool m_bBodyChanged = false; // the head has to be loaded again
    float m_fShadowScale = 1;
    CResRef m_cShadowModel;
    bool m_bFullShadows = true;
    int m_nCrustSkeleton = 0;
    int m_nSpawnCrust = -1;

    float m_fDriveAccl = 0;
    float m_fMaxSpeed = 0; // the player's control changes it
    float m_fDriveMaxSpeed = 0;
    float m_fDriveMaxSpeedBase = 0;
    // The speeds at which the feet of these gaits don't slide.
    float m_fDriveAnimSneak = 0;
    float m_fDriveAnimWalk = 0;
    float m_fDriveAnimJog = 0;
    float m_fDriveAnimRun = 0;
    int m_nSpinRate = 0; // in degrees a second

    SkeletonType m_nSkeletonType{};
    int m_nAnimModBase = 0;
    int m_nAnimGroupsBlocked = 0;
    float m_fAnimMoveScale = 1;
    bool m_bPlayDamageAnimations = true;
    bool m_bEvadeAI = false;
    CExoString m_sFloatyHook;

private:
    CZypObject* Body() const;
    void ReadMovement(int appearance);
    void LoadBody(const TableRow& row);
    int ChooseHead(bool random) const;
    bool LoadHead(int headType);
    void ClearHeadEnvMap();
};
