#pragma once

// Whoever shows a room: the room applies its fog, light and sky through this.

class CCreature;
class CZypCamera;
class CZypScene;

class IRoomSettingsReader {
public:
    virtual ~IRoomSettingsReader() = default;

    virtual CZypScene* RSRGetScene() = 0;
    // These two may be null.
    virtual CZypCamera* RSRGetCamera() = 0;
    virtual CCreature* RSRGetPlayerCreature() = 0;
    // Whether the settings may blend over from those of the room before.
    virtual bool RSRAllowFadingSettings() = 0;
};
