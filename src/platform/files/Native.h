#pragma once

// The C library's own file functions, bypassing this layer. Paths must be native ones.

#include <cstdio>
#include <sys/stat.h>
#include <sys/types.h>

// The linker gives the system's functions these names (CMakeLists.txt).
extern "C" {
FILE* __real_fopen(const char* path, const char* mode);
FILE* __real_fdopen(int fd, const char* mode);
int __real_fclose(FILE* stream);
int __real_feof(FILE* stream);
int __real_ferror(FILE* stream);
void __real_clearerr(FILE* stream);
int __real_fileno(FILE* stream);
size_t __real_fread(void* buffer, size_t size, size_t count, FILE* stream);
int __real_fseeko(FILE* stream, off_t offset, int whence);
off_t __real_ftello(FILE* stream);
int __real_getc(FILE* stream);
int __real_ungetc(int c, FILE* stream);

int __real_open(const char* path, int flags, ...);
int __real_close(int fd);
off_t __real_lseek(int fd, off_t offset, int whence);
ssize_t __real_read(int fd, void* buffer, size_t count);
ssize_t __real_write(int fd, const void* data, size_t count);
int __real_fstat(int fd, struct stat* out);

int __real_access(const char* path, int mode);
int __real_chdir(const char* path);
int __real_mkdir(const char* path, mode_t mode);
int __real_remove(const char* path);
int __real_rename(const char* path, const char* newPath);
int __real_rmdir(const char* path);
int __real_stat(const char* path, struct stat* out);
int __real_symlink(const char* target, const char* linkPath);
int __real_unlink(const char* path);
}

namespace PLX::FsApi::Native {

inline constexpr auto fopen = __real_fopen;
inline constexpr auto fdopen = __real_fdopen;
inline constexpr auto fclose = __real_fclose;
inline constexpr auto feof = __real_feof;
inline constexpr auto ferror = __real_ferror;
inline constexpr auto clearerr = __real_clearerr;
inline constexpr auto fileno = __real_fileno;
inline constexpr auto fread = __real_fread;
inline constexpr auto fseeko = __real_fseeko;
inline constexpr auto ftello = __real_ftello;
inline constexpr auto getc = __real_getc;
inline constexpr auto ungetc = __real_ungetc;

inline constexpr auto open = __real_open;
inline constexpr auto close = __real_close;
inline constexpr auto lseek = __real_lseek;
inline constexpr auto read = __real_read;
inline constexpr auto write = __real_write;
inline constexpr auto fstat = __real_fstat;

inline constexpr auto access = __real_access;
inline constexpr auto chdir = __real_chdir;
inline constexpr auto mkdir = __real_mkdir;
inline constexpr auto remove = __real_remove;
inline constexpr auto rename = __real_rename;
inline constexpr auto rmdir = __real_rmdir;
inline constexpr auto stat = __real_stat;
inline constexpr auto symlink = __real_symlink;
inline constexpr auto unlink = __real_unlink;

} // namespace PLX::FsApi::Native
