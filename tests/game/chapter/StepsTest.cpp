// The Hundred Steps and the crossing, played on from the quay. Legs.cmake has the order of the chapter's
// legs.

#include "tests/game/chapter/Fighter.h"

#include "engine/scene/CZypScene.h"
#include "game/combat/CTargetingSystem.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/maps/CPanelWorldMap.h"
#include "game/world/CArea.h"
#include "game/world/paths/CGrid.h"
#include "platform/services/Achievements.h"
#include "tests/game/minigame/Flights.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* LastLamp = "last_lamp";
constexpr const char* OrsasOil = "orsas_oil";
constexpr int Cinder = 2, Snuffer = 3;
enum { ThreeLamps = 2, FirstLamp = 46, OilReturned = 47 }; // achievements

// Gives the far end of the fog's range, so a greater number means a clearer view.
float FogDistance() {
    float start = 0, end = 0;
    Campaign()->GetScene()->GetFogRange(start, end);
    return end;
}

// Looks up the cell of the path grid under the creature. One that costs more than Cost_Dearest
// doesn't count as ground to walk on.
bool StandsOnAPath(const CCreature& creature) {
    const CGrid& grid = ActiveArea()->GetGrid();
    const Vector place = creature.GetPosition();
    return grid.GetCost(grid.GetCellAtPoint(place.x, place.y)) <= Cost_Dearest;
}

// Saves first, as a careful player does.
void WinLanding(Playthrough& play, const std::string& landing, SDL_Scancode styleKey) {
    // The save bears the landing's name, and other tests load it by that: the one about the waders
    // starts from "second_landing". It is made outside the function given to Win, which holds one
    // whole attempt from the walk to the fight's outcome.
    play.SaveAs(landing);
    Win(play, [&] {
        play.WalkTo(landing);
        TakeUpStyle(play, styleKey);
        return Fight(play);
    });
}

// Its gifts and lessons come within a few seconds, and then the automatic save.
void LightLamp(Playthrough& play, const std::string& lamp, int task) {
    constexpr int FramesOfGifts = 3 * GameBench::FramesPerSecond;
    // Taken before the talk, because lighting the lamp is what moves the fog.
    const float fog = FogDistance();
    play.Talk(lamp);
    int frames = 0;
    // The count goes up only while the hero has control, as && leaves out the increment otherwise.
    // So scenes among the gifts don't use up the three seconds.
    play.WaitUntil("the lamp's gifts", [&] { return play.HasControl() && ++frames > FramesOfGifts; });
    EXPECT_TRUE(play.IsDone(LastLamp, task));
    EXPECT_GT(FogDistance(), fog + 20);
    EXPECT_TRUE(StandsOnAPath(play.game.Creature("folw_ysolt"))) << "The scene has left her behind a wall.";
}

// Holds the trigger, and steers under the nearest foe.
void Fly(Playthrough& play, int frame) {
    constexpr float CloseEnough = 2.5f;
    constexpr int FramesPerBomb = 20;
    const Vector ship = Ship().GetPosition();
    const CMGObject* target = nullptr;
    // Picks the lowest y among the foes ahead of the ship, which is the one that it will reach
    // first.
    for (const CMGEnemy* foe : Living<CMGEnemy>())
        if (foe->IsOnScreen() && !foe->IsFriendly() && foe->GetPosition().y > ship.y &&
            (!target || foe->GetPosition().y < target->GetPosition().y))
            target = foe;
    // A gift less than 15 ahead goes before any foe. When there are several, the last in the list
    // wins.
    for (const CMGPowerUp* gift : Living<CMGPowerUp>())
        if (const float ahead = gift->GetPosition().y - ship.y; ahead > 0 && ahead < 15)
            target = gift;
    // Without a target the ship is steered back to x = 0. From x = 4 that makes aside -4, beyond
    // the 2.5 that is left alone, so the stick goes to the negative side.
    const float aside = (target ? target->GetPosition().x : 0) - ship.x;
    const auto wisps = Living<CMGSpiritBossBall>();
    play.hands.Move(0, std::abs(aside) < CloseEnough ? 0 : aside);
    play.hands.Hold(Button::Strike, true);
    // Held for one frame in 20 and released in the others, so that each time counts as a new
    // press. At 15 frames per second that is one in about 1.3 seconds.
    play.hands.Hold(Button::Block, frame % FramesPerBomb == 0);
    play.hands.Hold(Button::Heavy, !wisps.empty() && wisps[0]->IsInOrbit() && frame % 2 == 0);
}

} // namespace

TEST(Chapter, TheFirstTwoLamps) {
    Playthrough play;
    play.GoOnFrom("steps");
    WinLanding(play, "first_landing", SDL_SCANCODE_1);
    LightLamp(play, "lamp1", 40);
    EXPECT_GE(Player()->GetStyleIndex(Cinder), 0);
    EXPECT_TRUE(Achievements::IsUnlocked(FirstLamp));

    play.WalkTo("second_landing");
    // The conversation on the way is dealt with before WinLanding saves, so the save
    // "second_landing" begins after it and can go straight to the fight.
    play.Listen({"Sing"});
    WinLanding(play, "second_landing", SDL_SCANCODE_3);
    LightLamp(play, "lamp2", 41);
    EXPECT_GE(Player()->GetStyleIndex(Snuffer), 0);

    play.Talk("oil_crate", {"Take"});
    EXPECT_TRUE(play.IsDone(OrsasOil, 10));
    // Both the test with Orsa and the one in which the oil is burnt go on from here, with the
    // crate taken and its fate still open.
    play.SaveAs("cloister");
}

TEST(Chapter, BackToOrsaAndUpToTheSkiff) {
    Playthrough play;
    play.GoOnFrom("cloister");
    // Remembered to compare it after the way to the quay and back, which goes through two changes
    // of area.
    const float fog = FogDistance();
    EXPECT_GT(fog, 100);
    play.Talk("lamp2", {"Keep"});
    play.WalkTo("to_quay");
    play.WaitForControl();
    ASSERT_EQ(play.AreaTag(), "quay");
    play.Talk("orsa", {"Every flask", "Good night"});
    EXPECT_TRUE(play.IsDone(OrsasOil, 20));
    play.WalkTo("to_steps");
    play.WaitForControl();
    ASSERT_EQ(play.AreaTag(), "steps");

    // WalkTo is true only if no fight has come first, and so shows that the landings below the
    // lamp stay empty.
    ASSERT_TRUE(play.WalkTo("lamp2", 3)) << "The foes stay beaten.";
    play.game.Run(2);
    EXPECT_NEAR(FogDistance(), fog, 1) << "Neither another area nor another room brings the fog back.";
    WinLanding(play, "third_landing", SDL_SCANCODE_2);
    LightLamp(play, "lamp3", 42);
    EXPECT_TRUE(Achievements::IsUnlocked(OilReturned) && Achievements::IsUnlocked(ThreeLamps));
    play.WalkTo("from_beacon");
    play.SaveAs("skiff");
}

TEST(Chapter, WhoBurnsTheOilAndOnlyHammersLosesToTheBarnacle) {
    Playthrough play;
    play.GoOnFrom("cloister");
    const int alignment = play.game.RunScript("int main() { return GetGoodEvilValue(); }");
    play.Talk("lamp2", {"Burn"});
    EXPECT_TRUE(play.IsDone(OrsasOil, 21));
    EXPECT_LT(play.game.RunScript("int main() { return GetGoodEvilValue(); }"), alignment);

    play.WalkTo("third_landing");
    EXPECT_FALSE(Fight(play, Manner::Hammering));
}

// She must not push him over the ledge in the hero's place either.
TEST(Chapter, WhoLeavesTheBarnacleToYsoltLoses) {
    Playthrough play;
    play.GoOnFrom("cloister");
    // Set before the walk, so that it already holds when the fight begins.
    play.game.RunScript("void main() { SetHenchmanCombatMode(0, 0); }");
    play.WalkTo("third_landing");
    EXPECT_FALSE(Fight(play, Manner::StandingStill));
}

TEST(Chapter, YsoltKeepsToTheWadersWhoeverIsTheHerosTarget) {
    Playthrough play;
    play.GoOnFrom("second_landing");
    play.game.RunScript("void main() { SetHenchmanCombatMode(0, 0); }");
    play.WalkTo("second_landing");
    play.WaitUntil("a fight", Playthrough::IsFighting);
    const CTargetingSystem& ysolts = *play.game.Creature("folw_ysolt").m_TargetingSystem;
    // Her target is looked at once a second, and each time the hero then changes his own. Over
    // eight rounds hers must not follow his to the caller.
    for (int second = 0; second < 8; ++second) {
        play.game.Run(1);
        EXPECT_NE(ysolts.m_oidTarget, play.game.Creature("eel_caller").GetId()) << second;
        play.hands.Press(Button::NextTarget);
    }
}

TEST(Chapter, TheCrossing) {
    // The limit is counted in frames, so it has to be worked out from the rate that is set for the
    // flight: 200 seconds at 15 are 3000 frames.
    constexpr int FrameRate = 15, MostFrames = 200 * FrameRate;
    Playthrough play;
    play.GoOnFrom("skiff");
    play.WalkTo(Vector{9.6f, 80, 15});
    // The path ends short of the place that opens the map, so the stick is pushed forward until
    // the map is there.
    play.hands.Move(1, 0);
    play.WaitUntil("the world map", [] { return Gui().Find<CPanelWorldMap>(); });
    play.hands.LetGo();
    play.screen.WaitForFade();
    play.game.Run(0.5f);
    play.screen.Press(Gui().Find<CPanelWorldMap>()->m_Areas.front());
    play.screen.Press("ButtonOk");
    WaitForControls(play.game);
    EXPECT_EQ(Ship().m_aSpecials, (MGSpecialRows{Charm::Flare, Charm::Ward, NoRow}));

    play.game.SetFrameRate(FrameRate);
    // The flight is over when g_pMiniGame is null. Fly sets the controls first and Step comes
    // after it, so each frame runs with the steering chosen for it.
    for (int frame = 0; g_pMiniGame; ++frame, play.game.Step()) {
        if (frame == MostFrames)
            play.GiveUp("The skiff doesn't land.");
        Fly(play, frame);
    }
    // Put back before the hero goes on foot again, so that the slower rate holds for the flight
    // alone.
    play.game.SetFrameRate(GameBench::FramesPerSecond);
    play.hands.LetGo();
    play.WaitForControl();
    ASSERT_EQ(play.AreaTag(), "beacon");
    EXPECT_TRUE(play.IsDone(LastLamp, 50));
    play.WalkTo(Vector{0, -14, 0});
    play.SpendPoints();
    EXPECT_EQ(Player()->m_nUnassignedPoints, 0u);
    EXPECT_EQ(Player()->m_cStyleMapping.m_nAvailablePoints, 0);
    play.SaveAs("beacon");
}
