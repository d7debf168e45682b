/*
 * Runs the life of the typed panels. Opening looks up the type's row, makes the panel, enters it
 * in the table, hands it to the base manager, and only then applies traits and special cases.
 * Closing empties the table's slot while the object itself may live on until the event or the
 * drawing is over, so the table tells what counts as open and the base manager's list what still
 * exists. Opening and closing can set off further openings and closings, which is why several
 * steps look the panel up again before they go on.
 */
#include "game/hud/CManagerVorlings.h"

#include "core/resources/CExoResMan.h"
#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/ConversationPanels.h"
#include "game/hud/GuiHooks.h"
#include "game/hud/PanelKinds.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "input/CInputTypeManager.h"

namespace {

// Two numbers are kept free: asking for them is no mistake.
constexpr Panel ReservedTypes[] = {Panel{1}, Panel{77}, Panel::None};

constexpr uint32_t LevelUpTutorial = 125344;
constexpr uint32_t AmuletTutorials[] = {0, 71426, 117370, 19536, 71426}; // by the amulet's state

// Two types borrow the slot of another, so opening StaticModal while a Static panel is there finds
// that one and makes no second.
size_t SlotOf(Panel type) {
    if (type == Panel::InventoryAlias)
        return static_cast<size_t>(Panel::Inventory);
    if (type == Panel::StaticModal)
        return static_cast<size_t>(Panel::Static);
    return static_cast<size_t>(type);
}

uint32_t TutorialOf(const PanelKind& kind) {
    const CPlayerCreature* player = Player();
    if (player && kind.type == Panel::CharacterRecord)
        return player->IsLevelUpPending() && !player->IsInCombatMode() ? LevelUpTutorial : 0;
    if (player && kind.type == Panel::Amulet) {
        const size_t state = player->m_cAmulet.GetState();
        // State 1 gives 71426 and state 3 gives 19536; a state of 5 or more lies past the table
        // and gives 0.
        return state < std::size(AmuletTutorials) ? AmuletTutorials[state] : 0;
    }
    return kind.tutorial;
}

void ApplyTraits(const PanelKind& kind, CGuiPanel& panel) {
    // Or-ing keeps a flag that the panel's constructor has set: a missing trait never clears it.
    panel.m_bGrabInput |= kind.Has(PanelTrait::GrabsInput);
    panel.m_bPreventGameDrawing |= kind.Has(PanelTrait::BlocksScene);
    if (kind.Has(PanelTrait::GrabsInput | PanelTrait::BlocksScene))
        panel.SetVisible(panel.GetVisible());
    if (kind.Has(PanelTrait::DeafWhenHidden))
        panel.m_bReceiveInputWhenHidden = false;
    if (kind.Has(PanelTrait::OpensUnasked))
        panel.IgnoreEarlyPresses();
}

// A press that answers what lies over a scene isn't meant for the scene.
bool IsAnswer(const CManagerVorlings& gui, GuiEvent id) {
    // A confirmation takes even Delete, whereas the other panels below leave Delete to the scene.
    if (gui.GetPanel(Panel::Confirmation))
        return true;
    auto* talk = gui.Find<CPanelConversationReply>();
    const bool hasAnswer =
        gui.GetPanel(Panel::Reward) || gui.m_pChapterScreen || (talk && talk->m_replies.IsPointedAt());
    return hasAnswer && id != GuiEvent::Delete;
}

} // namespace

CManagerVorlings::CManagerVorlings() {
    m_nScreenWidth = ScreenWidth;
    m_nScreenHeight = ScreenHeight;
    InstallGuiHooks();
    CFloatyManager::PurgeAllMemory(false);
}

// The panels go while this is still whole, since their destructors ask it for one another.
CManagerVorlings::~CManagerVorlings() {
    // Cleared before the panels go, so that a screen which calls RestoreGameScene while closing
    // doesn't load the area's art again.
    m_bInGame = false;
    CFloatyManager::PurgeAllMemory(true);
    // The last panel is looked up afresh in each round, since a destructor may have changed the
    // list.
    while (m_Panels.GetCount() > 0)
        DestroyNow(m_Panels[m_Panels.GetCount() - 1]);
    if (g_pExoResMan->Exists("SAVEIMAGE", RESTYPE_TGA, nullptr))
        g_pExoResMan->RemoveResourceDirectory("SCRATCH:");
    RemoveGuiHooks();
}

void CManagerVorlings::NewPanel(Panel type, unsigned argument) {
    const PanelKind* kind = FindPanelKind(type);
    if (!kind) {
        if (std::ranges::count(ReservedTypes, type) == 0)
            CExoDebug::Assert(__LINE__, __FILE__, "Unhandled New Panel in the case statement");
        return;
    }
    if (CGuiPanel* existing = m_pPanelTable[SlotOf(type)]) {
        // Nothing else happens to a panel that is already open: the new argument is dropped, and
        // the cursor and traits stay as they are.
        existing->m_fSelfDestroyTimer = 0;
        return;
    }

    if (type == Panel::LoadingScreen)
        CGuiMouseInfo::HideMouseCursor();
    else if (kind->Has(PanelTrait::ShowsCursor))
        CGuiMouseInfo::ShowMouseCursor();

    CGuiPanel* panel = kind->make(this, argument);
    // A panel may find, while it is made, that it has nothing to show.
    const bool leaves = panel->m_nState.removal != CGuiPanel::KEEP_ME;
    // The slot is filled before the panel is added, so code that runs from here on finds it by
    // type. A panel that leaves at once never gets a slot, but is still added, since the manager
    // owns it.
    if (!leaves)
        m_pPanelTable[SlotOf(type)] = panel;
    AddPanel(panel, kind->Has(PanelTrait::Modal) ? PanelFlag::Modal : PanelFlag::None, WithSound);
    if (leaves)
        return;
    ApplyTraits(*kind, *panel);
    // Must follow ApplyTraits, because it overrides flags that the traits may have set.
    AfterOpening(type, *panel, argument);

    // The steps above may have closed the panel again; then it gets neither a tutorial nor
    // PostCreation.
    if (GetPanel(type) == panel) {
        if (Options().m_bShowTutorials)
            panel->m_nTutorial = TutorialOf(*kind);
        panel->PostCreation();
    }
}

void CManagerVorlings::AfterOpening(Panel type, CGuiPanel& panel, unsigned argument) {
    CGuiPanel* pause = GetPanel(Panel::Paused);
    if (type == Panel::Options && pause) {
        pause->m_bReceiveInputWhenHidden = false;
        pause->SetVisible(false);
    } else if (type == Panel::InGameLoop) {
        ShowInGameMenuAlone(true);
    } else if (type == Panel::Paused) {
        panel.m_bGrabInput = false;
        panel.SetVisible(panel.GetVisible());
    } else if (type == Panel::LoadingScreen) {
        // Argument 0 hides the scene behind the loading screen; any other value lets it be drawn.
        panel.m_bPreventGameDrawing = argument == 0;
        panel.SetVisible(panel.GetVisible());
    }
}

void CManagerVorlings::ShowInGameMenuAlone(bool alone) {
    ShowAllInGameGUIs(!alone, HudHiding::InGameMenu);
    CFloatyManager::ShowAllElements(!alone, FloatyHiding::InGameMenu);
    if (CGuiPanel* pause = GetPanel(Panel::Paused))
        pause->SetVisible(!alone);
}

CGuiPanel* CManagerVorlings::GetPanel(Panel type) const {
    // The table has exactly Panel::None slots, so None and whatever lies above it must not be used
    // as an index.
    return type < Panel::None ? m_pPanelTable[static_cast<size_t>(type)].Get() : nullptr;
}

Panel CManagerVorlings::TypeOf(const CGuiPanel* panel) const {
    // When nothing matches, the search ends at the table's size, which is Panel::None. A null
    // panel would match the first empty slot, so callers must pass a real one.
    const auto found = std::ranges::find(m_pPanelTable, panel, &SafePointer<CGuiPanel>::Get);
    return static_cast<Panel>(found - m_pPanelTable.begin());
}

void CManagerVorlings::DeletePanel(Panel type) {
    // Panel::None gets past this check, finds no panel and returns quietly.
    if (type == Panel{0} || type > Panel::None)
        return CExoDebug::Assert(__LINE__, __FILE__, "Unhandled Delete Panel in the case statement");
    const SafePointer<CGuiPanel> panel = GetPanel(type);
    if (!panel)
        return;

    const bool later = FindPanelKind(type)->Has(PanelTrait::LeavesAfterDrawing);
    panel->SetToBeDeleted(later ? CGuiPanel::AfterDrawing : CGuiPanel::AfterEvent);
    // The loading screen plays its movie before it goes, and much may have happened meanwhile.
    if (GetPanel(type) == panel)
        m_pPanelTable[SlotOf(type)] = nullptr;
    // The HUD comes back at once, though the menu may only be marked so far.
    if (type == Panel::InGameLoop)
        ShowInGameMenuAlone(false);
}

void CManagerVorlings::DeletePanel(CGuiPanel* panel) {
    // Type 0 leads a null panel to the assertion in the other overload.
    if (!panel)
        return DeletePanel(Panel{0});
    // A typed panel that is already on its way out has lost its slot, so it arrives in the second
    // branch, where the check keeps it from being marked twice.
    if (const Panel type = TypeOf(panel); type != Panel::None)
        DeletePanel(type);
    else if (panel->m_nState.removal != CGuiPanel::DELETE_ME)
        panel->SetToBeDeleted(CGuiPanel::AfterEvent);
}

CGuiPanel* CManagerVorlings::ExchangePanel(Panel type, CGuiPanel* panel) {
    // Only the table changes. The panel that is given back counts as one without a type from now
    // on, and must be deleted by its pointer.
    return std::exchange(m_pPanelTable[SlotOf(type)], panel);
}

void CManagerVorlings::KeepDialogsInFront() {
    // Each pass moves one panel to the bottom, so the last one handled ends lowest: reward,
    // replies, fade becomes replies, reward, fade, and then fade, replies, reward. The others keep
    // their order.
    for (const CGuiPanel* lowest : {GetPanel(Panel::ConversationReply), m_pFade.AsPanel()})
        std::ranges::stable_partition(m_ModalStack,
                                      [lowest](const CGuiPanel* panel) { return panel == lowest; });
}

void CManagerVorlings::DestroyNow(CGuiPanel* panel) {
    // With the slot empty and the mark set, neither GetPanel nor a KeptPanel hands out this panel
    // while its destructor runs. The memory goes at once, so a panel's own handler must use
    // DeletePanel instead.
    if (const Panel type = TypeOf(panel); type != Panel::None)
        m_pPanelTable[SlotOf(type)] = nullptr;
    panel->m_nState.removal = CGuiPanel::DELETE_ME;
    RemovePanel(panel);
    delete panel;
}

void CManagerVorlings::ClearPanelsTransition() {
    CFloatyManager::PurgeAllMemory(false);
    // A fade or chapter screen that is already closing reads as null here, so it isn't spared.
    const auto stays = [this](CGuiPanel* panel) {
        return panel == GetPanel(Panel::LoadingScreen) || panel == m_pFade.AsPanel() ||
               panel == m_pChapterScreen.AsPanel();
    };
    // Each panel that goes may close or open others, so the search starts again each time.
    while (true) {
        const auto found = std::ranges::find_if_not(m_Panels, stays);
        if (found == m_Panels.end())
            break;
        const SafePointer<CGuiPanel> panel = *found;
        // DeletePanel comes first so that an overridden SetToBeDeleted can do its work. The safe
        // pointer then tells whether the panel still exists and has to be destroyed by hand.
        DeletePanel(panel);
        if (panel)
            DestroyNow(panel);
    }
    // CreateAreaHud applies this to the HUD of the next area.
    m_nHideReasons = 0;
}

void CManagerVorlings::InputEventPassThrough(GuiEvent id, long value) {
    const bool skips =
        id == GuiEvent::PrimaryButton || id == GuiEvent::SecondaryButton || id == GuiEvent::Delete;
    // Releases are ignored, so one push of a button runs the script once.
    if (skips && IsPress(value) && Campaign() && Campaign()->IsInCutscene() && !IsAnswer(*this, id))
        Campaign()->RunRegisteredScript();
}
