/*
 * Binds numbered pairs of labels to the layout and fills them from a stored score list. The
 * board's row in the rules table gives the list's name, its order and its title.
 */
#include "game/screens/story/CPanelScoreBoard.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/campaign/CScoreList.h"
#include "game/hud/CManagerVorlings.h"
#include "game/world/TableRow.h"

CPanelScoreBoard::CPanelScoreBoard(CManagerVorlings* manager, int board)
    : CGuiPanel(manager) {
    StartLoadFromLayout("scoreboard");
    InitControl(m_title, "LabelTitle");
    for (size_t row = 0; row < RowCount; ++row) {
        // Row 0 binds "LabelName0" and "LabelScore0", row 9 the last pair.
        InitControl(m_names[row], FormatText("LabelName%d", row).CStr());
        InitControl(m_scores[row], FormatText("LabelScore%d", row).CStr());
    }
    InitControl(m_closeButton, "ButtonOk");
    StopLoadFromLayout();

    m_closeButton.AddEvent(GuiEvent::Click, this, &CPanelScoreBoard::OnClose);
    AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Back, GuiEvent::MenuBack}, this,
             &CPanelScoreBoard::OnClose);
    SetActiveControl(&m_closeButton, Silently);
    ShowBoard(board);
}

void CPanelScoreBoard::ShowBoard(int board) {
    const TableRow rule(RulesTable::ScoreBoards, board);
    // Without a title in the table, the layout's own stays.
    if (rule.Has(ScoreBoardColumn::Title))
        m_title.m_Text.m_Params.SetStrRef(static_cast<uint32_t>(rule.Int(ScoreBoardColumn::Title)));

    CScoreList list;
    // The column is inverted for Load: 0 passes true, any other value false.
    list.Load(rule.Text(ScoreBoardColumn::Name), rule.Int(ScoreBoardColumn::HighestFirst) == 0);
    const std::vector<CScoreEntry>& entries = list.GetEntries();
    // Three entries fill rows 0 to 2, numbered from 1; the other rows keep their layout text.
    for (size_t row = 0; row < std::min(RowCount, entries.size()); ++row) {
        m_names[row].m_Text.m_Params.SetText(
            FormatText("%d. %s", row + 1, entries[row].m_sName.GetString(0)));
        m_scores[row].m_Text.m_Params.SetText(FormatText("%d", entries[row].m_nScore));
    }
}

void CPanelScoreBoard::OnClose(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(this);
}
