// What the commands of actions, objects, creatures, items and the player do in the test yard.

#include "game/ai/CGameObject_AI.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/Conditions.h"
#include "game/commands/SearchShape.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/Spawning.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "support/Diagnostics.h"

namespace {

TEST(SearchShape, HoldsWhatLiesWithinOrOnItsSurface) {
    using enum SearchShape::Kind;
    // Each case gives a point that the shape must hold and one just outside. The shape starts at
    // the origin, aims at y 10 and has the size 2. The cylinder ends 2 along its axis. The cone
    // has the radius 2 at its target, so 1 at y 5, and widens beyond it. The arc is half as wide
    // to each side as it is far, up to 2 along the axis. Cube and sphere surround the target, and
    // an unknown kind behaves like the sphere.
    const struct {
        SearchShape::Kind kind;
        Vector inside, outside;
    } cases[] = {
        {Cylinder, {1.5f, 1, 0}, {1.6f, 1, 0}}, {Cylinder, {0, 2, 0}, {0, 2.1f, 0}},
        {Cylinder, {1, 0, 0}, {0, -0.1f, 0}},   {Cone, {1, 5, 0}, {1.1f, 5, 0}},
        {Cone, {3, 20, 0}, {0, -1, 0}},         {Cube, {2, 12, -2}, {0, 10, 2.1f}},
        {Arc, {0.5f, 1, 0}, {0.6f, 1, 0}},      {Arc, {1, 2, 0}, {0, 2.1f, 0}},
        {Sphere, {2, 10, 0}, {1.5f, 11.5f, 0}}, {SearchShape::Kind{-7}, {0, 8, 0}, {0, 7.9f, 0}},
    };
    for (const auto& [kind, inside, outside] : cases) {
        const SearchShape shape(kind, {}, {0, 10, 0}, 2);
        EXPECT_TRUE(shape.Contains(inside)) << static_cast<int>(kind);
        EXPECT_FALSE(shape.Contains(outside)) << static_cast<int>(kind);
    }
    const RecordedWarnings warnings;
    // The start and the target coincide, so there is no direction to aim in. That gives one
    // warning, and the shape still holds a point 4 along the y axis.
    EXPECT_TRUE(SearchShape(Cylinder, {}, {}, 5).Contains({0, 4, 0}));
    EXPECT_EQ(warnings.texts.size(), 1u);
}

TEST(ActionCommands, AreCarriedOutInTheirOrder) {
    GameBench game;
    game.NewGame("testyard");
    CCreature& talker = game.Creature("talker");
    const CArtPlaceable& gate = *game.Object("gate").AsCArtPlaceable();
    // The talker is idle once its queue has run dry, which the test uses to wait for a whole chain
    // of orders.
    const auto idle = [&] { return talker.m_pAI->GetCurrentActionId() == ActionId::None; };

    // These two orders go to the player, who takes neither of them into his queue.
    ExpectAllHold(game, YardObjects + "ActionMoveToObject(chest); ActionMoveToPoint(GetLocation(chest));",
                  {"GetCurrentAction() == ACTION_NONE"});
    // The first orders leave no current action behind. The wait does, and the jump with Now in its
    // name overtakes it without waiting for its end. ClearAllActions then makes room for the real
    // chain, in which each order relies on the one before: the key has to be in hand and the
    // talker at the gate before it can be unlocked, and it must be unlocked before it can be
    // opened.
    ExpectAllHold(game, YardObjects + R"(
        ActionMoveAwayFromLocation(GetLocation(gate), MOVE_RUN, 2);
        ActionOpenDoorNow(gate, 1);
        int refused = GetCurrentAction();
        ActionWait(100, 0);
        int waiting = GetCurrentAction();
        ActionJumpToObjectNow(gate);
        int jumping = GetCurrentAction();
        ClearAllActions();
        AddItem(self, items.gate_key);
        ActionMoveToObject(GetObjectByTag("before_gate"), MOVE_RUN, 0.2);
        ActionUnlock(gate);
        ActionOpenDoor(gate);
        ActionPlayAnimation(218, 1, 0.2);
        ActionJumpToPoint(Location(GetArea(), [6, 4, 0], 0));)",
                  {"refused == ACTION_NONE", "waiting == ACTION_WAIT", "jumping == ACTION_JUMP_TO_OBJECT",
                   "GetCurrentAction() == ACTION_MOVE_TO_OBJECT"},
                  talker.GetId());
    ASSERT_TRUE(game.RunUntil([&] { return gate.IsOpen(); }, 20));
    EXPECT_FALSE(gate.m_nLocked);
    // The talker is still at the gate when it opens, so the jump, last in the queue, hasn't been
    // carried out early.
    EXPECT_GT(talker.GetPosition().y, 17);
    ASSERT_TRUE(game.RunUntil(idle));
    game.Step(2);
    EXPECT_LT(magnitude(talker.GetPosition() - Vector{6, 4, 0}), 1);
    // A facing of 0 degrees points along the x axis.
    EXPECT_NEAR(talker.GetOrientation().x, 1, 0.01f);

    // The talker stands about 1 from this point, so it really has to walk to get 3 away. The check
    // allows half a unit less, as it need not stop exactly there.
    game.RunScript(R"(void main() {
        ActionMoveAwayFromLocation(Location(GetArea(), [7, 4, 0], 0), MOVE_RUN, 3); })",
                   talker.GetId());
    ASSERT_TRUE(game.RunUntil(idle));
    EXPECT_GT(magnitude(talker.GetPosition() - Vector{7, 4, 0}), 2.5f);
}

// EveryCommand only queues such orders. Here each gets its turn.
TEST(ActionCommands, WithWildNumbersDoNoHarm) {
    GameBench game;
    game.NewGame("testyard");
    const CCreature& talker = game.Creature("talker");
    // Order clears the queue first, so that each order starts at once instead of waiting behind
    // the one before. Each kind runs twice, 0.2 seconds apart: with the largest integer and a huge
    // positive float, then with the lowest integer and a huge negative one.
    game.RunScript(R"(
        void Order(int kind, int n, float x) {
            object other = GetObjectByTag("chest");
            location here = GetLocation(self);
            ClearAllActions();
            if (kind == 0) ActionReachPointWithin(GetLocation(other), n, x, n);
            if (kind == 1) ActionMoveToObject(other, n, x, n);
            if (kind == 2) ActionMoveAwayFromLocation(here, n, x, n);
            if (kind == 3) ActionMoveAwayFromObject(other, n, x, n);
            if (kind == 4) ActionRandomWalk(n);
            if (kind == 5) ActionFollowCreature(GetPlayer(), x, n);
            if (kind == 6) ActionSetFacing(other, n);
            if (kind == 7) ActionBlendAnimationNow(218, x, x, x, n);
            if (kind == 8) ActionCastSpell(GetPlayer(), n);
            if (kind == 9) ActionJumpToObject(GetArea(), n);
        }
        void main() {
            for (int kind = 0; kind < 10; kind++) {
                DelayCommand(kind * 0.4, Order(kind, 0x7FFFFFFF, Power(10, 30)));
                DelayCommand(kind * 0.4 + 0.2, Order(kind, 0x80000000, -Power(10, 30)));
            }
        })",
                   talker.GetId());
    // The last order comes at 9 * 0.4 + 0.2 = 3.8 seconds, which leaves it 0.7 seconds to act.
    game.Run(4.5f);
    // A position thrown out of the area by the wild numbers would lie in no room.
    EXPECT_NE(ActiveArea()->GetRoom(talker.GetPosition()), nullptr);
}

TEST(ObjectCommands, FindMakeAndSwitchObjects) {
    GameBench game;
    game.NewGame("testyard");
    const RecordedWarnings warnings;
    // The two villagers stand 1.5 and 2 from the centre, so hidden is the nearer one. A search in
    // a shape gives hidden, then seen, then nobody, and the index 1 of FindNearestToLocation means
    // the second nearest. With true as its fourth argument the search passes over hidden. The
    // player can be neither switched off nor moved to another faction, while the gate can be
    // switched off. Attaching to a part that the talker doesn't have fails.
    ExpectAllHold(
        game, YardObjects + R"(
        object hidden = CreateObject(TYPE_CREATURE, "test_villager", Location(GetArea(), [14.5, 12, 0], 180));
        object seen = CreateObject(TYPE_CREATURE, "test_villager", Location(GetArea(), [11, 12, 0], 0));
        location centre = Location(GetArea(), [13, 12, 0], 0);
        object arena = GetObjectByTag("arena");
        JoinFaction(seen, 9);
        JoinFaction(self, FACTION_HOSTILE);
        JoinFactionOf(hidden, foe);
        SetObjectActive(gate, false);
        SetObjectActive(self, false);
        CreateGroundPile(items.oil_crate, centre);)",
        {
            R"(GetTag(GetObjectByTag("TALKER")) == "talker" && GetObjectByTag("") == nobody)",
            "GetObjectByTag(GetTag(seen), 1) == seen && GetObjectActive(seen) && Near(GetFacing(hidden), "
            "180)",
            "GetObjectType(self) == TYPE_BIT_PLAYER && GetObjectType(chest) == 256 && GetObjectType(nobody) "
            "< 0",
            "FindNearestToObject(seen, TYPE_CREATURE) == hidden && FindNearestToObject(chest, 2, 256) == "
            "talker",
            "FindNearestToLocation(centre, 2, 1) == seen && FindNearestToObject(seen, TYPE_PLAYER) == nobody",
            "FindFirstInShape(centre, SHAPE_SPHERE, 3) == hidden",
            "FindNextInShape(centre, SHAPE_SPHERE, 3) == seen",
            "FindNextInShape(centre, SHAPE_SPHERE, 3) == nobody",
            "FindFirstInShape(centre, SHAPE_CUBE, 3, true, TYPE_CREATURE, [8, 12, 1]) == seen",
            "FindFirstInShape(GetLocation(talker), SHAPE_ARC, 8, false, 2, [50, 50, 0]) == talker",
            "FindFirstInTrigger(arena) == foe && FindNextInTrigger(arena) == nobody",
            R"(GetObjectScript(talker, 7) == "talk" && GetObjectScript(talker, 30) == "")",
            "GetFaction(seen) == FACTION_NEUTRAL && GetFaction(self) == 0 && GetFaction(hidden) == 8",
            "!GetObjectActive(gate) && GetObjectActive(self)",
            R"(!AttachObjectToObject(chest, talker, "tail") && AttachObjectToObject(chest, seen, "HeadBone"))",
            R"(CreateObject(TYPE_AREA, "test_villager", centre) == nobody)",
        });
    // The failed attachment to tail is the only call here that may warn. Objects that aren't found
    // and wrong types pass silently.
    EXPECT_EQ(warnings.texts, std::vector<std::string>{"Not a valid partname!"});
    EXPECT_EQ(ActiveArea()->GetGroundPiles().size(), 1u);
    // The game goes on for a moment with the chest hanging on a villager and the gate switched
    // off.
    game.Step(2);
}

TEST(ObjectCommands, AScriptOutlivesTheObjectThatItDestroys) {
    GameBench game;
    game.NewGame("testyard");
    // The ids are kept instead of references, because both objects are gone by the end and may
    // only be looked up.
    const CObjectId talker = game.Object("talker").GetId(), chest = game.Object("chest").GetId();
    // The talker destroys itself while its own script runs. It remains valid until that script is
    // over, so the last line still gives 1 gold. The delayed command and the queued one belong to
    // the talker and vanish with it, and their 1000 gold would show in the sum. The chest is given
    // a delay of 1 second for its own end.
    ExpectAllHold(game, YardObjects + R"(
        AttachObjectToObject(chest, self, "HeadBone");
        ActionDoCommand({
            DestroyObject(self);
            DestroyObject(chest, 1);
            DelayCommand(0.5, GiveGoldToPlayer(1000));
            ActionWait(0.5);
            ActionDoCommand(GiveGoldToPlayer(1000));
            if (GetObjectValid(self))
                GiveGoldToPlayer(1);
        });)",
                  {"GetObjectValid(self)"}, talker);
    const uint32_t money = Player()->GetMoney();
    game.Step(4);
    EXPECT_EQ(FindObject(talker), nullptr);
    // The chest outlasts the talker it was attached to. Its delayed destruction still takes place
    // afterwards, although the talker that asked for it no longer exists.
    EXPECT_NE(FindObject(chest), nullptr);
    game.Run(1.2f);
    EXPECT_EQ(FindObject(chest), nullptr);
    EXPECT_EQ(Player()->GetMoney(), money + 1) << "What it had put off went with it.";
}

TEST(ObjectCommands, AScriptOutlivesTheAreaThatItLeaves) {
    GameBench game;
    game.NewGame("testyard");
    // Starting from nothing, the final amount can only be what the chest held.
    Player()->SetMoney(0, false);
    // The change of area is only asked for here. The script finishes in the old area, where it
    // still finds the chest and pays out its 25 gold, even after destroying its own object.
    game.RunScript(R"(void main() {
        ActionDoCommand({
            StartNewArea("testcell", "start");
            DestroyObject(self);
            GiveGoldToPlayer(GetGold(GetObjectByTag("chest")));
        }); })",
                   game.Object("talker").GetId());
    ASSERT_TRUE(game.RunUntil([] { return ActiveArea() && ActiveArea()->GetTag() == "testcell"; }));
    // The new area runs for a few updates, in which nothing may still reach for the old objects.
    game.Step(5);
    ExpectAllHold(game, "", {"GetGold() == 25", R"(GetObjectByTag("chest") == nobody)"});
}

TEST(CreatureCommands, ReadAndChangeACreature) {
    GameBench game;
    game.NewGame("testyard");
    // Body and Mind differ so that the sum shows which one counts: charm is the 2 set by the
    // script plus the 4 of Mind.
    Player()->m_nBody = 3;
    Player()->m_nMind = 4;
    // The fraction shows that health is cut and not rounded when read: 12.9 becomes 12.
    game.Creature("foe").m_fHealth = 12.9f;
    // Setting a health of 40 raises the maximum with it, and a negative chi becomes 0. The
    // appearance -1 is ignored. The victim dies at a health of 0, but the survivor is held at its
    // minimum of 10. Nobody counts as dead, while a chest doesn't.
    ExpectAllHold(game, YardObjects + R"(
        SetCharm(self, 2);
        SetIntuition(talker, 5);
        SetHealth(talker, 40);
        SetChi(talker, -3);
        SetAppearance(talker, appearance.wader);
        SetAppearance(talker, -1);
        SetCreatureSpeed(talker, 2);
        SetCreatureSpeed(talker, 2);
        SetCreatureSpeed(talker, -1);
        int health = GetHealth(foe);
        object victim = CreateObject(TYPE_CREATURE, "test_villager", Location(GetArea(), [7, 7, 0], 0));
        SetHealth(victim, 0);
        object survivor = CreateObject(TYPE_CREATURE, "test_villager", Location(GetArea(), [9, 7, 0], 0));
        SetMinHealth(survivor, 10);
        SetHealth(survivor, 0);)",
                  {
                      "GetCharm(self) == 6 && GetIntuition(talker) == 5 && GetIntimidate(chest) == 0",
                      "GetAbilityScore(self, ABILITY_MIND) == 4 && GetAbilityScore(self, 3) == 0",
                      "GetHealth(talker) == 40 && GetMaxHealth(talker) == 40 && health == 12",
                      "GetChi(talker) == 0 && GetMaxChi(talker) == 0",
                      "GetHealth(survivor) == 10 && !GetIsDead(survivor)",
                      "GetIsDead(victim) && GetIsDead(nobody) && !GetIsDead(talker) && !GetIsDead(chest)",
                      "GetAppearance(talker) == appearance.wader && GetAppearance(shop) == -1",
                      "GetCreatureSize(talker) > 1 && GetCreatureSize(chest) == 0",
                  });
    // Speeds are multiplied, 2 * 2 = 4, and the negative one is ignored.
    EXPECT_EQ(game.Creature("talker").m_fTimeFactor, 4);
    game.Look();
    // One place lies in the yard before the camera and the other far outside it. The first
    // question names no creature, so the place alone decides.
    ExpectAllHold(game, "",
                  {"IsCreatureInViewVolume(Location(GetArea(), [10, 10, 0], 0), nobody)",
                   "!IsCreatureInViewVolume(Location(GetArea(), [10, -20, 0], 0), self)"});
}

TEST(ItemCommands, MoveItemsAndWorkPlaceables) {
    GameBench game;
    game.NewGame("testyard");
    // Whether the door can be worked is asked once before the player gets the key and once after.
    // Of 5 crates 2 move to the talker, who loses one of them, as the count defaults to 1. Taking
    // 255 crates from the 3 left in the chest removes none. FindNextItem goes on from the last
    // FindFirstItem and ends with -1, so the three calls belong in one expression. A shop answers
    // -1 for goods it doesn't have, but a chest has the price 0.
    ExpectAllHold(
        game, YardObjects + R"(
        int withoutKey = CanWorkDoor(gate);
        AddItem(chest, items.oil_crate, 5);
        AddItem(chest, items.ember, 256);
        TransferItem(chest, talker, items.oil_crate, 2);
        RemoveItem(chest, items.oil_crate, 255);
        RemoveItem(talker, items.oil_crate);
        TransferItem(chest, self, items.gate_key);
        AddItem(self, items.amber_drop, 3);
        SetLocked(chest, true);)",
        {
            "GetItemCount(chest, items.oil_crate) == 3 && GetItemCount(talker, items.oil_crate) == 1",
            "GetItemCount(chest, items.ember) == -1 && GetItemCount(self, items.ember) == 0",
            "GetItemCount(self, items.amber_drop) == 3 && IsItemPossessedBy(self, items.gate_key)",
            "FindFirstItem(shop) == items.amber_drop && FindNextItem() == items.ember && FindNextItem() == "
            "-1",
            "FindFirstItem(nobody) == 0",
            "GetBuyPrice(shop, items.amber_drop) == 90 && GetSellPrice(shop, items.amber_drop) == 30",
            "GetBuyPrice(shop, items.sea_glass) == -1 && GetBuyPrice(chest, items.oil_crate) == 0",
            "!withoutKey && CanWorkDoor(gate) && GetKeyItem(gate) == items.gate_key && GetLocked(chest)",
            R"(FindFirstInput(gate) == "open" && FindNextInput(gate) == NO_MORE_INPUTS)",
            R"(!GetIsOpen(gate) && ArtPlaceableUse(gate, "open", talker) && GetIsOpen(gate))",
            R"(!ArtPlaceableCanUse(gate, "open") && ArtPlaceableGetPreviousState(gate) == "closed")",
        });
    game.Step(2);
    // The chest is self in this script, because the question of who last locked it goes to the
    // running object. The player ran the script that locked it.
    ExpectAllHold(game, "", {"GetLastLockedBy() == GetPlayer() && GetLastUnLockedBy() == nobody"},
                  game.Object("chest").GetId());
}

TEST(PlayerCommands, KeepHisRecordAndHisFollowers) {
    GameBench game;
    game.NewGame("testyard");
    Player()->SetMoney(10, false);
    // Negative amounts are ignored: experience is 5 + 7 = 12 and gold is 10 + 20 - 8 = 22. The
    // value of good and evil is limited to 255. The lock has to come before the attempt to
    // deselect the follower, which then has no effect and leaves follower 0 selected.
    ExpectAllHold(
        game, YardObjects + R"(
        SetXP(5);
        SetXP(-1);
        GiveXPToPlayer(7);
        GiveGoldToPlayer(-5);
        GiveGoldToPlayer(20);
        TakeGoldFromPlayer(8);
        SetGoodEvilValue(self, 300);
        int before = GetSelectedHenchman();
        SetHenchmanState(0, followerstates.in_party);
        SetSelectedHenchman(0, GetObjectByTag("before_gate"));
        LockCurrentHenchman(true);
        SetSelectedHenchman(NO_FOLLOWER);
        SetHenchmanAppearance(appearance.wader);)",
        {
            "GetXP() == 12 && GetGold() == 22 && GetGold(chest) == 25 && GetGoodEvilValue() == 255",
            "GetIsPC(self) && !GetIsPC(talker) && GetPlayerLevel() >= 1 && GetPlayerLevel(talker) == -1",
            "before == NO_FOLLOWER && GetSelectedHenchman() == 0 && GetHenchmanAvailable(0)",
            "GetHenchmanLevel(13) == -1 && !GetHenchmanAvailable(1)",
        });
    const CCreature* follower = Player()->GetHenchmanObject(0);
    ASSERT_NE(follower, nullptr);
    // The follower appears at the waypoint before the gate, which lies at about y 17.
    EXPECT_NEAR(follower->GetPosition().y, 17, 1);
    // The foe serves as the pattern here, as it wears the appearance that the script gave to the
    // follower.
    EXPECT_EQ(follower->GetAppearanceType(), game.Creature("foe").GetAppearanceType());

    // The own appearance is noted first, since the player's changes with the follower's shape.
    // Returning with NO_FOLLOWER restores it and leaves the experience as it was.
    ExpectAllHold(game, R"(
        int own = GetAppearance(self);
        PolymorphPlayerToHenchman(0);
        int borrowed = GetAppearance(self);
        PolymorphPlayerToHenchman(NO_FOLLOWER);)",
                  {"borrowed != own", "GetAppearance(self) == own && GetXP() == 12"});
    game.RunScript("void main() { DeactivateHenchman(0); }");
    EXPECT_EQ(Player()->GetHenchmanObject(0), nullptr);
    // The game must go on for some updates without the follower that has just been sent away.
    game.Step(2);
}

TEST(PlayerCommands, ExchangeAFollowerAndCopyTheirStore) {
    // These tables give the game two followers, numbered 0 and 1 by their rows, and a creature for
    // the second one.
    GameBench game({
        {"followers.table",
         "columns Henchman BaseResRef CombatMode\n0 - Ysolt folw_ysolt 0\n1 - Brute folw_brute 0\n"},
        {"brute.objects", "creature folw_brute0\n    appearance wader\n    health 60\n    style wader\n"},
        {"brute.table", "columns HEALTH\ngaps 200\nrows 11\n"},
    });
    game.NewGame("testyard");
    // The store to copy is looked up by this tag, so the yard's shop takes it on.
    game.Object("shop").SetTag("j00h_henchstore");
    // Both followers must be in the party before one can take the other's place. Only follower 0
    // is brought into the area, and the exchange then puts follower 1 there.
    ExpectAllHold(game, R"(
        SetHenchmanState(0, followerstates.in_party);
        SetHenchmanState(1, followerstates.in_party);
        ActivateHenchman(0, GetObjectByTag("before_gate"));
        TransformHenchman(0, 1);
        SetHenchmanLevel(1, 3);
        AcquireHenchmanStore();)",
                  {"GetHenchmanLevel(1) == 3"});
    game.Step(2);
    const CCreature* brute = Player()->GetHenchmanObject(1);
    ASSERT_TRUE(brute && brute->IsActive());
    // Follower 1 was never given a place of his own. He stands near the waypoint because he took
    // over that of follower 0, with some room for a few steps.
    EXPECT_NEAR(brute->GetPosition().y, 17, 3);
    const CCreature* ysolt = Player()->GetHenchmanObject(0);
    // Follower 0 may be gone or merely inactive, and either will do.
    EXPECT_FALSE(ysolt && ysolt->IsActive());
    // The copy carries the tag of the store with an a added, so asking it for a price shows both
    // that it exists and that it sells the goods.
    EXPECT_EQ(game.RunScript(R"(int main() {
        string copy = "j00h_henchstorea";
        return GetBuyPrice(GetObjectByTag(copy), items.ember); })"),
              75);
}

} // namespace
