/*
 * Builds every style from its row in the style list and lets the rest of the game look styles up
 * by number. The constructor loads the shared base animations first, because each group that
 * extends them is given a reference while it loads. The free functions reach the tree through the
 * combat system, and most of them build on FindStyleGroup, so that a bad number ends in null or a
 * default row.
 */
#include "game/combat/styles/CStyleTreeStorage.h"

#include "game/Game.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/world/TableRow.h"

namespace {

// A row of the style groups, not of the style list.
constexpr int BaseAnimationsGroup = 33;
constexpr float UsualMoveSpeed = 2;

CStyleTreeStorage& Tree() {
    return Combat().m_pCombatStyles->m_StyleTreeStorage;
}

} // namespace

void CStyleGroup::Load(int style, const CStyleAnimStorage& base) {
    using enum StyleColumn;
    const TableRow row(RulesTable::Styles, style);
    m_nType = row.Int(Type);
    // The other members keep their defaults here, and the null m_pStyleStorage is what callers see
    // of such a row.
    if (m_nType == NotAStyle)
        return;

    m_nNameRef = row.Int(Name);
    m_nDescRef = row.Int(Description);
    m_refIcon = row.Text(Icon);
    m_nWeaponCount = row.Int(WeaponCount);
    m_refWeapon = row.Text(WeaponModel);
    m_nDuration = row.Int(Duration);
    m_refAnimSet = row.Text(AnimSet);
    m_bExtendsBaseAnims = row.Int(ExtendsBaseAnims) != 0;
    m_nCombatTemplate = row.Int(CombatTemplate);
    m_nChiLevelCost = row.Int(ChiLevelCost);
    m_nSchool = row.Int(School);
    // A speed of 0 or less counts as not given: 0 becomes 2, while 1.5 stays.
    m_fMoveSpeed = row.Float(MoveSpeed) > 0 ? row.Float(MoveSpeed) : UsualMoveSpeed;
    m_nSwitchOutCrust1 = row.Int(SwitchOutCrust1);
    m_nSwitchOutCrust2 = row.Int(SwitchOutCrust2);
    m_bStickEvade = row.Int(StickEvade) != 0;
    m_fColumn21 = row.Float(Column21);
    m_bChiStyle = row.Int(ChiStyle) != 0;
    m_fHealSpeed = row.Float(HealSpeed);
    m_fChiHealCost = row.Float(ChiHealCost);
    m_nDeathEffect = row.Int(DeathEffect);
    m_nDeathEffectParameter = row.Int(DeathEffectParameter);
    m_nSwitchInCrust = row.Int(SwitchInCrust);
    m_nSecWeaponCount = row.Int(SecondaryWeaponCount);
    m_refSecWeapon = row.Text(SecondaryWeaponModel);
    m_refAnimSetImage = row.Text(AnimSetImage);
    m_refStyleImage = row.Text(StyleImage);
    // The moves and animations come from the style group in the Group column, whose number may
    // differ from the style's own.
    m_pStyleStorage = std::make_unique<CStyleStorage>(row.Int(Group), m_bExtendsBaseAnims ? &base : nullptr,
                                                      row.Text(SoundSet));
}

// The vector gets its full size once and is never resized, so pointers from GetGroup hold for as
// long as the tree does.
CStyleTreeStorage::CStyleTreeStorage()
    : m_pBaseAnimStorage(std::make_unique<CStyleAnimStorage>(BaseAnimationsGroup, nullptr))
    , m_pStyleGroups(RowCount(RulesTable::Styles)) {
    for (int style = 0; style < GetCount(); ++style)
        m_pStyleGroups[style].Load(style, *m_pBaseAnimStorage);
}

CStyleGroup* CStyleTreeStorage::GetGroup(int style) {
    return style >= 0 && style < GetCount() ? &m_pStyleGroups[style] : nullptr;
}

CStyleGroup* FindStyleGroup(int style) {
    return Tree().GetGroup(style);
}

const CStyleStorage* FindStyleMoves(int style) {
    const CStyleGroup* group = FindStyleGroup(style);
    // The result is null both for a number outside the list and for a row that is no style.
    return group ? group->m_pStyleStorage.get() : nullptr;
}

const CMoveStorage* FindStyleMove(int style, int row) {
    const CStyleStorage* moves = FindStyleMoves(style);
    return moves ? moves->GetMove(row) : nullptr;
}

// Returns a reference in either case, so callers needn't check for null. An unknown style gives
// the shared default row.
const CAnimMoveStorage& StyleAnimation(int style, int animation) {
    const CStyleStorage* moves = FindStyleMoves(style);
    return moves ? moves->m_cAnimStorage.GetMoveByIndex(animation) : g_GetMoveByIndexDefaultMove;
}

int BaseAnimationCount() {
    return Tree().GetBaseAnimations().GetCount();
}

void FinishStyleCrusts(int style, CObjectId creature) {
    const CStyleGroup* group = FindStyleGroup(style);
    if (!group)
        return;
    for (const int crust : {group->m_nSwitchOutCrust1, group->m_nSwitchOutCrust2, group->m_nSwitchInCrust}) {
        // Zero stands for no crust. A row that is no style has all three at 0, so nothing is
        // finished for it.
        if (crust > 0)
            CCrustEffect::Finish(creature, crust, false);
    }
}

CExoString StyleImagePath(const CResRef& image) {
    return CExoString("HD0:\\Data\\") + image.GetResRefStr();
}
