/*
 * Puts a text of the talk table on the screen and plays its voice, either in a panel that destroys
 * itself or in a box that pauses the game. Both ways clamp the opacity to between 0 and 1 and end
 * in Speak, which plays through the running minigame, so one must exist.
 */
#include "game/minigame/Captions.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/overlays/Prompts.h"
#include "game/minigame/CMiniGame.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

void Speak(uint32_t strRef) {
    STR_RES entry;
    App().m_pTalkTable->FetchInternal(strRef, entry, true, true);
    // A negative number means that the entry has no voice.
    if (entry.m_nSound >= 0)
        g_pMiniGame->PlayVO(CExoString(entry.m_nSound));
}

// The panel keeps its width and takes its height from the text. With a border of 8 the margin is
// 13, so a panel 300 wide leaves 274 for the label.
void FitToText(CGuiAreaTransition& panel) {
    constexpr int Padding = 5;
    const int margin = Padding + panel.m_pBackground->m_Params.GetBorderDim();
    const int width = panel.m_Extent.width - 2 * margin;
    CGuiLabel& label = panel.m_lCaption;
    label.SetExtent({margin, margin, width, label.m_Extent.height});
    // What the label needs around its text, measured before the resizing changes it.
    const int frame = label.m_Extent.height - label.m_Text.m_Extent.height;
    Resize(label, width, HeightOfText(label.m_Text) + frame);
    Resize(panel, panel.m_Extent.width, label.m_Extent.height + 2 * margin);
}

} // namespace

void ShowMGCaption(uint32_t strRef, float seconds, float opacity) {
    if (auto* panel = Gui().Open<CGuiAreaTransition>()) {
        panel->SetAreaTransitionText(CExoLocString(strRef));
        panel->m_fSelfDestroyTimer = seconds;
        for (CGuiBorder* backing : {panel->m_pBackground.get(), &panel->m_lCaption.m_Border})
            backing->m_Params.m_fAlpha = std::clamp(opacity, 0.0f, 1.0f);
        FitToText(*panel);
    }
    // Outside the condition, so the voice is heard even when no panel could be opened.
    Speak(strRef);
}

void ShowMGMessage(uint32_t strRef, float opacity) {
    CPanelConfirmation& box = CPanelConfirmation::Tell(strRef);
    box.m_fAlpha = std::clamp(opacity, 0.0f, 1.0f);
    box.DoAutoPause();
    Speak(strRef);
}

void CelebrateMGVictory() {
    g_pMiniGame->m_bWon = true;
    g_pExoSound->Play2DOneShotCue("mg_success");
    g_pMiniGame->m_ObjManager.DamageAll(KillDamage, MGSweep::Everything);
    g_pMiniGame->SetFreezeDuration(0);
}
