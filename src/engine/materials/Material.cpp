/*
 * Manages the texture references and blend states of materials. A filled slot owns one reference:
 * Replace stores the new texture and releases the old one, and the destructor gives back what is
 * left. An environment map also sets a flag on texture 0, so the order in which the two are loaded
 * matters. Drawing code puts a Set blending method before its draw calls and the matching UnSet
 * method after them, because both change the state of the device.
 */
#include "engine/materials/Material.h"

#include "engine/backend/D3DRender.h"
#include "engine/textures/CZypTexture.h"
#include "platform/text/Ascii.h"
#include "platform/win32/user/User.h"

#include <cstring>

using namespace Zyphra;

namespace {

constexpr std::string_view NoTextureName = "NULL";
// The test is "greater", so a punch-through texel needs an alpha of at least 90 of 255, about
// 0.35, to be drawn.
constexpr DWORD PunchThroughReference = 89;
constexpr int ShinyStyle = 1;

// NoTextureName is a string_view, so the characters are compared and not the addresses. Case
// counts here: "null" would be taken for a texture's name.
bool NamesTexture(const char* name) {
    return name && *name && name != NoTextureName;
}

// Takes the new reference over. It was taken before the old one goes, so a texture that stays isn't built
// again.
void Replace(CZypTexture*& slot, CZypTexture* texture) {
    ZypTextureRelease(std::exchange(slot, texture));
}

void SetAlphaTest(DWORD reference) {
    Dx9State::SetRenderState(D3DRS_ALPHAFUNC, D3DCMP_GREATER);
    Dx9State::SetRenderState(D3DRS_ALPHAREF, reference);
}

} // namespace

CZypTexture* LoadTexture(const char* name) {
    // The shared null texture gets a reference of its own, so that the caller can release either
    // result in the same way.
    return NamesTexture(name) ? ZypTextureGet(name) : ZypTextureAddRef(ZypTextureGetNULL());
}

bool ZypIsBlendModePunchThrough(ZyphraBlendModes source, ZyphraBlendModes destination) {
    return source == BlendOne && destination == BlendZero;
}

CBaseMaterial::~CBaseMaterial() {
    ClearTextures();
}

void CBaseMaterial::CopyValues(const CBaseMaterial& other) {
    RenderPathID = other.RenderPathID;
    Opacity1 = other.Opacity1;
    Opacity2 = other.Opacity2;
    CubeMultiplier = other.CubeMultiplier;
    BumpCoordMultiplier = other.BumpCoordMultiplier;
    TerrainCoordMultiplier = other.TerrainCoordMultiplier;
    Falloff = other.Falloff;
    WaterAlpha = other.WaterAlpha;
    BumpMapIsSpecular = other.BumpMapIsSpecular;
    DoubleSided = other.DoubleSided;
    Diffuse = other.Diffuse;
    Ambient = other.Ambient;
    SetBlendModes(other.m_sourceBlend, other.m_destinationBlend);
}

// Textures are fetched again by name, which gives this material its own references. An empty slot
// among the four becomes the null texture here, while an empty bump or environment map stays
// empty.
void CBaseMaterial::Copy(const CBaseMaterial* other) {
    CopyValues(*other);
    for (int slot = 0; slot < TextureSlots; ++slot)
        SetTexture(slot, other->m_textures[slot] ? other->m_textures[slot]->GetName() : nullptr);
    Replace(m_bumpMap, other->m_bumpMap ? ZypTextureGet(other->m_bumpMap->GetName()) : nullptr);
    if (other->m_environmentMap)
        LoadEnvironmentMap(other->m_environmentMap->GetName());
    else
        Replace(m_environmentMap, nullptr);
}

// --- Textures.

void CBaseMaterial::SetTexture(int slot, const char* name) {
    if (slot >= 0 && slot < TextureSlots)
        Replace(m_textures[slot], LoadTexture(name));
}

void CBaseMaterial::SetBumpMap(const char* name) {
    Replace(m_bumpMap, name && !EqualsIgnoringCase(name, NoTextureName) ? ZypTextureGet(name) : nullptr);
}

void CBaseMaterial::SetEnvMap(const char* name) {
    if (name && !EqualsIgnoringCase(name, NoTextureName)) {
        LoadEnvironmentMap(name);
        return;
    }
    Replace(m_environmentMap, nullptr);
    if (m_textures[0])
        m_textures[0]->SetIsEnvironmentMapped(false);
}

// Marks whatever texture is in slot 0 at this moment, so the four texture slots must be filled
// first.
void CBaseMaterial::LoadEnvironmentMap(const char* name) {
    Replace(m_environmentMap, ZypTextureGet(name));
    m_environmentMap->SetBumpyShinyStyle(ShinyStyle);
    if (m_textures[0])
        m_textures[0]->SetIsEnvironmentMapped(true);
}

void CBaseMaterial::ClearTextures() {
    for (CZypTexture*& texture : m_textures)
        Replace(texture, nullptr);
    Replace(m_bumpMap, nullptr);
    Replace(m_environmentMap, nullptr);
}

void CBaseMaterial::InitializeTextures(const char* name0, const char* name1, const char* name2,
                                       const char* name3) {
    // All four are loaded before the old ones go, so a texture found in both sets keeps a
    // reference throughout. ClearTextures also drops the bump and environment maps, which
    // therefore have to be set after this call.
    const std::array textures{LoadTexture(name0), LoadTexture(name1), LoadTexture(name2), LoadTexture(name3)};
    ClearTextures();
    m_textures = textures;
}

void CBaseMaterial::SetDownSampling(int maximum, int slot) {
    constexpr size_t longestNumber = 5;
    if (slot >= 0 && slot < TextureSlots)
        ZypTextureMessage(m_textures[slot],
                          ("downsamplemax " + std::to_string(maximum).substr(0, longestNumber)).c_str());
}

void CBaseMaterial::ReplaceTexture0(const char* name) {
    CZypTexture*& texture = m_textures[0];
    if (!texture || texture->IsNull())
        return;
    // Both flags are read now, because the old texture may be gone after Replace.
    const bool environmentMapped = texture->IsEnvironmentMapped();
    const bool dynamic = texture->IsDynamic();
    Replace(texture, ZypTextureGet(name));
    if (!dynamic)
        texture->SetIsDynamic(false);
    if (environmentMapped)
        texture->SetIsEnvironmentMapped(true);
}

bool CBaseMaterial::HasBumpMap() {
    if (!m_bumpMap)
        return false;
    // Until the texture is fully loaded its kind isn't judged, and the answer is yes. A later call
    // repeats the test.
    if (!m_bumpMap->IsFullyLoaded() || m_bumpMap->IsBumpMap() || m_bumpMap->IsNormalMap())
        return true;
    const std::string text = "Invalid bumpmap: " + std::string(m_bumpMap->GetName()) + ".tga";
    // The name was copied into the text before this release. The slot is emptied before the
    // message box opens, because the box runs its own message loop, and a call arriving meanwhile
    // would report the same map again.
    Replace(m_bumpMap, nullptr);
    MessageBoxA(nullptr, text.c_str(), "Invalid Bumpmap!", MB_ICONEXCLAMATION | MB_SYSTEMMODAL);
    return false;
}

bool CBaseMaterial::HasEnvMap() const {
    return m_environmentMap && !m_environmentMap->IsNull() && !m_environmentMap->IsInvalid();
}

// Changes the slot for good: it then holds a reference to the null texture, so BindTexture0 has
// something to bind.
void CBaseMaterial::PurgeBadTexture(CZypTexture** slot) {
    if (!*slot || (*slot)->IsInvalid())
        Replace(*slot, LoadTexture(nullptr));
}

uint32_t CBaseMaterial::BindTexture0() {
    PurgeBadTexture(&m_textures[0]);
    m_textures[0]->Bind();
    return GetTextureTID();
}

uint32_t CBaseMaterial::GetTextureTID() const {
    return ZypTextureGetTID(m_textures[0]);
}

// --- Blending.

bool CBaseMaterial::IsAdditive() const {
    return m_sourceBlend == BlendSrcAlpha && m_destinationBlend == BlendOne;
}

bool CBaseMaterial::IsPunchThrough() const {
    return ZypIsBlendModePunchThrough(m_sourceBlend, m_destinationBlend);
}

void CBaseMaterial::SetBlendModes(ZyphraBlendModes source, ZyphraBlendModes destination) {
    m_sourceBlend = source;
    m_destinationBlend = destination;
}

void CBaseMaterial::SetBlendingMode() const {
    SetGUIBlendingMode();
    // Additive surfaces only add light, so they leave the depth buffer alone and don't hide what
    // is drawn behind them later.
    if (IsAdditive())
        Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
}

// The blend pair must be the one that SetBlendingMode saw. If it changed from additive in between,
// depth writing would stay off.
void CBaseMaterial::UnSetBlendingMode() const {
    UnSetGUIBlendingMode();
    if (IsAdditive())
        Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
}

void CBaseMaterial::SetGUIBlendingMode() const {
    D3DRender::SetBlendMode(m_sourceBlend, m_destinationBlend);
    if (IsPunchThrough())
        SetAlphaTest(PunchThroughReference);
}

void CBaseMaterial::UnSetGUIBlendingMode() const {
    // Only the alpha test goes back to the general threshold: an alphatest of 0.2 gives a
    // reference of 51. The blend pair stays on the device until the next material sets its own.
    SetAlphaTest(FloatToInt(255 * alphatest));
}

// --- The material of a node.

void CNodeMaterial::InitializeTextures() {
    // Comes first because it empties all six slots. That is why the bump map below can be assigned
    // without Replace, and the environment map finds texture 0 in place.
    InitializeTextures(m_textureNames[0], m_textureNames[1], m_textureNames[2], m_textureNames[3]);
    if (NamesTexture(m_textureNames[BumpMapName]))
        m_bumpMap = ZypTextureGet(m_textureNames[BumpMapName]);
    if (NamesTexture(m_textureNames[EnvironmentMapName]))
        LoadEnvironmentMap(m_textureNames[EnvironmentMapName]);
}

void CNodeMaterial::CopyDescription(const CNodeMaterial& other) {
    CopyValues(other);
    std::memmove(m_textureNames, other.m_textureNames, sizeof(m_textureNames));
    m_id = other.m_id;
}
