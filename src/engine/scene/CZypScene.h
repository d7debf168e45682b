#pragma once

// A rendered world as the game sees it: rooms, objects, fog, ocean and speeds.
//
// The game makes a scene with NewCZypScene and deletes it when it likes, also from a callback or between two
// stages of a frame. A scene owns its rooms. Its objects and cameras belong to whoever made them, and only
// leave the scene when it dies. A scene is drawn through a camera (CZypCamera.h). Names ignore case.

#include "core/base/SafePointer.h"
#include "core/math/Quaternion.h"
#include "core/math/Vector.h"

class CBaseMaterial;
class CHitInfo;
class CZypObject;
class CZypRenderOptions;
class CZypRoom;

// How a room can be related to the current one. The engine itself asks only for the last.
enum RoomAdjacencyType : int {
    RoomAdjacency_Current = 0,
    RoomAdjacency_Visible = 1,
    RoomAdjacency_Walkable = 2,
    RoomAdjacency_VisibleFromWalkable = 3,
};

// The bits of `which` in SetSceneSpeed and MultiplySceneSpeed.
enum SceneSpeedKind : int { SceneSpeed_Objects = 1, SceneSpeed_Environment = 2, SceneSpeed_Both = 3 };

// What Scene::HitCheck answers.
enum SceneHit : int { SceneHit_Nothing = 0, SceneHit_Static = 1, SceneHit_Object = 2 };

// The stages of a frame. The game updates the world between the last two.
enum RenderStageId : int { RenderStage_Counters = 0, RenderStage_Static = 1, RenderStage_Dynamic = 2 };

class CZypScene : public SafePointerList<CZypScene> {
public:
    virtual ~CZypScene() = default;

    virtual CZypRenderOptions* GetRenderOptions() = 0;

    // Objects.
    virtual CZypObject* GetObjectA(const char* name) = 0;
    virtual int GetObjectCount() = 0;
    virtual void SetObjectScale(CZypObject* object, float scale) = 0;
    virtual float GetObjectScale(CZypObject* object) = 0;
    virtual void EnableDesignerCutScene(bool on) = 0;
    virtual CZypObject* GetClosestVisibleObjectToObject(CZypObject* target) = 0;

    // The frame. The camera calls the first three.
    virtual void Render() = 0;
    virtual void RenderStage(int stage) = 0;
    virtual void FinishMultistageRender(int stage) = 0;
    virtual void AnimateCameras(float dt) = 0;
    virtual void Animate(float dt, bool animateCameras) = 0;
    virtual void EnableAnimations() = 0;
    virtual void DisableAnimations() = 0;
    virtual bool IsAnimating() = 0;

    // The point around which lights and shadows are chosen.
    virtual void SetSceneFocus(Vector focus) = 0;

    // Answers a SceneHit. The record keeps its earlier result when nothing is hit, and an object that is hit
    // counts before any room, however near that is. `hitPoint` and `info` may be null.
    virtual int HitCheck(Vector start, Vector end, Vector* hitPoint, CHitInfo* info) = 0;

    // Fog.
    virtual void SetFog(int on) = 0;
    virtual Vector GetFogColor() = 0;
    virtual void SetFogColor(const Vector& color) = 0;
    virtual void GetFogRange(float& start, float& end) = 0;
    virtual void SetFogRange(float start, float end) = 0;

    // The mode is shared by all scenes. Only 1, 2 and 4 are accepted, and only 1 counts as enabled.
    virtual int SetGeomFadeProperties(int mode) = 0;
    virtual bool IsGeomFadeEnabled() = 0;

    // Rooms. Spawning doesn't load them. SpawnRooms reads a layout with its visibility text, and answers how
    // many rooms the scene has then, or 0 without the layout.
    virtual int SpawnRooms(const char* name) = 0;
    virtual CZypRoom* SpawnRoom(const char* name, const Vector& position, const Quaternion& orientation) = 0;
    virtual CZypRoom* FindRoom(const char* name) = 0;
    virtual CZypRoom* GetRoom(int index) = 0;
    virtual int GetNumRooms() = 0;
    virtual void SetCurrentRoom(CZypRoom* room) = 0;
    virtual void SetCurrentRoom(int index) = 0;
    virtual bool GetIgnoreVisibilityGraph() = 0;
    virtual int EnableVisibilityGraph() = 0;
    virtual void DisableVisibilityGraph() = 0;
    virtual int SaveVisibility(const char* directory, const char* name) = 0;
    virtual int LoadVisibility(const char* name) = 0;
    virtual void AllowRoomLoading(bool allowed) = 0;
    virtual void SetNeedRoomType(RoomAdjacencyType type, bool needed) = 0;
    virtual bool GetNeedRoomType(RoomAdjacencyType type) = 0;

    // The ocean. Where there are four values, each belongs to one of its four waves.
    virtual void GetOceanWaveHeights(float& a, float& b, float& c, float& d) = 0;
    virtual void GetOceanWaveOffsets(float& a, float& b, float& c, float& d) = 0;
    virtual void GetOceanWaveFreqs(float& a, float& b, float& c, float& d) = 0;
    virtual void GetOceanWaveDirX(float& a, float& b, float& c, float& d) = 0;
    virtual void GetOceanWaveDirY(float& a, float& b, float& c, float& d) = 0;
    virtual void GetOceanClip(float& clipNear, float& clipFar) = 0;
    virtual float GetOceanPlaneHeight() = 0;
    virtual float GetOceanFresnel() = 0;
    virtual float GetOceanTiling() = 0;
    virtual void GetOceanBounds(Vector* min, Vector* max) = 0; // Either may be null.
    virtual void SetOceanWaveHeights(float a, float b, float c, float d) = 0;
    virtual void SetOceanWaveOffsets(float a, float b, float c, float d) = 0;
    virtual void SetOceanWaveFreqs(float a, float b, float c, float d) = 0;
    virtual void SetOceanWaveDirX(float a, float b, float c, float d) = 0;
    virtual void SetOceanWaveDirY(float a, float b, float c, float d) = 0;
    virtual void SetOceanClip(float clipNear, float clipFar) = 0;
    virtual void SetOceanPlaneHeight(float height) = 0;
    virtual void SetOceanFresnel(float fresnel) = 0;
    virtual void SetOceanMaterial(CBaseMaterial* material) = 0; // The scene owns it from then on.
    virtual void SetOceanTiling(float tiling) = 0;
    virtual void SetOceanBounds(const Vector& min, const Vector& max) = 0;

    // The scene speed is the base animation speed of objects; the environment speed drives wind, ocean and
    // procedural textures. `allObjects` also takes in the objects that are in no scene.
    virtual void SetSceneSpeed(float speed, int which, bool allObjects) = 0;
    virtual void MultiplySceneSpeed(float factor, int which, bool allObjects) = 0;
    virtual float GetSceneSpeed() = 0;
    virtual void SetEnvironmentSpeed(float speed) = 0;
    virtual float GetEnvironmentSpeed() = 0;
};

// A name that a scene or an object has already gets a number.
CZypScene* NewCZypScene(const char* name);
