/*
 * Finds a single source by its file name, and gives the shape builder its `.parts` files that way.
 */
#include "kit/props/Parts.h"

namespace kit {

Source FindSource(Job& job, const std::string& fileName, const SourcePlace& namedAt) {
    auto sources = job.ReadAll(fileName);
    // Folders don't count, so the same file name in two of them fails below.
    std::erase_if(sources, [&](const Source& source) {
        return std::filesystem::path(source.path).filename() != fileName;
    });
    if (sources.size() != 1)
        namedAt.Fail((sources.empty() ? "there is no file \"" : "several files are named \"") + fileName +
                     "\"");
    return std::move(sources[0]);
}

// Refers to the job, which must outlive the finder.
shapes::Builder::Finder PartsFinder(Job& job) {
    return [&job](const std::string& name, const SourcePlace& where) {
        Source source = FindSource(job, name + ".parts", where);
        return shapes::Builder::File{std::move(source.path), std::move(source.text)};
    };
}

} // namespace kit
