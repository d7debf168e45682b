/*
 * Sorts baked files into loose ones and resources of containers, then writes the containers and
 * the key table. The path alone decides: a file below a folder with a container's extension
 * becomes a resource of it. Claim remembers who made each name, so that no second source can make
 * it unnoticed. Finish moves the contents out, so it comes once, after the last Add.
 */
#include "kit/baker/Packing.h"

#include "kit/SourceText.h"

#include <algorithm>

namespace kit {

namespace {

constexpr std::string_view Containers[] = {".bif", ".mod", ".rim"};
constexpr char KeyTable[] = "chitin.key";
constexpr size_t LongestResourceName = 16;

// The part of the path that names a container, or nothing.
std::string ContainerOf(const std::filesystem::path& path) {
    std::filesystem::path container;
    // Only the folders are looked at, so a file that is itself called "pier.rim" stays loose. The
    // outermost container wins: "data/pier.rim/old.mod/a.mdl" goes into "data/pier.rim".
    for (const auto& part : path.parent_path()) {
        container /= part;
        if (std::ranges::count(Containers, part.extension().string()))
            return container.string();
    }
    return {};
}

} // namespace

void Packing::Claim(const std::string& source, const std::string& what) {
    // try_emplace leaves an earlier maker in place, which the complaint can then name.
    if (const auto [maker, isNew] = m_makers.try_emplace(what, source); !isNew)
        throw SourceError(source + ": the " + what + " is also made by " + maker->second);
}

void Packing::Add(const std::string& source, const std::filesystem::path& path, Bytes bytes) {
    const std::string container = ContainerOf(path);
    if (container.empty()) {
        Claim(source, "file " + path.string());
        m_files[path.string()] = std::move(bytes);
        return;
    }
    // Claimed with its first resource only, since many sources may fill one container. A loose
    // file at the same path is refused.
    if (!m_containers.contains(container))
        Claim(source, "file " + container);
    const std::string fileName = path.filename().string();
    // Claimed without the container: "pier.mdl" can't be in two of them, even if their folders
    // differ.
    Claim(source, "resource " + fileName);
    if (path.stem().string().size() > LongestResourceName)
        throw SourceError(source + ": the name of the resource " + fileName + " has more than 16 characters");
    try {
        m_containers[container].emplace_back(fileName, std::move(bytes));
    } catch (const std::invalid_argument& error) {
        throw SourceError(source + ": " + error.what());
    }
}

BakedFiles Packing::Finish() {
    std::vector<BifFile> bifs;
    for (auto& [path, resources] : m_containers) {
        if (path.ends_with(".bif")) {
            std::string name = path;
            // The key table gets "data\quay.bif", while the baked file keeps its path with '/'.
            std::ranges::replace(name, '/', '\\');
            // Must come before the next line, which moves the resources away.
            m_files[path] = WriteBif(resources);
            bifs.push_back({name, std::move(resources)});
        } else {
            m_files[path] = path.ends_with(".rim") ? WriteResourceImage(resources) : WriteModule(resources);
        }
    }
    if (!bifs.empty()) {
        Claim("the baker", std::string("file ") + KeyTable);
        m_files[KeyTable] = WriteKeyTable(bifs);
    }
    return std::move(m_files);
}

} // namespace kit
