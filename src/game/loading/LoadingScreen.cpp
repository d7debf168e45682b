/*
 * Functions that drive the one loading screen, which they look up in the GUI each time instead of
 * holding a pointer. A request for another game or the main menu opens the screen, copies its
 * background and hint into the reboot request and hands that to the application.
 * ReopenLoadingScreen can then show the same picture and hint again.
 */
#include "game/loading/LoadingScreen.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "sound/CExoSound.h"

// Null when no loading screen is open, which the callers here accept by doing nothing.
static CPanelLoadingScreen* Screen() {
    return Gui().Find<CPanelLoadingScreen>();
}

static CPanelLoadingScreen* OpenAt(int steps, int step) {
    auto* screen = Gui().Open<CPanelLoadingScreen>();
    if (screen) {
        screen->SetSteps(steps);
        screen->SetCurrentStep(step);
    }
    return screen;
}

void OpenLoadingScreen(int steps, int set) {
    if (CPanelLoadingScreen* screen = OpenAt(steps, 0)) {
        screen->SetScreenSet(set);
        screen->UpdateLabel(CPanelLoadingScreen::NextHint, CPanelLoadingScreen::TechnicalHint);
    }
}

void ReopenLoadingScreen(const CRebootInfo& request, int steps, int step) {
    CPanelLoadingScreen* screen = OpenAt(steps, step);
    if (!screen)
        return;
    // A negative index means that no background was chosen, and the new screen keeps its own.
    if (request.m_nScreenIndex >= 0)
        screen->SetScreenIndex(request.m_nScreenIndex);
    // A screen that never had a hint passes on -1, which as an unsigned value is 0xFFFFFFFF, that
    // is NextHint, so a fresh hint is picked.
    screen->UpdateLabel(request.m_nHintStrRef, CPanelLoadingScreen::TechnicalHint);
}

void CloseLoadingScreen() {
    Gui().DeletePanel(Panel::LoadingScreen);
}

void DrawLoadingScreen() {
    if (Screen())
        UpdateScreen(false, true);
}

void AdvanceLoadingScreen(int steps) {
    if (CPanelLoadingScreen* screen = Screen())
        screen->IncrementStep(steps);
    DrawLoadingScreen();
}

// Without a screen the request keeps the values it was made with.
void CopyLoadingScreenTo(CRebootInfo& request) {
    if (const CPanelLoadingScreen* screen = Screen()) {
        request.m_nScreenIndex = screen->m_nScreenIndex;
        request.m_nHintStrRef = screen->m_nHintStrRef;
    }
}

void RequestLoadGame(const CExoString& saveName, bool asMasterCharacter) {
    Options().SaveToDisk();
    g_pExoSound->SetMusicState(0, 0, 1);
    // Paired with the deactivation at the end; an early return between them would leave the thread
    // active.
    g_pExoSound->ActivateUpdateThread();
    OpenLoadingScreen(LoadingSteps::Game);

    auto request = std::make_unique<CRebootInfoLoadGame>(saveName);
    request->m_bMasterSave = asMasterCharacter;
    request->m_nDemonstration = E3;
    request->m_nControllerPort = App().m_nControllerPort;
    request->m_nMovieIndex = CCampaign::GetLoadMovieID();
    // Has to follow the opening of the screen, which it reads, and precede the move below, which
    // leaves `request` null.
    CopyLoadingScreenTo(*request);
    App().SetRebootInfo(std::move(request));
    Gui().DeletePanel(Panel::InGameLoop);
    AdvanceLoadingScreen();
    g_pExoSound->DeactivateUpdateThread();
}

void RequestMainMenu() {
    OpenLoadingScreen(LoadingSteps::Request);
    auto request = std::make_unique<CRebootInfo>(RebootKind::FrontEnd);
    CopyLoadingScreenTo(*request);
    App().SetRebootInfo(std::move(request));
}

// Queues the movie, draws once so that the screen turns black, and closes the screen, since its
// deletion is what plays the movie. The application's flag therefore has to stay set until after
// the closing.
void PlaySkippableMovie(const CResRef& movie) {
    if (auto* screen = Gui().Open<CPanelLoadingScreen>()) {
        screen->QueueMovie(movie);
        // Only keeps the skip label hidden; the flag of the application is separate.
        screen->m_bSkipAllowed = false;
    }
    App().m_bSkippableMovie = true;
    DrawLoadingScreen();
    CloseLoadingScreen();
    App().m_bSkippableMovie = false;
}
