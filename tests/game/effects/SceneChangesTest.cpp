/*
 * Checks what changes a scene over time: fades, engine animations and the brightening curves of
 * amp files. Fades and animations share the fixture's scene but not its clock: fades.Update takes
 * seconds directly, while animations follow the world timer that Pass moves. The amp effects are
 * reached through static calls and aren't held by the fixture, so a test that pushes some must
 * also clear them.
 */
#include "core/math/Near.h"
#include "engine/backend/D3DRender.h"
#include "engine/support/SceneBench.h"
#include "engine/support/TestModels.h"
#include "game/app/CWorldTimer.h"
#include "game/effects/CAmpEffect.h"
#include "game/effects/CEngineAnimation.h"
#include "game/effects/CInterpManager.h"
#include "game/effects/Fades.h"

namespace {

class SceneChanges : public testing::Test {
protected:
    // Only the setter decides Target, so a pointer to a derived class still converts. T is deduced
    // from start and end as well, and a plain 0 there would clash with float.
    template <class T, class Target>
    void Fade(void (*setter)(T, Target*), std::type_identity_t<Target>* target, T start, T end, float seconds) {
        fades.AddOrReplace(std::make_unique<CSafeInterpNode<T, Target>>(start, end, seconds, setter, target));
    }

    void Animate(uint16_t parameter, float target, float seconds, int blend = Blend_Linear) {
        animations.Add(std::make_unique<CAnimateFloat>(AnimatedScene{scene, timer}, parameter, target, seconds, blend));
    }

    void Pass(int64_t milliseconds) {
        timer.MoveBy(milliseconds * 1000);
        animations.Update();
    }

    // The reference below is bound to what bench holds: bench must be declared first, and scene
    // can't be used after bench.scene is reset.
    SceneBench bench;
    Scene& scene = *bench.scene;
    CInterpManager fades;
    CWorldTimer timer;
    EngineAnimationList animations;
};

TEST_F(SceneChanges, AFadeReplacesOnlyThatOfTheSameSetting) {
    Fade(FadeFogNear, &scene, 0.0f, 1000.0f, 8);
    Fade(FadeFogFar, &scene, 100.0f, 200.0f, 2);
    // Replaces the eight-second fade: after half a second start is 10 + 10 * 0.5 = 15, where the
    // old one would have given 62.5.
    Fade(FadeFogNear, &scene, 10.0f, 20.0f, 1);
    Fade(FadeFogColor, &scene, Vector{}, yaxis, 0);
    fades.Update(0.5f);
    EXPECT_EQ(scene.m_fog.start, 15);
    EXPECT_EQ(scene.m_fog.end, 125);
    EXPECT_EQ(scene.m_fog.color, yaxis);

    fades.Update(5);
    EXPECT_EQ(scene.m_fog.start, 20);
    // A finished fade still in the list would write its 200 over this 2.
    scene.SetFogRange(1, 2);
    fades.Update(1);
    EXPECT_EQ(scene.m_fog.end, 2) << "finished fades are gone";
}

TEST_F(SceneChanges, AFadeEndsWithItsTarget) {
    bench.AddResources(kit::ModelResources(BoxModel("box")));
    Gob* box = bench.AddObject("box");
    Fade(FadeCZypObjectAlpha, box, 1.0f, 0.0f, 2);
    Fade(SetCZypCameraViewAngle, bench.camera.get(), 40.0f, 60.0f, 2);
    Fade(FadeFogFar, &scene, 1.0f, 2.0f, 2);
    fades.Update(1);
    EXPECT_EQ(box->GetModAlpha(), 0.5f);
    EXPECT_EQ(bench.camera->GetViewAngle(), 50);

    // The address sanitiser sees a fade that touches one of them afterwards.
    delete box;
    bench.camera.reset();
    bench.scene.reset();
    fades.Update(0.5f);
}

TEST_F(SceneChanges, EveryParameterHasItsOwnValue) {
    // Distinct values reveal two parameters that share a field. With no duration, they all arrive
    // in the one Pass(0).
    const auto numberFor = [](uint16_t parameter) { return 0.5f + parameter / 40.0f; };
    const auto vectorFor = [&](uint16_t parameter) { return Vector{numberFor(parameter), 3, 0}; };
    for (uint16_t parameter = 0; parameter <= Scene_PixelFlareCutoff; ++parameter)
        Animate(parameter, numberFor(parameter), 0);
    for (uint16_t parameter = Scene_FogColor; parameter <= Scene_WindVariation; ++parameter)
        animations.Add(std::make_unique<CAnimateVector>(AnimatedScene{scene, timer}, parameter, vectorFor(parameter), 0, Blend_Sine));
    Pass(0);

    for (uint16_t parameter = 0; parameter <= Scene_PixelFlareCutoff; ++parameter)
        EXPECT_FLOAT_EQ(GetTheFloat(scene, parameter), numberFor(parameter)) << parameter;
    for (uint16_t parameter = Scene_FogColor; parameter <= Scene_WindVariation; ++parameter)
        ExpectNear(GetTheVector(scene, parameter), vectorFor(parameter));
    // Getter and setter could share a mix-up, so some fields are read directly: parameter 6 is the
    // second wave height, 0.5 + 6 / 40 = 0.65.
    EXPECT_FLOAT_EQ(scene.m_ocean.waveHeights[1], numberFor(6));
    EXPECT_FLOAT_EQ(scene.m_ocean.waveFrequencies[0], numberFor(13));
    EXPECT_FLOAT_EQ(scene.m_ocean.waveDirectionsY[3], numberFor(24));

    const RecordedWarnings warnings;
    EXPECT_EQ(GetTheFloat(scene, Scene_FogColor), 0);
    SetTheVector(scene, Scene_FogNear, xaxis);
    EXPECT_EQ(warnings.texts.size(), 2);
}

TEST_F(SceneChanges, AnAnimationFollowsItsBlendCurveOverMidnight) {
    // One of four seconds is a share of 0.25. The curves make of it 0.25, its square 0.0625, its
    // root 0.5 and (1 - cos 45°) / 2 = 0.14645. 259 is 256 + 3 and acts like 3; 9 runs like 0.
    for (const auto& [blend, share] : {std::pair{0, 0.25f}, {1, 0.0625f}, {2, 0.5f}, {3, 0.14645f}, {259, 0.14645f}, {9, 0.25f}}) {
        SCOPED_TRACE(blend);
        timer.SetWorldTime(1, timer.GetMillisecondsInDay() - 500);
        scene.SetOceanPlaneHeight(1);
        Animate(Scene_OceanHeight, 2, 4, blend);
        Pass(1000);
        EXPECT_NEAR(scene.GetOceanPlaneHeight(), 1 + share, 1e-4);
        Pass(9000);
        EXPECT_FLOAT_EQ(scene.GetOceanPlaneHeight(), 2);
    }
    scene.SetOceanPlaneHeight(7);
    Pass(1);
    EXPECT_EQ(scene.GetOceanPlaneHeight(), 7) << "finished animations are gone";
}

TEST_F(SceneChanges, ANewAnimationStartsWhereTheOldOneStands) {
    scene.SetFogRange(0, 100);
    Animate(Scene_FogNear, 40, 4);
    Animate(Scene_FogFar, 200, 4);
    Pass(2000);
    // Starts from the 20 reached halfway and so stands at 10 after 500 ms; from the old target of
    // 40 it would stand at 20. The other animation still gets its full four seconds.
    Animate(Scene_FogNear, 0, 1);
    Pass(500);
    EXPECT_EQ(scene.m_fog.start, 10);
    Pass(500);
    Pass(1000);
    EXPECT_EQ(scene.m_fog.start, 0);
    EXPECT_EQ(scene.m_fog.end, 200);
}

TEST_F(SceneChanges, AmpFilesAreJudgedByTheirSize) {
    // The curves of the file hold 1, 2, 3 and 4 throughout, but entry 3 of the first holds 9.
    for (const auto& [size, green] : {std::pair{767, 0}, {768, 2}, {772, 2}, {800, 0}, {1024, 9}, {1280, 9}, {1281, 0}}) {
        // In 768 bytes green is the second curve, all 2. From 1024 on it passes through two
        // curves: the third gives 3, and entry 3 of the first turns that into 9.
        kit::Bytes file(size);
        for (int i = 0; i < size; ++i)
            file[i] = std::byte(i == 3 ? 9 : 1 + i / 256);
        bench.AddResource("curves.amp", file);
        BrightenCurve r{}, g{}, b{};
        EXPECT_EQ(CAmpEffect::LoadAmpFileToArrays("curves", r.data(), g.data(), b.data()), green != 0) << size;
        EXPECT_EQ(g[100], green) << size;
    }
}

TEST_F(SceneChanges, TheNewestAmpIsShown) {
    for (const char name : {'a', 'b', 'c'})
        bench.AddResource(name + std::string(".amp"), std::string(768, name));
    const auto shown = [] { return std::pair<int, float>(D3DRender::cm_rgBlueBrightenCurve[5], D3DRender::cm_fBrightenFadeTime); };
    using Shown = std::pair<int, float>;

    EXPECT_FALSE(CAmpEffect::Create(nullptr, "a", 1) || CAmpEffect::Create(&scene, "missing", 1));
    float seconds = 0;
    // Leaves a 1, b 2, c 3 and a 4, the newest last. Without the top, c shows; without c and the
    // lower a, b shows with its 2 seconds.
    for (const char* name : {"a", "b", "c", "a"})
        EXPECT_TRUE(CAmpEffect::Create(&scene, name, ++seconds));
    EXPECT_TRUE(scene.GetRenderOptions()->GetBrightenEnabled());
    CAmpEffect::RemoveTop();
    EXPECT_EQ(shown(), Shown('c', 3));
    CAmpEffect::Remove("c");
    CAmpEffect::Remove("a");
    EXPECT_EQ(shown(), Shown('b', 2));
    CAmpEffect::Remove("b");
    EXPECT_EQ(shown(), Shown(5, 0.8f));

    // Seven fit and the eighth is refused.
    for (int pushed = 0; pushed < 8; ++pushed)
        EXPECT_EQ(CAmpEffect::Create(&scene, "a", 0), pushed < 7);
    CAmpEffect::ClearAll();
}

} // namespace
