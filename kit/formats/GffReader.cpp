/*
 * Reads the bytes of a GFF V3.2 file back into a tree. ReadGff checks the version, lets TreeReader
 * cut the file into its six sections and asks for struct 0; from there Struct, Field and Value
 * call one another down the tree. Offsets and counts from the file pass through NumberAt or Part,
 * which throw Broken when they lead outside, and ReadGff turns that into an empty result.
 */
#include "kit/formats/Gff.h"

#include <bit>
#include <cstring>
#include <stdexcept>

namespace kit {

namespace {

struct Broken {};

uint32_t NumberAt(std::span<const std::byte> bytes, uint64_t offset) {
    uint32_t number;
    // Offsets come in 64 bits, so one near 2^32 fails this test instead of wrapping round to a
    // valid place.
    if (offset + sizeof(number) > bytes.size())
        throw Broken();
    std::memcpy(&number, bytes.data() + offset, sizeof(number));
    return number;
}

std::span<const std::byte> Part(std::span<const std::byte> bytes, uint64_t offset, uint64_t size) {
    // Subtracting avoids an overflow of offset + size, and the first test keeps the subtraction
    // from wrapping. An empty part at the very end passes, as an empty section may lie there.
    if (offset > bytes.size() || size > bytes.size() - offset)
        throw Broken();
    return bytes.subspan(offset, size);
}

class TreeReader {
public:
    explicit TreeReader(std::span<const std::byte> file)
        : m_structs(Section(file, 8, 12))
        , m_fields(Section(file, 16, 12))
        , m_labels(Section(file, 24, 16))
        , m_data(Section(file, 32, 1))
        , m_fieldIndices(Section(file, 40, 1))
        , m_listIndices(Section(file, 48, 1)) {}

    GffStruct Struct(uint32_t index) {
        // A struct has one parent, so more visits than structs mean a cycle.
        if (++m_visits > m_structs.size() / 12)
            throw Broken();
        GffStruct result(NumberAt(m_structs, index * 12ull));
        // With one field this is its row number, with more a byte offset into the field indices,
        // and without fields it is ignored.
        const uint32_t data = NumberAt(m_structs, index * 12ull + 4);
        const uint32_t count = NumberAt(m_structs, index * 12ull + 8);
        if (count == 1)
            result.fields.push_back(Field(data));
        // An overlong count ends in Broken as soon as the indices run out.
        if (count > 1)
            for (uint32_t i = 0; i < count; ++i)
                result.fields.push_back(Field(NumberAt(m_fieldIndices, data + 4ull * i)));
        return result;
    }

private:
    static std::span<const std::byte> Section(std::span<const std::byte> file, size_t place, size_t unit) {
        return Part(file, NumberAt(file, place), uint64_t(NumberAt(file, place + 4)) * unit);
    }

    GffField Field(uint32_t index) {
        const auto label = ToText(Part(m_labels, NumberAt(m_fields, index * 12ull + 4) * 16ull, 16));
        // A label of full 16 characters has no zero; find then gives npos and substr keeps it
        // whole. The type is cast unchecked, since Value throws for one it doesn't know.
        GffField field{.label = label.substr(0, label.find('\0')),
                       .type = static_cast<GffType>(NumberAt(m_fields, index * 12ull))};
        Value(field, NumberAt(m_fields, index * 12ull + 8));
        return field;
    }

    void Value(GffField& field, uint32_t data) {
        switch (field.type) {
        case GffType::Byte:
        case GffType::Word:
        case GffType::DWord:
            field.number = data;
            return;
        case GffType::Char:
        case GffType::Int:
            field.number = static_cast<int32_t>(data);
            return;
        case GffType::DWord64:
            // Low word first: words 1 and 2 give 0x200000001.
            field.number =
                static_cast<int64_t>(NumberAt(m_data, data) | uint64_t(NumberAt(m_data, data + 4ull)) << 32);
            return;
        case GffType::Float:
            field.floats[0] = std::bit_cast<float>(data);
            return;
        case GffType::Quaternion:
            return Floats(field, data, 4);
        case GffType::Vector:
            return Floats(field, data, 3);
        case GffType::String:
        case GffType::Void:
            field.text = ToText(Part(m_data, data + 4ull, NumberAt(m_data, data)));
            return;
        case GffType::Name:
            // A name's length takes one byte, not four as a string's.
            field.text =
                ToText(Part(m_data, data + 1ull, std::to_integer<uint8_t>(Part(m_data, data, 1)[0])));
            return;
        case GffType::Localized:
            return Localized(field, data);
        case GffType::Struct:
            field.children.push_back(Struct(data));
            return;
        case GffType::List:
            for (uint32_t i = 0, count = NumberAt(m_listIndices, data); i < count; ++i)
                field.children.push_back(Struct(NumberAt(m_listIndices, data + 4ull + 4ull * i)));
            return;
        }
        throw Broken();
    }

    void Floats(GffField& field, uint32_t data, size_t count) {
        for (size_t i = 0; i < count; ++i)
            field.floats[i] = std::bit_cast<float>(NumberAt(m_data, data + 4ull * i));
    }

    void Localized(GffField& field, uint32_t data) {
        const auto record = Part(m_data, data + 4ull, NumberAt(m_data, data));
        field.number = static_cast<int32_t>(NumberAt(record, 0));
        if (field.number == -1)
            field.text = ToText(Part(record, 8, NumberAt(record, 4)));
        // The record must be used up exactly: 4 bytes for a reference, otherwise 8 and the text.
        if (record.size() != (field.number == -1 ? 8 + field.text.size() : 4))
            throw Broken();
    }

    std::span<const std::byte> m_structs, m_fields, m_labels, m_data, m_fieldIndices, m_listIndices;
    size_t m_visits = 0;
};

} // namespace

// The try covers the whole function, the reader's constructor included; a file under eight bytes
// already fails in the first Part.
std::optional<GffFile> ReadGff(std::span<const std::byte> bytes) try {
    if (ToText(Part(bytes, 4, 4)) != "V3.2")
        return std::nullopt;
    return GffFile{ToText(Part(bytes, 0, 4)), TreeReader(bytes).Struct(0)};
} catch (const Broken&) {
    return std::nullopt;
}

} // namespace kit
