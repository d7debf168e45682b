/*
 * Keeps the options and the minigame's progress in memory and moves them to and from the settings
 * file. LoadFromDisk starts from the defaults, takes the damage factors from a table and lays the
 * stored values over the rest; SaveToDisk writes back the lasting part. The setters for progress
 * save at once, while plain options wait for somebody to save them. Each difficulty is held twice,
 * as the level in force and the level to save, which keeps Master out of the file.
 */
#include "game/app/CGameOptions.h"

#include "core/base/CExoBase.h"
#include "core/base/SettingsSerializer.h"
#include "core/formats/C2DA.h"
#include "core/formats/CTlkTable.h"
#include "game/app/Editions.h"

#include <algorithm>
#include <span>

namespace {

constexpr int Loudest = 100;
constexpr int FullBrightness = 100;
constexpr int MissionCount = 32;

// Loading and saving both walk this table, so a volume added here is read and written under the
// same key.
constexpr struct {
    const char* key;
    int CGameOptions::*volume;
} Volumes[] = {
    {"SoundFXVolume", &CGameOptions::m_nSoundFXVolume},
    {"MusicVolume", &CGameOptions::m_nMusicVolume},
    {"MovieVolume", &CGameOptions::m_nMovieVolume},
    {"VoiceVolume", &CGameOptions::m_nVoiceVolume},
};

// The value that the option has stands in for a missing key.
template <class T>
void Read(const char* section, const char* key, T& option, T highest) {
    const int stored = SettingsSerializer::GetSetting(section, key, static_cast<int>(option));
    // With a highest value of 100, a stored 150 becomes 100 and -5 becomes 0. For a bool the
    // highest is 1, so a stored 7 reads as true. The limit also keeps enums within their named
    // values.
    option = static_cast<T>(std::clamp(stored, 0, static_cast<int>(highest)));
}

template <class T>
void Write(const char* section, const char* key, T option) {
    SettingsSerializer::WriteSetting(section, key, static_cast<int>(option));
}

// Unlike Read, this asks that the fallback not be written back, and it sets no limits to the
// value.
int Peek(const char* section, const char* key, int fallback) {
    return SettingsSerializer::GetSetting(section, key, fallback, false, /* noWriteBack */ true);
}

// The index is added to the name, as in "Unlocked0" and "Unlocked1". A missing key gives None, so
// an empty place and one never written look the same.
void ReadMinigameList(const char* name, std::span<int> values) {
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = Peek("Minigame", (name + std::to_string(i)).c_str(), CGameOptions::None);
}

void WriteMinigameList(const char* name, std::span<const int> values) {
    for (size_t i = 0; i < values.size(); ++i)
        Write("Minigame", (name + std::to_string(i)).c_str(), values[i]);
}

// The missions are bits of a 32-bit number, and shifting by a negative count or by 32 and more is
// undefined. Test with this before any shift.
bool IsMission(int mission) {
    return mission >= 0 && mission < MissionCount;
}

} // namespace

CGameOptions::CGameOptions() {
    // These arrays have no initial values of their own, and 0 would pass for a real weapon or
    // score.
    m_aUnlockedWeapons.fill(None);
    m_aSpecials.fill(None);
    m_aHighScores.fill(None);
    SetControllerType(0);
    ResetButtonMaps();
}

void CGameOptions::SetDefaults() {
    // The assignment below replaces the whole object. The factors come from a table and aren't the
    // player's choice, so they are carried over instead of falling back to 1.
    const auto factors = m_aFactors;
    *this = CGameOptions();
    m_aFactors = factors;
}

void CGameOptions::LoadFromDisk() {
    // This has to come first, as Read falls back on whatever value the option holds at that
    // moment.
    SetDefaults();
    LoadFactors();

    for (const auto& [key, volume] : Volumes)
        Read("Sound", key, this->*volume, Loudest);

    Read("Difficulty", "Combat", m_combat.inForce, uint32_t{Difficulty::Count - 1});
    Read("Difficulty", "Minigame", m_minigame.inForce, uint32_t{Difficulty::Count - 1});
    // Read fills only the level in force. Without these calls the saved level would stay Normal,
    // and the next SaveToDisk would overwrite the player's choice of, say, Hard.
    SetCombatDifficulty(m_combat.inForce);
    SetMinigameDifficulty(m_minigame.inForce);

    if (IsGoreAllowed())
        Read("Feedback", "Gore", m_bGore, true);
    Read("Feedback", "Subtitles", m_eSubtitles, SubtitleMode::NoReplies);
    // Without sound the subtitles have to carry all speech, so this overrides the stored mode and
    // must follow its reading.
    if (SettingsSerializer::GetSetting("Sound", "NoSound", 0))
        m_eSubtitles = SubtitleMode::All;
    Read("Feedback", "MiniMapMode", m_eMiniMapMode, MiniMapMode::Large);
    Read("Feedback", "Labels", m_eFloatyMode, FloatyMode::CombatArea);
    Read("Feedback", "ShowTutorials", m_bShowTutorials, true);
    Read("Feedback", "Rumble", m_bRumble, true);

    m_fGamma = GammaOfBrightness(SettingsSerializer::GetSetting("Render", "Brightness", DefaultBrightness));
    m_nShellChapter = std::max(SettingsSerializer::GetSetting("Game", "ShellChapter", m_nShellChapter), 1);
    m_bSaveGameSortAscending = Peek("Game", "SaveGameSortAscending", 0);

    // The bits pass through a signed int and back, which keeps mission 31 although the stored
    // number is then negative.
    m_nFinishedMissions = static_cast<uint32_t>(Peek("Minigame", "MGStatus", 0));
    ReadMinigameList("Unlocked", m_aUnlockedWeapons);
    ReadMinigameList("Special", m_aSpecials);
    ReadMinigameList("HighScore", m_aHighScores);
}

void CGameOptions::SaveToDisk() const {
    // In these editions changes last only until the program ends, also those made by the setters
    // for progress.
    if (Kiosk || CoverMount)
        return;
    for (const auto& [key, volume] : Volumes)
        Write("Sound", key, this->*volume);

    // The saved level is written and not the one in force, which may be Master.
    Write("Difficulty", "Combat", m_combat.saved);
    Write("Difficulty", "Minigame", m_minigame.saved);

    if (IsGoreAllowed())
        Write("Feedback", "Gore", m_bGore);
    Write("Feedback", "Subtitles", m_eSubtitles);
    Write("Feedback", "MiniMapMode", m_eMiniMapMode);
    Write("Feedback", "Labels", m_eFloatyMode);
    Write("Feedback", "ShowTutorials", m_bShowTutorials);
    Write("Feedback", "Rumble", m_bRumble);
    Write("Game", "ShellChapter", m_nShellChapter);

    Write("Minigame", "MGStatus", m_nFinishedMissions);
    WriteMinigameList("Unlocked", m_aUnlockedWeapons);
    WriteMinigameList("Special", m_aSpecials);
    WriteMinigameList("HighScore", m_aHighScores);
}

void CGameOptions::LoadFactors() {
    C2DA table("diffmodify");
    table.Load2DArray();
    const auto factor = [&](int row, const char* column) {
        float value;
        // An entry that can't be read leaves the damage unchanged.
        return table.GetFLOATEntry(row, column, &value) ? value : 1.0f;
    };
    // The row number is the difficulty level, so the table's rows must keep the order of the
    // levels, 0 to 4.
    for (int row = 0; row < std::ssize(m_aFactors); ++row)
        m_aFactors[row] = {factor(row, "DamageToPC"), factor(row, "DamageFromPC"), factor(row, "Minigame")};
}

// A level of 7 becomes 4. After Hard, setting Master leaves 3 in force and 2 saved, and
// LeaveMasterDifficulty then goes back to 2.
void CGameOptions::Level::Set(uint32_t level) {
    inForce = std::min<uint32_t>(level, Difficulty::Count - 1);
    if (inForce != Difficulty::Master)
        saved = inForce;
}

// Without a talk table the answer is yes. It is also the default of m_bGore, so an object made
// before the table is there may differ from one made later; LoadFromDisk sets the defaults anew.
bool CGameOptions::IsGoreAllowed() {
    return !g_pExoBase || !g_pExoBase->m_pTalkTable || g_pExoBase->m_pTalkTable->GetLanguageId() == 0;
}

// The gamma falls from 3 at the dark end to 1 in the middle, and to 0.1 at the bright end.
float CGameOptions::GammaOfBrightness(int brightness) {
    // Runs from -1 to 1. Brightness 25 gives -0.5 and a gamma of 2; 75 gives 0.5 and a gamma of
    // 0.55. The cast to float comes before the division, which would otherwise drop the fraction.
    const float fromMiddle =
        static_cast<float>(std::clamp(brightness, 0, FullBrightness) - DefaultBrightness) / DefaultBrightness;
    return 1 - fromMiddle * (fromMiddle > 0 ? 0.9f : 2.0f);
}

void CGameOptions::ReachChapter(int chapter) {
    // A chapter already reached causes no write to the disk.
    if (chapter <= m_nShellChapter)
        return;
    m_nShellChapter = chapter;
    SaveToDisk();
}

int CGameOptions::SetMGLastMission(int mission) {
    if (!IsMission(mission))
        return 0;
    // Finishing a mission again changes no bit, but still saves and returns 1.
    m_nFinishedMissions |= 1u << mission;
    SaveToDisk();
    return 1;
}

int CGameOptions::GetMGUnlocked(int group) const {
    // The debug setting opens any group, even one out of range. Otherwise the group's bit decides:
    // with 5 stored, groups 0 and 2 are open and group 1 isn't.
    return Peek("Debug", "MiniGamesUnlocked", 0) || (IsMission(group) && (m_nFinishedMissions >> group & 1));
}

int CGameOptions::GetMGHighScore(int level) const {
    return level >= 0 && level < std::ssize(m_aHighScores) ? m_aHighScores[level] : None;
}

void CGameOptions::SetMGHighScore(int level, int score) {
    // An empty place holds -1, so even a score of 0 counts as the first one. An equal score isn't
    // saved again.
    if (level < 0 || level >= std::ssize(m_aHighScores) || score <= m_aHighScores[level])
        return;
    m_aHighScores[level] = score;
    SaveToDisk();
}

void CGameOptions::AddMGWeapon(int weapon) {
    // Taking the first empty place keeps the list filled from the front.
    const auto free = std::ranges::find(m_aUnlockedWeapons, None);
    // A full list or a weapon already in it changes nothing. None is turned away as well, because
    // the free place just found already holds it.
    if (free == m_aUnlockedWeapons.end() || std::ranges::count(m_aUnlockedWeapons, weapon))
        return;
    *free = weapon;
    SaveToDisk();
}
