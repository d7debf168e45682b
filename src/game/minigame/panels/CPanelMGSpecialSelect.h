#pragma once

// Before a flight: the player moves up to three special weapons from a list into the ship's slots, and
// starts.
//
// Whoever opens the panel calls SetMGData at once. It stays until the flight's reboot takes it away. Only a
// panel that was opened from the menu has a way back.

#include "game/app/CGamePause.h"
#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/minigame/MGParams.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

#include <vector>

class C2DA;
class CManagerVorlings;

class CPanelMGSpecialSelect : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::MGSpecialSelect;
    explicit CPanelMGSpecialSelect(CManagerVorlings* manager);
    ~CPanelMGSpecialSelect() override;

    // The arguments are those of CCampaign::ActivateMiniGame.
    void SetMGData(int miniGame, const CExoString& returnArea, const CExoString& returnWaypoint,
                   bool twoPlayers, int gamepad, bool fromMenu);

private:
    static constexpr size_t SlotCount = std::tuple_size_v<MGSpecialRows>;

    void BindEvents();
    void LoadWeapons();
    void Dress(CGuiIconTextButton& button, int weapon) const;
    void ShowWeapons();
    void UpdateDescription();
    // The number of the slot, or SlotCount for any other control.
    size_t SlotOf(const CGuiControl* control) const;

    void OnMoveItem(CGuiControl* control, long value);
    void OnAdd();
    void OnRemove(size_t slot);
    void OnGo(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnChangeFocus(CGuiControl* control, long value);
    void OnChangeFocusSelected(CGuiControl* control, long value);
    void OnMouseMove(CGuiControl* control, long value);

    CGuiButton m_ButtonBack;
    CGuiButton m_ButtonStart;
    CGuiLabel m_LabelSelected;
    CGuiLabel m_LabelAvailable;
    CGuiListBox m_ListAvailable;
    CGuiLabel m_TGuiLabel;
    CGuiLabel m_LabelDesc;
    DescriptionBox m_ListDesc;
    std::array<CGuiIconTextButton, SlotCount> m_Slots;

    std::unique_ptr<CGamePause> m_pause; // from the game world, which waits for the flight
    std::unique_ptr<C2DA> m_pWeapons;
    // Rows of that table, in the order in which they are shown.
    std::vector<int> m_available;
    std::vector<int> m_chosen;

    int m_nMiniGame = 0;
    CExoString m_sReturnArea;
    CExoString m_sReturnWaypoint;
    bool m_bTwoPlayers = false;
    int m_nGamepad = -1;
    bool m_bFromMenu = false;
};
