/*
 * Plays the idle movie for whichever pad is active, blocks until it ends, then restores the cursor
 * and ends the mode.
 */
#include "game/menus/front/CAttractMode.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/loading/LoadingScreen.h"
#include "gui/CGuiMouseInfo.h"
#include "input/CXbInput.h"

bool CAttractMode::BeginAttractMode() {
    constexpr int AnyPad = -1;
    App().m_pInput->SetActiveGamepad(AnyPad, 0);
    PlaySkippableMovie(GetLoadMovie());
    CGuiMouseInfo::ShowMouseCursor();
    App().DeactivateAttractMode();
    return true;
}
