// The reboot: the one road to the menu, a new game, a saved game, another area and the minigame.

#include "game/app/CAppBase.h"

#include "core/base/Log.h"
#include "engine/gui/CZypGUIString.h"
#include "engine/text/CZypFont.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/ArtistOverride.h"
#include "game/app/CGameOptions.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "sound/CExoSound.h"

namespace {

// Zero serves as "no failure" because the other results are string references, and ShowFrontEnd
// likewise takes a zero reference as no message.
constexpr uint32_t NoFailure = 0;

// Both kinds take the same road. HandlePotentialReboot and the loading screen must agree on it, so
// they share this test.
bool LeadsToFrontEnd(const CRebootInfo& request) {
    return request.m_eKind == RebootKind::FrontEnd || request.m_eKind == RebootKind::Menu;
}

void ShowRebootScreen(const CRebootInfo& request) {
    if (LeadsToFrontEnd(request))
        ReopenLoadingScreen(request, LoadingSteps::Menu, 1);
    else if (request.m_eKind == RebootKind::MiniGame)
        ReopenLoadingScreen(request, LoadingSteps::MiniGame, 1);
    else
        ReopenLoadingScreen(request, LoadingSteps::Game, 2);
    DrawLoadingScreen();
}

// The master character has to load before the new game begins. The two failures give different
// texts, so the player learns which step went wrong.
uint32_t LoadMasterGame(CCampaign& campaign) {
    if (!campaign.LoadMasterCharacter())
        return AppText::LoadFailed;
    return campaign.LoadNewGame({}) ? NoFailure : AppText::NewGameFailed;
}

} // namespace

// Returns false for a request to quit and true in any other case, also when nothing was asked or a
// save couldn't be loaded.
bool CAppBase::HandlePotentialReboot() {
    // Taking the request out empties the member, so each request is handled once. The local owns
    // it until the end, and the references handed to the helpers below depend on that.
    const std::unique_ptr<CRebootInfo> request = std::move(m_pRebootInfo);
    if (!request)
        return true;
    ZypFinishGuiStringAsynchReads();
    ZypFinishPostStringAsynchReads();
    if (request->m_eKind == RebootKind::Quit)
        return false;
    // The cast gives null for other kinds of request, which skip the preparation. When PrepareLoad
    // refuses, the running game is still whole, so leaving here lets it go on.
    const auto* load = dynamic_cast<const CRebootInfoLoadGame*>(request.get());
    if (load && !PrepareLoad(*load))
        return true;

    // From here there is no way back to the old game. The early returns above come before this
    // flag is set, so they needn't clear it.
    m_bRebooting = true;
    PreRebootCleanup();
    // A minigame asks for a reboot as it is stopped.
    m_pRebootInfo.reset();
    m_pSound->PartialShutdown();
    PostRebootInitialize();
    // The request carries these values across the teardown. ChangeArea, for one, copies the
    // present ones into it so that they survive the way to another area.
    E3 = request->m_nDemonstration;
    m_nControllerPort = request->m_nControllerPort;
    m_miniGameResult = request->m_miniGameResult;
    ShowRebootScreen(*request);

    if (LeadsToFrontEnd(*request)) {
        ShowFrontEnd(*request);
    } else if (const uint32_t failure = StartCampaign(*request)) {
        // A failed start may leave half a campaign behind, so the whole teardown runs a second
        // time before the front end opens.
        g_overridePosition.reset(); // The next game is another one.
        PreRebootCleanup();
        m_pSound->PartialShutdown();
        PostRebootInitialize();
        CRebootInfo retreat(RebootKind::FrontEnd);
        // The failure is already a string reference, so it can be shown as it is.
        retreat.m_nMessageStrRef = failure;
        ShowFrontEnd(retreat);
    }
    m_pGuiManager->EndFade();
    m_bRebooting = false;
    ChooseInputClass();
    return true;
}

// Nothing of the running game is touched before the save has proved good and has become the working folder.
bool CAppBase::PrepareLoad(const CRebootInfoLoadGame& request) {
    const CExoString& name = request.m_sSaveName;
    // CompareNoCase is true for equal names, unlike strcmp. ChangeArea asks for the working folder
    // itself, which has nothing to copy.
    if (name.CompareNoCase(WorkingFolderName))
        return true;
    // The look comes first because the copy replaces the working folder. A save that fails this
    // test never reaches CopyToInProgress.
    SaveResult result = LookIntoSave(name, CCampaign::IsLoadable);
    if (result == SaveResult::Ok)
        result = CopyToInProgress(name, true);
    if (result == SaveResult::Ok)
        return true;
    LogLine("The save %s can't be loaded: code %d.\n", name.CStr(), static_cast<int>(result));
    // The game goes on, so the screen and the music must return to what they were for: the area's
    // normal music when there is one, else the music that the front end starts with.
    CloseLoadingScreen();
    if (ActiveArea())
        m_pSound->SetMusicState(m_pSound->GetNormalMusicState(), 0, 0);
    else
        m_pSound->InitMusic(0);
    TellAndPause(result == SaveResult::Damaged ? AppText::LoadFailed : AppText::NoRoomToLoad);
    return false;
}

// Returns NoFailure or the string reference of the text to show. After a failure the new campaign
// stays in m_pCampaign, and the caller has to clean up.
uint32_t CAppBase::StartCampaign(const CRebootInfo& request) {
    m_pSound->InitMusic(request.m_eKind == RebootKind::MiniGame);
    m_pSound->StartAudio();
    // Master difficulty belongs to the campaign that had it.
    m_pOptions->LeaveMasterDifficulty();
    m_pCampaign = std::make_unique<CCampaign>();

    // Starting from a failure covers a request that matches none of the casts, and a working
    // folder that doesn't load.
    uint32_t failure = AppText::LoadFailed;
    if (const auto* newGame = dynamic_cast<const CRebootInfoNewGame*>(&request)) {
        failure = m_pCampaign->LoadNewGame(*newGame) ? NoFailure : AppText::NewGameFailed;
    } else if (const auto* flight = dynamic_cast<const CRebootInfoMiniGame*>(&request)) {
        m_bMasterGame = true;
        failure = m_pCampaign->LaunchMiniGame(*flight) ? NoFailure : AppText::LoadFailed;
    } else if (const auto* load = dynamic_cast<const CRebootInfoLoadGame*>(&request)) {
        // A named save is read from the working folder too, since PrepareLoad has copied it there.
        // A master save takes only the character and begins a new game.
        if (load->m_bMasterSave)
            failure = LoadMasterGame(*m_pCampaign);
        else if (m_pCampaign->LoadWorkingFolder())
            failure = NoFailure;
        // Whoever falls goes on in the game that is being played, also when another was saved later.
        if (!failure && !load->m_bMasterSave && !load->m_sSaveName.CompareNoCase(WorkingFolderName))
            CCampaign::SetMostRecentSavegame(load->m_sSaveName.CStr());
    }
    if (failure)
        return failure;

    // The campaign has to be loaded before this, or there would be no creature to find.
    m_pGuiManager->m_bInGame = m_pCampaign->GetPlayerCreature() != nullptr;
    // Index 0 is a real movie; a negative one means none. The movie is set before the loading
    // screen closes.
    if (request.m_nMovieIndex >= 0)
        m_pGuiManager->Open<CPanelLoadingScreen>()->SetMovieIndex(request.m_nMovieIndex, true);
    CloseLoadingScreen();
    return NoFailure;
}

// Serves both a plain return to the menu and the retreat after a failed start. The message comes
// after the panel, so the box opens over a menu that is already there.
void CAppBase::ShowFrontEnd(const CRebootInfo& request) {
    m_pGuiManager->m_pChapterScreen.Close();
    CloseLoadingScreen();
    m_pOptions->LeaveMasterDifficulty();
    m_pSound->InitMusic(0);
    m_pSound->StartAudio();
    m_pGuiManager->NewPanel(request.m_bReturnToMiniGameMenu ? Panel::Minigame : Panel::Menu);
    if (request.m_nMessageStrRef)
        CPanelConfirmation::Tell(request.m_nMessageStrRef);
    // The time spent on the reboot shouldn't count as the player's idleness.
    ResetIdleClock();
}
