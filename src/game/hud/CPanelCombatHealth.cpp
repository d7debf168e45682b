/*
 * Keeps the hero's health, chi and focus bars in step with him, and runs a timer and a counter.
 * Each update copies his maxima and then his values into the bars, flashes what was lost, warns of
 * low health, moves the timer on and lays out the two labels. A changed value is passed on to the
 * style cross, whose icons depend on chi and focus. The timer is driven by its state: SwitchedOn
 * becomes a direction of counting, and reaching the finish turns it off and runs its script.
 */
#include "game/hud/CPanelCombatHealth.h"

#include "core/base/FormatText.h"
#include "core/math/Scalars.h"
#include "core/script/CVirtualMachine.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/SavedFields.h"

namespace {

constexpr uint32_t FocusSpentText = 122731;
constexpr uint32_t ChiSpentText = 122732;

// A bar's length is a fifth of a unit for each point, on top of ShortestBar, so that even a small
// maximum leaves something to see.
constexpr float BarUnitsPerPoint = 0.2f;
constexpr float ShortestBar = 20;
constexpr float LongestBar = 300;
constexpr float LowHealth = 0.1f;

constexpr int SecondsPerMinute = 60;
constexpr int ScreenCentre = CManagerVorlings::ScreenWidth / 2;

// Replace drops a flash that is still running, so a second loss starts afresh. The alpha rises to
// a half in half a second, then falls to zero in another half. It ends at exactly zero, which
// WarnOfLowHealth takes as the sign that the next flash may start.
void Flash(CGuiLabel& flash, const CGuiExtent& place) {
    constexpr float Brightest = 0.5f, Seconds = 0.5f;
    flash.SetExtent(place);
    flash.m_EventScheduler.AddEventFade(FadeStep, Brightest, FadeStep, Seconds, 0, GuiEventType::Replace);
    flash.m_EventScheduler.AddEventFade(Brightest, 0, FadeStep, Seconds, Seconds, GuiEventType::Append);
}

// Flashes the part that was lost, less the inset at its top and bottom. Gives the former value.
int SetBar(CGuiProgressBar& bar, float value, CGuiLabel& flash, int inset = 0) {
    // Both must be read before SetCurValue, because the flash covers the difference between the
    // old fill and the new one.
    const int before = bar.m_nCurValue;
    const int widthBefore = bar.m_Progress.m_Extent.width;
    bar.SetCurValue(FloatToInt(value));
    if (bar.m_nCurValue < before) {
        const CGuiExtent& fill = bar.m_Progress.m_Extent;
        // A fill at left 10 that shrinks from 100 to 60 gives a width of 40 and a right edge of
        // 110, so the flash covers 70 to 110. The right edge is held to the bar's own, in case the
        // old fill reached beyond it.
        const int width = widthBefore - fill.width;
        const int right = std::min(fill.left + widthBefore, bar.m_Extent.Right());
        Flash(flash, {right - width, fill.top + inset, width, fill.height - 2 * inset});
    }
    return before;
}

void PlaceAcross(CGuiLabel& label, int left) {
    MoveTo(label, std::max(0, left), label.m_Extent.top);
}

// The fields of a save. Seconds keep their fractions as floats.
void ForEachTimerField(auto& hud, auto visit) {
    // Saving and loading both walk this list, so a label and its usual value can't differ between
    // the two. A new field needs adding here alone, unless its type must be converted as the
    // seconds are.
    visit("State", hud.m_nTimerState, CPanelCombatHealth::TimerState::Off);
    visit("Minutes", hud.m_nTimerMinutes, 0);
    visit("FinishMinutes", hud.m_nTimerFinishMinutes, 0);
    visit("Script", hud.m_sTimerFinishScript, CResRef());
    visit("Counter", hud.m_nCounter, CPanelCombatHealth::NoCounter);
}

} // namespace

CPanelCombatHealth::CPanelCombatHealth(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    SetVisible(false);
    StartLoadFromLayout("wqk_fltingcombat");
    InitControl(m_lTimer, "LabelText");
    InitControl(m_lCounter, "LabelCount");
    InitControl(m_lHealthFlash, "LabelHealthFlash");
    InitControl(m_lChiFlash, "LabelChiFlash");
    InitControl(m_lFocusFlash, "LabelFocusFlash");
    InitControl(m_pbHealth, "ProgBarPlayerHealth");
    InitControl(m_pbChi, "ProgBarPlayerChi");
    InitControl(m_pbChiReserve, "ProgBarPlayerChiReserve");
    InitControl(m_pbFocus, "PBFocus");
    InitControl(m_lBack, "lPCBack");
    InitControl(m_lLowHealth, "LabelLowHealth");
    InitControl(m_lLowChi, "LabelLowChi");
    StopLoadFromLayout();

    // The flashes and warnings lie exactly over their bars and start out transparent. Health and
    // chi come up twice in the list, which merely sets the same flag again.
    for (const auto& [label, bar] : {std::pair{&m_lHealthFlash, &m_pbHealth},
                                     {&m_lChiFlash, &m_pbChi},
                                     {&m_lFocusFlash, &m_pbFocus},
                                     {&m_lLowHealth, &m_pbHealth},
                                     {&m_lLowChi, &m_pbChi}}) {
        SetAlphaAtOnce(label->m_EventScheduler, 0);
        label->SetExtent(bar->m_Extent);
        bar->m_Progress.m_Params.m_bRoundTilesX = false;
    }
    m_pbChiReserve.SetExtent(m_pbChi.m_Extent);
    m_lTimer.m_nFlags.visible = m_lCounter.m_nFlags.visible = false;
    // ShowTimerAndCounter moves the counter to the middle when it is alone, so the layout's place
    // has to be kept for when the timer is back.
    m_counterLeft = m_lCounter.m_Extent.left;
}

void CPanelCombatHealth::UpdateStats() {
    const CPlayerCreature* player = Player();
    if (!player)
        return;
    m_pbHealth.SetMaxValue(static_cast<int>(player->GetHealthBase()));
    m_pbChi.SetMaxValue(static_cast<int>(player->GetChiBase()));
    m_pbChiReserve.SetMaxValue(static_cast<int>(player->GetChiBase()));
    // A follower has no focus, and a bar without a maximum would be full.
    m_pbFocus.SetMaxValue(FloatToInt(player->m_cFocus->m_fStatMax + (player->m_bPolymorphed ? 1.0 : 0.0)));
}

void CPanelCombatHealth::Update(float dt) {
    CGuiPanel::Update(dt);
    // Without a hero the bars keep what they last showed, but the timer still runs. It advances
    // before the labels are laid out, so a timer that finishes now is hidden in this same update.
    if (CPlayerCreature* player = Player()) {
        ShowStats(*player);
        WarnOfLowHealth(*player);
    }
    if (m_nTimerState != TimerState::Off)
        AdvanceTimer();
    ShowTimerAndCounter();
}

// A panel is first drawn before it is updated, and would show the layout's empty bars for a moment.
void CPanelCombatHealth::Draw(float dt) {
    if (m_bResizeBars && Player())
        ShowStats(*Player());
    CGuiPanel::Draw(dt);
}

// The maxima go in before the values that are measured against them. The request for new lengths
// is cleared as it is served, so Draw does this work just once for each request, and not on every
// frame.
void CPanelCombatHealth::ShowStats(CPlayerCreature& player) {
    UpdateStats();
    const bool changed = UpdateBars(player);
    if (std::exchange(m_bResizeBars, false))
        ResizeProgressBars(player);
    if (changed && Gui().m_pStyleSelector)
        Gui().m_pStyleSelector->ResyncToPlayer();
}

bool CPanelCombatHealth::UpdateBars(CPlayerCreature& player) {
    // SetBar gives the former whole number, so a fall from 20.4 to 20.1 doesn't count as a change.
    // The tutorials need a fall from above zero to zero, and so don't come up again while the bar
    // stays empty.
    const int health =
        SetBar(m_pbHealth, player.m_fHealth, m_lHealthFlash, m_pbHealth.m_Progress.m_Params.GetBorderDim());
    const int focus = SetBar(m_pbFocus, player.m_cFocus->m_fStatCur, m_lFocusFlash);
    const int chi = SetBar(m_pbChi, player.m_fChi, m_lChiFlash);

    if (focus > 0 && m_pbFocus.m_nCurValue == 0 && !player.m_bPolymorphed)
        CTutorial::ShowTutorial(eTutorial::GeneralText, FocusSpentText, {}, player.GetId());
    if (chi > 0 && m_pbChi.m_nCurValue == 0)
        CTutorial::ShowTutorial(eTutorial::GeneralText, ChiSpentText, {}, player.GetId());
    // The reserve neither flashes nor counts as a change.
    m_pbChiReserve.SetCurValue(FloatToInt(player.m_fChargedChi));
    return health != m_pbHealth.m_nCurValue || focus != m_pbFocus.m_nCurValue || chi != m_pbChi.m_nCurValue;
}

// Bases of 2900 health and 900 chi ask for 600 and 200 units. The longest is brought down to 300
// and the others shrink in proportion, so chi gets 100. While none is over 300, longest is 300 and
// the widths stay as they are.
void CPanelCombatHealth::ResizeProgressBars(CPlayerCreature& player) {
    const float health = BarUnitsPerPoint * static_cast<float>(player.GetHealthBase()) + ShortestBar;
    const float chi = BarUnitsPerPoint * static_cast<float>(player.GetChiBase()) + ShortestBar;
    const float focus = std::trunc(BarUnitsPerPoint * player.m_cFocus->m_fStatMax) + ShortestBar;
    const float longest = std::max({health, chi, focus, LongestBar});
    for (const auto& [bar, width] : {std::pair{&m_pbHealth, health}, {&m_pbChi, chi}, {&m_pbFocus, focus}})
        Resize(*bar, FloatToInt(width * LongestBar / longest), bar->m_Extent.height);
    m_pbChiReserve.SetExtent(m_pbChi.m_Extent);
}

void CPanelCombatHealth::WarnOfLowHealth(CPlayerCreature& player) {
    // An alpha of zero means that the last warning has faded out, so the flash repeats for as long
    // as health stays under a tenth.
    if (player.GetHealthRatio() < LowHealth && m_lLowHealth.m_Border.m_Params.m_fAlpha == 0)
        Flash(m_lLowHealth, m_pbHealth.m_Extent);
    const bool draining = player.GetStatus(Status::LosingHealth);
    m_pbHealth.m_Progress.m_Params.SetPulsingAlpha(draining, false, draining);
}

// Half the time goes to fading out from the present alpha and half to coming back to full. Events
// still pending make the call do nothing, so repeated calls don't restart the blink.
void CPanelCombatHealth::PulseHealth(float seconds) {
    CGuiBorder& fill = m_pbHealth.m_Progress;
    if (fill.m_EventScheduler.GetNumPendingEvents() > 0)
        return;
    const float half = seconds / 2;
    fill.m_EventScheduler.AddEventFade(fill.m_Params.m_fAlpha, 0, FadeStep, half, 0, GuiEventType::Replace);
    fill.m_EventScheduler.AddEventFade(0, 1, FadeStep, half, half, GuiEventType::Append);
}

void CPanelCombatHealth::AdvanceTimer() {
    // Pairs compare minutes first and then seconds, so 1:50 is less than 2:05.
    const std::pair finish{m_nTimerFinishMinutes, m_fTimerFinishSeconds};
    const auto now = [this] { return std::pair{m_nTimerMinutes, m_fTimerSeconds}; };
    // The direction is chosen once, on the first update after switching on. A timer that already
    // stands at its finish goes off without running the script.
    if (m_nTimerState == TimerState::SwitchedOn) {
        if (finish == now()) {
            m_nTimerState = TimerState::Off;
            return;
        }
        m_nTimerState = finish < now() ? TimerState::CountingDown : TimerState::CountingUp;
    }

    CZypScene* scene = ActiveArea() ? Campaign()->GetScene() : nullptr;
    // The scene's speed scales the time, and a negative speed counts as a standstill. Without an
    // active area or a scene the speed is 1.
    const double step = App().m_fElapsedWorldTime * std::max(scene ? scene->GetEnvironmentSpeed() : 1, 0.0f);
    const int minutes = FloatToInt(step / SecondsPerMinute);
    const double seconds = std::fmod(step, SecondsPerMinute);

    if (m_nTimerState == TimerState::CountingDown) {
        m_nTimerMinutes -= minutes;
        // Borrows minutes for negative seconds: 2:10 less 15 seconds is 2:-5, which becomes 1:55.
        // With no minutes left the seconds stay negative, which still compares as past a finish of
        // 0:00.
        for (m_fTimerSeconds -= seconds; m_nTimerMinutes > 0 && m_fTimerSeconds < 0; --m_nTimerMinutes)
            m_fTimerSeconds += SecondsPerMinute;
        if (now() <= finish)
            FinishTimer();
    } else {
        m_nTimerMinutes += minutes;
        for (m_fTimerSeconds += seconds; m_fTimerSeconds > SecondsPerMinute; ++m_nTimerMinutes)
            m_fTimerSeconds -= SecondsPerMinute;
        if (now() >= finish)
            FinishTimer();
    }
}

void CPanelCombatHealth::FinishTimer() {
    // State and script are cleared before the script runs, so whatever it sets for a new timer
    // isn't wiped afterwards.
    m_nTimerState = TimerState::Off;
    if (CExoString script = std::exchange(m_sTimerFinishScript, {}).GetResRefStr(); !script.IsEmpty())
        Scripts().RunScript(&script, CObjectId::INVALID_OID, false);
}

void CPanelCombatHealth::SaveTimer(SavedFields fields) const {
    ForEachTimerField(*this, [&](GffLabel label, const auto& value, const auto& usual) {
        fields.Write(label, value, usual);
    });
    fields.Write("Seconds", static_cast<float>(m_fTimerSeconds));
    fields.Write("FinishSeconds", static_cast<float>(m_fTimerFinishSeconds));
    fields.Write("ShowsCounter", m_lCounter.m_nFlags.visible != 0);
}

// This restores the values and the counter's visibility alone. Texts, places and the timer's
// visibility follow in the next ShowTimerAndCounter.
void CPanelCombatHealth::LoadTimer(const SavedFields& fields) {
    ForEachTimerField(
        *this, [&](GffLabel label, auto& value, const auto& usual) { fields.Read(label, value, usual); });
    m_fTimerSeconds = fields.Value<float>("Seconds");
    m_fTimerFinishSeconds = fields.Value<float>("FinishSeconds");
    m_lCounter.m_nFlags.visible = fields.Value<bool>("ShowsCounter");
}

void CPanelCombatHealth::ShowTimerAndCounter() {
    const bool timing = m_nTimerState != TimerState::Off;
    const bool counting = m_lCounter.m_nFlags.visible;
    m_lTimer.m_nFlags.visible = timing;
    if (timing) {
        m_lTimer.m_Text.m_Params.SetText(
            FormatText("%02d:%02d", m_nTimerMinutes, FloatToInt(m_fTimerSeconds)));
        // Alone, a timer 60 wide starts 30 left of the centre. With the counter it starts 60 left,
        // ending at the centre, and the counter takes its place from the layout.
        PlaceAcross(m_lTimer,
                    ScreenCentre - (counting ? m_lTimer.m_Extent.width : m_lTimer.m_Extent.width / 2));
    }
    if (counting) {
        m_lCounter.m_Text.m_Params.SetText(FormatText("%d", m_nCounter));
        PlaceAcross(m_lCounter, timing ? m_counterLeft : ScreenCentre - m_lCounter.m_Extent.width / 2);
    }
}
