/*
 * Collects the measurements that static objects register before main starts, then runs those whose
 * names match the arguments, sorted by name. Each measurement prints its own rows through Compare
 * or Report, in columns as wide as those of the header. The environment is set before the first
 * measurement runs, so that whatever it starts finds the settings in place.
 */
#include "Measure.h"

#include "support/TemporaryFolder.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <vector>

namespace {

struct Registered {
    const char* name;
    void (*run)();
};

// A function-local list is built at first use. Registrations are static objects of other files,
// and the language leaves the order of their construction open.
std::vector<Registered>& All() {
    static std::vector<Registered> all;
    return all;
}

double ReadClock(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + time.tv_nsec * 1e-9;
}

} // namespace

MeasureRegistration::MeasureRegistration(const char* name, void (*run)()) {
    All().push_back({name, run});
}

void Compare(const Comparison& comparison) {
    const clockid_t clock = comparison.processorTime ? CLOCK_PROCESS_CPUTIME_ID : CLOCK_MONOTONIC;
    const auto run = [clock](const std::function<void()>& work, double& best) {
        const double start = ReadClock(clock);
        work();
        best = std::min(best, ReadClock(clock) - start);
    };
    // Higher than a real time, so the first round replaces it.
    double ours = 1e30, theirs = 1e30;
    for (int round = 0; round < comparison.rounds; ++round) {
        run(comparison.ours, ours);
        run(comparison.theirs, theirs);
    }
    // Above 1, ours is faster: 2 ms against 4 ms gives 2.00, which meets an aim of 1.5 and misses
    // one of 3.
    const double ratio = theirs / ours;
    char aim[32] = "-";
    if (comparison.aim > 0)
        std::snprintf(aim, sizeof aim, "%.2f %s", comparison.aim, ratio >= comparison.aim ? "met" : "MISSED");
    std::printf("%-52s %-44s %10.3f %10.3f %8.2f  %s\n", comparison.what.c_str(), comparison.against.c_str(),
                ours * 1e3, theirs * 1e3, ratio, aim);
    std::fflush(stdout);
}

void Report(const std::string& what, const std::string& figure) {
    std::printf("%-52s %s\n", what.c_str(), figure.c_str());
    std::fflush(stdout);
}

// Arguments choose measurements by a part of their name.
int main(int argc, char** argv) {
    // The player's own settings and saves stay untouched.
    const TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.Path().c_str(), 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    // The driver must compile shaders anew each time.
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);

    std::printf("%-52s %-44s %10s %10s %8s  %s\n", "ours", "against", "ours ms", "theirs ms", "speed x",
                "aim");
    std::sort(All().begin(), All().end(), [](auto& a, auto& b) { return std::strcmp(a.name, b.name) < 0; });
    for (const auto& measurement : All()) {
        const auto chosen = [&](const char* part) { return std::strstr(measurement.name, part) != nullptr; };
        // Without arguments everything runs; with several, one match is enough. Upper and lower
        // case differ.
        if (argc < 2 || std::any_of(argv + 1, argv + argc, chosen))
            measurement.run();
    }
    return 0;
}
