#pragma once

// The two blocks of a model being written: the image of its records, in which links are offsets, and its
// vertex data.

#include "kit/Bytes.h"
#include "kit/Geometry.h"

#include <algorithm>

namespace kit::model {

// The fields of one record, in their order.
class Record : public ByteWriter {
public:
    Record& Vector(Vec3 v) {
        F32(v.x).F32(v.y).F32(v.z);
        return *this;
    }
    Record& Rotation(Quat q) {
        F32(q.w).F32(q.x).F32(q.y).F32(q.z);
        return *this;
    }

    // A field of fixed width, in which the name leaves room for its terminator.
    Record& Name(std::string_view name, size_t width = 32) {
        Padded(name, width - 1).U8(0);
        return *this;
    }
};

class Image {
public:
    // The offset of that many new bytes.
    uint32_t Reserve(size_t size) {
        const size_t offset = (m_bytes.size() + 3) / 4 * 4;
        m_bytes.resize(offset + size);
        return static_cast<uint32_t>(offset);
    }

    void Place(uint32_t offset, const Bytes& bytes) { std::ranges::copy(bytes, m_bytes.begin() + offset); }

    // The offset of the elements, which go into the image as they are; 0 for none.
    template <class Range>
    uint32_t Array(const Range& elements) {
        const auto bytes = std::as_bytes(std::span(elements));
        if (bytes.empty())
            return 0;
        const uint32_t offset = Reserve(bytes.size());
        std::ranges::copy(bytes, m_bytes.begin() + offset);
        return offset;
    }

    // Puts the elements into the image, and their offset, count and capacity into the record.
    template <class Range>
    void List(Record& record, const Range& elements) {
        List(record, Array(elements), std::size(elements));
    }
    static void List(Record& record, uint32_t offset, size_t count) {
        record.U32(offset).U32(count).U32(count);
    }
    static void EmptyList(Record& record) { List(record, 0, 0); }

    void StringList(Record& record, const std::vector<std::string>& strings) {
        std::vector<uint32_t> offsets;
        for (const std::string& text : strings)
            offsets.push_back(Array(std::span(text.c_str(), text.size() + 1)));
        List(record, offsets);
    }

    void NameList(Record& record, const std::vector<std::string>& names) {
        Record fields;
        for (const std::string& name : names)
            fields.Name(name);
        List(record, Array(fields.Take()), names.size());
    }

    const Bytes& Contents() const { return m_bytes; }

    Record vertexData;

private:
    Bytes m_bytes;
};

} // namespace kit::model
