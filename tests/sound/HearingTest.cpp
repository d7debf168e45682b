// What the player hears: places, volumes, lengths, pauses and music.

#include "engine/backend/ZyphraWindow.h"
#include "engine/scene/Camera.h"
#include "sound/SoundBench.h"

// Plays cues and music from the bench's banks on a clock driven by hand, and measures the pitch
// and level of what is mixed. The constructor starts the engine after the bench has written its
// banks, so a test can play at once. Waves differ in pitch, so Tone can pick out one sound among
// several. Settled renders 0.1 s, drops it and returns the next 0.1 s; it moves the clock on by
// 0.2 s, which the timed tests reckon with.
class Hearing : public SoundBench {
protected:
    Hearing() { StartEngine(); }

    // Puts the camera and the player so that the listener is at the origin.
    void LookTowards(Vector direction) {
        // ListenerTest has the listener halfway between camera and player and 1.8 higher. With the
        // camera at the origin, that gives -3.6 / 2 + 1.8 = 0.
        g_soundHooks.playerPosition = [] { return std::optional(Vector{0, 0, -3.6f}); };
        m_camera.SetOrientation(CZypCamera::GetLookAtOrientation(direction, zaxis));
        camera = &m_camera;
    }

private:
    Camera m_camera{"camera"};
};

TEST_F(Hearing, ACueIsOnTheSideWhereTheCameraHasIt) {
    GameSource source({3, 0, -0.5f});
    source.PlayCue(&source.cue, "Torch");
    for (const auto& [direction, louder] : {std::pair{yaxis, Recording::Right}, {-yaxis, Recording::Left}}) {
        LookTowards(direction);
        const Recording heard = Settled();
        EXPECT_GT(heard.Tone(Middle, louder), 0.03);
        EXPECT_GT(heard.Tone(Middle, louder), 3 * heard.Tone(Middle, 1 - louder));
    }
}

TEST_F(Hearing, ALoopFadesWithDistanceAndComesBackIntoRange) {
    GameSource source({0, 30, -0.5f});
    source.PlayCue(&source.cue, "torch");
    const auto heardAt = [&](float distance) {
        source.UpdatePosition({0, distance, -0.5f});
        return Settled().Tone(Middle);
    };
    EXPECT_LT(heardAt(30), Inaudible);
    const double near = heardAt(2);
    EXPECT_GT(near, 0.03);
    // The torch's range is 2 to 20, and its level falls as 2 / distance: a half at 4, an eighth at
    // 16, and silence at 21, past the far end.
    EXPECT_NEAR(heardAt(4), near / 2, 0.002);
    EXPECT_NEAR(heardAt(16), near / 8, 0.002);
    EXPECT_LT(heardAt(21), Inaudible);
    EXPECT_NEAR(heardAt(2), near, 0.002);

    source.cue.Stop(1);
    source.PlayCue(&source.cue, "torch", AnyVariation, 0.5f);
    EXPECT_NEAR(heardAt(2), near / 2, 0.002);
}

TEST_F(Hearing, TwoSourcesWithOneFileBothSound) {
    GameSource left({-2, 0, -0.5f}), right({2, 0, -0.5f});
    left.PlayCue(&left.cue, "torch");
    right.PlayCue(&right.cue, "torch");
    const Recording both = Settled();
    EXPECT_GT(both.Tone(Middle, Recording::Left), 0.05);
    EXPECT_GT(both.Tone(Middle, Recording::Right), 0.05);

    // A level in both ears could still come from a single voice in the middle. Stopping the left
    // source must weaken the left ear alone, which shows that there were two.
    left.cue.Stop(1);
    const Recording one = Settled();
    EXPECT_LT(one.Tone(Middle, Recording::Left), one.Tone(Middle, Recording::Right) / 3);
    EXPECT_GT(one.Tone(Middle, Recording::Right), 0.05);
}

TEST_F(Hearing, AConversationDucksSources) {
    // A conversation counts only while there is a player, as ListenerTest expects, and the hook
    // set here supplies one.
    LookTowards(yaxis);
    GameSource source;
    source.PlayCue(&source.cue, "torch");
    const double normal = Settled().Tone(Middle);
    g_soundHooks.playerInConversation = [] { return true; };
    Listen(0.2);
    // The level drops from 0.6 to 0.45, a ratio of 0.75 whatever the distance does to the sound.
    EXPECT_NEAR(Settled().Tone(Middle) / normal, (0.6 - 0.15) / 0.6, 0.01);
    g_soundHooks.playerInConversation = [] { return false; };
    Listen(0.2);
    EXPECT_NEAR(Settled().Tone(Middle) / normal, 1, 0.01);
}

TEST_F(Hearing, AllSoundsOfASourceFollowItAndAreDucked) {
    LookTowards(yaxis);
    SourceOfTwo source({0, 2, -0.5f});
    source.PlayCue(&source.cue, "torch");
    source.PlayCue(&source.second, "torch");
    const double near = Settled().Tone(Middle);
    source.UpdatePosition({0, 16, -0.5f});
    // If only one of the two equal loops had moved, about half of the level would remain instead
    // of an eighth.
    EXPECT_NEAR(Settled().Tone(Middle), near / 8, 0.002);
    source.UpdatePosition({0, 2, -0.5f});
    g_soundHooks.playerInConversation = [] { return true; };
    Listen(0.2);
    EXPECT_NEAR(Settled().Tone(Middle) / near, (0.6 - 0.15) / 0.6, 0.01);
}

TEST_F(Hearing, CuesLastTheirFullLengthAndThenEmptyTheirHandle) {
    for (const char* name : {"click", "chime"}) {
        SCOPED_TRACE(name);
        CSoundCue cue;
        EXPECT_EQ(sound->Play2DCue(&cue, name), CSoundBank::Started);
        // The waves last 1 s. This and the next 0.1 s end at 0.98 s, so the tone is still whole;
        // Settled then measures from 1.08 s on, after the end.
        Listen(0.88);
        EXPECT_NEAR(Listen(0.1).Tone(High), AsEffect, Tolerance);
        EXPECT_TRUE(cue.IsPlaying());
        EXPECT_LT(Settled().Strength(), Inaudible);
        EXPECT_FALSE(cue.m_bPlaying);
    }
}

TEST_F(Hearing, LoopsGoOnWithoutUpdates) {
    for (const char* name : {"hum", "drone"}) {
        CSoundCue cue;
        sound->Play2DCue(&cue, name);
        // Without Update the mixer alone must carry the 1 s wave round. The handle dies with each
        // pass and its loop with it, or the hum would add to the drone.
        EXPECT_NEAR(Listen(2.5, false).Tone(Low), AsEffect, Tolerance) << name;
    }
    EXPECT_LT(Settled().Strength(), Inaudible);
}

TEST_F(Hearing, AStartDelayBelongsToItsOwnSound) {
    sound->Play2DOneShotCue("late");
    sound->Play2DOneShotCue("click");
    const Recording first = Listen(0.4);
    EXPECT_LT(first.Tone(Middle), Inaudible);
    EXPECT_NEAR(first.Tone(High), AsEffect, Tolerance);
    EXPECT_NEAR(Settled().Tone(Middle), AsEffect, Tolerance);
}

TEST_F(Hearing, VariationsComeInTurnOrAsAskedFor) {
    // The second variation's volume of -2000 takes 0.2 off 0.6, and its boost adds 0.06: 0.125 *
    // 0.46 = 0.0575.
    constexpr double Boosted = ToneAmplitude * (0.6 - 0.2 + 0.06);
    // The turn begins with the second variation, the high one, and then comes to the first. Asking
    // for 1 gives the second again; 7 is past the end and gives the first.
    for (const auto& [variation, pitch] :
         {std::pair{AnyVariation, High}, {AnyVariation, Low}, {1u, High}, {7u, Low}}) {
        CSoundCue cue;
        sound->Play2DCue(&cue, "either", variation);
        EXPECT_NEAR(Settled().Tone(pitch), pitch == High ? Boosted : AsEffect, Tolerance) << variation;
    }
}

TEST_F(Hearing, ASoundRepeatsUntilItIsStopped) {
    CSoundCue cue;
    sound->Play2DCue(&cue, "gull");
    EXPECT_GT(Listen(1.1).Strength(), 0.02);
    EXPECT_LT(Listen(0.8).Strength(), Inaudible);
    // The wave fills the first second, and its repeat is due after 4 s. This stretch runs from 1.9
    // s to 5.9 s and so takes the repeat in.
    EXPECT_GT(Listen(4).Strength(), 0.01);
    cue.Stop(1);
    Listen(0.1);
    EXPECT_LT(Listen(6).Strength(), Inaudible);
}

TEST_F(Hearing, MusicChangesByWayOfItsViaPiece) {
    sound->SetMusicState(1, 0, 0);
    EXPECT_NEAR(Settled().Tone(Low), AsMusic, Tolerance);
    sound->SetMusicState(2, 0, 0);
    // The middle piece lasts 1 s and sounds alone. The change to the high one falls into the 0.2 s
    // after this stretch, which nobody measures.
    const Recording via = Listen(0.9);
    EXPECT_NEAR(via.Tone(Middle), AsMusic, Tolerance);
    EXPECT_LT(via.Tone(Low) + via.Tone(High), Inaudible);
    Listen(0.2);
    const Recording target = Listen(1.5);
    EXPECT_NEAR(target.Tone(High), AsMusic, Tolerance);
    EXPECT_LT(target.Tone(Low) + target.Tone(Middle), Inaudible);
}

TEST_F(Hearing, MusicFadesOverAndOut) {
    sound->SetMusicState(2, 0, 0);
    Listen(0.1);
    sound->SetMusicState(1, 0, 0);
    Listen(0.2);
    // Covers 0.2 s to 0.3 s of a 1 s fade, so its centre is a quarter of the way. The squares 0.75
    // and 0.25 add up to 1, which keeps the power even: about 0.095 and 0.055.
    const Recording quarter = Listen(0.1);
    EXPECT_NEAR(quarter.Tone(High), AsMusic * std::sqrt(0.75), 2 * Tolerance);
    EXPECT_NEAR(quarter.Tone(Low), AsMusic * std::sqrt(0.25), 2 * Tolerance);
    Listen(0.7);
    EXPECT_LT(Settled().Tone(High), Inaudible);

    sound->SetMusicState(MusicState::None, 0, 0);
    EXPECT_GT(Listen(0.4).Tone(Low), AsMusic / 2);
    Listen(0.1);
    EXPECT_LT(Settled().Strength(), Inaudible);
}

TEST_F(Hearing, MusicFollowsFightsThatBeginAndEndWithinAFrame) {
    constexpr uint16_t Exploring = 2, Fighting = 1;
    sound->SetCombatMusicState(Fighting);
    const auto beginFight = [&] { sound->SetMusicState(Fighting, 0, 0); };
    const auto endFight = [&] { sound->StopCombatMusic(1); };
    const auto enterArea = [&] { sound->SetNormalMusicState(Exploring); };
    const struct {
        const char* name;
        uint16_t before;
        std::vector<std::function<void()>> events;
        uint16_t after;
    } cases[] = {
        {"the next fight begins at once", Fighting, {endFight, beginFight}, Fighting},
        {"the fight ends at once", Exploring, {beginFight, endFight}, Exploring},
        {"the area's music stays as the fight begins", Exploring, {beginFight, enterArea}, Fighting},
    };
    for (const auto& [name, before, events, after] : cases) {
        sound->SetMusicState(Exploring, 0, 0);
        enterArea();
        Listen(FrameSeconds);
        sound->SetMusicState(before, 0, 0);
        Listen(FrameSeconds);
        // No Listen lies between the events, so the engine meets them in one Update and must
        // settle on their final outcome.
        for (const auto& event : events)
            event();
        Listen(FrameSeconds);
        EXPECT_EQ(sound->GetMusicState(), after) << name;
    }
}

TEST_F(Hearing, VolumesReachWhatIsPlaying) {
    CSoundCue cue;
    sound->Play2DCue(&cue, "drone");
    sound->SetMusicState(2, 0, 0);
    Listen(0.1);
    sound->SetSoundFXVolume(0.25f);
    const Recording heard = Settled();
    // The level follows the square root of the setting: 0.25 gives a half.
    EXPECT_NEAR(heard.Tone(Low), AsEffect / 2, Tolerance);
    EXPECT_NEAR(heard.Tone(High), AsMusic, Tolerance);
    sound->SetMusicVolume(0);
    EXPECT_LT(Settled().Tone(High), Inaudible);
}

TEST_F(Hearing, PausesNestAndOutlastTheReturnOfTheFocus) {
    CSoundCue cue;
    sound->Play2DCue(&cue, "drone");
    sound->SetMusicState(2, 0, 0);
    Listen(0.1);
    const auto expectHeard = [&](const char* when, bool effects, bool music) {
        const Recording heard = Settled();
        EXPECT_NEAR(heard.Tone(Low), effects * AsEffect, Tolerance) << when;
        EXPECT_NEAR(heard.Tone(High), music * AsMusic, Tolerance) << when;
    };
    sound->Pause(0);
    expectHeard("paused but for the music", false, true);
    Hooks().pauseSound(true);
    expectHeard("without the focus", false, false);
    Hooks().pauseSound(false);
    expectHeard("with the focus again", false, true);
    // Pause(0) spares the music and Pause(1) doesn't. The first Resume brings nothing back, not
    // even the music; the second brings back both.
    sound->Pause(1);
    sound->Resume();
    expectHeard("one of two pauses ended", false, false);
    sound->Resume();
    expectHeard("resumed", true, true);

    WindowActive = 0;
    expectHeard("the window is inactive", false, false);
    WindowActive = 1;
    EXPECT_LT(Listen(8 * FrameSeconds).Strength(), Inaudible);
    expectHeard("from the ninth frame on", true, true);
}

TEST_F(Hearing, CuesWaitForAudioToStartUnlessTheyWereStopped) {
    StartEngine(false);
    CSoundCue kept, stopped;
    sound->Play2DCue(&kept, "drone");
    sound->Play2DCue(&stopped, "scene");
    sound->SetMusicState(2, 0, 0);
    stopped.Stop(1);
    EXPECT_LT(Settled().Strength(), Inaudible);
    sound->StartAudio();
    const Recording heard = Settled();
    EXPECT_NEAR(heard.Tone(Low), AsEffect, Tolerance);
    EXPECT_NEAR(heard.Tone(High), AsMusic, Tolerance);
    EXPECT_LT(heard.Tone(Middle), Inaudible);
}

TEST_F(Hearing, AnEnvironmentGivesPositionedSoundsAnEcho) {
    data.Write("resources/envaudio.2da",
               "2DA V2.0\n\n lRoom flDecayTime flDecayHFRatio lReverb\n0 0 3 1 2000\n1 0 3 1 2000\n");
    AddResources();
    // The fixture's engine started before the table was written, so a new one has to start after
    // it.
    StartEngine();
    const auto tail = [&](int environment) {
        sound->SetEnvironment(environment);
        sound->Play3DOneShotCue("knock", {0, 1, 0});
        Listen(1.1);
        return Listen(0.3).Strength();
    };
    // Both rows hold the same values, so the number 0 itself must mean no echo. It goes first,
    // because an echo left over from row 1 would be measured here.
    EXPECT_LT(tail(0), 1e-5);
    EXPECT_GT(tail(1), 1e-4);
}

TEST_F(Hearing, SlowModeTurnsRoundWhereItIs) {
    sound->ActivateSlowMode(1, 0, 0);
    // The expected values fit steps of 0.04 a frame with none in the first frame after a call:
    // eleven frames give ten steps, 0.4, and then five give four, 0.16 less.
    Listen(0.22);
    EXPECT_NEAR(sound->GetPitchShift(), 0.4, 0.001);
    sound->DeactivateSlowMode(0, 0);
    Listen(0.1);
    EXPECT_NEAR(sound->GetPitchShift(), 0.24, 0.001);
    Listen(0.2);
    EXPECT_EQ(sound->GetPitchShift(), 0);
}

TEST(SoundLimiter, CountsAWindowOfFrames) {
    CSoundLimiter limiter;
    for (int i = 0; i < 5; ++i)
        limiter.Increment(LimitedSound::Footstep);
    EXPECT_TRUE(limiter.UnderLimit_WithCreatureCheck(LimitedSound::Swing, nullptr));
    // All five footsteps were counted in one frame, so they stay counted through fourteen updates
    // and leave together at the fifteenth.
    for (int frame = 1; frame <= 15; ++frame) {
        limiter.Update();
        EXPECT_EQ(limiter.UnderLimit_WithCreatureCheck(LimitedSound::Footstep, nullptr), frame == 15)
            << frame;
    }
}
