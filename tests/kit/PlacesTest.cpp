// The compilers of places and props.

#include "BakerBench.h"
#include "kit/rooms/Charts.h"
#include "kit/rooms/Lightmaps.h"
#include "platform/ByteReader.h"

#include <gtest/gtest.h>

using namespace kit;
using namespace kit::shapes;

namespace {

// The values are the row numbers of surfacematerials.table in WithSurroundings, so the two must
// change together.
enum Surface : uint32_t { Stone = 1, Blocked = 2 };

// Adds the tables that the tested text refers to. Stone can be walked on and blocked can't; wall
// is lightmapped, as rooms need it, and metal isn't, as props need it.
SourceTexts WithSurroundings(const std::string& fileName, const std::string& text) {
    return {{fileName, text},
            {"surfacematerials.table", "columns Walk:int\n1 stone 1\n2 blocked 0\n"},
            {"all.materials", "wall\n    path lightmapped\nmetal\n    path rim\n"}};
}

// Read from the file as one block of 20 bytes, so the order and the width of the fields must match
// the baked format.
struct Face {
    std::array<uint32_t, 3> vertices;
    uint32_t surface;
    int32_t water;
};

struct WalkFile {
    explicit WalkFile(const kit::Bytes& bytes) {
        // The counts after the first 8 bytes tell how many vertices and then how many faces
        // follow. Nothing may remain after the last face, so a wrong count or a changed record
        // size fails here rather than giving odd areas.
        ByteReader in(bytes);
        in.Skip(8);
        const auto counts = in.Read<std::array<uint32_t, 3>>();
        for (uint32_t i = 0; i < counts[0]; ++i)
            vertices.push_back(in.Read<Vec3>());
        for (uint32_t i = 0; i < counts[1]; ++i)
            faces.push_back(in.Read<Face>());
        EXPECT_TRUE(in.Ok() && in.Left() == 0);
    }

    // Sums half the z of each face's area normal, which is the area seen from above. Upright faces
    // add nothing, and faces that look down would subtract.
    float Area(Surface surface) const {
        float area = 0;
        for (const auto& [at, kind, water] : faces)
            if (kind == surface)
                area += AreaNormal({vertices.at(at[0]), vertices.at(at[1]), vertices.at(at[2])}).z / 2;
        return area;
    }

    std::vector<Vec3> vertices;
    std::vector<Face> faces;
};

// The green of the baked light at a point of the first piece, which is flat.
float LightAt(const Piece& floor, const LitRoom& room, Vec2 point) {
    // The first triangle fixes how the floor maps to the lightmap. That mapping is applied to
    // points outside the triangle too, which holds as long as the whole piece is flat and laid out
    // in one stretch.
    const auto corners = CornersOf(floor, floor.triangles[0]);
    const Vec2 a = corners[0].Flat(), b = corners[1].Flat() - a, c = corners[2].Flat() - a;
    const auto& places = room.corners[0][0].value();
    // Splits point - a into shares of the edges b and c by ratios of cross products, then takes
    // the same shares between the corners' places in the lightmap. At corner b the shares are 1
    // and 0, which gives places[1].
    const Vec2 place = places[0] + (places[1] - places[0]) * (Cross(point - a, c) / Cross(b, c)) +
                       (places[2] - places[0]) * (Cross(b, point - a) / Cross(b, c));
    const auto x = static_cast<size_t>(place.x * room.lightmap.width),
               y = static_cast<size_t>(place.y * room.lightmap.height);
    // Pixels have three bytes, and + 1 picks the second. A place beyond the end of the map throws
    // in at() instead of reading stray memory.
    return static_cast<float>(room.lightmap.pixels.at((y * room.lightmap.width + x) * 3 + 1)) / 255;
}

std::vector<Piece> Build(const std::string& text) {
    Builder builder(nullptr);
    builder.Run({"main", text});
    return builder.Pieces();
}

// Treats all pieces as one room, so they shade each other, and returns the result for that room.
// Only pointers are handed on, so the pieces must outlive the call.
LitRoom Bake(const std::vector<Piece>& pieces, const Lighting& lighting) {
    std::vector<const Piece*> room;
    for (const Piece& piece : pieces)
        room.push_back(&piece);
    return BakeLight({room}, lighting, {{-9, -9, 0.5f}, {9, 9, 9}})[0];
}

} // namespace

TEST(Places, CutObstaclesOutOfGroundThatStaysClosed) {
    const auto files = BakeTexts(WithSurroundings("yard.place", R"(
room yard_ material=wall
    block size=10,10,1 at=0,0,-1 floor=stone
    block size=2,2,1 at=6,1,-1 floor=stone
    solid rotate=30 at=-2,0,0
        block size=2,1,1
    solid at=2,2,4
        block size=1,1,1
)"));
    const WalkFile ground(files.at("yard_.wok"));
    // The ground's top lies at z=0 and covers 10 * 10 = 100. The second block spans x from 5 to 7,
    // touches it and adds 4. The turned obstacle takes out 2 * 1 = 2, and the one that begins at
    // height 4 takes out nothing.
    EXPECT_NEAR(ground.Area(Stone), 100 + 4 - 2, 0.01);

    // A walker who leaves a face always comes to another, if only to a blocked one.
    std::set<std::pair<uint32_t, uint32_t>> edges;
    // Edges are kept with their direction, since two neighbours that are wound alike run along
    // their common edge in opposite ways. All faces must be gathered before any is checked.
    // Corners have to be shared by index: a doubled vertex would look like a gap.
    for (const Face& face : ground.faces)
        for (size_t k = 0; k < 3; ++k)
            edges.emplace(face.vertices[k], face.vertices[(k + 1) % 3]);
    for (const Face& face : ground.faces)
        for (size_t k = 0; k < 3 && face.surface == Stone; ++k)
            EXPECT_TRUE(edges.contains({face.vertices[(k + 1) % 3], face.vertices[k]}));
}

TEST(Places, KnowWhichRoomsSeeAndAdjoinWhich) {
    const auto files = BakeTexts(WithSurroundings("town.place", R"(
set material=wall detail=0.5
room a
    block size=4,4,1 floor=stone
room b
    block size=4,4,1 at=4,0,0 floor=stone
room c
    block size=4,4,1 at=12,0,0 floor=stone
    block size=1,40,30 at=15,0,-5
room d
    block size=4,4,1 at=20,0,0 floor=stone
)"));
    // Rooms a and b touch at x=2 and so adjoin, while c begins 4 further on. The tall block of c,
    // from x=14.5 to 15.5, hides d from the other rooms. Seeing isn't mutual here: d sees that
    // block and so lists c, but c doesn't list d.
    EXPECT_EQ(kit::ToText(files.at("town.vis")), "a 2\n  b\n  c\nb 2\n  a\n  c\nc 2\n  a\n  b\nd 1\n  c\n"
                                                 "[adjacent]\na 1\n  b\nb 1\n  a\nc 0\nd 0\n");
}

TEST(Places, GiveEachRoomTheCommonSettingsThatItLacks) {
    const auto files = BakeTexts(WithSurroundings("town.place", R"(
settings
    fognear 5
    fogcolor 0.5 0.25 1
room a
    block material=wall size=1 floor=stone
    settings
        fognear 2
)"));
    // The room's own fognear 2 wins over the common 5, and only the missing fogcolor is filled in.
    // The lines end in \r\n.
    EXPECT_TRUE(kit::ToText(files.at("town.art")).ends_with("[a]\r\nfognear=2\r\nfogcolor=0.5 0.25 1\r\n"))
        << kit::ToText(files.at("town.art"));
}

TEST(BakedLight, FallsOffFromALampAndCastsShadows) {
    const auto pieces = Build("sheet point=u*12-6,v*12-6,0\nblock size=0.2,2,2 at=1,0,0\n");
    const LitRoom room = Bake(pieces, {.lamps = {{{0, 0, 1.5f}, {2, 2, 2}, 8, 0.1f}}});

    // The lamp hangs at height 1.5 above the origin. Its ray to x=2.5 passes x=1 at height 1.5 *
    // (1 - 1/2.5) = 0.9, below the block's top at 2, so that point lies in shadow. The two points
    // at negative x have nothing in between and differ only in their distance and angle.
    const float beneath = LightAt(pieces[0], room, {-0.5f, 0}), aside = LightAt(pieces[0], room, {-2.5f, 0});
    EXPECT_GT(beneath, 1.5f * aside);
    EXPECT_GT(aside, 0.2f);
    EXPECT_LT(LightAt(pieces[0], room, {2.5f, 0}), 0.02f);
}

TEST(BakedLight, IsNeutralUnderAnOpenSkyAndDarkInCorners) {
    const auto pieces =
        Build("sheet point=u*40-20,v*40-20,0\nblock size=1,8,4 at=3,0,0\nblock size=0.5 at=3,0,1\n");
    const LitRoom room = Bake(pieces, {.lamps = {}, .sky = {1, 1, 1}, .horizon = {1, 1, 1}});
    // At x=-18 the wall is far off, and a white sky gives half of the full byte. At x=2.3 the
    // wall, whose face is at 2.5, covers much of the sky.
    EXPECT_NEAR(LightAt(pieces[0], room, {-18, 0}), 0.5f, 0.02f);
    EXPECT_LT(LightAt(pieces[0], room, {2.3f, 0}), 0.42f);
    EXPECT_TRUE(std::ranges::none_of(room.corners[2], [](auto places) { return places.has_value(); }))
        << "the block within the wall is left out";
}

TEST(Props, PutWhatIsSolidInTheWay) {
    const auto files = BakeTexts(WithSurroundings("door.prop", R"(
node leaf at=1,0,0
    solid
        block material=metal size=2,0.2,3
)"));
    Bounds box;
    for (const Vec3& vertex : WalkFile(files.at("door.pwk")).vertices)
        box.Add(vertex);
    // The block is centred on its node in x and y and stands on z=0, so the node's shift by 1 puts
    // it at x from 0 to 2.
    EXPECT_LT(Length(box.min - Vec3{0, -0.1f, 0}) + Length(box.max - Vec3{2, 0.1f, 3}), 0.001f);
}

TEST(Curves, RunStraightBetweenTheirPoints) {
    const auto files = BakeTexts({{"warm.curves", "0 0 10 255\n100 200 10 155\n255 255 10 0"}});
    const Bytes& curves = files.at("warm.amp");
    ASSERT_EQ(curves.size(), 768u);
    // Three curves of 256 bytes follow one another, so offset 562 is entry 50 of the third: 255 -
    // 50 * (255 - 155) / 100 = 205. Likewise 131 in the first gives 200 + 31 * 55 / 155 = 211.
    for (const auto& [offset, level] : {std::pair{25, 50}, {131, 211}, {255, 255}, {300, 10}, {512, 255}, {562, 205}})
        EXPECT_EQ(std::to_integer<int>(curves[offset]), level) << offset;
}

TEST(PlacesAndProps, AreRefusedWithFileAndLine) {
    const std::string room = "room a\n    block material=wall size=1 floor=stone\n";
    const struct {
        std::string file, text, complaint;
    } cases[] = {
        {"x.place", room + "block material=wall size=1", "x.place:3: this must stand in a room"},
        {"x.place", room + "    block size=1", "x.place:3: the shape has no material"},
        {"x.place", room + "    block material=metal size=1 at=5,0,0",
         "x.place:3: the material \"metal\" can't show"},
        {"x.place", room + "    block material=wall size=1 floor=lava", "x.place:3: "},
        {"x.place", room + "settings\n    fogcolour 1 1 1", "x.place:4: there is no setting"},
        {"x.place", room + "settings\n    fogcolor 1", "x.place:4: this setting has 3 numbers"},
        {"x.place", room + "use nothing", "x.place:3: there is no file \"nothing.parts\""},
        {"x.place", "room a\n    block material=wall size=1", "x.place:1: the place has no floor"},
        {"x.prop", "block material=wall size=1", "x.prop:1: the material \"wall\" needs"},
        {"x.curves", "5 0 0 0\n255 0 0 0", "x.curves:1: "},
        {"x.curves", "0 0 0 0\n0 0 0 0", "x.curves:2: "},
        {"x.curves", "0 0 0 0\n9 0 0 0", "x.curves:1: the curves must end"},
        {"x.prop", "event hit time=0", "x.prop:1: keys and events stand below"},
        {"x.effect", "emitter\n    texture spark", "x.effect:2: there is no texture \"spark\""},
        {"x.effect", "emitter\n    update fountain", "x.effect:2: \"fountain\" is none of"},
        {"x.effect", "emitter\n    speed 2", "x.effect:2: an emitter has no field"},
    };
    // Only the beginning is compared, so a case may leave the rest of the wording open, down to
    // naming just the file and the line.
    for (const auto& [file, text, complaint] : cases)
        EXPECT_EQ(ComplaintAbout(WithSurroundings(file, text)).substr(0, complaint.size()), complaint)
            << text;
}
