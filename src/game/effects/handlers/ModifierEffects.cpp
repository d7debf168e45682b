// Effects that modify how a creature fights, talks and focuses.

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/player/CPlayerCreature.h"

namespace {

// Changes a creature's statuses, skills, fighting styles and focus when an effect arrives, and
// takes back what isn't meant to stay when the effect leaves. ModifierHandlers pairs an effect
// type with its apply function and, where there is something to undo, a remove function. The
// result of apply says whether the effect is kept: STORE_EFFECT for a change that will be undone,
// DELETE_EFFECT for one that was refused or is already complete. A remove function works from the
// effect's own row, integers and floats, so these must still hold what apply read from them.
constexpr int ArmorCrustColumn = 6;

enum class StyleTypeDamageColumn { School = 1, Factor = 2, Animation = 3 };

// --- Statuses that the rules of damage read.

EffectResult OnApplyEffectArmor(CCreature& target, CGameEffect& effect, bool) {
    // Armor needs a creature in combat and a row above 0; otherwise nothing has been started yet,
    // so the effect can simply be dropped.
    if (!target.IsInCombatMode() || effect.m_nRowIndex <= 0)
        return DELETE_EFFECT;
    StartCrust(target, TableRow(RulesTable::Retaliation, effect.m_nRowIndex).Int(ArmorCrustColumn),
               EffectLodability::Exempt);
    // The status carries the row as its value, so whoever reads the status can find the row again.
    target.SetStatus(Status::Armor, true, effect.m_nRowIndex);
    return STORE_EFFECT;
}

// The row is the effect's, since the status may have been cleared meanwhile.
void OnRemoveEffectArmor(CCreature& target, CGameEffect& effect) {
    FinishCrust(target, TableRow(RulesTable::Retaliation, effect.m_nRowIndex).Int(ArmorCrustColumn));
    target.SetStatus(Status::Armor, false);
}

// These two effects aren't kept, so their statuses last until something else clears them.
EffectResult OnApplyEffectNoWeaponDrain(CCreature& target, CGameEffect&, bool) {
    target.SetStatus(Status::NoWeaponDrain, true);
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectDamageIncrease(CCreature& target, CGameEffect& effect, bool) {
    // The value of the status is the row, not an amount of damage.
    target.SetStatus(Status::DamageIncrease, true, effect.m_nRowIndex);
    return DELETE_EFFECT;
}

// --- Charm, intimidation and intuition.

void AddWrapping(int32_t& value, uint32_t amount) {
    // The sum is made in unsigned numbers because signed overflow is undefined in C++. Past the
    // largest value it wraps round, and a later subtraction of the same amount still gives back
    // the old value.
    value = static_cast<int32_t>(static_cast<uint32_t>(value) + amount);
}

// One handler serves three skills, with the member to change as its template argument. The
// effect's row index is itself the amount to add, and isn't looked up in a table.
template <int32_t CCreature::*skill>
EffectResult OnApplyEffectModSkill(CCreature& target, CGameEffect& effect, bool loading) {
    if (!target.IsPlayer()) {
        if (effect.m_nType == EffectType::ModIntimidate)
            CExoDebug::Warning(__LINE__, __FILE__, "pObject MUST be the player creature!\n");
        return DELETE_EFFECT;
    }
    // While loading, the skill is left as it stands, since adding the amount again would count it
    // twice. The effect is still stored, so that its removal can subtract the amount later.
    if (!loading)
        AddWrapping(target.*skill, effect.m_nRowIndex);
    return effect.GetDurationType() == CGameEffect::DURATION_TYPE_INSTANTANEOUS ? DELETE_EFFECT
                                                                                : STORE_EFFECT;
}

template <int32_t CCreature::*skill>
void OnRemoveEffectModSkill(CCreature& target, CGameEffect& effect) {
    // The negation happens after the cast, so it wraps as well. With a skill of 20 and a row of 5,
    // 4294967291 is added, which comes to 15.
    AddWrapping(target.*skill, -static_cast<uint32_t>(effect.m_nRowIndex));
}

// Takes both functions from the same member, so a skill can't be raised by one effect type and
// lowered in another member.
template <int32_t CCreature::*skill>
constexpr EffectHandlers SkillHandlers(EffectType type) {
    return {type, OnApplyEffectModSkill<skill>, OnRemoveEffectModSkill<skill>};
}

// --- Styles.

// The effect's first integer is the style, and its row the value that changes.
void ChangeStyle(CCreature& target, const CGameEffect& effect, float amount) {
    // The search goes on after a match, and a style that the creature doesn't have changes
    // nothing.
    for (const auto& style : target.m_lstStyles)
        if (style->m_nStyleId == effect.GetInteger(0))
            style->ModStat(StyleStat(effect.m_nRowIndex), amount, false);
}

EffectResult OnApplyEffectStyleDescriptorMod(CCreature& target, CGameEffect& effect, bool loading) {
    if (!loading)
        ChangeStyle(target, effect, effect.GetFloat(0));
    // A change for good has nothing to undo, so its effect isn't kept. With other durations it is
    // stored, and its removal passes the opposite amount.
    const bool forGood = effect.GetDurationType() == CGameEffect::DURATION_TYPE_PERMANENT ||
                         effect.GetDurationType() == CGameEffect::DURATION_TYPE_INNATE;
    return forGood ? DELETE_EFFECT : STORE_EFFECT;
}

void OnRemoveEffectStyleDescriptorMod(CCreature& target, CGameEffect& effect) {
    ChangeStyle(target, effect, -effect.GetFloat(0));
}

EffectResult OnApplyEffectModStyleTypeDamage(CCreature& target, CGameEffect& effect, bool) {
    CPlayerCreature* player = target.AsCPlayerCreature();
    // The bonus lives in fields of the player, so other targets are refused, as are effects that
    // no follower made.
    if (!player || !IsMadeByFollower(effect))
        return DELETE_EFFECT;
    const TableRow row(RulesTable::StyleTypeDamage, effect.m_nRowIndex);
    // There is one type and one factor on the player, so a later effect of this kind replaces the
    // values of an earlier one.
    player->m_nStyleTypeDamageType = row.Int(StyleTypeDamageColumn::School);
    player->m_fStyleTypeDamageFactor = row.Float(StyleTypeDamageColumn::Factor);
    if (CCreature* follower = FindCreature(effect.m_oidCreator))
        QueueEffectReaction(*follower, row.Int(StyleTypeDamageColumn::Animation));
    return STORE_EFFECT;
}

void OnRemoveEffectModStyleTypeDamage(CCreature& target, CGameEffect& effect) {
    // The two halves don't depend on each other: the follower's animation is reset even if the
    // target isn't a player, and the player's bonus is cleared even if the follower no longer
    // exists.
    if (CPlayerCreature* player = target.AsCPlayerCreature())
        player->ClearStyleTypeDamage();
    if (CCreature* follower = FindCreature(effect.m_oidCreator))
        ResetCombatAnimation(*follower);
}

// --- Focus. Each takes its amount from the effect's first float, and holds for good.

EffectResult OnApplyEffectAddFocusPacket(CCreature& target, CGameEffect& effect, bool) {
    // The fraction of the amount is cut off toward zero before it is added: a maximum of 5 and a
    // float of 2.7 give 7.
    target.m_cFocus->SetPacketsMax(
        FloatToInt(target.m_cFocus->m_fPacketsMax + std::trunc(effect.GetFloat(0))));
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectAddFocusDamageBonus(CCreature& target, CGameEffect& effect, bool) {
    // Replaces the former value and doesn't add to it, so applying the effect twice is the same as
    // applying it once. Speed and daze work likewise.
    target.m_cFocus->m_fDamage = effect.GetFloat(0);
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectAddFocusSpeed(CCreature& target, CGameEffect& effect, bool) {
    target.m_cFocus->m_fFocusTimeFactor = effect.GetFloat(0);
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectAddFocusInvul(CCreature& target, CGameEffect& effect, bool) {
    // Compared as a float, so 0.5 already switches this on; 0 or less switches it off again.
    target.m_cFocus->m_nInvulnerable = effect.GetFloat(0) > 0;
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectAddFocusVul(CCreature& target, CGameEffect& effect, bool) {
    target.m_cFocus->m_nVulnerable = effect.GetFloat(0) > 0;
    return DELETE_EFFECT;
}

EffectResult OnApplyEffectAddFocusDazed(CCreature& target, CGameEffect& effect, bool) {
    target.m_cFocus->m_fDazed = effect.GetFloat(0);
    return DELETE_EFFECT;
}

// An entry without a third member has no remove function, and its change stays when the effect is
// gone. An effect type that is missing here isn't offered to the caller of ModifierEffects.
constexpr EffectHandlers ModifierHandlers[] = {
    {EffectType::Armor, OnApplyEffectArmor, OnRemoveEffectArmor},
    {EffectType::NoWeaponDrain, OnApplyEffectNoWeaponDrain},
    {EffectType::DamageIncrease, OnApplyEffectDamageIncrease},
    SkillHandlers<&CCreature::m_nIntimidate>(EffectType::ModIntimidate),
    SkillHandlers<&CCreature::m_nIntuition>(EffectType::ModIntuition),
    SkillHandlers<&CCreature::m_nCharm>(EffectType::ModCharm),
    {EffectType::StyleDescriptorMod, OnApplyEffectStyleDescriptorMod, OnRemoveEffectStyleDescriptorMod},
    {EffectType::ModStyleTypeDamage, OnApplyEffectModStyleTypeDamage, OnRemoveEffectModStyleTypeDamage},
    {EffectType::AddFocusPacket, OnApplyEffectAddFocusPacket},
    {EffectType::AddFocusDamageBonus, OnApplyEffectAddFocusDamageBonus},
    {EffectType::AddFocusSpeed, OnApplyEffectAddFocusSpeed},
    {EffectType::AddFocusInvul, OnApplyEffectAddFocusInvul},
    {EffectType::AddFocusVul, OnApplyEffectAddFocusVul},
    {EffectType::AddFocusDazed, OnApplyEffectAddFocusDazed},
};

} // namespace

// The span points into a constant with static storage, so it stays valid as long as the program
// runs.
std::span<const EffectHandlers> ModifierEffects() {
    return ModifierHandlers;
}
