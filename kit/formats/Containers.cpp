/*
 * Writes the containers front to back without going back to patch anything: the offsets are added
 * up from counts and sizes before the data they point to is appended. This holds only while the
 * loop that adds up offsets and the loop that appends data visit the resources in the same order.
 * The key table finds a resource by its position in its BIF file, so it relies on the order in
 * which WriteBif numbers them.
 */
#include "kit/formats/Containers.h"

#include <stdexcept>

namespace kit {

namespace {

constexpr size_t NameWidth = 16;
constexpr size_t ModuleHeaderSize = 160;
constexpr size_t ImageHeaderSize = 20;
constexpr size_t ResourcesPerContainer = 16384;

void CheckCount(size_t count) {
    if (count == 0 || count > ResourcesPerContainer)
        throw std::invalid_argument("a container holds 1 to 16,384 resources, not " + std::to_string(count));
}

} // namespace

Bytes WriteBif(const Resources& resources) {
    constexpr size_t headerSize = 20, entrySize = 16;
    CheckCount(resources.size());
    ByteWriter out;
    out.Text("BIFFV1  ").U32(resources.size()).U32(0).U32(headerSize);
    size_t offset = headerSize + entrySize * resources.size();
    for (size_t i = 0; i < resources.size(); ++i) {
        out.U32(i).U32(offset).U32(resources[i].data.size()).U32(resources[i].type);
        offset += resources[i].data.size();
    }
    for (const auto& resource : resources)
        out.Append(resource.data);
    return out.Take();
}

Bytes WriteKeyTable(const std::vector<BifFile>& files) {
    constexpr size_t headerSize = 24, entrySize = 12;
    // Both start behind the file entries. The loop then moves the key list past the names, each
    // with its closing zero, while the first name stays where it is.
    size_t keys = 0, nameOffset = headerSize + entrySize * files.size(), keyList = nameOffset;
    for (const auto& file : files) {
        keys += file.resources.size();
        keyList += file.name.size() + 1;
    }

    ByteWriter out;
    out.Text("KEY V1  ").U32(files.size()).U32(keys).U32(headerSize).U32(keyList);
    for (const auto& file : files) {
        // The BIF file is built here just to learn its size, which also applies its limits: a file
        // without resources makes the key table throw. The length of the name leaves out the
        // closing zero.
        out.U32(WriteBif(file.resources).size()).U32(nameOffset).U16(file.name.size()).U16(0);
        nameOffset += file.name.size() + 1;
    }
    for (const auto& file : files)
        out.Text(file.name).U8(0);
    for (size_t bif = 0; bif < files.size(); ++bif)
        for (size_t i = 0; i < files[bif].resources.size(); ++i) {
            const auto& resource = files[bif].resources[i];
            // The number of the file stands above the lower 20 bits, the position in the file
            // within them: the second resource of the third file gets 0x200001. Positions stay
            // below 16,384, so the two can't overlap.
            out.Padded(resource.name, NameWidth).U16(resource.type).U32(bif << 20 | i);
        }
    return out.Take();
}

Bytes WriteModule(const Resources& resources, const std::vector<ModuleText>& texts) {
    constexpr size_t keySize = 24, entrySize = 8;
    CheckCount(resources.size());
    ByteWriter strings;
    for (const auto& text : texts)
        strings.U32(text.language).U32(text.text.size()).Text(text.text);

    const size_t keyList = ModuleHeaderSize + strings.Size();
    const size_t resourceList = keyList + keySize * resources.size();
    ByteWriter out;
    out.Text("MOD V1.0").U32(texts.size()).U32(strings.Size()).U32(resources.size());
    out.U32(ModuleHeaderSize).U32(keyList).U32(resourceList);
    // Fills the rest of the header, so that the strings start where the header says.
    out.Zeros(ModuleHeaderSize - out.Size()).Append(strings.Take());
    for (size_t i = 0; i < resources.size(); ++i)
        out.Padded(resources[i].name, NameWidth).U32(i).U16(resources[i].type).U16(0);
    // The data follows both lists. One resource without texts has its key at 160, its entry at 184
    // and its data at 192.
    size_t offset = resourceList + entrySize * resources.size();
    for (const auto& resource : resources) {
        out.U32(offset).U32(resource.data.size());
        offset += resource.data.size();
    }
    for (const auto& resource : resources)
        out.Append(resource.data);
    return out.Take();
}

Bytes WriteResourceImage(const Resources& resources) {
    constexpr size_t keySize = 32;
    CheckCount(resources.size());
    ByteWriter out;
    out.Zeros(12).U32(resources.size()).U32(ImageHeaderSize);
    size_t offset = ImageHeaderSize + keySize * resources.size();
    for (size_t i = 0; i < resources.size(); ++i) {
        const auto& resource = resources[i];
        out.Padded(resource.name, NameWidth).U16(resource.type).U16(0);
        // There is no second list as in a module: each key of 32 bytes carries the offset and size
        // of its own data.
        out.U32(i).U32(offset).U32(resource.data.size());
        offset += resource.data.size();
    }
    for (const auto& resource : resources)
        out.Append(resource.data);
    return out.Take();
}

} // namespace kit
