#pragma once

// Gathers baked files, and packs those whose path leads into a container.

#include "kit/baker/Baker.h"
#include "kit/formats/Containers.h"

namespace kit {

class Packing {
public:
    // Refuses a file that is there already, and a resource that is in any container already.
    void Add(const std::string& source, const std::filesystem::path& path, Bytes bytes);
    BakedFiles Finish();

private:
    void Claim(const std::string& source, const std::string& what);

    BakedFiles m_files;
    std::map<std::string, Resources> m_containers;
    std::map<std::string, std::string> m_makers; // the source of each file and resource
};

} // namespace kit
