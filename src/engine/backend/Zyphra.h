#pragma once

// What the game asks of the engine as a whole: its instance, the work of each frame, the switches of the
// screen effects, and the properties of the ground's materials. Main thread only.

#include "core/math/Vector.h"

#include <cstdint>

class CZyphra;
class CZypTexture;

// --- The instance. It is counted: the last DestroyCZyphra shuts the engine down.
CZyphra* NewCZyphra();
void DestroyCZyphra();
void ZypInitExtensions();

// --- Each frame.
// Builds the textures that are waiting. Called before drawing.
void ZypMakeCurrent();
void ZypIncrementGlobalFrameCounter();

// The physical memory that was available at the last ZypMakeCurrent, in KB.
inline float memoryfree = 0;

// --- Textures that draws of this frame may still use. Each is held until the second update from now.
void ZypAddTextureToDelayFree(CZypTexture* texture);
void ZypUpdateDelayFreedTextures();
void ZypDumpDelayFreedTexture(char const* name);
void ZypDumpAllDelayFreedTextures();

// --- Screen effects.
void ZypEnableSpeedBlur();
void ZypDisableSpeedBlur();
void ZypSetSpeedBlurRatio(float ratio);
void ZypEnableSaturation();
void ZypDisableSaturation();
void ZypSetSaturationParams(const Vector& color, float amount);
void ZypSetSaturationParams(const Vector& color0, float amount0, const Vector& color1, float amount1);
void ZypGetSaturationParams(Vector* color, float* amount);
void ZypEnableScanNoise();
void ZypDisableScanNoise();
void ZypEnableDepthOfField(bool enable);
bool ZypIsDepthOfFieldEnabled();
void ZypSetDepthOfField(float center, float width);
void ZypSetDepthOfFieldFuzzyness(int fuzzyness);
void ZypSetGamma(float gamma);
float ZypGetGamma();
inline void ZypPersistDisplay() {}

// --- The materials of walk faces, which hit tests can require or exclude.
enum ZyphraFaceMaterialProperty : int32_t {
    FaceWalkable = 0,
    FaceDrivable = 1,
    FaceTrigger = 2,
    FaceBlocksFlares = 3,
    FaceSpare = 4,
    FacePropertyCount = 5,
};

// Each array has one entry for each material. A null one means true for the first three, else false.
void ZypSetFaceMaterials(int count, int triggerMaterial, const bool* walkable, const bool* drivable,
                         const bool* trigger, const bool* flareBlock, const bool* spare);
// False for a material that isn't in the table.
bool ZypGetFaceMaterialFlag(int material, ZyphraFaceMaterialProperty property);
void ZypFreeFaceMaterials();

// The material that trigger parts report in hit tests.
inline constexpr int32_t NoTriggerMaterial = 0x40000000;
inline int32_t ZYP_FACEMATERIAL_TRIGGER = NoTriggerMaterial;

// --- Whether objects choose a level of detail.
inline bool g_bZypGobLODEnabled = true;
inline void ZypSetGobLODEnabled(bool enabled) {
    g_bZypGobLODEnabled = enabled;
}
inline bool ZypGetGobLODEnabled() {
    return g_bZypGobLODEnabled;
}

// The name of a version of the binary model format, or "INVALID".
char const* ZypGetVersionStringOfZypIOVersion(int version);

// Both always end the text with a zero, and do nothing for a size below 1.
void safestrcpy(char* destination, char const* source, int size);
int safesprintf(char* destination, int size, char const* format, ...) __attribute__((format(printf, 3, 4)));

// Room in every object for whoever finds its paths. The engine doesn't read it.
class CZypPathInfo {
public:
    virtual ~CZypPathInfo() = default;

    int32_t m_nPathId = 0;
    void* m_pPathData = nullptr;
};
