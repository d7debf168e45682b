/*
 * Offers the three ways on after a death and hands each over: an earlier save to CPanelLoad, the
 * latest one straight to RequestLoadGame, and quitting to RequestMainMenu. The constructor brings
 * up the help bar, whose text follows the focus, and dims the two loading buttons when no latest
 * save is known.
 */
#include "game/menus/saves/CPanelPlayerDeath.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/front/FrontEnd.h"
#include "game/menus/saves/CPanelLoad.h"

namespace {

constexpr uint32_t EarlierSaveHelp = 130073, ReloadHelp = 130074, QuitHelp = 26593;

// Falls from 1 to 0.4 by 0.1, which makes six steps.
void Dim(CGuiButton& button) {
    constexpr float Alpha = 0.4f, Step = 0.1f, Seconds = 2;
    button.m_EventScheduler.AddEventFade(1, Alpha, Step, Seconds, 0, GuiEventType::Append);
}

} // namespace

CPanelPlayerDeath::CPanelPlayerDeath(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_playerdeath");
    InitControl(m_hint, "LabelDeath");
    InitControl(m_title, "Ldead");
    InitControl(m_load, "ButtonLoad");
    InitControl(m_reload, "ButtonReload");
    InitControl(m_quit, "ButtonQuit");
    StopLoadFromLayout();
    m_load.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelPlayerDeath::OnSelectButton);
    m_reload.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelPlayerDeath::OnLoadMR);
    m_quit.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelPlayerDeath::OnBackButton);
    for (CGuiButton* button : {&m_load, &m_reload, &m_quit})
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelPlayerDeath::OnEnter);

    manager->NewPanel(Panel::HelpBar);
    // Starts at zero so that the help bar fades in rather than being there at once.
    if (CGuiPanel* helpBar = manager->GetHelpBar())
        helpBar->m_fAlpha = 0;
    FadeHelpBar(true);
    SetActiveControl(&m_reload, Silently);
    if (Campaign() && Campaign()->m_nDeathHintOverride != CCampaign::None)
        m_hint.m_Text.m_Params.SetStrRef(Campaign()->m_nDeathHintOverride);

    CCampaign::SetMostRecentSavegame(nullptr);
    // The buttons are dimmed but still take presses; OnLoadMR then leaves it to CheckSave to judge
    // the empty name.
    if (CCampaign::GetMostRecentSavegame().IsEmpty()) {
        Dim(m_load);
        Dim(m_reload);
    }
}

void CPanelPlayerDeath::OnEnter(CGuiControl* control, long) {
    Gui().SetHelpBarText(control == &m_load ? EarlierSaveHelp : control == &m_reload ? ReloadHelp : QuitHelp);
}

void CPanelPlayerDeath::OnSelectButton(CGuiControl*, long value) {
    constexpr float FadeDelay = 0.5f, FadeSeconds = 1;
    constexpr Vector Black{0, 0, 0};
    if (!IsPress(value))
        return;
    if (Kiosk)
        return App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::Menu));
    // Type is passed so that going back from the load screen opens this panel again.
    CPanelLoad::OpenAlone(Type);
    Gui().DeletePanel(Type);
    // Black at once, then half a second's wait and one second of fading in, so the load screen is
    // fully seen after 1.5 seconds.
    Gui().SetFade(FadeOut, 0, 0, Black);
    Gui().SetFade(FadeIn, FadeDelay, FadeSeconds, Black);
    // The hero dies in a cut-scene, whose modal panel would get the input in the load screen's place, and so
    // would the fade.
    Gui().PushModalPanel(Gui().GetPanel(Panel::Load));
}

void CPanelPlayerDeath::OnLoadMR(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    const CExoString name = CCampaign::GetMostRecentSavegame();
    // The message is static in CPanelLoad, so a failure is told here without opening that screen.
    if (const SaveResult result = CheckSave(name); result == SaveResult::Ok)
        RequestLoadGame(name);
    else
        CPanelLoad::DisplayErrorMessage(result, name);
}

void CPanelPlayerDeath::OnBackButton(CGuiControl*, long value) {
    if (IsPress(value))
        RequestMainMenu();
}
