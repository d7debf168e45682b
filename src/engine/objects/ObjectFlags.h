#pragma once

// The bits of an object's flag word, and the other small choices that callers of an object make by number.

#include <cstdint>

namespace ObjectFlag {
enum : uint32_t {
    ForceAnimate = 0x1,
    IgnoreHitCheck = 0x2,
    Distortion = 0x4,
    AlwaysRender = 0x8,
    InCutscene = 0x10,
    InDesignerCutscene = 0x20,
    SingleFrameAnimate = 0x8000,
    LODFading = 0x10000,
    NeedsPhysicalReset = 0x40000,
    InViewVolume = 0x80000,
    InConservativeViewVolume = 0x100000,
    BonesStale = 0x200000, // the next skin that is drawn gathers the bones again
    PosedByRun = 0x400000,
    ForceOneFrame = 0x800000,
    HasCollisionParts = 0x1000000,
    EmitsWind = 0x2000000,
    HasGeometry = 0x8000000,
    TreeChanged = 0x10000000,
    RimLightSet = 0x20000000,
    LooseBoxStale = 0x40000000, // posing sets it
    Transparent = 0x80000000,

    AtConstruction = LooseBoxStale | ForceOneFrame | InViewVolume | LODFading,
};
}

// How an attached object follows its part: wholly, with an offset, with a turn, or in position only.
namespace AttachKind {
enum : int { Plain = 0, Translate = 1, Rotate = 2, NoOrientation = 3 };
}

// What else an attached object takes from its carrier.
namespace AttachFlag {
enum : int { AnimationSpeeds = 0x1, ModAlpha = 0x2, All = AnimationSpeeds | ModAlpha };
}

// The first two take a vector, the others a float.
namespace MaterialProperty {
enum : int { Ambient = 0, DecalMultiplier = 1, CubeMultiplier = 2, BumpCoordMultiplier = 3, Fresnel = 4 };
}

enum class ShadowMode : int16_t { Off = 0, Full = 1, Half = 2 };
