/*
 * Measures shader byte code and walks through it item by item within its bounds. ItemSize holds
 * the rules for the length of an item; MeasureShader applies them to a bare pointer in either byte
 * order, ShaderTokenReader to a span in the machine's own. Code in the other order has to go
 * through CopyInNativeOrder before it is searched or read.
 */
#include "direct3d/shaders/ShaderTokens.h"

#include <algorithm>

namespace {

constexpr size_t DeclarationSize = 3;
constexpr size_t ConstantSize = 6;

bool IsNativeVersion(DWORD token) {
    return IsShaderVersion(token) || IsPreshaderVersion(token);
}

DWORD SwapBytes(DWORD token) {
    return __builtin_bswap32(token);
}

// How many tokens the item at the position has, 0 when it isn't whole. The tokens come through a function, so
// that code in the other byte order can be measured where it lies.
template <class TokenAt>
size_t ItemSize(const TokenAt& tokenAt, size_t position, size_t count) {
    const DWORD token = tokenAt(position);
    // Has to come before the switch, which would take the low half of the version for an opcode.
    if (position == 0 && IsNativeVersion(token))
        return 1;
    size_t size = 1;
    switch (Opcode(token)) {
    case D3DSIO_DCL:
    case D3DSIO_DEFB:
        size = DeclarationSize;
        break;
    // The size is fixed because constants are plain values: 1.0 is 0x3F800000, has no bit 31 and
    // would end the count of parameters below.
    case D3DSIO_DEFI:
    case D3DSIO_DEF:
        size = ConstantSize;
        break;
    case D3DSIO_COMMENT:
        size += CommentLength(token);
        break;
    default:
        size += InstructionLength(token);
        // Before version 2 the token gives no length, so operands are counted by their bit 31.
        if (size == 1)
            while (position + size < count && IsParameter(tokenAt(position + size)))
                ++size;
    }
    return size <= count - position ? size : 0;
}

template <class TokenAt>
size_t CountTokens(const TokenAt& tokenAt, size_t count) {
    size_t position = 1;
    while (position < count) {
        // The end token is part of the count. Comments are skipped whole, so 0xFFFF within their
        // data doesn't end the shader.
        if (Opcode(tokenAt(position)) == D3DSIO_END)
            return position + 1;
        const size_t size = ItemSize(tokenAt, position, count);
        if (size == 0)
            return 0;
        position += size;
    }
    return 0;
}

} // namespace

ShaderTokens MeasureShader(const DWORD* code, size_t limit) {
    const size_t count = limit / sizeof(DWORD);
    if (!code || count == 0)
        return {};
    if (IsNativeVersion(*code))
        return {code, CountTokens([code](size_t i) { return code[i]; }, count)};
    if (IsSwappedShaderVersion(*code) || IsPreshaderVersion(SwapBytes(*code)))
        return {code, CountTokens([code](size_t i) { return SwapBytes(code[i]); }, count)};
    return {};
}

std::vector<DWORD> CopyInNativeOrder(ShaderTokens shader) {
    std::vector<DWORD> copy(shader.begin(), shader.end());
    if (!copy.empty() && !IsNativeVersion(copy[0]))
        std::ranges::transform(copy, copy.begin(), SwapBytes);
    return copy;
}

std::optional<ShaderTokens> FindShaderComment(ShaderTokens shader, DWORD tag) {
    ShaderTokenReader in(shader);
    if (!IsNativeVersion(in.Read()))
        return std::nullopt;
    while (!in.AtEnd()) {
        const auto item = in.ReadItem();
        // A comment without data has no tag to read, hence the test of the size.
        if (item.size() > 1 && Opcode(item[0]) == D3DSIO_COMMENT && item[1] == tag)
            return item.subspan(2);
    }
    return std::nullopt;
}

DWORD ShaderTokenReader::Read() {
    const auto token = Read(1);
    return token.empty() ? 0 : token[0];
}

ShaderTokens ShaderTokenReader::Read(size_t count) {
    // The position stays where it was, so Left() and Peek() still work after a failure.
    if (count > Left()) {
        m_ok = false;
        return {};
    }
    const auto tokens = m_tokens.subspan(m_position, count);
    m_position += count;
    return tokens;
}

ShaderTokens ShaderTokenReader::ReadItem() {
    const size_t size =
        Left() ? ItemSize([this](size_t i) { return m_tokens[i]; }, m_position, m_tokens.size()) : 0;
    // Read(0) then gives an empty span, and AtEnd() turns true, which ends loops such as the one
    // in FindShaderComment.
    if (size == 0)
        m_ok = false;
    return Read(size);
}
