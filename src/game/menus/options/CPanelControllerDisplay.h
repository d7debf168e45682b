#pragma once

// A picture of the controls, over the control options. Accepting, a click or a touch closes it.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/drawables/CGuiBorder.h"
#include "input/CInputTypeManager.h"

class CManagerVorlings;

class CPanelControllerDisplay : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::ControllerDisplay;

    explicit CPanelControllerDisplay(CManagerVorlings* manager);

    void HandleInputEvent(GuiEvent id, long value) override;
    void Update(float dt) override;
    void Draw(float dt) override;

private:
    void OnExitNoSave();

    CInputTypeManager m_input{INPUT_GUI};
    CGamePause m_pause;
    CGuiBorder m_backdrop; // covers the screen behind the picture
    float m_fElapsed = 0;
};
