/*
 * Gives a test a uniquely named folder and writes and reads files there. The constructor makes the
 * folder, Enter optionally moves the process into it, and the destructor moves back before
 * removing everything. File contents pass through direct system calls, while folders are handled
 * by the standard library.
 */
#include "support/TemporaryFolder.h"

#include <cstdlib>
#include <fcntl.h>
#include <stdexcept>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

// The plain system calls, so that a fault of the file layer can't hide from the tests that look for it.
int OpenDirectly(const char* path, int flags, int mode = 0) {
    return static_cast<int>(syscall(SYS_openat, AT_FDCWD, path, flags, mode));
}

} // namespace

TemporaryFolder::TemporaryFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "brelvandor-test-XXXXXX").string();
    // mkdtemp replaces the X's in place, so name then holds the real path.
    if (!mkdtemp(name.data()))
        throw std::runtime_error("no temporary folder could be made: " + name);
    // Resolves symbolic links, so that the path matches what current_path reports after Enter.
    m_path = std::filesystem::canonical(name);
}

TemporaryFolder::~TemporaryFolder() {
    std::error_code ignored;
    if (!m_before.empty())
        std::filesystem::current_path(m_before, ignored);
    // The error code keeps a failed removal from throwing out of the destructor.
    std::filesystem::remove_all(m_path, ignored);
}

void TemporaryFolder::Enter() {
    // Only the first call remembers the old folder; a second would otherwise store this one.
    if (m_before.empty())
        m_before = std::filesystem::current_path();
    std::filesystem::current_path(m_path);
}

std::string TemporaryFolder::Write(std::string_view name, std::string_view text) const {
    return Write(name, std::as_bytes(std::span(text)));
}

std::string TemporaryFolder::Write(std::string_view name, std::span<const std::byte> bytes) const {
    const auto path = m_path / name;
    std::filesystem::create_directories(path.parent_path());
    const int file = OpenDirectly(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
    // A file that is emptied first makes some disks write at once, which tests that write thousands feel.
    if (file < 0 || syscall(SYS_ftruncate, file, bytes.size()) != 0)
        throw std::runtime_error("can't write " + path.string());
    // A write may take fewer bytes than asked: if 6 of 10 go out, the next round starts at the
    // seventh.
    while (!bytes.empty()) {
        const auto written = syscall(SYS_write, file, bytes.data(), bytes.size());
        if (written <= 0)
            break;
        bytes = bytes.subspan(static_cast<size_t>(written));
    }
    syscall(SYS_close, file);
    if (!bytes.empty())
        throw std::runtime_error("can't write all of " + path.string());
    return path.string();
}

std::string ReadWholeFile(const std::filesystem::path& path) {
    std::string text;
    const int file = OpenDirectly(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return text;
    char block[65536];
    // Zero marks the end of the file, and a negative count an error; both stop the loop.
    for (long count; (count = syscall(SYS_read, file, block, sizeof block)) > 0;)
        text.append(block, static_cast<size_t>(count));
    syscall(SYS_close, file);
    return text;
}
