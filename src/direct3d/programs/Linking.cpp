/*
 * Links a vertex and a pixel shader into an OpenGL program and gathers what drawing with it needs:
 * attribute bindings, uniform locations of the constants, special uniforms and sampler
 * assignments. CreateProgram tries the shaders as they are and, if that fails, once more with a
 * vertex shader that also writes the varyings the pixel shader reads. PLXLinkProgram then fills
 * the ShaderPair. The link has to come first, because uniform locations exist only in a linked
 * program. A failed link gives a pair whose program is 0.
 */
#include "direct3d/programs/Linking.h"

#include <algorithm>
#include <cstdio>

#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/programs/Compiling.h"
#include "direct3d/programs/OwnConstants.h"
#include "direct3d/programs/PixelShader.h"
#include "direct3d/programs/VertexShader.h"
#include "direct3d/shaders/TextFormat.h"
#include "platform/opengl/OpenGLES.h"

namespace {

// The length that OpenGL reports for a source counts the closing null, the length it returns with
// the text doesn't. For 100 characters the buffer has 101 bytes, and the last resize cuts it to
// 100.
std::string GetText(GLuint shader) {
    GLint size = 0;
    glGetShaderiv(shader, GL_SHADER_SOURCE_LENGTH, &size);
    std::string text(std::max(size, 0), '\0');
    GLsizei length = 0;
    glGetShaderSource(shader, size, &length, text.data());
    text.resize(length);
    return text;
}

// Direct3D lets a pixel shader read what the vertex shader doesn't write, OpenGL refuses such a pair. This
// adds what is missing to the text of the vertex shader: white, no fog, and otherwise zeros. Empty when
// nothing is missing.
std::string AddMissingVaryings(const std::string& vertexText, const std::string& pixelText) {
    // Has to match the vertex shader's text to the letter. A text whose main looks different is
    // left alone, and the link stays failed.
    constexpr std::string_view Main = "void main(void)\n{\n";
    constexpr std::string_view Declaration = "\nvarying vec4 ";
    const size_t main = vertexText.find(Main);
    if (main == std::string::npos)
        return {};

    std::string declarations;
    std::string values;
    // Each match starts at the line break before a declaration. Going on from start + 1 leaves the
    // break after the semicolon in place, so a declaration on the very next line is found too.
    for (size_t start = pixelText.find(Declaration); start != std::string::npos;
         start = pixelText.find(Declaration, start + 1)) {
        const size_t end = pixelText.find(';', start);
        // From behind the line break up to and including the semicolon, for example "varying vec4
        // plxgl_FogFragCoord;". The vertex shader has to contain the same line, or the varying
        // counts as missing.
        const std::string declaration = pixelText.substr(start + 1, end - start) + "\n";
        if (vertexText.find(declaration) != std::string::npos)
            continue;
        declarations += declaration;
        const size_t name = start + Declaration.size();
        const std::string varying = pixelText.substr(name, end - name);
        const bool one = varying == "plxgl_FrontColor" || varying == "plxgl_FogFragCoord";
        values += varying + (one ? " = vec4(1.0);\n" : " = vec4(0.0);\n");
    }
    if (declarations.empty())
        return {};
    // The declarations go in front of main, the assignments to its very beginning, ahead of the
    // shader's own code.
    return vertexText.substr(0, main) + declarations + std::string(Main) + values +
           vertexText.substr(main + Main.size());
}

// The second attempt, after a plain link has failed. When no varying is missing, reasons still
// holds the message of the first attempt, which is then the one that gets reported.
bool LinkWithAllVaryings(GLuint program, GLuint vertexShader, GLuint pixelShader, std::string& reasons) {
    const std::string text = AddMissingVaryings(GetText(vertexShader), GetText(pixelShader));
    if (text.empty())
        return false;
    const GLuint complete = PLXCreateGLSLShader(GL_VERTEX_SHADER, text, reasons);
    if (!complete)
        return false;
    // OpenGL ES allows one shader of a kind in a program, so the old vertex shader has to leave
    // before the new one is attached. The ShaderObject's own shader isn't changed and can go into
    // other programs.
    glDetachShader(program, vertexShader);
    glAttachShader(program, complete);
    glDeleteShader(complete); // With the program.
    return LinkProgram(program, reasons);
}

GLuint CreateProgram(const ShaderObject& vertexShader, const ShaderObject& pixelShader) {
    const GLuint program = glCreateProgram();
    glAttachShader(program, vertexShader.GetCurrentShader());
    glAttachShader(program, pixelShader.GetCurrentShader());
    std::string reasons;
    if (LinkProgram(program, reasons) || LinkWithAllVaryings(program, vertexShader.GetCurrentShader(),
                                                             pixelShader.GetCurrentShader(), reasons))
        return program;
    fprintf(stderr, "The %s and the %s don't link: %s\n", vertexShader.Describe().c_str(),
            pixelShader.Describe().c_str(), reasons.c_str());
    glDeleteProgram(program);
    return 0;
}

// Also the limit for MakeConstant: register sets other than these three, such as samplers, get 0
// and therefore no locations.
UINT CountRegisters(D3DXREGISTER_SET kind) {
    switch (kind) {
    case D3DXRS_BOOL:
        return ShaderConstants::BooleanCount;
    case D3DXRS_INT4:
        return ShaderConstants::IntegerCount;
    case D3DXRS_FLOAT4:
        return ShaderConstants::FloatCount;
    default:
        return 0;
    }
}

// OpenGL keeps an array only up to the last element that is read, and doesn't promise that the locations of
// its elements are consecutive.
ConstantUniform MakeConstant(GLuint program, const std::string& name, const UniformMapping& mapping) {
    // The comparison guards the unsigned subtraction, which would wrap around for a first register
    // behind the end. A range that starts two registers before the end and asks for five is cut to
    // two.
    const UINT registers = CountRegisters(mapping.kind);
    const UINT count =
        mapping.firstRegister < registers ? std::min(mapping.count, registers - mapping.firstRegister) : 0;
    ConstantUniform constant{mapping.kind, mapping.pixelShader, mapping.firstRegister, {}};
    for (UINT i = 0; i < count; ++i) {
        const GLint location =
            i == 0 ? mapping.location
                   : glGetUniformLocation(program, stringf("%s[%u]", name.c_str(), i).c_str());
        // Stops instead of skipping, because locations[i] belongs to register firstRegister + i.
        // For a first register of 8, the third location is that of register 10.
        if (location < 0)
            break;
        constant.locations.push_back(location);
    }
    return constant;
}

// The words of the comment that names the registers of a preshader, or null.
const DWORD* FindPreshaderRegisters(ShaderTokens shader) {
    // The comment with the registers is nested in the comment of the preshader, hence two
    // searches. One with fewer than four words is treated as absent.
    constexpr size_t Words = 4;
    const auto preshader = FindShaderComment(shader, CommentPRES);
    const auto registers = preshader ? FindShaderComment(*preshader, CommentPRSI) : std::nullopt;
    return registers && registers->size() >= Words ? registers->data() : nullptr;
}

// Called once for each shader with the same two maps; pixelShader tells the entries apart. A
// shader that wasn't translated adds nothing.
void AddUniforms(GLuint program, const ShaderObject& shader, bool pixelShader, bool perElement,
                 UniformMap& uniforms, UniformMap& specials) {
    if (!shader.IsTranslated())
        return;
    GLSLTranslator::AppendUniformsToMap(program, shader.GetConstantTable(), uniforms, specials,
                                        &shader.PLXGetNeeds(), pixelShader, perElement);
    if (const DWORD* registers = FindPreshaderRegisters(shader.GetCode()))
        GLSLTranslator::AppendPRESUniformsToMap(program, registers, uniforms, pixelShader);
}

} // namespace

AttribBindings MacParseShaderBindings(ShaderTokens vertexShader) {
    AttribBindings inputs;
    ShaderTokenReader in(vertexShader);
    while (!in.AtEnd()) {
        const auto item = in.ReadItem();
        // The size is tested first, so that item[2] exists. A declaration such as dcl_texcoord1 v3
        // gives {5, 1, 3}: usage, usage index, register. Declarations of other registers, such as
        // outputs, are passed over.
        if (item.size() == 3 && Opcode(item[0]) == D3DSIO_DCL && RegisterType(item[2]) == D3DSPR_INPUT)
            inputs.insert({item[1] & D3DSP_DCL_USAGE_MASK,
                           (item[1] & D3DSP_DCL_USAGEINDEX_MASK) >> D3DSP_DCL_USAGEINDEX_SHIFT,
                           static_cast<int32_t>(RegisterNumber(item[2]))});
    }
    return inputs;
}

ShaderPair PLXLinkProgram(IDirect3DDevice_Mac& device, const ShaderObject& vertexShader,
                          const ShaderObject& pixelShader) {
    ShaderPair pair;
    pair.program = CreateProgram(vertexShader, pixelShader);
    if (!pair.program)
        return pair;
    const AttribBindings inputs = MacParseShaderBindings(vertexShader.GetCode());
    GLSLTranslator::BuildAttributeBindings(pair.program, inputs, pair.attributes);
    // A text that came with the shader may have other names, with its attributes in the order of the
    // registers.
    if (pair.attributes.empty() && !vertexShader.IsTranslated())
        pair.attributes = inputs;

    UniformMap uniforms;
    UniformMap specials;
    const bool perElement = device.m_display.glCaps.cacheGLSLUniforms;
    AddUniforms(pair.program, vertexShader, false, perElement, uniforms, specials);
    AddUniforms(pair.program, pixelShader, true, perElement, uniforms, specials);
    // Runs after both shaders have added their uniforms, so one list holds the constants of the
    // whole program.
    for (const auto& [name, mapping] : uniforms)
        pair.constants.push_back(MakeConstant(pair.program, name, mapping));
    for (const auto& [name, mapping] : specials)
        pair.specialUniforms.push_back(mapping);

    // OpenGL sets uniforms in the program that is in use, so this has to come before the samplers
    // are assigned.
    device.UseProgram(pair.program);
    if (pixelShader.IsTranslated())
        GLSLTranslator::SetSamplers(pair.program, pixelShader.GetConstantTable());
    else
        MacSetSamplers(pair.program, pixelShader.GetConstantTable());
    return pair;
}
