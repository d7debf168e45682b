/*
 * Measures how long the game takes from its launch to its first picture, and its peak of memory by
 * then. Each round starts it as a process of its own, looks into its log until the words appear,
 * reads its memory and ends it. The folder and the environment are set up first, because the
 * process inherits both.
 */
#include "bench/Measure.h"
#include "bench/Workplace.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <fstream>
#include <thread>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// Zero milliseconds mean that the game didn't start or showed no picture in time.
struct Start {
    double milliseconds = 0;
    long kilobytes = 0;
};

// Works only while the process runs, so StartGame asks before it ends the game. The number follows
// its label; if the file or label is missing, the result stays 0.
long PeakMemory(pid_t process) {
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    long kilobytes = 0;
    for (std::string word; status >> word && word != "VmHWM:";)
        ;
    status >> kilobytes;
    return kilobytes;
}

bool LogTells(const std::filesystem::path& log, const char* words) {
    std::ifstream file(log);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    return text.find(words) != std::string::npos;
}

// Starts the game, which tells in its log when its first picture stands, and ends it again.
Start StartGame() {
    using namespace std::chrono_literals;
    constexpr auto Patience = 30s;
    constexpr auto BetweenLooks = 5ms;
    const std::filesystem::path log = "logs/d3d.log";
    // A log left from the round before would hold the words already and end the wait at the first
    // look.
    std::filesystem::remove(log);
    char program[] = GAME;
    char* arguments[] = {program, nullptr};
    const auto begin = std::chrono::steady_clock::now();
    const auto elapsed = [&] { return std::chrono::steady_clock::now() - begin; };
    pid_t process = 0;
    if (posix_spawn(&process, program, nullptr, nullptr, arguments, environ) != 0)
        return {};

    Start start;
    while (start.milliseconds == 0 && elapsed() < Patience) {
        std::this_thread::sleep_for(BetweenLooks);
        // The time is taken before the memory is read, so that reading adds nothing to it.
        if (LogTells(log, "The first picture"))
            start = {std::chrono::duration<double, std::milli>(elapsed()).count(), PeakMemory(process)};
    }
    kill(process, SIGTERM);
    // Waits for the end, so that two rounds never overlap.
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
        // The two minima may come from different rounds. A round that failed brings a zero, which
        // wins, so a single failure is reported as no start.
        best = {std::min(best.milliseconds, start.milliseconds), std::min(best.kilobytes, start.kilobytes)};
    }
    if (best.milliseconds == 0)
        return Report("the game", "didn't start");
    Report("from the start of the game to its menu",
           std::to_string(std::lround(best.milliseconds)) + " ms, aim " + std::to_string(AimMilliseconds) +
               (best.milliseconds <= AimMilliseconds ? " met" : " MISSED"));
    Report("its peak of memory by then", std::to_string(best.kilobytes / 1024) + " MiB");
}
