#include "game/hud/CGuiFade.h"

#include "engine/backend/Dx9State.h"
#include "engine/backend/RenderSystem.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/player/CPlayerCreature.h"

namespace {

// A fade starts with this much behind it, since 0 means that none runs.
constexpr float HeadStart = 0.1f;
// A frame this long was a stall, which the player didn't watch.
constexpr float LongestStep = 5;

uint32_t Milliseconds() {
    return static_cast<uint32_t>(RealTimer().GetSnapshotTime() / 1000);
}

} // namespace

CGuiFade::CGuiFade(CManagerVorlings* manager)
    : CGuiPanel(manager)
    , m_nLastTime(Milliseconds()) {
    SetExtent({0, 0, manager->m_nScreenWidth, manager->m_nScreenHeight});
    m_fAlpha = 0;
}

void CGuiFade::SetFade(FadeDirection direction, float delay, float duration, Vector color) {
    m_Color = color;
    m_bFadeIn = direction == FadeIn;
    if (duration == 0)
        m_fAlpha = m_bFadeIn ? 0 : 1;
    if (CPlayerCreature* player = Player(); player && m_bFadeIn)
        player->UpdateHeartbeatFeedback();
    else if (player)
        player->StopHeartbeatFeedback();
    m_bGrabInput = !m_bFadeIn;
    SetVisible(GetVisible());

    m_fDelay = delay;
    m_fDuration = duration;
    m_fElapsed = HeadStart;
    m_nLastTime = Milliseconds();
}

// Smoothed edges would leave a seam of the scene around the screen.
void CGuiFade::Draw(float dt) {
    const bool multisampled = RenderSystem::r_settings.m_nFSAA != 0;
    if (multisampled)
        Dx9State::SetRenderState(D3DRS_MULTISAMPLEANTIALIAS, FALSE);
    CGuiPanel::Draw(dt);
    if (multisampled)
        Dx9State::SetRenderState(D3DRS_MULTISAMPLEANTIALIAS, TRUE);
}

void CGuiFade::Update(float dt) {
    CGuiPanel::Update(dt);
    const uint32_t now = Milliseconds();
    const float seconds = static_cast<float>(now - std::exchange(m_nLastTime, now)) / 1000;

    // The player must be able to see a reward, and to answer it.
    const bool shown = !Gui().GetPanel(Panel::Reward);
    SetVisible(shown);
    m_bReceiveInputWhenHidden = shown;
    if (!shown)
        return;

    if (!IsFadeDone())
        Advance(seconds);
    if (!IsFadeDone())
        return;
    if (!m_bFadeIn) {
        m_fAlpha = 1; // also after a fade that was shorter than its head start
    } else {
        m_bFadeIn = false;
        m_fAlpha = m_fElapsed = 0;
        Gui().EndFade();
    }
}

void CGuiFade::Advance(float seconds) {
    if (seconds < LongestStep)
        m_fElapsed += seconds;
    if (m_fElapsed <= m_fDelay)
        return;
    const float progress = m_fDuration > 0 ? std::min((m_fElapsed - m_fDelay) / m_fDuration, 1.0f) : 1;
    m_fAlpha = m_bFadeIn ? std::min(m_fAlpha, 1 - progress) : std::max(m_fAlpha, progress);
}
