/*
 * Holds one pointer for each pixel shader, shared by the whole program. The struct has no methods
 * and no data per object, so a class that derives from it gains the names without growing, and
 * code anywhere sees the same values. Nothing here creates or releases a shader: whoever fills a
 * pointer must also release the shader and clear the pointer.
 */
#pragma once

// The pixel shaders of the current device, which D3DRender inherits. One whose file is missing is null.

struct IDirect3DPixelShader9;

// These are plain COM pointers: copying one adds no reference, and overwriting one releases
// nothing. A shader belongs to the device that made it, so after a move to another adapter the old
// pointers can't be used with the new device.
struct PixelShaderHandles {
    // Being inline, each member has a single definition even though many source files may include
    // this header. Null is a constant initial value, so it is in place before any constructor of a
    // global object runs.
    static inline IDirect3DPixelShader9* cm_hPassv0PixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPassv1PixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst0PixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst1PixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst2PixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst3PixelShader = nullptr;
    // These four are separate from the four numbered pointers above, so code that picks by number
    // must also pick the right group.
    static inline IDirect3DPixelShader9* cm_hPasst0coordPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst1coordPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst2coordPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPasst3coordPixelShader = nullptr;
    // Direct3D 9 takes a null pixel shader as a request for the fixed-function pipeline, so
    // binding a pointer that is still null changes how the pixels are made instead of raising an
    // error.
    static inline IDirect3DPixelShader9* cm_hDecalPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hTintedDecalPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hTintedDecalAlphaTexPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hDecalRimLightTintMaskPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_h4DecalAlphaPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_h4DecalPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_h3DecalPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFogPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hEnvPixelShader = nullptr;
    // The endings of the names vary from here on. To find every handle, search for the type, not
    // for a suffix.
    static inline IDirect3DPixelShader9* cm_hBumpedDecalShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hBumpedIrradianceShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hBumpedDecalOnlyShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hIrradianceSphereMapShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hIrradianceVertexAlphaShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hIrradianceSphereMapLightShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hIrradianceSphereMapColorShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hGlazeDecalRimlightShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hGlazeLightmapDecalShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hGlazeColorDecalShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hLightMapPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hDecalColorPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hDecalRimLightPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hLightMapOnlyPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hColorOnlyPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hBumpyShinyPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hBumpyShinyUnlitPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hBumpyShinyOceanPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hPerPixelFlareShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFilmNoiseShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hAccumulationShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hShockDistortionShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hSaturationShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hSingleSaturationShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hOverbrightenShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hBlurShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hOverlayLMPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hOverlayColorPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hRimLightOnlyPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFabricPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFabricLightPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFabricColorPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFresnelLightPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFresnelColorPixelShader = nullptr;
    static inline IDirect3DPixelShader9* cm_hFullScreenShadowShader = nullptr;
    // This name and the next end in a number, so a search for names ending in Shader passes over
    // both.
    static inline IDirect3DPixelShader9* cm_hDepthOfField64 = nullptr;
    static inline IDirect3DPixelShader9* cm_hDepthOfField256 = nullptr;
};
