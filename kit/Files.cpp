/*
 * Reads and writes whole files in binary mode, so line ends stay as they are.
 */
#include "kit/Files.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

#include <unistd.h>

namespace kit {

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    std::ifstream in(path, std::ios::binary);
    if (std::error_code error; !in || !std::filesystem::is_regular_file(path, error))
        return std::nullopt;
    std::ostringstream contents;
    contents << in.rdbuf();
    return std::move(contents).str();
}

void WriteFile(const std::filesystem::path& path, std::string_view contents) {
    if (path.has_parent_path())
        std::filesystem::create_directories(path.parent_path());
    // The thread's id keeps apart the drafts of threads that write the same path at once. The
    // draft lies beside its target, so the rename can replace that in one step.
    const std::string unfinished = path.string() + ".new" + std::to_string(gettid());
    std::ofstream out(unfinished, std::ios::binary);
    out << contents;
    out.close();
    // Asked after close, which flushes: a full disk may show only there.
    if (!out)
        throw std::runtime_error(path.string() + " can't be written");
    std::filesystem::rename(unfinished, path);
}

} // namespace kit
