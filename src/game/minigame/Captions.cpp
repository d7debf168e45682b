#include "game/minigame/Captions.h"

#include "core/math/Scalars.h"
#include "engine/gui/ZypGUI.h"
#include "engine/scene/CZypCamera.h"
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
    if (entry.m_nSound >= 0)
        g_pMiniGame->PlayVO(CExoString(entry.m_nSound));
}

// A narrow column at the edge of the screen, where hardly anything flies. Its rows hold as many letters on
// every screen.
void PutBelowSpecials(CGuiAreaTransition& panel) {
    constexpr int Padding = 5, Gap = 6;
    constexpr int Fade = 12;          // at each end of the backing
    constexpr float WidestText = 172; // at 4:3
    if (const CGuiPanel* specials = Gui().GetPanel(Panel::MGSpecials)) {
        panel.m_Extent.left = specials->m_Extent.left;
        panel.m_Extent.top = specials->m_Extent.Bottom() + Gap;
    }
    const int margin = Padding + panel.m_pBackground->m_Params.GetBorderDim();
    CGuiLabel& label = panel.m_lCaption;
    const int widest = FloatToInt(WidestText * GetFontUnstretchWidth());
    CGuiExtent text{margin + Fade, margin, WidthOfFewestLines(label.m_Text, widest), label.m_Extent.height};
    label.m_Text.SetExtent(text);
    text.height = HeightOfText(label.m_Text);
    label.SetExtent({margin, margin, text.width + 2 * Fade, text.height});
    label.m_Text.SetExtent(text); // The label has given it the width of the backing.
    Resize(panel, label.m_Extent.width + 2 * margin, label.m_Extent.height + 2 * margin);
}

// Whether the player has to see it: all but the ships' own shots and what is left of a hit.
bool IsOfConcern(CMGObject& object) {
    return object.IsAlive() && (object.m_eSide == MGSide::Enemy || object.IsPlayerShip()) &&
           !dynamic_cast<CMGExplosion*>(&object);
}

bool IsBehind(const CGuiPanel& panel, const CMGObject& object) {
    constexpr float Reach = 12; // of what is neither large nor small
    const Vector place = g_pMiniGame->GetCamera().MapToScreen(object.GetPosition(), true);
    const CGuiExtent& area = panel.m_Extent;
    const auto within = [](float value, int from, int to) {
        return value > static_cast<float>(from) - Reach && value < static_cast<float>(to) + Reach;
    };
    return within(place.x * CManagerVorlings::ScreenWidth, area.left, area.Right()) &&
           within(place.y * CManagerVorlings::ScreenHeight, area.top, area.Bottom());
}

} // namespace

void ShowMGCaption(uint32_t strRef, float seconds, float opacity) {
    if (auto* panel = Gui().Open<CGuiAreaTransition>()) {
        panel->SetAreaTransitionText(CExoLocString(strRef));
        panel->m_fSelfDestroyTimer = seconds;
        for (CGuiBorder* backing : {panel->m_pBackground.get(), &panel->m_lCaption.m_Border})
            backing->m_Params.m_fAlpha = std::clamp(opacity, 0.0f, 1.0f);
        PutBelowSpecials(*panel);
    }
    Speak(strRef);
}

void UpdateMGCaption(float dt) {
    constexpr float Faint = 0.4f, FadesPerSecond = 5;
    auto* panel = Gui().Find<CGuiAreaTransition>();
    if (!panel)
        return;
    const auto isInTheWay = [&](CMGObject* object) {
        return IsOfConcern(*object) && IsBehind(*panel, *object);
    };
    const bool givesWay =
        std::ranges::any_of(g_pMiniGame->m_ObjManager.Objects(), isInTheWay) ||
        std::ranges::any_of(g_pMiniGame->Ships(), [&](const auto& ship) { return isInTheWay(ship.get()); });
    panel->m_fAlpha =
        std::clamp(panel->m_fAlpha + (givesWay ? -FadesPerSecond : FadesPerSecond) * dt, Faint, 1.0f);
}

void ShowMGMessage(uint32_t strRef, float opacity) {
    CPanelConfirmation& box = CPanelConfirmation::Tell(strRef);
    box.m_fAlpha = std::clamp(opacity, 0.0f, 1.0f);
    box.DoAutoPause();
    Speak(strRef);
}

void CelebrateMGVictory() {
    g_pExoSound->Play2DOneShotCue("mg_success");
    g_pMiniGame->m_ObjManager.DamageAll(KillDamage, MGSweep::Everything);
    g_pMiniGame->SetFreezeDuration(0);
}
