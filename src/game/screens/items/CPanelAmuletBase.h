#pragma once

// What the two screens of the amulet share: its picture with a socket for each usable slot, the list of the
// hero's gems, and the rules for setting a gem in and taking it out.
//
// A derived screen loads the layout. Without a player the amulet counts as missing, and there are no gems.

#include "game/hud/DescriptionBox.h"
#include "game/screens/BrowsedList.h"
#include "game/screens/CExplainedPanel.h"
#include "game/screens/items/GemButtons.h"

class CGem;

class CPanelAmuletBase : public CExplainedPanel {
public:
    void HandleInputEvent(GuiEvent id, long value) override;

protected:
    explicit CPanelAmuletBase(CManagerVorlings* manager);

    static int GetAmuletState();
    // While the layout is being loaded.
    void InitSlotButtons();
    void ShowAmuletPicture();
    void LoadAmulet();

    // Builds the list and the sockets anew, and keeps the selection's place.
    void Refresh(bool afterEquip);
    void SetTotalGemsText();
    void SetUsedSlotsText();

    void OnEquipButtonPress(CGuiControl* control, long value);
    void OnReorderButtonPress(CGuiControl* control, long value);
    void OnGoToCharStats(CGuiControl* control, long value);

    BrowsedList m_lbGems;
    CGuiLabel m_lblAmulet;
    DescriptionBox m_lbDescription;
    CGuiLabel m_lblTotalText;
    CGuiLabel m_lblUsedText;
    std::vector<CFlashingGem> m_pSlotButtons;

private:
    void LoadGemList();
    // Null without a prototype.
    std::unique_ptr<CGuiEquipableGemButton> CreateGemControl(const CGem& gem, bool equipped);
    static CGem* GetGemFromListboxControl(const CGuiControl& row);
    void SetDescription(uint32_t strRef);
    void Equip(const CGem& gem, int index);
    void Unequip(int slot);

    void OnSelectGem(CGuiControl* row, long value);
    void OnReorderConfirmed(CGuiControl* control, long value);

    SafePointer<CGuiControl> m_pLastSelectedGem;
};
