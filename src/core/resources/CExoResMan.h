#pragma once

// The resource manager: finds a resource by name and type in the registered containers, loads it on demand,
// and keeps released resources cached within a budget of memory.
//
// The first container that holds a name and type wins, in this order: folders (newest first), modules of
// priority 1 (newest first), resource images (oldest first), modules of priority 2 (newest first), key
// tables. Containers are named by alias without extension ("HD0:Data\rooms"), folders by their alias path
// ("OVERRIDE:"). Main thread only.

#include "core/base/CExoString.h"
#include "core/base/ResourceTypes.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

class CExoKeyTable;
class CExoPackedFile;
class CExoResourceImageFile;
class CRes;
class CResRef;
struct CKeyTableEntry;

// The kinds of container, as Exists reports them.
namespace ContainerKind {
enum : uint32_t { None = 0, KeyTable = 1, Directory = 2, Module = 3, ResourceImage = 4 };
}

class CExoResMan {
public:
    // Answers of GetResourceImageFileState.
    enum : uint32_t { NoImage = 0, ImageLoading = 1, ImageRead = 2, ImageLoaded = 3 };
    static constexpr uint32_t RemovalFailed = 0xFFFFFFFF;

    CExoResMan();
    // The budget follows from the memory of the machine, in bytes.
    explicit CExoResMan(uint64_t totalMemory);
    ~CExoResMan();
    CExoResMan(const CExoResMan&) = delete;
    CExoResMan& operator=(const CExoResMan&) = delete;

    // --- Containers. Adding one that is there already reads it again. 1 on success, else 0.
    int AddKeyTable(const CExoString& name, uint32_t kind, int background, uint32_t priority, int deferred);
    int AddFixedKeyTableFile(const CExoString& name);
    int AddResourceDirectory(const CExoString& name);
    int AddEncapsulatedResourceFile(const CExoString& name, uint32_t priority);
    int RemoveKeyTable(const CExoString& name, uint32_t kind);
    int RemoveFixedKeyTableFile(const CExoString& name);
    int RemoveResourceDirectory(const CExoString& name);
    int RemoveEncapsulatedResourceFile(const CExoString& name);
    // Frees every cached resource and removes every container, for the shut-down.
    void DumpAll();

    // --- Resource images, which count how often they are opened.
    // In the background the file is read while the game goes on: poll the state until ImageRead, then call
    // again with `background` 0. A deferred image stays after its removal until nothing of it is in use.
    int AddResourceImageFile(const CExoString& name, int background, int deferred, int unused);
    // 0: removed. Else the number of openings or users that remain, or RemovalFailed.
    uint32_t RemoveResourceImageFile(const CExoString& name);
    uint32_t GetResourceImageFileState(const CExoString& name);
    int ResourceImageFileExists(const CExoString& name);
    uint32_t GetResourceImageFileSize(const CExoString& name);
    // Keeps a resource image loaded, as demanding one of its resources would. Returns 0 without such an
    // image.
    int AddFakeResourceReference(const CExoString& name);
    int RemoveFakeResourceReference(const CExoString& name);
    uint32_t GetImagesWithFakeReferences() const;
    // Removes the deferred images that fell out of use. Called once per frame.
    void RemoveRimsToBeRemoved();
    // Where the engine looks for the images of the active area.
    const CExoString& GetResourceImageFolder() const { return m_resourceImageFolder; }
    void SetResourceImageFolder(const CExoString& folder) { m_resourceImageFolder = folder; }

    // --- Looking up.
    int GetKeyEntry(const CResRef& name, RESTYPE type, CExoKeyTable** table, CKeyTableEntry** entry);
    int Exists(const CResRef& name, RESTYPE type, uint32_t* kind = nullptr);
    // The table that serves a resource, or null when its container is gone.
    CExoKeyTable* GetTable(const CRes* resource);

    // --- Resource objects. One object is bound to a name and type, and shared by all who ask for it.
    CRes* GetResObject(const CResRef& name, RESTYPE type);
    void SetResObject(const CResRef& name, RESTYPE type, CRes* resource);
    // Returns the number of holders left; at 0 the caller deletes the object. Holders may outlive the
    // manager.
    static uint32_t ReleaseResObject(CRes* resource);

    // --- Their bytes; CRes forwards to these.
    void* Demand(CRes* resource);
    int Release(CRes* resource);
    int Request(CRes* resource);
    int CancelRequest(CRes* resource);
    int ReadRaw(CRes* resource, int size, char* buffer);
    void Dump(CRes* resource);
    // What the cache may still take; below 0 while the resources in use exceed the budget.
    int64_t GetAvailableMemory() const { return m_available; }
    uint32_t GetMemoryBudget() const { return m_budget; }

    // --- Files.
    // Name and type that a file ("hero01.tga") has as a resource.
    static void GetResRefFromFile(CResRef& name, const CExoString& file);
    static RESTYPE GetResTypeFromFile(const CExoString& file);
    // Delete below an alias path ("SAVE:game1"). They refuse paths whose alias isn't registered, paths that
    // lead upwards, and an alias' own folder. 1 on success, else 0.
    int WipeDirectory(const CExoString& path, int files, int removeSelf, int wipeSubdirectories,
                      int removeSubdirectories);
    int NukeDirectory(const CExoString& path, int files, int subdirectories);
    int RemoveFile(const CExoString& path, RESTYPE type);

    // Warns that something was asked for by name and isn't there: "texture", "lamp_07". The caller goes on
    // without it, so the player may never notice.
    static void ReportMissing(const char* kind, const char* name);
    // While not 0, nothing is reported as missing.
    static int m_sbSupressMissingResources;

private:
    friend class CRes;

    // Tables in search order. OrderTables must be called after each change.
    using TableList = std::vector<std::unique_ptr<CExoKeyTable>>;

    TableList& Tables(uint32_t kind) { return m_tables[kind - 1]; }
    const TableList& Tables(uint32_t kind) const { return m_tables[kind - 1]; }
    CExoKeyTable* FindTable(const CExoString& name, uint32_t kind) const;
    int RebuildTable(CExoKeyTable& table, int background);
    void DestroyTable(CExoKeyTable* table);
    void OrderTables();

    CExoKeyTable* FindImage(const CExoString& name) const;
    void QueueUnusedImage(const CExoPackedFile* image);

    struct Match {
        CExoKeyTable* table = nullptr;
        CKeyTableEntry* entry = nullptr;
    };
    Match Find(const CResRef& name, RESTYPE type, const CExoKeyTable* except = nullptr) const;

    // Binds an object to another entry, or to none. Its old bytes go as soon as nobody demands them.
    void Rebind(CRes* resource, CKeyTableEntry* entry);
    void TakeOverObjects(CExoKeyTable& table);
    void MoveObjects(CExoKeyTable& from, CExoKeyTable* to);
    // Unlinks an object that is being destroyed.
    void Forget(CRes* resource);

    int Service(CRes* resource);
    int Read(CRes* resource, const CExoKeyTable& table);
    int ServiceFromFile(CRes* resource, CExoPackedFile& file);
    int ServiceFromDirectory(CRes* resource, const CExoKeyTable& table);

    void Malloc(CRes* resource, uint32_t size);
    int FreeChunk();
    void Free(CRes* resource);
    void FreeResourceData(CRes* resource);
    void PutInCache(CRes* resource);
    void TakeFromCache(CRes* resource);

    uint32_t m_budget;
    int64_t m_available;
    TableList m_tables[4];
    // All searchable tables of all kinds, in search order.
    std::vector<CExoKeyTable*> m_searchedTables;
    // The head of the cache: a linked list of released resources that are still loaded, most recent first.
    CRes* m_lastReleased = nullptr;
    std::vector<CExoString> m_imagesToRemove;
    CExoString m_resourceImageFolder;
};

extern CExoResMan* g_pExoResMan;
