/*
 * Brings the player's followers into the world, takes them out again and swaps one for another.
 * Both the selection and the swap end in ActivateHenchman, which finds or makes the creature,
 * works out a place, puts it there and records its id in the slot. DeactivateHenchman clears that
 * id, but the creature can still be found again by its tag. The slot's id, its current form and
 * m_nSelectedHenchman are shared state, and several steps need them written before the next call
 * reads them.
 */
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/app/CAppBase.h"
#include "game/creatures/Arrivals.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedHenchman.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/triggers/CTrigger.h"

namespace {

constexpr float SpawnRange = 20;
constexpr float DistanceBehind = 2;

// This follower wears the first of the overriding materials.
constexpr const char* FollowerInOverride = "j00h_tammri0";

struct Place {
    Vector position;
    Vector facing;
};

// The height difference is dropped, so that the follower looks level even when the player stands
// higher or lower.
Place FacingPlayer(const Vector& position, const CPlayerCreature& player) {
    const Vector toPlayer = player.GetPosition() - position;
    return {position, normalize({toPlayer.x, toPlayer.y, 0})};
}

// A follower that the player calls appears beside him, so that neither hides the other from the camera. With
// a wall on both sides, it appears behind the camera.
Place PlaceNearPlayer(const CPlayerCreature& player, bool testLine) {
    constexpr float LineHeight = 0.5f;
    constexpr float Aside = 1.5f;
    constexpr float BehindCamera = 0.5f;

    const Vector position = player.GetPosition();
    const Vector fromCamera = Flat(position - MainCamera()->GetPosition());
    // With the camera almost straight above the player the flat vector is too short to give a
    // direction, so his own facing is used.
    const Vector ahead =
        magnitude(fromCamera) > BehindCamera ? normalize(fromCamera) : FlatDirection(player.GetOrientation());
    // With the player at (10, 10), the camera at (10, 5) and equal heights, ahead is (0, 1). The
    // sides tried are then (8.5, 10) and (11.5, 10), and when both are blocked the place is (10,
    // 4.5), half a unit behind the camera. Without testLine the first side is taken untested.
    for (const Vector& side : {cross(zaxis, ahead), cross(ahead, zaxis)}) {
        const Vector place = position + Aside * side;
        if (!testLine || ActiveArea()->TestDirectLine(position, place, player.GetPersonalSpace(), LineHeight,
                                                      nullptr, player.GetId()) == Line_Free)
            return FacingPlayer(place, player);
    }
    return FacingPlayer(position - fromCamera - BehindCamera * ahead, player);
}

// The player is asked about first, because he gets a place beside him. Another creature gets the
// follower 2 units behind its back and facing the same way: at (0, 0) looking along (0, 1), that
// is (0, -2). Any other object lends its exact position and orientation.
Place PlaceNear(CGameObject& reference, bool snapToCamera) {
    if (const CPlayerCreature* player = reference.AsCPlayerCreature())
        return PlaceNearPlayer(*player, snapToCamera);
    if (!reference.AsCCreature())
        return {reference.GetPosition(), reference.GetOrientation()};
    const Vector facing = normalize(reference.GetOrientation());
    return {reference.GetPosition() - DistanceBehind * facing, facing};
}

void PutIntoWorld(CCreature& follower, const Place& place) {
    follower.m_cStatusList.ClearAllStatuses();
    // A follower that is already active is only moved by the calls further down. An inactive one
    // first loses the events and actions left from its last stay, so that they don't go on once it
    // is active again.
    if (!follower.IsActive()) {
        AIMaster().ClearTimedEvents(follower.GetId());
        follower.m_pAI->ClearAllActions();
        // A follower is only built while it stands in a room.
        follower.m_cPositional.SetPosition(place.position);
        follower.DetermineRoom();
        follower.Activate();
        if (follower.m_cTemplateResRef == FollowerInOverride)
            follower.SetOverrideBodyMaterial(1);
    }
    follower.SetPositionFar(place.position, false);
    follower.SetOrientationFar(place.facing);
    follower.SetPauseAnimation();
}

CGameObject* FindWaypoint(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object && object->AsCWaypoint() ? object : nullptr;
}

// A combat form stands in for the follower that is left, and goes with her.
void DismissCombatForm(CPlayerCreature& player) {
    // The return slot is emptied before the call, since DeactivateHenchman runs LeaveCombatForm
    // for the selected slot and should find nothing to return to.
    constexpr uint8_t None = CPlayerCreature::NoHenchman;
    if (std::exchange(player.m_nReturnHenchman, None) != None)
        player.DeactivateHenchman(player.m_nSelectedHenchman);
}

const CTrigger* FindFollowerSpot(const Vector& position) {
    constexpr float Range = 100;
    // Takes the triggers from the nearest outward and stops at the first that both holds follower
    // data and contains the position. When the search runs out of triggers the pointer is null,
    // which ends the loop and tells the caller that there is no spot.
    for (unsigned n = 0;; ++n) {
        CGameObject* object = FindObject(ActiveArea()->GetNearest(position, ObjectType::Trigger, Range, n));
        const CTrigger* trigger = object ? object->AsCTrigger() : nullptr;
        if (!trigger || (trigger->GetIsHenchmanData() && trigger->GetGeometry().InTrigger(position)))
            return trigger;
    }
}

} // namespace

// A follower that has been in this area before is still in it, inactive.
CCreature* CPlayerCreature::FindOrMakeHenchman(int slot) {
    const CExoString& tag = m_aHenchmen[slot].m_sBaseResref;
    if (tag.IsEmpty())
        return nullptr;
    // Looking by tag comes before creating, so that a follower who was deactivated here is used
    // again and not doubled. An object with the tag but a persistent id gives null, and no other
    // creature is made in its place.
    if (CGameObject* known = Objects().GetObjectByTag(tag))
        return MayBeHenchman(known->GetId()) ? known->AsCCreature() : nullptr;
    CGameObject* made = Objects().CreateDynamicGameObject(GetHenchmanResref(slot), ObjectType::Creature);
    if (!made)
        return nullptr;
    // The tag is the base name without the "0" that the template has at its end. The search above
    // relies on it the next time.
    made->SetTag(tag);
    return made->AsCCreature();
}

bool CPlayerCreature::ActivateHenchman(int slot, int form, Vector position, Vector orientation,
                                       bool snapToCamera, CObjectId reference, bool noEffect, bool force) {
    // The lock counts only while somebody is selected, and force overrides it.
    const bool locked = m_bHenchmanLock && m_nSelectedHenchman != NoHenchman && !force;
    // GetHenchmanAvailable gives 0 for a slot or form out of range, so FindOrMakeHenchman is never
    // reached with a bad index.
    CCreature* follower = locked || !GetHenchmanAvailable(slot, form) ? nullptr : FindOrMakeHenchman(slot);
    if (!follower)
        return false;

    Place place{position, orientation};
    // A reference object with a position overrides the position and orientation that were passed
    // in.
    if (CGameObject* object = FindObject(reference); object && object->GetCGameObject_Positional())
        place = PlaceNear(*object, snapToCamera);
    if (Vector safe;
        ActiveArea()->ComputeSafeLocation(place.position, SpawnRange, &GetPathInfo(), false, &safe)) {
        PutIntoWorld(*follower, {safe, place.facing});
        // This compares with the current selection, so a caller that changes the selection has to
        // do so before activating.
        follower->SetFlag(GameObjectFlag::NoCollision, slot == m_nSelectedHenchman);
        if (!noEffect)
            ShowSummoning(*follower);
    }

    CHenchmanInfo& info = m_aHenchmen[slot];
    // The id has to be stored before SetHenchmanLevel, which finds the creature through it.
    info.m_oidHenchman = follower->GetId();
    info.m_nCurSubtype = static_cast<uint8_t>(form);
    SetHenchmanLevel(slot, m_nLevel, false);
    RemoveBreadcrumbs();
    if (info.m_nCurrAppearance != CHenchmanInfo::OwnAppearance) {
        follower->Transform(info.m_nCurrAppearance, -1);
        if (Gob* body = follower->GetBodyModel())
            body->PlayAnimation("pause", 1, AnimFlag::PlayOnce, 0, -1, nullptr);
    }
    follower->m_fTimeFactor = ActiveArea()->GetScene()->GetSceneSpeed() * App().GetFocusFactor();
    follower->m_fScriptedSpeed = follower->m_fOwnScriptedSpeed = 1;
    return true;
}

// The result tells whether the slot exists, not whether a follower stood in it.
bool CPlayerCreature::DeactivateHenchman(int slot) {
    if (slot == m_nSelectedHenchman)
        LeaveCombatForm();
    if (CCreature* follower = GetHenchmanObject(slot)) {
        CleanHenchmenCombatMode(slot, false);
        // From here on GetHenchmanObject gives null for this slot, so the combat clean-up, which
        // goes by slot, comes first.
        m_aHenchmen[slot].m_oidHenchman = {};
        follower->Deactivate(0);
    }
    return GetHenchmanInfo(slot);
}

void CPlayerCreature::DeactivateAllHenchmen() {
    LeaveCombatForm();
    for (int slot = 0; slot < HenchmanCount; ++slot)
        DeactivateHenchman(slot);
}

void CPlayerCreature::ShowHenchmanPanel(uint8_t slot, uint8_t form) {
    if (auto* panel = Gui().Open<CPanelCurrentSelectedHenchman>())
        panel->SetCurrentSelectedHenchman(slot, form);
}

void CPlayerCreature::SetCurrentlySelectedHenchman(uint8_t slot, uint8_t form, CObjectId waypointId,
                                                   CObjectId reference, bool deactivateOld) {
    const int oldSlot = m_nSelectedHenchman;
    CCreature* old = GetHenchmanObject(oldSlot);
    const CGameObject* waypoint = FindWaypoint(waypointId);
    // While the lock holds nothing changes, whichever slot is asked for, not even a dismissal. The
    // present follower just says why. A caller that must get through clears the lock first, as
    // SetHenchmanState does.
    if (m_bHenchmanLock) {
        if (old)
            old->m_pAI->DisplayFloatingText(CExoLocString(m_aHenchmen[oldSlot].m_nLockStrRef), GetId(),
                                            m_nGender);
        return;
    }

    // A slot past the end means that nobody is to be selected. The old follower can then be left
    // standing at the waypoint.
    if (slot >= HenchmanCount) {
        DismissCombatForm(*this);
        if (deactivateOld)
            DeactivateHenchman(oldSlot);
        if (old && waypoint) {
            old->m_pAI->ClearAllActions();
            old->SetPositionFar(waypoint->GetPosition(), false);
            old->SetOrientationFar(waypoint->GetOrientation());
        }
        ShowHenchmanPanel(NoHenchman, form);
        m_nSelectedHenchman = NoHenchman;
        return;
    }

    if (!GetHenchmanAvailable(slot, form) || GetHenchmanState(slot, form) == HenchmanState::Unknown)
        return;
    if (slot == m_nReturnHenchman && form == m_nReturnSubtype)
        return; // She is selected, and fights in her other form.
    if (slot != oldSlot)
        DismissCombatForm(*this);
    // This must be read before the next line, which overwrites it when only the form changes.
    const int oldForm = old ? m_aHenchmen[oldSlot].m_nCurSubtype : 0;
    m_aHenchmen[slot].m_nCurSubtype = form;
    // The selection is set before ActivateHenchman, which compares the slot with it to set the
    // collision flag.
    m_nSelectedHenchman = slot;
    if (old && slot == oldSlot && form == oldForm)
        return;
    if (deactivateOld)
        DeactivateHenchman(oldSlot);
    ShowHenchmanPanel(slot, form);
    // The place of the player or the waypoint is only a fallback, used when the reference has no
    // position to offer.
    const CGameObject& place = waypoint && waypoint->IsActive() ? *waypoint : *this;
    ActivateHenchman(slot, form, place.GetPosition(), place.GetOrientation(), /*snapToCamera=*/false,
                     reference,
                     /*noEffect=*/true, /*force=*/true);
}

// --- One follower in place of another.

CCreature* CPlayerCreature::ReplaceHenchman(int from, int to, int form) {
    // The caller must make sure that there is a follower in the slot, as TransformHenchman does.
    // The place is copied before the follower is deactivated, so that the newcomer stands exactly
    // there.
    CCreature& leaver = *GetHenchmanObject(from);
    const Place place{leaver.GetPosition(), leaver.GetOrientation()};
    const auto bring = [&](int slot, int slotForm) {
        return ActivateHenchman(slot, slotForm, place.position, place.facing, /*snapToCamera=*/false, {},
                                /*noEffect=*/true, /*force=*/true);
    };

    leaver.m_nDeactivateAnimation = AnimationId::None;
    leaver.SetStatus(Status::SwappingFollower, true);
    DeactivateHenchman(from);
    leaver.SetStatus(Status::SwappingFollower, false);
    // A failed activation returns before it writes to any slot, so the one who left can be brought
    // back to the same place in the form still recorded for it.
    if (!bring(to, form)) {
        bring(from, m_aHenchmen[from].m_nCurSubtype);
        return nullptr;
    }
    CCreature* newcomer = GetHenchmanObject(to);
    if (newcomer->m_pAnimBase)
        ShowArrival(*newcomer);
    else
        newcomer->m_bFadeInOnActivate = true;
    return newcomer;
}

void CPlayerCreature::TransformHenchman(int from, int to) {
    // The selected follower takes no part in this on either side. The value -1 is what
    // GetHenchmanIndex gives when it finds no match.
    if (!GetHenchmanObject(from) || from == m_nSelectedHenchman || to == m_nSelectedHenchman || from == to ||
        to == -1)
        return;
    ReviveHenchman(from);
    ReplaceHenchman(from, to, 0);
}

void CPlayerCreature::SetHenchmanLocationOnConversation(CObjectId speakerId) {
    const CTrigger* spot = m_nSelectedHenchman != NoHenchman ? FindFollowerSpot(GetPosition()) : nullptr;
    if (!spot)
        return;
    if (CCreature* follower = GetHenchmanObject(m_nSelectedHenchman)) {
        follower->SetPosition(spot->GetHenchmanTriggerLocation());
        // The direction is taken from the follower's new position, so this has to come after the
        // move.
        if (CGameObject* speaker = FindObject(speakerId); speaker && speaker->GetCGameObject_Positional())
            follower->SetOrientation(normalize(speaker->GetPosition() - follower->GetPosition()), true);
    }
    RemoveBreadcrumbs();
}
