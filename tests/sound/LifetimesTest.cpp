// Banks, sources and handles going away while they sound. The sanitisers do much of the judging.

#include "core/formats/CLIP.h"
#include "kit/formats/Gff.h"
#include "kit/formats/LipSync.h"
#include "sound/SoundBench.h"

#include <cstring>
#include <thread>

using Lifetimes = SoundBench;

TEST_F(Lifetimes, AnAreaEndsInTheMiddleOfALine) {
    StartEngine();
    CVOSoundBank* bank = nullptr;
    ASSERT_EQ(sound->AcquireVOSoundBank("Teveth", &bank), 1);
    CSoundCue line, fading, engine;
    GameSource source;
    source.PlayCue(&source.cue, "torch");
    sound->Play3DCue(&engine, "torch", {1, 1, 0});
    // The bank's name and this number make up the cue teveth01, whose tone is low.
    sound->PlayVOCue(bank, &fading, "01");
    EXPECT_NEAR(Settled().Tone(Low), AsSpeech, Tolerance);
    // Leaves a line just stopped, a line just begun, two loops and a pause for the shutdown to
    // deal with.
    fading.Stop(1);
    sound->PlayVOCue(bank, &line, "01");
    sound->Pause(0);

    sound->PartialShutdown();
    EXPECT_FALSE(line.IsPlaying() || engine.IsPlaying() || source.cue.IsPlaying() || source.HasVoice());
    // The test still holds the bank here and gives it back only afterwards, yet the bank must no
    // longer play.
    EXPECT_EQ(sound->PlayVOCue(bank, &line, "01"), CSoundBank::NotStarted);
    sound->UnacquireVOSoundBank(&bank);
    sound->StartAudio();
    EXPECT_LT(Settled().Strength(), Inaudible);

    source.PlayCue(&source.cue, "knock");
    // Nothing resumed the pause from before the shutdown, so this tone shows that it ended with
    // the area.
    EXPECT_GT(Listen(1.2).Tone(High), 0.03);
    EXPECT_FALSE(source.cue.IsPlaying());
    source.PlayCue(&source.cue, "torch");
    sound.reset(); // The source and the handles outlive the engine.
}

TEST_F(Lifetimes, ALineKeepsItsBankUntilItEnds) {
    StartEngine();
    // Gender 1 chooses the cue teveth01f, which has the high tone.
    g_soundHooks.playerGender = [] { return 1; };
    CVOSoundBank* bank = nullptr;
    sound->AcquireVOSoundBank("teveth", &bank);
    const SafePointer<CVOSoundBank> watched = bank;
    CSoundCue line;
    sound->PlayVOCue(bank, &line, "01");
    // Gives back the test's only hold, so from here the playing line alone keeps the bank. The
    // line lasts 1 s: the bank must be there after 0.9 s and gone by 1.2 s.
    sound->UnacquireVOSoundBank(&bank);
    EXPECT_NEAR(Listen(0.9).Tone(High), AsSpeech, Tolerance);
    EXPECT_TRUE(watched);
    Listen(0.3);
    EXPECT_FALSE(watched);
}

TEST_F(Lifetimes, ASoundSetIsReplacedWhileItsOneShotsPlay) {
    StartEngine();
    CSoundSet *first = nullptr, *same = nullptr, *second = nullptr;
    sound->AcquireSoundSet("wader", &first);
    // Names match whatever their case, so both calls give the same set, and each of them needs its
    // own release below.
    sound->AcquireSoundSet("WADER", &same);
    ASSERT_TRUE(first && first == same);
    const SafePointer<CSoundSet> watched = first;
    GameSource source;
    for (int i = 0; i < 2; ++i)
        source.PlayOneShotCue(*first->GetSoundBank(), 0);
    EXPECT_GT(Settled().Tone(Low), 0.03);

    sound->UnacquireSoundSet(&first);
    sound->UnacquireSoundSet(&same);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    sound->AcquireSoundSet("eel", &second);
    EXPECT_FALSE(watched);
    // Both sets hold the same low tone. The first set's one-shots must be over, or they would pass
    // for the second's.
    Listen(1.3);
    source.PlayOneShotCue(*second->GetSoundBank(), 0);
    EXPECT_GT(Settled().Tone(Low), 0.03);
}

TEST_F(Lifetimes, ACutsceneGoesOnPastAMissingSpeaker) {
    const auto line = [](uint32_t id, const char* speaker, float time) {
        return kit::GffStruct(0).DWord("Lip", id).String("Speaker Tag", speaker).Float("Time", time);
    };
    kit::GffStruct scene(0), area(0);
    scene.String("Name", "scene")
        .List("Lips", {line(41, "teveth", 0.1f), line(42, "nobody", 0.3f), line(43, "ysolt", 0.5f)});
    area.String("Name", "quay").List("Cutscenes", {scene});
    data.Write("resources/cutscenelips.gff", kit::WriteGff("GFF ", kit::GffStruct().List("Areas", {area})));
    data.Write("resources/000041.bip", kit::WriteBip({100}, std::vector<kit::BipFrame>(3)));
    // The missing speaker has a lip file like the others, so only the speaker can be the reason
    // that no event comes.
    data.Write("resources/000042.bip", kit::WriteBip({100}, std::vector<kit::BipFrame>(3)));
    data.Write("resources/000043.lip", kit::WriteLip({100}, std::vector<kit::LipFrame>(3)));
    AddResources();

    static std::string events;
    g_soundHooks.cutsceneSoundReady = [] { events += "ready "; };
    // The id is the first letter of the tag, which lets lipSync write t or y into the events.
    g_soundHooks.creatureByTag = [](const CExoString& tag) {
        return tag == "nobody" ? NoSpeaker : uint32_t(tag[0]);
    };
    g_soundHooks.isCreature = [](uint32_t id) { return id != NoSpeaker; };
    g_soundHooks.lipSync = [](uint32_t id, CLIP* text, CBIP* binary) {
        events += char(id) + std::string(binary ? ":binary " : text ? ":text " : ":none ");
    };
    StartEngine();
    sound->LoadCutsceneLipList("quay");
    sound->PlayCutsceneAudio("scene");
    // Other sounds neither hurry the lips nor reset their clock.
    CSoundCue other;
    // 22 frames make 0.44 s: past the missing speaker's 0.3 s and short of ysolt's 0.5 s.
    for (int frame = 0; frame < 22; ++frame) {
        sound->Play2DCue(&other, "click");
        Listen(FrameSeconds);
        other.Stop(1);
    }
    EXPECT_EQ(events, "ready t:binary ");
    Listen(1);
    EXPECT_EQ(events, "ready t:binary y:text ");
}

TEST_F(Lifetimes, MoreStartsThanVoicesLeaveNothingBehind) {
    StartEngine();
    GameSource torch;
    torch.PlayCue(&torch.cue, "torch");
    {
        std::vector<CSoundCue> cues(200);
        // Later starts take the voices of earlier ones, so each start succeeds, but only as many
        // handles as there are voices go on playing.
        for (CSoundCue& cue : cues)
            EXPECT_EQ(sound->Play3DCue(&cue, "knock", {0, 15, 0}), CSoundBank::Started);
        Listen(0.1);
        EXPECT_EQ(std::ranges::count_if(cues, &CSoundCue::IsPlaying), ptrdiff_t{CExoSound::VoiceCount});
        EXPECT_FALSE(torch.cue.IsPlaying());
    }
    for (int i = 0; i < 200; ++i)
        sound->Play3DOneShotCue("knock", {0, 15, 0});
    Listen(1.3);
    // The torch was robbed of its voice, and has one again.
    const Recording heard = Settled();
    EXPECT_GT(heard.Tone(Middle), 0.03);
    EXPECT_LT(heard.Tone(High), Inaudible);
}

TEST_F(Lifetimes, ARobbedSourceGetsAllItsLoopsBack) {
    StartEngine();
    SourceOfTwo source;
    source.PlayCue(&source.cue, "torch");
    source.PlayCue(&source.second, "torch");
    {
        // As many knocks as voices leave none for the loops. The knocks end with their handles at
        // the closing brace, and a single Update must then restart both loops.
        std::vector<CSoundCue> cues(CExoSound::VoiceCount);
        for (CSoundCue& cue : cues)
            sound->Play3DCue(&cue, "knock", {0, 15, 0});
        EXPECT_FALSE(source.cue.IsPlaying() || source.second.IsPlaying());
    }
    sound->Update(nullptr);
    EXPECT_TRUE(source.cue.IsPlaying());
    EXPECT_TRUE(source.second.IsPlaying());
}

TEST_F(Lifetimes, AMutedHandleThatIsUsedAgainLeavesItsOldSource) {
    StartEngine();
    CSoundCue cue;
    sound->Play3DCue(&cue, "torch", {0, 30, 0});
    sound->Play3DCue(&cue, "torch", {0, 2, 0});
    // Empties when the instance goes. The torch reaches 20: from 15 the old place at 30 is in
    // range, and from 0 it is out again. A handle still tied to it could be restarted or muted.
    const SafePointer<_PCSoundCue> started = cue.m_pInstance;
    // The old place comes into range and leaves it again, while the new one stays in range.
    for (const float y : {15.0f, 0.0f}) {
        sound->SetListenerPosition({0, y, 0});
        sound->Update(nullptr);
    }
    EXPECT_TRUE(started);
}

// These two run on the mixer's own thread, in real time.
class RealTime : public SoundBench {
protected:
    RealTime()
        : SoundBench(false) {}
};

TEST_F(RealTime, SoundGoesOnWhileTheMainThreadSleeps) {
    // SDL chooses its driver when audio opens, so both variables must be set before StartEngine.
    // This driver writes what is mixed to a file.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (data / "heard.raw").c_str(), 1);
    StartEngine();
    CSoundCue cue;
    sound->Play2DCue(&cue, "drone");
    const size_t before = ReadWholeFile(data / "heard.raw").size();
    constexpr size_t Second = Recording::Rate * 2 * sizeof(float);
    std::string bytes;
    // Waits for two more seconds of sound, with at most 30 looks at the file and no Update in
    // between.
    for (int tries = 0; tries < 30 && bytes.size() < before + 2 * Second; ++tries) {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        bytes = ReadWholeFile(data / "heard.raw");
    }
    ASSERT_GE(bytes.size(), before + 2 * Second);
    // The wave lasts 1 s, so sound in the second second shows that the mixer carried the loop
    // round.
    Recording secondSecond{std::vector<float>(Second / sizeof(float))};
    std::memcpy(secondSecond.samples.data(), bytes.data() + before + Second, Second);
    EXPECT_GT(secondSecond.Strength(), AsEffect / 3);
}

// The mixer's thread reads the archive, and the game's waits for the end of a sound still end.
TEST_F(RealTime, CuesEndWithoutASoundCard) {
    setenv("SDL_AUDIODRIVER", "none", 1);
    MoveIntoArchive();
    StartEngine();
    CSoundCue cue;
    ASSERT_EQ(sound->Play2DCue(&cue, "chime"), CSoundBank::Started);
    // Gives up after about 30 s, although the chime lasts only 1 s.
    for (int tries = 0; tries < 300 && cue.IsPlaying(); ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        sound->Update(nullptr);
    }
    EXPECT_FALSE(cue.IsPlaying());
}
