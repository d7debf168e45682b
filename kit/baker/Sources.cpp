/*
 * Lists the files of the folder and its foundations once, when it is made, but reads their texts
 * anew at each call. ReadAll goes by this list. Read looks in the folders themselves, the own one
 * first and then the foundations in their order, so it also finds files that the list leaves out.
 */
#include "kit/baker/Sources.h"

#include "kit/Files.h"

#include <algorithm>
#include <set>

namespace kit {

namespace fs = std::filesystem;

static std::vector<std::string> ListSources(const fs::path& folder) {
    std::vector<std::string> paths;
    for (fs::recursive_directory_iterator entry(folder), end; entry != end; ++entry) {
        const auto name = entry->path().filename().string();
        if (name.starts_with('.') || name.ends_with('~')) // hidden, or an editor's copy
            entry.disable_recursion_pending();
        else if (entry->is_regular_file() && !name.ends_with(".md") && name != "CMakeLists.txt")
            paths.push_back(entry->path().lexically_relative(folder).generic_string());
    }
    std::ranges::sort(paths);
    return paths;
}

// The members are set in the order of their declaration: the paths need the folder, and the
// readable paths begin as a copy of them.
Sources::Sources(fs::path folder, const std::vector<fs::path>& foundations)
    : m_folders{std::move(folder)}
    , m_paths(ListSources(m_folders[0]))
    , m_readablePaths(m_paths) {
    for (const fs::path& foundation : foundations) {
        m_folders.push_back(foundation);
        // Collected before this foundation's own paths are added, so two files of one name within
        // it both stay. Only file names count: "quay/a.script" hides "lib/a.script" of a
        // foundation.
        std::set<fs::path> taken;
        for (const fs::path path : m_readablePaths)
            taken.insert(path.filename());
        // Each foundation's paths come sorted behind those that are already listed.
        for (const std::string& path : ListSources(foundation))
            if (!taken.contains(fs::path(path).filename()))
                m_readablePaths.push_back(path);
    }
}

std::optional<Source> Sources::Read(const std::string& path) const {
    for (const fs::path& folder : m_folders)
        if (auto text = ReadFile(folder / path))
            return Source{path, std::move(*text)};
    return std::nullopt;
}

std::vector<Source> Sources::ReadAll(std::string_view ending) const {
    std::vector<Source> found;
    for (const auto& path : m_readablePaths)
        if (path.ends_with(ending))
            if (auto source = Read(path))
                found.push_back(std::move(*source));
    return found;
}

} // namespace kit
