/*
 * Checks the GLSL text, the error list and the reported needs that come out of translating
 * assembled shaders, without compiling any of it. Most tests go through TranslateShader and look
 * for fragments with Has; those that need their own constant table, damaged tokens or a particular
 * key call D3DShader_Translate on the raw tokens. Hooks, callbacks and translator switches are
 * shared by the process, so the tests that set them put them back. D3DShader_GetTranslationErrors
 * tells about the latest translation, so it's read before the next one.
 */
#include <cmath>
#include <cstring>

#include <gtest/gtest.h>

#include "direct3d/shaders/ShaderTokens.h"
#include "platform/Hooks.h"
#include "platform/app/Application.h"
#include "support/DamagedFiles.h"
#include "support/Preferences.h"
#include "tests/direct3d/TranslatedShaders.h"

namespace {

// Prints the whole text on failure, and takes a missing translation as a failure too. Parts that
// begin and end with a line break match only whole lines, so a changed indent or an added term is
// noticed.
testing::AssertionResult Has(const std::optional<std::string>& text, const std::string& part) {
    if (text && text->find(part) != std::string::npos)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no " << part << " in\n" << text.value_or("nothing");
}

// r1 is never written, which doesn't matter here since the program is only translated and not
// drawn.
constexpr const char* OceanPlane = "vs_1_1\ndcl_position v0\ndp3 r7.y, r1, c22\nmov oPos, v0";

} // namespace

// The application and its players' replacements search the texts for these.
TEST(Translation, KeepsTheSpellingThatOthersSearchFor) {
    const PlainDisplay display;
    EXPECT_TRUE(Has(TranslateShader(OceanPlane), "\nr7.y = dot(vec3(r1), vec3(vs_c[22]));\n"));
    EXPECT_TRUE(Has(TranslateShader("ps_1_1\ntex t0\nmov r0, t0"), "\nprecision lowp float;\n"));
}

TEST(Translation, TakesTheTextsOfTheApplication) {
    const PlainDisplay display;
    Hooks().substituteShader = Tovan::MorvTranslationOverrideProc;
    const auto name = [](const char* assembly, const char* shader) {
        return TranslateShader(assembly, {.textureTypes = AllSamplers}, nullptr, shader);
    };
    // The dot product with c22 gives way to the height in r1.z. The same assembly under another
    // name, or without one, keeps its dot product below, so the choice hangs on the name.
    EXPECT_TRUE(Has(name(OceanPlane, "OceanPlaneVP"), "\nr7.y = r1.z;\n"));
    EXPECT_TRUE(Has(name("ps_2_0\nmov oC0, c0", "TintedDecal"), "precision highp float"));
    EXPECT_TRUE(Has(name(OceanPlane, "Plane"), "dot("));
    EXPECT_TRUE(Has(name(OceanPlane, nullptr), "dot("));

    // Returns the shader's name as its text, which no translation could produce by chance, and
    // nullptr for pixel shaders.
    GLSLTranslator::SetSubstituteGLSLTranslationCallback(
        [](const char*, const char* shader, bool pixelShader, const char*) {
            return pixelShader ? nullptr : shader;
        });
    // The hook is still set here, yet the callback's text comes back unchanged.
    EXPECT_EQ(name(OceanPlane, "OceanPlaneVP"), "OceanPlaneVP");
    GLSLTranslator::SetSubstituteGLSLTranslationCallback(nullptr);
    Hooks().substituteShader = nullptr;
}

// There are two ways to fail. A program that can be read but not expressed still gives a text,
// with a line that no GLSL compiler accepts, and an entry in the error list. Tokens that can't be
// read as a shader give no text at all.
TEST(Translation, SaysWhatIsWrong) {
    const PlainDisplay display;
    for (const auto& [assembly, error] : {
             std::pair{"vs_2_0\nm4x4 r0, v0, c0", "Unimplemented opcode 'm4x4'"},
             {"vs_2_0\nendif", "Encountered D3DSIO_ENDIF with no matching IF"},
             {"vs_2_0\nelse", "Encountered D3DSIO_ELSE with no matching IF"},
             {"vs_2_0\nendrep", "Encountered D3DSIO_ENDREP with no matching REP"},
             {"ps_3_0\nbreak_gt r0.x, r1.x", "Encountered D3DSIO_BREAKC with no pending REP"},
             {"vs_2_0\nmov r0, v3", "Unsupported register"},
             {"vs_2_0\nmov r0, c200", "Unsupported register"},
             {"ps_2_0\ndcl v2", "DCL: Unsupported input"},
             {"ps_3_0\ndcl_2d s16\ntexld r0, r1, s16",
              "Shader accessing sampler 16, which exceeds MAX_SAMPLERS"},
             {"ps_3_0\ntexldl r0, r1, s0", "TEXLDL not supported in pixel shaders on this system"},
             {"vs_3_0\ntexldl r0, r1, s0",
              "TEXLDL not supported in vertex shaders without PLX_Opt_DX9SampleInVS"},
             {"ps_1_1\ntex t0\ntexm3x2tex t1, t0", "TEXM3x2TEX without the rows before it"},
             {"ps_1_1\ntexm3x3pad t1, t0\ntex t0\ntexm3x3pad t2, t0\ntexm3x3vspec t3, t0",
              "TEXM3x3VSPEC without the rows before it"},
             {"ps_1_4\ntexld r0, t0_dz", "Source register modifier D3DSPSM_DZ not implemented"},
         }) {
        SCOPED_TRACE(assembly);
        EXPECT_TRUE(Has(TranslateShader(assembly), "\nPLX_FORCE_COMPILE_ERROR\n"));
        // The comparison is with the whole list, so a second error that follows from the first
        // would fail the test.
        EXPECT_EQ(D3DShader_GetTranslationErrors(), std::string(error) + '\n');
    }
    // A good shader after the bad ones shows that the list is emptied for each translation.
    EXPECT_TRUE(TranslateShader("vs_2_0\nmov r0, c0"));
    EXPECT_EQ(D3DShader_GetTranslationErrors(), "");

    // The version and end tokens of an empty ps_3_0 shader with their bytes reversed: 0xFFFF0300
    // becomes 0x0003FFFF.
    const DWORD swapped[] = {0x0003FFFF, 0xFFFF0000};
    const DWORD noShader[] = {7, 0x0000FFFF};
    const DWORD unknownOpcode[] = {0xFFFE0200, 75, 0x0000FFFF};
    for (const auto& [code, error] : {
             std::pair<const DWORD*, const char*>{nullptr, "No binary\n"},
             {swapped, "Not native byte order\n"},
             {noShader, "Binary data starts with 0x00000007, not a recognizable version opcode\n"},
             {unknownOpcode, "Unknown opcode: 0000004b\n"},
         }) {
        EXPECT_EQ(D3DShader_Translate(code, {}, true, nullptr, nullptr, nullptr, nullptr), std::nullopt);
        EXPECT_EQ(D3DShader_GetTranslationErrors(), error);
    }
}

TEST(Translation, TellsWhatAVariantNeeds) {
    const PlainDisplay display;
    std::vector<DWORD> code = AssembleShader("ps_3_0\ndcl_texcoord v0\ndcl vPos.xy\ndcl_cube s2\ndcl_2d s3\n"
                                             "texld r0, v0, s2\ntexld r1, v0, s3\nmul oC0, r0, r1");
    HLSLUtils::PLX_InsertDefaultCTAB(code);
    ShaderNeeds needs;
    uint64_t types = 0;
    // Octal, so that each digit is one sampler, with sampler 0 on the right. Sampler 2 has 7,
    // which leaves the type to the declaration, and sampler 3 has 2, which overrides its dcl_2d.
    PLXShaderMapKey key{.alphaTest = 13, .textureTypes = 02777};
    ASSERT_TRUE(D3DShader_Translate(code.data(), key, false, &types, &needs, nullptr, nullptr));
    // Sampler 2 has become 4, the cube it was declared as, and sampler 3 has kept the key's 2.
    // Samplers 0 and 1 aren't used, so their 7s are dropped.
    EXPECT_EQ(types, 02400u);
    EXPECT_EQ(needs.psSamplerUse, 07700u);
    EXPECT_EQ(needs.vsSamplerUse, AllSamplers);
    EXPECT_EQ(needs.windowFlip, 1u);
    EXPECT_EQ(needs.alphaTestRef, 1u);
    EXPECT_EQ(needs.colorOutputs, 1u);

    // The types that the shader declares.
    ASSERT_TRUE(D3DShader_Translate(code.data(), key, true, &types, nullptr, nullptr, nullptr));
    // With the third argument true the key's types don't count: sampler 3 is now 1, from its
    // dcl_2d.
    EXPECT_EQ(types, 01400u);

    // Cleared so that nothing from the first translation can pass for a result of the second.
    needs = {};
    key = {.flags = 1 << 5, .textureTypes = 02200};
    ASSERT_TRUE(D3DShader_Translate(code.data(), key, false, &types, &needs, nullptr, nullptr));
    // Samplers 2 and 3 both have type 2 in this key and scaling is on, hence bits 2 and 3.
    EXPECT_EQ(needs.texDimsSamplers, 0b1100u);
    EXPECT_EQ(needs.alphaTestRef, 0u);
}

TEST(Translation, CorrectsCoordinatesInVertexShaders) {
    const PlainDisplay display;
    constexpr uint32_t flip = 1 << 6, scale = 1 << 5;
    // Components that the mask leaves out are filled with z = 0 and w = 1. A flip is 1 - y, but w
    // - y when w is written too, since dividing by w then gives 1 - y/w; for type 4 it's a change
    // of sign. With both corrections the flip comes first: y = 0.25 at a height of 64 gives 0.75 *
    // 64 = 48, where the other order would give 1 - 16 = -15.
    const struct {
        const char* mask;
        PLXShaderMapKey key;
        const char* text;
    } cases[] = {
        {".xy",
         {.textureTypes = 1},
         "\nplxgl_Texcoord0.xy = vec2(v0);\nplxgl_Texcoord0.zw = vec2(0.0, 1.0).xy;\n"},
        {".xyz", {.textureTypes = 1}, "\nplxgl_Texcoord0.w = vec2(0.0, 1.0).y;\n"},
        {".xy",
         {.flags = flip, .textureTypes = 1},
         "\nplxgl_Texcoord0.xy = vec4(TXC0.x, 1.0 - TXC0.y, TXC0.z, TXC0.w).xy;\n"},
        {"",
         {.flags = flip, .textureTypes = 1},
         "\nplxgl_Texcoord0 = vec4(TXC0.x, TXC0.w -TXC0.y, TXC0.z, TXC0.w);\n"},
        {"", {.flags = flip, .textureTypes = 4}, "\nplxgl_Texcoord0 = (TXC0 * vec4(1.0, -1.0, 1.0, 1.0));\n"},
        {"", {.flags = scale, .textureTypes = 2}, "\nplxgl_Texcoord0 = (TXC0 * texDims0);\n"},
        {".xy",
         {.flags = flip | scale, .textureTypes = 2},
         "\nTXC0.y = 1.0 - TXC0.y;\nplxgl_Texcoord0.xy = (TXC0 * texDims0).xy;\n"},
    };
    for (const auto& [mask, key, text] : cases)
        EXPECT_TRUE(
            Has(TranslateShader(std::string("vs_1_1\ndcl_position v0\nmov oT0") + mask + ", v0", key), text));
    // From version 3 on the output is found by its declaration.
    EXPECT_TRUE(Has(TranslateShader("vs_3_0\ndcl_position v0\ndcl_texcoord1 o3\nmov o3.x, v0"),
                    "\nplx_Varying_texcoord1.zw = vec2(0.0, 1.0).xy;\n"));
}

TEST(Translation, DefinesConstants) {
    const PlainDisplay display;
    const auto text =
        TranslateShader("vs_2_0\ndef c11, 1, 2, 3, 4\ndef c13, 2.5e-7, 0, -1, 1e9\n"
                        "def c10, 0.5, 0, 0, 0\ndefi i3, 5, -1, 0, 2000000000\n"
                        "mov r0, c11\nmov r1, c13\nmov r2, c12\nmova a0, r0\nmov r3, c10[a0.y]");
    // c10 is read through an address register, so it has to be an array, and c11 joins it as its
    // direct neighbour. The gap at c12 ends the run, which leaves c13 a constant of its own.
    EXPECT_TRUE(Has(text, "\nvec4 c10[2];\nconst vec4 c13 = vec4(2.5e-07, 0, -1, 1e+09);\n"
                          "const ivec4 i3 = ivec4(5, -1, 0, 2000000000);\n"));
    // Filled by statements, because GLSL ES 1.00 has no initializers for arrays.
    EXPECT_TRUE(Has(text, "\nc10[0] = vec4(0.500000, 0.00000, 0.00000, 0.00000);\n"
                          "c10[1] = vec4(1.00000, 2.00000, 3.00000, 4.00000);\n"));
    // Direct reads must follow the regrouping: c11 is now c10[1], while c12 has no def and still
    // comes from the uniforms.
    EXPECT_TRUE(Has(text, "\nr0 = c10[1];\nr1 = c13;\nr2 = vs_c[12];\n"));
    EXPECT_TRUE(Has(text, "\nr3 = c10[int(a0.y)];\n"));

    std::vector<DWORD> code = AssembleShader("ps_2_0\ndef c0, 1, 2, 3, 4\nmov oC0, c0");
    const float strange[] = {INFINITY, -INFINITY, NAN, -NAN};
    // The version, the def opcode and its target take the first three tokens, so the four floats
    // start at index 3. GLSL has no literals for these values: infinities become the largest
    // finite float with their sign, and NaNs become 0.
    std::memcpy(&code[3], strange, sizeof strange);
    EXPECT_TRUE(Has(D3DShader_Translate(code.data(), {}, true, nullptr, nullptr, nullptr, nullptr),
                    "vec4(3.40282e+38, -3.40282e+38, 0, 0)"));
}

TEST(Translation, NamesConstantsAsTheirTableDoes) {
    const PlainDisplay display;
    const auto translate = [](std::vector<HLSLUtils::TableConstant> constants, const std::string& assembly) {
        std::vector<DWORD> code = AssembleShader(assembly);
        // The table goes right after the version token, which also tells BuildCTAB what kind of
        // shader it's for.
        const std::vector<DWORD> table = HLSLUtils::BuildCTAB(code[0], constants);
        code.insert(code.begin() + 1, table.begin(), table.end());
        return D3DShader_Translate(code.data(), {}, true, nullptr, nullptr, "Sea", "Waves");
    };
    const auto make = [](const char* name, const char* type, WORD reg) {
        HLSLUtils::TableConstant constant{.name = name};
        // Not an ASSERT, since GoogleTest allows those only in functions that return void.
        EXPECT_TRUE(HLSLUtils::GetInfoFromType(type, &constant.info, &constant.type));
        constant.info.RegisterIndex = reg;
        return constant;
    };
    // A register is named by its distance from the start of its constant: c6 is World[6 - 4], and
    // c25 is Bones[25 - 20], the last of two matrices with three registers each. The plus sign
    // can't stand in a GLSL name and becomes an underscore; samplers also get their register
    // number.
    const auto text = translate(
        {make("World", "float4x4", 4), make("Bones", "float4x3[2]", 20), make("Count", "int", 0),
         make("Fog", "bool", 1), make("Tex+Env", "sampler2D[2]", 2)},
        "ps_3_0\ndcl_texcoord v0\nmov r0, c6\nmov r1, c25\nrep i0\nif b1\ntexld r2, v0, s3\nendif\nendrep");
    EXPECT_EQ(D3DShader_GetTranslationErrors(), "");
    EXPECT_TRUE(Has(text, "// Sea\n// Waves\n// D3DPS_VERSION(3,0)\n#version 100\n"));
    EXPECT_TRUE(Has(
        text, "\nuniform vec4 World[4];\nuniform vec4 Bones[6];\nuniform ivec4 Count;\nuniform bool Fog;\n"
              "uniform sampler2D Tex_Env_s3;\n"));
    EXPECT_TRUE(Has(text,
                    "\nr0 = World[2];\nr1 = Bones[5];\nrep0 = Count.x;\nfor ( ; rep0 > 0; rep0--) {\n"
                    "if (Fog) {\n\t\tr2 = texture2D(Tex_Env_s3, vec2(plx_Varying_texcoord0));\n}\n}\n"));

    // A register that the constant below it doesn't reach, and an array that no device could hold.
    translate({make("World", "float4x4", 4)}, "ps_3_0\nmov r0, c8");
    // World fills c4 to c7, so c8 belongs to no constant.
    EXPECT_EQ(D3DShader_GetTranslationErrors(), "Unsupported register\n");
    HLSLUtils::TableConstant huge = make("Huge", "float4x4", 0);
    // The product of the three is far beyond 32 bits, so a size computed in that width would wrap
    // around.
    huge.type.Rows = huge.type.Columns = huge.type.Elements = 0xFFFF;
    EXPECT_EQ(translate({huge}, "ps_3_0\nmov r0, c8"), std::nullopt);
}

TEST(Translation, ReadsWhatPreshadersLeave) {
    const PlainDisplay display;
    std::vector<DWORD> code = AssembleShader("vs_2_0\nadd r0, c20, c21");
    // A comment token has its length in the upper half: 9 tokens follow the first one, and 5
    // follow the one nested in it. After CommentPRSI come the first output register, 20, and as
    // the last of the five the number of registers, 2, so c20 and c21 are the preshader's.
    const std::vector<DWORD> preshader = {0x0009FFFE, CommentPRES, 0x46580201, 0x0005FFFE, CommentPRSI,
                                          20,         0,           0,          2,          D3DSIO_END};
    code.insert(code.begin() + 1, preshader.begin(), preshader.end());
    const auto translate = [&] {
        return D3DShader_Translate(code.data(), {}, true, nullptr, nullptr, nullptr, nullptr);
    };
    EXPECT_TRUE(Has(translate(), "\nr0 = plx_PreshaderOut_20 + plx_PreshaderOut_21;\n"));
    // The number of registers, at index 9 once the block is behind the version token. Added to 20
    // it overflows 32 bits.
    code[9] = 0xFFFFFFFF;
    EXPECT_TRUE(Has(translate(), "PLX_FORCE_COMPILE_ERROR"));
}

TEST(Translation, BindsConstantsAsOneBufferWhenAsked) {
    const PlainDisplay display;
    GLSLTranslator::SetBindableUniforms(true);
    const auto text = TranslateShader("vs_2_0\nmov r0, c20");
    // The setter returns the former value, so this checks that the switch was on while turning it
    // off for later tests.
    EXPECT_TRUE(GLSLTranslator::SetBindableUniforms(false));
    EXPECT_TRUE(Has(text, "\n#extension GL_EXT_bindable_uniform : require\n"));
    EXPECT_TRUE(Has(text, "\nbindable uniform vec4 vs_c[256];\n"));
}

TEST(Translation, ShowsTheAssemblyWhenAsked) {
    WritePreferences(R"({"PLXDebugDasmInGLSL": true})");
    const PlainDisplay display;
    const auto text = TranslateShader("vs_2_0\nmov r0, c20");
    // The assembly comes after the closing brace of the program, inside a block that the GLSL
    // preprocessor skips.
    EXPECT_TRUE(Has(text, "\n}\n\n#if 0\n"));
    EXPECT_TRUE(Has(text, "mov r0, c20"));
    EXPECT_TRUE(text && text->ends_with("\n#endif\n"));
}

TEST(Translation, SurvivesDamagedShaders) {
    const PlainDisplay display;
    for (const char* assembly :
         {"vs_2_0\ndcl_position v0\ndcl_color v1\ndef c5, 1, 2, 3, 4\nmova a0.x, v1\nmad oPos, v0, c[a0.x], "
          "c5\n"
          "sincos r0.xy, v0.x, c0, c1\nmov oT1.xy, r0",
          "ps_3_0\ndcl_texcoord v0\ndcl_2d s0\nrep i0\nif_lt r0.x, r1.x\ntexldb r0, v0, s0\nendif\nendrep\n"
          "mov oC0, r0",
          "ps_1_1\ntex t0\ntexm3x3pad t1, t0\ntexm3x3pad t2, t0\ntexm3x3vspec t3, t0\nmov r0, t3"}) {
        std::vector<DWORD> good = AssembleShader(assembly);
        HLSLUtils::PLX_InsertDefaultCTAB(good);
        size_t reached = 0;
        ForEachDamagedCopy(std::as_bytes(std::span(good)), [&](std::span<const std::byte> bytes) {
            const auto* code = reinterpret_cast<const DWORD*>(bytes.data());
            // D3DShader_Translate gets a pointer without a length and relies on the tokens to end
            // the shader, so copies that can't be measured within their bytes aren't passed on.
            if (MeasureShader(code, bytes.size()).empty())
                return;
            ++reached;
            D3DShader_Translate(code, {.flags = 0x3FFFC0, .textureTypes = AllSamplers}, false, nullptr,
                                nullptr, nullptr, nullptr);
        });
        // Keeps the test from passing emptily if nearly every copy were turned away above. What
        // the translations return doesn't matter here, only that they return.
        EXPECT_GT(reached, good.size()) << "too few damaged copies reach the translator";
    }
}
