// The objects of an area in the running game. tests/game/data/README.md has a plan of the test yard.

#include "game/app/CAppBase.h"
#include "game/world/CArea.h"

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/ScreenDriver.h"
#include "game/world/CObjectStorage.h"
#include "game/world/paths/CPathEngine.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CGroundPile.h"
#include "game/world/things/CStore.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

#include <gtest/gtest.h>

namespace {

// Starts games on the test yard or on areas, scripts and tables written in the test itself, moves
// the hero or acts on objects directly, lets time pass and then reads the world back. The helpers
// for lines and paths ask the active area and use the hero's id or place of click, so a game has
// to be running before they are called. Steps within a test build on each other: the hero stays
// where the last step left him, and goods, money and deleted objects carry on. What has to last is
// checked by the same lines twice, before and after a journey or a load.
constexpr float Radius = 0.4f, Height = 1.8f;

uint16_t Item(const char* name) {
    return static_cast<uint16_t>(CGameObject_Inventory::GetItemId(name));
}

// An item that isn't found counts as zero. Only the slot that FindItem reports is read, and an
// unlimited stock comes back as the marker CInventorySlot::Unlimited rather than as a number of
// pieces.
int CountOf(const CGameObject_Inventory& items, uint16_t item) {
    int index = 0;
    return items.FindItem(item, &index) ? items.GetSlot(index)->m_nCount : 0;
}

// Tests the straight line alone, for a body of the hero's size. A way around an obstacle doesn't
// make it free; HasPath answers that question.
LineResult Walk(const Vector& from, const Vector& to, CWalkHitInfo* hit = nullptr) {
    return ActiveArea()->TestDirectLine(from, to, Radius, Height, hit, Player()->GetId());
}

// The search runs without limits, so that false means that there is no way and not that the search
// was cut short. Whatever the engine answers other than PathFound counts as no path.
bool HasPath(const Vector& from, Vector to) {
    const CGrid& grid = ActiveArea()->GetGrid();
    CPathEngine& engine = ActiveArea()->GetPathEngine();
    CPathInfo path;
    path.m_walker = {{}, from, Radius};
    engine.InitPathInfo(grid.GetCellAtPoint(from.x, from.y), grid.GetCellAtPoint(to.x, to.y), to, {}, &path,
                        CPathInfo::NoLimit, CPathInfo::NoLimit);
    return engine.FindPath(&path) == CPathEngine::PathFound;
}

// The event goes straight to the object, without a pointer or a focus, so the hero is first put
// where he would stand to use it. The time afterwards lets the object and its scripts answer
// before the caller looks.
void Click(GameBench& game, CGameObject& object, const Vector& from) {
    Player()->SetPositionFar(from, 1);
    object.PostScriptEvent(ScriptEventType::Clicked, Player()->GetId());
    game.Run(1);
}

TEST(Area, TheGateOpensWithTheKeyFromTheChestAndStaysOpen) {
    GameBench game;
    game.NewGame("testyard");
    const Vector south{10, 17, 0}, north{10, 23, 0};
    const Vector beforeGate{10, 18.5f, 0}, beforeChest{4.3f, 12, 0};
    // Looked up anew at each use, because the loop at the end leaves the area and comes back, and
    // a reference kept from before might no longer be good.
    const auto gate = [&]() -> CArtPlaceable& { return *game.Object("gate").AsCArtPlaceable(); };

    // Without the key the click must change nothing. The line and the path are both asked, and the
    // object hit has to be the gate itself, so that a wall in the way can't pass for a closed
    // gate.
    Click(game, gate(), beforeGate);
    EXPECT_STREQ(gate().GetState(), "CLOSED");
    CWalkHitInfo hit;
    EXPECT_NE(Walk(south, north, &hit), Line_Free);
    EXPECT_EQ(hit.m_oidHitObject, gate().GetId());
    EXPECT_FALSE(HasPath(south, north));

    const uint32_t silver = Player()->GetMoney();
    Click(game, game.Object("chest"), beforeChest);
    ASSERT_TRUE(Gui().GetPanel(Panel::Reward));
    game.PressKey(SDL_SCANCODE_RETURN);
    // The second click on the same chest shows that it gives its contents once: there is still one
    // key, and the silver has grown by 25 and not by 50.
    Click(game, game.Object("chest"), beforeChest);
    EXPECT_EQ(CountOf(Player()->m_cInventory, Item("gate_key")), 1);
    EXPECT_EQ(Player()->GetMoney(), silver + 25);

    Click(game, gate(), beforeGate);
    EXPECT_EQ(gate().m_oidLastUnlocker, Player()->GetId());
    // The journey stands at the end of the body, so the first pass sees the gate as it was just
    // opened and the second sees it after the area has been left and entered again.
    for (const char* when : {"at once", "after a journey"}) {
        SCOPED_TRACE(when);
        EXPECT_TRUE(gate().IsOpen());
        EXPECT_FALSE(gate().m_nLocked);
        EXPECT_EQ(Walk(south, north), Line_Free);
        EXPECT_TRUE(HasPath(south, north));
        game.ChangeArea("testcell", "start");
        game.ChangeArea("testyard", "start");
    }
}

TEST(Area, LinesStopAtTheNearestObstacleAndSafePlacesAvoidAll) {
    GameBench game;
    game.NewGame("testyard");
    const CArea& area = *ActiveArea();

    // A null tag means that no object is hit, which also holds for a wall; the expected id is then
    // an empty one. The normal points back against the walk and is zero for a free line.
    struct Line {
        const char* what;
        Vector from, to;
        LineResult result;
        const char* tag;
        Vector normal;
    };
    // The stretch between x 1 and x 16 is walked in both directions: one way the chest comes
    // first, the other way the wall, so the answer depends on the order along the line. The line
    // away from the talker starts close to him and is free all the same, since only what lies
    // ahead may stop it.
    for (const auto& [what, from, to, result, tag, normal] : {
             Line{"onto the step", {14, 6, 0}, {18, 6, 0}, Line_Free, nullptr, {}},
             {"through the wall", {11, 12, 0}, {16, 12, 0}, Line_Wall, nullptr, -xaxis},
             {"through the talker", {4, 4, 0}, {4, 10, 0}, Line_Creature, "talker", -yaxis},
             {"away from him", {4, 6.6f, 0}, {4, 4, 0}, Line_Free, nullptr, {}},
             {"through the chest, and then the wall",
              {1, 12, 0},
              {16, 12, 0},
              Line_Placeable,
              "chest",
              -xaxis},
             {"through the wall, and then the chest", {16, 12, 0}, {1, 12, 0}, Line_Wall, nullptr, xaxis},
         }) {
        SCOPED_TRACE(what);
        CWalkHitInfo hit;
        EXPECT_EQ(Walk(from, to, &hit), result);
        EXPECT_EQ(hit.m_oidHitObject, tag ? game.Object(tag).GetId() : CObjectId());
        EXPECT_LT(magnitude(hit.m_vNormal - normal), 0.01f);
    }
    EXPECT_FALSE(area.NoPlaceablesOnLine({1, 12, 0.3f}, {6, 12, 0.3f}, 0.1f, nullptr, 0, {}));
    EXPECT_TRUE(area.NoPlaceablesOnLine({1, 12, 2}, {6, 12, 2}, 0.1f, nullptr, 0, {})) << "over the chest";

    // Around each of these places a search within 0.2 has to fail and one within 3 has to succeed.
    // The last place comes without a height, and the one found must still lie on the ground at 0.
    for (const Vector& taken : {Vector{13, 12, 0}, {3, 12, 0}, {4, 7, 0}, {21, 10, NoHeight}}) {
        SCOPED_TRACE(testing::Message() << taken.x << " " << taken.y);
        Vector found{};
        EXPECT_FALSE(area.ComputeSafeLocation(taken, 0.2f, &Player()->GetPathInfo(), 0, &found));
        ASSERT_TRUE(area.ComputeSafeLocation(taken, 3, &Player()->GetPathInfo(), 0, &found));
        EXPECT_EQ(found.z, 0);
        const float distance = std::hypot(found.x - taken.x, found.y - taken.y);
        // The upper bound is tighter than the search radius of 3: a place that is merely within
        // reach isn't enough, it has to be close to the one asked for.
        EXPECT_TRUE(distance > 0.4f && distance < 2.1f) << distance;
    }

    // The wall lies straight behind the one who flees.
    const Vector threat{9, 12, 0}, refuge = area.ComputeAwayVector({}, {11, 12, 0}, threat, 5, Radius);
    // Straight back from the threat would be x 14, which is 9 + 5, beyond the wall. The full
    // distance of 5 is still asked for, so the refuge has to turn aside: at x 12.8 it would lie
    // about 3.2 off the straight line.
    EXPECT_NEAR(magnitude(refuge - threat), 5, 0.01f);
    EXPECT_LT(refuge.x, 12.8f);
}

TEST(Area, ATriggerPostsOneEnterAndOneExitHoweverItIsCrossed) {
    // The scripts write a record in digits: entering appends a 1 and leaving appends a 2. Entering
    // and then leaving gives 0 * 10 + 1 = 1 and then 1 * 10 + 2 = 12, so both the number of events
    // and their order can be read from it.
    GameBench game({
        {"trial.area", "layout testcell\nwaypoint start at 5 1 0\n"
                       "trigger strip at 5 4 0\n  box 8 1\n  on enter trial_in\n  on exit trial_out\n"
                       "trigger door at 5 9 0\n  box 8 1\n  leads testyard on_step\n"},
        {"trial_in.script", "void main() { SetIntVarLocal(self, 0, GetIntVarLocal(self, 0) * 10 + 1); }"},
        {"trial_out.script", "void main() { SetIntVarLocal(self, 0, GetIntVarLocal(self, 0) * 10 + 2); }"},
    });
    game.NewGame("trial");
    const CObjectId strip = game.Object("strip").GetId();
    // Clears the record, takes the hero through the given places, with a few frames at each for
    // the scripts, and returns the new record. He starts from where the call before left him, so
    // the calls below depend on their order: the second begins inside the strip, and the third
    // jumps from y 6 to y 2 across it.
    const auto eventsAfter = [&](std::initializer_list<float> ys) {
        const uint32_t owner = LocalVariableOwner(strip, strip.GetArea());
        Campaign()->m_varTable.SetInt(owner, 0, 0);
        for (const float y : ys) {
            Player()->SetPosition({5, y, 0});
            game.Step(3);
        }
        return Campaign()->m_varTable.GetInt(owner, 0);
    };
    EXPECT_EQ(eventsAfter({3, 3.7f, 4, 4.3f}), 1);
    EXPECT_EQ(eventsAfter({5, 6}), 2);
    EXPECT_EQ(eventsAfter({2}), 12) << "right through it in one step";
    EXPECT_EQ(FindTrigger(strip)->m_oidLastExited, Player()->GetId());
    FindTrigger(strip)->Deactivate(0);
    EXPECT_EQ(eventsAfter({4, 6}), 0);

    Player()->SetPosition({5, 9, 0});
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea()->GetTag() == "testyard"; }, 1));
    EXPECT_LT(magnitude(Player()->GetPosition() - game.Object("on_step").GetPosition()), 0.01f);
}

TEST(Area, AWayInWhichTheHeroArrivesLeadsOnOnceHeHasLeftIt) {
    // The chest has the same tag as the waypoint, so the arrival has to pick the waypoint. That
    // one lies in the middle of the trigger, so the hero appears inside the very way that leads
    // out.
    GameBench game({{"hut.area", R"(
layout testyard
waypoint start at 10 4 0
placeable door at 8 12 0
    model chest
waypoint door at 5 6 0
trigger out at 5 6 0
    box 3 3
    on enter turn_back
    leads testyard start
)"},
                    {"turn_back.script", "void main() { PolymorphPlayerToHenchman(NO_FOLLOWER); }"}});
    game.NewGame("testyard");
    game.ChangeArea("hut", "door");
    // The area is checked for null first, because this is asked in each frame, also while one area
    // gives way to the next.
    const auto isOutside = [] { return ActiveArea() && ActiveArea()->GetTag() == "testyard"; };
    // Gives the trigger a second in which to send him away by mistake, and then checks that he
    // still stands where he arrived.
    const auto hasStayed = [&] {
        return !game.RunUntil(isOutside, 1) && magnitude(Player()->GetPosition() - Vector{5, 6, 0}) < 0.1f;
    };
    EXPECT_TRUE(hasStayed());
    ASSERT_EQ(game.Save("hut"), SaveResult::Ok);
    ASSERT_TRUE(game.Load("hut"));
    EXPECT_TRUE(hasStayed());

    // Steps out of the trigger, gives it frames to notice, and steps in again. The triggers are
    // switched on only after he has left, so in the case where a scene had closed them, leaving
    // has to count although they were off at the time.
    const auto leadsOnAfterLeaving = [&] {
        Player()->SetPositionFar({9, 6, 0}, 1);
        game.Step(2);
        Campaign()->CutsceneEnableAllTriggers(true);
        Player()->SetPositionFar({5, 6, 0}, 1);
        return game.RunUntil(isOutside, 2);
    };
    EXPECT_TRUE(leadsOnAfterLeaving());
    game.ChangeArea("hut", "door");
    EXPECT_TRUE(hasStayed());
    Campaign()->CutsceneEnableAllTriggers(false);
    EXPECT_TRUE(leadsOnAfterLeaving()) << "in a scene that has closed all ways";

    game.ChangeArea("hut", "door");
    EXPECT_TRUE(hasStayed());
    // Entering runs turn_back, which changes his shape in the same moment in which the trigger
    // should lead him on. The change must not lose the journey.
    Campaign()->PolymorphPlayerToHenchman(0);
    EXPECT_TRUE(leadsOnAfterLeaving()) << "the way has turned him back from a follower's shape";
}

TEST(Area, ASlotIsUsedAgainUnderANewIdAlsoAfterASave) {
    GameBench game;
    game.NewGame("testyard");
    const auto create = [] {
        return Objects().CreateDynamicGameObject("test_villager", ObjectType::Creature);
    };
    std::vector<CObjectId> ids;
    // Fills the list until creation fails. The check below makes sure that it failed because all
    // slots were taken, since otherwise the reuse of a slot would prove nothing.
    while (const CGameObject* creature = create())
        ids.push_back(creature->GetId());
    ASSERT_EQ(ids.size(), Objects().GetListSize(ObjectType::Creature, false));

    // The second creature stays, so that one old id has to go on working among the freed slots.
    // The talker, who came with the area, goes as well and must not come back with a load.
    for (const CObjectId id : ids)
        if (id != ids[1])
            Objects().DeleteGameObject(id);
    Objects().DeleteGameObject(game.Object("talker").GetId());
    const CObjectId successor = create()->GetId();
    // The same index but another id: the successor sits in the first slot, while the loop below
    // checks that the old id of that slot finds nobody.
    EXPECT_EQ(successor.GetIndex(), ids[0].GetIndex());
    CGroundPile& pile = ActiveArea()->AddGroundPile();
    pile.Init(Item("oil_crate"), 2, {6, 3, 0}, yaxis);
    pile.Activate();

    for (const char* when : {"at once", "loaded"}) {
        SCOPED_TRACE(when);
        EXPECT_FALSE(FindObject(ids[0]));
        EXPECT_TRUE(FindObject(ids[1]) && FindObject(successor));
        EXPECT_FALSE(Objects().GetObjectByTag("talker"));
        // Two villagers are alive, the kept one and the successor. Counted from zero, the tag
        // therefore answers for 1 and no longer for 2.
        EXPECT_TRUE(Objects().GetObjectByTag("test_villager", 1));
        EXPECT_FALSE(Objects().GetObjectByTag("test_villager", 2));
        ASSERT_EQ(game.Save("slots"), SaveResult::Ok);
        ASSERT_TRUE(game.Load("slots"));
    }
    // After the load most slots are empty, and the next creature takes one of them. The save
    // therefore has to keep ids from being given out again for empty slots too.
    EXPECT_EQ(std::ranges::count(ids, create()->GetId()), 0) << "an old id answers again";

    EXPECT_EQ(ActiveArea()->GetGroundPiles().size(), 1u);
    Player()->SetPositionFar({6, 3, 0}, 1);
    ASSERT_TRUE(game.RunUntil([] { return App().m_bGamePaused; }, 2)) << "the pop-up that tells of the find";
    // The pop-up doesn't listen to presses as soon as it opens, so a key given earlier would be
    // lost and the pile would stay.
    LookAtScreen(game);
    game.PressKey(SDL_SCANCODE_RETURN);
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea()->GetGroundPiles().empty(); }, 2));
    EXPECT_EQ(CountOf(Player()->m_cInventory, Item("oil_crate")), 2);
}

TEST(Area, AFightHoldsThePlayerUntilTheFoeFallsAndPaysOnce) {
    GameBench game;
    game.NewGame("testyard", "before_arena");
    CTrigger& arena = *game.Object("arena").AsCTrigger();
    const CCombatAreaInfo& fight = *arena.GetCombatAreaInfo();
    CCreature& foe = game.Creature("foe");
    // The foe stands idle, so that its blows can't disturb the positions and sums checked here.
    foe.DisableCreatureCombatAIFromScripting(true);
    const uint32_t silver = Player()->GetMoney(), experience = Player()->m_nExperience;
    EXPECT_FALSE(foe.IsInCombatMode());

    Player()->SetPosition({10, 27, 0});
    ASSERT_TRUE(game.RunUntil([] { return Player()->IsInCombatMode(); }, 1));
    EXPECT_TRUE(fight.IsActive() && foe.IsInCombatMode());
    // The ring holds him in two ways: the move itself is refused, and a line that is told to test
    // triggers names the arena as the obstacle.
    EXPECT_FALSE(Player()->SetPosition({10, 25, 0}));
    CWalkHitInfo hit;
    hit.m_bTestTriggers = true;
    EXPECT_NE(Walk({10, 27, 0}, {10, 25, 0}, &hit), Line_Free);
    EXPECT_EQ(hit.m_oidHitObject, arena.GetId());

    // The health is set without a blow, so the damager has to be entered by hand, before the foe
    // falls.
    foe.m_oidLastDamager = Player()->GetId();
    foe.SetHealth(0);
    ASSERT_TRUE(game.RunUntil([] { return !Player()->IsInCombatMode(); }, 15));
    // Time for a second payment, which would show in the exact sums below.
    game.Run(2);
    EXPECT_FALSE(fight.IsActive());
    EXPECT_EQ(Player()->GetMoney(), silver + 40);
    EXPECT_EQ(Player()->m_nExperience, experience + 100 + foe.GetExperienceValue());
    EXPECT_TRUE(Player()->SetPosition({10, 25, 0}));
}

TEST(Area, RewardsAreSharedOutWholeOverTheirPasses) {
    // The ember has a thousand times the weight of the amber, so it would turn up almost surely if
    // the cap didn't rule it out.
    GameBench game({
        {"trial.area",
         "layout testcell\ntreasure trial_finds\nwaypoint start at 1 1 0\nwaypoint far at 8 8 0\n"},
        {"trial_finds.table", "columns Item:items Weight:int\n0 - amber_drop 1\n1 - ember 1000"},
    });
    game.NewGame("trial");
    const uint32_t silver = Player()->GetMoney();
    CRandomRewards rewards;
    rewards.m_nSilver = 100;
    rewards.m_nTreasure = 1000;
    rewards.m_nTreasureCap = 100; // enough for one drop of amber, but not for an ember
    rewards.m_sPowerUpClass = "chi";
    rewards.m_nPowerUpChance = 100;
    rewards.m_nWeight = 3;
    // 100 silver over a weight of 3, one part a pass, gives totals of 33, 66 and 100: the last
    // part takes up what rounding left over. The fourth pass goes beyond the weight and adds no
    // silver.
    for (const uint32_t paid : {33, 66, 100, 100}) {
        rewards.DoRewardPass(&game.Object("far"), 1);
        EXPECT_EQ(Player()->GetMoney(), silver + paid);
    }
    const auto lying = [](const char* item) {
        int count = 0;
        for (const auto& pile : ActiveArea()->GetGroundPiles())
            count += CountOf(pile->m_cInventory, Item(item));
        return count;
    };
    EXPECT_EQ(lying("amber_drop"), 4) << "a late foe leaves treasure too";
    EXPECT_EQ(lying("ember"), 0);
    EXPECT_EQ(lying("spark_of_chi"), 4);
    // By now the four sparks have to be gone, which leaves the four piles of amber.
    game.Run(21);
    EXPECT_EQ(ActiveArea()->GetGroundPiles().size(), 4u) << "only power-ups go by themselves";

    // One more pass, at the hero's own feet, where he could take the spark at once. Without
    // treasure it leaves no amber.
    rewards.m_nWeight = 1;
    rewards.m_nTreasure = 0;
    rewards.DoRewardPass(Player(), 1);
    game.Run(0.7f);
    Player()->CheckPowerUps(); // as he does in each frame of a fight
    EXPECT_EQ(lying("spark_of_chi"), 1) << "it is seen before it is taken";
    game.Run(2);
    EXPECT_EQ(lying("spark_of_chi"), 0);
}

TEST(Area, GoodsNeitherMultiplyNorVanishAndHaveTheirPrices) {
    GameBench game;
    game.NewGame("testyard");
    CStore& shop = *game.Object("shop").AsCStore();
    int price = 0;
    EXPECT_TRUE(shop.GetBuyCost(0, &price) && price == 90) << price;
    EXPECT_TRUE(shop.GetSellCost(0, &price) && price == 30) << price;
    EXPECT_TRUE(shop.GetBuyCost(1, &price) && price == 75) << price;
    // The price still holds 75 from the line before, so the zero shows that a call without a price
    // clears it.
    EXPECT_TRUE(!shop.GetBuyCost(2, &price) && price == 0);

    // What is left and what is taken are the totals after the move, not the amount moved.
    struct Move {
        const char* item;
        uint8_t asked;
        int left, taken;
    };
    CGameObject_Inventory &goods = *shop.GetCGameObject_Inventory(), bag;
    // The rows share both inventories and run in order. The shop begins with two embers: one goes,
    // then a demand for five gets only the last one, and a further demand gets none. The amber is
    // unlimited and stays so, however much is taken.
    for (const auto& [item, asked, left, taken] : {Move{"ember", 1, 1, 1},
                                                   {"ember", 5, 0, 2},
                                                   {"ember", 1, 0, 2},
                                                   {"amber_drop", 3, CInventorySlot::Unlimited, 3}}) {
        goods.MoveItemTo(&bag, Item(item), asked);
        EXPECT_EQ(CountOf(goods, Item(item)), left) << item;
        EXPECT_EQ(CountOf(bag, Item(item)), taken) << item;
    }
}

} // namespace
