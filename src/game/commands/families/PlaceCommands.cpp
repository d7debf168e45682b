// Where objects stand and how they face, locations, and the switches for orders and for the plot.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/commands/ScriptValues.h"
#include "game/commands/families/Families.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"

namespace {

// Gives null both for a null object and for one that has no positional part, so a single test
// covers the two cases.
CGameObject_Positional* PlaceOf(CGameObject* object) {
    return object ? object->GetCGameObject_Positional() : nullptr;
}

bool ExecuteCommandGetObjectValid(CGameObject* object) {
    return object != nullptr;
}

const CGameObject* ExecuteCommandGetArea(CGameObject* object) {
    if (!object)
        return nullptr;
    // An object that doesn't count as valid can still be an area, which then answers with itself;
    // anything else of that kind gives null.
    return object->GetIsObjectValid() ? object->GetArea() : object->AsCArea();
}

Vector ExecuteCommandGetPosition(CGameObject* object) {
    return PlaceOf(object) ? object->GetPosition() : Vector{};
}

bool ExecuteCommandSetPosition(CGameObject* object, Vector position) {
    // The squared length is infinite or not a number as soon as one coordinate is, so one test
    // covers all three. Coordinates so large that their squares overflow are refused too.
    if (PlaceOf(object) && std::isfinite(magnitudesqr(position)))
        object->SetPositionFar(position, 1);
    // The result tells whether there was an object, not whether it moved: it is also true when the
    // position was refused.
    return object != nullptr;
}

// From 0 to 360.
float ExecuteCommandGetFacing(CGameObject* object) {
    // No facing is negative, so -1 can stand for an object without a place.
    if (!PlaceOf(object))
        return -1;
    const float facing = FacingOfDirection(object->GetOrientation());
    // A direction of -90 becomes 270. The remainder matters for tiny negative angles: -0.000001 +
    // 360 rounds to 360 as a float, and fmod makes that 0.
    return facing < 0 ? std::fmod(facing + 360, 360.0f) : facing;
}

void Turn(CommandCall& call, CGameObject* object, Vector direction, bool gradually, TurnDirection turn) {
    constexpr float LargestUnanimatedTurn = 15;
    // Without a caller nothing turns, even if the script named a target.
    if (!call.HasSelf() || !PlaceOf(object))
        return;
    direction.Normalize();
    // A creature with a body can turn over time and by a chosen side. Everything else takes the
    // direction at once, and gradually and turn have no effect on it.
    if (CCreature* creature = object->AsCCreature(); creature && creature->GetBodyModel()) {
        // The creature's flag has the opposite sense, hence the negation.
        creature->SetOrientation(direction, !gradually, turn, LargestUnanimatedTurn);
        // The empty id ends a lock on some object, as the script's direction now decides.
        creature->m_pAI->SetLockOrientationToObject({});
    } else {
        PlaceOf(object)->SetOrientation(direction);
    }
}

void ExecuteCommandSetFacing(CommandCall& call, float facing, std::optional<bool> gradually,
                             std::optional<CGameObject*> target, std::optional<TurnDirection> turn) {
    // An omitted target means the caller. A target that was given but is null stays null, and Turn
    // then does nothing.
    Turn(call, target.value_or(call.Self()), DirectionOfFacing(facing), gradually.value_or(false),
         turn.value_or(TurnDirection::Shortest));
}

void ExecuteCommandSetFacingPoint(CommandCall& call, Vector point, std::optional<bool> gradually,
                                  std::optional<CGameObject*> target, std::optional<TurnDirection> turn) {
    CGameObject* object = target.value_or(call.Self());
    Vector direction = point - ExecuteCommandGetPosition(object);
    // Only the heading on the ground counts: from (3, 0, 0) to the point (3, 4, 10) leaves (0, 4,
    // 0), which Turn normalizes to (0, 1, 0).
    direction.z = 0;
    // A point at the object, or straight above or below it, leaves no direction to normalize, so
    // the object keeps its facing.
    if (direction != Vector{})
        Turn(call, object, direction, gradually.value_or(false), turn.value_or(TurnDirection::Shortest));
}

CScriptLocation ExecuteCommandGetLocation(CGameObject* object) {
    return PlaceOf(object) ? object->GetScriptLocation() : CScriptLocation();
}

CScriptLocation ExecuteCommandLocation(CObjectId area, Vector position, float facing) {
    // The area's id is stored as given, without looking the area up.
    return {.m_vPosition = position, .m_vOrientation = normalize(DirectionOfFacing(facing)), .m_oidArea = area};
}

Vector ExecuteCommandLocationAccessPosition(const CScriptLocation& location) {
    return location.m_vPosition;
}

float ExecuteCommandLocationAccessFacing(const CScriptLocation& location) {
    // The angle is returned as it comes: a direction that yields -90 stays -90 here, whereas
    // GetFacing would give 270.
    return FacingOfDirection(location.m_vOrientation);
}

float ExecuteCommandGetDistanceBetween(CGameObject* first, CGameObject* second) {
    // Areas aren't compared here, and a missing object gives 0, just as two objects on the same
    // spot do.
    return PlaceOf(first) && PlaceOf(second) ? magnitude(first->GetPosition() - second->GetPosition()) : 0;
}

float ExecuteCommandGetDistanceBetweenLocations(const CScriptLocation& first, const CScriptLocation& second) {
    return magnitude(first.m_vPosition - second.m_vPosition);
}

float ExecuteCommandGetDistanceToObject(CommandCall& call, CGameObject* target) {
    CGameObject* self = call.Self();
    // Positions are compared only within one area. Otherwise the answer is -1, which no real
    // distance can be.
    const bool comparable = PlaceOf(self) && PlaceOf(target) && self->GetArea() == target->GetArea();
    return comparable ? ExecuteCommandGetDistanceBetween(self, target) : -1;
}

bool ExecuteCommandGetCommandable(CGameObject_AI* ai) {
    return ai && ai->m_bCommandable;
}

void ExecuteCommandSetCommandable(bool commandable, CGameObject_AI* ai) {
    if (ai)
        ai->m_bCommandable = commandable;
}

bool ExecuteCommandGetPlotFlag(CGameObject_AI* ai) {
    return ai && ai->m_pObject->HasFlag(GameObjectFlag::Plot);
}

void ExecuteCommandSetPlotFlag(CGameObject_AI* ai, bool plot) {
    if (ai)
        ai->m_pObject->SetFlag(GameObjectFlag::Plot, plot);
}

} // namespace

// The number is what ties a script's call to its function, so changing one would send the calls of
// existing scripts elsewhere.
void AddPlaceCommands(CommandTable& table) {
    table.Add(42, ExecuteCommandGetObjectValid);
    table.Add(24, ExecuteCommandGetArea);
    table.Add(27, ExecuteCommandGetPosition);
    table.Add(766, ExecuteCommandSetPosition);
    table.Add(28, ExecuteCommandGetFacing);
    table.Add(10, ExecuteCommandSetFacing);
    table.Add(143, ExecuteCommandSetFacingPoint);

    table.Add(213, ExecuteCommandGetLocation);
    table.Add(215, ExecuteCommandLocation);
    table.Add(223, ExecuteCommandLocationAccessPosition);
    table.Add(225, ExecuteCommandLocationAccessFacing);
    table.Add(151, ExecuteCommandGetDistanceBetween);
    table.Add(298, ExecuteCommandGetDistanceBetweenLocations);
    table.Add(41, ExecuteCommandGetDistanceToObject);

    table.Add(163, ExecuteCommandGetCommandable);
    table.Add(162, ExecuteCommandSetCommandable);
    table.Add(455, ExecuteCommandGetPlotFlag);
    table.Add(456, ExecuteCommandSetPlotFlag);
}
