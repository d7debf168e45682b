#include "game/player/StatTexts.h"

#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/hud/floaties/CFloatyManager.h"

namespace {

constexpr int NO_CHI_FLOATY = 14;
constexpr int NO_CHI_TEXT = 113474;
constexpr int NO_FOCUS_FLOATY = 15;
constexpr int NO_FOCUS_TEXT = 75430;

constexpr int NO_CHI_CRUST_MILLISECONDS = 1000;

} // namespace

void ShowLackOf(Stat stat, CCreature& creature) {
    if (stat == Stat::Chi)
        CFloatyManager::CreateFloatyTextFireAndForget(&creature, NO_CHI_FLOATY, NO_CHI_TEXT);
    else if (stat == Stat::Focus)
        CFloatyManager::CreateFloatyTextFireAndForget(&creature, NO_FOCUS_FLOATY, NO_FOCUS_TEXT);
}

bool ShowEmptyCrust(Stat stat, CCreature& creature) {
    const bool chi = stat == Stat::Chi;
    const int crust = chi ? CreatureCrust::OutOfChi : CreatureCrust::OutOfFocus;
    if ((!chi && stat != Stat::Focus) || CCrustEffect::IsEffectActive(creature.GetId(), crust, true))
        return false;
    CCrustEffect::Create(crust, creature.GetId(), EffectLodability::Lodable,
                         chi ? NO_CHI_CRUST_MILLISECONDS : CCrustEffect::DURATION_OF_ANIMATION);
    return true;
}
