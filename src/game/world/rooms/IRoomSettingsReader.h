#pragma once

// What a room needs to put its settings into effect. The area, the minigame and GUI scenes each provide it.

class CInterpManager;
class CPlayerCreature;
class CZypCamera;
class CZypScene;

class IRoomSettingsReader {
public:
    virtual ~IRoomSettingsReader() = default;

    virtual CZypScene* RSRGetScene() = 0;
    // Null when rooms are to leave the camera alone.
    virtual CZypCamera* RSRGetCamera() = 0;
    // Null outside the game's areas.
    virtual CPlayerCreature* RSRGetPlayerCreature() = 0;
    virtual int RSRAllowFadingSettings() = 0;
    virtual CInterpManager& RSRGetInterpManager() = 0;
};
