#pragma once

// What the minigame's tests share: a bare level with the sample's skiff and tables, and the ways into a run.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/CMiniGame.h"
#include "tests/game/support/GameBench.h"

#include <gtest/gtest.h>

// Rows of the sample's weapon table.
namespace Charm {
enum : int { Flare = 12, Ward = 13, Slack = 14, Shutter = 15, Wick = 16 };
}

// Level 0 looks straight down from 100 above its ships, which fly 20 above flat ground. Level 1 has no
// timeline.
inline std::vector<BenchSource> BareLevel(const std::string& timeline, const std::string& moreFields = "") {
    return {{"amg1.place", "room bare\n"
                           "    sheet floor=stone hidden=1 point=(u-0.5)*400,v*800-100,0\n"},
            {"bare1.txt", timeline},
            {"flyerminigame.min.fields", R"(GFF "MIN "
STRUCT Globals 0 {
    FLOAT SpeedBase 20
    FLOAT SpeedIncrement 4
}
LIST Levels {
    0 {
        NAME Layout amg1
        NAME TimeLine bare
        INT ShipIndex 0
        NAME ReticleModel mg_sight
        NAME ReticleModelBomb mg_mark
        VECTOR CameraPosition 0 0 120
        VECTOR PlayerStartPos 0 0 20
        FLOAT FarClip 400
        FLOAT ScrollSpeed 10
)" + moreFields + R"(
    }
    0 {
        NAME Layout amg1
        NAME TimeLine missing
        INT ShipIndex 0
    }
}
LIST Ships {
    0 {
        NAME Model mg_skiff
        NAME WeaponStyle mgskiff
        INT Speed 5
        INT BaseArmor 600
        INT MaxArmor 1000
        INT InflictDamage 100
    }
}
)"}};
}

inline CMGPlayerShip& Ship() {
    return g_pMiniGame->FirstShip();
}

inline bool HasControls() {
    return g_pMiniGame && App().m_eInputClass == InputClass::MiniGame && Ship().m_eState == MGSTATE_ONSCREEN;
}

// Runs until the opening fade has given the player the controls.
inline void WaitForControls(GameBench& game) {
    if (!game.RunUntil(HasControls))
        throw std::runtime_error("The flight didn't start.");
    game.Step();
}

inline void FlyFromMenu(GameBench& game, const MGSpecialRows& specials = {NoRow, NoRow, NoRow}) {
    CCampaign::ActivateMiniGame(0, true, specials[0], specials[1], specials[2]);
    game.Step();
    WaitForControls(game);
}

inline bool IsAtMissionList() {
    return !Campaign() && Gui().GetPanel(Panel::Minigame);
}

template <class Kind>
std::vector<Kind*> Living() {
    std::vector<Kind*> found;
    for (CMGObject* object : g_pMiniGame->m_ObjManager.Objects())
        if (auto* kind = dynamic_cast<Kind*>(object); kind && object->IsAlive())
            found.push_back(kind);
    return found;
}
