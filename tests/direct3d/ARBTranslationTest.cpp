/*
 * Tests the translation of Direct3D shader tokens into ARB assembly by comparing text.
 * AssembleShader makes the tokens from readable assembly, MakeProgram translates them for one
 * variant and gives the program or the errors, and Has looks for lines in the result. The
 * capabilities of the display in scope decide which extensions the translator uses, so tests set
 * them before translating. Texture types take three bits for each sampler, which is why they are
 * written in octal.
 */
#include <gtest/gtest.h>

#include "direct3d/shaders/arb/ARBTranslator.h"
#include "support/DamagedFiles.h"
#include "support/Preferences.h"
#include "tests/direct3d/TranslatedShaders.h"

namespace {

constexpr uint32_t Scale = 1 << 5; // In the flags of a key: coordinates of rectangle textures are scaled,
constexpr uint32_t Flip = 1 << 6;  // and that of texture 0 is upside down.

// What a program is translated for besides its code. Sampler 0 has the lowest three bits of
// textureTypes: 1 is a 2D texture, 2 a rectangle, 4 a cube and 5 a depth comparison, so 02000
// makes sampler 3 a rectangle. In depthSamplers each sampler has one bit.
struct Variant {
    uint32_t flags = 0;
    uint64_t textureTypes = AllSamplers;
    uint32_t depthSamplers = 0;
};

// On failure the errors take the place of the program, so a failed comparison shows them and
// SaysWhatIsWrong can check them.
std::string MakeProgram(const std::string& assembly, Variant variant = {}, ShaderNeeds* needs = nullptr) {
    const std::vector<DWORD> code = AssembleShader(assembly);
    return D3DShader_CompileToARB(code.data(), variant.flags, variant.depthSamplers, &variant.textureTypes,
                                  needs, nullptr, nullptr)
        .value_or("no program: " + D3DShader_GetTranslationErrors());
}

testing::AssertionResult Has(const std::string& text, const std::string& part) {
    // The newline in front ties the match to the start of a line. The first line of a program has
    // none before it and is checked with starts_with instead.
    if (text.find('\n' + part) != std::string::npos)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no " << part << " in\n" << text;
}

} // namespace

TEST(ARBTranslation, LaysProgramsOut) {
    const PlainDisplay display;
    // The m4x4 reads c0 to c3, so the array has four entries, while the defined c5 stays outside
    // it. Only xy of oT1 are written, so zw are filled from cTXC with 0 and 1.
    const std::vector<DWORD> code =
        AssembleShader("vs_2_0\ndef c5, 1.5, 0, -2.5e-7, 1\ndcl_position v0\ndcl_texcoord v1\n"
                       "m4x4 oPos, v0, c0\nadd r0, v1, c5\nmov oT1.xy, r0");
    EXPECT_EQ(D3DShader_CompileToARB(code.data(), 0, 0, nullptr, nullptr, "Sea", "Waves"),
              "!!ARBvp1.0\n"
              "# Sea\n"
              "# Waves\n"
              "PARAM c5 = { 1.5, 0, -2.49999999e-07, 1 };\n"
              "ATTRIB v0 = vertex.attrib[0];\n"
              "ATTRIB v1 = vertex.attrib[1];\n"
              "TEMP r0;\n"
              "OUTPUT oT1 = result.texcoord[1];\n"
              "PARAM cTXC = { 1.0, -1.0, 0.0, 1.0 };\n"
              "OUTPUT oPos = result.position;\n"
              "PARAM c[4] = { program.local[0..3] };\n"
              "#pragma dcl_position0 0\n"
              "#pragma dcl_texcoord0 1\n"
              "DP4 oPos.x, v0, c[0];\n"
              "DP4 oPos.y, v0, c[1];\n"
              "DP4 oPos.z, v0, c[2];\n"
              "DP4 oPos.w, v0, c[3];\n"
              "ADD r0, v1, c5;\n"
              "MOV oT1.xy, r0;\n"
              "MOV oT1.zw, cTXC;\n"
              "END\n");
    // Pixel shaders 1.1 return their color in r0, hence the last MOV. Clamping must follow the
    // doubling, so _x2_sat needs an instruction of its own: 0.4 + 0.3 becomes 1.4 and then 1,
    // while a clamp in the ADD would let 1.4 through.
    EXPECT_EQ(MakeProgram("ps_1_1\ntex t0\nadd_x2_sat r0.xyz, t0, v0_bx2\nmov r0.w, c0"),
              "!!ARBfp1.0\n"
              "ATTRIB v0 = fragment.color.primary;\n"
              "ATTRIB T0 = fragment.texcoord[0];\n"
              "TEMP t0;\n"
              "TEMP r0;\n"
              "PARAM c[1] = { program.local[0..0] };\n"
              "TEMP rTemp2;\n"
              "TEX t0, T0, texture[0], 2D;\n"
              "MAD rTemp2, v0, 2.0, -1.0;\n"
              "ADD r0.xyz, t0, rTemp2;\n"
              "MUL_SAT r0.xyz, r0, 2.0;\n"
              "MOV r0.w, c[0];\n"
              "MOV result.color, r0;\n"
              "END\n");
}

TEST(ARBTranslation, IsChosenByPreferenceWhereTheDriverTakesIt) {
    WritePreferences(R"({"PLXGenerateGLSL": false})");
    PlainDisplay display;
    display.Caps().hasARBVertexProgram = display.Caps().hasARBFragmentProgram = true;
    const std::vector<DWORD> code = AssembleShader("ps_2_0\ndcl t0\ndcl_cube s1\ntexld r0, t0, s1");
    uint64_t types = 0;
    // Octal 010 makes sampler 1 a 2D texture, while the shader declares a cube. Without
    // declaredTypes the key wins; with it the declaration wins, and types comes back as 040, a
    // cube for sampler 1.
    const PLXShaderMapKey key{.textureTypes = 010};
    const auto translate = [&](bool declaredTypes) {
        return D3DShader_Translate(code.data(), key, declaredTypes, &types, nullptr, nullptr, nullptr);
    };
    EXPECT_TRUE(Has(translate(false).value_or(""), "TEX r0, T0, texture[1], 2D;\n"));
    EXPECT_EQ(types, 010u);
    EXPECT_TRUE(Has(translate(true).value_or(""), "TEX r0, T0, texture[1], CUBE;\n"));
    EXPECT_EQ(types, 040u);
}

TEST(ARBTranslation, TakesShadersInEitherByteOrder) {
    const PlainDisplay display;
    std::vector<DWORD> code = AssembleShader("vs_2_0\ndcl_position v0\nmov oPos, v0");
    const auto translate = [&] {
        return D3DShader_CompileToARB(code.data(), 0, 0, nullptr, nullptr, nullptr, nullptr);
    };
    const auto program = translate();
    ASSERT_TRUE(program);
    // Every token is swapped, the version included, and the lambda reads the same vector again.
    for (DWORD& token : code)
        token = __builtin_bswap32(token);
    EXPECT_EQ(translate(), program);
}

TEST(ARBTranslation, LoadsAddressesWhenOperandsNeedThem) {
    const PlainDisplay display;
    const auto read = [](const std::string& operand) { return "add r0, r0, " + operand + '\n'; };
    // An operand takes offsets up to 63, so a part of a larger one is added to the address first:
    // 70 becomes 66 in rAddrPlus plus 4. The next read, 100, is 66 + 34 and reuses the loaded
    // address. Reading a0.x + 166 needs another component and base, 161 + 5. After the second mova
    // the loaded address is stale, and as 5 fits by itself, rAddr.x is loaded directly.
    const std::string program =
        MakeProgram("vs_2_0\ndef c6, 1, 2, 3, 4\ndcl_position v0\nmov r0, v0\nmova a0.xy, v0\n" +
                    read("c[a0.y + 70]") + read("c[a0.y + 100]") + read("c[a0.x + 166]") + "mova a0.x, r0\n" +
                    read("c[a0.x + 5]") + "mov oPos, r0");
    EXPECT_TRUE(Has(program, "MOV rAddr.xy, v0;\n"
                             "ADD rAddrPlus, rAddr, 66;\n"
                             "ARL a0.x, rAddrPlus.y;\n"
                             "ADD r0, r0, c[a0.x + 4];\n"
                             "ADD r0, r0, c[a0.x + 34];\n"
                             "ADD rAddrPlus, rAddr, 161;\n"
                             "ARL a0.x, rAddrPlus.x;\n"
                             "ADD r0, r0, c[a0.x + 5];\n"
                             "MOV rAddr.x, r0;\n"
                             "ARL a0.x, rAddr.x;\n"
                             "ADD r0, r0, c[a0.x + 5];\n"));
    // A read through a0 may land on any constant, so the whole array is declared and the defined
    // c6 sits inside it at its own index.
    EXPECT_TRUE(
        Has(program, "PARAM c[256] = { program.local[0..5], { 1, 2, 3, 4 }, program.local[7..255] };\n"));
}

TEST(ARBTranslation, TellsWhatAVariantNeeds) {
    const PlainDisplay display;
    ShaderNeeds needs;
    // The highest constant is c9, so parameters 0 to 9 are taken and the extra ones follow: the
    // window flip at 10 and the size of texture 3 at 11.
    const std::string program = MakeProgram(
        "ps_3_0\ndcl_texcoord v0\ndcl vPos.xy\ndcl_2d s3\ntexld r0, v0, s3\nmad r0, vPos, c2, r0\n"
        "mul oC0, r0, c9",
        {.flags = Scale, .textureTypes = 02000}, &needs);
    EXPECT_TRUE(Has(program, "PARAM plxWindowFlip = program.local[10];\n"));
    EXPECT_TRUE(Has(program, "MUL TXC3, v0, texDims3;\nTEX r0, TXC3, texture[3], RECT;\n"));
    EXPECT_TRUE(needs.windowFlip);
    EXPECT_EQ(needs.windowFlipParam, 10u);
    EXPECT_EQ(needs.texDimsSamplers, 1u << 3);
    EXPECT_EQ(needs.texDimsParams[3], 11);
    // One range covers both c2 and c9; its end, 10, is exclusive.
    EXPECT_EQ(needs.constRanges, (std::vector<std::pair<uint32_t, uint32_t>>{{2, 10}}));
    EXPECT_EQ(needs.psSamplerUse, 07000u);
    EXPECT_EQ(needs.vsSamplerUse, AllSamplers);
    EXPECT_EQ(needs.colorOutputs, 1u);

    MakeProgram("ps_3_0\ndcl vPos.xy\nmov oC0, vPos", {}, &needs);
    EXPECT_EQ(needs.windowFlipParam, 64u);
    // An endif without its if fails, and the needs must keep what the call before put there.
    MakeProgram("ps_3_0\nendif", {}, &needs);
    EXPECT_EQ(needs.windowFlipParam, 64u) << "changed by a failure";
}

TEST(ARBTranslation, CorrectsCoordinatesInVertexShaders) {
    const PlainDisplay display;
    // With cTXC = { 1, -1, 0, 1 } the .xy case turns y into 1 - y, so 0.25 becomes 0.75. With all
    // four components a lookup may still divide by w, so y becomes w - y: 1 with w = 4 gives 3,
    // and 3/4 is 1 - 1/4. For a cube, y just changes sign. For a rectangle the flip must come
    // before the scaling, as 1 - y fits only coordinates from 0 to 1.
    const struct {
        const char* mask;
        Variant variant;
        const char* text;
    } cases[] = {
        {".xy", {Flip}, "MOV TXC0.xy, v0;\nMAD oT0.xy, TXC0, cTXC.wyww, cTXC.zwzz;\nMOV oT0.zw, cTXC;\n"},
        {"", {Flip}, "MOV TXC0, v0;\nADD TXC0.y, -TXC0.y, TXC0.w;\nMOV oT0, TXC0;\n"},
        {"", {Flip, 4}, "MOV TXC0, v0;\nMUL oT0, TXC0, cTXC.wyww;\n"},
        {"", {Scale, 2}, "MOV TXC0, v0;\nMUL oT0, TXC0, texDims0.xyzz;\n"},
        {".xy",
         {Flip | Scale, 2},
         "MOV TXC0.xy, v0;\nMAD TXC0.y, TXC0.y, cTXC.y, cTXC.w;\nMUL oT0.xy, TXC0, texDims0.xyzz;\n"},
    };
    for (const auto& [mask, variant, text] : cases)
        EXPECT_TRUE(
            Has(MakeProgram(std::string("vs_1_1\ndcl_position v0\nmov oT0") + mask + ", v0", variant), text));
}

TEST(ARBTranslation, ComparesAndReadsDepth) {
    const PlainDisplay display;
    const std::string start = "ps_2_0\ndcl t0\ndcl_2d s0\n";
    // The z coordinate goes from the range -1 to 1 into 0 to 1, so 0.2 becomes 0.6, and SGE gives
    // 1 where the stored depth is at least that. For texldp, z = 1 and w = 2 give (1 + 2) / 2 =
    // 1.5, and divided by w 0.75, the same as 0.5 * 0.5 + 0.5.
    constexpr uint64_t shadow = 5;
    EXPECT_TRUE(Has(MakeProgram(start + "texld r0, t0, s0", {.textureTypes = shadow}),
                    "MOV rShad, T0;\nMAD rShad.z, rShad.z, 0.5, 0.5;\nTEX rShad.x, rShad, texture[0], 2D;\n"
                    "SGE r0, rShad.x, rShad.z;\nEND\n"));
    EXPECT_TRUE(Has(MakeProgram(start + "texld r0.y, t0, s0", {.textureTypes = shadow}),
                    "TEX rShad.x, rShad, texture[0], 2D;\nSGE r0.y, rShad.x, rShad.z;\nEND\n"));
    // The lookup divides the coordinate, and so must the comparison.
    EXPECT_TRUE(Has(MakeProgram(start + "texldp r0, t0, s0", {.textureTypes = shadow}),
                    "MOV rShad, T0;\nADD rShad.z, rShad.z, rShad.w;\nMUL rShad.z, rShad.z, 0.5;\n"
                    "TXP rShad.x, rShad, texture[0], 2D;\nRCP rShad.w, rShad.w;\n"
                    "MUL rShad.z, rShad.z, rShad.w;\nSGE r0, rShad.x, rShad.z;\nEND\n"));
    // A depth sampler's value is spread from 0..1 to -1..1 and clamped at 0, and oDepth reverses
    // the spreading: a stored 0.75 is read as 0.5 and written as 0.75 again.
    EXPECT_TRUE(Has(MakeProgram(start + "texld r0, t0, s0\nmov oDepth, r0.x", {.depthSamplers = 1}),
                    "TEX r0, T0, texture[0], 2D;\nMAD_SAT r0, r0, 2.0, -1.0;\nMOV_SAT rFragDepth, r0.x;\n"
                    "MAD oDepth, rFragDepth, 0.5, 0.5;\n"));
}

TEST(ARBTranslation, PassesNamedOutputsAsCoordinates) {
    PlainDisplay display;
    // Normal and tangent travel in free coordinates. Texcoord 0 keeps number 0 although it is
    // declared after normal, which gets 1. The pixel shader below is translated separately and
    // must arrive at the same numbers.
    EXPECT_TRUE(Has(MakeProgram("vs_3_0\ndcl_position o0\ndcl_color1 o1\ndcl_normal o2\ndcl_texcoord o3\n"
                                "dcl_fog o4\ndcl_tangent o5\nmov o0, c0"),
                    "OUTPUT o0 = result.position;\nOUTPUT o1 = result.color.secondary;\n"
                    "OUTPUT o2 = result.texcoord[1];\nOUTPUT o3 = result.texcoord[0];\n"
                    "OUTPUT o4 = result.fogcoord;\nOUTPUT o5 = result.texcoord[2];\n"));
    EXPECT_TRUE(Has(MakeProgram("ps_3_0\ndcl_color v1\ndcl_normal v2\ndcl_texcoord v3\nmov oC0, v2"),
                    "ATTRIB v1 = fragment.color.primary;\nATTRIB v2 = fragment.texcoord[1];\n"
                    "ATTRIB v3 = fragment.texcoord[0];\n"));
    // The setting outlasts the call, so it is turned off again before anything is checked. While
    // it is on, color inputs have red and blue exchanged through .zyxw.
    D3DShader_SetSwizzleD3DCOLOR(true);
    const std::string program = MakeProgram("vs_3_0\ndcl_color v1\ndcl_position o0\nmov o0, v1");
    D3DShader_SetSwizzleD3DCOLOR(false);
    EXPECT_TRUE(Has(program, "ATTRIB v1_bgra = vertex.attrib[1];\n"));
    EXPECT_TRUE(Has(program, "TEMP v1;\nMOV v1, v1_bgra.zyxw;\n"));
}

// Only one maker's drivers take these.
TEST(ARBTranslation, UsesOptionsOfTheDriver) {
    PlainDisplay display;
    display.Caps().hasNVVertexProgram3 = true;
    display.Caps().hasNVFragmentProgram2 = true;
    const std::string jumps = MakeProgram(
        "vs_3_0\ndcl_position v0\ndcl_position o0\nmova a0.x, v0\nif_gt v0.x, v0.y\nmov_sat r0, c[a0.x]\n"
        "else\nmov r0, c[a0.x]\nendif\nmov o0, r0");
    EXPECT_TRUE(jumps.starts_with("!!ARBvp1.0\nOPTION NV_vertex_program3;\n"));
    // The branch tests the opposite, LE for a gt, because it jumps to the else part. Both parts
    // load a0.x, since a load in one is not carried out when the other runs.
    EXPECT_TRUE(Has(jumps, "SUBC rIFC, v0.x, v0.y;\n"
                           "BRA labelif_0 (LE.x); # IF GT.x\n"
                           "ARL a0.x, rAddr.x;\n"
                           "MOV_SAT r0, c[a0.x + 0];\n"
                           "BRA labelif_1;\n"
                           "labelif_0: # ELSE\n"
                           "ARL a0.x, rAddr.x;\n"
                           "MOV r0, c[a0.x + 0];\n"
                           "labelif_1: # ENDIF\n"));
    const std::string blocks = MakeProgram(
        "ps_3_0\ndcl_texcoord v0\ndcl_2d s0\ndcl vFace\ndefi i0, 3, 0, 0, 0\nrep i0\nif_lt v0.x, vFace.x\n"
        "texldl r0, v0, s0\nendif\nbreak_ge r0.x, v0.y\nendrep\ndsx r1, v0\nmul oC0, r0, r1");
    EXPECT_TRUE(blocks.starts_with("!!ARBfp1.0\nOPTION NV_fragment_program2;\n"));
    // These programs have real blocks instead of labels, so conditions stay as written: lt gives
    // IF LT.x and break_ge gives BRK (GE.x).
    EXPECT_TRUE(Has(blocks, "MOV vFace, vFaceGL.x;\n"
                            "REP i0.x;\n"
                            "SUBC rIFC, v0.x, vFace.x;\n"
                            "IF LT.x;\n"
                            "TXL r0, v0, texture[0], 2D;\n"
                            "ENDIF;\n"
                            "SUBC rBRK, r0.x, v0.y;\n"
                            "BRK (GE.x);\n"
                            "ENDREP;\n"
                            "DDX r1, v0;\n"));
}

TEST(ARBTranslation, SaysWhatIsWrong) {
    const PlainDisplay display;
    // The whole text is compared, with the newline that ends it. Several cases use the first value
    // past a limit, such as s16 or texcoord8. Offset 70 fails here in vs_1_1, though vs_2_0 takes
    // it in LoadsAddressesWhenOperandsNeedThem. The first entry names std::pair because the bare
    // braces after it take their type from it.
    for (const auto& [assembly, errors] : {
             std::pair{"vs_3_1\nnop", "vs_3_1 not supported for ARB"},
             {"vs_2_0\nsgn r0, r1, r2, r3", "Unimplemented opocde 'sgn'"},
             {"vs_2_0\nif_gt r0.x, r1.x\nendif", "D3DSIO_IFC unimplemented opcode"},
             {"vs_2_0\nendif", "Encountered D3DSIO_ENDIF with no matching IF"},
             {"vs_2_0\nelse", "Encountered D3DSIO_ELSE with no matching IF"},
             {"ps_3_0\nrep i0\nendrep", "D3DSIO_REP unimplemented opcode"},
             {"vs_2_0\nendrep", "Encountered D3DSIO_ENDREP with no matching REP"},
             {"vs_1_1\nmov r0, c[a0.x + 70]", "indirect offset 70 is out of range (max: 63)"},
             {"vs_2_0\nmov r0, c1009", "c[1009] exceeds sMaxSupportedConst (1009)"},
             {"vs_2_0\nmov r0, b0", "Unsupported register type 'b'"},
             {"ps_2_0\ndsy r0, r1", "DSY not supported on this system"},
             {"ps_3_0\ntexldl r0, r1, s0", "TEXLDL not supported in pixel shaders on this system"},
             {"ps_3_0\ntexld r0, r1, s16", "Pixel shader accessing stage 16, which exceeds MAX_SAMPLERS"},
             {"ps_3_0\ndcl_texcoord8 v0", "DCL: ps input 'texcoord8' exceeds MAX_STAGES"},
             {"ps_3_0\ndcl_color2 v0", "DCL: Unsupported ps input 'color2'"},
             {"vs_3_0\ndcl_texcoord9 o0", "DCL: Unsupported vs output 'texcoord9'"},
             {"ps_1_1\ntexm3x2tex t1, t0", "D3DSIO_TEXM3x2TEX must be preceded by D3DSIO_TEXM3x2PAD"},
             {"ps_1_1\ntexm3x2pad t1, t0\nmov r0, t0",
              "texm3x2pad must be followed by texm3x2tex or texm3x2depth"},
             {"ps_1_1\ntexm3x3pad t1, t0\ntex t2", "texm3x3pad must be repeated"},
             {"ps_1_1\ntexm3x3pad t1, t0\ntexm3x3pad t2, t0\ntexm3x3tex t1, t0",
              "illegal usage in tex3x3xxx"},
         })
        EXPECT_EQ(MakeProgram(assembly), std::string("no program: ") + errors + '\n') << assembly;
    // Nine outputs for eight coordinates.
    std::string crowd = "vs_3_0\n";
    for (int i = 0; i < 9; ++i)
        crowd += "dcl_normal" + std::to_string(i) + " o" + std::to_string(i) + '\n';
    // Normals 0 to 7 use up the eight coordinates, so number 8 is the one named.
    EXPECT_NE(MakeProgram(crowd).find("DCL: No free texcoord regs available for varying 8\n"),
              std::string::npos);
    EXPECT_FALSE(D3DShader_CompileToARB(nullptr, 0, 0, nullptr, nullptr, nullptr, nullptr));
    // The errors are those of the last call alone; earlier ones are gone.
    EXPECT_EQ(D3DShader_GetTranslationErrors(), "No binary\n");
}

TEST(ARBTranslation, SurvivesDamagedShaders) {
    PlainDisplay display;
    display.Caps().hasNVVertexProgram3 = true;
    display.Caps().hasNVFragmentProgram2 = true;
    for (const char* assembly :
         {"vs_2_0\ndcl_position v0\ndef c5, 1, 2, 3, 4\nmova a0.x, v0\nmad oPos, v0, c[a0.x], c5\n"
          "m4x4 r1, v0, c0\nif_gt r0.x, r1.x\nsincos r0.xy, v0.x, c0, c1\nelse\nendif\nmov oT1.xy, r0",
          "vs_3_0\ndcl_texcoord o1\ndcl_normal o2\nmov o1, c0\nmov_sat o2, c0",
          "ps_3_0\ndcl_texcoord v0\ndcl_2d s0\nrep i0\nif_lt r0.x, r1.x\ntexldb r0, v0, s0\nendif\nendrep\n"
          "mov oC0, r0",
          "ps_1_1\ntex t0\ntexm3x3pad t1, t0\ntexm3x3pad t2, t0\ntexm3x3vspec t3, t0\nmov r0, t3"}) {
        const std::vector<DWORD> good = AssembleShader(assembly);
        size_t reached = 0;
        ForEachDamagedCopy(std::as_bytes(std::span(good)), [&](std::span<const std::byte> bytes) {
            const auto* code = reinterpret_cast<const DWORD*>(bytes.data());
            // The translator is given no length, so a copy is first measured within its bytes and
            // skipped if that yields nothing.
            if (MeasureShader(code, bytes.size()).empty())
                return;
            ++reached;
            // The flags set bits 5 to 21, Scale and Flip among them, and 0xFFFF marks sixteen
            // samplers as depth. The result is ignored: damaged code may translate or fail.
            D3DShader_CompileToARB(code, 0x3FFFE0, 0xFFFF, nullptr, nullptr, nullptr, nullptr);
        });
        EXPECT_GT(reached, good.size()) << "too few damaged copies reach the translator";
    }
}
