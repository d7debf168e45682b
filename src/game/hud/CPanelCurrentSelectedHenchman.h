#pragma once

// The follower who travels with the hero: portrait, health, and what ails them.

#include "game/hud/Panel.h"
#include "game/world/CObjectId.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "gui/controls/CGuiProgressBar.h"

class CCreature;
class CManagerVorlings;

class CPanelCurrentSelectedHenchman : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::SelectedHenchman;

    explicit CPanelCurrentSelectedHenchman(CManagerVorlings* manager);

    // Fades out for the slot of no follower.
    void SetCurrentSelectedHenchman(unsigned char slot, unsigned char subId);
    // Adds or removes a line of the list.
    void SetHenchmanStatus(uint32_t strRef, bool add);

    void Update(float dt) override;

private:
    void ListAilmentsOf(const CCreature& follower);
    void RebuildStatusList();

    CGuiLabel m_lPortrait;
    CGuiLabel m_lBack;
    CGuiLabel m_lDead;
    CGuiProgressBar m_pbHealth;
    CGuiListBox m_lbStatus;
    std::vector<uint32_t> m_statuses;
    CObjectId m_oidFollower; // whose statuses these are
};
