#pragma once

// A material says how a mesh is drawn: by which render path, in which colours, with which textures, and how
// it blends with the frame buffer.
//
// CBaseMaterial is owned as a plain value. CNodeMaterial is the material of a model node, shared through the
// material library; the two are not polymorphic, so each is deleted as what it is. A texture slot holds one
// reference. An empty slot means no texture, while the null texture is one without a picture that can still
// be bound.

#include "core/math/Vector.h"
#include "engine/backend/ZyphraEnums.h"

#include <array>
#include <cstdint>
#include <string>

class CZypTexture;
struct CBaseMaterial32;

// A new reference: to the null texture for no name and for "NULL", else to the texture of that name.
CZypTexture* LoadTexture(const char* name);

// Opaque, with the texels of low alpha cut out.
bool ZypIsBlendModePunchThrough(Zyphra::ZyphraBlendModes source, Zyphra::ZyphraBlendModes destination);

// The alpha, from 0 to 1, that a pixel must exceed to be drawn with any other blend pair.
inline float alphatest = 0;

class CBaseMaterial {
public:
    static constexpr int TextureSlots = 4;

    CBaseMaterial() = default;
    explicit CBaseMaterial(const CBaseMaterial32& record);
    ~CBaseMaterial();
    CBaseMaterial(const CBaseMaterial&) = delete;
    CBaseMaterial& operator=(const CBaseMaterial&) = delete;

    // Takes the other's values, and references of its own to the other's textures.
    void Copy(const CBaseMaterial* other);

    void SetTexture(int slot, const char* name);
    // "NULL", in any case, empties these two slots.
    void SetBumpMap(const char* name);
    void SetEnvMap(const char* name);
    void ClearTextures();
    void InitializeTextures(const char* name0, const char* name1, const char* name2, const char* name3);
    void SetDownSampling(int maximum, int slot);
    // Does nothing while slot 0 has no picture.
    void ReplaceTexture0(const char* name);

    // Reports and drops a bump map that turns out to be an ordinary picture.
    bool HasBumpMap();
    bool HasEnvMap() const;
    // Binds texture 0, or the null texture in the place of a missing one, and returns its texture id.
    uint32_t BindTexture0();
    uint32_t GetTextureTID() const;
    static void PurgeBadTexture(CZypTexture** slot);

    // These pairs stand around the drawing of a mesh or of particles, and of a GUI element.
    void SetBlendingMode() const;
    void UnSetBlendingMode() const;
    void SetGUIBlendingMode() const;
    void UnSetGUIBlendingMode() const;
    bool IsAdditive() const;
    bool IsPunchThrough() const;
    void SetBlendModes(Zyphra::ZyphraBlendModes source, Zyphra::ZyphraBlendModes destination);

    // The text form: one line that begins with its keyword, and all lines appended to `text`.
    void ParseField(const char* line);
    void Write(std::string& text) const;

    int32_t RenderPathID = -1;
    int32_t Opacity1 = 1;
    int32_t Opacity2 = 1;
    float CubeMultiplier = 0;
    float BumpCoordMultiplier = 1;
    float TerrainCoordMultiplier = 1;
    float Falloff = 0;
    float WaterAlpha = 1;
    bool BumpMapIsSpecular = false;
    bool DoubleSided = false;
    Vector Diffuse{0.5f, 0.5f, 0.5f};
    Vector Ambient{0.2f, 0.2f, 0.2f};

    std::array<CZypTexture*, TextureSlots> m_textures{};
    CZypTexture* m_bumpMap = nullptr;
    CZypTexture* m_environmentMap = nullptr;
    Zyphra::ZyphraBlendModes m_sourceBlend = Zyphra::BlendSrcAlpha;
    Zyphra::ZyphraBlendModes m_destinationBlend = Zyphra::BlendInvSrcAlpha;
    // The users of a shared material, counted by the material library.
    int32_t m_referenceCount = 0;

protected:
    // Everything but the textures and the reference count.
    void CopyValues(const CBaseMaterial& other);
    void LoadEnvironmentMap(const char* name);
};

class CNodeMaterial : public CBaseMaterial {
public:
    static constexpr uint32_t NoId = 0xFFFFFFFF;
    // The names of the four texture slots come first.
    enum : int { BumpMapName = TextureSlots, EnvironmentMapName, NameCount };
    static constexpr size_t NameSize = 32;

    using CBaseMaterial::CBaseMaterial;
    using CBaseMaterial::InitializeTextures;

    // Loads the textures of the six names.
    void InitializeTextures();
    // Takes the other's values, names and id, but none of its textures.
    void CopyDescription(const CNodeMaterial& other);

    void ParseField(const char* line);
    void Write(std::string& text) const;

    char m_textureNames[NameCount][NameSize] = {"NULL", "NULL", "NULL", "NULL", "NULL", "NULL"};
    uint32_t m_id = NoId;
};
