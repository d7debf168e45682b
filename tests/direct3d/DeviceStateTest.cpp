/*
 * Checks states that a device object stores by itself: lights, palettes and transforms. Each test
 * gets a fresh device from the fixture, sets values and reads them back through the Direct3D
 * calls. The light test also looks into the device's own table, since slots aren't visible from
 * outside.
 */
#include "DeviceBench.h"

#include <array>

#include "direct3d/device/Device.h"

// Without creating it: the states that a device keeps need no context.
class DeviceState : public testing::Test {
protected:
    IDirect3DDevice_Mac device;
};

TEST_F(DeviceState, LightsRememberTheirSlots) {
    const auto slot = [&](int light) { return device.m_lights.lights[light].slot; };
    for (const int light : {0, 1, 3})
        EXPECT_EQ(device.LightEnable(light, TRUE), S_OK);
    // Lights 0, 1 and 3 got the slots 0, 1 and 2. A disabled light gets its old slot back unless
    // another light took it meanwhile, as light 5 does below; light 3 then moves on to slot 3.
    device.LightEnable(3, FALSE);
    device.LightEnable(3, TRUE);
    EXPECT_EQ(slot(3), 2) << "nobody took its slot";
    device.LightEnable(3, FALSE);
    device.LightEnable(5, TRUE);
    device.LightEnable(3, TRUE);
    EXPECT_EQ(slot(5), 2);
    EXPECT_EQ(slot(3), 3);

    // Four lights are on by now, 0, 1, 3 and 5, so these four make eight.
    for (const int light : {6, 7, 8, 9})
        EXPECT_EQ(device.LightEnable(light, TRUE), S_OK);
    EXPECT_EQ(device.LightEnable(10, TRUE), D3DERR_INVALIDCALL) << "only eight at once";
    EXPECT_EQ(device.LightEnable(192, TRUE), D3DERR_INVALIDCALL);

    D3DLIGHT9 light;
    // Light 2 was never enabled or set and doesn't exist. Enabling light 5 created it with
    // defaults: directional and white.
    EXPECT_EQ(device.GetLight(2, &light), D3DERR_INVALIDCALL);
    ASSERT_EQ(device.GetLight(5, &light), S_OK);
    EXPECT_EQ(light.Type, D3DLIGHT_DIRECTIONAL);
    EXPECT_EQ(light.Diffuse.g, 1);
}

TEST_F(DeviceState, PalettesStartWhiteAndHaveALimit) {
    std::array<PALETTEENTRY, 256> entries{};
    UINT current = 1;
    EXPECT_EQ(device.GetCurrentTexturePalette(&current), S_OK);
    EXPECT_EQ(current, 0u);
    EXPECT_EQ(device.GetPaletteEntries(3, entries.data()), S_OK);
    EXPECT_EQ(entries[255].peBlue, 0xFF);
    entries[7].peRed = 1;
    // 0xFFFE is the highest number accepted.
    EXPECT_EQ(device.SetPaletteEntries(0xFFFE, entries.data()), S_OK);
    entries = {};
    EXPECT_EQ(device.GetPaletteEntries(0xFFFE, entries.data()), S_OK);
    EXPECT_EQ(entries[7].peRed, 1);
    for (const UINT beyond : {0xFFFFu, 0x10000u, 0xFFFFFFFFu}) {
        EXPECT_EQ(device.SetPaletteEntries(beyond, entries.data()), D3DERR_INVALIDCALL);
        EXPECT_EQ(device.GetPaletteEntries(beyond, entries.data()), D3DERR_INVALIDCALL);
        EXPECT_EQ(device.SetCurrentTexturePalette(beyond), D3DERR_INVALIDCALL);
    }
}

TEST_F(DeviceState, TransformsAreMultipliedFromTheLeft) {
    D3DMATRIX scale = Transforms::Identity;
    scale.m[0][0] = 2;
    D3DMATRIX move = Transforms::Identity;
    move.m[3][0] = 5;
    EXPECT_EQ(device.SetTransform(D3DTS_WORLD, &move), S_OK);
    // The scale goes in front, so the movement stays 5; the other order would give 5 * 2 = 10.
    EXPECT_EQ(device.MultiplyTransform(D3DTS_WORLD, &scale), S_OK);
    D3DMATRIX result;
    EXPECT_EQ(device.GetTransform(D3DTS_WORLD, &result), S_OK);
    EXPECT_EQ(result.m[0][0], 2);
    EXPECT_EQ(result.m[3][0], 5);

    EXPECT_EQ(device.SetTransform(static_cast<D3DTRANSFORMSTATETYPE>(5), &move), D3DERR_INVALIDCALL);
    EXPECT_EQ(device.SetTransform(static_cast<D3DTRANSFORMSTATETYPE>(30), &move), S_OK);
    EXPECT_EQ(device.SetTransform(static_cast<D3DTRANSFORMSTATETYPE>(1000), &move), S_OK);
}
