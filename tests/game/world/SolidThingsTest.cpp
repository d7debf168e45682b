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
        {{"things.objects", "placeable box\n  model chest\n"
                            "placeable door\n  model tide_gate\n  machine swing\n  passable open\n"},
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
    door.Use("close", {});
    EXPECT_TRUE(isOutOf(door)) << "closed there";
}

} // namespace
