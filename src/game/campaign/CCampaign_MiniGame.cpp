// The way into the minigame, which takes a reboot, and the end of a run.

#include "game/campaign/CCampaign.h"

#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/LoadingScreen.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/panels/CPanelMGSpecialSelect.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// Fills in what both ActivateMiniGame overloads leave open, then gives the request up to the app,
// so the caller's pointer is empty afterwards. Nothing starts here; LaunchMiniGame acts on such a
// request later. Both callers open the loading screen first, because its state is copied into the
// request.
void RequestFlight(std::unique_ptr<CRebootInfoMiniGame> request) {
    request->m_nDemonstration = E3;
    request->m_nControllerPort = App().m_nControllerPort;
    CopyLoadingScreenTo(*request);
    App().SetRebootInfo(std::move(request));
}

// -1 for a group without levels.
int DrawLevel(int group) {
    constexpr int GroupColumn = 0;
    C2DA table("mggroups");
    std::vector<int> levels;
    // A table that doesn't load counts as zero rows, which ends in None like a group without
    // levels. The row number itself is the level.
    for (int row = 0, rows = table.Load2DArray() ? table.GetNumRows() : 0; row < rows; ++row)
        if (TableRow(&table, row).Int(GroupColumn, CCampaign::None) == group)
            levels.push_back(row);
    // The test for empty must come first, since the remainder by zero is undefined. With rows 4, 7
    // and 9 in the group, a draw of 11 gives 11 % 3 = 2, so level 9.
    return levels.empty() ? CCampaign::None : levels[rand_wincompatible() % levels.size()];
}

} // namespace

bool CCampaign::IsInFlightOfStory() const {
    return m_pMiniGame && !m_pMiniGame->m_bHighScoreMode;
}

// The first argument is a level when the call comes from the menu, and otherwise a group from
// which LaunchMiniGame draws a level.
void CCampaign::ActivateMiniGame(unsigned group, const CExoString& returnArea,
                                 const CExoString& returnWaypoint, bool twoPlayers, int gamepad,
                                 bool fromMenu, int special1, int special2, int special3) {
    if (App().IsPlayerInCombatState())
        return;
    auto request = std::make_unique<CRebootInfoMiniGame>();
    (fromMenu ? request->m_nLevel : request->m_nGroup) = static_cast<int>(group);
    request->m_bHighScore = request->m_bFromMenu = fromMenu;
    request->m_bTwoPlayers = twoPlayers;
    request->m_nSecondControllerPort = gamepad;
    request->m_aSpecialWeapons = {special1, special2, special3};

    OpenLoadingScreen(LoadingSteps::Request, ScreenSet::Any);
    // Has to follow the opening of the loading screen: GetLoadMovieID closes that panel again if
    // it had to open it itself.
    request->m_nMovieIndex = GetLoadMovieID();
    const AreaDestination wayBack{returnArea.LowerCase(), returnWaypoint.LowerCase()};
    // Only a flight out of the running story is saved, with the way back in it. If that fails, the
    // flight is called off and the request dies here.
    if (!fromMenu && Player() && Campaign()->SaveForJourney(wayBack) != SaveResult::Ok) {
        CloseLoadingScreen();
        return TellAndPause(AppText::SaveFailed);
    }
    RequestFlight(std::move(request));
}

void CCampaign::ActivateMiniGame(int level, bool highScore, int special1, int special2, int special3) {
    auto request = std::make_unique<CRebootInfoMiniGame>();
    request->m_nLevel = level;
    request->m_bHighScore = request->m_bFromMenu = highScore;
    request->m_aSpecialWeapons = {special1, special2, special3};
    OpenLoadingScreen(LoadingSteps::Request, ScreenSet::Any);
    RequestFlight(std::move(request));
}

void CCampaign::StartStoryMiniGame(int group, const CExoString& returnArea,
                                   const CExoString& returnWaypoint) {
    constexpr int SpecialsOnBoard = 3, AnyGamepad = -1;
    std::array<int, CPlayerCreature::SpecialWeaponCount> weapons;
    weapons.fill(None);
    // Three unlocked weapons fill the places and the flight starts at once, while a fourth brings
    // up the panel, which then gets the remaining arguments in place of ActivateMiniGame. Places
    // without a weapon stay None.
    if (Player() && Player()->GetUnlockedSpecialWeapons(weapons) > SpecialsOnBoard) {
        // The replies of a talk, or a scene's bands, would take the input from the choice.
        Player()->m_pAI->StopConversation();
        Campaign()->EndAllCutscenes();
        return Gui().Open<CPanelMGSpecialSelect>()->SetMGData(group, returnArea, returnWaypoint, false,
                                                              AnyGamepad, false);
    }
    ActivateMiniGame(static_cast<unsigned>(group), returnArea, returnWaypoint, false, AnyGamepad, false,
                     weapons[0], weapons[1], weapons[2]);
}

bool CCampaign::LaunchMiniGame(const CRebootInfoMiniGame& request) {
    // A group takes precedence over a level. DrawLevel's None is negative, so an empty group ends
    // at the test below without a minigame being made.
    const int level = request.m_nGroup == None ? request.m_nLevel : DrawLevel(request.m_nGroup);
    App().m_nSecondControllerPort = request.m_nSecondControllerPort;
    if (level < 0)
        return false;
    m_pMiniGame = std::make_unique<CMiniGame>(*m_pScene, *m_pCamera);
    m_pMiniGame->Go(level, request.m_bTwoPlayers, request.m_nSecondControllerPort, request.m_bHighScore,
                    request.m_aSpecialWeapons);
    return true;
}

void CCampaign::DeactivateMiniGame() {
    // Stop needs the living object, so it comes before the deletion. Without a minigame both steps
    // do nothing.
    if (m_pMiniGame)
        m_pMiniGame->Stop();
    DeleteMiniGame();
}

void CCampaign::DeleteMiniGame() {
    if (!m_pMiniGame)
        return;
    m_pMiniGame.reset();
    App().UpdateGlobalSaturationSetting();
}
