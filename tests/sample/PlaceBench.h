#pragma once

// A place of the sample game in a scene, set up from its baked files as the game does it: rooms, visibility,
// grass, fog, sea, wind and bloom. It needs no test framework, so measurements can use it too.
//
//     PlaceBench quay("quay");
//     quay.Follow({31, 8, 0}, 0);
//     SavePng(quay.Settle(), path);

#include "core/base/CIniParser.h"
#include "engine/support/SceneBench.h"

class PlaceBench : public SceneBench {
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

private:
    std::string Text(const std::string& section, const std::string& key) const;
    // Fills as many of the numbers as the entry has.
    void ReadNumbers(const std::string& section, const std::string& key,
                     std::initializer_list<float*> numbers) const;
    Vector ReadVector(const std::string& section, const std::string& key) const;

    void AddGrass();
    void SetFogAndWind(const std::string& room);
    void SetBloom(const std::string& room) const;
    void SetSea(const std::string& room);

    CIniParser m_settings;
};
