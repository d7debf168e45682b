#pragma once

// The layer below the standard file functions.
//
// The linker sends the program's own calls of fopen, fread, open, stat and the like to this layer
// (StandardFunctions.cpp has them all, CMakeLists.txt their list). A path is converted with PLX_ToNativePath
// and served from the mounted file system that holds it, otherwise by the system. Libraries keep calling the
// system itself.
//
// A virtual file has a real, reserved descriptor and a real stream object. A function that we don't replace
// therefore fails on it, instead of acting on some other file.

#include <cstdint>
#include <cstdio>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <sys/types.h>
#include <unordered_map>
#include <vector>

struct stat;

namespace PLX::FsApi {

class Vfs;

// An open file of a mounted file system. Results and errno are those of the standard function of the same
// name.
class File {
public:
    explicit File(Vfs& owner)
        : m_owner(owner) {}
    virtual ~File() = default;
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    int fd() const { return m_fd; }
    void fd(int descriptor) { m_fd = descriptor; }
    // Null unless the file was opened as a stream.
    FILE* file() const { return m_stream; }
    void file(FILE* stream) { m_stream = stream; }
    Vfs& owner() const { return m_owner; }

    virtual void clearerr() = 0;
    virtual int feof() = 0;
    virtual int ferror() = 0;
    virtual int getc() = 0;
    virtual int ungetc(int c) = 0;
    virtual size_t fread(void* buffer, size_t size, size_t count) = 0;
    virtual int fseek(int64_t offset, int whence) = 0;
    virtual int64_t ftell() = 0;

    virtual int close() = 0;
    virtual int64_t lseek(int64_t offset, int whence) = 0;
    virtual ssize_t read(void* buffer, size_t count) = 0;
    virtual ssize_t write(const void* data, size_t count) = 0;
    virtual int fstat(struct stat* out) = 0;

    // The next bytes, as far as they were read ahead.
    virtual std::string_view buffered() { return {}; }

private:
    int m_fd = -1;
    FILE* m_stream = nullptr;
    Vfs& m_owner;
};

// A file system that serves some paths. It takes virtual paths, as nativeToVirtual makes them. The default
// implementations fail with EINVAL, as befits a read-only file system.
class Vfs {
public:
    virtual ~Vfs() = default;

    virtual std::string nativeToVirtual(const std::string& nativePath) = 0;

    virtual FILE* fopen(const std::string& path, const char* mode) = 0;
    virtual FILE* fdopen(int fd, const char* mode) = 0;
    virtual int open(const std::string& path, int flags, mode_t mode) = 0;
    virtual int access(const std::string& path, int mode) = 0;
    virtual int stat(const std::string& path, struct stat* out) = 0;

    virtual int chdir(const std::string& path);
    virtual int mkdir(const std::string& path, mode_t mode);
    virtual int remove(const std::string& path);
    virtual int rename(const std::string& path, const std::string& newPath);
    virtual int rmdir(const std::string& path);
    virtual int symlink(const std::string& target, const std::string& linkPath);
    virtual int unlink(const std::string& path);
};

// Removes one leading "./", turns '\' into '/' and A to Z into a to z.
void normalizePath(std::string& path);
std::string normalizePath(const std::string& path);
// 0 for an empty path, else the 32-bit MurmurHash3 of its bytes.
uint64_t hashPath(std::string_view path);
// The part after the last '/'.
std::string_view filename(std::string_view path);

// The open virtual files. It owns them: a file lives until it is unmapped and the last call on it has
// returned.
class FileMap {
public:
    // Reserves a descriptor for the file and enters it under that and under its stream, if it has one. False
    // with errno set when the process has no descriptor left.
    bool map(std::shared_ptr<File> file);
    // Enters an open file under a further stream.
    void remap(FILE* stream, std::shared_ptr<File> file);
    void unmap(File& file);

    // Empty for a stream or descriptor of the system's own.
    std::shared_ptr<File> lookup(FILE* stream);
    std::shared_ptr<File> lookup(int fd);

private:
    int allocFd();

    std::mutex m_mutex;
    std::vector<int> m_freeDescriptors; // still reserved; the last one freed is used first
    std::unordered_map<int, std::shared_ptr<File>> m_descriptors;
    std::unordered_map<FILE*, std::shared_ptr<File>> m_streams;
};

// Which mounted file system holds a path. Only files have entries, folders don't.
class PathMap {
public:
    // The file system that was added last answers.
    void add(const std::string& path, Vfs* vfs);
    void remove(const std::string& path);
    // Null when the path is the system's own. The path is compared as normalizePath makes it.
    Vfs* lookup(const std::string& path);
    // The paths that fit a pattern of fnmatch, in byte order and without regard to case. A '/' is matched
    // only by a '/'.
    std::vector<std::string> glob(const std::string& pattern);

private:
    struct Hash {
        size_t operator()(std::string_view path) const { return hashPath(path); }
    };
    std::mutex m_mutex;
    std::unordered_map<std::string, Vfs*, Hash> m_files;
    std::set<std::string_view> m_paths; // of the keys above
};

class Context {
public:
    FileMap& fileMap() { return m_fileMap; }
    PathMap& pathMap() { return m_pathMap; }

private:
    FileMap m_fileMap;
    PathMap m_pathMap;
};

// The process-wide context. It is never destroyed.
Context& context();

std::shared_ptr<File> lookupFile(FILE* stream);
std::shared_ptr<File> lookupFile(int fd);
Vfs* lookupVfs(const std::string& nativePath);

} // namespace PLX::FsApi
