#include "game/menus/options/CPanelControllerDisplay.h"

#include "core/math/Scalars.h"
#include "engine/FrameGlobals.h"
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
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_cont_cfg");
    StopLoadFromLayout();
    SetBackground(LocalizedImage("cntrlr_%s"));

    const auto width = static_cast<float>(g_nScreenWidth), height = static_cast<float>(g_nScreenHeight);
    const int margins =
        std::max(FloatToInt((height - HeightPerWidth * width) * CManagerVorlings::ScreenHeight / height), 0);
    SetExtent({m_Extent.left, m_Extent.top + margins / 2, m_Extent.width, m_Extent.height - margins});
}

void CPanelControllerDisplay::HandleInputEvent(GuiEvent id, long value) {
    const bool closes = id == GuiEvent::Accept || id == GuiEvent::Back || id == GuiEvent::PrimaryButton;
    if (closes && IsPress(value))
        OnExitNoSave();
}

void CPanelControllerDisplay::Update(float dt) {
    m_fElapsed += dt;
    if (m_fElapsed > DeafSeconds && g_FingersDown > 0)
        OnExitNoSave();
    else
        CGuiPanel::Update(dt);
}

void CPanelControllerDisplay::OnExitNoSave() {
    if (m_nState.removal != KEEP_ME)
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    Gui().DeletePanel(this);
    if (!Gui().m_bInGame)
        Gui().NewPanel(Panel::OptionsControl);
}
