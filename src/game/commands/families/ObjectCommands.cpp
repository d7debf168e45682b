// Finding, making and switching objects, and their factions.

#include "core/base/CExoDebug.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBase.h"
#include "game/app/CWorldTimer.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CScriptLocation.h"
#include "game/commands/CVirtualMachineCommands.h"
#include "game/commands/SearchShape.h"
#include "game/commands/families/Families.h"
#include "game/creatures/CCreature.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/ground/WalkMeshFile.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CGroundPile.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

namespace {

bool HasPlace(CGameObject* object) {
    return object && object->GetCGameObject_Positional();
}

const CArea* AreaOf(const CScriptLocation& location) {
    CGameObject* object = FindObject(location.m_oidArea);
    return object ? object->AsCArea() : nullptr;
}

// --- Finding

CObjectId ExecuteCommandGetObjectByTag(const CExoString& tag, int32_t n) {
    return Campaign() && !tag.IsEmpty() ? Campaign()->FindObjectInTagLookup(tag, static_cast<unsigned>(n))
                                        : CObjectId();
}

CObjectId FindNearest(const CArea* area, const Vector& point, ObjectType type, unsigned n) {
    constexpr float AnyDistance = 1e10f;
    return area ? area->GetNearest(point, type, AnyDistance, n) : CObjectId();
}

// The origin is passed over. It needn't be the nearest to itself: of big creatures the edge counts, and of things the
// place of their user. Only the lowest byte of `n` counts, as in the next command.
CObjectId ExecuteCommandGetNearestObject(CGameObject* origin, ObjectType type, int32_t n) {
    if (!HasPlace(origin))
        return {};
    const auto wanted = static_cast<uint8_t>(n);
    for (unsigned rank = 0; rank <= wanted; ++rank)
        if (FindNearest(origin->GetArea(), origin->GetPosition(), type, rank) == origin->GetId())
            return FindNearest(origin->GetArea(), origin->GetPosition(), type, wanted + 1u);
    return FindNearest(origin->GetArea(), origin->GetPosition(), type, wanted);
}

CObjectId ExecuteCommandGetNearestObjectToLocation(const CScriptLocation& origin, ObjectType type,
                                                   int32_t n) {
    return FindNearest(AreaOf(origin), origin.m_vPosition, type, static_cast<uint8_t>(n));
}

// The next object of the walk that all scripts share, among those that have a place and are wanted.
template <class Condition>
const CGameObject* WalkOn(CommandCall& call, Walk step, ObjectType type, Condition wanted) {
    uint32_t& position = call.Commands().m_nAreaObjectIterator;
    CGameObject* object =
        step == Walk::First ? Objects().GetFirst(type, position) : Objects().GetNext(type, position);
    while (object && !(HasPlace(object) && wanted(*object)))
        object = Objects().GetNext(type, position);
    return object;
}

template <Walk Step>
const CGameObject* ExecuteCommandGetObjectInShape(CommandCall& call, const CScriptLocation& target,
                                                  SearchShape::Kind kind, float size, bool needsSight,
                                                  ObjectType type, Vector origin) {
    // The ground that both stand on must not hide one from the other.
    constexpr Vector OffTheGround{0, 0, 0.1f};
    const CArea* area = AreaOf(target);
    if (!area)
        return nullptr;
    if (kind == SearchShape::Kind::Arc && HasPlace(call.Self()))
        origin = call.Self()->GetPosition();
    const SearchShape shape(kind, origin, target.m_vPosition, size);
    return WalkOn(call, Step, type, [&](const CGameObject& object) {
        return object.IsActive() && shape.Contains(object.GetPosition()) &&
               (!needsSight ||
                area->ClearLineOfSight(origin + OffTheGround, object.GetPosition() + OffTheGround));
    });
}

template <Walk Step>
const CGameObject* ExecuteCommandGetInObject(CommandCall& call, CTrigger* trigger, ObjectType type,
                                             std::optional<bool> deadToo) {
    if (!trigger)
        return nullptr;
    return WalkOn(call, Step, type, [&](const CGameObject& object) {
        return (deadToo.value_or(false) || !object.GetDead()) && trigger->IsActive() &&
               trigger->GetGeometry().InTrigger(object.GetPosition());
    });
}

int32_t ExecuteCommandGetObjectType(CGameObject* object) {
    return object ? 1 << (static_cast<int>(object->GetType()) - 1) : -1;
}

CExoString ExecuteCommandGetTag(CGameObject* object) {
    return object ? object->GetTag() : CExoString();
}

CExoString ExecuteCommandGetObjectScript(CGameObject* object, int32_t slot) {
    const bool exists = object && slot >= 0 && slot < ScriptSlotCount;
    const CResRef* script = exists ? object->GetScript(static_cast<ScriptSlot>(slot)) : nullptr;
    return script ? CExoString(script->GetResRefStr()) : CExoString();
}

bool ExecuteCommandGetObjectActive(CGameObject* object) {
    return object && object->IsActive();
}

// --- Making, removing and switching

const CGameObject* ExecuteCommandCreateObject(ObjectType type, const CResRef& templateName,
                                              const CScriptLocation& place) {
    CGameObject* object =
        IsInWorld(place.m_vPosition) ? Objects().CreateDynamicGameObject(templateName, type) : nullptr;
    if (!HasPlace(object))
        return nullptr;
    object->GetCGameObject_Positional()->SetPosition(place.m_vPosition);
    object->GetCGameObject_Positional()->SetOrientation(place.m_vOrientation);
    object->Activate();
    return object;
}

void ExecuteCommandDestroyObject(CommandCall& call, CObjectId object, float delay) {
    AIMaster().AddEventDeltaTime(WorldTimer().GetCalendarDayFromSeconds(delay),
                                 WorldTimer().GetTimeOfDayFromSeconds(delay), call.SelfId(), object,
                                 EVENT_DESTROY_OBJECT);
}

void ExecuteCommandCreateGroundPile(int32_t item, const CScriptLocation& place) {
    if (!ActiveArea() || !IsInWorld(place.m_vPosition))
        return;
    CGroundPile& pile = ActiveArea()->AddGroundPile();
    pile.Init(item, 1, place.m_vPosition, place.m_vOrientation);
    pile.Activate();
}

// A row of 0 or less leaves the animation as it is.
void ChooseAnimation(AnimationId& animation, std::optional<int32_t> row) {
    constexpr int32_t UsualRow = 37;
    if (row.value_or(UsualRow) > 0)
        animation = AnimationIdOf(static_cast<uint16_t>(row.value_or(UsualRow)));
}

void ExecuteCommandSetObjectActive(CGameObject* object, bool active, std::optional<int32_t> coming,
                                   std::optional<int32_t> going, std::optional<int32_t> crust,
                                   std::optional<int32_t> crustMilliseconds) {
    // The area lives and goes with the campaign's visit to it.
    if (!object || object->AsCPlayerCreature() || object->AsCArea())
        return;
    CCreature* creature = object->AsCCreature();
    // Who is still leaving goes at once, and comes back.
    if (active && creature && creature->m_fDeactivateTimer > 0)
        creature->FinishDeactivation();
    if (active ? object->IsActive() : !object->IsUpdateable())
        return;
    if (creature) {
        if (active)
            ChooseAnimation(creature->m_nActivateAnimation, coming);
        ChooseAnimation(creature->m_nDeactivateAnimation, going);
    }
    if (!active) {
        object->Deactivate(0);
        return;
    }
    object->Activate();
    if (crust > 0)
        CCrustEffect::Create(*crust, object->GetId(), EffectLodability::Exempt,
                             crustMilliseconds.value_or(CCrustEffect::DurationOfAnimation));
}

void ExecuteCommandSetObjectNoCollide(CGameObject* object, bool on) {
    if (!object)
        return;
    object->SetFlag(GameObjectFlag::NoCollision, on);
    if (CArtPlaceable* placeable = object->AsCArtPlaceable())
        placeable->PutPlayerBeside();
}

// --- Attaching

CZypObject* ModelOf(CGameObject* object) {
    return object && object->GetAnimBase() ? object->GetAnimBase()->GetModel() : nullptr;
}

bool ExecuteCommandAttachObjectToObject(CGameObject* attached, CGameObject* holder,
                                        const CExoString& partName) {
    if (!ModelOf(attached) || !ModelOf(holder) || attached == holder || !ActiveArea())
        return false;
    if (ActiveArea()->AttachObject(attached->GetId(), holder->GetId(), partName))
        return true;
    CExoDebug::Warning(__LINE__, __FILE__, "Not a valid partname!");
    return false;
}

void ExecuteCommandDetachObject(CGameObject* object) {
    if (CZypObject* model = ModelOf(object))
        model->AttachToObject(nullptr, nullptr, AttachKind::Plain, AttachFlag::All);
}

// --- Factions

void JoinFaction(const CommandCall& call, CGameObject_AI* ai, int faction) {
    constexpr const char* ScriptThatChangesNone = "J03_EUD_FOXSPRT";
    if (!ai || ai->m_pObject->AsCPlayerCreature() ||
        call.ScriptName().Find(CExoString(ScriptThatChangesNone)) >= 0)
        return;
    ai->UpdateObjectState(ai->m_nFaction, faction);
    ai->m_nFaction = faction;
    ReconsiderFights(ai->m_pObject->GetId());
}

void ExecuteCommandChangeFactionToThatOf(CommandCall& call, CGameObject_AI* ai, CGameObject_AI* member) {
    if (member)
        JoinFaction(call, ai, member->m_nFaction);
}

void ExecuteCommandChangeFaction(CommandCall& call, CGameObject_AI* ai, int32_t number) {
    if (const int faction = static_cast<uint16_t>(number); faction > Faction::Player && faction < Faction::Count)
        JoinFaction(call, ai, faction);
}

int32_t ExecuteCommandGetFaction(CGameObject_AI* ai) {
    return ai ? ai->m_nFaction : 0;
}

int32_t ExecuteCommandGetStandardFaction(CGameObject_AI* ai) {
    const int32_t faction = ExecuteCommandGetFaction(ai);
    return faction >= 0 && faction < Faction::Count ? faction : -1;
}

void ExecuteCommandSetFactionReputation(int32_t faction, int32_t toward, int32_t reputation) {
    g_pRules->m_factions.SetReputation(static_cast<unsigned>(faction), static_cast<unsigned>(toward),
                                       static_cast<signed char>(reputation));
    ReconsiderFights();
}

// --- The grid

void ExecuteCommandDisableHexgrid(CCreature* creature, bool disable) {
    if (creature)
        creature->m_bHexGrid = !disable;
}

int32_t ExecuteCommandToggleHexGridPatch(CArtPlaceable* placeable, int32_t on) {
    return placeable ? placeable->ToggleHexGridPatch(on) : 0;
}

} // namespace

void AddObjectCommands(CommandTable& table) {
    table.Add(200, ExecuteCommandGetObjectByTag);
    table.Add(227, ExecuteCommandGetNearestObject);
    table.Add(228, ExecuteCommandGetNearestObjectToLocation);
    table.Add(128, ExecuteCommandGetObjectInShape<Walk::First>);
    table.Add(129, ExecuteCommandGetObjectInShape<Walk::Next>);
    table.Add(262, ExecuteCommandGetInObject<Walk::First>);
    table.Add(263, ExecuteCommandGetInObject<Walk::Next>);
    table.Add(106, ExecuteCommandGetObjectType);
    table.Add(168, ExecuteCommandGetTag);
    table.Add(207, ExecuteCommandGetObjectScript);
    table.Add(755, ExecuteCommandGetObjectActive);

    table.Add(243, ExecuteCommandCreateObject);
    table.Add(241, ExecuteCommandDestroyObject);
    table.Add(149, ExecuteCommandCreateGroundPile);
    table.Add(756, ExecuteCommandSetObjectActive);
    table.Add(287, ExecuteCommandSetObjectNoCollide);
    table.Add(1030, ExecuteCommandAttachObjectToObject);
    table.Add(1031, ExecuteCommandDetachObject);

    table.Add(173, ExecuteCommandChangeFactionToThatOf);
    table.Add(412, ExecuteCommandChangeFaction);
    table.Add(712, ExecuteCommandGetFaction);
    table.Add(713, ExecuteCommandGetStandardFaction);
    table.Add(775, ExecuteCommandSetFactionReputation);

    table.Add(150, ExecuteCommandDisableHexgrid);
    table.Add(288, ExecuteCommandToggleHexGridPatch);
}
