/*
 * Draws small meshes through the engine and compares chosen pixels with colors worked out by hand,
 * so that a change to a render path, its shaders or its lighting shows as a wrong number.
 * MaterialFor and QuadOf turn a path and a set of mesh flags into a model, the bench shows it, and
 * IsNear checks the result. DrawEveryPath runs one table of paths and mesh kinds under several
 * render settings, while the later tests each take a single property, such as falloff, rim light,
 * bumps, reflection or fog. Lights and objects held in a unique_ptr leave the scene at the end of
 * their scope, which keeps one case from lighting or covering the next.
 */
#include "ShadingBench.h"
#include "engine/textures/CZypTextureBasic.h"

namespace {

using Path = kit::RenderPath;

// Flags that are combined with a bitwise or, so each value has a bit of its own. The enum is
// unscoped and based on unsigned, which lets Lightmap | Skin go straight into the lists of kinds.
enum MeshKind : unsigned {
    Lightmap = 1,
    Colors = 2,
    HalfAlpha = 4,
    Skin = 8,
    Cloth = 16,
    ThirdSet = 32,
    Fading = 64,
};

// Both the bump map in MaterialFor and the tangents in QuadOf depend on this answer, so a new
// bumped path has to be added here to get the two together.
bool HasBumps(Path path) {
    return path == Path::Glaze || path == Path::GlazeLightMapped || path == Path::BumpedIrradiance;
}

// Gives each texture slot a color of its own, so that the channel of a wrong pixel tells which
// layer went wrong. The reflection is blue at half strength: 200 in the map arrives as 100.
kit::Material MaterialFor(Path path) {
    const bool fabric = path == Path::Fabric || path == Path::FabricLightMapped;
    return {.renderPath = path,
            .blending = kit::Blending::Alpha,
            .textures = {path == Path::BumpedIrradiance ? "halfred" : "red", fabric ? "green" : "white",
                         "white", "green"},
            .bumpMap = HasBumps(path) ? "level" : "",
            .environmentMap = "blue",
            .cubeMultiplier = 0.5f,
            .falloff = 1};
}

// Builds a quad with only the vertex data that the flags ask for. A path that reads other data
// than its kind supplies would draw a wrong color in the table of DrawEveryPath.
kit::Model QuadOf(ShadingBench& bench, const kit::Material& material, unsigned kind = 0) {
    kit::ModelMesh mesh = kit::QuadMesh();
    mesh.tangents = HasBumps(material.renderPath);
    if (kind & Lightmap)
        mesh = WithLightmap(mesh);
    if (kind & ThirdSet)
        mesh.texCoords[2] = mesh.texCoords[0];
    // One color for each vertex. 0x40 is a quarter of full brightness but counts as a half, since
    // the table expects the same result from Colors as from Lightmap.
    if (kind & Colors)
        mesh.colors.assign(mesh.positions.size(), 0xFF404040);
    if (kind & HalfAlpha)
        mesh.alphas.assign(mesh.positions.size(), 0.5f);
    if (kind & Fading)
        mesh.alpha = 0.5f;
    kit::Model model = bench.ModelOf(kind & Skin ? Skinned(mesh) : mesh, material);
    // The cloth takes over the mesh that ModelOf has already put into the last node, so this has
    // to come after ModelOf. Pinning vertices 0 to 3 holds the quad in place.
    if (kind & Cloth)
        model.nodes.back().content =
            kit::Cloth{.mesh = std::get<kit::ModelMesh>(model.nodes.back().content), .pinned = {0, 1, 2, 3}};
    return model;
}

// The decal is red, the reflection blue, and sheen and overlay are green. The scene's light gives a quarter
// and the baked light a half.
void DrawEveryPath(const char* settings) {
    // Red starts at 200. The light's quarter leaves 50, and with the baked half it is three
    // quarters, or 150. The reflection adds 200 * 0.5 = 100 blue. Half alpha over the black
    // background halves the sum, so {50, 0, 100} becomes {25, 0, 50}. The Fresnel row weighs
    // surface and reflection equally: 150 / 2 = 75 red and 200 / 2 = 100 blue.
    const struct {
        Path path;
        std::vector<unsigned> kinds;
        Color expected;
    } cases[] = {
        {Path::FlatDecal, {0, Skin}, {200, 0, 0}},
        {Path::EnvironmentMapped, {0}, {0, 0, 200}},
        {Path::LightMapped, {Lightmap, Colors, Lightmap | Skin}, {150, 0, 0}},
        {Path::OverlayLightMapped, {Lightmap | ThirdSet, Colors, Colors | ThirdSet}, {0, 150, 0}},
        {Path::IrradianceSphereMapped, {0, Skin}, {50, 0, 100}},
        {Path::IrradianceSphereMapped, {HalfAlpha, HalfAlpha | Skin}, {25, 0, 50}},
        {Path::IrradianceSphereMappedLight, {Lightmap, Colors, Lightmap | Skin}, {150, 0, 100}},
        {Path::Glaze, {0, Skin}, {25, 0, 62}},
        {Path::GlazeLightMapped, {Lightmap, Colors, Lightmap | Skin}, {75, 0, 100}},
        {Path::Fabric, {0, Skin, Cloth}, {50, 50, 0}},
        {Path::Fabric, {HalfAlpha, HalfAlpha | Skin, HalfAlpha | Cloth}, {25, 25, 0}},
        {Path::FabricLightMapped, {Lightmap, Colors}, {150, 150, 0}},
        {Path::FresnelLightMapped, {Lightmap, Colors}, {75, 0, 100}},
        {Path::FlatRimLight, {0, Skin}, {50, 0, 0}},
        {Path::FlatRimLight, {Fading}, {25, 0, 0}},
        {Path::FlatRimLightTintMask, {0, Skin}, {50, 0, 0}},
        {Path::BumpedIrradiance, {0, Skin}, {50, 0, 50}},
        {Path::BumpedIrradiance, {Fading, Fading | Skin}, {25, 0, 0}},
    };
    // The settings go to the bench's constructor because they decide which shaders and vertex
    // formats are set up.
    ShadingBench bench(settings);
    bench.AddLight({.color = {0.25f, 0.25f, 0.25f}, .radius = 1000}, {0, 0, 15});
    for (const auto& [path, kinds, expected] : cases)
        for (const unsigned kind : kinds)
            EXPECT_TRUE(IsNear(bench.Show(QuadOf(bench, MaterialFor(path), kind)), expected))
                << "path " << static_cast<int>(path) << ", kind " << kind;

    // Without a decal the surface counts as white, so only the light is left: 255 * (0.5 + 0.25)
    // is about 192.
    for (const unsigned kind : {Lightmap, Colors})
        EXPECT_TRUE(
            IsNear(bench.Show(QuadOf(bench, {.renderPath = Path::LightMapped}, kind)), {192, 192, 192}))
            << "no decal, kind " << kind;
    // Here the expected 64 is the light's quarter of white alone. The check is left out when the
    // processor does the skinning.
    if (!RenderSystem::r_settings.m_bSoftwareSkinning) {
        EXPECT_TRUE(IsNear(bench.Show(SkinnedQuadModel("bare")), {64, 64, 64}))
            << "a skin without a material";
    }
}

TEST(RenderPathPictures, EveryPathDrawsEveryKindOfMesh) {
    DrawEveryPath("");
}

TEST(RenderPathPictures, SoDoTheOlderShadersWithUnpackedVertices) {
    DrawEveryPath("[Render]\nForceShader1=1\nVertexOpt=0\n");
}

TEST(RenderPathPictures, SoDoSkinsThatTheProcessorBlends) {
    DrawEveryPath("[Render]\nSkinSW=1\n");
}

// At a distance of 10, straight above, the lamp gives 120. At {8, 0, 6} the distance is still 10
// but the cosine is 0.6, hence 120 * 0.6 = 72. At 20, which equals the radius, 46 remains, so the
// radius is no hard edge. From behind nothing arrives.
TEST(RenderPathPictures, LightFollowsAngleAndDistanceWhateverTheScale) {
    ShadingBench bench;
    // Eight cells over two units put a vertex at the origin, right where the lamps are measured.
    kit::ModelMesh grid = kit::GridMesh({-1, -1, 0}, {2, 0, 0}, {0, 2, 0}, 8, 8);
    Gob* floor = bench.Add(bench.ModelOf(grid, {.renderPath = Path::FlatRimLight, .textures = {"white"}}));
    const struct {
        Vector lamp;
        uint8_t expected;
    } cases[] = {{{0, 0, 10}, 120}, {{8, 0, 6}, 72}, {{0, 0, 20}, 46}, {{0, 0, -10}, 0}};
    // Scaling the object scales its normals as well. The expected values stay the same, so the
    // shader must not let their length brighten the light.
    for (const float scale : {1.0f, 2.0f}) {
        floor->SetObjectScale(scale, true);
        for (const auto& [lamp, expected] : cases) {
            // The lamp is deleted at the end of each round; otherwise the lamps would add up.
            const std::unique_ptr<Gob> light(bench.AddLight({.color = {1, 0, 0}, .radius = 20}, lamp));
            EXPECT_TRUE(IsNear(bench.Middle(), {expected, 0, 0}))
                << "height " << lamp.z << ", scale " << scale;
        }
    }
}

// The baked 0x80 times the tint 0.5 is a quarter, and the path brings this to four times as much,
// so red reaches 255. The darker 0x20 gives 0.125 * 0.5 * 4 = 0.25, or 64.
TEST(RenderPathPictures, LightmapHasCoordinatesOfItsOwnAndTheTintApplies) {
    ShadingBench bench;
    bench.AddTexture("halves", {.pictures = {kit::ImageOf(2, 1, {0xFF202020, 0xFF808080})},
                                .settings = "filter 0\nmipmap 0"});
    kit::ModelMesh mesh = WithLightmap(kit::QuadMesh(), "halves");
    // Swapping x and y turns the lightmap's halves from left and right to top and bottom. Were the
    // decal's coordinates used by mistake, the two pixels below would differ in the wrong
    // direction.
    for (kit::Vec2& place : mesh.texCoords[1])
        place = {place.y, place.x};
    bench.Add(bench.ModelOf(
        mesh, {.renderPath = Path::LightMapped, .textures = {"white"}, .diffuse = {0.5f, 0.25f, 0}}));
    const Picture picture = bench.Shoot();
    EXPECT_TRUE(IsNear(picture.At(16, 16), {255, 128, 0}));
    EXPECT_TRUE(IsNear(picture.At(48, 48), {64, 32, 0}));
}

// Both halves of the mask are the same grey and differ only in alpha. On the right the tint counts
// double: 0.5 * 1 * 2 gives 255, and 0.5 * 0.5 * 2 gives 128. On the left the grey stays 128.
TEST(RenderPathPictures, TintMaskTintsOnlyWhereTheAlphaIs) {
    ShadingBench bench;
    bench.AddTexture("mask", {.pictures = {kit::ImageOf(2, 1, {0x00808080, 0xFF808080})},
                              .settings = "filter 0\nmipmap 0"});
    kit::ModelMesh mesh = kit::QuadMesh();
    // Full self-illumination stands in for lights, as this scene has none.
    mesh.selfIllumination = {1, 1, 1};
    bench.Add(bench.ModelOf(
        mesh, {.renderPath = Path::FlatRimLightTintMask, .textures = {"mask"}, .diffuse = {1, 0, 0.5f}}));
    const Picture picture = bench.Shoot();
    EXPECT_TRUE(IsNear(picture.At(16, 32), {128, 128, 128}));
    EXPECT_TRUE(IsNear(picture.At(48, 32), {255, 0, 128}));
}

// Half a cylinder along y, which bulges toward the camera.
kit::ModelMesh Barrel() {
    kit::ModelMesh mesh = kit::GridMesh({-1, -1, 0}, {2, 0, 0}, {0, 2, 0}, 16, 1);
    mesh.normals.clear();
    for (kit::Vec3& position : mesh.positions) {
        // x runs from -1 to 1, so the angle runs a quarter turn to either side. It has to be read
        // before the next line overwrites x.
        const float angle = position.x * HalfTurn / 2;
        // The radius is 1, so x and z of the new position already form a unit normal. For x = 0
        // both are (0, 1).
        position = {std::sin(angle), position.y, std::cos(angle)};
        mesh.normals.push_back({position.x, 0, position.z});
    }
    return mesh;
}

// Green belongs to the rim light alone, because the lamp's own color is a nearly black red and the
// reflection is blue. Green therefore has to be strong at the right edge, and exactly 0 in the
// middle and at the left edge.
TEST(RenderPathPictures, RimLightsTheOutlineOnTheSideOfALightBehind) {
    ShadingBench bench;
    bench.AddTexture("rim", {.pictures = {kit::ImageOf(2, 1, {0xFFFFFFFF, 0xFF000000})},
                             .settings = "filter 0\nmipmap 0\nclamp 3"});
    // The scene takes over the reference to the new map, and the exchange hands back the old one
    // to be released. The order of the swap leaves no moment in which the scene points at a
    // released texture.
    ZypTextureRelease(std::exchange(bench.scene->m_pRimLightMap, ZypTextureGet("rim")));
    // Positive x puts the lamp to the right of the barrel and negative z puts it behind, seen from
    // the camera.
    bench.AddLight({.color = {0.001f, 0, 0}, .radius = 1000, .rimColor = {0, 1, 0}}, {10, 0, -5});

    for (const Path path : {Path::FlatRimLight, Path::FlatRimLightTintMask, Path::IrradianceSphereMapped,
                            Path::Glaze, Path::Fabric, Path::BumpedIrradiance}) {
        for (const bool skin : {false, true}) {
            SCOPED_TRACE(testing::Message() << "path " << static_cast<int>(path) << (skin ? ", skin" : ""));
            kit::ModelMesh mesh = HasBumps(path) ? WithTangents(Barrel()) : Barrel();
            kit::Model model = bench.ModelOf(skin ? Skinned(mesh) : mesh, MaterialFor(path));

            // This one is drawn first, and borrows the rim light's registers.
            kit::ModelMesh glazed = WithLightmap(
                WithTangents(kit::QuadMesh(0.01f, bench.AddMaterial(MaterialFor(Path::GlazeLightMapped)))));
            model.nodes.insert(model.nodes.begin(), {.name = "glazed", .content = glazed});

            const std::unique_ptr<Gob> object(bench.Add(model));
            const Picture picture = bench.Shoot();
            EXPECT_GT(picture.At(62, 32).g, 120);
            EXPECT_EQ(picture.At(32, 32).g, 0);
            EXPECT_EQ(picture.At(1, 32).g, 0);
        }
    }
}

// The three lamps stand 45 degrees above the horizon, so a level surface gets 255 * 0.707 = 180
// from each. A bump that leans 45 degrees to the east faces the red lamp fully (255), meets the
// green one at 60 degrees (128) and the blue one at 90 degrees (0). The large radius keeps
// distance out of it.
TEST(RenderPathPictures, BumpsCatchTheLightThatTheyFace) {
    ShadingBench bench;
    bench.AddBumps("east", -1, 0);
    bench.AddBumps("north", 0, -1);
    bench.AddLight({.color = {1, 0, 0}, .radius = 10000}, {50, 0, 50});
    bench.AddLight({.color = {0, 1, 0}, .radius = 10000}, {0, 50, 50});
    bench.AddLight({.color = {0, 0, 1}, .radius = 10000}, {-50, 0, 50});
    const struct {
        const char* bumps;
        Color expected;
    } cases[] = {{"level", {180, 180, 180}}, {"east", {255, 128, 0}}, {"north", {128, 255, 128}}};
    for (const auto& [bumps, expected] : cases)
        for (const unsigned kind : {0u, +Skin})
            EXPECT_TRUE(IsNear(
                bench.Show(QuadOf(
                    bench, {.renderPath = Path::BumpedIrradiance, .textures = {"white"}, .bumpMap = bumps},
                    kind)),
                expected, 6))
                << bumps << ", kind " << kind;
}

// The mirror lies level, so a reflected ray keeps its horizontal direction and turns upward. From
// (-10, 0, 3) the view runs along (10, 0, -3) and leaves along (10, 0, 3), which is east.
TEST(RenderPathPictures, ReflectionsShowWhatLiesInTheMirroredDirection) {
    ShadingBench bench;
    bench.AddTexture("clear", {.pictures = {kit::PlainImage(2, 2, 0)}});
    const struct {
        Vector eye;
        uint32_t seen;
    } views[] = {{{-10, 0, 3}, bench.East}, {{0, 10, 3}, bench.South}, {{1, 1, 10}, bench.Up}};

    for (const Path path :
         {Path::EnvironmentMapped, Path::IrradianceSphereMapped, Path::IrradianceSphereMappedLight,
          Path::Glaze, Path::GlazeLightMapped, Path::FresnelLightMapped, Path::BumpedIrradiance}) {
        kit::Material mirror = MaterialFor(path);
        mirror.textures[0] = path == Path::BumpedIrradiance ? "clear" : "red";
        // A black tint takes the decal out of the picture, which leaves the reflection to be
        // compared alone.
        mirror.diffuse = {0, 0, 0};
        mirror.environmentMap = "compass";
        mirror.cubeMultiplier = 1;
        const bool baked = path == Path::IrradianceSphereMappedLight || path == Path::GlazeLightMapped ||
                           path == Path::FresnelLightMapped;
        const std::unique_ptr<Gob> object(bench.Add(QuadOf(bench, mirror, baked ? Lightmap : 0u)));
        object->SetIllumination({1, 1, 1}, 0);
        // Turning the object about the vertical axis must not turn what it reflects. A reflection
        // computed in the object's own space would fail here.
        object->SetOrientation(Quaternion(zaxis, 1));
        for (const auto& [eye, seen] : views) {
            bench.Aim(eye, {});
            EXPECT_TRUE(IsNear(bench.Middle(), bench.ColorOf(seen)))
                << "path " << static_cast<int>(path) << " from x = " << eye.x;
        }
    }
}

// Seen from above, a level mirror would show what is overhead. A normal that leans 45 degrees
// turns the ray by 90 degrees, so it shows the side toward which the bump leans.
TEST(RenderPathPictures, BumpsBendAReflectionTheWayTheyFace) {
    ShadingBench bench;
    bench.AddTexture("clear", {.pictures = {kit::PlainImage(2, 2, 0)}});
    bench.AddBumps("east", -1, 0);
    bench.AddBumps("north", 0, -1);
    const std::pair<Path, unsigned> meshes[] = {
        {Path::Glaze, 0},
        {Path::Glaze, Skin},
        {Path::GlazeLightMapped, Lightmap},
        {Path::GlazeLightMapped, Colors},
        {Path::GlazeLightMapped, Lightmap | Skin},
        {Path::BumpedIrradiance, 0},
        {Path::BumpedIrradiance, Skin},
    };
    for (const auto& [path, kind] : meshes) {
        for (const auto& [bumps, seen] : {std::pair{"east", bench.East}, {"north", bench.North}}) {
            const kit::Material mirror{.renderPath = path,
                                       .textures = {"clear"},
                                       .bumpMap = bumps,
                                       .environmentMap = "compass",
                                       .cubeMultiplier = 1};
            const std::unique_ptr<Gob> object(bench.Add(QuadOf(bench, mirror, kind)));
            object->SetIllumination({1, 1, 1}, 0);
            EXPECT_TRUE(IsNear(bench.Middle(), bench.ColorOf(seen)))
                << "path " << static_cast<int>(path) << ", kind " << kind << ", " << bumps;
        }
    }
}

// The fog's green is 0.4 * 255 = 102, and 51 is half of that, as for a distance of 20 in a range
// from 10 to 30. A second pass that added the fog color again would push green well above 51.
TEST(RenderPathPictures, FogCountsOnceOnThePathsThatDrawTwice) {
    ShadingBench bench;
    bench.scene->SetFog(true);
    bench.scene->SetFogColor({0, 0.4f, 0});
    bench.scene->SetFogRange(10, 30);
    for (const auto& [path, kind, blue] : {std::tuple{Path::Glaze, 0u, 25},
                                           {Path::GlazeLightMapped, Lightmap, 50},
                                           {Path::BumpedIrradiance, 0, 25}}) {
        const Color color = bench.Show(QuadOf(bench, MaterialFor(path), kind));
        EXPECT_NEAR(color.g, 51, 3) << static_cast<int>(path);
        EXPECT_NEAR(color.b, blue, 3) << static_cast<int>(path);
    }
}

// The reflection's blue has to vanish and the lit decal has to stay: 200 * 0.25 = 50, or 150 with
// the baked half. Even EnvironmentMapped, which otherwise shows only blue, falls back to the
// decal.
TEST(RenderPathPictures, WithoutEnvironmentMapsTheLitSurfaceRemains) {
    ShadingBench bench;
    bench.AddLight({.color = {0.25f, 0.25f, 0.25f}, .radius = 1000}, {0, 0, 15});
    // This flag is static and outlives the bench, so it is put back at the end of the test for the
    // tests that follow.
    CZypTextureBasic::m_bLowEndEnvMapEnabled = true;
    // The tuple's type is spelled out because red goes into a braced Color, where an int would be
    // a narrowing conversion.
    for (const auto& [path, kind, red] : {std::tuple<Path, unsigned, uint8_t>{Path::EnvironmentMapped, 0, 50},
                                          {Path::IrradianceSphereMapped, 0, 50},
                                          {Path::IrradianceSphereMapped, Skin, 50},
                                          {Path::IrradianceSphereMappedLight, Lightmap, 150}})
        EXPECT_TRUE(IsNear(bench.Show(QuadOf(bench, MaterialFor(path), kind)), {red, 0, 0}))
            << static_cast<int>(path);
    CZypTextureBasic::m_bLowEndEnvMapEnabled = false;
}

// The map's left half must appear on the left of the screen whichever way up the camera is.
// Coordinates taken from world space would swap the halves for the second up vector.
TEST(RenderPathPictures, ASphereMapFollowsTheCamera) {
    ShadingBench bench;
    bench.AddTexture("sphere", {.pictures = {kit::ImageOf(2, 1, {bench.West, bench.East})},
                                .settings = "filter 0\nmipmap 0"});
    bench.Add(bench.ModelOf(Barrel(), {.renderPath = Path::EnvironmentMapped, .environmentMap = "sphere"}));
    for (const Vector& up : {yaxis, -yaxis}) {
        bench.Aim({0, 0, 20}, {}, up);
        const Picture picture = bench.Shoot();
        EXPECT_TRUE(IsNear(picture.At(16, 32), bench.ColorOf(bench.West)));
        EXPECT_TRUE(IsNear(picture.At(48, 32), bench.ColorOf(bench.East)));
    }
}

TEST(RenderPathPictures, ReflectionTakesOverAtGlancingAngles) {
    ShadingBench bench;
    for (const Path path : {Path::FresnelLightMapped, Path::GlazeLightMapped}) {
        kit::Material material = MaterialFor(path);
        material.cubeMultiplier = material.falloff = 0;
        const kit::Model model = QuadOf(bench, material, Lightmap);
        bench.LookDown();
        EXPECT_TRUE(IsNear(bench.Show(model), {100, 0, 0}));
        bench.Aim({0, -20, 5}, {});
        EXPECT_TRUE(IsNear(bench.Show(model), {24, 0, 151}, 6));
    }
}

// Camera and lamp are both below the cloth here, so a normal that kept pointing up would leave the
// visible side dark.
TEST(RenderPathPictures, ClothIsLitOnTheSideThatIsSeenAndFabricWithoutSheenIsPlain) {
    ShadingBench bench;
    bench.Aim({0, 0, -20}, {}, yaxis);
    bench.AddLight({.color = {0.25f, 0.25f, 0.25f}, .radius = 1000}, {0, 0, -15});
    EXPECT_TRUE(IsNear(bench.Show(QuadOf(bench, MaterialFor(Path::Fabric), Cloth)), {50, 50, 0}));
    EXPECT_TRUE(IsNear(bench.Show(QuadOf(bench, MaterialFor(Path::FlatRimLight), Cloth)), {50, 0, 0}));
    bench.LookDown();
    // Without a sheen texture the decal appears at its full 200, the same as on FlatDecal,
    // although the only lamp is below.
    EXPECT_TRUE(
        IsNear(bench.Show(QuadOf(bench, {.renderPath = Path::Fabric, .textures = {"red"}})), {200, 0, 0}));
}

} // namespace
