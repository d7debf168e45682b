#pragma once

// The bytes of a binary model: the image of its records, in which links are offsets, and its vertex data.
//
// Nothing in them is trusted. The first fault is kept, and from then on every read gives zeros and empty
// lists, so a caller may read on and ask Ok() at the end. Numbers that aren't finite read as 0.

#include "core/base/List.h"
#include "core/math/Quaternion.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "platform/ByteReader.h"

#include <string>

inline float FiniteOrZero(float value) {
    return std::isfinite(value) ? value : 0;
}

class ModelImage {
public:
    using Bytes = std::span<const std::byte>;

    ModelImage(Bytes records, Bytes vertexData);

    bool Ok() const { return !m_fault; }
    const char* Fault() const { return m_fault; }

    // Keeps the fault unless the condition holds. The answer is Ok().
    bool Require(bool condition, const char* fault);

    // The bytes of `count` elements at an offset, in the image or in the vertex data.
    Bytes Array(int64_t offset, int64_t count, size_t elementSize) {
        return Take(m_records, offset, count, elementSize);
    }
    Bytes VertexArray(int64_t offset, int64_t count, size_t elementSize) {
        return Take(m_vertexData, offset, count, elementSize);
    }
    std::string String(int32_t offset);

    // Counts bytes that are copied or walked. Links can name the same bytes again and again, so without a
    // limit a small file could take any amount of memory and time.
    bool Spend(uint64_t bytes);

private:
    Bytes Take(Bytes source, int64_t offset, int64_t count, size_t elementSize);

    Bytes m_records;
    Bytes m_vertexData;
    uint64_t m_allowance;
    const char* m_fault = nullptr;
};

// The fields of a record of the image, or of the elements of an array, read in their order.
class StoredRecord {
public:
    static constexpr size_t NameSize = 32;
    static constexpr size_t ListSize = 12;

    // Where the elements of an array lie.
    struct Place {
        int32_t offset = 0;
        int32_t count = 0;
    };

    StoredRecord(ModelImage& image, int32_t offset, size_t size, int32_t count = 1)
        : m_image(image)
        , m_in(image.Array(offset, count, size)) {}

    template <class... Fields>
    void Read(Fields&... fields) {
        (ReadField(fields), ...);
    }

    template <class T>
    T Get() {
        T value{};
        ReadField(value);
        return value;
    }

    void Skip(size_t bytes) { m_in.Skip(bytes); }
    std::string Name(size_t size = NameSize);

    // An offset and a count; a list has its capacity behind them.
    Place ArrayPlace() { return {Get<int32_t>(), Get<int32_t>()}; }
    Place ListPlace();

    // `readElement` takes a StoredRecord and an element, and reads exactly `elementSize` bytes.
    template <class T, class Reader>
    void ReadArray(Place place, List<T>& list, size_t elementSize, Reader readElement) {
        StoredRecord elements(m_image, place.offset, elementSize, place.count);
        list.count = 0;
        list.allocate(m_image.Ok() ? place.count : 0);
        list.count = list.capacity;
        for (T& element : list)
            readElement(elements, element);
    }

    // For elements that are stored in their own size.
    template <class T>
    void ReadArray(Place place, List<T>& list) {
        ReadArray(place, list, sizeof(T), [](StoredRecord& in, T& element) { in.Read(element); });
    }

    template <class T, class Reader>
    void ReadList(List<T>& list, size_t elementSize, Reader readElement) {
        ReadArray(ListPlace(), list, elementSize, readElement);
    }

private:
    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
    void ReadField(T& value) { value = m_in.Read<T>(); }
    void ReadField(bool& value) { value = m_in.Read<uint8_t>() != 0; }
    void ReadField(float& value) { value = FiniteOrZero(m_in.Read<float>()); }
    void ReadField(TexCoord& coord) { Read(coord.u, coord.v); }
    void ReadField(Vector& v) { Read(v.x, v.y, v.z); }
    void ReadField(Quaternion& q) { Read(q.w, q.x, q.y, q.z); }
    void ReadField(std::string& name) { name = Name(); }
    void ReadField(List<std::string>& strings);

    template <class T, size_t size>
    void ReadField(std::array<T, size>& values) {
        for (T& value : values)
            ReadField(value);
    }

    template <class T>
    void ReadField(List<T>& list) {
        ReadArray(ListPlace(), list);
    }

    ModelImage& m_image;
    ByteReader m_in;
};
