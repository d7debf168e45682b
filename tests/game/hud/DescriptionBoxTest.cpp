/*
 * Checks how the description box measures, scrolls and shares the page keys with the item list of
 * the inventory. The tests open the inventory panel, let frames pass and then look its controls up
 * by name. Scrolling is read from the position of the text inside the box, so Show has to put the
 * text back to the top before each measurement.
 */
#include "game/hud/DescriptionBox.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "gui/controls/CGuiLabel.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

namespace {

// Scrolling moves the text's top above the padding: with a padding of 4, a top of -36 and lines of
// 10, four lines are above. The box needs a text first, as item 0 is read unchecked.
int LinesAbove(const DescriptionBox& box) {
    const CGuiLabel& text = *box.m_Items[0]->AsLabel();
    return (box.m_nPadding - text.m_Extent.top) / text.m_Text.GetFontHeight();
}

} // namespace

TEST(DescriptionBox, MeasuresATextAsWideAsItIsShown) {
    GameBench game;
    game.NewGame("testcell");
    Gui().NewPanel(Panel::Inventory);
    game.Step(2);
    auto& box = dynamic_cast<DescriptionBox&>(ScreenDriver::Control("LBDesc"));
    CExoString text;
    // Growing word by word passes through each point where a line becomes full and the next word
    // wraps.
    for (int words = 1; words <= 50; ++words) {
        text += "tide ";
        box.Show(text);
        EXPECT_EQ(box.m_nItemHeight, HeightOfText(box.m_Items[0]->AsLabel()->m_Text)) << words;
    }
}

TEST(DescriptionBox, LeavesThePageKeysToAListOfItemsWithTheFocus) {
    GameBench game;
    game.NewGame("testcell");
    for (const int item : {10, 11, 12, 13})
        Player()->m_cInventory.AddItem(static_cast<uint16_t>(item), 1, true);
    Gui().NewPanel(Panel::Inventory);
    game.Step(2);
    CGuiListBox& items = *ScreenDriver::Control("ListBoxTitle").AsListBox();
    // With room for two of the four items, a page down has somewhere to go.
    Resize(items, items.m_Extent.width, 2 * items.GetControl(0)->m_Extent.height);
    // The case without focus must come first, because the focus isn't taken away again.
    for (const bool hasFocus : {false, true}) {
        if (hasFocus)
            Gui().GetPanel(Panel::Inventory)->SetActiveControl(&items, Silently);
        game.PressKey(SDL_SCANCODE_PAGEDOWN);
        EXPECT_EQ(items.m_nSelected > 0, hasFocus);
    }
}

TEST(DescriptionBox, FollowsTheWheelAndHeldKeysAtAnyFrameRate) {
    GameBench game;
    ScreenDriver player(game, Device::Pad);
    game.NewGame("testcell");
    game.DrawEveryFrame();
    Gui().NewPanel(Panel::Inventory);
    player.WaitForFade();
    auto& box = dynamic_cast<DescriptionBox&>(player.Control("LBDesc"));
    CExoString text;
    // Long enough that four to five pages don't reach the end, which would cut the count short.
    for (int line = 0; line < 150; ++line)
        text += "The tide comes in.\n";

    box.Show(text);
    game.PressKey(SDL_SCANCODE_PAGEDOWN);
    const int page = LinesAbove(box);
    EXPECT_GT(page, 2);
    for (const int framesPerSecond : {20, 45}) {
        SCOPED_TRACE(framesPerSecond);
        game.SetFrameRate(framesPerSecond);
        box.Show(text);
        game.PadAxis(SDL_CONTROLLER_AXIS_RIGHTY, 1);
        game.Run(1);
        // A stick left tilted would add its own lines to those of the held key.
        game.PadAxis(SDL_CONTROLLER_AXIS_RIGHTY, 0);
        game.Step(2);
        EXPECT_NEAR(LinesAbove(box), 10, 1);

        box.Show(text);
        game.HoldKey(SDL_SCANCODE_PAGEDOWN, 1);
        EXPECT_NEAR(LinesAbove(box), 4 * page, page);
    }

    box.Show(text);
    const CGuiExtent& place = box.m_Extent;
    // Converts the middle of the box from GUI units to the bench's picture, so that the wheel
    // turns over the box.
    game.MoveMouse(GameBench::Width * (place.left + place.width / 2) / CManagerVorlings::ScreenWidth,
                   GameBench::Height * (place.top + place.height / 2) / CManagerVorlings::ScreenHeight);
    game.Step(2);
    game.TurnWheel(-1);
    game.Step(2);
    EXPECT_EQ(LinesAbove(box), 1);
}
