/*
 * Lays out a page with the list of gems, the sockets and four buttons, and leaves the moving of
 * gems to its base. The constructor first settles whether the hero has neither amulet nor gems,
 * and that answer picks the labels, the buttons that act and the first focus. Controls are bound
 * while the layout is open. Refresh must fill the list before the total is shown, since that
 * counts its rows.
 */
#include "game/screens/items/CPanelAmulet2.h"

#include "game/Game.h"
#include "game/app/Editions.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"

namespace {

enum HelpText : uint32_t {
    OrganizeHelp = 105923,
    SelectHelp = 130135,
    StatsHelp = 130136,
    ListHelp = 130137
};

// The opacity of the amulet, and then those of its sockets.
constexpr std::array<float, 1 + CAmulet::OpenSlots> g_pfAmuletAlphas = {0.23f, 0.23f, 0.25f, 0.25f,
                                                                        0.28f, 0.28f, 0.28f, 0.28f};

} // namespace

CPanelAmulet2::CPanelAmulet2(CManagerVorlings* manager)
    : CPanelAmuletBase(manager) {
    // One loose gem is enough to make the page usable, even without an amulet. A missing player
    // counts as having nothing.
    const bool hasNothing =
        GetAmuletState() == CAmulet::NoAmulet && (!Player() || Player()->m_lstGems.empty());
    StartLoadFromLayout("wqk_amuletinv");
    InitControl(m_lbGems, "ListBoxGems");
    InitControl(m_lbDescription, "LBDescription");
    InitLabels(hasNothing);
    // With Kiosk at 1 the three buttons get no handler, even if there are gems.
    InitButtons(!hasNothing && Kiosk != 1);
    InitSlotButtons();
    StopLoadFromLayout();

    Explain(m_lbGems, ListHelp);
    m_lbGems.AddEvent(GuiEvent::Accept, this, &CPanelAmulet2::OnEquipButtonPress);
    m_lbGems.BindDirections(*this);
    AddEvent({GuiEvent::Left, GuiEvent::Right}, this, &CPanelAmulet2::OnButtonLeftRight);
    ShowHelpBar();

    ShowAmuletPicture();
    FadeAmulet();
    Refresh(false);
    if (hasNothing) {
        for (CGuiButton* button : {&m_btnSelect, &m_btnStats, &m_btnOrganize}) {
            button->IgnoreMouse();
            SetAlphaAtOnce(button->m_EventScheduler, DisabledAlpha);
        }
    }
    // On an empty page the other three buttons have no handler, so the focus starts on the one
    // that leaves.
    SetActiveControl(hasNothing ? &m_btnBack : &m_btnSelect, Silently);
    SetTotalGemsText();
    SetUsedSlotsText();
}

// The amulet's label needs an amulet, and the notice needs a hero with nothing at all, so one with
// loose gems but no amulet gets neither.
void CPanelAmulet2::InitLabels(bool hasNothing) {
    if (GetAmuletState() != CAmulet::NoAmulet)
        InitControl(m_lblAmulet, "LabelAmulet");
    InitControl(m_lblLegend, "LLegend");
    InitControl(m_lblAmu, "Lamu");
    InitControl(m_lblGemList, "LabelGemList");
    InitControl(m_lblGemDsc, "LabelGemDsc");
    InitControl(m_lblTotalText, "lTotalText");
    InitControl(m_lblUsedText, "lUsedText");
    if (hasNothing)
        InitControl(m_lblNoAmulet, "LabelNoAmulet");
}

void CPanelAmulet2::InitButtons(bool usable) {
    InitButton(m_btnSelect, "ButtonSelect", SelectHelp,
               usable ? &CPanelAmulet2::OnEquipButtonPress : nullptr);
    InitButton(m_btnStats, "ButtonStats", StatsHelp, usable ? &CPanelAmulet2::OnGoToCharStats : nullptr);
    InitButton(m_btnOrganize, "ButtonOrganize", OrganizeHelp,
               usable ? &CPanelAmulet2::OnReorderButtonPress : nullptr);
    InitControl(m_btnBack, "ButtonBack");
    Explain(m_btnBack, LeaveMenuHelpText);
    CPanelInGameLoop::BindBack(*this, m_btnBack);
}

void CPanelAmulet2::FadeAmulet() {
    auto alpha = g_pfAmuletAlphas.begin();
    m_lblAmulet.m_Border.m_Params.m_fAlpha = *alpha;
    // The step comes before the reading, because the first entry was the amulet's: the first
    // socket gets 0.23, the second 0.25 and the fourth 0.28. There may be no more sockets than
    // CAmulet::OpenSlots.
    for (CFlashingGem& socket : m_pSlotButtons)
        socket.m_Border.m_Params.m_fAlpha = *++alpha;
}

void CPanelAmulet2::OnButtonLeftRight(CGuiControl*, long value) {
    // Consumed before the test, so that a value which is no step goes no further either.
    ConsumeEvent();
    if (IsStep(value))
        MoveFocusInRing({&m_btnSelect, &m_btnStats, &m_btnOrganize, &m_btnBack}, value);
}
