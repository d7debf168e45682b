#pragma once

// Storage per thread: the Windows slots, and the layer's own variables.
//
// The variables are registered by static initialisers, before main. PrepareMainThread (Threads.h) then
// switches them on, and each prepared thread gets a copy that starts with the initial values. A thread that
// nobody prepared gets its copy when it first touches a variable.

#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "platform/win32/WindowsTypes.h"

inline constexpr DWORD TLS_OUT_OF_INDEXES = 0xFFFFFFFF;

DWORD TlsAlloc();
void* TlsGetValue(DWORD index);
BOOL TlsSetValue(DWORD index, void* value);

// Registers a variable and returns its place in the block of every thread.
size_t PLXAutoTLSAlloc(size_t size, const void* initialValue);
void PLXCreateAutoTLSStorageIndex();
void PLXInitAutoTLSStorageForCurrentThread();
void PLXFreeAutoTLSStorageForCurrentThread();
bool PLXAutoTLSIsStorageInitializedForCurrentThread();
void* PLXAutoTLSGet(size_t offset);

// A variable of static storage with one value for each thread.
template <class T>
class ThreadVariable {
    static_assert(std::is_trivially_copyable_v<T>);

public:
    explicit ThreadVariable(T initialValue)
        : m_offset(PLXAutoTLSAlloc(sizeof(T), &initialValue)) {}

    T& Get() const { return *static_cast<T*>(PLXAutoTLSGet(m_offset)); }

private:
    size_t m_offset;
};
