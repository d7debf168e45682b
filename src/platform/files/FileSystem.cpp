#include "platform/files/FileSystem.h"

#include "platform/files/MurmurHash.h"
#include "platform/files/Native.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <fnmatch.h>
#include <unistd.h>

namespace PLX::FsApi {

static int CannotChange() {
    errno = EINVAL;
    return -1;
}

int Vfs::chdir(const std::string&) {
    return CannotChange();
}
int Vfs::mkdir(const std::string&, mode_t) {
    return CannotChange();
}
int Vfs::remove(const std::string&) {
    return CannotChange();
}
int Vfs::rename(const std::string&, const std::string&) {
    return CannotChange();
}
int Vfs::rmdir(const std::string&) {
    return CannotChange();
}
int Vfs::symlink(const std::string&, const std::string&) {
    return CannotChange();
}
int Vfs::unlink(const std::string&) {
    return CannotChange();
}

void normalizePath(std::string& path) {
    if (path.size() > 1 && path.starts_with("./"))
        path.erase(0, 2);
    PLX_NormalizePath(path);
}

std::string normalizePath(const std::string& path) {
    std::string result = path;
    normalizePath(result);
    return result;
}

uint64_t hashPath(std::string_view path) {
    uint32_t hash = 0;
    if (!path.empty())
        MurmurHash::MurmurHash3_x86_32(path.data(), path.size(), 0, &hash);
    return hash;
}

std::string_view filename(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

int FileMap::allocFd() {
    {
        const std::lock_guard lock(m_mutex);
        if (!m_freeDescriptors.empty()) {
            const int fd = m_freeDescriptors.back();
            m_freeDescriptors.pop_back();
            return fd;
        }
    }
    // Such a descriptor only reserves a number: any use that bypasses this layer fails with EBADF.
    static const int model = Native::open("/dev/null", O_PATH | O_CLOEXEC);
    constexpr int AfterStandardStreams = 3;
    return fcntl(model, F_DUPFD_CLOEXEC, AfterStandardStreams);
}

bool FileMap::map(std::shared_ptr<File> file) {
    const int fd = allocFd();
    if (fd < 0)
        return false;
    file->fd(fd);
    const std::lock_guard lock(m_mutex);
    if (file->file())
        m_streams[file->file()] = file;
    m_descriptors[fd] = std::move(file);
    return true;
}

void FileMap::remap(FILE* stream, std::shared_ptr<File> file) {
    const std::lock_guard lock(m_mutex);
    m_streams[stream] = std::move(file);
}

void FileMap::unmap(File& file) {
    // These may hold the last references, so that the file is destroyed outside the lock.
    std::shared_ptr<File> byStream, byDescriptor;
    const std::lock_guard lock(m_mutex);
    if (const auto entry = m_streams.extract(file.file()))
        byStream = std::move(entry.mapped());
    if (const auto entry = m_descriptors.extract(file.fd())) {
        byDescriptor = std::move(entry.mapped());
        m_freeDescriptors.push_back(file.fd());
    }
}

// Streams of virtual files have no system descriptor, so all other streams are recognised without a search.
std::shared_ptr<File> FileMap::lookup(FILE* stream) {
    if (!stream || stream->_fileno >= 0)
        return nullptr;
    const std::lock_guard lock(m_mutex);
    const auto found = m_streams.find(stream);
    return found == m_streams.end() ? nullptr : found->second;
}

std::shared_ptr<File> FileMap::lookup(int fd) {
    const std::lock_guard lock(m_mutex);
    const auto found = m_descriptors.find(fd);
    return found == m_descriptors.end() ? nullptr : found->second;
}

void PathMap::add(const std::string& path, Vfs* vfs) {
    const std::lock_guard lock(m_mutex);
    const auto [entry, isNew] = m_files.insert_or_assign(normalizePath(path), vfs);
    if (isNew)
        m_paths.insert(entry->first);
}

void PathMap::remove(const std::string& path) {
    const std::string normalized = normalizePath(path);
    const std::lock_guard lock(m_mutex);
    m_paths.erase(normalized);
    m_files.erase(normalized);
}

Vfs* PathMap::lookup(const std::string& path) {
    const std::string normalized = normalizePath(path);
    const std::lock_guard lock(m_mutex);
    const auto found = m_files.find(normalized);
    return found == m_files.end() ? nullptr : found->second;
}

std::vector<std::string> PathMap::glob(const std::string& pattern) {
    // Whatever stands before the first wildcard narrows the search.
    const std::string start = normalizePath(pattern.substr(0, pattern.find_first_of("*?[")));
    std::vector<std::string> found;
    const std::lock_guard lock(m_mutex);
    for (auto path = m_paths.lower_bound(start); path != m_paths.end() && path->starts_with(start); ++path)
        if (fnmatch(pattern.c_str(), path->data(), FNM_CASEFOLD | FNM_PATHNAME | FNM_NOESCAPE) == 0)
            found.emplace_back(*path);
    return found;
}

Context& context() {
    static Context& only = *new Context;
    return only;
}

std::shared_ptr<File> lookupFile(FILE* stream) {
    return context().fileMap().lookup(stream);
}
std::shared_ptr<File> lookupFile(int fd) {
    return context().fileMap().lookup(fd);
}
Vfs* lookupVfs(const std::string& nativePath) {
    return context().pathMap().lookup(nativePath);
}

} // namespace PLX::FsApi
