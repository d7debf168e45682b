/*
 * Runs the game's entry with its command line in two forms, one text and an argument vector, and
 * passes focus changes and the end of the program on to the emulated Windows parts. PLX_EmuMain is
 * meant for one run, since the vector is built from the global __argc, which has to be 0 at the
 * start.
 */
#include "platform/app/WindowsEntry.h"

#include "platform/app/Application.h"
#include "platform/win32/input/DirectInput.h"
#include "platform/win32/input/XInput.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/threads/Threads.h"
#include "platform/win32/window/Messages.h"
#include "platform/win32/window/Window.h"

#include <deque>
#include <sstream>

int __argc = 0;
char** __argv = nullptr;

namespace PLX {

int (*PLX_EmuEntryPoint)(HINSTANCE, HINSTANCE, LPSTR, int) = nullptr;

static std::string sCmdLine;
static std::vector<char*> sPLXCommandLineArgs;

static void AddCommandLineArg(const std::string& text) {
    // A deque keeps its texts in place, so the pointers to them stay valid.
    static std::deque<std::string> texts;
    // The new entry goes in front of the closing null. __argv is set again afterwards, since the
    // insertion may move the vector's memory.
    sPLXCommandLineArgs.insert(sPLXCommandLineArgs.begin() + __argc, texts.emplace_back(text).data());
    ++__argc;
    __argv = sPLXCommandLineArgs.data();
}

void PLX_EmuPreMain() {
    PrepareMainThread();
}

void PLX_EmuMain(const std::vector<std::string>& extraArgs, std::atomic<bool>& running, int& exitCode) {
    MSG_Mac::Init();
    DInputMac_Init();
    XInput::Init();

    sCmdLine = "\"C:\\Emu\\AppAssets\\WinApp.exe\"";
    sPLXCommandLineArgs.assign(1, nullptr);
    AddCommandLineArg(sCmdLine);

    std::string arguments;
    const auto& processArgs = Tovan::Tovan_AppIOS::Inst().Arguments();
    for (size_t index = 1; index < processArgs.size(); ++index)
        arguments += " " + processArgs[index];
    for (const auto& argument : extraArgs)
        arguments += " " + argument;
    sCmdLine += arguments;
    std::istringstream words(arguments);
    for (std::string word; std::getline(words, word, ' ');)
        if (!word.empty())
            AddCommandLineArg(word);

    // Skips the space in front of the first argument: with " -a -b" the text begins 5 characters
    // before the end. Without arguments it is empty.
    char* const text = sCmdLine.data() + sCmdLine.size() - arguments.size() + (arguments.empty() ? 0 : 1);
    exitCode = PLX_EmuEntryPoint(nullptr, nullptr, text, SW_SHOW);
    // Stored after the exit code with release order, so a thread that reads false with acquire
    // order sees the code too.
    running.store(false, std::memory_order_release);
}

void PLX_EmuFocus(bool focused) {
    MSG_Mac::ActivateApp(focused);
    if (!focused)
        XInput::StopRumble();
}

void PLX_EmuQuit() {
    PLXShutdownChangeNotification();
    CloseMacRegistry();
    XInput::Quit();
}

} // namespace PLX
