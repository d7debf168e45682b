/*
 * Checks how grass is scattered over the faces of a walk mesh, lit, bent by the wind, and built or
 * dropped with distance. Sow registers a kind of grass for the Turf surface and then places a room
 * with such ground. The tests look at the picture or at the blades of the room's first grass bin,
 * which a rendered frame or a direct call of BuildGrassPolys fills. Density means blades per unit
 * of area, so 2 on a ground of 8 by 8 gives 128.
 */
#include "engine/animation/WindManager.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "engine/scene/grass/CZypTriangleBin.h"
#include "platform/win32/runtime/Runtime.h"
#include "tests/engine/scene/Stage.h"

namespace {

using Bin = CZypTriangleBin;

constexpr int32_t Turf = 3;

CZypGrassInfo Kind(float density) {
    CZypGrassInfo kind;
    kind.m_szTexture = "atlas";
    kind.m_fDensity = density;
    kind.m_fSize = 1;
    return kind;
}

class Meadow : public Stage {
public:
    // Of the four pictures of the atlas, the second is green and the others are red.
    Meadow() {
        std::vector<uint32_t> texels(16 * 16, 0xFFFF0000);
        for (int row = 0; row < 8; ++row)
            std::fill_n(&texels[row * 16 + 8], 8, 0xFF00FF00);
        AddResource("atlas.txb", kit::WriteTexture({.pictures = {kit::ImageOf(16, 16, texels)}}));
        AddTexture("shade", 0xFF404040);
    }

    CZypRoom* Sow(const CZypGrassInfo& kind, kit::WalkMesh ground = LevelGround(4, 1, Turf)) {
        // The kind is registered before the room that uses it is placed. The room count in the
        // name lets one meadow be sown several times.
        ZypGrassAddInfo(Turf, kind);
        ground.lightmap = "shade";
        ground.lightmapCoords.resize(ground.positions.size());
        return PlaceRoom(OneNodeModel("meadow" + std::to_string(scene->GetNumRooms()), ground));
    }
};

// Copies the vertices, because the bin may change or drop its own before a test compares them.
std::vector<Vector> Vertices(const Bin& bin) {
    return {bin.GetBladeVertices().begin(), bin.GetBladeVertices().end()};
}

Vector Foot(const Bin& bin, int blade) {
    const auto vertices = bin.GetBladeVertices().subspan(blade * Bin::BladeVertices);
    return (vertices[Bin::BottomLeft] + vertices[Bin::BottomRight]) / 2;
}

} // namespace

TEST(GrassPictures, TakesItsPictureFromTheAtlasAndItsLightFromTheLightmap) {
    Meadow meadow;
    CZypGrassInfo kind = Kind(8);
    // Only the second picture, the green one, has any weight. The lightmap's 0x40 is a quarter of
    // full light, and the expected green of 128 means that it counts double.
    kind.m_fProbability = {0, 5, 0, 0};
    meadow.Sow(kind);
    meadow.camera->SetViewAngle(20);
    meadow.Aim({0, -10, 0.4f}, {0, 0, 0.4f});
    meadow.RenderFrame();
    const Picture picture = meadow.Read();
    const auto isShadedGreen = [](Color color) {
        return static_cast<bool>(IsAbout(Color{0, 128, 0}, color));
    };
    EXPECT_GT(std::count_if(&picture.At(0, 32), &picture.At(0, 33), isShadedGreen), 48);
    EXPECT_TRUE(IsAbout(Black, picture.At(32, 2)));

    // The bin is still within reach, but its grass has faded below the alpha test.
    meadow.Aim({0, -33, 0.4f}, {0, 0, 0.4f});
    meadow.RenderFrame();
    EXPECT_EQ(g_binbucket.count, 1);
    EXPECT_TRUE(IsAbout(Black, meadow.Read().At(32, 32)));
}

TEST(Grass, IsDroppedFarFromTheCameraAndComesBackTheSame) {
    Meadow meadow;
    const Bin& bin = *meadow.Sow(Kind(2))->m_grassBins[0];
    const auto lookFrom = [&](float height) {
        meadow.Aim({0, 0, height}, {}, yaxis);
        meadow.RenderFrame();
        return Vertices(bin);
    };
    // A height of 40 is too far to build the grass but near enough to keep it once built. So it
    // gives nothing here and the full set further down, until 60 drops it.
    EXPECT_TRUE(lookFrom(40).empty());
    const auto unbuilt = TakeCensus();
    const std::vector<Vector> first = lookFrom(8);
    const Picture picture = meadow.Read();
    ASSERT_EQ(first.size(), 128u * Bin::BladeVertices);
    for (int blade = 0; blade < 128; ++blade) {
        const Vector foot = Foot(bin, blade);
        EXPECT_TRUE(std::abs(foot.x) <= 4 && std::abs(foot.y) <= 4 && foot.z == 0);
        EXPECT_NEAR(first[blade * Bin::BladeVertices + Bin::TopLeft].z, 1, 0.2001f);
    }

    EXPECT_EQ(lookFrom(40), first);
    EXPECT_TRUE(lookFrom(60).empty());
    EXPECT_EQ(TakeCensus(), unbuilt);
    // Another seed for the shared random numbers must not change the blades when they are built
    // again.
    srand_wincompatible(77);
    EXPECT_EQ(lookFrom(8), first);
    EXPECT_EQ(meadow.Read().pixels, picture.pixels);
}

TEST(Grass, GrowsInClumpsWhereItIsThin) {
    Meadow meadow;
    // The face has nine blades. The ninth is too few for a clump, and joins the one before.
    const kit::WalkMesh face{
        .positions = {{0, 0, 0}, {60, 0, 0}, {0, 30, 0}}, .indices = {0, 1, 2}, .surfaces = {Turf}};
    // The area is 60 * 30 / 2 = 900, and 900 * 0.01 = 9. Blades 0 and 4 are the centres of the
    // clumps, and the others stand 1 away from theirs.
    Bin& bin = *meadow.Sow(Kind(0.01f), face)->m_grassBins[0];
    bin.BuildGrassPolys();
    ASSERT_EQ(bin.GetBladeCount(), 9);
    for (const auto& [blade, centre] : {std::pair{1, 0}, {3, 0}, {5, 4}, {7, 4}, {8, 4}})
        EXPECT_NEAR(magnitude(Foot(bin, blade) - Foot(bin, centre)), 1, 1e-3f) << blade;
    EXPECT_GT(magnitude(Foot(bin, 4) - Foot(bin, 0)), 2);
}

TEST(Grass, LeansWithTheWindOnlyNearTheCameraAndSpringsBack) {
    Meadow meadow;
    const Bin& bin = *meadow.Sow(Kind(1))->m_grassBins[0];
    // The bin carries its lean from one call to the next, so the order of the calls matters: the
    // last one starts with bent grass and gives it 60 windless frames to straighten.
    const auto leanAfter = [&](int frames, float height, float wind) {
        meadow.scene->m_pWindManager->SetGlobalWind({wind, 0, 0});
        meadow.Aim({0, 0, height}, {}, yaxis);
        for (int frame = 0; frame < frames; ++frame)
            meadow.RenderFrame(0.1f);
        return bin.GetBladeVertices()[Bin::SecondTopRight].x - bin.GetBladeVertices()[Bin::BottomRight].x;
    };
    EXPECT_EQ(leanAfter(5, 22, 1), 0);
    EXPECT_GT(leanAfter(10, 8, 1), 0.1f);
    EXPECT_NEAR(leanAfter(60, 8, 0), 0, 0.01f);
}

TEST(Grass, SurvivesWildSettings) {
    Meadow meadow;
    for (const int id : {-1, std::numeric_limits<int>::max()}) {
        ZypGrassAddInfo(id, Kind(1));
        EXPECT_FALSE(ZypGrassMaterialInUse(id));
    }

    // The wall is upright and covers no ground when seen from above, yet its area of 4 * 4 / 2 = 8
    // gives eight blades at a density of 1.
    const kit::WalkMesh wall{
        .positions = {{0, 0, 0}, {4, 0, 0}, {0, 0, 4}}, .indices = {0, 1, 2}, .surfaces = {Turf}};
    struct Case {
        float binSize, density;
        int blades;
    };
    // With an unusable bin size the first bin must still hold all eight blades. A negative or NaN
    // density gives none, and a huge one stops at 100000.
    for (const Case& c : {Case{0, 1, 8},
                          {-1, 1, 8},
                          {1e-20f, 1, 8},
                          {NAN, 1, 8},
                          {1, -1, 0},
                          {1, NAN, 0},
                          {1, 1e30f, 100000}}) {
        CZypRenderOptions::SetGrassBinSize(c.binSize);
        Bin& bin = *meadow.Sow(Kind(c.density), wall)->m_grassBins[0];
        bin.BuildGrassPolys();
        EXPECT_EQ(bin.GetBladeVertices().size(), size_t(c.blades) * Bin::BladeVertices)
            << c.binSize << " " << c.density;
    }
    // The bin size is a global option, so the default has to be put back for later tests.
    CZypRenderOptions::SetGrassBinSize(DefaultGrassBinSize);
}
