/*
 * Runs one game area: its rooms, path grid, fog of war, ground piles, attachments and sound.
 * LoadRooms must succeed before anything else, because loading, saving and activation use the
 * scene and the rooms that it sets. Load then restores the saved state, and ActivateAreaObjects
 * places the player in a room, brings back the ocean and starts the sound. After that, Update
 * drives the objects and effects frame by frame. Music and fog calls are passed on to m_pSound and
 * m_fogOfWar.
 */
#include "game/world/CArea.h"

#include "engine/objects/Gob.h"
#include "engine/scene/Scene.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/ArtistOverride.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/CInterpManager.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/AreaSound.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/paths/CPathEngine.h"
#include "game/world/rooms/ArtSettings.h"
#include "game/world/things/CGroundPile.h"
#include "sound/CExoSound.h"

namespace {

// Placeables look for their triggers, and creatures for a place between the placeables.
constexpr ObjectType ActivationOrder[] = {
    ObjectType::Trigger,      ObjectType::Waypoint,    ObjectType::CameraWaypoint, ObjectType::Store,
    ObjectType::ArtPlaceable, ObjectType::SoundObject, ObjectType::CrowdObject,    ObjectType::Creature,
};

} // namespace

CArea::CArea()
    : m_pSound(std::make_unique<AreaSound>())
    , m_pAI(std::make_unique<CGameObject_AI>())
    , m_pVisualEffects(std::make_unique<CGameObject_VisualEffects>()) {
    SetParents();
}

// Defaulted here, where the types held by unique_ptr are complete, as their deletion requires.
CArea::~CArea() = default;

void CArea::CreateStaticCResObject() {
    m_pTemplate = std::make_unique<CResArea>(m_cTemplateResRef);
}

const CResArea& CArea::Template() const {
    // The cast relies on CreateStaticCResObject, which makes the template a CResArea.
    return static_cast<const CResArea&>(*m_pTemplate);
}

bool CArea::LoadRooms(CZypScene& scene) {
    m_pScene = &scene;
    LoadGlobalPerformanceSettings();
    m_pRooms = RoomSet::Load(GetLayoutName(), scene);
    if (!m_pRooms || !m_pRooms->LoadModels())
        return false;
    // The grid is made from the rooms, and the path engine from both, so this order is fixed.
    m_pGrid = std::make_unique<CGrid>(CGrid::Load(GetLayoutName(), *m_pRooms));
    m_pPathEngine = std::make_unique<CPathEngine>(*m_pGrid, *m_pRooms);
    // Without the world map table there is no fog. The fog methods then do nothing, and Load and
    // Save leave the field out.
    if (const C2DA* worldMap = g_pRules->GetTable(RulesTable::WorldMap))
        m_fogOfWar = FogOfWar::OfArea(*worldMap, GetTag());
    if (g_pExoSound)
        g_pExoSound->LoadCutsceneLipList(GetTag());
    return true;
}

int CArea::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    fields.Read("OceanOverride", m_bOceanOverride);
    // This writes straight into the scene, so LoadRooms must have set m_pScene. Save writes the
    // field only when a script has overridden the ocean.
    fields.Read("Ocean", static_cast<Scene&>(*m_pScene).m_ocean.enabled);
    fields.Read("Music", m_pSound->m_nMusicOverride, AreaSound::NoOverride);
    if (m_fogOfWar) {
        std::vector<std::byte> cells(file->GetFieldVOIDSize(owner, "Fog"));
        int found = 0;
        file->ReadFieldVOID(owner, cells.data(), static_cast<uint32_t>(cells.size()), "Fog", found, nullptr);
        m_fogOfWar->Restore(cells);
    }
    for (const SavedFields& entry : fields.GetList("Piles"))
        AddGroundPile().Load(entry);
    LoadGameSpeed(fields);
    LoadAttachments(fields);
    return m_pAI->Load(file, owner);
}

int CArea::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    fields.Write("OceanOverride", m_bOceanOverride);
    if (m_bOceanOverride)
        fields.Write("Ocean", static_cast<const Scene&>(*m_pScene).m_ocean.enabled);
    fields.Write("Music", m_pSound->m_nMusicOverride, AreaSound::NoOverride);
    if (m_fogOfWar) {
        const auto cells = m_fogOfWar->GetBytes();
        file->WriteFieldVOID(owner, cells.data(), static_cast<uint32_t>(cells.size()), "Fog");
    }
    // The piles are gathered first because AddList needs their number. Of five piles with two
    // available, two entries are written, and the iterator below moves in step with them.
    std::vector<const CGroundPile*> lying;
    for (const auto& pile : m_groundPiles)
        if (pile->m_bAvailable)
            lying.push_back(pile.get());
    auto pile = lying.begin();
    for (SavedFields& entry : fields.AddList("Piles", lying.size(), 0))
        (*pile++)->Save(entry);
    SaveGameSpeed(fields);
    SaveAttachments(fields);
    return m_pAI->Save(file, owner);
}

void CArea::ActivateArea() {
    Activate();
    // Types outside ActivationOrder aren't activated here, nor are objects without the Active
    // flag. The ground piles follow last.
    for (const ObjectType type : ActivationOrder)
        for (CGameObject* object : Objects().GetAll(type))
            if (object->HasFlag(GameObjectFlag::Active))
                object->Activate();
    for (const auto& pile : m_groundPiles)
        pile->Activate();
}

void CArea::ActivateAreaObjects() {
    const CPlayerCreature* player = Player();
    const Vector arrival = player ? player->GetPosition() : Vector{};
    TrackRoom(arrival);
    // If the arrival point lies in no room, the first room is entered instead. This must happen
    // before RestoreOcean, which dereferences the current room.
    if (!GetCurrentRoom())
        OnEnterNewRoom(nullptr, m_pRooms->GetRoomAt(0), 1);
    RestoreOcean();
    for (const Attachment& attachment : m_attachments)
        Hang(attachment);
    SlowSound(m_pScene->GetSceneSpeed());
    ChangeSoundEnvironment(GetSoundEnvironmentAt(arrival));
    Gui().CreateAreaHud();
    // OnScriptEvent answers this event by running the area's OnEnter script.
    PostScriptEvent(ScriptEventType::TriggerEntered, player ? player->GetId() : CObjectId());
}

// A sea that a script has switched on looks as it does in the player's room, or else in the first room that has one.
void CArea::RestoreOcean() {
    if (!m_bOceanOverride || !static_cast<const Scene&>(*m_pScene).m_ocean.enabled)
        return;
    const RoomSettings* settings = &GetCurrentRoom()->m_settings;
    // The condition ends the loop at once if the player's room has an ocean. If no room has one,
    // settings still points to the player's room, and that is applied.
    for (int room = 0; room < m_pRooms->GetRoomCount() && !settings->ocean.enabled; ++room)
        if (m_pRooms->GetRoomAt(room)->m_settings.ocean.enabled)
            settings = &m_pRooms->GetRoomAt(room)->m_settings;
    settings->ApplyOcean(*m_pScene, true);
}

void CArea::OnScriptEvent(const CScriptEvent& event, CObjectId caller) {
    if (event.m_nType == ScriptEventType::TriggerEntered)
        RunScript(ScriptSlot::OnEnter);
    else
        CGameObject::OnScriptEvent(event, caller);
}

void CArea::Update() {
    Objects().Sweep();
    RSRGetInterpManager().Update(App().m_fFrameTime);
    m_engineAnimations.Update();
    m_pVisualEffects->UpdateVisualEffectsList();
    // A pile whose Update returns false is finished and leaves the list.
    std::erase_if(m_groundPiles, [](const auto& pile) { return !pile->Update(App().m_fElapsedWorldTime); });

    for (CGameObject* object : Objects().GetAll())
        if (!object->GetId().IsDeleted() && object->IsUpdateable())
            object->Update();
}

CExoString CArea::GetLayoutName() const {
    return g_bArtistOverride ? g_cOverrideLayout : CExoString(Template().m_layout.GetResRefStr()).LowerCase();
}

CResRef CArea::GetMapImage() const {
    return Template().m_mapImage;
}

int CArea::GetMapImageWidth() const {
    return Template().m_nMapWidth;
}

int CArea::GetMapImageHeight() const {
    return Template().m_nMapHeight;
}

const C2DA* CArea::GetRewardTable() const {
    return Template().m_pRewardTable.get();
}

const C2DA* CArea::GetTreasureTable() const {
    return Template().m_pTreasureTable.get();
}

// A null room changes nothing, so the last room stays current while the player is outside all
// rooms. On the first entry, `first` is 1 and EnterRoom gets false for its third argument.
void CArea::OnEnterNewRoom(CRoom*, CRoom* to, int first) {
    if (!to)
        return;
    m_pRooms->EnterRoom(*to, *this, !first, m_bOceanOverride);
    if (const CPlayerCreature* player = RSRGetPlayerCreature(); player && player->m_pCamTransitionManager)
        player->m_pCamTransitionManager->EnterRoom(to->m_pCameraParameters.get(), first);
}

void CArea::TrackRoom(const Vector& point) {
    CRoom* current = GetCurrentRoom();
    // Nothing is done while the point stays in the same room. Without a current room, the one
    // found counts as the first.
    if (CRoom* room = GetRoom(point, nullptr, current); room != current)
        OnEnterNewRoom(current, room, !current);
}

void CArea::EnableHalfShadowsAllCreatures() {
    for (CGameObject* object : Objects().GetAll(ObjectType::Creature))
        if (const auto& appearance = object->AsCCreature()->m_pAppearance)
            appearance->EnableHalfShadows();
}

CZypCamera* CArea::RSRGetCamera() {
    return MainCamera();
}

CPlayerCreature* CArea::RSRGetPlayerCreature() {
    return Player();
}

CInterpManager& CArea::RSRGetInterpManager() {
    return *App().m_pInterpManager;
}

int CArea::GetSoundEnvironmentAt(const Vector& point) const {
    // The first matching trigger decides. If triggers with the values 0, 3 and 5 all contain the
    // point, the result is 3, and 0 is returned when none matches.
    for (const auto& [geometry, value] : Template().m_environmentTriggers)
        if (value != 0 && geometry.InTrigger(point))
            return value;
    return 0;
}

uint16_t CArea::GetCombatMusicState() const {
    const auto& environments = Template().m_soundEnvironments;
    // This looks only at the area's first environment, not at the one that the player is in. An
    // empty list or a zero gives the general combat state.
    return environments.empty() || !environments[0].combatMusic ? uint16_t{MusicState::Combat}
                                                                : environments[0].combatMusic;
}

void CArea::ChangeSoundEnvironment(int value) {
    // Should the lookup give null, AreaSound takes it as silence.
    m_pSound->Enter(Template().FindSoundEnvironment(value));
}

void CArea::OverrideMainAreaMusic(uint16_t state) {
    // The override holds across changes of environment, and Save stores it as "Music".
    m_pSound->OverrideMusic(state);
}

void CArea::PCCueDeleted(void* instance) {
    m_pSound->PCCueDeleted(instance);
}

void CArea::SetFOWCellWorldSpace(const Vector& point) {
    if (m_fogOfWar)
        m_fogOfWar->SetFOWCellWorldSpace(point);
}

void CArea::ClearFOWCellWorldSpace(const Vector& point) {
    if (m_fogOfWar)
        m_fogOfWar->ClearFOWCellWorldSpace(point);
}

void CArea::SetAllFOWExplored() {
    if (m_fogOfWar)
        m_fogOfWar->SetAllFOWExplored();
}

int CArea::GetFOWCellWorldSpace(const Vector& point) const {
    // The && reduces the answer to 0 or 1, and an area without fog gives 0.
    return m_fogOfWar && m_fogOfWar->GetFOWCellWorldSpace(point);
}
