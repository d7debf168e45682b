#include "gui/controls/CGui3DSceneView.h"

#include "engine/backend/RenderSettings.h"
#include "gui/CGuiManager.h"
#include "gui/CGuiPanel.h"
#include "gui/Hooks.h"

void CGui3DSceneView::SetExtent(const CGuiExtent& extent) {
    m_pScene->SetExtent(extent);
    m_Extent = extent;
}

bool CGui3DSceneView::IsInFrontEnd() {
    CGuiPanel* panel = m_pParent ? m_pParent->AsCGuiPanel() : nullptr;
    return panel && panel->m_pManager && panel->m_pManager->AsVorlingsManager() && !g_guiHooks.isInGame();
}

void CGui3DSceneView::Draw(float dt) {
    Update(dt);
    ZypGUIStopLayer();
    // The frame-buffer effects work on the whole screen, which during a game shows more than this scene.
    const int32_t effects = doframebuffer;
    if (!IsInFrontEnd())
        doframebuffer = 0;
    m_pScene->Draw(dt);
    doframebuffer = effects;
    ZypGUIStartLayer();
}
