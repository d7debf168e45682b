#pragma once

// A container file that holds many resources, found by their number.
//
// The file is open while somebody references it; LoadHeader takes a reference of its own, which lasts as long
// as the object. A resource number is the low 14 bits of a resource id.

#include "core/base/CExoString.h"
#include "core/base/ResourceTypes.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

class CExoFile;

// The bytes of a part of a file, or as many of them as there are.
std::vector<std::byte> ReadFilePart(CExoFile& file, uint64_t offset, uint64_t size);

class CExoPackedFile {
public:
    static constexpr uint32_t MaximumResources = 0x4000;

    CExoPackedFile(const CExoString& name, RESTYPE type);
    virtual ~CExoPackedFile();
    CExoPackedFile(const CExoPackedFile&) = delete;
    CExoPackedFile& operator=(const CExoPackedFile&) = delete;

    virtual void AddRefCount();
    virtual void DeleteRefCount();
    int GetRefCount() const { return m_referenceCount; }

    // Reads where the resources lie. 0 when the file can't be read or isn't of its kind.
    virtual int LoadHeader();

    // Nothing for a number that the container doesn't have, or whose place lies outside the file.
    std::optional<uint32_t> GetResourceSize(uint32_t id) const;
    // Copies at most `length` bytes of the resource. Gives their number.
    virtual uint32_t ReadResource(uint32_t id, void* buffer, uint32_t length);

protected:
    struct Place {
        uint32_t offset;
        uint32_t size;
    };

    // Fills m_places from the open file.
    virtual bool ReadPlaces() = 0;
    const Place* Find(uint32_t id) const;
    bool OpenFile();
    void CloseFile();

    const CExoString m_name;
    const RESTYPE m_type;
    std::unique_ptr<CExoFile> m_file;
    // The size of the file that the resources' ranges refer to.
    size_t m_size = 0;
    int m_referenceCount = 0;
    std::vector<Place> m_places;
};
