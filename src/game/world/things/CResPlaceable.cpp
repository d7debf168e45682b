/*
 * Reads a placeable's template once from its fields, so that its placeables can share the look,
 * the state machine and the settings that don't change.
 */
#include "game/world/things/CResPlaceable.h"

#include "game/world/Points.h"

CResPlaceable::CResPlaceable(const CResRef& name)
    : ObjectTemplate(ObjectType::ArtPlaceable, name) {
    const SavedFields fields = Fields();
    fields.Read("Model", m_model);
    fields.Read("HitPoints", m_nHitPoints);
    fields.Read("Indestructible", m_bIndestructible);
    fields.Read("TakesInput", m_bTakesInput);
    fields.Read("ToArea", m_sToArea);
    fields.Read("ToWaypoint", m_sToWaypoint);
    m_transitionText = fields.Text("Text");
    for (const Vector& offset : ReadPoints(fields, "WalkTo"))
        m_walkToPoints.push_back({offset});

    // A machine is optional. Without one the start state stays 0 and no state is listed as
    // passable.
    if (const auto machine = fields.Value<CResRef>("Machine"); machine.IsValid())
        m_pMachine = CFSM::Load(machine);
    if (!m_pMachine)
        return;
    // A start state that the machine doesn't find becomes state 0.
    m_nStartState = std::max(m_pMachine->FindState(fields.Value<CExoString>("StartState").CStr()), 0);
    for (const CExoString& tag : fields.ReadValues<CExoString>("Passable", "State"))
        m_passableStates.push_back(m_pMachine->FindState(tag.CStr()));
}
