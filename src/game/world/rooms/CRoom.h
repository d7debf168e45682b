#pragma once

// One room of a layout as the game sees it: its walk mesh, its settings, and the engine's room that draws it.
//
// Rooms belong to a RoomSet, which also answers the questions that reach over several rooms. The walk mesh
// stays in memory while the engine loads and unloads the room's model.

#include "game/cameras/CCameraParameters.h"
#include "game/world/ground/CRoomSurfaceMesh.h"
#include "game/world/rooms/RoomSettings.h"

class CInterpManager;
class CZypRoom;
class IRoomSettingsReader;

class CRoom {
public:
    CRoom(const CResRef& name, const Vector& position)
        : m_name(name)
        , m_vPosition(position) {}
    ~CRoom() { RemoveAmp(); }
    CRoom(const CRoom&) = delete;
    CRoom& operator=(const CRoom&) = delete;

    // --- Loading.

    // 0 when the room has no usable walk mesh file.
    int LoadWalkMesh();
    void TransformToWorld() { m_surfaceMesh.TransformToWorld({m_vPosition, {}}); }
    // The engine room belongs to the scene, which loads its model when it comes into sight.
    void SpawnRoom(const CResRef& model, const Vector& position, CZypScene* scene);

    // A room whose name ends in "_" stays in memory with its area. It is a backdrop, or holds the walk mesh
    // of the room whose name it contains. It is its own companion and takes no part in walk tests.
    bool IsResident() const;

    // --- Settings.

    // Makes this room's settings those of the reader's scene and camera. With `blend`, fog, bloom and view
    // angle fade over from the previous room, if the reader allows it. After a script has switched the sea on
    // or off, the caller sets `keepOcean`.
    void SetRoomSettings(IRoomSettingsReader* reader, CRoom* previous, int blend, int keepOcean);

    // --- The ground. `walkable` and `drivable` choose the faces that count; with neither, all do.

    // NoHeight where there is no such face.
    float ComputeHeight(const Vector& point, int walkable, int drivable) const;
    float ComputeHeight(float x, float y, float z) const { return ComputeHeight({x, y, z}, 1, 0); }
    // 1 when the segment crosses a face; `hit` then gets the first.
    int CheckAABBWalkable(const Vector& from, const Vector& to, CRoomSurfaceMeshHitInfo& hit, int walkable,
                          int drivable) const;
    int CheckAABBAll(const Vector& from, const Vector& to, CRoomSurfaceMeshHitInfo& hit) const;
    // 1 when a circle that moves along the segment meets no wall between the two heights. `hit` may be null.
    int NoNonWalkPolysOnRoom(const Vector& from, const Vector& to, float zLow, float zHigh, float radius,
                             CWalkHitInfo* hit) const;

    const CResRef m_name;
    const Vector m_vPosition;
    CZypRoom* m_pZypRoom = nullptr;
    CZypRoom* m_pCompanion = nullptr;
    CRoomSurfaceMesh m_surfaceMesh;
    RoomSettings m_settings;
    // Null when the art settings don't mention the room.
    std::unique_ptr<CCameraParameters> m_pCameraParameters;

private:
    void SetCamera(CZypCamera& camera, CInterpManager& fades, bool fade) const;
    void TakeOverAmp(CZypScene& scene, CRoom* previous, float seconds);
    void RemoveAmp();

    bool m_bShowsAmp = false; // The room's colour curves are on the stack of amp effects.
};
