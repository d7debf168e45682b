/*
 * Runs the journal page's buttons and moves the focus between them and the two lists. The
 * constructor loads the layout, binds the events, fills the lists through LoadJournal and then
 * picks the first focus. The active control is the state that the handlers share: it decides
 * whether left and right walk along the buttons or change lists, and whether up and down stay in a
 * list or leave it. Going to the tasks, by key or by mouse, also marks the selected quest as
 * viewed.
 */
#include "game/screens/story/CGuiJournal.h"

#include "core/math/Scalars.h"
#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/items/CPanelInventory.h"
#include "game/screens/story/CPanelMessage.h"
#include "input/CActionTrigger.h"
#include "input/Language.h"

namespace {

enum HelpText : uint32_t {
    FilterHelp = 130128,
    MessagesHelp = 130129,
    PlotHelp = 130130,
    ExitHelp = 130131,
    JournalHelp = 130268,
};

// Relies on Complete being the last filter: 3 + 1 = 4.
constexpr int FilterCount = static_cast<int>(CGuiJournal::Filter::Complete) + 1;

void Disable(CGuiButton& button) {
    constexpr float Seconds = 0.5f;
    button.m_EventScheduler.AddEventFade(1, DisabledAlpha, FadeStep, Seconds, 0, GuiEventType::Replace);
}

} // namespace

CGuiJournal::CGuiJournal(CManagerVorlings* manager)
    : CExplainedPanel(manager) {
    // InitButtons and LoadJournal use the player and the journal without a test, so the page has
    // to give up before either runs.
    if (!Player() || !Player()->m_pJournal) {
        SetToBeDeleted(AfterEvent);
        return;
    }
    m_nGender = Player()->m_nGender;

    StartLoadFromLayout("wqk_journal");
    InitButtons();
    InitControl(m_QuestList, "ListBoxQuests");
    InitControl(m_TaskList, "ListBoxTasks");
    InitControl(m_Description, "LabelDescription", Unlisted);
    InitControl(m_DescList, "ListboxDesc");
    InitControl(m_FilterLabel, "LabelFilter");
    InitControl(m_LegendText, "Llegend");
    InitControl(m_JournalText, "Ljou");
    StopLoadFromLayout();
    // LoadJournal starts from this place each time it fits the list to its rows. Starting from the
    // list's current place would add up the growth with every change of filter.
    m_questListPlace = m_QuestList.m_Extent;
    m_QuestList.SetClickSelectItems(true);
    m_TaskList.SetClickSelectItems(true);
    m_TaskList.m_nListFlags.keepsSelectionActive = false;

    ShrinkPlotCaption();
    BindEvents();
    ShowHelpBar();
    manager->SetHelpBarText(JournalHelp);
    // The rows have to be there before Enter, which looks at the count to choose between the list
    // and the filter button.
    LoadJournal();
    Enter(m_QuestList);
}

// The player is about to see the news, so the icons that announce it go.
void CGuiJournal::OnPanelAdded() {
    if (auto* icons = Gui().Find<CPanelPlayerStatus>())
        for (const PlayerStatus news : {PlayerStatus::JournalUpdated, PlayerStatus::TaskCompleted})
            icons->RemoveStatus(news);
}

void CGuiJournal::BindEvents() {
    // Of what the description binds, the page keys go to the lists instead.
    m_DescList.BindScrolling(*this);
    AddEvent(GuiEvent::PageUp, this, &CGuiJournal::OnPageUp);
    AddEvent(GuiEvent::PageDown, this, &CGuiJournal::OnPageDown);
    AddEvent({GuiEvent::Up, GuiEvent::Down}, this, &CGuiJournal::OnListUpDown);
    AddEvent({GuiEvent::Left, GuiEvent::Right}, this, &CGuiJournal::OnLeftRightButton);
    AddEvent(GuiEvent::MouseMove, this, &CGuiJournal::OnMouseMove);
    // When BindBack reports that it has bound nothing, the page has to close itself.
    if (!CPanelInGameLoop::BindBack(*this, m_ExitButton))
        AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CGuiJournal::OnClose);
}

// --- The buttons.

void CGuiJournal::InitButtons() {
    // An unusable button is still set up from the layout, but it gets no handler and no help text
    // and is faded.
    const auto init = [this](CGuiButton& button, const char* tag, bool usable, uint32_t help,
                             GuiHandlerOf<CGuiJournal> handler) {
        if (usable)
            return InitButton(button, tag, help, handler);
        InitControl(button, tag);
        Disable(button);
    };
    const bool isHimself = !Kiosk && !Player()->m_bPolymorphed;
    init(m_FilterButton, "ButtonFilter", !Kiosk, FilterHelp, &CGuiJournal::OnFilterChange);
    init(m_MessagesButton, "ButtonReview", isHimself, MessagesHelp, &CGuiJournal::OnMessageButton);
    init(m_PlotButton, "ButtonPlot", isHimself, PlotHelp, &CGuiJournal::OnPlotButton);
    InitButton(m_ExitButton, "ButtonExit", ExitHelp, &CGuiJournal::OnClose);
}

// The caption is too long for its button in most languages.
void CGuiJournal::ShrinkPlotCaption() {
    constexpr float LeastAspect = 1.3f, WidthDivisor = 0.8f, Scale = 0.7f;
    CGuiText& caption = m_PlotButton.m_Text;
    // Screens that are no wider than 1.3 times their height keep the layout's caption. 1280 by
    // 1024 stops here, as 1.3 * 1024 is 1331; 1024 by 768 goes on, as 1.3 * 768 is 998.
    if (static_cast<float>(g_nScreenWidth) <= LeastAspect * static_cast<float>(g_nScreenHeight) ||
        CExoString(GetMorvCurrentLanguage()) == "rus" || !caption.m_pString)
        return;
    CGuiExtent box = caption.m_Extent;
    box.width = FloatToInt(static_cast<float>(box.width) / WidthDivisor);
    // Half of the growth goes to the left, so the caption stays centred on its button. A box 120
    // wide becomes 150 and moves left by 15.
    box.left -= (box.width - caption.m_Extent.width) / 2;
    caption.SetExtent(box);
    caption.m_pString->SetScale(Scale);
}

// A key acts when it is released.
void CGuiJournal::OnFilterChange(CGuiControl*, long value) {
    if (E3 || value == ACTION_PRESSED || value == ACTION_HELD)
        return;
    // The remainder leads from Complete back to Open: (3 + 1) % 4 = 0.
    m_nFilter = static_cast<Filter>((static_cast<int>(m_nFilter) + 1) % FilterCount);
    LoadJournal();
}

void CGuiJournal::OnMessageButton(CGuiControl*, long value) {
    // A second press changes nothing as long as the pointer to an open message panel is set.
    if (IsPress(value) && !E3 && !Gui().m_pMessages)
        Gui().m_pMessages = Gui().Add<CPanelMessage>(PanelFlag::Modal);
}

void CGuiJournal::OnPlotButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    CPanelInventory& inventory = *Gui().Open<CPanelInventory>();
    inventory.AddFilter(CPanelInventory::eFilter::Plot);
    inventory.SetTitle(CPanelInventory::PlotItemsText);
}

// Only for a journal that was opened without the in-game menu.
void CGuiJournal::OnClose(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(this);
}

// --- The focus.

CGuiListBox* CGuiJournal::GetActiveList() {
    // With no active control at all, the quest list counts as active. A button is no list box,
    // which gives the null that callers take for a focused button.
    return m_pActiveControl ? m_pActiveControl->AsListBox() : &m_QuestList;
}

CGuiListBox* CGuiJournal::GetListAboveButton() {
    // The buttons on the right lead to the tasks, but fall back on the quests when there are no
    // tasks.
    const bool isOnTheRight = m_pActiveControl == &m_PlotButton || m_pActiveControl == &m_ExitButton;
    if (isOnTheRight && m_TaskList.GetCount() > 0)
        return &m_TaskList;
    return m_QuestList.GetCount() > 0 ? &m_QuestList : nullptr;
}

void CGuiJournal::Enter(CGuiListBox& list) {
    SetActiveControl(list.GetCount() > 0 ? static_cast<CGuiControl*>(&list) : &m_FilterButton, Silently);
}

void CGuiJournal::OnLeftRightButton(CGuiControl*, long value) {
    if (!IsStep(value))
        return;
    ConsumeEvent();
    const CGuiListBox* list = GetActiveList();
    if (!list) {
        // Null from GetActiveList means a button, so left and right go round the four buttons.
        MoveFocusInRing({&m_FilterButton, &m_MessagesButton, &m_PlotButton, &m_ExitButton}, value);
    } else if (list == &m_TaskList && value < 0) {
        Enter(m_QuestList);
    } else if (list == &m_QuestList && value > 0) {
        // Has to be done even if there are no tasks to show, in which case Enter moves the focus
        // to the filter button.
        FlagCurrentQuestAsViewed();
        Enter(m_TaskList);
    }
}

// Within a list the event goes on to that list. Its ends lead to the buttons.
void CGuiJournal::OnListUpDown(CGuiControl*, long value) {
    if (!IsStep(value))
        return;
    const bool down = value < 0;
    if (const CGuiListBox* list = GetActiveList()) {
        // With 5 rows, down from row 3 returns here unconsumed so that the list can take the step.
        // Down from row 4 goes on to the filter button.
        if (down ? list->m_nSelected < list->GetCount() - 1 : list->m_nSelected > 0)
            return;
        SetActiveControl(&m_FilterButton, WithSound);
    } else if (CGuiListBox* above = GetListAboveButton()) {
        // Down from a button comes in at the top of the list, as if the focus went round. Up
        // returns to the row that was selected before.
        if (down)
            above->SetSelectedControl(0, Silently);
        SetActiveControl(above, WithSound);
    }
    // Reached when the focus has moved or had nowhere to go. Left unconsumed, the same step could
    // act a second time on a list.
    ConsumeEvent();
}

// With the focus on a button the page keys still work, and turn the quest list.
void CGuiJournal::TurnPage(GuiEvent direction, long value) {
    ConsumeEvent();
    (m_pActiveControl == &m_TaskList ? m_TaskList : m_QuestList).HandleInputEvent(direction, value);
}

void CGuiJournal::OnMouseMove(CGuiControl* control, long) {
    // The pointer over the tasks counts as looking at them, just as the step to the right does.
    // Once the tasks have the focus there is nothing left to mark.
    if (control == &m_TaskList && m_pActiveControl != &m_TaskList)
        FlagCurrentQuestAsViewed();
}
