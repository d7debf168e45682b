#pragma once

// The records of a MOD file.

#include "platform/ByteReader.h"

#include <optional>

struct ModuleHeader {
    char signature[8];
    uint32_t stringCount;
    uint32_t stringSize;
    uint32_t resourceCount;
    uint32_t stringOffset;
    uint32_t keyOffset;
    uint32_t resourceOffset;
    char unused[128];
};
static_assert(sizeof(ModuleHeader) == 160);

struct ModuleKey {
    unsigned char name[16];
    uint32_t id;
    uint16_t type;
    uint16_t unused;
};
static_assert(sizeof(ModuleKey) == 24);

// Nothing when the file is no module or holds no resources.
inline std::optional<ModuleHeader> ReadModuleHeader(ByteReader in) {
    const auto header = in.Read<ModuleHeader>();
    if (!in.Ok() || std::memcmp(header.signature, "MOD V1.0", 8) != 0 || header.resourceCount == 0)
        return std::nullopt;
    return header;
}
