/*
 * Checks translated shaders against an interpreter. Agrees translates the shader's bytecode to
 * GLSL, pairs it with a plain shader for the other stage, draws one point for each test vertex
 * into a texture of floats, and compares each pixel with what Interpret computes from the same
 * inputs and constants. Judge strings many instructions together into one shader to save draws,
 * and takes them apart only when that shader fails. The constructor makes the context, the test
 * values and the framebuffer that the draws share, so IsReady should be asked before anything is
 * drawn.
 */
#include "PointBench.h"

#include <cmath>
#include <cstdlib>
#include <random>

#include "direct3d/judge/Nearness.h"
#include "direct3d/programs/Compiling.h"
#include "direct3d/shaders/Disassembler.h"
#include "platform/opengl/OpenGLES.h"

namespace judge {

namespace {

// Also the width of the target, as each vertex has a pixel of its own.
constexpr int VertexCount = 8;

// The position v0 only places the point; v1 to v4 carry the four test values of a vertex.
const std::string VertexInputs = "dcl_position v0\ndcl_texcoord v1\ndcl_texcoord1 v2\ndcl_texcoord2 v3\n"
                                 "dcl_texcoord3 v4\n";
// The running result is kept in r11 and starts from c0, which the constructor sets to 0. Filling
// r0 gives the components that a write mask leaves out a known value.
const std::string Sum = "mov r11, c0\nmov r0, c1\n";

// What shows the results of the other shader, or gives it its input.
constexpr const char* ShowCoordinates = "ps_2_0\ndcl t0\nmov oC0, t0";
constexpr const char* ShowCoordinates3 = "ps_3_0\ndcl_texcoord v0\nmov oC0, v0";
// The last two values also go out as colors, which pixel shaders before version 3 read as v0 and
// v1.
const std::string PassVertex = "vs_2_0\n" + VertexInputs +
                               "mov oPos, v0\nmov oT0, v1\nmov oT1, v2\nmov oT2, v3\nmov oT3, v4\n"
                               "mov oD0, v3\nmov oD1, v4";
const std::string PassVertex3 =
    "vs_3_0\n" + VertexInputs +
    "dcl_position o0\ndcl_texcoord o1\ndcl_texcoord1 o2\ndcl_texcoord2 o3\ndcl_texcoord3 o4\n"
    "mov o0, v0\nmov o1, v1\nmov o2, v2\nmov o3, v3\nmov o4, v4";

bool IsPixelShader(const std::vector<DWORD>& code) {
    // The first token begins with 0xFFFF for pixel shaders and 0xFFFE for vertex shaders, so the
    // lowest bit of that half tells them apart.
    return code[0] >> 16 & 1;
}
bool IsVersion3(const std::vector<DWORD>& code) {
    // The major version is the second lowest byte: 0xFFFE0300 gives 3.
    return (code[0] >> 8 & 0xFF) == 3;
}

// As the device makes it; the current one while it lives.
class Program {
public:
    Program(const std::string& vertexText, const std::string& pixelText) {
        std::string reasons;
        for (const auto& [kind, text] :
             {std::pair{GL_VERTEX_SHADER, &vertexText}, {GL_FRAGMENT_SHADER, &pixelText}}) {
            const GLuint shader = PLXCreateGLSLShader(kind, *text, reasons);
            EXPECT_NE(shader, 0u) << reasons << *text;
            glAttachShader(id, shader);
            // Only marks the shader, which stays alive as long as it is attached and goes away
            // with the program.
            glDeleteShader(shader);
        }
        EXPECT_TRUE(LinkProgram(id, reasons)) << reasons << vertexText << pixelText;
        glUseProgram(id);
    }
    ~Program() { glDeleteProgram(id); }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    // Made before the constructor's body runs, which already attaches shaders to it.
    const GLuint id = glCreateProgram();
};

std::string ListingOf(const std::vector<DWORD>& code) {
    ID3DXBuffer* buffer = nullptr;
    if (FAILED(D3DShader_Disassemble(code.data(), &buffer, false)))
        return "no listing\n";
    // Copies the text, because the buffer that holds it is released next.
    std::string text = static_cast<const char*>(buffer->GetBufferPointer());
    buffer->Release();
    return text;
}

} // namespace

const Version Vertex11 = {
    "vs_1_1\n" + VertexInputs + Sum, "mov oPos, v0\nmov oT0, r11", "v1", "v2", "v3", "v4"};
// Copies the end from Vertex11, which therefore has to be defined above it.
const Version Vertex20 = {"vs_2_0\n" + VertexInputs + Sum, Vertex11.end, "v1", "v2", "v3", "v4"};
const Version Vertex30 = {"vs_3_0\n" + VertexInputs + "dcl_position o0\ndcl_texcoord o1\n" + Sum,
                          "mov o0, v0\nmov o1, r11",
                          "v1",
                          "v2",
                          "v3",
                          "v4"};
// The operands a and b come from constants here, as texcoord limits the coordinate to between 0
// and 1, which suits u.
const Version Pixel11 = {"ps_1_1\ntexcoord t0\n" + Sum, "mov r0, r11", "c1", "c2", "t0", "v1"};
const Version Pixel14 = {
    "ps_1_4\ntexcrd r1.xyz, t0\nmov r1.w, c1\n" + Sum, "mov r0, r11", "r1", "c2", "v0", "v1"};
const Version Pixel20 = {
    "ps_2_0\ndcl t0\ndcl t1\ndcl t2\ndcl t3\n" + Sum, "mov oC0, r11", "t0", "t1", "t2", "t3"};
const Version Pixel30 = {"ps_3_0\ndcl_texcoord v0\ndcl_texcoord1 v1\ndcl_texcoord2 v2\ndcl_texcoord3 v3\n" +
                             Sum,
                         "mov oC0, r11",
                         "v0",
                         "v1",
                         "v2",
                         "v3"};

PointBench::PointBench(PictureBench::Kind kind, float tolerance)
    : m_tolerance(tolerance) {
    // These few pixels aren't worth the driver's threads, nor the time that it takes to make fast code.
    setenv("LP_NUM_THREADS", "0", 1);
    // Like the line before, this has to be set before the context is created, since the driver
    // reads it while starting up.
    setenv("GALLIVM_PERF", "nopt", 1);
    m_context = std::make_unique<PictureBench>(16, 16, kind);

    // The fixed seed gives the same values in every run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto number = [&](float low, float high) {
        // Moves in steps of 1/1024 of the range and never reaches high: from -2 to 2, a remainder
        // of 512 gives 0.
        return low + (high - low) * (random() % 1024) / 1024.0F;
    };
    const auto vector = [&](float low, float high) {
        return Float4{number(low, high), number(low, high), number(low, high), number(low, high)};
    };
    for (int i = 0; i < VertexCount; ++i)
        vertices.push_back({vector(-2, 2), vector(-2, 2), vector(0, 1), vector(0.25F, 2)});
    // Where comparisons and whole parts turn over.
    vertices[0] = {Float4{0, 0.5F, 1, -1}, {0, 0.5F, -1, 1}, {0, 1, 0.5F, 1}, {1, 0.5F, 2, 1}};
    for (Float4& value : constants.floats)
        value = vector(-1, 1);
    constants.floats[0] = {};

    glGenTextures(1, &m_texture);
    glBindTexture(GL_TEXTURE_2D, m_texture);
    // Floats of full size keep results below 0 and above 1, which a usual target would cut off.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, VertexCount, 1, 0, GL_RGBA, GL_FLOAT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glBindTexture(GL_TEXTURE_2D, 0);
    glGenFramebuffers(1, &m_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture, 0);
    glViewport(0, 0, VertexCount, 1);
    // Not every driver can draw to such a texture, hence the question instead of a failure here.
    m_isReady = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

// The context is a member and so is destroyed after this body, which still needs it.
PointBench::~PointBench() {
    glDeleteFramebuffers(1, &m_framebuffer);
    glDeleteTextures(1, &m_texture);
}

void PointBench::Judge(const Version& version, const std::vector<std::string>& pieces) {
    const auto join = [&](std::span<const std::string> some) {
        std::string text = version.start;
        // Rotating r11 before subtracting keeps equal results from cancelling out. If r0 is (1, 2,
        // 3, 4) twice, r11 goes from 0 to (1, 2, 3, 4) and then to (-1, -1, -1, 3).
        for (const std::string& piece : some)
            text += piece + "\nsub r11, r0, r11.yzwx\n";
        return AssembleShader(text + version.end);
    };
    const testing::AssertionResult all = Agrees(join(pieces));
    if (all)
        return;
    int wrong = 0;
    for (const std::string& piece : pieces) {
        const testing::AssertionResult alone = Agrees(join({&piece, 1}));
        EXPECT_TRUE(alone) << piece;
        // Stops at the fifth failure, so that one broken feature doesn't flood the log.
        if (!alone && ++wrong == 5)
            break;
    }
    // Reached with 0 if each piece passes alone, which leaves the way they work together as the
    // cause.
    EXPECT_TRUE(wrong) << "Only together: " << all.message();
}

std::vector<Registers> PointBench::Interpret(const std::vector<DWORD>& code, const Texture& texture) const {
    const Shader shader(code);
    std::vector<Registers> runs(vertices.size());
    for (size_t i = 0; i < vertices.size(); ++i) {
        const Vertex& vertex = vertices[i];
        const bool isPixelShader = IsPixelShader(code);
        for (int k = 0; k < 4; ++k) {
            const bool colors = isPixelShader && !IsVersion3(code);
            // Vertex shaders find the four values in v1 to v4, pixel shaders of version 3 in v0 to
            // v3. Earlier pixel shaders have only colors there, the third and fourth value, as
            // PassVertex hands them over.
            runs[i].At(File::Input, k + !isPixelShader) = vertex[colors ? 2 + k % 2 : k];
            if (isPixelShader)
                runs[i].At(File::Texture, k) = vertex[k];
        }
        shader.Run(runs[i], constants, texture);
    }
    return runs;
}

std::optional<std::string> PointBench::Translate(std::vector<DWORD> code, const PLXShaderMapKey& key) const {
    // Changes the code, which is why the function takes its own copy.
    HLSLUtils::PLX_InsertDefaultCTAB(code);
    return D3DShader_Translate(code.data(), key, false, nullptr, nullptr, nullptr, nullptr);
}

testing::AssertionResult PointBench::Agrees(const std::vector<DWORD>& code, const PLXShaderMapKey& key,
                                            const Texture& texture) {
    const auto text = Translate(code, key);
    if (!text || !D3DShader_GetTranslationErrors().empty())
        return testing::AssertionFailure() << D3DShader_GetTranslationErrors() << ListingOf(code);
    // The stage that isn't tested must be of version 3 exactly when the tested one is.
    const std::string other = IsPixelShader(code) ? IsVersion3(code) ? PassVertex3 : PassVertex
                              : IsVersion3(code)  ? ShowCoordinates3
                                                  : ShowCoordinates;
    const auto partner = Translate(AssembleShader(other), {.textureTypes = AllSamplers});
    const std::vector<Float4> drawn = IsPixelShader(code) ? Draw(*partner, *text) : Draw(*text, *partner);
    std::vector<Registers> runs = Interpret(code, texture);
    for (size_t i = 0; i < vertices.size(); ++i) {
        // Discarded pixels keep the cleared 0. A vertex shader's result is in output 0, or in
        // output 1 for version 3, where o0 is the position.
        const Float4 expected = runs[i].discarded     ? Float4{}
                                : IsPixelShader(code) ? runs[i].At(File::PixelColor, 0)
                                                      : runs[i].At(File::CoordinateOutput, IsVersion3(code));
        const testing::AssertionResult same = IsNear(expected, drawn[i], m_tolerance);
        if (!same)
            return testing::AssertionFailure()
                   << same.message() << " for " << testing::PrintToString(vertices[i]) << '\n'
                   << ListingOf(code) << *text;
    }
    return testing::AssertionSuccess();
}

std::vector<Float4> PointBench::Draw(const std::string& vertexText, const std::string& pixelText) const {
    const Program program(vertexText, pixelText);
    // Both stages get the same constants. A stage without constants has no such uniform, and
    // OpenGL ignores the location of -1.
    for (const char* name : {"vs_c", "ps_c"})
        glUniform4fv(glGetUniformLocation(program.id, name), 200, constants.floats[0].data());
    for (int i = 0; i < 4; ++i)
        glUniform1i(glGetUniformLocation(program.id, ("ps_texture_s" + std::to_string(i)).c_str()), i);
    return DrawPoints(
        [&](int input) { return glGetAttribLocation(program.id, ('v' + std::to_string(input)).c_str()); });
}

std::vector<Float4> PointBench::DrawPoints(const std::function<int(int)>& findAttribute) const {
    std::vector<Float4> places;
    // The middle of pixel i in a row from -1 to 1: with 8 pixels, i = 0 gives 1/8 - 1 = -0.875.
    for (int i = 0; i < VertexCount; ++i)
        places.push_back({(2 * i + 1.0F) / VertexCount - 1, 0, 0, 1});
    const auto setAttribute = [&](int input, const void* data, size_t stride) {
        const GLint location = findAttribute(input);
        // The compiler drops inputs that the shader doesn't use, and those have no location.
        if (location < 0)
            return;
        // The pointer refers to the caller's memory, which is read only at the draw, so the arrays
        // must live until then.
        glVertexAttribPointer(location, 4, GL_FLOAT, GL_FALSE, static_cast<GLsizei>(stride), data);
        glEnableVertexAttribArray(location);
    };
    setAttribute(0, places.data(), sizeof(Float4));
    for (int i = 0; i < 4; ++i)
        setAttribute(i + 1, &vertices[0][i], sizeof(Vertex));

    glClear(GL_COLOR_BUFFER_BIT);
    glDrawArrays(GL_POINTS, 0, VertexCount);
    // Locations differ between programs, and an array left enabled would still point to places,
    // which is gone after this call.
    for (int i = 0; i < 8; ++i)
        glDisableVertexAttribArray(i);
    std::vector<Float4> colors(vertices.size());
    // Pixels come from left to right, so colors[i] belongs to vertex i.
    glReadPixels(0, 0, VertexCount, 1, GL_RGBA, GL_FLOAT, colors.data());
    return colors;
}

} // namespace judge
