/*
 * Decides when a camera may hide the mouse pointer, from the flag that frees it, the panels that
 * are up and the pause state.
 */
#include "game/cameras/Pointer.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "gui/CGuiMouseInfo.h"
#include "input/touch/TouchControls.h"

#include <algorithm>

bool IsAnyPanelUp(std::initializer_list<Panel> panels) {
    return App().m_pGuiManager &&
           std::ranges::any_of(panels, [](Panel panel) { return Gui().GetPanel(panel) != nullptr; });
}

void HidePointerUnlessUp(std::initializer_list<Panel> panels) {
    if (!g_pointerIsFree && !IsAnyPanelUp(panels))
        CGuiMouseInfo::HideMouseCursor();
}

void HidePointerInPlayUnlessUp(std::initializer_list<Panel> panels) {
    // A paused fight passes at once, even if another pause flag is set too.
    if (App().m_bCombatPaused || !(App().m_bGamePaused || App().m_bPaused))
        HidePointerUnlessUp(panels);
}
