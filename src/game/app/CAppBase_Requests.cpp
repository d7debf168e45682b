// What the game asks for during a frame, and gets after it.

#include "game/app/CAppBase.h"

#include "core/base/Log.h"
#include "core/resources/CExoResMan.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"

namespace {

void ShowJourneyScreen(const CExoString& area) {
    auto* screen = Gui().Open<CPanelLoadingScreen>();
    screen->SetSteps(LoadingSteps::Request);
    screen->SetCurrentStep(0);
    screen->m_sAreaTag = area;
    screen->m_nAreaHintIndex = Campaign()->GetHintsUsedByTag(area);
    screen->SetScreenSet(ScreenSet::Plain);
    screen->UpdateBackground();
    screen->UpdateLabel(CPanelLoadingScreen::NextHint, CPanelLoadingScreen::StoryHint);
    DrawLoadingScreen();
}

} // namespace

void CAppBase::HandleRequests() {
    if (!m_pCampaign || m_pRebootInfo)
        return;
    if (std::exchange(m_bOpenInGameMenu, false) && Player())
        m_pGuiManager->NewPanel(Panel::InGameLoop);
    TakeSaveRequests();
    ChangeArea();
}

// A plot save that is asked for in a fight is dropped. Any other waits until the game can be saved: scripts often ask
// from within a cut-scene, and that may lead to a fight or another area.
void CAppBase::TakeSaveRequests() {
    CCampaign& campaign = *m_pCampaign;
    if (IsPlayerInCombatState() && !campaign.IsInCutscene())
        campaign.m_plotPointRequest.reset();
    else if (campaign.m_plotPointRequest)
        campaign.m_waitingPlotPoint = std::exchange(campaign.m_plotPointRequest, std::nullopt);
    const bool quickSave = std::exchange(g_wqkQuickSave, false);
    if (!campaign.IsSavingAllowed()) {
        if (quickSave)
            TellAndPause(AppText::CannotSaveNow);
        return;
    }

    if (const auto request = std::exchange(campaign.m_waitingPlotPoint, std::nullopt))
        SaveDuringPlay(request->m_sName.GetString(Player()->GetGender()), SaveType::PlotPoint);
    if (std::exchange(campaign.m_bAutoSaveRequest, false)) {
        if (HasRoomForAutomaticSave())
            SaveDuringPlay({}, SaveType::Automatic);
        else
            TellAndPause(AppText::SaveFailed);
    }
    // The save is over before anybody can see its progress bar, so a text tells of it.
    constexpr float SecondsShown = 2;
    if (quickSave && SaveDuringPlay(QuickSaveName(), SaveType::Named))
        CPanelTextAndImages::ShowFor(SecondsShown, FetchText(AppText::Saved));
}

// The player stays where he is when the way leads nowhere, or when what he leaves behind can't be saved.
void CAppBase::ChangeArea() {
    const std::optional<AreaDestination> destination = m_pCampaign->TakePendingNewArea();
    if (!destination || Player()->IsDeadOrDying())
        return;
    if (!m_pResources->Exists(destination->m_sArea, RESTYPE_ARE)) {
        LogLine("There is no area %s.\n", destination->m_sArea.CStr());
        return TellAndPause(AppText::AreaMissing);
    }

    ShowJourneyScreen(destination->m_sArea);
    const int movie = std::exchange(m_pCampaign->m_nAreaTransitionMovie, CCampaign::None);
    if (m_pCampaign->SaveForJourney(*destination) != SaveResult::Ok) {
        CloseLoadingScreen();
        return TellAndPause(AppText::SaveFailed);
    }
    auto request = std::make_unique<CRebootInfoLoadGame>(WorkingFolderName);
    request->m_nMovieIndex = movie;
    request->m_nDemonstration = E3;
    request->m_nControllerPort = m_nControllerPort;
    CopyLoadingScreenTo(*request);
    SetRebootInfo(std::move(request));
}
