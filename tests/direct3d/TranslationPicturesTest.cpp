/*
 * Runs translated shaders through the OpenGL compiler, so that a wrong text shows up as a compile
 * log. Nested loops multiply out operations, masks, sources, flags and texture types, and
 * ExpectCompiles translates and compiles each program. The last test goes on to link and draw, to
 * show that a substituted text changes the pixels. A PictureBench and a PlainDisplay live as long
 * as each test that translates.
 */
#include <gtest/gtest.h>

#include "pictures/PictureBench.h"
#include "platform/Hooks.h"
#include "platform/app/Application.h"
#include "tests/direct3d/LinkedProgram.h"
#include "tests/direct3d/TranslatedShaders.h"

namespace {

// The ASSERT leaves only this function, so a missing translation doesn't end the caller's loops,
// and the lines after it may dereference the optional. Errors are checked separately because a
// failed translation can still return a text.
void ExpectCompiles(const std::string& assembly, const PLXShaderMapKey& key = {.textureTypes = AllSamplers}) {
    const auto glsl = TranslateShader(assembly, key);
    EXPECT_EQ(D3DShader_GetTranslationErrors(), "") << assembly;
    ASSERT_TRUE(glsl) << assembly;
    EXPECT_EQ(CompileTranslated(*glsl), "") << assembly << '\n' << *glsl;
}

// The assembly placed between the two must end with a line break. In pixel shaders 1.x r0 is
// itself the output, so their end is empty.
struct Version {
    const char* start;
    const char* end;
};
constexpr Version Vertex1 = {"vs_1_1\ndcl_position v0\ndcl_normal v1\n", "mov oPos, r0\n"};
constexpr Version Vertex2 = {"vs_2_0\ndcl_position v0\ndcl_normal v1\n", "mov oPos, r0\n"};
constexpr Version Vertex3 = {"vs_3_0\ndcl_position v0\ndcl_normal v1\ndcl_position o0\n", "mov o0, r0\n"};
constexpr Version Pixel1 = {"ps_1_1\n", ""};
constexpr Version Pixel14 = {"ps_1_4\n", ""};
constexpr Version Pixel2 = {"ps_2_0\ndcl v0\ndcl t0\n", "mov oC0, r0\n"};
constexpr Version Pixel3 = {"ps_3_0\ndcl_texcoord v0\n", "mov oC0, r0\n"};
constexpr Version AllVersions[] = {Vertex1, Vertex2, Vertex3, Pixel1, Pixel14, Pixel2, Pixel3};

} // namespace

TEST(TranslationPictures, ArithmeticCompilesWithEveryMaskAndModifier) {
    const PictureBench bench(8, 8);
    const PlainDisplay display;
    // A capital S stands for a source that must be one component.
    for (const std::string operation :
         {"mov s", "mova s",  "add s s", "sub s s", "mad s s s", "mul s s",   "rcp S",
          "rsq S", "dp3 s s", "dp4 s s", "min s s", "max s s",   "slt s s",   "sge s s",
          "exp S", "log S",   "logp S",  "expp S",  "lit s",     "dst s s",   "lrp s s s",
          "frc s", "pow S S", "abs s",   "nrm s",   "cnd s s s", "cmp s s s", "dp2add s s S"}) {
        for (const Version& version : AllVersions) {
            // Five masks times five sources give 25 instructions, gathered in one program to save
            // compilations.
            std::string assembly = version.start;
            for (const char* mask : {".x", ".w", ".yz", ".xyz", ""}) {
                for (const char* source : {"r1", "r1.zxyw", "-r1.w", "r1_bias", "c0_bx2.yyyy"}) {
                    // For example, "mad s s s" with the mask .x and the source -r1.w becomes
                    // "mad_sat r0.x -r1.w -r1.w -r1.w".
                    std::string line = operation;
                    const size_t name = line.find(' ');
                    line.insert(name, std::string("_sat r0") + mask);
                    // Starts at index 1 because line[i - 1] needs a character before it; this also
                    // passes over the first letter of sub or slt. Only letters after a blank are
                    // replaced, so the s in _sat or in an inserted r1_bias stays.
                    for (size_t i = 0; (i = line.find_first_of("sS", i + 1)) != std::string::npos;)
                        if (line[i - 1] == ' ')
                            line.replace(i, 1, line[i] == 's' ? source : "r2.y");
                    assembly += line + '\n';
                }
            }
            ExpectCompiles(assembly + version.end);
        }
    }
}

TEST(TranslationPictures, OtherInstructionsCompile) {
    const PictureBench bench(8, 8);
    const PlainDisplay display;
    // Forms that the table above can't build, such as nested loops, relative addresses in both
    // spellings and sincos with and without its constants.
    const std::tuple<Version, const char*> programs[] = {
        {Vertex2, "sincos r0.xy, r1.x, c0, c1\nsincos r0.x, r1.x, c0, c1\nsincos r0.y, r1.w, c0, c1"},
        {Pixel3, "sincos r0.xy, r1.x\nsincos r0.y, r1.x\ndsx r0, v0\ndsy r0.xy, v0"},
        {Vertex2, "defi i0, 3, 0, 1, 0\nrep i0\nadd r0, r0, r1\nendrep\nif_lt r0.x, r1.y\nmov r0, r1\nelse\n"
                  "mov r0, r2\nendif"},
        {Pixel3,
         "defi i1, 3, 0, 1, 0\nrep i1\nrep i1\nif_ge r0.x, r1.y\nbreak_gt r0.x, r1.x\nendif\nendrep\nendrep"},
        {Vertex1, "mov a0.x, v1.x\nmov r0, c[a0.x + 5]\nadd r0, r0, c3[a0.x]"},
        {Vertex2,
         "def c7, 1, 2, 3, 4\ndef c8, 1, 2, 3, 4\nmova a0.xy, v1\nmov r0, c7[a0.y]\nmov oPts.x, r0.x\n"
         "mov oFog, r0.x\nmov oD1, r0\nmov oT3.xy, r0"},
        {Vertex2, "mov oPts, r0.x\nmov oFog.x, r0.x"},
        {Vertex3, "dcl_psize o1.x\ndcl_texcoord2 o2.xy\nmov o1.x, r0.x\nmov o2.xy, r0"},
        {Pixel3, "dcl vPos.xy\ndcl vFace\nmul r0, vPos.xyxy, c0\ncmp r0, vFace, r1, r2\nmov oDepth, r0.x"},
        {Pixel2, "mov oC1, r0\nmov oDepth, r0.x\ntexkill r0"},
        {Pixel1, "def c1, 1e20, -1e-20, 0, 1\ntexcoord t0\ntexkill t1\ncnd r0, r0.a, t0, c1"},
        {Pixel14,
         "texcrd r0.xyz, t0\ntexcrd r1.xy, t1_dw.xyw\ntexld r2, r0\nphase\ntexld r3, t1\ncnd r0, r0, r1, r2"},
    };
    for (const auto& [version, text] : programs)
        ExpectCompiles(std::string(version.start) + text + '\n' + version.end);
}

TEST(TranslationPictures, LookupsCompileForEveryTexture) {
    const PictureBench bench(8, 8);
    const PlainDisplay display;
    const char* programs[] = {
        "ps_1_1\ntex t0\nmov r0, t0",
        "ps_1_1\ntex t0\ntexreg2ar t1, t0\ntexreg2gb t2, t0\nadd r0, t1, t2",
        "ps_1_1\ntex t0\ntexm3x2pad t1, t0_bx2\ntexm3x2tex t2, t0_bx2\nmov r0, t2",
        "ps_1_1\ntex t0\ntexm3x3pad t1, t0\ntexm3x3pad t2, t0\ntexm3x3vspec t3, t0\nmov r0, t3",
        "ps_2_0\ndcl t0\ndcl_2d s0\ntexld r0, t0, s0\ntexldp r1, t0, s0\ntexldb r2.xy, t0, s0\nmov oC0, r0",
        "ps_3_0\ndcl_texcoord v0\ndcl_cube s1\ntexld r0, v0.zyxw, s1\nmov oC0, r0",
    };
    // A 1 in each of sixteen fields of three bits. Multiplying by a value below 8 copies it to
    // each field without a carry: 5 gives binary 101 sixteen times.
    constexpr uint64_t eachSampler = 0x249249249249;
    // Flags bits 6 to 21 are tried all clear and all set. Depth samplers come on only with a
    // swizzle other than 0.
    for (const uint64_t type :
         {TextureType1D, TextureType2D, TextureTypeCube, TextureTypeShadow2D, TextureTypeAsDeclared})
        for (const uint32_t flags : {0u, 0x3FFFC0u})
            for (const uint64_t swizzle : {0, 5, 6})
                for (const char* program : programs)
                    ExpectCompiles(program, {.flags = flags,
                                             .alphaTest = 13,
                                             .textureTypes = type * eachSampler,
                                             .textureSwizzles = swizzle * eachSampler,
                                             .depthSamplers = swizzle ? 0xFFFFu : 0});
}

// The ocean's height is taken from its mesh, not from a constant.
TEST(TranslationPictures, TheApplicationsTextIsWhatIsDrawn) {
    const PictureBench bench(8, 8);
    const PlainDisplay display;
    // Nothing here sets c22, and uniforms are zero after linking, so the plain dot product is 0
    // and the picture black. The application's text takes r1.z instead, which is 0.4 at each
    // corner: 0.4 * 255 = 102.
    for (const auto& [hook, expected] : {std::pair{PlatformHooks::SubstituteShader{}, Color{0, 0, 0}},
                                         {Tovan::MorvTranslationOverrideProc, Color{102, 102, 102}}}) {
        Hooks().substituteShader = hook;
        const LinkedProgram program(
            *TranslateShader("vs_1_1\ndcl_position v0\nmov r1, v0\ndp3 r7.y, r1, c22\nmov oPos, v0\n"
                             "mov oD0, r7.y",
                             {.textureTypes = AllSamplers}, nullptr, "OceanPlaneVP"),
            *TranslateShader("ps_1_1\nmov r0, v0"));
        const float corners[][4] = {{-1, -1, 0.4F, 1}, {1, -1, 0.4F, 1}, {-1, 1, 0.4F, 1}, {1, 1, 0.4F, 1}};
        const GLint position = glGetAttribLocation(program.id, "v0");
        // The pointer refers to corners itself, which must live until the draw call has read it.
        glVertexAttribPointer(position, 4, GL_FLOAT, GL_FALSE, 0, corners);
        glEnableVertexAttribArray(position);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        EXPECT_TRUE(SamePicture(Picture(8, 8, expected), ReadPicture(8, 8), 1, false));
    }
    // The hook outlives the test and would change the texts of later ones.
    Hooks().substituteShader = nullptr;
}
