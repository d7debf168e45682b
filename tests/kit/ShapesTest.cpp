/*
 * Shape texts are built into pieces, whose triangles, boxes and traits are then measured. Build
 * runs a text under the name main and offers one other file, posts, so that parts and mistakes can
 * cross files. Volume and BoxOf reduce a piece to numbers that can be worked out by hand. Mistakes
 * are caught as SourceError and compared by the beginning of their message.
 */
#include "kit/shapes/Builder.h"

#include <gtest/gtest.h>

using namespace kit;
using namespace kit::shapes;

namespace {

std::vector<Piece> Build(const std::string& text) {
    Builder builder([](const std::string& name, const kit::SourcePlace& where) {
        // The failure is raised at the place of the use line, so it names main and not the file
        // that wasn't found.
        if (name != "posts")
            where.Fail("no such file");
        return Builder::File{"posts.parts", "let tall=3\npart post height=tall\n    block size=1,1,height\n"};
    });
    builder.Run({"main", text});
    return builder.Pieces();
}

// Negative for a shape that is inside out, and wrong for one that isn't shut.
float Volume(const Piece& piece) {
    float volume = 0;
    for (const auto& [a, b, c] : piece.triangles) {
        // Each triangle spans a signed tetrahedron with the origin. The shift changes nothing for
        // a shut shape, but without it a missing face in a plane through the origin, such as a
        // block's bottom at z=0, would go unnoticed.
        const auto at = [&](uint32_t index) { return piece.vertices[index].position + Vec3{1, 2, 3}; };
        volume += Dot(at(a), Cross(at(b), at(c))) / 6;
    }
    return volume;
}

Bounds BoxOf(const Piece& piece) {
    Bounds box;
    for (const Vertex& vertex : piece.vertices)
        box.Add(vertex.position);
    return box;
}

} // namespace

TEST(Shapes, AreShutAndFaceOutwards) {
    // The volumes follow from geometry. The bevel cuts four edges of length 2 by 0.5 * 0.5 / 2
    // each, so 8 - 1 = 7; the taper to nothing gives a pyramid of 27 / 3 = 9; the turned half
    // circle nears a ball of 4.19; the closed sweep is a ring of 2 * pi * pi * 0.04 = 0.79. The
    // outlines of slab and extrude run in opposite directions, and both must face outwards.
    const std::pair<const char*, float> cases[] = {
        {"block size=1,2,3", 6},
        {"block size=1,2,3 scale=-1,1,1 rotate=10,20,30", 6},
        {"block size=2 bevel=0.5,0,0", 7},
        {"block size=3 taper=0", 9},
        {"slab depth=2\n  0 0\n  0 2\n  1 2\n  1 1\n  2 1\n  2 0", 6},
        {"extrude depth=2\n  0 0\n  2 0\n  1 3", 6},
        {"turn sides=96\n  repeat i 49\n    sin(i*3.75) -cos(i*3.75)", 4.18f},
        {"loft sides=4 square=1\n  0 0 2 1 0.5\n  1 0 0 1 0.5", 4},
        {"sweep section=-1,-1,1,-1,1,1,-1,1 radius=0.5\n  0 0 0\n  3 4 0", 5},
        {"sweep sides=64 radius=0.2 closed=1\n  repeat i 90\n    cos(i*4) sin(i*4) 0", 0.79f},
    };
    for (const auto& [text, volume] : cases) {
        SCOPED_TRACE(text);
        const Piece piece = Build(text).at(0);
        EXPECT_NEAR(Volume(piece), volume, 0.01f);
        for (const auto& [a, b, c] : piece.triangles) {
            const auto& v = piece.vertices;
            // The stored normals must agree with the winding of the triangle, and a triangle
            // without area fails too.
            ASSERT_GT(Dot(v[a].normal, Cross(v[b].position - v[a].position, v[c].position - v[a].position)),
                      0);
        }
    }
}

TEST(Shapes, PartsArePlacedRepeatedAndMirroredWithTheirTraits) {
    const auto pieces = Build("use posts\n"
                              "material oak tile=2\n"
                              "group at=10,0,0 rotate=90 material=oak\n"
                              "    repeat i 2\n"
                              "        post height=(tall + i) at=2+i,0,0 mirror=x\n");
    // Mirroring keeps the original, so two repeats give four posts. The last is the mirrored one
    // of i=1: height 3 + 1 = 4 and x=-3, which the turn by 90 brings to y=-3 and the shift to
    // x=10.
    ASSERT_EQ(pieces.size(), 4u);
    const Bounds last = BoxOf(pieces[3]);
    EXPECT_LT(Length(last.min - Vec3{9.5f, -3.5f, 0}), 1e-5f);
    EXPECT_LT(Length(last.max - Vec3{10.5f, -2.5f, 4}), 1e-5f);
    EXPECT_EQ(pieces[3].traits.Word("material"), "oak");
    for (const Vertex& vertex : pieces[3].vertices) {
        // Only upright faces are checked. There the texture rises with the height, once for every
        // 2 units as tile=2 asks.
        if (std::abs(vertex.normal.z) < 0.5f) {
            EXPECT_NEAR(vertex.texture.y, vertex.position.z / 2, 1e-5f);
        }
    }
}

TEST(Shapes, ChanceDiffersBetweenRepeatsAndOutlastsOtherChanges) {
    const std::string row = "repeat i 2\n    block size=random(1,2)\n";
    const auto alone = Build(row), later = Build("block size=random(3,4)\n" + row);
    EXPECT_NE(BoxOf(alone[0]).max, BoxOf(alone[1]).max);
    // The extra block in front moves the second repeat from index 1 to 2, but its random size must
    // stay the same.
    EXPECT_EQ(BoxOf(alone[1]).max, BoxOf(later[2]).max);
}

TEST(Shapes, MistakesNameTheirFileAndLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"\nblok size=1", "main:2: \"blok\" is neither"},
        {"block size=1 bevil=2", "main:1: \"block\" has no setting \"bevil\""},
        {"use posts\n\npost height=tal", "main:3: \"tal\" is neither a number"},
        {"use posts\npost height=0", "posts.parts:3: a block has a size"},
        {"use pasts", "main:1: no such file"},
        {"block size=1,2", "main:1: 2 numbers stand where 3"},
        {"block size=(1+", "main:1: \"(1+\" is no formula: a value is missing at its end"},
        {"block size=(1,2*)", "main:1: \"(1,2*)\" is no formula: a value is missing before \")\""},
        {"block size=sin(1", "main:1: \"sin(1\" is no formula: a ) is missing at its end"},
        {"block size=2m", "main:1: \"2m\" is no formula: \"m\" can't follow there"},
        {"block size=1/0", "main:1: a formula comes to no number"},
        {"turn\n    1 0\n    1", "main:3: a row of"},
        {"group\n    block size=1\n  block size=1", "main:3: the line is indented"},
        {"block size=1\n    block size=1", "main:2: nothing can stand below"},
        {"part loop\n    loop\nloop", "main:2: a part holds itself"},
    };
    // A mistake in a value is reported where the value is written, but a height of 0 only shows
    // inside the part and so names posts.parts.
    for (const auto& [text, complaint] : cases) {
        try {
            Build(text);
            ADD_FAILURE() << "accepted: " << text;
        } catch (const kit::SourceError& error) {
            EXPECT_TRUE(std::string(error.what()).starts_with(complaint)) << error.what();
        }
    }
}
