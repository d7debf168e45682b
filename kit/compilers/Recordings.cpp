/*
 * Gives a conversation's lines their murmurs: each one becomes an ogg and a lip file, and together
 * they fill one sound bank. The constructor gathers the voices from the .voices files, Add renders
 * a line and keeps it under a numbered name, and Write puts out all that was kept. Write sees only
 * what Add has stored by then, so it belongs after the last Add.
 */
#include "kit/compilers/Recordings.h"

#include "kit/Parallel.h"
#include "kit/formats/SoundBank.h"
#include "kit/sounds/Ogg.h"

#include <algorithm>

namespace kit {

Recordings::Recordings(Job& job)
    : m_job(job) {
    for (const Source& source : job.ReadAll(".voices")) {
        for (const SourceLine& line : source.Lines()) {
            Voice voice(line);
            if (FindVoice(voice.name))
                line.Fail("there is another voice of this name");
            m_voices.push_back(std::move(voice));
        }
    }
}

const Voice* Recordings::FindVoice(const std::string& name) const {
    // Only the wanted name is lowered here, so a match relies on voices that hold theirs in lower
    // case.
    const auto found = std::ranges::find(m_voices, LowerCase(name), &Voice::name);
    return found == m_voices.end() ? nullptr : &*found;
}

// The game looks for a line's cue and its lips under the conversation's name with the line's behind it.
std::string Recordings::Add(const Voice& voice, const std::string& words) {
    constexpr size_t LongestResourceName = 16;
    Murmur murmur = RenderMurmur(voice, words);
    if (murmur.sound.empty())
        return {};
    // A murmur without sound has returned by now and uses up no number. A conversation's name of
    // 14 letters leaves room for two digits: recordings 0 to 99 fit, and number 100 fails.
    const std::string line = std::to_string(m_lines.size());
    if (m_job.Name().size() + line.size() > LongestResourceName)
        m_job.Place().Fail(
            "the file's name leaves no room for the numbers of its recordings: together they may "
            "have 16 characters");
    m_lines[m_job.Name() + line] = std::move(murmur);
    return line;
}

void Recordings::Write() const {
    constexpr size_t FolderLetters = 3;
    if (m_lines.empty())
        return;
    const std::string path = "sound/vo/" + m_job.Name().substr(0, FolderLetters) + "/" + m_job.Name();
    SoundBank bank{.name = m_job.Name()};
    // The map sorts its names as text, so the cue bench10 comes before bench2. Both bank files are
    // written from this one order.
    for (const auto& [name, murmur] : m_lines)
        bank.cues.push_back(
            {.name = name, .variations = {{.name = name, .waves = {name}, .category = "Dialog"}}});
    m_job.WriteAt(path + "_xwb.txt", WriteWaveBank(bank));
    m_job.WriteAt(path + "_xsb.txt", WriteSoundBank(bank));

    std::vector<Bytes> sounds(bank.cues.size());
    ParallelFor(sounds.size(), [&](size_t index) {
        sounds[index] = WriteOgg({&m_lines.at(bank.cues[index].name).sound, 1});
    });
    for (size_t index = 0; index < sounds.size(); ++index) {
        const std::string& name = bank.cues[index].name;
        const Murmur& murmur = m_lines.at(name);
        const float milliseconds =
            1000.0f * static_cast<float>(murmur.lips.size()) / Murmur::LipFramesPerSecond;
        m_job.Write(name + ".lip", WriteLip({.milliseconds = milliseconds}, murmur.lips));
        m_job.WriteAt(path + "/" + name + ".ogg", sounds[index]);
    }
}

} // namespace kit
