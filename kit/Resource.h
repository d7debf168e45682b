#pragma once

// A resource as containers hold it: a name of at most 16 characters, a type and the data.

#include "kit/Bytes.h"

namespace kit {

// The type of an extension such as "2da", in any case; 0xFFFF for one that is no type.
uint16_t ResourceType(std::string_view extension);
std::string ResourceExtension(uint16_t type);

struct Resource {
    // From a file name: Resource("hero01.tga", bytes).
    Resource(std::string_view fileName, Bytes data);
    Resource(std::string_view fileName, std::string_view text)
        : Resource(fileName, ToBytes(text)) {}
    Resource(std::string name, uint16_t type, Bytes data)
        : name(std::move(name))
        , type(type)
        , data(std::move(data)) {}

    std::string name;
    uint16_t type;
    Bytes data;
};

} // namespace kit
