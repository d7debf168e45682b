#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CMovementSystem.h"
#include "game/app/CAppBase.h"
#include "game/cameras/SightLine.h"
#include "game/commands/CScriptEvent.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CTrigger.h"

namespace {

constexpr float CAPTION_RANGE = 9;
constexpr float SELECTION_RANGE = 6;
constexpr float KEPT_RANGE = 7; // of what is selected already
// The cosine of about 20 degrees.
constexpr float STRAIGHT_AHEAD = 0.94f;

void ShowName(CGameObject* object) {
    if (CPanelCurrentSelectedObject* panel = Gui().m_pSelectedObject)
        panel->SetCurrentSelectedObject(object);
}

void UpdateTransitionCaption(const CPlayerCreature& player, CGameObject* selected) {
    CGameObject* nearest =
        FindObject(ActiveArea()->GetNearest(player.GetPosition(), ObjectType::Trigger, CAPTION_RANGE, 0));
    if (nearest && !nearest->AsCTrigger()->GetTransitionText()->GetString(player.m_nGender).IsEmpty())
        nearest->Hilite();
    else if (!selected || !selected->AsCArtPlaceable() || !selected->AsCArtPlaceable()->IsAreaTransition())
        Gui().DeletePanel(Panel::AreaTransition);
}

std::vector<CObjectId> GetSelectable(const CPlayerCreature& player, bool everybody) {
    const float eyeHeight = player.m_pAppearance ? player.m_pAppearance->GetHeadHeightOffset() : 0;
    return ActiveArea()->GetSelectable(player.GetPosition(), SELECTION_RANGE, eyeHeight, player.GetId(),
                                       everybody);
}

bool StaysSelectable(const CPlayerCreature& player, const CGameObject* object) {
    return object && object->IsActive() && !object->GetDead() &&
           !object->HasFlag(GameObjectFlag::Unselectable) &&
           magnitude(object->GetPosition() - player.GetPosition()) <= KEPT_RANGE;
}

float DegreesAside(const CPlayerCreature& player, const CGameObject& object) {
    return CMovementSystem::GetDegreesBetweenVectors(FlatDirection(player.GetHeading()),
                                                     Flat(object.GetPosition() - player.GetPosition()));
}

// What the player has gone on to, or has used, stays selected until the hero takes a step or the view turns away from
// it, whatever is nearer.
CGameObject* FindKept(CPlayerCreature& player) {
    constexpr float Turned = 25; // in degrees
    CGameObject* kept = FindObject(player.m_oidKept);
    if (!StaysSelectable(player, kept))
        return nullptr;
    const float aside = DegreesAside(player, *kept);
    std::optional<float>& before = player.m_fKeptAside;
    const bool walksUp = !player.m_pAI->GetActions().empty();
    if (!before || walksUp)
        before = aside;
    if (aside > *before + Turned) {
        player.m_oidKept = {};
        return nullptr;
    }
    // Who has turned to it sees others now, and goes on from there.
    if (aside < *before - Turned) {
        before = aside;
        player.m_nSelectionCycleIndex = 0;
    }
    return kept;
}

// Those who haven't had a turn yet follow in the order in which the player sees them now, since the hero and the view
// may have turned. It begins with what was selected, if anything was. Whoever has gone since is passed over.
CGameObject* ChooseNext(CPlayerCreature& player) {
    player.m_oidKept = {};
    player.m_fKeptAside.reset();
    std::vector<CObjectId>& round = player.m_lstSelectionRound;
    int& index = player.m_nSelectionCycleIndex;
    if (index == 0)
        round = {player.GetSelectedObjectId()};
    if (index == 0 || player.m_nSelectionCycleStep > 0) {
        round.resize(index + 1);
        for (const CObjectId id : GetSelectable(player, true))
            if (!std::ranges::count(round, id))
                round.push_back(id);
    }
    const auto count = static_cast<int>(round.size());
    for (int tries = 0; tries < count; ++tries) {
        index = (index + player.m_nSelectionCycleStep + count) % count;
        if (CGameObject* next = FindObject(round[index]); StaysSelectable(player, next)) {
            player.m_oidKept = next->GetId();
            return next;
        }
    }
    return nullptr;
}

// The follower is always near, and is only selected when the player turns to it or asks for it.
CGameObject* ChooseSelection(CPlayerCreature& player, CGameObject* selected) {
    if (player.m_nSelectionCycleStep != 0)
        return ChooseNext(player);
    if (CGameObject* kept = FindKept(player))
        return kept;
    player.m_nSelectionCycleIndex = 0;
    const std::vector<CObjectId> near = GetSelectable(player, false);
    CGameObject* found = near.empty() ? nullptr : FindObject(near.front());
    if (!found || found == selected || !player.IsCurrentlySelectedHenchman(found->AsCCreature()))
        return found;
    CGameObject* other = near.size() > 1 ? FindObject(near[1]) : nullptr;
    if (selected && other && IsInPicture(other->GetPosition()))
        return other;
    const Vector direction = normalize(found->GetPosition() - player.GetPosition());
    return dot(direction, player.GetHeading()) >= STRAIGHT_AHEAD ? found : other;
}

// A placeable without a point to walk to may stand where nobody can get at it, and is used from anywhere.
bool MustWalkUp(const CPlayerCreature& player, CGameObject& object) {
    const CArtPlaceable* placeable = object.AsCArtPlaceable();
    return (!placeable || placeable->GetNearestWalkTo(player.GetPosition())) &&
           !player.GetIsInUseRange(object.GetId());
}

} // namespace

void CPlayerCreature::DoPassiveSelection() {
    m_bSelectsThisFrame = !m_bSelectsThisFrame;
    if (App().IsPlayerInCombatState() || IsCutsceneRunning()) {
        m_nSelectionCycleStep = 0;
        m_fKeptAside.reset();
        return;
    }
    if (!m_bSelectsThisFrame)
        return;

    CGameObject* selected = FindObject(m_oidSelected);
    UpdateTransitionCaption(*this, selected);
    CGameObject* chosen = ChooseSelection(*this, selected);
    m_nSelectionCycleStep = 0;
    if (!chosen) {
        m_nSelectionCycleIndex = 0;
        ClearPassiveSelection(true);
        return;
    }

    if (selected && selected != chosen)
        selected->Unhilite();
    if (chosen->IsActive()) {
        chosen->Hilite();
        ShowName(chosen);
    }
    m_oidSelected = chosen->GetId();
}

void CPlayerCreature::ClearPassiveSelection(bool showPanel) {
    if (!m_oidSelected.IsValid() && m_nPassiveSelectionMarker != NO_MARKER)
        CFloatyManager::KillElementManaged(std::exchange(m_nPassiveSelectionMarker, NO_MARKER), {});
    CGameObject* selected = FindObject(std::exchange(m_oidSelected, {}));
    m_oidToUse = m_oidKept = {};
    if (!showPanel)
        return;
    if (selected)
        selected->Unhilite();
    ShowName(nullptr);
}

void CPlayerCreature::OnExploreButtonAction() {
    CGameObject* selected = FindObject(m_oidSelected);
    if (GetStatus(Status::Stealth) || !selected)
        return;
    m_oidKept = m_oidSelected;
    m_fKeptAside.reset();
    if (!IsInPicture(selected->GetPosition()))
        m_vKeptHeading.reset();
    else if (CurrentCameraType() == CameraType::Exploration)
        KeepHeading();
    // The action sends the click when he has arrived.
    if (MustWalkUp(*this, *selected)) {
        m_pAI->ClearAllActions();
        return m_pAI->AddAction(ActionId::InteractObject, ACTION_GROUP_NEW, m_oidSelected);
    }
    TurnTowards(*selected);
    CScriptEvent click(ScriptEventType::Clicked);
    click.SetObjectID(0, GetId());
    AIMaster().SignalEvent(GetId(), m_oidSelected, std::move(click));
}
