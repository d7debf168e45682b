#pragma once

// All fighting styles with their moves and animations. A style's number is its row in the style list.
//
// The combat system holds the one tree, from the start of the services to their end. The functions at the end
// of this file look into it.

#include "core/resources/CResRef.h"
#include "game/combat/styles/CStyleStorage.h"
#include "game/world/CObjectId.h"

#include <memory>

// StyleColumn has the members' positions in the style list.
struct CStyleGroup {
    // The type of a row that only keeps a number free.
    static constexpr int NotAStyle = 3;

    void Load(int style, const CStyleAnimStorage& base);

    uint32_t m_nNameRef = 0;
    uint32_t m_nDescRef = 0;
    CResRef m_refIcon;
    int m_nWeaponCount = 0;
    CResRef m_refWeapon;
    int m_nDuration = 0; // the uses of a temporary style
    CResRef m_refAnimSet;
    bool m_bExtendsBaseAnims = false;
    int m_nCombatTemplate = 0;
    int m_nChiLevelCost = 0;
    int m_nSchool = 0;
    float m_fMoveSpeed = 0;
    int m_nType = NotAStyle;
    int m_nSwitchOutCrust1 = 0;
    int m_nSwitchOutCrust2 = 0;
    bool m_bStickEvade = false;
    float m_fColumn21 = 0;
    bool m_bChiStyle = false; // the bars over the foes show their chi too
    float m_fHealSpeed = 0;
    float m_fChiHealCost = 0;
    int m_nDeathEffect = 0;
    int m_nDeathEffectParameter = 0;
    int m_nSwitchInCrust = 0;
    int m_nSecWeaponCount = 0;
    CResRef m_refSecWeapon;
    CResRef m_refAnimSetImage;
    CResRef m_refStyleImage;

    int m_nAnimSetLoads = 0;                        // the models that hold the animation set now
    std::unique_ptr<CStyleStorage> m_pStyleStorage; // null for a row that is no style
};

class CStyleTreeStorage {
public:
    // Reads the rules, which must have been loaded.
    CStyleTreeStorage();

    // Null outside the style list.
    CStyleGroup* GetGroup(int style);
    int GetCount() const { return static_cast<int>(m_pStyleGroups.size()); }
    const CStyleAnimStorage& GetBaseAnimations() const { return *m_pBaseAnimStorage; }

private:
    std::unique_ptr<CStyleAnimStorage> m_pBaseAnimStorage;
    std::vector<CStyleGroup> m_pStyleGroups;
};

// Null outside the style list.
CStyleGroup* FindStyleGroup(int style);
// Null also for a row that is no style.
const CStyleStorage* FindStyleMoves(int style);
const CMoveStorage* FindStyleMove(int style, int row);
// A row without a name where the style or the animation isn't there.
const CAnimMoveStorage& StyleAnimation(int style, int animation);
int BaseAnimationCount();
// Finishes the crusts that a creature shows for as long as it fights in the style.
void FinishStyleCrusts(int style, CObjectId creature);
// The name under which the resource manager knows one of a style's resource images.
CExoString StyleImagePath(const CResRef& image);
