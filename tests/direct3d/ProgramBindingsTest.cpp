/*
 * Links translated shaders into OpenGL programs and checks how Direct3D's attributes, constants
 * and samplers are matched to the names that survive linking. The same assembly text goes two
 * ways: through the translator into the program, and through the assembler into a constant table.
 * The binding functions then bring both together, and the tests compare their maps and texture
 * units with the register numbers in the text.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include "direct3d/shaders/ProgramBindings.h"
#include "pictures/PictureBench.h"
#include "tests/direct3d/LinkedProgram.h"
#include "tests/direct3d/TranslatedShaders.h"

namespace {

// The table of constants that the shader gets. The caller releases it.
ID3DXConstantTable* MakeTable(const std::string& assembly) {
    std::vector<DWORD> code = AssembleShader(assembly);
    HLSLUtils::PLX_InsertDefaultCTAB(code);
    ID3DXConstantTable* table = nullptr;
    EXPECT_EQ(D3DXGetShaderConstantTable(code.data(), &table), S_OK);
    return table;
}

// The texture unit that a sampler reads.
GLint GetUnit(const LinkedProgram& program, const char* sampler) {
    const auto getUniform =
        reinterpret_cast<void (*)(GLuint, GLint, GLint*)>(SDL_GL_GetProcAddress("glGetUniformiv"));
    // A name that isn't an active uniform has location -1; the query then writes nothing and -1
    // comes back, which no unit equals.
    GLint unit = -1;
    getUniform(program.id, glGetUniformLocation(program.id, sampler), &unit);
    return unit;
}

// Reads c1 and c3 but not c2, and v0 and v3 but not v1, so that register numbers can't be confused
// with the order of use.
constexpr const char* Vertex = "vs_2_0\ndcl_position v0\ndcl_color v3\nadd r0, v0, c1\nadd r0, r0, c3\n"
                               "mov oPos, r0\nmov oT0, v0\nmov oD0, v3";
constexpr const char* Pixel =
    "ps_2_0\ndcl v0\ndcl t0\ndcl_2d s3\ntexld r0, t0, s3\nmul r0, r0, v0\nmov oC0, r0";

} // namespace

TEST(ProgramBindingsPictures, FindWhatTheProgramKept) {
    const PictureBench bench(8, 8);
    const PlainDisplay display;
    D3DShader_SetSwizzleD3DCOLOR(true);
    // Filled by the translation of the pixel shader and read again when its uniforms are appended,
    // so the translation has to come first.
    ShaderNeeds needs;
    const PLXShaderMapKey key{.alphaTest = 13, .textureTypes = AllSamplers};
    const LinkedProgram program(*TranslateShader(Vertex), *TranslateShader(Pixel, key, &needs));
    ID3DXConstantTable* vertexTable = MakeTable(Vertex);
    ID3DXConstantTable* pixelTable = MakeTable(Pixel);

    AttribBindings attributes;
    GLSLTranslator::BuildAttributeBindings(
        program.id, {{D3DDECLUSAGE_POSITION, 0, 0}, {D3DDECLUSAGE_COLOR, 0, 3}, {D3DDECLUSAGE_NORMAL, 0, 1}},
        attributes);
    // A normal at register 1 is offered too, but the vertex shader declares no such input, so it
    // gets no entry.
    ASSERT_EQ(attributes.size(), 2u);
    EXPECT_EQ(attributes.rbegin()->location, glGetAttribLocation(program.id, "v3_bgra"));

    // Per element, vs_c covers one register and vs_c[3] has an entry of its own; otherwise a
    // single entry stands for all 200.
    for (const bool perElement : {false, true}) {
        UniformMap uniforms, specials;
        GLSLTranslator::BuildUniformMap(program.id, vertexTable, uniforms, specials, nullptr, false,
                                        perElement);
        GLSLTranslator::AppendUniformsToMap(program.id, pixelTable, uniforms, specials, &needs, true,
                                            perElement);
        EXPECT_EQ(uniforms.at("vs_c").count, perElement ? 1u : 200u);
        EXPECT_FALSE(uniforms.contains("ps_c"));
        EXPECT_EQ(specials.at("plxFogEmuVS").firstRegister, UniformFogVertex);
        EXPECT_FALSE(specials.at("plxFogEmuVS").pixelShader);
        EXPECT_EQ(specials.at("plxAlphaTestRef").firstRegister, UniformAlphaTestRef);
        EXPECT_TRUE(specials.at("plxFogEmuPS").pixelShader);
        // A constant that the program dropped must not be written over the uniform that follows.
        EXPECT_EQ(uniforms.contains("vs_c[3]"), perElement);
        for (const auto& [name, uniform] : uniforms)
            EXPECT_NE(uniform.location, specials.at("plxFogEmuVS").location) << name;
    }

    GLSLTranslator::SetSamplers(program.id, pixelTable);
    EXPECT_EQ(GetUnit(program, "ps_texture_s3"), 3);

    VSSamplerMappings mapping;
    ID3DXConstantTable* first = MakeTable("ps_1_4\nmov r0, r0");
    ID3DXConstantTable* second = MakeTable("ps_1_1\nmov r0, r0");
    GLSLTranslator::SetSamplersVS(program.id, first, second, mapping);
    EXPECT_EQ(mapping.units, (std::array{15, 14, 13, 12}));
    for (auto* table : {vertexTable, pixelTable, first, second})
        table->Release();
}

TEST(ProgramBindingsPictures, SetSamplersThatNoTableNames) {
    const PictureBench bench(8, 8);
    const PlainDisplay display;
    const std::vector<DWORD> code = AssembleShader(Pixel);
    const LinkedProgram program(*TranslateShader(Vertex), *D3DShader_Translate(code.data(), {}, true, nullptr,
                                                                               nullptr, nullptr, nullptr));
    // Without a table the sampler goes by its register, as ps_samp3, and must still get unit 3.
    GLSLTranslator::SetSamplers(program.id, nullptr);
    EXPECT_EQ(GetUnit(program, "ps_samp3"), 3);
}
