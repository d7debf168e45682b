// When a run is over, and where it leads.

#include "game/minigame/CMiniGame.h"

#include "engine/particles/EmitterBuckets.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/LoadingScreen.h"
#include "gui/CGuiMouseInfo.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

void Request(std::unique_ptr<CRebootInfo> request) {
    request->m_nControllerPort = App().m_nControllerPort;
    CopyLoadingScreenTo(*request);
    App().SetRebootInfo(std::move(request));
}

void ReturnToMissionList() {
    Gui().DeletePanel(Panel::MGDeath);
    if (App().GetRebootInfo())
        return;
    OpenLoadingScreen(0);
    auto request = std::make_unique<CRebootInfo>(RebootKind::FrontEnd);
    request->m_bReturnToMiniGameMenu = true;
    Request(std::move(request));
    Gui().DeletePanel(Panel::InGameLoop);
    Gui().SetFade(FadeIn, 0, 0, {1, 1, 1});
}

} // namespace

void CMiniGame::AddAllegiancePoints(int points) {
    Tally& tally = points < 0 ? m_friends : m_enemies;
    tally.points += std::abs(int64_t{points});
    ++tally.kills;
}

void CMiniGame::CheckEndConditions(float dt) {
    constexpr float CaptionSeconds = 2; // for reading the last words
    if (m_TimeLine.IsFinished() && m_ObjManager.GetLiveEnemies() == 0) {
        m_bWon = true;
        SetFreezeDuration(0);
        m_fEndWait += dt;
        m_bEnding = m_fEndWait > CaptionSeconds || !Gui().GetPanel(Panel::AreaTransition);
    } else if (m_enemies.IsReached()) {
        m_ObjManager.DamageAll(KillDamage, MGSweep::Screen);
        m_bEnding = true;
    } else {
        m_bEnding = m_friends.IsReached();
    }
    if (!m_bEnding)
        return;
    // What the level had still to say would speak into the closing fade, or halt it.
    m_TimeLine.Reset();
    FadeOut(dt);
}

void CMiniGame::SetFadeOutTime(float seconds) {
    constexpr float Shortest = 3;
    m_fFadeOutTime = std::max(seconds, Shortest);
}

void CMiniGame::FadeOut(float dt) {
    if (!std::exchange(m_bFadingOut, true))
        Gui().SetFade(FadeDirection::FadeOut, 0, m_fFadeOutTime, {0, 0, 0});
    m_fFadeTimer += dt;
    if (m_fFadeTimer >= m_fFadeOutTime) {
        m_fFadeTimer = 0;
        Stop();
    }
}

void CMiniGame::StopGracefully() {
    App().m_pauseRequest.reset();
    m_bEnding = m_bLost = true;
    m_TimeLine.Reset(); // The other player's ship may fly on, and a box would halt the closing fade.
    Gui().DeletePanel(Panel::Confirmation);
}

void CMiniGame::Stop() {
    CGuiMouseInfo::ShowMouseCursor();
    g_nEmittersOldSort = 0;
    EndCombatMusic();
    g_pExoSound->SetMusicState(MusicState::Held, 0, 0);
    if (m_ships.empty())
        return;
    Options().SetMGHighScore(m_nLevel, FirstShip().m_nScore);

    // The reboot that ends the run stops it once more, and knows already where it leads.
    if (App().IsRebooting())
        return;
    if (m_bLost && !App().GetRebootInfo() && !Gui().GetPanel(Panel::MGDeath))
        Gui().NewPanel(Panel::MGDeath);
    else
        Leave(GetResult());
}

MiniGameResult CMiniGame::GetResult() const {
    return {FirstShip().m_nScore, FirstShip().m_nDeaths, m_enemies.kills, m_friends.kills, m_sResumeScript};
}

// The game that a flight interrupts was saved into the working folder before it.
void CMiniGame::Leave(const MiniGameResult& result) {
    if (m_bHighScoreMode)
        return ReturnToMissionList();
    OpenLoadingScreen(LoadingSteps::Request, ScreenSet::Any);
    auto request = m_bQuit ? std::make_unique<CRebootInfo>(RebootKind::FrontEnd)
                           : std::make_unique<CRebootInfoLoadGame>(WorkingFolderName);
    request->m_miniGameResult = result;
    Request(std::move(request));
}

void CMiniGame::Restart() {
    const auto [first, second, third] = FirstShip().m_aSpecials;
    CCampaign::ActivateMiniGame(m_nLevel, m_bHighScoreMode, first, second, third);
}
