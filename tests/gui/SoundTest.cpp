// What the GUI plays, as the sound engine mixes it.

#include "gui/Form.h"
#include "kit/formats/SoundBank.h"
#include "kit/sounds/Signals.h"
#include "sound/Listening.h"

namespace {

// Each cue is a short tone of its own.
const std::map<std::string, double> Pitches = {{"accept", 500}, {"move", 1200}};

// Gives each cue a pitch of its own, so that a test can tell from the mixed sound alone which cues
// were played.
class Sounds : public FormTest, protected Listening {
protected:
    Sounds() {
        kit::SoundBank bank{"GUI", {}};
        for (const auto& [name, hertz] : Pitches) {
            bank.cues.push_back({name, {{.waves = {name}, .category = "ZGui"}}});
            // The tone lasts 0.1 s, well inside the 0.3 s that Heard records, so it has ended
            // before the next recording starts.
            kit::Signal tone = kit::Sine({{hertz}}, kit::SamplesIn(0.1));
            kit::Amplify(tone, {{0.25}});
            bench.AddFile("sound/gui/" + name + ".ogg", kit::WriteWav(std::vector(2, tone)));
        }
        bench.AddFile("sound/gui_xwb.txt", kit::WriteWaveBank(bank));
        bench.AddFile("sound/gui_xsb.txt", kit::WriteSoundBank(bank));
        bench.AddFile("sound/cuesheet.txt", kit::WriteCueSheet(std::vector{bank}));
        // Rows 0 and 4 name the two cues and the rows between are blank. The table has to be in
        // place before LoadGuiSounds is called.
        bench.AddResource("guisounds.2da",
                          "2DA V2.0\n\nSoundResRef\n0 accept\n1 ****\n2 ****\n3 ****\n4 move\n");
        bench.manager.LoadGuiSounds();
        StartEngine();
    }

    // Returns the names of the cues heard, joined in the order of the map, so both at once would
    // read "acceptmove". Silence gives an empty string.
    std::string Heard() {
        const Recording recording = Listen(0.3);
        std::string cues;
        for (const auto& [name, hertz] : Pitches)
            if (recording.Tone(hertz) > 0.002)
                cues += name;
        return cues;
    }
};

TEST_F(Sounds, FollowTheFocusAndPressesButNotWhatChangesNothing) {
    Form& form = Open();
    // The sound belongs to the press. Holding the key for two more frames and letting it go must
    // add nothing.
    bench.Key(SDL_SCANCODE_RETURN, true);
    EXPECT_EQ(Heard(), "accept");
    bench.Run(2);
    bench.Key(SDL_SCANCODE_RETURN, false);
    EXPECT_EQ(Heard(), "");

    // Each key goes on from where the last one left the focus. An empty cue stands for a key that
    // finds nothing to move to.
    for (const auto& [key, cue] : {std::pair{SDL_SCANCODE_UP, ""},
                                   {SDL_SCANCODE_DOWN, "move"},
                                   {SDL_SCANCODE_DOWN, "move"},
                                   {SDL_SCANCODE_LEFT, ""},
                                   {SDL_SCANCODE_RIGHT, "move"},
                                   {SDL_SCANCODE_DOWN, "move"},
                                   {SDL_SCANCODE_UP, ""},
                                   {SDL_SCANCODE_DOWN, "move"},
                                   {SDL_SCANCODE_RETURN, "accept"}}) {
        bench.Type(key);
        EXPECT_EQ(Heard(), cue) << SDL_GetScancodeName(key);
    }

    // Due after 2.5 frames, the sound is silent in the first two, plays in the third and doesn't
    // come again in the fourth.
    form.hidden.m_EventScheduler.AddEventSound("move", 2.5f * PanelBench::FrameSeconds, GuiEventType::Append);
    for (const char* cue : {"", "", "move", ""}) {
        bench.Run();
        EXPECT_EQ(Heard(), cue);
    }
}

} // namespace
