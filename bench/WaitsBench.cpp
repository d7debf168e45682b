// What the player waits for: a new game, a save, an area change and a load, on the sample game at 1280 x 720.

#include "bench/Measure.h"
#include "core/base/SettingsSerializer.h"
#include "engine/materials/MaterialLibrary.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/GameLoop.h"
#include "game/campaign/CCampaign.h"
#include "game/loading/LoadingScreen.h"
#include "game/world/CArea.h"
#include "pictures/EmulatedDesktop.h"
#include "platform/files/Paths.h"
#include "sample/SampleFolders.h"

#include <chrono>
#include <cmath>

namespace {

constexpr float FrameSeconds = 1.0f / 30;

// The best of a few rounds, with some frames of play before each.
void Time(const std::string& what, int aimMilliseconds, const std::function<bool()>& work) {
    constexpr int Rounds = 4, FramesBetween = 3;
    double best = HUGE_VAL;
    for (int round = 0; round < Rounds; ++round) {
        for (int frame = 0; frame < FramesBetween; ++frame)
            RunFrame(FrameSeconds);
        const auto begin = std::chrono::steady_clock::now();
        if (!work())
            return Report(what, "has failed");
        best = std::min(
            best,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count());
    }
    Report(what, std::to_string(std::lround(best)) + " ms, aim " + std::to_string(aimMilliseconds) +
                     (best <= aimMilliseconds ? " met" : " MISSED"));
}

// Up to and including the first picture of the area.
bool Arrive(const CExoString& area) {
    App().HandleRequests();
    return App().HandlePotentialReboot() && RunFrame(FrameSeconds) && ActiveArea() &&
           ActiveArea()->GetTag() == area;
}

void TimeAll() {
    Time("a new game, to its first picture", 500, [] {
        App().SetRebootInfo(std::make_unique<CRebootInfoNewGame>());
        return Arrive("quay");
    });
    Time("a save with its picture", 100,
         [] { return Campaign()->Save("measured", SaveType::Named) == SaveResult::Ok; });
    Time("an area change, to its first picture", 500, [] {
        const bool leaves = ActiveArea()->GetTag() == "quay";
        Campaign()->SetPendingNewArea(leaves ? "steps" : "quay", "start");
        return Arrive(leaves ? "steps" : "quay");
    });
    Time("loading a save, to its first picture", 500, [] {
        RequestLoadGame("measured");
        return Arrive("quay");
    });
}

} // namespace

MEASURE(Waits) {
    StartEmulatedDesktop();
    PLX::PLX_SetCurrentDir(SampleFiles());
    SettingsSerializer::Init();
    SettingsSerializer::WriteSetting("Render", "NoMovies", 1);
    SettingsSerializer::WriteSetting("Render", "SoftShadows", 0);
    SettingsSerializer::WriteSetting("Feedback", "ShowTutorials", 0);
    SetDisplayScales(1280, 720);
    if (CAppBase app; StartGame(app))
        TimeAll();
    else
        Report("the game", "didn't start");
    // The game's end has deleted it, and other measurements may follow.
    if (!g_pMaterialLibrary)
        g_pMaterialLibrary = CZypMaterialLibrary::CreateCZypMaterialLibrary();
}
