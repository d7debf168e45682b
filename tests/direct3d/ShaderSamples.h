/*
 * Assembles shader text and copies the words into a vector, so that callers have no buffer to
 * release.
 */
#pragma once

// Byte code for tests, made with the assembler.

#include <string>
#include <vector>

#include "direct3d/shaders/Assembler.h"

inline std::vector<DWORD> AssembleShader(const std::string& text) {
    ID3DXBuffer* buffer = D3DShader_Assemble(text.c_str());
    const auto* words = static_cast<const DWORD*>(buffer->GetBufferPointer());
    const std::vector<DWORD> shader(words, words + buffer->GetBufferSize() / sizeof(DWORD));
    buffer->Release();
    return shader;
}
