// What scripts do to the scene, the picture, the looks of creatures and the sound.

#include "engine/objects/Gob.h"
#include "engine/scene/Scene.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CameraType.h"
#include "game/commands/Conditions.h"
#include "game/hud/CGuiFade.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "sound/CExoSound.h"
#include "support/Diagnostics.h"

namespace {

class SceneCommands : public testing::Test {
protected:
    void SetUp() override { game.NewGame("testyard"); }
    // Without a self the body runs as a script that belongs to no object.
    void Run(const std::string& body, CObjectId self = {}) {
        game.RunScript("void main() {\n" + body + "\n}", self);
    }

    GameBench game;
};

// From 10 to 50 in 2 seconds, the fog stands at 30 after one second. Two paused seconds leave it
// there, and another 1.1 bring it past the end, where it stays at 50.
TEST_F(SceneCommands, FogMovesOnWorldTime) {
    const auto fogNear = [&] {
        // The half rounds to the nearest whole number, so a fog at 29.8 still counts as 30.
        return game.RunScript("int main() { return FloatToInt(GetFogNear() + 0.5); }");
    };
    Run("SetFogNear(10); AnimateFogNear(50, 2);");
    game.Run(1);
    EXPECT_EQ(fogNear(), 30);
    App().SetGamePaused(true);
    game.Run(2);
    EXPECT_EQ(fogNear(), 30);
    App().SetGamePaused(false);
    game.Run(1.1f);
    EXPECT_EQ(fogNear(), 50);
}

TEST_F(SceneCommands, ParametersAreSetAnimatedAndRestored) {
    const RecordedWarnings warnings;
    // What comes before StoreFXStates belongs to the stored state, and what comes after it has to
    // give way when that state is restored.
    Run(R"(SetWindVariation(10, 20);
        SetOceanWaveDirY(2, 0.5);
        SetOceanWaveFreq(4, 9);
        SetOceanWaveFreq(-1, 9);
        SetFogColour([1, 0, 0]);
        StoreFXStates();
        AnimateWindVariation(3, 4, 0);
        AnimateOceanWaveHeight(1, 2, 3, 4, 0);
        AnimateOceanWaveClip(5, 6, 0);
        AnimatePixelFlareThreshold(0.25, 0.5, 1, 7, 0);)");
    // The whole list is compared, so the calls for waves 4 and -1 bring one warning between them,
    // and nothing else in the script brings any.
    EXPECT_EQ(warnings.texts,
              std::vector<std::string>{"Invalid wave passed in to SetOceanWaveFreq scripting command"});
    // The animations above last 0 seconds; one frame lets them reach their ends before the values
    // are read.
    game.Step();
    ExpectAllHold(
        game, "",
        {"Near(GetWindVariation().x, 3) && Near(GetWindVariation().y, 4)",
         "GetOceanWaveHeight(0) == 1 && GetOceanWaveHeight(3) == 4 && GetOceanWaveHeight(-1) == 0",
         "GetOceanWaveDirY(2) == 0.5 && GetOceanWaveDirX(2) != 0.5", "GetOceanWaveClip() == [5, 6, 0]",
         "GetPixelFlareThresholdColour() == [0.25, 0.5, 1] && GetPixelFlareThresholdMaxScale() == 7"});

    Run("RestoreFXStates(0.5);");
    game.Run(0.6f);
    // The wave heights were animated after the storing, so they fall back to 0, while the red fog
    // was set before it and remains.
    ExpectAllHold(game, "",
                  {"Near(GetWindVariation().x, 20) && Near(GetWindVariation().y, 10)",
                   "GetOceanWaveHeight(3) == 0 && GetFogColour() == [1, 0, 0]"});

    Run("AnimateRestoreRoomDefaults(0); OceanEnable(true);");
    game.Step();
    const Scene& scene = static_cast<Scene&>(*ActiveArea()->GetScene());
    // Compared with the room's own colour, which shows that the red of the script is gone.
    EXPECT_EQ(scene.m_fog.color, ActiveArea()->GetCurrentRoom()->m_settings.fogColor);
    // Switching the sea on by script also marks the area as overriding its own setting.
    EXPECT_TRUE(scene.m_ocean.enabled && ActiveArea()->m_bOceanOverride);
    ExpectAllHold(game, "SetAreaFogColor(GetArea(), 0, 1, 0);", {"GetFogColour() == [0, 1, 0]"});
}

TEST_F(SceneCommands, CreaturesFadeAndTheScreenDoes) {
    CCreature& talker = game.Creature("talker");
    const RecordedWarnings warnings;
    // The goal of -0.2 brings the one warning and is treated as 0. Halfway the creature is at 0.5;
    // a fade that really aimed at -0.2 would be at 0.4, outside the tolerance.
    Run("FadeObjectAlpha(self, -0.2, 1); FadeScreen(FADE_TO_COLOUR, 0.5, 0.25);", talker.GetId());
    EXPECT_EQ(warnings.texts.size(), 1u);
    game.Run(0.5f);
    EXPECT_NEAR(talker.GetBodyModel()->GetModAlpha(), 0.5f, 0.05f);
    EXPECT_FALSE(Gui().IsFadeDone());
    game.Run(0.6f);
    EXPECT_EQ(talker.GetBodyModel()->GetModAlpha(), 0);
    // A finished fade to a colour keeps its object, since the screen must stay covered. The fade
    // back to the scene lets go of it.
    EXPECT_TRUE(Gui().IsFadeDone() && Gui().m_pFade);
    Run("FadeScreen(FADE_TO_SCENE, 0, 0.25);");
    game.Run(0.5f);
    EXPECT_FALSE(Gui().m_pFade);
}

TEST_F(SceneCommands, MusicChangesUnlessItIsLocked) {
    // Two frames pass between the request and the reading, so that the change has time to take
    // hold.
    const auto musicAfter = [&](const std::string& body) {
        Run(body);
        game.Step(2);
        return game.RunScript("int main() { return GetMusicState(); }");
    };
    // The sum is 66537, of which the low 16 bits are kept: 66537 - 65536 = 1001.
    EXPECT_EQ(musicAfter("SetMusicState(65536 + 1001);"), 1001);
    // The lock comes first in the same script, so the request for 1002 is already refused.
    EXPECT_EQ(musicAfter("DisableMusicStateChanges(true); SetMusicState(1002);"), 1001);
    EXPECT_EQ(musicAfter("DisableMusicStateChanges(false); SetMusicState(1002);"), 1002);

    CCreature& talker = game.Creature("talker");
    Run(R"(ActionPlaySound3D("hit_wood"); ActionPlaySoundAtPosition("hit_wood", [1, 2, 3]);)",
        talker.GetId());
    // A reference to the creature's own list, so the last check sees the actions go as they are
    // carried out.
    const auto& actions = talker.m_pAI->GetActions();
    // Must stop the test on failure, as front() and back() on an empty list are undefined.
    ASSERT_EQ(actions.size(), 2u);
    // Without a position the sound is tied to the creature that plays it; the second action
    // carries the point instead.
    EXPECT_EQ(actions.front().GetObjectID(1), talker.GetId());
    EXPECT_EQ(actions.back().GetVector(1), (Vector{1, 2, 3}));
    game.Step(3);
    EXPECT_TRUE(actions.empty());
}

using SceneCommandPictures = SceneCommands;

TEST_F(SceneCommandPictures, CurvesAndSaturationRecolourTheFrame) {
    // The curves turn 0 into 255 and 255 into 0 in all three channels, so a green of 100 should
    // come out as 155.
    game.Add({"negative.curves", "0 255 255 255\n255 0 0 0\n"});
    const auto ground = [&] { return game.Look().At(GameBench::Width / 4, GameBench::Height * 3 / 4); };
    constexpr int Tolerance = 6;
    const Color plain = ground();
    // The ground must be far enough from the middle for its negative to fall outside the
    // tolerance. At 128 the negative would be 127, and the checks below would pass without any
    // curves.
    ASSERT_GT(std::abs(plain.g - 128), 2 * Tolerance) << "Middle grey is its own negative.";

    EXPECT_EQ(game.RunScript(R"(int main() { return LoadAMPFile("negative"); })"), 1);
    EXPECT_NEAR(ground().g, 255 - plain.g, Tolerance);
    Run("ClearAMPSettings();");
    // The curves blend only in frames that are drawn.
    game.DrawEveryFrame();
    // Clearing fades the curves out instead of dropping them at once, so the frame is given 0.8
    // seconds to return.
    game.Run(0.8f);
    game.DrawEveryFrame(false);
    EXPECT_NEAR(ground().g, plain.g, Tolerance);

    Run("SetSaturation([1, 0, 0], 0);");
    // A tint of pure red with no saturation leaves next to no green, which is why green is the
    // channel measured.
    EXPECT_LT(ground().g, Tolerance);
    Run("AnimateSaturation(1, 0.5);");
    game.Run(0.6f);
    EXPECT_NEAR(ground().g, plain.g, Tolerance);
}

// The share of the pixels that differ plainly, where the reeds stand to the left of the hero.
float ChangeBetween(const Picture& before, const Picture& after) {
    // In a picture of 100 by 60 this looks at rows 24 to 39 and columns 0 to 39, which makes 640
    // pixels; 64 changed ones give 0.1. The bounds come from the first picture, so both must have
    // the same size.
    int changed = 0, all = 0;
    for (int y = before.height * 2 / 5; y < before.height * 2 / 3; ++y)
        for (int x = 0; x < before.width * 2 / 5; ++x, ++all)
            changed += std::abs(before.At(x, y).g - after.At(x, y).g) > 12;
    return static_cast<float>(changed) / static_cast<float>(all);
}

TEST(SceneAnimations, WindSeaFogAndGlareChangeTheFrame) {
    GameBench game;
    game.SetFrameRate(10);
    game.NewGame("quay");
    Player()->SetPositionFar({22, 52, -0.7f}, true);
    Player()->SetOrientationFar(-xaxis);
    game.Run(2);
    // The wind is stilled first, so that the reeds don't move by themselves and blur the
    // comparisons.
    game.RunScript("void main() { SetWindDirection([0, 0, 0]); }");
    // This camera stands quite still.
    Player()->SetCameraBehavior(CameraType::Fly);
    // Lights come on, and reeds bend, only in frames that are drawn.
    const auto watch = [&](int frames) {
        // Half a second outlasts the animations of 0.4 below. Counting the picture returned,
        // exactly the given number of frames is drawn: 3 means two in the loop and one at the end.
        game.Run(0.5f);
        while (--frames > 0)
            game.Look();
        return game.Look();
    };
    Picture seen = watch(3);
    const auto changeBy = [&](const std::string& animation, int frames = 1) {
        game.RunScript("void main() { " + animation + " }");
        // The new picture takes the place of the old one, so each change is measured against what
        // the previous one left, not against the first frame.
        const Picture before = std::exchange(seen, watch(frames));
        return ChangeBetween(before, seen);
    };
    // The control: with no animation less than 3 percent may differ, which gives the thresholds
    // below their meaning.
    EXPECT_LT(changeBy(""), 0.03f);
    // The wind gets three drawn frames, as the reeds need them to bend.
    EXPECT_GT(changeBy("AnimateWindDirection(0, 5, 0, 0.4);", 3), 0.08f);
    EXPECT_GT(changeBy("AnimateOceanHeight(0.3, 0.4);"), 0.3f);
    EXPECT_GT(changeBy("AnimateFogFar(8, 0.4);"), 0.3f);
    EXPECT_GT(changeBy("AnimatePixelFlareThreshold(0.1, 0.1, 0.1, 4, 0.4);"), 0.3f);
}

} // namespace
