/*
 * Loads a resource image whole and rebuilds it in memory with gaps between the resources.
 * LoadHeader does so at once; in the background, OpenFileBackgroundLoad starts the read and
 * CompleteBackgroundLoad finishes the work. Both ways end in PadResourceImage, which has ReadKeys
 * check the list before it copies anything. Afterwards m_places tells where a resource lies in
 * memory, while the keys keep their offsets in the file.
 */
#include "core/resources/CExoResourceImageFile.h"

#include "core/base/CExoDebug.h"
#include "core/base/CExoFile.h"
#include "platform/ByteReader.h"

#include <algorithm>

namespace {

// Zero bytes before the first resource, and behind each one that isn't empty.
constexpr size_t LeadingGap = 4;
constexpr size_t Gap = resourcePaddingSize + 8;

} // namespace

CExoResourceImageFile::~CExoResourceImageFile() {
    // A read under way still writes to the buffer.
    if (m_file)
        m_file->CloseAsync();
}

void CExoResourceImageFile::DeleteRefCount() {
    if (m_referenceCount > 0)
        --m_referenceCount;
    else
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CExoResourceImageFile::DeleteRefCount() - Negative References! Tell Programmer!");
}

int CExoResourceImageFile::LoadHeader() {
    const bool loaded = OpenFile() && ReadPlaces();
    CloseFile();
    return loaded;
}

bool CExoResourceImageFile::ReadPlaces() {
    // Here m_size is still the length of the file. PadResourceImage replaces it with the padded
    // length.
    m_fileSize = static_cast<uint32_t>(m_size);
    const auto bytes = std::make_unique_for_overwrite<std::byte[]>(m_fileSize);
    if (m_file->Read(bytes.get(), 1, m_fileSize) < m_fileSize) {
        CExoDebug::Warning(__LINE__, __FILE__, "Entire resource image not loaded.");
        return false;
    }
    return PadResourceImage({bytes.get(), m_fileSize}, m_fileSize);
}

int CExoResourceImageFile::OpenFileBackgroundLoad() {
    m_file = std::make_unique<CExoFile>(m_name, m_type, CExoFile::ACCESSMODE_READ, 0, 1);
    if (!m_file->IsOpen()) {
        CloseFile();
        return 0;
    }
    // The buffer must take whole sectors: a file of 3,000 bytes gets 3,072.
    m_fileSize = static_cast<uint32_t>(m_file->GetSizeSectorAligned());
    m_readBuffer = std::make_unique_for_overwrite<std::byte[]>(m_fileSize);
    m_file->ReadAsync(m_readBuffer.get());
    return 1;
}

int CExoResourceImageFile::IsBackgroundLoadComplete() const {
    return m_readBuffer && m_file->ReadAsyncComplete(false);
}

int CExoResourceImageFile::CompleteBackgroundLoad() {
    if (!m_readBuffer)
        return 0;
    m_file->ReadAsyncComplete(true);
    const std::span buffer(m_readBuffer.get(), m_fileSize);
    const size_t fileSize = m_file->GetSize();
    bool loaded = !m_file->ReadAsyncFailed() && fileSize <= buffer.size();
    if (loaded) {
        // The buffer starts out uninitialised, so what lies behind the file's end is cleared: the
        // last 72 bytes of 3,072 for a file of 3,000.
        std::ranges::fill(buffer.subspan(fileSize), std::byte{0});
        loaded = PadResourceImage(buffer, fileSize);
    }
    // The read is closed before its buffer is freed.
    m_file->CloseAsync();
    CloseFile();
    m_readBuffer.reset();
    return loaded;
}

bool CExoResourceImageFile::ReadKeys(std::span<const std::byte> file) {
    ByteReader in(file);
    in.Skip(12);
    const auto count = in.Read<uint32_t>();
    const auto listOffset = in.Read<uint32_t>();
    in.Seek(listOffset);
    // Dividing avoids an overflow of count times 32: with 100 bytes left, at most 3 keys fit. An
    // empty list is refused because PadResourceImage uses the first key.
    if (!in.Ok() || count == 0 || count > MaximumResources || count > in.Left() / sizeof(ResourceImageKey))
        return false;
    m_keys.resize(count);
    for (auto& key : m_keys)
        key = in.Read<ResourceImageKey>();

    // The data follow the list, one behind the other in the same order.
    uint64_t end = in.Position();
    // If the list ends at 200, a first resource at 200 with 50 bytes moves the end to 250, and a
    // second one at 240 refuses the file. The sum has 64 bits, so it can't wrap.
    for (const auto& key : m_keys) {
        if (key.offset < end)
            return false;
        end = uint64_t{key.offset} + key.size;
    }
    return end <= file.size();
}

bool CExoResourceImageFile::PadResourceImage(std::span<const std::byte> buffer, size_t fileSize) {
    if (!ReadKeys(buffer.first(fileSize)))
        return false;
    // This reserves a gap for each key, even an empty one, and 8 bytes more, of which LeadingGap
    // takes 4. What is left over is zeroed at the end.
    m_size = buffer.size() + m_keys.size() * Gap + 8;
    m_image = std::make_unique_for_overwrite<std::byte[]>(m_size);

    std::byte* out = m_image.get();
    const auto copy = [&](size_t begin, size_t end, size_t gap) {
        out = std::copy(buffer.data() + begin, buffer.data() + end, out);
        out = std::fill_n(out, gap, std::byte{0});
    };
    copy(0, m_keys.front().offset, LeadingGap);
    m_places.reserve(m_keys.size());
    for (size_t i = 0; i < m_keys.size(); ++i) {
        const auto& key = m_keys[i];
        // Bytes between two resources are copied along with the first. With offsets 200 and 252
        // and a first size of 50, the first place is 204 with size 54. After 52 copied bytes and a
        // gap of 12, the second starts at 268.
        const size_t end = i + 1 < m_keys.size() ? m_keys[i + 1].offset : buffer.size();
        m_places.push_back(
            {static_cast<uint32_t>(out - m_image.get()), key.size ? key.size + resourcePaddingSize : 0});
        copy(key.offset, end, key.size ? Gap : 0);
    }
    std::fill(out, m_image.get() + m_size, std::byte{0});
    return true;
}

uint32_t CExoResourceImageFile::ReadResource(uint32_t id, void* buffer, uint32_t length) {
    const std::byte* data = GetResource(id);
    if (!data || !buffer)
        return 0;
    const uint32_t count = std::min(length, *GetResourceSize(id));
    std::memcpy(buffer, data, count);
    return count;
}

// The pointer leads into m_image, so it is valid only as long as this object lives.
std::byte* CExoResourceImageFile::GetResource(uint32_t id) const {
    const Place* place = Find(id);
    return place ? m_image.get() + place->offset : nullptr;
}
