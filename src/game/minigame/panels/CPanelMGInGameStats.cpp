/*
 * Shows two bars and two icons during a flight and animates their changes. The constructor ties
 * the controls to the layout and gives each bar its maximum before a value can arrive. After that
 * UpdateStats slides the bars, SetLives switches the icons, and SetChiIsPulsing queues fades on
 * the chi bar.
 */
#include "game/minigame/panels/CPanelMGInGameStats.h"

#include "game/hud/CManagerVorlings.h"

#include <algorithm>

namespace {

void SetUp(CGuiProgressBar& bar, int maximum) {
    bar.SetMaxValue(maximum);
    bar.SetCurValue(0);
    bar.m_Progress.m_Params.m_bRoundTilesX = false;
}

void SlideTo(CGuiProgressBar& bar, int value) {
    constexpr float Seconds = 0.1f;
    // The clamped value is compared, so health 12 on a full bar of 10 starts no new slide.
    if (std::clamp(value, 0, bar.m_nMaxValue) != bar.m_nCurValue)
        bar.SetCurValue(value, Seconds);
}

} // namespace

CPanelMGInGameStats::CPanelMGInGameStats(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    constexpr int FullHealth = 10, FullChi = 100;
    StartLoadFromLayout("wqk_fltingcombat");
    InitControl(m_lives[0], "LabelShip0");
    InitControl(m_lives[1], "LabelShip1");
    InitControl(m_health, "ProgBarPlayerHealth");
    InitControl(m_chi, "ProgBarPlayerChi");
    StopLoadFromLayout();
    SetUp(m_health, FullHealth);
    SetUp(m_chi, FullChi);
}

void CPanelMGInGameStats::UpdateStats(int chi, int health) {
    SlideTo(m_chi, chi);
    SlideTo(m_health, health);
}

void CPanelMGInGameStats::SetLives(int lives) {
    m_lives[0].m_nFlags.visible = lives == 1 || lives == 2;
    m_lives[1].m_nFlags.visible = lives == 2;
}

void CPanelMGInGameStats::SetChiIsPulsing(bool pulsing) {
    constexpr int Blinks = 2;
    constexpr float Step = 0.1f, Seconds = 0.25f;
    for (int blink = 0; pulsing && blink < Blinks; ++blink) {
        // Blink 0 fades out at 0 s and in at 0.25 s, blink 1 at 0.5 s and 0.75 s, so no two fades
        // overlap.
        const float start = 2 * Seconds * static_cast<float>(blink);
        m_chi.m_EventScheduler.AddEventFade(1, 0, Step, Seconds, start, GuiEventType::Append);
        m_chi.m_EventScheduler.AddEventFade(0, 1, Step, Seconds, start + Seconds, GuiEventType::Append);
    }
}
