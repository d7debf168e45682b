// Plays the largest fight of the sample game, draws it at 1280 x 720 for real, and prints what FightBench.cpp
// reads. The game needs a process to itself, so this is a program of its own.
//
// More is drawn at the beacon than on any landing of the Steps: the Warden and two waders against the hero in
// his bronze form and Ysolt, in rain, on a wet floor, above the sea.

#include "bench/RendererClock.h"
#include "engine/backend/D3DRender.h"
#include "platform/opengl/OpenGLES.h"
#include "support/KeepApart.h"
#include "tests/game/combat/Arena.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <vector>

#include <sys/resource.h>

namespace {

constexpr int Width = 1280, Height = 720;
constexpr int WarmingFrames = 60, MeasuredFrames = 300, EmptyPictures = 60;
constexpr int FramesBetweenPresses = 12;

constexpr const char* BeginFight = R"(
void main() {
    object hero = GetPlayer();
    SetHenchmanLevel(followers.ysolt, GetPlayerLevel());
    SetHenchmanState(followers.ysolt, followerstates.in_party);
    SetPosition(hero, [0, -2, 0]);
    SetSelectedHenchman(followers.ysolt, hero);
    SetIntVar("WardenStage", 2);
    SetObjectActive(GetObjectByTag("tide_warden"), true, 0, 0);
    SetObjectActive(GetObjectByTag("called1"), true, 0, 0);
    SetObjectActive(GetObjectByTag("called2"), true, 0, 0);
    SetCombatAreaActive(GetObjectByTag("wardens_ring"), 1);
    AddCombatStyle(hero, styles.bell, 1, 4, false);
    DelayCommand(1, SetCurrentStyle(hero, styles.bell));
})";

using Clock = std::chrono::steady_clock;

double MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

double Median(std::vector<double> values) {
    std::ranges::nth_element(values, values.begin() + values.size() / 2);
    return values[values.size() / 2];
}

// Nobody dies, so the fight keeps its size.
void ToughenAll() {
    for (CGameObject* object : Objects().GetAll(ObjectType::Creature))
        if (CCreature* creature = object->AsCCreature())
            Arena::Toughen(*creature);
}

struct Times {
    double frame, ownCode, processor;
};

Times TimeFrames(GameBench& game) {
    std::vector<double> frames, ownCode, processor;
    RendererClock renderer;
    for (int frame = 0; frame < WarmingFrames + MeasuredFrames; ++frame) {
        if (frame % FramesBetweenPresses < 2)
            game.Key(Arena::Strike, frame % FramesBetweenPresses == 0);
        renderer.Take();
        const auto start = Clock::now();
        const std::clock_t processorStart = std::clock();
        game.Step();
        glFinish();
        const double time = MillisecondsSince(start);
        if (frame < WarmingFrames)
            continue;
        frames.push_back(time);
        ownCode.push_back(time - renderer.Take());
        processor.push_back(1000.0 * static_cast<double>(std::clock() - processorStart) / CLOCKS_PER_SEC);
    }
    return {Median(frames), Median(ownCode), Median(processor)};
}

// The least that any frame costs here: an empty picture, cleared and shown.
double TimeEmptyPicture() {
    std::vector<double> times;
    for (int picture = 0; picture < EmptyPictures; ++picture) {
        const auto start = Clock::now();
        D3DRender::cm_lpd3dDevice->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL, 0,
                                         1, 0);
        D3DRender::cm_lpd3dDevice->Present(nullptr, nullptr, nullptr, nullptr);
        glFinish();
        times.push_back(MillisecondsSince(start));
    }
    return Median(times);
}

} // namespace

int main() {
    const TemporaryFolder home;
    KeepApart(home);
    GameBench game(GameBench::AsShipped{Width, Height});
    // The hero comes through all areas, which is what the peak of memory is for.
    for (const char* area : {"quay", "steps", "beacon"})
        game.NewGame(area);
    // The story's card waits for a press.
    game.PressKey(SDL_SCANCODE_RETURN);
    game.RunScript(BeginFight);
    if (!game.RunUntil([] { return Arena::Target().IsValid(); }))
        throw std::runtime_error("The fight didn't begin.");
    ToughenAll();

    game.DrawEveryFrame();
    const Times times = TimeFrames(game);
    game.Photograph("largest_fight");
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    std::printf("%f %f %f %f %ld\n", times.frame, times.ownCode, times.processor, TimeEmptyPicture(),
                used.ru_maxrss / 1024);
    return 0;
}
