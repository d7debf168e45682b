#pragma once

// A room: a static piece of the world, made of the model of the same name.
//
// A room belongs to its scene and lives as long as that. While it is loaded it holds the parts of its model
// in world placement, and objects for the pieces of the model that must animate.

#include "core/base/List.h"
#include "core/base/SafePointer.h"
#include "core/base/TightList.h"
#include "core/math/Quaternion.h"

#include <cstdint>
#include <string>

class CZypObject;
class CZypTriangleBin;
class Model;
class Part;
class PartCloth;
class PartEmitter;
class PartLight;
class PartTrigger;
class PartTriMesh;

// The static content of a room. The triggers belong to the game, and unloading deletes everything else.
class SceneNode {
public:
    List<PartTriMesh*> m_meshes;
    List<PartEmitter*> m_emitters;
    List<PartLight*> m_lights;
    List<PartCloth*> m_cloths;
    List<PartTrigger*> m_triggers;
    List<CZypTriangleBin*> m_grassBins;
    Part* m_pWalkMesh = nullptr;
};

enum class RoomLoadState : uint8_t { Unloaded = 0, Loaded = 1, ReadingImage = 3 };

class CZypRoom : public SceneNode {
public:
    static constexpr size_t MaxNameLength = 63;

    explicit CZypRoom(const char* name);
    ~CZypRoom();
    CZypRoom(const CZypRoom&) = delete;
    CZypRoom& operator=(const CZypRoom&) = delete;

    // The room objects: first those without shadows, then those with. One that was deleted is null.
    int RoomGobCount() const;
    CZypObject* GetRoomGob(int index) const;

    // Asks every room object, and answers 1 when none refused.
    int PlayAnimation(const char* name, float speed, int flags, float startTime, float transitionTime);

    bool HasRoomGob(const CZypObject* object) const;

    // Whether the box holds the point, seen from above. Its edges count.
    bool ContainsPoint(const Vector& point) const;

    std::string ResourceImageName() const { return m_name + "-a"; }

    std::string m_name;
    Vector m_vPosition{};
    Quaternion m_qOrientation;
    Vector m_vMin{}; // The box of the walk mesh in the world, known from the first load on.
    Vector m_vMax{};

    TightList<CZypRoom*> m_visibleRooms;
    TightList<CZypRoom*> m_walkableRooms;

    // The room owns these objects. Anybody can find them by name, and one that was deleted reads null.
    using Objects = TightList<SafePointer<CZypObject>>;
    static void DeleteObjects(const Objects& objects);
    Objects m_referenceObjects;
    Objects m_shadowedObjects;
    Objects m_nonShadowedObjects;

    RoomLoadState m_loadState = RoomLoadState::Unloaded;
    void (*m_pLoadStateCallback)(CZypRoom*) = nullptr; // Called after every change of the state.
    bool m_bAlwaysLoaded = false;
    bool m_bLocal = false; // The frame draws it.

    Model* m_pModel = nullptr; // A loaded room holds one reference on it.
    bool m_bImageKept = false; // Unloading left the resource image open, because others still used the model.
};
