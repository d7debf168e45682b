/*
 * Tests the screens of the hero's items: amulet, store, inventory and reward. A ScreenDriver
 * presses controls, and the tests check labels, message boxes and the hero's money, gems and
 * attributes; Select and Answer carry the steps that the tests have in common. Tests that loop
 * over the devices share one game, so what a round leaves behind matters to the next. The last two
 * tests send random input to these panels and to those of the journal and the henchmen, first with
 * no hero and then with one.
 */
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGamePause.h"
#include "game/campaign/journal/CJournal.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/items/CPanelInventory.h"
#include "game/screens/items/CPanelReward.h"
#include "game/world/things/CStore.h"
#include "tests/game/support/ScreenDriver.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Rows of the sample's table of items.
enum Item { GateKey = 1, OilCrate = 2, Amber = 10, SeaGlass = 11, Pearl = 12, Ember = 13, Eye = 14, Legs = 30 };

CGuiListBox& ListBox(const std::string& tag) {
    return *ScreenDriver::Control(tag).AsListBox();
}

// In a list that is browsed while a button has the focus.
void Select(ScreenDriver& player, const std::string& list, const std::string& text) {
    CGuiControl& row = player.Row(list, text);
    // A press on a row that is already selected acts like the button, so the pointer presses only
    // a row that is not.
    if (player.HasPointer() && ListBox(list).GetSelectedControl() != &row)
        player.Press(row);
    // Keys move the selection towards the wanted id, down when it is larger and up when it is
    // smaller. The list's row count limits the pushes, so a selection that doesn't move can't hang
    // the test.
    for (int pushes = 0; pushes < ListBox(list).GetCount() && ListBox(list).m_nSelected != row.m_nId; ++pushes)
        player.Give(ListBox(list).m_nSelected < row.m_nId ? Push::Down : Push::Up);
}

// Expects the message box with this text, and answers it.
void Answer(ScreenDriver& player, uint32_t text, const char* button = "ButtonOk") {
    // ASSERT_TRUE leaves only this function; the calling test goes on after the failure.
    ASSERT_TRUE(Gui().GetPanel(Panel::Confirmation)) << "no box with text " << text;
    EXPECT_EQ(player.TextOf("LabelConfirmation"), FetchText(text).CStr());
    // Two empty strings would pass the comparison above, so a missing text is caught here.
    EXPECT_NE(player.TextOf("LabelConfirmation"), "");
    player.Press(button);
    EXPECT_FALSE(Gui().GetPanel(Panel::Confirmation));
}

void OpenAmulet(ScreenDriver& player) {
    Gui().Open<CPanelInGameLoop>()->SetActivePage(Panel::Amulet);
    player.WaitForFade();
}

// Clears the gems first and adds the new ones in the order given, which lets tests address
// m_lstGems by index.
void GiveGems(std::initializer_list<Item> items) {
    Player()->m_lstGems.clear();
    for (const Item item : items)
        Player()->AcquireItem(item, 1, true);
}

CStore& OpenShop(GameBench& game) {
    CStore& shop = *game.Object("shop").AsCStore();
    shop.OpenStore();
    LookAtScreen(game);
    return shop;
}

} // namespace

TEST(AmuletScreens, SetAndRemoveGemsByEachDevice) {
    GameBench game;
    game.NewGame("testyard");
    Player()->m_cAmulet.SetState(1);
    // Read once before the loop: each round sets the gem and takes it out again, so Body is back
    // at this value when the next device starts.
    const uint32_t body = Player()->m_nBody;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        GiveGems({Amber, Ember, Pearl, SeaGlass});
        OpenAmulet(player);
        Select(player, "ListBoxGems", "Amber");
        EXPECT_NE(player.TextOf(player.Row("LBDescription", 0)).find("Body +2"), std::string::npos);
        player.Press("ButtonSelect");
        EXPECT_EQ(player.TextOf("lUsedText"), "1 of 3 sockets");
        EXPECT_EQ(player.TextOf("lTotalText"), "4 in all");
        if (device == Device::Keys)
            InspectScreen(game, "amulet");

        player.Press("ButtonStats");
        EXPECT_EQ(player.TextOf("LabelBodyDisplay"), std::to_string(body + 2));
        if (device == Device::Keys)
            InspectScreen(game, "amulet_stats");
        player.Press("ButtonBack");
        EXPECT_FALSE(Gui().GetPanel(Panel::AmuletStats));

        // With a pointer, a click on the selected row does as the button does.
        Select(player, "ListBoxGems", "Amber");
        // The gem sits in a socket now, so the same action takes it out and Body loses its 2
        // again.
        player.Press(player.HasPointer() ? player.Row("ListBoxGems", 0) : player.Control("ButtonSelect"));
        EXPECT_EQ(Player()->m_nBody, body);

        player.Press("ButtonOrganize");
        Answer(player, 129406);
        EXPECT_EQ(player.TextOf(player.Row("ListBoxGems", 0)), "Ember");
        player.Press("ButtonOrganize");
        Answer(player, 111127);
        player.Press("ButtonBack");
        game.Step();
        EXPECT_FALSE(CGamePause::IsHeld());
    }
}

TEST(AmuletScreens, TellWhyAGemStaysLoose) {
    GameBench game;
    game.NewGame("testyard");
    ScreenDriver player(game, Device::Keys);
    OpenAmulet(player);
    // With no gems to choose from, Back is the active control, so Accept leaves the screen.
    EXPECT_TRUE(player.Control("ButtonBack").m_nFlags.active);
    InspectScreen(game, "amulet_empty");
    player.Give(Push::Accept);
    game.Step();

    GiveGems({Amber, Ember, Pearl, SeaGlass, Eye});
    // Amber and Ember now belong to one unique set, so just one of them can be worn.
    Player()->m_lstGems[0]->m_nUniqueSet = Player()->m_lstGems[1]->m_nUniqueSet = 1;
    const auto set = [&](const char* gem) {
        Select(player, "ListBoxGems", gem);
        player.Press("ButtonSelect");
    };
    OpenAmulet(player);
    set("Amber");
    // SetState has not been called yet, so the amulet refuses even the first gem.
    Answer(player, 34425);

    Player()->m_cAmulet.SetState(1);
    Player()->SetAlignment(200);
    set("Drowned");
    // At an alignment of 200 the gem is refused with its own text. Index 4 is right here because
    // no gem has left the list so far.
    Answer(player, Player()->m_lstGems[4]->m_nAlignmentStrRef);
    set("Amber");
    set("Ember");
    Answer(player, 114377);
    set("Ferry");
    set("Sea");
    // The alignment no longer stands in the way, but Amber, Ferry and Sea fill the 3 sockets, so
    // the refusal is a different one.
    Player()->SetAlignment(100);
    set("Drowned");
    Answer(player, 129163);
    Player()->m_nCombatState = 1;
    set("Amber");
    Answer(player, 129681);
    Player()->m_nCombatState = 0;
    EXPECT_EQ(Player()->m_cAmulet.GetNumEmptySlots(), 0);
    // Gems in sockets leave the list: of 5, the 3 that were set are gone, and Ember and Drowned
    // remain.
    EXPECT_EQ(Player()->m_lstGems.size(), 2u);
}

TEST(Store, BuysAndSellsAtItsPricesByEachDevice) {
    // Own tables fix the numbers: row 1 of chapterprice has 5 as its MaxPrice, the amber drop
    // costs 7 and the ember 10. At 7, above that 5, a purchase asks first.
    GameBench game({{"chapterprice.table", "columns MaxPrice:int\n0 - 0\n1 - 5\n"},
                    {"items.table", "columns Label Kind Row:int Cost:int Model ICON STRREF_NAME:text About:text\n"
                                    "10 amber_drop amber_drop gems 1 7 - gem_amber gem_amber_drop gem_amber_drop_about\n"
                                    "13 ember ember gems 4 10 - gem_ember gem_ember gem_ember_about\n"}});
    game.NewGame("testyard");
    game.Object("shop").AsCStore()->m_fBuyMultiplier = 1;
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        Player()->SetMoney(7, false);
        OpenShop(game);
        EXPECT_TRUE(App().m_bGamePaused);
        Select(player, "ListBoxStoreItems", "Ember");
        EXPECT_EQ(player.TextOf("ItemCost"), "75") << "the store's own price";
        Select(player, "ListBoxStoreItems", "Amber");

        player.Press("ButtonPurchase");
        EXPECT_NE(player.TextOf("LabelConfirmation").find("Amber drop"), std::string::npos);
        Answer(player, 3857, "ButtonCancel");
        EXPECT_EQ(Player()->GetMoney(), 7u);
        EXPECT_TRUE(Player()->m_lstGems.empty());

        player.Press("ButtonPurchase");
        Answer(player, 3857);
        EXPECT_EQ(player.TextOf("PlayerSilver"), "0");
        EXPECT_EQ(player.TextOf("ItemAvail"), "\u221E");
        EXPECT_EQ(player.TextOf("ItemInInv"), "1");

        // One less than the 7 needed, so the shop answers with a refusal instead of a question.
        Player()->SetMoney(6, false);
        player.Press("ButtonPurchase");
        Answer(player, 102339);

        player.Press("ButtonInv");
        EXPECT_TRUE(player.Row("ListBoxPlayerInventory", 0).AsButton()->m_Text.m_Params.m_bPulsing);
        player.Press("ButtonPurchase");
        EXPECT_FALSE(Gui().GetPanel(Panel::Confirmation));
        // 6 + 3 = 9: the drop that was bought for 7 sells for 3, and the sale asks nothing.
        EXPECT_EQ(Player()->GetMoney(), 9u);
        EXPECT_TRUE(Player()->m_lstGems.empty());

        player.Press("ButtonD");
        EXPECT_TRUE(ListBox("ListBoxStoreItems").m_nFlags.visible);
        // Keys leave by the same ButtonD that led back to the buying side; a pointer has
        // ButtonExit.
        player.Press(player.HasPointer() ? "ButtonExit" : "ButtonD");
        game.Step();
        EXPECT_FALSE(App().m_bGamePaused);
        EXPECT_FALSE(Gui().GetHelpBar());
    }
}

TEST(StoreScreens, ShowBothSidesAndActOnceOnAHeldKey) {
    GameBench game;
    game.NewGame("testyard");
    ScreenDriver player(game, Device::Keys);
    GiveGems({Pearl, SeaGlass, Pearl});
    Player()->SetMoney(120, false);
    OpenShop(game);
    InspectScreen(game, "store_buy");

    // A price equal to the threshold needs no answer.
    Select(player, "ListBoxStoreItems", "Ember");
    // Half a second of Return must buy only once: 120 - 75 = 45, and one ember is left in the
    // store.
    game.HoldKey(SDL_SCANCODE_RETURN, 0.5f);
    EXPECT_EQ(Player()->GetMoney(), 45u);
    EXPECT_EQ(player.TextOf("ItemAvail"), "1");

    player.Focus(player.Control("ButtonInv"));
    game.HoldKey(SDL_SCANCODE_RETURN, 0.6f);
    // The hero holds four gems, two Pearls, SeaGlass and the Ember just bought; the Pearls share a
    // row, which makes 3.
    ASSERT_EQ(ListBox("ListBoxPlayerInventory").GetCount(), 3);
    Select(player, "ListBoxPlayerInventory", "Ferry");
    EXPECT_EQ(player.TextOf("ItemAvail"), "2");
    InspectScreen(game, "store_sell");

    // Escape held down leads just one step back and leaves the store open; the store closes at the
    // next Back.
    game.HoldKey(SDL_SCANCODE_ESCAPE, 0.3f);
    EXPECT_TRUE(Gui().GetPanel(Panel::Store));
    player.Give(Push::Back);
    EXPECT_FALSE(Gui().GetPanel(Panel::Store));
}

TEST(InventoryScreens, ShowOneKindAtATimeByEachDevice) {
    using enum CPanelInventory::eFilter;
    GameBench game;
    game.NewGame("testyard");
    for (const Item item : {GateKey, OilCrate, Legs})
        Player()->m_cInventory.AddItem(item, 1, true);
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        Gui().NewPanel(Panel::HelpBar); // That of the menu from which one comes.
        CPanelInventory& screen = *Gui().Open<CPanelInventory>();
        EXPECT_EQ(ListBox("ListBoxTitle").GetCount(), 3);
        Select(player, "ListBoxTitle", "crate");
        EXPECT_NE(player.TextOf(player.Row("LBDesc", 0)).find("Twelve flasks"), std::string::npos);

        // With the filters added, the legs are listed. The button then moves to a kind the hero
        // has nothing of, and pressed again it comes back to the one item.
        for (const auto filter : {Improvements, MiniGameWeapons, Improvements})
            screen.AddFilter(filter);
        EXPECT_EQ(player.TextOf(player.Row("ListBoxTitle", 0)), "Stair legs");
        if (device == Device::Keys)
            InspectScreen(game, "inventory");
        player.Press("ButtonFilter");
        EXPECT_EQ(ListBox("ListBoxTitle").GetCount() + ListBox("LBDesc").GetCount(), 0);
        player.Press("ButtonFilter");
        EXPECT_EQ(ListBox("ListBoxTitle").GetCount(), 1);
        player.Press("ButtonBack");
        EXPECT_FALSE(Gui().GetPanel(Panel::Inventory));
    }
}

TEST(RewardScreens, ListGainsAndLossesAndRunTheirScriptOnClosing) {
    GameBench game;
    game.NewGame("testyard");
    game.Add({"paid.script", "void main() { SetIntVarLocal(GetPlayer(), 0, GetIntVarLocal(GetPlayer(), 0) + 1); }"});
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        Player()->AcquireItem(Ember, 1, false);
        Player()->FeedbackLostItem(OilCrate);
        ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Reward); }));
        CPanelReward& popUp = *Gui().Find<CPanelReward>();
        popUp.AddRewardXP(150);
        popUp.AddRewardSilver(40);
        popUp.AddRewardStyle(Player()->GetCurrentStyle());
        popUp.m_sDoneScript = "paid";
        LookAtScreen(game);
        EXPECT_TRUE(App().m_bGamePaused);
        EXPECT_EQ(player.TextOf(player.Row("ListBoxText", 1)), "150 experience");
        EXPECT_EQ(player.TextOf(player.Row("LBRemoved", 0)), "Orsa's crate");
        // Centred on a screen 480 high: a pop-up 200 high would start at 140.
        EXPECT_EQ(popUp.m_Extent.top, (480 - popUp.m_Extent.height) / 2);
        if (device == Device::Keys)
            InspectScreen(game, "reward");

        player.HasPointer() ? player.Press("ButtonDone") : player.Give(Push::Accept);
        EXPECT_FALSE(App().m_bGamePaused);
        // The script adds 1 at each closing and nothing resets the number, so it rises by one a
        // round. This relies on AllDevices listing the devices in the order of their values, from
        // 0.
        EXPECT_EQ(game.RunScript("int main() { return GetIntVarLocal(GetPlayer(), 0); }"),
                  static_cast<int>(device) + 1);
    }
}

TEST(RewardScreens, ScrollWhatTheScreenHasNoRoomFor) {
    GameBench game;
    game.NewGame("testyard");
    ScreenDriver player(game, Device::Mouse);
    CPanelReward& popUp = *Gui().Open<CPanelReward>();
    for (int line = 1; line <= 20; ++line) {
        popUp.AddDescLabel(("Gift " + std::to_string(line)).c_str(), "ui_i_money");
        popUp.RemoveItem(OilCrate);
    }
    game.Step(2);
    EXPECT_GE(popUp.m_Extent.top, 0);
    EXPECT_LE(popUp.m_Extent.Bottom(), 480);

    // A row counts as shown when its lower edge lies within the list's inner height, with one unit
    // of tolerance.
    const auto isShown = [](const char* list, int row) {
        const CGuiListBox& rows = ListBox(list);
        return rows.GetControl(row)->m_Extent.Bottom() <= rows.m_InnerExtent.height + 1;
    };
    player.Press(player.Row("ListBoxText", 1));
    ASSERT_TRUE(Gui().GetPanel(Panel::Reward)) << "a press on rows that can be dragged";
    // 20 pushes are enough to get from the first row to the last of 20, and they must scroll both
    // lists.
    for (int push = 0; push < 20; ++push)
        player.Give(Push::Down);
    InspectScreen(game, "reward_long");
    EXPECT_TRUE(isShown("ListBoxText", 19) && isShown("LBRemoved", 19));
    player.Press("ButtonDone");
    EXPECT_FALSE(Gui().GetPanel(Panel::Reward));
}

namespace {

// Opens each screen of items and of the story, mistreats it, and expects it to leave nothing behind.
void MistreatEachScreen(GameBench& game) {
    constexpr SDL_Scancode Keys[] = {SDL_SCANCODE_UP,     SDL_SCANCODE_DOWN,   SDL_SCANCODE_LEFT,
                                     SDL_SCANCODE_RIGHT,  SDL_SCANCODE_RETURN, SDL_SCANCODE_PAGEUP,
                                     SDL_SCANCODE_PAGEDOWN};
    std::minstd_rand dice;
    for (const Panel type : {Panel::Amulet, Panel::AmuletStats, Panel::Store, Panel::InventoryAlias, Panel::Reward,
                             Panel::Journal, Panel::Henchmen, Panel::HenchmanMode}) {
        SCOPED_TRACE(static_cast<int>(type));
        // The screen alone gets the input, so that none of it starts anything else.
        Gui().NewPanel(type);
        // InventoryAlias opens the panel that is found as Inventory, so the lookup uses that type.
        // The pointer may be empty from the start, and it turns empty once the panel is deleted,
        // which ends the loop of turns below.
        const SafePointer<CGuiPanel> screen = Gui().GetPanel(type == Panel::InventoryAlias ? Panel::Inventory : type);
        if (screen) {
            Gui().PushModalPanel(screen);
            screen->GrabInput();
        }
        for (int turn = 0; turn < 20 && screen; ++turn) {
            if (dice() % 3 == 0)
                game.Click(static_cast<int>(dice() % GameBench::Width), static_cast<int>(dice() % GameBench::Height));
            else
                game.PressKey(Keys[dice() % std::size(Keys)]);
        }
        Gui().m_pMessages.Close();
        // Boxes and screens that the input may have opened go too; for InventoryAlias it is the
        // Inventory entry that names the panel.
        for (const Panel open : {Panel::Confirmation, Panel::AmuletStats, Panel::Inventory, type})
            Gui().DeletePanel(open);
        game.Step();
        EXPECT_FALSE(screen);
        EXPECT_FALSE(CGamePause::IsHeld());
    }
}

void MistreatWithAndWithoutHero(GameBench& game) {
    // The round without a hero has to come first, as NewGame brings one that stays.
    MistreatEachScreen(game);
    game.NewGame("testyard");
    Player()->m_cAmulet.SetState(5);
    GiveGems({Amber, Ember, Pearl});
    Player()->m_cInventory.AddItem(GateKey, 1, true);
    Player()->m_pJournal->AddQuest("last_lamp")->m_bActive = true;
    MistreatEachScreen(game);
}

} // namespace

TEST(ItemPanels, SurviveRandomInput) {
    GameBench game;
    MistreatWithAndWithoutHero(game);
}

TEST(ItemPanels, SurviveLayoutsWithoutControls) {
    std::vector<BenchSource> layouts;
    // Each of these layouts holds only the line of the panel itself, so a screen looks for
    // controls that aren't there.
    for (const std::string name : {"wqk_amuletinv", "wqk_amulet3", "wqk_store", "wqk_coll_plot", "rewards",
                                   "wqk_journal", "wqk_henchmen", "henchmode"})
        layouts.push_back({name + ".screen", "panel 0 0 640 480\n"});
    GameBench game(layouts);
    MistreatWithAndWithoutHero(game);
}
