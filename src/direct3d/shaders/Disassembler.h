#pragma once

// Shader byte code as assembly, for people to read.

#include <string>

#include "direct3d/d3dx9.h"
#include "direct3d/shaders/ShaderTokens.h"

// With comments the constants and the preshader are listed too. False, without a buffer, for anything but
// whole byte code in either byte order. Nothing beyond limit bytes is read.
bool D3DShader_Disassemble(const DWORD* byteCode, ID3DXBuffer** out, bool withComments,
                           size_t limit = SIZE_MAX);

// One operand. From version 2 on a relative one is followed by a token that tells its address.
std::string D3DShader_DasmOperand(unsigned version, DWORD token, DWORD nextToken, bool destination,
                                  bool* usedNextToken);
// ".xy"; nothing when all components are written.
std::string D3DShader_GetWritemaskString(DWORD destination);
// ".x" or ".yzxw"; nothing when the components stand in their own order.
std::string D3DShader_GetSwizzleString(DWORD source);

// The comments of shaders and preshaders. A block begins with its tag; false when it is another one. Lists
// inside a preshader are tabbed.
bool D3DShader_DisassembleCTAB(ShaderTokens block, std::string& text, bool tabbed);
bool D3DShader_DisassembleCLIT(ShaderTokens block, std::string& text, bool tabbed);
bool D3DShader_DisassembleFXLC(ShaderTokens block, std::string& text, bool tabbed);
bool D3DShader_DisassemblePRSI(ShaderTokens block, std::string& text, bool tabbed);
bool D3DShader_DisassemblePRES(ShaderTokens block, std::string& text);
