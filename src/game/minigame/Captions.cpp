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
#include "game/minigame/panels/CPanelMGInGameStats.h"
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

// Both are places on the screen.
bool IsNear(const CGuiExtent& area, const Vector& object, float distance) {
    const auto within = [distance](float value, int from, int to) {
        return value > static_cast<float>(from) - distance && value < static_cast<float>(to) + distance;
    };
    return within(object.x * CManagerVorlings::ScreenWidth, area.left, area.Right()) &&
           within(object.y * CManagerVorlings::ScreenHeight, area.top, area.Bottom());
}

bool IsNear(const CGuiPanel& panel, const CMGObject& object, float distance) {
    const Vector place = g_pMiniGame->GetCamera().MapToScreen(object.GetPosition(), true);
    return std::ranges::any_of(panel.m_Controls, [&](const CGuiControl* control) {
        if (!control || !control->m_nFlags.visible)
            return false;
        CGuiExtent area = control->m_Extent;
        area.left += panel.m_Extent.left;
        area.top += panel.m_Extent.top;
        return IsNear(area, place, distance);
    });
}

std::array<CGuiPanel*, 3> Panels() {
    return {Gui().GetPanel(Panel::AreaTransition), Gui().GetPanel(Panel::MGSpecials),
            Gui().m_pMiniGameStats.AsPanel()};
}

// How much of a panel may be seen, by what is behind it.
float OpacityOver(const CGuiPanel& panel) {
    constexpr float Faint = 0.4f, Legible = 0.8f;
    constexpr float Reach = 12; // of what is neither large nor small
    const auto isHidden = [&](CMGObject* object) {
        return IsOfConcern(*object) && IsNear(panel, *object, Reach);
    };
    if (std::ranges::any_of(g_pMiniGame->Ships(), [&](const auto& ship) { return isHidden(ship.get()); }))
        return Faint;
    // Whoever is losing his health wants to read it even so.
    const CPanelMGInGameStats* stats = Gui().m_pMiniGameStats;
    if ((&panel == stats && stats->IsHealthNews()) ||
        std::ranges::none_of(g_pMiniGame->m_ObjManager.Objects(), isHidden))
        return 1;
    return &panel == Gui().GetPanel(Panel::AreaTransition) ? Legible : Faint;
}

} // namespace

void ShowMGCaption(const MGCaption& caption) {
    if (g_pMiniGame->m_news.secondsLeft > 0) {
        g_pMiniGame->m_news.waiting = caption;
        return;
    }
    const auto& [strRef, seconds, opacity] = caption;
    if (auto* panel = Gui().Open<CGuiAreaTransition>()) {
        panel->SetAreaTransitionText(CExoLocString(strRef));
        panel->m_fSelfDestroyTimer = seconds;
        for (CGuiBorder* backing : {panel->m_pBackground.get(), &panel->m_lCaption.m_Border})
            backing->m_Params.m_fAlpha = std::clamp(opacity, 0.0f, 1.0f);
        PutBelowSpecials(*panel);
    }
    Speak(strRef);
}

void ShowMGNews(uint32_t strRef) {
    constexpr float ReadingSeconds = 2, Seconds = 3, Opacity = 0.8f;
    MGNews& news = g_pMiniGame->m_news;
    news.secondsLeft = 0;
    ShowMGCaption({strRef, Seconds, Opacity});
    news.secondsLeft = ReadingSeconds;
}

void UpdateMGNews(float dt) {
    MGNews& news = g_pMiniGame->m_news;
    news.secondsLeft = std::max(news.secondsLeft - dt, 0.0f);
    if (news.secondsLeft == 0 && news.waiting)
        ShowMGCaption(*std::exchange(news.waiting, std::nullopt));
}

void KeepMGFoesInSight(float dt) {
    constexpr float FadesPerSecond = 5;
    const float step = FadesPerSecond * dt;
    for (CGuiPanel* panel : Panels())
        if (panel)
            panel->m_fAlpha += std::clamp(OpacityOver(*panel) - panel->m_fAlpha, -step, step);
}

bool IsUnderMGPanel(const CMGObject& gift) {
    constexpr float Clearance = 26;
    return std::ranges::any_of(
        Panels(), [&](const CGuiPanel* panel) { return panel && IsNear(*panel, gift, Clearance); });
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
    g_pMiniGame->SetFadeOutTime(0);
}
