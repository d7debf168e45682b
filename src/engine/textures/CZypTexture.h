#pragma once

// Textures, known by their resource name, shared and counted.
//
// ZypTextureGet reads a texture's settings (TXI) and queues it; its device textures are made by the next
// ZypTextureMakeCurrent. A texture is a grid of cells, usually one, and each cell has a texture id (TID): a
// slot of the back end. TID 0 means no texture. Main thread only.

#include "core/base/List.h"
#include "core/math/Vector.h"
#include "engine/backend/ZyphraEnums.h"

#include <cstddef>
#include <cstdint>

class CZypFontInfo;
class CZypTextureBasic;

enum class TXILoadedState : int32_t { NotRead, Read, Missing };

// The null texture ignores every setter.
class CZypTexture {
public:
    virtual ~CZypTexture() = default;
    virtual CZypTextureBasic* AsCZypTextureBasic() = 0;

    virtual void SetIsEnvironmentMapped(bool mapped) = 0;
    virtual void SetAlphaMean(float mean) = 0;
    virtual void SetByteMean(float mean) = 0;
    virtual void SetBumpyShinyStyle(int style) = 0;

    // A bump map is a height field, which becomes a normal map when it is uploaded.
    virtual bool IsBumpMap() const = 0;
    virtual bool IsCubeMap() const = 0;
    virtual bool IsDiffuseBumpMap() const = 0;
    virtual bool IsEnvironmentMapped() const = 0;
    virtual bool IsFullyLoaded() const = 0;
    // The texture was built and has no picture.
    virtual bool IsInvalid() const = 0;
    virtual bool IsNormalMap() const = 0;
    virtual bool IsNull() const = 0;
    // The picture came from a TXB.
    virtual bool IsProcessed() const = 0;
    virtual bool IsSpecularBumpMap() const = 0;
    virtual bool IsAlphaMap() const = 0;
    virtual bool IsTxiLoaded() const = 0;
    // Only static textures have a place in the ordering.
    virtual bool IsDynamic() const = 0;
    virtual void SetIsDynamic(bool dynamic) = 0;

    virtual CZypFontInfo* GetFontInfo() const = 0;
    // The pixels, which exist only while the texture is being built.
    virtual uint8_t* GetImage() const = 0;
    virtual size_t GetImageSize() const = 0;
    virtual const char* GetName() const = 0;
    virtual float GetAlphaMean() const = 0;
    virtual float GetByteMean() const = 0;
    virtual int GetBumpyShinyStyle() const = 0;
    // The size of one cell.
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;
    // Bytes per pixel.
    virtual int GetBPP() const = 0;
    virtual int GetNumMipMaps() const = 0;
    virtual int GetNumX() const = 0;
    virtual int GetNumY() const = 0;
    virtual int GetClamp() const = 0;
    // 0 for a picture that isn't compressed.
    virtual uint32_t GetCompressedSize() const = 0;
    virtual float GetEnvMapAlpha() const = 0;
    virtual int GetFileRange() const = 0;
    virtual bool GetMipMap() const = 0;
    virtual int GetFilter() const = 0;
    virtual bool GetMapTexelsToPixels() const = 0;
    virtual float GetBumpMapScaling() const = 0;
    virtual float GetBumpIntensity() const = 0;
    virtual float GetSpecularBumpIntensity() const = 0;
    virtual float GetDiffuseBumpIntensity() const = 0;
    virtual Vector GetSpecularColor() const = 0;
    virtual Zyphra::ZyphraTextureFormats GetCompressionFormat() const = 0;
    virtual int GetTxiSize() const = 0;
    virtual const char* GetTxiData() const = 0;
    virtual Zyphra::ZyphraTextureFormats GetTextureFormat() = 0;
    virtual void SetTextureFormat(Zyphra::ZyphraTextureFormats format) = 0;
    virtual void SetTxiData(const unsigned char* text, int length) = 0;
    virtual void SetTxiLoaded(TXILoadedState state) = 0;

    // The cell that is shown.
    virtual int GetTIDIndex() const = 0;
    virtual void SetTIDIndex(int cell) = 0;

    // Makes the device textures, or with `update` refills them, and returns the current TID. `pixels` stand
    // in for the texture's own during this call: they are plain rows, of the size of all cells together.
    virtual uint32_t glImage(bool update, uint8_t* pixels) = 0;
    virtual void FreeImage() = 0;
    // Binds the current cell on the current stage, and lets a procedural texture move.
    virtual void Bind() = 0;
};

// --- References. Each Get adds one, except that of the null texture.

// Never null: a name without a picture gives a texture that turns out invalid when it is built.
CZypTexture* ZypTextureGet(const char* name);
CZypTexture* ZypTextureGetImpl(const char* name, bool special);
CZypTexture* ZypTextureGetNULL();
CZypTexture* ZypTextureGetNormalizationCubeMap();
CZypTexture* ZypTextureAddRef(CZypTexture* texture);
void ZypTextureRelease(CZypTexture* texture);

// --- One texture.

uint32_t ZypTextureGetTID(CZypTexture* texture);
void ZypTextureBindTID(uint32_t tid, bool cube);
// Applies the TXI resource of another name, or one line of settings. 0 for no texture and for the null
// texture.
int ZypTextureSetAttributes(CZypTexture* texture, const char* name);
int ZypTextureMessage(CZypTexture* texture, const char* line);

// What becomes of a cell number outside the grid; any other mode ignores such a number.
namespace TextureFrameMode {
enum : int { Wrap = 0, Clamp = 1 };
}
// Shows a cell. Null when no texture of that name exists; no reference is added.
CZypTexture* ZypTextureSetFrame(const char* name, int cell, int mode);

// --- All textures.

// Builds the textures that wait.
void ZypTextureMakeCurrent();
void ZypTextureBuildAndStoreAll();
// Builds every texture anew from its resources.
int ZypTextureSetMem(int unused = 0);
void ZypTextureRefreshAll();
// Drops every device texture. With g_DeleteBasicTextures the textures are also forgotten, and each is
// destroyed when its last reference goes.
void ZypTextureFreeAll();
inline void ZypTextureClearAll() {}
inline int ZypTextureSetDim(int, int = 0) {
    return 0;
}

// The TIDs of the static textures, the most opaque first, and the largest of them.
const List<int>& ZypTextureGetOrdering();
uint32_t ZypTextureGetMaxTexID();
// Whether the textures made from now on are static or dynamic.
void ZypTextureSetModeStatic();
void ZypTextureSetModeDynamic();
bool ZypTextureEnvMapDisabled();

// Procedural textures move at most once between two calls.
void ZypTextureUpdateCurrentFrame();
// Moves the procedural textures that were bound since the last call.
void ZypTextureForceControllerUpdate();

// Draws what the object "camera" sees into a TGA file of that width.
void ZypSaveGameSnapshot(const char* fileName, int width, bool square);

// Set while that picture is drawn.
inline int skippauseplaneforscreenshot = 0;

inline int disablemipmapsonincomingtextures = 0;
inline int g_DeleteBasicTextures = 0;
