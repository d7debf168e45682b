#pragma once

// The engine's texture object. Outside this folder, textures are used through CZypTexture.h.
//
// A texture is created with its settings, waits in RefreshTextures, and is then built: its picture is loaded,
// uploaded and let go again. Reset takes it back to the state before the build.

#include "engine/textures/CZypTexture.h"
#include "engine/textures/Raster.h"
#include "engine/textures/TextureSettings.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

class TextureController;

class CZypTextureBasic final : public CZypTexture {
public:
    static constexpr size_t LongestName = 31;
    static constexpr const char* NormalizationCubeMapName = "NormCubeMap";

    // A special texture is built by a rule of its own, not from a picture.
    CZypTextureBasic(std::string name, bool special);
    ~CZypTextureBasic() override;
    CZypTextureBasic* AsCZypTextureBasic() override { return this; }

    void SetIsEnvironmentMapped(bool mapped) override;
    void SetAlphaMean(float mean) override { Set(m_settings.alphaMean, mean); }
    void SetByteMean(float mean) override { Set(m_settings.byteMean, mean); }
    void SetBumpyShinyStyle(int style) override { Set(m_bumpyShinyStyle, style); }

    bool IsBumpMap() const override { return m_settings.bumpKind == TextureSettings::HeightField; }
    bool IsCubeMap() const override { return m_settings.cube; }
    bool IsDiffuseBumpMap() const override { return IsBumpMap() && m_settings.diffuseBumpMap; }
    bool IsEnvironmentMapped() const override { return m_settings.environmentMapped; }
    bool IsFullyLoaded() const override { return m_built; }
    bool IsInvalid() const override { return m_invalid; }
    bool IsNormalMap() const override { return m_settings.bumpKind == TextureSettings::NormalMap; }
    bool IsNull() const override { return this == cm_pNullTexture; }
    bool IsProcessed() const override { return m_processed; }
    bool IsSpecularBumpMap() const override { return IsBumpMap() && m_settings.specularBumpMap; }
    bool IsAlphaMap() const override { return m_format == Zyphra::FormatAlpha; }
    bool IsTxiLoaded() const override { return m_txiState != TXILoadedState::NotRead; }
    bool IsDynamic() const override { return m_dynamic; }
    void SetIsDynamic(bool dynamic) override;

    CZypFontInfo* GetFontInfo() const override { return m_fontInfo.get(); }
    uint8_t* GetImage() const override { return m_image.data(); }
    size_t GetImageSize() const override { return m_image.size(); }
    const char* GetName() const override { return m_name.c_str(); }
    float GetAlphaMean() const override { return m_settings.alphaMean; }
    float GetByteMean() const override { return m_settings.byteMean; }
    int GetBumpyShinyStyle() const override { return m_bumpyShinyStyle; }
    int GetWidth() const override { return m_width; }
    int GetHeight() const override { return m_height; }
    int GetBPP() const override { return m_bytesPerPixel; }
    int GetNumMipMaps() const override { return m_settings.mipMapLevels; }
    int GetNumX() const override { return m_settings.numX; }
    int GetNumY() const override { return m_settings.numY; }
    int GetClamp() const override { return m_settings.clamp; }
    uint32_t GetCompressedSize() const override { return m_compressedSize; }
    float GetEnvMapAlpha() const override { return m_settings.envMapAlpha; }
    int GetFileRange() const override { return m_storedFrames.value_or(m_settings.fileRange); }
    bool GetMipMap() const override { return m_settings.mipMap; }
    int GetFilter() const override { return m_settings.filter; }
    bool GetMapTexelsToPixels() const override { return m_settings.mapTexelsToPixels; }
    float GetBumpMapScaling() const override { return m_settings.bumpMapScaling; }
    float GetBumpIntensity() const override { return m_settings.bumpIntensity; }
    float GetSpecularBumpIntensity() const override {
        return IsSpecularBumpMap() ? m_settings.specularBumpIntensity : 0;
    }
    float GetDiffuseBumpIntensity() const override {
        return IsDiffuseBumpMap() ? m_settings.diffuseBumpIntensity : 0;
    }
    Vector GetSpecularColor() const override { return m_settings.specularColor; }
    Zyphra::ZyphraTextureFormats GetCompressionFormat() const override {
        return m_compressedSize ? m_format : Zyphra::FormatDXT1;
    }
    int GetTxiSize() const override { return static_cast<int>(m_txi.size()); }
    const char* GetTxiData() const override { return m_txi.empty() ? nullptr : m_txi.c_str(); }
    Zyphra::ZyphraTextureFormats GetTextureFormat() override;
    void SetTextureFormat(Zyphra::ZyphraTextureFormats format) override;
    void SetTxiData(const unsigned char* text, int length) override;
    void SetTxiLoaded(TXILoadedState state) override { Set(m_txiState, state); }

    int GetTIDIndex() const override;
    void SetTIDIndex(int cell) override;
    uint32_t glImage(bool update, uint8_t* pixels) override;
    void FreeImage() override;
    void Bind() override;

    // --- Settings (CZypTextureBasic_Settings.cpp).
    // Reads "<name>.txi", or once more the text that was read since the last build.
    void Init(const char* name);
    void ParseText(std::string_view text);
    const TextureSettings& GetSettings() const { return m_settings; }

    // --- Building (CZypTextureBasic_Building.cpp).
    void BuildAndStoreTexture();
    void Reset();
    void ReleaseDeviceTextures();

    // --- For the functions that keep all textures.
    void AddToOrderedLists();
    void RemoveFromOrderedLists();
    // Puts the texture into RefreshTextures.
    void Queue();
    // Lets a procedural texture move if it was bound since the last call.
    void ForceControllerUpdate();
    uint16_t GetHash() const { return m_hash; }
    uint32_t GetTID() const { return m_currentTid; }
    std::span<const uint32_t> GetTIDs() const { return m_tids; }

    int32_t m_referenceCount = 0;

    // All named textures by the hash of their name, and the same textures by their kind.
    static inline List<CZypTextureBasic*> m_OrderedTextureList;
    static inline List<CZypTextureBasic*> m_StaticTextureList;
    static inline List<CZypTextureBasic*> m_DynamicTextureList;
    static inline bool m_bKindListsChanged = false; // since the static textures were last ordered
    static inline CZypTextureBasic* cm_pNullTexture = nullptr;
    static inline bool m_bLowEndEnvMapEnabled = false;

private:
    template <class T>
    void Set(T& field, T value) {
        if (!IsNull())
            field = value;
    }
    int CellCount() const { return m_settings.numX * m_settings.numY; }
    List<CZypTextureBasic*>& KindList() const {
        return m_dynamic ? m_DynamicTextureList : m_StaticTextureList;
    }

    void ReadTxi(const char* name);
    void ParseField(char* line);

    void ConstructImage();
    void LoadImageA();
    void MakeBlankImage();
    void TakeImage(Raster raster);
    void VerifyTextureParameters();
    bool Upload();
    void InitController();
    void AsNormalizeVectorCubeMap();
    void TakeSlots(int count);
    void CreateDeviceTextures(bool update, bool processed);

    std::string m_name;
    uint16_t m_hash;
    bool m_special;
    bool m_dynamic;
    bool m_listed = false;
    bool m_built = false;
    bool m_invalid = false;
    bool m_boundMark = true;
    int m_bumpyShinyStyle = 0;

    TextureSettings m_settings;
    std::string m_txi;
    TXILoadedState m_txiState = TXILoadedState::NotRead;
    std::unique_ptr<CZypFontInfo> m_fontInfo = std::make_unique<CZypFontInfo>();
    std::unique_ptr<TextureController> m_controller;
    bool m_loadFromResources = true;

    // The image is the raster's, or the pixels that were handed to glImage.
    std::optional<Raster> m_raster;
    std::span<uint8_t> m_image;
    int m_width = 2;
    int m_height = 2;
    int m_bytesPerPixel = 0;
    Zyphra::ZyphraTextureFormats m_format = Zyphra::FormatARGB;
    uint32_t m_compressedSize = 0;
    bool m_processed = false;
    // What a single picture says of itself. It is kept apart from the file range of the settings, which would
    // send the next build in search of numbered pictures.
    std::optional<int> m_storedFrames;

    std::vector<uint32_t> m_tids; // one for each cell
    uint32_t m_currentTid = 0;
};

// The textures that wait to be built.
inline List<CZypTextureBasic*> RefreshTextures;
// The kind of the textures that are made from now on.
inline bool g_bModeIsDynamic = false;

// The case of the name doesn't count.
uint16_t ZypTextureCalculateHashID(std::string_view name);
