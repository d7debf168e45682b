// Device textures from plain pictures, whose cells lie side by side and whose mip levels are computed.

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

// The texels of one cell, ready to be written.
class Cell {
public:
    // It has no rows when the image doesn't hold the cell.
    Cell(CZypTexture& texture, int cell)
        : m_texture(texture)
        , m_format(texture.GetTextureFormat()) {
        // The pixel size of the loaded picture wins over the format that the texture reports,
        // since all offsets below are computed from the format. Compressed formats have no size
        // per pixel to compare and are kept.
        if (!IsCompressedFormat(m_format) && UnitSize(m_format) != texture.GetBPP())
            m_format = FormatOfPixels(texture.GetBPP(), false);
        // Cut needs the final format, and the conversions need the rows that Cut finds. Blocks
        // can't be converted texel by texel, so compressed cells stop here.
        if (!Cut(cell) || IsCompressedFormat(m_format))
            return;
        if (texture.IsBumpMap())
            TurnHeightsIntoNormals();
        else if (texture.IsNormalMap() && m_format != FormatARGB)
            Widen();
    }

    std::span<const uint8_t> Rows() const { return m_rows; }
    ZyphraTextureFormats Format() const { return m_format; }
    // Tells the callers to average the mip levels as normals and not to force a single level. It
    // holds only once the constructor has settled the format.
    bool HasNormals() const {
        return m_format == FormatARGB && (m_texture.IsBumpMap() || m_texture.IsNormalMap());
    }

private:
    // Leaves the rows pointing either into the texture's image or into the cell's own copy. The
    // image must therefore outlive the cell, and a copied cell would still point at the copy
    // inside the first one.
    bool Cut(int cell) {
        const int width = m_texture.GetWidth(), height = m_texture.GetHeight();
        const int across = m_texture.GetNumX(), down = m_texture.GetNumY();
        const size_t size = StoredLevelSize(width, height, m_format);
        // The whole sheet must be present, not just the wanted cell.
        if (size == 0 || cell >= across * down || size * across * down > m_texture.GetImageSize())
            return false;
        // With a single column a cell's rows are contiguous, and no copy is needed: cell 2 of 64 x
        // 64 texels with 4 bytes starts at 2 * 16384 = 32768. In a wider sheet they are
        // interleaved with the neighbours' rows and must be cut out: with 4 cells across, cell 5
        // is at column 1 of row 1. Compressed cells are taken as lying one after the other.
        if (across == 1 || IsCompressedFormat(m_format))
            m_rows = {m_texture.GetImage() + cell * size, size};
        else
            m_rows = m_copy =
                ImageGetSubImage(m_texture.GetImage(), across * width, down * height, m_texture.GetBPP(),
                                 cell % across * width, cell / across * height, width, height);
        return true;
    }

    // Of a pixel with several bytes, the first is the height.
    void TurnHeightsIntoNormals() {
        const int width = m_texture.GetWidth(), height = m_texture.GetHeight();
        PixelBytes heights(size_t(width) * height);
        for (size_t i = 0, step = UnitSize(m_format); i < heights.size(); ++i)
            heights[i] = m_rows[i * step];
        // The result replaces the copy that the rows may have pointed into, so the heights are
        // gathered in a buffer of their own first.
        m_rows = m_copy = convertHeightFieldToNormalMap(heights.data(), width, height, width, height,
                                                        m_texture.GetBumpMapScaling());
        m_format = FormatARGB;
    }

    void Widen() {
        const int width = m_texture.GetWidth(), height = m_texture.GetHeight();
        PixelBytes wide(StoredLevelSize(width, height, FormatARGB));
        // A locked rectangle over plain memory lets the device copy routine do the conversion. The
        // pitch has no padding, so the result can be read as ordinary rows: 64 texels make 256
        // bytes.
        D3DLOCKED_RECT target{width * UnitSize(FormatARGB), wide.data()};
        D3DRender::CopyTextureToTextureMemory(m_rows.data(), &target, width, height, m_format);
        // The old copy may be what the rows pointed to, so it is replaced only after the
        // conversion has read it.
        m_rows = m_copy = std::move(wide);
        m_format = FormatARGB;
    }

    CZypTexture& m_texture;
    ZyphraTextureFormats m_format;
    std::span<const uint8_t> m_rows;
    PixelBytes m_copy;
};

// Normals are averaged as directions, which a box filter doesn't do.
void WriteLowerNormalLevels(IDirect3DTexture9& target, std::span<const uint8_t> top, int width, int height,
                            int levels) {
    // The device decides how many levels there are. A wish of 0 means all of them, and a larger
    // wish than the device has is cut down.
    const int existing = static_cast<int>(target.GetLevelCount());
    PixelBytes texels(top.begin(), top.end());
    for (int level = 1; level < (levels == 0 ? existing : std::min(levels, existing)); ++level) {
        // Each level is made from the one above it, so the loop must go down in order. LevelSide
        // stops at 1, so a 64 x 16 map goes from 4 x 1 to 2 x 1.
        texels = downSampleNormalMap(texels, LevelSide(width, level - 1), LevelSide(height, level - 1),
                                     LevelSide(width, level), LevelSide(height, level));
        WriteLevel(target, level, texels, FormatARGB);
    }
}

bool WriteAllLevels(IDirect3DTexture9& target, const Cell& cell, const CZypTexture& texture, int levels) {
    // The lower levels are derived from the top one, so nothing else is done if it can't be
    // written. D3DXFilterTexture reads level 0 out of the texture itself and must run after this.
    if (!WriteLevel(target, 0, cell.Rows(), cell.Format()))
        return false;
    if (cell.HasNormals())
        WriteLowerNormalLevels(target, cell.Rows(), texture.GetWidth(), texture.GetHeight(), levels);
    else
        D3DXFilterTexture(&target, nullptr, 0, D3DX_FILTER_BOX);
    return true;
}

// The texture of the current slot, if these texels can be written into it.
IDirect3DTexture9* RefillableTexture(ZyphraTextureFormats format) {
    // This is what BindTexture or StoreInCurrentSlot set last, so the texture to be refilled must
    // be bound first. A cube map is refused, because the cast below would be wrong for it.
    IDirect3DBaseTexture9* held = D3DRender::cm_pCurrentProcessingTexture;
    if (!held || held->GetType() != D3DRTYPE_TEXTURE)
        return nullptr;
    auto* texture = static_cast<IDirect3DTexture9*>(held);
    D3DSURFACE_DESC level;
    return SUCCEEDED(texture->GetLevelDesc(0, &level)) && level.Format == DeviceFormat(format) ? texture
                                                                                               : nullptr;
}

} // namespace

void D3DRender::CreateTexture(CZypTexture* texture, bool reuse, int cell, bool linear) {
    // An image that doesn't hold the cell ends the call here, with the slot and its old texture
    // untouched.
    const Cell source(*texture, cell);
    if (source.Rows().empty())
        return;
    const int width = texture->GetWidth(), height = texture->GetHeight();
    // A plain picture with a side that is no power of two gets one level and is clamped, even if
    // the caller didn't ask for it.
    linear |= !source.HasNormals() && !IsCompressedFormat(source.Format()) && !HasPowerOfTwoSides(*texture);
    // A wish of 0 survives the minimum and still means the full chain. The cap is 0 when a side is
    // 1, and is raised to 1 so that it isn't mistaken for that wish.
    const int levels = linear ? 1 : std::min(WantedLevels(*texture), std::max(MipLevelCap(width, height), 1));

    if (IDirect3DTexture9* existing = reuse ? RefillableTexture(source.Format()) : nullptr) {
        WriteAllLevels(*existing, source, *texture, levels);
        // BindTexture sets the current index and texture but not the current record, so the record
        // is looked up here before it is filled in below.
        cm_pCurrentProcessingTextureInfo = cm_listTextureInfo[cm_nCurrentProcessingTextureIndex];
    } else {
        Held<IDirect3DTexture9> made = NewDeviceTexture(width, height, levels == 1, source.Format());
        // The new texture enters the slot only after it is written; until then a failure leaves
        // the old one in place.
        if (!made || !WriteAllLevels(*made, source, *texture, levels))
            return;
        StoreInCurrentSlot(std::move(made));
    }
    InitializeTextureInfo(cm_pCurrentProcessingTextureInfo, texture, linear, TexAddressU);
}

// Cube maps exist only as processed pictures.
void D3DRender::CreateCubeTexture(CZypTexture*, bool, int) {
    OutputDebugStringA("CreateCubeTexture() Used!\n");
}

// The device has no volume textures, so the first slice stands for all.
void D3DRender::Create3DTexture(CZypTexture* texture, bool reuse, int cell) {
    // Logged only when the texture is first made, so that refilling it doesn't repeat the message.
    if (texture->GetFileRange() != 0 && !reuse)
        RenderSystem::Log("3D Texture Can't Be Created: %s [%i levels]\n", texture->GetName(),
                          texture->GetFileRange());
    CreateTexture(texture, reuse, cell, false);
}
