#pragma once

// The style cross: the styles of the first four quick slots, and the name of the one in use.
//
// Releasing a direction switches to its style in a fight, and only points at it outside one. Holding a
// direction opens the quick style list. The GUI manager keeps the cross as m_pStyleSelector.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;
class CPlayerCreature;

class CPanelCombatStyleSelector : public CGuiPanel {
public:
    using CGuiPanel::CGuiPanel;

    // Only while the fight has the input.
    void HandleInputEvent(GuiEvent id, long value) override;
    // Starts the hero's switch to the style of that quick slot.
    virtual void PerformAction(unsigned char slot);
};

class CPanelCombatStyleSelector1 : public CPanelCombatStyleSelector {
public:
    // The quick slots that the cross shows.
    enum Direction : int { NoDirection = -1, Left = 0, Right = 1, Up = 2, Down = 3, DirectionCount = 4 };

    explicit CPanelCombatStyleSelector1(CManagerVorlings* manager);

    // The value is an ActionState, which is negative for left and down. The control isn't used.
    void OnLeft(CGuiControl*, long value) { OnDirection(Left, -value); }
    void OnRight(CGuiControl*, long value) { OnDirection(Right, value); }
    void OnUp(CGuiControl*, long value) { OnDirection(Up, value); }
    void OnDown(CGuiControl*, long value) { OnDirection(Down, -value); }
    // A numbered key, for any of the ten quick slots.
    void OnStyleKey(int slot, long value);
    void DoTimer(long value);
    void PerformAction(unsigned char slot) override;

    // The quick slots have changed.
    void SetupIcons();
    // The hero's style has changed.
    void SetToStyleId(int style);
    // Chi or focus has changed, so other styles may be out of reach.
    void ResyncToPlayer();
    void SetToImprovWeaponMode(bool on);

    void ShowStyleName(bool show) { m_lStyleName.m_nFlags.visible = m_nameShown = show; }
    CGuiExtent GetStyleNameExtent() const { return m_lStyleName.m_Extent; }
    // The bottom of the screen while the name is hidden.
    int GetTopOfStyleName();

    void Update(float dt) override;
    void Draw(float dt) override;

    CGuiLabel m_lStyleName;
    std::array<CGuiLabel, DirectionCount> m_lIcons;

private:
    struct SlotState {
        // True when one of the two flags has changed.
        bool Refresh(const CPlayerCreature& player);
        bool IsIconDisabled() const { return shortOfChi || shortOfFocus; }

        int focusNeeded = 0;
        int chiNeeded = 0;
        bool shortOfChi = false;
        bool shortOfFocus = false;
    };

    void LoadControls();
    void ScaleForDevice();
    void ShowCross();
    void PlaceTouchAreas();

    void OnDirection(int slot, long state);
    void HandleDirectionPress(int slot);
    void OpenQuickList();

    void ActivateDirection(int slot);
    void LightArm(int slot);
    void SetupDirection(int slot);
    void ShowStyle(int style, bool announce);
    void SetName(int style);
    void ShowFlash(int slot);
    void SetAllControlsAlpha(float alpha);

    CGuiLabel m_lFlash;
    CGuiLabel m_lCross;
    std::array<CGuiLabel, DirectionCount> m_lLitCrosses;
    CGuiLabel m_lExploreDir;

    bool m_nameShown = true;
    bool m_bSetupPending = false;
    int m_nPendingName = -1;
    float m_fHoldTime = 0;
    float m_fSwitchCooldown = 0;
    bool m_bHolding = false;
    int m_nLastDirection = NoDirection;
    int m_nCurrentStyle = -1;
    std::array<SlotState, DirectionCount> m_aSlotState;
    float m_fControlsAlpha = 1;
};
