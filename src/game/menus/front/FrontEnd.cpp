/*
 * Holds helpers without state of their own, which act on the GUI manager and the panels that are
 * open in it. The two that bring the player back to the menu, from the credits or from another
 * screen, also show the mouse cursor again.
 */
#include "game/menus/front/FrontEnd.h"

#include "core/base/SettingsSerializer.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/front/CPanelMenu.h"
#include "input/CXbInput.h"

CRoom* LoadMenuRoom(CGuiScene& scene, const CExoString& layout, const Vector& fallbackTarget) {
    static constexpr Vector FallbackCamera{-28.169f, -29.261f, -15.276f};
    if (layout.IsEmpty() || !scene.LoadLayout(layout))
        return nullptr;
    CRoom* room = scene.ActivateCameraParms();
    if (!room) {
        // Null is returned after this too, so a caller can't tell a layout without a camera from
        // one that failed to load.
        scene.PointCameraAtPosition(fallbackTarget, 0, &FallbackCamera);
        scene.m_pScene->SetSceneFocus(FallbackCamera);
    }
    return room;
}

void FadeHelpBar(bool in) {
    constexpr float Seconds = 0.5f;
    // The fade starts from the present alpha, so one that is reversed at 0.4 goes on from 0.4
    // without a jump.
    if (CGuiPanel* bar = Gui().GetPanel(Panel::HelpBar))
        bar->m_EventScheduler.AddEventFade(bar->m_fAlpha, in ? 1 : 0, FadeStep, Seconds, 0,
                                           GuiEventType::Replace);
}

void ShowCredits() {
    constexpr uint32_t MoviesAreOffText = 130644;
    constexpr int AllPads = -1;
    if (SettingsSerializer::GetSetting("Render", "NoMovies", 0, false, true))
        CPanelConfirmation::Tell(MoviesAreOffText);
    else
        PlaySkippableMovie("creditmovie");
    CGuiMouseInfo::ShowMouseCursor();
    // One poll sees the presses that were made meanwhile, and the next their releases.
    App().m_pInput->GetGUIInput(AllPads);
    App().m_pInput->GetGUIInput(AllPads);
    // Otherwise the time spent on the credits would count as idling.
    App().ResetIdleClock();
}

void ReturnToMainMenu() {
    CPanelMenu* menu = Gui().Open<CPanelMenu>();
    if (!menu)
        return;
    menu->SetVisible(true);
    menu->ReloadRoomParameters();
    menu->ShowMenu(true, 0);
    // With E3 set, the choice of demonstrations stands in for the title controls. Its back button
    // shows them again.
    menu->ShowTitleControls(!E3);
    if (E3)
        Gui().NewPanel(Panel::E3Start);
    CGuiMouseInfo::ShowMouseCursor();
}
