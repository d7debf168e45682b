// Prints the processor time, in milliseconds, that the update of a frame takes in a fight: one line for each
// number of foes among the arguments. The game needs a process to itself, so this is a program of its own.

#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/app/CAppBase.h"
#include "support/KeepApart.h"
#include "tests/game/combat/Arena.h"

#include <cstdio>
#include <ctime>

namespace {

constexpr int Frames = 600;
constexpr int FramesBetweenPresses = 12;
// The foes start in a spiral, so that none stands in another.
constexpr float NearestFoe = 2.5f, SpiralGrowth = 0.15f, GoldenAngle = 2.4f;

double ThreadMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// A frame of the main loop, without its window, its drawing and its mixing of sounds.
double TimeOfUpdate() {
    const double start = ThreadMilliseconds();
    ++g_nCurrentUpdate;
    App().BeginFrame();
    MainCamera()->RenderSceneStage(RenderStage_Counters);
    App().Update(false);
    return ThreadMilliseconds() - start;
}

// Nobody dies, so the fight keeps its size.
double MeanTimeOfFight(Arena& game, int foes) {
    game.NewGame("testarena");
    Arena::Toughen(*Player());
    for (int foe = 0; foe < foes; ++foe) {
        const float radius = NearestFoe + SpiralGrowth * static_cast<float>(foe);
        const float angle = GoldenAngle * static_cast<float>(foe);
        Arena::Toughen(game.AddFoe("brawler", Player()->GetPosition() +
                                                  Vector{std::cos(angle), std::sin(angle), 0} * radius));
    }
    if (!game.BeginFight())
        throw std::runtime_error("The fight didn't begin.");

    double total = 0;
    for (int frame = 0; frame < Frames; ++frame) {
        if (frame % FramesBetweenPresses == 0)
            game.PressKey(Arena::Strike);
        total += TimeOfUpdate();
    }
    return total / Frames;
}

} // namespace

int main(int argc, char** argv) {
    const TemporaryFolder home;
    KeepApart(home);
    Arena game;
    for (int argument = 1; argument < argc; ++argument)
        std::printf("%f\n", MeanTimeOfFight(game, std::atoi(argv[argument])));
    return 0;
}
