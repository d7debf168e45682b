/*
 * Checks the binary writers by walking through their output with a ByteReader, offset by offset,
 * as a reader of the game's files would. The container test writes the same resources as key, bif,
 * module and resource image, and for each resource follows the entry of every form to the data.
 * The table and talk table tests follow their offsets in the same way. The readers move forward as
 * they read, so the order of the Read calls is the order of the fields in the file.
 */
#include "kit/formats/Containers.h"
#include "kit/formats/Table.h"
#include "kit/formats/TalkTable.h"

#include "src/platform/ByteReader.h"

#include <gtest/gtest.h>

// Each format is followed here from its header to the last data, by other code than what wrote it.

namespace {

// Takes exactly the given size and keeps zero bytes, so that an expected terminator can be part of
// the comparison.
std::string TextAt(const kit::Bytes& file, uint64_t offset, uint64_t size) {
    return std::string(ByteReader(file).Part(offset, size).Text(size));
}

ByteReader At(const kit::Bytes& file, uint64_t offset) {
    ByteReader in(file);
    in.Seek(offset);
    return in;
}

uint32_t U32At(const kit::Bytes& file, uint64_t offset) {
    return At(file, offset).Read<uint32_t>();
}

// A name shorter than its field is padded with zeros. One that fills the field, like
// sixteen_letters_ in 16 bytes, has no zero: find then gives npos and substr keeps the whole
// field.
std::string FieldText(std::string_view field) {
    return std::string(field.substr(0, field.find('\0')));
}

} // namespace

TEST(KitContainers, LeadFromTheKeyToTheData) {
    const kit::Resources resources{
        {"hero01.tga", "pixels"}, {"empty.txt", ""}, {"sixteen_letters_.2da", "table"}};
    // The resources go into the second bif, behind one that holds a single other file. That way
    // the key must count both bifs and the entries before its own.
    const auto key = kit::WriteKeyTable({{"data\\a.bif", {{"other.txt", "x"}}}, {"data\\b.bif", resources}});
    const auto bif = kit::WriteBif(resources), module = kit::WriteModule(resources, {{0, "a text"}}),
               image = kit::WriteResourceImage(resources);
    // The bif entries begin at 24 and take 12 bytes, so this is the size in the second one. The
    // offset of its path follows 4 bytes later, and 11 is the length of the path with its zero.
    EXPECT_EQ(U32At(key, 24 + 12), bif.size());
    EXPECT_EQ(TextAt(key, U32At(key, 24 + 12 + 4), 11), std::string("data\\b.bif\0", 11));

    for (size_t i = 0; i < resources.size(); ++i) {
        const auto& [name, type, data] = resources[i];
        SCOPED_TRACE(name);
        const std::string text = kit::ToText(data);

        // An entry takes 16 + 2 + 4 = 22 bytes, and i + 1 skips the one of other.txt.
        auto entry = At(key, U32At(key, 20) + 22 * (i + 1));
        EXPECT_EQ(FieldText(entry.Text(16)), name);
        EXPECT_EQ(entry.Read<uint16_t>(), type);
        // The bits from 20 up hold the index of the bif, here 1, and the lower ones the index
        // within it: the third resource has 0x100002.
        EXPECT_EQ(entry.Read<uint32_t>(), 1u << 20 | i);
        const auto inBif = U32At(bif, 16) + 16 * i;
        EXPECT_EQ(TextAt(bif, U32At(bif, inBif + 4), U32At(bif, inBif + 8)), text);

        entry = At(module, U32At(module, 24) + 24 * i);
        EXPECT_EQ(FieldText(entry.Text(16)), name);
        // The index into the list of offsets and sizes stands before the type, so it has to be
        // read first.
        const auto inList = U32At(module, 28) + 8 * entry.Read<uint32_t>();
        EXPECT_EQ(entry.Read<uint16_t>(), type);
        EXPECT_EQ(TextAt(module, U32At(module, inList), U32At(module, inList + 4)), text);

        entry = At(image, U32At(image, 16) + 32 * i);
        EXPECT_EQ(FieldText(entry.Text(16)), name);
        EXPECT_EQ(entry.Read<uint32_t>(), type);
        EXPECT_EQ(entry.Read<uint32_t>(), i);
        // Read in a statement of its own, because the order in which arguments are evaluated isn't
        // fixed, and the size must be read after the offset.
        const auto offset = entry.Read<uint32_t>();
        EXPECT_EQ(TextAt(image, offset, entry.Read<uint32_t>()), text);
    }
}

TEST(KitTables, BinaryFormLeadsToEveryCell) {
    const auto file =
        kit::WriteTableBinary({{"Name", "Cost"}, {{"0", {"two words", "5"}}, {"1", {"", "5"}}}});
    // The literal is split because "\0" followed by the digit 0 would be read as one octal escape.
    // The length is given because of the zeros: 9 + 11 + 4 + 4 = 28.
    constexpr std::string_view labels("2DA V2.b\nName\tCost\t\0\2\0\0\0"
                                      "0\t1\t",
                                      28);
    ASSERT_EQ(TextAt(file, 0, labels.size()), labels);
    ByteReader offsets = At(file, labels.size());
    // The texts follow four cell offsets and the size of all texts, each of 2 bytes: 28 + 8 + 2 =
    // 38. Offsets count from there.
    const auto texts = labels.size() + 4 * sizeof(uint16_t) + sizeof(uint16_t);
    for (const std::string_view cell : {"two words", "5", "", "5"})
        EXPECT_EQ(TextAt(file, texts + offsets.Read<uint16_t>(), cell.size() + 1), std::string(cell) + '\0');
    EXPECT_EQ(offsets.Read<uint16_t>(), file.size() - texts);
}

TEST(KitTalkTable, EndsWithItsLastEntry) {
    const auto file = kit::WriteTalkTable({{0, {"first"}}, {3, {"last", 17}}}, 2);
    EXPECT_EQ(U32At(file, 8), 2u);
    auto entry = At(file, U32At(file, 16) + 10 * 3);
    EXPECT_EQ(entry.Read<int32_t>(), 17);
    const auto offset = entry.Read<uint32_t>();
    EXPECT_EQ(TextAt(file, offset, entry.Read<uint16_t>()), "last");
    // Nothing is left after entry 3, so the list has four entries and stands at the end of the
    // file, behind the texts.
    EXPECT_EQ(entry.Left(), 0u);
    EXPECT_EQ(At(file, U32At(file, 16) + 10 * 2).Read<int32_t>(), -1) << "a number that was left out";
}
