/*
 * Draws points whose pixel shaders look up textures and compares them with the interpreter, which
 * gets its texels from functions here that need no graphics driver. TexelAt() defines the contents
 * for both sides: TestTexture uploads them, while Square() and FindOnCube() find the texel that a
 * coordinate or direction means. Colours are themselves the middles of texels, so a lookup can
 * feed the next one. Coordinates stay away from texel edges, by construction for squares and by
 * drawing new numbers for cubes.
 */
#include <cmath>
#include <random>

#include "direct3d/judge/ARBPointBench.h"
#include "platform/opengl/OpenGLES.h"

using namespace judge;

namespace {

constexpr int Size = 8;
constexpr int Faces = 6;

// Where a texel stands, in the middle of another texel of each: colours can be coordinates again.
Float4 TexelAt(int x, int y, int face = 0) {
    // Wraps around at 8, so callers may pass larger numbers, but not negative ones. Column 1 gives
    // 1.5 / 8 = 0.1875.
    const auto center = [](int i) { return (i % Size + 0.5F) / Size; };
    return {center(x), center(y), center(3 * x + face), center(x + 5 * y)};
}

// Textures repeat mirrored: plain repetition would hide coordinates that are wrong by 1.
int Fold(float coordinate) {
    // The mask keeps one period of 16 texels, below zero too. A coordinate of 1.0625 gives 8 and
    // folds to 7; -0.0625 gives -1, then 15, and folds to 0.
    const int texel = static_cast<int>(std::floor(coordinate * Size)) & (2 * Size - 1);
    return texel < Size ? texel : 2 * Size - 1 - texel;
}

Float4 Square(const Float4& at) {
    return TexelAt(Fold(at[0]), Fold(at[1]));
}

// Where a direction leaves the cube: the face, and the place on it from the top left corner.
struct CubePlace {
    int face;
    float x;
    float y;
};

// The largest component picks the face, with x before y before z when they tie, and the other two
// are divided by its length. Direction (2, 1, -1) leaves through face 0 at ((0.5 + 1) / 2, (-0.5 +
// 1) / 2) = (0.75, 0.25).
CubePlace FindOnCube(const Float4& direction) {
    const auto [x, y, z, w] = direction;
    const float ax = std::abs(x);
    const float ay = std::abs(y);
    const float az = std::abs(z);
    const auto place = [](int face, float right, float down, float length) {
        return CubePlace{face, (right / length + 1) / 2, (down / length + 1) / 2};
    };
    if (ax >= ay && ax >= az)
        return x > 0 ? place(0, -z, -y, ax) : place(1, z, -y, ax);
    if (ay >= az)
        return y > 0 ? place(2, x, z, ay) : place(3, x, -z, ay);
    return z > 0 ? place(4, x, -y, az) : place(5, -x, -y, az);
}

// Leaves the texture bound to the unit.
class TestTexture {
public:
    // Needs a current context and changes the active unit, which stays at this one.
    TestTexture(int unit, GLenum target, bool isUpsideDown) {
        glActiveTexture(GL_TEXTURE0 + unit);
        glGenTextures(1, &m_name);
        glBindTexture(target, m_name);
        const bool isCube = target == GL_TEXTURE_CUBE_MAP;
        for (int face = 0; face < (isCube ? Faces : 1); ++face) {
            std::vector<Float4> texels;
            for (int y = 0; y < Size; ++y)
                for (int x = 0; x < Size; ++x)
                    texels.push_back(TexelAt(x, isUpsideDown ? Size - 1 - y : y, face));
            glTexImage2D(isCube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + face : target, 0, GL_RGBA32F, Size, Size,
                         0, GL_RGBA, GL_FLOAT, texels.data());
        }
        // Level 0 is the only one uploaded. The default minifying filter expects mipmaps and would
        // leave the texture incomplete.
        glTexParameteri(target, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(target, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
        if (!isCube)
            for (const GLenum direction : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
                glTexParameteri(target, direction, GL_MIRRORED_REPEAT);
    }
    ~TestTexture() { glDeleteTextures(1, &m_name); }
    TestTexture(const TestTexture&) = delete;
    TestTexture& operator=(const TestTexture&) = delete;

private:
    GLuint m_name = 0;
};

void JudgeSquares(PointBench&& bench) {
    if (!bench.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    for (int i = 0; i < static_cast<int>(bench.vertices.size()); ++i) {
        const Float4 a = TexelAt(i, 3 * i + 1);
        // A w of 2 undoes the doubling, so a projected lookup lands on b, while the 3 in the first
        // coordinates shows up a division that should not happen. In the matrix programs _bx2
        // turns a colour into odd eighths; half the sum of three such numbers is an odd sixteenth,
        // again the middle of a texel.
        const Float4 b = TexelAt(5 * i, i + 2);
        // The second ones are projected. The others turn colours into coordinates.
        bench.vertices[i] = {Float4{a[0], a[1], 0.25F, 3},
                             {2 * b[0], 2 * b[1], 7, 2},
                             {0.5F, -0.5F, 0.5F, 1},
                             {-0.5F, 0.5F, 0.5F, 1}};
    }
    // The rows are uploaded in the opposite order and the key's flags change with them, yet the
    // expected texel stays that of Square().
    for (const bool isUpsideDown : {false, true}) {
        SCOPED_TRACE(isUpsideDown ? "upside down" : "upright");
        const TestTexture textures[] = {{0, GL_TEXTURE_2D, isUpsideDown},
                                        {1, GL_TEXTURE_2D, isUpsideDown},
                                        {2, GL_TEXTURE_2D, isUpsideDown},
                                        {3, GL_TEXTURE_2D, isUpsideDown}};
        const PLXShaderMapKey key{.flags = isUpsideDown ? 0x3FFFC0u : 0, .textureTypes = AllSamplers};
        for (const char* program : {
                 "ps_1_1\ntex t0\nmov r0, t0",
                 "ps_1_1\ntex t0\ntexreg2ar t1, t0\nmov r0, t1",
                 "ps_1_1\ntex t0\ntexreg2gb t1, t0\nmov r0, t1",
                 "ps_1_1\ntex t0\ntexm3x2pad t2, t0_bx2\ntexm3x2tex t3, t0_bx2\nmov r0, t3",
                 "ps_1_4\ntexld r0, t0\ntexld r1, t0\nadd r0, r0, r1.wzyx",
                 "ps_1_4\ntexcrd r1.xy, t1_dw.xyw\nmov r1.zw, c0\nphase\ntexld r0, r1\nadd r0, r0, r1",
                 "ps_2_0\ndcl t0\ndcl_2d s0\ntexld r0, t0, s0\nmov oC0, r0",
                 "ps_2_0\ndcl t1\ndcl_2d s1\ntexldp r0, t1, s1\nmov oC0, r0",
                 "ps_2_0\ndcl t0\ndcl_2d s1\ntexldb r0, t0, s1\ntexld r1, r0, s1\nadd r0, r0, r1\nmov oC0, "
                 "r0",
                 "ps_3_0\ndcl_texcoord v0\ndcl_texcoord1 v1\ndcl_2d s2\ntexld r0, v0.yxzw, s2\nmov r1, c0\n"
                 "texldp r1.yw, v1.yxzw, s2\nadd oC0, r0, r1",
             })
            EXPECT_TRUE(bench.Agrees(AssembleShader(program), key,
                                     [](unsigned, const Float4& at) { return Square(at); }));
    }
}

void JudgeCubes(PointBench&& bench) {
    if (!bench.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    // Away from the edges of texels, where rounding decides.
    float margin = 1;
    const Texture cube = [&](unsigned sampler, const Float4& at) {
        // Sampler 0 reads the flat texture and does not count towards the margin, because its
        // coordinates are made from TexelAt().
        if (sampler == 0)
            return Square(at);
        const auto [face, x, y] = FindOnCube(at);
        // Measured in texels. Edges of a face lie at 0 and 8, so a direction that nearly changes
        // face lowers the margin as well.
        for (const float place : {x * Size, y * Size})
            margin = std::min(margin, std::abs(place - std::round(place)));
        return TexelAt(Fold(x), Fold(y), face);
    };
    // Unit 2 stays empty because none of the programs samples it.
    const TestTexture textures[] = {
        {0, GL_TEXTURE_2D, false}, {1, GL_TEXTURE_CUBE_MAP, false}, {3, GL_TEXTURE_CUBE_MAP, false}};
    std::mt19937 random(1);
    const auto number = [&] { return static_cast<float>(random() % 4096) / 1024 - 2; };
    for (const char* program : {
             "ps_2_0\ndcl t1\ndcl_cube s1\ntexld r0, t1, s1\nmov oC0, r0",
             "ps_2_0\ndcl t1\ndcl_cube s1\ntexldp r0, t1, s1\nmov oC0, r0",
             "ps_1_1\ntex t0\ntexm3x3pad t1, t0_bx2\ntexm3x3pad t2, t0_bx2\ntexm3x3vspec t3, t0_bx2\nmov r0, "
             "t3",
         }) {
        // Interpret() runs here for its calls to cube, which lower the margin. One lookup at 3.02
        // leaves 0.02, and all the vertices get new numbers. The generator's fixed seed makes the
        // accepted ones the same in every run.
        do {
            margin = 1;
            for (Vertex& vertex : bench.vertices) {
                for (Float4& value : vertex)
                    value = {number(), number(), number(), number()};
                vertex[0] = TexelAt(random() % Size, random() % Size);
            }
            bench.Interpret(AssembleShader(program), cube);
        } while (margin < 0.05F);
        EXPECT_TRUE(bench.Agrees(AssembleShader(program), {.textureTypes = AllSamplers}, cube));
    }
}

} // namespace

TEST(TextureLookups, ReadTheTexelThatIsMeant) {
    JudgeSquares(PointBench());
}

TEST(TextureLookups, ARBProgramsReadTheTexelThatIsMeant) {
    JudgeSquares(ARBPointBench());
}

TEST(TextureLookups, FindTheirWayAroundACube) {
    JudgeCubes(PointBench());
}

TEST(TextureLookups, ARBProgramsFindTheirWayAroundACube) {
    JudgeCubes(ARBPointBench());
}
