/*
 * Edits the input settings on a private copy, m_settings, taken from the application's when the
 * panel is built. Adjust steps the four rows, Toggle flips the two switches, and both redraw
 * everything from the copy through ShowValues. The game sees the edits when WriteOptions copies
 * them back and saves them, then hands the evade scheme to the talk table and the follow value to
 * the camera.
 */
#include "game/menus/options/CPanelOptionsControl.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"

namespace {

constexpr int ButtonGap = 20;
constexpr int DescriptionLift = 5;

struct ControlRow {
    int option;
    uint32_t description;
};

// The row on the screen is the index here, and the option found there is the index into
// def_options and the settings. Auto-run and expert touch have buttons instead of rows.
constexpr std::array<ControlRow, 4> Rows = {{
    {InputOption::TouchSensitivity, 130153},
    {InputOption::LookSpeed, 130154},
    {InputOption::Evade, 130155},
    {InputOption::CameraFollow, 130156},
}};

// Indexed by the value of the evade option, which therefore has to stay within 0 to 2. A wider
// range in def_options needs more names here.
constexpr uint32_t EvadeSchemeNames[] = {130144, 130141, 130142};
constexpr uint32_t ExpertTouchText = 900002, PlainTouchText = 130206;
constexpr uint32_t AutoRunText = 900010;
constexpr uint32_t KeyBindingsText = 130702;

void LinkDownwards(CGuiButton& above, CGuiButton& below) {
    above.SetMoveToControl(GuiDirection::Down, &below);
    below.SetMoveToControl(GuiDirection::Up, &above);
}

} // namespace

CPanelOptionsControl::CPanelOptionsControl(CManagerVorlings* manager)
    : SettingsScreen(manager, {"wqk_opt_cont", "ListBoxToggle"}, Help::InHelpBar,
                     {OptionText::AcceptHelp, OptionText::CancelHelp, OptionText::RestoreHelp})
    , m_settings(*App().m_pInputSettings) {
    InitControl(m_description, "LabelDesc");
    InitControl(m_expert, "ButtonKBMS");
    InitControl(m_picture, "ButtonCont");
    StopLoadFromLayout();
    MakeRoomForRows();
    MoveTo(m_description, m_description.m_Extent.left, m_description.m_Extent.top - DescriptionLift);
    for (const auto& [button, handler] : {std::pair{&m_expert, &CPanelOptionsControl::ToggleKBMS},
                                          {&m_picture, &CPanelOptionsControl::OnContScreen}}) {
        // The rows take up more room than the layout gives them, so the buttons move down by as
        // much. This has to come before AddButtonBeside, which places the new buttons by the
        // extents of these two.
        MoveTo(*button, button->m_Extent.left, button->m_Extent.top + RoomForRows);
        button->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, handler);
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelOptionsControl::OnEnter);
    }
    m_belowRows = &m_expert;
    m_hasButtonColumns = true;

    AddButtonBeside(m_keys, m_expert, "ButtonKeys", &CPanelOptionsControl::OnKeysScreen);
    AddButtonBeside(m_autoRun, m_picture, "ButtonAutoRun", &CPanelOptionsControl::ToggleAutoRun);
    m_keys.m_Text.m_Params.SetStrRef(KeyBindingsText);
    // The two added buttons form the right-hand column. AddButtonBeside links them sideways only,
    // so the way up and down is set here.
    LinkDownwards(m_keys, m_autoRun);
    m_autoRun.SetMoveToControl(GuiDirection::Down, &m_accept);

    for (const ControlRow& row : Rows) {
        AddName(def_options[row.option].name, RowHeight);
        // The values start out empty; ShowValues fills them once the rows are in place.
        AddCell<CGuiLabel>(m_values, RowHeight - m_values.m_nPadding);
    }
    ShowRows();
    ShowValues();
}

// The layout doesn't have these buttons.
void CPanelOptionsControl::AddButtonBeside(CGuiButton& button, CGuiButton& neighbour, const char* name,
                                           GuiHandlerOf<CPanelOptionsControl> handler) {
    // The new button starts 20 after the right edge of its neighbour and is twice as wide. Beside
    // one that is 80 wide and ends at 180, it starts at 200 and is 160 wide. Its look comes from
    // m_expert, which must be loaded first.
    const CGuiExtent& place = neighbour.m_Extent;
    button.Initialize({place.Right() + ButtonGap, place.top, 2 * place.width, place.height}, &m_expert);
    button.m_sName = name;
    button.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, handler);
    button.AddEvent(GuiEvent::FocusIn, this, &CPanelOptionsControl::OnEnter);
    button.SetMoveToControl(GuiDirection::Left, &neighbour);
    neighbour.SetMoveToControl(GuiDirection::Right, &button);
    AddControl(&button);
}

// The evade scheme is shown by name, the others as plain numbers.
CExoString CPanelOptionsControl::GetOptionText(int row) const {
    const int value = m_settings.GetOption(Rows[row].option);
    return Rows[row].option == InputOption::Evade ? FetchText(EvadeSchemeNames[value])
                                                  : FormatText("%d", value);
}

void CPanelOptionsControl::ShowValues() {
    for (int row = 0; row < std::ssize(Rows); ++row)
        SetValueText(row, GetOptionText(row));
    m_expert.m_Text.m_Params.SetStrRef(m_settings.GetOption(InputOption::ExpertTouch) ? ExpertTouchText
                                                                                      : PlainTouchText);
    const uint32_t state = m_settings.GetOption(InputOption::AutoRun) ? OptionText::On : OptionText::Off;
    // The name and the state are joined into one text, so this button gets a finished string
    // instead of a text reference.
    m_autoRun.m_Text.m_Params.SetText(FetchText(AutoRunText) + " " + FetchText(state));
}

void CPanelOptionsControl::OnEnterRow(int row) {
    Describe(Rows[row].description);
    Gui().SetHelpBarText(OptionText::ChangeHelp);
}

void CPanelOptionsControl::Adjust(int row, int direction, bool held) {
    // Each step needs its own press, as the values wrap and would spin round while held.
    if (held)
        return;
    const int option = Rows[row].option;
    // The fields are bound by position, so these names have to follow the order of the fields in
    // def_options.
    const auto [name, usual, minimum, maximum] = def_options[option];
    const int value = m_settings.GetOption(option) + direction;
    // Wraps at both ends. With a range of 0 to 2, a step up from 2 gives 3 and so 0, and a step
    // down from 0 gives -1 and so 2.
    m_settings.SetOption(option, value < minimum ? maximum : value > maximum ? minimum : value);
    ShowValues();
}

void CPanelOptionsControl::Toggle(int option, long value) {
    if (!IsPress(value))
        return;
    // Any value other than 0 counts as on and becomes 0; 0 becomes 1.
    m_settings.SetOption(option, !m_settings.GetOption(option));
    ShowValues();
}

void CPanelOptionsControl::OnContScreen(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().NewPanel(Panel::ControllerDisplay);
}

void CPanelOptionsControl::OnKeysScreen(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().NewPanel(Panel::ControlDisplay);
}

void CPanelOptionsControl::ShowDefaults() {
    Gui().PlayGuiSound(GuiSound::Accept);
    // Resets the private copy, so the application's settings keep their values until WriteOptions.
    m_settings.RestoreDefaultOptions();
    ShowValues();
}

// The two switches don't count: leaving drops them without a question.
bool CPanelOptionsControl::HasChanges() const {
    return std::ranges::any_of(Rows, [this](const ControlRow& row) {
        return m_settings.GetOption(row.option) != App().m_pInputSettings->GetOption(row.option);
    });
}

void CPanelOptionsControl::WriteOptions() {
    // The copy comes before Save, which would otherwise write the old values.
    App().m_pInputSettings->CopyOptions(&m_settings);
    App().m_pInputSettings->Save();
    App().m_pTalkTable->SetEvade(m_settings.GetOption(InputOption::Evade));
    // There may be no player, or a player without this camera, and then there is nothing to update
    // beyond the saved settings.
    const CCamTransitionManager* cameras = Player() ? Player()->m_pCamTransitionManager.get() : nullptr;
    if (cameras && cameras->m_pKingdomCamera)
        cameras->m_pKingdomCamera->m_fFollowOption =
            static_cast<float>(m_settings.GetOption(InputOption::CameraFollow));
}
