/*
 * Draws a frame of the GUI and updates each panel right after its turn to be drawn. From back to
 * front come the full-screen background, the lower panels, the touch controls, the modal panels
 * and the help bar. Panels marked for removal go after all of these loops.
 */
#include "gui/CGuiManager.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/Zyphra.h"
#include "gui/CGuiPanel.h"
#include "gui/TouchOverlay.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "input/touch/TouchControls.h"

#include <algorithm>

namespace {

void DropNullEntries(CExoArrayList<CGuiPanel*>& list) {
    // Runs backward, since deleting an entry shifts those behind it.
    for (int index = list.GetCount() - 1; index >= 0; --index) {
        if (list[index])
            continue;
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CGuiManager::Draw - Panel has been deleted before being removed from GUI manager");
        list.DelIndex(index);
    }
}

} // namespace

void CGuiManager::Draw(float dt) {
    m_MouseInfo.Update(nullptr);
    m_MouseInfo.DoMouseEvents();
    DropNullEntries(m_Panels);
    DropNullEntries(m_ModalStack);

    // Set anew each frame and read again before each panel: if it is cleared during the drawing,
    // the rest of the frame stays hidden, though panels are still updated.
    g_wqkShowHud = 1;
    ZypMakeCurrent();
    ZypGUIStartLayer();
    CGuiListBox::UpdateArrowPulsing(dt);
    CGuiDrawable::UpdatePulsing(dt);

    if (m_nFullScreenBGCount > 0) {
        DrawPCBG(dt);
        // The background has a layer of its own, whose end has undone the states of ours.
        ZypGUIRestoreSettings();
    }
    if (!g_fullScreenModal)
        DrawLowerPanels(dt);
    if (g_wqkShowHud && (AreTouchControlsShown() || g_pointerIsFree))
        DrawTouchControls(dt);
    ForEachPanel(m_ModalStack, [&](CGuiPanel& panel) {
        // While a full-screen modal panel is up, only the top one is drawn, but those below it
        // still get their update.
        if (!panel.m_nState.drawFirst)
            DrawAndUpdate(panel, !g_fullScreenModal || &panel == TopModalPanel(), dt);
    });
    if (CGuiPanel* helpBar = GetHelpBar())
        DrawAndUpdate(*helpBar, true, dt);

    RemoveMarkedPanels(Sweep::All);
    EmptyGuiDeleteList();
    ZypGUIStopLayer();
}

// These lie below the touch controls.
void CGuiManager::DrawLowerPanels(float dt) {
    ForEachPanel(m_Panels, [&](CGuiPanel& panel) {
        if (panel.m_nState.drawFirst && !IsModal(&panel))
            DrawAndUpdate(panel, true, dt);
    });
    ForEachPanel(m_ModalStack, [&](CGuiPanel& panel) {
        if (panel.m_nState.drawFirst)
            DrawAndUpdate(panel, true, dt);
    });
    ForEachPanel(m_Panels, [&](CGuiPanel& panel) {
        // Modal panels are only updated here; their drawing follows above the touch controls.
        if (!panel.m_nState.drawFirst && &panel != GetHelpBar())
            DrawAndUpdate(panel, !IsModal(&panel), dt);
    });
}

void CGuiManager::DrawAndUpdate(CGuiPanel& panel, bool drawn, float dt) {
    // The frame in which a panel was made may have been a long one.
    constexpr float LongestLook = 0.05f;
    // A first frame of 0.4 seconds counts as 0.05. Otherwise a panel could pass for seen, and
    // accept a press, before the player had a chance to look at it.
    if (drawn)
        panel.m_secondsUntilSeen -= std::min(dt, LongestLook);
    // Drawing may delete the panel, and the update must then be left out.
    const SafePointer<CGuiPanel> watched = &panel;
    if (drawn && g_wqkShowHud && panel.GetVisible())
        panel.Draw(dt);
    if (watched)
        panel.Update(dt);
}

void CGuiManager::DrawPCBG(float dt) {
    constexpr Vector Black{0, 0, 0};
    ZypGUIStartLayer();
    if (ZypGUISetupViewport(0, 0, m_nScreenWidth, m_nScreenHeight, Black, false, 1)) {
        if (!m_pFullScreenBGLabel) {
            CGuiBorderParams border;
            border.SetFillImage(FULLSCREEN_BGS[0]);
            border.m_nDimension = 2;
            m_pFullScreenBGLabel = std::make_unique<CGuiLabel>();
            m_pFullScreenBGLabel->Initialize({0, 0, m_nScreenWidth, m_nScreenHeight}, {}, border);
        }
        // Set at each drawing, so a change of m_sFullScreenBG shows in the next frame while the
        // label is reused.
        m_pFullScreenBGLabel->m_Border.m_Params.SetFillImage(m_sFullScreenBG);
        m_pFullScreenBGLabel->Draw(dt);
        ZypGUICloseViewport();
    }
    // The layer was started before the viewport was tried, so it ends even when there is none.
    ZypGUIStopLayer();
}
