/*
 * Defines mkdir, fopen, fwrite and other C functions again, so that the test program's calls land
 * here first. Each asks IsDue() whether it is to be spoilt; Fail() then gives the result, and
 * otherwise CallLibrary() hands the arguments on. The counting holds only for the thread that
 * called Arm(), until it calls Disarm().
 */
#include "game/campaign/FailingDisk.h"

#include <cerrno>
#include <cstdio>
#include <dlfcn.h>
#include <stdio_ext.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// The graphics driver writes its caches on threads of its own.
thread_local bool g_armed = false;
FailingDisk::Fault g_fault;
int g_callsLeft;

// Counts a call, and tells whether it is to be spoilt.
bool IsDue() {
    // After Arm(fault, 2) the counter goes 1, 0, -1, so the third call is spoilt. On unarmed
    // threads the first test keeps the counter untouched.
    return g_armed && (--g_callsLeft == -1 || (g_callsLeft < 0 && g_fault == FailingDisk::Fault::Always));
}

template <class T>
T Fail(T result) {
    // _exit() writes out no stdio buffers, so unwritten bytes are lost as in a crash.
    if (g_fault == FailingDisk::Fault::Death)
        _exit(FailingDisk::DeathCode);
    errno = ENOSPC;
    return result;
}

template <class Result, class... Arguments>
Result CallLibrary(const char* name, Arguments... arguments) {
    // RTLD_NEXT skips the definition in this program, which would otherwise call itself without
    // end.
    return reinterpret_cast<Result (*)(Arguments...)>(dlsym(RTLD_NEXT, name))(arguments...);
}

template <class... Arguments>
int Change(const char* name, Arguments... arguments) {
    return IsDue() ? Fail(-1) : CallLibrary<int>(name, arguments...);
}

} // namespace

void FailingDisk::Arm(Fault fault, int call) {
    g_fault = fault;
    g_callsLeft = call;
    g_armed = true;
}

bool FailingDisk::Disarm() {
    g_armed = false;
    return g_callsLeft < 0;
}

#pragma GCC visibility push(default)
extern "C" {

int mkdir(const char* path, mode_t mode) noexcept {
    return Change("mkdir", path, mode);
}

int rename(const char* from, const char* to) noexcept {
    return Change("rename", from, to);
}

int link(const char* from, const char* to) noexcept {
    return Change("link", from, to);
}

int remove(const char* path) noexcept {
    return Change("remove", path);
}

int unlinkat(int folder, const char* path, int flags) noexcept {
    return Change("unlinkat", folder, path, flags);
}

int fsync(int file) {
    return Change("fsync", file);
}

FILE* fopen(const char* path, const char* mode) {
    // The mode is tested first, so that opening a file for reading uses up no count.
    return *mode == 'w' && IsDue() ? Fail<FILE*>(nullptr) : CallLibrary<FILE*>("fopen", path, mode);
}

// A full disk often shows only here, when the buffer is written.
int fclose(FILE* file) {
    if (!__fwriting(file) || !IsDue())
        return CallLibrary<int>("fclose", file);
    // Drops the buffered bytes, or the real fclose would still write them.
    __fpurge(file);
    CallLibrary<int>("fclose", file);
    return Fail(EOF);
}

size_t fwrite(const void* data, size_t size, size_t count, FILE* file) {
    if (file == stdout || file == stderr || !IsDue())
        return CallLibrary<size_t>("fwrite", data, size, count, file);
    // Halves the elements, rounded down: nine give four, one gives none. The flush brings them to
    // the file before Fail() may end the process.
    const auto written = CallLibrary<size_t>("fwrite", data, size, count / 2, file);
    fflush(file);
    return Fail(written);
}
}
#pragma GCC visibility pop
