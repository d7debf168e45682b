/*
 * Lets the player page through the heroes read from the players table and passes the accepted one
 * to the summary screen. m_nCurrent is an index into m_lstPlayers, and the ways of changing hero
 * end in SetToPlayer, which redraws name, styles, stats, description and model. While
 * m_pCustomData is set, its stats and styles replace those of whichever hero is shown. Accepting
 * goes through the keyboard to OnKeyboardOK, or straight there in a kiosk or E3 build. The panel
 * stays alive under the screens it opens, so they can come back to it.
 */
#include "game/menus/newgame/CPanelCharacterSelect.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/front/FrontEnd.h"
#include "game/menus/newgame/CGuiKeyBoard.h"
#include "game/menus/newgame/CPanelCharSummary.h"
#include "game/menus/newgame/CPanelCustomStats.h"
#include "game/menus/newgame/CPanelCustomStyle.h"
#include "game/player/PlayersTable.h"
#include "game/screens/hero/CPanelModelView.h"
#include "platform/win32/runtime/Runtime.h"

#include <numeric>

namespace {

constexpr uint32_t NameTitle = 301, CustomType = 30279, NoStyleName = 35668, CustomDescription = 51696;
constexpr uint32_t NameHelp = 130139, AcceptHelp = 130126, BackHelp = 130088, CustomizeHelp = 130140,
                   MasterHelp = 130254;

// An index into m_lstPlayers, not a character id: in a kiosk, heroes 0 to 2 can be accepted, and
// later ones are shown as disabled.
constexpr int LastKioskHero = 2;
constexpr float DimmingTime = 0.5f, BarTime = 0.25f;

// Where a click on the name counts as one on an arrow, from the panel's left edge.
struct Span {
    int first, last;
    bool Has(int x) const { return x >= first && x <= last; }
};
constexpr Span LeftArrow{14, 40}, RightArrow{308, 334};

} // namespace

CPanelCharacterSelect::CPanelCharacterSelect(CManagerVorlings* manager)
    : NewGameScreen(manager) {
    LoadLayout();
    BindEvents();
    // The button is only dimmed and keeps its events; OnMaster answers a press with the refusal
    // sound.
    if (!App().m_bMasterSave)
        m_master.m_EventScheduler.AddEventFade(1, DisabledAlpha, FadeStep, DimmingTime, 0,
                                               GuiEventType::Append);
    FadeHelpBar(true);
    SetActiveControl(&m_name, Silently);

    // The order matters from here on. The ranges of the bars are worked out from the list of
    // heroes, and the first hero is shown last, when the bars have their ranges and the model view
    // can be found.
    CreatePlayersFrom2DA();
    if (CPanelModelView* view = GrabModelView())
        view->SetBorder("ui_cg_backbor");
    SetValidRangesOnProgressBars();
    ChooseFirstPlayer();
    // Stays off for as long as this panel is up; SetToBeDeleted turns it on again.
    App().m_bAttractAllowed = false;
}

void CPanelCharacterSelect::LoadLayout() {
    StartLoadFromLayout("wqk_char_select2");
    InitCaptions({"TitleLabel", "LabelLegend", "LabelName", "LabelStyleStr", "LabelBody", "LabelMind",
                  "LabelSpirit", "LabelStatDescT", "LabelModelBorder"});
    InitControl(m_arrows[0], "LabelArrowLeft");
    InitControl(m_arrows[1], "LabelArrowRight");
    InitControl(m_name, "bNameStr");
    InitControl(m_styles[0], "lStyle1");
    InitControl(m_styles[1], "lStyle2");
    for (size_t stat = 0; stat < StatCount; ++stat) {
        InitBar(m_bars[stat], FormatText("Progress%s", StatNames[stat]));
        InitControl(m_numbers[stat], FormatText("Label%sStat", StatNames[stat]));
    }
    InitControl(m_type, "LabelStatDesc");
    InitControl(m_description, "ListBoxDescStr");
    InitControl(m_descriptionText, "LabelDescStr", Unlisted);
    InitControl(m_accept, "ButtonAccept");
    InitControl(m_customize, "ButtonTechnique");
    InitControl(m_back, "ButtonBack");
    InitControl(m_help, "ButtonHelp");
    InitControl(m_master, "ButtonMaster");
    m_help.m_nFlags.visible = false;
    StopLoadFromLayout();
}

// The triggers, back and scrolling are bound to the panel, while left, right and the wheel are
// bound to the name button. The buttons that can take the focus share OnEnter, which tells them
// apart by address.
void CPanelCharacterSelect::BindEvents() {
    using Screen = CPanelCharacterSelect;
    AddEvent(GuiEvent::LeftTrigger, this, &Screen::OnLeftTrigger);
    AddEvent(GuiEvent::RightTrigger, this, &Screen::OnRight);
    AddEvent({GuiEvent::RightButtonDown, GuiEvent::Back}, this, &Screen::OnBackButton);
    m_description.BindScrolling(*this);

    m_back.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnBackButton);
    m_accept.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnSelectButton);
    m_customize.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnCustomizeButton);
    m_master.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnMaster);
    for (CGuiButton* button : {&m_back, &m_accept, &m_customize, &m_master, &m_name})
        button->AddEvent(GuiEvent::FocusIn, this, &Screen::OnEnter);
    m_name.AddEvent(GuiEvent::Left, this, &Screen::OnLeft);
    m_name.AddEvent(GuiEvent::Right, this, &Screen::OnRight);
    m_name.AddEvent(GuiEvent::Wheel, this, &Screen::OnMouseWheel);
    m_name.AddEvent(GuiEvent::Click, this, &Screen::OnNameClick);
    m_name.AddEvent(GuiEvent::FocusOut, this, &Screen::OnExit);
}

void CPanelCharacterSelect::SetToBeDeleted(RemovalTime time) {
    App().m_bAttractAllowed = true;
    NewGameScreen::SetToBeDeleted(time);
}

void CPanelCharacterSelect::CreatePlayersFrom2DA() {
    using enum PlayerColumn;
    const std::unique_ptr<C2DA> table = LoadPlayersTable();
    for (int index = 0; index < table->GetNumRows(); ++index) {
        const TableRow row(table.get(), index);
        const auto text = [&](PlayerColumn column) { return static_cast<uint32_t>(row.Int(column)); };
        // Rows with any other availability are left out, so list index and table row can differ:
        // if row 1 is skipped, the hero of row 2 has index 1. That is why m_nRow is stored, and
        // SetModel is given it instead of the index.
        if (const int availability = row.Int(Availability); availability == 1 || availability == 2)
            m_lstPlayers.push_back({.m_nCharacterId = row.Int(Id),
                                    .m_bFemale = row.Int(Gender) == 1,
                                    .m_nNameStrRef = text(Name),
                                    .m_nDescStrRef = text(Description),
                                    .m_nTypeStrRef = text(Type),
                                    .m_nStyle1 = row.Int(FirstStyle, NoStartingStyle),
                                    .m_nStyle2 = row.Int(SecondStyle, NoStartingStyle),
                                    .m_stats = {row.Int(Body), row.Int(Mind), row.Int(Spirit)},
                                    .m_bKioskSkip = row.Int(KioskSkip) != 0,
                                    .m_nRow = index});
    }
}

// A bar is full when the other two stats are as low as they can be.
void CPanelCharacterSelect::SetValidRangesOnProgressBars() {
    // The largest total of any hero sets one scale for all the bars, so their lengths can be
    // compared. If that total were 12 and LeastStat 1, a bar would be full at 12 - 2 * 1 = 10. The
    // 2 relies on there being three stats.
    int most = 0;
    for (const CPlayerSelectData& hero : m_lstPlayers)
        most = std::max(most, std::reduce(hero.m_stats.begin(), hero.m_stats.end()));
    for (CGuiProgressBar& bar : m_bars)
        bar.SetMaxValue(most - 2 * LeastStat);
}

void CPanelCharacterSelect::ChooseFirstPlayer() {
    const int count = static_cast<int>(m_lstPlayers.size());
    if (count == 0)
        return;
    // The start is random. A kiosk then walks forward, round the end of the list if need be, past
    // the heroes marked to be skipped; counting the tries ends the walk even if all of them are
    // marked.
    m_nCurrent = rand_wincompatible() % count;
    for (int tried = 0; Kiosk && tried < count && m_lstPlayers[m_nCurrent].m_bKioskSkip; ++tried)
        m_nCurrent = (m_nCurrent + 1) % count;
    // A step of 0 keeps the hero but goes through UpdateStats, so that a kiosk also sets the
    // disabled mark for the first one.
    UpdateStats(0);
}

void CPanelCharacterSelect::Step(int step) {
    Gui().PlayGuiSound(GuiSound::Move);
    UpdateStats(step);
}

void CPanelCharacterSelect::UpdateStats(int step) {
    const int count = static_cast<int>(m_lstPlayers.size());
    if (count == 0)
        return;
    // The heroes form a ring: with 4 of them, a step of -1 from 0 gives (0 - 1 + 4) % 4 = 3. An
    // empty list has returned by now, so there is no division by zero.
    const int index = (m_nCurrent + step + count) % count;
    // Uses the same limit as OnSelectButton, so that the mark and the refusal agree.
    if (auto* view = Gui().Find<CPanelModelView>(); view && Kiosk)
        view->ShowDisable(index > LastKioskHero);
    SetToPlayer(index);
}

// Takes a character id, despite the name. An unknown id gives an index equal to the size of the
// list, which SetToPlayer rejects, and the current hero stays. Setting force redraws the hero even
// if he is already the current one.
void CPanelCharacterSelect::SetToPlayerIndex(int characterId, bool force) {
    const auto found = std::ranges::find(m_lstPlayers, characterId, &CPlayerSelectData::m_nCharacterId);
    const int index = static_cast<int>(found - m_lstPlayers.begin());
    if (force || index != m_nCurrent)
        SetToPlayer(index);
}

// Custom data whose stats still equal a default HeroStats counts as not filled in and is dropped,
// which brings back the hero's own values. The redraw is needed in both cases.
void CPanelCharacterSelect::UseCustomData() {
    if (m_pCustomData && m_pCustomData->m_stats == HeroStats())
        ClearCustomData();
    SetToPlayer(m_nCurrent);
}

// Without custom data this reads the current hero, so m_nCurrent must be a valid index.
uint32_t CPanelCharacterSelect::TypeOfHero() const {
    return m_pCustomData ? CustomType : m_lstPlayers[m_nCurrent].m_nTypeStrRef;
}

void CPanelCharacterSelect::SetToPlayer(int index) {
    if (index < 0 || index >= std::ssize(m_lstPlayers))
        return;
    // Has to be set before TypeOfHero and SetDescription are called below, as both read
    // m_nCurrent.
    m_nCurrent = index;
    const CPlayerSelectData& hero = m_lstPlayers[index];
    // Both sources are brought into one form, so the code below needn't tell them apart. The name
    // and the model still come from the hero, so paging with custom data changes those two and
    // leaves the stats and styles alone.
    const CCustomizeData shown =
        m_pCustomData ? *m_pCustomData : CCustomizeData{hero.m_stats, hero.m_nStyle1, hero.m_nStyle2};

    m_name.m_Text.m_Params.SetStrRef(hero.m_nNameStrRef);
    const auto showStyle = [&](CGuiLabel& label, int style) {
        // The text for a lacking style is meant for the table's heroes; with custom data the style
        // goes to NameOfStyle whatever its value.
        const bool lacking = style == NoStartingStyle && !m_pCustomData;
        label.m_Text.m_Params.SetText(FetchText(lacking ? NoStyleName : NameOfStyle(style)));
    };
    showStyle(m_styles[0], shown.m_nPresetStyle);
    showStyle(m_styles[1], shown.m_nChosenStyle);
    for (size_t stat = 0; stat < StatCount; ++stat) {
        m_bars[stat].SetCurValue(shown.m_stats[stat], BarTime);
        ShowNumber(m_numbers[stat], shown.m_stats[stat]);
    }
    m_type.m_Text.m_Params.SetStrRef(TypeOfHero());
    SetDescription();
    if (auto* view = Gui().Find<CPanelModelView>())
        view->SetModel(hero.m_nRow);
}

void CPanelCharacterSelect::SetDescription() {
    if (m_pCustomData)
        return m_description.ShowIn(m_descriptionText, FetchText(CustomDescription));
    const CPlayerSelectData& hero = m_lstPlayers[m_nCurrent];
    CExoString text = FetchText(hero.m_nDescStrRef);
    // Each style with a description adds a blank line, its name and then the description. A
    // description of 0 means there is no text, and the style is passed over.
    for (const int style : {hero.m_nStyle1, hero.m_nStyle2})
        if (const uint32_t description = DescriptionOfStyle(style))
            text = text + "\n\n" + FetchText(NameOfStyle(style)) + "\n" + FetchText(description);
    m_description.ShowIn(m_descriptionText, text);
}

// The panel remains open beneath these two screens and merely isn't drawn, so it reappears with
// its state intact when they close.
void CPanelCharacterSelect::Draw(float dt) {
    if (!Gui().GetPanel(Panel::CharacterModelSelect) && !Gui().GetPanel(Panel::CharacterSummary))
        CGuiPanel::Draw(dt);
}

void CPanelCharacterSelect::HandleInputEvent(GuiEvent id, long value) {
    // The wheel presses the triggers too, but is meant for the description.
    const bool isTrigger = id == GuiEvent::LeftTrigger || id == GuiEvent::RightTrigger;
    if (!isTrigger || CGuiManager::m_MouseInfo.m_nWheel == 0)
        CGuiPanel::HandleInputEvent(id, value);
    // Stands outside the test above, so in a kiosk a trigger that was dropped there still gets
    // here.
    if (Kiosk)
        RealTimer().SetSnapshotTime(1);
}

// A trigger reports a press as +GuiPress, but the left direction as -GuiPress, so the two need
// separate handlers. On the right both are positive and share OnRight.
void CPanelCharacterSelect::OnLeftTrigger(CGuiControl*, long value) {
    if (value == GuiPress)
        Step(-1);
}

void CPanelCharacterSelect::OnLeft(CGuiControl*, long value) {
    if (value == -GuiPress)
        Step(-1);
}

void CPanelCharacterSelect::OnRight(CGuiControl*, long value) {
    if (value == GuiPress)
        Step(1);
}

// The arrows are labels, so the click lands on the name button and its position decides: 14 to 40
// goes back, 308 to 334 goes forward, and anything between does nothing.
void CPanelCharacterSelect::OnNameClick(CGuiControl*, long) {
    const int x = m_name.PointerPosition().x;
    if (LeftArrow.Has(x))
        Step(-1);
    else if (RightArrow.Has(x))
        Step(1);
}

void CPanelCharacterSelect::OnMouseWheel(CGuiControl*, long) {
    m_description.Scroll(CGuiManager::m_MouseInfo.m_nWheel > 0);
}

void CPanelCharacterSelect::OnEnter(CGuiControl* control, long) {
    const std::pair<CGuiControl*, uint32_t> helps[] = {{&m_name, NameHelp},
                                                       {&m_accept, AcceptHelp},
                                                       {&m_back, BackHelp},
                                                       {&m_customize, CustomizeHelp},
                                                       {&m_master, MasterHelp}};
    for (const auto& [button, help] : helps)
        if (button == control)
            Gui().SetHelpBarText(help);
    if (control == &m_name)
        for (CGuiLabel& arrow : m_arrows)
            arrow.m_Border.m_Params.SetPulsingAlpha(true, false, true);
}

void CPanelCharacterSelect::OnExit(CGuiControl*, long) {
    for (CGuiLabel& arrow : m_arrows) {
        arrow.m_Border.m_Params.SetPulsingAlpha(false, false, false);
        // The alpha is set back by hand so that the arrows end fully opaque, whatever value the
        // pulse had reached.
        arrow.m_Border.m_Params.m_fAlpha = 1;
    }
}

// Must not use the control, because StartKeyboard calls this with a null one. Refusing an empty
// list here is also what lets OnKeyboardOK index m_lstPlayers without a check of its own.
void CPanelCharacterSelect::OnSelectButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    if (m_lstPlayers.empty() || (Kiosk && m_nCurrent > LastKioskHero))
        return Gui().PlayGuiSound(GuiSound::Back);
    Gui().PlayGuiSound(GuiSound::Accept);
    const CPlayerSelectData& hero = m_lstPlayers[m_nCurrent];
    // These builds skip the typing and accept the hero under his own name.
    if (E3 == 1 || Kiosk)
        OnKeyboardOK(FetchText(hero.m_nNameStrRef));
    else
        ShowKeyboard(FetchText(hero.m_nNameStrRef), hero.m_bFemale);
}

void CPanelCharacterSelect::ShowKeyboard(const CExoString& name, bool female) {
    CGuiKeyBoard* keyboard = Gui().Add<CGuiKeyBoard>(PanelFlag::Modal, NameTitle);
    // The manager holds on to the keyboard so that OnKeyboardOK can close it from there.
    Gui().m_pKeyboard = keyboard;
    keyboard->m_bFemale = female;
    keyboard->AddEventDONE(this, &CPanelCharacterSelect::OnKeyboardOK);
    keyboard->AddEventCANCEL(this, &CPanelCharacterSelect::OnKeyboardCancel);
    keyboard->SetOriginalText(name);
}

// Also reached without a keyboard, when OnSelectButton calls it directly. If the summary can't be
// opened, the player is left on this screen.
void CPanelCharacterSelect::OnKeyboardOK(const CExoString& name) {
    Gui().m_pKeyboard.Close();
    auto* summary = Gui().Open<CPanelCharSummary>();
    if (!summary)
        return;
    const CPlayerSelectData& hero = m_lstPlayers[m_nCurrent];
    summary->SetName(name);
    summary->m_nAppearance = hero.m_nCharacterId;
    summary->m_nGender = hero.m_bFemale;
    summary->SetStats(m_pCustomData ? m_pCustomData->m_stats : hero.m_stats);
    if (m_pCustomData)
        summary->SetStartingStyle(m_pCustomData->m_nChosenStyle, m_pCustomData->m_nPresetStyle);
    else
        summary->SetStartingStyle(hero.m_nStyle1, hero.m_nStyle2);
    summary->SetType(TypeOfHero());
    summary->m_bCustom = m_pCustomData != nullptr;
    summary->Run();
}

// With custom data, cancelling the name leads back to the choice of styles with the same data.
// Otherwise the hero selection beneath is simply in use again.
void CPanelCharacterSelect::OnKeyboardCancel(const CExoString&) {
    if (!m_pCustomData)
        return;
    if (auto* styles = Gui().Open<CPanelCustomStyle>())
        styles->SetCustomData(m_pCustomData);
}

void CPanelCharacterSelect::OnCustomizeButton(CGuiControl*, long value) {
    if (!IsPress(value) || E3 == 1)
        return;
    // A new object each time, so earlier custom choices are discarded. It is shared with the stats
    // screen, and what is written there is visible here without being copied back.
    m_pCustomData = std::make_shared<CCustomizeData>();
    if (auto* stats = Gui().Open<CPanelCustomStats>())
        stats->SetCustomData(m_pCustomData);
}

void CPanelCharacterSelect::OnMaster(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    if (App().m_bMasterSave)
        Gui().NewPanel(Panel::Master);
    else
        Gui().PlayGuiSound(GuiSound::Back);
}

void CPanelCharacterSelect::OnBackButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().PlayGuiSound(GuiSound::Back);
    FadeHelpBar(false);
    Gui().DeletePanel(Type);
    ReturnToMainMenu();
}
