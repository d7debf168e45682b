#pragma once

// A RIM file: a resource image, held whole in memory so that its resources are used in place.
//
// In memory the resources lie apart: four zero bytes stand before the first one and twelve behind each that
// isn't empty, and its size counts four of them. The engine's reader of memory resources skips
// resourcePaddingSize bytes with every piece that it takes.

#include "core/resources/CExoPackedFile.h"

#include <span>

inline constexpr uint32_t resourcePaddingSize = 4;

class CExoResourceImageFile : public CExoPackedFile {
public:
    explicit CExoResourceImageFile(const CExoString& name)
        : CExoPackedFile(name, RESTYPE_RIM) {}
    ~CExoResourceImageFile() override;

    // The references of an image count its users; the image stays in memory without any.
    void AddRefCount() override { ++m_referenceCount; }
    void DeleteRefCount() override;

    // Reads and pads the image. 0 when that fails.
    int LoadHeader() override;

    // The same in two steps, with the file being read in between.
    int OpenFileBackgroundLoad();
    int IsBackgroundLoadComplete() const;
    int CompleteBackgroundLoad();

    bool IsLoaded() const { return m_image != nullptr; }
    uint32_t GetSize() const { return m_size; }
    // The list of names, as the file holds it.
    std::span<const std::byte> GetKeys() const { return m_keys; }

    uint32_t ReadResource(uint32_t id, void* buffer, uint32_t length) override;
    // The data itself, or null for a number that the image doesn't have.
    std::byte* GetResource(uint32_t id) const;

    // Game code keeps an image loaded without using a resource of it.
    uint32_t m_fakeReferenceCount = 0;

private:
    // Takes a file of `fileSize` bytes, in a buffer that may be longer by zeros.
    int PadResourceImage(std::span<const std::byte> buffer, size_t fileSize);

    std::unique_ptr<std::byte[]> m_readBuffer;
    std::unique_ptr<std::byte[]> m_image;
    std::span<const std::byte> m_keys;
};
