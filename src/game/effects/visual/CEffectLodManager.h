#pragma once

// Keeps the number of effects on the screen bounded. Visual effects and crusts that may be stripped register
// here, and when there are more than ten, the oldest go. Nothing is stripped in a cut-scene.

#include <cstddef>
#include <variant>
#include <vector>

class CCrustEffect;
class CVisualEffect;

class CEffectLodManager {
public:
    using LodEffectDatum = std::variant<CVisualEffect*, CCrustEffect*>;

    static constexpr size_t MaximumEffects = 10;

    static bool IsEffectLodEnabled();
    // Small effects are left out while the screen is busy.
    static bool AllowDustpuffs();
    static bool AllowFootsteps();

    // An effect removes itself before it is deleted.
    static void AddLodEffect(LodEffectDatum effect);
    static void RemoveLodEffect(LodEffectDatum effect);
    static void PruneLodEffectList();
    static void Clean();

private:
    static inline std::vector<LodEffectDatum> cm_lstLodEffectData; // the oldest first
    static inline bool cm_bFreezeAdditions = false;
};
