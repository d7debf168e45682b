/*
 * Runs a whole game in a test yard and lets solid things appear on top of the hero: spawned,
 * moved, switched on or closed around him. He must be put outside, unless a cutscene is running or
 * there is room for him within the thing. The path grid is watched as well, by counting its
 * blocked cells before and after. The steps build on each other, since the hero, the boxes and the
 * door keep their state from one to the next.
 */
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"
#include "game/world/CArea.h"
#include "game/world/paths/CGrid.h"
#include "game/world/things/CArtPlaceable.h"

#include <gtest/gtest.h>

namespace {

TEST(SolidThings, LetOutWhoeverStandsWhereTheyAppearAndBlockNothingAfterwards) {
    GameBench game(
        {{"things.objects", "placeable box\n  model chest\nplaceable ring\n  model ring\n"
                            "placeable door\n  model tide_gate\n  machine swing\n  passable open\n"},
         {"ring.prop", "repeat side 4\n    solid\n        group rotate=side*90\n"
                       "            block material=prop_tarred size=8.4,0.4,1.6 at=0,4,0\n"},
         {"swing.machine", "state open\n  on close closed\nstate closed\n  on open open\n"}});
    game.NewGame("testyard");
    const CGrid& grid = ActiveArea()->GetGrid();
    const auto countBlocked = [&] {
        int blocked = 0;
        for (int cell = 0; cell < grid.GetCellCount(); ++cell)
            blocked += grid.GetCost(cell) >= Cost_Blocked;
        return blocked;
    };
    const int blockedAtFirst = countBlocked();
    // The two steps let the game settle with the hero in his new place before something appears
    // there.
    const auto placeHero = [&](const Vector& place) {
        Player()->SetPositionFar(place, 1);
        game.Step(2);
    };
    const auto isOutOf = [&](const CGameObject& thing) {
        return magnitude(Player()->GetPosition() - thing.GetPosition()) > 0.5f;
    };

    placeHero({6, 6, 0});
    CGameObject& box = Spawn("box", ObjectType::ArtPlaceable, {6, 6, 0});
    EXPECT_TRUE(isOutOf(box)) << "made there";
    placeHero({6, 6.8f, 0});
    CGameObject& neighbour = Spawn("box", ObjectType::ArtPlaceable, {6, 9, 0});
    neighbour.SetPositionFar({6, 6.8f, 0}, 0);
    EXPECT_TRUE(isOutOf(neighbour)) << "moved there";
    box.Deactivate(0);
    // The boxes stand 0.8 apart and share cells. With the first one gone, the shared cells must
    // still count for the second, so this number has to come up again when the neighbour stands
    // alone after being switched off and on.
    const int blockedByNeighbour = countBlocked();
    neighbour.Deactivate(0);
    EXPECT_EQ(countBlocked(), blockedAtFirst);
    placeHero(neighbour.GetPosition());
    neighbour.Activate();
    EXPECT_TRUE(isOutOf(neighbour)) << "switched on there";
    EXPECT_EQ(countBlocked(), blockedByNeighbour) << "the cells that both had covered stayed blocked";

    game.Object("gate").Deactivate(0);
    CArtPlaceable& door = *Spawn("door", ObjectType::ArtPlaceable, {10, 20, 0}).AsCArtPlaceable();
    placeHero({10, 20, 0});
    EXPECT_FALSE(isOutOf(door)) << "an open door is no obstacle";
    // The machine goes from open to closed, and the object is passable in its open state only, so
    // the door turns solid around the hero.
    door.Use("close", {});
    EXPECT_TRUE(isOutOf(door)) << "closed there";

    door.Use("open", {});
    placeHero({10, 20, 0});
    game.RunScript("void main() { StartCutscene(); }");
    door.Use("close", {});
    game.Step(2);
    EXPECT_FALSE(isOutOf(door)) << "a scene may go on in it";
    game.RunScript("void main() { EndCutscene(); }");
    game.Step();
    EXPECT_TRUE(isOutOf(door)) << "the scene has ended";
    // This time the door is closed already when he is put into it. A scene that begins and ends
    // must not push him out, because nothing became solid during it; a mark left over from the
    // scene before would show here.
    placeHero(door.GetPosition());
    game.RunScript("void main() { StartCutscene(); EndCutscene(); }");
    game.Step();
    EXPECT_FALSE(isOutOf(door)) << "he was set there on purpose";

    placeHero({6, 10, 0});
    // The four walls stand 4 from the centre, turned by 0, 90, 180 and 270 degrees, so the hero in
    // the middle touches none of them.
    EXPECT_FALSE(isOutOf(Spawn("ring", ObjectType::ArtPlaceable, {6, 10, 0}))) << "there is room within";
}

} // namespace
