/*
 * Shows queued hints one at a time in a single panel, which Update opens, refills, fades and
 * finally deletes.
 */
#include "game/campaign/advice/CHintSystem.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/TeachingPanels.h"

static constexpr float FadeSeconds = 0.75f;

void CHint::Post(float delay) const {
    App().m_pHintSystem->Add(m_nId, delay);
}

void CHintSystem::Add(uint32_t stringReference, float seconds) {
    m_queue.push_back({stringReference, seconds});
}

void CHintSystem::Update(float seconds) {
    if (m_queue.empty())
        return Gui().DeletePanel(Panel::Hint);

    Waiting& hint = m_queue.front();
    auto* panel = Gui().Find<CPanelHint>();
    const bool isNew = !panel;
    if (isNew)
        panel = Gui().Open<CPanelHint>();
    // The text is set once for each hint, or again if the panel had to be reopened.
    if (panel && (isNew || !std::exchange(hint.shown, true))) {
        panel->SetHintText(hint.stringReference);
        if (std::exchange(m_bFadingOut, false) || isNew)
            panel->Fade(true, FadeSeconds);
    }

    hint.secondsLeft -= seconds;
    // Only the last hint fades out, in its final 0.75 seconds; with another waiting, the panel
    // stays and just changes its text.
    if (panel && m_queue.size() == 1 && hint.secondsLeft <= FadeSeconds && !std::exchange(m_bFadingOut, true))
        panel->Fade(false, FadeSeconds);
    if (!(hint.secondsLeft > 0))
        m_queue.pop_front();
}
