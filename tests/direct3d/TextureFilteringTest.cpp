/*
 * Checks the smaller levels that D3DXFilterTexture makes from level 0, for flat and cube textures.
 * Write fills the first level through a lock, the filter runs, and Read copies a smaller level
 * back for comparison with averages worked out by hand. Both helpers serve both kinds of texture.
 */
#include <cstring>

#include "DeviceBench.h"
#include "direct3d/d3dx9.h"

namespace {

using Bytes = std::vector<BYTE>;

// The optional face goes first in the calls, where cube textures expect it; flat textures pass
// none. The pixels are copied in one piece, so the rows must follow each other without padding.
template <class Texture, class... Face>
void Write(Texture* texture, const Bytes& pixels, Face... face) {
    D3DLOCKED_RECT locked;
    ASSERT_EQ(texture->LockRect(face..., 0, &locked, nullptr, 0), S_OK);
    std::memcpy(locked.pBits, pixels.data(), pixels.size());
    EXPECT_EQ(texture->UnlockRect(face..., 0), S_OK);
}

template <class Texture, class... Face>
Bytes Read(Texture* texture, UINT level, size_t size, Face... face) {
    D3DLOCKED_RECT locked;
    EXPECT_EQ(texture->LockRect(face..., level, &locked, nullptr, D3DLOCK_READONLY), S_OK);
    const auto* data = static_cast<const BYTE*>(locked.pBits);
    Bytes pixels(data, data + size);
    EXPECT_EQ(texture->UnlockRect(face..., level), S_OK);
    return pixels;
}

} // namespace

TEST(TextureFiltering, EachLevelIsTheAverageOfTheOneAbove) {
    DeviceBench bench(4, 4);
    IDirect3DTexture9* texture = nullptr;
    ASSERT_EQ(bench->CreateTexture(4, 1, 0, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
    // Averages are rounded down: blue 0 and 3 give 1, 100 and 200 give 150, and these two give 75.
    Write(texture, {0, 10, 0, 1, 3, 20, 0, 1, 100, 30, 0, 1, 200, 50, 0, 1});
    EXPECT_EQ(D3DXFilterTexture(texture, nullptr, D3DX_DEFAULT, D3DX_FILTER_BOX), S_OK);
    EXPECT_EQ(Read(texture, 1, 8), (Bytes{1, 15, 0, 1, 150, 40, 0, 1}));
    EXPECT_EQ(Read(texture, 2, 4), (Bytes{75, 27, 0, 1}));
    // A width of 4 has the levels 0 to 2, so there is no level 3 to start from.
    EXPECT_EQ(D3DXFilterTexture(texture, nullptr, 3, D3DX_FILTER_BOX), D3DERR_INVALIDCALL);
    texture->Release();

    IDirect3DCubeTexture9* cube = nullptr;
    ASSERT_EQ(D3DXCreateCubeTexture(bench.device, 2, 0, 0, D3DFMT_L8, D3DPOOL_MANAGED, &cube), S_OK);
    Write(cube, {9, 11, 10, 10}, D3DCUBEMAP_FACE_NEGATIVE_Z);
    EXPECT_EQ(D3DXFilterTexture(cube, nullptr, 0, D3DX_FILTER_BOX), S_OK);
    EXPECT_EQ(Read(cube, 1, 1, D3DCUBEMAP_FACE_NEGATIVE_Z), Bytes{10});
    cube->Release();

    // OpenGL made their levels when the first was written.
    ASSERT_EQ(bench->CreateTexture(8, 8, 0, 0, D3DFMT_DXT5, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
    EXPECT_EQ(D3DXFilterTexture(texture, nullptr, 0, D3DX_FILTER_BOX), S_OK);
    texture->Release();
}
