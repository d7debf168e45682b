/*
 * Holds an object's place and direction together with the previous ones. The setters move the
 * present value into the last one as they store the new, while Load sets both alike, so that a
 * loaded object doesn't seem to have just moved.
 */
#include "game/world/aspects/CGameObject_Positional.h"

#include "core/base/CExoDebug.h"
#include "game/world/CArea.h"
#include "game/world/SavedFields.h"

namespace {

using AxisLabels = std::array<const char*, 3>;
constexpr AxisLabels PositionLabels{"PositionX", "PositionY", "PositionZ"};
constexpr AxisLabels OrientationLabels{"OrientationX", "OrientationY", "OrientationZ"};

// Zeros are written too, since a missing field leaves a value as it is.
void WriteVector(SavedFields& fields, const AxisLabels& labels, const Vector& value) {
    fields.WriteAlways(labels[0], value.x);
    fields.WriteAlways(labels[1], value.y);
    fields.WriteAlways(labels[2], value.z);
}

// A missing axis takes its present value on its own, but the check is on the whole: one axis
// outside the world rejects all three.
Vector ReadVector(const SavedFields& fields, const AxisLabels& labels, const Vector& present) {
    const Vector value{fields.Value(labels[0], present.x), fields.Value(labels[1], present.y),
                       fields.Value(labels[2], present.z)};
    return IsInWorld(value) ? value : present;
}

} // namespace

void CGameObject_Positional::SetPosition(const Vector& position) {
    m_vLastPosition = std::exchange(m_vPosition, position);
}

// Only z can change. The result goes through SetPosition, so the last position is kept here as
// well.
void CGameObject_Positional::SetPositionWithHeightCheck(const Vector& position, const CArea* area) {
    const float height = area ? area->ComputeHeight(position) : NoHeight;
    SetPosition({position.x, position.y, height == NoHeight ? position.z : height});
}

void CGameObject_Positional::SetOrientation(const Vector& orientation) {
    if (IsNan(orientation))
        CExoDebug::Assert(__LINE__, __FILE__, "vOrient == Nan passed into CCreature::SetOrientation");
    // The test is repeated because execution may go on after the assertion.
    m_vLastOrientation = std::exchange(m_vOrientation, IsNan(orientation) ? North : orientation);
}

Quaternion CGameObject_Positional::GetQuaternion() const {
    // The sign makes a turn to the left positive: North (0, 1) gives 0, (1, 0) gives -90 degrees
    // and (-1, 0) gives 90. The z of the orientation plays no part.
    return {zaxis, std::atan2(-m_vOrientation.x, m_vOrientation.y)};
}

void CGameObject_Positional::Save(SavedFields& fields) const {
    WriteVector(fields, PositionLabels, m_vPosition);
    WriteVector(fields, OrientationLabels, m_vOrientation);
}

void CGameObject_Positional::Load(const SavedFields& fields) {
    m_vPosition = m_vLastPosition = ReadVector(fields, PositionLabels, m_vPosition);
    const Vector orientation = ReadVector(fields, OrientationLabels, m_vOrientation);
    // A vector of zeros has no direction, so it becomes North.
    m_vOrientation = m_vLastOrientation = orientation == Vector{} ? North : orientation;
}
