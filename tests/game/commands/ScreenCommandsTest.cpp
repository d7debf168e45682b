// The screens that scripts open, and their score boards.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/commands/Conditions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/Prompts.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/ScreenDriver.h"
#include "game/world/CArea.h"

namespace {

class ScreenCommands : public testing::Test {
protected:
    void SetUp() override { game.NewGame("testyard"); }
    void Run(const std::string& body) { game.RunScript("void main() {\n" + body + "\n}"); }

    GameBench game;
};

TEST_F(ScreenCommands, SetWhatTheHudAndTheFightHeed) {
    // The buttons are all switched off before one is switched on again; the other way round, Block
    // would end up off as well. The second caption is sent with false, and "OK" stays.
    Run(R"(ShowAreaTransGui(text.ok);
        ShowAreaTransGui(text.cancel, false);
        SetDeathHintOverride(108520);
        SetAmuletState(7);
        DisableAllCombatButtons();
        ChangeCombatButtonState(2, true);)");
    EXPECT_EQ(ScreenDriver::TextOf(Gui().Find<CGuiAreaTransition>()->m_lCaption), "OK");
    // The number isn't stored as the script gives it: 108520 comes out as 122547.
    EXPECT_EQ(Campaign()->m_nDeathHintOverride, 122547);
    // The script asks for 7, and the amulet ends at 4.
    EXPECT_EQ(Player()->m_cAmulet.GetState(), 4);
    EXPECT_TRUE(Combat().m_pCombatInput->GetButtonActiveState(CombatButton::Block));
    EXPECT_FALSE(Combat().m_pCombatInput->GetButtonActiveState(CombatButton::Heal));
}

TEST_F(ScreenCommands, TheLockedMenuAndADeclinedFlightRunTheirScripts) {
    // The script adds 1 each time, so the chapter counts its runs: 1 at the start, 2 after the
    // menu is left, 3 after the flight is declined.
    game.Add({"turn_page.script", "void main() { SetChapter(GetChapter() + 1); }"});
    ScreenDriver player(game, Device::Pad);
    Run(R"(SetChapter(1); ShowGuiRing(PAGE_OPTIONS, "turn_page");)");
    game.Run(1);
    player.Give(Push::NextTab);
    game.Run(1);
    // The menu is locked to its page, so the push towards the next tab leaves the options open.
    EXPECT_TRUE(Gui().GetPanel(Panel::Options));
    player.Give(Push::Back);
    EXPECT_TRUE(game.RunUntil([] { return Campaign()->m_nChapter == 2; }, 2));
    game.Run(1);

    Run(R"(MGConfirmation(0, "testcell", "start", "turn_page");)");
    game.Step();
    EXPECT_EQ(player.TextOf("ButtonOk"), "Fly");
    InspectScreen(game, "flight_offer");
    player.Press("ButtonCancel");
    // Declining ran the script that was given as the last argument, and closed the offer.
    EXPECT_EQ(Campaign()->m_nChapter, 3);
    EXPECT_FALSE(Gui().GetPanel(Panel::Static));

    // With no script for declining, the same button leads to the other area.
    Run(R"(MGConfirmation(0, "testcell", "start");)");
    game.Step();
    player.Press("ButtonCancel");
    // There may be no active area while the new one loads, so the pointer is checked before the
    // tag.
    EXPECT_TRUE(game.RunUntil([] { return ActiveArea() && ActiveArea()->GetTag() == "testcell"; }, 1));
}

TEST_F(ScreenCommands, ThePlayersOwnPageLeavesTheSceneAsScriptsHaveSetIt) {
    ScreenDriver player(game, Device::Pad);
    Run("SetFogFar(77); SetOceanHeight(-3); SetWindDirection([0, 9, 0]); SetPixelFlareThresholdMaxScale(4);");
    Run("ShowGuiRing(PAGE_CHARACTER);");
    game.Run(1);
    // Without this the test could pass with a page that never opened and so never touched the
    // scene.
    ASSERT_TRUE(Gui().GetPanel(Panel::CharacterRecord));
    player.Give(Push::Back);
    game.Run(1);
    ASSERT_FALSE(Gui().GetPanel(Panel::CharacterRecord));
    // Of the wind only the strength is compared: [0, 9, 0] has a length of 9.
    ExpectAllHold(game, "",
                  {"Near(GetFogFar(), 77)", "Near(GetOceanHeight(), -3)",
                   "Near(VectorMagnitude(GetWindDirection()), 9)",
                   "Near(GetPixelFlareThresholdMaxScale(), 4)"});
}

TEST_F(ScreenCommands, AWantedPageOpensAlsoWhileTheHeroHasPointsToSpend) {
    ScreenDriver player(game, Device::Keys);
    Player()->m_nUnassignedPoints = 1;
    Run("ShowAmuletGui();");
    // No frame runs between the script's request and the notice, so both are waiting when the game
    // moves on, and the amulet's page must still be the one that opens.
    Player()->ShowLevelUpNotice();
    game.Run(1);
    EXPECT_TRUE(Gui().GetPanel(Panel::Amulet));
    player.Give(Push::Back);
    game.Run(1);
    Run("ShowGuiRing(PAGE_WORLD_MAP);");
    game.Run(1);
    EXPECT_EQ(player.TextOf("Ltextna"), "Nobody has mapped this place.");
    // The text alone isn't enough, as a hidden label can hold it too.
    EXPECT_TRUE(player.Control("Ltextna").m_nFlags.visible);
    InspectScreen(game, "unmapped");
}

TEST_F(ScreenCommands, OpenACardARewardAStoreAndTheDeeds) {
    // Unlike the script of the same name above, this one sets the chapter outright, so 2 below
    // shows that it ran but not how often.
    game.Add({"turn_page.script", "void main() { SetChapter(2); }"});
    ScreenDriver player(game, Device::Keys);
    Run(R"(ShowChapterScreen(text.lantern_quay, text.ok, "", 0, true, "");)");
    LookAtScreen(game);
    EXPECT_EQ(player.TextOf("TitleLabel"), "Lantern Quay");
    player.Press("ButtonDone");
    game.Step();
    EXPECT_FALSE(Gui().m_pChapterScreen);

    const auto colour = [&] {
        // The cast to a reference throws if the control is no label, so a changed layout fails the
        // test at once.
        return dynamic_cast<CGuiLabel&>(player.Control("TitleLabel")).m_Text.m_Params.m_Color;
    };
    Run(R"(ShowChapterScreen(text.ok, text.ok, "", 0, true, "");)");
    game.Run(1);
    const Vector layouts = colour();
    // The card opened before is still up, so these two wait behind it. The first press shows the
    // red one, the second shows a card in the layout's own colour again, which proves that the red
    // doesn't stick, and the third closes the last.
    Run(R"(ShowChapterScreen(text.ok, text.ok, "", 0, true, "", true, [1, 0, 0]);
        ShowChapterScreen(text.ok, text.ok, "", 0, true, "");)");
    player.Press("ButtonDone");
    EXPECT_EQ(colour(), Vector(1, 0, 0));
    player.Press("ButtonDone");
    EXPECT_EQ(colour(), layouts);
    player.Press("ButtonDone");

    // The experience comes first in the list and the named text below it. The script runs when the
    // player accepts.
    Run(R"(ShowRewardScreen(text.lantern_quay, 150, 0, "turn_page");)");
    LookAtScreen(game);
    EXPECT_EQ(player.TextOf(player.Row("ListBoxText", 0)), "150 experience");
    EXPECT_EQ(player.TextOf(player.Row("ListBoxText", 1)), "Lantern Quay");
    player.Give(Push::Accept);
    EXPECT_EQ(Campaign()->m_nChapter, 2);

    // The store is opened at 100 for the plain price and again at 300, so the screen must ask
    // three times as much: a price of 40 would show as 120.
    const int price = game.RunScript(R"(int main() {
        object shop = GetObjectByTag("shop");
        OpenStore(shop, 100);
        int plain = GetBuyPrice(shop, items.amber_drop);
        OpenStore(shop, 300);
        SetBuyPrice(shop, items.amber_drop, 1);
        return plain; })");
    LookAtScreen(game);
    // At a price of 0 the comparison with three times the price would prove nothing.
    EXPECT_GT(price, 0);
    EXPECT_EQ(player.TextOf("ItemCost"), std::to_string(3 * price));
    player.Give(Push::Back);
    EXPECT_TRUE(game.RunUntil([] { return !App().m_bGamePaused; }, 1));

    // The second update replaces the first in the same entry: it reads 3, not 1 and not their sum
    // of 4.
    Run("UpdateScriptedProgressEntry(progress.lamps_lit, 1); UpdateScriptedProgressEntry(progress.lamps_lit, "
        "3);");
    Gui().NewPanel(Panel::CharacterProgress);
    EXPECT_EQ(player.TextOf(player.Row("ListBoxMain", 1)), "Lamps lit: 3");
}

TEST_F(ScreenCommands, LessonsOfOneScriptAreReadInTheirOrder) {
    // Lessons are an option of the player, so the test turns them on before the script asks for
    // any.
    Options().m_bShowTutorials = true;
    ScreenDriver player(game, Device::Keys);
    Run("ShowTutorial(0, text.ok); ShowTutorial(0, text.cancel); ShowTutorial(0, text.lantern_quay);");
    for (const char* lesson : {"OK", "Cancel", "Lantern Quay"}) {
        LookAtScreen(game);
        EXPECT_EQ(player.TextOf("LabelConfirmation"), lesson);
        // The game stays paused from one lesson to the next, and the pause ends after the last.
        EXPECT_TRUE(App().m_bGamePaused);
        player.Press("ButtonOk");
    }
    game.Step(2);
    EXPECT_FALSE(Gui().GetPanel(Panel::Confirmation) || App().m_bGamePaused);
}

using ScoreBoardScreens = ScreenCommands;

TEST_F(ScoreBoardScreens, ShowTheBestFirstAndCloseByEachDevice) {
    // The clearing removes the 99999, which would otherwise lead the board. Positions count
    // upwards from the lowest score: 100 is at 0, 250 would come after 100 and 200 at 2, and
    // 12501, above all of them, gives -1.
    ExpectAllHold(game, R"(
        WriteToScoreBoard(0, "Nobody", 99999);
        ClearScoreBoard(0);
        for (int score = 1; score <= 11; score++)
            WriteToScoreBoard(0, "Lamplighter", score * 100);
        WriteToScoreBoard(0, "Teveth", 12500);)",
                  {"GetScoreBoardPosition(0, 100) == 0 && GetScoreBoardPosition(0, 250) == 2",
                   "GetScoreBoardPosition(0, 12501) == -1"});
    // The scores stay as they are between devices, so each one opens the same board anew.
    for (const Device device : AllDevices) {
        ScreenDriver player(game, device);
        Run("ShowScoreBoard(0);");
        game.Step(2);
        EXPECT_TRUE(App().m_bGamePaused);
        EXPECT_EQ(player.TextOf("LabelName0"), "1. Teveth");
        // The ten rows show 12500 and then 1100 down to 300, so the last row holds 300, while 200
        // and 100 don't fit on the screen.
        EXPECT_EQ(player.TextOf("LabelScore9"), "300");
        if (device == Device::Keys)
            InspectScreen(game, "scoreboard");
        player.Press("ButtonOk");
        game.Step(2);
        // Closing the board must also lift the pause, or the next device would start in a game
        // that stands still.
        EXPECT_FALSE(Gui().m_pScoreBoard.AsPanel() || App().m_bGamePaused);
    }
}

} // namespace
