/*
 * Builds trees of labelled fields through chainable calls and turns a finished tree into the bytes
 * of a GFF V3.2 file. WriteGff hands the top struct to a TreeWriter, which walks the tree depth
 * first: structs add their fields, fields their labels and values, and a value may be a struct or
 * list that starts the walk again. Six buffers grow side by side and refer to one another by row
 * number or byte offset. Finish sets them behind a header, so it has to come last.
 */
#include "kit/formats/Gff.h"

#include <algorithm>
#include <bit>
#include <map>
#include <stdexcept>

namespace kit {

// Defaulted here rather than in the class, because a field holds structs and a struct holds
// fields, and comparing needs both types complete. Floats compare by value, so a NaN makes two
// trees unequal.
bool GffField::operator==(const GffField&) const = default;
bool GffStruct::operator==(const GffStruct&) const = default;

namespace {

GffStruct& Add(GffStruct& owner, GffField field) {
    owner.fields.push_back(std::move(field));
    return owner;
}

GffStruct& AddNumber(GffStruct& owner, std::string_view label, GffType type, int64_t value) {
    return Add(owner, {.label = std::string(label), .type = type, .number = value});
}

GffStruct& AddText(GffStruct& owner, std::string_view label, GffType type, std::string text) {
    return Add(owner, {.label = std::string(label), .type = type, .text = std::move(text)});
}

GffStruct& AddFloats(GffStruct& owner, std::string_view label, GffType type, std::array<float, 4> floats) {
    return Add(owner, {.label = std::string(label), .type = type, .floats = floats});
}

} // namespace

GffStruct& GffStruct::Byte(std::string_view label, uint8_t value) {
    return AddNumber(*this, label, GffType::Byte, value);
}

GffStruct& GffStruct::Char(std::string_view label, int8_t value) {
    return AddNumber(*this, label, GffType::Char, value);
}

GffStruct& GffStruct::Word(std::string_view label, uint16_t value) {
    return AddNumber(*this, label, GffType::Word, value);
}

GffStruct& GffStruct::DWord(std::string_view label, uint32_t value) {
    return AddNumber(*this, label, GffType::DWord, value);
}

GffStruct& GffStruct::Int(std::string_view label, int32_t value) {
    return AddNumber(*this, label, GffType::Int, value);
}

GffStruct& GffStruct::DWord64(std::string_view label, uint64_t value) {
    // Values from 2^63 up turn negative but keep their bits; the reader casts the same way, so
    // both trees compare equal.
    return AddNumber(*this, label, GffType::DWord64, static_cast<int64_t>(value));
}

GffStruct& GffStruct::Float(std::string_view label, float value) {
    return AddFloats(*this, label, GffType::Float, {value});
}

GffStruct& GffStruct::String(std::string_view label, std::string_view value) {
    return AddText(*this, label, GffType::String, std::string(value));
}

GffStruct& GffStruct::Name(std::string_view label, std::string_view value) {
    return AddText(*this, label, GffType::Name, std::string(value));
}

GffStruct& GffStruct::Void(std::string_view label, std::span<const std::byte> value) {
    return AddText(*this, label, GffType::Void, ToText(value));
}

GffStruct& GffStruct::Quaternion(std::string_view label, float w, float x, float y, float z) {
    return AddFloats(*this, label, GffType::Quaternion, {w, x, y, z});
}

GffStruct& GffStruct::Vector(std::string_view label, float x, float y, float z) {
    return AddFloats(*this, label, GffType::Vector, {x, y, z});
}

GffStruct& GffStruct::Localized(std::string_view label, uint32_t reference) {
    // 0xFFFFFFFF becomes -1, the mark for a text held in the field, and so equals an empty
    // embedded text.
    return AddNumber(*this, label, GffType::Localized, static_cast<int32_t>(reference));
}

GffStruct& GffStruct::Localized(std::string_view label, std::string_view text) {
    return Add(
        *this,
        {.label = std::string(label), .type = GffType::Localized, .number = -1, .text = std::string(text)});
}

GffStruct& GffStruct::Struct(std::string_view label, GffStruct value) {
    return Add(*this, {.label = std::string(label), .type = GffType::Struct, .children = {std::move(value)}});
}

GffStruct& GffStruct::List(std::string_view label, std::vector<GffStruct> elements) {
    return Add(*this, {.label = std::string(label), .type = GffType::List, .children = std::move(elements)});
}

// The pointer leads into `fields`, so adding another field to this struct may leave it dangling.
const GffField* GffStruct::Find(std::string_view label) const {
    const auto field = std::ranges::find(fields, label, &GffField::label);
    return field == fields.end() ? nullptr : &*field;
}

namespace {

// Four bytes of type, four of version, then an offset and a count for six sections: 8 + 6 * 8.
constexpr size_t HeaderSize = 56;
constexpr size_t LabelSize = 16;

// Collects the six sections of a file.
class TreeWriter {
public:
    uint32_t Add(const GffStruct& value) {
        // The row is appended before the fields are visited, since nested structs append rows of
        // their own; so the top struct gets row 0, where the reader starts. The data word stays
        // 0xFFFFFFFF without fields, is the field's row number for one, and a byte offset into the
        // field indices for more.
        const size_t index = m_structCount++;
        m_structs.U32(value.id).U32(0xFFFFFFFF).U32(value.fields.size());
        // Collected first and written after the loop, because nested structs add their own runs to
        // m_fieldIndices and would split this one.
        std::vector<uint32_t> indices;
        for (const auto& field : value.fields)
            indices.push_back(Add(field));
        if (indices.size() == 1)
            m_structs.SetU32(index * 12 + 4, indices[0]);
        if (indices.size() > 1) {
            m_structs.SetU32(index * 12 + 4, m_fieldIndices.Size());
            for (const auto fieldIndex : indices)
                m_fieldIndices.U32(fieldIndex);
        }
        return static_cast<uint32_t>(index);
    }

    Bytes Finish(std::string_view fileType) {
        ByteWriter out;
        out.Text(fileType).Text("V3.2");
        size_t offset = HeaderSize;
        // Counts are in rows for the first three sections and in bytes for the others. A top
        // struct with one BYTE puts structs at 56, fields at 68, labels at 80 and the three empty
        // sections at 96. The calls must keep the order in which the buffers are appended below.
        const auto section = [&](const ByteWriter& bytes, size_t unit) {
            out.U32(offset).U32(bytes.Size() / unit);
            offset += bytes.Size();
        };
        section(m_structs, 12);
        section(m_fields, 12);
        section(m_labels, LabelSize);
        section(m_data, 1);
        section(m_fieldIndices, 1);
        section(m_listIndices, 1);
        for (auto* bytes : {&m_structs, &m_fields, &m_labels, &m_data, &m_fieldIndices, &m_listIndices})
            out.Append(bytes->Take());
        return out.Take();
    }

private:
    uint32_t Add(const GffField& field) {
        const size_t index = m_fieldCount++;
        // The data word is zero until Value returns, as a nested struct or list adds more fields
        // in between; the index finds the row again.
        m_fields.U32(static_cast<uint32_t>(field.type)).U32(Label(field.label)).U32(0);
        m_fields.SetU32(index * 12 + 8, Value(field));
        return static_cast<uint32_t>(index);
    }

    uint32_t Label(const std::string& label) {
        // The size is taken before the insertion, so a new label's number is its row in the
        // section; equal labels share one row.
        const auto [entry, isNew] = m_labelNumbers.try_emplace(label, m_labelNumbers.size());
        if (isNew)
            m_labels.Padded(label, LabelSize);
        return entry->second;
    }

    // The field's data word: the value itself, or where it was put.
    uint32_t Value(const GffField& field) {
        const auto offset = static_cast<uint32_t>(m_data.Size());
        switch (field.type) {
        case GffType::Byte:
        case GffType::Char:
        case GffType::Word:
        case GffType::DWord:
        case GffType::Int:
            // Negative numbers are sign-extended to the full word: a CHAR of -1 becomes
            // 0xFFFFFFFF.
            return static_cast<uint32_t>(field.number);
        case GffType::Float:
            return std::bit_cast<uint32_t>(field.floats[0]);
        case GffType::Struct:
            // The struct's row number; at() throws when the field has no child.
            return Add(field.children.at(0));
        case GffType::List:
            return List(field.children);
        case GffType::DWord64:
            m_data.Number(field.number);
            break;
        case GffType::String:
        case GffType::Void:
            m_data.U32(field.text.size()).Text(field.text);
            break;
        case GffType::Name:
            Name(field.text);
            break;
        case GffType::Quaternion:
            m_data.Number(field.floats[0]);
            m_data.Number(field.floats[1]).Number(field.floats[2]).Number(field.floats[3]);
            break;
        case GffType::Vector:
            m_data.Number(field.floats[0]).Number(field.floats[1]).Number(field.floats[2]);
            break;
        case GffType::Localized:
            // The leading size leaves out its own four bytes: "Well met." gives 17, 0xFFFFFFFF, 9
            // and the text, while reference 1042 gives 4 and 1042.
            if (field.number == -1)
                m_data.U32(8 + field.text.size()).U32(0xFFFFFFFF).U32(field.text.size()).Text(field.text);
            else
                m_data.U32(4).U32(static_cast<uint32_t>(field.number));
            break;
        }
        return offset;
    }

    void Name(const std::string& text) {
        if (text.size() > 16)
            throw std::invalid_argument("\"" + text + "\" is too long for a resource's name");
        // Stored in lower case, so a tree with capitals in a name reads back unequal.
        m_data.U8(text.size()).Text(LowerCase(text));
    }

    // The elements' own lists come later in the section, so the block is reserved first.
    uint32_t List(const std::vector<GffStruct>& elements) {
        const size_t block = m_listIndices.Size();
        // A list of two at offset 0 reserves 12 bytes, so a list inside it starts at 12.
        m_listIndices.U32(elements.size()).Zeros(4 * elements.size());
        for (size_t i = 0; i < elements.size(); ++i)
            m_listIndices.SetU32(block + 4 + 4 * i, Add(elements[i]));
        return static_cast<uint32_t>(block);
    }

    ByteWriter m_structs, m_fields, m_labels, m_data, m_fieldIndices, m_listIndices;
    size_t m_structCount = 0, m_fieldCount = 0;
    std::map<std::string, uint32_t> m_labelNumbers;
};

} // namespace

Bytes WriteGff(std::string_view fileType, const GffStruct& top) {
    // Any other length would shift the sections away from the offsets in the header.
    if (fileType.size() != 4)
        throw std::invalid_argument("a file type has four characters");
    TreeWriter writer;
    writer.Add(top);
    return writer.Finish(fileType);
}

} // namespace kit
