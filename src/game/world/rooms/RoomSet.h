#pragma once

// The rooms of one layout in one scene, and all that can be asked of them without a game object: the room
// under a point, heights, walls and lines of sight. An area, the minigame and a GUI scene each hold one.
//
// The table of surface materials must be loaded first (SurfaceMaterials.h). The scene keeps the engine's
// rooms for good, so each set needs a scene of its own, which it must not outlive. Main thread only.

#include "game/world/ground/CWalkHitInfo.h"
#include "game/world/rooms/CRoom.h"

#include <memory>
#include <optional>
#include <vector>

class CExoString;
class Scene;

class RoomSet {
public:
    static constexpr int NoRoom = -1;

    // --- Loading and showing (RoomSet.cpp).

    // Reads the layout, its art settings, walk meshes and visibility graph, and spawns the rooms. Null when
    // the layout is missing, damaged or has no rooms.
    static std::unique_ptr<RoomSet> Load(const CExoString& layout, CZypScene& scene);

    // Loads every room's model now, rather than when it comes into sight. False when one is missing.
    bool LoadModels();
    bool HasArtSettings() const { return m_bHasArtSettings; }

    int GetRoomCount() const { return static_cast<int>(m_rooms.size()); }
    // Both give null when there is no such room.
    CRoom* GetRoomAt(int index) const;
    CRoom* FindRoom(const CResRef& name) const;

    // Makes the room the current one, from which the scene is seen, and puts its settings into effect. The
    // last two arguments are those of CRoom::SetRoomSettings. Entering the current room again restores its
    // settings.
    void EnterRoom(CRoom& room, IRoomSettingsReader& reader, int blend, int keepOcean);
    CRoom* GetCurrentRoom() const { return m_pCurrentRoom; }
    // Whichever room is entered next then gets all its settings anew.
    void ForgetCurrentRoom() { m_pCurrentRoom = nullptr; }

    // A cut-scene saves which rooms are visible from which, shows or hides some, and restores them.
    // Saving gives 0 without a current room or when it was done already. Restoring gives 0 when it wasn't
    // done.
    int SaveVisibilityGraph();
    int RestoreVisibilityGraph();
    // Both give 1 when there is such a room.
    int PreloadRoom(const CResRef& name) { return ShowRoom(name, true); }
    int UnloadRoom(const CResRef& name) { return ShowRoom(name, false); }

    // --- The ground (RoomSet_Ground.cpp). Where floors lie above each other, the point's z chooses among
    // them.

    // The room with walkable ground under the point, else one with any face there, else null. `hit` may be
    // null. The `likely` room wins where two meet, so that a body on a threshold doesn't change rooms back
    // and forth.
    CRoom* GetRoom(const Vector& point, CRoomSurfaceMeshHitInfo* hit = nullptr,
                   CRoom* likely = nullptr) const;
    int GetRoomIndex(const Vector& point) const;
    // NoHeight where there is no ground. With neither `walkable` nor `drivable`, every face is ground.
    float ComputeHeight(const Vector& point, int walkable, int drivable) const;
    // The same for faces with one of these SurfaceFlag bits.
    std::optional<float> FindHeight(const Vector& point, int flags) const;

    // Whether an upright body of that radius and height can move along the ground in a straight line. Where
    // the ground ends without a wall, its centre may not pass the border. `hit` may be null.
    LineResult TestWalls(const Vector& from, const Vector& to, float radius, float height,
                         CWalkHitInfo* hit) const;
    // How far a body that stands at the point is from the nearest wall, up to `limit`.
    float DistanceToWall(const Vector& point, float limit, float height) const;

    // 1 when the segment crosses no face of any walk mesh. Otherwise `hit`, which may be null, gets the
    // first.
    int ClearLineOfSight(const Vector& from, const Vector& to, Vector* hit) const;
    // The rooms whose boxes the segment crosses, seen from above.
    std::vector<CRoom*> GetListOfIntersectingRooms(const Vector& from, const Vector& to) const;

    // The box around all ground and walls. False when there are none.
    bool GetBounds(Vector& min, Vector& max) const;

private:
    struct Ground {
        CRoom* room = nullptr;
        CRoomSurfaceMeshHitInfo hit;
    };

    struct SavedVisibility {
        CZypRoom* room;
        std::vector<CZypRoom*> visible;
    };

    explicit RoomSet(Scene& scene)
        : m_scene(scene) {}

    CRoom& AddRoom(const CResRef& name, const Vector& position);
    void FindCompanion(CRoom& room) const;
    void CompleteWalkMesh(CRoom& room);
    int ShowRoom(const CResRef& name, bool visible);

    Ground FindGround(const Vector& point, int flags) const;
    bool SweepCircle(const Vector& from, const Vector& to, float radius, float height,
                     CWalkHitInfo& hit) const;
    void FindEndOfGround(Vector inside, Vector outside, int flags, CWalkHitInfo& hit) const;

    Scene& m_scene;
    std::vector<std::unique_ptr<CRoom>> m_rooms;
    std::vector<CRoom*> m_roomsWithGround;
    CRoom* m_pCurrentRoom = nullptr;
    bool m_bHasArtSettings = false;
    std::vector<SavedVisibility> m_savedVisibility; // empty while nothing is saved
};
