#pragma once

// The whole emulated Windows interface, as a program that was written for it includes it.

#include "platform/text/Encodings.h"
#include "platform/win32/Handles.h"
#include "platform/win32/WindowsTypes.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/files/IniFiles.h"
#include "platform/win32/input/DirectInput.h"
#include "platform/win32/input/XInput.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/Synchronisation.h"
#include "platform/win32/threads/ThreadStorage.h"
#include "platform/win32/threads/Threads.h"
#include "platform/win32/user/Gdi.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/MessageLoop.h"
#include "platform/win32/window/Messages.h"
#include "platform/win32/window/Window.h"

// These functions are defined with a suffix, because libraries of this platform export the same names.
inline BOOL ShowWindow(HWND window, int command) {
    return ShowWindow_Win32(window, command);
}
inline BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
    return MoveWindow_Win32(window, x, y, width, height, repaint);
}
inline BOOL SetRect(RECT* rect, int left, int top, int right, int bottom) {
    return SetRect_Win32(rect, left, top, right, bottom);
}
inline HANDLE GetCurrentProcess() {
    return GetCurrentProcess_Win32();
}
inline HANDLE GetCurrentThread() {
    return GetCurrentThread_Win32();
}
inline HCURSOR GetCursor() {
    return GetCursor_Win32();
}
inline HCURSOR SetCursor(HCURSOR cursor) {
    return SetCursor_Win32(cursor);
}
inline int ShowCursor(BOOL show) {
    return ShowCursor_Win32(show);
}
