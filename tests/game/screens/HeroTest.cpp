/*
 * Drives the hero's record and the level-up, speech, deeds and focus screens through a
 * ScreenDriver, and compares what the labels show with the fields of Player(). The tests set the
 * hero's fields directly, open the record, press controls by name and then read back text and
 * fields. Two of the tests repeat their steps with each device on one running game, so a round has
 * to leave the game unpaused for the next. Adjust hides the difference between pointer and keys
 * when an attribute is changed.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiListBox.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

void OpenRecord(ScreenDriver& player) {
    Gui().Open<CPanelInGameLoop>()->SetActivePage(Panel::CharacterRecord);
    player.WaitForFade();
}

void SetAttributes(uint32_t body, uint32_t mind, uint32_t spirit, uint32_t points) {
    Player()->m_nBody = body;
    Player()->m_nMind = mind;
    Player()->m_nSpirit = spirit;
    Player()->m_nUnassignedPoints = points;
}

// The order is body, mind, spirit, points, the same as the parameters of SetAttributes.
std::array<uint32_t, 4> AttributesAndPoints() {
    return {Player()->m_nBody, Player()->m_nMind, Player()->m_nSpirit, Player()->m_nUnassignedPoints};
}

std::array<float, 3> Pools() {
    return {static_cast<float>(Player()->GetHealthBase()), Player()->m_cFocus->m_fStatMax,
            static_cast<float>(Player()->GetChiBase())};
}

// With a pointer, a value shows its arrows once it has been pointed at.
void Adjust(ScreenDriver& player, const std::string& attribute, bool add) {
    if (player.HasPointer()) {
        player.Press("Label" + attribute + "Display");
        player.Press("Label" + attribute + (add ? "R" : "L"));
    } else {
        // Without a pointer the value takes the focus itself, and right or left does what the R
        // and L arrows do.
        player.Focus(player.Control("Label" + attribute + "Display"));
        player.Give(add ? Push::Right : Push::Left);
    }
}

} // namespace

TEST(HeroLevelUp, WorksWithEachDevice) {
    GameBench game;
    game.NewGame("testyard");
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // The round before ended at 6, 6, 6 with no points, so the start is set afresh.
        SetAttributes(5, 5, 5, 3);
        const auto [health, focus, chi] = Pools();
        OpenRecord(player);

        player.Press("ButtonLevelUp");
        Adjust(player, "Body", true);
        Adjust(player, "Body", true);
        Adjust(player, "Mind", false);
        // Body went from 5 to 7 on the screen only: the label shows two points' worth of health,
        // 10 each, above a base that Player() has not changed yet.
        EXPECT_EQ(player.TextOf("LabelHealthDisplay"), std::to_string(Player()->GetHealthBase() + 20));
        EXPECT_EQ(player.TextOf("LabelMindDisplay"), "5") << "only what was given can be taken back";
        Adjust(player, "Body", false);
        // Two points went to Body and one came back, so 3 - 2 + 1 = 2 are left.
        EXPECT_EQ(player.TextOf("lPointsNum"), "2");
        player.Press("ButtonDone");
        EXPECT_FALSE(player.Control("ButtonCancel").m_nFlags.visible) << "a notice of the points that are left";
        player.Press("ButtonOk");
        player.Press("ButtonCancel");
        player.Press("ButtonOk");
        // Cancel, once confirmed, throws away the point in Body: the hero still has 5, 5, 5 and 3
        // points.
        EXPECT_EQ(AttributesAndPoints(), (std::array{5u, 5u, 5u, 3u}));

        player.Press("ButtonLevelUp");
        Adjust(player, "Spirit", true);
        // Spirit holds one of the 3 points; Balanced leaves Body and Mind with one each as well.
        player.Press("ButtonBalanced");
        player.Press("ButtonDone");
        EXPECT_EQ(AttributesAndPoints(), (std::array{6u, 6u, 6u, 0u}));
        EXPECT_EQ(Pools(), (std::array{health + 10, focus + 10, chi + 10}));
        EXPECT_EQ(Player()->m_fHealth, health + 10);
        EXPECT_EQ(player.TextOf("LabelBodyDisplay"), "6") << "the record below is up to date";
        EXPECT_FALSE(player.Control("ButtonLevelUp").m_nFlags.visible);

        player.Press("ButtonBack");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);
    }
}

TEST(HeroLevelUp, GrantsLevelsThatAreDueAndLeadsOnToTheStyles) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    game.NewGame("testyard");
    SetAttributes(1, 3, 5, 0);
    Player()->m_nExperience = 450;
    Player()->m_bPolymorphed = true;
    OpenRecord(player);
    // While polymorphed, the hero's 450 experience is shown as 300 and the level-up button stays
    // hidden.
    EXPECT_EQ(player.TextOf("LabelLevelCurrent"), "Experience: 300 of 300");
    EXPECT_FALSE(player.Control("ButtonLevelUp").m_nFlags.visible);
    player.Give(Push::Back);

    Player()->m_bPolymorphed = false;
    OpenRecord(player);
    player.Press("ButtonLevelUp");
    // What is due adds 2 to each attribute, 1, 3, 5 becoming 3, 5, 7, and hands out 6 points.
    EXPECT_EQ(AttributesAndPoints(), (std::array{3u, 5u, 7u, 6u}));
    player.Press("ButtonBalanced");
    player.Press("ButtonDone");
    // 3 + 5 + 7 and the 6 points make 21, so Balanced ends at 7 each by giving 4 to Body, 2 to
    // Mind and none to Spirit.
    EXPECT_EQ(AttributesAndPoints(), (std::array{7u, 7u, 7u, 0u}));
    EXPECT_TRUE(Gui().GetPanel(Panel::Style));
    EXPECT_FALSE(Gui().GetPanel(Panel::ModelView));
    EXPECT_EQ(player.TextOf("LabelConfirmation"), "Style points that you haven't spent: 9");
}

TEST(HeroSheets, OpenAndCloseWithEachDevice) {
    GameBench game;
    game.NewGame("testyard");
    SetAttributes(0, 4, 7, 0);
    Player()->m_cPlayerStats.m_nKills = 12;
    Player()->m_lstStyles[1]->m_fTimeSpentInStyle = 30;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        OpenRecord(player);
        player.Press("ButtonConv");
        EXPECT_EQ(player.TextOf("lCharm1Score"), "1");
        EXPECT_EQ(player.TextOf("lNumCharm") + player.TextOf("lNumIntim") + player.TextOf("lNumIntui"), "346");
        player.Press("ButtonClose");

        player.Press("ButtonStats");
        EXPECT_EQ(player.TextOf(player.Row("ListBoxMain", 0)), "Foes beaten: 12");
        EXPECT_EQ(player.Control("ListBoxMain").AsListBox()->GetCount(), 5) << "of all styles, and of its school";
        EXPECT_EQ(player.TextOf(player.Row("ListBoxMain", 4)), "Lamp Pole");
        // The first Back returns to the record, the second to the game.
        player.Press("ButtonBack");
        player.Press("ButtonBack");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);

        Gui().NewPanel(Panel::FocusStats);
        Gui().GetPanel(Panel::FocusStats)->GrabInput();
        game.Step();
        player.Press("bStat1");
        EXPECT_EQ(player.TextOf("LabelConfirmation"), "While you focus, your blows do a quarter more harm.");
        player.Press("ButtonOk");
        // A pointer closes the focus panel by a press on its text, keys by Back.
        player.HasPointer() ? player.Press("lBText") : player.Give(Push::Back);
        EXPECT_FALSE(App().m_bGamePaused);
    }
}

TEST(HeroScreens, ShowWhatTheyName) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    game.NewGame("testyard");
    Player()->SetCurrentExperience(260);
    Player()->m_cFocus->SetStat(150, true);
    Player()->m_lstStyles[0]->m_fTimeSpentInStyle = 40;
    Player()->m_lstStyles[1]->m_fTimeSpentInStyle = 30;
    OpenRecord(player);
    WaitForModel(game);
    InspectScreen(game, "hero_record");

    player.Press("ButtonConv");
    InspectScreen(game, "hero_speech");
    player.Give(Push::Back);
    player.Press("ButtonStats");
    player.Give(Push::Down);
    InspectScreen(game, "hero_deeds");
    player.Give(Push::Back);
    Gui().NewPanel(Panel::FocusStats);
    InspectScreen(game, "hero_focus");
    // The focus was set to 150, which is enough for the first stat and not for the second.
    EXPECT_EQ(player.Control("bStat1").AsButton()->m_Text.m_Params.m_Color, vWhite) << "just reached";
    EXPECT_NE(player.Control("bStat2").AsButton()->m_Text.m_Params.m_Color, vWhite);
    player.Give(Push::Back);

    player.Press("ButtonLevelUp");
    Adjust(player, "Spirit", true);
    InspectScreen(game, "hero_level_up");
}
