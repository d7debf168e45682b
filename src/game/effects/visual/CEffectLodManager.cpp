/*
 * Keeps the lodable effects in order of their arrival and strips the oldest while there are more
 * than MaximumEffects. Footsteps and dust puffs give way earlier, once the list is more than half
 * full.
 */
#include "game/effects/visual/CEffectLodManager.h"

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CVisualEffect.h"

#include <algorithm>

bool CEffectLodManager::IsEffectLodEnabled() {
    return Campaign() && !Campaign()->IsInCutscene();
}

bool CEffectLodManager::AllowDustpuffs() {
    return !IsEffectLodEnabled() || cm_lstLodEffectData.size() <= MaximumEffects / 2;
}

bool CEffectLodManager::AllowFootsteps() {
    return AllowDustpuffs();
}

void CEffectLodManager::AddLodEffect(LodEffectDatum effect) {
    if (!cm_bFreezeAdditions)
        cm_lstLodEffectData.push_back(effect);
}

void CEffectLodManager::RemoveLodEffect(LodEffectDatum effect) {
    std::erase(cm_lstLodEffectData, effect);
}

void CEffectLodManager::PruneLodEffectList() {
    // Nothing may join while effects are being stripped, or the list could grow under the loop.
    cm_bFreezeAdditions = true;
    while (cm_lstLodEffectData.size() > MaximumEffects) {
        const LodEffectDatum oldest = cm_lstLodEffectData.front();
        // A crust's SetDeletedByLod doesn't take it off the list, so that happens here.
        RemoveLodEffect(oldest);
        std::visit([](auto* effect) { effect->SetDeletedByLod(); }, oldest);
    }
    cm_bFreezeAdditions = false;
}

void CEffectLodManager::Clean() {
    cm_lstLodEffectData = {};
}
