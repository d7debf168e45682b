/*
 * Turns steps across an outline into scripts, journeys to other areas and places in a fight. The
 * outline is worked out from the template's points and the trigger's own position, so the template
 * has to exist before the trigger is loaded, activated or moved. Trigger lists post events, and
 * OnScriptEvent sorts them: entering and leaving run a script, while joining hands the object to
 * the combat area. That area is made only when the loaded fields ask for one, so a null pointer
 * marks an ordinary trigger.
 */
#include "game/world/triggers/CTrigger.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/Fighters.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ObjectTemplate.h"
#include "game/world/Points.h"
#include "game/world/TransitionCaption.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "platform/win32/runtime/Runtime.h"

CTrigger* FindTrigger(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object ? object->AsCTrigger() : nullptr;
}

// The member pointer lets one walk serve both IsEnterable and IsExitable. An empty list allows the
// move.
bool AllAllow(const std::vector<CObjectId>& triggers, bool (CTrigger::*allows)(CObjectId) const,
              CObjectId mover) {
    return std::ranges::all_of(triggers, [&](CObjectId id) {
        const CTrigger* trigger = FindTrigger(id);
        return !trigger || (trigger->*allows)(mover);
    });
}

CTrigger::CTrigger() {
    SetParents();
}

CTrigger::~CTrigger() = default;

void CTrigger::CreateStaticCResObject() {
    m_pTemplate = std::make_unique<ObjectTemplate>(ObjectType::Trigger, m_cTemplateResRef);
    const SavedFields fields = m_pTemplate->Fields();
    fields.Read("ToArea", m_sToArea);
    fields.Read("ToWaypoint", m_sToWaypoint);
    fields.Read("GameOffer", m_nMiniGameGroup, NoMiniGame);
    fields.Read("FollowerData", m_bHenchmanData);
    m_transitionText = fields.Text("Text");
}

int CTrigger::Load(CResGFF* file, CResStruct* owner) {
    if (!CGameObject::Load(file, owner))
        return 0;
    const SavedFields fields(file, owner);
    fields.Read("LastEntered", m_oidLastEntered, CObjectId());
    fields.Read("LastExited", m_oidLastExited, CObjectId());
    fields.Read("LastDisarmer", m_oidLastDisarmer, CObjectId());
    // Without a saved value, a trigger whose template names a minigame group offers it, so
    // CreateStaticCResObject must have read the group before this.
    fields.Read("Encounter", m_bRandomEncounter, m_nMiniGameGroup != NoMiniGame);
    if (fields.Value<bool>("CombatArea")) {
        m_pCombatArea = std::make_unique<CCombatAreaInfo>(*this);
        m_pCombatArea->Load(fields);
    }
    // Save writes no outline, so it is built again here.
    PlaceOutline();
    return 1;
}

int CTrigger::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    fields.Write("LastEntered", m_oidLastEntered, CObjectId());
    fields.Write("LastExited", m_oidLastExited, CObjectId());
    fields.Write("LastDisarmer", m_oidLastDisarmer, CObjectId());
    fields.Write("Encounter", m_bRandomEncounter, m_nMiniGameGroup != NoMiniGame);
    fields.Write("CombatArea", m_pCombatArea != nullptr);
    if (m_pCombatArea)
        m_pCombatArea->Save(fields);
    return CGameObject::Save(file, owner);
}

int CTrigger::Activate() {
    // AdmitThoseInside tests positions against the outline, which therefore has to be in place
    // first.
    PlaceOutline();
    CGameObject::Activate();
    if (m_pCombatArea)
        AdmitThoseInside();
    return 1;
}

// Those who have just been made look for themselves where they stand.
void CTrigger::AdmitThoseInside() const {
    std::vector<CCreature*> creatures = CreaturesOfArea();
    if (Player())
        creatures.push_back(Player());
    // The empty second list leaves the creature's other triggers alone. Enter ignores a trigger
    // that the creature already has, so activating again adds nobody twice.
    for (CCreature* creature : creatures)
        if (creature->IsActive() && !creature->GetDead() && !creature->m_bCombatAreaCheckPending &&
            m_geometry.InTrigger(creature->GetPosition()))
            creature->m_pTriggerList->HandleSubAreaStateChanges({GetId()}, {});
}

void CTrigger::Update() {
    CGameObject::Update();
    if (m_pCombatArea)
        m_pCombatArea->Update();
}

void CTrigger::SetPositionFar(const Vector& position, int heightCheck) {
    CGameObject::SetPositionFar(position, heightCheck);
    PlaceOutline();
}

void CTrigger::PlaceOutline() {
    // The points are relative to the trigger and are read afresh each time, so repeated calls
    // don't add up. Each is turned first and then shifted: with the trigger at (10, 5, 0) and a
    // quarter turn counterclockwise, (1, 0, 0) becomes (0, 1, 0) and then (10, 6, 0).
    std::vector<Vector> corners = ReadPoints(m_pTemplate->Fields(), "Points");
    for (Vector& corner : corners)
        corner = m_cPositional.m_vPosition + m_cPositional.GetQuaternion() * corner;
    m_geometry = CTriggerGeometry(std::move(corners));
}

void CTrigger::Hilite() {
    ShowTransitionCaption(m_transitionText);
}

void CTrigger::Unhilite() {
    RemoveTransitionCaption(m_transitionText);
}

CRandomRewards* CTrigger::GetRandomRewards() const {
    return m_pCombatArea ? &m_pCombatArea->m_cRandomRewards : nullptr;
}

bool CTrigger::IsEnterable(CObjectId object) const {
    return !m_pCombatArea || m_pCombatArea->m_bEnterable || !m_pCombatArea->IsParticipant(object);
}

bool CTrigger::IsExitable(CObjectId object) const {
    return !m_pCombatArea || m_pCombatArea->m_bExitable || !m_pCombatArea->IsParticipant(object);
}

void CTrigger::OnEnterAreaTransition() {
    // An odd number offers the minigame and an even one doesn't: 7 gives the offer, 8 the plain
    // journey. Both branches get the same destination, and without an encounter no number is
    // drawn.
    if (m_bRandomEncounter && rand_wincompatible() % 2)
        App().DoMGEncounter(this, m_nMiniGameGroup, m_sToArea, m_sToWaypoint);
    else
        Campaign()->SetPendingNewArea(m_sToArea, m_sToWaypoint);
}

Vector CTrigger::GetHenchmanTriggerLocation() const {
    return m_geometry.NearestEndOfNearestEdge(Player() ? Player()->GetPosition() : GetPosition());
}

void CTrigger::OnScriptEvent(const CScriptEvent& event, CObjectId caller) {
    switch (event.m_nType) {
    case ScriptEventType::TriggerEntered:
        return OnEntered(caller);
    case ScriptEventType::TriggerExited:
        // Set before the script runs, so that the script can ask who left.
        m_oidLastExited = caller;
        return RunScript(ScriptSlot::OnExit);
    case ScriptEventType::JoinCombatArea:
        return OnJoin(caller);
    case ScriptEventType::PlayerStartsFight:
        if (m_pCombatArea)
            m_pCombatArea->OnPlayerStartsFight();
        return;
    case ScriptEventType::SubCombatEnded:
        if (m_pCombatArea && event.GetInteger(0) == CCombatAreaInfo::EndWasPutOff)
            m_pCombatArea->OnDelayedEnd();
        return;
    default:
        CGameObject::OnScriptEvent(event, caller);
    }
}

void CTrigger::OnEntered(CObjectId object) {
    // The script must find the newcomer here, and the conditions for the journey are tested only
    // after it has run.
    m_oidLastEntered = object;
    RunScript(ScriptSlot::OnEnter);
    // The script may have closed the way.
    if (GetIsAreaTransition() && IsActive() && object.GetType() == ObjectType::PlayerCreature &&
        !App().IsPlayerInCombatState())
        OnEnterAreaTransition();
}

// The object may have died or walked on since it asked.
void CTrigger::OnJoin(CObjectId id) {
    CGameObject* object = FindObject(id);
    if (!m_pCombatArea || !object || !object->IsActive() || object->GetDead())
        return;
    const CCreature* creature = object->AsCCreature();
    // The event arrives later than it was posted, so a creature must still have this trigger in
    // its list. Objects that are no creatures join without that test.
    if (!creature ||
        (creature->m_pTriggerList->Contains(GetId()) && !creature->GetStatus(Status::DoNotEnterCombatAreas)))
        m_pCombatArea->AddParticipant(id);
}
