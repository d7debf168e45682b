/*
 * Plays the screens on which the hero's styles are listed, improved and put into quick slots, and
 * checks the results in the hero's own style mapping and style descriptors. The helpers share one
 * idea: Mapping and KnownStyle give access to the live data, so a test can prepare a state by
 * writing to it and afterwards read what the screens did. StartWithAllStyles must come first,
 * since the others need a hero. Tests that loop over the devices keep one game running, and
 * therefore reset points, slots or whole styles at the start of a round where the round before has
 * changed them.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/styles/CPanelMappingCross.h"
#include "game/screens/styles/CPanelStyleSelectQuick2.h"
#include "game/screens/styles/HeroStyles.h"
#include "gui/controls/CGuiButton.h"
#include "tests/game/moves/MovesBench.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

// The values are the numbers under which the game knows the styles, so they can be passed to
// AddStyle and KnownStyle and compared with the content of a slot.
enum SampleStyle { Quayside = 0, LampPole = 1, Cinder = 2, Snuffer = 3, Bell = 4 };

// The hero begins with Quayside on the left of the cross and Lamp Pole on its right.
void StartWithAllStyles(GameBench& game) {
    // The three styles are added out of alphabetical order, so that a list in the right order must
    // have been sorted.
    game.NewGame("testyard");
    for (const int style : {Snuffer, Cinder, Bell})
        Player()->AddStyle(style);
}

// A reference to the hero's own mapping: writing through it changes the slots at once.
CStyleMapping& Mapping() {
    return Player()->m_cStyleMapping;
}

void OpenStyles(ScreenDriver& player) {
    Gui().Open<CPanelInGameLoop>()->SetActivePage(Panel::Style);
    player.WaitForFade();
    Gui().DeletePanel(Panel::Confirmation); // the reminder of unspent points, at every fourth opening
    player.WaitForFade();
}

// The focus stays on the buttons of the page, while up and down move through its rows.
void SelectStyle(ScreenDriver& player, const std::string& name) {
    // Without a pointer the selection must be on the first row when this is called, as it is on a
    // freshly opened page, because the row's number is used as the count of steps. Cinder in row 3
    // takes three steps down. The check reads another list of the page, whose selection has to
    // keep pace with that of the names.
    CGuiControl& row = player.Row("lsStanceNames", name);
    if (player.HasPointer())
        player.Press(row);
    for (int step = 0; step < row.m_nId && !player.HasPointer(); ++step)
        player.Give(Push::Down);
    EXPECT_EQ(player.Control("lsStanceLevels").AsListBox()->m_nSelected, row.m_nId);
}

std::string NamesIn(const std::string& list) {
    std::string names;
    for (CGuiControl* row : ScreenDriver::Control(list).AsListBox()->m_Items)
        names += ScreenDriver::TextOf(*row) + ";";
    return names;
}

// Takes a button or a label. Any other control would yield null from both casts.
CResRef PictureOf(CGuiControl& control) {
    return (control.AsButton() ? control.AsButton()->m_Border : control.AsLabel()->m_Border)
        .m_Params.m_FillImage;
}

// The box is closed again, so that the next press reaches the page behind it.
void ExpectRefusal(ScreenDriver& player, const std::string& gem, const std::string& why) {
    player.Press(gem);
    EXPECT_EQ(player.TextOf("LabelConfirmation"), why);
    player.Press("ButtonOk");
}

// The key of the third quick slot, which is the upper arm of the cross.
void OpenQuickList(GameBench& game) {
    game.Step(2);
    // The key has to be held, since a short press picks the slot's style and opens no list.
    game.HoldKey(SDL_SCANCODE_3, 0.8f);
    if (!Gui().Find<CPanelStyleSelectQuick2>())
        throw std::runtime_error("The quick list isn't open");
}

} // namespace

TEST(StylesPage, SortsByTheCrossAndRemindsOfPointsAtEveryFourthOpening) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    StartWithAllStyles(game);
    // Slot 5 is a quick slot outside the cross. So Cinder is sorted by name among the styles
    // without an arm, after Bell and before Snuffer, and gets no picture of an arm.
    Mapping().m_nStyles[5] = Cinder;
    OpenStyles(player);
    EXPECT_EQ(NamesIn("lsStanceNames"), "Quayside;Lamp Pole;Bell;Cinder;Snuffer;");
    EXPECT_TRUE(PictureOf(player.Row("lsStanceIcons", 1)).IsValid());
    EXPECT_FALSE(PictureOf(player.Row("lsStanceIcons", 3)).IsValid()) << "its slot isn't on the cross";

    Mapping().m_nAvailablePoints = 2;
    for (int opening = 1; opening <= 8; ++opening) {
        // Going to the tab before and back again counts as one opening of the page. Of the eight,
        // the fourth and the eighth must bring the reminder.
        player.Give(Push::PreviousTab);
        player.Give(Push::NextTab);
        ASSERT_EQ(Gui().GetPanel(Panel::Confirmation) != nullptr, opening % 4 == 0) << opening;
        Gui().DeletePanel(Panel::Confirmation);
        game.Step();
    }

    // The second driver works on the same open page. Its two presses follow each other directly,
    // which makes them a double click.
    ScreenDriver mouse(game, Device::Mouse);
    mouse.Press(mouse.Row("lsStanceNames", "Cinder"));
    mouse.Press(mouse.Row("lsStanceNames", "Cinder"));
    EXPECT_EQ(mouse.TextOf("lStyleName"), "Cinder") << "a double click opens the style";
}

TEST(StyleLevelUp, BuysOnACopyWithEachDevice) {
    GameBench game;
    StartWithAllStyles(game);
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        CStyleDescriptor& pole = *KnownStyle(LampPole);
        // Puts the style back to nothing learned, for what the round before bought stays with the
        // hero.
        pole.Init(LampPole, 0, Player()->GetAppearanceType());
        Mapping().m_nAvailablePoints = 5;
        OpenStyles(player);
        SelectStyle(player, "Lamp Pole");

        player.Press("ButtonInfo");
        // The first press learns and the second takes it back. The copy then equals the style
        // again, so leaving needs no question.
        player.Press("bIcon6");
        player.Press("bIcon6");
        player.Press("ButtonBack");
        ASSERT_FALSE(Gui().m_pStyleLevelUp) << "nothing is left to ask about";
        player.Press("ButtonInfo");
        player.Press("bIcon6");
        player.Press("ButtonBack");
        // Steps back from the question itself. The screen must remain open with the point still
        // spent, 5 - 1 = 4, whereas Cancel further down throws the choices away and leaves all 5.
        player.Give(Push::Back);
        player.WaitForFade();
        ASSERT_FALSE(Gui().GetPanel(Panel::Confirmation));
        ASSERT_EQ(player.TextOf("lPointsNum"), "4")
            << "who only steps back from the question keeps the choices";
        player.Press("ButtonBack");
        player.Press("ButtonCancel");
        EXPECT_EQ(Mapping().m_nAvailablePoints, 5);
        EXPECT_EQ(pole.m_nStyleLevelInfo, 0u);

        // Within a row the icons are learned from left to right and taken back from right to left.
        // After icons 1 and 2 the points no longer suffice for icon 3, but they do for icon 11 in
        // the third row.
        player.Press("ButtonInfo");
        ExpectRefusal(player, "bIcon2", "Learn the one to its left first.");
        player.Press("bIcon1");
        player.Press("bIcon2");
        ExpectRefusal(player, "bIcon3", "You haven't enough style points.");
        ExpectRefusal(player, "bIcon1", "Take back the one to its right first.");
        player.Press("bIcon11");
        pole.m_sWeaponRef = "longer_pole"; // as an option can do
        player.Press("ButtonBack");
        player.Press("ButtonOk");
        EXPECT_TRUE(pole.m_LoadedWeaponRef == "longer_pole") << "the next fight would show the old weapon";
        // Each row has five bits, the first row in the lowest ones, and icon n sets bit n - 1.
        // Icons 1, 2 and 11 set bits 0, 1 and 10. Together they cost 4 of the 5 points, which
        // leaves 1.
        EXPECT_EQ(pole.m_nStyleLevelInfo, 0b00001'00000'00011u);
        EXPECT_FLOAT_EQ(pole.m_fStyleHealthOpp, 1.2f);
        EXPECT_EQ(player.TextOf("lAdvancementPoints"), "1");
        EXPECT_EQ(PictureOf(player.Row("lsStanceLevels", 1)), "ui_spoints_3");

        player.Press("ButtonInfo");
        // Before the purchase icon 2 could have been taken back, as nothing to its right is
        // learned. Once it's part of the style itself, it can't.
        ExpectRefusal(player, "bIcon2", "What is learned stays learned.");
        player.Press("ButtonBack");
        player.Press("ButtonBack");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);
    }
}

TEST(QuickSlotMap, TakesThePicksInEitherOrderWithEachDevice) {
    GameBench game;
    StartWithAllStyles(game);
    const std::vector<int> listed = ListedStyles();
    int turn = 0;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        OpenStyles(player);
        player.Press("ButtonRemap");

        // A copy of all the slots, in which each round changes one entry. The whole is compared,
        // so a pick that touched another slot would show. One style may stand in several slots.
        auto expected = Mapping().m_nStyles;
        for (int round = 0; round < (device == Device::Mouse ? 50 : 2); ++round, ++turn) {
            // Multiplying by 2 and by 3 keeps neighbouring rounds from taking neighbouring rows:
            // the styles come as 0, 2, 4, 1, 3 and so on. The turn runs on from one device to the
            // next, while the parity of the round decides whether the style or the slot is picked
            // first.
            const int style = turn * 2 % 5, slot = turn * 3 % CStyleMapping::SlotCount;
            if (round % 2 == 0)
                player.Press(player.Row("ListStyleNames", style));
            player.Press(player.Row("ListQuickNames", slot));
            if (round % 2 == 1)
                player.Press(player.Row("ListStyleNames", style));
            expected[slot] = listed[style];
            ASSERT_EQ(Mapping().m_nStyles, expected) << round;
        }

        // With half a pick made, the button cancels that pick and leaves the page open. The second
        // press closes it, and no slot may have changed.
        player.Press(player.Row("ListStyleNames", 2));
        EXPECT_EQ(player.TextOf("ButtonDone"), "Cancel");
        player.Press("ButtonDone");
        EXPECT_EQ(player.TextOf("ButtonDone"), "Done");
        player.Press("ButtonDone");
        player.Press("ButtonBack");
        EXPECT_EQ(Mapping().m_nStyles, expected);
        EXPECT_FALSE(App().m_bGamePaused);
    }

    game.Step(2);
    game.PressKey(SDL_SCANCODE_1);
    game.Step();
    for (int slot = 0; slot < CPanelCombatStyleSelector1::DirectionCount; ++slot) {
        const std::string shown = PictureOf(Gui().m_pStyleSelector->m_lIcons[slot]).GetResRefStr();
        // Only the beginning is compared, since the picture's name may go on after the style's
        // icon name.
        EXPECT_TRUE(shown.starts_with(KnownStyle(StyleInSlot(slot))->m_sIconRef.CStr())) << shown;
    }
}

TEST(QuickStyleList, FillsTheHeldSlotWithEachDevice) {
    GameBench game;
    StartWithAllStyles(game);
    // A style with a duration is kept out of the list, so four of the five remain.
    KnownStyle(Snuffer)->m_nDuration = 3;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // The round before left Bell both in the slot and in use, which would hide a pick that
        // does nothing.
        Mapping().m_nStyles[CStyleMapping::Up] = Cinder;
        Mapping().m_nCurrent = Quayside;
        OpenQuickList(game);
        EXPECT_TRUE(App().m_bGamePaused);
        EXPECT_EQ(NamesIn("ListBoxStyles"), "Bell;Cinder;Lamp Pole;Quayside;") << "not one that wears out";
        EXPECT_TRUE(player.Row("ListBoxStyles", "Cinder").m_nFlags.active);
        player.Press("ButtonCancel");
        EXPECT_EQ(StyleInSlot(CStyleMapping::Up), Cinder);

        OpenQuickList(game);
        player.Press(player.Row("ListBoxStyles", "Bell"));
        EXPECT_EQ(StyleInSlot(CStyleMapping::Up), Bell);
        EXPECT_EQ(Mapping().m_nCurrent, Bell);
        EXPECT_FALSE(App().m_bGamePaused);
    }
}

TEST(QuickStyleList, SwitchesAtOnceInAFight) {
    MovesBench bench;
    ScreenDriver player(bench.game, Device::Keys);
    OpenQuickList(bench.game);
    player.Press(player.Row("ListBoxStyles", "Lamp Pole"));
    EXPECT_TRUE(bench.game.RunUntil([] { return Player()->GetCurrentStyle() == LampPole; }, 3));
}

TEST(QuickStyleList, StaysClosedUnderTheKeyThatOpenedIt) {
    MovesBench bench;
    ScreenDriver player(bench.game, Device::Keys);
    bench.game.Step(2);
    // The key goes down here and comes up at the very end. It's held for another 1.5 after the
    // pick, longer than the 0.8 that opens the list elsewhere, so a key that counted anew would
    // open it again.
    bench.game.Key(SDL_SCANCODE_3, true);
    ASSERT_TRUE(bench.game.RunUntil([] { return Gui().Find<CPanelStyleSelectQuick2>(); }, 2));
    bench.game.Step(3);
    player.Press(player.Row("ListBoxStyles", "Lamp Pole"));
    bench.game.Run(1.5f);
    EXPECT_FALSE(Gui().Find<CPanelStyleSelectQuick2>());
    bench.game.Key(SDL_SCANCODE_3, false);
    EXPECT_EQ(Player()->GetCurrentStyle(), LampPole);
}

TEST(MappingCross, AsksBeforeItReplacesAStyle) {
    GameBench game;
    StartWithAllStyles(game);
    // A copy, from which the mapping is restored for each device.
    const CStyleMapping atFirst = Mapping();
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver visitor(game, device);
        // Opens a new cross, chooses an arm and confirms. A pointer presses the labels of the arm
        // and of the confirming button, and the other devices give the direction and accept.
        const auto map = [&](Push direction, const char* arm) {
            Gui().Add<CPanelMappingCross>(PanelFlag::Modal);
            visitor.HasPointer() ? visitor.Press(arm) : visitor.Give(direction);
            visitor.HasPointer() ? visitor.Press("LabelAText") : visitor.Give(Push::Accept);
        };
        Mapping() = atFirst;
        OpenStyles(visitor);
        SelectStyle(visitor, "Cinder");

        // The lower arm is empty at first and is filled without a question. The left one holds
        // Quayside, which must stay there until the question is answered.
        map(Push::Down, "LabelDown");
        EXPECT_EQ(StyleInSlot(CStyleMapping::Down), Cinder);
        map(Push::Left, "LabelNameLeft");
        EXPECT_EQ(StyleInSlot(CStyleMapping::Left), Quayside);
        visitor.Press("ButtonOk");
        EXPECT_EQ(StyleInSlot(CStyleMapping::Left), Cinder);
        EXPECT_EQ(Mapping().m_nCurrent, Cinder) << "it has taken the place of the style in use";

        Gui().NewPanel(Panel::StyleMapper);
        // On this panel a push up doesn't count as a choice of direction, so accepting has to be
        // refused.
        visitor.Give(Push::Up);
        visitor.HasPointer() ? visitor.Press("LabelAText") : visitor.Give(Push::Accept);
        EXPECT_EQ(visitor.TextOf("LabelConfirmation"), "Choose a direction first.");
        visitor.Press("ButtonOk");
        visitor.HasPointer() ? visitor.Press("LabelBText") : visitor.Give(Push::Back);
        EXPECT_FALSE(Gui().GetPanel(Panel::StyleMapper));

        Gui().NewPanel(Panel::StyleInfo);
        visitor.HasPointer() ? visitor.Press("LabelButtonBText") : visitor.Give(Push::Back);
        EXPECT_FALSE(Gui().GetPanel(Panel::StyleInfo));
        visitor.Press("ButtonBack");
        game.Step();
    }
}

TEST(StyleScreens, ShowWhatTheyName) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    StartWithAllStyles(game);
    Mapping().m_nStyles[CStyleMapping::Up] = Snuffer;
    Mapping().m_nAvailablePoints = 7;
    KnownStyle(Quayside)->m_nStyleLevel = 8;
    game.Creature("talker").SetPosition(Player()->GetPosition() + Vector{3, 4, 0});
    OpenQuickList(game);
    // Snuffer has no duration in this test and is listed: Bell, Cinder, Lamp Pole, Quayside,
    // Snuffer. Counted from 0 it's in row 4, the number in the label's name.
    EXPECT_EQ(PictureOf(player.Control("LabelIcon4")), "ic_snuffer") << "the icons follow the rows";
    InspectScreen(game, "style_quick_list");
    player.Give(Push::Back);

    OpenStyles(player);
    SelectStyle(player, "Lamp Pole");
    InspectScreen(game, "styles");
    player.Press("ButtonInfo");
    player.Press("bIcon1");
    game.Run(2.1f);
    player.Give(Push::Right);
    InspectScreen(game, "style_level_up");
    player.Give(Push::Back);
    player.Press("ButtonOk");

    player.Press("ButtonRemap");
    player.Press(player.Row("ListStyleNames", "Cinder"));
    player.Focus(player.Row("ListQuickNames", 3));
    InspectScreen(game, "style_slots");
    // The first step back drops the half-made pick and the second leaves the page.
    player.Give(Push::Back);
    player.Give(Push::Back);

    SelectStyle(player, "Cinder");
    Gui().Add<CPanelMappingCross>(PanelFlag::Modal);
    player.Give(Push::Up);
    InspectScreen(game, "style_cross");
    player.Give(Push::Back);
    Gui().NewPanel(Panel::StyleInfo);
    InspectScreen(game, "style_info");
}
