// Device textures from processed pictures, which bring their mip levels along (StoredLevels.h).

#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/device/StoredLevels.h"
#include "engine/textures/device/TextureSlots.h"
#include "engine/textures/images/NormalMaps.h"
#include "platform/win32/runtime/Runtime.h"

using namespace Zyphra;

namespace {

// Hands out the levels of one cell or face, the largest first.
class LevelReader {
public:
    // The level count must be the one that the image was stored with, because the offset of every
    // cell after the first depends on it.
    LevelReader(const CZypTexture& texture, int cell, int width, int height, int storedLevels)
        : m_format(FormatOfPixels(texture.GetBPP(), texture.GetCompressedSize() > 0))
        , m_width(width)
        , m_height(height)
        , m_data(texture.GetImage(), texture.GetImageSize()) {
        Skip(GetContactSheetOffset(cell, width, height, texture.GetBPP(), storedLevels,
                                   IsCompressedFormat(m_format)));
    }

    ZyphraTextureFormats Format() const { return m_format; }

    // Empty for a level that the image doesn't hold.
    PixelBytes Next() {
        // The size to skip comes from the sides of the level just read, so they are halved only
        // afterwards. Levels come strictly in order, and a caller can't go back.
        PixelBytes rows = ReadStoredLevel(m_data, m_width, m_height, m_format);
        Skip(StoredLevelSize(m_width, m_height, m_format));
        m_width = LevelSide(m_width, 1);
        m_height = LevelSide(m_height, 1);
        return rows;
    }

private:
    // Skipping past the end leaves an empty span instead of an invalid one, so that Next goes on
    // returning empty levels.
    void Skip(size_t size) { m_data = m_data.subspan(std::min(size, m_data.size())); }

    ZyphraTextureFormats m_format;
    int m_width;
    int m_height;
    std::span<const uint8_t> m_data;
};

// The smallest levels are left to the device.
int LevelsToFill(const CZypTexture& texture) {
    // At 256 x 256 the cap is 8: a compressed texture fills at most 6 levels, down to 8 x 8, and
    // another one at most 8, down to 2 x 2. Alpha maps aren't capped.
    const int cap = MipLevelCap(texture.GetWidth(), texture.GetHeight());
    if (texture.IsAlphaMap())
        return WantedLevels(texture);
    return std::min(WantedLevels(texture), texture.GetCompressedSize() ? std::max(cap - 2, 1) : cap);
}

Held<IDirect3DTexture9> MakeFromCell(const CZypTexture& texture, int cell) {
    const int width = texture.GetWidth(), height = texture.GetHeight();
    LevelReader levels(texture, cell, width, height, WantedLevels(texture));
    ZyphraTextureFormats format = levels.Format();
    PixelBytes top = levels.Next();
    if (top.empty())
        return nullptr;
    int count = LevelsToFill(texture);
    // The bump maps of several bytes hold their normals already.
    if (texture.IsBumpMap() && format == FormatAlpha) {
        // The further stored levels hold heights, which don't fit a texture of normals, so the
        // count falls to 1 and the reader isn't asked for them.
        top = convertHeightFieldToNormalMap(top.data(), width, height, width, height,
                                            texture.GetBumpMapScaling());
        format = FormatARGB;
        count = 1;
    }

    Held<IDirect3DTexture9> made = NewDeviceTexture(width, height, WantedLevels(texture) == 1, format);
    if (!made || !WriteLevel(*made, 0, top, format))
        return nullptr;
    // The top level has been read already, so the reader's next level is level 1 and both advance
    // together. The loop must not skip a turn, or sizes and levels would no longer match.
    for (int level = 1; level < std::min<int>(count, made->GetLevelCount()); ++level)
        WriteLevel(*made, level, levels.Next(), format);
    return made;
}

Held<IDirect3DCubeTexture9> MakeCube(const CZypTexture& texture) {
    // Faces are square, and only the width is looked at.
    const int edge = texture.GetWidth();
    // For uncompressed pictures GetContactSheetOffset doesn't limit the count itself. At an edge
    // of 64 the chain has 7 levels; a count of 10 would add three more levels of one texel and
    // move every face after the first.
    const int stored = std::min(WantedLevels(texture), FullChainLength(edge, edge));
    Held<IDirect3DCubeTexture9> cube;
    for (int face = 0; face < CubeFaceCount; ++face) {
        LevelReader levels(texture, face, edge, edge, stored);
        const PixelBytes top = levels.Next();
        // Created once, at the first face, when the reader has told the format and the image has
        // proved to hold something.
        if (!cube && !top.empty())
            D3DXCreateCubeTexture(D3DRender::cm_lpd3dDevice, edge, stored == 1 ? 1 : 0, 0,
                                  DeviceFormat(levels.Format()), D3DPOOL_MANAGED, Into(cube));
        // One face without a top level gives up the whole cube; a lower level that can't be
        // written does not.
        if (!cube || !WriteLevel(*cube, face, 0, top, levels.Format()))
            return nullptr;
        for (int level = 1; level < std::min<int>(stored, cube->GetLevelCount()); ++level)
            WriteLevel(*cube, face, level, levels.Next(), levels.Format());
    }
    return cube;
}

} // namespace

void D3DRender::CreateProcessedTexture(CZypTexture* texture, bool, int cell, bool linear) {
    // Here this affects only the address modes and the debug message: MakeFromCell isn't told, and
    // chooses its levels from the texture's settings.
    linear |= !texture->IsBumpMap() && !texture->IsNormalMap() && !texture->GetCompressedSize() &&
              !HasPowerOfTwoSides(*texture);
    if (linear)
        OutputDebugStringA("D3DRender::CreateProcessedTexture(): Linear texture format is used!\n");
    Held<IDirect3DTexture9> made = MakeFromCell(*texture, cell);
    // The slot is replaced only after this test, so a failure keeps the texture that was there.
    if (!made)
        return;
    TextureInfo& info = StoreInCurrentSlot(std::move(made));
    info.m_kind = TextureInfo::ProcessedKind;
    info.m_processed = true;
    InitializeTextureInfo(&info, texture, linear, TexAddressU);
}

void D3DRender::CreateProcessedCubeTexture(CZypTexture* texture, bool, int) {
    Held<IDirect3DCubeTexture9> cube = MakeCube(*texture);
    if (!cube)
        return;
    TextureInfo& info = StoreInCurrentSlot(std::move(cube));
    info.m_cube = info.m_processed = true;
    info.m_addressU = info.m_addressV = TexClamp;
    // Called directly because InitializeTextureInfo would also overwrite the address modes just
    // set.
    SetFilters(info, *texture, WantedLevels(*texture) != 1);
}

// The device has no volume textures, so the first slice stands for all.
void D3DRender::CreateProcessed3DTexture(CZypTexture* texture, bool, int cell) {
    RenderSystem::Log("3D Texture Can't Be Created: %s [%i levels]\n", texture->GetName(),
                      texture->GetFileRange());
    CreateProcessedTexture(texture, false, cell, false);
}
