#pragma once

// The screen on which the player spends style points on one style.
//
// The style's options are three rows of five gems, and each row is bought from left to right. What he buys
// and takes back changes only a copy of the style, until he leaves and confirms. The screen has no type: the
// page of styles makes it, and the GUI manager keeps it as m_pStyleLevelUp.

#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/Captions.h"
#include "game/hud/DescriptionBox.h"
#include "game/screens/items/GemButtons.h"
#include "gui/controls/CGuiProgressBar.h"

class C2DA;
class CManagerVorlings;
class TableRow;

class CPanelStyleLevelUp : public CGuiPanel {
public:
    CPanelStyleLevelUp(CManagerVorlings* manager, const CStyleDescriptorSimple& style);
    ~CPanelStyleLevelUp() override;

private:
    static constexpr int Rows = 3, Columns = 5;
    static constexpr int BackRow = Rows; // the button counts as a row below the gems
    static constexpr int BarCount = 4;

    void LoadControls();
    void LoadGems();
    void LoadBars();

    static uint64_t BitOf(int row, int column) { return uint64_t{1} << (row * Columns + column); }
    bool IsBought(int row, int column) const { return m_WorkStyle.m_nStyleLevelInfo & BitOf(row, column); }
    bool IsLocked(int row, int column) const { return column > 0 && !IsBought(row, column - 1); }
    // The option under the cursor, as a row of the table of advances, and what it costs. A gem without an
    // option has no cost.
    TableRow CurrentOption() const;
    std::optional<int> CurrentCost() const;
    // When the option can be neither bought nor taken back, `message` may get a text that tells why.
    bool CanToggleState(std::optional<uint32_t>& message) const;

    void UpdateList(int byColumns, int byRows);
    void SetupListFromCurrentRow();
    void SetupRow(int row);
    void UpdatePointsAvailable();
    void SetCostText();
    void SetDescription();
    void ShowHelp();
    void Close();

    template <long Value, int ByColumns, int ByRows>
    void OnDirection(CGuiControl*, long value) {
        if (value == Value)
            UpdateList(ByColumns, ByRows);
    }
    void OnEnter(CGuiControl* control, long value);
    void OnActionButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnExitConfirmationSave(CGuiControl* control, long value);
    void OnExitConfirmationQuit(CGuiControl* control, long value);
    void OnExitConfirmationBack(CGuiControl* control, long value);

    std::unique_ptr<C2DA> m_pLevelUpTable; // null for a style that can't be raised
    Captions m_captions;
    std::array<CGuiLabel, Rows> m_lOptions;
    CGuiLabel m_lDescription;
    CGuiLabel m_lPointsNum;
    CGuiLabel m_lCostNum;
    DescriptionBox m_lbDesc;
    CGuiButton m_ButtonBack;
    std::array<CFlashingGem, Rows * Columns> m_Gems;
    std::array<CGuiProgressBar, BarCount> m_bars;
    CGuiButton m_bUp;
    CGuiButton m_bDown;

    CStyleDescriptorSimple m_WorkStyle;
    uint64_t m_boughtOnEntry;
    int m_nColumn = 0;
    int m_nRow = 0;
    int m_nPoints; // that are left
};
