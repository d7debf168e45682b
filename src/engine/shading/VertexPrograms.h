#pragma once

// The engine's vertex programs, and the constant registers that they read.
//
// The manager is D3DRender::cm_VertexProgramManager. Its programs exist while a device is attached. Most are
// read from "shaderpc\\NAME.vso"; one whose file is missing binds nothing, so its meshes aren't drawn.
// Whoever binds a vertex shader by another road calls VertexProgram::SetCacheDirty afterwards.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/math/Vector.h"
#include "engine/backend/D3DRender.h"

class MdlNodeTriMesh;
struct D3DVERTEXELEMENT9;

// A name stands for the first register of a matrix or block. Passes that never meet share registers.
namespace VertexRegister {
enum : unsigned {
    ClipTransform = 0,
    InverseModelView = 4,
    RimColor = 6,
    RimPosition = 7,
    ModelView = 8,
    EnvironmentKind = 12, // x: 1 for a cube map, 0 for a sphere map.
    LightScale = 13,      // w: 1, or -1 while back faces are lit.
    ShadowExtrusion = 13, // (1, 0, offset from the caster, reach of the light)
    MeshParameters = 14,
    ShadowLight = 14, // In eye space.
    ColorLimits = 15,
    Numbers = 16,
    PathParameters = 17,
    FabricLight = 18,
    FabricLightSwitch = 19,
    BonesLow = 18,  // Rows 0 to 50 of the bone palette.
    BonesHigh = 96, // Rows 51 to 143.

    // The lights go downward from the first one: position, ambient, diffuse, a spare one, attenuation.
    FirstLight = 87,
    RegistersPerLight = 5,

    CameraPosition = 88,
    CameraRow3 = 89, // The rows lead from eye space to the world.
    CameraRow2 = 90,
    CameraRow1 = 91,
    CameraRow0 = 92,
    Emissive = 93,
    Diffuse = 94,
    Ambient = 95,
};
} // namespace VertexRegister

void SetVertexConstant(unsigned reg, float x, float y, float z, float w);
void SetVertexConstant(unsigned reg, const Vector& xyz, float w);
// Four floats for each register.
void SetVertexConstants(unsigned firstRegister, const float* values, unsigned registerCount);

class VertexProgram {
public:
    // The text may be null. The declaration is adjusted in place to the device's packed formats; both must
    // outlive the program.
    VertexProgram(const char* text, D3DVERTEXELEMENT9* declaration, const char* name, bool usesLights,
                  bool lightFlag, bool substitute);
    VertexProgram(const VertexProgram&) = delete;
    VertexProgram& operator=(const VertexProgram&) = delete;
    ~VertexProgram();

    void CreateDeviceShaderFromAscii();
    // Not 0 when the program has a shader afterwards.
    int CreateDeviceShaderFromAssembled(void* bytes, int length);
    void DestroyDeviceShader();

    // Binds the program, and loads the lights of the current scene when it uses them.
    void Enable();

    const std::string& GetName() const { return m_name; }
    bool IsCreated() const { return m_created; }
    bool IsSubstitute() const { return m_substitute; }

    static void EnableCache(bool allow);
    static void SetCacheDirty();
    static void EnableNullShader();

    static constexpr int GetMaxNumBonesPerSkin() { return 48; }
    // The first of the bone's three rows in the palette.
    static constexpr int GetStartingConstantForBone(int bone) {
        constexpr int last = 47;
        return bone < 0 ? 0 : 3 * (bone < last ? bone : last);
    }

    static inline bool cm_bAllowVertexProgramCaching = false;
    static inline VertexProgram* cm_pLastProg = nullptr;
    static constexpr bool cm_bScreenSpaceShaders = true;

private:
    const char* m_text;
    D3DVERTEXELEMENT9* m_declaration;
    unsigned m_handle = 0;
    int m_lightCount = 3;
    bool m_usesLights;
    bool m_lightFlag;
    bool m_created = false;
    bool m_substitute;
    std::string m_name;
};

// Binds no program.
void TrackMatrices();

// The components of a vertex for which a fixed-function substitute is asked.
namespace FixedFunctionFlag {
enum : unsigned {
    Color = 0x01,
    Normal = 0x02,
    Position = 0x10,
    Tex0 = 0x800,
    Tex1 = 0x1000,
    Tex2 = 0x2000,
    Tex3 = 0x4000,
    Tex4 = 0x8000,
};
} // namespace FixedFunctionFlag

// The programs by name. All are null without a device.
struct NamedVertexPrograms {
    VertexProgram* SkinTexVP = nullptr;
    VertexProgram* SkinFabricVP = nullptr;
    VertexProgram* SkinFabricVertexAlphaVP = nullptr;
    VertexProgram* SkinGlazeVP = nullptr;
    VertexProgram* SkinGlazeEnvVP = nullptr;
    VertexProgram* SkinLightMapGlazeVP = nullptr;
    VertexProgram* SkinLightMapGlazeEnvVP = nullptr;
    VertexProgram* SkinBumpedDecalVP = nullptr;
    VertexProgram* SkinBumpedIrradianceVP = nullptr;
    VertexProgram* SkinRimLitVP = nullptr;
    VertexProgram* SkinIrradianceSphereVP = nullptr;
    VertexProgram* SkinIrradianceVertexAlphaVP = nullptr;
    VertexProgram* SkinLightMapIrradianceSphereVP = nullptr;
    VertexProgram* SkinFlatNonTexturedVP = nullptr;
    VertexProgram* SkinFlatDecalVP = nullptr;
    VertexProgram* LightMappedVP = nullptr;
    VertexProgram* VertexColorVP = nullptr;
    VertexProgram* LightMapFabricVP = nullptr;
    VertexProgram* VertexColorFabricVP = nullptr;
    VertexProgram* LightMapFresnelVP = nullptr;
    VertexProgram* VertexColorFresnelVP = nullptr;
    VertexProgram* LightMapGlazeEnvVP_TOVAN = nullptr;
    VertexProgram* VertexColorGlazeEnvVP_TOVAN = nullptr;
    VertexProgram* LightMapGlazeVP = nullptr;
    VertexProgram* VertexColorGlazeVP = nullptr;
    VertexProgram* LightMapIrradianceSphereVP = nullptr;
    VertexProgram* VertexColorIrradianceSphereVP = nullptr;
    VertexProgram* LightMapOverlayVP = nullptr;
    VertexProgram* VertexColorOverlayVP = nullptr;
    VertexProgram* FabricVP = nullptr;
    VertexProgram* FabricVertexALphaVP = nullptr;
    VertexProgram* ClothFabricVP = nullptr;
    VertexProgram* ClothFabricVertexAlphaVP = nullptr;
    VertexProgram* GlazeVP_TOVAN = nullptr;
    VertexProgram* GlazeEnvVP = nullptr;
    VertexProgram* BumpedDecalVP = nullptr;
    VertexProgram* BumpedIrradianceVP = nullptr;
    VertexProgram* RimLitVP = nullptr;
    VertexProgram* IrradianceSphereVP = nullptr;
    VertexProgram* IrradianceVertexAlphaVP = nullptr;
    VertexProgram* ShadowVariantVP = nullptr;
    VertexProgram* ShadowGPUVariantVP = nullptr;
    VertexProgram* ShadowSkinVariantVP = nullptr;
    VertexProgram* OceanPlaneVP = nullptr;
    VertexProgram* OceanPlane2PassVP = nullptr;
    VertexProgram* LightmapGrassVP = nullptr;
    VertexProgram* FFVP = nullptr;
    VertexProgram* FFTex1VP = nullptr;
    VertexProgram* FFTex2VP = nullptr;
    VertexProgram* FFTex3VP = nullptr;
    VertexProgram* FFTex4VP = nullptr;
    VertexProgram* FFDiffuseVP = nullptr;
    VertexProgram* FFDiffuseTex1VP = nullptr;
    VertexProgram* FFDiffuseTex2VP = nullptr;
    VertexProgram* FFDiffuseTex3VP = nullptr;
    VertexProgram* FFDiffuseTex4VP = nullptr;
    VertexProgram* FFLitVP = nullptr;
    VertexProgram* HeatDistortionVP = nullptr;
    VertexProgram* FFTex4VPass = nullptr;
    VertexProgram* NonRimLitVP = nullptr;
    VertexProgram* VertexColorOverlayTex1VP = nullptr;
    VertexProgram* IrradianceNoTexVP = nullptr;
    VertexProgram* XformedLitTex0VP = nullptr;
};

class VertexProgramManager : public NamedVertexPrograms {
public:
    void Initialize();
    void DestroyShaders();

    // The substitute for a simple vertex format, or null.
    VertexProgram* GetFixedFunctionShader(const MdlNodeTriMesh* mesh) const;
    VertexProgram* GetFixedFunctionShader(unsigned flags, bool allowLit) const;
    // The colour of the substitutes whose vertices have none.
    static void SetFFDiffuseColor(float r, float g, float b, float a);

    const std::vector<std::unique_ptr<VertexProgram>>& GetPrograms() const { return m_programs; }

private:
    std::vector<std::unique_ptr<VertexProgram>> m_programs;
};

inline const VertexProgramManager& Programs = D3DRender::cm_VertexProgramManager;
