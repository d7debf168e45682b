/*
 * Plays a movie by name and remembers in the settings that it was seen. StartMovie cleans the
 * name, has the achievements look at it and decides about skipping; PlayBink then silences the
 * game, hands the thread to the platform until the movie is over, and puts sound, rendering and
 * input back. The mark it leaves is what HasBeenSeen finds next time.
 */
#include "game/app/CExoMoviePlayer.h"

#include "core/base/Log.h"
#include "core/base/SettingsSerializer.h"
#include "engine/backend/D3DRender.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/GameLoop.h"
#include "input/CXbInput.h"
#include "platform/movies/Movies.h"
#include "platform/services/Achievements.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

constexpr const char* SeenSection = "Movies";

// The name comes from scripts, and becomes a part of a path and a key of the settings.
CExoString PlainName(const CResRef& movie) {
    // Lower case gives "Intro" and "INTRO" the same file and the same key.
    const CExoString name = CExoString(movie.GetResRefStr()).LowerCase();
    const auto isPlain = [](unsigned char letter) {
        return std::isalnum(letter) || letter == '_' || letter == '-';
    };
    // A single other character, such as a dot or a backslash, makes the whole name empty, and
    // StartMovie refuses an empty name.
    return std::ranges::all_of(std::string_view(name.CStr()), isPlain) ? name : CExoString();
}

// No frame runs during a movie, and a controller that shakes as it begins would do so to its end.
void StopMotors() {
    // One update that claims an hour has passed lets any running shake expire.
    constexpr float LongerThanAnyShake = 3600;
    App().m_pInput->GetControllers().UpdateMotors(LongerThanAnyShake);
}

} // namespace

bool CExoMoviePlayer::HasBeenSeen(const CResRef& movie) {
    return SettingsSerializer::GetSetting(SeenSection, PlainName(movie).CStr(), 0, false, true) != 0;
}

void CExoMoviePlayer::StartMovie(const CResRef& movie) {
    const CExoString name = PlainName(movie);
    if (name.IsEmpty())
        return;
    Achievements::EvaluateAchievementMovie(name.CStr(), App().m_bMasterGame);
    // HasBeenSeen must be asked before playing, because PlayBink sets the mark.
    PlayBink(name, App().m_bSkippableMovie || HasBeenSeen(movie));
}

void CExoMoviePlayer::PlayBink(const CExoString& name, bool skippable) {
    constexpr float FullVolume = 100;
    const CExoString path = "C:\\Emu\\AppAssets\\movies\\" + name + ".mkv";
    PLX_MoviePlayInfo info;
    // The option runs from 0 to 100 and the platform takes a fraction: 80 becomes 0.8.
    const float volume = NoSoundFlag ? 0 : static_cast<float>(Options().m_nMovieVolume) / FullVolume;
    PLX_InitMoviePlayInfo(&info, path.CStr(), volume);
    // A delay this long never runs out during a movie, which rules out skipping.
    if (!skippable)
        info.skipDelay = INT32_MAX;
    info.hideSubtitles = Options().m_eSubtitles != SubtitleMode::All;

    m_bPlaying = true;
    g_pExoSound->Pause(1);
    StopMotors();
    // The old state is kept and restored, since it may have been false before the movie.
    const bool hadFrameBuffer = D3DRender::GetFrameBufferTexturesLoaded();
    D3DRender::SetFrameBufferTexturesLoaded(false);
    PLX_PlayMovie(&info);
    D3DRender::SetFrameBufferTexturesLoaded(hadFrameBuffer);
    g_pExoSound->Resume();
    m_bPlaying = false;

    // What was pressed during the movie isn't meant for the game.
    App().m_pInput->UpdateGamepads(0);
    App().m_pInput->GetNoInput();
    App().ResetIdleClock();
    // A movie broken off by quitting isn't marked as seen, so it can't be skipped next time on
    // that account.
    if (info.quit)
        RequestWindowClose();
    else if (info.played)
        SettingsSerializer::WriteSetting(SeenSection, name.CStr(), 1);
    else
        LogLine("The movie %s can't be played.\n", path.CStr());
}
