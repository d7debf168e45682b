/*
 * Lets the player save the running campaign as a new save or in place of an old one. PostCreation
 * fills the list through LoadGames; a pressed row or the save button leads to OnSelectButton,
 * which checks permission and room and then goes on to OnSaveGameConfirmation, by way of a
 * question if a save is to be replaced. That method makes the name, takes the menus down and saves
 * behind a loading screen. m_sSaveName carries the choice across the question, and is empty when
 * no save is to be removed afterwards.
 */
#include "game/menus/saves/CPanelSave.h"

#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/CVorTlkTable.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "platform/text/Ascii.h"
#include "platform/win32/threads/Threads.h"
#include "sound/CExoSound.h"

#include <chrono>

using namespace std::chrono_literals;

namespace {

using Clock = std::chrono::steady_clock;

constexpr uint32_t NewSaveText = 126, OverwriteQuestion = 127, DiskFullText = 6174, NameDetailsText = 71143,
                   NamePrefixText = 93204, ListFullText = 111770, TooManySavesText = 122691;
constexpr uint32_t NewSaveHelp = 130123, SaveHelp = 130124, ReverseSavesHelp = 130122, BackHelp = 88618,
                   ListHelp = 130125;

// Up to this many saves the list still gets its row for a new one, so 4095 saves make 4096 rows.
// From 4096 saves on that row is left out, but the saves are still listed.
constexpr size_t MostListedSaves = 4095;
// This leaves room in the list for a hundred saves that the game makes by itself.
constexpr size_t MostSaves = 3995;
// With less than the least room, the player is asked to make the greater.
constexpr uint64_t LeastRoom = 25 * 1024 * 1024, WantedRoom = 50 * 1024 * 1024;

constexpr auto SoundPauseTime = 250ms, SoundResumeTime = 50ms, LeastScreenTime = 3000ms;
constexpr int WaitingSteps = 17;

CExoString PlainText(uint32_t strRef) {
    STR_RES text;
    App().m_pTalkTable->FetchInternal(strRef, text, false, true);
    return text.m_sText;
}

CExoString Decimal(uint64_t number) {
    return std::to_string(number).c_str();
}

// Drawing the loading screen also keeps the window answering.
void WaitUntil(Clock::time_point end) {
    constexpr auto LongestNap = 50ms;
    for (auto now = Clock::now(); now < end; now = Clock::now()) {
        // Rounding up keeps a rest of less than a millisecond from becoming Sleep(0), which would
        // make the loop spin. With 120 ms left the naps are about 50, 50 and 20 ms, less what the
        // drawing takes.
        const auto nap = std::min(std::chrono::ceil<std::chrono::milliseconds>(end - now), LongestNap);
        Sleep(static_cast<DWORD>(nap.count()));
        DrawLoadingScreen();
    }
}

// The campaign moves the bar as it saves. The rest of the screen's time is spread over further steps.
SaveResult SaveBehindLoadingScreen(const CExoString& name) {
    // The save goes ahead even if the screen can't be opened.
    if (auto* screen = Gui().Open<CPanelLoadingScreen>()) {
        screen->SetSteps(LoadingSteps::Save + WaitingSteps);
        screen->SetCurrentStep(0);
        screen->SetScreenIndex(0);
        screen->UpdateLabel(AppText::Saving, CPanelLoadingScreen::StoryHint);
    }
    g_pExoSound->Pause(1);
    WaitUntil(Clock::now() + SoundPauseTime);

    // The end is fixed before the save, so the time that saving takes counts towards the three
    // seconds.
    const auto end = Clock::now() + LeastScreenTime;
    const SaveResult result = Campaign()->Save(name, SaveType::Named);
    for (int left = WaitingSteps; left > 0 && result == SaveResult::Ok; --left) {
        AdvanceLoadingScreen();
        const auto now = Clock::now();
        // What is left is shared out anew at each step. If the save took 1300 ms, 1700 remain and
        // each of the 17 steps lasts about 100. After a save longer than three seconds the end
        // lies in the past, and the steps run through without waiting. A failed save skips them.
        WaitUntil(now + (end - now) / left);
    }
    // This is reached after a failed save too, so the sound never stays paused.
    g_pExoSound->Resume();
    WaitUntil(Clock::now() + SoundResumeTime);
    CloseLoadingScreen();
    return result;
}

} // namespace

CPanelSave::CPanelSave(CManagerVorlings* manager)
    : CPanelSaveLoad(manager, "wqk_save", NewSaveHelp) {
    InitControl(m_feedback, "FeedbackLabel");
    InitControl(m_save, "ButtonSave");
    InitControl(m_delete, "ButtonDelete");
    InitControl(m_reverse, "ButtonRevOrder");
    InitControl(m_back, "ButtonRtnToGame");
    InitControl(m_caption, "Lsav");
    // The base constructor began loading the layout. It ends only here, so that the controls of
    // both classes are bound in between.
    StopLoadFromLayout();

    m_feedback.m_nFlags.visible = false;
    m_save.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelSave::OnSelectButton);
    m_delete.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelSave::OnDeleteButton);
    m_reverse.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelSave::OnSortButton);
    CPanelInGameLoop::BindBack(*this, m_back);
    InitFocusStops({{&m_GameList, ListHelp},
                    {&m_save, SaveHelp},
                    {&m_delete, DeleteHelp},
                    {&m_reverse, ReverseSavesHelp},
                    {&m_back, BackHelp}});
    LinkFocusStops();
    // The cloud button goes in between the last stop and the first: right from m_back leads to it,
    // and from there to the list.
    InitCloudButton(m_Picture, m_save);
    if (CGuiPanel* helpBar = manager->GetHelpBar())
        helpBar->SetVisible(true);

    // The order of sorting is read here and written back by the destructor, so it outlasts the
    // screen.
    m_bSortAscending = Options().m_bSaveGameSortAscending;
    SetActiveControl(&m_save, Silently);
}

CPanelSave::~CPanelSave() {
    Options().m_bSaveGameSortAscending = m_bSortAscending;
}

// A message about the list must come to lie over this screen.
void CPanelSave::PostCreation() {
    CGuiPanel::PostCreation();
    // In the kiosk no saves are read and no rows are made; a fixed picture stands in for the
    // preview.
    if (Kiosk)
        m_Picture.m_Border.m_Params.SetFillImage("kiosksave");
    else
        LoadGames();
}

// An empty folder marks the row for a new save. HasNewSaveRow, the preview, saving and deleting
// all tell that row by it.
CGuiFilenameButton* CPanelSave::MakeRow(const CGuiButton& prototype, const CExoString& folder) {
    auto* row = new CGuiFilenameButton(prototype, folder);
    if (folder.IsEmpty())
        row->m_Text.m_Params.SetStrRef(NewSaveText);
    row->AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::DoubleClick}, this,
                  &CPanelSave::OnSelectButton);
    row->AddEvent(GuiEvent::Delete, this, &CPanelSave::OnDeleteButton);
    row->AddEvent(GuiEvent::Alternate, this, &CPanelSave::OnSortButton);
    row->AddEvent(GuiEvent::FocusIn, this, &CPanelSave::OnEnterButton);
    return row;
}

void CPanelSave::LoadGames() {
    const auto* prototype = m_GameList.GetProtoItem<CGuiButton>();
    if (!prototype)
        return;
    std::vector<SavedGame> saves = ListSaves(m_bSortAscending);
    const CExoString automatic = MakeSaveName(PlainText(AppText::AutoSavePrefix)),
                     quick = MakeSaveName(QuickSaveName()), leaving = MakeSaveName(LeavingSaveName());
    std::erase_if(saves, [&](const SavedGame& save) {
        // Automatic saves are told by the beginning of their names, the other two kinds by the
        // whole name. Every name begins with an empty prefix, so without the first check such a
        // prefix would clear the list.
        return (!automatic.IsEmpty() && StartsWithIgnoringCase(save.name.CStr(), automatic.CStr())) ||
               save.name.CompareNoCase(quick) || save.name.CompareNoCase(leaving);
    });

    std::vector<CGuiControl*> rows;
    // The new-save row must come first, since HasNewSaveRow looks only at row 0. The warning comes
    // once for each screen, though sorting and deleting load the list again.
    if (saves.size() <= MostListedSaves)
        rows.push_back(MakeRow(*prototype, {}));
    else if (std::exchange(m_bWarnTooMany, false))
        CPanelConfirmation::Tell(ListFullText);
    for (const SavedGame& save : saves)
        rows.push_back(MakeRow(*prototype, save.name));
    ShowRows(rows);
    // This only dims the button. A press still arrives, and AskToDelete ignores it when no save is
    // selected.
    m_delete.m_Text.m_Params.m_fAlpha = saves.empty() ? DisabledAlpha : 1;
}

bool CPanelSave::HasNewSaveRow() const {
    const auto* first = static_cast<CGuiFilenameButton*>(m_GameList.GetControl(0));
    return first && first->m_sFileName.IsEmpty();
}

void CPanelSave::OnEnterButton(CGuiControl* row, long) {
    ShowPreview(static_cast<CGuiFilenameButton*>(row));
}

// --- Saving.

bool CPanelSave::MaySave() {
    const bool allowed = Campaign() && Campaign()->IsSavingAllowed();
    if (!allowed)
        CPanelConfirmation::Tell(AppText::CannotSaveNow);
    return allowed;
}

bool CPanelSave::HasRoom() {
    if (const uint64_t room = RoomForSaves(); room < LeastRoom) {
        // The difference can't wrap, as the room is below the least, which is below the wanted.
        // With 10 MiB free the message names 41943040 bytes.
        SetMessageToken(Decimal(WantedRoom - room));
        CPanelConfirmation::Tell(DiskFullText);
        return false;
    }
    // This count is taken without the filter of LoadGames. At 3995 saves one more is allowed; at
    // 3997 the message names 2, the number that must go.
    if (const size_t count = ListSaves().size(); count > MostSaves) {
        SetMessageToken(Decimal(count - MostSaves));
        CPanelConfirmation::Tell(TooManySavesText);
        return false;
    }
    return true;
}

void CPanelSave::CreateNewSaveName() {
    int hours = 0, minutes = 0, seconds = 0;
    Campaign()->GetFormattedPlayedTime(&hours, &minutes, &seconds);
    int token = 0;
    // After 2 hours and 5 minutes at level 7 the tokens 0 to 2 hold 2, 5 and 7. They must be set
    // before the details text is fetched below. Token 0 also held the name for the overwrite
    // question, so this may run only once that is answered.
    for (const int number : {hours, minutes, int{Player()->m_nLevel}})
        App().m_pTalkTable->SetCustomToken(token++, Decimal(number));
    m_sNewSaveName = MakeNewSaveName(PlainText(NamePrefixText), PlainText(AppText::AutoSavePrefix),
                                     FetchText(NameDetailsText));
}

void CPanelSave::OnSelectButton(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    g_pExoSound->Play2DOneShotCue("gui_button_a");
    // The save button acts on the selected row, while a row acts on itself, selected or not.
    const auto* row = control == &m_save ? SelectedRow() : static_cast<CGuiFilenameButton*>(control);
    // The checks stop at the first that fails, so the player gets one message at most.
    if (!row || !MaySave() || !HasRoom())
        return;
    // The hero of a finished game can begin another as long as his save is there, so that one is kept.
    m_sSaveName = IsMorvMasterSave(row->m_sFileName) ? CExoString() : row->m_sFileName;
    if (m_sSaveName.IsEmpty())
        return OnSaveGameConfirmation(control, value);
    SetMessageToken(m_sSaveName);
    CPanelConfirmation::Ask(OverwriteQuestion).OnOk(this, &CPanelSave::OnSaveGameConfirmation);
}

void CPanelSave::OnSaveGameConfirmation(CGuiControl*, long value) {
    // A screen that is already marked for removal ignores further presses, so one answer can't
    // start two saves.
    if (!IsPress(value) || m_nState.removal != KEEP_ME)
        return;
    CreateNewSaveName();
    if (CGuiPanel* menu = Gui().GetPanel(Panel::InGameLoop))
        menu->SetVisible(false);
    for (const Panel panel : {Panel::Confirmation, Panel::InGameLoop, Type})
        Gui().DeletePanel(panel);

    if (SaveBehindLoadingScreen(m_sNewSaveName) != SaveResult::Ok)
        TellAndPause(AppText::SaveFailed);
    else if (!m_sSaveName.IsEmpty())
        RemoveGame(m_sSaveName);
}

// --- Deleting and sorting.

void CPanelSave::OnDeleteButton(CGuiControl*, long value) {
    if (IsPress(value))
        AskToDelete(SelectedRow());
}

// The same row stays selected.
void CPanelSave::OnSortButton(CGuiControl*, long value) {
    if (!IsPress(value) || Kiosk)
        return;
    const int count = m_GameList.GetCount(), selected = m_GameList.m_nSelected;
    // With a new-save row, row 0 stays and the others mirror among themselves: of 6 rows, 2
    // becomes 4 and 0 stays 0. Without it, row 1 of 5 becomes 3. This must be worked out before
    // LoadGames, which selects the first row.
    const int mirrored = HasNewSaveRow() ? (count - selected) % count : count - 1 - selected;
    m_bSortAscending = !m_bSortAscending;
    LoadGames();
    m_GameList.SetSelectedControl(mirrored, Silently);
}
