// The start of a program that runs the game: finds the game's data, makes its folder the current one and
// hands the process to the application object. A program that links this defines WinMain.

#include "platform/app/Application.h"
#include "platform/app/WindowsEntry.h"
#include "platform/host/Identity.h"
#include "platform/host/System.h"

#include <cstdio>
#include <cstdlib>

#include <unistd.h>

int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showFlag);

int main(int argc, char** argv) {
    auto& system = Host::CurrentSystem();
    const std::string bundle = system.BundleFolder();
    if (chdir(bundle.c_str()) != 0) {
        std::fprintf(stderr, "%s: can't enter the folder of the game's data\n", bundle.c_str());
        return 1;
    }
    // The variable may be relative to the folder that was just left.
    if (std::getenv(Host::BundleVariable))
        setenv(Host::BundleVariable, bundle.c_str(), 1);
    std::vector<std::string> arguments(argv, argv + argc);
    // So may the name of the program.
    arguments.resize(argc > 0 ? argc : 1);
    arguments[0] = system.ExecutablePath();
    PLX::PLX_EmuEntryPoint = WinMain;
    Tovan::Tovan_AppIOS::Inst().Run(std::move(arguments));
}
