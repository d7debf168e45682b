/*
 * Shows the marks that hang on a creature and fades it when it stands between the camera and the
 * player. Hilite, Unhilite and SetPlotGiver record what the creature is; UpdateFloatyIcons turns
 * those flags into a marker and crusts, and changes only what differs from what is already shown.
 * ControlCreatureAlpha works apart from these, from the positions of camera, player and creature.
 */
#include "engine/objects/DistanceGeometry.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/creatures/CreatureCrust.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"

namespace {

using Marker = CCreature::SelectionMarker;

// By SelectionMarker.
constexpr const char* MarkerImages[] = {"ui_select_a", "ui_select_a1", "ui_select_ad"};
constexpr float MarkerHeight = 0.5f;
constexpr int MarkerSize = 32;

// A follower who stands right in front of the player keeps this much.
constexpr float FaintestAlpha = 0.4f;

// The order of the tests is the order of rank: a plot giver keeps its own marker whether or not it
// is in reach. Without a player, nothing counts as in reach.
Marker WantedMarker(const CCreature& creature, bool offersPlot) {
    if (!creature.m_bHilited)
        return Marker::None;
    if (offersPlot)
        return Marker::SelectedPlotGiver;
    return Player() && Player()->GetIsInUseRange(creature.GetId()) ? Marker::InReach : Marker::Selected;
}

// The handle itself tells whether the crust is shown. When that already agrees with what is wanted
// nothing happens, so this can be called again and again.
void ShowCrust(const CCreature& creature, CrustId& crust, int row, bool wanted) {
    if (wanted && !crust)
        crust = CreatureCrust::Start(row, creature.GetId(), EffectLodability::Exempt);
    else if (!wanted && crust)
        CCrustEffect::Finish(std::exchange(crust, {}), false);
}

void MakeWayForPlayer(CCreature& follower) {
    constexpr float Speed = 1, Seconds = 1;
    constexpr int32_t FirstFrame = 1;
    // Without this test a new animation would be queued with each call for as long as the follower
    // is too close.
    if (follower.m_pAI->GetCurrentActionId() != ActionId::PlayAnimation) {
        follower.m_pAI->AddActionToFront(ActionId::PlayAnimation, NewActionGroup, RowOf(AnimationId::MakeWay),
                                         Speed, Seconds, FirstFrame);
    }
}

} // namespace

void CCreature::Hilite() {
    m_bHilited = true;
    // Hiliting a creature twice must not lay a second mark over the first.
    if (!m_pVisualEffects->HasVisualEffectApplied(CGameObject_VisualEffects::SelectionMark)) {
        m_pVisualEffects->Create(CGameObject_VisualEffects::SelectionMark, CGameObject_VisualEffects::Lasting,
                                 EffectLodability::Exempt, 0, 0, {}, "HeadBone", "Root", zaxis);
    }
}

void CCreature::Unhilite() {
    m_bHilited = false;
    m_pVisualEffects->Destroy(CGameObject_VisualEffects::SelectionMark);
}

void CCreature::SetPlotGiver(bool plotGiver) {
    m_bPlotGiver = plotGiver;
    UpdateIsAllowedToFade(!plotGiver);
}

void CCreature::ShowSelectionMarker(SelectionMarker marker) {
    if (marker == m_nSelectionMarkerKind)
        return;
    // The old floaty goes before its handle is overwritten, or nothing could remove it any more.
    if (m_nSelectionMarker != CStatus::NoFloaty)
        CFloatyManager::KillElementManaged(std::exchange(m_nSelectionMarker, CStatus::NoFloaty), GetId());
    m_nSelectionMarkerKind = marker;
    // None has no image in the table, so it has to leave before the lookup.
    if (marker == Marker::None)
        return;

    CFloatyImage image;
    image.m_oidObject = GetId();
    image.m_Image = CResRef(MarkerImages[static_cast<int>(marker)]);
    image.m_fStartHeight = image.m_fEndHeight = MarkerHeight;
    image.m_nWidth = image.m_nHeight = MarkerSize;
    m_nSelectionMarker = CFloatyManager::AddElementManaged(image);
}

void CCreature::UpdateFloatyIcons() {
    const bool inCutscene = IsCutsceneRunning();
    const bool offersPlot = m_bPlotGiver && !IsInCombatMode() && !inCutscene;
    // The crust gives way to the marker while the creature is hilited, so a plot giver shows one
    // or the other. In a fight it offers no plot and gets the ordinary marker.
    ShowCrust(*this, m_pPlotGiverCrust, CreatureCrust::PlotGiver, offersPlot && !m_bHilited);
    ShowSelectionMarker(WantedMarker(*this, offersPlot));
    ShowCrust(*this, m_pTravelGiverCrust, CreatureCrust::TravelGiver, m_bTravelGiver && !inCutscene);
}

void CCreature::ControlCreatureAlpha() {
    const std::optional<Vector> camera = CameraPosition();
    const Gob* body = GetBodyModel();
    if (!camera || !Player() || !body)
        return;
    // A fade towards the wanted alpha is under way and would be disturbed by setting the alpha
    // here. Control returns with the call after the one that finds it finished.
    if (m_bFadingToDestAlpha) {
        m_bFadingToDestAlpha = body->GetModAlpha() != m_fDestAlpha;
        return;
    }

    const Vector feet = GetPosition(), player = Player()->GetPosition();
    const Vector head = feet + zaxis * m_pAppearance->GetHeight();
    // Measures how near the creature's upright axis comes to the line from camera to player.
    const float offSight = DistSegSeg(*camera, player, feet, head, nullptr, nullptr);
    const float space = m_fPersonalSpace * m_fPersonalSpace; // Both are squared.
    if (IsCutsceneRunning() || offSight >= space) {
        // Only ever raises the alpha here; a body more opaque than wanted is left alone.
        if (m_fDestAlpha > body->GetModAlpha())
            SetModelAlpha(m_fDestAlpha);
    } else if (m_fDestAlpha > FaintestAlpha) {
        // Alpha grows evenly from 0.4 on the line of sight to the wanted value at the edge, so
        // there is no jump there. With a squared space of 0.25, an offSight of 0.125 and a wanted
        // alpha of 1, it is 0.125 * 0.6 / 0.25 + 0.4 = 0.7.
        SetModelAlpha(offSight * (m_fDestAlpha - FaintestAlpha) / space + FaintestAlpha);
        if (magnitudesqr(feet - player) < space)
            MakeWayForPlayer(*this);
    }
}
