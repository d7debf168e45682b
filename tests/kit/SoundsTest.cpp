/*
 * Waves are rendered from text and measured by their zero crossings and peaks, while banks of cues
 * are baked whole to see which references hold. Render bypasses the baker and returns one signal
 * per channel; Part cuts out a stretch of seconds for the measurements. The later tests go through
 * BakeTexts and ComplaintAbout, since cues are looked up across several files.
 */
#include "kit/BakerBench.h"
#include "kit/sounds/Wave.h"

#include <gtest/gtest.h>

namespace {

const std::string Beep = "wave beep length=0.1\n    tone pitch=440\n";

std::vector<kit::Signal> Render(const std::string& text) {
    const auto lines = kit::ReadIndentedSource(text);
    kit::Instruments instruments;
    // The wave is the last top-level entry. Anything before it must be a single instrument, which
    // is known as pipe whatever its text calls it.
    if (lines.size() > 1)
        instruments["pipe"] = kit::ReadInstrument(lines.front());
    return kit::RenderWave(lines.back(), instruments, 0);
}

kit::Signal Part(const kit::Signal& signal, double from, double to) {
    return {signal.begin() + kit::SamplesIn(from), signal.begin() + kit::SamplesIn(to)};
}

// A plain tone crosses zero upwards once in each cycle, so the count over a stretch of time gives
// its pitch.
int RisingCrossings(const kit::Signal& signal) {
    int count = 0;
    for (size_t i = 1; i < signal.size(); ++i)
        count += signal[i - 1] < 0 && signal[i] >= 0;
    return count;
}

} // namespace

TEST(Sounds, NotesHaveTheirPitchTimeAndPlace) {
    const auto wave = Render("instrument pipe\n    tone ratio=1 attack=0.01 hold=0.98\n"
                             "wave tune length=5 stereo peak=-6\n    play pipe A4 - Bb3 Fs5 pan=-1\n");
    // Each note lasts a second, and the dash is a rest. The half second in the middle avoids the
    // attack and the end of the note; doubling its crossings gives cycles per second.
    for (const auto& [start, pitch] : {std::pair{0, 440}, {1, 0}, {2, 233}, {3, 740}})
        EXPECT_NEAR(2 * RisingCrossings(Part(wave[0], start + 0.2, start + 0.7)), pitch, 2) << start;
    // A peak of -6 decibels is 10 to the power of -6/20, about 0.5. With pan=-1 the second channel
    // stays silent.
    EXPECT_NEAR(kit::Peak(wave[0]), 0.5, 0.01);
    EXPECT_LT(kit::Peak(wave[1]), 1e-6);
}

TEST(Sounds, WhatOutlastsALoopComesInAtItsBeginning) {
    const auto wave = Render("wave ring length=1 loop\n    tone pitch=100 hold=0.5 at=0.75\n")[0];
    // The tone runs from 0.75 to 1.25, so its last quarter of a second wraps to the beginning:
    // 0.25 * 100 = 25 cycles. From 0.3 to 0.7 there must be exact silence.
    EXPECT_NEAR(RisingCrossings(Part(wave, 0, 0.5)), 25, 1);
    EXPECT_EQ(kit::Peak(Part(wave, 0.3, 0.7)), 0);
}

TEST(Sounds, CuesOfTheSheetCanBeReferredTo) {
    SourceTexts sources = {{"sound/cuesheet.cues", ""},
                           {"sound/gui.bank", Beep + "cue click\n    sound beep\n"},
                           {"sound/soundsets/wader.bank", Beep + "cue groan\n    sound beep\n"},
                           {"noises.table", "columns Sound:cue\n0 - click\n"}};
    const kit::BakedFiles files = BakeTexts(sources);
    // The sheet lists the bank gui alone. The bank under soundsets still gets its waves baked, but
    // its cues can't be named in a table, as the added row shows.
    EXPECT_EQ(kit::ToText(files.at("sound/cuesheet.txt")), "1\ngui\n1\n0,click,0\n");
    EXPECT_TRUE(kit::ToText(files.at("sound/soundsets/wader/beep.ogg")).starts_with("OggS"));

    sources["noises.table"] += "1 - groan\n";
    EXPECT_TRUE(ComplaintAbout(sources).starts_with("noises.table:3:")) << ComplaintAbout(sources);
}

TEST(Sounds, ALineCanHaveACueACryOrWhatItsConversationsOwnBankHolds) {
    const auto bankWith = [](const std::string& cue) { return Beep + "cue " + cue + "\n    sound beep\n"; };
    // The line click finds its cue on the sheet, groan comes from a sound set, and the bare 1 in
    // the keeper conversation stands for keeper1 in the bank of the same name.
    EXPECT_EQ(
        ComplaintAbout({{"dialog.talk", ""},
                        {"sound/cuesheet.cues", ""},
                        {"sound/gui.bank", bankWith("click")},
                        {"sound/soundsets/wader.bank", bankWith("groan")},
                        {"sound/vo/kee/keeper.bank", bankWith("keeper1")},
                        {"wader.conversation", "say \"A\"\n  voice click\n  say \"B\"\n    voice groan\n"},
                        {"keeper.conversation", "say \"C\"\n  voice 1\n"}}),
        "accepted");
}

TEST(Sounds, MistakesNameTheirLine) {
    const std::pair<std::string, const char*> cases[] = {
        {"wave a\n    noise\n", "b.bank:1: a wave needs a length"},
        {"wave a length=1\n", "b.bank:1: the wave is silent"},
        {"wave a length=1\n    noise lwo=300\n", "b.bank:2: noise has no setting lwo"},
        {"wave a length=1\n    noise low=300,\n", "b.bank:2: low takes numbers from 10 to 20000"},
        {"wave a length=1\n    play harp A4\n", "b.bank:2: there is no instrument harp"},
        {"instrument i\n    tone ratio=1 decay=1\nwave a length=1\n    play i H4\n",
         "b.bank:4: H4 is no note"},
        {"cue c\n    sound boop\n", "b.bank:2: there is no wave boop"},
        {Beep + "cue c\n    sound beep range=9,2\n",
         "b.bank:4: range takes two numbers, the lower one first"},
        {Beep + "cue c\n    sound beep\n    change beep boop\n",
         "b.bank:5: the cue has no sound boop above this line"},
        {Beep + "cue click\n    sound beep\n", "b.bank:3: the cue click is also in a.bank"},
    };
    // The bank a.bank is there in every case, so that the last one can clash with its cue click.
    // Messages are compared in full.
    for (const auto& [bank, complaint] : cases)
        EXPECT_EQ(
            ComplaintAbout(
                {{"cuesheet.cues", ""}, {"a.bank", Beep + "cue click\n    sound beep\n"}, {"b.bank", bank}}),
            complaint);
}
