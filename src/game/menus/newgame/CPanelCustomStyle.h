#pragma once

// The second step in making a hero of one's own: the player picks his second style. Styles that are locked in
// are his in any case.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/menus/newgame/NewGameScreen.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

#include <deque>

class CPanelCustomStyle : public NewGameScreen {
public:
    static constexpr Panel Type = Panel::CustomStyle;

    explicit CPanelCustomStyle(CManagerVorlings* manager);

    // The screen writes its result there.
    void SetCustomData(std::shared_ptr<CCustomizeData> data);

private:
    struct CustomStyleData {
        int32_t m_nStyleRow = 0;
        bool m_bLocked = false;
        CGuiButton button;
        CGuiLabel icon;
    };

    void Load2DAInfo();
    void FillStyles();
    void PreselectLockedStyles();
    void SyncControls();
    void SetDescription(uint32_t strRef);
    bool IsChosen(const CustomStyleData& style) const;
    bool HasSecondStyle() const { return m_pCustomData && m_pCustomData->m_nChosenStyle >= 0; }
    // By its button or its icon. Null for any other control.
    CustomStyleData* StyleOf(const CGuiControl* control);

    void OnX(CGuiControl* control, long value);
    void OnStyleClicked(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnHelp(CGuiControl* control, long value);
    void OnA(CGuiControl* control, long value);
    void OnAcceptChar(CGuiControl* control, long value);
    void OnB(CGuiControl* control, long value);

    std::deque<CustomStyleData> m_lstStyleData; // the locked ones first
    DescriptionBox m_lbDesc;
    CGuiButton m_btnDone;
    CGuiButton m_btnBack;
    CGuiButton m_btnHelp;
    std::shared_ptr<CCustomizeData> m_pCustomData;
};
