#pragma once

// The containers that hold resources: key table with BIF files, module, resource image.

#include "kit/Resource.h"

namespace kit {

using Resources = std::vector<Resource>;

struct BifFile {
    std::string name; // as the key table names it: "data\\tables.bif"
    Resources resources;
};

Bytes WriteBif(const Resources& resources);
Bytes WriteKeyTable(const std::vector<BifFile>& files);

struct ModuleText {
    uint32_t language;
    std::string text;
};

Bytes WriteModule(const Resources& resources, const std::vector<ModuleText>& texts = {});
Bytes WriteResourceImage(const Resources& resources);

} // namespace kit
