#include "bench/Measure.h"
#include "bench/Workplace.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <fstream>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

struct Start {
    double milliseconds = 0;
    long kilobytes = 0;
};

long PeakMemory(pid_t process) {
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    long kilobytes = 0;
    for (std::string word; status >> word && word != "VmHWM:";)
        ;
    status >> kilobytes;
    return kilobytes;
}

// Starts the game, which tells in its log when its first picture stands, and ends it again.
Start StartGame() {
    int log[2];
    if (pipe(log) != 0)
        return {};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, log[1], STDERR_FILENO);
    posix_spawn_file_actions_addclose(&actions, log[0]);
    char program[] = GAME;
    char* arguments[] = {program, nullptr};
    const auto begin = std::chrono::steady_clock::now();
    pid_t process = 0;
    const int error = posix_spawn(&process, program, &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    close(log[1]);

    Start start;
    std::string text;
    char block[256];
    for (ssize_t count; !error && (count = read(log[0], block, sizeof block)) > 0;) {
        text.append(block, static_cast<size_t>(count));
        if (start.milliseconds > 0 || text.find("The first picture") == std::string::npos)
            continue;
        start.milliseconds =
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
        start.kilobytes = PeakMemory(process);
        kill(process, SIGTERM);
    }
    close(log[0]);
    if (!error)
        waitpid(process, nullptr, 0);
    return start;
}

} // namespace

MEASURE(Start) {
    // Without its film, the game's first picture is the legal text, and the menu stands ready under it.
    const Workplace workplace;
    for (const char* part : {"assets", "tovanassets"})
        std::filesystem::create_symlink(std::filesystem::path(GAME).parent_path() / part, part);
    setenv("BRELVANDOR_BUNDLE", std::filesystem::current_path().c_str(), 1);
    setenv("XDG_DATA_HOME", std::filesystem::current_path().c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);

    constexpr int Rounds = 5, AimMilliseconds = 1000;
    Start best = StartGame();
    for (int round = 1; round < Rounds; ++round) {
        const Start start = StartGame();
        best = {std::min(best.milliseconds, start.milliseconds), std::min(best.kilobytes, start.kilobytes)};
    }
    if (best.milliseconds == 0)
        return Report("the game", "didn't start");
    Report("from the start of the game to its menu",
           std::to_string(std::lround(best.milliseconds)) + " ms, aim " + std::to_string(AimMilliseconds) +
               (best.milliseconds <= AimMilliseconds ? " met" : " MISSED"));
    Report("its peak of memory by then", std::to_string(best.kilobytes / 1024) + " MiB");
}
