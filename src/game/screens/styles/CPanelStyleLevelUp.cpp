/*
 * Lets the player buy the options of one style, and give them back, on a grid of gems. The
 * purchases change m_WorkStyle, which is a copy, and m_nPoints; the hero gets both only when
 * OnExitConfirmationSave runs. Focus on a gem or on the back button reaches OnEnter, which sets
 * m_nRow and m_nColumn and has everything redrawn for that place. CanToggleState holds the rules
 * that decide both what a press does and which help is shown. On leaving, m_boughtOnEntry tells
 * whether there is anything to ask about.
 */
#include "game/screens/styles/CPanelStyleLevelUp.h"

#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/combat/styles/StyleSheet.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/styles/CPanelStyle.h"
#include "game/screens/styles/HeroStyles.h"

#include <algorithm>

namespace {

// The positions in a style's level-up table, and in the table of advances.
enum class LineColumn { OptionCount = 0, Caption = 1, FirstOption = 2 };
enum class OptionColumn { Description = 1, Cost = 2 };

// A bar has its value in this column of the style list, and its caption in the next.
struct Quality {
    // The name completes the tags of two controls: Power gives LabelPower and PBPower.
    const char* name;
    int column;
};
constexpr Quality Qualities[] = {{"Power", 29}, {"Speed", 31}, {"Range", 33}, {"Special", 35}};

constexpr uint32_t LearnedBeforeText = 22620, NextIsBoughtText = 22645, PreviousFirstText = 22621,
                   TooFewPointsText = 37359;
constexpr uint32_t KeepQuestion = 19684, AcceptText = 120, CancelText = 121;
constexpr uint32_t KeptHelp = 130055, SellHelp = 130056, UnavailableHelp = 130057, BuyHelp = 130058,
                   BackHelp = 130059;

constexpr Vector s_vRed{0.78f, 0, 0};
constexpr Vector s_vGreen{0.392f, 0.749f, 0.004f};
constexpr float FlashSeconds = 2;

// Three styles describe one of their options otherwise while they have a weapon.
uint32_t DescriptionFor(const CStyleDescriptorSimple& style, uint32_t usual) {
    constexpr uint32_t UnarmedText = 118524, ArmedText = 130250;
    constexpr std::pair<int32_t, int32_t> StylesAndNames[] = {{49, 38637}, {39, 124587}, {29, 38158}};
    // Both the number and the name must match, so a different style under one of these numbers
    // keeps its usual description.
    const bool armed = style.m_nWeaponCount > 0 &&
                       std::ranges::count(StylesAndNames, std::pair{style.m_nStyleId, style.m_nNameRef});
    return usual == UnarmedText && armed ? ArmedText : usual;
}

// A cell that is missing empties the label.
void ShowText(CGuiLabel& label, uint32_t strRef) {
    label.m_Text.m_Params.SetText(strRef ? FetchText(strRef) : CExoString());
}

} // namespace

CPanelStyleLevelUp::CPanelStyleLevelUp(CManagerVorlings* manager, const CStyleDescriptorSimple& style)
    : CGuiPanel(manager)
    , m_pLevelUpTable(LoadStyleSheet(GroupOfStyle(style.m_nStyleId), StyleSheet::LevelUps))
    , m_WorkStyle(style)
    , m_boughtOnEntry(style.m_nStyleLevelInfo)
    , m_nPoints(Player() ? Player()->m_cStyleMapping.m_nAvailablePoints : 0) {
    using Self = CPanelStyleLevelUp;
    StartLoadFromLayout("wqk_stylelevel");
    LoadControls();
    LoadGems();
    LoadBars();
    StopLoadFromLayout();

    m_ButtonBack.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Self::OnBackButton);
    m_ButtonBack.AddEvent(GuiEvent::FocusIn, this, &Self::OnEnter);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &Self::OnBackButton);
    AddEvent(GuiEvent::Up, this, &Self::OnDirection<GuiPress, 0, -1>);
    AddEvent(GuiEvent::Down, this, &Self::OnDirection<-GuiPress, 0, 1>);
    AddEvent(GuiEvent::Left, this, &Self::OnDirection<-GuiPress, -1, 0>);
    AddEvent(GuiEvent::Right, this, &Self::OnDirection<GuiPress, 1, 0>);
    m_lbDesc.BindScrolling(*this);

    m_lbDesc.Show(style.m_nDescRef);
    // Focus on the first gem leads to OnEnter, which sets the cursor and draws the rows for the
    // first time. The gems must be loaded and bound by then.
    SetActiveControl(&m_Gems.front(), WithSound);
}

CPanelStyleLevelUp::~CPanelStyleLevelUp() = default;

void CPanelStyleLevelUp::LoadControls() {
    m_captions.Load(*this, "lStyleName").m_Text.m_Params.SetStrRef(m_WorkStyle.m_nNameRef);
    m_captions.Load(*this, {"lPoints", "lCost"});
    for (int row = 0; row < Rows; ++row)
        InitControl(m_lOptions[row], FormatText("lOption%d", row + 1));
    InitControl(m_lDescription, "lDescription");
    InitControl(m_lPointsNum, "lPointsNum");
    InitControl(m_lCostNum, "lCostNum");
    InitControl(m_lbDesc, "lbDesc");
    InitControl(m_ButtonBack, "ButtonBack");
    // All rows fit on the screen, so the arrows that would scroll them are never shown.
    InitControl(m_bUp, "bUp");
    InitControl(m_bDown, "bDown");
    m_bUp.m_nFlags.visible = m_bDown.m_nFlags.visible = false;
}

void CPanelStyleLevelUp::LoadGems() {
    for (int index = 0; index < std::ssize(m_Gems); ++index) {
        CFlashingGem& gem = m_Gems[index];
        InitControl(gem, FormatText("bIcon%d", index + 1));
        gem.PlaceFlash();
        // The gems lie row after row, so index is row * Columns + column, and OnEnter gets both
        // back by division and remainder.
        gem.m_nUserData = index;
        gem.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelStyleLevelUp::OnActionButton);
        gem.AddEvent(GuiEvent::FocusIn, this, &CPanelStyleLevelUp::OnEnter);
    }
}

void CPanelStyleLevelUp::LoadBars() {
    const TableRow style(RulesTable::Styles, m_WorkStyle.m_nStyleId);
    for (int bar = 0; bar < BarCount; ++bar) {
        const auto [name, column] = Qualities[bar];
        CGuiLabel& caption = m_captions.Load(*this, CExoString("Label") + name);
        // Without a valid text in the table, the caption from the layout stays.
        if (const int text = style.Int(column + 1); text > 0)
            caption.m_Text.m_Params.SetStrRef(text);
        InitControl(m_bars[bar], CExoString("PB") + name);
        m_bars[bar].SetCurValue(style.Int(column));
    }
}

// --- The rules.

TableRow CPanelStyleLevelUp::CurrentOption() const {
    constexpr int NoOption = -1;
    const TableRow line(m_pLevelUpTable.get(), m_nRow);
    const bool exists = m_nRow != BackRow && m_nColumn < line.Int(LineColumn::OptionCount);
    // The options of a line begin in its column 2, so the cursor's column 1 reads table column 3.
    // That cell holds the option's row in StyleAdvances, while -1 stands for no option.
    const int column = static_cast<int>(LineColumn::FirstOption) + m_nColumn;
    return TableRow(RulesTable::StyleAdvances, exists ? line.Int(column, NoOption) : NoOption);
}

std::optional<int> CPanelStyleLevelUp::CurrentCost() const {
    const TableRow option = CurrentOption();
    return option.Has(OptionColumn::Cost) ? std::optional(option.Int(OptionColumn::Cost)) : std::nullopt;
}

bool CPanelStyleLevelUp::CanToggleState(std::optional<uint32_t>& message) const {
    // The caller must pass an empty message, since the last line takes any value in it as a
    // refusal. A place without an option has no cost. An empty optional compares as less than any
    // number, so such a place isn't called too dear, but the last line still refuses it, possibly
    // without a message to show.
    const std::optional<int> cost = CurrentCost();
    if (IsBought(m_nRow, m_nColumn)) {
        // Options owned when the screen opened can't be given back. Those bought since then can,
        // but only from the right end of the row, so that no gap arises.
        if (m_boughtOnEntry & BitOf(m_nRow, m_nColumn))
            message = LearnedBeforeText;
        else if (m_nColumn + 1 < Columns && IsBought(m_nRow, m_nColumn + 1))
            message = NextIsBoughtText;
    } else if (IsLocked(m_nRow, m_nColumn)) {
        message = PreviousFirstText;
    } else if (cost > m_nPoints) {
        message = TooFewPointsText;
    }
    return cost && !message;
}

// --- The cursor, which is always on the control that has the focus.

void CPanelStyleLevelUp::UpdateList(int byColumns, int byRows) {
    Gui().PlayGuiSound(GuiSound::Move);
    const bool fromBack = m_nRow == BackRow;
    // The back button counts as one more row after the gems. Going up from row 0 gives -1 + Rows +
    // 1, which is Rows, and so wraps round to the button.
    const int row = (m_nRow + byRows + Rows + 1) % (Rows + 1);
    if (row == BackRow)
        return SetActiveControl(&m_ButtonBack, Silently);

    // Going up from the button leads to column 0. Going down from it returns to the column used
    // last, because OnEnter leaves m_nColumn alone on the button.
    int column = fromBack && byRows < 0 ? 0 : (m_nColumn + byColumns + Columns) % Columns;
    if (byColumns != 0) {
        // A sideways step ends at the last option of the row. With 2 options, left from column 0
        // wraps to the last column and is then brought back to column 1. Steps up and down aren't
        // limited, so the cursor may rest on a place without an option.
        const int options = TableRow(m_pLevelUpTable.get(), row).Int(LineColumn::OptionCount, Columns);
        column = std::min(column, std::max(options - 1, 0));
    }
    SetActiveControl(&m_Gems[row * Columns + column], Silently);
}

void CPanelStyleLevelUp::OnEnter(CGuiControl* control, long) {
    if (control == &m_ButtonBack) {
        m_nRow = BackRow;
    } else {
        m_nRow = static_cast<int>(control->m_nUserData) / Columns;
        m_nColumn = static_cast<int>(control->m_nUserData) % Columns;
    }
    SetupListFromCurrentRow();
}

// --- What is shown.

void CPanelStyleLevelUp::SetupListFromCurrentRow() {
    // Every row is drawn again, not just the current one, because the highlight must also leave
    // the gem where the cursor was before.
    for (int row = 0; row < Rows; ++row)
        SetupRow(row);
    SetCostText();
    SetDescription();
    UpdatePointsAvailable();
    ShowHelp();
}

void CPanelStyleLevelUp::UpdatePointsAvailable() {
    ShowNumber(m_lPointsNum, m_nPoints);
}

void CPanelStyleLevelUp::SetupRow(int row) {
    ShowText(m_lOptions[row], TableRow(m_pLevelUpTable.get(), row).Int(LineColumn::Caption));
    for (int column = 0; column < Columns; ++column) {
        const bool bought = IsBought(row, column);
        const char* picture = bought ? "select" : IsLocked(row, column) ? "unselectd" : "unselect";
        // The gem under the cursor has just two pictures, bought or not, so it doesn't show
        // whether it is locked.
        if (row == m_nRow && column == m_nColumn)
            picture = bought ? "selecth" : "unselecth";
        m_Gems[row * Columns + column].m_Border.m_Params.SetFillImage(picture);
    }
}

void CPanelStyleLevelUp::SetCostText() {
    const std::optional<int> cost = CurrentCost();
    if (!cost)
        return m_lCostNum.m_Text.m_Params.SetText("");
    // Green means that the option can be bought now. One that is already bought shows its cost in
    // red, as does one that is locked or too dear.
    const bool canBuy = !IsBought(m_nRow, m_nColumn) && !IsLocked(m_nRow, m_nColumn) && *cost <= m_nPoints;
    ShowNumber(m_lCostNum, *cost);
    m_lCostNum.m_Text.m_Params.SetColor(canBuy ? s_vGreen : s_vRed);
}

void CPanelStyleLevelUp::SetDescription() {
    ShowText(m_lDescription, DescriptionFor(m_WorkStyle, CurrentOption().Int(OptionColumn::Description)));
}

void CPanelStyleLevelUp::ShowHelp() {
    // CanToggleState needs an empty message, and one variable is enough because at most one of the
    // branches calls it.
    std::optional<uint32_t> ignored;
    if (m_nRow == BackRow)
        Gui().SetHelpBarText(BackHelp);
    else if (IsBought(m_nRow, m_nColumn))
        Gui().SetHelpBarText(CanToggleState(ignored) ? SellHelp : KeptHelp);
    else
        Gui().SetHelpBarText(CanToggleState(ignored) ? BuyHelp : UnavailableHelp);
}

// --- Buying and leaving.

void CPanelStyleLevelUp::OnActionButton(CGuiControl* gem, long value) {
    if (!IsPress(value))
        return;
    // The keys may have moved the cursor away from the gem on which the pointer rests.
    SetActiveControl(gem, Silently);
    // The rules are checked at the cursor, not at the gem passed in, so the focus has to be moved
    // first.
    if (std::optional<uint32_t> message; !CanToggleState(message)) {
        Gui().PlayGuiSound(GuiSound::Refused);
        if (message)
            CPanelConfirmation::Tell(*message);
        return;
    }

    m_WorkStyle.m_nStyleLevelInfo ^= BitOf(m_nRow, m_nColumn);
    const bool bought = IsBought(m_nRow, m_nColumn);
    // Buying at a cost of 2 turns 5 points into 3, and giving the option back makes them 5 again.
    // The cost is present, because CanToggleState refuses a place without one.
    m_nPoints += bought ? -*CurrentCost() : *CurrentCost();
    SetupListFromCurrentRow();
    if (bought)
        m_Gems[m_nRow * Columns + m_nColumn].m_fFlashTime = FlashSeconds;
    Gui().PlayGuiSound(GuiSound::StyleOption);
}

void CPanelStyleLevelUp::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Only the end result counts: an option that was bought and given back again leaves the bits
    // equal, and the screen closes without a question.
    if (m_WorkStyle.m_nStyleLevelInfo == m_boughtOnEntry)
        return Close();
    CPanelConfirmation& box = CPanelConfirmation::Ask(KeepQuestion);
    box.m_ButtonOk.m_Text.m_Params.SetStrRef(AcceptText);
    box.m_ButtonCancel.m_Text.m_Params.SetStrRef(CancelText);
    box.OnOk(this, &CPanelStyleLevelUp::OnExitConfirmationSave);
    box.OnCancel(this, &CPanelStyleLevelUp::OnExitConfirmationQuit);
    // The way back leads to the choices: who presses it in passing must not lose them.
    box.AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
                 &CPanelStyleLevelUp::OnExitConfirmationBack);
}

void CPanelStyleLevelUp::OnExitConfirmationSave(CGuiControl* control, long value) {
    // The hero, his style and his points change only here. If the style is no longer known,
    // nothing is applied, but a press still closes the screen below, where the same test of the
    // value keeps other input from closing it.
    if (CStyleDescriptor* style = KnownStyle(m_WorkStyle.m_nStyleId); style && IsPress(value)) {
        Player()->ApplyStyleLevelUp(style, &m_WorkStyle, m_pLevelUpTable.get());
        style->LoadWeaponDefinition(); // an option may bring another weapon
        Player()->m_cStyleMapping.m_nAvailablePoints = m_nPoints;
    }
    OnExitConfirmationQuit(control, value);
}

void CPanelStyleLevelUp::OnExitConfirmationQuit(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(Panel::Confirmation);
    Close();
}

void CPanelStyleLevelUp::OnExitConfirmationBack(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // The same inputs are bound to OnBackButton on this screen, so the event is consumed before
    // the box goes, lest it ask again.
    Gui().GetPanel(Panel::Confirmation)->ConsumeEvent();
    Gui().DeletePanel(Panel::Confirmation);
}

void CPanelStyleLevelUp::Close() {
    Gui().DeletePanel(this);
    // The level pictures and the number of points on the page may be out of date now. LoadPage
    // keeps the selected style.
    if (auto* page = Gui().Find<CPanelStyle>())
        page->LoadPage();
}
