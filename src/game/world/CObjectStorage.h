#pragma once

// The active area and all its objects. The application has the one instance: Objects() in game/Game.h.
//
// Each type has static slots, one for each object of the area's file, and a fixed number of dynamic ones for
// what is made during play. The player and the area have no slots, but are found by their ids.
//
// A deleted object stays in its slot, where only GetSlot sees it, until the slot is needed again. Even then
// its memory lasts until the area's next update, so that a pointer to an object is good for the rest of the
// frame. Main thread only.

#include "core/math/Vector.h"
#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"

#include <map>
#include <memory>
#include <vector>

class CArea;
class CCreature;
class CGameObject;
class CProjectile;
class CResGFF;
class CZypScene;
class SavedFields;

class CObjectStorage {
public:
    CObjectStorage();
    ~CObjectStorage();

    // --- The area (CObjectStorage_Area.cpp).

    // Unloads the active area. Then it loads the one with that tag, and its number in the campaign, from its
    // save in the working folder, or on a first visit from its resource. Nothing is activated yet: see CArea.
    // Null, and no active area, when the area is missing or damaged. The scene must be one without rooms, and
    // must outlive the area.
    CArea* LoadAreaSave(const CExoString& tag, uint32_t areaNumber, CZypScene& scene);
    // Fills an empty file with the state of the active area. It belongs into the working folder as "TAG.sav".
    bool SaveArea(CResGFF& file);
    // Deactivates and frees all objects, and then the area. The player must have left it.
    void UnloadArea();
    CArea* GetActiveArea() const { return m_pArea.get(); }

    // --- Finding. All of these pass over deleted objects.

    CGameObject* GetGameObject(const CObjectId& id) const;
    // The player counts as a creature.
    CCreature* GetCreature(const CObjectId& id) const;
    // The nth object with that tag. Without a type, every type counts.
    CGameObject* GetObjectByTag(const CExoString& tag, unsigned n = 0, ObjectType type = {}) const;

    // The objects of a type, static ones first. The list is a copy, so scripts may run during a walk over it;
    // an object that they delete has IsDeleted() in its id.
    std::vector<CGameObject*> GetAll(ObjectType type) const;
    std::vector<CGameObject*> GetAll() const;
    // The same order, one by one. All three give null at the end.
    CGameObject* GetFirst(ObjectType type, unsigned& position) const;
    CGameObject* GetNext(ObjectType type, unsigned& position) const;
    CGameObject* GetElementAt(ObjectType type, unsigned n) const;
    // The active objects of a type that are nearer to the centre than the radius.
    std::vector<CObjectId> GetAllInRange(const Vector& centre, ObjectType type, float radius) const;

    // --- Slots.

    unsigned GetListSize(ObjectType type, bool isStatic) const;
    // Null for a slot that is empty or isn't there. The object may be a deleted one.
    CGameObject* GetSlot(ObjectType type, unsigned index, bool isStatic) const;

    // --- Making and deleting.

    // A new object in the state that its template gives, with its tag in the campaign's lookup. The caller
    // places and activates it. Null without an area or a free slot, and for a type without slots.
    CGameObject* CreateDynamicGameObject(const CResRef& templateName, ObjectType type);
    CProjectile* CreateDynamicProjectile();
    // Deactivates the object and marks its id as deleted.
    void DeleteGameObject(const CObjectId& id);
    // Frees the objects whose slots have been used again. The area calls it, while no script runs.
    void Sweep() { m_replaced.clear(); }

private:
    struct Retire {
        void operator()(CGameObject* object) const;
    };
    using Owned = std::unique_ptr<CGameObject, Retire>;

    struct Slot {
        Owned object;
        CObjectId lastId; // that of the slot's present or last object
    };
    struct Pool {
        std::vector<Slot> slots; // the static ones, then the dynamic ones
        unsigned staticCount = 0;
        unsigned nextDynamic = 0; // Slots are used in turn, so that an old id takes long to come back.
    };

    const Pool* FindPool(ObjectType type) const;
    const Slot* FindSlot(ObjectType type, unsigned index, bool isStatic) const;
    // These two are for an id whose slot exists. The second puts a new object there, with its template.
    Slot& SlotOf(const CObjectId& id);
    CGameObject& Fill(const CObjectId& id, const CResRef& templateName);
    CGameObject* TakeDynamicSlot(ObjectType type, const CResRef& templateName);
    static void TakeOutOfScene(CGameObject& object);

    bool ReadArea(CZypScene& scene);
    void LoadPool(ObjectType type, unsigned dynamicSlots, std::vector<SavedFields> placed,
                  std::vector<SavedFields> saved);
    void PlaceObject(const CObjectId& id, SavedFields& entry);
    void RestoreObject(ObjectType type, SavedFields& entry);
    void Drop(const CObjectId& id, const char* why);
    static bool SavePool(const Pool& pool, const char* list, SavedFields& top);

    std::unique_ptr<CArea> m_pArea;
    std::map<ObjectType, Pool> m_pools;
    std::vector<Owned> m_replaced;
};
