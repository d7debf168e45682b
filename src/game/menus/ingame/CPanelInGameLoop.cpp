/*
 * Runs the in-game menu: a strip of tabs, each of which stands for a page that is a panel of its
 * own in the GUI manager. It opens in two stages. The constructor only starts a fade to black, and
 * Update calls FinishOpening once the screen is covered; a page, lock or map area asked for before
 * then is merely noted. Afterwards m_iCurrentTab is the page that is open and m_nCursorTab the tab
 * under the cursor, and ChangePage brings the two together. Input goes to this panel first and
 * then to the page.
 */
#include "game/menus/ingame/CPanelInGameLoop.h"

#include "core/base/FormatText.h"
#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/menus/front/DemonstrationPanels.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/CExplainedPanel.h"
#include "game/screens/maps/CPanelWorldMap.h"
#include "input/CActionTrigger.h"
#include "input/CXbInput.h"

namespace {

constexpr uint32_t NoText = GuiTextValues::NoStrRef;
constexpr uint32_t BackToGameText = 115254;
constexpr float FadeSeconds = 0.5f;
constexpr float RepeatSeconds = 0.25f;
constexpr Vector Black{0, 0, 0};

// When a page isn't available.
enum Closure : uint32_t { WhilePolymorphed = 1, AtShow = 2, InKiosk = 4 };

// The closures are a set of Closure bits, and one that applies is enough to close the page. The
// closed text is then the description on the cover.
struct TabButton {
    uint32_t name;
    const char* tag;
    const char* image; // that of the lit tab ends in "2"
    Panel page;
    uint32_t closures = 0;
    uint32_t closedText = NoText;
};

// An index into this table is what the campaign remembers as its tab, so another order would
// change the meaning of a remembered number. The tags skip "LabelTab2", so Style has index 1 but
// "LabelTab3".
constexpr std::array<TabButton, CPanelInGameLoop::TabCount> g_TabButtons = {{
    {4922, "LabelTab1", "UI_TAB_CHA", Panel::CharacterRecord},
    {5662, "LabelTab3", "UI_TAB_STY", Panel::Style, WhilePolymorphed | AtShow, 11564},
    {5661, "LabelTab4", "UI_TAB_ITE", Panel::Henchmen, WhilePolymorphed | AtShow},
    {7948, "LabelTab5", "UI_TAB_AMU", Panel::Amulet, WhilePolymorphed | InKiosk, 11567},
    {192, "LabelTab6", "UI_TAB_JOU", Panel::Journal},
    {6604, "LabelTab7", "UI_TAB_MAP", Panel::WorldMap, AtShow, 11563},
    {112, "LabelTab8", "UI_TAB_LOA", Panel::Load, InKiosk, 11562},
    {128, "LabelTab9", "UI_TAB_SAV", Panel::Save, AtShow | InKiosk, 11561},
    {116, "LabelTab10", "UI_TAB_OPT", Panel::Options},
}};

// TabCount for a type that is no page.
int TabOf(Panel page) {
    return static_cast<int>(std::ranges::find(g_TabButtons, page, &TabButton::page) - g_TabButtons.begin());
}

int Wrapped(int tab) {
    // The remainder of a negative number is negative in C++, hence the second step: -1 gives -1 +
    // 9 = 8, and 9 gives 0. The tab that the campaign remembers goes through here too, so it can't
    // index past the table.
    return (tab % CPanelInGameLoop::TabCount + CPanelInGameLoop::TabCount) % CPanelInGameLoop::TabCount;
}

bool IsPolymorphed() {
    return Player() && Player()->m_bPolymorphed;
}

} // namespace

void CGuiButton_OverlayHilite::Draw(float dt) {
    // The border is drawn first, so it lies beneath what the button draws itself.
    if (m_nFlags.active)
        m_Border.Draw(dt);
    CGuiButton::Draw(dt);
}

CPanelInGameLoop::CPanelInGameLoop(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    if (Campaign())
        m_iCurrentTab = Wrapped(Campaign()->m_nInGameTab);
    // Whoever changes his mind needn't wait until the menu has opened.
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::AlternateAccept, GuiEvent::SecondaryButton}, this,
             &CPanelInGameLoop::OnBackButton);
    manager->PlayGuiSound(GuiSound::Menu);
    manager->SetFade(FadeOut, 0, FadeSeconds, Black);
}

CPanelInGameLoop::~CPanelInGameLoop() {
    // The script waits until the panel is destroyed, not just marked for removal. It is skipped
    // when the game is being left or rebooted.
    if (m_pManager->AsVorlingsManager()->m_bInGame && !App().IsRebooting() && !m_sExitScript.IsEmpty())
        Scripts().RunScript(&m_sExitScript, CObjectId::INVALID_OID, false);
}

// The page, its cover and the help bar are separate panels that wouldn't go with this one, so they
// are deleted here by type.
void CPanelInGameLoop::SetToBeDeleted(RemovalTime time) {
    for (const Panel panel : {g_TabButtons[m_iCurrentTab].page, Panel::E3Disabled, Panel::HelpBar})
        Gui().DeletePanel(panel);
    if (Campaign())
        Campaign()->m_nInGameTab = m_iCurrentTab;
    // Nobody else would lift the fade behind which the menu was to open.
    if (std::exchange(m_bOpening, false))
        Gui().SetFade(FadeIn, 0, FadeSeconds, Black);
    Gui().HurryFadeIn(FadeSeconds);
    CGuiPanel::SetToBeDeleted(time);
}

// Gives way to an open menu whose page was asked for. Otherwise it only notes the tab; unlike
// ChangePage, it neither opens nor closes a page.
void CPanelInGameLoop::SetCurrentTab(int tab) {
    if (const auto* menu = Gui().Find<CPanelInGameLoop>(); menu && menu->ShowsWantedPage())
        return;
    m_iCurrentTab = Wrapped(tab);
    if (Campaign())
        Campaign()->m_nInGameTab = m_iCurrentTab;
}

CGuiPanel* CPanelInGameLoop::GetCurrentPage() const {
    return Gui().GetPanel(g_TabButtons[m_iCurrentTab].page);
}

// The result is false when no menu is open, and then neither the button nor the page has been
// bound. The button's text changes in either case, as long as a game is in play.
bool CPanelInGameLoop::BindBack(CGuiPanel& page, CGuiButton& button) {
    if (Gui().m_bInGame)
        button.m_Text.m_Params.SetStrRef(BackToGameText);
    auto* menu = Gui().Find<CPanelInGameLoop>();
    if (menu) {
        button.AddEvent({GuiEvent::Accept, GuiEvent::Click}, menu, &CPanelInGameLoop::OnBackButton);
        page.AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, menu, &CPanelInGameLoop::OnBackButton);
    }
    return menu;
}

void CPanelInGameLoop::OnBackButton(CGuiControl*, long value) {
    // While the menu waits for its removal, a second press would close it and play the sound
    // again.
    if (!IsPress(value) || m_nState.removal != KEEP_ME)
        return;
    Gui().DeletePanel(this);
    Gui().PlayGuiSound(GuiSound::Back);
}

void CPanelInGameLoop::Update(float dt) {
    CGuiPanel::Update(dt);
    // A reward holds every fade back.
    const bool isCovered = Gui().IsFadeDone() || Gui().GetPanel(Panel::Reward);
    // Nothing is built before the black covers the screen. If Back was pressed during the fade,
    // the removal is already set and the menu is never built.
    if (m_bOpening && m_nState.removal == KEEP_ME && isCovered)
        FinishOpening();
}

// The key that has opened the menu or one of its pages also closes it. From another page it leads to its own.
void CPanelInGameLoop::FollowKeysOfPlay() {
    static constexpr std::pair<int, Panel> PageKeys[] = {{KeyAction::Amulet, Panel::Amulet},
                                                         {KeyAction::Followers, Panel::Henchmen},
                                                         {KeyAction::Journal, Panel::Journal}};
    const CXbInput& input = *App().m_pInput;
    // With a box open above the menu, these keys are not the menu's to handle.
    if (!IsOnTop() || !IsSeen())
        return;
    if (input.WasPressedInMenu(KeyAction::Back))
        return OnBackButton(nullptr, GuiPress);
    for (const auto& [key, page] : PageKeys) {
        if (!input.WasPressedInMenu(key))
            continue;
        if (page == g_TabButtons[m_iCurrentTab].page)
            return OnBackButton(nullptr, GuiPress);
        if (!m_bLocked) {
            // The first call moves the cursor, and StopStepping then opens the page under it. That
            // also ends the stepping of a trigger that is still held.
            MoveAndShowTabName(TabOf(page));
            StopStepping();
        }
        return;
    }
}

// The order matters. CreatePanel settles the first tab, which CreateCurrentPage needs, and the map
// can be found only once its page exists. The opening flag is cleared before LockCurrentPage,
// which leaves the tabs alone while it is set.
void CPanelInGameLoop::FinishOpening() {
    m_images.CompleteLoad();
    Gui().SetFade(FadeIn, FadeSeconds, FadeSeconds, Black);
    CreatePanel();
    m_bPreventGameDrawing = true;
    SetVisible(GetVisible());
    CreateCurrentPage();

    // The wanted area has an effect only if the map is the page that has just opened. The player
    // is then kept on it.
    if (auto* map = Gui().Find<CPanelWorldMap>(); map && !m_sWorldMapArea.IsEmpty()) {
        map->SetToArea(m_sWorldMapArea);
        map->ShowWorldMap();
        m_bLocked = true;
    }
    m_bOpening = false;
    LockCurrentPage(m_bLocked);
    // Only a script locks a page.
    for (CGuiPanel* panel : {static_cast<CGuiPanel*>(this), GetCurrentPage()})
        if (m_bLocked && panel)
            panel->IgnoreEarlyPresses();
}

void CPanelInGameLoop::CreatePanel() {
    StartLoadFromLayout("wqk_ingametabs");
    InitControl(m_lTabName, "LabelTabName");
    for (int tab = 0; tab < TabCount; ++tab) {
        const CExoString image = g_TabButtons[tab].image;
        CGuiLabelHilight& label = m_tabs[tab];
        InitControl(label, g_TabButtons[tab].tag);
        label.m_Border.m_Params.SetFillImage(image);
        // The lit picture goes by the name of the plain one, so "UI_TAB_CHA" is lit as
        // "UI_TAB_CHA2".
        label.m_Hilight.m_Params.SetFillImage(image + "2");
        label.IgnoreMouse();

        CGuiButton& button = m_tabButtons[tab];
        InitControl(button, FormatText("ButtonColl%i", tab + 1));
        // The button doesn't activate itself. It reports to OnMouseMove, which finds the tab in
        // the user data and refuses to move while the menu is locked.
        button.m_nFlags.activatesOnHover = button.m_nFlags.activatesOnClick = false;
        button.m_nUserData = tab;
        button.AddEvent(GuiEvent::Click, this, &CPanelInGameLoop::OnMouseMove);
    }
    StopLoadFromLayout();
    AddEvent(GuiEvent::LeftTrigger, this, &CPanelInGameLoop::OnLeftTrigger);
    AddEvent(GuiEvent::RightTrigger, this, &CPanelInGameLoop::OnRightTrigger);

    // Cursor and page have to start on the same tab, or the first StopStepping would change the
    // page.
    m_nCursorTab = m_iCurrentTab = ChooseFirstTab();
    SetUpJournalPulse();
    Gui().NewPanel(Panel::HelpBar);
}

int CPanelInGameLoop::ChooseFirstTab() const {
    if (E3 == 1)
        return TabOf(Panel::Options);
    // Unspent points lead to the character's page in place of the remembered one, but not over a
    // page that was asked for, nor while polymorphed.
    const bool hasPointsToSpend = Player() && Player()->m_nUnassignedPoints > 0 && !IsPolymorphed();
    return hasPointsToSpend && !ShowsWantedPage() ? CharacterTab : m_iCurrentTab;
}

// One that a script or a key has asked for.
bool CPanelInGameLoop::ShowsWantedPage() const {
    return m_opensWithPage || !m_sWorldMapArea.IsEmpty() || m_bLocked;
}

// The journal's tab pulses while the HUD tells of news in it.
void CPanelInGameLoop::SetUpJournalPulse() {
    const auto* icons = Gui().Find<CPanelPlayerStatus>();
    if (m_bLocked || !icons || !icons->IsStatusActive(PlayerStatus::JournalUpdated))
        return;
    // The pulse lies exactly over the tab, so the tabs must have got their extents from the layout
    // before this.
    m_journalPulse.SetExtent(m_tabs[TabOf(Panel::Journal)].m_Extent);
    m_journalPulse.m_Border.m_Params.SetFillImage("ui_tab_jou3");
    m_journalPulse.m_Border.m_Params.SetPulsingAlpha(true, true, true);
    m_journalPulse.IgnoreMouse();
    AddControl(&m_journalPulse);
}

void CPanelInGameLoop::CreateCurrentPage() {
    const TabButton& tab = g_TabButtons[m_iCurrentTab];
    m_lTabName.m_Text.m_Params.SetStrRef(tab.name);
    // Cleared before the page is made, so that a text the page may set for itself isn't wiped.
    Gui().SetHelpBarText(CExoString());
    Gui().NewPanel(tab.page);
    // Opening the journal shows the news, so the pulse is gone until the menu is built again.
    if (tab.page == Panel::Journal)
        RemoveControl(&m_journalPulse);
    CoverPageIfDisabled();
    SetActiveControl(&m_tabs[m_iCurrentTab], Silently);
}

void CPanelInGameLoop::CoverPageIfDisabled() {
    const TabButton& tab = g_TabButtons[m_iCurrentTab];
    // Gathers what applies now into one set of bits. Polymorphed in the full game gives 1; Style
    // has 1 | 2 = 3, and 3 & 1 isn't zero, so it is covered. The journal has no bits and never is.
    const uint32_t closures =
        (IsPolymorphed() ? WhilePolymorphed : 0u) | (E3 ? AtShow : 0u) | (Kiosk ? InKiosk : 0u);
    if ((tab.closures & closures) == 0)
        return Gui().DeletePanel(Panel::E3Disabled);
    // The page itself still exists underneath. HandleInputEvent and HitCheckMouse look for the
    // cover, and keep input from the page while it is there.
    if (auto* cover = Gui().Open<CPanelE3Disabled>()) {
        Gui().BringPanelToFront(cover);
        cover->SetDescription(IsPolymorphed() ? NoText : tab.closedText, true);
        Gui().SetHelpBarText(BackToGameHelpText);
    }
}

// The cursor is set even when the page stays the same, so the two agree on every way out.
void CPanelInGameLoop::ChangePage(int tab) {
    m_nCursorTab = tab;
    if (tab == m_iCurrentTab)
        return;
    Gui().DeletePanel(g_TabButtons[m_iCurrentTab].page);
    m_iCurrentTab = tab;
    CreateCurrentPage();
    // Under a lock only the current tab is visible, and the current tab has just changed.
    LockCurrentPage(m_bLocked);
}

void CPanelInGameLoop::SetActivePage(Panel type) {
    const int tab = TabOf(type);
    if (tab == TabCount)
        return;
    if (!m_bOpening)
        return ChangePage(tab);
    // Before the menu is built there is no page to swap, so the tab is only noted. The flag keeps
    // ChooseFirstTab from preferring the character's page.
    m_nCursorTab = m_iCurrentTab = tab;
    m_opensWithPage = true;
}

void CPanelInGameLoop::LockCurrentPage(bool lock) {
    m_bLocked = lock;
    // During the opening the tabs haven't been loaded yet, so only the lock is noted.
    // FinishOpening calls this again to hide them.
    for (int tab = 0; tab < TabCount && !m_bOpening; ++tab)
        m_tabs[tab].m_nFlags.visible = !lock || tab == m_iCurrentTab;
    m_journalPulse.m_nFlags.visible = !lock;
}

// Moves only the cursor and the name. The page stays until ChangePage is called, which is what
// lets a held trigger run past pages without building them.
void CPanelInGameLoop::MoveAndShowTabName(int tab) {
    m_nCursorTab = tab;
    SetActiveControl(&m_tabs[tab], Silently);
    Gui().PlayGuiSound(GuiSound::Move);
    m_lTabName.m_Text.m_Params.SetStrRef(g_TabButtons[tab].name);
}

void CPanelInGameLoop::OnTrigger(int direction, long value) {
    // While one trigger is stepping, the other is ignored. Its release would otherwise end the
    // stepping.
    if (m_bLocked || m_stepDirection == -direction)
        return;
    // The wheel presses the triggers too, but is meant for the page's lists.
    const bool byWheel = CGuiManager::m_MouseInfo.m_nWheel != 0;
    if (IsPress(value) && !byWheel) {
        MoveAndShowTabName(Wrapped(m_nCursorTab + direction));
        ChangePage(m_nCursorTab);
        m_stepDirection = direction;
        // Starting below zero makes the first repeat wait twice as long: from -0.25 to 0.25 is
        // half a second, and each later one takes a quarter.
        m_fTabRepeat = -RepeatSeconds;
    } else if (value != ACTION_HELD) {
        StopStepping();
    }
}

// Opens the page on which the cursor has come to rest. A trigger held from tab 0 opens tab 1 at
// once, only passes over 2, and opens 3 if it is released there.
void CPanelInGameLoop::StopStepping() {
    m_stepDirection = 0;
    ChangePage(m_nCursorTab);
}

bool CPanelInGameLoop::IsOnTop() const {
    return m_pManager->GetPosInModalStack(this) == m_pManager->m_ModalStack.GetCount() - 1;
}

// While a trigger is held only the cursor moves on.
void CPanelInGameLoop::RepeatStep(float dt) {
    // A page may have opened a box, which then gets the trigger's release.
    if (!IsOnTop())
        return StopStepping();
    m_fTabRepeat += dt;
    if (m_fTabRepeat >= RepeatSeconds) {
        m_fTabRepeat = 0;
        MoveAndShowTabName(Wrapped(m_nCursorTab + m_stepDirection));
    }
}

void CPanelInGameLoop::OnMouseMove(CGuiControl* control, long) {
    const int tab = static_cast<int>(control->m_nUserData);
    // Staying on the same tab must not repeat the sound or cut short a held trigger.
    if (m_bLocked || tab == m_nCursorTab)
        return;
    MoveAndShowTabName(tab);
    StopStepping();
}

void CPanelInGameLoop::Draw(float dt) {
    if (m_bOpening)
        return;
    CGuiPanel::Draw(dt);
    // A menu on its way out no longer steps or follows keys, or it could open a new page after its
    // own was deleted.
    if (m_nState.removal != KEEP_ME)
        return;
    if (m_stepDirection != 0)
        RepeatStep(dt);
    FollowKeysOfPlay();
}

void CPanelInGameLoop::HandleInputEvent(GuiEvent id, long value) {
    // What a script shows is to be seen first.
    const bool isUnseen = m_bOpening && (m_bLocked || !m_sWorldMapArea.IsEmpty());
    if (m_nState.removal != KEEP_ME || isUnseen)
        return;
    CGuiPanel::HandleInputEvent(id, value);
    if (Kiosk)
        RealTimer().SetSnapshotTime(1);
    // Looked up after the panel's own handlers have run, since a trigger may just have changed the
    // page.
    CGuiPanel* page = GetCurrentPage();
    // The page gets no pointer events here, as HitCheckMouse leads the mouse to its controls.
    // While a trigger is held it gets nothing, since the cursor may already be on another tab.
    if (page && !IsPointerEvent(id) && m_stepDirection == 0 && !Gui().GetPanel(Panel::E3Disabled))
        page->HandleInputEvent(id, value);
}

CGuiObject* CPanelInGameLoop::HitCheckMouse(int x, int y) {
    CGuiObject* hit = CGuiPanel::HitCheckMouse(x, y);
    CGuiPanel* page = GetCurrentPage();
    // The strip of tabs comes first. The page is asked only if the mouse is over nothing of the
    // menu's own and no cover lies on the page.
    if (m_pMouseOverObject || !page || Gui().GetPanel(Panel::E3Disabled))
        return hit;
    return page->HitCheckMouse(x, y);
}
