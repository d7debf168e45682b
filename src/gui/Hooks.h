#pragma once

// What the GUI asks of the game above it. Each hook starts with a harmless default, so that a program without
// a game runs; the game sets its own at start-up, on the main thread.

#include "core/math/Vector.h"
#include "platform/win32/runtime/Runtime.h"

#include <cstdint>
#include <optional>
#include <vector>

class CExoString;
class CIniParser;
class CResRef;
class CRoom;
class CZypCamera;
class CZypObject;
class CZypRoom;
class CZypScene;

// A valid target for the player's blows: a creature whose animations are loaded, or a placeable that can
// still be broken.
struct TapCandidate {
    uint32_t id;
    Vector position;
    bool isPlaceable = false;
    float personalSpace = 0; // of a creature
};

struct CameraTrackStart {
    Vector position;
    float viewAngle;
};

struct GuiHooks {
    // --- The application.
    // A game is running, as opposed to the front end.
    bool (*isInGame)() = [] { return false; };
    // The pointer has moved: the application notes the time, which delays the attract mode.
    void (*pointerMoved)() = [] {};
    // A panel that has a tutorial has been opened.
    void (*showTutorial)(uint32_t tutorial) = [](uint32_t) {};

    // --- The touch controls of these two modes stay lit while the mode is on.
    bool (*isFocusModeOn)() = [] { return false; };
    bool (*isChiModeOn)() = [] { return false; };

    // --- Tap targeting.
    // The campaign's camera while it is the combat camera and there are an area and a player, else null.
    CZypCamera* (*combatCamera)() = []() -> CZypCamera* { return nullptr; };
    std::vector<TapCandidate> (*tapCandidates)() = [] { return std::vector<TapCandidate>(); };

    // --- The rooms of a 3D scene in a panel. Without these a scene shows only its models.
    void (*applySceneArt)(CZypScene& scene, CIniParser& art) = [](CZypScene&, CIniParser&) {};
    // Makes a room with its walk mesh, and spawns and loads it in the scene. The art settings may be null.
    CRoom* (*loadRoom)(CZypScene& scene, const CResRef& name, Vector position, CIniParser* art) =
        [](CZypScene&, const CResRef&, Vector, CIniParser*) -> CRoom* { return nullptr; };
    // The scene is gone by then.
    void (*deleteRoom)(CRoom* room) = [](CRoom*) {};
    CZypRoom* (*engineRoom)(CRoom& room) = [](CRoom&) -> CZypRoom* { return nullptr; };
    float (*groundHeight)(CRoom& room, Vector point) = [](CRoom&, Vector) { return 0.0f; };
    // Gives the camera a follower on the room's track, which looks at the part "lookat" of the object.
    // Nothing for a room without a track.
    std::optional<CameraTrackStart> (*followTrack)(CRoom& room, CZypCamera& camera, CZypObject& target) =
        [](CRoom&, CZypCamera&, CZypObject&) { return std::optional<CameraTrackStart>(); };
    void (*applyRoomSettings)(CRoom& room, CZypScene& scene) = [](CRoom&, CZypScene&) {};
    void (*updateInterpolation)(float seconds) = [](float) {};

    // --- For checks of layouts: a panel has looked for a control.
    void (*controlAsked)(const CExoString& panel, const CExoString& tag,
                         bool found) = [](const CExoString&, const CExoString&, bool) {};
    // Real time in milliseconds, for double clicks. Only a program that plays input by hand changes it.
    uint32_t (*tickCount)() = [] { return uint32_t{GetTickCount()}; };
};

inline GuiHooks g_guiHooks;
