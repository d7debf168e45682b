#pragma once

// A colour over the whole screen, whose opacity changes after a delay. It runs on the clock that pausing
// doesn't stop. The GUI manager's SetFade makes it.

#include "game/hud/CManagerVorlings.h"

class CGuiFade : public CGuiPanel {
public:
    explicit CGuiFade(CManagerVorlings* manager);

    // Starts from the present opacity. After fading out the screen stays covered; after fading in the panel
    // goes.
    void SetFade(FadeDirection direction, float delay, float duration, Vector color);
    bool IsFadeDone() const { return m_fElapsed == 0 || m_fElapsed > m_fDelay + m_fDuration; }

    bool IsFadingIn() const { return m_bFadeIn && !IsFadeDone(); }

    void Draw(float dt) override;
    void Update(float dt) override;

private:
    void Advance(float seconds);

    float m_fDelay = 0;
    float m_fDuration = 0;
    float m_fElapsed = 0; // 0 while no fade runs
    bool m_bFadeIn = false;
    uint32_t m_nLastTime; // milliseconds
};
