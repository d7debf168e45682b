#pragma once

// Where a game object stands and which way it faces, now and before its last move.

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"

class CArea;
class SavedFields;

class CGameObject_Positional {
public:
    // The way that an object faces when it isn't turned.
    static constexpr Vector North{0, 1, 0};

    void SetPosition(const Vector& position);
    // Puts the position on the area's ground. Where there is none, or no area, it keeps its own height.
    void SetPositionWithHeightCheck(const Vector& position, const CArea* area);
    // A direction that isn't a number asserts, and becomes North.
    void SetOrientation(const Vector& orientation);
    // The turn about the vertical that takes North to the orientation.
    Quaternion GetQuaternion() const;

    void Save(SavedFields& fields) const;
    // What the fields lack stays as it is.
    void Load(const SavedFields& fields);

    Vector m_vPosition{};
    Vector m_vOrientation = North;
    Vector m_vLastPosition{};
    Vector m_vLastOrientation = North;
};
