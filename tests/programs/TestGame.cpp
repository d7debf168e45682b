// A game that tells how it was started and ends with 7. With the arguments "relaunch NAME" it hands the
// process to another program of its folder instead.

#include "platform/app/Application.h"
#include "platform/app/WindowsEntry.h"
#include "platform/win32/threads/Threads.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

int WINAPI WinMain(HINSTANCE, HINSTANCE, LPSTR commandLine, int showFlag) {
    std::atexit([] { std::puts("exit handlers ran"); });
    std::printf("text [%s], %d arguments, last [%s]\n", commandLine, __argc, __argv[__argc - 1]);
    std::printf("thread %u, show flag %d\n", GetCurrentThreadId(), showFlag);
    if (std::FILE* file = std::fopen("C:\\Emu\\AppAssets\\Greeting.txt", "r")) {
        char text[64] = "";
        std::printf("the data says %s\n", std::fgets(text, sizeof text, file));
        std::fclose(file);
    }
    if (std::FILE* file = std::fopen("C:\\Emu\\AppTemp\\Left Behind.txt", "w"))
        std::fclose(file);
    if (__argc > 2 && std::strcmp(__argv[1], "relaunch") == 0)
        PLX::PLX_Exit(1, false, __argv[2]);
    return 7;
}
