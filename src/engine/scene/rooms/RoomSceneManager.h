#pragma once

// The scene manager for a world of rooms.
//
// The local rooms are the current one and those visible from it: they are loaded at once and drawn. The
// neighbours are what comes into sight after the next step, and are read in the background. A room that is
// neither any more is unloaded. Loading a room and marking an object as in view run the game's callbacks,
// which may delete the scene and this manager with it.

#include "engine/scene/SceneManager.h"

class CZypRoom;
class CZypTriangleBin;
class PartTrigger;
class PartTriMesh;

class RoomSceneManager final : public SceneManager {
public:
    ~RoomSceneManager() override;

    // What the scene holds (RoomSceneManager.cpp).
    void SetScene(Scene* scene) override;
    void ClearAll() override;
    void AddGob(Gob* object) override;
    void RemoveGob(Gob* object) override;
    void AddStaticPart(Part* part) override;
    void RemoveStaticPart(Part* part) override;
    void GetAllEmitters(List<PartEmitter*>& emitters) override;
    void GetAllLights(List<PartLight*>& lights) override;
    void GetAllCloths(List<PartCloth*>& cloths) override;
    void GetDynamicEmitters(List<PartEmitter*>& emitters) override { emitters = m_dynamicEmitters; }
    void GetDynamicLights(List<PartLight*>& lights) override { lights = m_dynamicLights; }
    void GetDynamicCloths(List<PartCloth*>& cloths) override { cloths = m_dynamicCloths; }
    int StaticGeometryHitCheck(const Vector& start, const Vector& end, SceneNode** node, Vector* hitPoint,
                               CHitInfo& info) override;

    // The choice of rooms (RoomSceneManager_Rooms.cpp).
    void SetupLocalNodes(SceneNode* node) override;
    bool GetNodeCullingEnabled() override { return m_bNodeCulling; }
    void SetNodeCullingEnabled(bool enabled) override { m_bNodeCulling = enabled; }

    // Filling the buckets (RoomSceneManager_Buckets.cpp).
    void SetupLocalParts(const List<Plane>& planes) override;
    void SetupLocalStaticParts(const List<Plane>& planes) override;
    void SetupLocalDynamicParts(const List<Plane>& planes) override;

private:
    using Rooms = List<CZypRoom*>;

    void AddSpecialDynamicPart(Part* part);
    void RemoveSpecialDynamicPart(Part* part);

    // Those that answer a bool give false when a callback has deleted the scene.
    bool IsChoiceStale(const CZypRoom* current) const;
    bool ChooseRooms(CZypRoom* current);
    bool SwitchRooms(const Rooms& local, const Rooms& neighbours);
    Rooms FindNeighbours(const CZypRoom* current, const Rooms& local) const;
    void PreloadNeighbours();

    bool IsInLocalRoom(const Vector& point) const;
    bool GobInLocalRoom(Gob* object) const;
    bool RoomGobInLocalRoom(const Gob* object) const;
    bool PartInLocalRoom(const Part* part) const;
    bool ClothInLocalRoom(const PartCloth* cloth) const;

    void ProcessLocalRoom(const CZypRoom& room, const List<Plane>& planes);
    void ProcessDynamicLights();
    void ProcessDynamicGob(Gob* object, int list, const List<Plane>& planes);
    void ProcessLocalGob(Gob* object, int list, const List<Plane>& planes);
    void ProcessLocalEmitter(PartEmitter* emitter, const List<Plane>& planes);
    void ProcessGlobalCloth(PartCloth* cloth, const List<Plane>& planes);

    static constexpr int32_t NoCountdown = -1;
    static inline const Rooms cm_lstRoomsEmpty;

    Scene* m_pScene = nullptr;
    const CZypRoom* m_pCurrentNode = nullptr;
    const Rooms* m_pRooms = &cm_lstRoomsEmpty;
    Rooms m_localRooms;
    Rooms m_neighbourRooms;
    List<PartLight*> m_dynamicLights;
    List<PartEmitter*> m_dynamicEmitters;
    List<PartCloth*> m_dynamicCloths;
    bool m_bNodeCulling = true;
    int32_t m_nLoadCountdown = NoCountdown; // The frames until the neighbours are looked at again.
};

// Tests the room's walk mesh and then its triggers, but none of its meshes. 1 for a hit.
int HitPartOnSceneNode(SceneNode* node, Vector start, Vector end, Vector& hitPoint, CHitInfo& info);
