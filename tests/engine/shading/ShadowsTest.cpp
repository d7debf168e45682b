/*
 * Renders casters between a lamp and a white floor and compares single pixels with the lit and the
 * shadowed colour. The fixture builds camera, floor and lamp, the tests add casters, and At finds
 * the pixel of a point in the scene. The expected places follow from the lamp at (0, -10, 12): a
 * ray that passes height 2 reaches the floor after 1.2 times that distance.
 */
#include "ShadingBench.h"
#include "engine/backend/D3DRender.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/Shadows.h"

namespace {

// White under a shadowAlpha of 0.5 keeps 255 * 0.5 = 128. Blue gains the shadow's own 0.5 * 0.5 *
// 255 = 64, which makes 191.
constexpr Color Floor{255, 255, 255}, Shadow{128, 128, 191}, Caster{200, 0, 0};

// A cube of side 1 floats at a height of 2 above a white floor. The lamp throws its shadow to (0, 2).
class ShadowPictures : public testing::Test {
protected:
    ShadowPictures() {
        enableshadowblur = 0;
        bench.Aim({0, -2, 12}, {});
        bench.camera->SetViewAngle(45);
        bench.Add(bench.ModelOf(kit::QuadMesh(10), {.textures = {"white"}}), {}, ObjectList_Shadowed);
        lamp = bench.AddLight({.radius = 30, .shadowColor = {0, 0, 0.5f}, .shadowAlpha = 0.5f}, {0, -10, 12});
    }

    static kit::ModelMesh Cube(float halfSide = 0.5f) {
        kit::ModelMesh cube = kit::BoxMesh({-halfSide, -halfSide, -halfSide}, {halfSide, halfSide, halfSide});
        cube.shadow = kit::Shadow::Full;
        return cube;
    }

    kit::Model Character(const kit::ModelMesh& mesh = Cube()) {
        kit::Model model = bench.ModelOf(mesh, {.textures = {"red"}});
        model.flags = kit::Model::Character;
        return model;
    }

    // The pixel in which the camera sees a point of the floor.
    Color At(const Picture& picture, float x, float y, float z = 0) {
        const Vector eye = bench.camera->ToEyeSpace({x, y, z});
        // Pixels per unit at the point's depth, which is -eye.z because the camera looks along
        // negative z. The origin is 12.17 away, so a unit there takes 32 / 0.414 / 12.17 = 6.35
        // pixels. This holds for the full viewport and the constructor's angle of 45.
        const float pixels = bench.Side / 2 / std::tan(DegToRad(45 / 2.0f)) / -eye.z;
        return picture.At(FloatToInt(bench.Side / 2 + eye.x * pixels), FloatToInt(bench.Side / 2 - eye.y * pixels));
    }

    bool HasShadowAt(float x, float y) { return IsNear(At(bench.Shoot(), x, y), Shadow); }

    static constexpr Vector Place{0, 0, 2};
    ShadingBench bench;
    Gob* lamp;
};

TEST_F(ShadowPictures, FallsWhereTheLightIsBlocked) {
    Gob* caster = bench.Add(Character(), Place, ObjectList_Shadowed);
    const Picture picture = bench.Shoot();
    EXPECT_TRUE(IsNear(At(picture, 0, 2), Shadow));
    // The shadow reaches about 0.6 to either side and from y = 0.86 to 3.26, so these points
    // surround it.
    for (const auto& [x, y] : {std::pair{1.0f, 2.0f}, {-1, 2}, {0, 3.8f}, {0, -2}})
        EXPECT_TRUE(IsNear(At(picture, x, y), Floor)) << x << ", " << y;
    EXPECT_TRUE(IsNear(At(picture, 0, 0, 2.5f), Caster)) << "its lit top";

    caster->SetOrientation(Quaternion(zaxis, 2));
    caster->SetObjectScale(2, true);
    // The ray to (1, 2) crosses height 2 at x = 0.83. It misses the first cube, which reaches 0.5,
    // but meets the doubled one however that is turned.
    EXPECT_TRUE(HasShadowAt(1, 2));
}

TEST_F(ShadowPictures, OnlyCharactersInFullModeWithinReachCast) {
    // The caster is 14.1 from the lamp and 10.2 from the camera, just beyond the shadow radius of
    // 14 and the fog's end at 9. A focus at 10.5 leaves the lamp only 1.5 above it.
    const std::pair<const char*, std::function<void(Gob&)>> cases[] = {
        {"off", [](Gob& caster) { caster.TurnOffShadows(); }},
        {"half", [](Gob& caster) { caster.TurnOnHalfShadows(); }},
        {"invisible", [](Gob& caster) { caster.SetModAlpha(0); }},
        {"beyond reach", [&](Gob&) { lamp->PartNamed("mesh")->AsPartLight()->m_shadowRadius = 14; }},
        {"beyond the fog", [&](Gob&) { bench.scene->SetFogRange(1, 9); }},
        {"too far from the camera", [](Gob&) { shadowlodfar = 1; }},
        {"the light is too low", [&](Gob&) { bench.scene->SetSceneFocus({0, 0, 10.5f}); }},
    };
    for (const auto& [name, change] : cases) {
        const std::unique_ptr<Gob> caster(bench.Add(Character(), Place));
        EXPECT_TRUE(HasShadowAt(0, 2)) << name;
        change(*caster);
        EXPECT_TRUE(IsNear(At(bench.Shoot(), 0, 2), Floor)) << name;
        // Changes to the lamp, the scene and the global outlive the caster, so they are undone
        // before the next case, which first checks that the shadow is back.
        lamp->PartNamed("mesh")->AsPartLight()->m_shadowRadius = -1;
        bench.scene->SetFogRange(5, 40);
        bench.scene->SetSceneFocus({});
        shadowlodfar = DefaultDetailDistance;
    }
    bench.Add(bench.ModelOf(Cube(), {.textures = {"red"}}), Place);
    EXPECT_FALSE(HasShadowAt(0, 2)) << "no character";
}

TEST_F(ShadowPictures, ASkinsShadowFollowsItsBones) {
    kit::ModelMesh gem{.positions = {{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}},
                       .indices = {0, 1, 4, 1, 2, 4, 2, 3, 4, 3, 0, 4, 1, 0, 5, 2, 1, 5, 3, 2, 5, 0, 3, 5},
                       .shadow = kit::Shadow::Full};
    Gob* caster = bench.Add(Character(Skinned(gem)), Place);
    EXPECT_TRUE(HasShadowAt(0, 2));
    caster->SetPartLocalPosition("bone", {2, 0, 0}, {});
    EXPECT_FALSE(HasShadowAt(0, 2));
    // Moving the bone by 2 moves the shadow by 2 * 1.2 = 2.4.
    EXPECT_TRUE(HasShadowAt(2.4f, 2));
}

TEST_F(ShadowPictures, SoftShadowsLieInTheSamePlaceAlsoInASmallerViewport) {
    bench.Add(Character(Cube(1)), Place);
    for (const int height : {bench.Side, bench.Side * 3 / 4}) {
        bench.camera->SetViewPort(4, 0, bench.Side - 4, height);
        const auto darkness = [&](int blur) {
            enableshadowblur = blur;
            const Picture picture = bench.Shoot();
            std::set<int> levels;
            Vector moment{};
            // The viewport counts from the bottom but the picture's rows from the top, so a height
            // of 48 covers rows 16 to 63.
            for (int y = bench.Side - height; y < bench.Side; ++y) {
                for (int x = 4; x < bench.Side; ++x) {
                    // The caster has no green and drops out, which leaves the floor.
                    if (const Color pixel = picture.At(x, y); pixel.g > 0) {
                        levels.insert(pixel.g);
                        // Weighs each position by its darkness. The third component sums the
                        // weights, so dividing by it gives the shadow's centre; without any shadow
                        // that would divide by zero.
                        moment += Vector{static_cast<float>(x), static_cast<float>(y), 1} * (255 - pixel.g);
                    }
                }
            }
            return std::pair{moment / moment.z, levels.size()};
        };
        const auto [hardCentre, hardLevels] = darkness(0);
        const auto [softCentre, softLevels] = darkness(1);
        EXPECT_EQ(hardLevels, 2);
        EXPECT_GT(softLevels, 3);
        EXPECT_LT(magnitude(hardCentre - softCentre), 1.5f) << height;
    }
}

TEST_F(ShadowPictures, ABeamShowsAsLightAndLeavesOtherShadowsAlone) {
    bench.Add(bench.ModelOf(kit::QuadMesh(1), {.textures = {"red"}}), {3, 2, 0.01f}, ObjectList_Shadowed);
    bench.Add(Character(), Place);
    kit::ModelMesh beam = Cube();
    beam.beaming = true;
    bench.Add(Character(beam), {2.5f, 0, 2});
    EXPECT_TRUE(HasShadowAt(0, 2));
    // The beam at (2.5, 0, 2) falls on (3, 2) and adds 51 to each channel of the red 200, 0, 0. On
    // the white floor, already at 255, added light couldn't show.
    EXPECT_TRUE(IsNear(At(bench.Shoot(), 3, 2), {251, 51, 51}));
}

TEST_F(ShadowPictures, AGraftCastsInTheObjectsPlaceAndIsShared) {
    const kit::Model skeleton{.name = "skeleton", .nodes = {{.name = "bone"}, {.name = "mesh"}}};
    bench.AddModel(skeleton);
    kit::Model figure = Character(), wide = Character(Cube(1)), stranger = Character(Cube(1));
    // The common supermodel makes the graft possible; the stranger has none and is refused.
    figure.supermodel = wide.supermodel = &skeleton;
    bench.AddModel(wide);
    bench.AddModel(stranger);
    std::unique_ptr<Gob> first(bench.Add(figure, Place)), second(bench.AddObject(figure.name.c_str(), {50, 0, 0}));

    for (const char* name : {"missing", stranger.name.c_str()}) {
        first->GraftShadowModel(name);
        EXPECT_EQ(first->m_shadowGraft, nullptr) << name;
    }
    EXPECT_FALSE(HasShadowAt(1, 2));
    first->GraftShadowModel(wide.name.c_str());
    second->GraftShadowModel(wide.name.c_str());
    EXPECT_EQ(first->m_shadowGraft, second->m_shadowGraft);
    // The graft has to survive its second user, and goes only with the last.
    second.reset();
    EXPECT_TRUE(HasShadowAt(1, 2));
    first.reset();
    EXPECT_EQ(g_pShadowGraftManager->FindShadowGraft(wide.name.c_str()), -1);
}

TEST_F(ShadowPictures, PatchAndDiscDarkenOnlyInsideTheVolume) {
    kit::ModelMesh pillar = kit::BoxMesh({-0.5f, -0.5f, 0}, {0.5f, 0.5f, 3});
    pillar.shadow = kit::Shadow::Full;
    List<Gob*> casters;
    casters.Add(bench.Add(Character(pillar)));
    enableshadows = 0;
    PartLight& light = *lamp->PartNamed("mesh")->AsPartLight();
    for (const bool disc : {false, true}) {
        bench.Shoot();
        // Nothing is cleared here, because the shadows are drawn over the picture that Shoot left,
        // which has none of its own while enableshadows is 0.
        D3DRender::BeginScene();
        ASSERT_TRUE(bench.camera->SetupRenderTransforms());
        const ScopedRenderState keepDepth(D3DRS_ZWRITEENABLE, FALSE);
        bench.scene->ProjectAndDrawPerGobShadows(light, disc ? 0 : 1, ZypGetAvailableStencilBits(), casters);
        if (disc)
            bench.scene->RenderStencilShadowsForThisLight(light, 1, ZypGetAvailableStencilBits());
        bench.camera->UnSetupRenderTransforms();
        D3DRender::EndScene();

        const Picture picture = bench.Read();
        EXPECT_LT(At(picture, 0, 1.7f).g, At(picture, 0, 3).g) << disc;
        EXPECT_LT(At(picture, 0, 1.7f).g, 220) << disc;
        // This point lies beside the pillar's shadow, which is at most 0.67 wide to either side.
        EXPECT_TRUE(IsNear(At(picture, 1.2f, 1.7f), Floor)) << disc;
    }
}

} // namespace
