// What stops the game or takes the input, two at a time: whichever comes first, the player must get the game
// back.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/combat/CCombat.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CPlayerCreature.h"
#include "input/HelpScreens.h"
#include "tests/game/soak/RandomPlayer.h"

#include <gtest/gtest.h>

namespace {

// One way to take the game or the input away from the player. The name only appears in the failure
// message, while begin starts the thing without running a frame itself, so that two of them can be
// started before the next one.
struct Happening {
    const char* name;
    std::function<void(GameBench&)> begin;
};

std::function<void(GameBench&)> Opening(Panel type) {
    return [type](GameBench&) { Gui().NewPanel(type); };
}

// The lambda keeps only the pointer, so the script must outlive it, as the string literals in the
// table do. RunScript bakes and runs the text at once, and only the delayed commands wait for
// later frames.
std::function<void(GameBench&)> Running(const char* script) {
    return [script](GameBench& game) { game.RunScript(script); };
}

// Which pause it is depends on the moment it begins. As the second of a pair it already sees what
// the first has changed.
void Pause(GameBench&) {
    if (App().IsPlayerInCombatState())
        App().SetCombatPaused(true, true);
    else
        App().RequestPause(true);
}

// The pause must stay first, because APauseLocksNoFight takes it as Happenings[0].
const Happening Happenings[] = {
    {"a pause", Pause},
    {"the menu", [](GameBench&) { App().m_bOpenInGameMenu = true; }},
    {"a lesson", [](GameBench&) { CPanelConfirmation::Tell("Look behind you.").DoAutoPause(); }},
    {"a reward", Opening(Panel::Reward)},
    {"the list of styles", Opening(Panel::StyleSelectQuick)},
    {"a lost controller", Opening(Panel::InputPanic)},
    {"a scene", Running("void main() { StartCutscene(); DelayCommand(0.5, EndCutscene()); }")},
    {"a fade", Running(R"(void main() {
        FadeScreen(FADE_TO_COLOUR, 0, 0);
        DelayCommand(0.5, FadeScreen(FADE_TO_SCENE, 0, 0.2));
    })")},
};

// No frame runs between the two, so the Step after them is the first to meet both. The expectation
// doesn't end the test, so callers look at HasFailure before they begin another pair.
void BeginTogether(GameBench& game, const Happening& first, const Happening& second) {
    first.begin(game);
    second.begin(game);
    game.Step();
    EXPECT_TRUE(RandomPlayer(game, 1).FindWayOut())
        << first.name << " and " << second.name << " lock the game";
}

} // namespace

// Both orders of a pair are tried, which makes 8 * 7 = 56 pairs for the eight entries. They share
// one game, so after the first failure the rest are skipped: a locked game would make them fail
// too.
TEST(SameFrame, NoTwoHappeningsLockTheGame) {
    GameBench game;
    game.NewGame("testcell");
    for (const Happening& first : Happenings)
        for (const Happening& second : Happenings)
            if (&first != &second && !HasFailure())
                BeginTogether(game, first, second);
}

// While the camera leaves a fight, nobody has the input.
TEST(SameFrame, AListLocksNoFightThatEnds) {
    GameBench game;
    game.NewGame("testyard");
    // Standing here starts a fight in the test yard. The test waits for the input class of combat,
    // so that there is a fight to leave.
    Player()->SetPosition({10, 30, 0});
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
    Gui().NewPanel(Panel::StyleSelectQuick);
    Player()->m_pCamTransitionManager->StartCombatEndTransition(Player());
    EXPECT_TRUE(RandomPlayer(game, 1).FindWayOut());
}

TEST(SameFrame, APauseInTheLastFrameOfAFightEndsWithIt) {
    GameBench game;
    game.NewGame("testyard");
    Player()->SetPosition({10, 30, 0});
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
    // Pause and end of the fight are both asked for with no frame between them.
    App().SetCombatPaused(true, true);
    Combat().DeactivatePlayerCombatAreas(true);
    EXPECT_TRUE(RandomPlayer(game, 1).FindWayOut());
}

// The fight has a pause of its own, and the blow that kills starts a scene.
TEST(SameFrame, APauseLocksNoFight) {
    // The pause comes first in each pair here. It begins once before the fight, then with each
    // entry of the table during it, itself included, for both help pages: 2 * 8 = 16 pairs. The
    // page is set anew before each pair, since the pause before may have changed it.
    const Happening& pause = Happenings[0];
    const Happening fight{"a fight", [](GameBench&) { Player()->SetPosition({10, 30, 0}); }};
    const Happening death{"death", [](GameBench&) { Player()->SetHealth(0); }};
    GameBench game;
    game.NewGame("testyard");
    // Saved before the fight, so that a save exists when the hero dies at the end.
    ASSERT_EQ(game.Save("before"), SaveResult::Ok);
    BeginTogether(game, pause, fight);
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
    // The pause shows the help only once, on a panel of its own.
    for (const int helpPage : {0, 1})
        for (const Happening& other : Happenings)
            if (g_helpScreenIndex = helpPage; !HasFailure())
                BeginTogether(game, pause, other);
    // Death comes last because the pairs before it need a living hero in the fight.
    BeginTogether(game, pause, death);
}
