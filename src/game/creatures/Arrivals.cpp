/*
 * Shows a creature's sudden appearance with a visual effect at its head. Arrivals and teleports
 * also fade the models in, over 0.5 and 3 seconds.
 */
#include "game/creatures/Arrivals.h"

#include "game/animation/CAnimBaseHead.h"
#include "game/creatures/CCreature.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"

namespace {

constexpr uint16_t TeleportEffect = 8020;
constexpr uint16_t ArrivalEffect = 8104;

void ShowOnHead(CCreature& creature, uint16_t effect, uint32_t milliseconds = 0) {
    creature.m_pVisualEffects->Create(effect, CGameObject_VisualEffects::Instant, EffectLodability::Unset,
                                      milliseconds, 0, {}, "HeadBone", "Root");
}

// A follower, who would be whole again in the next frame, is left to the fade until it is over.
void FadeIn(CCreature& creature, float seconds) {
    // Starts from fully transparent, so that the fade has the whole way to go. It ends at
    // m_fDestAlpha, which may be less than 1.
    creature.SetModelAlpha(0);
    // m_pAnimBase is used without a test, so the creature must be active by now.
    creature.m_pAnimBase->FadeAlpha(creature.m_fDestAlpha, seconds);
    creature.m_bFadingToDestAlpha = true;
}

} // namespace

void ShowSummoning(CCreature& follower) {
    constexpr uint32_t Milliseconds = 10;
    ShowOnHead(follower, TeleportEffect, Milliseconds);
}

void ShowArrival(CCreature& follower) {
    constexpr float FadeSeconds = 0.5f;
    ShowOnHead(follower, ArrivalEffect);
    FadeIn(follower, FadeSeconds);
}

void ShowTeleport(CCreature& fighter) {
    constexpr float FadeSeconds = 3;
    ShowOnHead(fighter, TeleportEffect);
    FadeIn(fighter, FadeSeconds);
}
