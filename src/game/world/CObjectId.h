#pragma once

// The name by which scripts, events and saves know a game object. It converts to and from a plain number.
//
//   bits 27-31   the object's type
//   bits 19-26   the area's number in the campaign
//   bit  18      the object has been deleted
//   bit  17      the area's file placed the object ("persistent"); otherwise it was made during play
//   bits 0-16    a persistent object's index, or 3 bits that count the reuses of a slot above its 14-bit
//   index

#include <cstdint>

enum class ObjectType : uint32_t {
    Creature = 2,
    Trigger = 4,
    PlayerCreature = 5,
    Area = 7,
    Projectile = 8,
    ArtPlaceable = 9,
    Waypoint = 11,
    SoundObject = 12,
    CrowdObject = 13,
    Store = 14,
    CameraWaypoint = 15,
};

class CObjectId {
public:
    static constexpr uint32_t INVALID_OID = 0xFFFFFFFF;
    static constexpr uint32_t INVALID_ID = INVALID_OID;

    static constexpr uint32_t MASK_OBJECTTYPE = 0xF8000000;
    static constexpr uint32_t MASK_AREA = 0x07F80000;
    static constexpr uint32_t FLAG_DELETED = 0x00040000;
    static constexpr uint32_t FLAG_PERSISTENT = 0x00020000;
    static constexpr uint32_t MASK_PERSISTENT_INDEX = 0x0001FFFF;
    static constexpr uint32_t MASK_WRAP = 0x0001C000;
    static constexpr uint32_t MASK_DYNAMIC_INDEX = 0x00003FFF;
    static constexpr int SHIFT_OBJECTTYPE = 27;
    static constexpr int SHIFT_AREA = 19;
    static constexpr int SHIFT_WRAP = 14;

    constexpr CObjectId(uint32_t id = INVALID_OID)
        : m_nId(id) {}
    constexpr operator uint32_t() const { return m_nId; }

    // Each part is cut to its bits.
    static constexpr CObjectId Persistent(ObjectType type, uint32_t area, uint32_t index) {
        return TypeAndArea(type, area) | FLAG_PERSISTENT | (index & MASK_PERSISTENT_INDEX);
    }
    static constexpr CObjectId Dynamic(ObjectType type, uint32_t area, uint32_t index, uint32_t wrap = 0) {
        return TypeAndArea(type, area) | (wrap << SHIFT_WRAP & MASK_WRAP) | (index & MASK_DYNAMIC_INDEX);
    }

    // Whether this names an object at all. Only the object storage knows whether that object still lives.
    constexpr bool IsValid() const { return m_nId != INVALID_OID; }
    constexpr bool IsDeleted() const { return m_nId & FLAG_DELETED; }
    constexpr bool IsPersistent() const { return m_nId & FLAG_PERSISTENT; }

    constexpr ObjectType GetType() const { return static_cast<ObjectType>(m_nId >> SHIFT_OBJECTTYPE); }
    constexpr uint32_t GetArea() const { return (m_nId & MASK_AREA) >> SHIFT_AREA; }
    constexpr uint32_t GetIndex() const {
        return m_nId & (IsPersistent() ? MASK_PERSISTENT_INDEX : MASK_DYNAMIC_INDEX);
    }
    constexpr uint32_t GetWrap() const { return IsPersistent() ? 0 : (m_nId & MASK_WRAP) >> SHIFT_WRAP; }

    constexpr CObjectId AsDeleted() const { return m_nId | FLAG_DELETED; }
    // The id of the next object in this dynamic slot, which ids of the slot's earlier objects don't match.
    constexpr CObjectId Reused() const { return Dynamic(GetType(), GetArea(), GetIndex(), GetWrap() + 1); }

private:
    static constexpr uint32_t TypeAndArea(ObjectType type, uint32_t area) {
        return static_cast<uint32_t>(type) << SHIFT_OBJECTTYPE | (area << SHIFT_AREA & MASK_AREA);
    }

    uint32_t m_nId;
};
static_assert(sizeof(CObjectId) == 4);
