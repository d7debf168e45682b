#pragma once

// The bridge from the application object to the game, a Windows program whose entry is WinMain.

#include "platform/win32/WindowsTypes.h"

#include <atomic>
#include <string>
#include <vector>

// The argument vector of the Windows runtime: split at spaces, without quotes, the program's own path first.
extern int __argc;
extern char** __argv;

namespace PLX {

// The game's entry. The program that links the game sets it before the application runs.
extern int (*PLX_EmuEntryPoint)(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showFlag);

// Prepares the calling thread as the emulated main thread.
void PLX_EmuPreMain();
// Runs the game on this thread, then stores its exit code and clears `running`.
void PLX_EmuMain(const std::vector<std::string>& extraArgs, std::atomic<bool>& running, int& exitCode);
void PLX_EmuFocus(bool focused);
void PLX_EmuQuit();

} // namespace PLX
