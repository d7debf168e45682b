/*
 * Holds the steps that drawing code shares: clearing the statistics, putting a part's pose and
 * scale on the matrix stack, switching face culling and choosing a draw function by render path.
 * The matrix and culling helpers change global device state, so their order and lifetime matter to
 * whatever is drawn next.
 */
#include "engine/objects/PartDrawing.h"

#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/objects/Part.h"
#include "engine/scene/LightManager.h"
#include "engine/shading/RenderPaths.h"

void countreset() {
    countbinds = countgobs = countfaces = countparts = counttrans = 0;
}

void ScaleCurrentMatrix(float scale) {
    if (scale == 1)
        return;
    if (ID3DXMatrixStack* stack = D3DRender::CurrentMatrixStack())
        stack->ScaleLocal(scale, scale, scale);
}

// The pose goes on first and the scale after it, in local space, so the scale doesn't stretch
// m_position. A PartGob skips its pose but still applies its scale.
void Part::TransformModelviewMatrix() {
    if (!AsPartGob())
        D3DRender::Transform(m_position, m_orientation);
    ScaleCurrentMatrix(m_scale);
}

ScopedSidedness::ScopedSidedness(const CBaseMaterial* material)
    : m_doubleSided(material && material->DoubleSided) {
    // The flag is kept in the object, so the destructor undoes exactly what was done here even if
    // the material changes meanwhile.
    if (m_doubleSided)
        Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
}

ScopedSidedness::~ScopedSidedness() {
    // Culling returns to this fixed mode and not to the one found before, so code around a scope
    // must expect D3DCULL_CW afterwards.
    if (m_doubleSided)
        Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
}

void DrawThroughPath(PartTriMesh* mesh, int32_t path) {
    struct Entry {
        int32_t path;
        void (*draw)(PartTriMesh*);
        bool rimLit; // light-mapped meshes get no rim light
    };
    // The lambdas fill in the second argument of functions that don't fit the one-argument
    // pointer.
    static constexpr Entry Paths[] = {
        {RenderPath::FlatDecal, RenderFlatDecal, true},
        {RenderPath::EnvironmentMapped, [](PartTriMesh* m) { RenderEnvironmentMapped(m, false); }, true},
        {RenderPath::LightMapped, RenderLightMapped, false},
        {RenderPath::OverlayLightMapped, RenderOverlayLightMapped, false},
        {RenderPath::IrradianceSphereMapped, [](PartTriMesh* m) { RenderIrradianceSphereMapped(m, false); },
         true},
        {RenderPath::IrradianceSphereMappedLight,
         [](PartTriMesh* m) { RenderIrradianceSphereMappedLight(m, false); }, false},
        {RenderPath::Glaze, RenderGlazeSequence, true},
        {RenderPath::GlazeLightMapped, RenderGlazeLightMappedSequence, false},
        {RenderPath::Fabric, RenderFabric, true},
        {RenderPath::FabricLightMapped, RenderFabricLightMapped, false},
        {RenderPath::FresnelLightMapped, RenderFresnelLightMapped, false},
        {RenderPath::FlatRimLight, RenderFlatRimLight, true},
        {RenderPath::FlatRimLightTintMask, RenderFlatRimLightTintMask, true},
        {RenderPath::BumpedIrradiance, RenderBumpedIrradiance, true},
    };

    const Entry* entry = std::ranges::find(Paths, path, &Entry::path);
    if (entry == std::end(Paths))
        return;
    // The switch can be turned off here but not on: with a value of 1, a light-mapped path draws
    // with 0 and a fabric path with 1. The old value is put back after the draw, so later meshes
    // aren't affected.
    const int rimLighting = std::exchange(enablerimlighting, entry->rimLit ? enablerimlighting : 0);
    entry->draw(mesh);
    enablerimlighting = rimLighting;
}
