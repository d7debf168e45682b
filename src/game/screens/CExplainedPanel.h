#pragma once

// A screen whose buttons explain themselves in the help bar while they have the focus. One that lies over
// another leaves the bar as it found it.

#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"

#include <optional>

class CManagerVorlings;

class CExplainedPanel : public CGuiPanel {
public:
    void SetToBeDeleted(RemovalTime time) override;

protected:
    // The help bar shows the resting text, or nothing, once a button has lost the focus.
    explicit CExplainedPanel(CManagerVorlings* manager, std::optional<uint32_t> restingText = {});

    // The text is kept in the control's user data.
    void Explain(CGuiControl& control, uint32_t helpText);
    // Loads the button, and calls the handler when it is accepted or clicked.
    template <class Owner>
    void InitButton(CGuiButton& button, const char* tag, uint32_t helpText, GuiHandlerOf<Owner> handler) {
        InitControl(button, tag);
        Explain(button, helpText);
        button.AddEvent({GuiEvent::Accept, GuiEvent::Click}, static_cast<Owner*>(this), handler);
    }
    // Does nothing while there is no help bar.
    static void ShowHelpBar();
    // One step to the right for a positive value, else to the left. From any other control it goes to the
    // first.
    void MoveFocusInRing(std::initializer_list<CGuiControl*> ring, long value);

private:
    void OnEnter(CGuiControl* control, long value);
    void OnExit(CGuiControl* control, long value);

    std::optional<uint32_t> m_restingText;
    CExoString m_helpBelow; // of the screen below
};

// What the help bar says of a button that closes a screen which lies over another.
inline constexpr uint32_t BackHelpText = 130071;
// What it says on such a screen while no button has the focus.
inline constexpr uint32_t BrowsingHelpText = 130072;
// What it says where no button leads back to the game.
inline constexpr uint32_t BackToGameHelpText = 130780;
// What it says of the button that closes the in-game menu.
inline constexpr uint32_t LeaveMenuHelpText = 88618;
