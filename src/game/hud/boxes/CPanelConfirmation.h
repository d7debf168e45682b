#pragma once

// The game's one message box: a text, OK, and Cancel unless that is hidden. It fits itself to its text.
//
// Both buttons close the box, and the way back presses Cancel, or OK where that stands alone. Whoever wants
// the answer binds a handler of its own, which then closes the box itself.
//
// There may be several boxes, one over the other. The manager knows the one on top, and the next when that goes.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

#include "game/world/CObjectId.h"

class CGamePause;
class CManagerVorlings;

// What the player is told when a save has failed.
inline constexpr uint32_t SaveFailedText = 130700;

class CPanelConfirmation : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Confirmation;

    explicit CPanelConfirmation(CManagerVorlings* manager);
    ~CPanelConfirmation() override;

    // Opens a fresh box with both buttons, or with OK alone. Any other box goes on waiting for its answer below.
    static CPanelConfirmation& Ask(uint32_t strRef);
    static CPanelConfirmation& Ask(const CExoString& text);
    static CPanelConfirmation& Tell(uint32_t strRef);
    static CPanelConfirmation& Tell(const CExoString& text);

    void SetTextLabel(uint32_t strRef);
    void SetTextLabel(const CExoString& text);
    void HideCancelButton(bool hide);
    // For a box that interrupts the game: that stands still until the box goes, and buttons that go down before the
    // player can have seen it don't count.
    void DoAutoPause();
    void SetToBeDeleted(RemovalTime time) override;

    template <class Owner>
    void OnOk(std::type_identity_t<Owner>* target, GuiHandlerOf<Owner> handler) {
        m_ButtonOk.AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click}, target, handler);
    }
    template <class Owner>
    void OnCancel(std::type_identity_t<Owner>* target, GuiHandlerOf<Owner> handler) {
        m_ButtonCancel.AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click}, target,
                                handler);
    }

    CGuiLabel m_LabelConfirmation;
    CGuiButton m_ButtonOk;
    CGuiButton m_ButtonCancel;

    // The offer of a minigame: OK starts one of the group, and Cancel runs the script, or else takes the
    // trigger's transition, or else goes to the destination.
    bool m_bMiniGameOffer = false;
    int m_nMiniGameGroup = 0;
    CExoString m_sDestArea;
    CExoString m_sDestWaypoint;
    CResRef m_ScriptOnCancel;
    CObjectId m_oidTransitionTrigger;

private:
    static CPanelConfirmation& OpenFresh();
    void InitSize();
    void RecenterButtons();
    void OnSelectButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnWayBack(CGuiControl* control, long value);
    void Close();

    std::unique_ptr<CGamePause> m_pGamePause;
    SafePointer<CGuiPanel> m_boxBelow;
};
