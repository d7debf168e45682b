#include "game/player/StatTexts.h"

#include "game/creatures/CCreature.h"
#include "game/hud/floaties/CFloatyManager.h"

namespace {

constexpr int NO_CHI_FLOATY = 14;
constexpr int NO_CHI_TEXT = 113474;
constexpr int NO_FOCUS_FLOATY = 15;
constexpr int NO_FOCUS_TEXT = 75430;

} // namespace

void ShowLackOf(Stat stat, CCreature& creature) {
    if (stat == Stat::Chi)
        CFloatyManager::CreateFloatyTextFireAndForget(&creature, NO_CHI_FLOATY, NO_CHI_TEXT);
    else if (stat == Stat::Focus)
        CFloatyManager::CreateFloatyTextFireAndForget(&creature, NO_FOCUS_FLOATY, NO_FOCUS_TEXT);
}
