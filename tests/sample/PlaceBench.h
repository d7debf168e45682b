#pragma once

// A place of the sample game in a scene, set up from its baked files by the game's loader: rooms, visibility,
// grass, fog, sea, wind and bloom, with the settings that the game ships. It needs no test framework, so
// measurements can use it too.
//
//     PlaceBench quay("quay");
//     quay.Follow({31, 8, 0}, 0);
//     SavePng(quay.Settle(), path);

#include "engine/support/SceneBench.h"
#include "game/effects/CInterpManager.h"
#include "game/world/rooms/IRoomSettingsReader.h"
#include "game/world/rooms/RoomSet.h"

class PlaceBench : public SceneBench, private IRoomSettingsReader {
public:
    // Throws when the place or one of its rooms is missing.
    explicit PlaceBench(const char* place, int width = 1280, int height = 720);

    // Makes the room at that point the current one, with its settings. Throws when there is none.
    void Enter(const Vector& point);

    // Enters, and puts the camera where the game has it for a figure that stands there. A heading of 0
    // degrees faces north, and one of 90 west.
    void Follow(const Vector& feet, float heading);

    // Draws frames until lights and flares have faded in, and gives the last.
    Picture Settle();

    std::unique_ptr<RoomSet> rooms;

private:
    CZypScene* RSRGetScene() override { return scene.get(); }
    CZypCamera* RSRGetCamera() override { return camera.get(); }
    CPlayerCreature* RSRGetPlayerCreature() override { return nullptr; }
    int RSRAllowFadingSettings() override { return 0; }
    CInterpManager& RSRGetInterpManager() override { return m_fades; }

    CInterpManager m_fades;
};
