/*
 * Runs a creature's chi from frame to frame: gathering a charge, showing the glow, trading chi for
 * health and keeping the crusts of the combat stance up to date. ChargeChi adds to m_fChargedChi,
 * and UpdateCombatCrusts shows or hides the glow by that charge and by the ChiPowered status.
 * UpdateState heals for as long as HealingWithChi is set. The flags for shown crusts let these
 * methods run every frame without starting a crust twice.
 */
#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/player/StatTexts.h"

#include <algorithm>

namespace {

// Charging gathers the whole base in about this many frames.
constexpr uint32_t FramesOfFullCharge = 100;
// The glow appears once the charges of all frames add up to this.
constexpr int GlowThreshold = 100;

constexpr unsigned HealSound = 0;

void ShowChiGlow(CCreature& creature, EffectLodability lodability = EffectLodability::Lodable) {
    // Only the call that turns the flag on starts the crust, so its lodability is the one that
    // counts until the glow is hidden.
    if (!std::exchange(creature.m_bChiGlowShown, true))
        CreatureCrust::Start(CreatureCrust::ChiGlow, creature.GetId(), lodability);
}

void HideChiGlow(CCreature& creature) {
    if (std::exchange(creature.m_bChiGlowShown, false))
        CreatureCrust::Finish(CreatureCrust::ChiGlow, creature.GetId());
}

void AddCharge(CCreature& creature) {
    ++creature.m_nChargeFrames;
    const uint32_t base = creature.GetChiBase();
    // Without this, the division for the period below would be by zero.
    if (base == 0)
        return;
    // Whole-number division makes the time approximate. A base of 250 gives step 2 in every frame,
    // so 125 frames; a base of 40 gives step 1 in every second frame, so 80 frames.
    const uint32_t step = std::max(base / FramesOfFullCharge, 1u);
    const uint32_t period = std::max(FramesOfFullCharge / base, 1u);
    // The charge can't grow beyond the chi that the creature has now, even if its base is higher.
    if (creature.m_nChargeFrames % period == 0 && creature.m_fChargedChi < creature.m_fChi)
        creature.m_fChargedChi = std::min(creature.m_fChargedChi + static_cast<float>(step), creature.m_fChi);
}

void UpdateChiGlow(CCreature& creature) {
    if (!creature.GetStatus(Status::ChiPowered)) {
        if (creature.m_fChargedChi >= 1)
            ShowChiGlow(creature, EffectLodability::Exempt);
        else
            HideChiGlow(creature);
    } else if (!creature.m_bChiGlowShown) {
        ShowChiGlow(creature);
    } else if (creature.GetStat(Stat::Chi) < 1) {
        // Setting the same mode again is how the powered state ends when chi runs out: SetChiMode
        // hides the glow, empties the charge and clears ChiPowered.
        creature.SetChiMode(creature.m_nChiMode);
    }
}

void ShowStanceCrust(const CCreature& creature, int crust, bool wanted) {
    if (crust <= 0)
        return;
    if (!wanted)
        CreatureCrust::Finish(crust, creature.GetId());
    else if (creature.m_bStyleImageLoaded && !CreatureCrust::IsRunning(crust, creature.GetId()))
        CreatureCrust::Start(crust, creature.GetId());
}

void UpdateStanceCrusts(CCreature& creature) {
    const CStyleGroup* style = FindStyleGroup(creature.GetCurrentStyle());
    Gob* body = creature.GetBodyModel();
    if (!style || !body)
        return;
    float time = 0, length = 0;
    // The first crust lasts as long as the body is in its ready animation, the second as long as
    // no combat animation is playing. The time and length are only there to be filled.
    ShowStanceCrust(creature, style->m_nSwitchOutCrust1, body->GetAnimation("ready", &time, &length));
    ShowStanceCrust(creature, style->m_nSwitchOutCrust2, !creature.m_pCombatAnimation->IsAnimationPlaying());
}

void StopHealing(CCreature& creature) {
    creature.SetStatus(Status::HealingWithChi, false);
    creature.UpdateHenchmanHealth(0);
    // Healing also stops at full health or outside combat; the message and the flash are only for
    // a fighter who has run dry.
    if (creature.GetStat(Stat::Chi) >= 1 || !creature.IsInCombatMode())
        return;
    ShowLackOf(Stat::Chi, creature);
    CreatureCrust::Flash(CreatureCrust::OutOfChi, creature.GetId());
}

// Health and chi change by whole points, as soon as both have gathered one.
void TradeChiForHealth(CCreature& creature) {
    const auto chi = static_cast<float>(creature.GetStat(Stat::Chi));
    float health = std::floor(creature.m_fHealAccumHealth);
    float cost = std::floor(creature.m_fHealAccumChi);
    if (health < 1 || cost < 1)
        return;
    if (chi < cost) {
        // Too little chi buys a share of the health. With 3 health for 6 chi and only 4 chi left,
        // it is floor(3 * 4 / 6) = 2 health for 4 chi, so chi can't fall below zero.
        health = std::floor(health * chi / cost);
        cost = chi;
    }
    creature.SetHealth(static_cast<float>(creature.GetStat(Stat::Health)) + health);
    creature.SetChi(chi - cost);
    creature.UpdateHenchmanHealth(health);
    // Only what was traded is taken off, so fractions carry over: 3.4 gathered less 3 leaves 0.4
    // for later frames.
    creature.m_fHealAccumHealth -= health;
    creature.m_fHealAccumChi -= cost;
}

void Heal(CCreature& creature) {
    constexpr float PerCent = 100;
    const CStyleDescriptor& style = *creature.GetCurrentStyleDescriptor();
    // The heal speed is a percentage of base health. Speed 5 with base 200 and a DeltaT of 0.1
    // gives 1 health, and a chi cost of 2 makes that 2 chi.
    const float amount = style.m_fHealSpeed / PerCent * static_cast<float>(creature.GetHealthBase()) * DeltaT;
    creature.m_fHealAccumHealth += amount;
    creature.m_fHealAccumChi += amount * style.m_fChiHealCost;
    TradeChiForHealth(creature);
    if (!std::exchange(creature.m_bHealCrustShown, true))
        CreatureCrust::StartHealing(creature.GetId());
}

} // namespace

// Goes by the mode in force, so it has to be called before m_nChiMode changes, or the statuses of
// the old mode would stay.
void CCreature::ClearChiStatuses() {
    SetStatus(Status::HealingWithChi, false);
    switch (m_nChiMode) {
    case ChiMode::Charging:
        SetStatus(Status::ChargingChi, false);
        break;
    case ChiMode::Powered:
        SetStatus(Status::ChiPowered, false);
        break;
    case ChiMode::Levels:
        for (const Status level : {Status::ChiLevel1, Status::ChiLevel2, Status::ChiLevel3})
            SetStatus(level, false);
        break;
    }
}

void CCreature::SetChiMode(ChiMode mode) {
    m_nChiMode = mode;
    HideChiGlow(*this);
    m_fChargedChi = 0;
    m_nChargeFrames = 0;
    // One status is cleared: ChiPowered if it is set, otherwise ChargingChi.
    SetStatus(GetStatus(Status::ChiPowered) ? Status::ChiPowered : Status::ChargingChi, false);
}

void CCreature::ChargeChi() {
    if (GetStatus(Status::ChargingChi))
        AddCharge(*this);
    // A charge above the threshold would otherwise drive the counter down without end.
    m_nChargeGlowCounter = std::max(m_nChargeGlowCounter - FloatToInt(m_fChargedChi), 1 - GlowThreshold);
    if (m_nChargeGlowCounter <= 0) {
        m_nChargeGlowCounter += GlowThreshold;
        ShowChiGlow(*this);
    }
}

void CCreature::UpdateCombatCrusts() {
    // Outside combat the glow goes and nothing else is updated.
    if (!IsInCombatMode()) {
        HideChiGlow(*this);
        return;
    }
    if (GetStatus(Status::Blocking) && !GetStatus(Status::CombatVFXOverride))
        ResolveBlockEffects();
    UpdateChiGlow(*this);
    UpdateStanceCrusts(*this);
}

void CCreature::ResolveBlockEffects() {
    if (FindStyleMoves(GetCurrentStyle()))
        ResolveBlockVisualEffects();
}

void CCreature::UpdateState() {
    if (!GetStatus(Status::HealingWithChi)) {
        // The healing crust is finished here, on the first update after the status was cleared,
        // whoever cleared it.
        if (std::exchange(m_bHealCrustShown, false))
            CreatureCrust::Finish(CreatureCrust::Healing, GetId());
        return;
    }
    const int health = GetStat(Stat::Health);
    if (GetStat(Stat::Chi) < 1 || health >= GetStatBase(Stat::Health) || health < 1 || IsDeadOrDying())
        StopHealing(*this);
    else
        Heal(*this);
    PlayLoopingSound(HealSound, true);
}
