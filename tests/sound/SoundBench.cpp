/*
 * Writes the banks, cue sheet and tone waves that the engine loads in these tests. One list yields
 * both the listed banks and the cue sheet, so the two agree; speech and sound sets are written
 * separately and stay off the sheet. Each wave file is made from its own name. Everything is on
 * disk when the constructor ends, so a derived fixture can start the engine in its own.
 */
#include "sound/SoundBench.h"

#include "kit/sounds/Signals.h"
#include "support/MountFolder.h"

namespace {

using kit::BankSound;

// The game decodes by content, whatever the extension, so the tones need no encoder. The sample's tests play
// Ogg.
kit::Bytes ToneFile(const std::string& wave, bool stereo) {
    // A name other than low and middle gives the high tone.
    kit::Signal tone = kit::Sine({{wave == "low"      ? Low
                                   : wave == "middle" ? Middle
                                                      : High}},
                                 kit::SamplesIn(1));
    kit::Amplify(tone, {{ToneAmplitude}});
    return kit::WriteWav(std::vector(stereo ? 2 : 1, tone));
}

// Both ends of the state range are equal, so the piece answers to one state alone. It takes the
// name of its wave, and the transitions refer to it by that.
BankSound Piece(const char* wave, int state, bool loops) {
    return {.name = wave,
            .waves = {wave},
            .category = "Music",
            .loops = loops,
            .lowestState = state,
            .highestState = state};
}

std::vector<kit::SoundBank> ListedBanks() {
    const BankSound::Range range{2, 20};
    return {
        {"GUI",
         {{"click", {{.waves = {"high"}, .category = "ZGui"}}},
          {"hum", {{.waves = {"low"}, .loops = true}}}}},
        {"world",
         {{"torch", {{.waves = {"middle"}, .range = range, .loops = true}}},
          {"knock", {{.waves = {"high"}, .range = range}}}}},
        {"flat",
         {{"drone", {{.waves = {"low"}, .loops = true}}},
          {"chime", {{.waves = {"high"}}}},
          {"late", {{.waves = {"middle"}, .delayMilliseconds = 500}}},
          {"gull", {{.waves = {"high"}, .loops = true, .repeatMilliseconds = 4000}}},
          {"either", {{.waves = {"low"}}, {.waves = {"high"}, .volume = -2000, .boosted = true}}},
          {"scene", {{.waves = {"middle"}}}}}},
        {"MusicBank",
         {{"music",
           {Piece("low", 1, true), Piece("high", 2, true), Piece("middle", 3, false)},
           {{.from = "low", .to = "high", .via = "middle"},
            {.from = "high", .to = "low", .fadeInMilliseconds = 1000, .fadeOutMilliseconds = 1000},
            {.from = "low", .fadeOutMilliseconds = 500}}}}},
    };
}

} // namespace

SoundBench::SoundBench(bool byHand)
    : Listening(byHand) {
    const std::vector<kit::SoundBank> banks = ListedBanks();
    for (const kit::SoundBank& bank : banks)
        WriteBank("sound/", bank);
    data.Write("sound/cuesheet.txt", kit::WriteCueSheet(banks));
    WriteBank("sound/vo/tev/", {"teveth",
                                {{"teveth01", {{.waves = {"low"}, .category = "Dialog"}}},
                                 {"teveth01f", {{.waves = {"high"}, .category = "Dialog"}}}}});
    for (const char* name : {"wader", "eel"})
        WriteBank("sound/soundsets/",
                  {name, {{"groan", {{.waves = {"low"}, .range = BankSound::Range{2, 20}}}}}});
}

// Files take the bank's name in lower case: MusicBank becomes sound/musicbank_xwb.txt, and its
// waves lie in sound/musicbank.
void SoundBench::WriteBank(const std::string& folder, const kit::SoundBank& bank) {
    const std::string path = folder + kit::LowerCase(bank.name);
    data.Write(path + "_xwb.txt", kit::WriteWaveBank(bank));
    data.Write(path + "_xsb.txt", kit::WriteSoundBank(bank));
    // Cues of one bank may share a wave, whose file is then written again. They must agree on
    // whether they have a range, since the last one written decides between mono and stereo.
    for (const kit::BankCue& cue : bank.cues)
        for (const BankSound& sound : cue.variations)
            data.Write(path + '/' + sound.waves[0] + ".ogg", ToneFile(sound.waves[0], !sound.range));
}

void SoundBench::MoveIntoArchive() {
    // Mounting has to come first, since the archive is filled from the folder that the next line
    // removes.
    MountFolder(data.Path() / "sound", data);
    std::filesystem::remove_all(data.Path() / "sound");
}
