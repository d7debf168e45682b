// The update of a frame in a fight, without its drawing. Four times the foes may cost five times as much.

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
