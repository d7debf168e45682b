// The standard file functions as the program sees them. CMakeLists.txt lists their names for the linker,
// which turns a call of fopen into one of __wrap_fopen.
//
// What isn't here reaches the system directly. There a virtual file is a stream that can only be read, or a
// descriptor that can't be used.

#include "platform/files/AnyCase.h"
#include "platform/files/FileSystem.h"
#include "platform/files/Native.h"
#include "platform/files/Paths.h"
#include "platform/files/ReadLine.h"

#include <cerrno>
#include <cstdarg>
#include <cstring>
#include <fcntl.h>

using namespace PLX;
using namespace PLX::FsApi;

namespace {

// A converted path, with the mounted file system that holds it, if any.
struct Target {
    explicit Target(const char* path)
        : native(PLX_ToNativePath(path))
        , vfs(lookupVfs(native)) {}
    // Only for a target whose vfs isn't null.
    std::string Virtual() const { return vfs->nativeToVirtual(native); }

    // Has to stay above vfs: members are initialised in the order of their declaration, and
    // lookupVfs reads this one.
    std::string native;
    Vfs* vfs; // null: the system's own
};

// The two overloads let OnDisk judge functions that return a stream and those that return a number
// by the same code.
bool Failed(const FILE* stream) {
    return !stream;
}
bool Failed(int result) {
    return result < 0;
}

// Calls a function of the system, and once more when the path exists in another case.
template <class Function>
auto OnDisk(const std::string& path, Function function) {
    // The name is tried as given first, so the search for another case costs nothing when the file
    // is there. Only ENOENT leads to a search; a file that exists but may not be opened keeps its
    // own error.
    const auto result = function(path.c_str());
    if (!Failed(result) || errno != ENOENT)
        return result;
    const auto otherCase = findAnyCase(path);
    // The search may have changed errno. The caller must see the error of the first try, and so
    // must an outer OnDisk, as in __wrap_rename.
    errno = ENOENT;
    return otherCase ? function(otherCase->c_str()) : result;
}

// A file that exists in another case is written over, since a second one beside it would hide it.
std::string PathToWrite(const std::string& path) {
    return findAnyCase(path).value_or(path);
}

// Sends a call to the mounted file system that holds the path, or else to the disk. Both functions
// must take the same parameters after the path. Arguments are deduced apart from Parameters, so
// that a value of a slightly different type still converts instead of making the deduction fail.
template <class... Parameters, class... Arguments>
int OnPath(const char* path, int (Vfs::*operation)(const std::string&, Parameters...),
           int (*native)(const char*, Parameters...), Arguments... arguments) {
    const Target target(path);
    if (target.vfs)
        return (target.vfs->*operation)(target.Virtual(), arguments...);
    return OnDisk(target.native, [&](const char* path) { return native(path, arguments...); });
}

// The virtual file behind a stream, locked for the length of a call as the C library locks its own. Null for
// a native stream.
class VirtualStream {
public:
    explicit VirtualStream(FILE* stream)
        : m_stream(stream)
        , m_file(lookupFile(stream)) {
        // The lock is recursive, so a thread that already called flockfile on this stream doesn't
        // block itself.
        if (m_file)
            flockfile(m_stream);
    }
    // Runs before m_file is released, so the File is still held while the stream is unlocked.
    ~VirtualStream() {
        if (m_file)
            funlockfile(m_stream);
    }
    // A copy would unlock the stream a second time.
    VirtualStream(const VirtualStream&) = delete;
    VirtualStream& operator=(const VirtualStream&) = delete;

    explicit operator bool() const { return m_file != nullptr; }
    File* operator->() const { return m_file.get(); }
    File& operator*() const { return *m_file; }

private:
    FILE* m_stream;
    std::shared_ptr<File> m_file;
};

// A locked stream of the system, as readLine wants it.
struct NativeSource {
    // Looks straight into the C library's FILE: what lies between the two pointers has been read
    // from the file but not yet handed out. It is empty before the first read, and readLine then
    // goes on with getc.
    std::string_view buffered() const {
        return {stream->_IO_read_ptr, static_cast<size_t>(stream->_IO_read_end - stream->_IO_read_ptr)};
    }
    // The unlocked calls are allowed because __wrap_fgets holds the lock for the whole line.
    // readLine asks for no more than buffered() showed, so this is a copy from memory.
    size_t read(char* out, size_t count) const { return fread_unlocked(out, 1, count, stream); }
    int getc() const { return getc_unlocked(stream); }
    // This one locks again, which the recursive lock permits.
    void ungetc(int c) const { Native::ungetc(c, stream); }

    FILE* stream;
};

} // namespace

extern "C" {

// Modes with w or a may create the file, so they skip the mounts and first look for a name in
// another case. "r+" needs a file that exists and takes the same way as "r".
FILE* __wrap_fopen(const char* path, const char* mode) {
    const Target target(path);
    // Opening for writing always goes to the disk.
    if (std::strpbrk(mode, "wa"))
        return Native::fopen(PathToWrite(target.native).c_str(), mode);
    if (target.vfs)
        return target.vfs->fopen(target.Virtual(), mode);
    return OnDisk(target.native, [&](const char* path) { return Native::fopen(path, mode); });
}

// Code built for 64-bit file offsets may call this name instead, and has to get the same
// conversion.
FILE* __wrap_fopen64(const char* path, const char* mode) {
    return __wrap_fopen(path, mode);
}

int __wrap_open(const char* path, int flags, ...) {
    mode_t mode = 0;
    // The third argument is there only with these flags, and reading one that wasn't passed is
    // undefined. __O_TMPFILE is tested instead of O_TMPFILE, since the latter includes the bit of
    // O_DIRECTORY and would match the plain opening of a folder.
    if (flags & (O_CREAT | __O_TMPFILE)) {
        va_list arguments;
        va_start(arguments, flags);
        mode = va_arg(arguments, mode_t);
        va_end(arguments);
    }
    const Target target(path);
    if (target.vfs)
        return target.vfs->open(target.Virtual(), flags, mode);
    // Mounts were asked first here, even for O_CREAT, unlike in __wrap_fopen. On the disk a file
    // that may be created needs the search beforehand: the open would succeed under the new name
    // and never come to the second try in OnDisk.
    if (flags & O_CREAT)
        return Native::open(PathToWrite(target.native).c_str(), flags, mode);
    return OnDisk(target.native, [&](const char* path) { return Native::open(path, flags, mode); });
}

// An alias, because a function with variable arguments can't pass them on to another one.
int __wrap_open64(const char* path, int flags, ...) __attribute__((alias("__wrap_open")));

int __wrap_access(const char* path, int mode) {
    return OnPath(path, &Vfs::access, Native::access, mode);
}
int __wrap_chdir(const char* path) {
    return OnPath(path, &Vfs::chdir, Native::chdir);
}
int __wrap_mkdir(const char* path, mode_t mode) {
    return OnPath(path, &Vfs::mkdir, Native::mkdir, mode);
}
int __wrap_remove(const char* path) {
    return OnPath(path, &Vfs::remove, Native::remove);
}
int __wrap_rmdir(const char* path) {
    return OnPath(path, &Vfs::rmdir, Native::rmdir);
}
int __wrap_unlink(const char* path) {
    return OnPath(path, &Vfs::unlink, Native::unlink);
}
int __wrap_stat(const char* path, struct stat* out) {
    return OnPath(path, &Vfs::stat, Native::stat, out);
}
int __wrap_stat64(const char* path, struct stat* out) {
    return __wrap_stat(path, out);
}

int __wrap_rename(const char* path, const char* newPath) {
    const Target from(path), to(newPath);
    if (from.vfs)
        return from.vfs->rename(from.Virtual(), from.vfs->nativeToVirtual(to.native));
    // ENOENT may be about either path, so the two searches are nested. The inner one tries the new
    // path in another case; if ENOENT remains, the outer one repeats that with the old path in
    // another case. That makes at most four calls of rename.
    return OnDisk(from.native, [&](const char* path) {
        return OnDisk(to.native, [&](const char* newPath) { return Native::rename(path, newPath); });
    });
}

int __wrap_symlink(const char* path, const char* linkPath) {
    const Target target(path), link(linkPath);
    // A link is virtual only when both ends lie in the same mount. Otherwise it is made on the
    // disk, with both paths converted.
    if (target.vfs && target.vfs == link.vfs)
        return target.vfs->symlink(target.Virtual(), link.Virtual());
    return Native::symlink(target.native.c_str(), link.native.c_str());
}

FILE* __wrap_fdopen(int fd, const char* mode) {
    // The descriptor already belongs to a File, so its owner makes the stream and no path is
    // looked up.
    const auto file = lookupFile(fd);
    return file ? file->owner().fdopen(fd, mode) : Native::fdopen(fd, mode);
}

int __wrap_fclose(FILE* stream) {
    // A plain lookup instead of a VirtualStream, whose destructor would unlock the stream after it
    // was closed.
    const auto file = lookupFile(stream);
    return file ? file->close() : Native::fclose(stream);
}

int __wrap_feof(FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->feof() : Native::feof(stream);
}

int __wrap_ferror(FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->ferror() : Native::ferror(stream);
}

void __wrap_clearerr(FILE* stream) {
    const VirtualStream file(stream);
    file ? file->clearerr() : Native::clearerr(stream);
}

int __wrap_fileno(FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->fd() : Native::fileno(stream);
}

// Line ends pass through here as they are; it is fgets that turns them into LF.
size_t __wrap_fread(void* buffer, size_t size, size_t count, FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->fread(buffer, size, count) : Native::fread(buffer, size, count, stream);
}

// The other seeking functions, rewind among them, all end here.
int __wrap_fseeko(FILE* stream, off_t offset, int whence) {
    const VirtualStream file(stream);
    return file ? file->fseek(offset, whence) : Native::fseeko(stream, offset, whence);
}

int __wrap_fseeko64(FILE* stream, off_t offset, int whence) {
    return __wrap_fseeko(stream, offset, whence);
}
int __wrap_fseek(FILE* stream, long offset, int whence) {
    return __wrap_fseeko(stream, offset, whence);
}

void __wrap_rewind(FILE* stream) {
    __wrap_fseeko(stream, 0, SEEK_SET);
    // A seek clears only the end-of-file mark, while rewind has to clear the error mark too.
    __wrap_clearerr(stream);
}

off_t __wrap_ftello(FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->ftell() : Native::ftello(stream);
}

off_t __wrap_ftello64(FILE* stream) {
    return __wrap_ftello(stream);
}
long __wrap_ftell(FILE* stream) {
    return __wrap_ftello(stream);
}

int __wrap_getc(FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->getc() : Native::getc(stream);
}

int __wrap_fgetc(FILE* stream) {
    return __wrap_getc(stream);
}

int __wrap_ungetc(int c, FILE* stream) {
    const VirtualStream file(stream);
    return file ? file->ungetc(c) : Native::ungetc(c, stream);
}

char* __wrap_fgets(char* buffer, int size, FILE* stream) {
    if (const VirtualStream file(stream); file)
        return readLine(buffer, size, *file);
    // One lock for the whole line keeps other threads from taking characters out of its middle.
    // From "ab", CR, LF a buffer of 10 gets "ab" and LF. A buffer of 3 is full after "ab", and the
    // next call returns the LF alone.
    flockfile(stream);
    NativeSource source{stream};
    char* const line = readLine(buffer, size, source);
    funlockfile(stream);
    return line;
}

// From here on the calls take descriptors. There is no FILE to lock, so they use the lookup
// directly.
int __wrap_close(int fd) {
    const auto file = lookupFile(fd);
    return file ? file->close() : Native::close(fd);
}

off_t __wrap_lseek(int fd, off_t offset, int whence) {
    const auto file = lookupFile(fd);
    return file ? file->lseek(offset, whence) : Native::lseek(fd, offset, whence);
}

off_t __wrap_lseek64(int fd, off_t offset, int whence) {
    return __wrap_lseek(fd, offset, whence);
}

ssize_t __wrap_read(int fd, void* buffer, size_t count) {
    if (const auto file = lookupFile(fd))
        return file->read(buffer, count);
    return Native::read(fd, buffer, count);
}

ssize_t __wrap_write(int fd, const void* data, size_t count) {
    const auto file = lookupFile(fd);
    return file ? file->write(data, count) : Native::write(fd, data, count);
}

int __wrap_fstat(int fd, struct stat* out) {
    const auto file = lookupFile(fd);
    return file ? file->fstat(out) : Native::fstat(fd, out);
}

int __wrap_fstat64(int fd, struct stat* out) {
    return __wrap_fstat(fd, out);
}

} // extern "C"
