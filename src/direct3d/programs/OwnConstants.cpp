/*
 * Copies Direct3D register values into the named uniforms of a program whose GLSL came with the
 * shader. The table of constants drives both entry points: an entry gives the name to look up in
 * the program and the register where its values start. Float, integer and boolean registers are
 * all read into vectors of four floats, then sent by the OpenGL call that fits the declared class,
 * type and size. Samplers go a separate way, since their uniforms take the register number itself.
 * No locations or values are remembered between calls.
 */
#include "direct3d/programs/OwnConstants.h"

#include <algorithm>
#include <array>

#include "direct3d/d3dx/ConstantTable.h"
#include "direct3d/shaders/TextFormat.h"
#include "platform/opengl/OpenGLES.h"

namespace {

using Vector = std::array<float, 4>;

// Element 0 goes by its bare name, which OpenGL accepts for a plain uniform and for the start of
// an array alike. Element 2 of "bones" is looked up as "bones[2]".
GLint FindElement(GLuint program, const D3DXCONSTANT_DESC& constant, UINT element) {
    return glGetUniformLocation(program, element == 0 ? constant.Name
                                                      : stringf("%s[%u]", constant.Name, element).c_str());
}

// An index past the end of its register set gives zeros, so a table with too long a range can't
// read outside the arrays.
Vector ReadRegister(const ShaderConstants& registers, D3DXREGISTER_SET kind, UINT index) {
    if (kind == D3DXRS_FLOAT4 && index < ShaderConstants::FloatCount) {
        const auto& value = registers.floats[index];
        return {value.x, value.y, value.z, value.w};
    }
    if (kind == D3DXRS_INT4 && index < ShaderConstants::IntegerCount) {
        const auto& value = registers.integers[index];
        return {float(value.x), float(value.y), float(value.z), float(value.w)};
    }
    // Only the first component is set; the other three become 0.
    if (kind == D3DXRS_BOOL && index < ShaderConstants::BooleanCount)
        return {float(registers.booleans[index])};
    return {};
}

void SendVector(GLint location, D3DXPARAMETER_TYPE type, UINT columns, const Vector& value) {
    using SendFloats = void (*)(GLint, GLsizei, const GLfloat*);
    using SendIntegers = void (*)(GLint, GLsizei, const GLint*);
    constexpr SendFloats Floats[] = {glUniform1fv, glUniform2fv, glUniform3fv, glUniform4fv};
    constexpr SendIntegers Integers[] = {glUniform1iv, glUniform2iv, glUniform3iv, glUniform4iv};
    if (columns < 1 || columns > 4)
        return;
    // The declared type decides, not the register set: an int constant kept in a float register as
    // 3.0 is sent as 3, because OpenGL refuses float calls for int uniforms.
    if (type == D3DXPT_FLOAT) {
        Floats[columns - 1](location, 1, value.data());
    } else if (type == D3DXPT_INT || type == D3DXPT_BOOL) {
        std::array<GLint, 4> integers;
        std::ranges::transform(value, integers.begin(), [](float number) { return GLint(number); });
        Integers[columns - 1](location, 1, integers.data());
    }
}

// OpenGL ES has square matrices only: others are filled up from the identity.
void SendMatrix(GLint location, UINT rows, const std::array<Vector, 4>& columns, UINT count) {
    // With 4 rows and 3 columns the size is 4, and the missing last column becomes 0, 0, 0, 1. The
    // values are packed without gaps, column after column, as OpenGL expects them.
    const UINT size = std::max(rows, count);
    std::array<float, 16> matrix{};
    for (UINT column = 0; column < size; ++column)
        for (UINT row = 0; row < size; ++row)
            matrix[column * size + row] =
                column < count && row < rows ? columns[column][row] : float(column == row);
    if (size == 4)
        glUniformMatrix4fv(location, 1, GL_FALSE, matrix.data());
    else if (size == 3)
        glUniformMatrix3fv(location, 1, GL_FALSE, matrix.data());
    else if (size == 2)
        glUniformMatrix2fv(location, 1, GL_FALSE, matrix.data());
}

} // namespace

void MacSetUniforms(GLuint program, ID3DXConstantTable* table, const ShaderConstants& registers) {
    ForEachConstant(table, [&](const D3DXCONSTANT_DESC& constant) {
        const bool matrix = constant.Class == D3DXPC_MATRIX_COLUMNS;
        // The limit of 4 protects the fixed arrays below and in SendMatrix. Row-major matrices and
        // structures are passed over as well.
        if (constant.RegisterSet == D3DXRS_SAMPLER || constant.Rows > 4 || constant.Columns > 4 ||
            (!matrix && constant.Class != D3DXPC_VECTOR && constant.Class != D3DXPC_SCALAR))
            return;
        // A matrix stored by columns takes one register for each column, anything else takes one.
        const UINT size = matrix ? constant.Columns : 1;
        // Runs on through all elements: an array of two matrices with 3 columns from register 10
        // reads 10 to 12, then 13 to 15.
        UINT index = constant.RegisterIndex;
        for (UINT element = 0; element < std::max(constant.Elements, 1u); ++element) {
            const GLint location = FindElement(program, constant, element);
            // The program doesn't use this element, so the rest of the array isn't looked up
            // either.
            if (location < 0)
                break;
            std::array<Vector, 4> columns{};
            for (UINT i = 0; i < size; ++i)
                columns[i] = ReadRegister(registers, constant.RegisterSet, index++);
            if (matrix)
                SendMatrix(location, constant.Rows, columns, size);
            else
                SendVector(location, constant.Type, constant.Class == D3DXPC_SCALAR ? 1 : constant.Columns,
                           columns[0]);
        }
    });
}

void MacSetSamplers(GLuint program, ID3DXConstantTable* table) {
    ForEachConstant(table, [&](const D3DXCONSTANT_DESC& constant) {
        if (constant.RegisterSet != D3DXRS_SAMPLER)
            return;
        for (UINT element = 0; element < std::max(constant.Elements, 1u); ++element) {
            const GLint location = FindElement(program, constant, element);
            if (location < 0)
                break;
            // A sampler uniform holds the number of a texture unit: an array of two samplers from
            // register 3 reads units 3 and 4.
            glUniform1i(location, static_cast<GLint>(constant.RegisterIndex + element));
        }
    });
}
