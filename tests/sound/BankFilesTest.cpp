// The cue sheet and the descriptions of banks, as written by others and as damaged.

#include "core/base/Hooks.h"
#include "engine/Hooks.h"
#include "sound/SoundBench.h"
#include "support/DamagedFiles.h"

class BankFiles : public SoundBench {
protected:
    // A lambda without captures can reach the log only because it is static.
    BankFiles() {
        g_coreHooks.log = [](const char* line) { log += line; };
    }

    void Replace(const std::string& file, const std::string& old, const std::string& replacement) {
        std::string text = ReadWholeFile(data / file);
        // Only the first match is changed. The assertion is needed since replace throws when it is
        // given npos as a position.
        ASSERT_NE(text.find(old), text.npos) << old;
        data.Write(file, text.replace(text.find(old), old.size(), replacement));
    }

    static inline std::string log;
};

TEST_F(BankFiles, ABadCueSheetTurnsSoundOffAndTellsWhy) {
    const std::pair<const char*, int> cases[] = {
        {"", 1172},
        {"\n\n", 1183},
        {"0\n", 1185},
        {"2000000000\nflat\n", 1205},
        {"1\nflat\n", 1228},
        {"1\nflat\n0\n", 1230},
        {"1\nflat\n1\n0\n", 1261},
        {"1\nflat\n1\n0,drone\n", 1264},
    };
    // The sheets get further one by one, as the rising numbers show. The log must hold that one
    // line and no more, so it is cleared before each start.
    for (const auto& [sheet, number] : cases) {
        data.Write("sound/cuesheet.txt", sheet);
        log.clear();
        StartEngine();
        EXPECT_EQ(log, "LoadSoundCueList FAIL: Line:" + std::to_string(number) + "\n");
        CSoundCue cue;
        // With sound off, cues give 0, and the later calls, down to listening, still have to
        // return.
        EXPECT_EQ(sound->Play2DCue(&cue, "drone"), 0u);
        EXPECT_EQ(sound->Play3DCue(&cue, "drone", {}), 0u);
        sound->InitMusic(0);
        sound->PartialShutdown();
        Listen(0.1);
    }
}

TEST_F(BankFiles, CuesThatLeadNowhereAreSkipped) {
    // The sheet has CR LF, ends before its count, and has no music bank.
    data.Write("sound/cuesheet.txt",
               "1\r\nflat\r\n9\r\n999,a,0\r\n-1,b,0\r\n0,c,2000000000\r\n0,d,77\r\n0,Drone,0\r\n");
    StartEngine();
    sound->InitMusic(0);
    // a and b name banks that don't exist, c and d ask bank 0 for cues it doesn't have, and e
    // isn't in the sheet.
    for (const char* name : {"a", "b", "c", "d", "e", ""})
        EXPECT_EQ(sound->Play2DOneShotCue(name), 0u) << name;
    // Found although the sheet says Drone, so names are compared without regard to case.
    EXPECT_EQ(sound->Play2DOneShotCue("dRONE"), 1u);
    // The root mean square of a sine is its peak divided by the square root of 2.
    EXPECT_NEAR(Settled().Strength(), AsEffect / std::sqrt(2), Tolerance);
}

TEST_F(BankFiles, WildNumbersAreNotFollowed) {
    const struct {
        const char *file, *old, *replacement;
        bool plays;
    } cases[] = {
        {"sound/flat_xsb.txt", "\"low\" 0 0", "\"low\" 999 0", false}, // the wave's index
        {"sound/flat_xsb.txt", "\"low\" 0 0", "\"low\" -1 0", false},
        {"sound/flat_xsb.txt", "\"flat\" \"low\"", "\"gone\" \"low\"", false}, // its bank
        {"sound/flat_xsb.txt", "\n\"\" 0 0 0\n", "\n\"\" 999 0 0\n", false},   // the variation's sound
        {"sound/flat_xsb.txt", "(0)", "(999)", true},                          // the category
        {"sound/flat_xsb.txt", "\n1\n", "\n2000000000\n", false},              // the count of categories
        {"sound/flat_xsb.txt", "\n  1\n", "\n-99\n", false},                   // that of waves
        {"sound/flat_xwb.txt", "\n3\n", "\n2000000000\n", false},
        {"sound/flat_xwb.txt", "low.wav", "x", false},
    };
    for (const auto& [file, old, replacement, plays] : cases) {
        // Kept so that the file can be put back, since the next case looks for its pattern in an
        // undamaged copy.
        const std::string good = ReadWholeFile(data / file);
        Replace(file, old, replacement);
        StartEngine();
        // A wild category is the one case in the list that still plays; the others have to give 0.
        EXPECT_EQ(sound->Play2DOneShotCue("drone") != 0, plays) << replacement;
        data.Write(file, good);
    }
}

TEST_F(BankFiles, DamagedCopiesNeitherCrashNorHang) {
    // Without waves nothing has to be decoded, and each start still runs up to the load.
    for (const char* bank : {"gui", "world", "musicbank"})
        std::filesystem::remove_all(data.Path() / "sound" / bank);
    for (const char* file :
         {"sound/cuesheet.txt", "sound/world_xwb.txt", "sound/world_xsb.txt", "sound/musicbank_xsb.txt"}) {
        const std::string good = ReadWholeFile(data / file);
        // Nothing is expected of the results: the test passes when the calls return for every
        // copy. The good text has to outlive this call, because the span only points into it.
        ForEachDamagedCopy(std::as_bytes(std::span(good)), [&](std::span<const std::byte> damaged) {
            data.Write(file, damaged);
            StartEngine();
            sound->InitMusic(0);
            sound->SetInteractiveAudioVariable(0, 2);
            CSoundCue cue;
            sound->Play3DCue(&cue, "torch", {0, 3, 0});
            sound->Play3DOneShotCue("knock", {0, 3, 0});
        });
        data.Write(file, good);
    }
}

TEST_F(BankFiles, AnOverrideWrittenByHandWins) {
    data.Write("localized/fr/sound/flat_xsb.txt",
               "\"flat\"\r\n2\r\n\"Other\"\r\n\"dialog\"\r\n1\r\n"
               "\"a long name\" [1] 0 0 -1000 -1500 0 0 0 0 0\r\n"
               "MA \"marker\" 1 2\r\nLO 65535 0\r\nPL 0 0 0 0 0 0 0 0 5000\r\n7\r\n"
               "001\r\n\"FLAT\" \"chime\" 1 0\r\n"
               "1\r\n\"drone\" 4 0 0 0\r\n1\r\n\"a long name\" 0 0 0\r\n");
    // The override's high.ogg holds the middle tone, so hearing Middle below shows that the wave
    // came from the override's folder.
    data.Write("localized/fr/sound/flat/high.ogg", ReadWholeFile(data / "sound/flat/middle.ogg"));
    g_engineHooks.overridePath = [](int index) { return index == 0 ? "localized\\fr" : nullptr; };
    StartEngine();
    CSoundCue cue;
    sound->Play2DCue(&cue, "drone");
    EXPECT_LT(Listen(2.78).Strength(), Inaudible);
    EXPECT_NEAR(Listen(2).Tone(Middle), ToneAmplitude * (0.95 - 0.25), Tolerance);
    // The hooks are global and outlast the test, so they are cleared.
    g_engineHooks = {};
}

TEST_F(BankFiles, EveryKindOfBankPlaysFromAnArchive) {
    MoveIntoArchive();
    StartEngine();
    CSoundCue cue;
    for (const char* name : {"hum", "drone"}) { // from memory and streamed, past the end of the loop
        sound->Play2DCue(&cue, name);
        EXPECT_NEAR(Listen(1.5).Tone(Low), AsEffect, Tolerance) << name;
        // Stopped before the next round, or both cues would sound the same low tone together.
        cue.Stop(1);
    }

    CVOSoundBank* speech = nullptr;
    sound->AcquireVOSoundBank("teveth", &speech);
    sound->PlayVOCue(speech, &cue, "01");
    sound->SetMusicState(2, 0, 0);
    // One recording serves both checks, as speech and music use different tones that can be told
    // apart in it.
    const Recording heard = Settled();
    EXPECT_NEAR(heard.Tone(Low), AsSpeech, Tolerance);
    EXPECT_NEAR(heard.Tone(High), AsMusic, Tolerance);
    cue.Stop(1);

    CSoundSet* set = nullptr;
    sound->AcquireSoundSet("wader", &set);
    ASSERT_TRUE(set);
    GameSource().PlayOneShotCue(*set->GetSoundBank(), 0);
    EXPECT_GT(Settled().Tone(Low), 0.03);
}

TEST_F(BankFiles, SoundsInMemoryAreSharedAndLimited) {
    StartEngine();
    // The second try shows that a failed load isn't kept as if it had worked.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(SOUNDAPI_Load("sound\\missing.ogg", SoundType_Static), InvalidSoundHandle);
    const SoundHandle handle = SOUNDAPI_Load("sound\\flat\\low.ogg", SoundType_Static);
    // Loading the same file again gives the handle that exists, not a second one.
    EXPECT_EQ(SOUNDAPI_Load("sound\\flat\\low.ogg", SoundType_Static), handle);
    // Thirty-two duplicates play at once, which uses up the limit: the 33rd play is refused.
    for (int i = 0; i < 32; ++i)
        EXPECT_NE(SOUNDAPI_Play(SOUNDAPI_DuplicateLoad(handle), false, true), InvalidSoundHandle);
    EXPECT_EQ(SOUNDAPI_Play(handle, false, true), InvalidSoundHandle);
    // Once the duplicates have run out, the handle that was refused can play.
    Listen(1.1);
    EXPECT_EQ(SOUNDAPI_Play(handle, false, true), handle);
}
