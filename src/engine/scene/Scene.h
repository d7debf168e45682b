#pragma once

// The engine's side of a scene: its state, and the passes that make up a frame.
//
// Scene_Frame.cpp holds the order of a frame, and is the place to start reading. The passes need
// CurrentCamera. Any step that runs objects can reach the game's callbacks, which may delete the scene, so
// such steps look at a FrameWatch before they go on.

#include "core/base/List.h"
#include "core/base/TightList.h"
#include "engine/backend/ZyphraEnums.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/CZypScene.h"
#include "engine/scene/Ocean.h"
#include "engine/scene/RenderBuckets.h"
#include "engine/scene/grass/GrassGrid.h"

#include <array>
#include <initializer_list>
#include <memory>
#include <string>

class CZypTexture;
class LightManager;
class MdlNodeTriMesh;
class PartAABB;
class SceneManager;
class WindManager;

// The two object lists of a scene. Shadows fall on the objects of the first.
enum SceneObjectList : int { ObjectList_Shadowed = 0, ObjectList_Ordinary = 1, ObjectListCount };

class Scene final : public CZypScene {
public:
    explicit Scene(const char* name);
    ~Scene() override;
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    // Settings (Scene_Settings.cpp).
    CZypRenderOptions* GetRenderOptions() override { return &m_renderOptions; }
    void SetSceneFocus(Vector focus) override { m_vFocus = focus; }
    void EnableAnimations() override { m_bAnimating = true; }
    void DisableAnimations() override { m_bAnimating = false; }
    bool IsAnimating() override { return m_bAnimating; }
    void SetFog(int on) override { m_fog.on = on; }
    Vector GetFogColor() override { return m_fog.color; }
    void SetFogColor(const Vector& color) override { m_fog.color = color; }
    void GetFogRange(float& start, float& end) override;
    void SetFogRange(float start, float end) override;
    int SetGeomFadeProperties(int mode) override;
    bool IsGeomFadeEnabled() override;
    void GetOceanWaveHeights(float& a, float& b, float& c, float& d) override;
    void GetOceanWaveOffsets(float& a, float& b, float& c, float& d) override;
    void GetOceanWaveFreqs(float& a, float& b, float& c, float& d) override;
    void GetOceanWaveDirX(float& a, float& b, float& c, float& d) override;
    void GetOceanWaveDirY(float& a, float& b, float& c, float& d) override;
    void GetOceanClip(float& clipNear, float& clipFar) override;
    float GetOceanPlaneHeight() override { return m_ocean.planeHeight; }
    float GetOceanFresnel() override { return m_ocean.fresnel; }
    float GetOceanTiling() override { return m_ocean.tiling; }
    void GetOceanBounds(Vector* min, Vector* max) override;
    void SetOceanWaveHeights(float a, float b, float c, float d) override;
    void SetOceanWaveOffsets(float a, float b, float c, float d) override;
    void SetOceanWaveFreqs(float a, float b, float c, float d) override;
    void SetOceanWaveDirX(float a, float b, float c, float d) override;
    void SetOceanWaveDirY(float a, float b, float c, float d) override;
    void SetOceanClip(float clipNear, float clipFar) override;
    void SetOceanPlaneHeight(float height) override { m_ocean.planeHeight = height; }
    void SetOceanFresnel(float fresnel) override { m_ocean.fresnel = fresnel; }
    void SetOceanMaterial(CBaseMaterial* material) override;
    void SetOceanTiling(float tiling) override { m_ocean.tiling = tiling; }
    void SetOceanBounds(const Vector& min, const Vector& max) override;

    // Objects (Scene_Objects.cpp). Only Gob::SetScene calls ChildAdd and ChildRemove.
    void AddObject(CZypObject* object);
    void ChildAdd(Gob* object, int list, int flags);
    void ChildRemove(Gob* object);
    CZypObject* GetObjectA(const char* name) override;
    int GetObjectCount() override;
    void SetObjectScale(CZypObject* object, float scale) override;
    float GetObjectScale(CZypObject* object) override;
    void EnableDesignerCutScene(bool on) override;
    CZypObject* GetClosestVisibleObjectToObject(CZypObject* target) override;
    void AnimateCameras(float dt) override;
    void Animate(float dt, bool animateCameras) override;
    void SetSceneSpeed(float speed, int which, bool allObjects) override;
    void MultiplySceneSpeed(float factor, int which, bool allObjects) override;
    float GetSceneSpeed() override { return m_fSceneSpeed; }
    void SetEnvironmentSpeed(float speed) override { m_fEnvironmentSpeed = speed; }
    float GetEnvironmentSpeed() override { return m_fEnvironmentSpeed; }

    // Rooms (rooms/). Visibility and walkability go in one direction only.
    int SpawnRooms(const char* name) override;
    CZypRoom* SpawnRoom(const char* name, const Vector& position, const Quaternion& orientation) override;
    CZypRoom* FindRoom(const char* name) override;
    CZypRoom* GetRoom(int index) override;
    int GetNumRooms() override { return m_rooms.count; }
    void SetCurrentRoom(CZypRoom* room) override { m_pCurrentRoom = room; }
    void SetCurrentRoom(int index) override { m_pCurrentRoom = GetRoom(index); }
    bool GetIgnoreVisibilityGraph() override;
    int EnableVisibilityGraph() override;
    void DisableVisibilityGraph() override;
    int SaveVisibility(const char* directory, const char* name) override;
    int LoadVisibility(const char* name) override;
    void AllowRoomLoading(bool allowed) override { m_bRoomLoadingAllowed = allowed; }
    void SetNeedRoomType(RoomAdjacencyType type, bool needed) override;
    bool GetNeedRoomType(RoomAdjacencyType type) override;
    void SetVisibility(CZypRoom* room, CZypRoom* other, int on);
    void SetWalkability(CZypRoom* room, CZypRoom* other, int on);
    void ClearVisibility();
    void ClearWalkability();
    CZypRoom* LoadRoom(CZypRoom* room);  // Null when its model is missing, or its callback deleted the scene.
    void LoadRoomAsynch(CZypRoom* room); // Only starts to read its resource image.
    void UnloadRoom(CZypRoom* room);
    void AddFacesToBins(PartAABB* walkMesh, const Vector& origin, GrassGrid& grid);

    // Hit checks (Scene_HitCheck.cpp). The last takes only the objects that the latest frame drew.
    int HitCheck(Vector start, Vector end, Vector* hitPoint, CHitInfo* info) override;
    Gob* HitCheckGob(Vector start, Vector end, Vector* hitPoint, CHitInfo* info);
    Gob* HitCheckVisibleGob(Vector start, Vector end, Vector* hitPoint, CHitInfo* info);

    // The order of a frame (Scene_Frame.cpp).
    void Render() override;
    void RenderStage(int stage) override;
    void FinishMultistageRender(int stage) override;
    void RunOneTimeInitializations();
    void UpdateEmitters();
    void SetupFrameCounters();
    void RunSceneManagement(int dynamic);
    void RenderPreAnimation();
    void RenderPostAnimation();

    // The states that hold during a frame (Scene_RenderStates.cpp).
    void SetupRenderInvariants();
    void UnSetupRenderInvariants();
    void DoFog();

    // Passes over the buckets (Scene_Buckets.cpp, Scene_Triggers.cpp, Scene_LensFlares.cpp).
    void RenderStaticGeometry();
    void DoMeshBuckets();
    void DoBinBucket();
    void DoPreRendering(List<int>* visibilityLists);
    void DoVisibilityTests(List<ISortedRenderable*>* bucket, List<int>& result);
    void DoRenderableBuckets(int bucket, List<int>& visibility);
    void DoPostRendering();
    void DoBlurBuckets();
    void DoDistortionBuckets() {}
    void DoTriggerBucket();
    void DoHighlightTriggers(bool which);
    void RenderLensFlares();

    // Shadows (Shadows.h).
    void RenderShadows();
    void GetShadowGobsForThisLight(PartLight& light, List<Gob*>& full, List<Gob*>& other);
    void ProjectAndDrawPerGobShadows(PartLight& light, float alpha, int stencilBits, List<Gob*>& objects);
    void RenderStencilShadowsForThisLight(PartLight& light, float alpha, int stencilBits);
    void RenderFullScreenShadows(PartLight* light, float x0, float y0, float x1, float y1, int stencilBits);

    // Ocean and motion blur (Ocean.h).
    void SetupOceanVerts();
    void UpdateOceanTime();
    void RenderOceanPlane();
    void RenderMotionBlur();

    // Emitters, cloth and wind (engine/particles, engine/animation).
    void DoEmitterBucket();
    void SortEmitters(List<PartEmitter*>& emitters);
    void DoClothBucket();
    Vector GetWindVector(Vector position, float dt);

    struct Fog {
        int32_t on = 0;
        float start = 5;
        float end = 40;
        int32_t type = 0;
        float density = 0.1f;
        Vector color{1, 1, 1};
    };

    static inline int32_t geomFadeEnabled = 1;
    static inline float binsize = DefaultGrassBinSize;

    std::string m_name;
    RenderOptions m_renderOptions;
    std::unique_ptr<SceneManager> m_pSceneManager;
    std::unique_ptr<LightManager> m_pLightManager;
    std::unique_ptr<WindManager> m_pWindManager;

    std::array<List<Gob*>, ObjectListCount> m_objects;
    List<Gob*> m_cameras; // They stand in an object list too.
    Vector m_vFocus{};
    Gob m_focusObject; // It is invisible and stands at the focus. Its shadow light is the scene's.

    List<CZypRoom*> m_rooms;
    CZypRoom* m_pCurrentRoom = nullptr;
    bool m_bRoomLoadingAllowed = true;

    Fog m_fog;
    OceanParameters m_ocean;
    OceanStrip m_oceanStrip;
    std::unique_ptr<CBaseMaterial> m_pOceanMaterial;
    Vector m_vAmbientColor{}; // The light manager writes it whenever it loads lights.
    float m_fMipMapLODBias = 0;
    CZypTexture* m_pFilmNoiseTexture = nullptr;
    CZypTexture* m_pDistortionTexture = nullptr;
    CZypTexture* m_pAccumulationMaskTexture = nullptr;
    CZypTexture* m_pNormalizationCubeMap = nullptr;
    CZypTexture* m_pRimLightMap = nullptr;

    int32_t m_nFrameCounter = 0;
    bool m_bRendered = false;               // A render has ended since the cameras were last animated.
    List<MdlNodeTriMesh*> m_advancedMeshes; // Their texture coordinates have scrolled in this frame.
    int32_t m_nLastRenderPath = 0;          // The render paths keep these two within a frame.
    int32_t m_nLastVertexProgramKind = 0;

private:
    using FrameStep = void (*)(Scene&);
    bool RunFrameSteps(std::initializer_list<FrameStep> steps);
    void FinishFrame();
    void AbandonFrame();
    void DrawSortedBucket(int bucket) { DoRenderableBuckets(bucket, m_visibility[bucket]); }
    void DoEmittersAndDepthOfField();
    void DoFinalScreenEffects();

    // Pixels are drawn when their alpha, from 0 to 1, is above the threshold.
    static void SetAlphaThreshold(float threshold);

    void SpawnTrack(const char* name, const Vector& position);
    void ReleaseRoomContent(CZypRoom& room);
    void DeleteRooms();
    void ReleaseTextures();

    std::array<List<int>, SortedBucketCount> m_visibility;
    TightList<SafePointer<CZypObject>> m_trackObjects; // The scene owns the objects of its layouts.
    uint32_t renderListToken = NoPool;                 // The four vertices of a lens flare.
    bool m_bInvariantsSet = false;
    bool m_bAnimating = true;
    uint32_t m_nNeededRoomTypes = 0;
    float m_fHighlightPhase = 0;
    float m_fEnvironmentSpeed = 1;
    float m_fSceneSpeed = 1;
};

// All living scenes, the oldest first.
inline List<Scene*> Scenes;

// The scene that is being rendered or animated, else null.
inline Scene* currentscene = nullptr;

Scene* FindScene(const char* name);
