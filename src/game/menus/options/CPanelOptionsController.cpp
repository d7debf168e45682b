/*
 * Lets the player choose between two button layouts for each of two control modes. Moving through
 * the list only previews: ShowLayout puts the action of each button into its label and user data.
 * ControlSchemePressed then stores the actions held there for the current mode, saves them and
 * opens a CPanelNewButton as a message. The triggers, or a click on their caption, change the mode
 * through ShowMode, which returns to the layout chosen for that mode.
 */
#include "game/menus/options/CPanelOptionsController.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "input/CXbInput.h"

namespace {

constexpr int Modes = CGameOptions::ControlModeCount;
constexpr int LayoutCount = 2;
constexpr int ButtonsInLayout = 8;
constexpr int StyleWithoutLayouts = 2;

constexpr uint32_t ModeNames[Modes] = {15103, 14922};
// Indexed by mode and then by action, not by button. The second mode names eight actions and
// leaves the remaining entries 0, so its layouts keep to actions 0 to 7.
constexpr uint32_t ActionNames[Modes][CGameOptions::ButtonCount] = {
    {194, 378, 182, 179, 187, 177, 184, 42313, 190, 74363},
    {191, 190, 235, 378, 236, 237, 177, 184},
};
constexpr uint32_t UnboundName = 193;

// The actions of A, B, X, Y, black, white and the two triggers.
constexpr int Layouts[Modes][LayoutCount][ButtonsInLayout] = {
    {{0, 2, 9, 7, 3, 1, 5, 6}, {0, 2, 9, 7, 3, 1, 5, 6}},
    {{0, 2, 1, 5, 4, 3, 7, 6}, {0, 2, 1, 3, 4, 5, 7, 6}},
};
constexpr uint32_t LayoutNames[LayoutCount] = {176, 178};
constexpr uint32_t LayoutDescriptions[LayoutCount] = {181, 183};

constexpr uint32_t LayoutChosenText = 120, PressAButtonText = 57201;

} // namespace

CPanelNewButton::CPanelNewButton(CManagerVorlings* manager, uint32_t text)
    : CGuiPanel(manager) {
    StartLoadFromLayout("newbutton");
    InitControl(m_press, "LabelPress");
    StopLoadFromLayout();
    m_press.m_Text.m_Params.SetStrRef(text);
    // All these events share one handler, so whichever button is pressed closes the message.
    AddEvent({GuiEvent::Accept, GuiEvent::Back, GuiEvent::Delete, GuiEvent::Alternate, GuiEvent::LeftTrigger,
              GuiEvent::RightTrigger, GuiEvent::White, GuiEvent::Black, GuiEvent::PrimaryButton},
             this, &CPanelNewButton::OnButton);
}

void CPanelNewButton::OnButton(CGuiControl*, long value) {
    // The deletion waits until the event is over, because the panel is still running its own
    // handler here.
    if (IsPress(value))
        SetToBeDeleted(AfterEvent);
}

CPanelOptionsController::CPanelOptionsController(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    // Comes first because LoadControls takes the pictures from the options and the loop below
    // reads the controller style from them.
    Options().SetControllerType(App().m_pInput->GetControllerType(0));
    LoadControls();
    AddEvent(GuiEvent::Delete, this, &CPanelOptionsController::SaveAndExit);
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
             &CPanelOptionsController::OnBackButton);
    AddEvent({GuiEvent::LeftTrigger, GuiEvent::RightTrigger}, this,
             &CPanelOptionsController::OnRightLeftTrigger);

    const auto* prototype = m_layouts.GetProtoItem<CGuiLabelHilight>();
    std::vector<CGuiControl*> rows;
    // Without a prototype in the layout, or with a style that has no layouts, the loop ends at
    // once and the list stays empty.
    for (int layout = 0;
         prototype && layout < LayoutCount && Options().m_nControllerStyle != StyleWithoutLayouts; ++layout) {
        auto* row = new CGuiLabelHilight;
        row->Initialize(prototype->m_Extent, prototype);
        row->m_Text.m_Params.SetStrRef(LayoutNames[layout]);
        row->AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click}, this,
                      &CPanelOptionsController::ControlSchemePressed);
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelOptionsController::OnControlSchemeSelect);
        // The handlers use the m_nId of a row as its layout number, so the rows go in by layout
        // order.
        rows.push_back(row);
    }
    m_layouts.AddControls(rows, {});
    SetActiveControl(&m_layouts, Silently);
    // Comes last, as it selects one of the rows just added.
    ShowMode(0);
}

void CPanelOptionsController::LoadControls() {
    StartLoadFromLayout("opt_controller");
    m_captions.Load(*this, {"TitleLabel", "LabelInfo", "LabelButtonA", "LabelButtonAText", "LabelButtonB",
                            "LabelDPad", "LabelDPadText", "LabelTrig"});
    // These two captions can be clicked, and do the same as the buttons they describe.
    BindClick(m_captions.Load(*this, "LabelButtonBText"), this, &CPanelOptionsController::OnBackButton);
    BindClick(m_captions.Load(*this, "LabelTrigText"), this, &CPanelOptionsController::OnModeClicked);
    InitControl(m_layouts, "ListBoxModes");
    InitControl(m_description, "OptionsDescLabel");
    InitControl(m_controller, "LabelImage");
    InitControl(m_modeName, "LabelMode");
    for (int button = 0; button < CGameOptions::ButtonCount; ++button) {
        // The layout must hold an ActionButton and a ButtonImage for each number from 0 up to
        // ButtonCount - 1.
        InitControl(m_actionButtons[button], FormatText("ActionButton%d", button));
        InitControl(m_buttonImages[button], FormatText("ButtonImage%d", button));
        m_actionButtons[button].AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::Click}, this,
                                         &CPanelOptionsController::SpawnNewButton);
        m_buttonImages[button].m_Border.m_Params.SetFillImage(CGameOptions::GetImageForButton(button));
    }
    StopLoadFromLayout();
    m_controller.m_Border.m_Params.SetFillImage(Options().m_sControllerImage);
    // Puts the large picture behind the labels, which would otherwise be covered by it.
    if (m_Controls.Contains(&m_controller))
        SendControlToBack(&m_controller);
}

void CPanelOptionsController::ShowMode(int mode) {
    m_mode = mode;
    m_modeName.m_Text.m_Params.SetStrRef(ModeNames[mode]);
    // The selection is made silently, so ShowLayout is called directly below and not left to the
    // focus event.
    m_layouts.SetSelectedControl(Options().m_aChosenLayout[mode], Silently);
    ShowLayout(Options().m_aChosenLayout[mode]);
}

void CPanelOptionsController::ShowLayout(int layout) {
    for (int button = 0; button < CGameOptions::ButtonCount; ++button) {
        // The table covers the first eight buttons; the others keep the action they have in the
        // options. In mode 1, button 3 has action 5 in layout 0, named by text 237, and action 3
        // in layout 1, named by text 378.
        const int action = button < ButtonsInLayout ? Layouts[m_mode][layout][button]
                                                    : Options().GetActionForButton(m_mode, button);
        // ControlSchemePressed reads the action back from here, so it must always match the text
        // shown.
        m_actionButtons[button].m_nUserData = action;
        m_actionButtons[button].m_Text.m_Params.SetStrRef(
            action == CGameOptions::None ? UnboundName : ActionNames[m_mode][action]);
    }
    m_description.m_Text.m_Params.SetStrRef(LayoutDescriptions[layout]);
}

void CPanelOptionsController::OnControlSchemeSelect(CGuiControl* control, long) {
    ShowLayout(control->m_nId);
}

void CPanelOptionsController::ControlSchemePressed(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    // Writes every button, including those outside the layouts, which simply get back the action
    // they had.
    for (int button = 0; button < CGameOptions::ButtonCount; ++button)
        Options().SetActionForButton(m_mode, button, static_cast<int>(m_actionButtons[button].m_nUserData));
    Options().m_aChosenLayout[m_mode] = control->m_nId;
    Options().SaveToDisk();
    // Comes after the new actions are stored, so the descriptions can be made from them.
    App().SetEventDescriptions();
    Gui().Add<CPanelNewButton>(PanelFlag::Modal, LayoutChosenText);
}

void CPanelOptionsController::OnRightLeftTrigger(CGuiControl*, long value) {
    // Swaps 0 and 1, which works because there are exactly two modes.
    if (IsStep(value))
        ShowMode(1 - m_mode);
}

void CPanelOptionsController::SpawnNewButton(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().Add<CPanelNewButton>(PanelFlag::Modal, PressAButtonText);
}

// Both ways out come here and differ only in their sound. The layout needs no saving now, as
// ControlSchemePressed did that when it was chosen.
void CPanelOptionsController::Leave(long value, GuiSound sound) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(sound);
    // No member of the panel may be used after this line.
    Gui().DeletePanel(this);
    if (!Gui().m_bInGame)
        Gui().NewPanel(Panel::OptionsControl);
}
