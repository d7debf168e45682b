/*
 * Offers the choice between restarting the minigame and stopping it, with Back doing the same as
 * the return button. The handlers act only on values that IsPress accepts, and just warn when
 * there is no minigame.
 */
#include "game/minigame/panels/CPanelMGDeath.h"

#include "core/base/CExoDebug.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/CMiniGame.h"

CPanelMGDeath::CPanelMGDeath(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_mgdeath");
    InitControl(m_text, "LabelDeath");
    InitControl(m_retry, "ButtonRetry");
    InitControl(m_return, "ButtonReturn");
    m_retry.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMGDeath::OnRetry);
    m_return.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelMGDeath::OnReturn);
    AddEvent(GuiEvent::Back, this, &CPanelMGDeath::OnReturn);
    StopLoadFromLayout();
    // The widths come from the captions, so the buttons must have been loaded from the layout
    // first.
    PlaceButtons();
    SetActiveControl(&m_retry, Silently);
}

// Side by side in the middle of the screen, each as wide as its caption.
void CPanelMGDeath::PlaceButtons() {
    constexpr int Margins = 14, Gap = 12;
    const int retryWidth = m_retry.m_Text.GetIdealWidth(1) + Margins;
    const int returnWidth = m_return.m_Text.GetIdealWidth(1) + Margins;
    // Widths of 100 and 80 with the gap take 192; half of what remains of the screen goes to the
    // left, and the second button starts 112 further on.
    const int left = (CManagerVorlings::ScreenWidth - retryWidth - Gap - returnWidth) / 2;
    m_retry.SetExtent({left, m_retry.m_Extent.top, retryWidth, m_retry.m_Extent.height});
    m_return.SetExtent({left + retryWidth + Gap, m_return.m_Extent.top, returnWidth, m_return.m_Extent.height});
}

void CPanelMGDeath::OnRetry(CGuiControl*, long value) {
    if (!g_pMiniGame)
        CExoDebug::Warning(__LINE__, __FILE__, "CPanelMGDeath::OnRetry(): There's no active minigame.");
    else if (IsPress(value))
        g_pMiniGame->Restart();
}

void CPanelMGDeath::OnReturn(CGuiControl*, long value) {
    if (!g_pMiniGame)
        CExoDebug::Warning(__LINE__, __FILE__, "CPanelMGDeath::OnReturn(): There's no active minigame.");
    else if (IsPress(value))
        g_pMiniGame->Stop();
}
