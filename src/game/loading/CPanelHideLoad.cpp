/*
 * Shows a progress bar that fills by time, not by real progress.
 */
#include "game/loading/CPanelHideLoad.h"

#include "game/hud/CManagerVorlings.h"

CPanelHideLoad::CPanelHideLoad(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("hideload");
    InitControl(m_pbMain, "pbMain");
    InitControl(m_lLoading, "LLoading");
    StopLoadFromLayout();
}

void CPanelHideLoad::Run(float seconds, bool selfDelete) {
    // The bar's present value is the goal: 100 drops to 0 and climbs back within `seconds`.
    const int value = m_pbMain.m_nCurValue;
    m_pbMain.SetCurValue(0);
    m_pbMain.SetCurValue(value, seconds);
    if (selfDelete)
        m_fSelfDestroyTimer = seconds + 1;
}
