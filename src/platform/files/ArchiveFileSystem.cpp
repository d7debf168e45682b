/*
 * Mounts archives and serves file calls for the paths in them. Mount opens an archive and reads
 * its index, and the Vfs built on it enters its paths in the shared path map. Opening a path goes
 * through Create, which makes a File and enters it in the shared file map, so that fdopen can find
 * it by its descriptor. The archives stay mounted until the process ends, since the path map and
 * open files refer to them.
 */
#include "platform/files/ArchiveFileSystem.h"

#include "platform/files/Archive.h"
#include "platform/files/ArchiveFile.h"
#include "platform/files/FileSystem.h"
#include "platform/files/Native.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

namespace PLX::FsApi::Obb {
namespace {

// An archive on disk, for any number of readers at once.
class NativeFileStream : public ObbVfs::Streams::Stream {
public:
    NativeFileStream(int fd, uint64_t size)
        : m_fd(fd)
        , m_size(size) {}
    ~NativeFileStream() override { Native::close(m_fd); }

    uint64_t size() override { return m_size; }
    uint64_t offset() override { return m_position; }
    void offset(uint64_t position) override { m_position = position; }

    size_t read(void* buffer, size_t count) override {
        const size_t moved = readAt(m_position, buffer, count);
        m_position += moved;
        return moved;
    }

    // pread leaves the descriptor's position and m_position alone, so several threads can call
    // this at once; read and offset share m_position and are for one thread. An error gives 0, as
    // the end does.
    size_t readAt(uint64_t position, void* buffer, size_t count) override {
        ssize_t moved = 0;
        do
            moved = pread(m_fd, buffer, count, static_cast<off_t>(position));
        while (moved < 0 && errno == EINTR);
        return moved > 0 ? static_cast<size_t>(moved) : 0;
    }

private:
    int m_fd;
    uint64_t m_size;
    uint64_t m_position = 0;
};

class Vfs : public FsApi::Vfs {
public:
    // The files bear the date of their archive.
    Vfs(std::unique_ptr<ObbVfs::ReadVfs> archive, const struct stat& archiveStatus);

    std::string nativeToVirtual(const std::string& nativePath) override { return normalizePath(nativePath); }
    FILE* fopen(const std::string& path, const char* mode) override;
    FILE* fdopen(int fd, const char* mode) override;
    int open(const std::string& path, int flags, mode_t mode) override;
    int access(const std::string& path, int mode) override;
    int stat(const std::string& path, struct stat* out) override;

private:
    std::shared_ptr<File> Create(const std::string& path, bool withStream);

    std::unique_ptr<ObbVfs::ReadVfs> m_archive;
    // Holds just the times of the archive; stat adds the size and type of the file asked for.
    struct stat m_status {};
};

Vfs::Vfs(std::unique_ptr<ObbVfs::ReadVfs> archive, const struct stat& archiveStatus)
    : m_archive(std::move(archive)) {
    m_status.st_atim = archiveStatus.st_atim;
    m_status.st_mtim = archiveStatus.st_mtim;
    m_status.st_ctim = archiveStatus.st_ctim;
    for (const auto& [path, file] : m_archive->fileMetadataUOMap()) {
        // Look-ups use normalised paths only. Any other path is unreachable, and must not hide a file on
        // disk.
        if (path == nativeToVirtual(path))
            context().pathMap().add(path, this);
    }
}

std::shared_ptr<File> Vfs::Create(const std::string& path, bool withStream) {
    const ObbVfs::FileMetadata* const metadata = m_archive->lookup(path);
    if (!metadata) {
        errno = ENOENT;
        return nullptr;
    }
    auto file = std::make_shared<File>(*this, *m_archive, *metadata);
    // The stream is made before the file is entered in the map, so that the map can know both.
    // Where fdopen makes it later, remap does this instead.
    return (!withStream || file->OpenStream()) && context().fileMap().map(file) ? file : nullptr;
}

FILE* Vfs::fopen(const std::string& path, const char* mode) {
    // "r+" passes as well, though File::write takes no bytes; "w" and "a" fail.
    if (!std::strchr(mode, 'r')) {
        errno = EINVAL;
        return nullptr;
    }
    const auto file = Create(path, true);
    return file ? file->file() : nullptr;
}

FILE* Vfs::fdopen(int fd, const char*) {
    const auto file = std::static_pointer_cast<File>(lookupFile(fd));
    // A file has one stream at most: a second call returns the one that exists.
    if (!file->file() && file->OpenStream())
        context().fileMap().remap(file->file(), file);
    return file->file();
}

int Vfs::open(const std::string& path, int flags, mode_t) {
    // These flags don't affect the access mode.
    constexpr int Harmless = O_CLOEXEC | O_LARGEFILE;
    const int use = flags & ~Harmless;
    // Plain reading is accepted without further flags, and read-write access as long as O_CREAT
    // isn't set. Write-only access is refused.
    if (use != O_RDONLY && (use & (O_ACCMODE | O_CREAT)) != O_RDWR) {
        errno = ENOENT;
        return -1;
    }
    const auto file = Create(path, false);
    return file ? file->fd() : -1;
}

// A path that isn't in the archive is reported before a refused right, and a refused write before
// a refused execution. F_OK and R_OK succeed.
int Vfs::access(const std::string& path, int mode) {
    if (!m_archive->lookup(path))
        errno = ENOENT;
    else if (mode & W_OK)
        errno = EROFS;
    else if (mode & X_OK)
        errno = EACCES;
    else
        return 0;
    return -1;
}

int Vfs::stat(const std::string& path, struct stat* out) {
    const ObbVfs::FileMetadata* const file = m_archive->lookup(path);
    if (!file) {
        errno = ENOENT;
        return -1;
    }
    *out = m_status;
    out->st_size = static_cast<off_t>(file->uncompressedSize);
    // The size decides the type: an entry of 0 bytes is reported as a folder. No permission bits
    // are set.
    out->st_mode = file->uncompressedSize != 0 ? S_IFREG : S_IFDIR;
    return 0;
}

// Null when the file is no valid archive.
std::unique_ptr<Vfs> Mount(const std::string& path) {
    const int fd = Native::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (fd < 0)
        return nullptr;
    struct stat status;
    // Anything but a regular file is given the length 0, which leaves no room for an index.
    const bool isFile = Native::fstat(fd, &status) == 0 && S_ISREG(status.st_mode);
    // From here on the stream owns the descriptor, so it is closed on failure too.
    auto stream = std::make_shared<NativeFileStream>(fd, isFile ? status.st_size : 0);
    auto archive = ObbVfs::ReadVfs::Open(std::move(stream));
    return archive ? std::make_unique<Vfs>(std::move(archive), status) : nullptr;
}

// The list is never destroyed, since other threads may read until the process ends.
std::vector<std::unique_ptr<Vfs>>& MountedArchives() {
    // The list holds pointers, since its growth must not move a Vfs whose address is in the path
    // map.
    static auto& vfsFiles = *new std::vector<std::unique_ptr<Vfs>>;
    return vfsFiles;
}

std::string sUnreadableArchive;

} // namespace

void initVfsWithFiles(const std::string* paths, size_t count) {
    for (size_t i = 0; i < count; ++i) {
        if (auto vfs = Mount(paths[i])) {
            MountedArchives().push_back(std::move(vfs));
        } else {
            std::fprintf(stderr, "The archive %s can't be read and is left out.\n", paths[i].c_str());
            // Of several unreadable archives, the last one is remembered. The others in the list
            // are still mounted.
            sUnreadableArchive = paths[i];
        }
    }
}

bool anyArchiveMounted() {
    return !MountedArchives().empty();
}

const std::string& unreadableArchive() {
    return sUnreadableArchive;
}

} // namespace PLX::FsApi::Obb
