#pragma once

// A RIM file: a resource image, held whole in memory so that its resources are used in place.
//
// In memory the resources lie apart: four zero bytes stand before the first one and twelve behind each that
// isn't empty, and its size counts four of them. The engine's reader of memory resources skips
// resourcePaddingSize bytes with every piece that it takes.

#include "core/resources/CExoPackedFile.h"

#include <span>

inline constexpr uint32_t resourcePaddingSize = 4;

// An entry of the image's list of names. Its place in the list is the number of the resource.
struct ResourceImageKey {
    unsigned char name[16];
    uint16_t type;
    uint16_t unused;
    uint32_t id;
    uint32_t offset;
    uint32_t size;
};
static_assert(sizeof(ResourceImageKey) == 32);

class CExoResourceImageFile : public CExoPackedFile {
public:
    explicit CExoResourceImageFile(const CExoString& name)
        : CExoPackedFile(name, RESTYPE_RIM) {}
    ~CExoResourceImageFile() override;

    // The reference count of an image counts its users. The image stays in memory even at 0.
    void AddRefCount() override { ++m_referenceCount; }
    void DeleteRefCount() override;

    // Reads and pads the image.
    int LoadHeader() override;

    // The same in two steps, with the file being read in between. A file that couldn't be read whole is
    // complete too; the second step then fails.
    int OpenFileBackgroundLoad();
    int IsBackgroundLoadComplete() const;
    int CompleteBackgroundLoad();

    // Length of the file, after a load in the background up to the next multiple of 1,024.
    uint32_t GetSize() const { return m_fileSize; }
    const std::vector<ResourceImageKey>& GetKeys() const { return m_keys; }

    uint32_t ReadResource(uint32_t id, void* buffer, uint32_t length) override;
    // The data itself, or null for a number that the image doesn't have.
    std::byte* GetResource(uint32_t id) const;

private:
    bool ReadPlaces() override;
    bool ReadKeys(std::span<const std::byte> file);
    // Takes a file of `fileSize` bytes, in a buffer that may be longer by zeros.
    bool PadResourceImage(std::span<const std::byte> buffer, size_t fileSize);

    uint32_t m_fileSize = 0;
    std::unique_ptr<std::byte[]> m_readBuffer;
    std::unique_ptr<std::byte[]> m_image;
    std::vector<ResourceImageKey> m_keys;
};
