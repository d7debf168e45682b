/*
 * Edits the difficulty of fights and of the minigame as two level numbers in m_levels. Adjust,
 * which the mouse wheel uses too, steps a level and wraps it round, then redraws it and its
 * description. Master can be reached in the combat row, but MayAccept turns it down with a
 * message. In a master game MayChange refuses each edit the same way, and what can't be used is
 * dimmed.
 */
#include "game/menus/options/CPanelOptionsDifficulty.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "input/CActionTrigger.h"

namespace {

enum Row { CombatRow = 0, MinigameRow = 1 };

constexpr uint32_t RowNames[] = {155, 164};
// One more than the highest level of each row: fights go up to Master, the minigame stops at Hard.
constexpr uint32_t LevelCounts[] = {Difficulty::Master + 1, Difficulty::Hard + 1};
constexpr uint32_t LevelNames[] = {160, 161, 162, 130201};
constexpr uint32_t Descriptions[][4] = {{111492, 111493, 111494, 130202}, {111495, 111496, 111497, 130202}};

constexpr uint32_t RowHelp = 130116;
constexpr uint32_t MasterGameText = 130282;
constexpr uint32_t MasterSaveDescription = 130283;
constexpr uint32_t StartFromMasterSaveText = 130285;
constexpr uint32_t FinishTheGameFirstText = 130286;

// Caps the stored levels at the top of each row, as they index the tables of names and
// descriptions. A minigame level above Hard is shown as Hard.
std::array<uint32_t, 2> LevelsOf(const CGameOptions& options) {
    return {std::min<uint32_t>(options.GetCombatDifficulty(), Difficulty::Master),
            std::min<uint32_t>(options.GetMinigameDifficulty(), Difficulty::Hard)};
}

} // namespace

CPanelOptionsDifficulty::CPanelOptionsDifficulty(CManagerVorlings* manager)
    : SettingsScreen(manager, {"wqk_opt_diff", "ListBoxDiff"}, Help::InHelpBar,
                     {OptionText::AcceptHelp, OptionText::CancelHelp, OptionText::DefaultsHelp})
    , m_levels(LevelsOf(Options())) {
    LoadDescriptionAndLegend();
    StopLoadFromLayout();
    MakeRoomForRows();
    AddEvent(GuiEvent::Delete, this, &CPanelOptionsDifficulty::OnDefault);
    AddEvent(GuiEvent::Wheel, this, &CPanelOptionsDifficulty::OnMouseWheel);
    m_defaults.m_Text.m_Params.m_fAlpha = App().m_bMasterGame ? DisabledAlpha : 1;

    for (const uint32_t name : RowNames) {
        AddName(name, HighRowHeight);
        AddCell<CGuiLabel>(m_values, HighRowHeight);
    }
    ShowRows();
    ShowValue(CombatRow);
    ShowValue(MinigameRow);
}

// What can't be accepted is dimmed.
void CPanelOptionsDifficulty::ShowValue(int row) {
    SetValueText(row, LevelNames[m_levels[row]]);
    const bool master = m_levels[CombatRow] == Difficulty::Master;
    m_accept.m_Text.m_Params.m_fAlpha = master || App().m_bMasterGame ? DisabledAlpha : 1;
    // Dims the level when it and the game disagree: Master looked at in an ordinary game, or
    // another level in a master game. Master in a master game stays bright.
    if (CGuiControl* cell = m_values.GetControl(CombatRow))
        cell->AsLabel()->m_Text.m_Params.m_fAlpha = master != App().m_bMasterGame ? DisabledAlpha : 1;
}

void CPanelOptionsDifficulty::OnEnterRow(int row) {
    // Without a master save, Master falls through to its ordinary description in the table.
    if (m_levels[row] == Difficulty::Master && App().m_bMasterSave)
        Describe(App().m_bMasterGame ? MasterGameText : MasterSaveDescription);
    else
        Describe(Descriptions[row][m_levels[row]]);
    Gui().SetHelpBarText(RowHelp);
}

bool CPanelOptionsDifficulty::MayChange() {
    if (App().m_bMasterGame)
        CPanelConfirmation::Tell(MasterGameText);
    return !App().m_bMasterGame;
}

void CPanelOptionsDifficulty::Adjust(int row, int direction, bool held) {
    // Held repeats are dropped before MayChange is asked, or they would bring up its message again
    // and again.
    if (held || !MayChange())
        return;
    // The levels are unsigned, so the count is added before the direction to stay above zero. With
    // three levels, a step down from 0 gives (0 + 3 - 1) % 3 = 2.
    m_levels[row] = (m_levels[row] + LevelCounts[row] + direction) % LevelCounts[row];
    ShowValue(row);
    OnEnterRow(row);
}

void CPanelOptionsDifficulty::OnMouseWheel(CGuiControl*, long) {
    ConsumeEvent();
    // Without a selected row m_nSelected is no valid index, so the wheel then does nothing.
    if (m_names.GetSelectedControl())
        Adjust(m_names.m_nSelected, CGuiManager::m_MouseInfo.m_nWheel > 0 ? 1 : -1, false);
}

void CPanelOptionsDifficulty::ShowDefaults() {
    if (!MayChange())
        return;
    // Freshly built options hold the defaults, and the player's own are not touched.
    m_levels = LevelsOf(CGameOptions());
    ShowValue(CombatRow);
    ShowValue(MinigameRow);
    if (m_names.GetSelectedControl())
        OnEnterRow(m_names.m_nSelected);
}

bool CPanelOptionsDifficulty::MayAccept() {
    // Asked first, so a master game shows its own message and not a second one about Master.
    if (!MayChange())
        return false;
    if (m_levels[CombatRow] == Difficulty::Master)
        CPanelConfirmation::Tell(App().m_bMasterSave ? StartFromMasterSaveText : FinishTheGameFirstText);
    return m_levels[CombatRow] != Difficulty::Master;
}

// Master in the combat row doesn't count as a change, since it can't be accepted. A changed
// minigame level still does.
bool CPanelOptionsDifficulty::HasChanges() const {
    const auto stored = LevelsOf(Options());
    return m_levels[MinigameRow] != stored[MinigameRow] ||
           (m_levels[CombatRow] != stored[CombatRow] && m_levels[CombatRow] != Difficulty::Master);
}

void CPanelOptionsDifficulty::WriteOptions() {
    Options().SetMinigameDifficulty(m_levels[MinigameRow]);
    // The campaign, if there is one, hears of the new level while the options still hold the old
    // one.
    if (Campaign())
        Campaign()->OnDifficultyChange(m_levels[CombatRow]);
    Options().SetCombatDifficulty(m_levels[CombatRow]);
    Options().SaveToDisk();
}
