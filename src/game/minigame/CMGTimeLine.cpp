// What the events of a timeline do, and where its places lie.

#include "game/minigame/CMGTimeLine.h"

#include "core/math/Plane.h"
#include "engine/scene/CZypCamera.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/Captions.h"
#include "platform/app/Languages.h"
#include "platform/text/Ascii.h"

#include <algorithm>
#include <ranges>

namespace {

using Kind = CMGTimeLineEvent::Kind;

// In shares of the screen, from its lower left corner.
struct NamedPlace {
    std::string_view name;
    float across, up;
};

// In the order of MGPlace.
constexpr NamedPlace Places[] = {
    {"TL", 0.25f, 1},      {"TR", 0.75f, 1},      {"LT", 0, 0.75f},     {"LB", 0, 0.25f},
    {"BL", 0.25f, 0},      {"BR", 0.75f, 0},      {"RT", 1, 0.75f},     {"RB", 1, 0.25f},
    {"TC", 0.5f, 1},       {"RC", 1, 0.5f},       {"LC", 0, 0.5f},      {"BC", 0.5f, 0},
    {"IC", 0.5f, 0.5f},    {"ITL", 0.25f, 0.75f}, {"ITC", 0.5f, 0.75f}, {"ITR", 0.75f, 0.75f},
    {"IBL", 0.25f, 0.25f}, {"IBC", 0.5f, 0.25f},  {"IBR", 0.75f, 0.25f}, {"IRC", 0.75f, 0.5f},
    {"ILC", 0.25f, 0.5f},
};

// How far along the axis from the point an edge of the screen lies.
float DistanceToEdge(ViewPlane index, const Vector& from, const Vector& axis, float margin) {
    const Plane edge = g_pMiniGame->GetCamera().GetViewVolume(index);
    // Solves dot(normal, from + t * axis) + d = margin for t. For a plane with normal (1, 0, 0)
    // and d = -10, seen from the origin along x, margin 0 gives 10 and margin 2 gives 12. The axis
    // must not run parallel to the edge, or the divisor is 0.
    return (margin - dot(edge.normal, from) - edge.d) / dot(edge.normal, axis);
}

Vector PointOfScreen(float across, float up, float margin) {
    const Vector ship = g_pMiniGame->FirstShip().GetPosition();
    const Vector column{ship.x, 0, ship.z};
    // Height is settled first, because the left and right edges are then measured at that y. With
    // the bottom at 40 and the top at 80, an up of 0.75 gives 70. The start has y = 0, so the
    // distance is the coordinate itself.
    const float y = std::lerp(DistanceToEdge(ViewPlane_Bottom, column, yaxis, margin),
                              DistanceToEdge(ViewPlane_Top, column, yaxis, margin), up);
    const Vector row{0, y, g_pMiniGame->m_fFlightHeight};
    return row + xaxis * std::lerp(DistanceToEdge(ViewPlane_Left, row, xaxis, margin),
                                   DistanceToEdge(ViewPlane_Right, row, xaxis, margin), across);
}

void ShowCaption(const CMGTimeLineEvent& event) {
    constexpr uint32_t WithdrawnText = 129682, TextWithoutChinese = 112712;
    const auto text = static_cast<uint32_t>(event.row);
    if (text == WithdrawnText ||
        (text == TextWithoutChinese && PLX_GetLanguage() == PLX::PLX_LANGUAGE_CHINESE_SIMPLIFIED))
        return;
    ShowMGCaption(text, event.value, event.opacity);
    // The victory text doubles as a signal: showing it also starts the celebration.
    if (text == MGVictoryText)
        CelebrateMGVictory();
}

void Fire(const CMGTimeLineEvent& event) {
    constexpr float KamikazeChaseTime = 2, KamikazeCloseDistance = 10;
    CMiniGame& run = *g_pMiniGame;
    CMGObjManager& objects = run.m_ObjManager;
    // Places are turned into points when the event fires, since the result depends on where the
    // camera stands then. The index must exist: kamikazes carry one place, bosses two.
    const auto place = [&](size_t index) { return CMGTimeLine::GeneratePosition(event.places[index], 0); };
    // For a power-up or a mine, value holds the position along the top edge and not a speed.
    const auto top = [&] { return CMGTimeLine::GenerateTopPosition(event.value, 0); };

    switch (event.kind) {
    case Kind::Nothing:
        break;
    case Kind::ScrollSpeed:
        run.m_fTargetScrollSpeed = event.value;
        break;
    case Kind::CameraHeight:
        run.m_fTargetCameraHeight = event.value;
        break;
    case Kind::FlightHeight:
        run.m_fTargetFlightHeight = event.value;
        break;
    case Kind::EndOfLevel:
        run.m_bEnding = true;
        run.SetFreezeDuration(0);
        break;
    case Kind::CombatMusic:
        event.value != 0 ? run.StartCombatMusic() : run.EndCombatMusic();
        break;
    case Kind::Caption:
        ShowCaption(event);
        break;
    case Kind::MessageBox:
        ShowMGMessage(static_cast<uint32_t>(event.row), event.opacity);
        break;
    case Kind::PowerUp:
        objects.AddPowerUp(top(), event.powerUp);
        break;
    case Kind::Kamikaze:
        objects.AddKamikaze(event.row, place(0), event.value, event.turn, KamikazeChaseTime,
                            KamikazeCloseDistance, event.powerUp);
        break;
    case Kind::WaypointEnemy:
        // Passes the places themselves, unlike the kamikaze and the bosses, whose places are
        // resolved here.
        objects.AddWayPointEnemy(event.row, event.places, event.curve, event.value, event.powerUp);
        break;
    case Kind::Turret:
        objects.AddTurret(event.row, event.position, event.value);
        break;
    case Kind::EndBoss:
        objects.AddEndBoss(event.row, place(0), place(1), event.value, event.powerUp);
        break;
    case Kind::SpiritBoss:
        objects.AddSpiritBoss(event.row, place(0), place(1), event.value, event.powerUp);
        break;
    case Kind::Mine:
        objects.AddMine(event.row, top(), MGSide::Enemy, CMGElement::Body);
        break;
    }
}

} // namespace

void CMGTimeLine::Update(float dt) {
    m_fElapsed += dt;
    // IsFinished guards the index. Lines aren't sorted by time, so an event waits for those before
    // it: with times 5 and 3, the second fires one update after the first.
    if (IsFinished() || m_events[m_nNextEvent].time > m_fElapsed)
        return;
    // An event that kills a boss resets the timeline, so it works on a copy.
    Fire(CMGTimeLineEvent(m_events[m_nNextEvent++]));
}

bool CMGTimeLine::HasBossToCome() const {
    // Looks just at events not yet fired. Update moves the index on before firing, so a boss that
    // is being spawned no longer counts.
    return std::ranges::any_of(m_events | std::views::drop(m_nNextEvent), [](const CMGTimeLineEvent& event) {
        return event.kind == Kind::EndBoss || event.kind == Kind::SpiritBoss;
    });
}

MGPlace CMGTimeLine::PositionFromString(std::string_view name) {
    for (size_t i = 0; i < std::size(Places); ++i)
        if (EqualsIgnoringCase(name, Places[i].name))
            return static_cast<MGPlace>(i);
    return MGPlace::None;
}

Vector CMGTimeLine::GeneratePosition(MGPlace place, float margin) {
    // A misspelled or missing place ends up here and becomes x = 0, y = 0, not a point relative to
    // the screen. The check also keeps -1 from being used as an index.
    if (place == MGPlace::None)
        return {0, 0, g_pMiniGame->m_fFlightHeight};
    const NamedPlace& named = Places[static_cast<size_t>(place)];
    return PointOfScreen(named.across, named.up, margin);
}

Vector CMGTimeLine::GenerateTopPosition(float across, float margin) {
    // The share isn't clamped: 0 is the left edge, 1 the right, and 1.25 lies a quarter of the
    // width beyond it.
    return PointOfScreen(across, 1, margin);
}
