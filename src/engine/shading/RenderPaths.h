#pragma once

// Render paths: each draws one mesh part with the shading that its material names.
//
// The caller has set up the part's transform and called its Mat(); for a skin it has loaded the bones and
// switched vertex programs on. A path binds its program, constants and pixel effect, draws through RenderBase
// and takes its settings back. sample/shaders/README.md tells what each path does with a material.

#include <cstdint>

class PartTriMesh;

// The values of a material's RenderPathID that draw.
namespace RenderPath {
enum : int32_t {
    None = 0,
    FlatDecal = 1,
    EnvironmentMapped = 7,
    LightMapped = 8,
    OverlayLightMapped = 9,
    IrradianceSphereMapped = 10,
    IrradianceSphereMappedLight = 11,
    Glaze = 12,
    GlazeLightMapped = 13,
    Fabric = 14,
    FabricLightMapped = 15,
    FresnelLightMapped = 16,
    FlatRimLight = 17,
    FlatRimLightTintMask = 18,
    BumpedIrradiance = 19,
};
} // namespace RenderPath

// What the scene remembers of the program that the last path bound.
namespace VertexProgramKind {
enum : int32_t { None = 0, Static = 1, Skinned = 2 };
} // namespace VertexProgramKind

void RenderFlatDecal(PartTriMesh* part);
void RenderFlatNonTextured(PartTriMesh* part);
void RenderEnvironmentMapped(PartTriMesh* part, bool environmentOnly);
void RenderLightMapped(PartTriMesh* part);
void RenderOverlayLightMapped(PartTriMesh* part);
void RenderFabric(PartTriMesh* part);
void RenderFabricLightMapped(PartTriMesh* part);
void RenderFresnelLightMapped(PartTriMesh* part);
void RenderFlatRimLight(PartTriMesh* part);
void RenderFlatRimLightTintMask(PartTriMesh* part);
void RenderBumpedIrradiance(PartTriMesh* part);
void RenderBumpedDecal(PartTriMesh* part);

// The flags of these have no effect.
void RenderIrradianceSphereMapped(PartTriMesh* part, bool);
void RenderIrradianceSphereMappedLight(PartTriMesh* part, bool);
void RenderGlazeEnv(PartTriMesh* part, bool);
void RenderGlaze(PartTriMesh* part, bool);
void RenderGlazeLightMappedEnvPass(PartTriMesh* part, bool);
void RenderGlazeLightMapped(PartTriMesh* part, bool);

// Both passes of a glaze with the states around and between them, for meshes and skins alike. The
// light-mapped one switches rim lighting off itself.
void RenderGlazeSequence(PartTriMesh* part);
void RenderGlazeLightMappedSequence(PartTriMesh* part);
