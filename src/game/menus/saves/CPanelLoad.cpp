/*
 * Lists the saved games, previews the one with the focus and loads or deletes it. LoadGames builds
 * the rows, whose double click shares the load button's handler. OnSelectButton and OnMasterButton
 * store the name and the way of loading in members, because OnLoadGameConfirmation may run only
 * later, from the question's button; it then checks the save and requests the loading. Previews
 * wait for the first half second, which Update counts down.
 */
#include "game/menus/saves/CPanelLoad.h"

#include "core/base/Log.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/Editions.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/SaveStore.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/front/FrontEnd.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "sound/CExoSound.h"

namespace {

constexpr uint32_t LoadQuestion = 118, MasterSaveText = 130660;
constexpr uint32_t UsualHelp = 130072, LoadHelp = 130086, BackToGameHelp = 88618, BackToMenuHelp = 130088,
                   MasterHelp = 130255, ReverseHelp = 130666;

constexpr Vector MasterSaveColor{1, 0, 0};
// The edition for trade shows whose saves visitors can't delete.
constexpr int ShowWithFixedSaves = 1;

} // namespace

CPanelLoad::CPanelLoad(CManagerVorlings* manager)
    : CPanelSaveLoad(manager, "wqk_mainload", UsualHelp) {
    InitControl(m_PlotList, "ListboxPlots");
    InitControl(m_load, "ButtonLoad");
    InitControl(m_back, "ButtonBack");
    InitControl(m_reverse, "RevButton");
    InitControl(m_delete, "ButtonDelete");
    InitControl(m_master, "ButtonMaster");
    InitControl(m_noGames, "LabelNoGames");
    InitControl(m_caption, "Lmai");
    // False means that the screen stands alone. It then needs its own way back, title and help
    // bar, and the title must be taken before the layout's loading stops.
    if (!CPanelInGameLoop::BindBack(*this, m_back)) {
        m_back.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelLoad::OnBackButton);
        AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
                 &CPanelLoad::OnBackButton);
        InitControl(m_title, "TitleLabel");
        FadeHelpBar(true);
    }
    StopLoadFromLayout();

    m_PlotList.m_nFlags.visible = m_master.m_nFlags.visible = false;
    m_load.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelLoad::OnSelectButton);
    m_reverse.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelLoad::OnSortButton);
    m_delete.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelLoad::OnDeleteButton);
    m_master.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelLoad::OnMasterButton);
    InitFocusStops({{&m_load, LoadHelp},
                    {&m_master, MasterHelp},
                    {&m_delete, DeleteHelp},
                    {&m_reverse, ReverseHelp},
                    {&m_back, manager->m_bInGame ? BackToGameHelp : BackToMenuHelp}});
    InitCloudButton(m_Picture, m_load);

    if (Kiosk)
        m_Picture.m_Border.m_Params.SetFillImage("kioskload");
    // Has to come before LoadGames, which moves the focus on to m_back when there is nothing to
    // load.
    SetActiveControl(&m_load, Silently);
    LoadGames();
}

// Only a screen opened here has its back button unlocked; otherwise OnBackButton ignores the
// press.
void CPanelLoad::OpenAlone(Panel returnPanel) {
    if (auto* screen = Gui().Open<CPanelLoad>()) {
        screen->m_bBackLocked = false;
        screen->m_nReturnPanel = returnPanel;
    }
}

void CPanelLoad::LoadGames() {
    std::vector<CGuiControl*> rows;
    // A kiosk lists nothing even when saves exist, and so ends up with loading disabled but
    // without the m_noGames label.
    if (const auto* prototype = m_GameList.GetProtoItem<CGuiButton>(); prototype && !Kiosk) {
        for (const SavedGame& save : ListSaves(m_bSortAscending)) {
            auto* row = new CGuiFilenameButton(*prototype, save.name);
            if (IsMorvMasterSave(save.name))
                row->m_Text.m_Params.SetColor(MasterSaveColor);
            row->AddEvent(GuiEvent::FocusIn, this, &CPanelLoad::OnEnterButton);
            row->AddEvent(GuiEvent::DoubleClick, this, &CPanelLoad::OnSelectButton);
            rows.push_back(row);
        }
    }
    ShowRows(rows);
    m_noGames.m_nFlags.visible = rows.empty() && !Kiosk;
    if (rows.empty())
        DisableLoading();
}

void CPanelLoad::DisableLoading() {
    constexpr float Seconds = 1;
    OnEnterButton(nullptr, GuiPress);
    for (CGuiButton* button : {&m_load, &m_delete}) {
        button->m_EventScheduler.AddEventFade(button->m_Border.m_Params.m_fAlpha, DisabledAlpha, FadeStep,
                                              Seconds, 0, GuiEventType::Replace);
        button->IgnoreMouse();
        if (m_pActiveControl == button)
            SetActiveControl(&m_back, Silently);
    }
}

// Until the delay is over the focus changes no picture; Update then shows whichever row is
// selected. The cast relies on the rows being those that LoadGames makes, and null stands for no
// row.
void CPanelLoad::OnEnterButton(CGuiControl* row, long) {
    if (!Kiosk && m_fPreviewDelay <= 0)
        ShowPreview(static_cast<CGuiFilenameButton*>(row));
}

void CPanelLoad::Update(float dt) {
    constexpr float FadeSeconds = 0.4f;
    // Runs once, in the frame that takes the delay to zero or below: with frames of 0.2 seconds,
    // 0.5 goes to 0.3, 0.1 and then past zero. OnEnterButton tests the same field, so it must be
    // called after the subtraction.
    if (m_fPreviewDelay > 0 && (m_fPreviewDelay -= dt) <= 0) {
        OnEnterButton(SelectedRow(), GuiPress);
        m_Picture.m_Border.m_Params.m_fAlpha = 0;
        m_Picture.m_EventScheduler.AddEventFade(0, 1, FadeStep, FadeSeconds, 0, GuiEventType::Replace);
    }
    CPanelSaveLoad::Update(dt);
}

void CPanelLoad::OnSelectButton(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    g_pExoSound->Play2DOneShotCue("gui_button_a");
    const auto* row = control == &m_load ? SelectedRow() : static_cast<CGuiFilenameButton*>(control);
    if (!row)
        return;
    m_sSaveName = row->m_sFileName;
    // Reset because an earlier press of m_master may have left it true.
    m_bLoadAsMaster = false;
    // A master save gets only a message. The question is asked just when a living hero's game
    // would be lost; with no game or a dead hero the loading starts at once.
    if (IsMorvMasterSave(m_sSaveName)) {
        CPanelConfirmation::Tell(MasterSaveText);
    } else if (Gui().m_bInGame && Player() && !Player()->IsDeadOrDying()) {
        SetMessageToken(m_sSaveName);
        CPanelConfirmation::Ask(LoadQuestion).OnOk(this, &CPanelLoad::OnLoadGameConfirmation);
    } else {
        OnLoadGameConfirmation(control, value);
    }
}

void CPanelLoad::OnMasterButton(CGuiControl* control, long value) {
    if (!IsPress(value) || !SelectedRow())
        return;
    g_pExoSound->Play2DOneShotCue("gui_button_a");
    m_sSaveName = SelectedRow()->m_sFileName;
    m_bLoadAsMaster = true;
    OnLoadGameConfirmation(control, value);
}

void CPanelLoad::OnLoadGameConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Closed before the check, since an error is told in a box of the same kind, which would
    // otherwise be closed with it.
    Gui().DeletePanel(Panel::Confirmation);
    if (const SaveResult result = CheckSave(m_sSaveName); result == SaveResult::Ok)
        RequestLoadGame(m_sSaveName, m_bLoadAsMaster);
    else
        DisplayErrorMessage(result, m_sSaveName);
}

// The result's number goes only to the log; the player reads the same text for every code.
void CPanelLoad::DisplayErrorMessage(SaveResult result, const CExoString& name) {
    LogLine("The save \"%s\" can't be loaded: code %d.\n", name.CStr(), static_cast<int>(result));
    SetMessageToken(name);
    CPanelConfirmation::Tell(AppText::SaveUnusable);
}

void CPanelLoad::OnDeleteButton(CGuiControl*, long value) {
    if (IsPress(value) && E3 != ShowWithFixedSaves)
        AskToDelete(SelectedRow());
}

void CPanelLoad::OnSortButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // ListSaves does the sorting, so turning the order round means building the rows anew.
    m_bSortAscending = !m_bSortAscending;
    LoadGames();
}

void CPanelLoad::OnBackButton(CGuiControl*, long value) {
    // A second press while the panel waits for its removal would open the return panel again.
    if (!IsPress(value) || m_bBackLocked || m_nState.removal != KEEP_ME)
        return;
    FadeHelpBar(false);
    g_pExoSound->Play2DOneShotCue("gui_button_b");
    Gui().DeletePanel(this);
    if (m_nReturnPanel == Panel::Menu)
        ReturnToMainMenu();
    else
        Gui().NewPanel(m_nReturnPanel);
}
