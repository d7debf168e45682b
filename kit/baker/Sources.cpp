#include "kit/baker/Sources.h"

#include "kit/Files.h"

#include <algorithm>

namespace kit {

namespace fs = std::filesystem;

Sources::Sources(fs::path folder)
    : m_folder(std::move(folder)) {
    for (fs::recursive_directory_iterator entry(m_folder), end; entry != end; ++entry) {
        const auto name = entry->path().filename().string();
        if (name.starts_with('.'))
            entry.disable_recursion_pending();
        else if (entry->is_regular_file() && !name.ends_with(".md") && name != "CMakeLists.txt")
            m_paths.push_back(entry->path().lexically_relative(m_folder).generic_string());
    }
    std::ranges::sort(m_paths);
}

std::optional<Source> Sources::Read(const std::string& path) const {
    auto text = ReadFile(m_folder / path);
    return text ? std::optional(Source{path, std::move(*text)}) : std::nullopt;
}

std::vector<Source> Sources::ReadAll(std::string_view ending) const {
    std::vector<Source> found;
    for (const auto& path : m_paths)
        if (path.ends_with(ending))
            if (auto source = Read(path))
                found.push_back(std::move(*source));
    return found;
}

} // namespace kit
