/*
 * Shows a picture of the controls as a centred band over a backdrop that fills the screen. The
 * constructor loads the layout, picks the localized image and then shrinks the panel's extent to
 * the picture's shape. Input events and Update's check for touches both end in OnExitNoSave, which
 * in the front end puts the control options back.
 */
#include "game/menus/options/CPanelControllerDisplay.h"

#include "core/math/Scalars.h"
#include "engine/gui/ZypGUI.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "input/touch/TouchTracker.h"

namespace {

constexpr float HeightPerWidth = 0.4453125f; // of the picture
// The finger that opened the picture may still be down for this long.
constexpr float DeafSeconds = 0.5f;

} // namespace

CPanelControllerDisplay::CPanelControllerDisplay(CManagerVorlings* manager)
    : CExplainedPanel(manager) {
    manager->SetHelpBarText(CExoString());
    StartLoadFromLayout("wqk_cont_cfg");
    StopLoadFromLayout();
    m_backdrop.Initialize({0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight},
                          m_pBackground->m_Params);
    SetBackground(LocalizedImage("cntrlr_%s"));

    // The picture keeps its shape, as a band across the screen. On a very wide one it has margins at its
    // sides.
    const float bandHeight = HeightPerWidth * static_cast<float>(m_Extent.width) / GetFontUnstretchWidth();
    // With an unstretch width of 1, a 1920 by 1080 extent gives a band 855 high and a scale of 1.
    // At 2560 by 1080 the band would be 1140 high, so the scale drops to about 0.947 and the width
    // to about 2425.
    const float scale = std::min(static_cast<float>(m_Extent.height) / bandHeight, 1.0f);
    const int width = FloatToInt(static_cast<float>(m_Extent.width) * scale),
              height = FloatToInt(bandHeight * scale);
    SetExtent({m_Extent.left + (m_Extent.width - width) / 2, m_Extent.top + (m_Extent.height - height) / 2,
               width, height});
}

void CPanelControllerDisplay::HandleInputEvent(GuiEvent id, long value) {
    const bool closes = id == GuiEvent::Accept || id == GuiEvent::PrimaryButton;
    if (closes && IsPress(value))
        OnExitNoSave();
}

void CPanelControllerDisplay::Update(float dt) {
    m_fElapsed += dt;
    // This tests for a finger being down, not for a new touch, so the touch that opened the
    // picture would close it at once without the wait.
    if (m_fElapsed > DeafSeconds && g_FingersDown > 0)
        OnExitNoSave();
    else
        CGuiPanel::Update(dt);
}

void CPanelControllerDisplay::Draw(float dt) {
    if (ZypGUISetupViewport(0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight, Vector{},
                            false, 1)) {
        m_backdrop.Draw(dt);
        ZypGUICloseViewport();
    }
    CGuiPanel::Draw(dt);
}

void CPanelControllerDisplay::OnExitNoSave() {
    // A click and a touch can both ask to close. Once removal has begun, the second request must
    // not play the sound or open the options again.
    if (m_nState.removal != KEEP_ME)
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    Gui().DeletePanel(this);
    if (!Gui().m_bInGame)
        Gui().NewPanel(Panel::OptionsControl);
}
