// Effects from the tables, and the look of the scene that scripts put aside.

#include "game/campaign/CCampaign.h"

#include "game/Game.h"
#include "game/campaign/CampaignParts.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/effects/SceneParameters.h"
#include "game/world/CArea.h"
#include "game/world/TableRow.h"

// Builds an effect from a row of the effects table. Row 0, a negative row and a missing one all
// give null, so callers have to test the result; otherwise they own it.
std::unique_ptr<CGameEffect> CCampaign::Create2DAEffect(int row, int value) {
    constexpr auto AlwaysScriptedType = static_cast<EffectType>(16);
    const TableRow rule(RulesTable::Effects, row);
    if (row <= 0 || !rule.Exists())
        return nullptr;

    auto effect = std::make_unique<CGameEffect>(CGameEffect::NewId);
    effect->m_n2DA = rule.Int("2DA");
    effect->m_nType = static_cast<EffectType>(rule.Int("EffectID"));
    effect->SetDurationType(static_cast<CGameEffect::DurationType>(rule.Int("DurationType")));
    effect->m_nRowIndex = value;
    // The value usually names the row. If the table names its own, the value becomes the first
    // integer instead: value 7 with Row 3 gives row index 3 and integer 7, with Row 0 just row
    // index 7.
    if (const int ownRow = rule.Int("Row"); ownRow > 0) {
        effect->m_nRowIndex = ownRow;
        effect->SetInteger(0, value);
    }
    effect->m_bScripted = effect->m_nType == AlwaysScriptedType || row == EffectRow::AlwaysScripted;
    return effect;
}

// Null if the move has no valid effect row. The duration comes from the move, not from the table.
std::unique_ptr<CGameEffect> CCampaign::Create2DAEffectByAnimation(int move, int style) {
    const CAnimMoveStorage& animation = StyleAnimation(style, move);
    auto effect = Create2DAEffect(animation.m_nEffectRow, animation.m_nEffectParameter);
    if (effect)
        effect->m_fDuration = animation.m_fEffectDuration;
    return effect;
}

void CCampaign::StoreFXStates() {
    *m_pFXStates = ReadSceneValues(*m_pScene);
}

void CCampaign::RestoreFXStates(float seconds, int blendType) {
    CArea* area = ActiveArea();
    if (!area)
        return;
    const AnimatedScene where{*m_pScene, WorldTimer()};
    // Only values that differ from the stored ones get an animation, which the area then owns. The
    // stored set stays and can be restored again.
    for (const auto& [id, value] : m_pFXStates->floats)
        if (value != GetTheFloat(*m_pScene, id))
            area->m_engineAnimations.Add(
                std::make_unique<CAnimateFloat>(where, id, value, seconds, blendType));
    for (const auto& [id, value] : m_pFXStates->vectors)
        if (value != GetTheVector(*m_pScene, id))
            area->m_engineAnimations.Add(
                std::make_unique<CAnimateVector>(where, id, value, seconds, blendType));
}
