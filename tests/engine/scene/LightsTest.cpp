/*
 * Checks which lights reach an object and how their influence changes over time, partly by the
 * weights in the object's light container and partly by pixels of the picture. The time step is
 * passed to RenderFrame, and weights move by three per second, so a frame of 0.1 seconds shifts
 * one by 0.3. Most tests let the first lights settle, then change something and follow the fade
 * frame by frame.
 */
#include "engine/backend/Zyphra.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/LightManager.h"
#include "pictures/PictureBench.h"
#include "tests/engine/scene/Stage.h"

namespace {

constexpr int32_t LitPaint = FirstFreePaint;

class LitStage : public Stage {
public:
    LitStage() {
        // The material has no ambient part, so the subject's colour comes from the lights alone.
        AddPaint(LitPaint, 0xFFFFFFFF,
                 {.renderPath = kit::RenderPath::FlatRimLight, .diffuse = {0.5f, 0.5f, 0.5f}, .ambient = {}});
        subject = Place(QuadModel("subject", LitPaint));
    }

    Gob* AddLight(const char* name, const kit::ModelLight& light, const Vector& position = {0, 0, 2}) {
        return Place(OneNodeModel(name, light, name), position);
    }

    // The subject's lights with their weights in hundredths.
    std::string Lights() const {
        const CZypObjectLightContainer& container = *subject->m_lightContainer;
        std::string text;
        for (int i = 0; i < container.m_count; ++i)
            text += (i ? " " : "") + std::string(container.m_lights[i]->Name()) + "=" +
                    std::to_string(std::lround(100 * container.m_weights[i]));
        return text;
    }

    Gob* subject;
};

} // namespace

TEST(LightPictures, ASecondLightFadesInAtThreePerSecond) {
    LitStage stage;
    stage.AddLight("red", {.color = {0.8f, 0, 0}, .radius = 1000});
    stage.RenderFrame(1);
    const Color lit = stage.ColorOver(0, 0);
    ASSERT_GT(lit.r, 60);
    ASSERT_LT(lit.r, 250);
    EXPECT_EQ(lit.g, 0);

    stage.AddLight("green", {.color = {0, 0.8f, 0}, .radius = 1000});
    // Both lights have the same strength, so green should be red times the weight. Three steps of
    // 0.3 reach 0.9, and the fourth is capped at 1.
    for (const float weight : {0.3f, 0.6f, 0.9f, 1.f, 1.f}) {
        stage.RenderFrame(0.1f);
        EXPECT_TRUE(IsAbout(Color{lit.r, static_cast<uint8_t>(lit.r * weight), 0}, stage.ColorOver(0, 0)))
            << weight;
    }
}

TEST(Lights, TheBestThreeReachAnObjectAndTheOthersFadeOutWhileThereIsRoom) {
    LitStage stage;
    // These three have the higher priority but are left out: one has no colour, one affects only
    // static things and one is too far away.
    stage.AddLight("dark", {.color = {}, .priority = 1});
    stage.AddLight("walls", {.priority = 1, .affectType = LightAffects_Static});
    stage.AddLight("remote", {.priority = 1}, {12.1f, 0, 0});
    Gob* far = stage.AddLight("far", {}, {4, 0, 0});
    // Stands 50 above the subject and still ranks first, so height doesn't count in the distance.
    // The next light is further off than far, but its larger radius puts it ahead.
    Gob* near = stage.AddLight("near", {}, {1, 0, 50});
    Gob* wide = stage.AddLight("wide", {.radius = 30}, {6, 0, 0});
    stage.RenderFrame(1);
    EXPECT_EQ(stage.Lights(), "near=100 wide=100 far=100");

    // Without fading it gets its full weight at once, and as three lights fill the container, far
    // is dropped without a fade.
    Gob* flash = stage.AddLight("flash", {.priority = 2, .fading = false}, {9, 0, 0});
    stage.RenderFrame(0.1f);
    EXPECT_EQ(stage.Lights(), "flash=100 near=100 wide=100");

    // Now far comes back at 0.3, while flash leaves at once and frees a place in which near can
    // fade from 1 to 0.7.
    far->SetLightPriority(1);
    for (Gob* light : {near, flash})
        light->SetPosition({100, 0, 0});
    stage.RenderFrame(0.1f);
    EXPECT_EQ(stage.Lights(), "far=30 wide=100 near=70");

    // A light that has left the scene fades out too, and may die in the middle of that.
    wide->SetScene(nullptr, ObjectList_Ordinary, 0);
    stage.RenderFrame(0.1f);
    EXPECT_EQ(stage.Lights(), "far=60 wide=70 near=40");
    // The manager gets the container before the light dies, so the deletion must reach it too:
    // near moves up to the second place, and the third is black.
    stage.scene->m_pLightManager->SetupRenderLights(stage.subject->m_lightContainer.get());
    delete wide;
    Vector colors[3];
    stage.scene->m_pLightManager->GetDiffuseLightColors(3, colors);
    EXPECT_TRUE(IsAbout(Vector{0.6f, 0.4f, 0}, {colors[0].x, colors[1].x, colors[2].x}));
}

TEST(Lights, TheShadowLightChangesOnlyOnceItHasFadedOut) {
    LitStage stage;
    const CZypObjectLightContainer& container = *stage.subject->m_lightContainer;
    // Has a higher priority than old but casts no shadow, so old becomes the shadow light.
    stage.AddLight("soft", {.priority = 1, .shadow = false});
    stage.AddLight("old", {.shadowAlpha = 0.5f});
    stage.RenderFrame(1);
    stage.AddLight("new", {.priority = 2, .shadowAlpha = 0.8f});
    // From 0.5, old falls to 0.2. The next step would take it below zero, so new takes over in
    // that frame with 0.3, and it stops at its own alpha of 0.8.
    for (const auto& [name, weight] : {std::pair{"old", 0.2f}, {"new", 0.3f}, {"new", 0.6f}, {"new", 0.8f}}) {
        stage.RenderFrame(0.1f);
        EXPECT_STREQ(container.m_shadowLight->Name(), name);
        EXPECT_NEAR(container.m_shadowWeight, weight, 1e-4f);
    }
}

TEST(Lights, TheAmbientColourCrossFadesAsTheFocusMoves) {
    LitStage stage;
    stage.AddLight("dusk", {.color = {1, 0, 0}, .priority = 1, .sceneAmbientOnly = true});
    stage.AddLight("cave", {.color = {0, 0, 1}, .sceneAmbientOnly = true}, {15, 0, 0});
    stage.AddLight("glow", {.color = {0, 2, 0}, .radius = 100, .ambientOnly = true});
    stage.RenderFrame(1);
    EXPECT_TRUE(IsAbout({1, 1, 0}, stage.scene->m_vAmbientColor));

    // The focus is now 4 from cave and 11 from dusk, so cave takes over in spite of its lower
    // priority. The green of glow stays out of the cross-fade.
    stage.scene->SetSceneFocus({11, 0, 0});
    for (const float dusk : {0.7f, 0.4f, 0.1f, 0.f, 0.f}) {
        stage.RenderFrame(0.1f);
        EXPECT_TRUE(IsAbout({dusk, 1, 1 - dusk}, stage.scene->m_vAmbientColor));
    }
}

TEST(Lights, TheRimLightIsTheWidestNearOneBehindTheObject) {
    LitStage stage;
    // The camera looks along +y, so a light behind the subject has a positive y. That rules out
    // before; beyond is too far away, and narrow loses by its radius.
    stage.Aim({0, -8, 0}, {});
    stage.AddLight("before", {.radius = 50, .rimColor = {1, 0, 0}}, {0, -2, 0});
    stage.AddLight("beyond", {.radius = 20, .rimColor = {1, 0, 0}}, {0, 12, 0});
    stage.AddLight("narrow", {.radius = 5, .rimColor = {1, 0, 0}}, {0, 1, 0});
    Gob* best = stage.AddLight("best", {.radius = 10, .rimColor = {0, 1, 0}}, {0, 5, 0});
    stage.RenderFrame(0.1f);
    // The colour is scaled by one minus the square of distance / radius, here 1 - 0.5 x 0.5 =
    // 0.75. The first rim light is taken at once, without a fade.
    EXPECT_TRUE(IsAbout({0, 0.75f, 0}, stage.subject->m_rimColor));

    delete best;
    stage.RenderFrame(0.5f);
    // Now narrow is the target, with 1 - 0.2 x 0.2 = 0.96. Half a second covers half the way: red
    // goes from 0 to 0.48, green from 0.75 to 0.375, and the position from y = 5 to y = 3.
    EXPECT_TRUE(IsAbout({0.48f, 0.375f, 0}, stage.subject->m_rimColor));
    EXPECT_TRUE(IsAbout({0, 3, 0}, stage.subject->m_rimLightPosition));
}

TEST(FlarePictures, ElementsLieOnTheLineThroughTheCentre) {
    Stage stage;
    stage.AddTexture("star", 0xFFFFFFFF);
    // The light is 10 away, so half is left of size and brightness, and it faces the camera by 0.8 × 0.8.
    const kit::ModelLight light{.color = {1, 0, 0},
                                .flares = {{"star", 5, 1}, {"star", 2.5f, -0.5f, {-2, 9, 0}}},
                                .flareRadius = 20,
                                .flareHitCheck = false};
    Gob* lamp = stage.Place(OneNodeModel("lamp", light), {6, 0, 0});
    stage.RenderFrame();
    // The light is at column 32 + 4 x 6 = 56, with the first element around it. The second lies at
    // -0.5 of that offset, at 32 - 12 = 20, and is half as wide. Red is 255 x 0.5 x 0.64 = 82.
    Picture expected(64, 64);
    for (int y = 28; y < 36; ++y)
        std::fill_n(&expected.At(52, y), 8, Color{82, 0, 0});
    for (int y = 30; y < 34; ++y)
        std::fill_n(&expected.At(18, y), 4, Green);
    EXPECT_TRUE(SamePicture(expected, stage.Read(), 1, false));

    // These are out of reach, and too far off the axis.
    for (const Vector& position : {Vector{0, 0, -13}, {6.5f, 6.5f, 0}}) {
        lamp->SetPosition(position);
        stage.RenderFrame();
        EXPECT_TRUE(SamePicture(Picture(64, 64), stage.Read(), 0, false));
    }
}

TEST(FlarePictures, FadeBehindWhatBlocksThem) {
    Stage stage;
    const bool blocksFlares[] = {false, true};
    ZypSetFaceMaterials(2, 0, nullptr, nullptr, nullptr, blocksFlares, nullptr);
    stage.AddTexture("star", 0xFFFFFFFF);
    // The lamp is 8 away with a reach of 16, so half of the doubled colour is left, and red shows
    // the weight itself.
    stage.Place(OneNodeModel(
        "lamp", kit::ModelLight{.color = {2, 0, 0}, .flares = {{"star", 5}}, .flareRadius = 16}));
    stage.PlaceRoom(OneNodeModel("skylight", LevelGround(4, 1, 0)), {1, 0, 2});
    kit::Model birdModel = BoxModel("bird", GreenPaint, 0.4f);
    birdModel.nodes.push_back({.name = "volume", .content = kit::CollisionVolume{}});
    Gob* bird = stage.Place(birdModel, {3, 0, 4});
    const auto expectWeights = [&](std::initializer_list<float> weights) {
        for (const float weight : weights) {
            stage.RenderFrame(0.125f);
            EXPECT_NEAR(stage.ColorOver(0, 0).r, 255 * weight, 1.5f);
        }
    };
    // A frame of 0.125 seconds moves the weight by 0.375, and the ends are capped at 1 and 0.
    expectWeights({0.375f, 0.75f, 1});
    bird->SetPosition({0, 0, 4});
    expectWeights({0.625f, 0.25f, 0});

    // With this off, the weight of a flare jumps in a single frame, both up to 1 and down to 0.
    ZypSetRimLightFadeEnabled(false);
    delete bird;
    expectWeights({1});
    stage.PlaceRoom(OneNodeModel("roof", LevelGround(4, 1, 1)), {1, 0, 3});
    expectWeights({0});
    // The switch isn't part of the stage, so it is put back for the tests that follow.
    ZypSetRimLightFadeEnabled(true);
}
