/*
 * Puts a device into one of two versions of its state, reads that state back as named numbers and
 * compares the lists, to see what state blocks record, capture and apply. SetStates and ReadStates
 * belong together: a state added to one needs its counterpart in the other, with a value that
 * differs between versions 0 and 1. Objects supplies a separate resource for either version and is
 * declared after the bench, so that it is destroyed while the device still exists. The last test
 * does without them and follows the lifetime of bound objects instead.
 */
#include <bit>

#include "DeviceBench.h"
#include "direct3d/device/Device.h"

namespace {

using Readings = std::vector<std::pair<const char*, uint64_t>>;

// Objects are compared by address and floats by their bit pattern, so that one list of integers
// can hold them and no rounding hides a difference.
uint64_t Bits(const void* object) {
    return reinterpret_cast<uintptr_t>(object);
}
uint64_t Bits(float value) {
    return std::bit_cast<uint32_t>(value);
}

// Two of every object that can be bound.
struct Objects {
    explicit Objects(DeviceBench& bench) {
        // Both rounds use the same layout and the same byte code. Their objects are told apart by
        // address alone, so creating one twice must give two objects, or the versions wouldn't
        // differ.
        constexpr D3DVERTEXELEMENT9 Layout[] = {
            {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0}, D3DDECL_END()};
        const std::vector<DWORD> vertexCode = Assemble("vs_2_0\ndcl_position v0\nmov oPos, v0");
        const std::vector<DWORD> pixelCode = Assemble("ps_2_0\ndcl v0\nmov oC0, v0");
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(bench->CreateVertexBuffer(64, 0, 0, D3DPOOL_MANAGED, &vertices[i], nullptr), S_OK);
            EXPECT_EQ(bench->CreateIndexBuffer(64, 0, D3DFMT_INDEX16, D3DPOOL_MANAGED, &indices[i], nullptr),
                      S_OK);
            EXPECT_EQ(bench->CreateVertexDeclaration(Layout, &declaration[i]), S_OK);
            EXPECT_EQ(bench->CreateVertexShader(vertexCode.data(), &vertexShader[i]), S_OK);
            EXPECT_EQ(bench->CreatePixelShader(pixelCode.data(), &pixelShader[i]), S_OK);
            texture[i] = bench.MakeTexture(Picture(1, 1));
        }
    }
    // The textures come from the bench's MakeTexture and not from a Create call on the device;
    // they aren't released here.
    ~Objects() {
        for (int i = 0; i < 2; ++i) {
            for (IUnknown* object : std::initializer_list<IUnknown*>{vertices[i], indices[i], declaration[i],
                                                                     vertexShader[i], pixelShader[i]})
                object->Release();
        }
    }

    IDirect3DVertexBuffer9* vertices[2];
    IDirect3DIndexBuffer9* indices[2];
    IDirect3DVertexDeclaration9* declaration[2];
    IDirect3DVertexShader9* vertexShader[2];
    IDirect3DPixelShader9* pixelShader[2];
    IDirect3DTexture9* texture[2];
};

// One state of each kind, in one of two versions.
void SetStates(IDirect3DDevice9* device, const Objects& objects, int version) {
    // The version is 0 or 1 and also serves as index into Objects and as a BOOL. The number is 1
    // or 2, never 0, so that it also differs from a cleared field.
    const float number = 1.0F + version;
    // Two registers: {number, 0, 0, number} and zeros. ReadStates adds the x of vertex registers 3
    // and 4, which gives number + 0, and takes the w of pixel register 4, which is the number
    // again.
    const float floats[8] = {number, 0, 0, number};
    const int integers[4] = {version + 1};
    const BOOL boolean = version;
    device->SetVertexShaderConstantF(3, floats, 2);
    device->SetVertexShaderConstantI(15, integers, 1);
    device->SetVertexShaderConstantB(2, &boolean, 1);
    device->SetPixelShaderConstantF(4, floats, 1);
    device->SetPixelShaderConstantI(5, integers, 1);
    device->SetPixelShaderConstantB(6, &boolean, 1);
    device->SetVertexShader(objects.vertexShader[version]);
    device->SetPixelShader(objects.pixelShader[version]);
    device->SetTexture(2, objects.texture[version]);
    device->SetTexture(D3DVERTEXTEXTURESAMPLER0, objects.texture[version]);
    // Buffer and offset both change with the version; ReadStates adds them into one reading.
    device->SetStreamSource(1, objects.vertices[version], 4 * version, 16);
    // The same for both versions, and not among the readings.
    device->SetStreamSourceFreq(1, 1);
    device->SetIndices(objects.indices[version]);
    device->SetVertexDeclaration(objects.declaration[version]);

    device->SetRenderState(D3DRS_ZFUNC, version ? D3DCMP_GREATER : D3DCMP_LESS);
    device->SetRenderState(D3DRS_CULLMODE, version ? D3DCULL_CW : D3DCULL_CCW);
    device->SetRenderState(D3DRS_FOGENABLE, version);
    device->SetSamplerState(1, D3DSAMP_ADDRESSU, version ? D3DTADDRESS_CLAMP : D3DTADDRESS_WRAP);
    device->SetTextureStageState(1, D3DTSS_TEXCOORDINDEX, version);
    const RECT scissor{version, 0, 2, 2};
    device->SetScissorRect(&scissor);
    const D3DVIEWPORT9 viewport{static_cast<DWORD>(version), 0, 2, 2, 0, 1};
    device->SetViewport(&viewport);

    D3DMATRIX matrix{};
    matrix.m[0][0] = number;
    device->SetTransform(D3DTS_WORLD, &matrix);
    device->SetTransform(D3DTS_TEXTURE1, &matrix);
    const D3DMATERIAL9 material{.Power = number};
    device->SetMaterial(&material);
    const D3DLIGHT9 light{.Type = D3DLIGHT_POINT, .Range = number};
    device->SetLight(7, &light);
    device->LightEnable(7, version);
    device->SetCurrentTexturePalette(version);
}

Readings ReadStates(IDirect3DDevice9* interface) {
    // The fields are read directly and not through the Get methods, which would add references to
    // the objects. The cast holds because the device is this implementation's own.
    const auto& device = static_cast<IDirect3DDevice_Mac&>(*interface);
    return {
        {"vertex floats", Bits(device.m_vertexConstants.floats[3].x + device.m_vertexConstants.floats[4].x)},
        {"vertex integers", device.m_vertexConstants.integers[15].x},
        {"vertex booleans", device.m_vertexConstants.booleans[2]},
        {"pixel floats", Bits(device.m_pixelConstants.floats[4].w)},
        {"pixel integers", device.m_pixelConstants.integers[5].x},
        {"pixel booleans", device.m_pixelConstants.booleans[6]},
        {"vertex shader", Bits(device.m_vertexShader)},
        {"pixel shader", Bits(device.m_pixelShader)},
        {"texture", Bits(device.m_textures[2])},
        {"vertex texture", Bits(device.m_textures[device.SamplerSlot(D3DVERTEXTEXTURESAMPLER0)])},
        {"stream", Bits(device.m_streams[1].buffer) + device.m_streams[1].offset},
        {"indices", Bits(device.m_indexBuffer)},
        {"declaration", Bits(device.m_declaration)},
        {"depth function", device.m_renderStates[D3DRS_ZFUNC]},
        {"culling", device.m_renderStates[D3DRS_CULLMODE]},
        {"fog", device.m_renderStates[D3DRS_FOGENABLE]},
        {"sampler", device.m_samplerStates[1][D3DSAMP_ADDRESSU]},
        {"stage", device.m_stageStates[1][D3DTSS_TEXCOORDINDEX]},
        {"scissor", device.m_scissorRect.left},
        {"viewport", device.m_viewport.X},
        {"transform", Bits(device.m_transforms.world.m[0][0])},
        {"texture transform", Bits(device.m_transforms.textures[1].m[0][0])},
        {"material", Bits(device.m_material.Power)},
        {"light", Bits(device.m_lights.lights[7].values.Range)},
        {"light enabled", device.m_lights.lights[7].slot >= 0},
        {"palette", device.m_currentPalette},
    };
}

// The names of what differs.
std::vector<std::string> Compare(const Readings& a, const Readings& b) {
    // Readings are paired by position, so both lists must come from ReadStates. The names come out
    // in its order, which the expected lists in the tests have to follow.
    std::vector<std::string> differences;
    for (size_t i = 0; i < a.size(); ++i) {
        if (a[i].second != b[i].second)
            differences.emplace_back(a[i].first);
    }
    return differences;
}

} // namespace

TEST(StateBlockPictures, BlocksGiveBackWhatTheyRecordedOrCaptured) {
    DeviceBench bench(4, 4);
    Objects objects(bench);
    // Version 1 comes first, so that the device is left in version 0 when the blocks are made.
    SetStates(bench.device, objects, 1);
    const Readings second = ReadStates(bench.device);
    SetStates(bench.device, objects, 0);
    const Readings first = ReadStates(bench.device);
    // A state that reads the same in both versions could never show up in a comparison, and the
    // checks below would pass without testing it.
    ASSERT_EQ(Compare(first, second).size(), first.size()) << "each state must differ";

    IDirect3DStateBlock9* all = nullptr;
    // This block takes its values at once, from version 0.
    ASSERT_EQ(bench->CreateStateBlock(D3DSBT_ALL, &all), S_OK);

    IDirect3DStateBlock9* recorded = nullptr;
    EXPECT_EQ(bench->EndStateBlock(&recorded), D3DERR_INVALIDCALL);
    ASSERT_EQ(bench->BeginStateBlock(), S_OK);
    // The refused second call must leave the running recording as it is.
    EXPECT_EQ(bench->BeginStateBlock(), D3DERR_INVALIDCALL);
    // Both versions are recorded one after the other; the later one has to win.
    SetStates(bench.device, objects, 0);
    SetStates(bench.device, objects, 1);
    // Eight registers of four floats. The results of these calls aren't checked: what counts is
    // that the recording around them stays intact, which the comparison after Apply shows.
    const float beyond[4 * 8] = {};
    bench->SetVertexShaderConstantF(1020, beyond, 8);
    bench->SetPixelShaderConstantF(5000, beyond, 8);
    EXPECT_EQ(Compare(ReadStates(bench.device), first), std::vector<std::string>())
        << "recording sets nothing";
    ASSERT_EQ(bench->EndStateBlock(&recorded), S_OK);

    EXPECT_EQ(recorded->Apply(), S_OK);
    EXPECT_EQ(Compare(ReadStates(bench.device), second), std::vector<std::string>());
    EXPECT_EQ(all->Apply(), S_OK);
    // The samplers of vertex shaders only belong to blocks that recorded them.
    EXPECT_EQ(Compare(ReadStates(bench.device), first), std::vector<std::string>{"vertex texture"});

    // Capture fetches the current values of the states that the block has recorded. It held
    // version 1 and now holds version 0, which Apply then brings back over version 1.
    SetStates(bench.device, objects, 0);
    EXPECT_EQ(recorded->Capture(), S_OK);
    SetStates(bench.device, objects, 1);
    EXPECT_EQ(recorded->Apply(), S_OK);
    EXPECT_EQ(Compare(ReadStates(bench.device), first), std::vector<std::string>());
    recorded->Release();
    all->Release();
}

TEST(StateBlockPictures, BlocksOfATypeLeaveTheOtherStates) {
    DeviceBench bench(4, 4);
    Objects objects(bench);
    SetStates(bench.device, objects, 0);
    const Readings first = ReadStates(bench.device);
    // The block is made while version 1 is set and applied over version 0. What then differs from
    // the first readings is what a block of this type covers; the rest stays at version 0.
    const auto findCovered = [&](D3DSTATEBLOCKTYPE type) {
        SetStates(bench.device, objects, 1);
        IDirect3DStateBlock9* block = nullptr;
        EXPECT_EQ(bench->CreateStateBlock(type, &block), S_OK);
        SetStates(bench.device, objects, 0);
        EXPECT_EQ(block->Apply(), S_OK);
        block->Release();
        return Compare(ReadStates(bench.device), first);
    };
    // Texture and stage turn up in both types. Stream, vertex texture, fog, scissor, viewport,
    // both transforms and palette belong to neither.
    EXPECT_EQ(findCovered(D3DSBT_PIXELSTATE),
              (std::vector<std::string>{"pixel floats", "pixel integers", "pixel booleans", "pixel shader",
                                        "texture", "depth function", "sampler", "stage"}));
    EXPECT_EQ(findCovered(D3DSBT_VERTEXSTATE),
              (std::vector<std::string>{"vertex floats", "vertex integers", "vertex booleans",
                                        "vertex shader", "texture", "indices", "declaration", "culling",
                                        "stage", "material", "light", "light enabled"}));
}

// What the device and its objects do on their own account isn't recorded.
TEST(StateBlockPictures, ObjectsMayDieWhileABlockRecords) {
    DeviceBench bench(4, 4);
    IDirect3DTexture9* texture = nullptr;
    IDirect3DVertexBuffer9* vertices = nullptr;
    ASSERT_EQ(bench->CreateTexture(4, 4, 1, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
    ASSERT_EQ(bench->CreateVertexBuffer(64, 0, 0, D3DPOOL_MANAGED, &vertices, nullptr), S_OK);
    bench->SetTexture(0, texture);
    bench->SetStreamSource(1, vertices, 0, 16);

    ASSERT_EQ(bench->BeginStateBlock(), S_OK);
    // This call goes into the block and not to the device.
    bench->SetRenderState(D3DRS_ZENABLE, FALSE);
    // The last references go while both objects are bound. The device has to let go of them
    // although a recording is running, and that must not end up in the block.
    texture->Release();
    vertices->Release();
    bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0, 1, 0);
    IDirect3DStateBlock9* block = nullptr;
    ASSERT_EQ(bench->EndStateBlock(&block), S_OK);

    EXPECT_EQ(bench.Draw({.color = 0xFF102030}).At(0, 0), Color(0x10, 0x20, 0x30));
    IDirect3DBaseTexture9* bound = nullptr;
    // Being bound didn't keep the texture alive, so the slot is empty and there is no reference to
    // give back.
    EXPECT_EQ(bench->GetTexture(0, &bound), S_OK);
    EXPECT_EQ(bound, nullptr);
    block->Release();

    // A texture that lives by the block alone.
    texture = nullptr;
    ASSERT_EQ(bench->CreateTexture(4, 4, 1, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
    ASSERT_EQ(bench->BeginStateBlock(), S_OK);
    bench->SetTexture(0, texture);
    ASSERT_EQ(bench->EndStateBlock(&block), S_OK);
    // From here on the block's reference is the one that keeps the texture alive.
    texture->Release();
    EXPECT_EQ(block->Apply(), S_OK);
    // The texture captured is the one that the block already holds, so it must not be lost while
    // the block replaces it by itself.
    EXPECT_EQ(block->Capture(), S_OK);
    EXPECT_EQ(bench->GetTexture(0, &bound), S_OK);
    ASSERT_EQ(bound, texture);
    // GetTexture added a reference. It has to go before the block does, or the texture would live
    // on and still be bound in the last check.
    bound->Release();
    block->Release();
    EXPECT_EQ(bench->GetTexture(0, &bound), S_OK);
    EXPECT_EQ(bound, nullptr);
}
