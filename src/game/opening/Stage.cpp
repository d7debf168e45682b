/*
 * Composes each frame in layers: shore and water, then the lamp, its halo and the text. The lamp
 * is first drawn into a picture of its own, which is laid over the backdrop later. Places are
 * parts of the screen, while sizes come from m_unit, so that the composition keeps its proportions
 * in any window. Fit must have run before anything reads m_unit or the back buffer, and Draw sees
 * to that each frame. One flame position and one light are shared by the backdrop and the halo.
 */
#include "game/opening/Stage.h"

#include "game/opening/Easing.h"

#include <algorithm>
#include <cmath>

namespace {

// The composition, in parts of the screen's height or of the picture's unit.
constexpr float Waterline = 0.69F;
constexpr float LampWidth = 0.78F;
constexpr float LampBelowWater = 0.05F; // the lower edge of its picture; the lamp itself stays above
constexpr float NarrowestShape = 0.8F;
constexpr TextLine::Place TitlePlace{0.815F, 0.092F};
constexpr TextLine::Place HelpPlace{0.932F, 0.026F};

// When each thing appears.
float BackdropPresence(double seconds) {
    return Ease(seconds, 0, 2.4);
}
float TitlePresence(double seconds) {
    return Ease(seconds, 2.0, 2.2);
}
float HelpPresence(double seconds) {
    return Ease(seconds, 4.6, 1.6);
}

// The flame's brightness: it fades in, and then flickers.
float Burning(double seconds) {
    // The sines add up to at most 1.95 either way, so the flicker stays within about 7 percent
    // (0.035 * 1.95) of the faded brightness. Their unequal speeds hide the repetition.
    const double breath =
        std::sin(seconds * 1.9) + 0.6 * std::sin(seconds * 3.1 + 1) + 0.35 * std::sin(seconds * 7.3);
    return Ease(seconds, 0.7, 1.8) * static_cast<float>(1 + 0.035 * breath);
}

D3DXVECTOR4 Times(const D3DXVECTOR4& color, float factor) {
    return {color.x * factor, color.y * factor, color.z * factor, color.w * factor};
}

// Offsets that grow for ever are wrapped, so that they keep their precision.
float Drift(double seconds, double speed) {
    // At a speed of 0.05, 30 seconds give 1.5, which wraps to 0.5. The wrapping is done in double,
    // before the float can lose digits.
    return static_cast<float>(std::fmod(seconds * speed, 1));
}

} // namespace

// The members are built in the order of the header, so the device and the loader must stay
// declared before what uses them. Anything that couldn't be loaded is null, so Missing() has to be
// empty before Draw is called. The title is put in capitals before SpaceOut, whose pairs are
// capitals.
Stage::Stage(Screen& screen, const OpeningChoice& choice)
    : m_screen(screen)
    , m_device(screen.Device())
    , m_color(choice.color)
    , m_loader(m_device)
    , m_rectangles(m_loader, m_device)
    , m_sky(m_loader.Picture(choice.sky))
    , m_land(m_loader.Picture(choice.land))
    , m_waves(m_loader.Picture("waves"))
    , m_shore(m_loader.PixelShader("shore_ps"))
    , m_water(m_loader.PixelShader("water_ps"))
    , m_picture(m_loader.PixelShader("picture_ps"))
    , m_halo(m_loader.PixelShader("halo_ps"))
    , m_lamp(m_loader, m_device)
    , m_title(m_loader, m_device, SpaceOut(choice.title.UpperCase().CStr()), TitlePlace)
    , m_help(m_loader, m_device, choice.help.CStr(), HelpPlace) {
    for (DWORD sampler = 0; sampler < 3; ++sampler) {
        m_device->SetSamplerState(sampler, D3DSAMP_MINFILTER, D3DTEXF_LINEAR);
        m_device->SetSamplerState(sampler, D3DSAMP_MAGFILTER, D3DTEXF_LINEAR);
        m_device->SetSamplerState(sampler, D3DSAMP_MIPFILTER, D3DTEXF_POINT);
    }
    // The waves fade into the distance instead of breaking off; only they repeat in both directions.
    m_device->SetSamplerState(2, D3DSAMP_MIPFILTER, D3DTEXF_LINEAR);
    // Sampler 2 is left out and keeps Direct3D's default, which is to repeat.
    for (const DWORD sampler : {0, 1}) {
        m_device->SetSamplerState(sampler, D3DSAMP_ADDRESSU, D3DTADDRESS_CLAMP);
        m_device->SetSamplerState(sampler, D3DSAMP_ADDRESSV, D3DTADDRESS_CLAMP);
    }
    m_device->SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
}

void Stage::Fit() {
    // Asked even when there is no back buffer yet, so that the sizes read below are already the
    // window's.
    const bool changed = m_screen.Fit();
    if (m_backBuffer && !changed)
        return;
    const int width = m_screen.Width(), height = m_screen.Height();
    // A window of 1280 by 720 gives 720, the full height; one of 600 by 1000 gives 600 / 0.8 =
    // 750, so that the lamp still fits the width. LampArea needs this value.
    m_unit = std::min(static_cast<float>(height), static_cast<float>(width) / NarrowestShape);
    const Area lamp = LampArea();
    m_lamp.Fit(static_cast<int>(lamp.width * static_cast<float>(width)),
               static_cast<int>(lamp.height * static_cast<float>(height)));
    m_title.Fit(width, height, m_unit);
    m_help.Fit(width, height, m_unit);
    m_device->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, Into(m_backBuffer));
}

// From the upper edge down. A high window leaves the lamp near the water.
Area Stage::LampArea() const {
    // At 1280 by 720 the share is 1 and the area is about 0.281, 0, 0.439, 0.74. At 600 by 1000
    // the share is 0.75, the width 0.975 and the height 0.7275.
    const float shareOfHeight = m_unit / static_cast<float>(m_screen.Height());
    return {0.5F - LampWidth * m_unit / static_cast<float>(m_screen.Width()) / 2, 0,
            LampWidth * m_unit / static_cast<float>(m_screen.Width()),
            Waterline + LampBelowWater * shareOfHeight};
}

void Stage::Draw(double seconds, const LampPose& pose) {
    Fit();
    const float burning = Burning(seconds);
    const D3DXVECTOR4 light{m_color.x * burning, m_color.y * burning, m_color.z * burning, burning};
    m_lamp.Draw(pose, light);

    // The lamp has just been drawn into its own picture, so the back buffer has to be made the
    // target again.
    m_device->SetRenderTarget(0, m_backBuffer.get());
    m_device->SetDepthStencilSurface(nullptr);
    m_device->SetRenderState(D3DRS_ZENABLE, FALSE);
    const Area area = LampArea();
    const auto [right, up] = Lamp::FlamePlace(pose);
    const float width = static_cast<float>(m_screen.Width()) / m_unit;
    const float height = static_cast<float>(m_screen.Height()) / m_unit;
    // The flame's place in parts of the screen, then the screen's size in units. The height above
    // the lamp's lower edge is counted in lamp widths: at 1280 by 720, 0.5 up gives 0.74 - 0.5 *
    // 0.78 = 0.35.
    const D3DXVECTOR4 flame{0.5F + right * area.width, area.height - up * LampWidth / height, width, height};
    DrawBackdrop(seconds, flame, light);
    DrawLamp(seconds, flame, light);
    DrawText(seconds);
}

void Stage::DrawBackdrop(double seconds, const D3DXVECTOR4& flame, const D3DXVECTOR4& light) {
    // The pictures fill the space above the water, and at least the width. Their outermost columns fade.
    constexpr float UsedWidth = 0.985F;
    D3DSURFACE_DESC picture{};
    m_land->GetLevelDesc(0, &picture);
    const float shape = static_cast<float>(picture.Width) / static_cast<float>(picture.Height);
    const float screenShape = flame.z / flame.w;
    // At scale 1 the picture is as high as the space above the water. On a 16:9 screen a 2:1
    // picture would be too narrow and grows by about 1.31, so that 0.985 of its width is seen; a
    // 4:1 picture stays at 1 and loses its sides. Only the land is measured.
    const float scale = std::max(1.0F, screenShape / (UsedWidth * shape * Waterline));
    SetPixelConstant(m_device, 0,
                     {screenShape / (shape * Waterline * scale), 1 / (Waterline * scale), Waterline,
                      BackdropPresence(seconds)});
    SetPixelConstant(m_device, 1, flame);
    SetPixelConstant(m_device, 2, light);
    SetPixelConstant(
        m_device, 3,
        {Drift(seconds, 0.011), Drift(seconds, 0.05), Drift(seconds, 0.003), Drift(seconds, 0.001)});
    constexpr float GrainSize = 256;
    SetPixelConstant(m_device, 4,
                     {static_cast<float>(m_screen.Width()) / GrainSize,
                      static_cast<float>(m_screen.Height()) / GrainSize, 0, 0});
    // Set again each frame, because the lamp has used the same device since.
    m_device->SetSamplerState(0, D3DSAMP_ADDRESSU, D3DTADDRESS_CLAMP);
    m_device->SetSamplerState(0, D3DSAMP_ADDRESSV, D3DTADDRESS_CLAMP);
    m_device->SetTexture(0, m_sky.get());
    m_device->SetTexture(1, m_land.get());
    m_device->SetTexture(2, m_waves.get());
    // Together the two rectangles cover the whole screen, so it needs no clearing.
    m_rectangles.Draw(m_shore.get(), {0, 0, 1, Waterline}, Blend::None);
    m_rectangles.Draw(m_water.get(), {0, Waterline, 1, 1 - Waterline}, Blend::None);
}

void Stage::DrawLamp(double seconds, const D3DXVECTOR4& flame, const D3DXVECTOR4& light) {
    const float presence = BackdropPresence(seconds);
    SetPixelConstant(m_device, 0, {presence, presence, presence, 1});
    m_device->SetTexture(0, m_lamp.Picture());
    m_rectangles.Draw(m_picture.get(), LampArea(), Blend::Over);

    constexpr float HaloSize = 1.2F, HaloStrength = 0.3F;
    // Dividing by the screen's size in units keeps the halo square: at 1280 by 720 it is 0.675
    // wide and 1.2 high, 864 pixels each way.
    const float width = HaloSize / flame.z, height = HaloSize / flame.w;
    SetPixelConstant(m_device, 0, Times(light, HaloStrength));
    m_rectangles.Draw(m_halo.get(), {flame.x - width / 2, flame.y - height / 2, width, height}, Blend::Add);
}

void Stage::DrawText(double seconds) {
    constexpr D3DXVECTOR4 Ivory{0.96F, 0.90F, 0.78F, 1}, Quiet{0.62F, 0.70F, 0.68F, 1};
    // Times scales the opacity along with the colour, as colours multiplied by their opacity
    // require.
    m_title.Draw(m_rectangles, Times(Ivory, TitlePresence(seconds)));
    m_help.Draw(m_rectangles, Times(Quiet, HelpPresence(seconds)));
}
