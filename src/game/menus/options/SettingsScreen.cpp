/*
 * Runs a settings menu as two parallel lists, one of names and one of values, that share a row
 * number. The constructor only starts the loading; the derived one queues cells with AddCell and
 * AddName, then hands them over with ShowRows. Focus on a cell or button comes to OnEnter, which
 * lines up selections, arrows and help text. Left and right go through Step to the derived Adjust.
 * Accepting writes the options, while going back after a change asks first and then undoes the
 * previews.
 */
#include "game/menus/options/SettingsScreen.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/front/FrontEnd.h"
#include "input/CActionTrigger.h"

namespace {

CPanelConfirmation& WithYesAndNo(CPanelConfirmation& box) {
    box.m_ButtonOk.m_Text.m_Params.SetStrRef(OptionText::Yes);
    box.m_ButtonCancel.m_Text.m_Params.SetStrRef(OptionText::No);
    return box;
}

CGuiTextParams* TextOf(CGuiControl* cell) {
    if (cell && cell->AsLabel())
        return &cell->AsLabel()->m_Text.m_Params;
    return cell && cell->AsButton() ? &cell->AsButton()->m_Text.m_Params : nullptr;
}

} // namespace

CPanelConfirmation& AskYesOrNo(uint32_t question) {
    return WithYesAndNo(CPanelConfirmation::Ask(question));
}

CPanelConfirmation& AskYesOrNo(const CExoString& question) {
    return WithYesAndNo(CPanelConfirmation::Ask(question));
}

SettingsScreen::SettingsScreen(CManagerVorlings* manager, const Tags& tags, Help help,
                               const ButtonTexts& buttonTexts)
    : CGuiPanel(manager)
    , m_help(help)
    , m_buttonTexts(buttonTexts) {
    StartLoadFromLayout(tags.layout);
    InitControl(m_title, tags.title);
    InitControl(m_names, tags.names);
    InitControl(m_values, tags.values);
    m_names.m_nListFlags.keepsSelectionActive = m_values.m_nListFlags.keepsSelectionActive = false;

    for (const auto& [button, tag, handler] :
         {std::tuple{&m_accept, "ButtonAccept", &SettingsScreen::OnAccept},
          {&m_cancel, "ButtonCancel", &SettingsScreen::OnBackButton},
          {&m_defaults, tags.defaults, &SettingsScreen::OnDefault}}) {
        InitControl(*button, tag);
        button->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, handler);
        button->AddEvent(GuiEvent::FocusIn, this, &SettingsScreen::OnEnter);
    }
    for (const auto& [arrow, tag, handler] :
         {std::tuple{&m_arrowLeft, tags.arrowLeft, &SettingsScreen::OnLeft},
          {&m_arrowRight, tags.arrowRight, &SettingsScreen::OnRight}}) {
        InitControl(*arrow, tag);
        arrow->m_nFlags = {.visible = false, .activatesOnHover = false};
        arrow->AddEvent(GuiEvent::PrimaryButton, this, handler);
    }
    AddEvent(GuiEvent::Up, this, &SettingsScreen::OnListUp);
    AddEvent(GuiEvent::Down, this, &SettingsScreen::OnListDown);
    AddEvent(GuiEvent::Left, this, &SettingsScreen::OnLeft);
    AddEvent(GuiEvent::Right, this, &SettingsScreen::OnRight);
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
             &SettingsScreen::OnBackButton);
    if (help == Help::InHelpBar)
        FadeHelpBar(true);
}

void SettingsScreen::SetToBeDeleted(RemovalTime time) {
    if (m_help == Help::InHelpBar)
        FadeHelpBar(false);
    CGuiPanel::SetToBeDeleted(time);
}

void SettingsScreen::LoadDescriptionAndLegend() {
    InitControl(m_description, "LabelDesc");
    InitControl(m_legend, "LabelLegend");
}

void SettingsScreen::MakeRoomForRows() {
    for (CGuiListBox* list : {&m_names, &m_values})
        Resize(*list, list->m_Extent.width, list->m_Extent.height + RoomForRows);
    MoveTo(m_description, m_description.m_Extent.left, m_description.m_Extent.top + RoomForRows);
}

// The cell waits in a queue for its list and isn't shown before ShowRows. A setting's name and
// value must be queued at the same place, since EnterRow selects one number in both lists.
void SettingsScreen::AddCell(CGuiListBox& list, CGuiControl* cell) {
    constexpr int Across = TextAlignment::Left | TextAlignment::Centre | TextAlignment::Right;
    // Keeps only the horizontal part of the alignment and centres the text vertically, so text set
    // to the right stays there whatever vertical alignment it had.
    if (CGuiTextParams* text = TextOf(cell))
        text->SetAlignment((text->m_nAlignment & Across) | TextAlignment::Middle);
    cell->AddEvent(GuiEvent::FocusIn, this, &SettingsScreen::OnEnter);
    (&list == &m_names ? m_newNames : m_newValues).push_back(cell);
}

void SettingsScreen::AddName(uint32_t name, int height) {
    if (auto* cell = AddCell<CGuiLabelHilight>(m_names, height))
        cell->m_Text.m_Params.SetStrRef(name);
}

void SettingsScreen::ShowRows() {
    m_names.AddControls(std::exchange(m_newNames, {}), {.prune = true});
    m_values.AddControls(std::exchange(m_newValues, {}), {.prune = true});
    SetActiveControl(&m_names, Silently);
}

void SettingsScreen::SetValueText(int row, uint32_t strRef) {
    if (CGuiTextParams* text = TextOf(m_values.GetControl(row)))
        text->SetStrRef(strRef);
}

void SettingsScreen::SetValueText(int row, const CExoString& value) {
    if (CGuiTextParams* text = TextOf(m_values.GetControl(row)))
        text->SetText(value);
}

// A cell is known by its parent list, and its m_nId serves as the row. The guard holds until the
// derived OnEnterRow is done, so selections made there don't come back in either.
void SettingsScreen::OnEnter(CGuiControl* control, long) {
    if (m_entering)
        return;
    m_entering = true;
    if (control->m_pParent == &m_names || control->m_pParent == &m_values)
        EnterRow(control->m_nId);
    else
        EnterButton(*control);
    m_entering = false;
}

// Focus may arrive through either list, so both selections are set and the names made active
// again. OnEnterRow comes last and finds the selection and the arrows in place.
void SettingsScreen::EnterRow(int row) {
    m_names.SetSelectedControl(row, Silently);
    m_values.SetSelectedControl(row, Silently);
    SetActiveControl(&m_names, Silently);
    PlaceArrows(PlaceOfValue(row));
    OnEnterRow(row);
}

void SettingsScreen::EnterButton(const CGuiControl& button) {
    // With no name selected, Step has no row to adjust, so left and right do nothing while a
    // button has the focus.
    m_names.SetSelectedControl(CGuiListBox::None, Silently);
    m_values.SetSelectedControl(CGuiListBox::None, Silently);
    PlaceArrows(std::nullopt);
    m_description.m_Text.m_Params.SetText("");

    for (const auto& [candidate, text] : {std::pair{&m_accept, m_buttonTexts.accept},
                                          {&m_cancel, m_buttonTexts.cancel},
                                          {&m_defaults, m_buttonTexts.defaults}}) {
        if (candidate == &button && m_help == Help::InHelpBar)
            Gui().SetHelpBarText(text);
        else if (candidate == &button)
            Describe(text);
    }
}

std::optional<CGuiExtent> SettingsScreen::PlaceOfValue(int row) {
    const CGuiControl* cell = m_values.GetControl(row);
    if (!cell)
        return std::nullopt;
    // Cells are placed relative to the list's inner area: with that at 300, 100 and a cell at 0,
    // 50, the value lies at 300, 150 in the panel.
    const auto [left, top, width, height] = cell->m_Extent;
    return CGuiExtent{m_values.m_InnerExtent.left + left, m_values.m_InnerExtent.top + top, width, height};
}

void SettingsScreen::PlaceArrows(const std::optional<CGuiExtent>& value) {
    m_arrowLeft.m_nFlags.visible = m_arrowRight.m_nFlags.visible = value.has_value();
    if (!value)
        return;
    // Both arrows take the left one's size. With a width of 20 and a value from 300 to 500, the
    // left arrow starts at 280 and the right one at 500.
    const auto [left, top, width, height] = m_arrowLeft.m_Extent;
    m_arrowLeft.SetExtent({value->left - width, value->top, width, height});
    m_arrowRight.SetExtent({value->Right(), value->top, width, height});
}

// The rows and the buttons form a ring, in which only a fresh press passes from one to the other.
void SettingsScreen::MoveFocus(GuiDirection direction, long value) {
    const bool up = direction == GuiDirection::Up;
    const int lastRow = m_names.GetCount() - 1;
    CGuiNavigable* focus = m_pActiveControl ? m_pActiveControl->AsNavigable() : nullptr;
    const bool inRows = focus == &m_names || focus == &m_values;
    const bool hasMoreButtons = m_hasButtonColumns && focus && focus->GetMoveToControl(direction);
    // Inside the rows the list moves the selection itself, so only its ends matter here. With five
    // rows lastRow is 4: down on row 2 returns, down on row 4 goes on to m_belowRows.
    if (inRows ? m_names.m_nSelected != (up ? 0 : lastRow) : hasMoreButtons)
        return;

    // Consumed before IsStep is asked, so that a value it turns down stops at the end as well.
    ConsumeEvent();
    if (!IsStep(value))
        return;
    if (inRows) {
        m_names.ClearAutoScroll();
        SetActiveControl(up ? &m_accept : m_belowRows, WithSound);
    } else {
        m_names.SetSelectedControl(up ? lastRow : 0, WithSound);
    }
}

// Unlike MoveFocus this lets repeats through, so a held direction keeps calling Adjust, which is
// told the difference.
void SettingsScreen::Step(int direction, long value) {
    const bool held = std::abs(value) == ACTION_HELD;
    if (m_names.GetSelectedControl() && (IsStep(value) || held))
        Adjust(m_names.m_nSelected, direction, held);
}

void SettingsScreen::OnDefault(CGuiControl*, long value) {
    if (IsPress(value))
        ShowDefaults();
}

// A refusal by MayAccept leaves the screen open with nothing written. Previews aren't undone on
// this way out.
void SettingsScreen::OnAccept(CGuiControl*, long value) {
    if (!IsPress(value) || !MayAccept())
        return;
    Gui().PlayGuiSound(m_acceptSound);
    WriteOptions();
    Leave();
}

void SettingsScreen::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    // Without changes the screen closes and UndoPreviews isn't called, so HasChanges must report
    // whatever a preview has altered.
    if (HasChanges())
        AskYesOrNo(OptionText::DiscardQuestion).OnOk(this, &SettingsScreen::OnExitNoSave);
    else
        Leave();
}

void SettingsScreen::OnExitNoSave(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    UndoPreviews();
    Leave();
}

void SettingsScreen::Leave() {
    Gui().DeletePanel(this);
    // OnExitNoSave comes here with its question still open, so the box has to go too. In a game no
    // other panel is opened in place of this one.
    Gui().DeletePanel(Panel::Confirmation);
    if (!Gui().m_bInGame)
        Gui().NewPanel(m_returnPanel);
}
