/*
 * Draws the followers' page and carries out its choices. Focus drives the display: OnEnter
 * refreshes the mode buttons, the description and the help bar for the control that gained it. A
 * press on a portrait goes through OnSelect, which refuses, opens a store, shows a message or
 * hands over to TakeAlong. The player object holds the state, so the page reads the current
 * follower from it afresh each time and must redraw after changing it. Ids from buttons pass
 * through FollowerOf to become a slot and a form.
 */
#include "game/screens/story/CPanelHenchmen.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "game/world/things/CStore.h"
#include "sound/CExoSound.h"

namespace {

enum Text : uint32_t {
    FollowerIsLocked = 75014,
    NotInCombat = 97960,
    UnknownInKiosk = 107081,
    ModePrefix = 109454,
    StaysBehind = 110164,
    NotInKiosk = 117002,
    AttackHelp = 130273,
    SupportHelp = 130274,
    FollowersHelp = 130275,
};

// A form's id and its slot differ: form 1 has the id 7 + 1 = 8, but its slot is 10. Code that
// talks to the player about states or modes must pass the slot.
enum Slot : int { Stationary = 1, FirstOfForms = 7, Twofold = 10, Merchant = 12 };
enum CombatMode : int { Attack = 0, Support = 1 };
enum CombatModeType : int { Either = 0, SupportOnly = 1, AttackOnly = 2 };

constexpr int StateMessageColumn = 2;
constexpr int ModeNameColumn = 7;
constexpr float FadeSeconds = 0.5f;

struct Follower {
    int State() const { return Player()->GetHenchmanState(slot, form); }
    bool IsInParty() const { return State() == HenchmanState::InParty; }
    // The inverse of FollowerOf: {10, 1} gives 8, while {3, 0} gives 3. The form is dropped for
    // every slot but Twofold.
    int Id() const { return slot == Twofold ? FirstOfForms + form : slot; }
    friend bool operator==(const Follower&, const Follower&) = default;

    int slot;
    int form = 0;
};

bool HasFollower() {
    return Player()->GetHenchmanInfo(Player()->m_nSelectedHenchman);
}

// Turns an id into a slot and a form. Id 8 gives 8 - 7 = 1 and so {10, 1}; id 3 gives -4, which is
// no form, and so {3, 0}. Id 10 names no form itself, so it takes the current subtype, or 0 while
// nobody is along. It is tested first and never reaches the subtraction.
Follower FollowerOf(int id) {
    if (id == Twofold)
        return {Twofold, HasFollower() ? Player()->m_aHenchmen[Twofold].m_nCurSubtype : 0};
    if (const int form = id - FirstOfForms; form >= 0 && form < CHenchmanInfo::Forms)
        return {Twofold, form};
    return {id};
}

// Its slot is NoHenchman while the hero is alone.
Follower CurrentFollower() {
    return FollowerOf(Player()->m_nSelectedHenchman);
}

// Either of the two being in combat is enough; a follower without a creature in the world counts
// as not fighting.
bool IsFighting() {
    const CCreature* follower = Player()->GetHenchmanObject(Player()->m_nSelectedHenchman);
    return Player()->IsInCombatMode() || (follower && follower->IsInCombatMode());
}

uint32_t MessageOf(int state) {
    return TableRow(RulesTable::FollowerStates, state).Int(StateMessageColumn);
}

// The text that tells why this follower can't be chosen now.
std::optional<uint32_t> FindObstacle(const Follower& follower) {
    // The lock counts only while somebody is along. It then also holds back followers who are in
    // the party, but not the merchant once known, because visiting the store doesn't change who is
    // along.
    const bool locked = HasFollower() && Player()->m_bHenchmanLock;
    if ((follower.IsInParty() && !locked) ||
        (follower.slot == Merchant && follower.State() != HenchmanState::Unknown))
        return {};
    if (locked)
        return FollowerIsLocked;
    return MessageOf(follower.State());
}

// Needs a follower in the party who knows both modes. One without a creature in the world passes,
// since the mode is kept by the player; one whose creature is dead or dying doesn't.
bool CanChangeCombatMode(const Follower& follower) {
    const int type = Player()->GetHenchmanCombatModeType(follower.slot);
    if (!follower.IsInParty() || follower.slot == Stationary || follower.slot == Merchant ||
        type == SupportOnly || type == AttackOnly)
        return false;
    const CCreature* creature = Player()->GetHenchmanObject(follower.slot);
    return !creature || !creature->IsDeadOrDying();
}

void OpenFollowerStore() {
    CGameObject* store = FindObject(Campaign()->FindObjectInTagLookup(CPlayerCreature::HenchmanStoreTag));
    if (store && store->IsActive() && store->AsCStore())
        store->AsCStore()->OpenStore();
}

// A follower whose tag ends in "_name" has its home at the waypoint "wp_base_name", if the area has that.
void SendFollowerHome() {
    const CCreature* follower = Player()->GetHenchmanObject(Player()->m_nSelectedHenchman);
    if (!follower)
        return;
    const CExoString tag = follower->GetTag();
    // The ending keeps its underscore: "npc_ann" gives "_ann" and so "wp_base_ann". A tag without
    // an underscore leaves plain "wp_base".
    const char* ending = std::strrchr(tag.CStr(), '_');
    const CObjectId home = Campaign()->FindObjectInTagLookup(CExoString("wp_base") + (ending ? ending : ""),
                                                             0, ObjectType::Waypoint);
    // Without such a waypoint nothing changes here, and the old follower stays selected until the
    // caller selects another.
    if (FindObject(home))
        Player()->SetCurrentlySelectedHenchman(CPlayerCreature::NoHenchman, 0, home, Player()->GetId(),
                                               false);
}

void Dim(CGuiButton& button) {
    constexpr float Step = 0.1f;
    button.m_EventScheduler.AddEventFade(1, DisabledAlpha, Step, FadeSeconds, 0, GuiEventType::Replace);
}

// The fade starts from the present alpha, so a button switched in the middle of a fade doesn't
// jump.
void Enable(CGuiButton& button, bool enabled) {
    button.m_EventScheduler.AddEventFade(button.m_Border.m_Params.m_fAlpha, enabled ? 1 : DisabledAlpha,
                                         FadeStep, FadeSeconds, 0, GuiEventType::Append);
    // Keeps the active and visible flags and puts the others back to their defaults, so that what
    // an earlier disabling set doesn't linger. IgnoreMouse has to come after this.
    button.m_nFlags = {.active = button.m_nFlags.active, .visible = button.m_nFlags.visible};
    if (!enabled)
        button.IgnoreMouse();
}

} // namespace

CPanelHenchmen::CPanelHenchmen(CManagerVorlings* manager)
    : CExplainedPanel(manager) {
    // This must come first, because the helpers below use the player without a check.
    if (!Player()) {
        SetToBeDeleted(AfterEvent);
        return;
    }
    StartLoadFromLayout("wqk_henchmen");
    InitButtons();
    InitFollowerButtons();
    InitControl(m_lSelect, "lSelect");
    InitControl(m_lMode, "lMode");
    InitControl(m_lLegend, "Llegend");
    InitControl(m_lHen, "Lhen");
    InitControl(m_lbDesc, "lbDesc");
    StopLoadFromLayout();
    BindEvents();
    manager->SetHelpBarText(FollowersHelp);

    SetupPortraits();
    UpdateSelectedLabel();
    // Receiving the focus also describes the follower, and dims the modes that can't be chosen.
    CGuiButton* first = GetButton(HasFollower() ? CurrentFollower().Id() : 0);
    // A follower without a portrait leaves the focus to Back. The FocusIn handlers have to be
    // bound by now, or OnEnter wouldn't run for this first focus.
    SetActiveControl(first ? first : &m_btnBack, Silently);
    // Only the portraits need dimming here, as UpdateCombatModeLabel disables both mode buttons
    // for a polymorphed hero.
    if (Player()->m_bPolymorphed)
        std::ranges::for_each(m_followerButtons, Dim);
}

// One static cue serves every instance of the page, so a new quote has to stop the one before it.
CSoundCue& CPanelHenchmen::GetQuoteCue() {
    static CSoundCue m_cQuoteCue;
    return m_cQuoteCue;
}

// A missing GUIIndex reads as -1 and fails the range check, as does anything above 13, the last
// place in the array.
CGuiButton* CPanelHenchmen::GetButton(int id) {
    const int index = TableRow(RulesTable::Followers, id).Int("GUIIndex", -1);
    return index >= 0 && index < ButtonCount ? &m_followerButtons[index] : nullptr;
}

void CPanelHenchmen::InitButtons() {
    InitButton(m_btnAttack, "ButtonAttack", AttackHelp, &CPanelHenchmen::OnHenchModeChange);
    InitButton(m_btnSupport, "ButtonSupport", SupportHelp, &CPanelHenchmen::OnHenchModeChange);
    InitControl(m_btnBack, "ButtonBack");
    // Back gets its help text here but no press handler; BindEvents adds that through BindBack.
    Explain(m_btnBack, LeaveMenuHelpText);
    for (CGuiButton* button : {&m_btnAttack, &m_btnSupport, &m_btnBack})
        button->AddEvent(GuiEvent::FocusIn, this, &CPanelHenchmen::OnEnter);
}

void CPanelHenchmen::InitFollowerButtons() {
    for (int id = 0; id < CPlayerCreature::HenchmanCount; ++id) {
        if (CGuiButton* button = GetButton(id)) {
            // The layout counts from 1 and the array from 0, so the button at index 0 is
            // "1_ButtonHench". The number follows the place on the page, not the follower's id.
            InitControl(*button, FormatText("%d_ButtonHench", button - m_followerButtons.data() + 1));
            button->m_nUserData = id;
            button->AddEvent(GuiEvent::FocusIn, this, &CPanelHenchmen::OnEnter);
            button->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelHenchmen::OnSelect);
        }
    }
}

void CPanelHenchmen::BindEvents() {
    CPanelInGameLoop::BindBack(*this, m_btnBack);
    m_lbDesc.BindScrolling(*this);
    AddEvent(GuiEvent::WheelUp, this, &CPanelHenchmen::OnWheelUp);
    AddEvent(GuiEvent::WheelDown, this, &CPanelHenchmen::OnWheelDown);
}

// --- What the page shows.

void CPanelHenchmen::SetupPortraits() {
    // Both borders get the same picture, so the portrait stays when the button is highlighted.
    for (int id = 0; id < CPlayerCreature::HenchmanCount; ++id)
        if (CGuiButton* button = GetButton(id))
            for (CGuiBorder* border : {&button->m_Border, &button->m_Hilight})
                border->m_Params.SetFillImage(Player()->GetHenchmanPortrait(id, 0));
}

void CPanelHenchmen::SetDescription(int id) {
    // Replaces the id of the twofold slot with that of its form: with subtype 2 along, 10 becomes
    // 7 + 2 = 9. The lookups below then go by that id, with form 0.
    id = FollowerOf(id).Id();
    if (Player()->GetHenchmanState(id, 0) != HenchmanState::Unknown)
        m_lbDesc.Show(Player()->GetHenchmanDecription(id));
    else
        m_lbDesc.Show(Kiosk ? FetchText(UnknownInKiosk) : CExoString());
}

void CPanelHenchmen::UpdateSelectedLabel() {
    const CGuiButton* button = GetButton(CurrentFollower().Id());
    m_lSelect.m_nFlags.visible = button != nullptr;
    if (!button)
        return;
    // Grows the button's rectangle by the border on each side: a border of 4 turns {100, 50, 64,
    // 64} into {96, 46, 72, 72}, so the frame lies around the portrait and not over it.
    const int frame = m_lSelect.m_Border.m_Params.GetBorderDim();
    const auto [left, top, width, height] = button->m_Extent;
    m_lSelect.SetExtent({left - frame, top - frame, width + 2 * frame, height + 2 * frame});
}

// The modes shown are those of the follower who is along; the id only picks whom the text
// describes.
void CPanelHenchmen::UpdateCombatModeLabel(int id) {
    const Follower current = CurrentFollower();
    const bool hasModes = current.IsInParty() && !Player()->m_bPolymorphed;
    const int type = Player()->GetHenchmanCombatModeType(current.slot);
    // A type of Either enables both buttons, SupportOnly or AttackOnly just the one that fits.
    Enable(m_btnAttack, hasModes && (type == Either || type == AttackOnly));
    Enable(m_btnSupport, hasModes && (type == Either || type == SupportOnly));

    const TableRow mode(RulesTable::CombatModes, Player()->GetHenchmanCombatMode(current.slot));
    m_lMode.m_Text.m_Params.SetText(FetchText(ModePrefix) + FetchText(mode.Int(ModeNameColumn)));
    m_lMode.m_nFlags.visible = current.IsInParty();
    SetDescription(m_pActiveControl == &m_btnBack ? current.Id() : id);
}

// The three buttons below the portraits have their help texts as their user data.
void CPanelHenchmen::OnEnter(CGuiControl* control, long) {
    // The user data means a follower's id on a portrait and a help text on the other three, so the
    // kind of control must be known before it is read.
    const bool isPortrait = control != &m_btnAttack && control != &m_btnSupport && control != &m_btnBack;
    UpdateCombatModeLabel(isPortrait ? static_cast<int>(control->m_nUserData) : CurrentFollower().Id());
    Gui().SetHelpBarText(isPortrait ? uint32_t{FollowersHelp} : static_cast<uint32_t>(control->m_nUserData));
}

// --- Choices.

void CPanelHenchmen::OnSelect(CGuiControl* control, long value) {
    if (!IsPress(value))
        return;
    // When both apply, the message about combat wins.
    if (IsFighting() || Kiosk) {
        CPanelConfirmation::Tell(IsFighting() ? NotInCombat : NotInKiosk);
        return;
    }
    const int id = static_cast<int>(control->m_nUserData);
    const Follower chosen = FollowerOf(id);
    // Slot and form are both compared, so with {10, 0} along, picking id 8 gives {10, 1} and
    // counts as a change.
    if (chosen == CurrentFollower())
        return;
    if (const auto obstacle = FindObstacle(chosen)) {
        CPanelConfirmation::Tell(*obstacle);
        return;
    }

    if (chosen.slot == Stationary)
        CPanelConfirmation::Tell(StaysBehind);
    else if (chosen.slot == Merchant)
        OpenFollowerStore();
    else
        TakeAlong(id);
    // Reached in all three cases above, so the stationary follower and the merchant speak too,
    // though neither is taken along.
    GetQuoteCue().Stop(true);
    if (SoundIsOn())
        g_pExoSound->Play2DCue(&GetQuoteCue(), Player()->GetHenchmanQuote(chosen.slot, chosen.form));
}

void CPanelHenchmen::TakeAlong(int id) {
    const auto [slot, form] = FollowerOf(id);
    // Has to run before the new selection, since it finds the old follower through the player's
    // selected slot.
    SendFollowerHome();
    Player()->SetCurrentlySelectedHenchman(static_cast<uint8_t>(slot), static_cast<uint8_t>(form),
                                           CObjectId::INVALID_OID, Player()->GetId(), true);
    // Both updates read the current follower from the player, so they must follow the selection.
    UpdateSelectedLabel();
    UpdateCombatModeLabel(id);
    Player()->ClearPassiveSelection(true);
}

void CPanelHenchmen::OnHenchModeChange(CGuiControl* control, long value) {
    const Follower current = CurrentFollower();
    if (!IsPress(value) || !CanChangeCombatMode(current))
        return;
    const int mode = control == &m_btnAttack ? Attack : Support;
    Player()->SetHenchmanCombatMode(current.slot, mode);
    // Another form may fight in the follower's stead. It has a mode of its own, and may know only one.
    const int selected = Player()->m_nSelectedHenchman;
    // Each slot is asked whether it knows the mode, so a form limited to attack keeps its own when
    // support is chosen. The same slot may occur twice in the list, which merely sets the same
    // mode again.
    for (const int slot :
         {selected, int{Player()->m_nReturnHenchman}, Player()->GetHenchmanCombatForm(selected)})
        if (Player()->IsValidCombatMode(slot, mode))
            Player()->SetHenchmanCombatMode(slot, mode);
    UpdateCombatModeLabel(current.Id());
}
