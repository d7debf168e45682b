/*
 * Keeps the panel of a living floaty over its object. The constructors choose a panel for the kind
 * of config, set it off screen and add it to the GUI; each Update then finds a point in the world,
 * projects it to GUI units and moves the panel there. A label works out its height from the time
 * left until its death, while a bar has no time of death and refreshes its values instead. A label
 * whose time is up only marks itself dead, and its storage erases it after the round of updates.
 */
#include "game/hud/floaties/CFloatyObject.h"

#include "core/math/Scalars.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/ScreenPoints.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/FloatyPanels.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/things/CArtPlaceable.h"

namespace {

// Twice the screen's width to the right, so that a panel centred there is still out of sight.
// Floaties without a place on screen are moved here, which leaves their visible flag to SetVisible
// and FollowHook.
constexpr Vector OffScreen{2 * CManagerVorlings::ScreenWidth, 0, 0};
constexpr float BarSlideSeconds = 0.1f;

std::unique_ptr<CPanelFloaty> MakePanel(const CFloatyText& config) {
    if (config.m_sImage.IsEmpty()) {
        auto panel = std::make_unique<CPanelOneLabel>();
        panel->SetText(config.m_sText, config.m_vColor);
        return panel;
    }
    auto panel = std::make_unique<CPanelLabelAndIcon>();
    panel->SetIcon(config.m_sImage);
    panel->SetText(config.m_sText, config.m_vColor);
    return panel;
}

std::unique_ptr<CPanelFloaty> MakePanel(const CFloatyImage& config) {
    auto panel = std::make_unique<CPanelOneLabel>();
    panel->SetImage(config.m_Image, config.m_nWidth, config.m_nHeight);
    return panel;
}

// Between the thing and the place from which it is used.
Vector InFrontOf(CArtPlaceable& placeable) {
    constexpr float StepTowardsIt = 0.5f;
    const Vector position = placeable.GetPosition();
    Vector point;
    // Without a player the thing's own position stands in for his. If there is no action point,
    // the floaty stays at the thing itself.
    if (!placeable.GetActionPoint(Player() ? Player()->GetPosition() : position, point))
        return position;
    const Vector towards{position.x - point.x, position.y - point.y, 0};
    // The direction is flat, so the height stays that of the action point. A thing at x 4 with its
    // action point at x 2 gives 2.5. If both lie at the same spot there is no direction, and
    // normalize must not get a vector without length.
    return towards == Vector{} ? point : point + normalize(towards) * StepTowardsIt;
}

// Runs each frame, so the bar is touched only where it differs from the new numbers. The maximum
// goes first, so that the value is set against the right one.
void ShowValue(CGuiProgressBar& bar, float value, uint32_t maximum, float seconds) {
    if (bar.m_nMaxValue != static_cast<int>(maximum))
        bar.SetMaxValue(static_cast<int>(maximum));
    if (bar.m_nCurValue != FloatToInt(value))
        bar.SetCurValue(FloatToInt(value), seconds);
}

} // namespace

CFloatyObject::CFloatyObject(const CFloatyConfigBase& config, std::unique_ptr<CPanelFloaty> panel)
    : m_sHookPart(config.m_sHookPart)
    , m_pPanel(std::move(panel)) {
    // It has no place before its first update.
    MoveTo(*m_pPanel, FloatToInt(OffScreen.x), 0);
    // The GUI gets a bare pointer; the floaty keeps the ownership of its panel.
    Gui().AddPanel(m_pPanel.get(), PanelFlag::None, WithSound);
}

// Defined here because the header only declares CPanelFloaty, and the unique_ptr needs the full
// type to delete it.
CFloatyObject::~CFloatyObject() = default;

void CFloatyObject::SetVisible(bool visible) {
    m_visible = visible;
    m_pPanel->SetVisible(visible);
}

CGuiExtent CFloatyObject::GetExtent() const {
    return m_pPanel->m_Extent;
}

// For an object that is no creature the point stays as the caller set it.
void CFloatyObject::FollowHook(CGameObject& object, Vector& point) {
    const CCreature* creature = object.AsCCreature();
    if (!creature)
        return;
    Gob* body = creature->GetBodyModel();
    Quaternion orientation;
    if (body)
        body->GetPartPosition(m_sHookPart.CStr(), &point, &orientation);
    // m_visible keeps what SetVisible asked for last, apart from the panel's own flag. So a floaty
    // hidden for want of a model comes back with the model, but not while all floaties are hidden.
    if (const bool shown = m_visible && body; shown != m_pPanel->GetVisible())
        m_pPanel->SetVisible(shown);
}

CFloatyLabel::CFloatyLabel(const CFloatyText& config)
    : CFloatyObject(config, MakePanel(config))
    , m_fFanX(config.m_fFanX) {
    SetLifeAndRise(config);
    if (config.m_bTimed && config.m_fDuration >= 0) {
        // The first quarter is solid and the rest fades: 4 seconds give 1 solid and 3 fading, so
        // the text is gone just as its life ends.
        const float solidSeconds = config.m_fDuration / 4;
        m_pPanel->m_EventScheduler.AddEventFade(1, 0, FadeStep, config.m_fDuration - solidSeconds,
                                                solidSeconds, GuiEventType::Replace);
    }
}

// A picture takes neither the fan's offset nor the fade.
CFloatyLabel::CFloatyLabel(const CFloatyImage& config)
    : CFloatyObject(config, MakePanel(config)) {
    SetLifeAndRise(config);
}

void CFloatyLabel::SetLifeAndRise(const CFloatyConfigBase& config) {
    m_fHeight = config.m_fStartHeight;
    // An endless floaty keeps Never as its time of death, stays at the start height and has no
    // rise.
    if (config.m_fDuration < 0)
        return;
    // At least one microsecond, as the rise below is divided by it.
    const uint64_t lifetime = std::max<uint64_t>(ToMicroseconds(config.m_fDuration), 1);
    m_nDeathTime = WorldTimer().GetSnapshotTime() + lifetime;
    m_fHeight = config.m_fEndHeight;
    m_fRisePerMicrosecond = (config.m_fEndHeight - config.m_fStartHeight) / static_cast<float>(lifetime);
}

Vector CFloatyLabel::FindAnchor(CGameObject& object) {
    if (CArtPlaceable* placeable = object.AsCArtPlaceable()) {
        // This shows one of its marks, whatever has hidden them.
        if (!CFloatyManager::AreAllHidden())
            placeable->LabelCanActivate(Player() && Player()->GetIsInUseRange(placeable->GetId()));
        return InFrontOf(*placeable);
    }
    Vector point = object.GetPosition();
    FollowHook(object, point);
    return point;
}

void CFloatyLabel::Update(CGameObject& object, uint64_t now) {
    // Never is the largest value, so an endless floaty does not get in here. The test also keeps
    // the subtraction below from wrapping round.
    if (m_nDeathTime < now) {
        m_nDeathTime = Dead;
        return;
    }
    Vector point = FindAnchor(object);
    // Counts back from the end height. From 1 to 3 in 2 seconds the rise is 0.000001 per
    // microsecond; with 1,000,000 left the height is 3 - 1 = 2. For an endless floaty the rise is
    // 0, so the huge difference adds nothing.
    point.z += m_fHeight - m_fRisePerMicrosecond * static_cast<float>(m_nDeathTime - now);

    const auto projected = ProjectToGui(point);
    const Vector place = projected && !IsHiddenFromCamera(object, point) ? *projected : OffScreen;
    const CGuiExtent extent = GetExtent();
    // Centres the panel on the point. This is done anew each frame, so a shift by PreventOverlaps
    // lasts only until the next update.
    MoveTo(*m_pPanel, FloatToInt(place.x + m_fFanX) - extent.width / 2,
           FloatToInt(place.y) - extent.height / 2);
}

// Only labels give way. A bar inherits the empty version and keeps its place when PreventOverlaps
// wants to move it.
void CFloatyLabel::SetExtent(const CGuiExtent& extent) {
    m_pPanel->SetExtent(extent);
}

CFloatyProgressBarObject::CFloatyProgressBarObject(const CFloatyProgressBar& config)
    : CFloatyObject(config, std::make_unique<CPanelOneProgressBar>())
    , m_fHeightOffset(config.m_fStartHeight) {
    // Zero seconds, so that the bars start at the right values instead of sliding there.
    if (CGameObject* object = FindObject(config.m_oidObject))
        ShowValues(*object, 0);
}

CPanelOneProgressBar& CFloatyProgressBarObject::Bars() {
    // The cast holds because the constructor above makes just this kind of panel.
    return static_cast<CPanelOneProgressBar&>(*m_pPanel);
}

void CFloatyProgressBarObject::Update(CGameObject& object, uint64_t) {
    Vector point = object.GetPosition() + zaxis * m_fHeightOffset;
    FollowHook(object, point);
    const Vector place = ProjectToGui(point).value_or(OffScreen);
    const CGuiExtent extent = GetExtent();
    // The bar stands with its lower edge on the point, while a label is centred on it.
    MoveTo(*m_pPanel, FloatToInt(place.x) - extent.width / 2, FloatToInt(place.y) - extent.height);
    ShowValues(object, BarSlideSeconds);
}

void CFloatyProgressBarObject::ShowValues(CGameObject& object, float seconds) {
    CPanelOneProgressBar& bars = Bars();
    bool showsChi = false;
    if (const CCreature* creature = object.AsCCreature()) {
        // It is the player's style, not that of the creature under the bar, that decides whether
        // the chi bar shows. The chi values are filled in even while it is hidden.
        const CStyleGroup* style = Player() ? FindStyleGroup(Player()->GetCurrentStyle()) : nullptr;
        showsChi = style && style->m_bChiStyle;
        ShowValue(bars.m_ProgressBarHealth, creature->m_fHealth, creature->GetHealthBase(), seconds);
        ShowValue(bars.m_ProgressBarChi, creature->m_fChi, creature->GetChiBase(), seconds);
        bars.SetBackground(showsChi ? "ui_ex_chbk2" : "ui_ex_chbk");
    } else if (const CArtPlaceable* placeable = object.AsCArtPlaceable()) {
        ShowValue(bars.m_ProgressBarHealth, static_cast<float>(placeable->m_nHitPoints),
                  placeable->m_nMaxHitPoints, seconds);
        bars.SetHealthBarImage("green");
    }
    bars.m_ProgressBarChi.m_nFlags.visible = showsChi;
}
