/*
 * Builds a scene and takes it down again, and finds living scenes by name. The constructor settles
 * a free name, registers the scene, gives its focus object an empty model and fetches the effect
 * textures. The destructor can still use the managers, which are members and die after its body:
 * it abandons the frame, detaches the objects, leaves the list, and then gives back rooms,
 * textures and vertex pools.
 */
#include "engine/scene/Scene.h"

#include "core/base/SettingsSerializer.h"
#include "engine/animation/WindManager.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/Model.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/SceneManager.h"
#include "engine/textures/CZypTexture.h"
#include "platform/text/Ascii.h"

namespace {

constexpr size_t MaxNameLength = 63;

int32_t g_FocusModelCount = 0;

// A name that is too long is cut so that its number still fits.
std::string UnusedName(std::string_view wanted) {
    std::string name(wanted.substr(0, MaxNameLength));
    for (int counter = 1; FindScene(name.c_str()) || FindGob(name.c_str()); ++counter) {
        const std::string number = std::to_string(counter);
        // The number goes on the wanted name, not on the last try: after Door and Door1 comes
        // Door2. Of 63 characters, counter 10 keeps 61 and adds two digits.
        name = std::string(wanted.substr(0, MaxNameLength - number.size())) + number;
    }
    return name;
}

void GiveEmptyModel(Gob& object) {
    // The counter runs on across scenes, so that each focus model gets its own name.
    object.m_model = new Model("c_FocusGobDummyModel" + std::to_string(g_FocusModelCount++));
    object.m_model->AddRef(&object);
}

void ReadDebugSwitches() {
    // The switches are globals, so a new scene sets them again for all living ones.
    const auto read = [](const char* key) { return SettingsSerializer::GetSetting("Debug", key, 1) != 0; };
    enableemitters = read("EnableEmitters");
    enableshadows = read("EnableShadows");
    enable_crusteffects = read("EnableCrustEffects");
}

} // namespace

CZypScene* NewCZypScene(const char* name) {
    return new Scene(name);
}

Scene* FindScene(const char* name) {
    // The oldest match wins. Case doesn't count, so UnusedName also turns down a scene name that
    // differs only in case.
    for (Scene* scene : Scenes)
        if (EqualsIgnoringCase(scene->m_name, name))
            return scene;
    return nullptr;
}

Scene::Scene(const char* name)
    : m_pSceneManager(CreateSceneManager())
    , m_pLightManager(std::make_unique<LightManager>())
    , m_pWindManager(std::make_unique<WindManager>())
    , m_focusObject("c_FocusGob") {
    if (name)
        m_name = UnusedName(name);
    m_renderOptions.SetScene(this);
    m_pSceneManager->SetScene(this);
    Scenes.Add(this);

    GiveEmptyModel(m_focusObject);
    AddObject(&m_focusObject);

    m_pNormalizationCubeMap = ZypTextureGetNormalizationCubeMap();
    m_pRimLightMap = ZypTextureGet("GG_RimLightMap");
    m_pFilmNoiseTexture = ZypTextureGet("GG_FilmNoiseTex");
    m_pDistortionTexture = ZypTextureGet("GG_DistortionTex");
    m_pAccumulationMaskTexture = ZypTextureGet("GG_AccumMask");

    for (const RoomAdjacencyType type : {RoomAdjacency_Current, RoomAdjacency_Visible, RoomAdjacency_Walkable,
                                         RoomAdjacency_VisibleFromWalkable})
        SetNeedRoomType(type, true);
    ReadDebugSwitches();
}

Scene::~Scene() {
    ClearWatchers();
    AbandonFrame();
    if (currentscene == this)
        currentscene = nullptr;

    // SetScene shrinks this list through ChildRemove, so the count is read afresh each time and
    // the last object goes first.
    for (List<Gob*>& objects : m_objects)
        while (objects.count > 0)
            objects[objects.count - 1]->SetScene(nullptr, ObjectList_Ordinary, AttachFlag::All);
    CZypRoom::DeleteObjects(m_trackObjects);

    Scenes.Remove(this);
    if (Scenes.count == 0)
        Scenes = {};

    m_pSceneManager->ClearAll();
    DeleteRooms();

    ReleaseTextures();
    if (m_oceanStrip.pool != NoPool)
        D3DRender::DeletePool(m_oceanStrip.pool);
    if (renderListToken != NoPool)
        D3DRender::DeletePool(renderListToken);
    CleanGobs();
    PartEmitter::CleanDeadParticles();
}

void Scene::ReleaseTextures() {
    // The back end only borrows the textures of the screen effects.
    if (D3DRender::m_pFilmNoiseTexture == m_pFilmNoiseTexture)
        D3DRender::SetFilmNoiseTexture(nullptr);
    if (D3DRender::m_pShockDistortionTexture == m_pDistortionTexture)
        D3DRender::SetShockDistortionTexture(nullptr);
    if (D3DRender::m_pAccumulationMaskTexture == m_pAccumulationMaskTexture)
        D3DRender::SetAccumulationMaskTexture(nullptr);

    // The back end has let go of its borrowed textures by now. The members keep their pointers, so
    // this may run only once for a scene.
    for (CZypTexture* texture : {m_pNormalizationCubeMap, m_pFilmNoiseTexture, m_pDistortionTexture,
                                 m_pRimLightMap, m_pAccumulationMaskTexture})
        if (texture)
            ZypTextureRelease(texture);
}
