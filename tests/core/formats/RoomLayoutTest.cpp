/*
 * Checks how ReadRoomLayout turns text into the lists of rooms, tracks, obstacles and art
 * placeables. Quay is the good layout, which the kit writes out and the reader must give back. The
 * other tests use short texts made by hand and damaged copies, where the reader may answer with an
 * empty optional.
 */
#include "core/formats/CLYT.h"

#include "kit/formats/Layout.h"
#include "platform/ByteReader.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

namespace {

// The obstacles are left empty, so that a count of 0 between two filled lists is read too.
const kit::Layout Quay{.rooms = {{"quay_01", 1.5f, -2, 0}, {"quay_02", 10, 0, 0.25f}},
                       .tracks = {{"track", 1, 1, 1}},
                       .obstacles = {},
                       .artPlaceables = {{"Lantern_Post", 3, 4, 5}}};

std::optional<RoomLayout> Read(std::string_view text) {
    return ReadRoomLayout(ByteReader(text.data(), text.size()));
}

} // namespace

TEST(RoomLayout, ReadsAllFourLists) {
    // With "\r\r\r" there are empty lines between the real ones, and a single "\r" has to end a
    // line.
    for (const auto* lineEnd : {"\n", "\r\n", "\r\r\r"}) {
        SCOPED_TRACE(lineEnd);
        // The line in front shows that the reader looks for the start of the layout and needn't
        // find it at once.
        const auto layout = Read("# made by hand\n" + kit::ToText(kit::WriteLayout(Quay, lineEnd)));
        ASSERT_TRUE(layout);
        ASSERT_EQ(layout->rooms.size(), 2u);
        EXPECT_TRUE(layout->rooms[1].name == CResRef("quay_02"));
        EXPECT_EQ(layout->rooms[0].position, (Vector{1.5f, -2, 0}));
        EXPECT_EQ(layout->tracks.size(), 1u);
        EXPECT_EQ(layout->obstacles.size(), 0u);
        ASSERT_EQ(layout->artPlaceables.size(), 1u);
        // Unlike the rooms, which are compared as CResRef, this name is checked with its capitals.
        EXPECT_STREQ(layout->artPlaceables[0].name.CStr(), "Lantern_Post");
        EXPECT_EQ(layout->artPlaceables[0].orientation, Quaternion());
    }
}

TEST(RoomLayout, RefusesBrokenTexts) {
    // Completes the cases, which mostly stop after the rooms, so that a refusal comes from their
    // own lines.
    constexpr std::string_view rest = "trackcount 0\nobstaclecount 0\nartplaceablecount 0\n";
    struct Case {
        std::string_view text;
        bool good;
    };
    // A negative count is taken as none, and words after the position are ignored. Keywords must
    // match in case and start their line. With "roomcount 1" and no room, "trackcount 0" is taken
    // for the room and has too few numbers. The huge count must fail for lack of lines. In the
    // last case `rest` begins with "trackcount" where the art placeables should follow.
    for (const auto& [text, good] : {
             Case{"beginlayout\nroomcount 0\n", true},
             Case{"beginlayout\nroomcount -3\n", true},
             Case{"beginlayout\nroomcount 1\nhall 1 2 3 and more\n", true},
             Case{"Beginlayout\nroomcount 0\n", false},
             Case{" beginlayout\nroomcount 0\n", false},
             Case{"beginlayout\nroomcount 1\nhall 1 2\n", false},
             Case{"beginlayout\nroomcount 1\n", false},
             Case{"beginlayout\n   \nroomcount 0\n", false},
             Case{"beginlayout\nRoomCount 0\n", false},
             Case{"beginlayout\nroomcount 2000000000\nhall 1 2 3\n", false},
             Case{"beginlayout\nroomcount 0\ntrackcount 0\nobstaclecount 0\n", false},
         }) {
        SCOPED_TRACE(text);
        EXPECT_EQ(Read(std::string(text) + std::string(rest)).has_value(), good);
    }
}

TEST(RoomLayout, SurvivesDamagedFiles) {
    ForEachDamagedCopy(kit::WriteLayout(Quay),
                       [](std::span<const std::byte> bytes) { ReadRoomLayout(ByteReader(bytes)); });
}
