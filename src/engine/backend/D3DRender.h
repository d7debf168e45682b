#pragma once

// The engine's Direct3D back end, through which everything draws. All members are static.
//
// InitRenderSystem comes first; whatever draws also needs a device. A reset of the device keeps textures,
// pools and their ids. Matrices act on row vectors, and operations act on the stack of the current matrix
// mode. "Cached" states go through Dx9State. Main thread only.

#include "core/base/List.h"
#include "core/math/Quaternion.h"
#include "direct3d/d3d9.h"
#include "engine/backend/Dx9State.h"
#include "engine/backend/ImmRender.h"
#include "engine/backend/PixelShaderHandles.h"
#include "engine/backend/RenderVertices.h"
#include "engine/backend/TranslationTables.h"
#include "engine/backend/ZyphraEnums.h"

#include <array>
#include <memory>

class CBaseMaterial;
class CZypTexture;
class MdlNodeTriMesh;
class VertexProgramManager;
struct ID3DXMatrixStack;
struct TextureInfo;
enum class PixelEffect : int;

// The device objects of one vertex program.
struct ZyphraShaderObject {
    ZyphraShaderObject() = default;
    ZyphraShaderObject(const ZyphraShaderObject&) = delete;
    ZyphraShaderObject& operator=(const ZyphraShaderObject&) = delete;
    ~ZyphraShaderObject();

    IDirect3DVertexDeclaration9* declaration = nullptr;
    IDirect3DVertexShader9* shader = nullptr;
};

// The output value for each input value of one colour channel.
using BrightenCurve = std::array<uint8_t, 256>;

class D3DRender : public PixelShaderHandles {
public:
    // --- The life cycle.
    static void InitRenderSystem();
    static void SetD3DDevice(IDirect3DDevice9* device);
    static void InitRenderSystemForDevice();
    static void ShutdownForDevice();
    static void InitExtensions();
    // Does nothing for 0.
    static void Shutdown(int flag);
    // Pairs of these may nest; the outermost pair releases and remakes the pools' device buffers.
    static void BackUpGraphics();
    static void RestoreGraphics();
    static void SetMultiSampleType(D3DMULTISAMPLE_TYPE type) { cm_nMultiSampleType = type; }

    static inline IDirect3D9* cm_lpd3d = nullptr;
    static inline IDirect3DDevice9* cm_lpd3dDevice = nullptr;
    static inline D3DCAPS9 cm_deviceCaps{};
    static inline D3DMULTISAMPLE_TYPE cm_nMultiSampleType = D3DMULTISAMPLE_NONE;
    static inline bool hasShutdown = false;

    // --- The frame. BeginScene does nothing while the device is lost.
    static void BeginScene();
    static void EndScene(int = 0);
    static void SwapBuffers(HDC = nullptr);
    // Also becomes the only entry of the viewport stack.
    static void SetViewPort(int x, int y, int width, int height);
    static void OnViewportChanged() {}

    static inline bool bInD3dScene = false;
    static inline D3DVIEWPORT9 cm_D3DViewPort{};
    static inline List<D3DVIEWPORT9> cm_listViewPortStack;
    static inline float cm_pfClearColor[4] = {};
    static inline DWORD cm_dwClearStencil = 0;

    // --- Matrices. An operation acts on a vertex before those that are on the stack already.
    // Null for a mode that has no stack.
    static ID3DXMatrixStack* CurrentMatrixStack();
    static void PushCurrentMatrix();
    static void PopCurrentMatrix();
    // On the view stack the identity is scaled by the viewport shifts.
    static void LoadIdentity();
    // These four leave the projection stack alone. The angle is in radians, counter-clockwise.
    static void Transform(const Vector& position, const Quaternion& orientation);
    static void Translate(const Vector& offset);
    static void Rotate(const Vector& axis, float angle);
    static void Scale(float x, float y, float z);
    // The field of view is vertical and in degrees.
    static void SetPerspectiveTransform(double fov, double aspect, double nearest, double farthest);
    static void SetOrthoTransform(double left, double right, double bottom, double top, double nearest,
                                  double farthest);
    // Leaves the view as the current matrix mode.
    static void SetViewTransform(const Vector& position, const Quaternion& orientation);
    // Sends the top of one stack to the device.
    static void SetTransform(Zyphra::ZyphraTransStates mode);
    // Fills c0 to c3 with world-view-projection and c8 to c11 with world-view, both transposed.
    static void SetUpMatrixConstantsForShaders();
    static void SetInverseModelviewMatrix(int firstRegister);

    static inline ID3DXMatrixStack* cm_pWorldStack = nullptr;
    static inline ID3DXMatrixStack* cm_pViewStack = nullptr;
    static inline ID3DXMatrixStack* cm_pProjectionStack = nullptr;
    static inline ID3DXMatrixStack* cm_pTextureStack = nullptr;
    static inline DWORD cm_dwCurrentTransformState = Zyphra::TransformWorld;
    static inline float cm_fViewPortXShift = 1;
    static inline float cm_fViewPortYShift = 1;

    // --- States.
    // Cached. Switching texturing off clears the current stage.
    static void Enable(Zyphra::ZyphraEnableEnums capability, bool on = true);
    static void Disable(Zyphra::ZyphraEnableEnums capability) { Enable(capability, false); }
    // Unless this is the current pair already: switches blending on and sets both factors, cached.
    static void SetBlendMode(Zyphra::ZyphraBlendModes source, Zyphra::ZyphraBlendModes destination);
    // Sets those of the three operations that differ from the ones last set, cached.
    static void SetStencilOperations(D3DSTENCILOP fail, D3DSTENCILOP depthFail, D3DSTENCILOP pass);
    static void SetColor4f(float red, float green, float blue, float alpha);
    static void SetColorv(const float* color);
    static void SetFogMode(Zyphra::ZyphraFogModes mode);
    static void SetFogModef(Zyphra::ZyphraEnableEnums state, float value);
    static void SetFogModev(Zyphra::ZyphraEnableEnums state, const Vector& color);
    static void EnableClientState(Zyphra::ZyphraClientStates kind);
    static void DisableClientState(Zyphra::ZyphraClientStates kind);
    // Culls clockwise faces, and takes alpha and colours from texture and material. Cached.
    static void SetBaseStates();
    static void PushAttrib(unsigned);
    static void PopAttrib();

    static constexpr int32_t NoBlendMode = -1;
    static inline int32_t nCurrentSrcBlendMode = NoBlendMode;
    static inline int32_t nCurrentDstBlendMode = NoBlendMode;
    static inline DWORD cm_eStencilFailState = D3DSTENCILOP_KEEP;
    static inline DWORD cm_eStencilZFailState = D3DSTENCILOP_KEEP;
    static inline DWORD cm_eStencilPassState = D3DSTENCILOP_KEEP;
    static inline D3DCOLORVALUE cm_matDiffuseColor{};
    static inline uint16_t cm_nRenderBits = 0;

    // --- Texture stages.
    static constexpr uint32_t TextureStageCount = 4;
    // Sets a sampler state of the current stage, cached.
    static void SetTextureParameteri(Zyphra::ZyphraTexParamTargets target, Zyphra::ZyphraTexParamModes mode,
                                     int = 0);
    static void SetMipMapLODBias(int stage, float bias);
    static void SetTextureCoordGenerationState(Zyphra::ZyphraTexCoordMappingModes) {}
    // Only records the id; the device isn't told.
    static void SetCurrentStageTID(uint32_t stage, uint32_t tid);
    static uint32_t GetCurrentTID();
    // Takes the texture off a stage and records that none is bound.
    static void ClearStage(uint32_t stage);

    static inline uint32_t cm_uiCurrentStage = 0;
    static inline uint32_t cm_nD3DCurrentTID[TextureStageCount] = {};

    // --- Buffer pools; BufferPools.h has their rules. Usage and format are flags of ZyphraEnums.h.
    static uint32_t RequestPool(Zyphra::ZyphraBufferRequestType type, uint32_t size, uint32_t usage,
                                uint32_t format, uint32_t* id);
    static void* LockPool(uint32_t id, uint32_t offset, uint32_t size, uint32_t flags);
    static void UnlockPool(uint32_t id);
    static IDirect3DResource9* GetPool(uint32_t id);
    static void DeletePool(uint32_t id);
    static bool ResizePool(uint32_t id, uint32_t size);
    static void ShutdownPool();

    // --- Vertex streams.
    static void SetInterleavedBuffer(uint32_t stride, int, uint32_t pool, int, const MdlNodeTriMesh*,
                                     uint32_t offset, uint32_t stream);
    // These three unlock the pool and bind it as stream 0, stream 1, and stream 3 plus the current stage.
    static void SetVertexBuffer(uint32_t stride, uint32_t, uint32_t pool, int);
    static void SetNormalBuffer(uint32_t stride, uint32_t, uint32_t pool, int);
    static void SetTexCoordBuffer(uint32_t stride, uint32_t, uint32_t pool, int);
    static void RestoreVertexBuffer(uint32_t pool);
    // Binds indices that draw at least this many quads as two triangles each.
    static void SetQuadIndexBuffer(int quads);
    // The memory of lpVbSkin, grown to this many vertices if need be. Null when there is none.
    static void* BeginSoftwareSkinning(uint32_t vertices = 0);
    static void EndSoftwareSkinning();

    static constexpr uint32_t SharedBufferVertices = 2048;
    static constexpr uint32_t SkinVertexSize = 24;
    static inline IDirect3DVertexBuffer9* lpVbVTC = nullptr;
    static inline IDirect3DVertexBuffer9* lpVbVT = nullptr;
    static inline IDirect3DVertexBuffer9* lpVbSkin = nullptr;
    static inline int32_t cm_nLastUsedVertexBuffer = -1;

    // --- Drawing. Counts are in vertices or indices.
    // Draws only while vertex programs are switched on and one is bound.
    static void DrawElements(Zyphra::ZyphraPrimitiveTypes type, uint32_t count, uint32_t startIndex,
                             uint32_t indexPool);
    static void RenderObjectsV(Zyphra::ZyphraPrimitiveTypes type, uint32_t pool, int count, int start);
    static void RenderObjectsVC(Zyphra::ZyphraPrimitiveTypes type, uint32_t pool, int count);
    // Both draw at most MostQuadVertices.
    static constexpr int MostQuadVertices = 60000;
    static void RenderObjectsVTCQuad(uint32_t pool, int count);
    static void RenderObjectsVTCQuadUP(const RenderVertexVTC* vertices, int count);
    static void DrawLightmappedGrass(uint32_t positionPool, uint32_t texturePool, int stride, int quads);
    // Untextured, in the current colour.
    static void DrawFromVerts(Zyphra::ZyphraPrimitiveTypes type, const List<Vector>& points);
    // Draws quads whose positions are fractions of the current GUI viewport, from its lower left corner. They
    // are RenderVertexVTC, or else RenderVertexVT in `color`. The last picture that isn't null is shown.
    static void DrawGuiElement(bool colored, const void* vertices, int count, CBaseMaterial* material,
                               CZypTexture* texture, uint32_t color, IDirect3DTexture9* deviceTexture);
    // Shapes for debugging, in world coordinates.
    static void DrawCylinder(float radius, const Vector& from, const Vector& to, const Vector& color,
                             Zyphra::ZyphraFillModes fill);
    static void DrawSphere(float radius, const Vector& centre, const Vector& color,
                           Zyphra::ZyphraFillModes fill);

    // --- Immediate mode. The vertex format, such as Zyphra::VertexFormatVTC, selects program and renderer.
    static void EnableStandardVertexShader(uint32_t format);
    static void BeginImmediatePrimitive(Zyphra::ZyphraPrimitiveTypes type);
    static void SetVertexData2f(Zyphra::ZyphraStreamMode mode, float u, float v);
    static void SetVertexData4f(Zyphra::ZyphraStreamMode mode, float x, float y, float z, float w);
    static void EndImmediatePrimitive(uint32_t count = ImmRender::AllVertices);

    static inline ImmRenderVT m_irVT;
    static inline ImmRenderVTC m_irVTC;
    static inline ImmRenderVT2 m_irVT2;
    static inline ImmRenderVT3 m_irVT3;
    static inline ImmRenderVT4 m_irVT4;
    static inline ImmRender* m_pImmRender = nullptr;

    // --- The slots of vertex programs. Slot 0 means no program. The loaders give 1 on success.
    static int LoadByteCodeProgramNV(uint32_t slot, const void* byteCode, int,
                                     const D3DVERTEXELEMENT9* elements);
    static int LoadProgramNV(uint32_t slot, int length, const unsigned char* text,
                             const D3DVERTEXELEMENT9* elements);
    static bool IsProgramNV(uint32_t slot);
    static void DeleteProgramsNV(uint32_t count, const uint32_t* slots);
    static void BindVertexProgram(int slot);

    static inline List<ZyphraShaderObject*> cm_listShaderObjects; // Owned.
    static inline int32_t cm_bProgramLoaded = 0;
    static inline bool cm_bEnabledVertexProgram = false;
    static VertexProgramManager cm_VertexProgramManager;

    // --- The targets and lookup textures of the screen effects.
    static void AllocateClassTextures(bool = false);
    static void DestroyClassTextures();
    // In AliasingDoubleWidth the frame-buffer target is twice as wide as the screen.
    static constexpr int AliasingDoubleWidth = 2;
    static void ResetAntiAliasingFrameBuffer(int mode);
    static bool GetFrameBufferTexturesLoaded() { return cm_FrameBufTargetTexture != nullptr; }
    static void SetFrameBufferTexturesLoaded(bool loaded);

    static inline IDirect3DTexture9* cm_FrameBufTargetTexture = nullptr;
    static inline IDirect3DTexture9* cm_LowResFrameBufTargetTexture = nullptr;
    static inline IDirect3DSurface9* cm_TextureDepthBuffer = nullptr;
    static inline IDirect3DTexture9* cm_PFRedTextureF = nullptr;
    static inline IDirect3DTexture9* cm_PFGreenTextureF = nullptr;
    static inline IDirect3DTexture9* cm_PFBlueTextureF = nullptr;
    static inline IDirect3DTexture9* cm_PFRenderTarget[4] = {};
    static inline int32_t cm_nAliasingMode = 0;
    static inline int32_t cm_nResetAliasingMode = 1;

    // --- The brighten curves, 256 bytes each, and the gamma ramp.
    static void InitBrightenCurves(bool reset);
    static void SetBrightenCurves(const uint8_t* red, const uint8_t* green, const uint8_t* blue,
                                  float fadeSeconds);
    static void ShutdownBrightenCurves();
    // Sets the device's ramp to the curves raised to cm_fGamma.
    static void SetGammaRamp(const BrightenCurve& red, const BrightenCurve& green, const BrightenCurve& blue);

    static inline BrightenCurve cm_rgRedBrightenCurve, cm_rgGreenBrightenCurve, cm_rgBlueBrightenCurve;
    static inline std::unique_ptr<BrightenCurve> cm_pRedBrightenCurveOld, cm_pGreenBrightenCurveOld,
        cm_pBlueBrightenCurveOld;
    static inline std::unique_ptr<BrightenCurve> cm_pInverseRedBrightenCurve, cm_pInverseGreenBrightenCurve,
        cm_pInverseBlueBrightenCurve;
    static inline IDirect3DTexture9* cm_pBrightenRedTexture = nullptr;
    static inline IDirect3DTexture9* cm_pBrightenGreenTexture = nullptr;
    static inline IDirect3DTexture9* cm_pBrightenBlueTexture = nullptr;
    static inline float cm_fBrightenFadeTime = 1;
    static inline float cm_fBrightenFadeTimeLeft = 0;
    static inline bool cm_bBrightenUseGamma = false;
    static inline float cm_fGamma = 1;

    // --- Device textures, by texture id (TID). The creation functions fill the slot that was bound last.
    static void BindTexture(Zyphra::ZyphraEnableEnums target, uint32_t tid);
    static void CreateTexture(CZypTexture* texture, bool reuse, int cell, bool linear);
    static void CreateProcessedTexture(CZypTexture* texture, bool, int cell, bool linear);
    static void CreateCubeTexture(CZypTexture* texture, bool, int);
    static void CreateProcessedCubeTexture(CZypTexture* texture, bool, int);
    static void Create3DTexture(CZypTexture* texture, bool reuse, int cell);
    static void CreateProcessed3DTexture(CZypTexture* texture, bool, int cell);
    static void CopyTextureToTextureMemory(const void* source, D3DLOCKED_RECT* locked, int width, int height,
                                           Zyphra::ZyphraTextureFormats format);
    static void InitializeTextureInfo(TextureInfo* info, const CZypTexture* texture, bool clamp,
                                      Zyphra::ZyphraTexParamTargets);
    static void MakeNormalizationCubeMap(int edge);
    // Writes "TexSave\<name>.dds", for debugging. 1 on success.
    static int SaveTextureToFile(CZypTexture* texture);
    // The lowest free TID. It stays taken until it is released, which also takes its texture off all stages.
    static uint32_t TakeTextureSlot();
    static void ReleaseTextureSlot(uint32_t tid);

    static inline List<IDirect3DBaseTexture9*> cm_listTextureList; // Each entry holds a reference.
    static inline List<TextureInfo*> cm_listTextureInfo;           // Owned.
    static inline int32_t cm_nCurrentProcessingTextureIndex = 0;
    static inline IDirect3DBaseTexture9* cm_pCurrentProcessingTexture = nullptr;
    static inline TextureInfo* cm_pCurrentProcessingTextureInfo = nullptr;

    // --- Pixel shaders and pixel effects.
    static int LoadPixelShaders();
    static void ReleasePixelShaders();
    static void EnablePixelShaders(PixelEffect effect, bool enable, CZypTexture* t1 = nullptr,
                                   CZypTexture* t2 = nullptr, CZypTexture* t3 = nullptr,
                                   CZypTexture* t4 = nullptr);

    // --- Screen effects.
    static void BeginFrameBufferModifications() {}
    static void FrameBufferModifications(uint32_t flags);
    static void EndFrameBufferModifications();
    static void EnableSpeedBlur();
    static void SetPixelFlareThreshhold(float red, float green, float blue, float gain);
    static void GetPixelFlareThreshhold(float* red, float* green, float* blue, float* gain);
    static void SetGamma(float gamma);
    static float GetGamma() { return cm_fGamma; }
    static void SetSaturationParams(const Vector& color, float amount);
    static void SetSaturationParams(const Vector& color0, float amount0, const Vector& color1, float amount1);
    static void GetSaturationParams(Vector* color, float* amount);
    static void SetDepthOfField(float center, float width);
    static void SetDepthOfFieldFuzzyness(int fuzzyness);
    static void SetFilmNoiseTexture(CZypTexture* texture);
    static void SetShockDistortionTexture(CZypTexture* texture);
    static void SetAccumulationMaskTexture(CZypTexture* texture);

    static inline bool m_bSpeedBlurEnabled = false;
    static inline int32_t cm_bInitSpeedBlur = 1;
    static inline float m_fAccumulationRatio = 0.75f;
    static inline int32_t cm_bPixelFlareThreshholdDirty = 1;
    static inline float cm_fPixelFlareThreshhold[4] = {0.92f, 0.85f, 0.85f, 2.0f};
    static inline bool cm_bDepthOfFieldEnabled = false;
    static inline float cm_fDepthOfFieldFocusCenter = 5;
    static inline float cm_fDepthOfFieldFocusWidth = 1;
    static inline int32_t cm_nDepthOfFieldFuzzyness = 2;
    static inline bool m_bSaturationEnabled = false;
    static inline float m_fSaturation0 = 0;
    static inline float m_fSaturation1 = 0;
    static inline Vector m_vSaturation0Multiplier{1, 1, 1};
    static inline Vector m_vSaturation1Multiplier{1, 1, 1};
    static inline bool m_bScanNoiseEnabled = false;
    static inline bool cm_bEnableFlash = false;
    static inline CZypTexture* m_pFilmNoiseTexture = nullptr;
    static inline CZypTexture* m_pShockDistortionTexture = nullptr;
    static inline CZypTexture* m_pAccumulationMaskTexture = nullptr;
};

// How many primitives this many vertices make.
uint32_t GetPrimitiveCount(Zyphra::ZyphraPrimitiveTypes type, uint32_t vertices);

// Every device that the game runs on has these.
constexpr int ZypVertexProgramsAvailable() {
    return 1;
}
constexpr int ZypCubeMapAvailable() {
    return 1;
}
constexpr int ZypOnePassEnvMapAvailable() {
    return 1;
}
constexpr int ZypGetAvailableStencilBits() {
    return 8;
}

// While a camera draws a sphere for debugging: whether its caller asked for a solid one.
inline int32_t rendervolumesassolids = 0;

// The speed blur may run. The picture for a saved game is taken without it.
inline int32_t visualizepass6 = 1;
inline Vector distortionadd;

// For diagnostics: pushes minus pops, calls of Transform, and the nesting of BackUpGraphics.
inline int32_t depthInMatrixStack = 0;
inline int32_t counttrans = 0;
inline int32_t g_bBackUpGuard = 0;
