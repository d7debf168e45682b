/*
 * Paints simple rectangles into a frame, runs the engine's full-screen effects over them and
 * checks pixels inside, beside and far from the rectangles. The fixture's Frame does this in a
 * fixed order: background, square, effects, end of effects. Effect parameters are set through
 * global engine functions before the frame is drawn, so a test may draw several frames and change
 * one parameter between them. The expected numbers follow from the blending each effect performs.
 */
#include "ShadingBench.h"
#include "core/base/SettingsSerializer.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/Zyphra.h"
#include "engine/shading/PixelEffects.h"

namespace {

constexpr Color Black{0, 0, 0}, Red{255, 0, 0}, White{255, 255, 255};

class ScreenEffectPictures : public testing::Test {
protected:
    static constexpr int Width = 160, Height = 120;
    static constexpr D3DRECT UpperLeft{20, 20, 40, 40};

    // Clear writes the color directly, without a draw call, so painting leaves the blend modes and
    // shaders alone. The right and lower edges of the rectangle are exclusive.
    void Fill(D3DRECT area, Color color) {
        bench.Device()->Clear(1, &area, D3DCLEAR_TARGET, 0xFFu << 24 | color.r << 16 | color.g << 8 | color.b,
                              1, 0);
    }

    // A frame with a square in its upper left quarter, after the effects.
    Picture Frame(uint32_t effects, Color background, Color square) {
        return bench.Frame(
            [&] {
                Fill(UpperLeft, square);
                D3DRender::FrameBufferModifications(effects);
                D3DRender::EndFrameBufferModifications();
            },
            background);
    }

    EngineBench bench{Width, Height};
};

// Stripes one pixel wide reveal even the smallest shift or blur, and their changing colors reveal
// any change of tone. The shader and blend mode are set to known values first, so that a state
// left behind by an effect is noticed.
TEST_F(ScreenEffectPictures, NeutralEffectsChangeNoPixelAndNoState) {
    const auto stripes = [&](uint32_t effects) {
        return bench.Frame([&] {
            for (int x = 0; x < Width; x += 2)
                Fill({x, 0, x + 1, Height / 3},
                     {static_cast<uint8_t>(x), 255, static_cast<uint8_t>(255 - x)});
            D3DRender::EnablePixelShaders(PixelEffect::Reset, true);
            D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
            const auto before = Dx9State::RenderStates;
            D3DRender::FrameBufferModifications(effects);
            EXPECT_EQ(Dx9State::RenderStates, before) << effects;
        });
    };
    const Picture plain = stripes(0);
    EXPECT_TRUE(
        SamePicture(plain, stripes(ScreenEffect::Flash | ScreenEffect::Saturation | ScreenEffect::Noise)));

    // From here on the effects are switched on but have neutral parameters, whereas the check
    // above ran with saturation not yet enabled.
    ZypEnableSaturation();
    ZypSetSaturationParams({1, 1, 1}, 1);
    D3DRender::SetPixelFlareThreshhold(0, 0, 0, 0.5f);
    for (const uint32_t effect : {ScreenEffect::Saturation, ScreenEffect::Overbrighten, ScreenEffect::Bloom,
                                  ScreenEffect::Distortion})
        EXPECT_TRUE(SamePicture(plain, stripes(effect), 0, false)) << effect;
}

// Pure red has a grey value of 79. An amount of 0.5 lies midway between color and grey: (255 + 79)
// / 2 = 167 for red, and 79 / 2 = 39 for the others. The tint multiplies the grey, so half green
// gives 39.
TEST_F(ScreenEffectPictures, SaturationLeadsToTintedGrey) {
    ZypEnableSaturation();
    const struct {
        Vector color;
        float amount;
        Color expected;
    } cases[] = {
        {{1, 1, 1}, 0, {79, 79, 79}}, {{1, 1, 1}, 0.5f, {167, 39, 39}}, {{1, 0.5f, 0}, 0, {79, 39, 0}}};
    for (const auto& [color, amount, expected] : cases) {
        ZypSetSaturationParams(color, amount);
        EXPECT_TRUE(SamePicture(Picture(Width, Height, expected), Frame(ScreenEffect::Saturation, Red, Red),
                                1, false));
    }
}

// Where the mask's alpha is 0 the first pair of parameters applies and red stays red; where it is
// full the second pair applies and turns it grey.
TEST_F(ScreenEffectPictures, TheMaskChoosesBetweenTwoSaturations) {
    bench.AddResource("mask.txb", kit::WriteTexture({.pictures = {kit::ImageOf(2, 1, {0, 0xFF000000})},
                                                     .settings = "clamp 3\nmipmap 0"}));
    CZypTexture* mask = ZypTextureGet("mask");
    D3DRender::SetAccumulationMaskTexture(mask);
    // The test gives up its reference here and still draws with the mask, so it counts on the
    // texture staying alive while it is set.
    ZypTextureRelease(mask);
    ZypEnableSaturation();
    ZypSetSaturationParams({1, 1, 1}, 1, {1, 1, 1}, 0);
    for (const char* setting : {"0", "1"}) {
        SettingsSerializer::WriteSettingText("Render", "ForceShader1", setting);
        // The new setting takes effect only when the pixel shaders are loaded again.
        D3DRender::LoadPixelShaders();
        const Picture picture = Frame(ScreenEffect::Saturation, Red, Red);
        EXPECT_TRUE(IsNear(picture.At(10, 60), Red));
        EXPECT_TRUE(IsNear(picture.At(150, 60), {79, 79, 79}));
    }
    // The mask is static state of the renderer and would otherwise carry over into later tests.
    D3DRender::SetAccumulationMaskTexture(nullptr);
}

// The threshold 0.8 is 204 of 255, so red at 255 passes and green at 200 does not. Columns 41 and
// 18 each lie two pixels outside the square, which covers 20 to 39, so the glow should be equal on
// both.
TEST_F(ScreenEffectPictures, BloomSpreadsOnlyWhatIsBrightAndSurvivesAReset) {
    D3DRender::SetPixelFlareThreshhold(0.8f, 0.8f, 0.8f, 1.5f);
    const Picture picture = Frame(ScreenEffect::Bloom, Black, {255, 200, 0});
    EXPECT_GT(picture.At(41, 30).r, 30);
    EXPECT_NEAR(picture.At(41, 30).r, picture.At(18, 30).r, 2);
    EXPECT_NEAR(picture.At(30, 41).r, picture.At(30, 18).r, 2);
    EXPECT_EQ(picture.At(41, 30).g, 0);
    EXPECT_TRUE(IsNear(picture.At(30, 90), Black, 0));
    // The effect has to work again after the device has been reset, and give the same picture as
    // before.
    bench.ResetDevice();
    EXPECT_TRUE(SamePicture(picture, Frame(ScreenEffect::Bloom, Black, {255, 200, 0})));
}

// A gain of 1.001 still draws the effect but adds next to nothing, so it can be compared with the
// frame in which a gain of exactly 1 skips it.
TEST_F(ScreenEffectPictures, BloomLosesNothingByBeingSkippedAtAGainOfOne) {
    D3DRender::SetPixelFlareThreshhold(0.8f, 0.8f, 0.8f, 1.001f);
    const Picture drawn = Frame(ScreenEffect::Bloom, Black, {255, 200, 0});
    D3DRender::SetPixelFlareThreshhold(0.8f, 0.8f, 0.8f, 1);
    EXPECT_TRUE(SamePicture(drawn, Frame(ScreenEffect::Bloom, Black, {255, 200, 0})));
}

// Three quarters of the last result remain in each frame: 255 * 0.75 = 191, then 191 * 0.75 = 143.
// The first frame has nothing before it and must show pure white.
TEST_F(ScreenEffectPictures, SpeedBlurKeepsAShareOfTheFramesBefore) {
    D3DRender::EnableSpeedBlur();
    EXPECT_TRUE(IsNear(Frame(ScreenEffect::SpeedBlur, Black, White).At(30, 30), White, 0));
    for (const uint8_t left : {191, 143}) {
        D3DRender::EnableSpeedBlur();
        const Picture picture = Frame(ScreenEffect::SpeedBlur, Black, Black);
        EXPECT_TRUE(IsNear(picture.At(30, 30), {left, left, left}, 1));
        EXPECT_TRUE(IsNear(picture.At(30, 90), Black, 0));
    }
}

// The fade lasts two seconds and each frame advances one, so the first frame is halfway: red (200
// + 55) / 2 = 127, blue (50 + 255) / 2 = 152. The second frame reaches the curves and the third
// shows that they hold.
TEST_F(ScreenEffectPictures, BrightenCurvesFadeIn) {
    BrightenCurve inverted, same, full;
    for (int i = 0; i < 256; ++i) {
        inverted[i] = 255 - i;
        same[i] = i;
        full[i] = 255;
    }
    D3DRender::SetBrightenCurves(inverted.data(), same.data(), full.data(), 2);
    DeltaT = 1;
    for (const Color expected : {Color{127, 100, 152}, {55, 100, 255}, {55, 100, 255}})
        EXPECT_TRUE(IsNear(Frame(ScreenEffect::Overbrighten, Black, {200, 100, 50}).At(30, 30), expected, 1));
}

// Column 19 is the last one before the square, where the blur lets a fifth of the white through:
// 255 / 5 = 51. With the setting at 0 the edge is hard again, though the effect is still enabled.
TEST_F(ScreenEffectPictures, DepthOfFieldSoftensEdgesUnlessTheSettingsForbidIt) {
    ZypEnableDepthOfField(true);
    const Picture soft = Frame(ScreenEffect::DepthOfField, Black, White);
    EXPECT_TRUE(IsNear(soft.At(30, 30), White, 0));
    EXPECT_TRUE(IsNear(soft.At(19, 30), {51, 51, 51}));
    SettingsSerializer::WriteSetting("Render", "DepthOfField", 0);
    EXPECT_TRUE(IsNear(Frame(ScreenEffect::DepthOfField, Black, White).At(19, 30), Black, 0));
}

} // namespace
