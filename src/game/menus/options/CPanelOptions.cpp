/*
 * Builds the list of settings screens and acts on the chosen entry. EntryAt turns a row's position
 * into its caption, description and target, and picks the last entry by the state of the game, so
 * FillList, OnControlSelect and OnSelectButton agree on what a row means. Choosing a screen opens
 * its panel, while quitting goes through a question to OnQuitConfirmation, which files a reboot
 * request with the application. The selected row is kept in a static, so a new panel starts where
 * the last one stood.
 */
#include "game/menus/options/CPanelOptions.h"

#include "core/base/SettingsSerializer.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/boxes/TeachingPanels.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/front/FrontEnd.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/menus/options/SettingsScreen.h"
#include "game/minigame/CMiniGame.h"

namespace {

struct Entry {
    uint32_t caption;
    uint32_t description;
    Panel screen = Panel::None;
};

constexpr std::array<Entry, 5> Screens = {{
    {132, 129, Panel::OptionsAudio},
    {133, 130, Panel::CustomVideo},
    {149, 152, Panel::OptionsDifficulty},
    {150, 153, Panel::OptionsFeedback},
    {151, 154, Panel::OptionsControl},
}};
// With five screens this is 5, one past the end of Screens. That position belongs to the entry
// that EntryAt chooses, so the list has six rows.
constexpr int LastEntry = Screens.size();
constexpr Entry QuitGame{26580, 26593};
constexpr Entry QuitMiniGame{26580, 111171};
constexpr Entry Credits{15709, 33212};

constexpr uint32_t BackToGameHelp = 88618, BackToMenuHelp = 130088;
constexpr uint32_t QuitGameQuestion = 42620, QuitMissionQuestion = 16493;

constexpr int RowHeight = 25;

CMiniGame* MiniGame() {
    return Campaign() ? Campaign()->GetMiniGame() : nullptr;
}

bool IsMissionFromMenu() {
    return MiniGame() && MiniGame()->m_bHighScoreMode;
}

// Returns a reference to a constant, never a copy, because OnSelectButton recognizes the credits
// by their address.
const Entry& EntryAt(int position) {
    if (position < LastEntry)
        return Screens[position];
    return Gui().m_bInGame ? QuitGame : MiniGame() ? QuitMiniGame : Credits;
}

} // namespace

CPanelOptions::CPanelOptions(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_options");
    InitControl(m_back, "ButtonBack");
    m_back.AddEvent(GuiEvent::FocusIn, this, &CPanelOptions::OnControlSelect);
    // When BindBack takes the button over for the in-game menu, the panel must not add its own
    // handlers for going back. It then has no title to load either.
    if (!CPanelInGameLoop::BindBack(*this, m_back)) {
        m_back.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelOptions::OnBackButton);
        AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::AlternateAccept, GuiEvent::RightButtonDown},
                 this, &CPanelOptions::OnBackButton);
        InitControl(m_title, "TitleLabel");
    }
    AddEvent(GuiEvent::Up, this, &CPanelOptions::OnListUp);
    AddEvent(GuiEvent::Down, this, &CPanelOptions::OnListDown);

    // The list has a description of its own. Some of its screens use the help bar.
    if (!manager->GetPanel(Panel::HelpBar))
        manager->Open<CPanelHelpBar>()->m_fAlpha = 0;
    FadeHelpBar(false);

    // When E3 is 1 the panel shows only a background and the back button. The list's controls are
    // never initialized, so the back button has to take the focus.
    const bool hasList = E3 != 1;
    if (hasList) {
        InitControl(m_description, "OptionsDescLabel");
        InitControl(m_entries, "OptionsListBox");
        InitControl(m_legend, "Llegend");
        InitControl(m_caption, "Lopt");
    } else {
        SetBackground("ui_mm_optbke3");
    }
    StopLoadFromLayout();
    if (hasList)
        FillList();
    else
        SetActiveControl(&m_back, Silently);
    CGuiMouseInfo::ShowMouseCursor();
}

void CPanelOptions::FillList() {
    m_entries.m_nListFlags.keepsSelectionActive = false;
    const auto* prototype = m_entries.GetProtoItem<CGuiButton>();
    std::vector<CGuiControl*> rows;
    // Without a prototype in the layout no rows are made.
    for (int position = 0; prototype && position <= LastEntry; ++position) {
        auto* row = new CGuiButton;
        row->Initialize(
            {0, 0, m_entries.m_InnerExtent.width, std::max(RowHeight, prototype->m_Extent.height)},
            prototype);
        row->m_Text.m_Params.SetStrRef(EntryAt(position).caption);
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelOptions::OnControlSelect);
        // In a kiosk the screens are dimmed and get no handler for a press. They can still take
        // the focus and show their description, and the last entry keeps working.
        if (Kiosk && position != LastEntry)
            SetAlphaAtOnce(row->m_EventScheduler, DisabledAlpha);
        else
            row->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelOptions::OnSelectButton);
        rows.push_back(row);
    }
    m_entries.AddControls(rows, {.prune = true});
    m_entries.SetSelectedControl(iLastKnownIndex, Silently);
}

// The options are saved whenever the panel is marked for removal, not just on going back. If the
// in-game menu is still open, its help bar, faded out by the constructor, is brought back.
void CPanelOptions::SetToBeDeleted(RemovalTime time) {
    Options().SaveToDisk();
    if (Gui().GetPanel(Panel::InGameLoop))
        FadeHelpBar(true);
    // It stays on the screen until the frame is drawn, beside what takes its place.
    SetVisible(false);
    m_bReceiveInputWhenHidden = false;
    CGuiPanel::SetToBeDeleted(time);
}

void CPanelOptions::OnControlSelect(CGuiControl* control, long) {
    CGuiTextParams& description = m_description.m_Text.m_Params;
    // Moving to the back button clears the list's selection but leaves iLastKnownIndex alone, so
    // the panel still reopens on the last row that had the focus.
    if (control == &m_back) {
        m_entries.SetSelectedControl(CGuiListBox::None, Silently);
        return description.SetStrRef(Gui().m_bInGame ? BackToGameHelp : BackToMenuHelp);
    }
    iLastKnownIndex = control->m_nId;
    SetActiveControl(&m_entries, Silently);
    description.SetStrRef(EntryAt(iLastKnownIndex).description);
}

// The entries and the button for going back form a ring.
void CPanelOptions::MoveFocus(bool up, long value) {
    const bool onBack = m_pActiveControl == &m_back;
    // Up leaves the list only from row 0 and down only from row 5. On other rows the event is not
    // consumed, so the list can make the move itself. From the back button, up leads to row 5 and
    // down to row 0.
    if (!onBack && m_entries.m_nSelected != (up ? 0 : LastEntry))
        return;
    // At the ends the event is consumed even if it is no step, so that the list does not handle it
    // as well.
    ConsumeEvent();
    if (!IsStep(value))
        return;
    m_entries.ClearAutoScroll();
    if (onBack)
        m_entries.SetSelectedControl(up ? LastEntry : 0, WithSound);
    else
        SetActiveControl(&m_back, WithSound);
}

void CPanelOptions::OnSelectButton(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    const Entry& entry = EntryAt(control->m_nId);
    if (&entry == &Credits)
        return ShowCredits();
    if (entry.screen == Panel::None)
        return AskToQuit();
    // In the front end the chosen screen replaces this panel. In a game the panel stays open
    // beneath it.
    if (!Gui().m_bInGame)
        Gui().DeletePanel(this);
    Gui().NewPanel(entry.screen);
}

void CPanelOptions::AskToQuit() {
    // Both kinds of question lead to the same handler. The panel for E3 and kiosks is looked up
    // after it is opened, and the handler is attached only if it is there.
    if (E3 || Kiosk) {
        Gui().NewPanel(Panel::E3QuitGame);
        if (CGuiPanel* question = Gui().GetPanel(Panel::E3QuitGame))
            question->AddEvent(GuiEvent::Accept, this, &CPanelOptions::OnQuitConfirmation);
    } else {
        AskYesOrNo(IsMissionFromMenu() ? QuitMissionQuestion : QuitGameQuestion)
            .OnOk(this, &CPanelOptions::OnQuitConfirmation);
    }
}

void CPanelOptions::OnQuitConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // With the AutoLoad setting on, quitting ends the program. Otherwise it returns to the front
    // end behind a loading screen, whose state is copied into the request.
    const bool endsProgram = SettingsSerializer::GetSetting("Debug", "AutoLoad", 0, false, true);
    auto request = std::make_unique<CRebootInfo>(endsProgram ? RebootKind::Quit : RebootKind::FrontEnd);
    if (!endsProgram) {
        OpenLoadingScreen(LoadingSteps::Request);
        CopyLoadingScreenTo(*request);
        request->m_bReturnToMiniGameMenu = IsMissionFromMenu();
        if (MiniGame())
            MiniGame()->m_bQuit = true;
    }
    // The request is moved away here, so it has to be filled in completely before this.
    App().SetRebootInfo(std::move(request));
    Gui().DeletePanel(Panel::Confirmation);
    Gui().DeletePanel(Panel::InGameLoop);
}

void CPanelOptions::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    Gui().DeletePanel(this);
    // Going back from a minigame uncovers its pause panel and hides the cursor that the
    // constructor showed. In the front end the main menu returns instead.
    if (MiniGame()) {
        Gui().DeletePanel(Panel::HelpBar);
        if (CGuiPanel* pause = Gui().GetPanel(Panel::Paused))
            pause->SetVisible(true);
        CGuiMouseInfo::HideMouseCursor();
    } else if (!Gui().m_bInGame) {
        ReturnToMainMenu();
    }
}
