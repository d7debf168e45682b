/*
 * Opens each panel of the table in turn, throws random clicks and keys at it, and checks that
 * closing it leaves the pause flag, the count of drawing blocks and the input class as they were.
 * The table pairs a panel's type with its layout name, which labels a failure and, in the second
 * test, names the file to replace. Both tests go through ShakeEachPanel; the first runs it before
 * and after a new game begins.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "gui/CPreventGameFromDrawing.h"
#include "tests/game/support/GameBench.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr std::pair<Panel, const char*> PanelsAndLayouts[] = {
    {Panel::Style, "wqk_stance"},
    {Panel::StyleMap, "wqk_stylemap2"},
    {Panel::StyleMapper, "stylemap"},
    {Panel::StyleSelectQuick, "wqk_stylequick"},
    {Panel::StyleTraining, "styletrain"},
    {Panel::StyleTrainingPopup, "styletrainop"},
    {Panel::StyleInfo, "styleinfo"},
    {Panel::CharacterRecord, "wqk_char_record"},
    {Panel::CharacterLevelUp, "wqk_levelup"},
    {Panel::CharacterProgress, "wqk_char_prog"},
    {Panel::ConversationStats, "wqk_convstats"},
    {Panel::FocusStats, "focusstat"},
};

void GiveRandomInput(GameBench& game, std::minstd_rand& dice) {
    constexpr std::array Keys = {SDL_SCANCODE_UP,    SDL_SCANCODE_DOWN,   SDL_SCANCODE_LEFT,
                                 SDL_SCANCODE_RIGHT, SDL_SCANCODE_RETURN, SDL_SCANCODE_PAGEDOWN};
    const int x = static_cast<int>(dice() % GameBench::Width),
              y = static_cast<int>(dice() % GameBench::Height);
    if (dice() % 3 == 0)
        game.Click(x, y);
    else
        game.PressKey(Keys[dice() % Keys.size()]);
}

// Each panel gets random input. Once it and all that it has opened are gone, the game is as it was.
void ShakeEachPanel(GameBench& game) {
    // The generator starts from its default seed, so each call begins the same sequence and a
    // failure can be repeated.
    std::minstd_rand dice;
    const auto state = [] {
        return std::tuple{App().m_bGamePaused, CPreventGameFromDrawing::m_nReferences, App().m_eInputClass};
    };
    const auto before = state();
    for (const auto& [type, layout] : PanelsAndLayouts) {
        SCOPED_TRACE(layout);
        // Panels already open are remembered, so that the clean-up takes away just what has been
        // opened since.
        const std::vector<CGuiPanel*> others(Gui().m_Panels.begin(), Gui().m_Panels.end());
        Gui().NewPanel(type);
        Gui().GetPanel(type)->GrabInput();
        game.Step();
        for (int input = 0; input < 30 && Gui().GetPanel(type); ++input)
            GiveRandomInput(game, dice);

        // A copy is walked, so the deletions can't upset the loop. ModelView may stay open without
        // counting as a leftover.
        for (CGuiPanel* panel : std::vector(Gui().m_Panels.begin(), Gui().m_Panels.end()))
            if (std::ranges::count(others, panel) == 0 && panel != Gui().GetPanel(Panel::ModelView))
                Gui().DeletePanel(panel);
        game.Step(2);
        EXPECT_EQ(state(), before);
    }
}

} // namespace

TEST(HeroPanels, BearAnyInputWithAndWithoutAPlayer) {
    GameBench game;
    Gui().DeletePanel(Panel::Menu);
    game.Step(2);
    ShakeEachPanel(game);

    game.NewGame("testyard");
    Player()->m_nUnassignedPoints = 3;
    ShakeEachPanel(game);
}

TEST(HeroPanels, BearLayoutsWithoutControls) {
    // wqk_stylelevel is not in the table, so its bare layout is added by hand.
    std::vector<BenchSource> layouts = {{"wqk_stylelevel.screen", "panel 0 0 640 480\n"}};
    for (const auto& [type, layout] : PanelsAndLayouts)
        layouts.push_back({layout + std::string(".screen"), "panel 0 0 640 480\n"});
    GameBench game(layouts);
    game.NewGame("testyard");
    ShakeEachPanel(game);
}
