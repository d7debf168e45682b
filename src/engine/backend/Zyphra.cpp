/*
 * Gives the game plain functions over the engine. Most hand their work straight to D3DRender, the
 * texture code or CZypInternal. Two things are kept here: the textures whose release is delayed,
 * and the table of face materials. ZypIncrementGlobalFrameCounter drives the first, and each call
 * releases the textures that have waited longest. ZypSetFaceMaterials must fill the table before
 * ZypGetFaceMaterialFlag can answer true.
 */
#include "engine/backend/Zyphra.h"

#include "engine/backend/CZyphra.h"
#include "engine/backend/D3DRender.h"
#include "engine/textures/CZypTexture.h"
#include "platform/win32/runtime/Runtime.h"

#include <cstdarg>
#include <cstring>
#include <utility>
#include <vector>

namespace {

// One list collects the textures of this frame while the other waits for the next update. Each
// entry owns one reference.
std::vector<CZypTexture*> g_lstDelayFreeTextures[2];
int g_nDelayFreeTexturesThisFrame = 0;

// One row for each material, with its columns in the order of ZyphraFaceMaterialProperty.
std::vector<std::array<bool, FacePropertyCount>> g_rgbFaceMaterialsTable;

void ReleaseAll(std::vector<CZypTexture*>& textures) {
    // The list is emptied before the first release, so the loop runs over its own copy and no
    // released pointer stays behind in the list.
    for (CZypTexture* texture : std::exchange(textures, {}))
        ZypTextureRelease(texture);
}

} // namespace

CZyphra* NewCZyphra() {
    return CZypInternal::NewCZyphraInstance();
}

void DestroyCZyphra() {
    CZypInternal::DestroyCZyphraInstance();
}

void ZypInitExtensions() {
    D3DRender::InitExtensions();
}

// --- Each frame.

void ZypMakeCurrent() {
    constexpr float BytesPerKilobyte = 1024;
    MEMORYSTATUS status{};
    GlobalMemoryStatus(&status);
    memoryfree = static_cast<float>(status.dwAvailPhys) / BytesPerKilobyte;
    ZypTextureMakeCurrent();
}

void ZypIncrementGlobalFrameCounter() {
    ZypTextureUpdateCurrentFrame();
    ZypUpdateDelayFreedTextures();
}

// --- Delayed release.

void ZypAddTextureToDelayFree(CZypTexture* texture) {
    if (!texture)
        return;
    // The list takes its own reference, so the caller may give up theirs at once. A texture added
    // twice is held twice and released twice.
    ZypTextureAddRef(texture);
    g_lstDelayFreeTextures[g_nDelayFreeTexturesThisFrame].push_back(texture);
}

void ZypUpdateDelayFreedTextures() {
    // The lists are exchanged first, so the one released is the older. A texture added to list 0
    // survives the update that switches to list 1, and goes at the next, which switches back to 0.
    g_nDelayFreeTexturesThisFrame = 1 - g_nDelayFreeTexturesThisFrame;
    ReleaseAll(g_lstDelayFreeTextures[g_nDelayFreeTexturesThisFrame]);
}

void ZypDumpDelayFreedTexture(char const* name) {
    // The name may be the texture's own, so nothing is released before all have been compared.
    std::vector<CZypTexture*> named;
    for (std::vector<CZypTexture*>& textures : g_lstDelayFreeTextures) {
        // Matching entries of both lists, compared without regard to case, move to the local list
        // together with their references.
        std::erase_if(textures, [&](CZypTexture* texture) {
            const bool matches = _stricmp(texture->GetName(), name) == 0;
            if (matches)
                named.push_back(texture);
            return matches;
        });
    }
    ReleaseAll(named);
}

void ZypDumpAllDelayFreedTextures() {
    for (std::vector<CZypTexture*>& textures : g_lstDelayFreeTextures)
        ReleaseAll(textures);
}

// --- Screen effects.

void ZypEnableSpeedBlur() {
    D3DRender::EnableSpeedBlur();
}

void ZypDisableSpeedBlur() {
    D3DRender::m_bSpeedBlurEnabled = false;
}

void ZypSetSpeedBlurRatio(float ratio) {
    D3DRender::m_fAccumulationRatio = ratio;
}

void ZypEnableSaturation() {
    D3DRender::m_bSaturationEnabled = true;
}

void ZypDisableSaturation() {
    D3DRender::m_bSaturationEnabled = false;
}

void ZypSetSaturationParams(const Vector& color, float amount) {
    D3DRender::SetSaturationParams(color, amount);
}

void ZypSetSaturationParams(const Vector& color0, float amount0, const Vector& color1, float amount1) {
    D3DRender::SetSaturationParams(color0, amount0, color1, amount1);
}

void ZypGetSaturationParams(Vector* color, float* amount) {
    D3DRender::GetSaturationParams(color, amount);
}

void ZypEnableScanNoise() {
    D3DRender::m_bScanNoiseEnabled = true;
}

void ZypDisableScanNoise() {
    D3DRender::m_bScanNoiseEnabled = false;
}

void ZypEnableDepthOfField(bool enable) {
    D3DRender::cm_bDepthOfFieldEnabled = enable;
}

bool ZypIsDepthOfFieldEnabled() {
    return D3DRender::cm_bDepthOfFieldEnabled;
}

void ZypSetDepthOfField(float center, float width) {
    D3DRender::SetDepthOfField(center, width);
}

void ZypSetDepthOfFieldFuzzyness(int fuzzyness) {
    D3DRender::SetDepthOfFieldFuzzyness(fuzzyness);
}

void ZypSetGamma(float gamma) {
    D3DRender::SetGamma(gamma);
}

float ZypGetGamma() {
    return D3DRender::GetGamma();
}

// --- The materials of walk faces.

void ZypSetFaceMaterials(int count, int triggerMaterial, const bool* walkable, const bool* drivable,
                         const bool* trigger, const bool* flareBlock, const bool* spare) {
    // A new call replaces the whole table; a count of 0 leaves it empty.
    g_rgbFaceMaterialsTable.clear();
    for (int material = 0; material < count; material++) {
        const auto entry = [&](const bool* column, bool fallback) {
            return column ? column[material] : fallback;
        };
        // The order of these entries must follow the enumeration, whose values index the row.
        g_rgbFaceMaterialsTable.push_back({entry(walkable, true), entry(drivable, true), entry(trigger, true),
                                           entry(flareBlock, false), entry(spare, false)});
    }
    ZYP_FACEMATERIAL_TRIGGER = triggerMaterial;
}

// The range tests come before the lookup and stop it for a bad index. With an empty table the
// answer is false for every material.
bool ZypGetFaceMaterialFlag(int material, ZyphraFaceMaterialProperty property) {
    return material >= 0 && material < std::ssize(g_rgbFaceMaterialsTable) && property >= 0 &&
           property < FacePropertyCount && g_rgbFaceMaterialsTable[material][property];
}

// The trigger material keeps its last value.
void ZypFreeFaceMaterials() {
    g_rgbFaceMaterialsTable.clear();
}

// --- Texts.

char const* ZypGetVersionStringOfZypIOVersion(int version) {
    constexpr int FirstVersion = 3;
    constexpr char const* Names[] = {"KQ0027", "KQ0028", "KQ0029", "KQ0030", "KQ0031"};
    // Version 3 gives the first name and 7 the last. The lower bound is tested first, so the index
    // is never negative.
    const bool known = version >= FirstVersion && version - FirstVersion < std::ssize(Names);
    return known ? Names[version - FirstVersion] : "INVALID";
}

void safestrcpy(char* destination, char const* source, int size) {
    if (size < 1)
        return;
    // At most size - 1 characters are read, so a longer source needn't end within them.
    const size_t length = strnlen(source, size - 1);
    // The two texts may overlap. The rest is filled with zeros, so the destination must really
    // have size bytes: "abc" with size 8 gives three letters and five zeros.
    std::memmove(destination, source, length);
    std::memset(destination + length, 0, size - length);
}

int safesprintf(char* destination, int size, char const* format, ...) {
    if (size < 1)
        return 0;
    va_list arguments;
    va_start(arguments, format);
    const int result = _vsnprintf(destination, size, format, arguments);
    va_end(arguments);
    // _vsnprintf writes no zero when the text fills the buffer. With size 4, "abcd" returns 4 but
    // leaves "abc"; a longer text returns a negative number.
    destination[size - 1] = '\0';
    return result;
}
