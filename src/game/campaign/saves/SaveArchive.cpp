/*
 * Packs the files of a save into one block of bytes and takes such a block apart. A signature, a
 * version and a count come first, then the name, size and checksum of each file, and last the
 * contents in the same order. Both directions share the checks on names and the checksum. The
 * files that the reader returns point into the given bytes, which must outlive them.
 */
#include "game/campaign/saves/SaveArchive.h"

#include "platform/ByteReader.h"
#include "platform/text/Ascii.h"

#include <set>
#include <zlib.h>

namespace {

constexpr std::string_view Signature = "SAC ";
constexpr uint32_t Version = 1;
constexpr size_t MostFiles = 1024;
constexpr size_t LongestName = 255;

// The name counts too: a file under a damaged name would be lost as surely as a damaged file.
uint32_t Checksum(const ArchivedFile& file) {
    const auto add = [](uLong sum, auto bytes) {
        // An empty span may have a null pointer, for which zlib returns its initial value and
        // would drop the sum of the name.
        return bytes.empty() ? sum : crc32_z(sum, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    };
    return static_cast<uint32_t>(add(add(0, std::string_view(file.name)), file.contents));
}

bool HavePlainNames(std::span<const ArchivedFile> files) {
    std::set<std::string> seen;
    return std::ranges::all_of(files, [&](const ArchivedFile& file) {
        // Compares in lower case, so "A.gff" and "a.gff" count as the same name twice.
        return IsArchivableName(file.name) && seen.insert(AsciiLowerCase(file.name)).second;
    });
}

template <class Range>
void Append(std::vector<std::byte>& out, const Range& range) {
    const auto bytes = std::as_bytes(std::span(range));
    out.insert(out.end(), bytes.begin(), bytes.end());
}

template <class T>
void AppendNumber(std::vector<std::byte>& out, size_t value) {
    const T stored[] = {static_cast<T>(value)};
    Append(out, stored);
}

} // namespace

bool IsArchivableName(const std::string& name) {
    const auto isControl = [](unsigned char character) { return character < ' '; };
    return !name.empty() && name.size() <= LongestName && name != "." && name.find("..") == name.npos &&
           name.find_first_of("/\\:") == name.npos && std::ranges::none_of(name, isControl);
}

std::optional<std::vector<std::byte>> PackSaveArchive(std::span<const ArchivedFile> files) {
    if (files.size() > MostFiles || !HavePlainNames(files))
        return std::nullopt;
    // One file "a.gff" of 10 bytes takes 12 bytes for the start, 2 + 5 + 4 + 4 for its entry and
    // 10 for its contents: 37 in all.
    std::vector<std::byte> archive;
    Append(archive, Signature);
    AppendNumber<uint32_t>(archive, Version);
    AppendNumber<uint32_t>(archive, files.size());
    size_t contentsSize = 0;
    // Works on a copy, since the checksum must cover the name in lower case, as it is stored.
    for (ArchivedFile file : files) {
        file.name = AsciiLowerCase(file.name);
        AppendNumber<uint16_t>(archive, file.name.size());
        Append(archive, file.name);
        AppendNumber<uint32_t>(archive, file.contents.size());
        AppendNumber<uint32_t>(archive, Checksum(file));
        contentsSize += file.contents.size();
    }
    if (archive.size() + contentsSize > LargestSaveArchive)
        return std::nullopt;
    archive.reserve(archive.size() + contentsSize);
    for (const ArchivedFile& file : files)
        Append(archive, file.contents);
    return archive;
}

std::optional<std::vector<ArchivedFile>> ReadSaveArchive(std::span<const std::byte> archive) {
    ByteReader in(archive);
    if (archive.size() > LargestSaveArchive || in.Text(Signature.size()) != Signature ||
        in.Read<uint32_t>() != Version)
        return std::nullopt;
    const auto count = in.Read<uint32_t>();
    // Checked before the count is used to allocate the vectors.
    if (count > MostFiles)
        return std::nullopt;

    struct Measures {
        uint32_t size;
        uint32_t checksum;
    };
    std::vector<ArchivedFile> files(count);
    std::vector<Measures> measures(count);
    for (uint32_t i = 0; i < count; ++i) {
        files[i].name = in.Text(in.Read<uint16_t>());
        measures[i] = in.Read<Measures>();
    }
    for (uint32_t i = 0; i < count && in.Ok(); ++i) {
        files[i].contents = in.Bytes(measures[i].size);
        if (Checksum(files[i]) != measures[i].checksum)
            in.Fail();
    }
    // Bytes left over after the last file also make the archive invalid.
    if (!in.Ok() || in.Left() > 0 || !HavePlainNames(files))
        return std::nullopt;
    // Done after the checksums, which cover the names exactly as the archive has them.
    for (ArchivedFile& file : files)
        file.name = AsciiLowerCase(file.name);
    return files;
}
