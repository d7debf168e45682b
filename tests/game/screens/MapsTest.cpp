/*
 * Plays the minimap, the area map and the world map through simulated devices, and compares
 * extents, selected areas, travel questions and the pause of the game. The world map is reached in
 * two ways: as a page of the in-game menu through OpenMapPage, or by ShowWorldMap, after which a
 * press on an area can lead to a journey. WaitForMap lets the fade pass before a control is
 * pressed, and the test of the menu key leaves it out because it needs the moment before. Where
 * the expected result depends on table rows or a script, the test hands its own to GameBench.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/maps/CPanelAreaMap.h"
#include "game/screens/maps/CPanelAreaMiniMap.h"
#include "game/screens/maps/CPanelWorldMap.h"
#include "game/world/CArea.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

constexpr int Steps = 1; // among the listed areas

// Returns a reference that the callers use unchecked, so a missing panel has to end the test here
// with an exception instead of a null dereference.
CPanelWorldMap& WaitForMap(ScreenDriver& player) {
    player.WaitForFade();
    if (!Gui().Find<CPanelWorldMap>())
        throw std::runtime_error("The map isn't open");
    return *Gui().Find<CPanelWorldMap>();
}

CPanelWorldMap& OpenMapPage(ScreenDriver& player) {
    Gui().Open<CPanelInGameLoop>()->SetActivePage(Panel::WorldMap);
    return WaitForMap(player);
}

// A yard with twenty notes, whose map is so wide, and has that scale and flip.
std::vector<BenchSource> YardWithMap(const std::string& right, const std::string& scale,
                                     const std::string& flipped) {
    // Note number n lies at (n, 6) and the hero starts at (10, 3), so note 10 is straight ahead at
    // a distance of 3 and all the others are farther off.
    std::string area = "layout testyard\nmap quay_map 1000 600\nwaypoint start at 10 3 0\n";
    for (int note = 0; note < 20; ++note)
        area += "waypoint note" + std::to_string(note) + " at " + std::to_string(note) +
                " 6 0\n    note note_place\n";
    // Left is 0, so Right alone sets the width: "64" gives a map 64 wide, and "0" one without any
    // width. The area is called noted here, although its layout is that of testyard, and the Tag
    // column has to match that name.
    return {{"noted.area", area},
            {"worldmapinfo.table", "columns Label Tag Map Left Top Right Bottom B3 B2 B1 B0 X Y Name:text "
                                   "Listed Scale C16 Flipped C18 Scrolls Shade\n"
                                   "0 - World - - 0 0 512 256\n"
                                   "1 - Yard noted quay_map 0 64 " +
                                       right + " 0 - - - ui_area_new 9 9 note_place 1 " + scale + " - " +
                                       flipped + " - 1 0.8\n"}};
}

} // namespace

TEST(MiniMap, CyclesThroughItsSizesAndFollowsTheHero) {
    GameBench game;
    game.NewGame();
    CPanelAreaMiniMap& map = *Gui().Find<CPanelAreaMiniMap>();
    EXPECT_EQ(map.m_Extent, (CGuiExtent{513, 9, 117, 117}));

    // The quay's map has four units for each metre.
    Player()->SetPosition({32, 30, 0});
    game.Step();
    // A copy, because the label is moved in place and a reference would show the new position.
    const CGuiExtent before = map.m_MapLabel.m_Extent;
    Player()->SetPosition({35, 32, 0});
    game.Step();
    // The map slides against the hero: 3 metres in x times four units gives 12 less on the left,
    // and 2 metres in y gives 8 more at the top.
    EXPECT_NEAR(map.m_MapLabel.m_Extent.left, before.left - 12, 1);
    EXPECT_NEAR(map.m_MapLabel.m_Extent.top, before.top + 8, 1);

    game.PressKey(SDL_SCANCODE_M);
    game.Run(0.4f);
    // The upper right corner stays put while the size changes: 513 + 117 and 433 + 197 are both
    // 630.
    EXPECT_EQ(map.m_Extent, (CGuiExtent{433, 9, 197, 197}));
    game.PressKey(SDL_SCANCODE_M);
    EXPECT_EQ(Options().m_eMiniMapMode, MiniMapMode::Off);
    game.PressKey(SDL_SCANCODE_M);
    EXPECT_EQ(Options().m_eMiniMapMode, MiniMapMode::Small);
}

// Right, scale and flipped are strings because YardWithMap pastes them into the text of a table.
// The name becomes the suffix of the test's own name, so it must be unique and made of letters,
// digits or underscores.
struct OddMap {
    const char* name;
    const char *right, *scale, *flipped;
    int arrowSide; // -1 for the left half of the minimap, 1 for the right one, 0 for anywhere
};

class OddMaps : public testing::TestWithParam<OddMap> {};

TEST_P(OddMaps, AreShown) {
    const OddMap& odd = GetParam();
    GameBench game(YardWithMap(odd.right, odd.scale, odd.flipped));
    ScreenDriver player(game, Device::Keys);
    game.NewGame("noted");
    game.Step();
    const CPanelAreaMiniMap& mini = *Gui().Find<CPanelAreaMiniMap>();
    const CGuiExtent& arrow = mini.m_PlayerLabel.m_Extent;
    if (odd.arrowSide != 0) {
        // The sign folds both sides into one comparison. In a minimap 117 wide, an arrow centred
        // at 40 is about 18 left of the middle, and times -1 that is 18, which passes. An arrow
        // within 10 of the middle fails for either side.
        EXPECT_GT((arrow.left + arrow.width / 2 - mini.m_Extent.width / 2) * odd.arrowSide, 10);
    }

    CPanelAreaMap& plain = *Gui().Open<CPanelAreaMap>();
    plain.SetMiniMapMode(false);
    game.Step();
    // The start waypoint has no note and isn't counted.
    EXPECT_EQ(plain.m_PointList.GetCount(), 20);
    EXPECT_EQ(ScreenDriver::Row("ListBoxPoints", 10).m_nFlags.active, true) << "the nearest";
    player.Give(Push::Back);
    EXPECT_FALSE(App().m_bGamePaused);
    // The panel outlives the step back and is shown again through the same reference, which must
    // not be used once DeletePanel has run below.
    plain.SetMiniMapMode(false);
    game.Step(2);
    game.Tap(0.2f, 0.3f);
    EXPECT_FALSE(App().m_bGamePaused) << "a tap on the map leads back too";
    Gui().DeletePanel(Panel::AreaMap);

    OpenMapPage(player);
    player.Give(Push::Up);
    player.Give(Push::Left);
    EXPECT_TRUE(Gui().Find<CPanelWorldMap>()->m_Caption.m_nFlags.visible);
}

INSTANTIATE_TEST_SUITE_P(Maps, OddMaps,
                         testing::Values(OddMap{"NearTheEdge", "64", "4", "0", -1},
                                         OddMap{"Flipped", "64", "4", "1", 1},
                                         OddMap{"Tiny", "64", "0.4", "0", 0},
                                         OddMap{"WithoutWidth", "0", "4", "0", 0}),
                         [](const auto& info) { return info.param.name; });

TEST(WorldMap, ThePointerSelectsNoHiddenAreaEvenIfThatHasAPicture) {
    GameBench game(
        {{"worldmapinfo.table",
          "columns Label Tag:area Map Left Top Right Bottom B3:texture B2 B1 B0:texture X Y Name Listed\n"
          "0 - World - - 0 0 512 256\n"
          "1 - Quay quay - 0 64 64 0 - - - ui_area_new 120 200 - 1\n"
          "2 - Steps steps - 0 64 64 0 ui_area_new - - ui_area_new 190 110 - 1\n"}});
    game.NewGame("quay");
    ScreenDriver player(game, Device::Mouse);
    for (const int state : {0, 3}) {
        game.RunScript("void main() { SetAreaState(\"steps\", " + std::to_string(state) + "); }");
        // The map is opened anew in each round, after the script has set the state, so that the
        // page is built from that state. The reference to the page is good for one round.
        Gui().ShowWorldMap("quay");
        CPanelWorldMap& page = WaitForMap(player);
        game.Run(0.3f);
        player.Focus(page.m_Areas[1]);
        // Focus moves the pointer without a press, so hovering alone selects. Steps has a picture
        // in B3 as well as in B0, so in state 3 it's the state that must keep the selection at 0.
        EXPECT_EQ(page.m_nSelectedArea, state == 0 ? 1 : 0);
        player.Press("ButtonBack");
        game.Step(2);
    }
}

TEST(WorldMap, OffersTravelOnlyWhenItWasOpenedForThat) {
    // This script stands in for the journey and does nothing but raise the chapter. The chapter
    // therefore tells whether travel was started, and the hero stays in his area for the next
    // device.
    GameBench game({BenchSource{"j96_map_travel.script", "void main() { SetChapter(GetChapter() + 1); }"}});
    game.NewGame();
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        const int chapter = Campaign()->m_nChapter;
        // The round before has left "steps" here, which would make the check at the end pass
        // without a journey.
        App().SetLastWorldMapDestination("");

        CPanelWorldMap& page = OpenMapPage(player);
        player.Press("ButtonToggle");
        game.Run(0.3f);
        player.Press(page.m_Areas[Steps]);
        // Without travel there is a message to close and no choice to make, so the box has no
        // button to cancel.
        EXPECT_FALSE(ScreenDriver::Control("ButtonCancel").m_nFlags.visible);
        player.Press("ButtonOk");
        player.Press("ButtonBack");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);
        EXPECT_EQ(Campaign()->m_nChapter, chapter);

        Gui().ShowWorldMap("quay");
        player.Press(WaitForMap(player).m_Areas[Steps]);
        EXPECT_EQ(ScreenDriver::TextOf("LabelConfirmation"), "Set out for The Hundred Steps?");
        player.Press("ButtonOk");
        game.Step();
        EXPECT_EQ(Campaign()->m_nChapter, chapter + 1);
        EXPECT_EQ(App().GetLastWorldMapDestination(), "steps");
        EXPECT_FALSE(Gui().GetPanel(Panel::InGameLoop));
    }
}

TEST(WorldMap, LeadsToTheFirstAreaFromOneThatItDoesNotList) {
    GameBench game;
    ScreenDriver player(game, Device::Mouse);
    game.NewGame("testcell");
    Gui().ShowWorldMap("quay");
    // The last area is pressed, yet the question names the first one.
    player.Press(WaitForMap(player).m_Areas.back());
    EXPECT_EQ(ScreenDriver::TextOf("LabelConfirmation"), "Set out for Lantern Quay?");
}

TEST(WorldMap, TheMenuKeyDoesNotCloseItBeforeItIsSeen) {
    GameBench game;
    game.NewGame("testcell");
    Gui().ShowWorldMap("quay");
    // RunUntil stops as soon as the panel exists, which is earlier than WaitForMap would return.
    // The first press of the key falls into that gap and must be ignored, and after LookAtScreen
    // the same key closes the map.
    ASSERT_TRUE(game.RunUntil([] { return Gui().Find<CPanelWorldMap>(); }));
    game.PressKey(SDL_SCANCODE_P);
    EXPECT_TRUE(Gui().Find<CPanelWorldMap>());
    LookAtScreen(game);
    game.PressKey(SDL_SCANCODE_P);
    EXPECT_FALSE(Gui().Find<CPanelWorldMap>());
}

TEST(MapScreens, ShowWhatTheyName) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    game.NewGame();
    ActiveArea()->SetFOWCellWorldSpace({32, 20, 0});
    ActiveArea()->SetFOWCellWorldSpace({30, 32, 0});
    Gui().Open<CPanelAreaMap>()->SetMiniMapMode(false);
    InspectScreen(game, "plain_map");
    // The map opened by itself has to go before the menu brings up its own map page.
    Gui().DeletePanel(Panel::AreaMap);

    OpenMapPage(player);
    player.Give(Push::Up);
    InspectScreen(game, "area_map");
    player.Press("ButtonLegend");
    InspectScreen(game, "map_legend");
    player.Give(Push::Back);
    player.Press("ButtonToggle");
    game.Run(0.4f);
    InspectScreen(game, "world_map");
}
