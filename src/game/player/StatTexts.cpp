/*
 * Puts a floating text or a crust on a creature that is short of chi or focus. The two functions
 * are independent, and each checks the stat itself.
 */
#include "game/player/StatTexts.h"

#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/hud/floaties/CFloatyManager.h"

namespace {

constexpr int NoChiFloaty = 14;
constexpr int NoChiText = 113474;
constexpr int NoFocusFloaty = 15;
constexpr int NoFocusText = 75430;

constexpr int NoChiCrustMilliseconds = 1000;

} // namespace

void ShowLackOf(Stat stat, CCreature& creature) {
    if (stat == Stat::Chi)
        CFloatyManager::CreateFloatyTextFireAndForget(&creature, NoChiFloaty, NoChiText);
    else if (stat == Stat::Focus)
        CFloatyManager::CreateFloatyTextFireAndForget(&creature, NoFocusFloaty, NoFocusText);
}

bool ShowEmptyCrust(Stat stat, CCreature& creature) {
    const bool chi = stat == Stat::Chi;
    const int crust = chi ? CreatureCrust::OutOfChi : CreatureCrust::OutOfFocus;
    // For any other stat the line above has picked the focus crust, so this test must come before
    // Create.
    if ((!chi && stat != Stat::Focus) || CCrustEffect::IsEffectActive(creature.GetId(), crust, true))
        return false;
    // Chi gets a fixed 1000 milliseconds, while focus passes DurationOfAnimation instead of a
    // length.
    CCrustEffect::Create(crust, creature.GetId(), EffectLodability::Lodable,
                         chi ? NoChiCrustMilliseconds : CCrustEffect::DurationOfAnimation);
    return true;
}
