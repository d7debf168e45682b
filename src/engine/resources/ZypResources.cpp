/*
 * Opens resources from the game's callback, a C file or a caller's text, and reads them through
 * one kind of handle. Each new handle goes to the end of Resources, whose last entry serves the
 * calls without a handle. Memory is read by moving a cursor, a file by its own position. Lines and
 * ZypResGetData share the handle's one buffer, so each of these reads overwrites the result before
 * it.
 */
#include "engine/resources/ZypResources.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t LongestMemoryLine = 8191;
constexpr int FileLineSize = 4000;

OpenResource* Open(const OpenResource& resource) {
    // The handle lives on the heap, so its address stays valid when the list grows.
    Resources.Add(new OpenResource(resource));
    return Resources[Resources.count - 1];
}

OpenResource* CurrentResource() {
    return Resources.count > 0 ? Resources[Resources.count - 1] : nullptr;
}

const char* Take(OpenResource& resource, size_t length) {
    const char* bytes = resource.m_cursor;
    resource.m_cursor += length;
    resource.m_remaining -= length;
    return bytes;
}

char* TakeIntoLineBuffer(OpenResource& resource, size_t length) {
    return resource.m_lineBuffer.assign(Take(resource, length), length).data();
}

// The buffer grows with what the file really holds, whatever length is asked for.
void ReadFromFile(FILE* file, size_t length, std::string& buffer) {
    // A request for 100,000 bytes is read as 65,536 and 34,464. The second resize cuts each step
    // to what fread delivered, and a short step ends the loop.
    constexpr size_t step = 1 << 16;
    buffer.clear();
    while (buffer.size() < length) {
        const size_t start = buffer.size();
        const size_t wanted = std::min(step, length - start);
        buffer.resize(start + wanted);
        buffer.resize(start + fread(buffer.data() + start, 1, wanted, file));
        if (buffer.size() < start + wanted)
            return;
    }
}

} // namespace

OpenResource* ZypResGet(const char* name, const char* extension, int32_t* size, bool) {
    int32_t reportedSize = 0;
    OpenResource resource;
    if (ZypGetResource)
        resource.m_base = ZypGetResource(name, extension ? extension : "", &reportedSize, &resource.m_type);
    if (!resource.m_base)
        return nullptr;
    resource.m_cursor = static_cast<const char*>(resource.m_base);
    // A reported -101 stands for 100 bytes, as ~(-101) is 100. The caller still gets -101.
    resource.m_remaining = reportedSize < 0 ? ~reportedSize : reportedSize;
    if (size)
        *size = reportedSize;
    return Open(resource);
}

OpenResource* ZypResGet(FILE* file) {
    if (!file)
        return nullptr;
    OpenResource resource;
    resource.m_file = file;
    resource.m_lineCount = 0;
    return Open(resource);
}

OpenResource* ZypResOpenText(std::string_view text) {
    OpenResource resource;
    resource.m_cursor = text.data();
    resource.m_remaining = text.size();
    return Open(resource);
}

void ZypResRemove(OpenResource* resource) {
    Resources.Remove(resource);
    if (Resources.count == 0)
        Resources.allocate(0);
}

void ZypResFree(OpenResource* resource, int32_t consumed) {
    if (!resource)
        return;
    if (resource->m_file)
        fclose(resource->m_file);
    else if (resource->m_base && ZypReleaseResource)
        ZypReleaseResource(resource->m_base, consumed ? consumed : resource->m_consumed, resource->m_type);
    ZypResRemove(resource);
    delete resource;
}

char* ZypResGetNextLine() {
    return ZypResGetNextLine(CurrentResource());
}

char* ZypResGetNextLine(OpenResource* resource) {
    // Turns away null, when nothing is open, and a handle that ZypResRemove took off the list.
    if (Resources.IndexOf(resource) < 0)
        return nullptr;
    if (resource->m_file) {
        resource->m_lineCount++;
        // Restores the full size, which ZypResGetData may have changed. A longer line comes in
        // pieces of up to 3999 characters.
        resource->m_lineBuffer.resize(FileLineSize);
        return fgets(resource->m_lineBuffer.data(), FileLineSize, resource->m_file);
    }
    const std::string_view rest(resource->m_cursor, resource->m_remaining);
    const size_t lineFeed = rest.find('\n');
    // A last line without a line feed still counts. An overlong line isn't taken, so the next call
    // stops at it again.
    const size_t length = lineFeed == rest.npos ? rest.size() : lineFeed + 1;
    return length == 0 || length > LongestMemoryLine ? nullptr : TakeIntoLineBuffer(*resource, length);
}

char* ZypResGetData(int32_t length, size_t* copied) {
    if (copied)
        *copied = 0;
    OpenResource* resource = CurrentResource();
    if (!resource)
        return nullptr;
    // A length of 0 or less asks for one byte.
    const size_t wanted = std::max(length, 1);
    if (resource->m_file)
        ReadFromFile(resource->m_file, wanted, resource->m_lineBuffer);
    else if (resource->m_remaining > 0)
        TakeIntoLineBuffer(*resource, std::min(wanted, resource->m_remaining));
    else
        return nullptr;
    if (copied)
        *copied = resource->m_lineBuffer.size();
    return resource->m_lineBuffer.empty() ? nullptr : resource->m_lineBuffer.data();
}

const void* ZypResGetDataBytes(uint32_t length, OpenResource* resource) {
    if (!resource)
        return nullptr;
    if (resource->m_file) {
        // A file has no bytes in memory to point at, so the caller gets an array of its own. A
        // short read gives null, yet has moved the file on.
        std::string bytes;
        ReadFromFile(resource->m_file, length, bytes);
        return bytes.size() < length ? nullptr : std::memcpy(new char[length], bytes.data(), length);
    }
    if (length > resource->m_remaining)
        return nullptr;
    // Two blocks of 100 bytes count as 208.
    resource->m_consumed = static_cast<int32_t>(resource->m_consumed + length + resourcePaddingSize);
    return Take(*resource, length);
}

// Must run before ZypResFree, since the handle tells whether the bytes are a copy or lie in the
// resource itself.
void ZypResFreeDataBytes(OpenResource* resource, const void* bytes) {
    if (resource && resource->m_file)
        delete[] static_cast<const char*>(bytes);
}
