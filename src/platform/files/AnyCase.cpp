#include "platform/files/AnyCase.h"

#include "platform/files/Native.h"
#include "platform/files/Paths.h"

#include <dirent.h>
#include <map>
#include <memory>
#include <mutex>
#include <time.h>
#include <unordered_map>

namespace PLX::FsApi {
namespace {

// The names in a folder by their lower-case form. Of several that differ only in case, the first in byte
// order.
using Names = std::unordered_map<std::string, std::string>;

std::shared_ptr<const Names> ReadNames(const std::string& folder) {
    auto names = std::make_shared<Names>();
    const std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(folder.c_str()), closedir);
    while (const dirent* entry = directory ? readdir(directory.get()) : nullptr) {
        const std::string name = entry->d_name;
        const auto [known, isNew] = names->emplace(PLX_NormalizePath(std::string_view(name)), name);
        if (!isNew && name < known->second)
            known->second = name;
    }
    return names;
}

// Games ask for many files that aren't there, so the listings of folders are kept until the folder changes.
class Listings {
public:
    std::shared_ptr<const Names> Of(const std::string& folder) {
        struct stat now;
        if (Native::stat(folder.c_str(), &now) != 0)
            return std::make_shared<Names>();
        const std::lock_guard lock(m_mutex);
        Listing& listing = m_listings[{now.st_dev, now.st_ino}];
        const timespec& changed = now.st_mtim;
        if (!listing.names || !listing.settled || listing.changed.tv_sec != changed.tv_sec ||
            listing.changed.tv_nsec != changed.tv_nsec) {
            // Two changes in quick succession may have the same time stamp.
            constexpr time_t CoarsestClock = 2;
            listing = {changed, time(nullptr) > changed.tv_sec + CoarsestClock, ReadNames(folder)};
        }
        return listing.names;
    }

private:
    struct Listing {
        timespec changed;
        bool settled;
        std::shared_ptr<const Names> names;
    };
    std::mutex m_mutex;
    std::map<std::pair<dev_t, ino_t>, Listing> m_listings;
};

bool Exists(const std::string& path) {
    struct stat ignored;
    return Native::stat(path.c_str(), &ignored) == 0;
}

// The length of the path's prefix above the searched folders; nothing for a path outside them.
std::optional<size_t> SearchedFrom(const std::string& path) {
    if (!path.starts_with('/'))
        return 0;
    if (const auto root = PLX_GetRootOf(path); !root.empty())
        return root.size();
    const std::string current = PLX_GetCurrentDir() + '/';
    return path.starts_with(current) ? std::optional(current.size()) : std::nullopt;
}

} // namespace

std::optional<std::string> findAnyCase(const std::string& path) {
    static Listings& listings = *new Listings; // other threads may still ask while the process ends
    const auto start = SearchedFrom(path);
    if (!start)
        return std::nullopt;

    std::string found = path;
    for (size_t begin = found.find_first_not_of('/', *start); begin != std::string::npos;) {
        const size_t end = std::min(found.find('/', begin), found.size());
        if (!Exists(found.substr(0, end))) {
            const auto names = listings.Of(begin == 0 ? "." : found.substr(0, begin));
            const auto name =
                names->find(PLX_NormalizePath(std::string_view(found).substr(begin, end - begin)));
            if (name == names->end())
                break;
            found.replace(begin, end - begin, name->second);
        }
        begin = found.find_first_not_of('/', end);
    }
    return found == path ? std::nullopt : std::optional(found);
}

} // namespace PLX::FsApi
