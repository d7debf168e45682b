/*
 * Offers the styles that the rules table marks for a custom hero, each with a button and an icon,
 * and records the one the player picks. Load2DAInfo collects the table rows, FillStyles binds
 * their controls, and SyncControls redraws the icons and the Done button from m_pCustomData.
 * Choices go straight into that shared object, so OnB has to take them back before it reopens the
 * stats screen. Done leads through a confirmation to OnAcceptChar, which closes this screen and
 * passes control to the character selection.
 */
#include "game/menus/newgame/CPanelCustomStyle.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/newgame/CPanelCharacterSelect.h"
#include "game/menus/newgame/CPanelCustomStats.h"
#include "game/world/TableRow.h"

namespace {

constexpr uint32_t DoneQuestion = 95879, LockedText = 73179, StyleInstructions = 130101;
constexpr uint32_t ReadyHelp = 130102, UnreadyHelp = 130103, BackToStatsHelp = 130059,
                   AboutStylesHelp = 130104, ChosenHelp = 130105, UnchosenHelp = 130106;

// The values of StyleColumn::CustomStart.
constexpr int NotOffered = 0, LockedIn = 2;

} // namespace

CPanelCustomStyle::CPanelCustomStyle(CManagerVorlings* manager)
    : NewGameScreen(manager) {
    using Screen = CPanelCustomStyle;
    // FillStyles binds controls for the entries found here, so the table has to be read before it
    // runs.
    Load2DAInfo();
    StartLoadFromLayout("wqk_char_style");
    InitCaption("lTitle");
    InitControl(m_btnDone, "ButtonDone");
    InitControl(m_btnBack, "ButtonBack");
    InitControl(m_btnHelp, "ButtonHelp");
    InitControl(m_lbDesc, "lbDesc");
    FillStyles();
    StopLoadFromLayout();

    m_btnDone.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnA);
    m_btnBack.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnB);
    m_btnHelp.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnHelp);
    for (CGuiButton* button : {&m_btnDone, &m_btnBack, &m_btnHelp})
        button->AddEvent(GuiEvent::FocusIn, this, &Screen::OnEnter);
    AddEvent({GuiEvent::RightButtonDown, GuiEvent::Back}, this, &Screen::OnB);
    m_lbDesc.BindScrolling(*this);

    // Without data IsChosen and HasSecondStyle are false, so the icons start as not chosen and
    // Done as disabled until SetCustomData is called.
    SyncControls();
    SetActiveControl(m_lstStyleData.empty() ? &m_btnBack : &m_lstStyleData[0].button, Silently);
    GrabModelView();
}

// Goes through the table twice, for the locked styles and then for the free ones, and keeps the
// row order within each group. Offers of 1, 2, 0, 2 in rows 0 to 3 give the list 1, 3, 0.
// PreselectLockedStyles looks only at the front of the list and depends on this order.
void CPanelCustomStyle::Load2DAInfo() {
    for (const bool locked : {true, false}) {
        for (int row = 0; row < RowCount(RulesTable::Styles); ++row) {
            const int offer = TableRow(RulesTable::Styles, row).Int(StyleColumn::CustomStart);
            // A value other than NotOffered and LockedIn counts as free to choose.
            if (offer == NotOffered || (offer == LockedIn) != locked)
                continue;
            CustomStyleData& style = m_lstStyleData.emplace_back();
            style.m_nStyleRow = row;
            style.m_bLocked = locked;
        }
    }
}

void CPanelCustomStyle::FillStyles() {
    int number = 0;
    for (CustomStyleData& style : m_lstStyleData) {
        // Tags count from 1, so the first entry takes bStyle1 and lStyleIcon1. The layout needs
        // such a pair for each style in the list.
        InitControl(style.button, FormatText("bStyle%d", ++number));
        style.button.m_Text.m_Params.SetStrRef(NameOfStyle(style.m_nStyleRow));
        style.button.m_nFlags.activatesOnHover = false;
        style.button.AddEvent(GuiEvent::FocusIn, this, &CPanelCustomStyle::OnEnter);
        // A single click on the button only moves the focus and shows the description. Choosing
        // takes a double click or Accept.
        style.button.AddEvent({GuiEvent::DoubleClick, GuiEvent::Accept}, this, &CPanelCustomStyle::OnX);
        style.button.AddEvent(GuiEvent::Click, this, &CPanelCustomStyle::OnStyleClicked);

        InitControl(style.icon, FormatText("lStyleIcon%d", number));
        // The icon is a label but has to act as a button: one click on it chooses the style.
        style.icon.m_nFlags.ignoresMouse = false;
        style.icon.m_nFlags.capturesOnPress = true;
        style.icon.AddEvent(GuiEvent::Click, this, &CPanelCustomStyle::OnX);
    }
}

void CPanelCustomStyle::SetCustomData(std::shared_ptr<CCustomizeData> data) {
    m_pCustomData = std::move(data);
    // Comes before SyncControls, since a locked style can fill the second place and so enable
    // Done.
    PreselectLockedStyles();
    SyncControls();
}

void CPanelCustomStyle::PreselectLockedStyles() {
    if (!m_pCustomData)
        return;
    // The first entry of the list belongs to the preset style, the second to the chosen one. With
    // one locked style the player still has to choose; with two, both places are filled and
    // HasSecondStyle is true at once. Entries that aren't locked leave their place as it was.
    const std::array places = {&m_pCustomData->m_nPresetStyle, &m_pCustomData->m_nChosenStyle};
    for (size_t index = 0; index < std::min(places.size(), m_lstStyleData.size()); ++index)
        if (m_lstStyleData[index].m_bLocked)
            *places[index] = m_lstStyleData[index].m_nStyleRow;
}

// A locked style counts as chosen even when neither place holds it, as would happen to a third
// one.
bool CPanelCustomStyle::IsChosen(const CustomStyleData& style) const {
    return m_pCustomData && (style.m_bLocked || style.m_nStyleRow == m_pCustomData->m_nPresetStyle ||
                             style.m_nStyleRow == m_pCustomData->m_nChosenStyle);
}

// Has to run after each change to the data. The table gives the base name of the icon, and the
// last letter picks the image: "c" for chosen, "d" for not chosen.
void CPanelCustomStyle::SyncControls() {
    for (CustomStyleData& style : m_lstStyleData) {
        const CExoString icon = TableRow(RulesTable::Styles, style.m_nStyleRow).Text(StyleColumn::Icon);
        style.icon.m_Border.m_Params.SetFillImage(icon + (IsChosen(style) ? "c" : "d"));
    }
    ShowEnabled(m_btnDone, HasSecondStyle());
}

CPanelCustomStyle::CustomStyleData* CPanelCustomStyle::StyleOf(const CGuiControl* control) {
    for (CustomStyleData& style : m_lstStyleData)
        if (control == &style.button || control == &style.icon)
            return &style;
    return nullptr;
}

void CPanelCustomStyle::SetDescription(uint32_t strRef) {
    m_lbDesc.Show(strRef ? strRef : StyleInstructions);
}

void CPanelCustomStyle::OnX(CGuiControl* control, long value) {
    CustomStyleData* style = StyleOf(control);
    if (!IsPress(value) || !style || !m_pCustomData)
        return;
    // The press may have come from the icon, but the focus belongs to the button. A locked style
    // gets it too, before its message appears.
    SetActiveControl(&style->button, WithSound);
    if (style->m_bLocked) {
        CPanelConfirmation::Tell(LockedText);
        return;
    }
    // There is one place for the choice, so a new pick replaces the earlier one.
    m_pCustomData->m_nChosenStyle = style->m_nStyleRow;
    SyncControls();
    // The help text set on entering the button may date from before the choice.
    Gui().SetHelpBarText(ChosenHelp);
}

void CPanelCustomStyle::OnStyleClicked(CGuiControl* control, long) {
    SetActiveControl(control, WithSound);
}

void CPanelCustomStyle::OnEnter(CGuiControl* control, long) {
    if (const CustomStyleData* style = StyleOf(control)) {
        // Locked is tested first because IsChosen is also true for a locked style once there is
        // data.
        Gui().SetHelpBarText(style->m_bLocked ? LockedText : IsChosen(*style) ? ChosenHelp : UnchosenHelp);
        SetDescription(DescriptionOfStyle(style->m_nStyleRow));
    } else if (control == &m_btnDone) {
        Gui().SetHelpBarText(HasSecondStyle() ? ReadyHelp : UnreadyHelp);
    } else {
        Gui().SetHelpBarText(control == &m_btnBack ? BackToStatsHelp : AboutStylesHelp);
    }
}

void CPanelCustomStyle::OnHelp(CGuiControl*, long value) {
    if (IsPress(value))
        SetDescription(StyleInstructions);
}

void CPanelCustomStyle::OnA(CGuiControl*, long value) {
    if (IsPress(value) && HasSecondStyle())
        CPanelConfirmation::Ask(DoneQuestion).OnOk(this, &CPanelCustomStyle::OnAcceptChar);
}

void CPanelCustomStyle::OnAcceptChar(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    Gui().DeletePanel(Type);
    // If the character selection isn't open, both panels just close.
    if (auto* selection = Gui().Find<CPanelCharacterSelect>()) {
        selection->UseCustomData();
        selection->StartKeyboard();
    }
}

void CPanelCustomStyle::OnB(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Only the styles are taken back. The stats stay in the object, so the stats screen shows them
    // again, and locked styles are filled in anew when this screen next gets the data.
    if (m_pCustomData)
        m_pCustomData->m_nPresetStyle = m_pCustomData->m_nChosenStyle = NoStartingStyle;
    Gui().DeletePanel(Type);
    if (auto* stats = Gui().Open<CPanelCustomStats>())
        stats->SetCustomData(m_pCustomData);
}
