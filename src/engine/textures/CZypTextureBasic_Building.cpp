// From a texture's resources to its device textures.

#include "engine/textures/CZypTextureBasic.h"

#include "core/resources/CExoResMan.h"
#include "engine/backend/D3DRender.h"
#include "engine/resources/Refusals.h"
#include "engine/textures/controllers/TextureController.h"
#include "engine/textures/device/StoredLevels.h"
#include "engine/textures/images/Image.h"

namespace {

// These bound what a few numbers in the settings can make a texture take.
constexpr int MostCells = 4096;
constexpr int64_t MostBlankPixels = 1024 * 1024;

constexpr uint8_t BlankByte = 0x7F;
constexpr int NormalizationCubeEdge = 64;

} // namespace

void CZypTextureBasic::BuildAndStoreTexture() {
    // The flag goes up before any work, so a build that failed isn't tried again until Reset
    // clears it.
    if (std::exchange(m_built, true))
        return;
    // A special texture has no picture to construct. One with a name other than
    // NormalizationCubeMapName leaves here with nothing built.
    if (m_special) {
        if (m_name == NormalizationCubeMapName)
            AsNormalizeVectorCubeMap();
        return;
    }
    ConstructImage();
    // A blank picture made for a controller fills m_raster too, so a missing resource is reported
    // only where nothing took its place.
    if (!m_raster && m_loadFromResources)
        CExoResMan::ReportMissing("texture", GetName());
    // Upload runs only when there is a picture; if it fails it has already given its slots back.
    m_invalid = !m_raster || !Upload();
    if (!m_invalid) {
        // The static textures are ordered by this mean, so it must be known before the pixels are
        // freed. Compressed pixels can't be averaged byte by byte and count as 1.
        if (m_settings.alphaMean == TextureSettings::UnknownMean)
            m_settings.alphaMean =
                m_compressedSize ? 1 : ImageGetAlphaMean(GetImage(), m_width, m_height, m_bytesPerPixel);
        InitController();
    }
    FreeImage();
}

void CZypTextureBasic::ConstructImage() {
    if (m_loadFromResources)
        LoadImageA();
    if (m_raster)
        return;
    if (m_settings.bumpKind != TextureSettings::NoBumps)
        m_bytesPerPixel = 1;
    m_width = std::max(m_width, 2);
    m_height = std::max(m_height, 2);
    // Without a controller m_raster stays empty, and BuildAndStoreTexture then marks the texture
    // invalid.
    if (m_controller)
        MakeBlankImage();
}

void CZypTextureBasic::LoadImageA() {
    FreeImage();
    const bool single = m_settings.fileRange == 0 || m_settings.compressedFrames;
    std::optional<Raster> raster =
        single ? ZypGetImageWrapper(GetName()) : LoadFileRange(GetName(), m_settings.fileRange);
    if (!raster)
        return;
    const RasterAttributes& attributes = raster->attributes;
    // A strip joined from a file range carries the attributes of its first file, whose frame count
    // says nothing about the strip. Its files become the rows of cells instead, except in a cube
    // map.
    if (single)
        m_storedFrames = attributes.frames;
    else if (!IsCubeMap())
        m_settings.numY = m_settings.fileRange;
    // The measures become those of one cell. Four files of 64 by 32 with numX 1 set numY to 4, so
    // the height is 32 * 4 / 4 = 32. For a cube map numY isn't changed here, and with numY 1 the
    // height covers all the faces together.
    m_width = attributes.width / m_settings.numX;
    m_height = attributes.height * (single ? 1 : m_settings.fileRange) / m_settings.numY;
    if (raster->processed) {
        m_settings.mipMapLevels = static_cast<short>(attributes.mipMaps);
        // A single picture overwrites the mean even with a negative value, while a file range
        // keeps the former setting in that case.
        if (single || attributes.alphaMean >= 0)
            m_settings.alphaMean = attributes.alphaMean;
        if (single || attributes.byteMean >= 0)
            m_settings.byteMean = attributes.byteMean;
    }
    // VerifyTextureParameters reads the bytes per pixel that TakeImage stores, so it has to come
    // second.
    TakeImage(std::move(*raster));
    VerifyTextureParameters();
}

void CZypTextureBasic::MakeBlankImage() {
    // The product is widened before it is formed: 65536 by 65536 would wrap to 0 in 32 bits and
    // slip under the limit. At the limit itself the picture takes 4194304 bytes, which fits the
    // 32-bit size below.
    const int64_t pixels = int64_t{m_settings.defaultWidth} * m_settings.defaultHeight * CellCount();
    if (pixels > MostBlankPixels) {
        ReportRefusal(GetName(), ".txi", "its default size is too large");
        return;
    }
    m_width = m_settings.defaultWidth;
    m_height = m_settings.defaultHeight;
    TakeImage(
        Raster::Filled({.bytesPerPixel = 4, .size = static_cast<uint32_t>(pixels * 4)}, false, BlankByte));
    m_settings.byteMean = ImageGetByteMean(GetImage(), m_width, m_height, m_bytesPerPixel, m_width);
}

void CZypTextureBasic::TakeImage(Raster raster) {
    m_bytesPerPixel = raster.attributes.bytesPerPixel;
    m_compressedSize = raster.attributes.compressedSize;
    m_format = raster.Format();
    m_processed = raster.processed;
    // m_image only views the pixels and m_raster owns them. Moving the raster leaves the pixels at
    // their address, so the view stays valid until FreeImage.
    m_image = raster.Bytes();
    m_raster = std::move(raster);
}

// A picture of one byte per pixel can't hold normals.
void CZypTextureBasic::VerifyTextureParameters() {
    if (m_settings.bumpKind != TextureSettings::NoBumps && m_bytesPerPixel == 1)
        m_settings.bumpKind = TextureSettings::HeightField;
}

// False, and no TID is kept, unless every device texture could be made.
bool CZypTextureBasic::Upload() {
    // The count is tested first, because glImage takes a slot for each cell.
    if (CellCount() <= MostCells && glImage(false, nullptr) != 0) {
        // However many slots were taken, CreateDeviceTextures fills only the first for a cube map
        // or a volume, so only that one is checked.
        const auto filled = GetTIDs().first(IsCubeMap() || m_settings.volume ? 1 : m_tids.size());
        if (std::ranges::all_of(filled, [](uint32_t tid) { return D3DRender::cm_listTextureList[tid]; }))
            return true;
    }
    ReleaseDeviceTextures();
    ReportRefusal(GetName(), m_processed ? ".txb" : ".tga",
                  "its pixels don't suit its measures, its settings or the device");
    return false;
}

// A controller works on plain rows and may write to them, so it gets a copy and not the resource's bytes.
void CZypTextureBasic::InitController() {
    // A texture with compressed pixels, several cells or a cube map keeps its controller, but Init
    // isn't called on it here.
    if (!m_controller || m_compressedSize || CellCount() > 1 || IsCubeMap())
        return;
    PixelBytes rows = m_processed ? ReadStoredLevel(m_image, m_width, m_height, m_format)
                                  : PixelBytes(m_image.begin(), m_image.end());
    // During Init the texture's picture is the local copy. The former view must be back before
    // rows is destroyed, or m_image would point at freed memory.
    const std::span<uint8_t> image = std::exchange(m_image, rows);
    m_controller->Init();
    m_image = image;
}

void CZypTextureBasic::AsNormalizeVectorCubeMap() {
    m_loadFromResources = false;
    m_settings.downSampleMax = m_settings.downSampleMin = m_settings.downSampleLevel = 0;
    m_settings.mipMap = true;
    m_settings.filter = TextureSettings::Linear;
    m_settings.cube = true;
    m_bytesPerPixel = 3;
    m_width = NormalizationCubeEdge;
    // The faces lie one below another, so six faces with an edge of 64 give a height of 384.
    m_height = NormalizationCubeEdge * CubeFaceCount;
    // This sets m_currentTid, which is bound below.
    TakeSlots(1);

    // The binding and the making happen on stage 1, and the caller's stage is put back afterwards.
    const uint32_t stage = std::exchange(D3DRender::cm_uiCurrentStage, 1);
    D3DRender::BindTexture(Zyphra::EnableTextureCubeMap, m_currentTid);
    D3DRender::MakeNormalizationCubeMap(NormalizationCubeEdge);
    D3DRender::cm_uiCurrentStage = stage;
}

uint32_t CZypTextureBasic::glImage(bool update, uint8_t* pixels) {
    const std::span<uint8_t> image = m_image;
    // Pixels from the caller stand in for the texture's own picture during this call. They must
    // hold every cell, in the current measures and bytes per pixel.
    if (pixels)
        m_image = {pixels, size_t(m_width) * m_height * m_bytesPerPixel * CellCount()};
    // This is reached only without pixels from the caller, so m_image needs no restoring here.
    // Upload takes the 0 for a failure.
    if (!m_image.data())
        return m_currentTid = 0;
    // A texture that already has a current id keeps its slots, so its ids survive an update.
    if (m_currentTid == 0)
        TakeSlots(CellCount());
    // Pixels from the caller are plain, even when the stored picture was processed.
    CreateDeviceTextures(update, m_processed && !pixels);
    m_image = image;
    return m_currentTid;
}

void CZypTextureBasic::TakeSlots(int count) {
    // The old slots go back first, because the new ones are appended to m_tids. The count must be
    // at least 1 for front() below.
    ReleaseDeviceTextures();
    std::generate_n(std::back_inserter(m_tids), count, D3DRender::TakeTextureSlot);
    m_currentTid = m_tids.front();
}

void CZypTextureBasic::CreateDeviceTextures(bool update, bool processed) {
    if (IsCubeMap()) {
        ZypTextureBindTID(m_tids.front(), true);
        (processed ? D3DRender::CreateProcessedCubeTexture : D3DRender::CreateCubeTexture)(this, update, 0);
    } else if (m_settings.volume) {
        ZypTextureBindTID(m_tids.front(), false);
        (processed ? D3DRender::CreateProcessed3DTexture : D3DRender::Create3DTexture)(this, update, 0);
    } else {
        for (int cell = 0; cell < std::ssize(m_tids); ++cell) {
            ZypTextureBindTID(m_tids[cell], false);
            if (processed)
                D3DRender::CreateProcessedTexture(this, update, cell, false);
            else
                D3DRender::CreateTexture(this, update, cell, m_controller && m_controller->IsLinear());
        }
    }
}

void CZypTextureBasic::FreeImage() {
    // Freeing a picture also makes the settings text count as unread. With no picture, as on the
    // first load, the state is left alone.
    if (m_raster)
        m_txiState = TXILoadedState::NotRead;
    m_image = {};
    m_raster.reset();
}

void CZypTextureBasic::ReleaseDeviceTextures() {
    for (const uint32_t tid : m_tids)
        D3DRender::ReleaseTextureSlot(tid);
    m_tids.clear();
    // The zero makes the next glImage take new slots.
    m_currentTid = 0;
}

void CZypTextureBasic::Reset() {
    FreeImage();
    ReleaseDeviceTextures();
    m_compressedSize = 0;
    m_storedFrames.reset();
    m_settings.mipMapLevels = 0;
    m_settings.downSampleLevel = m_settings.downSampleMin;
    // With m_built cleared, BuildAndStoreTexture does its work again. Settings that aren't touched
    // here keep their values.
    m_built = m_invalid = m_processed = false;
    m_txiState = TXILoadedState::NotRead;
    m_txi.clear();
}
