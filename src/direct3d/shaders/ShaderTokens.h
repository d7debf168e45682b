#pragma once

// Shader byte code, read within its bounds.
//
// Byte code is a sequence of items: the version, instructions with their operands, comments with their data,
// and the end token. Code that comes as a bare pointer is measured once, by MeasureShader; from then on it is
// a span of tokens, which is read with ShaderTokenReader or FindShaderComment.

#include <optional>
#include <span>
#include <vector>

#include "direct3d/d3d9shader.h"

using ShaderTokens = std::span<const DWORD>;

// Tags of comments, in their first word.
inline constexpr DWORD CommentCTAB = 0x42415443; // The table of constants.
inline constexpr DWORD CommentPRES = 0x53455250; // A preshader: a row of items with comments of its own.
inline constexpr DWORD CommentCLIT = 0x54494C43; // In a preshader: its literals,
inline constexpr DWORD CommentFXLC = 0x434C5846; // its instructions,
inline constexpr DWORD CommentPRSI = 0x49535250; // and the registers that it writes.
inline constexpr DWORD CommentGLSL = 0x4C534C47; // The shader as text.

// The version token.
constexpr bool IsShaderVersion(DWORD token) {
    return token >= 0xFFFE0000;
}
constexpr bool IsPreshaderVersion(DWORD token) {
    return token >> 16 == 0x4658;
}
// The version token of a shader whose words are stored in the other byte order.
constexpr bool IsSwappedShaderVersion(DWORD token) {
    return (token & 0xFEFF) == 0xFEFF;
}
constexpr bool IsPixelShader(DWORD version) {
    return version & 0x10000;
}
constexpr unsigned MajorVersion(DWORD version) {
    return version >> 8 & 0xFF;
}
constexpr unsigned MinorVersion(DWORD version) {
    return version & 0xFF;
}

// Instruction and comment tokens.
constexpr unsigned Opcode(DWORD instruction) {
    return instruction & D3DSI_OPCODE_MASK;
}
// How many tokens follow; from version 2 on.
constexpr unsigned InstructionLength(DWORD instruction) {
    return (instruction & D3DSI_INSTLENGTH_MASK) >> D3DSI_INSTLENGTH_SHIFT;
}
constexpr unsigned CommentLength(DWORD comment) {
    return (comment & D3DSI_COMMENTSIZE_MASK) >> D3DSI_COMMENTSIZE_SHIFT;
}

// Parameter tokens. These have bit 31.
constexpr bool IsParameter(DWORD token) {
    return token & 0x80000000;
}
constexpr D3DSHADER_PARAM_REGISTER_TYPE RegisterType(DWORD parameter) {
    return static_cast<D3DSHADER_PARAM_REGISTER_TYPE>(
        (parameter & D3DSP_REGTYPE_MASK) >> D3DSP_REGTYPE_SHIFT |
        (parameter & D3DSP_REGTYPE_MASK2) >> D3DSP_REGTYPE_SHIFT2);
}
constexpr unsigned RegisterNumber(DWORD parameter) {
    return parameter & D3DSP_REGNUM_MASK;
}
constexpr bool IsRelative(DWORD parameter) {
    return parameter & D3DSHADER_ADDRMODE_RELATIVE;
}
// The component (0 to 3) that a source reads for component i of its destination.
constexpr unsigned SwizzleComponent(DWORD source, unsigned i) {
    return source >> (D3DSP_SWIZZLE_SHIFT + 2 * i) & 3;
}

// The shader at the pointer with its end token, in whichever byte order it is stored. Empty for anything
// else, and when the end token isn't within limit bytes; nothing beyond them is read.
ShaderTokens MeasureShader(const DWORD* code, size_t limit = SIZE_MAX);

// A copy in the machine's byte order.
std::vector<DWORD> CopyInNativeOrder(ShaderTokens shader);

// What follows the tag of the first comment that has it. Works for shaders and for what a "PRES" comment
// holds; both begin with their version.
std::optional<ShaderTokens> FindShaderComment(ShaderTokens shader, DWORD tag);

// Goes over tokens in the machine's byte order. A read past the end gives zeros and turns Ok() false for
// good.
class ShaderTokenReader {
public:
    explicit ShaderTokenReader(ShaderTokens tokens)
        : m_tokens(tokens) {}

    bool Ok() const { return m_ok; }
    size_t Left() const { return m_tokens.size() - m_position; }
    // True where no item follows: at the end token, after the last token, and after a failure.
    bool AtEnd() const { return !m_ok || Left() == 0 || Opcode(Peek()) == D3DSIO_END; }

    // The token that Read would give, or one behind it. Zero past the end, which is no failure here.
    DWORD Peek(size_t ahead = 0) const { return ahead < Left() ? m_tokens[m_position + ahead] : 0; }
    DWORD Read();
    // The next tokens, or none of them when fewer are left.
    ShaderTokens Read(size_t count);

    // The next item: the version, or an instruction or comment with all that belongs to it. Operands are best
    // read with a reader of their own over the rest of the item. Empty when the item isn't whole.
    ShaderTokens ReadItem();

private:
    ShaderTokens m_tokens;
    size_t m_position = 0;
    bool m_ok = true;
};
