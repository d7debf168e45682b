/*
 * Checks what the hero gains, namely experience, money, items, gems, focus and styles, and how
 * each gain changes his values, the messages and the saves. Tests note the values first and
 * compare differences, so they depend little on what the bench's hero starts with. Items and gems
 * are named by rows of the rules tables, and a gem passes from the hero's repository into a slot
 * of the amulet, where its bonuses begin to count. Several tests save, load or change area in
 * between to show that a gain is neither lost nor counted twice.
 */
#include "game/combat/CFocus.h"
#include "game/effects/EffectBench.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/support/ScreenDriver.h"

namespace {

int Item(const char* name) {
    return RowNamed(RulesTable::Items, name);
}

// The same name has a row in both tables: amber_drop is acquired by its item row but counted and
// set by its gem row.
int Gem(const char* name) {
    return RowNamed(RulesTable::Gems, name);
}

// The status panel must exist, as the result of the search is used without a check.
bool IconShows(PlayerStatus status) {
    return Gui().Find<CPanelPlayerStatus>()->IsStatusActive(status);
}

TEST(HeroGains, ExperienceBringsLevelsUpToTheLast) {
    EffectBench game;
    CPlayerCreature& hero = *Player();
    ASSERT_EQ(hero.m_nLevel, 1);
    const uint32_t health = hero.GetHealthBase(), body = hero.m_nBody, points = hero.m_nUnassignedPoints;
    const float focus = hero.m_cFocus->m_fStatMax, packets = hero.m_cFocus->m_fPacketsMax;
    const int stylePoints = hero.m_cStyleMapping.m_nAvailablePoints;

    // At 149 he is still at level 1. The next award brings the sum to exactly 900, which takes him
    // over three levels at once.
    hero.AddCurrentExperience(149, CombatLogRow::KillExperience);
    EXPECT_EQ(hero.m_nLevel, 1);
    EXPECT_FALSE(IconShows(PlayerStatus::LevelUp));
    hero.AddCurrentExperience(900 - 149, CombatLogRow::KillExperience);
    EXPECT_EQ(hero.m_nLevel, 4);
    EXPECT_TRUE(IconShows(PlayerStatus::LevelUp));
    // Three levels bring 10 health, 1 body, 10 focus and 3 free points each. The style points grow
    // with the level: 4, 5 and 6.
    EXPECT_EQ(hero.GetHealthBase(), health + 30);
    EXPECT_EQ(hero.m_fHealth, health + 30);
    EXPECT_EQ(hero.m_nBody, body + 3);
    EXPECT_EQ(hero.m_cFocus->m_fStatMax, focus + 30);
    EXPECT_EQ(hero.m_nUnassignedPoints, points + 9);
    EXPECT_EQ(hero.m_cStyleMapping.m_nAvailablePoints, stylePoints + 4 + 5 + 6);
    // The followers' level keeps up with the hero's.
    EXPECT_EQ(hero.GetHenchmanLevel(12), 4);
    game.Step(2);
    // Both awards came before a frame was stepped, so they are told as one sum, 149 + 751.
    EXPECT_EQ(Campaign()->GetConversationHistory().back().m_sText.m_sText, "900 experience");

    // Adding the largest number to 900 stops at the largest number instead of wrapping round, and
    // the level stops at 10.
    hero.AddCurrentExperience(UINT32_MAX, CombatLogRow::KillExperience);
    EXPECT_EQ(hero.m_nExperience, UINT32_MAX);
    EXPECT_EQ(hero.m_nLevel, 10);
    EXPECT_EQ(hero.m_cFocus->m_fPacketsMax, packets + 1) << "the rule of focus has applied once";
}

TEST(HeroGains, MoneyAndItemsAreToldOnce) {
    EffectBench game;
    CPlayerCreature& hero = *Player();
    // Taking more than he has leaves 0 and doesn't wrap round to a huge sum.
    hero.SubtractMoney(UINT32_MAX);
    EXPECT_EQ(hero.GetMoney(), 0u);
    game.Step();

    const uint32_t health = hero.GetHealthBase();
    // All of this arrives before the next frame and is told in one message. The items acquired
    // with true as the last argument are left out of it, and so is the power-up.
    hero.AddMoney(40, true);
    hero.AcquireItem(Item("amber_drop"), 2, false);
    hero.AcquireItem(Item("sea_glass"), 1, true);
    hero.AcquireItem(Item("stair_legs"), 1, true);
    hero.AcquireItem(Item("spark_of_life"), 1, false);
    game.Step(3);
    EXPECT_EQ(hero.GetMoney(), 40u);
    EXPECT_TRUE(IconShows(PlayerStatus::Money));
    EXPECT_EQ(hero.CountGemsOfType(Gem("amber_drop")), 2);
    EXPECT_EQ(hero.GetHealthBase(), health + 15);
    EXPECT_FALSE(hero.m_cInventory.FindItem(Item("spark_of_life"))) << "he uses a power-up at once";
    ASSERT_EQ(Campaign()->GetConversationHistory().size(), 1u);
    EXPECT_EQ(Campaign()->GetConversationHistory()[0].m_sText.m_sText, "40 silver, Amber drop");

    // For the hero a gem goes into his repository, but for another creature it stays an ordinary
    // item in the inventory.
    CCreature& other = game.Dummy({6, 8, 0});
    other.AcquireItem(Item("amber_drop"), 1, false);
    EXPECT_TRUE(other.m_cInventory.FindItem(Item("amber_drop")));
}

TEST(HeroGains, GemsWorkWhileTheyAreSet) {
    EffectBench game;
    for (const char* name : {"ember", "amber_drop", "drowned_eye", "sea_glass", "ferry_pearl"})
        Player()->AcquireItem(Item(name), 1, true);
    EXPECT_FALSE(Player()->IsGemRepositorySortedByPrice());
    Player()->SortGemRepositoryByPrice();
    int index = 0;
    for (const char* name : {"ferry_pearl", "sea_glass", "amber_drop", "drowned_eye", "ember"})
        EXPECT_EQ(Player()->GetIndexOfFirstGemFromRepository(Gem(name)), index++) << name;
    // An alignment of 120 is the last that may wear this gem.
    for (const int alignment : {120, 121}) {
        Player()->m_nAlignment = alignment;
        EXPECT_EQ(Player()->CanEquipGem(Gem("drowned_eye")), alignment == 120);
    }

    // The index is looked up at each call, because the places in the repository change as gems
    // leave it and come back.
    const auto set = [](const char* name, int slot) {
        return Player()->MoveGemFromInventoryToAmulet(Player()->GetIndexOfFirstGemFromRepository(Gem(name)),
                                                      slot);
    };
    const uint32_t health = Player()->GetHealthBase(), chi = Player()->GetChiBase();
    const int charm = Player()->GetCharm();
    Player()->m_cAmulet.SetState(1);
    // This slot is refused, and the gem must stay in the repository, since he has just one and the
    // next line sets it.
    EXPECT_FALSE(set("amber_drop", CAmulet::OpenSlots));
    ASSERT_TRUE(set("amber_drop", 1));
    EXPECT_EQ(Player()->GetHealthBase(), health + 20);
    EXPECT_EQ(Player()->GetCharm(), charm + 1);

    game.ChangeArea("testcell", "start");
    // The bonus must be neither lost nor added a second time in the new area.
    EXPECT_EQ(Player()->GetHealthBase(), health + 20);
    EXPECT_EQ(Player()->m_cAmulet.GetNumEmptySlots(), 2);
    // Setting a gem into a filled slot sends the old one back, so amber_drop's health goes,
    // sea_glass's chi comes, and four of the five gems are in the repository.
    ASSERT_TRUE(set("sea_glass", 1));
    EXPECT_EQ(Player()->GetHealthBase(), health);
    EXPECT_EQ(Player()->GetChiBase(), chi + 20);
    EXPECT_EQ(Player()->CountGemsOfType(Gem("amber_drop")), 1);
    EXPECT_EQ(Player()->m_lstGems.size(), 4u);

    ASSERT_TRUE(set("ferry_pearl", 0) && set("drowned_eye", 2));
    const auto bonuses = [] {
        return std::tuple(Player()->m_nCharm, Player()->m_nIntuition, Player()->m_nIntimidate);
    };
    EXPECT_EQ(bonuses(), std::tuple(2, 1, 2));
    // The bonuses of set gems must outlast the clearing of effects, or they would be gone after
    // the first fight.
    Player()->ClearAllEffects(); // as each fight does at its end
    EXPECT_EQ(bonuses(), std::tuple(2, 1, 2));
    Player()->MoveGemFromAmuletToInventory(0);
    Player()->MoveGemFromAmuletToInventory(2);
    EXPECT_EQ(bonuses(), std::tuple(0, 0, 0));
}

TEST(HeroGains, AKeenHeroBeginsWithTheRewardOfHerFocus) {
    GameBench game;
    // Each call starts a whole new game with the given focus, so the two results differ only by
    // it.
    const auto packetsAt = [&](int focus) {
        CRebootInfoNewGame hero;
        hero.m_nAppearance = RowNamed(RulesTable::Appearance, "lass");
        hero.m_nHealth = hero.m_nChi = 130;
        hero.m_nFocus = focus;
        game.NewGame("testyard", "", hero);
        return Player()->m_cFocus->m_fPacketsMax;
    };
    const float packets = packetsAt(120);
    EXPECT_EQ(packetsAt(140), packets + 1);
}

TEST(HeroGains, GreaterFocusIsRewardedOnceAndNotForWhatAGemLends) {
    EffectBench game;
    ASSERT_EQ(Player()->m_cFocus->m_fStatMax, 120);
    const float packets = Player()->m_cFocus->m_fPacketsMax;
    // Player() is asked at each call, so this also works after the loads below, while packets
    // keeps the value from the start.
    const auto gains = [&] {
        return std::pair(Player()->m_cFocus->m_fPacketsMax - packets, Player()->m_cFocus->m_fDamage);
    };
    Player()->m_cAmulet.SetState(1);
    Player()->AcquireItem(Item("ember"), 1, true);
    // The ember lends 20 focus and each level adds 10 for good. Only the lasting part earns
    // rewards: one more packet at 130 and a damage factor of 1.25 at 150.
    Player()->MoveGemFromInventoryToAmulet(0, 0);
    EXPECT_EQ(gains(), std::pair(0.0f, 1.0f)) << "at 140";
    Player()->SetCurrentExperience(150);
    EXPECT_EQ(gains(), std::pair(1.0f, 1.0f)) << "at 150, of which 130 last";
    Player()->MoveGemFromAmuletToInventory(0);
    // The packet was already granted at 130, so a load and the next level must not grant it again.
    game.SaveAndLoad();
    Player()->SetCurrentExperience(450);
    EXPECT_EQ(gains(), std::pair(1.0f, 1.0f)) << "at 140";
    Player()->MoveGemFromInventoryToAmulet(0, 0);
    game.SaveAndLoad();
    Player()->SetCurrentExperience(900);
    EXPECT_EQ(gains(), std::pair(1.0f, 1.25f)) << "at 170, of which 150 last";
}

TEST(HeroGains, AStyleIsAnnouncedAndASparkHeals) {
    EffectBench game;
    // The style is taken away first, so that the script gives him one he doesn't have.
    Player()->RemoveStyle(RowNamed(RulesTable::Styles, "cinder"));
    game.RunScript("void main() { AddCombatStyle(self, styles.cinder, 1); }");
    game.Step(2);
    ASSERT_TRUE(Gui().GetPanel(Panel::Reward));
    LookAtScreen(game);
    game.PressKey(SDL_SCANCODE_RETURN);

    Player()->SetHealth(10);
    Player()->AcquireItem(Item("spark_of_life"), 1, false);
    game.Step(3);
    EXPECT_GT(Player()->m_fHealth, 10);
}

TEST(HeroGains, AGemForFightsWorksOnlyInThemAlsoOverARetry) {
    EffectBench game(
        {BenchSource{"gems.table", "columns Effect0:effects Value0:int Duration0:float CombatOnly:int\n"
                                   "1 amber_drop body 2 0 1\n2 sea_glass\n3 ferry_pearl\n"
                                   "4 ember\n5 drowned_eye\n"}});
    const uint32_t health = Player()->GetHealthBase();
    Player()->m_cAmulet.SetState(1);
    Player()->AcquireItem(Item("amber_drop"), 1, true);
    ASSERT_TRUE(Player()->MoveGemFromInventoryToAmulet(0, 0));
    EXPECT_EQ(Player()->GetHealthBase(), health);
    // Forward is held until the combat begins and then let go. The gem's 20 health must be there
    // on each entry, so a retry can't double it.
    const auto enterFight = [&] {
        game.Key(SDL_SCANCODE_W, true);
        EXPECT_TRUE(game.RunUntil([] { return Player()->IsInCombatMode(); }));
        game.Key(SDL_SCANCODE_W, false);
        EXPECT_EQ(Player()->GetHealthBase(), health + 20);
    };

    Player()->SetPositionFar({10, 25.5f, 0}, true);
    enterFight();
    const Vector entry{10, 26.3f, 0};
    Player()->SetPositionFar(entry, true);
    game.RunScript("void main() { SaveCombatRetry(); }");
    ASSERT_TRUE(game.Load(WorkingFolderName));
    game.Run(1);
    // The retry puts him back 1 m before the place where it was saved, at y 25.3, where the fight
    // hasn't started yet.
    EXPECT_NEAR(Player()->GetPosition().y, entry.y - 1, 0.05f);
    EXPECT_FALSE(Player()->IsInCombatMode());

    enterFight();
    game.Run(2);
    // When the fight ends the gem takes back 20 of his 12 health, which would be -8, so it stops
    // at 1.
    Player()->SetHealth(12, true);
    game.Creature("foe").SetHealth(0);
    ASSERT_TRUE(game.RunUntil([] { return !Player()->IsInCombatMode(); }));
    EXPECT_EQ(Player()->GetHealthBase(), health);
    EXPECT_EQ(Player()->m_fHealth, 1) << "he doesn't die of what the gem takes back";
}

TEST(HeroGains, ALevelIsToldAtOnceButNotDuringAConversation) {
    EffectBench game;
    // The floating texts are recognised by their drawFirst flag. Other panels may carry it too, so
    // the tests compare with the count taken beforehand.
    const auto countFloatingTexts = [&] {
        game.Step();
        return std::ranges::count_if(Gui().m_Panels,
                                     [](const CGuiPanel* panel) { return panel->m_nState.drawFirst; });
    };
    const auto others = countFloatingTexts();
    Player()->SetCurrentExperience(200);
    EXPECT_EQ(countFloatingTexts(), others + 1);
    // While the panel for replies is open he still rises to level 3, but no further text appears.
    Gui().NewPanel(Panel::ConversationReply);
    Player()->SetCurrentExperience(450);
    EXPECT_EQ(Player()->m_nLevel, 3);
    EXPECT_EQ(countFloatingTexts(), others + 1);
}

TEST(HeroGains, AllOfThemSurviveSavesWithoutGrowing) {
    EffectBench game;
    CPlayerCreature& before = *Player();
    before.m_sFullName = CExoLocString(CExoString("Wren"));
    before.m_nGender = Gender::Female;
    before.m_lstRecipes = {0, 7};
    // Style 9 is filled and style 8 stays empty, so the save has to keep the gap and not move the
    // styles together.
    before.m_cStyleMapping.m_nStyles[9] = 0;
    before.m_cPlayerStats.AddEntry(5, 1);
    // A second value for the same entry replaces the first, so one entry with the value 2 is left.
    before.m_cPlayerStats.AddEntry(5, 2);
    before.m_cPlayerStats.IncrementDeathCounter(RowNamed(RulesTable::Appearance, "wader"));
    before.SetCurrentExperience(200);
    before.SetMoney(77, false);
    // The mode 99 and the selected follower 200 don't exist. After loading they must have become
    // mode 0 and no follower.
    before.m_aHenchmen[0].m_nCombatMode = 99;
    before.m_aHenchmen[3].m_fCombatTime = 2.5f;
    before.m_nSelectedHenchman = 200;
    const size_t kinds = before.m_cPlayerStats.m_lstDefeatedCreatures.size();

    // Two rounds show a list that grows with each save, such as the entries or the defeated
    // creatures.
    game.SaveAndLoad();
    game.SaveAndLoad();
    // The hero is fetched anew, because the reference from before belongs to the time before the
    // loads.
    const CPlayerCreature& hero = *Player();
    EXPECT_EQ(hero.GetFullName().GetString(0), "Wren");
    EXPECT_EQ(hero.GetGender(), Gender::Female);
    EXPECT_EQ(hero.m_lstRecipes, (std::vector{0, 7}));
    EXPECT_EQ(hero.m_cStyleMapping.m_nStyles[9], 0);
    EXPECT_EQ(hero.m_cStyleMapping.m_nStyles[8], CStyleMapping::Empty);
    ASSERT_EQ(hero.m_cPlayerStats.m_lstEntries.size(), 1u);
    EXPECT_EQ(hero.m_cPlayerStats.m_lstEntries[0].m_nValue, 2);
    ASSERT_EQ(hero.m_cPlayerStats.m_lstDefeatedCreatures.size(), kinds);
    EXPECT_EQ(hero.m_cPlayerStats.m_lstDefeatedCreatures[0].m_nKills, 1);
    EXPECT_EQ(hero.m_nLevel, 2);
    EXPECT_EQ(hero.GetMoney(), 77u);
    EXPECT_EQ(hero.m_aHenchmen[3].m_fCombatTime, 2.5f);
    EXPECT_EQ(hero.GetHenchmanCombatMode(0), 0) << "a mode that there isn't";
    EXPECT_EQ(hero.m_nSelectedHenchman, CPlayerCreature::NoHenchman);
}

} // namespace
