#pragma once

// The key bindings: a row for each action, with two keys. The player picks a cell, and then presses its new
// key. A key that another action has is taken from that after a question. Edits stay in the screen until they
// are accepted.

#include "game/app/CGamePause.h"
#include "game/hud/Panel.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "input/CInputTypeManager.h"
#include "input/InputSettings.h"

class CManagerVorlings;

class CPanelControlDisplay : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::ControlDisplay;

    enum class Step {
        ShowingResult,
        Browsing,
        Settling, // the key that picked the cell has time to come up
        WaitingForKey,
        Asking,
    };

    explicit CPanelControlDisplay(CManagerVorlings* manager);

    void HandleInputEvent(GuiEvent id, long value) override;
    void Update(float dt) override;

    Step m_step = Step::Browsing;

private:
    struct Binding {
        int action;
        int column;
    };

    void LoadControls();
    void MakeRows();
    void ShowKeys();
    CGuiListBox& KeyList() { return m_keyLists[m_currentColumn]; }

    void OnEnterCell(CGuiControl* cell, long value);
    void OnEnterButton(CGuiControl* button, long value);
    void SelectRow(int row);
    void ScrollTogether();
    void OnUp(CGuiControl*, long value) { MoveFocus(true, value); }
    void OnDown(CGuiControl*, long value) { MoveFocus(false, value); }
    void MoveFocus(bool up, long value);
    void OnLeftOrRight(CGuiControl* control, long value);

    void OnSelect(CGuiControl* control, long value);
    void Pause(Step step, const CExoString& directions);
    void LookForKey();
    std::optional<Binding> FindBinding(uint32_t code) const;
    void Capture(uint32_t code);
    void OnReboundConfirmYes(CGuiControl* control, long value);
    void OnReboundConfirmNo(CGuiControl* control, long value);
    void ShowResult(bool bound);

    void OnSetDefault(CGuiControl* control, long value);
    void ConfirmSaveChanges(CGuiControl* control, long value);
    void OnSaveAndExit(CGuiControl* control, long value);
    void OnExitNoSave(CGuiControl* control, long value);

    CGuiListBox m_actions;
    std::array<CGuiListBox, 2> m_keyLists;
    std::array<CGuiLabel, 5> m_labels;
    CGuiLabel m_directions;
    CGuiButton m_accept;
    CGuiButton m_cancel;
    CGuiButton m_defaults;

    InputSettings m_settings;
    CInputTypeManager m_input{INPUT_GUI};
    CGamePause m_pause;
    size_t m_currentColumn = 0;
    uint64_t m_pauseEnd = 0; // microseconds of real time
    uint32_t m_pendingKey = KeyCode::None;
    int m_sharedTop = 0;      // the first row in view, of all three lists
    bool m_selecting = false; // a row; its other cells must not select it again
};
