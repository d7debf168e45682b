/*
 * Keeps the area's objects in one pool of slots per type, and turns ids into pointers. A lookup
 * goes from the id's type to a pool, from its index and persistent bit to a slot, and then
 * compares the whole id. Creation takes the next dynamic slot without a live object and fills it
 * under a new id; deletion deactivates the object and marks its id, but leaves it in the slot.
 * Replaced objects move to m_replaced, where old pointers to them hold until Sweep.
 */
#include "game/world/CObjectStorage.h"

#include "game/Game.h"
#include "game/cameras/CCameraWaypoint.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/things/CCrowdObject.h"
#include "game/world/things/CSoundObject.h"
#include "game/world/things/CStore.h"
#include "game/world/things/CWaypoint.h"
#include "game/world/triggers/CTrigger.h"

namespace {

// A type without a case becomes a waypoint, so a new type with slots needs its own case here.
CGameObject* NewObject(ObjectType type) {
    switch (type) {
    case ObjectType::Creature:
        return new CCreature;
    case ObjectType::Trigger:
        return new CTrigger;
    case ObjectType::Projectile:
        return new CProjectile;
    case ObjectType::ArtPlaceable:
        return new CArtPlaceable;
    case ObjectType::SoundObject:
        return new CSoundObject;
    case ObjectType::CrowdObject:
        return new CCrowdObject;
    case ObjectType::Store:
        return new CStore;
    case ObjectType::CameraWaypoint:
        return new CCameraWaypoint;
    default:
        return new CWaypoint;
    }
}

bool IsLive(const CGameObject* object) {
    return object && !object->GetId().IsDeleted();
}

} // namespace

// Clean has to run before the delete: virtual calls from the base's destructor would no longer
// reach the derived class. unique_ptr doesn't call this for null.
void CObjectStorage::Retire::operator()(CGameObject* object) const {
    object->Clean();
    delete object;
}

CObjectStorage::CObjectStorage() = default;

CObjectStorage::~CObjectStorage() {
    UnloadArea();
}

const CObjectStorage::Pool* CObjectStorage::FindPool(ObjectType type) const {
    const auto pool = m_pools.find(type);
    return pool == m_pools.end() ? nullptr : &pool->second;
}

const CObjectStorage::Slot* CObjectStorage::FindSlot(ObjectType type, unsigned index, bool isStatic) const {
    // GetListSize gives 0 for a type without a pool, so this test also guards the dereference
    // below. With 5 static slots, dynamic index 2 is slots[7].
    if (index >= GetListSize(type, isStatic))
        return nullptr;
    const Pool& pool = *FindPool(type);
    return &pool.slots[isStatic ? index : pool.staticCount + index];
}

CGameObject* CObjectStorage::GetGameObject(const CObjectId& id) const {
    // A deleted object's own id bears the same mark, so the comparison at the end would accept it.
    // INVALID_OID has all bits set, this one included, and ends here too.
    if (id.IsDeleted())
        return nullptr;
    // The player's id changes with the area, and what was stored in another area must still find him.
    if (id.GetType() == ObjectType::PlayerCreature)
        return Player();
    CGameObject* object = id.GetType() == ObjectType::Area
                              ? m_pArea.get()
                              : GetSlot(id.GetType(), id.GetIndex(), id.IsPersistent());
    // The index alone isn't enough: after a reuse, an old id with wrap 0 leads to the same slot,
    // whose object now has wrap 1.
    return object && object->GetId() == id ? object : nullptr;
}

CCreature* CObjectStorage::GetCreature(const CObjectId& id) const {
    CGameObject* object = GetGameObject(id);
    return object ? object->AsCCreature() : nullptr;
}

CGameObject* CObjectStorage::GetObjectByTag(const CExoString& tag, unsigned n, ObjectType type) const {
    return Campaign() ? GetGameObject(Campaign()->FindObjectInTagLookup(tag, n, type)) : nullptr;
}

std::vector<CGameObject*> CObjectStorage::GetAll(ObjectType type) const {
    std::vector<CGameObject*> objects;
    unsigned position = 0;
    while (CGameObject* object = GetNext(type, position))
        objects.push_back(object);
    return objects;
}

std::vector<CGameObject*> CObjectStorage::GetAll() const {
    std::vector<CGameObject*> objects;
    for (const auto& [type, pool] : m_pools)
        for (const Slot& slot : pool.slots)
            if (IsLive(slot.object.get()))
                objects.push_back(slot.object.get());
    return objects;
}

CGameObject* CObjectStorage::GetFirst(ObjectType type, unsigned& position) const {
    position = 0;
    return GetNext(type, position);
}

CGameObject* CObjectStorage::GetNext(ObjectType type, unsigned& position) const {
    const Pool* pool = FindPool(type);
    // The position moves on before the test, so it ends just past the object returned. With live,
    // deleted, live, the calls leave it at 1 and 3.
    while (pool && position < pool->slots.size())
        if (CGameObject* object = pool->slots[position++].object.get(); IsLive(object))
            return object;
    return nullptr;
}

CGameObject* CObjectStorage::GetElementAt(ObjectType type, unsigned n) const {
    const std::vector<CGameObject*> objects = GetAll(type);
    return n < objects.size() ? objects[n] : nullptr;
}

std::vector<CObjectId> CObjectStorage::GetAllInRange(const Vector& centre, ObjectType type,
                                                     float radius) const {
    std::vector<CObjectId> found;
    for (const CGameObject* object : GetAll(type))
        if (object->IsActive() && magnitude(object->GetPosition() - centre) < radius)
            found.push_back(object->GetId());
    return found;
}

unsigned CObjectStorage::GetListSize(ObjectType type, bool isStatic) const {
    const Pool* pool = FindPool(type);
    if (!pool)
        return 0;
    return isStatic ? pool->staticCount : static_cast<unsigned>(pool->slots.size()) - pool->staticCount;
}

CGameObject* CObjectStorage::GetSlot(ObjectType type, unsigned index, bool isStatic) const {
    const Slot* slot = FindSlot(type, index, isStatic);
    return slot ? slot->object.get() : nullptr;
}

// Throws where FindSlot would give null, so the id must belong to an existing slot.
CObjectStorage::Slot& CObjectStorage::SlotOf(const CObjectId& id) {
    Pool& pool = m_pools.at(id.GetType());
    return pool.slots.at(id.IsPersistent() ? id.GetIndex() : pool.staticCount + id.GetIndex());
}

CGameObject& CObjectStorage::Fill(const CObjectId& id, const CResRef& templateName) {
    Slot& slot = SlotOf(id);
    // The lookup is cleared by lastId, because a deleted object's own id has FLAG_DELETED set and
    // no longer equals the one it was entered under.
    if (slot.object) {
        if (CCampaign* campaign = Campaign())
            campaign->RemoveObjectFromTagLookup(slot.lastId);
        m_replaced.push_back(std::move(slot.object));
    }
    slot = {Owned(NewObject(id.GetType())), id};
    CGameObject& object = *slot.object;
    // The id comes before Init, and the template's name before CreateStaticCResObject, which reads
    // it.
    object.SetId(id);
    object.Init();
    object.m_cTemplateResRef = templateName;
    object.CreateStaticCResObject();
    return object;
}

CGameObject* CObjectStorage::TakeDynamicSlot(ObjectType type, const CResRef& templateName) {
    const unsigned count = GetListSize(type, false);
    for (unsigned tried = 0; tried < count; ++tried) {
        Pool& pool = m_pools.at(type);
        // Goes round from where the last search stopped: with 4 slots and nextDynamic at 3, it
        // tries 3, 0, 1, 2. A count of 0 doesn't get here, so the remainder is defined.
        const unsigned index = std::exchange(pool.nextDynamic, (pool.nextDynamic + 1) % count);
        const Slot& slot = *FindSlot(type, index, false);
        // A slot's first object gets wrap 0 and later ones count up. The 3 bits go from 7 back to
        // 0, so the ninth object has the first one's id again.
        if (!IsLive(slot.object.get()))
            return &Fill(slot.lastId.IsValid() ? slot.lastId.Reused()
                                               : CObjectId::Dynamic(type, m_pArea->GetId().GetArea(), index),
                         templateName);
    }
    return nullptr;
}

CGameObject* CObjectStorage::CreateDynamicGameObject(const CResRef& templateName, ObjectType type) {
    if (type == ObjectType::Projectile)
        return CreateDynamicProjectile();
    CGameObject* object = TakeDynamicSlot(type, templateName);
    if (!object)
        return nullptr;
    object->LoadFromTemplate();
    // The template's fields include the flags, so this must follow the load.
    object->SetFlag(GameObjectFlag::Active, false);
    // Not idle: SetTag enters the loaded tag into the campaign's lookup. Its argument is a
    // reference to m_sTag itself.
    object->SetTag(object->GetTag());
    return object;
}

CProjectile* CObjectStorage::CreateDynamicProjectile() {
    CGameObject* object = TakeDynamicSlot(ObjectType::Projectile, {});
    return object ? object->AsCProjectile() : nullptr;
}

void CObjectStorage::DeleteGameObject(const CObjectId& wanted) {
    const CObjectId id = wanted; // The caller may have passed the object's own member.
    CGameObject* object = GetGameObject(id);
    // The player and the area are found by id but have no pool, so they are left alone.
    if (!object || !FindPool(id.GetType()))
        return;
    // The id is marked last, so that code run by the deactivation can still find the object by it.
    TakeOutOfScene(*object);
    object->m_oidSelf = id.AsDeleted();
}

// Nothing would update a deleted creature, so it can't wait for its deactivation animation.
void CObjectStorage::TakeOutOfScene(CGameObject& object) {
    if (CCreature* creature = object.AsCCreature())
        creature->m_nDeactivateAnimation = AnimationId::None;
    object.Deactivate(0);
}
