// Screens, the HUD and score boards.

#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/CScoreList.h"
#include "game/campaign/advice/CHintSystem.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/commands/families/Families.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/overlays/Prompts.h"
#include "game/menus/front/CPanelSplashScreens.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/items/CPanelReward.h"
#include "game/screens/maps/CPanelAreaMiniMap.h"
#include "game/screens/story/CGuiChapterScreen.h"
#include "game/screens/story/CPanelScoreBoard.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CWaypoint.h"

namespace {

// --- The in-game menu

void OpenLockedMenu(Panel page, const CExoString& whenClosed) {
    // The page is chosen before the lock, because LockCurrentPage takes no page of its own and so
    // holds whichever one is current. The exit script is stored even when it is empty.
    auto* menu = Gui().Open<CPanelInGameLoop>();
    menu->SetActivePage(page);
    menu->m_sExitScript = whenClosed;
    menu->LockCurrentPage(true);
}

// The script's number is a position in Pages: 1 gives the journal, 5 the world map. A number
// outside 0 to 8, such as -1 or 9, still opens and locks the menu, but with Panel::None as its
// page. Reordering the array changes what existing numbers open.
void ExecuteCommandShowGuiRing(int32_t page, const CExoString& whenClosed) {
    constexpr Panel Pages[] = {Panel::CharacterRecord, Panel::Journal,  Panel::Style, Panel::Henchmen,
                               Panel::Amulet,          Panel::WorldMap, Panel::Save,  Panel::Load,
                               Panel::Options};
    OpenLockedMenu(page >= 0 && page < std::ssize(Pages) ? Pages[page] : Panel::None, whenClosed);
}

// The page takes the place of the notices of what the player has just been given.
void ExecuteCommandShowAmuletGui(std::optional<CExoString> whenClosed) {
    // The pending experience, silver, items, styles and lost items are dropped before the menu
    // opens. Announce in the style commands fills m_lstRewardStyles, so styles that wait there are
    // forgotten as well. Without a player there is nothing to drop, and the menu opens all the
    // same.
    if (CPlayerCreature* player = Player()) {
        player->m_nRewardExperience = player->m_nRewardSilver = 0;
        player->m_lstRewardItems.clear();
        player->m_lstRewardStyles.clear();
        player->m_lstLostItems.clear();
    }
    OpenLockedMenu(Panel::Amulet, whenClosed.value_or(""));
}

void ExecuteCommandShowWorldMap(const CExoString& destination) {
    Gui().ShowWorldMap(destination);
}

// --- Cards and captions

// The colours and the layout each follow a flag that says whether they count.
void ExecuteCommandShowChapterScreen(int32_t title, int32_t text, const CExoString&, float seconds,
                                     bool skippable, const CResRef& background,
                                     std::optional<bool> hasTitleColour, std::optional<Vector> titleColour,
                                     std::optional<bool> hasTextColour, std::optional<Vector> textColour,
                                     std::optional<bool> hasLayout, std::optional<CResRef> layout) {
    // An omitted flag compares unequal to true, so a colour counts when its flag is present and
    // true. If the flag is true but the colour itself was left out, the card still gets an empty
    // optional. The unnamed text parameter is accepted from the script and has no effect here.
    const ChapterCard card{.title = static_cast<uint32_t>(title),
                           .text = static_cast<uint32_t>(text),
                           .seconds = seconds,
                           .skippable = skippable,
                           .image = background,
                           .titleColor = hasTitleColour == true ? titleColour : std::nullopt,
                           .textColor = hasTextColour == true ? textColour : std::nullopt};
    // Both the flag and the layout must be there before the optional is read. In the other cases,
    // such as a true flag without a layout, the card uses "chapscreen".
    Gui().ShowChapterScreen(card, hasLayout == true && layout ? *layout : CResRef("chapscreen"));
}

void ExecuteCommandShowRewardScreen(int32_t text, int32_t experience, int32_t silver,
                                    const CExoString& whenClosed) {
    // The panel opens first and is then filled piece by piece. An amount or text of zero or less
    // adds no entry, so a call with 0, 25, 0 shows experience alone, and one with three zeros
    // opens the panel with nothing added.
    auto* popUp = Gui().Open<CPanelReward>();
    if (experience > 0)
        popUp->AddRewardXP(experience);
    if (silver > 0)
        popUp->AddRewardSilver(silver);
    if (text > 0)
        popUp->AddText(static_cast<uint32_t>(text), "");
    // An empty name leaves m_sDoneScript as the new panel set it, rather than overwriting it with
    // an empty one.
    if (!whenClosed.IsEmpty())
        popUp->m_sDoneScript = whenClosed;
}

void ExecuteCommandShowAreaTransGui(int32_t caption, bool replace) {
    // Removing the old panel first is what lets the test below open a new one. Without replace, a
    // panel that is already up stays as it is and the new caption is ignored.
    if (replace)
        Gui().DeletePanel(Panel::AreaTransition);
    if (!Gui().GetPanel(Panel::AreaTransition))
        Gui().Open<CGuiAreaTransition>()->SetAreaTransitionText(
            CExoLocString(static_cast<uint32_t>(caption)));
}

void ExecuteCommandSplashScreens(const CResRef& slides) {
    // The handle keeps track of a single slide show. An earlier one is closed before the handle is
    // overwritten, since afterwards it could no longer be reached through it.
    Gui().m_pSplashScreens.Close();
    Gui().m_pSplashScreens = Gui().Add<CPanelSplashScreens>(PanelFlag::Modal, slides);
}

void ExecuteCommandMGConfirmation(int32_t group, const CExoString& returnArea,
                                  const CExoString& returnWaypoint, const CResRef& whenDeclined) {
    constexpr uint32_t AcceptText = 28504, DeclineText = 109492;
    // The table is loaded here to check the group's row. A failed load or an absent column leads
    // to a warning and nothing more: the encounter below is started either way, with the group
    // number as the script gave it.
    C2DA groups("mggroupdata");
    const bool loaded = groups.Load2DArray();
    // When the load failed the row gets a null table, and the first branch below is taken before
    // the row is asked for a column.
    const TableRow row(loaded ? &groups : nullptr, group);
    if (!loaded)
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CVirtualMachineCommands::ExecuteCommandMGConfirmation(): Could not open and load "
                           "mggroupdata.2da");
    else if (!row.Has("Message") || !row.Has("Image"))
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CVirtualMachineCommands::ExecuteCommandMGConfirmation(): Could not read STRREF of "
            "image ResRef from mggroupdata.2da");

    Gui().EndFade();
    App().DoMGEncounter(nullptr, group, returnArea, returnWaypoint);
    // The box is looked up, not opened, so this has to come after DoMGEncounter, which is expected
    // to have put it up. The button texts and the script for declining are then set on that box.
    CPanelConfirmation& box = *Gui().Find<CPanelConfirmation>();
    box.m_ButtonOk.m_Text.m_Params.SetStrRef(AcceptText);
    box.m_ButtonCancel.m_Text.m_Params.SetStrRef(DeclineText);
    box.m_ScriptOnCancel = whenDeclined;
}

// --- The map and the world

void ExecuteCommandSetMiniMapMode(MiniMapMode mode) {
    Gui().Open<CPanelAreaMiniMap>()->SetMapMode(mode);
}

void ExecuteCommandSetMapPinEnabled(CGameObject* object, bool on) {
    // A waypoint has its display switched if its map note is enabled. A null object, an object of
    // another kind or a waypoint without an enabled note is left alone, whether the script asks
    // for on or off.
    if (CWaypoint* waypoint = object ? object->AsCWaypoint() : nullptr;
        waypoint && waypoint->m_bMapNoteEnabled)
        waypoint->m_bMapNoteDisplay = on;
}

void ExecuteCommandShowGroundPiles(bool on) {
    if (CArea* area = ActiveArea())
        area->ShowAllGroundPiles(on);
}

void ExecuteCommandExitPlaceableInput() {
    CArtPlaceable::RelinquishInput();
}

void ExecuteCommandDisplayFloatyFeedback(CommandCall& call, CObjectId, int32_t text) {
    // The text is attached to the object that runs the script. The object id that the script
    // passes is accepted but not used.
    constexpr int FeedbackLook = 3; // a row of the table of floaties
    CFloatyManager::CreateFloatyTextFireAndForget(call.Self(), FeedbackLook, text);
}

void ExecuteCommandShowFloaties(bool on) {
    // The two directions are not mirror images: hiding passes FloatyHiding::Script, while showing
    // passes FloatyHiding::All.
    CFloatyManager::ShowAllElements(on, on ? FloatyHiding::All : FloatyHiding::Script);
}

// --- Hints and tutorials

void ExecuteCommandHint(int32_t text, float seconds) {
    CHint(static_cast<uint32_t>(text)).Post(seconds);
}

void ExecuteCommandShowTutorial(CommandCall& call, int32_t type, int32_t id,
                                std::optional<CExoString> dialogue) {
    // Scripts count the types in their own way.
    constexpr uint32_t TYPES[] = {2, 3, 4, 5, 6, 7, 9, 10, 11, 12, 13, 15, 14, 16, 18, 19, 20, 21, 22};
    // TYPES turns the script's count into the game's own. Type 0 becomes 2 and type 6 becomes 9,
    // as 8 is skipped, while types 11 and 12 become 15 and 14, in swapped order. A number outside
    // 0 to 18 falls back to eTutorial::Message instead of being refused.
    const eTutorial tutorial =
        type >= 0 && type < std::ssize(TYPES) ? eTutorial{TYPES[type]} : eTutorial::Message;
    CTutorial::ShowTutorial(tutorial, static_cast<uint32_t>(id), dialogue.value_or(""), call.SelfId());
}

void ExecuteCommandSetLoadHintOverride(int32_t text) {
    // The number is stored as given, unlike the death hint below, which is adjusted first. Without
    // a campaign the call does nothing.
    if (Campaign())
        Campaign()->m_nHintOverride = text;
}

void ExecuteCommandSetDeathHintOverride(int32_t text) {
    // One text number is swapped for another, so a script that still asks for 108520 gets 122547.
    // Other numbers are kept, except that one below CCampaign::None is raised to it.
    constexpr int32_t OutdatedHint = 108520, ItsReplacement = 122547;
    if (Campaign())
        Campaign()->m_nDeathHintOverride =
            text == OutdatedHint ? ItsReplacement : std::max(text, CCampaign::None);
}

// --- The buttons of a fight

int32_t ExecuteCommandGetTutorialMode() {
    return Combat().m_nTutorialMode;
}

void ExecuteCommandSetTutorialMode(int32_t mode) {
    // The mode is stored without a range check, and ExecuteCommandGetTutorialMode returns it
    // unchanged.
    Combat().m_nTutorialMode = mode;
}

void ExecuteCommandSetMonitoredButton(int32_t button) {
    Combat().m_nMonitoredButton = button;
}

// Valid buttons run from 0 to 13. The range check and the loop over the buttons share this count,
// so it must match the values that CombatButton can take.
constexpr int CombatButtonCount = 14;

void ExecuteCommandChangeCombatButtonState(int32_t button, bool active) {
    // Numbers from scripts are checked before they become a CombatButton, so 14 or -1 is ignored
    // without a warning.
    if (button >= 0 && button < CombatButtonCount)
        Combat().m_pCombatInput->SetButtonActiveState(CombatButton{button}, active);
}

void SetAllCombatButtons(bool active) {
    // The loop goes through the command for a single button, so switching them together has the
    // same effect as a script that names each one in turn.
    for (int button = 0; button < CombatButtonCount; ++button)
        ExecuteCommandChangeCombatButtonState(button, active);
}

void ExecuteCommandEnableAllCombatButtons() {
    SetAllCombatButtons(true);
}

void ExecuteCommandDisableAllCombatButtons() {
    SetAllCombatButtons(false);
}

void ExecuteCommandResetCombatInput() {
    Combat().m_pCombatInput->Reset();
}

// --- What the player's screens show

void ExecuteCommandSetAmuletState(int32_t state) {
    // The state is limited from above alone: 7 becomes 4, while a negative number goes to SetState
    // unchanged.
    constexpr int32_t Highest = 4;
    if (Player())
        Player()->m_cAmulet.SetState(std::min(state, Highest));
}

// Scripts name a row of the Progress table, but the player's statistics are keyed by the id found
// in that row's first column. Updating and removing both translate through here, so the same row
// reaches the same entry.
uint32_t ProgressEntryOf(int row) {
    constexpr int IdColumn = 0;
    return static_cast<uint32_t>(TableRow(RulesTable::Progress, row).Int(IdColumn));
}

void ExecuteCommandUpdateScriptedProgressEntry(int32_t row, int32_t value) {
    if (Player())
        Player()->m_cPlayerStats.AddEntry(ProgressEntryOf(row), value);
}

void ExecuteCommandRemoveScriptedProgressEntry(int32_t row) {
    if (Player())
        Player()->m_cPlayerStats.RemoveEntry(ProgressEntryOf(row));
}

// --- Score boards

CExoString NameOfBoard(int board) {
    // The name from the table is the key under which a board is loaded and saved. Changing it in
    // the table makes the commands look for a different board.
    return TableRow(RulesTable::ScoreBoards, board).Text(ScoreBoardColumn::Name);
}

// Adding a score and asking for a position both load through here, so the two work with the same
// sort order. Each call reads the board afresh and returns a list of its own, so changes to it are
// lost unless SaveBoard follows.
CScoreList LoadBoard(int board) {
    constexpr bool Ascending = true;
    CScoreList list;
    list.Load(NameOfBoard(board), Ascending);
    return list;
}

// A failed save is logged with the number of the board. The calling script gets no sign of it.
void SaveBoard(int board, const CScoreList& list) {
    if (!list.Save(NameOfBoard(board)))
        CExoDebug::Warning(__LINE__, __FILE__,
                           FormatText("Score board %d could not be saved.", board).CStr());
}

void ExecuteCommandShowScoreBoard(int32_t board) {
    // As with the splash screens, the earlier board is closed before its handle is replaced.
    Gui().m_pScoreBoard.Close();
    Gui().m_pScoreBoard = Gui().Add<CPanelScoreBoard>(PanelFlag::Modal, board);
}

void ExecuteCommandWriteToScoreBoard(int32_t board, const CExoString& name, int32_t score) {
    // SaveBoard writes a complete list, so the existing entries have to be loaded first and saved
    // again together with the new one.
    CScoreList list = LoadBoard(board);
    list.Add({CExoLocString(name), score});
    SaveBoard(board, list);
}

int32_t ExecuteCommandGetScoreBoardPosition(int32_t board, int32_t score) {
    // The score need not be on the board. The position is worked out against the saved entries,
    // and nothing is added or written.
    return LoadBoard(board).GetPosition(score);
}

void ExecuteCommandClearScoreBoard(int32_t board) {
    // Saving an empty list is what clears the board, so there is no need to load the old one
    // first.
    SaveBoard(board, CScoreList());
}

} // namespace

// Each number is the one a running call reports through CommandCall::Number(). Add receives
// nothing but the number and the function, so the parameter list of a function is the sole
// description here of what its command takes.
void AddScreenCommands(CommandTable& table) {
    table.Add(1025, ExecuteCommandShowGuiRing);
    table.Add(943, ExecuteCommandShowAmuletGui);
    table.Add(752, ExecuteCommandShowWorldMap);

    table.Add(900, ExecuteCommandShowChapterScreen);
    table.Add(948, ExecuteCommandShowRewardScreen);
    table.Add(208, ExecuteCommandShowAreaTransGui);
    table.Add(918, ExecuteCommandSplashScreens);
    table.Add(226, ExecuteCommandMGConfirmation);

    table.Add(1012, ExecuteCommandSetMiniMapMode);
    table.Add(386, ExecuteCommandSetMapPinEnabled);
    table.Add(952, ExecuteCommandShowGroundPiles);
    table.Add(127, ExecuteCommandExitPlaceableInput);
    table.Add(377, ExecuteCommandDisplayFloatyFeedback);
    table.Add(933, ExecuteCommandShowFloaties);

    table.Add(945, ExecuteCommandHint);
    table.Add(947, ExecuteCommandShowTutorial);
    table.Add(917, ExecuteCommandSetLoadHintOverride);
    table.Add(920, ExecuteCommandSetDeathHintOverride);

    table.Add(998, ExecuteCommandGetTutorialMode);
    table.Add(994, ExecuteCommandSetTutorialMode);
    table.Add(995, ExecuteCommandSetMonitoredButton);
    table.Add(988, ExecuteCommandChangeCombatButtonState);
    table.Add(987, ExecuteCommandEnableAllCombatButtons);
    table.Add(986, ExecuteCommandDisableAllCombatButtons);
    table.Add(569, ExecuteCommandResetCombatInput);

    table.Add(891, ExecuteCommandSetAmuletState);
    table.Add(936, ExecuteCommandUpdateScriptedProgressEntry);
    table.Add(937, ExecuteCommandRemoveScriptedProgressEntry);

    table.Add(897, ExecuteCommandShowScoreBoard);
    table.Add(899, ExecuteCommandWriteToScoreBoard);
    table.Add(898, ExecuteCommandGetScoreBoardPosition);
    table.Add(934, ExecuteCommandClearScoreBoard);
}
