#pragma once

// The in-game menu's page of fighting styles: a row for each style, and the style points that are unspent.
//
// The rows are four lists side by side, which select and scroll together. The focus stays on the buttons
// below them, while up and down move through the rows.

#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;
class CStyleDescriptor;

class CPanelStyle : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Style;
    static constexpr int cm_nStyleRowHeight = 25;

    explicit CPanelStyle(CManagerVorlings* manager);

    void PostCreation() override;
    // Reminds the player of his unspent points, unless another message is open.
    void ReportStylePoints();
    // Makes the rows anew, and gives their number. The selected style stays selected.
    int LoadPage();
    // Null without a selected row.
    CStyleDescriptor* GetSelectedStyle() const;
    // Puts the selected style into a quick slot.
    void MapCurrentStyle(unsigned char slot);

private:
    enum Column { Keys, Names, Schools, Levels, ColumnCount };
    using Row = std::array<CGuiControl*, ColumnCount>;
    static constexpr int OpeningsPerReminder = 4;

    void LoadButtons();
    void LoadColumns();
    void SortListByQuickMapping();
    void ShowPoints();
    bool HasPrototypes();
    Row CreateStyleRow(const CStyleDescriptor& style);
    CGuiButton* CreatePictureCell(Column column, Column lookOf);
    void FollowColumn(const CGuiListBox& leader);

    void OnActionButton(CGuiControl* control, long value);
    void OnMapStyles(CGuiControl* control, long value);
    void OnControlSelect(CGuiControl* control, long value);
    template <GuiEvent Event>
    void PassToRows(CGuiControl*, long value) {
        if (value != 0)
            m_lsColumns[Keys].HandleInputEvent(Event, value);
    }

    static inline int m_nNumReminderCountdown = OpeningsPerReminder;

    Captions m_captions;
    CGuiLabel m_lPoints;
    CGuiLabel m_lSortMode; // No layout shows this, since nothing changes the sort mode.
    std::array<CGuiListBox, ColumnCount> m_lsColumns;
    CGuiListBox m_lbDesc;
    CGuiLabel m_lAdvancementPoints;
    CGuiButton m_btnInfo;
    CGuiButton m_btnRemap;
    CGuiButton m_btnBack;
    std::vector<int> m_lstStyles; // in the order of the rows
    bool m_followingColumn = false;
};
