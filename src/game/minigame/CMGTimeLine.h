#pragma once

// The script of a level: a text with one event to a line, each at a time in seconds from the start.
//
//     # A comment starts in the first column.
//     0    sss SPEED                    also sch HEIGHT for the camera, and sfph HEIGHT for the ships
//     1    ebm 1                        combat music on, or off with 0
//     2    popup STRREF SECONDS OPACITY NONBLOCKING          or BLOCKING, for a message box
//     3    spu ACROSS POWERUP           ACROSS runs from 0 to 1 along the top edge
//     4    se KAMIKAZE ROW PLACE TURN SPEED [POWERUP]
//     5    se WAYPOINT ROW C|B COUNT PLACE... SPEED [POWERUP]
//     6    se TURRET ROW X Y Z YAW
//     7    se ENDBOSS ROW FROM TO SPEED [POWERUP]            also SPIRITBOSS
//     8    se MINE ROW ACROSS           a row of the weapons, where the others name an enemy
//     9    eol
//
// Events fire in the order of their lines, at most one in a frame. A token that is missing counts as 0.

#include "core/math/Vector.h"
#include "game/minigame/objects/CMGPowerUp.h"

#include <string_view>
#include <vector>

// Places on the screen's edges, named by the edge and the place along it, and on a grid inside the screen.
enum class MGPlace {
    None = -1,
    TL = 0,
    TR = 1,
    LT = 2,
    LB = 3,
    BL = 4,
    BR = 5,
    RT = 6,
    RB = 7,
    TC = 8,
    RC = 9,
    LC = 10,
    BC = 11,
    IC = 12,
    ITL = 13,
    ITC = 14,
    ITR = 15,
    IBL = 16,
    IBC = 17,
    IBR = 18,
    IRC = 19,
    ILC = 20,
};

// The first passes through its waypoints, and the second smoothly near them.
enum class MGCurve { CatmullRom = 0, BSpline = 1 };

struct CMGTimeLineEvent {
    enum class Kind {
        Nothing,
        ScrollSpeed,
        CameraHeight,
        FlightHeight,
        EndOfLevel,
        CombatMusic,
        Caption,
        MessageBox,
        PowerUp,
        Kamikaze,
        WaypointEnemy,
        Turret,
        EndBoss,
        SpiritBoss,
        Mine,
    };

    float time = 0;
    Kind kind = Kind::Nothing;
    int row = 0;     // of a table, or of the talk table
    float value = 0; // a speed, a height, a duration, a place along the top edge or a turret's yaw
    float turn = 0;  // of a kamikaze, in half turns a second
    float opacity = 0;
    Vector position{};
    std::vector<MGPlace> places;
    MGCurve curve = MGCurve::CatmullRom;
    MGPowerUpType powerUp = MGPowerUpType::None;
};

class CMGTimeLine {
public:
    static constexpr size_t MostEvents = 400;
    static constexpr int MostWaypoints = 10;

    void Reset() { *this = {}; }

    // False when there is no such resource.
    bool ReadFromResource(const CResRef& name);
    // An unknown keyword ends the reading; the events before it stay.
    void ReadFromDataBuffer(std::string_view text);

    void Update(float dt);
    bool IsFinished() const { return m_nNextEvent >= m_events.size(); }
    bool HasBossToCome() const;
    const std::vector<CMGTimeLineEvent>& GetEvents() const { return m_events; }

    static MGPlace PositionFromString(std::string_view name);
    static MGPowerUpType PowerUpFromString(std::string_view name);

    // Points of the world at the flight height, as the camera stands now. The margin moves the edges outward.
    static Vector GeneratePosition(MGPlace place, float margin);
    static Vector GenerateTopPosition(float across, float margin);

private:
    float m_fElapsed = 0;
    size_t m_nNextEvent = 0;
    std::vector<CMGTimeLineEvent> m_events;
};
