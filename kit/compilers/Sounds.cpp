// NAME.bank: a bank's waves and cues. NAME.cues: the cue sheet of the banks beside it. kit/sounds/README.md
// tells the form of both.

#include "kit/Parallel.h"
#include "kit/baker/Compiler.h"
#include "kit/formats/SoundBank.h"
#include "kit/sounds/Ogg.h"
#include "kit/sounds/Settings.h"
#include "kit/sounds/Wave.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace kit {

namespace {

constexpr std::string_view BankEnding = ".bank";
// Compared letter for letter, so "music" is refused.
constexpr std::string_view Categories[] = {"Music", "Dialog", "Effects", "ZGui", "VolumeSlider"};

// Names stand unquoted in descriptions and paths, and the game keeps 31 characters of them.
std::string CheckedName(const SourcePlace& place, const std::string& word) {
    constexpr size_t LongestName = 31;
    // Since names are lowered, two that differ only in case count as the same one and clash.
    const std::string name = LowerCase(word);
    if (name.empty() || name.size() > LongestName ||
        name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_") != name.npos)
        place.Fail("the name " + word + " isn't made of up to 31 letters, digits and underscores");
    return name;
}

// Settings are given in seconds, and a missing one counts as 0. The result is rounded to the
// nearest millisecond: 2.5 becomes 2500, and 0.0004 becomes 0.
uint32_t Milliseconds(const SoundSettings& settings, const std::string& name, double longestSeconds) {
    return static_cast<uint32_t>(std::lround(1000 * settings.Number(name, 0, 0, longestSeconds)));
}

// A bank's source, read but not yet rendered.
class BankSource {
public:
    explicit BankSource(const Source& source);

    SoundBank bank;
    // Runs parallel to bank.cues: the place at an index belongs to the cue at that index, which
    // CompileCueSheet relies on for its errors.
    std::vector<SourcePlace> cuePlaces;
    std::map<std::string, SourceLine> waves;
    Instruments instruments;

private:
    void ReadCategory(const SourceLine& line);
    void ReadCue(const SourceLine& block);
    BankSound ReadSound(const SourceLine& line) const;
    static BankTransition ReadTransition(const SourceLine& line, const BankCue& cue);

    // Applies to the sounds read from here on, until another category line replaces it.
    std::string m_category = "Effects";
};

BankSource::BankSource(const Source& source) {
    bank.name = CheckedName({source.path, 1}, std::filesystem::path(source.path).stem());
    const std::vector<SourceLine> lines = source.Lines();
    // Waves and instruments are gathered in a pass of their own, so that a cue may use a wave that
    // stands below it. The second pass keeps the order of the lines, because a category counts
    // only for the cues after it.
    for (const SourceLine& line : lines) {
        bool isNew = true;
        if (line.Word(0) == "wave")
            isNew = waves.emplace(CheckedName(line, WaveHead(line).name), line).second;
        else if (line.Word(0) == "instrument")
            isNew = instruments.emplace(line.Word(1), ReadInstrument(line)).second;
        if (!isNew)
            line.Fail("there is another " + line.Word(0) + " of this name");
    }
    for (const SourceLine& line : lines) {
        if (line.Word(0) == "category")
            ReadCategory(line);
        else if (line.Word(0) == "cue")
            ReadCue(line);
        else if (line.Word(0) != "wave" && line.Word(0) != "instrument")
            line.Fail("a bank has no " + line.Word(0));
    }
}

void BankSource::ReadCategory(const SourceLine& line) {
    line.EndsAfter(2);
    m_category = line.Word(1);
    if (!std::ranges::count(Categories, m_category))
        line.Fail("there is no category " + m_category);
}

// Reads the block from top to bottom. A change is checked against the sounds gathered so far, so
// it must stand below those it names. A cue without a sound is refused.
void BankSource::ReadCue(const SourceLine& block) {
    block.EndsAfter(2);
    BankCue cue{.name = CheckedName(block, block.Word(1))};
    if (std::ranges::count(bank.cues, cue.name, &BankCue::name))
        block.Fail("there is another cue of this name");
    for (const SourceLine& line : block.children) {
        if (line.Word(0) == "sound")
            cue.variations.push_back(ReadSound(line));
        else if (line.Word(0) == "change")
            cue.transitions.push_back(ReadTransition(line, cue));
        else
            line.Fail("a cue has no " + line.Word(0));
    }
    if (cue.variations.empty())
        block.Fail("the cue has no sound");
    // These two additions belong together; one without the other would shift the places against
    // the cues.
    bank.cues.push_back(std::move(cue));
    cuePlaces.push_back(block);
}

BankSound BankSource::ReadSound(const SourceLine& line) const {
    const SoundSettings settings(line, {"range", "repeat", "delay", "states"});
    settings.ExpectWords(1);
    const auto wave = waves.find(LowerCase(settings.Words()[0]));
    if (wave == waves.end())
        line.Fail("there is no wave " + settings.Words()[0]);
    // The map holds the wave's source line, so its head is parsed again here for the names of its
    // files and whether it loops.
    const WaveHead head(wave->second);

    BankSound sound{.name = head.name, .waves = head.FileNames(), .category = m_category};
    sound.repeatMilliseconds = Milliseconds(settings, "repeat", 3600);
    sound.delayMilliseconds = Milliseconds(settings, "delay", 3);
    // A sound that repeats is a loop to its source, which then brings it back when the listener returns.
    sound.loops = head.loops || sound.repeatMilliseconds != 0;
    // Accepts exactly two numbers, neither below 0 nor above the given limit. Equal ones pass: 5
    // and 20 or 5 and 5 are taken, 20 and 5 are not.
    const auto rising = [&](const std::string& name, double highest) {
        const std::vector<double> pair = settings.Numbers(name, 0, highest);
        if (pair.size() != 2 || pair[0] > pair[1])
            line.Fail(name + " takes two numbers, the lower one first");
        return std::pair(pair[0], pair[1]);
    };
    if (settings.Has("range")) {
        const auto [near, far] = rising("range", 10000);
        sound.range = {static_cast<float>(near), static_cast<float>(far)};
    }
    if (settings.Has("states"))
        std::tie(sound.lowestState, sound.highestState) = rising("states", UINT16_MAX);
    return sound;
}

BankTransition BankSource::ReadTransition(const SourceLine& line, const BankCue& cue) {
    const SoundSettings settings(line, {"via", "in", "out"});
    settings.ExpectWords(2);
    // An empty word or "-" stands for no sound and gives an empty name. Anything else must be a
    // sound of this cue.
    const auto piece = [&](const std::string& word) -> std::string {
        if (word.empty() || word == "-")
            return {};
        if (!std::ranges::count(cue.variations, LowerCase(word), &BankSound::name))
            line.Fail("the cue has no sound " + word + " above this line");
        return LowerCase(word);
    };
    return {piece(settings.Words()[0]), piece(settings.Words()[1]), piece(settings.Text("via")),
            Milliseconds(settings, "in", 60), Milliseconds(settings, "out", 60)};
}

} // namespace

// Renders each file of each wave, writes both descriptions of the bank, and then defines names
// according to the folder the bank lies in.
void CompileSoundBank(Job& job) {
    const BankSource source({job.Path(), job.Text()});
    struct Take {
        // Points into source.waves, which stays unchanged until the function ends.
        const SourceLine* block;
        int number;
        std::string file;
    };
    std::vector<Take> takes;
    for (const auto& [name, block] : source.waves) {
        // Counts the files within one wave: a wave with three files gives takes 0, 1 and 2 of the
        // same block, and the next wave starts at 0 again.
        int number = 0;
        for (const std::string& file : WaveHead(block).FileNames())
            takes.push_back({&block, number++, job.Name() + '/' + file + ".ogg"});
    }
    std::vector<Bytes> files(takes.size());
    // Each call fills only its own slot of a vector that already has its full size, so the calls
    // need no lock. The job is written to afterwards, in the order of the takes, whichever was
    // rendered first.
    ParallelFor(takes.size(), [&](size_t i) {
        files[i] = WriteOgg(RenderWave(*takes[i].block, source.instruments, takes[i].number));
    });
    for (size_t i = 0; i < takes.size(); ++i)
        job.Write(takes[i].file, files[i]);
    job.Write(job.Name() + "_xwb.txt", WriteWaveBank(source.bank));
    job.Write(job.Name() + "_xsb.txt", WriteSoundBank(source.bank));
    // Below "soundsets" the bank's own name is defined as well as its cues. Two folders below
    // "vo", as in vo/ben/bench.bank, the cue bench07 is defined as 07, and one that doesn't begin
    // with bench is passed over. Banks elsewhere get no definitions here.
    const std::filesystem::path folder = std::filesystem::path(job.Path()).parent_path();
    if (folder.filename() == "soundsets") {
        job.Define("soundset", job.Name());
        for (const BankCue& cry : source.bank.cues)
            job.Define("sound", cry.name);
    } else if (folder.parent_path().filename() == "vo") {
        // The lines of a conversation name these cues without its own name, which the game puts before them.
        for (const BankCue& spoken : source.bank.cues)
            if (spoken.name.starts_with(job.Name()))
                job.Define("sound", spoken.name.substr(job.Name().size()));
    }
}

// Gathers the banks of one folder into a single sheet. The source itself must be empty but for
// comments: only its name and its folder matter.
void CompileCueSheet(Job& job) {
    if (const auto lines = job.Lines(); !lines.empty())
        lines[0].Fail("a cue sheet's source holds nothing but comments");
    std::vector<SoundBank> banks;
    // Spans all the banks, since a cue's name may occur only once in the whole sheet; the file is
    // kept to name the other bank in the error.
    std::map<std::string, std::string> homes; // The file of each cue's bank.
    for (const Source& file : job.ReadAll(BankEnding)) {
        if (std::filesystem::path(file.path).parent_path() != std::filesystem::path(job.Path()).parent_path())
            continue;
        // The bank is read in full again, with all its checks, but none of its waves are rendered.
        const BankSource source(file);
        for (size_t i = 0; i < source.bank.cues.size(); ++i) {
            const std::string& cue = source.bank.cues[i].name;
            if (const auto [home, isNew] = homes.emplace(cue, file.path); !isNew)
                source.cuePlaces[i].Fail("the cue " + cue + " is also in " + home->second);
            job.Define("cue", cue);
            job.Define("sound", cue);
        }
        banks.push_back(source.bank);
    }
    // Holds both when there is no bank in the folder and when the banks there have only waves.
    if (homes.empty())
        job.Place().Fail("no bank beside the cue sheet has a cue");
    job.Write(job.Name() + ".txt", WriteCueSheet(banks));
}

} // namespace kit
