#pragma once

// The walk mesh of a room.

#include "game/world/ground/CCollisionMesh.h"

class CZypRoom;

class CRoomSurfaceMesh : public CCollisionMesh {
public:
    // A mesh that has no triangles from a file copies those of the engine room's model, which must be loaded.
    // The copy stays when the engine unloads the room.
    void SetZypRoom(const CZypRoom* room);

    // The triangle under the point, walkable if there is such a one. -1 when there is none.
    int FindTriangle(const Vector& point) const;
    // The row of that triangle in the table of surface materials, or 0.
    int GetSurfaceMaterial(const Vector& point) const;
};
