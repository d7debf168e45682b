/*
 * Shows the hero's name, attributes, pools, money, experience and alignment, and leads to the
 * screens for conversation, techniques, progress and a new level. The constructor only loads the
 * controls; the values are filled in by PlaceModelView, which also fits the alignment gauge and
 * the level-up label into the model view. Some labels of the layout are never shown and serve just
 * as places for those parts. Whether a new level is offered is decided there too, and that governs
 * the button, the label and the focus.
 */
#include "game/screens/hero/CPanelCharacterRecord.h"

#include "core/base/FormatText.h"
#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/app/Editions.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/hero/CPanelModelView.h"
#include "game/screens/items/CPanelInventory.h"
#include "game/world/CRules.h"

#include <algorithm>

namespace {

constexpr uint32_t ExperienceText = 102439;
constexpr uint32_t ConversationHelp = 130075, TechniquesHelp = 130076, ProgressHelp = 130077,
                   LevelUpHelp = 130078, GeneralHelp = 130079;
constexpr int LevelInKiosk = 5;

// The gauge begins at this alignment and counts downwards.
constexpr int KindestOnGauge = 230, GaugeLength = 205;

bool IsLevelUpOffered() {
    const CPlayerCreature* player = Player();
    // Unspent points are enough without a level that is due, so a hero whose level-up was aborted
    // gets the offer again. Combat and a changed shape both withhold it.
    return player && !player->IsInCombatMode() && !player->m_bPolymorphed &&
           (player->IsLevelUpPending() || player->m_nUnassignedPoints > 0);
}

void ShowPool(CGuiLabel& label, float current, int maximum) {
    // Neither number is shown below zero: a health of -3 out of 120 reads "0/120".
    label.m_Text.m_Params.SetText(
        FormatText("%d/%d", std::max(FloatToInt(current), 0), std::max(maximum, 0)));
}

uint32_t ExperienceFor(int level) {
    // The level is cut to one byte, so callers must stay at 255 or below. ShowExperience limits
    // its highest level for this reason.
    return static_cast<uint32_t>(g_pRules->GetXpNeededForLevel(static_cast<unsigned char>(level)));
}

void PlaceInView(CGuiControl& control, const CGuiControl& place, const CGuiPanel& view, bool visible) {
    control.SetExtent(place.m_Extent);
    // Takes the size from the layout's control, then turns its position into one relative to the
    // view: a place at left 500 in a view at left 420 lands at 80.
    MoveTo(control, place.m_Extent.left - view.m_Extent.left, place.m_Extent.top - view.m_Extent.top);
    control.m_nFlags.visible = visible;
}

} // namespace

CPanelCharacterRecord::CPanelCharacterRecord(CManagerVorlings* manager)
    : HeroScreen(manager, GeneralHelp) {
    StartLoadFromLayout("wqk_char_record");
    LoadLabels();
    LoadButtons();
    StopLoadFromLayout();

    // Comes before the choice of focus, because PlaceModelView decides whether the level-up button
    // is visible.
    GrabModelView();
    SetActiveControl(m_ButtonLevelUp.m_nFlags.visible ? &m_ButtonLevelUp : &m_ButtonConv, Silently);
}

void CPanelCharacterRecord::LoadLabels() {
    m_captions.Load(*this, {"LabelBaseScores", "LabelBody", "LabelMind", "LabelSpirit", "LabelHealth",
                            "LabelFocus", "LabelChi", "LabelLevel", "LabelCashSign", "Llegend", "Lcha"});
    InitControl(m_LabelName, "LabelName");
    InitControl(m_LabelBodyDisplay, "LabelBodyDisplay");
    InitControl(m_LabelMindDisplay, "LabelMindDisplay");
    InitControl(m_LabelSpiritDisplay, "LabelSpiritDisplay");
    InitControl(m_LabelHealthDisplay, "LabelHealthDisplay");
    InitControl(m_LabelFocusDisplay, "LabelFocusDisplay");
    InitControl(m_LabelChiDisplay, "LabelChiDisplay");
    InitControl(m_LabelLevelDisplay, "LabelLevelDisplay");
    InitControl(m_LevelProgress, "LevelProgress");
    InitControl(m_LabelLevelCurrent, "LabelLevelCurrent");
    InitControl(m_LabelCashDisplay, "LabelCashDisplay");
    InitControl(m_modelPlace, "LabelModelBorder");
    InitControl(m_LabelLevelUp, "LabelLevelUp");
    InitControl(m_GoodEvilBack, "GoodEvilBack");
    InitControl(m_GoodEvil, "GoodEvil");
    // Hidden for good: PlaceModelView uses only their extents, and shows the model view's own
    // controls there.
    m_LabelLevelUp.m_nFlags.visible = m_GoodEvilBack.m_nFlags.visible = m_GoodEvil.m_nFlags.visible = false;
}

void CPanelCharacterRecord::LoadButtons() {
    using Self = CPanelCharacterRecord;
    InitButton(m_ButtonConv, "ButtonConv", ConversationHelp, &Self::OnY);
    InitButton(m_ButtonTechniques, "ButtonTechniques", TechniquesHelp, &Self::OnX);
    InitButton(m_ButtonStats, "ButtonStats", ProgressHelp, &Self::OnProgressButton);
    InitButton(m_ButtonLevelUp, "ButtonLevelUp", LevelUpHelp, &Self::OnLevelUp);
    // Not loaded with InitButton, since BindBack attaches what the button does. Its result also
    // says whether the button is shown at all.
    InitControl(m_ButtonBack, "ButtonBack");
    Explain(m_ButtonBack, LeaveMenuHelpText);
    m_ButtonBack.m_nFlags.visible = CPanelInGameLoop::BindBack(*this, m_ButtonBack);
}

void CPanelCharacterRecord::ShowValues(const CPlayerCreature& player) {
    m_LabelName.m_Text.m_Params.SetText(player.GetFullName().GetString(0));
    ShowNumber(m_LabelBodyDisplay, player.GetStatBase(Stat::Body));
    ShowNumber(m_LabelMindDisplay, player.GetStatBase(Stat::Mind));
    ShowNumber(m_LabelSpiritDisplay, player.GetStatBase(Stat::Spirit));
    ShowPool(m_LabelHealthDisplay, player.m_fHealth, static_cast<int>(player.GetHealthBase()));
    ShowPool(m_LabelFocusDisplay, player.m_cFocus->m_fStatCur, FloatToInt(player.m_cFocus->m_fStatMax));
    ShowPool(m_LabelChiDisplay, player.m_fChi, static_cast<int>(player.GetChiBase()));
    m_LabelCashDisplay.m_Text.m_Params.SetText(FormatText("%u", player.GetMoney()));
    // A kiosk edition shows a fixed level, while the experience below is still worked out from the
    // hero's real one.
    ShowNumber(m_LabelLevelDisplay, Kiosk ? LevelInKiosk : player.m_nLevel);
    ShowExperience(player);
}

// The bar spans the level that his experience has reached, which may be above the one that he has been
// given. At the highest level it is full.
void CPanelCharacterRecord::ShowExperience(const CPlayerCreature& player) {
    constexpr int TextIndent = 10;
    const int highest = std::min(RowCount(RulesTable::Levels) - 1, UINT8_MAX);
    int level = player.m_nLevel;
    // The comparison is strict, so experience that just reaches the next level still shows a full
    // bar. If level 2 starts at 1000 and level 3 at 3000, then 3000 shows 2000 of 2000 at level 2,
    // and 3001 shows 1 at level 3.
    while (level < highest && ExperienceFor(level + 1) < player.m_nExperience)
        ++level;
    const uint32_t start = ExperienceFor(level);
    // The numbers are unsigned, so experience below the start of the level is raised to it first.
    // With 800 against a start of 1000 the gain is 0 instead of a huge number.
    const int gained = static_cast<int>(std::max(player.m_nExperience, start) - start);
    // At the highest level there is no next threshold to ask for, so the gain serves as its own
    // maximum.
    const int needed = level < highest ? static_cast<int>(ExperienceFor(level + 1) - start) : gained;

    m_LevelProgress.SetMaxValue(needed);
    m_LevelProgress.SetCurValue(gained);
    m_LabelLevelCurrent.m_Text.m_Params.SetText(FormatText(FetchText(ExperienceText), gained, needed));
    // The text lies over the bar, moved in a little from its left edge.
    CGuiExtent place = m_LevelProgress.m_Extent;
    place.left += TextIndent;
    m_LabelLevelCurrent.SetExtent(place);
}

void CPanelCharacterRecord::PlaceModelView(CPanelModelView& view) {
    // The values are refreshed along with the view, so each placing shows the hero as he is then.
    if (Player())
        ShowValues(*Player());

    PlaceInView(view.m_lAlignment, m_GoodEvilBack, view, true);
    PlaceInView(view.m_slAlignment, m_GoodEvil, view, true);
    view.m_slAlignment.SetMaxValue(GaugeLength);
    // An alignment of 230 gives 0, an empty gauge, and one of 25 gives 205, a full one. Without a
    // hero the gauge stands at neutral.
    view.m_slAlignment.SetCurValue(KindestOnGauge -
                                   (Player() ? Player()->m_nAlignment : CCreature::NeutralAlignment));

    const bool offered = IsLevelUpOffered();
    PlaceInView(view.m_lLevelUp, m_LabelLevelUp, view, offered);
    m_ButtonLevelUp.m_nFlags.visible = offered;
    // The offer can lapse while its button has the focus, which must not stay on a hidden control.
    if (!offered && m_pActiveControl == &m_ButtonLevelUp)
        SetActiveControl(&m_ButtonConv, Silently);
}

// The button for a new level may lie over the model.
void CPanelCharacterRecord::Draw(float dt) {
    // The base class draws first, so that the button ends up on top of the model.
    HeroScreen::Draw(dt);
    const auto [left, top, width, height] = m_Extent;
    if (m_ButtonLevelUp.m_nFlags.visible &&
        ZypGUISetupViewport(left, top, width, height, NoGuiColor, false, m_fAlpha)) {
        // An extra draw within the same frame, so it passes no time. The viewport is closed only
        // if it was set up.
        m_ButtonLevelUp.Draw(0);
        ZypGUICloseViewport();
    }
}

void CPanelCharacterRecord::OnY(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().NewPanel(Panel::ConversationStats);
}

void CPanelCharacterRecord::OnX(CGuiControl*, long value) {
    // Bound to the techniques button, which leads to the inventory and not to a screen of its own.
    if (IsPress(value))
        ShowInventory();
}

void CPanelCharacterRecord::OnProgressButton(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().NewPanel(Panel::CharacterProgress);
}

void CPanelCharacterRecord::OnLevelUp(CGuiControl*, long value) {
    // The button is visible only while a level-up is offered, so the offer isn't checked again
    // here.
    if (IsPress(value))
        Gui().NewPanel(Panel::CharacterLevelUp);
}

void CPanelCharacterRecord::ShowInventory() {
    // Opened first, because the filters are added to the panel itself. They narrow what this
    // button is meant to show.
    CPanelInventory& inventory = *Gui().Open<CPanelInventory>();
    inventory.AddFilter(CPanelInventory::eFilter::Improvements);
    inventory.AddFilter(CPanelInventory::eFilter::MiniGameWeapons);
}
