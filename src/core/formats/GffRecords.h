#pragma once

// What a GFF file consists of, as it stands in the file. Offsets count from the start of the file unless a
// comment says otherwise. Nothing in a file is aligned.

#include <cstdint>
#include <cstring>

inline constexpr char GffVersion[4] = {'V', '3', '.', '2'};

#pragma pack(push, 1)

struct GffHeader {
    struct Section {
        uint32_t offset;
        uint32_t count; // entries of the first three sections, bytes of the others
    };

    char fileType[4];
    char version[4];
    Section structs;
    Section fields;
    Section labels;
    Section fieldData;
    Section fieldIndices;
    Section listIndices;
};
static_assert(sizeof(GffHeader) == 56);

struct GffWord {
    GffWord(uint32_t value = 0)
        : value(value) {}
    operator uint32_t() const { return value; }

    uint32_t value;
};

struct GffStruct {
    uint32_t id;
    // The index of a single field; with more, the offset in the field indices of a block with all of them.
    GffWord data;
    uint32_t fieldCount;
};
static_assert(sizeof(GffStruct) == 12);

struct GffField {
    uint32_t type;
    uint32_t label;
    // The value, the index of a struct, or an offset: in the list indices for a list, else in the field data.
    GffWord data;
};
static_assert(sizeof(GffField) == 12);

// Filled up with NULs, and without a terminator when all 16 characters are used. Longer texts are cut.
struct GffLabel {
    GffLabel() = default;
    // This is inline, so that literal labels are built at compile time.
    GffLabel(const char* label) {
        if (label)
            std::strncpy(text, label, sizeof(text));
        else
            text[1] = '?';
    }

    // Made from a null pointer: the label of no field.
    bool IsNull() const { return text[0] == '\0' && text[1] != '\0'; }

    bool operator==(const GffLabel& other) const { return std::memcmp(text, other.text, sizeof(text)) == 0; }

    __attribute__((nonstring)) char text[16] = {};
};
static_assert(sizeof(GffLabel) == 16);

#pragma pack(pop)
