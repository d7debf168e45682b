/*
 * Turns direction and number keys into style switches, and shows the result on a cross of four
 * icons. Input meets in OnDirection: a press remembers the slot, DoTimer measures a hold, and a
 * release in a fight goes to PerformAction. That checks cooldown and cost, has the base class
 * start the switch, and calls ShowStyle, which also serves SetToStyleId when the style comes from
 * elsewhere. m_nCurrentStyle is the style last shown, which can run ahead of the one the hero has,
 * and it decides what is announced. Work asked for while the panel is hidden or has no hero is
 * kept for Draw.
 */
#include "game/hud/CPanelCombatStyleSelector1.h"

#include "core/math/Scalars.h"
#include "engine/FrameGlobals.h"
#include "engine/backend/Zyphra.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/overlays/StyleSwitchPanels.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/styles/CPanelStyleSelectQuick2.h"
#include "game/screens/styles/HeroStyles.h"
#include "input/CActionTrigger.h"
#include "input/touch/TouchControls.h"
#include "input/touch/TouchTracker.h"
#include "platform/app/Displays.h"

namespace {

using Cross = CPanelCombatStyleSelector1;

constexpr float HoldSeconds = 0.5f;
// PerformAction sets this pause and Draw counts it down.
constexpr float SwitchCooldownSeconds = 0.5f;
constexpr float NameShownSeconds = 5;
constexpr int TouchMargin = 20;

struct Arm {
    const char* iconTag;
    const char* litCrossTag;
    float arrowDegrees;
    TouchPlacement placement;
    // The sides on which its touch area is wider than its icon: all but the one towards the middle.
    bool left, top, right, bottom;
};

// The order must be that of Direction, as slot numbers index this table. The arrow points up at 0
// degrees and turns anticlockwise, so left is 90.
constexpr std::array<Arm, Cross::DirectionCount> Arms = {{
    {"LabelLeft", "LabelCrossLeft", 90, PLACEMENT_LEFT, true, true, false, true},
    {"LabelRight", "LabelCrossRight", 270, PLACEMENT_RIGHT, false, true, true, true},
    {"LabelUp", "LabelCrossUp", 0, PLACEMENT_UP, true, true, true, false},
    {"LabelDown", "LabelCrossDown", 180, PLACEMENT_DOWN, true, false, true, true},
}};

// The later quick slots are valid for a key but have no arm. Check with this before using a slot
// as an index into the arms or icons.
bool IsArm(int slot) {
    return slot >= 0 && slot < Cross::DirectionCount;
}

// The first of so many slots that holds the style.
int SlotOfStyle(int style, int slots) {
    // A style held by two slots gives the lower one. Without a hero the loop doesn't start, and
    // the answer is NoDirection.
    for (int slot = 0; Player() && slot < slots; ++slot)
        if (StyleInSlot(slot) == style)
            return slot;
    return Cross::NoDirection;
}

int DirectionOfStyle(int style) {
    return SlotOfStyle(style, Cross::DirectionCount);
}

bool IsFighting() {
    return Player() && Player()->IsInCombatMode();
}

// How much wider the screen is than the GUI.
float Stretch() {
    // A screen twice as wide as the GUI and 1.5 times as high gives about 1.33. Equal proportions
    // give 1.
    return (static_cast<float>(g_nScreenWidth) / CManagerVorlings::ScreenWidth) /
           (static_cast<float>(g_nScreenHeight) / CManagerVorlings::ScreenHeight);
}

// A transformed hero still speaks the switch with the voice of his other form.
void AnnounceStyle(CPlayerCreature& player, int style, bool aloud) {
    constexpr int Priority = 10;
    const bool changing = player.GetStatus(Status::Transforming);
    // While he is transforming, the status carries the appearance that he is changing to, and that
    // one's voice is taken.
    const int appearance =
        changing ? static_cast<int>(player.GetStatusFlag(Status::Transforming)) : player.GetAppearanceType();
    const CExoString voice = TableRow(RulesTable::Appearance, appearance).Text("DefaultSoundSet");

    // The order is the point here: the voice is set before the sound for an untransformed hero and
    // after it for a transformed one. It is set even when nothing is to be said aloud.
    const bool transformed = player.GetStatus(Status::Transformed);
    if (!transformed)
        player.SoundSource_SetSoundSet(voice);
    if (const CStyleStorage* moves = aloud ? FindStyleMoves(style) : nullptr)
        player.SoundSource_PlayStyleSwitchSound(moves->m_sName, true, Priority);
    if (transformed)
        player.SoundSource_SetSoundSet(voice);
}

} // namespace

void CPanelCombatStyleSelector::HandleInputEvent(GuiEvent id, long value) {
    if (App().m_eInputClass == InputClass::Combat)
        CGuiPanel::HandleInputEvent(id, value);
}

void CPanelCombatStyleSelector::PerformAction(unsigned char slot) {
    CPlayerCreature* player = Player();
    if (!player || slot >= CStyleMapping::SlotCount)
        return;
    // The style is recorded before the checks, so an empty slot or a refused switch also changes
    // m_nCurrent. The cross looks this value up when it is built.
    const int style = player->m_cStyleMapping.m_nCurrent = StyleInSlot(slot);
    if (style != CStyleMapping::Empty && !player->GetStatus(Status::Transforming) &&
        !player->GetStatus(Status::StyleLocked))
        player->StartStyleSwitch(style, false, true);
}

CPanelCombatStyleSelector1::CPanelCombatStyleSelector1(CManagerVorlings* manager)
    : CPanelCombatStyleSelector(manager) {
    SetVisible(false);
    LoadControls();
    SetupIcons();

    // The cross opens on the slot of the hero's recorded style, searched among all quick slots and
    // not just the four with arms. Failing that, it acts as if left had been released.
    const int slot =
        Player() ? SlotOfStyle(Player()->m_cStyleMapping.m_nCurrent, CStyleMapping::SlotCount) : NoDirection;
    if (slot != NoDirection)
        PerformAction(slot);
    else
        OnDirection(Left, ACTION_RELEASED);

    // Must run once only, since it multiplies the present extents and a second call would enlarge
    // them again. ShowCross then places the touch areas anew around the scaled icons.
    ScaleForDevice();
    ShowCross();
}

void CPanelCombatStyleSelector1::LoadControls() {
    StartLoadFromLayout("wqk_floatstyle");
    InitControl(m_lCross, "LabelCross");
    InitControl(m_lStyleName, "LabelStyleName");
    InitControl(m_lFlash, "LabelFlash");
    InitControl(m_lExploreDir, "lExploreDir");
    for (int slot = 0; slot < DirectionCount; ++slot) {
        InitControl(m_lIcons[slot], Arms[slot].iconTag);
        InitControl(m_lLitCrosses[slot], Arms[slot].litCrossTag);
        m_lLitCrosses[slot].m_nFlags.visible = false;
    }
    AddEvent(GuiEvent::Up, this, &Cross::OnUp);
    AddEvent(GuiEvent::Down, this, &Cross::OnDown);
    AddEvent(GuiEvent::Left, this, &Cross::OnLeft);
    AddEvent(GuiEvent::Right, this, &Cross::OnRight);
    StopLoadFromLayout();

    m_lCross.m_nFlags.visible = false;
    SetActiveControl(&m_lStyleName, Silently);
    SetAlphaAtOnce(m_lFlash.m_EventScheduler, 0);
}

// The cross stays square on a wide screen, and grows on a small one.
void CPanelCombatStyleSelector1::ScaleForDevice() {
    constexpr float SmallDeviceScale = 1.3f;
    const float across = PLX_IsDeviceSizeSmall() ? SmallDeviceScale : 1;
    const float down = across * Stretch();
    const auto scale = [](int origin, float factor, int length) {
        return FloatToInt(static_cast<float>(origin) + factor * static_cast<float>(length));
    };
    // Taken before any label is scaled, as the icons it comes from are scaled too. All distances
    // are measured from this corner, so the arms keep their arrangement. With a top of 20 and a
    // factor of 1.5, a label at 60 and 40 high moves to 80 and becomes 60 high.
    const GuiPoint anchor{m_lIcons[Left].m_Extent.left, m_lIcons[Up].m_Extent.top};
    const auto scaleLabel = [&](CGuiLabel& label) {
        const auto [left, top, width, height] = label.m_Extent;
        label.SetExtent({scale(anchor.x, across, left - anchor.x), scale(anchor.y, down, top - anchor.y),
                         scale(0, across, width), scale(0, down, height)});
    };

    std::ranges::for_each(m_lIcons, scaleLabel);
    std::ranges::for_each(m_lLitCrosses, scaleLabel);
    scaleLabel(m_lCross);
    scaleLabel(m_lExploreDir);
    Resize(*this, scale(0, across, m_Extent.width), scale(0, down, m_Extent.height));
}

// Runs on every direction input, so a change of the left-hand option shows at the next one. A
// stretch of 1.5 raises the cross by 40, from 140 to 100, or from 70 to 30 on a small device. A
// narrow screen doesn't lower it.
void CPanelCombatStyleSelector1::ShowCross() {
    constexpr float Top = 140, TopOnSmallDevice = 70, RisePerStretch = 80;
    constexpr int LeftForLeftHand = 450, NameTopForLeftHand = 60;
    const float rise = std::max(Stretch() - 1, 0.0f) * RisePerStretch;
    const int top = FloatToInt((PLX_IsDeviceSizeSmall() ? TopOnSmallDevice : Top) - rise);
    MoveTo(*this, g_InputLeftHand ? LeftForLeftHand : m_Extent.left, top);
    if (g_InputLeftHand)
        MoveTo(m_lStyleName, 0, NameTopForLeftHand);
    PlaceTouchAreas();
    SetupIcons();
}

void CPanelCombatStyleSelector1::PlaceTouchAreas() {
    // Icon extents count from the panel's corner, so its own place is added first. The placement
    // wants fractions of the screen, with heights counted from the bottom: a point a quarter of
    // the way down gives 0.75. That is why the icon's bottom is passed before its top.
    const auto across = [this](int x) {
        return static_cast<float>(m_Extent.left + x) / CManagerVorlings::ScreenWidth;
    };
    const auto up = [this](int y) {
        return 1 - static_cast<float>(m_Extent.top + y) / CManagerVorlings::ScreenHeight;
    };
    const auto margin = [](bool widened) { return widened ? TouchMargin : 0; };
    for (int slot = 0; slot < DirectionCount; ++slot) {
        const Arm& arm = Arms[slot];
        const CGuiExtent& icon = m_lIcons[slot].m_Extent;
        SetControlPlacement(arm.placement, across(icon.left - margin(arm.left)),
                            up(icon.Bottom() + margin(arm.bottom)), across(icon.Right() + margin(arm.right)),
                            up(icon.top - margin(arm.top)));
    }
}

void CPanelCombatStyleSelector1::Update(float dt) {
    m_lExploreDir.m_nFlags.visible = Player() && !IsFighting();
    // Only the present scheme of touch controls takes the areas, and a fight has another than walking.
    PlaceTouchAreas();
    CGuiPanel::Update(dt);
}

void CPanelCombatStyleSelector1::Draw(float dt) {
    // Locked styles hide the whole cross. The hold time and the cooldown stand still meanwhile,
    // and pending icons and names wait.
    if (Player() && Player()->GetStatus(Status::StyleLocked))
        return;
    if (m_bSetupPending)
        SetupIcons();
    // SetName leaves a name here when there is no hero to look the style up for. The exchange
    // empties the field first, so the name is set once.
    if (m_nPendingName >= 0 && Player())
        SetName(std::exchange(m_nPendingName, -1));
    if (m_bHolding)
        m_fHoldTime += dt;
    if (m_fSwitchCooldown > 0)
        m_fSwitchCooldown -= dt;
    // Each step of a fade makes the name visible.
    m_lStyleName.m_nFlags.visible &= m_nameShown;
    CGuiPanel::Draw(dt);
}

// A release counts for the slot pressed last, whichever key is let go. Pressing 5, then 6, and
// releasing 5 therefore acts on 6.
void CPanelCombatStyleSelector1::OnStyleKey(int slot, long value) {
    OnDirection(value == ACTION_RELEASED ? m_nLastDirection : slot, value);
}

void CPanelCombatStyleSelector1::OnDirection(int slot, long state) {
    // OnLeft and OnDown turn the sign round, so a negative state here belongs to the opposite
    // direction and is dropped.
    if (state < 0 || slot < 0 || slot >= CStyleMapping::SlotCount)
        return;
    ShowCross();
    // The press has to be recorded before DoTimer, which does nothing without a last direction.
    if (state == ACTION_PRESSED)
        HandleDirectionPress(slot);
    DoTimer(state);

    if (state != ACTION_RELEASED || Gui().m_pDebugPanel || !IsFighting())
        return;
    if (StyleInSlot(slot) == CStyleMapping::Empty)
        Gui().PlayGuiSound(GuiSound::Refused);
    else
        PerformAction(slot);
}

void CPanelCombatStyleSelector1::HandleDirectionPress(int slot) {
    // In a fight the arm isn't lit yet: that waits for the release, when the switch may still be
    // refused.
    m_nLastDirection = slot;
    if (!IsFighting())
        ActivateDirection(slot);
}

void CPanelCombatStyleSelector1::DoTimer(long value) {
    if (m_nLastDirection == NoDirection)
        return;
    const long state = std::abs(value);
    // A held event starts the measuring, Draw adds up the time, and a later held event finds that
    // half a second has passed. A press or a release starts over. While the quick list is open no
    // new hold begins, so it isn't opened again.
    if (state == ACTION_HELD && !Gui().GetPanel(Panel::StyleSelectQuick))
        m_bHolding = true;

    const bool released = state == ACTION_PRESSED || state == ACTION_RELEASED;
    const bool heldLongEnough = !released && m_bHolding && m_fHoldTime >= HoldSeconds;
    if (released || heldLongEnough) {
        m_bHolding = false;
        m_fHoldTime = 0;
    }
    if (heldLongEnough && Player())
        OpenQuickList();
}

void CPanelCombatStyleSelector1::OpenQuickList() {
    // Slots without an arm open the list from the whole cross. The extent is moved from the
    // panel's coordinates to the screen's.
    CGuiExtent origin = IsArm(m_nLastDirection) ? m_lIcons[m_nLastDirection].m_Extent : m_lCross.m_Extent;
    origin.left += m_Extent.left;
    origin.top += m_Extent.top;
    auto* list = Gui().Open<CPanelStyleSelectQuick2>();
    list->m_nDirection = m_nLastDirection;
    list->SetCurrentStyleID(StyleInSlot(m_nLastDirection));
    list->SetOriginExtent(origin);
}

void CPanelCombatStyleSelector1::PerformAction(unsigned char slot) {
    CPlayerCreature* player = Player();
    if (!player || player->GetStatus(Status::Transforming))
        return;
    if (!IsFighting())
        return ActivateDirection(slot);
    const int style = StyleInSlot(slot);
    // True when a switch was asked for but hasn't happened, and he now wants his present style
    // after all. If he has style 3 and the cross already shows 7, choosing 3 takes it back, and
    // the cooldown doesn't hold that up.
    const bool takesBack = style == player->GetCurrentStyle() && style != m_nCurrentStyle;
    if (m_fSwitchCooldown > 0 && !takesBack)
        return;

    // Set before the cost is checked, so an attempt that fails there starts the pause as well.
    m_fSwitchCooldown = SwitchCooldownSeconds;
    // The style that he still has needn't be paid for again, and one that is ending can't be kept.
    if (!(takesBack || player->CanAffordStyleSwitch(style, true)) ||
        player->GetStatus(Status::StyleMappingChanged) || player->m_cTransformationList->IsEnding(style))
        return;
    CPanelCombatStyleSelector::PerformAction(slot);
    ShowStyle(style, true);
}

// A switch that the cross was asked for has been announced already, when it may have had to wait.
void CPanelCombatStyleSelector1::SetToStyleId(int style) {
    ShowStyle(style, style != m_nCurrentStyle);
}

void CPanelCombatStyleSelector1::ShowStyle(int style, bool announce) {
    const int slot = DirectionOfStyle(style);
    // Names the style even if no arm holds it, as ActivateDirection names nothing for NoDirection.
    SetName(style);
    // The first style that the cross learns of isn't flashed, as nothing has been switched.
    if (IsFighting() && announce && m_nCurrentStyle >= 0)
        ShowFlash(slot);
    ActivateDirection(slot);
    // Must come after SetName and ActivateDirection, which start the name's fade only while the
    // style still differs from this field.
    m_nCurrentStyle = style;

    if (Player() && !Campaign()->IsInCutscene() && Campaign()->m_nStyleShoutOverride == 0)
        AnnounceStyle(*Player(), style, IsFighting() && announce);
}

void CPanelCombatStyleSelector1::SetName(int style) {
    constexpr float FadeInSeconds = 0.15f, FadeOutSeconds = 0.25f;
    CGuiEventScheduler& fades = m_lStyleName.m_EventScheduler;
    // Fades start from the present alpha, so a name that is half faded doesn't jump.
    const float alpha = m_lStyleName.m_Border.m_Params.m_fAlpha;
    m_lStyleName.m_Text.m_Params.SetText("");
    if (style == CStyleMapping::Empty)
        return fades.AddEventFade(alpha, 0, FadeStep, FadeOutSeconds, 0, GuiEventType::Replace);

    if (!Player())
        m_nPendingName = style;
    else if (const CStyleDescriptor* known = KnownStyle(style))
        m_lStyleName.m_Text.m_Params.SetStrRef(known->m_nNameRef);
    // The label is fitted to its text with the bottom edge fixed, so longer names grow upwards. A
    // bottom of 100 and a height of 30 give a top of 70.
    const CGuiExtent old = m_lStyleName.m_Extent;
    const int height = HeightOfText(m_lStyleName.m_Text) + m_lStyleName.m_Border.m_Params.GetBorderDim() / 2;
    m_lStyleName.SetExtent({old.left, old.Bottom() - height, old.width, height});

    // The name comes in quickly, stays for about five seconds and fades out. Naming the same style
    // again doesn't restart this.
    if (style != m_nCurrentStyle) {
        fades.AddEventFade(alpha, 1, FadeStep, FadeInSeconds, 0, GuiEventType::Replace);
        fades.AddEventFade(1, 0, FadeStep, FadeOutSeconds, NameShownSeconds, GuiEventType::Append);
    }
}

int CPanelCombatStyleSelector1::GetTopOfStyleName() {
    return GetVisible() && m_lStyleName.m_nFlags.visible ? m_lStyleName.m_Extent.top
                                                         : CManagerVorlings::ScreenHeight;
}

// In a fight the slot's arm lights up. Outside one the plain cross shows and the arrow turns
// instead. NoDirection clears the mark but leaves the name alone.
void CPanelCombatStyleSelector1::ActivateDirection(int slot) {
    if (!Player())
        return;
    const bool fighting = IsFighting();
    LightArm(fighting ? slot : NoDirection);
    if (!fighting)
        m_lExploreDir.m_Border.m_Params.m_fRotation = IsArm(slot) ? Arms[slot].arrowDegrees : 0;
    if (slot >= 0)
        SetName(StyleInSlot(slot));
}

void CPanelCombatStyleSelector1::LightArm(int slot) {
    const auto show = [this](CGuiLabel& cross, bool shown) {
        cross.m_nFlags.visible = shown;
        cross.m_Border.m_Params.m_fAlpha = shown ? m_fControlsAlpha : 0;
    };
    // Exactly one of the five pictures is shown: the plain cross, or the one with the lit arm. The
    // shown one takes the alpha last set for all controls, so a dimmed cross stays dimmed.
    show(m_lCross, !IsArm(slot));
    for (int arm = 0; arm < DirectionCount; ++arm)
        show(m_lLitCrosses[arm], arm == slot);
}

void CPanelCombatStyleSelector1::SetupIcons() {
    // A hidden panel just notes that the icons are out of date, and Draw calls this again.
    m_bSetupPending = !GetVisible();
    if (m_bSetupPending)
        return;
    if (Player()) {
        // The old mark is cleared first, and SetupDirection then marks the slot that fits.
        ActivateDirection(NoDirection);
        for (int slot = 0; slot < DirectionCount; ++slot)
            SetupDirection(slot);
    }
    ZypMakeCurrent();
}

void CPanelCombatStyleSelector1::SetupDirection(int slot) {
    CPlayerCreature& player = *Player();
    const int style = StyleInSlot(slot);
    const CStyleDescriptor* known = KnownStyle(style);
    CGuiLabel& icon = m_lIcons[slot];
    icon.m_nFlags.visible = known;
    if (!known)
        return icon.m_Border.m_Params.SetFillImage({});

    SlotState& state = m_aSlotState[slot];
    // The costs are kept in the slot, so that Refresh can compare them with chi and focus without
    // asking for them again.
    state.focusNeeded = player.GetRequirementForStyle(style, Stat::Focus);
    state.chiNeeded = player.GetRequirementForStyle(style, Stat::Chi);
    state.Refresh(player);
    const CExoString picture = known->m_sIconRef;
    icon.m_Border.m_Params.SetFillImage(state.IsIconDisabled() ? picture + "d" : picture);

    // A fight marks the style that he really has, and otherwise the direction pressed last is
    // marked.
    if (IsFighting() ? style == player.GetCurrentStyle() : slot == m_nLastDirection)
        ActivateDirection(slot);
}

bool CPanelCombatStyleSelector1::SlotState::Refresh(const CPlayerCreature& player) {
    const std::pair before{shortOfChi, shortOfFocus};
    // Compared as whole numbers, converted as the health panel does for its bars. With 20 needed,
    // 20.2 is enough and 19.3 is not.
    shortOfChi = FloatToInt(player.m_fChi) < chiNeeded;
    shortOfFocus = FloatToInt(player.m_cFocus->m_fStatCur) < focusNeeded;
    return before != std::pair{shortOfChi, shortOfFocus};
}

void CPanelCombatStyleSelector1::ResyncToPlayer() {
    bool changed = false;
    // No early exit, as each slot's flags have to be brought up to date. The icons are set up
    // again only when a flag has turned.
    for (SlotState& state : m_aSlotState)
        changed |= Player() && state.Refresh(*Player());
    if (changed)
        SetupIcons();
}

void CPanelCombatStyleSelector1::ShowFlash(int slot) {
    constexpr int Growth = 16;
    constexpr float Seconds = 0.75f;
    if (!GetVisible() || !IsArm(slot))
        return;

    // An icon of 40 by 40 at 100, 100 grows to 72 by 72 at 84, 84, the same amount on each side,
    // while it fades out. These are the panel's coordinates, so its corner is added for the
    // separate flash panel.
    const CGuiExtent icon = m_lIcons[slot].m_Extent;
    const CResRef& picture = m_lIcons[slot].m_Border.m_Params.m_FillImage;
    const CGuiExtent grown{icon.left - Growth, icon.top - Growth, icon.width + 2 * Growth,
                           icon.height + 2 * Growth};
    m_lFlash.SetExtent(icon);
    m_lFlash.m_Border.m_Params.SetFillImage(picture);
    m_lFlash.m_EventScheduler.AddEventMove(icon, grown, Seconds, 0, GuiEventType::Replace);
    m_lFlash.m_EventScheduler.AddEventFade(1, 0, FadeStep, Seconds, 0, GuiEventType::Replace);

    // A newcomer is also shown whose style has changed.
    if (Campaign()->m_nChapter <= 1 && Options().m_eFloatyMode != FloatyMode::Off)
        Gui().Open<CPanelStyleFlash>()->Flash(
            picture, {m_Extent.left + grown.left, m_Extent.top + grown.top, grown.width, grown.height});
}

void CPanelCombatStyleSelector1::SetAllControlsAlpha(float alpha) {
    // LightArm reads m_fControlsAlpha later, so it has to be stored and not just applied. The loop
    // gives the unlit crosses this alpha too, and the ActivateDirection at the end takes it from
    // them again.
    m_fControlsAlpha = m_lCross.m_Border.m_Params.m_fAlpha = alpha;
    for (int slot = 0; slot < DirectionCount; ++slot)
        m_lLitCrosses[slot].m_Border.m_Params.m_fAlpha = m_lIcons[slot].m_Border.m_Params.m_fAlpha = alpha;
    SetAlphaAtOnce(m_EventScheduler, alpha);
    ActivateDirection(DirectionOfStyle(m_nCurrentStyle));
}

void CPanelCombatStyleSelector1::SetToImprovWeaponMode(bool on) {
    constexpr float Dimmed = 0.5f;
    SetAllControlsAlpha(on ? Dimmed : 1);
    // The name is set to full alpha after the rest has been dimmed.
    if (on)
        SetAlphaAtOnce(m_lStyleName.m_EventScheduler, 1);
}
