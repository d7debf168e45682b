/*
 * Hands out stretches of the two byte spans after checking their bounds, and charges each against
 * one allowance for the whole model. StoredRecord reads fields from such a stretch in file order,
 * and comes back to the image for strings and lists. The first failed check sticks and makes later
 * requests come out empty.
 */
#include "engine/models/binary/ModelImage.h"

namespace {

// A sound file has each of its bytes read about once.
constexpr uint64_t ReadsPerByte = 16;

} // namespace

// A model of 1000 bytes in both spans may have 16000 read. The upper limit keeps the total below 2
// GB, however large the files are.
ModelImage::ModelImage(Bytes records, Bytes vertexData)
    : m_records(records)
    , m_vertexData(vertexData)
    , m_allowance(std::min<uint64_t>(ReadsPerByte * (records.size() + vertexData.size()), INT32_MAX / 4)) {}

// The answer covers earlier faults too, so a condition that holds still gives false after one.
bool ModelImage::Require(bool condition, const char* fault) {
    if (!condition && !m_fault)
        m_fault = fault;
    return Ok();
}

bool ModelImage::Spend(uint64_t bytes) {
    if (Require(bytes <= m_allowance, "Its links name far more data than it holds."))
        m_allowance -= bytes;
    return Ok();
}

ModelImage::Bytes ModelImage::Take(Bytes source, int64_t offset, int64_t count, size_t elementSize) {
    // An empty array may have any offset, even one outside the file.
    if (count == 0)
        return {};
    ByteReader in(source);
    in.Seek(offset);
    const Bytes bytes = in.Bytes(count * elementSize);
    return Require(count > 0 && in.Ok(), "A link leads outside the file.") && Spend(bytes.size()) ? bytes
                                                                                                  : Bytes();
}

std::string ModelImage::String(int32_t offset) {
    if (!Require(offset >= 0 && offset < std::ssize(m_records), "A name lies outside the file."))
        return {};
    const std::string_view rest = ByteReader(m_records.subspan(offset)).Text(m_records.size() - offset);
    const size_t length = rest.find('\0');
    if (!Require(length != std::string_view::npos, "A name has no end.") || !Spend(length))
        return {};
    return std::string(rest.substr(0, length));
}

// The whole field is consumed, but its last byte is never used: 32 bytes give at most 31
// characters, even without a terminator.
std::string StoredRecord::Name(size_t size) {
    const std::string_view field = m_in.Text(size).substr(0, size - 1);
    return std::string(field.substr(0, field.find('\0')));
}

StoredRecord::Place StoredRecord::ListPlace() {
    const Place place = ArrayPlace();
    Skip(sizeof(int32_t));
    return place;
}

void StoredRecord::ReadField(List<std::string>& strings) {
    ReadList(strings, sizeof(int32_t),
             [this](StoredRecord& in, std::string& text) { text = m_image.String(in.Get<int32_t>()); });
}
