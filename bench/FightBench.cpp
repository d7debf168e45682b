// A fight as the game runs it, in programs of their own: the update of a frame without its drawing, of which
// four times the foes may cost five times as much, and a whole frame of the sample's largest fight.

#include "bench/Measure.h"

#include <cstdio>
#include <memory>

MEASURE(Fight) {
    constexpr double AimForEight = 2; // milliseconds: a sixteenth of a frame
    constexpr double AimForGrowth = 5;

    const std::unique_ptr<FILE, int (*)(FILE*)> times(
        popen("ALSOFT_DRIVERS=null '" FIGHT_TIMES "' 8 32", "r"), pclose);
    double eight = 0, thirtyTwo = 0;
    if (!times || std::fscanf(times.get(), "%lf %lf", &eight, &thirtyTwo) != 2)
        return Report("a frame's update in a fight", "the fight didn't run");

    char figure[96];
    std::snprintf(figure, sizeof figure, "%.2f ms; aim %.0f ms %s", eight, AimForEight,
                  eight <= AimForEight ? "met" : "MISSED");
    Report("a frame's update in a fight with 8 foes", figure);
    const double growth = thirtyTwo / eight;
    std::snprintf(figure, sizeof figure, "%.2f ms, %.1f times that; aim %.0f times %s", thirtyTwo, growth,
                  AimForGrowth, growth <= AimForGrowth ? "met" : "MISSED");
    Report("the same with 32 foes", figure);
}

MEASURE(LargestFight) {
    constexpr double AimForFrame = 33; // milliseconds
    constexpr int AimForMemory = 600;  // MiB

    const std::unique_ptr<FILE, int (*)(FILE*)> times(popen("ALSOFT_DRIVERS=null '" LARGEST_FIGHT "'", "r"),
                                                      pclose);
    double frame = 0, ownCode = 0, processor = 0, empty = 0;
    int memory = 0;
    if (!times ||
        std::fscanf(times.get(), "%lf %lf %lf %lf %d", &frame, &ownCode, &processor, &empty, &memory) != 5)
        return Report("a frame in the largest fight", "the fight didn't run");

    char figure[96];
    std::snprintf(figure, sizeof figure, "%.1f ms; aim %.0f ms %s", frame, AimForFrame,
                  frame <= AimForFrame ? "met" : "MISSED");
    Report("a frame in the largest fight at 1280 x 720", figure);
    std::snprintf(figure, sizeof figure, "%.1f ms, and the renderer %.1f ms", ownCode, frame - ownCode);
    Report("of that, our own code", figure);
    std::snprintf(figure, sizeof figure, "%.1f ms", processor);
    Report("the processor time of that frame, on all cores", figure);
    std::snprintf(figure, sizeof figure, "%.1f ms", empty);
    Report("an empty picture, only cleared and shown", figure);
    std::snprintf(figure, sizeof figure, "%d MiB; aim %d MiB %s", memory, AimForMemory,
                  memory <= AimForMemory ? "met" : "MISSED");
    Report("the game's peak of memory, through all areas", figure);
}
