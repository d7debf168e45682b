/*
 * Feeds short texts to CMGTimeLine and compares the events it yields with the expected ones. Read
 * parses with a fresh timeline at each call, so no case depends on another. One test compares
 * single lines field by field through Fields, the other the kinds of event that are left of faulty
 * texts, and the limit on their number.
 */
#include "game/minigame/CMGTimeLine.h"

#include <gtest/gtest.h>

namespace {

using Kind = CMGTimeLineEvent::Kind;
using enum MGPlace;

std::vector<CMGTimeLineEvent> Read(std::string_view text) {
    CMGTimeLine timeline;
    timeline.ReadFromDataBuffer(text);
    return timeline.GetEvents();
}

// A field that is missing from this tuple is not compared, so a new one in the event has to be
// added here too.
auto Fields(const CMGTimeLineEvent& e) {
    return std::tuple(e.time, e.kind, e.row, e.value, e.turn, e.opacity, e.position.x, e.position.y, e.position.z,
                      e.places, e.curve, e.powerUp);
}

TEST(TimeLine, ReadsEachKindOfLine) {
    // What an initializer leaves out must keep its default, as the time does for "soon", which is
    // no number. In "C 3 LT IC nowhere 25" the 3 counts the places that follow, the unknown one
    // becomes None, and 25 is the value.
    const std::pair<const char*, CMGTimeLineEvent> cases[] = {
        {"1.5 SSS +2e1", {.time = 1.5f, .kind = Kind::ScrollSpeed, .value = 20}},
        {"2\tsch\t80", {.time = 2, .kind = Kind::CameraHeight, .value = 80}},
        {"2 sfph -3", {.time = 2, .kind = Kind::FlightHeight, .value = -3}},
        {"soon ebm 1", {.kind = Kind::CombatMusic, .value = 1}},
        {"9 eol", {.time = 9, .kind = Kind::EndOfLevel}},
        {"0 popups 112 4 0.5 nonblocking", {.kind = Kind::Caption, .row = 112, .value = 4, .opacity = 0.5f}},
        {"0 popup 112 0 1 BLOCKING", {.kind = Kind::MessageBox, .row = 112, .opacity = 1}},
        {"0 spu 0.25 life", {.kind = Kind::PowerUp, .value = 0.25f, .powerUp = MGPowerUpType::Life}},
        {"0 se Kamikaze 3 tr 0.5 30 BOMB",
         {.kind = Kind::Kamikaze, .row = 3, .value = 30, .turn = 0.5f, .places = {TR}, .powerUp = MGPowerUpType::Bomb}},
        {"0 se WAYPOINT 1 C 3 LT IC nowhere 25 HEALTH",
         {.kind = Kind::WaypointEnemy, .row = 1, .value = 25, .places = {LT, IC, None}, .powerUp = MGPowerUpType::Health}},
        {"0 se WAYPOINT 1 B 1 ILC 25",
         {.kind = Kind::WaypointEnemy, .row = 1, .value = 25, .places = {ILC}, .curve = MGCurve::BSpline}},
        {"0 se TURRET 2 -4 120 6 180", {.kind = Kind::Turret, .row = 2, .value = 180, .position = {-4, 120, 6}}},
        {"0 se ENDBOSS 7 TC ITC 14", {.kind = Kind::EndBoss, .row = 7, .value = 14, .places = {TC, ITC}}},
        {"0 se SPIRITBOSS 6 TC IC 9 WEAPON",
         {.kind = Kind::SpiritBoss, .row = 6, .value = 9, .places = {TC, IC}, .powerUp = MGPowerUpType::Weapon}},
        {"0 se MINE 22 0.5", {.kind = Kind::Mine, .row = 22, .value = 0.5f}},
        {"0 se KAMIKAZE", {.kind = Kind::Kamikaze, .places = {None}}},
        {"0 sss inf", {.kind = Kind::ScrollSpeed}},
    };
    for (const auto& [line, expected] : cases) {
        SCOPED_TRACE(line);
        // The line before it must leave nothing behind.
        const auto events = Read(std::string("7 se KAMIKAZE 9 BL 9 9 LIFE\n") + line);
        // The fixed first line gives events[0]. If the second event is missing the test has to end
        // here, as events[1] is read next.
        ASSERT_EQ(events.size(), 2u);
        EXPECT_EQ(Fields(events[1]), Fields(expected));
    }
}

TEST(TimeLine, KeepsWhatItCanOfAFaultyText) {
    // A bad enemy or message box leaves a Nothing event and the reading goes on, whereas the
    // unknown command "jump" ends it, so the eol behind it is lost.
    const std::pair<const char*, std::vector<Kind>> cases[] = {
        {"# 1 sss 2\r\n\r\nalone\n\r1 eol\n\n\n", {Kind::EndOfLevel}},
        {"1 se WAYPOINT 0 C -1 TL 5\n2 se WAYPOINT 0 C 25 TL 5\n3 eol", {Kind::Nothing, Kind::Nothing, Kind::EndOfLevel}},
        {"1 se DRAGON 0\n2 popup 1 1 1 LOUDLY\n3 eol", {Kind::Nothing, Kind::Nothing, Kind::EndOfLevel}},
        {"1 sss 2\n2 jump 3\n3 eol", {Kind::ScrollSpeed}},
        {"1 sss 2\n # no comment\n3 eol", {Kind::ScrollSpeed}},
    };
    for (const auto& [text, expected] : cases) {
        std::vector<Kind> kinds;
        for (const CMGTimeLineEvent& event : Read(text))
            kinds.push_back(event.kind);
        EXPECT_EQ(kinds, expected) << text;
    }

    std::string many;
    // The times run from 0 to 400, one line more than the 400 events that are kept. The last one
    // kept has time 399, so the surplus is dropped from the end.
    for (int i = 0; i < 401; ++i)
        many += std::to_string(i) + " sss 1\n";
    ASSERT_EQ(Read(many).size(), 400u);
    EXPECT_EQ(Read(many).back().time, 399);
}

} // namespace
