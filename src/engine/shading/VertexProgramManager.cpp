/*
 * Creates the engine's vertex programs from a table and picks substitutes for simple vertex
 * formats. Initialize turns each row into a VertexProgram that m_programs owns, points the row's
 * named member at it, and has it built from text or from a file. The named members own nothing, so
 * DestroyShaders resets them together with the list; it must run before Initialize can build a new
 * set. The lookups choose among those members and return null for a format that no substitute
 * fits.
 */
#include "direct3d/shaders/ShaderTranslation.h"
#include "engine/backend/RenderSystem.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/shading/BuiltInPrograms.h"
#include "engine/shading/ShaderFiles.h"
#include "engine/shading/VertexDeclarations.h"
#include "engine/shading/VertexPrograms.h"
#include "platform/win32/windows.h"

namespace {

using namespace VertexDeclarations;

// Bits that Initialize splits into the constructor's three bools. LightFlag matters only beside
// Lights, because VertexProgram::Enable passes it on only when the program uses lights.
enum ProgramTraits : unsigned { Unlit = 0, Lights = 1, LightFlag = 2, Substitute = 4 };

// The member pointer names a field without needing a manager object, so the table can be constant;
// Initialize applies it to this. The declaration is a reference to the writable global, not a
// copy.
struct ProgramRow {
    const char* name;
    VertexProgram* NamedVertexPrograms::*member;
    VertexDeclarationElements& declaration;
    unsigned traits;
    const char* text = nullptr; // Null for a program that comes from a file.
};

// Makes the name and the member from one identifier, so they can't disagree: PROGRAM(FFVP) gives
// "FFVP" and &NamedVertexPrograms::FFVP. For a row without text the name also picks the file, so
// renaming a member changes what is read.
#define PROGRAM(name) #name, &NamedVertexPrograms::name
constexpr ProgramRow ProgramRows[] = {
    {PROGRAM(SkinTexVP), cSkinVP2TexDeclaration, Lights | LightFlag},
    {PROGRAM(SkinFabricVP), cSkinFabricVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinFabricVertexAlphaVP), cSkinFabricVertexAlphaVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinGlazeVP), cGlazeSkinVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinGlazeEnvVP), cGlazeSkinVPDeclaration, Lights},
    {PROGRAM(SkinLightMapGlazeVP), cGlazeSkinLightVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinLightMapGlazeEnvVP), cGlazeSkinLightVPDeclaration, Lights},
    {PROGRAM(SkinBumpedDecalVP), cSkinBumpedIrradianceVPDeclaration, Unlit},
    {PROGRAM(SkinBumpedIrradianceVP), cSkinBumpedIrradianceVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinRimLitVP), cSkinVP1TexDeclaration, Lights | LightFlag},
    {PROGRAM(SkinIrradianceSphereVP), cSkinSphereMapVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinIrradianceVertexAlphaVP), cSkinSphereMapVertexAlphaVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinLightMapIrradianceSphereVP), cSkinSphereMapLightVPDeclaration, Lights | LightFlag},
    {PROGRAM(SkinFlatNonTexturedVP), cSkinVP0TexDeclaration, Lights | LightFlag},
    {PROGRAM(SkinFlatDecalVP), cSkinVP1TexDeclaration, Lights | LightFlag},
    {PROGRAM(LightMappedVP), cStandardVP2Declaration, Lights},
    {PROGRAM(VertexColorVP), cStandardColorVPDeclaration, Lights},
    {PROGRAM(LightMapFabricVP), cFabricLightVPDeclaration, Lights},
    {PROGRAM(VertexColorFabricVP), cFabricColorVPDeclaration, Lights},
    {PROGRAM(LightMapFresnelVP), cFresnelLightVPDeclaration, Lights},
    {PROGRAM(VertexColorFresnelVP), cFresnelColorVPDeclaration, Lights},
    {PROGRAM(LightMapGlazeEnvVP_TOVAN), cGlazeLightVPDeclaration, Unlit, GlazeEnvironmentText},
    {PROGRAM(VertexColorGlazeEnvVP_TOVAN), cGlazeColorVPDeclaration, Unlit, GlazeEnvironmentText},
    {PROGRAM(LightMapGlazeVP), cGlazeLightVPDeclaration, Lights},
    {PROGRAM(VertexColorGlazeVP), cGlazeColorVPDeclaration, Lights},
    {PROGRAM(LightMapIrradianceSphereVP), cIrradianceSphereMapLightVPDeclaration, Lights},
    {PROGRAM(VertexColorIrradianceSphereVP), cIrradianceSphereMapColorVPDeclaration, Lights},
    {PROGRAM(LightMapOverlayVP), cStandardVP3Declaration, Lights},
    {PROGRAM(VertexColorOverlayVP), cStandardColorVP2Declaration, Lights},
    {PROGRAM(FabricVP), cFabricVPDeclaration, Lights | LightFlag},
    {PROGRAM(FabricVertexALphaVP), cFabricVertexAlphaVPDeclaration, Lights | LightFlag},
    {PROGRAM(ClothFabricVP), cFabricVPDeclaration, Lights | LightFlag},
    {PROGRAM(ClothFabricVertexAlphaVP), cFabricVertexAlphaVPDeclaration, Lights | LightFlag},
    {PROGRAM(GlazeVP_TOVAN), cGlazeVPDeclaration, Lights | LightFlag, GlazeText},
    {PROGRAM(GlazeEnvVP), cGlazeVPDeclaration, Lights},
    {PROGRAM(BumpedDecalVP), cBumpedIrradianceVPDeclaration, Unlit},
    {PROGRAM(BumpedIrradianceVP), cBumpedIrradianceVPDeclaration, Lights | LightFlag},
    {PROGRAM(RimLitVP), cStandardVPDeclaration, Lights | LightFlag},
    {PROGRAM(IrradianceSphereVP), cIrradianceSphereMapVPDeclaration, Lights | LightFlag},
    {PROGRAM(IrradianceVertexAlphaVP), cIrradianceVertexAlphaVPDeclaration, Lights | LightFlag},
    {PROGRAM(ShadowVariantVP), cDoubleSidedShadowVPDeclaration, Unlit},
    {PROGRAM(ShadowGPUVariantVP), cDoubleSidedGPUShadowsVPDeclaration, Unlit},
    {PROGRAM(ShadowSkinVariantVP), cSkinShadowXboxVPDeclaration, Unlit},
    {PROGRAM(OceanPlaneVP), cOceanPlaneVPDeclaration, Unlit},
    {PROGRAM(OceanPlane2PassVP), cOceanPlaneVPDeclaration, Unlit},
    {PROGRAM(LightmapGrassVP), cLightmapGrassVPDeclaration, Unlit},
    {PROGRAM(FFVP), cFFVPDeclaration, Substitute},
    {PROGRAM(FFTex1VP), cFFTex1VPDeclaration, Substitute},
    {PROGRAM(FFTex2VP), cFFTex2VPDeclaration, Substitute},
    {PROGRAM(FFTex3VP), cFFTex3VPDeclaration, Substitute},
    {PROGRAM(FFTex4VP), cFFTex4VPDeclaration, Substitute},
    {PROGRAM(FFDiffuseVP), cFFDiffuseVPDeclaration, Substitute},
    {PROGRAM(FFDiffuseTex1VP), cFFDiffuseTex1VPDeclaration, Substitute},
    {PROGRAM(FFDiffuseTex2VP), cFFDiffuseTex2VPDeclaration, Substitute},
    {PROGRAM(FFDiffuseTex3VP), cFFDiffuseTex3VPDeclaration, Substitute},
    {PROGRAM(FFDiffuseTex4VP), cFFDiffuseTex4VPDeclaration, Substitute},
    {PROGRAM(FFLitVP), cFFLitVPDeclaration, Lights | Substitute},
    {PROGRAM(HeatDistortionVP), cHeatDistortionDeclaration, Unlit},
    {PROGRAM(FFTex4VPass), cFFTex4VPDeclaration, Substitute},
    {PROGRAM(NonRimLitVP), cStandardVPDeclaration, Lights},
    {PROGRAM(VertexColorOverlayTex1VP), cStandardColorVPDeclaration, Lights},
    {PROGRAM(IrradianceNoTexVP), cFFLitVPDeclaration, Lights},
    {PROGRAM(XformedLitTex0VP), cXformedLitTex0VPDeclaration, Unlit, TransformedText},
};
#undef PROGRAM

// When the file can't be read, the program stays in the list without a shader: its handle is still
// 0, and Enable then binds slot 0.
void LoadProgramFile(VertexProgram& program) {
    const std::string path = "shaderpc\\" + program.GetName() + ".vso";
    auto code = ReadShaderFile(path.c_str());
    if (!code) {
        OutputDebugStringA(
            ("VertexProgramManager::Initialize(): Can't open shader file: " + path + "\n").c_str());
        return;
    }
    MacSetShaderEffectNameHint(path.c_str());
    // The size counts DWORDs and the loader wants bytes: 100 DWORDs make a length of 400.
    program.CreateDeviceShaderFromAssembled(code->data(), static_cast<int>(code->size() * sizeof(DWORD)));
    MacSetShaderEffectNameHint(nullptr);
}

} // namespace

void VertexProgramManager::Initialize() {
    if (!m_programs.empty())
        return;
    const bool version2 = UsesShaderVersion2(RenderSystem::Caps().VertexShaderVersion);
    for (const ProgramRow& row : ProgramRows) {
        // Only this program has a variant for devices without shader version 2. The variant's file
        // has another name, but the member is the same, so callers need not know which one they
        // have.
        const bool olderVariant =
            !version2 && row.member == &NamedVertexPrograms::SkinIrradianceVertexAlphaVP;
        const char* name = olderVariant ? "SkinIrradianceVertexAlphaVP1_1" : row.name;
        // The reference stays good when the vector grows, since only the unique_ptr moves. The
        // masked bits become bools: for FFLitVP the traits are 1 | 4 = 5, which gives true, false
        // and true.
        VertexProgram& program = *m_programs.emplace_back(
            std::make_unique<VertexProgram>(row.text, row.declaration.data(), name, row.traits & Lights,
                                            row.traits & LightFlag, row.traits & Substitute));
        // Set before loading, so the member isn't null even when the file is missing; IsCreated
        // tells whether there is a shader.
        this->*row.member = &program;

        MacSetShaderNameHint(name);
        if (row.text)
            program.CreateDeviceShaderFromAscii();
        else
            LoadProgramFile(program);
        MacSetShaderNameHint(nullptr);
    }
}

void VertexProgramManager::DestroyShaders() {
    m_programs.clear();
    // The programs are gone by now, so these pointers dangle until they are reset. The cast limits
    // the assignment to the base class with the names.
    static_cast<NamedVertexPrograms&>(*this) = {};
}

VertexProgram* VertexProgramManager::GetFixedFunctionShader(const MdlNodeTriMesh* mesh) const {
    using enum VertexComponent;
    // Sets the run of bits from TangentBasis up to Alpha, which must be the higher one. If they
    // were bits 6 and 8, 512 - 64 = 448 would be bits 6, 7 and 8. A mesh with any of them gets no
    // substitute.
    constexpr uint32_t tangentBasisToAlpha = 2 * ComponentBit(Alpha) - ComponentBit(TangentBasis);
    if (mesh->m_componentMask & tangentBasisToAlpha)
        return nullptr;

    // Counts the texture sets by moving one bit: none leaves Tex0, and two shift 0x800 to 0x2000,
    // which is Tex2. The count decides, not which sets are there. The other flags have to come
    // afterwards, or the shifts would move them too.
    unsigned flags = FixedFunctionFlag::Tex0;
    for (const VertexComponent set : {TexCoord0, TexCoord1, TexCoord2, TexCoord3})
        flags <<= mesh->HasComponent(set);
    if (mesh->HasComponent(Position))
        flags |= FixedFunctionFlag::Position;
    if (mesh->HasComponent(Normal))
        flags |= FixedFunctionFlag::Normal;
    if (mesh->HasComponent(Color))
        flags |= FixedFunctionFlag::Color;
    return GetFixedFunctionShader(flags, true);
}

// Position and colour with two texture sets is 0x2011: no normal, neither Tex4 nor Tex3, but Tex2,
// so FFDiffuseTex2VP. If several texture flags are set, the highest wins. Tex0 counts as no
// texture.
VertexProgram* VertexProgramManager::GetFixedFunctionShader(unsigned flags, bool allowLit) const {
    namespace Flag = FixedFunctionFlag;
    if (!(flags & Flag::Position))
        return nullptr;
    const bool colored = flags & Flag::Color;
    const unsigned sets = flags & (Flag::Tex1 | Flag::Tex2 | Flag::Tex3 | Flag::Tex4);
    // The one lit substitute takes a position and a normal alone, as in 0x12; a colour, a texture
    // set or a caller that forbids lighting gives null.
    if (flags & Flag::Normal)
        return allowLit && !colored && !sets ? FFLitVP : nullptr;
    if (sets & Flag::Tex4)
        return colored ? FFDiffuseTex4VP : FFTex4VP;
    if (sets & Flag::Tex3)
        return colored ? FFDiffuseTex3VP : FFTex3VP;
    if (sets & Flag::Tex2)
        return colored ? FFDiffuseTex2VP : FFTex2VP;
    if (sets & Flag::Tex1)
        return colored ? FFDiffuseTex1VP : FFTex1VP;
    return colored ? FFDiffuseVP : FFVP;
}

// The colour stays in its register until something overwrites it, and without a device the call
// has no effect.
void VertexProgramManager::SetFFDiffuseColor(float r, float g, float b, float a) {
    SetVertexConstant(VertexRegister::Diffuse, r, g, b, a);
}
