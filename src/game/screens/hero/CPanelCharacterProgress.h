#pragma once

// What the hero has done so far: his kills, what scripts have counted, and the styles that he has used most.

#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;
class CPlayerCreature;

class CPanelCharacterProgress : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::CharacterProgress;

    explicit CPanelCharacterProgress(CManagerVorlings* manager);

private:
    void FillList(CPlayerCreature& player, const CGuiButton& prototype);

    void OnBackButton(CGuiControl* control, long value);
    // The focus stays on the button while the list moves.
    template <GuiEvent Event>
    void PassToList(CGuiControl*, long value) {
        m_ListBoxMain.HandleInputEvent(Event, value);
    }

    Captions m_captions;
    CGuiListBox m_ListBoxMain;
    CGuiButton m_ButtonBack;
};
