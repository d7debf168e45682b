#pragma once

// The hero's three skills in conversations, each with the two attributes that it is built from. The game
// stands still meanwhile.

#include "game/app/CGamePause.h"
#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/controls/CGuiButton.h"

class CManagerVorlings;

class CPanelConversationStats : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::ConversationStats;

    explicit CPanelConversationStats(CManagerVorlings* manager);

private:
    void InitStats();
    void OnB(CGuiControl* control, long value);

    CGamePause m_pause;
    Captions m_labels;
    CGuiButton m_ButtonClose;
};
