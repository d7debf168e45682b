/*
 * Shows the actions beside two columns of keys and lets the player bind them anew. Changes go into
 * m_settings, a copy of the application's settings, and only OnSaveAndExit writes it back. A
 * rebinding runs in steps driven by Update: OnSelect starts Settling, WaitingForKey polls the
 * devices until LookForKey passes a code to Capture, and Capture binds it, refuses it or asks
 * about a conflict. ShowResult then holds a message for a moment before Browsing resumes.
 * SelectRow and ScrollTogether keep the three lists on the same row and scroll position.
 */
#include "game/menus/options/CPanelControlDisplay.h"

#include "core/base/FormatText.h"
#include "core/base/SettingsSerializer.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/options/SettingsScreen.h"
#include "input/KeysAndMouse.h"
#include "input/LastDevice.h"
#include "platform/win32/input/DirectInput.h"

namespace {

// Actions from RightThumb on get no row, though FindBinding may still look at them.
constexpr int ShownActions = KeyAction::RightThumb;
constexpr float PauseSeconds = 1.5f;

namespace Text {
enum : uint32_t {
    SaveQuestion = 106991,
    PickACell = 130649,
    PressKeyOrButton = 130650, // These two take the action's name.
    PressKey = 130651,
    Bound = 130652,
    Unchanged = 130653,
    ConflictQuestion = 130654, // the key, the action that has it, and the one that wants it
    CannotRebind = 130670,
};
}

// Such an action can neither be given a new key nor lose its own to another action.
bool IsFixed(int action) {
    return action == KeyAction::Start || action == KeyAction::Screenshot;
}

// Relies on the actions from A to RightTrigger standing together in the enum.
bool TakesMouseButtons(int action) {
    return action >= KeyAction::A && action <= KeyAction::RightTrigger;
}

CExoString ActionName(int action) {
    CExoString name;
    InputSettings::GetActionName(action, name);
    return name;
}

// The keys that page the list and take a screenshot can't be bound.
std::vector<uint32_t> KeysDown() {
    std::vector<uint32_t> codes;
    // The codes come out in ascending order. What LookForKey calls first and last is meant by this
    // order, not by the time of the press.
    for (uint32_t code = 1; code < g_KeyState.size() - 1; ++code)
        if ((g_KeyState[code] & KeyDown) && code != DIK_SYSRQ && code != DIK_PRIOR && code != DIK_NEXT)
            codes.push_back(code);
    return codes;
}

std::vector<uint32_t> MouseButtonsDown() {
    std::vector<uint32_t> codes;
    // Without a mouse state the result is empty. Button 0 becomes KeyCode::LeftMouse and button 1
    // the code after it, so buttons can be stored and looked up just like keys.
    for (size_t button = 0; g_MouseState && button < g_MouseState->buttons.size(); ++button)
        if (g_MouseState->buttons[button])
            codes.push_back(KeyCode::LeftMouse + button);
    return codes;
}

} // namespace

CPanelControlDisplay::CPanelControlDisplay(CManagerVorlings* manager)
    : CExplainedPanel(manager)
    , m_settings(*App().m_pInputSettings) {
    manager->SetHelpBarText(CExoString());
    // The order matters: MakeRows copies prototypes that come with the layout, and ShowKeys writes
    // into the rows made by MakeRows.
    LoadControls();
    MakeRows();
    ShowKeys();
    AddEvent(GuiEvent::Accept, this, &CPanelControlDisplay::OnSelect);
    AddEvent(GuiEvent::Back, this, &CPanelControlDisplay::OnExitNoSave);
    AddEvent(GuiEvent::Up, this, &CPanelControlDisplay::OnUp);
    AddEvent(GuiEvent::Down, this, &CPanelControlDisplay::OnDown);
    AddEvent({GuiEvent::Left, GuiEvent::Right}, this, &CPanelControlDisplay::OnLeftOrRight);
    m_directions.m_Text.m_Params.SetStrRef(Text::PickACell);
    SelectRow(0);
}

void CPanelControlDisplay::LoadControls() {
    constexpr std::array LabelTags = {"LabelBG", "LabelAction", "LabelKey1", "LabelKey2", "LabelTitle"};
    StartLoadFromLayout("wqk_kbms_cfg");
    InitControl(m_actions, "ListBoxAction");
    InitControl(m_keyLists[0], "ListBoxKey1");
    InitControl(m_keyLists[1], "ListBoxKey2");
    InitControl(m_directions, "LabelDirections");
    for (size_t index = 0; index < LabelTags.size(); ++index)
        InitControl(m_labels[index], LabelTags[index]);
    for (const auto& [button, tag, handler] :
         {std::tuple{&m_accept, "ButtonAccept", &CPanelControlDisplay::ConfirmSaveChanges},
          {&m_cancel, "ButtonCancel", &CPanelControlDisplay::OnExitNoSave},
          {&m_defaults, "ButtonDefault", &CPanelControlDisplay::OnSetDefault}}) {
        InitControl(*button, tag);
        button->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, handler);
        // Entering a button clears the selected row, which is how OnSelect and MoveFocus know that
        // no cell is meant.
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelControlDisplay::OnEnterButton);
    }
    StopLoadFromLayout();
}

void CPanelControlDisplay::MakeRows() {
    const auto* nameLook = m_actions.GetProtoItem<CGuiLabelHilight>();
    // The key cells take their height from this prototype, so without it none of the lists gets
    // rows.
    if (!nameLook)
        return;
    std::vector<CGuiControl*> names;
    for (int action = 0; action < ShownActions; ++action) {
        auto* name = new CGuiLabelHilight;
        name->Initialize(nameLook->m_Extent, nameLook);
        name->m_Text.m_Params.SetText(ActionName(action));
        name->AddEvent(GuiEvent::FocusIn, this, &CPanelControlDisplay::OnEnterCell);
        names.push_back(name);
    }
    m_actions.AddControls(names, {});

    for (CGuiListBox& list : m_keyLists) {
        const auto* keyLook = list.GetProtoItem<CGuiButton>();
        std::vector<CGuiControl*> keys;
        for (int action = 0; keyLook && action < ShownActions; ++action) {
            auto* key = new CGuiButton;
            // Makes the rows of all lists equally far apart, whatever their padding. Names 30 high
            // with a padding of 4 lie 34 apart; a key list with a padding of 2 gets cells of 30 +
            // 4 - 2 = 32, and 32 + 2 is 34 again.
            key->Initialize({0, 0, keyLook->m_Extent.width,
                             nameLook->m_Extent.height + m_actions.m_nPadding - list.m_nPadding},
                            keyLook);
            key->AddEvent(GuiEvent::FocusIn, this, &CPanelControlDisplay::OnEnterCell);
            key->AddEvent(GuiEvent::Click, this, &CPanelControlDisplay::OnSelect);
            keys.push_back(key);
        }
        list.AddControls(keys, {});
    }
}

// Writes all the cells anew from m_settings, so it has to follow each change of a binding. Going
// by GetCount, it does nothing for a list without rows.
void CPanelControlDisplay::ShowKeys() {
    for (size_t column = 0; column < m_keyLists.size(); ++column) {
        for (int action = 0; action < m_keyLists[column].GetCount(); ++action) {
            CExoString name;
            m_settings.GetKeySettingName(action, InputSettings::Columns[column], name);
            m_keyLists[column].GetControl(action)->AsButton()->m_Text.m_Params.SetText(name);
        }
    }
}

void CPanelControlDisplay::OnEnterCell(CGuiControl* cell, long) {
    // Selecting a row can enter cells in turn. Without this test SelectRow would be called again
    // from within itself.
    if (m_selecting)
        return;
    // A cell in the list of names says nothing about the column, so the current one is kept.
    if (cell->m_pParent != &m_actions)
        m_currentColumn = cell->m_pParent == &m_keyLists[0] ? 0 : 1;
    SelectRow(cell->m_nId);
}

void CPanelControlDisplay::OnEnterButton(CGuiControl*, long) {
    SelectRow(CGuiListBox::None);
}

// The list of actions keeps the focus for all three.
void CPanelControlDisplay::SelectRow(int row) {
    m_selecting = true;
    m_actions.SetSelectedControl(row, Silently);
    // Only the list of the current column shows the row as selected; the other is cleared, so that
    // a single key cell stands out.
    for (CGuiListBox& list : m_keyLists)
        list.SetSelectedControl(&list == &KeyList() ? row : CGuiListBox::None, Silently);
    // With no row the focus is left alone, as it has just gone to one of the buttons.
    if (row != CGuiListBox::None)
        SetActiveControl(&m_actions, Silently);
    m_selecting = false;
}

// Whichever list has been scrolled takes the others along.
void CPanelControlDisplay::ScrollTogether() {
    const std::array lists = {&m_actions, &m_keyLists[0], &m_keyLists[1]};
    // Compares each list with the position they last shared. The first that differs is taken as
    // the one that was scrolled.
    const auto scrolled =
        std::ranges::find_if(lists, [this](const CGuiListBox* list) { return list->m_nTop != m_sharedTop; });
    if (scrolled == lists.end())
        return;
    m_sharedTop = (*scrolled)->m_nTop;
    // Keeps the selected row on the visible page: with top 5 and 10 rows a page, row 2 becomes 5
    // and row 20 becomes 14. The page counts as at least one row, since std::clamp needs an upper
    // bound that isn't below the lower one.
    if (const int row = m_actions.m_nSelected; row != CGuiListBox::None)
        SelectRow(std::clamp(row, m_sharedTop, m_sharedTop + std::max(m_actions.m_nRowsPerPage, 1) - 1));
    // Comes after SelectRow, so that the shared position has the last word.
    for (CGuiListBox* list : lists)
        list->SetTopVisible(m_sharedTop, true);
}

// Handles only the steps that leave or enter the lists. Up from the first row and Down from the
// last go to the accept button; from the buttons, Up enters at the last row and Down at the first.
// In between, the event isn't consumed and stays with the list.
void CPanelControlDisplay::MoveFocus(bool up, long value) {
    const int row = m_actions.m_nSelected;
    if (row != CGuiListBox::None && row != (up ? 0 : ShownActions - 1))
        return;
    // Consumed before the value is tested, so that the list doesn't act on this event even when it
    // is no step.
    ConsumeEvent();
    if (!IsStep(value))
        return;
    m_actions.ClearAutoScroll();
    if (row == CGuiListBox::None)
        m_actions.SetSelectedControl(up ? ShownActions - 1 : 0, WithSound);
    else
        SetActiveControl(&m_accept, WithSound);
}

void CPanelControlDisplay::OnLeftOrRight(CGuiControl*, long value) {
    if (!IsStep(value) || !m_actions.GetSelectedControl())
        return;
    // With two columns, Left and Right do the same: 0 becomes 1 and 1 becomes 0.
    m_currentColumn = 1 - m_currentColumn;
    SelectRow(m_actions.m_nSelected);
}

// While a key is awaited, what the keys and the mouse do is meant as that key. A controller or a finger has
// none to give, and calls it off.
void CPanelControlDisplay::HandleInputEvent(GuiEvent id, long value) {
    // Asking is left out, so input works as usual while the question about a conflict is open.
    const bool rebinding = m_step == Step::Settling || m_step == Step::WaitingForKey;
    if (!rebinding)
        return CGuiPanel::HandleInputEvent(id, value);
    // A click counts as an answer only for actions that take mouse buttons, and then LookForKey
    // finds it by polling. For the others it ends the rebinding.
    const bool clickedInVain = id == GuiEvent::PrimaryButton && !TakesMouseButtons(m_actions.m_nSelected);
    if (value == GuiPress && (g_lastInputDevice != InputDevice::KeysAndMouse || clickedInVain))
        ShowResult(false);
}

void CPanelControlDisplay::OnSelect(CGuiControl*, long value) {
    const int action = m_actions.m_nSelected;
    if (action == CGuiListBox::None || !IsPress(value))
        return;
    // The press that picks the cell must not go on to do something else as well.
    ConsumeEvent();
    if (IsFixed(action))
        CPanelConfirmation::Tell(Text::CannotRebind);
    else
        Pause(Step::Settling,
              FormatText(FetchText(TakesMouseButtons(action) ? Text::PressKeyOrButton : Text::PressKey),
                         ActionName(action)));
}

// Sets the step, the end of its pause and the text together. Both Settling and ShowingResult are
// timed by m_pauseEnd.
void CPanelControlDisplay::Pause(Step step, const CExoString& directions) {
    m_step = step;
    m_pauseEnd = RealTimer().GetSnapshotTime() + ToMicroseconds(PauseSeconds);
    m_directions.m_Text.m_Params.SetText(directions);
}

void CPanelControlDisplay::Update(float dt) {
    const bool pauseIsOver = RealTimer().GetSnapshotTime() >= m_pauseEnd;
    // The key or button that picked the cell is usually still down and would be bound at once.
    // Waiting ends when everything is released, or after PauseSeconds if something stays down.
    if (m_step == Step::Settling && (pauseIsOver || (KeysDown().empty() && MouseButtonsDown().empty()))) {
        m_step = Step::WaitingForKey;
    } else if (m_step == Step::ShowingResult && pauseIsOver) {
        m_step = Step::Browsing;
        m_directions.m_Text.m_Params.SetStrRef(Text::PickACell);
    } else if (m_step == Step::WaitingForKey) {
        LookForKey();
    }
    ScrollTogether();
    CGuiPanel::Update(dt);
}

std::optional<CPanelControlDisplay::Binding> CPanelControlDisplay::FindBinding(uint32_t code) const {
    // Actions without a row are searched only if the option for the right thumb is set. Otherwise
    // their keys count as free.
    const int actions = m_settings.GetOption(InputOption::RightThumbKey) ? KeyAction::Count : ShownActions;
    // The whole first column is searched before the second. The column returned is the one the
    // settings use, not an index into m_keyLists.
    for (const int column : InputSettings::Columns)
        for (int action = 0; action < actions; ++action)
            if (m_settings.GetKeySetting(action, column) == code)
                return Binding{action, column};
    return std::nullopt;
}

// Of several keys, the first that is bound counts, and else the last.
void CPanelControlDisplay::LookForKey() {
    std::vector<uint32_t> codes = KeysDown();
    // Mouse buttons are looked at only when no key is down, so a key wins over a button held with
    // it.
    if (codes.empty() && TakesMouseButtons(m_actions.m_nSelected))
        codes = MouseButtonsDown();
    const auto bound =
        std::ranges::find_if(codes, [this](uint32_t code) { return FindBinding(code).has_value(); });
    // With codes 30 and 48 down, 48 is taken if only it is bound or neither is, and 30 if it is
    // bound. An empty list leaves the step as it is, and the next Update looks again.
    if (!codes.empty())
        Capture(bound != codes.end() ? *bound : codes.back());
}

void CPanelControlDisplay::Capture(uint32_t code) {
    const int action = m_actions.m_nSelected;
    // Looked up before anything is set, so that an empty holder means the key was free.
    const auto holder = FindBinding(code);
    if (!holder)
        m_settings.SetKeySetting(action, InputSettings::Columns[m_currentColumn], code);
    // A key that this action already has, in either column, stays where it is and is still
    // reported as bound.
    if (!holder || holder->action == action)
        return ShowResult(true);
    if (IsFixed(holder->action)) {
        CPanelConfirmation::Tell(Text::CannotRebind);
        return ShowResult(false);
    }

    // Leaving WaitingForKey stops the polling, so keys used to answer the question aren't
    // captured. The code is kept for OnReboundConfirmYes.
    m_step = Step::Asking;
    m_pendingKey = code;
    CExoString key;
    InputSettings::GetKeyName(code, key);
    CPanelConfirmation& box = AskYesOrNo(
        FormatText(FetchText(Text::ConflictQuestion), key, ActionName(holder->action), ActionName(action)));
    box.OnOk(this, &CPanelControlDisplay::OnReboundConfirmYes);
    box.OnCancel(this, &CPanelControlDisplay::OnReboundConfirmNo);
}

void CPanelControlDisplay::OnReboundConfirmYes(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // The old holder loses the key first. With the new binding already set, FindBinding could
    // return that one and clear it instead.
    if (const auto holder = FindBinding(m_pendingKey))
        m_settings.SetKeySetting(holder->action, holder->column, KeyCode::None);
    m_settings.SetKeySetting(m_actions.m_nSelected, InputSettings::Columns[m_currentColumn], m_pendingKey);
    Gui().DeletePanel(Panel::Confirmation);
    ShowResult(true);
}

void CPanelControlDisplay::OnReboundConfirmNo(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    ShowResult(false);
}

void CPanelControlDisplay::ShowResult(bool bound) {
    ShowKeys();
    // Update goes back to Browsing once the pause is over.
    Pause(Step::ShowingResult, FetchText(bound ? Text::Bound : Text::Unchanged));
}

void CPanelControlDisplay::OnSetDefault(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Not used by name: it matters through its lifetime, which covers the loading of the defaults
    // below.
    const ShippedSettings shipped;
    InputSettings defaults;
    defaults.Load();
    // Copies only the keys of the listed actions into the working copy. Other settings keep their
    // values, and nothing is stored until the player accepts.
    for (int action = 0; action < ShownActions; ++action)
        for (const int column : InputSettings::Columns)
            m_settings.SetKeySetting(action, column, defaults.GetKeySetting(action, column));
    ShowKeys();
}

void CPanelControlDisplay::ConfirmSaveChanges(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    // With nothing changed there is nothing to ask, and the screen just closes.
    if (m_settings == *App().m_pInputSettings)
        return OnExitNoSave(control, value);
    CPanelConfirmation& box = AskYesOrNo(Text::SaveQuestion);
    box.OnOk(this, &CPanelControlDisplay::OnSaveAndExit);
    box.OnCancel(this, &CPanelControlDisplay::OnExitNoSave);
}

void CPanelControlDisplay::OnSaveAndExit(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    *App().m_pInputSettings = m_settings;
    m_settings.Save();
    // By now the settings are stored, so this only closes the panels.
    OnExitNoSave(control, value);
}

void CPanelControlDisplay::OnExitNoSave(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    // The working copy goes with the panel, which is what drops unsaved changes. What follows uses
    // only the manager.
    Gui().DeletePanel(this);
    Gui().DeletePanel(Panel::Confirmation);
    // Outside a game the control options are opened again; during a game they are not.
    if (!Gui().m_bInGame)
        Gui().NewPanel(Panel::OptionsControl);
}
