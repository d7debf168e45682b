#pragma once

// Trees of named fields: templates, saves, dialogues. Written from a value, and read back into one.
//
//     kit::GffStruct top;
//     top.Byte("Level", 3).String("Tag", "mara");
//     top.List("Items", {kit::GffStruct(7).Name("Template", "lantern")});
//     const kit::Bytes bytes = kit::WriteGff("CRE ", top);
//
// The reader shares no code with the game's, so tests can verify with it what the game writes.

#include "kit/Bytes.h"

#include <array>
#include <optional>

namespace kit {

enum class GffType : uint32_t {
    Byte = 0,
    Char = 1,
    Word = 2,
    DWord = 4,
    Int = 5,
    DWord64 = 6,
    Float = 8,
    String = 10,
    Name = 11,
    Void = 13,
    Struct = 14,
    List = 15,
    Quaternion = 16,
    Vector = 17,
    Localized = 18,
};

struct GffStruct;

// One field. Which members count follows from the type; the others stay empty.
struct GffField {
    std::string label;
    GffType type;
    int64_t number = 0; // whole numbers, and the reference of a localized text (-1: `text` holds it)
    std::array<float, 4> floats{};   // float; vector x, y, z; quaternion w, x, y, z
    std::string text;                // string, name, localized text, the bytes of a VOID
    std::vector<GffStruct> children; // the one struct, or the elements of a list

    bool operator==(const GffField&) const;
};

struct GffStruct {
    explicit GffStruct(uint32_t id = 0xFFFFFFFF)
        : id(id) {}

    uint32_t id;
    std::vector<GffField> fields;

    GffStruct& Byte(std::string_view label, uint8_t value);
    GffStruct& Char(std::string_view label, int8_t value);
    GffStruct& Word(std::string_view label, uint16_t value);
    GffStruct& DWord(std::string_view label, uint32_t value);
    GffStruct& Int(std::string_view label, int32_t value);
    GffStruct& DWord64(std::string_view label, uint64_t value);
    GffStruct& Float(std::string_view label, float value);
    GffStruct& String(std::string_view label, std::string_view value);
    GffStruct& Name(std::string_view label, std::string_view value);
    GffStruct& Void(std::string_view label, std::span<const std::byte> value);
    GffStruct& Quaternion(std::string_view label, float w, float x, float y, float z);
    GffStruct& Vector(std::string_view label, float x, float y, float z);
    GffStruct& Localized(std::string_view label, uint32_t reference);
    GffStruct& Localized(std::string_view label, std::string_view text);
    GffStruct& Struct(std::string_view label, GffStruct value);
    GffStruct& List(std::string_view label, std::vector<GffStruct> elements);

    // The first field of that label, or null.
    const GffField* Find(std::string_view label) const;

    bool operator==(const GffStruct&) const;
};

// `fileType` has four characters: "SAV ".
Bytes WriteGff(std::string_view fileType, const GffStruct& top);

struct GffFile {
    std::string fileType;
    GffStruct top;
};

// Nothing for a file that breaks the format anywhere.
std::optional<GffFile> ReadGff(std::span<const std::byte> bytes);

// The readable form that the sample game's sources use. Throws std::invalid_argument, naming the line.
//
//     GFF "CRE "
//     BYTE Level 3
//     STRING Tag "mara"
//     VECTOR Position 1.5 2 0
//     LOCALIZED Greeting 1042            or: LOCALIZED Greeting "Well met."
//     STRUCT Home 2 {                    the number is the struct's id
//         NAME Area lantern_quay
//     }
//     LIST Items {
//         7 {
//             NAME Template lantern      # a comment runs to the end of the line
//         }
//     }
GffFile ParseGffText(std::string_view text);

} // namespace kit
