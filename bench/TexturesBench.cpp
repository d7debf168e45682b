/*
 * Compares DXT5 textures with plain pixels twice: decoding them against a mere copy, and uploading
 * them against uploading the decoded size. Both forms are made once from the same picture, and
 * each round handles it sixteen times. Only the uploads need a device.
 */
#include "bench/Measure.h"
#include "bench/OffscreenDevice.h"
#include "direct3d/d3dx/BlockCompression.h"

#include <cstring>
#include <stdexcept>

namespace {

constexpr UINT Size = 512;
constexpr int Count = 16;

using Bytes = std::vector<BYTE>;

// Colours and alphas that differ from pixel to pixel.
Bytes MakePixels() {
    Bytes pixels(Size * Size * 4);
    // For channel c of the pixel at x, y the value is (x * (c + 1) + y * 3) / 4, cut to a byte. At
    // x = 10, y = 2, c = 1 that is 26 / 4 = 6.
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = static_cast<BYTE>((i / 4 % Size * (i % 4 + 1) + i / 4 / Size * 3) / 4);
    return pixels;
}

Bytes MakeBlocks(Bytes pixels) {
    // DXT5 takes 16 bytes for 4 x 4 pixels, one byte a pixel: 262,144 here against 1,048,576
    // plain.
    Bytes blocks(Size * Size);
    // Both pitches are 2,048 bytes: 512 pixels of four bytes, and 128 blocks of 16.
    Compress8888ToDXTn(D3DFMT_DXT5, {Size * 4, pixels.data()}, {Size * 4, blocks.data()}, Size, Size, true);
    return blocks;
}

void Upload(IDirect3DTexture9* texture, const Bytes& data) {
    D3DLOCKED_RECT locked;
    if (FAILED(texture->LockRect(0, &locked, nullptr, 0)))
        throw std::runtime_error("a texture can't be locked");
    // One copy for the whole picture relies on rows that follow each other without gaps.
    std::memcpy(locked.pBits, data.data(), data.size());
    if (FAILED(texture->UnlockRect(0)))
        throw std::runtime_error("a texture can't be uploaded");
}

} // namespace

MEASURE(Textures) {
    const Bytes pixels = MakePixels();
    const Bytes blocks = MakeBlocks(pixels);
    volatile BYTE seen; // So that the compiler leaves no copy out.
    Compare({
        .what = "decoding DXT5 textures",
        .against = "copying the decoded pixels",
        .ours =
            [&] {
                for (int i = 0; i < Count; ++i)
                    seen = (*DecompressDXTnTo8888(D3DFMT_DXT5, blocks.data(), Size, Size, 0))[0];
            },
        .theirs =
            [&] {
                for (int i = 0; i < Count; ++i)
                    seen = Bytes(pixels)[0];
            },
    });

    const OffscreenDevice device;
    const auto makeTexture = [&](D3DFORMAT format) {
        IDirect3DTexture9* texture = nullptr;
        if (FAILED(device->CreateTexture(Size, Size, 1, 0, format, D3DPOOL_MANAGED, &texture, nullptr)))
            throw std::runtime_error("there is no texture");
        return texture;
    };
    IDirect3DTexture9* compressed = makeTexture(D3DFMT_DXT5);
    IDirect3DTexture9* plain = makeTexture(D3DFMT_A8B8G8R8);
    Compare({
        .what = "uploading DXT5 textures",
        .against = "uploading the decoded pixels",
        .ours =
            [&] {
                for (int i = 0; i < Count; ++i)
                    Upload(compressed, blocks);
            },
        .theirs =
            [&] {
                for (int i = 0; i < Count; ++i)
                    Upload(plain, pixels);
            },
    });
    // The textures are released while their device still lives.
    compressed->Release();
    plain->Release();
}
