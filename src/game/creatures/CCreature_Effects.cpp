/*
 * Decides what becomes of an effect before it reaches the creature's list of effects. ApplyEffect
 * turns away creatures that are immune, lets ResolveForBoss swap the effect for the variant meant
 * for bosses, and then looks at its duration. A timed effect that is already running is extended
 * instead of being added again; a new one is cut to the cap for its target.
 */
#include "core/base/Log.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/hud/floaties/CFloatyManager.h"

#include <algorithm>

namespace {

// The seconds that a timed effect may last: on the player and on bosses, and on everybody else.
constexpr float ShortCap = 5;
constexpr float LongCap = 20;

// Values of the column "BossEffect". Those above 0 are rows of the table of effects.
constexpr int BossesAreImmune = -1;

void ShowBossResistance(CCreature& boss) {
    // A boss in a cutscene or past fighting shows no sign of resistance, though the effect is
    // still replaced.
    if (IsCutsceneRunning() || boss.IsDeadOrDying())
        return;
    CCrustEffect::Create(boss.IsLarge() ? CreatureCrust::LargeBossResists : CreatureCrust::BossResists,
                         boss.GetId(), EffectLodability::Unset, CCrustEffect::DurationOfAnimation);
    CFloatyManager::ShowImmunity(&boss);
}

std::unique_ptr<CGameEffect> MakeBossVariant(const CGameEffect& effect, const TableRow& row) {
    auto variant = CCampaign::Create2DAEffect(row.Int("BossEffect"), row.Int("BossEffectParam"));
    if (variant) {
        // Creator, spell and first object id carry over, so the variant still belongs to whoever
        // caused the original. The duration comes from the boss's own column.
        variant->SetCreator(effect.m_oidCreator);
        variant->m_nSpellId = effect.m_nSpellId;
        variant->m_fDuration = row.Float("BossEffectDuration");
        variant->SetObjectID(1, effect.GetObjectID(1));
    }
    return variant;
}

// What a boss takes instead of the effect, or null. A variant may have a variant of its own.
std::unique_ptr<CGameEffect> ResolveForBoss(CCreature& boss, std::unique_ptr<CGameEffect> effect) {
    std::vector<std::pair<int, int>> replaced; // tables and rows
    while (effect && effect->m_n2DA > 0) {
        const TableRow row(static_cast<RulesTable>(effect->m_n2DA), effect->m_nRowIndex);
        const int variant = row.Int("BossEffect");
        // Immunity ends the search without any feedback for this row. A value of 0 keeps the
        // effect as it is.
        if (variant == BossesAreImmune)
            return nullptr;
        if (variant <= 0)
            break;

        const std::pair source(effect->m_n2DA, effect->m_nRowIndex);
        // If row A leads to B and B back to A, the third pass finds A in the list and the boss
        // takes A, where the loop would otherwise never end.
        if (std::ranges::count(replaced, source) > 0) {
            LogLine("The boss effects of table %d, row %d lead in a circle", source.first, source.second);
            break;
        }
        replaced.push_back(source);
        if (row.Int("BossEffectFeedback") != 0)
            ShowBossResistance(boss);
        // If no variant can be made, the effect becomes null, the loop ends and the boss takes
        // nothing.
        effect = MakeBossVariant(*effect, row);
    }
    return effect;
}

void Extend(CCreature& creature, CGameEffect& running, const CGameEffect& effect, bool shortCap) {
    // Only the time is taken from the new effect; the running one keeps its other values.
    running.AddToExpiryTime(effect.m_fDuration, shortCap, running.Timer());

    const bool unblockable = effect.IsUnblockable() || effect.m_bScripted;
    int blocked = 0;
    const int resistance =
        creature.GetEffectResistance(effect.m_nSpellId, unblockable, effect.m_oidCreator, blocked);
    // A weakness is a negative resistance.
    if (unblockable && resistance <= int64_t{effect.m_nEffectiveDamage} &&
        creature.GetStatus(Status::Blocking))
        creature.BreakBlock();
}

} // namespace

// Takes ownership in every case: an effect that is refused, or only lends its time to a running
// one, is gone when this returns.
bool CCreature::ApplyEffect(std::unique_ptr<CGameEffect> effect, bool loading, bool radius) {
    if (!effect || m_pCombatAI->GetNeutralStatus(NeutralStatus::ImmuneToEffects))
        return false;
    if (IsBossCreature())
        effect = ResolveForBoss(*this, std::move(effect));
    if (!effect)
        return false;

    if (effect->HasExpiryTime()) {
        const bool shortCap = IsPlayer() || IsBossCreature();
        CGameEffect* running = m_pEffects->FindEffect(effect->m_nType, effect->m_nRowIndex);
        // Type and row must both match, and a running effect without a duration isn't extended.
        if (running && running->m_fDuration > 0) {
            Extend(*this, *running, *effect, shortCap);
            return true;
        }
        // An effect of 30 seconds lasts 5 on the player or a boss and 20 on others; one of 3
        // seconds stays at 3.
        effect->m_fDuration = std::min(effect->m_fDuration, shortCap ? ShortCap : LongCap);
    }
    return m_pEffects->ApplyEffect(std::move(effect), loading, radius);
}
