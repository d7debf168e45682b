#pragma once

// A large style cross, on which the style that is selected on the page of styles gets a direction.

#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

// What the cross shows of one style.
struct CStyleMapInfo {
    int32_t m_nStyleId = -1;
    int32_t m_nNameRef = 0;
    CExoString m_strIcon;
    int32_t m_nLevel = 0;
    CResRef m_strLevelImage;
};

class CPanelMappingCross : public CGuiPanel {
public:
    explicit CPanelMappingCross(CManagerVorlings* manager);

    void SetToBeDeleted(RemovalTime time) override;

protected:
    virtual void OnLeft(CGuiControl* control, long value);
    virtual void OnRight(CGuiControl* control, long value);
    virtual void OnUp(CGuiControl* control, long value);
    virtual void OnDown(CGuiControl* control, long value);

    CGuiListBox m_lbStyles;

private:
    static constexpr int DirectionCount = 4;
    static constexpr uint8_t NoDirection = 255;

    struct StyleLabels {
        void Show(const CStyleMapInfo& style);

        CGuiLabel icon, name, level;
    };

    void LoadControls();
    void SetupIcons();
    void LoadStyle(int slot);
    // A style that the hero doesn't have leaves the record as it is.
    static void SetData(CStyleMapInfo& info, int style);
    void SetDefaultData();
    void Choose(int direction, long value);
    void Hilight(int direction);
    void MapAndClose();

    void OnArmClicked(CGuiControl* label, long value);
    void OnAction(CGuiControl* control, long value);
    void OnMappingReplaceConfirmation(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    Captions m_captions;
    std::array<StyleLabels, DirectionCount> m_arms;
    CGuiLabel m_lCross;
    CGuiLabel m_lAText;
    CGuiLabel m_lBText;
    CGuiLabel m_lReplaceName;
    CGuiLabel m_lReplaceLevel;
    CGuiLabel m_lToName;
    CGuiLabel m_lToLevel;
    uint8_t m_nDirection = NoDirection; // the quick slot that has been chosen
    CStyleMapInfo m_ToMap;
    std::array<CStyleMapInfo, DirectionCount> m_aSlots;
};

// The cross only to look at: no direction can be chosen.
class CPanelStyleMapper : public CPanelMappingCross {
public:
    static constexpr Panel Type = Panel::StyleMapper;
    using CPanelMappingCross::CPanelMappingCross;

protected:
    void OnLeft(CGuiControl*, long) override { m_lbStyles.m_nFlags.visible = true; }
    void OnRight(CGuiControl*, long) override {}
    void OnUp(CGuiControl*, long) override {}
    void OnDown(CGuiControl*, long) override {}
};
