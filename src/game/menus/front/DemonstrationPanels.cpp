/*
 * Builds three panels from layouts: a choice of demonstrations, a cover for pages that are closed,
 * and a question about quitting. The first leads on to another screen or back to the main menu,
 * and takes the menu away with it only when it leads on. The other two decide little themselves:
 * the cover shows the text it is given, and the question passes a Yes on as an Accept event.
 */
#include "game/menus/front/DemonstrationPanels.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/front/CPanelMenu.h"
#include "game/menus/saves/CPanelLoad.h"

CPanelE3Start::CPanelE3Start(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("e3demostart");
    // The layout counts from 1, so index 0 loads "ButtonDemo1" and "LabelScreen1". The layout has
    // to hold as many of each as the arrays do.
    for (int index = 0; index < std::ssize(m_ButtonDemo); ++index) {
        InitControl(m_ButtonDemo[index], FormatText("ButtonDemo%d", index + 1));
        m_ButtonDemo[index].AddEvent({GuiEvent::Accept, GuiEvent::Click}, this,
                                     &CPanelE3Start::OnSelectButton);
        InitControl(m_LabelScreen[index], FormatText("LabelScreen%d", index + 1));
        m_LabelScreen[index].m_nFlags.visible = false;
    }
    InitControl(m_LabelLogo, "LabelLogo");
    InitControl(m_LabelDescription, "LabelDescription");
    InitControl(m_LabelHelp, "LabelHelp");
    InitControl(m_LabelA, "LabelA");
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelE3Start::OnBackButton);
    AddEvent(GuiEvent::Delete, this, &CPanelE3Start::OnStartAttractModeButton);
    AddEvent(GuiEvent::Alternate, this, &CPanelE3Start::OnLoadButton);
    StopLoadFromLayout();
    SetActiveControl(&m_ButtonDemo[0], Silently);
}

void CPanelE3Start::Draw(float dt) {
    UpdateMovies();
    CGuiPanel::Draw(dt);
}

// A movie takes the whole window and the input, so one that began again at its end would never let go.
void CPanelE3Start::UpdateMovies() {
    if (!m_StartMovie.IsValid())
        return;
    // The name is emptied in the same step that hands it over, so the check above lets only the
    // first Draw through.
    m_MoviePlayer.StartMovie(std::exchange(m_StartMovie, {}));
    m_MoviePlayer.RemoveInputClass();
}

// Takes away this panel as well as the menu beneath it, so callers do it as their last step.
void CPanelE3Start::Leave(Panel screen) {
    Gui().NewPanel(screen);
    Gui().DeletePanel(Type);
    Gui().DeletePanel(Panel::Menu);
}

void CPanelE3Start::OnSelectButton(CGuiControl* control, long value) {
    if (control && IsPress(value))
        Leave(Panel::CharacterSelect);
}

void CPanelE3Start::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Type);
    // The menu stayed open underneath, unlike after Leave, and only needs its title controls back.
    if (auto* menu = Gui().Open<CPanelMenu>())
        menu->ShowTitleControls(true);
    App().m_bAttractAllowed = true;
    Gui().PlayGuiSound(GuiSound::Back);
}

void CPanelE3Start::OnStartAttractModeButton(CGuiControl*, long value) {
    if (IsPress(value))
        App().ActivateAttractMode();
}

void CPanelE3Start::OnLoadButton(CGuiControl*, long value) {
    constexpr int FirstWithSaves = 2, LastWithSaves = 3;
    // Only editions 2 and 3 go on to the load screen. With E3 at 1 the press is ignored.
    if (!IsPress(value) || E3 < FirstWithSaves || E3 > LastWithSaves)
        return;
    CPanelLoad::OpenAlone(Panel::Menu);
    Leave(Panel::Load);
}

CPanelE3Disabled::CPanelE3Disabled(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    constexpr uint32_t NotInDemonstration = 117002, NotNow = 114868;
    StartLoadFromLayout("disablering");
    InitControl(m_LabelText, "LabelText");
    InitControl(m_LabelDescription, "LabelDescription");
    StopLoadFromLayout();
    m_LabelText.m_Text.m_Params.SetStrRef(E3 ? NotInDemonstration : NotNow);
}

void CPanelE3Disabled::SetDescription(uint32_t strRef, bool showTitle) {
    // The description is set in both cases, so that no text from an earlier call stays on the
    // panel.
    if (strRef == GuiTextValues::NoStrRef)
        m_LabelDescription.m_Text.m_Params.SetText({});
    else
        m_LabelDescription.m_Text.m_Params.SetStrRef(strRef);
    m_LabelText.m_nFlags.visible = showTitle;
}

CPanelE3QuitGame::CPanelE3QuitGame(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("e3quitgame");
    m_captions.Load(*this, {"LabelAsk", "LabelYesIcon", "LabelNoIcon"});
    BindClick(m_captions.Load(*this, "LabelYes"), this, &CPanelE3QuitGame::OnYesClicked);
    BindClick(m_captions.Load(*this, "LabelNo"), this, &CPanelE3QuitGame::OnPress);
    AddEvent({GuiEvent::Accept, GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelE3QuitGame::OnPress);
    StopLoadFromLayout();
}

void CPanelE3QuitGame::OnYesClicked(CGuiControl*, long) {
    // A click on Yes is replayed as an Accept press, so it reaches whatever is bound to Accept. A
    // click on No goes straight to OnPress, and the opener hears nothing of it.
    HandleInputEvent(GuiEvent::Accept, GuiPress);
}

void CPanelE3QuitGame::OnPress(CGuiControl*, long) {
    Gui().DeletePanel(Type);
}
