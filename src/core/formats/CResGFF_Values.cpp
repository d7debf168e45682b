// The values of fields, one read and one write for each type.

#include "core/formats/CResGFF.h"
#include "platform/ByteReader.h"

#include <bit>

namespace {

CExoString OwnedText(std::string_view text) {
    return {text.data(), static_cast<int>(text.size())};
}

// Views the value's own memory, so the value must outlive the span, and its layout and byte order
// are what gets written.
template <class T>
std::span<const std::byte> BytesOf(const T& value) {
    return std::as_bytes(std::span(&value, 1));
}

// Overload resolution prefers this to the template for strings. The template would give the bytes
// of the string object instead of its characters.
std::span<const std::byte> BytesOf(const CExoString& text) {
    return std::as_bytes(std::span(text.CStr(), text.GetLength()));
}

} // namespace

// For types whose value fits in the field's own data word. The cast keeps the low bits, so a CHAR
// of -1, stored as 0xFFFFFFFF, comes back as -1.
template <class T>
T CResGFF::ReadInline(const CResStruct* owner, GffLabel label, uint32_t type, int& found, T otherwise) const {
    const GffField* field = FindTyped(owner, label, type).field;
    found = field != nullptr;
    return field ? static_cast<T>(field->data) : otherwise;
}

// Gives a reader placed at the field's value. A missing field, a wrong type and a bad offset all
// end as a failed reader, so callers read first and test Ok() once at the end.
ByteReader CResGFF::FindData(const CResStruct* owner, GffLabel label, uint32_t type) const {
    const GffField* field = FindTyped(owner, label, type).field;
    ByteReader in(m_fieldData.Bytes());
    if (!field || !in.Seek(field->data))
        in.Fail();
    return in;
}

template <class T>
T CResGFF::ReadData(const CResStruct* owner, GffLabel label, uint32_t type, int& found,
                    const T& otherwise) const {
    ByteReader in = FindData(owner, label, type);
    const T value = in.Read<T>();
    found = in.Ok();
    return found ? value : otherwise;
}

// Adds a field without looking for the label first. After a second write with the same label,
// reads still find the first field.
int CResGFF::WriteInline(const CResStruct* owner, GffLabel label, uint32_t type, uint32_t value) {
    GffField* field = AddField(owner, label, type);
    if (!field)
        return 0;
    field->data = value;
    return 1;
}

// Stores a value too large for the field's data word: the field gets the current end of the field
// data as its offset, and the parts are then appended there in order.
int CResGFF::WriteData(const CResStruct* owner, GffLabel label, uint32_t type,
                       std::initializer_list<std::span<const std::byte>> parts) {
    // Comes first so that a refused field leaves no stray bytes in the field data.
    if (!WriteInline(owner, label, type, m_fieldData.Count()))
        return 0;
    for (const auto part : parts)
        std::copy(part.begin(), part.end(), m_fieldData.Extend(part.size()));
    return 1;
}

uint8_t CResGFF::ReadFieldBYTE(const CResStruct* owner, GffLabel label, int& found, uint8_t otherwise) const {
    return ReadInline(owner, label, GffType::Byte, found, otherwise);
}

int CResGFF::WriteFieldBYTE(const CResStruct* owner, uint8_t value, GffLabel label) {
    return WriteInline(owner, label, GffType::Byte, value);
}

int8_t CResGFF::ReadFieldCHAR(const CResStruct* owner, GffLabel label, int& found, int8_t otherwise) const {
    return ReadInline(owner, label, GffType::Char, found, otherwise);
}

int CResGFF::WriteFieldCHAR(const CResStruct* owner, int8_t value, GffLabel label) {
    // Widening to 32 bits extends the sign: -1 is stored as 0xFFFFFFFF, not as 0xFF.
    return WriteInline(owner, label, GffType::Char, value);
}

uint16_t CResGFF::ReadFieldWORD(const CResStruct* owner, GffLabel label, int& found,
                                uint16_t otherwise) const {
    return ReadInline(owner, label, GffType::Word, found, otherwise);
}

int CResGFF::WriteFieldWORD(const CResStruct* owner, uint16_t value, GffLabel label) {
    return WriteInline(owner, label, GffType::Word, value);
}

uint32_t CResGFF::ReadFieldDWORD(const CResStruct* owner, GffLabel label, int& found,
                                 uint32_t otherwise) const {
    return ReadInline(owner, label, GffType::DWord, found, otherwise);
}

int CResGFF::WriteFieldDWORD(const CResStruct* owner, uint32_t value, GffLabel label) {
    return WriteInline(owner, label, GffType::DWord, value);
}

int32_t CResGFF::ReadFieldINT(const CResStruct* owner, GffLabel label, int& found, int32_t otherwise) const {
    return ReadInline(owner, label, GffType::Int, found, otherwise);
}

int CResGFF::WriteFieldINT(const CResStruct* owner, int32_t value, GffLabel label) {
    // Negative values pass through the unsigned parameter modulo 2^32: -2 is stored as 0xFFFFFFFE,
    // and the cast in ReadInline restores it.
    return WriteInline(owner, label, GffType::Int, value);
}

float CResGFF::ReadFieldFLOAT(const CResStruct* owner, GffLabel label, int& found, float otherwise) const {
    // The bits travel unchanged, the fallback's too. A numeric conversion would turn 1.5 into 1,
    // while its bits are 0x3FC00000.
    return std::bit_cast<float>(
        ReadInline(owner, label, GffType::Float, found, std::bit_cast<uint32_t>(otherwise)));
}

int CResGFF::WriteFieldFLOAT(const CResStruct* owner, float value, GffLabel label) {
    return WriteInline(owner, label, GffType::Float, std::bit_cast<uint32_t>(value));
}

uint64_t CResGFF::ReadFieldDWORD64(const CResStruct* owner, GffLabel label, int& found,
                                   uint64_t otherwise) const {
    // Eight bytes don't fit in the field's data word, so the field holds an offset into the field
    // data.
    return ReadData(owner, label, GffType::DWord64, found, otherwise);
}

int CResGFF::WriteFieldDWORD64(const CResStruct* owner, uint64_t value, GffLabel label) {
    return WriteData(owner, label, GffType::DWord64, {BytesOf(value)});
}

Quaternion CResGFF::ReadFieldQuaternion(const CResStruct* owner, GffLabel label, int& found,
                                        const Quaternion& otherwise) const {
    return ReadData(owner, label, GffType::Quaternion, found, otherwise);
}

int CResGFF::WriteFieldQuaternion(const CResStruct* owner, const Quaternion& value, GffLabel label) {
    // The struct is written as it lies in memory. Changing the order or types of its members would
    // change the file format, here and for Vector.
    return WriteData(owner, label, GffType::Quaternion, {BytesOf(value)});
}

Vector CResGFF::ReadFieldVector(const CResStruct* owner, GffLabel label, int& found,
                                const Vector& otherwise) const {
    return ReadData(owner, label, GffType::Vector, found, otherwise);
}

int CResGFF::WriteFieldVector(const CResStruct* owner, const Vector& value, GffLabel label) {
    return WriteData(owner, label, GffType::Vector, {BytesOf(value)});
}

// The value is one length byte followed by that many characters, without a terminator.
CResRef CResGFF::ReadFieldCResRef(const CResStruct* owner, GffLabel label, int& found,
                                  const CResRef& otherwise) const {
    ByteReader in = FindData(owner, label, GffType::Name);
    const auto length = in.Read<uint8_t>();
    const auto name = in.Bytes(length);
    found = in.Ok();
    return found ? CResRef(reinterpret_cast<const unsigned char*>(name.data()), length) : otherwise;
}

int CResGFF::WriteFieldCResRef(const CResStruct* owner, const CResRef& value, GffLabel label) {
    // Names are stored in lower case, so a name may come back in other case than it was given:
    // "Door1" is written as the byte 5 and "door1".
    const CExoString name = CExoString(value.GetResRefStr()).LowerCase();
    const auto length = static_cast<uint8_t>(name.GetLength());
    return WriteData(owner, label, GffType::Name, {BytesOf(length), BytesOf(name)});
}

CExoString CResGFF::ReadFieldCExoString(const CResStruct* owner, GffLabel label, int& found,
                                        const CExoString& otherwise) const {
    ByteReader in = FindData(owner, label, GffType::String);
    // The 32-bit length has to be read before the text, and as the argument it is. A length beyond
    // the data shows up in Ok() below.
    const auto text = in.Text(in.Read<uint32_t>());
    found = in.Ok();
    return found ? OwnedText(text) : otherwise;
}

int CResGFF::WriteFieldCExoString(const CResStruct* owner, const CExoString& value, GffLabel label) {
    // The length leaves out any terminator: "abc" takes 4 + 3 = 7 bytes.
    const uint32_t length = value.GetLength();
    return WriteData(owner, label, GffType::String, {BytesOf(length), BytesOf(value)});
}

// The value is a record: its size, a string reference and, only when that is NoReference, a length
// and the text.
CExoLocString CResGFF::ReadFieldCExoLocString(const CResStruct* owner, GffLabel label, int& found,
                                              const CExoLocString& otherwise) const {
    ByteReader in = FindData(owner, label, GffType::Localized);
    // A second reader over just the record keeps the inner reads from running on into the next
    // value.
    ByteReader record(in.Bytes(in.Read<uint32_t>()));
    CExoLocString value(record.Read<uint32_t>());
    if (value.m_dwStringReference == CExoLocString::NoReference)
        value.m_sText = OwnedText(record.Text(record.Read<uint32_t>()));
    // The record must be used up exactly. Bytes left over make the whole value count as not found.
    found = in.Ok() && record.Ok() && record.Left() == 0;
    return found ? value : otherwise;
}

// A reference takes precedence: when there is one, the text isn't written.
int CResGFF::WriteFieldCExoLocString(const CResStruct* owner, const CExoLocString& value, GffLabel label) {
    const uint32_t reference = value.m_dwStringReference;
    if (reference != CExoLocString::NoReference) {
        // The size counts what follows it, so it is 4 for a reference alone.
        const uint32_t size = sizeof(reference);
        return WriteData(owner, label, GffType::Localized, {BytesOf(size), BytesOf(reference)});
    }
    // For the text "abc" the size is 4 + 4 + 3 = 11, and the value takes 15 bytes with the size
    // itself.
    const uint32_t length = value.m_sText.GetLength(), size = sizeof(reference) + sizeof(length) + length;
    return WriteData(owner, label, GffType::Localized,
                     {BytesOf(size), BytesOf(reference), BytesOf(length), BytesOf(value.m_sText)});
}

// On failure the buffer stays untouched and the fallback pointer is returned, so callers must use
// the result rather than assume it is their buffer.
void* CResGFF::ReadFieldVOID(const CResStruct* owner, void* buffer, uint32_t bufferSize, GffLabel label,
                             int& found, void* otherwise) const {
    ByteReader in = FindData(owner, label, GffType::Void);
    const auto bytes = in.Bytes(in.Read<uint32_t>());
    found = in.Ok();
    if (!found)
        return otherwise;
    // A longer value is cut to the buffer and still counts as found. GetFieldVOIDSize tells the
    // full size beforehand.
    std::copy_n(bytes.begin(), std::min<size_t>(bytes.size(), bufferSize), static_cast<std::byte*>(buffer));
    return buffer;
}

uint32_t CResGFF::GetFieldVOIDSize(const CResStruct* owner, GffLabel label) const {
    ByteReader in = FindData(owner, label, GffType::Void);
    // Reads the bytes as well as the size, so that a size running past the field data gives 0. An
    // empty value gives 0 too.
    const auto bytes = in.Bytes(in.Read<uint32_t>());
    return in.Ok() ? static_cast<uint32_t>(bytes.size()) : 0;
}

int CResGFF::WriteFieldVOID(const CResStruct* owner, const void* bytes, uint32_t size, GffLabel label) {
    return WriteData(owner, label, GffType::Void,
                     {BytesOf(size), std::span(static_cast<const std::byte*>(bytes), size)});
}
