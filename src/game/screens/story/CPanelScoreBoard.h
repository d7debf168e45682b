#pragma once

// The best entries of a score board that scripts keep (CScoreList.h). The game stands still until the player
// closes it.

#include "game/app/CGamePause.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "input/CInputTypeManager.h"

#include <array>

class CManagerVorlings;

// The columns of the table of score boards.
enum class ScoreBoardColumn { Name = 1, Title = 2, HighestFirst = 4 };

class CPanelScoreBoard : public CGuiPanel {
public:
    // The board is a row of that table.
    CPanelScoreBoard(CManagerVorlings* manager, int board);

private:
    static constexpr size_t RowCount = 10;

    void ShowBoard(int board);
    void OnClose(CGuiControl* control, long value);

    CGamePause m_pause;
    CInputTypeManager m_input{INPUT_GUI};
    CGuiLabel m_title;
    std::array<CGuiLabel, RowCount> m_names;
    std::array<CGuiLabel, RowCount> m_scores;
    CGuiButton m_closeButton;
};
