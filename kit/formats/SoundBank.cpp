/*
 * Writes the text files for sound banks, which refer to each other by number. Inventory walks the
 * cues of a bank and fixes the order of its sounds, categories and waves. WriteWaveBank and
 * WriteSoundBank each build it anew, so the numbers of the waves agree only if both get the same
 * bank. WriteCueSheet instead numbers the banks by their place in one sorted list, and a cue by
 * its place in its bank.
 */
#include "kit/formats/SoundBank.h"

#include <algorithm>
#include <iomanip>
#include <map>
#include <sstream>
#include <stdexcept>

namespace kit {

namespace {

constexpr int InTurn = 0, AtRandom = 3;
constexpr int Endless = 0xFFFF;
constexpr std::string_view MusicBank = "musicbank";
constexpr size_t MusicBankIndex = 54;

using Names = std::vector<std::string>;

void AddOnce(Names& names, const std::string& name) {
    if (!std::ranges::count(names, name))
        names.push_back(name);
}

// A name that isn't there would give the size of the list. The callers only ask for names that
// they have collected before.
size_t IndexOf(const Names& names, const std::string& name) {
    return std::ranges::find(names, name) - names.begin();
}

// What the sounds of a bank have, in the order of first use.
struct Inventory {
    explicit Inventory(const SoundBank& bank) {
        for (const auto& cue : bank.cues)
            for (const auto& sound : cue.variations) {
                // Sounds aren't merged, even under equal names: WriteCue counts one for each
                // variation. The pointers lead into the bank, which must outlive the inventory.
                sounds.push_back(&sound);
                AddOnce(categories, sound.category);
                for (const auto& wave : sound.waves)
                    AddOnce(waves, wave);
            }
    }

    std::vector<const BankSound*> sounds;
    Names categories, waves;
};

std::string Quoted(const std::string& name) {
    return '"' + name + '"';
}

void WriteSound(std::ostream& out, const BankSound& sound, const std::string& bank,
                const Inventory& inventory) {
    // The game hears a sound this much farther than its description says.
    constexpr float RangeMargin = 1.25f;
    out << Quoted(sound.name) << " (" << IndexOf(inventory.categories, sound.category) << ") "
        << sound.range.has_value() << " 0 " << sound.volume << " 0 0 0 " << sound.boosted << " 0 0\n";
    // This line is there only if the flag above is 1. A far distance of 50 is written as 40, which
    // the margin of 1.25 brings back to 50.
    if (sound.range)
        out << "3D 0 0 0 0 " << sound.range->near << ' ' << sound.range->far / RangeMargin << " 0 "
            << sound.range->rollOff << " 0 0\n";
    out << "PL " << (sound.loops ? Endless : 0) << " 0 " << AtRandom << " 0 0 0 0 "
        << sound.repeatMilliseconds << ' ' << sound.delayMilliseconds << '\n';
    // The game knows this line by its length.
    out << std::setw(3) << sound.waves.size() << '\n';
    for (const auto& wave : sound.waves)
        out << Quoted(bank) << ' ' << Quoted(wave) << ' ' << IndexOf(inventory.waves, wave) << " 0\n";
}

// The counter runs on through all cues of the bank and must follow the order of Inventory: after a
// first cue with two variations, the second begins at 2.
void WriteCue(std::ostream& out, const BankCue& cue, size_t& nextSound) {
    out << Quoted(cue.name) << ' ' << InTurn << ' ' << !cue.transitions.empty() << " 0 0\n";
    out << cue.variations.size() << '\n';
    for (const auto& sound : cue.variations)
        out << Quoted(sound.name) << ' ' << nextSound++ << ' ' << sound.highestState << ' '
            << sound.lowestState << '\n';
    // The flag in the cue's first line is 0 in this case, and no count follows.
    if (cue.transitions.empty())
        return;
    const auto piece = [](const std::string& name) { return Quoted(name.empty() ? "-" : name); };
    out << cue.transitions.size() << '\n';
    // Without a via piece the transition is a crossfade, and "-" takes the place of its name.
    for (const auto& [from, to, via, fadeIn, fadeOut] : cue.transitions)
        out << piece(from) << ' ' << piece(to) << ' ' << piece(via) << (via.empty() ? " Crossfade" : " Sound")
            << " 0 0 " << fadeIn << ' ' << fadeOut << '\n';
}

Names SortedBankNames(const std::vector<SoundBank>& banks) {
    Names names;
    for (const auto& bank : banks)
        names.push_back(LowerCase(bank.name));
    // Counts the banks that sort before the music bank, which is also its index without any
    // fillers.
    const size_t before = std::ranges::count_if(names, [](const auto& name) { return name < MusicBank; });
    if (std::ranges::count(names, MusicBank)) {
        if (before > MusicBankIndex)
            throw std::invalid_argument("more than 54 banks come before the music bank in the alphabet");
        // With 40 banks before it, 14 fillers "-40" to "-53" bring the music bank to index 54.
        // They sort before it because '-' precedes the letters. With exactly 54 none are needed.
        for (size_t i = before; i < MusicBankIndex; ++i)
            names.push_back("-" + std::to_string(i));
    }
    std::ranges::sort(names);
    return names;
}

} // namespace

Bytes WriteWaveBank(const SoundBank& bank) {
    const Names waves = Inventory(bank).waves;
    std::ostringstream out;
    out << Quoted(bank.name) << "\n0\n" << waves.size() << '\n';
    for (size_t i = 0; i < waves.size(); ++i)
        out << i << ' ' << waves[i] << ".wav 0 0 0\n";
    return ToBytes(out.str());
}

Bytes WriteSoundBank(const SoundBank& bank) {
    const Inventory inventory(bank);
    std::ostringstream out;
    out << Quoted(bank.name) << '\n' << inventory.categories.size() << '\n';
    for (const auto& category : inventory.categories)
        out << Quoted(category) << '\n';
    out << inventory.sounds.size() << '\n';
    for (const BankSound* sound : inventory.sounds)
        WriteSound(out, *sound, bank.name, inventory);
    out << bank.cues.size() << '\n';
    size_t nextSound = 0;
    for (const auto& cue : bank.cues)
        WriteCue(out, cue, nextSound);
    return ToBytes(out.str());
}

Bytes WriteCueSheet(const std::vector<SoundBank>& banks) {
    const Names names = SortedBankNames(banks);
    // Banks may share a cue's name, and a multimap keeps both lines. The key is in lower case,
    // while the line keeps the name as it was given.
    std::multimap<std::string, std::string> lines; // sorted by the cue's name
    // The bank's number is its place among the sorted names, fillers included, and not its place
    // in the argument.
    for (const auto& bank : banks)
        for (size_t i = 0; i < bank.cues.size(); ++i)
            lines.emplace(LowerCase(bank.cues[i].name), std::to_string(IndexOf(names, LowerCase(bank.name))) +
                                                            ',' + bank.cues[i].name + ',' +
                                                            std::to_string(i));
    std::ostringstream out;
    out << names.size() << '\n';
    for (const auto& name : names)
        out << name << '\n';
    out << lines.size() << '\n';
    for (const auto& [name, line] : lines)
        out << line << '\n';
    return ToBytes(out.str());
}

} // namespace kit
