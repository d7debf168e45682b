#pragma once

// Decides in every frame what a scene draws: it chooses and loads the rooms near the current one, culls
// against the camera's view volume and fills the render buckets. Each scene owns one.

#include "core/base/List.h"
#include "core/math/Plane.h"

#include <memory>

class CHitInfo;
class Gob;
class Part;
class PartCloth;
class PartEmitter;
class PartLight;
class Scene;
class SceneNode;

class SceneManager {
public:
    virtual ~SceneManager() = default;

    // ClearAll unloads the scene's rooms and forgets the scene.
    virtual void SetScene(Scene* scene) = 0;
    virtual void ClearAll() = 0;

    // The manager lists the emitters, lights and cloths of objects. Whoever changes the part tree of an
    // object in a scene calls RemoveGob before and AddGob after.
    virtual void AddGob(Gob* object) = 0;
    virtual void RemoveGob(Gob* object) = 0;

    // A trigger joins every room whose box holds its centre. Other parts are ignored.
    virtual void AddStaticPart(Part* part) = 0;
    virtual void RemoveStaticPart(Part* part) = 0;

    // The steps of a frame. `node` is the current room or null, and the planes are the view volume.
    virtual void SetupLocalNodes(SceneNode* node) = 0;
    virtual void SetupLocalParts(const List<Plane>& planes) = 0;
    virtual void SetupLocalStaticParts(const List<Plane>& planes) = 0;
    virtual void SetupLocalDynamicParts(const List<Plane>& planes) = 0;

    // "Dynamic" parts are those of objects; "all" puts those of the rooms before them.
    virtual void GetAllEmitters(List<PartEmitter*>& emitters) = 0;
    virtual void GetDynamicEmitters(List<PartEmitter*>& emitters) = 0;
    virtual void GetAllLights(List<PartLight*>& lights) = 0;
    virtual void GetDynamicLights(List<PartLight*>& lights) = 0;
    virtual void GetAllCloths(List<PartCloth*>& cloths) = 0;
    virtual void GetDynamicCloths(List<PartCloth*>& cloths) = 0;

    // Tests walk meshes and triggers. The first room that is hit counts, even when a later one is nearer.
    virtual int StaticGeometryHitCheck(const Vector& start, const Vector& end, SceneNode** node,
                                       Vector* hitPoint, CHitInfo& info) = 0;

    // Without node culling every room is drawn.
    virtual bool GetNodeCullingEnabled() = 0;
    virtual void SetNodeCullingEnabled(bool enabled) = 0;
};

std::unique_ptr<SceneManager> CreateSceneManager();

// Makes the next frame choose its rooms again, although the current room is the same.
void ZypForceLoadedRoomsUpdate();

// Builds the grass of the bins that the latest frame chose.
void ZypProcessActiveBins();
