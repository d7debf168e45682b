#pragma once

// A resource object: the bytes of one resource while somebody needs them, shared by all who use its name.
//
// Demand loads the bytes, through the resource manager, and keeps them in place until as many calls of
// Release. After that they stay cached until memory runs short or their container goes. A subclass parses the
// bytes in OnResourceServiced and forgets every pointer into them in OnResourceFreed; both may run more than
// once. Whoever makes an object deletes it when CExoResMan::ReleaseResObject answers 0. Most code uses
// CResHelper.

#include "core/base/ResourceTypes.h"

#include <cstddef>
#include <cstdint>
#include <memory>

class CExoPackedFile;
class CExoResourceImageFile;
class CResRef;
struct CKeyTableEntry;

class CRes {
public:
    CRes() = default;
    CRes(const CRes&) = delete;
    CRes& operator=(const CRes&) = delete;
    virtual ~CRes();

    // The bytes, or null when no container holds the resource or it can't be read.
    virtual void* Demand();
    virtual uint32_t GetFixedResourceSize() { return 0xFFFFFFFF; }
    virtual uint32_t GetFixedResourceDataOffset() { return 0; }
    // Runs before the bytes go.
    virtual int OnResourceFreed() { return 1; }
    // Runs once after each load. 0 refuses the bytes, and the demand fails.
    virtual int OnResourceServiced() { return 1; }
    // The number of demands before the call for all but the last one, 0 for the last, -1 without any.
    virtual int Release();

    // Keeps the container open until CancelRequest, without loading anything.
    int Request();
    int CancelRequest();
    // Copies the first bytes of the resource without loading it. 1 on success.
    int ReadRaw(int size, char* buffer);
    // Frees the bytes now, or with the last Release when somebody still needs them.
    void Dump(int unused = 0);

    void* GetData() const { return m_data; }
    uint32_t GetDemands() const { return m_demandCount; }
    uint32_t GetSize() const { return m_size; }
    // Name and type, of an object that is bound to a resource.
    void GetResRef(CResRef& name, RESTYPE& type) const;

protected:
    // Set by subclasses whose users write beside the data: 10 bytes of room before it, or 14 behind it.
    // Data that is used in place in a resource image has no such room.
    bool m_spareBefore = false;
    bool m_spareBehind = false;

private:
    friend class CExoResMan;

    // The members that Demand and Release use are kept together, for the processor's cache.
    bool m_loaded = false;
    // The bytes go with the last demand instead of staying in the cache.
    bool m_dumpPending = false;
    bool m_cached = false;
    uint32_t m_demandCount = 0;
    uint32_t m_holderCount = 0;
    uint32_t m_size = 0;
    void* m_data = nullptr;
    // The neighbours in the manager's cache, by the time of their release.
    CRes* m_releasedBefore = nullptr;
    CRes* m_releasedAfter = nullptr;

    // The memory behind m_data: a buffer of our own, or the image that the data lies in. Counted, so that the
    // data outlives a container that is removed while somebody still uses it.
    std::shared_ptr<CExoResourceImageFile> m_image;
    std::unique_ptr<std::byte[]> m_buffer;

    // Null for an object that no container serves, or none any longer.
    CKeyTableEntry* m_entry = nullptr;
    uint32_t m_requestCount = 0;
    std::shared_ptr<CExoPackedFile> m_requestedFile;
};
