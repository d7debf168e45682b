/*
 * Provides the steps that the effect handlers share: making an effect from a table row, finding
 * the style behind it, and showing its visuals, text and animations on a creature. ShowStatusText
 * leaves an id in the effect that ClearStatusText later needs, so both must be given the same
 * effect, in that order. The functions keep no state of their own; what they change lives in the
 * effect, the creature, the floaty manager or the follower's panel.
 */
#include "game/effects/handlers/EffectHandlers.h"

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedHenchman.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"

namespace {

constexpr int StatusTextFloaty = 12;

} // namespace

// When the table gives no effect, a bare one with a new id takes its place, so callers use the
// result without testing it. The caller owns it until it moves it into ApplyEffect.
std::unique_ptr<CGameEffect> MakeEffect(int row, int value, CObjectId creator) {
    auto effect = CCampaign::Create2DAEffect(row, value);
    if (!effect)
        effect = std::make_unique<CGameEffect>(CGameEffect::NewId);
    effect->SetCreator(creator);
    return effect;
}

// The spell id is what the creator's styles are searched by. A creator who is gone counts as index
// -1 and so gives null. The creator's list keeps ownership, so use the pointer at once and don't
// store it.
const CStyleDescriptor* CreatorsStyle(const CGameEffect& effect) {
    const CCreature* creator = FindCreature(effect.m_oidCreator);
    const int index = creator ? creator->GetStyleIndex(static_cast<int>(effect.m_nSpellId)) : -1;
    return index >= 0 ? creator->m_lstStyles[index].get() : nullptr;
}

bool IsMadeByFollower(const CGameEffect& effect) {
    return Player() && effect.m_oidCreator == Player()->GetCurrentHenchmenObjectId();
}

void StartCrust(const CCreature& creature, int row, EffectLodability lodability, int milliseconds) {
    if (row > 0)
        CCrustEffect::Create(row, creature.GetId(), lodability, milliseconds);
}

void FinishCrust(const CCreature& creature, int row) {
    if (row > 0)
        CCrustEffect::Finish(creature.GetId(), row, false);
}

void ShowVisualEffect(CCreature& creature, int row, EffectLodability lodability) {
    if (row > 0)
        creature.m_pVisualEffects->Create(row, CGameObject_VisualEffects::Instant, lodability);
}

// The id stored has two meanings: for the selected follower it is the number of the text itself,
// for others the id of the managed floaty. ClearStatusText tells them apart by the same test.
void ShowStatusText(CCreature& creature, CGameEffect& effect, int text) {
    if (text <= 0)
        return;
    if (!creature.GetIsSelectedHenchman()) {
        effect.m_nManagedFloatyID =
            CFloatyManager::CreateFloatyTextManaged(&creature, StatusTextFloaty, text);
    } else if (auto* panel = Gui().Find<CPanelCurrentSelectedHenchman>()) {
        panel->SetHenchmanStatus(text, true);
        effect.m_nManagedFloatyID = text;
    }
}

// An id of 0 means that no text was stored.
void ClearStatusText(CCreature& creature, const CGameEffect& effect) {
    if (effect.m_nManagedFloatyID == 0)
        return;
    if (!creature.GetIsSelectedHenchman())
        CFloatyManager::KillElementManaged(effect.m_nManagedFloatyID, creature.GetId());
    else if (auto* panel = Gui().Find<CPanelCurrentSelectedHenchman>())
        panel->SetHenchmanStatus(effect.m_nManagedFloatyID, false);
}

void PlayReadyAnimation(CCreature& creature) {
    if (creature.m_pCombatAnimation)
        creature.m_pCombatAnimation->PlayReadyAnimation();
}

void ResetCombatAnimation(CCreature& creature) {
    if (creature.m_pCombatAnimation)
        creature.m_pCombatAnimation->Reset();
}

void InterruptCombatAnimation(CCreature& creature) {
    if (creature.m_pCombatAnimation)
        creature.m_pCombatAnimation->ResetExcludingMeta(true);
}

// The queue is tested before use because a creature may have none.
void QueueEffectReaction(CCreature& creature, int animation) {
    if (CCombatAnimation* queue = creature.m_pCombatAnimation.get(); queue && animation > 0)
        queue->QueueCombatAnimation(queue->MakeElement(animation, ElementKind::EffectReaction));
}
