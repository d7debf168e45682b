#pragma once

// Key tables: which resources a container holds, found by name and type, and the container itself.
//
// A table belongs to the resource manager and lives as long as its container is registered. The resource
// objects that are bound to entries point back to them, so entries stay where they are until the container is
// read again or removed; the manager then binds the objects anew.

#include "core/base/CExoString.h"
#include "core/resources/CRes.h"
#include "core/resources/CResRef.h"

#include <memory>
#include <span>
#include <vector>

class CExoPackedFile;
class CExoResourceImageFile;

struct CKeyTableEntry {
    CResRef name; // empty in a free slot
    CRes* resource = nullptr;
    uint32_t id = 0xFFFFFFFF;
    RESTYPE type = RESTYPE_NONE;
};

// What a resource id says: the container kind in bits 30-31, the number of the BIF file or table in bits
// 20-29, the number of the table in bits 14-19 and that of the resource in its container in bits 0-13.
struct ResourceId {
    enum : uint32_t {
        InKeyTable = 0,
        InResourceImage = 1u << 30,
        InModule = 2u << 30,
        InDirectory = 3u << 30
    };
    static uint32_t Make(uint32_t place, uint32_t file, uint32_t resource) {
        return place | file << 20 | (resource & 0xFFFFF);
    }
    static uint32_t Place(uint32_t id) { return id & (3u << 30); }
    static uint32_t File(uint32_t id) { return id >> 20 & 0x3FF; }
    static uint32_t InTable(uint32_t id, uint32_t table) { return (id & ~(0x3Fu << 14)) | table << 14; }
    static uint32_t Table(uint32_t id) { return id >> 14 & 0x3F; }
};

class CExoKeyTable {
public:
    // `index` tells the tables of one kind apart.
    CExoKeyTable(uint32_t kind, const CExoString& name, uint32_t index);
    ~CExoKeyTable();

    // Reads the container. An image may be read in the background: it has no keys until
    // FinishResourceImageContents. 0 when the container can't be read or is empty.
    int BuildNewTable(int background);
    int FinishResourceImageContents();
    int IsBackgroundLoadComplete() const;

    uint32_t GetKind() const { return m_kind; }
    const CExoString& GetName() const { return m_name; }
    uint32_t GetIndex() const { return m_index; }

    // The hash of a name and type, the same for all tables.
    static uint32_t Hash(const CResRef& name, RESTYPE type);
    CKeyTableEntry* FindKey(const CResRef& name, RESTYPE type) {
        return FindKey(name, type, Hash(name, type));
    }
    CKeyTableEntry* FindKey(const CResRef& name, RESTYPE type, uint32_t hash);
    std::span<CKeyTableEntry> GetSlots() { return m_slots; }

    // The file that serves an id; null for folders and for a number that the table doesn't have.
    std::shared_ptr<CExoPackedFile> GetFile(uint32_t id) const;
    const std::shared_ptr<CExoResourceImageFile>& GetImage() const { return m_image; }

    // Swaps keys and container with another table of the same container.
    void SwapContents(CExoKeyTable& other);

    // For modules: 1 or 2, their place in the search order.
    uint32_t m_priority = 0;
    // For resource images: whether it is still being read, how often it was opened, and whether its removal
    // waits until it is unused.
    bool m_background = false;
    uint32_t m_openCount = 0;
    bool m_deferredRemoval = false;
    // For resource images: references from game code that keeps the image loaded without using a resource of
    // it.
    uint32_t m_fakeReferenceCount = 0;
    // The number of all references that keep a resource image loaded.
    uint32_t CountUsers() const;

private:
    int AddKeyTableContents();
    int AddDirectoryContents();
    int AddEncapsulatedContents();
    int AddResourceImageContents(int background);

    // Makes room for that many keys.
    void AllocateTable(size_t keyCount);
    // The first key of a name and type wins; empty names are left out. Expects room for the key.
    void AddKey(const CResRef& name, RESTYPE type, uint32_t id);

    const uint32_t m_kind;
    const CExoString m_name;
    const uint32_t m_index;
    std::vector<CKeyTableEntry> m_slots;
    // A one-byte tag for each slot: some bits of its key's hash, or 0 while it is free. A search scans the
    // tags, eight at a time, and compares only the keys whose tag matches.
    std::vector<uint8_t> m_tags;
    std::vector<std::shared_ptr<CExoPackedFile>> m_files;
    std::shared_ptr<CExoResourceImageFile> m_image;
};
