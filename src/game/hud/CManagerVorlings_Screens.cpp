/*
 * Decides what the player sees around and over the scene. The parts that hide the HUD each own a
 * bit of m_nHideReasons, and every change of it goes through UpdateHudVisibility, which derives
 * the visibility of each panel afresh. A fade is a panel together with an input grab; the panel
 * itself calls EndFade when it has faded in. Screens with a 3D scene of their own bracket their
 * life with SaveGameScene and RestoreGameScene.
 */
#include "game/hud/CManagerVorlings.h"

#include "core/base/CExoDebug.h"
#include "core/base/CIniParser.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/effects/SceneParameters.h"
#include "game/hud/CGuiFade.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/CPanelCurrentSelectedHenchman.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/story/CGuiChapterScreen.h"
#include "game/world/CArea.h"
#include "game/world/rooms/ArtSettings.h"
#include "input/CInputTypeManager.h"

void CManagerVorlings::CreateAreaHud() {
    NewPanel(Panel::CombatHealth);
    NewPanel(Panel::PlayerStatus);
    NewPanel(Panel::SelectedHenchman);
    // Panels without a type have no slot that would stop a second one, so the check is made here.
    if (!m_pSelectedObject)
        m_pSelectedObject = Add<CPanelCurrentSelectedObject>(PanelFlag::None);
    if (!m_pStyleSelector)
        m_pStyleSelector = Add<CPanelCombatStyleSelector1>(PanelFlag::None);

    // The follower was chosen while the save was read, before there was a panel to tell.
    if (const CPlayerCreature* player = Player();
        player && player->GetHenchmanInfo(player->m_nSelectedHenchman))
        Find<CPanelCurrentSelectedHenchman>()->SetCurrentSelectedHenchman(
            player->m_nSelectedHenchman, player->GetHenchmanInfo(player->m_nSelectedHenchman)->m_nCurSubtype);
    // The new panels must follow the reasons that already hold, such as a cutscene.
    UpdateHudVisibility();
}

void CManagerVorlings::ShowAllInGameGUIs(bool show, HudHiding reason) {
    const auto bits = static_cast<uint32_t>(reason);
    // Reasons add up: with the menu (1) and a cutscene (2) the value is 3, and closing the menu
    // leaves 2, so the HUD stays hidden.
    m_nHideReasons = show ? m_nHideReasons & ~bits : m_nHideReasons | bits;
    UpdateHudVisibility();
}

void CManagerVorlings::UpdateHudVisibility() {
    const bool exploring = m_nHideReasons == 0;
    // The comparison is exact. A cutscene during a fight gives 0x22, which is neither exploring
    // nor fighting, and everything below is hidden.
    const bool fighting = m_nHideReasons == static_cast<uint32_t>(HudHiding::CombatGui);
    const auto show = [](CGuiPanel* panel, bool visible) {
        if (panel)
            panel->SetVisible(visible);
    };

    if (m_pStyleSelector && (exploring || fighting))
        SetAlphaAtOnce(m_pStyleSelector->m_EventScheduler, 1);
    show(m_pStyleSelector, fighting);
    // Where the name of the target stands, a fight without a locked target has its prompt.
    show(m_pSelectedObject, exploring || (fighting && (!Player() || Player()->m_bTargetLock)));
    for (const Panel type : {Panel::AreaTransition, Panel::MiniMap})
        show(GetPanel(type), exploring);
    for (const Panel type : {Panel::CombatHealth, Panel::SelectedHenchman, Panel::ImprovWeapon,
                             Panel::PlayerStatus, Panel::TextAndImages, Panel::Tutorial})
        show(GetPanel(type), exploring || fighting);
}

void CManagerVorlings::SetHelpBarText(uint32_t strRef) {
    if (auto* bar = Find<CPanelHelpBar>())
        bar->SetHelpText(strRef);
}

void CManagerVorlings::SetHelpBarText(const CExoString& text) {
    if (auto* bar = Find<CPanelHelpBar>())
        bar->SetHelpText(text);
}

// The in-game menu takes the bar over, and closes it with itself.
void CManagerVorlings::ShowPauseHelp(bool paused) {
    if (paused) {
        // Safe to repeat in each paused frame, since Open returns the bar that is there.
        m_pauseHelp = Open<CPanelHelpBar>();
        SetHelpBarText(AppText::PauseHelp);
    } else if (m_pauseHelp) {
        // Reached only if the pause had the bar; one that was opened for another purpose is left
        // alone. Once the bar has been destroyed the safe pointer reads null, and a later bar
        // isn't mistaken for it.
        DeletePanel(Panel::HelpBar);
        m_pauseHelp = nullptr;
    }
}

void CManagerVorlings::ShowChapterScreen(const ChapterCard& card, const CResRef& layout) {
    // A screen that is already closing reads as null, so its card doesn't join a queue that nobody
    // will see; a new screen is made.
    if (m_pChapterScreen)
        return m_pChapterScreen->Enqueue(card);
    auto* screen = Add<CGuiChapterScreen>(PanelFlag::Modal, layout);
    m_pChapterScreen = screen;
    screen->m_bGrabInput = true;
    screen->SetVisible(screen->GetVisible());
    screen->IgnoreEarlyPresses();
    screen->Display(card);
}

void CManagerVorlings::ShowWorldMap(const CExoString& destination) {
    // Checked before the menu opens, which would otherwise stay open without its map.
    if (App().IsPlayerInCombatState()) {
        CExoDebug::Warning(__LINE__, __FILE__, "The world map doesn't open during a fight or its end");
        return;
    }
    auto* menu = Open<CPanelInGameLoop>();
    menu->SetActivePage(Panel::WorldMap);
    menu->m_sWorldMapArea = destination;
}

void CManagerVorlings::SaveGameScene() {
    if (CZypScene* scene = ActiveArea() ? Campaign()->GetScene() : nullptr)
        m_savedScene = std::make_unique<SceneValues>(ReadSceneValues(*scene));
}

void CManagerVorlings::RestoreGameScene() {
    // Taken out first, so that the values are used once at most, even if one of the returns below
    // is reached.
    const std::unique_ptr<SceneValues> saved = std::move(m_savedScene);
    CArea* area = ActiveArea();
    CIniParser art;
    if (!m_bInGame || !area || !art.LoadResource(area->GetLayoutName().CStr(), RESTYPE_ART))
        return;
    // The order matters, as later steps override earlier ones: the area's art, then the current
    // room, then the saved values.
    DotArtLoadScene(art);
    if (!saved || !area->GetCurrentRoom())
        return;
    area->OnEnterNewRoom(nullptr, area->GetCurrentRoom(), true);
    // A script may have changed the scene since the room was entered.
    SetSceneValues(*Campaign()->GetScene(), *saved);
}

void CManagerVorlings::SetFade(FadeDirection direction, float delay, float duration, Vector color) {
    if (!m_pFade)
        m_pFade = Add<CGuiFade>(PanelFlag::Modal);
    // Taken anew if HurryFadeIn gave it up; otherwise one grab lasts through a fade-out and the
    // fade-in that follows.
    if (!m_pFadeInputGrab)
        m_pFadeInputGrab = std::make_unique<CInputTypeManager>(INPUT_GUI);
    m_pFade->SetFade(direction, delay, duration, color);
}

bool CManagerVorlings::IsFadeDone() const {
    // No fade counts as done, so whoever waits for the end goes on after the panel has closed.
    return !m_pFade || m_pFade->IsFadeDone();
}

void CManagerVorlings::HurryFadeIn(float duration) {
    if (!m_pFade || !m_pFade->IsFadingIn())
        return;
    // The opacity never jumps up: at 0.6 it holds until the new fade has made 0.4 of its progress,
    // and falls from there.
    m_pFade->SetFade(FadeIn, 0, duration, m_pFade->m_Color);
    m_pFadeInputGrab.reset();
}

void CManagerVorlings::EndFade() {
    if (!m_pFade)
        return;
    // Must come before Close, after which m_pFade reads null.
    m_pFade->ReleaseInput();
    // Only marks the panel, which is still inside its own Update when it calls this.
    m_pFade.Close();
    m_pFadeInputGrab.reset();
    App().ResetIdleClock();
}
