// Loading and saving the active area. kit/world/README.md describes the files.

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/campaign/CCampaign.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ObjectTemplate.h"

namespace {

struct PoolKind {
    ObjectType type;
    const char* list; // in the area's resource and in its save; null for what isn't saved
    unsigned dynamicSlots;
};

constexpr PoolKind PoolKinds[] = {
    {ObjectType::Creature, "Creatures", 64},
    {ObjectType::Trigger, "Triggers", 8},
    {ObjectType::Projectile, nullptr, 64},
    {ObjectType::ArtPlaceable, "Placeables", 16},
    {ObjectType::Waypoint, "Waypoints", 16},
    {ObjectType::SoundObject, "Sounds", 8},
    {ObjectType::CrowdObject, "Crowds", 4},
    {ObjectType::Store, "Stores", 4},
    {ObjectType::CameraWaypoint, "CameraPoints", 8},
};

// The answers of CResGFF::GetFileData.
constexpr int FileLoaded = 0, NoSuchFile = 1;

std::vector<SavedFields> EntriesOf(const SavedFields& file, const PoolKind& kind) {
    return kind.list ? file.GetList(kind.list) : std::vector<SavedFields>();
}

// The player brings his companion along. Another follower may be waiting here, unless he is just going.
bool IsWaitingFollower(const CCreature& creature) {
    return creature.IsActive() && creature.m_fDeactivateTimer <= 0 && !creature.GetIsSelectedHenchman();
}

bool BelongsToArea(CGameObject* object) {
    const CCreature* creature = object ? object->AsCCreature() : nullptr;
    return object && !object->GetId().IsDeleted() &&
           (!creature || !creature->GetIsHenchman() || object->GetId().IsPersistent() ||
            IsWaitingFollower(*creature));
}

} // namespace

CArea* CObjectStorage::LoadAreaSave(const CExoString& tag, uint32_t areaNumber, CZypScene& scene) {
    UnloadArea();
    m_pArea = std::make_unique<CArea>();
    m_pArea->SetId(CObjectId::Persistent(ObjectType::Area, areaNumber, 0));
    m_pArea->m_cTemplateResRef = tag;
    m_pArea->CreateStaticCResObject();
    m_pArea->SetTag(tag);
    if (ReadArea(scene))
        return m_pArea.get();
    UnloadArea();
    return nullptr;
}

bool CObjectStorage::ReadArea(CZypScene& scene) {
    // Only a tag that names a resource gets into a path.
    if (!m_pArea->m_pTemplate->IsLoaded() || m_pArea->GetTag().GetLength() > int{CResRef::Length})
        return false;
    CResGFF saveFile;
    const CExoString path = g_pExoBase->m_aliasList.ResolveFileName(
        CExoString(WorkingFolder) + m_pArea->GetTag(), RESTYPE_SAV);
    const int result = saveFile.GetFileData(path.CStr());
    if ((result != FileLoaded && result != NoSuchFile) || !m_pArea->LoadRooms(scene))
        return false;
    SavedFields save = SavedFields::Top(saveFile);
    if (result == FileLoaded && !m_pArea->Load(save.File(), save.Struct()))
        return false;

    const SavedFields resource = m_pArea->m_pTemplate->Fields();
    for (const PoolKind& kind : PoolKinds)
        LoadPool(kind.type, kind.dynamicSlots, EntriesOf(resource, kind), EntriesOf(save, kind));
    AIMaster().LoadEvents(save.File(), save.Struct());
    return true;
}

void CObjectStorage::LoadPool(ObjectType type, unsigned dynamicSlots, std::vector<SavedFields> placed,
                              std::vector<SavedFields> saved) {
    Pool& pool = m_pools[type];
    pool.staticCount = static_cast<unsigned>(std::min<size_t>(placed.size(), CObjectId::MASK_PERSISTENT_INDEX));
    pool.slots.resize(pool.staticCount + dynamicSlots);
    for (SavedFields& entry : saved)
        RestoreObject(type, entry);
    // What the save doesn't know is as the area's resource has it.
    for (unsigned index = 0; index < pool.staticCount; ++index)
        if (!pool.slots[index].lastId.IsValid())
            PlaceObject(CObjectId::Persistent(type, m_pArea->GetId().GetArea(), index), placed[index]);
}

void CObjectStorage::PlaceObject(const CObjectId& id, SavedFields& entry) {
    CGameObject& object = Fill(id, entry.Value<CResRef>("Template"));
    object.GetCGameObject_Positional()->Load(entry);
    // A creature's own Load would refuse an entry that isn't a whole save.
    const bool hasTemplate = object.m_cTemplateResRef.IsValid() || object.AsCCreature();
    if (hasTemplate && (!object.m_pTemplate || !object.m_pTemplate->IsLoaded()))
        return Drop(id, "its template is missing or damaged");
    if (!(hasTemplate ? object.LoadFromTemplate() : object.Load(entry.File(), entry.Struct())))
        return Drop(id, "its fields are damaged");
    object.SetTag(entry.Value("Tag", object.GetTag()));
}

void CObjectStorage::RestoreObject(ObjectType type, SavedFields& entry) {
    const auto id = entry.Value<CObjectId>("ObjectIndex");
    const Slot* slot = FindSlot(type, id.GetIndex(), id.IsPersistent());
    if (!slot || slot->lastId.IsValid() || id.GetType() != type || id.IsDeleted() ||
        id.GetArea() != m_pArea->GetId().GetArea())
        return LogLine("The saved object %08x has no slot in its area.\n", uint32_t{id});
    if (entry.Value<uint8_t>("Destroyed")) {
        SlotOf(id).lastId = id;
        return;
    }
    CGameObject& object = Fill(id, entry.Value<CResRef>("Template"));
    if (!object.Load(entry.File(), entry.Struct()))
        return Drop(id, "its fields are damaged");
    object.SetTag(object.GetTag());
}

// The slot counts as unused, so that a static object comes back as the area's resource has it.
void CObjectStorage::Drop(const CObjectId& id, const char* why) {
    LogLine("The object %08x of the area \"%s\" is left out: %s.\n", uint32_t{id}, m_pArea->GetTag().CStr(), why);
    SlotOf(id) = {};
}

bool CObjectStorage::SaveArea(CResGFF& file) {
    CResStruct top;
    if (!m_pArea || !file.CreateGFFFile(&top, "SAV ") || !m_pArea->Save(&file, &top))
        return false;
    SavedFields fields(&file, &top);
    for (const PoolKind& kind : PoolKinds)
        if (kind.list && !SavePool(m_pools.at(kind.type), kind.list, fields))
            return false;
    AIMaster().SaveEvents(&file, &top);
    return true;
}

// An emptied dynamic slot is saved too: its next object must not get the id of an earlier one.
bool CObjectStorage::SavePool(const Pool& pool, const char* list, SavedFields& top) {
    std::vector<const Slot*> used;
    for (const Slot& slot : pool.slots)
        if (slot.lastId.IsValid())
            used.push_back(&slot);
    auto slot = used.begin();
    for (SavedFields& entry : top.AddList(list, used.size(), 0)) {
        const auto& [object, id] = **slot++;
        entry.Write("ObjectIndex", id);
        if (!BelongsToArea(object.get()))
            entry.Write("Destroyed", uint8_t{1});
        else if (!object->Save(entry.File(), entry.Struct()))
            return false;
    }
    return true;
}

void CObjectStorage::UnloadArea() {
    if (!m_pArea)
        return;
    m_pArea->m_bLeaving = true;
    const std::vector<CGameObject*> objects = GetAll();
    for (CGameObject* object : objects)
        TakeOutOfScene(*object);
    // An object's end may look for others, so each leaves its slot before it goes.
    for (auto& [type, pool] : m_pools)
        for (Slot& slot : pool.slots)
            std::exchange(slot, {});
    m_pools.clear();
    Sweep();
    m_pArea->Clean();
    m_pArea.reset();
}
