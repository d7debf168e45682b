/*
 * Brings the platform layer up, runs the game in it and takes it down again. The constructor
 * mounts the archives before it starts files and log, and runs before smCreated turns true. Run
 * then sets m_running, takes the instance lock, starts displays and OpenGL, gives the first focus
 * and enters the game. Every way out of Run goes through Exit, which does its work on the UI
 * thread and never returns.
 */
#include "platform/app/Application.h"

#include "platform/app/Displays.h"
#include "platform/app/Folders.h"
#include "platform/app/Sdl.h"
#include "platform/app/Strings.h"
#include "platform/app/WindowsEntry.h"
#include "platform/files/ArchiveFileSystem.h"
#include "platform/files/Paths.h"
#include "platform/host/Identity.h"
#include "platform/host/InstanceLock.h"
#include "platform/opengl/DesktopOnly.h"

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <filesystem>
#include <locale>

#include <unistd.h>

namespace PLX {

std::atomic<bool> PLX_AppBase::smCreated = false;

// Of two archives that hold the same path the later one wins, so a patch archive is named to sort after its
// base.
static std::vector<std::string> FindArchives() {
    std::vector<std::string> archives;
    std::error_code error;
    // A folder that can't be read gives an empty list, since the error ends the loop instead of
    // throwing. The ".obb" may stand anywhere in the file name.
    for (std::filesystem::directory_iterator entry(PLX_GetAppAssetsPath(), error), end;
         !error && entry != end; entry.increment(error))
        if (entry->path().filename().string().find(".obb") != std::string::npos)
            archives.push_back(entry->path().string());
    // The directory comes in no particular order, so the sort decides which archive is later.
    std::sort(archives.begin(), archives.end());
    return archives;
}

// Character classes must not depend on the player's language.
static void SetPlainCharacters() {
    try {
        std::locale::global(std::locale(std::locale::classic(), "C", std::locale::ctype));
    } catch (const std::runtime_error&) {
        std::locale::global(std::locale::classic());
    }
    std::setlocale(LC_CTYPE, "C");
}

static void EnterAssetsFolder() {
    const std::string program = "C:\\Emu\\AppAssets\\WinApp.exe";
    // Cuts at the last separator of either kind, which leaves C:\Emu\AppAssets.
    PLX_SetCurrentDir(program.substr(0, program.find_last_of("/\\")));
}

PLX_AppBase::PLX_AppBase()
    : m_uiThread(pthread_self()) {
    const auto archives = FindArchives();
    FsApi::Obb::initVfsWithFiles(archives.data(), archives.size());
    SetPlainCharacters();
    PLX_FileInit();
    PLX_LogInit();
    EnterAssetsFolder();
}

bool PLX_AppBase::AfterConstruct() {
    PLX_EmuPreMain();
    return true;
}

void PLX_AppBase::UpdateDisplayModes(int, std::vector<PLX_DisplayMode>&) {}
void PLX_AppBase::BeforeRun(std::vector<std::string>&) {}
void PLX_AppBase::OnFocusChange(bool) {}
void PLX_AppBase::OnSuspensionChange(bool) {}
void PLX_AppBase::AfterRun() {}
void PLX_AppBase::BeforeExit(int, bool) {}

void PLX_AppBase::Run(std::vector<std::string>&& args) {
    // From here on, calls from other threads are queued for this one instead of being made
    // directly.
    m_running = true;
    m_arguments = std::move(args);
    SDL::Init();
    // Two games would write over each other's saves.
    if (!Host::TakeInstanceLock(PLX_GetAppDataParentPath())) {
        std::fprintf(stderr, "%s is already running.\n", Host::ProductName);
        PLX_Dialog("The game is already running.", PLX_DIALOG_WARNING);
        Exit(1, false, nullptr);
    }
    EnterAssetsFolder();
    PLX_DebugInit();
    PLX_Display::Init();
    PLX_OpenGLInit();
    // The object starts suspended and without focus, so this reports the end of the suspension and
    // then the focus, both before BeforeRun.
    InternalFocus(true);

    std::vector<std::string> extraArgs;
    BeforeRun(extraArgs);
    int exitCode = 0;
    PLX_EmuMain(extraArgs, m_running, exitCode);
    while (m_running)
        ProcessEvents();
    AfterRun();
    Exit(exitCode, false, nullptr);
}

// Replaces this program by another of its folder. Returns only when that fails.
static void Relaunch(std::vector<std::string> arguments, const char* name) {
    std::string& program = arguments.front();
    // With "/games/one" and the name "two" this leaves "/games/" and then gives "/games/two",
    // which is also the new first argument.
    program.erase(program.find_last_of('/') + 1);
    program += name;
    std::vector<char*> pointers;
    for (std::string& argument : arguments)
        pointers.push_back(argument.data());
    // execv finds the end of the arguments by this null.
    pointers.push_back(nullptr);
    execv(pointers.front(), pointers.data());
    std::perror(program.c_str());
}

void PLX_AppBase::Exit(int code, bool, const char* relaunch) {
    const auto shutDown = [&] {
        // SDL waits for its own threads, so none of them may be left waiting for this one.
        m_running = false;
        RunUITasks();
        PLX_EmuQuit();
        SDL::Quit();
        PLX_FileQuit();
        // Neither _exit nor execv writes out what stdio still buffers.
        std::fflush(nullptr);
        if (relaunch && !m_arguments.empty())
            Relaunch(m_arguments, relaunch);
        _exit(code);
    };
    if (smCreated)
        PLX_OnUIThread(shutDown);
    _exit(code);
}

void PLX_Exit(int code, bool fast, const char* relaunch) {
    // Inst() would create the application only to end it.
    if (!PLX_AppBase::smCreated)
        _exit(code);
    Tovan::Tovan_AppIOS::Inst().Exit(code, fast, relaunch);
}

} // namespace PLX
