/*
 * Gives floating texts a sideways offset and their words from the talk table.
 */
#include "game/hud/floaties/CFloatyConfig.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"

void CFloatyConfigBase::UseFanX(bool use) {
    constexpr std::array<float, 5> Offsets = {0, -10, 10, -20, 20};
    m_fFanX = use ? Offsets[m_eFanX] : 0;
    // The offset after 20 is 0 again; unused calls don't advance.
    if (use)
        m_eFanX = (m_eFanX + 1) % Offsets.size();
}

void CFloatyText::SetText(uint32_t strRef) {
    m_sText = App().m_pTalkTable->GetSimpleString(strRef, true, 0);
}
