// The effects that a creature's moves bring about besides damage: harmonic combos, spells and scripted hits.

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/hits/MoveEffects.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"

namespace {

constexpr float ChanceOfFollowersCheer = 0.25f;

// The column "TargetType" of the table of spells.
enum class SpellTarget { Target = 0, Caster = 1 };

// The first half of a combo: puts the move's mark on the target, for a later finisher to find.
// Plot creatures, bosses and those without the default death can't be marked.
void MarkForHarmonicCombo(CCreature& target, const CAnimMoveStorage& move, int style) {
    const auto mark = static_cast<uint16_t>(move.m_nHarmonicStarter);
    if (mark == 0 || target.HasFlag(GameObjectFlag::Plot) || target.IsBossCreature() ||
        !target.m_bUseDefaultDeath)
        return;

    // Kept on the target because ApplyFinisher reads it later, when another move, perhaps of
    // another style, completes the combo.
    target.m_nHarmonicStyle = style;
    auto effect = MakeEffect(EffectRow::HarmonicStart, mark, {});
    effect->m_fDelay = move.m_fHarmonicDelay;
    effect->m_nSpellId = static_cast<uint32_t>(style);
    target.ApplyEffect(std::move(effect));
}

// Without an effect in the combo's row it returns false before it has touched the target.
bool ApplyFinisher(const CPlayerCreature& player, CCreature& target, const TableRow& combo) {
    auto effect = CCampaign::Create2DAEffect(combo.Int("Effect"), combo.Int("Parameter"));
    if (!effect)
        return false;
    if (target.GetStatus(Status::Blocking))
        target.BreakBlock();
    // Carries the style that began the combo, not the one that finishes it.
    target.SetStatus(Status::HarmonicCombo, true, static_cast<uint32_t>(target.m_nHarmonicStyle));
    effect->SetUnblockable();
    effect->SetCreator(target.GetId());
    target.m_oidLastDamager = player.GetId(); // The effect doesn't name him.
    target.ApplyEffect(std::move(effect));
    return true;
}

// Returns whether the finisher took effect, which decides if the ordinary hit goes on. With too
// little chi, the marks stay on the target and nothing is paid.
bool FinishHarmonicCombo(CPlayerCreature& player, CCreature& target, const TableRow& combo) {
    bool finished = false;
    if (const int cost = combo.Int("ChiCost"); FloatToInt(player.m_fChi) >= cost) {
        finished = ApplyFinisher(player, target, combo);
        // Removes the marks, so the next finisher needs a new starter.
        target.m_cDurationStatusList.ClearAllStatuses();
        auto payment = MakeEffect(EffectRow::ModChi, 0, player.GetId());
        // The price goes in as a negative change: a cost of 20 gives -20.
        payment->SetInteger(0, -cost);
        player.ApplyEffect(std::move(payment));
    }

    if (const int shake = combo.Int("ScreenShake"); shake > 0)
        player.VisualEffect_Create(shake);
    // One of the two is always heard: in about a quarter of the cases the follower's, otherwise
    // the player's own.
    if (CCombatAI::ThrowCoin(ChanceOfFollowersCheer))
        player.PlaySoundSetOnHenchman(CreatureCry::PlayersFeat);
    else
        player.SoundSource_PlaySoundSet(CreatureCry::Triumph);
    return finished;
}

// The effect goes on the caster, and the target is only named in it. This doesn't pass through
// CCombatCD, so there is no impact sound, retaliation or damage from the row.
void CastOnSelf(CCreature& caster, CObjectId target, int move, int style) {
    auto effect = CCampaign::Create2DAEffectByAnimation(move, style);
    if (!effect)
        return;
    effect->SetCreator(caster.GetId());
    effect->m_nSpellId = static_cast<uint32_t>(style);
    // Cleared first, so that the move alone decides whether the effect is unblockable.
    effect->m_nSubtype &= ~CGameEffect::SubtypeUnblockable;
    if (IsUnblockable(caster, StyleAnimation(style, move)))
        effect->SetUnblockable();
    effect->SetObjectID(0, target);
    effect->SetObjectID(1, caster.GetId());
    caster.ApplyEffect(std::move(effect));
    caster.ResolveHarmonicCombos(target, move, style);
}

} // namespace

// Only the player makes combos. True means that a finisher took effect, and the caller then drops
// the rest of the hit.
bool CCreature::ResolveHarmonicCombos(CObjectId target, int move, int style) {
    CPlayerCreature* player = AsCPlayerCreature();
    CCreature* victim = FindCreature(target);
    if (!player || !victim)
        return false;

    const CAnimMoveStorage& values = StyleAnimation(style, move);
    MarkForHarmonicCombo(*victim, values, style);

    // Only the first status in the list counts, and its id is the row of the combo. That row is
    // looked up before FinishHarmonicCombo runs, which clears the list.
    const auto& marks = victim->m_cDurationStatusList.GetStatuses();
    if (static_cast<uint16_t>(values.m_nHarmonicFinisher) == 0 || marks.empty() ||
        marks.front().m_nId == Status::None)
        return false;
    return FinishHarmonicCombo(*player, *victim,
                               TableRow(RulesTable::Harmonics, static_cast<int>(marks.front().m_nId)));
}

void CCreature::ResolveCastSpellEffects(int spell, CObjectId target, int move, int style) {
    if (move == -1 || style == NoStyle)
        return;

    const TableRow row(RulesTable::Spells, spell);
    const auto kind = static_cast<SpellTarget>(row.Int("TargetType"));
    // A scripted effect goes to its defender and replaces the cast on oneself. For a spell with a
    // target, the scripted move is looked up later, when the hit is applied.
    if (kind == SpellTarget::Caster && !ExecuteScriptedMoveEffect()) {
        CastOnSelf(*this, target, move, style);
    } else if (kind == SpellTarget::Target) {
        // The closest target is sought only if the spell's row asks for it. Otherwise an invalid
        // id goes on, and the hit comes to nothing.
        if (!target.IsValid() && row.Int("SelectTarget") != 0)
            target = GetClosestTarget();
        // Such a spell strikes no limb, so its sparks fly at the target's feet.
        const CCreature* victim = FindCreature(target);
        // From here the spell runs like a blow, with its damage and combos; the fields left out
        // keep their defaults, so it deals damage and counts as from behind.
        CCombatCD::ApplyAllDamageEffectsWork({.attacker = GetId(),
                                              .target = target,
                                              .move = move,
                                              .style = style,
                                              .point = victim ? victim->GetPosition() : Vector{},
                                              .ranged = true});
    }
}

// True only if a scripted move with an effect has a defender to receive it; in any other case
// nothing is applied and the caller may go on with its own effect.
bool CCreature::ExecuteScriptedMoveEffect() {
    const CCutsceneStyleMove* move = FindScriptedMoveWithEffect(*this);
    CCreature* defender = move ? move->GetDefender() : nullptr;
    if (!defender)
        return false;
    defender->ApplyEffect(CreateScriptedMoveEffect(*move));
    return true;
}
