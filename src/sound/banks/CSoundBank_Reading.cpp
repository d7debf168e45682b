// The description of a sound bank: its name, then its categories, sounds and cues, each behind their count.

#include "sound/CExoSound.h"
#include "sound/banks/BankText.h"

namespace {

// A mode above this one chooses at random.
constexpr int32_t LastOrderedMode = 2;
// The options of a sound end at the first line of this length, which holds the number of its waves.
constexpr size_t WaveCountLength = 3;

// Compares the whole name without regard to case, so "music" and "MUSIC" both give Music. A name
// that isn't in the table gives None, and ReadCategories asks for the level of that group like for
// the others.
VolumeGroup GroupOf(const std::string& category) {
    constexpr std::pair<const char*, VolumeGroup> Groups[] = {
        {"Music", VolumeGroup::Music},     {"Dialog", VolumeGroup::Dialog},
        {"Effects", VolumeGroup::Effects}, {"Peffects", VolumeGroup::Effects},
        {"ZGui", VolumeGroup::Effects},    {"VolumeSlider", VolumeGroup::Slider},
    };
    for (const auto& [name, group] : Groups)
        if (_stricmp(name, category.c_str()) == 0)
            return group;
    return VolumeGroup::None;
}

// The limit is far beyond silence and full volume, and keeps sums of volumes from overflowing.
Attenuation ReadVolumeOffset(BankLine& line) {
    constexpr Attenuation Limit = 1'000'000;
    return std::clamp(line.Integer(), -Limit, Limit);
}

// The index stands between brackets of any kind.
int32_t ReadCategoryIndex(BankLine& line) {
    // The first and last characters are cut off whatever they are: "[12]" has four characters, and
    // the two from position 1 give 12. A word of two characters or fewer has nothing between its
    // brackets and gives 0.
    const std::string_view word = line.Word();
    return word.size() > 2 ? BankLine::ToInteger(word.substr(1, word.size() - 2)) : 0;
}

// The fields have no names in the text and are known by their order, so each Skip counts: one too
// many or too few shifts all the fields after it.
void ReadSoundSettings(BankLine& line, _PCSoundSound& sound) {
    sound.positional = line.Word().starts_with('1');
    line.Skip(1);
    sound.volume = ReadVolumeOffset(line);
    // Two offsets add up to the volume. Each is clamped by itself to 1,000,000 either way, so the
    // sum stays within 2,000,000.
    sound.volume += ReadVolumeOffset(line);
    line.Skip(2);
    sound.boosted = line.Word().starts_with('1');
}

void Read3DOption(BankLine& line, _PCSoundSound& sound, bool voiceOver) {
    constexpr float RangeMargin = 1.25f;
    constexpr Attenuation SpeechWithoutPosition = -250;
    line.Skip(4);
    sound.minDistance = line.Float();
    // The distance in the description is stretched by a quarter: 40 becomes 50.
    sound.maxDistance = line.Float() * RangeMargin;
    line.Skip(1);
    sound.rollOff = line.Float();
    // Replaces the flag that ReadSoundSettings took from the sound's first line, so the options
    // have to be read after it. Speech loses its position here and is lowered by 250 instead, but
    // not below Silence: a volume of -100 becomes -350.
    sound.positional = !voiceOver;
    if (voiceOver)
        sound.volume = std::max(sound.volume + SpeechWithoutPosition, Silence);
}

// In speech a delay of exactly 333 becomes 320. Beyond that just the delays above 3000 change:
// 3001 becomes 2800, while 3000 itself stays.
uint32_t AdjustStartDelay(uint32_t delay, bool voiceOver) {
    constexpr uint32_t Longest = 3000, InsteadOfLonger = 2800;
    constexpr uint32_t UsualForSpeech = 333, InsteadForSpeech = 320;
    if (voiceOver && delay == UsualForSpeech)
        return InsteadForSpeech;
    return delay > Longest ? InsteadOfLonger : delay;
}

void ReadPlayOption(BankLine& line, _PCSoundSound& sound, bool voiceOver) {
    const uint32_t loopCount = line.Integer();
    // A count that is already there stays. As the "LO" option assigns without asking, its count
    // wins over this one in either order, unless it is 0.
    if (sound.loopCount == 0)
        sound.loopCount = loopCount;
    line.Skip(1);
    // Modes up to 2 go in order, and from 3 on the choice is random.
    sound.waveChoice.random = line.Integer() > LastOrderedMode;
    sound.slowModePitch = line.Integer();
    line.Skip(3);
    sound.repeatInterval = line.Integer();
    sound.startDelay = AdjustStartDelay(line.Integer(), voiceOver);
}

// Descriptions have further options, which playback doesn't use.
void ReadOption(BankLine line, _PCSoundSound& sound, bool voiceOver) {
    // The start of the word decides. The line is this function's own copy, and taking the word
    // moves it on, so the readers below begin with the first field after the option's name.
    const std::string_view option = line.Word();
    if (option.starts_with('3'))
        Read3DOption(line, sound, voiceOver);
    else if (option.starts_with("LO"))
        sound.loopCount = line.Integer();
    else if (option.starts_with("PL"))
        ReadPlayOption(line, sound, voiceOver);
}

_PCSoundVariation ReadVariation(BankLine line, std::vector<_PCSoundSound>& sounds) {
    _PCSoundVariation variation{.name = line.Name()};
    // Unsigned on purpose of the check below: -1 turns into 4294967295, fails the comparison like
    // other numbers past the end, and leaves the variation without a sound.
    const uint32_t sound = line.Integer();
    // Points into the vector, so the sounds must all be there before the first cue is read. Adding
    // one later could move them and leave the pointer dangling.
    variation.sound = sound < sounds.size() ? &sounds[sound] : nullptr;
    variation.highestState = line.Integer();
    variation.lowestState = line.Integer();
    return variation;
}

_PCSoundTransition ReadTransition(BankLine line, const std::vector<_PCSoundVariation>& variations) {
    const std::string from = line.Name(), to = line.Name(), via = line.Name();
    _PCSoundTransition transition;
    // Turns names into positions in the cue's list, which must be complete by now. With variations
    // "a", "b" and "c", the line "a", "c", "b" gives from 0, to 2 and via 1. A name without a
    // match leaves the default of its field.
    for (int32_t i = 0; i < std::ssize(variations); ++i) {
        if (variations[i].name == from)
            transition.from = i;
        else if (variations[i].name == to)
            transition.to = i;
        else if (variations[i].name == via)
            transition.via = i;
    }
    line.Skip(3); // The kind ("Crossfade", "Sound") follows from the via piece and the times.
    transition.fadeInTime = line.Integer();
    transition.fadeOutTime = line.Integer();
    return transition;
}

// Gives the cue's name.
std::string ReadCue(BankText& text, CSoundCueBank& entry, std::vector<_PCSoundSound>& sounds) {
    BankLine line = text.NextLine();
    const std::string name = line.Name();
    entry.variationChoice.random = line.Integer() > LastOrderedMode;
    const bool hasTransitions = line.Integer() != 0;
    for (uint32_t left = text.Count(); left > 0; --left)
        entry.variations.push_back(ReadVariation(text.NextLine(), sounds));
    // The second count is asked for only if the cue announced transitions. Without that check the
    // next cue's line would be taken for it.
    for (uint32_t left = hasTransitions ? text.Count() : 0; left > 0; --left)
        entry.transitions.push_back(ReadTransition(text.NextLine(), entry.variations));
    return name;
}

} // namespace

// Has to run before ReadSounds, which checks the category of each sound against this list. The
// attenuation starts from the volume level that is set at this moment.
void CSoundBank::ReadCategories(BankText& text) {
    m_categories.resize(text.Count());
    for (_PCSoundCategory& category : m_categories) {
        category.group = GroupOf(text.NextLine().Name());
        category.attenuation = AttenuationOf(g_pExoSound->GetLevel(category.group));
    }
}

uint32_t CSoundBank::ValidCategory(int32_t index) const {
    if (index >= 0 && index < std::ssize(m_categories))
        return index;
    // An index outside the list falls back to the first category of the Effects group: with Music,
    // Effects and Dialog, index 7 gives 1. If there is no such category the result is 0, even for
    // an empty list.
    const auto effects = std::ranges::find(m_categories, VolumeGroup::Effects, &_PCSoundCategory::group);
    return effects == m_categories.end() ? 0 : static_cast<uint32_t>(effects - m_categories.begin());
}

// A sound takes one line of settings, then its options, then the line with the number of its
// waves, then one line per wave. A text that fails ends both loops, whatever the count promised.
void CSoundBank::ReadSounds(BankText& text, bool voiceOver) {
    for (uint32_t left = text.Count(); left > 0 && text.Ok(); --left) {
        _PCSoundSound& sound = m_sounds.emplace_back();
        BankLine line = text.NextLine();
        // Read only to get past it: the cues refer to sounds by position.
        line.Name();
        sound.category = ValidCategory(ReadCategoryIndex(line));
        ReadSoundSettings(line, sound);
        // The line that ends the options is already taken when the loop stops, so CountIn gets
        // that line instead of reading another.
        for (line = text.NextLine(); text.Ok() && line.Left() != WaveCountLength; line = text.NextLine())
            ReadOption(line, sound, voiceOver);
        sound.waves.resize(text.CountIn(line));
        ReadWaveRefs(text, sound);
    }
}

void CSoundBank::ReadWaveRefs(BankText& text, _PCSoundSound& sound) {
    for (_PCSoundWaveRef& reference : sound.waves) {
        BankLine line = text.NextLine();
        const std::string bankName = line.Name();
        // A bank outside the cue sheet takes its waves from the wave bank it was made with, and
        // the name in the text is passed over. A bank in the sheet looks the wave bank up by name,
        // and the reference stays null if there is none.
        CWaveBank* bank =
            m_nCueSheetIndex == NotInCueSheet ? &m_waveBank : g_pExoSound->FindWaveBank(bankName.c_str());
        reference.bank = bank ? &bank->GetContents() : nullptr;
        line.Name();
        reference.index = line.Integer();
    }
}

void CSoundBank::ReadCues(BankText& text) {
    const uint32_t count = text.Count();
    for (uint32_t index = 0; index < count && text.Ok(); ++index) {
        if (m_nCueSheetIndex == NotInCueSheet) {
            // The entry is allocated by itself, so its address stays the same when m_ownEntries
            // grows. AddCue gets that address.
            CSoundCueBank& entry = *m_ownEntries.emplace_back(std::make_unique<CSoundCueBank>());
            entry.cueIndex = index;
            entry.name = ReadCue(text, entry, m_sounds).c_str();
            AddCue(&entry);
        } else {
            // A cue that the sheet doesn't list can't be asked for, and is passed over.
            CSoundCueBank unlisted;
            // The position in the description is the cue's index in the sheet. The lines are read
            // even without an entry, since the next cue begins after them.
            CSoundCueBank* entry = GetCue(index);
            ReadCue(text, entry ? *entry : unlisted, m_sounds);
        }
    }
}
