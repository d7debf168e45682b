#pragma once

#include "platform/win32/WindowsTypes.h"

// One open lock of a surface or a buffer.
struct DXLockInfo {
    DWORD flags;
    DWORD offset; // Of the locked bytes in the object's memory.
    DWORD length;
    BYTE* data;
    bool noUpload; // What was written stays in memory.
};
