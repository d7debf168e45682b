#pragma once

// The entry point for translating Direct3D 9 shader byte code into shader text for OpenGL.
//
// Names are hints for people: they stand in the generated text and in the names of dumps. Everything here
// belongs to the thread that draws.

#include <optional>
#include <string>
#include <string_view>

#include "direct3d/shaders/ShaderKey.h"
#include "platform/win32/WindowsTypes.h"

// Nothing when the translation failed; the reason is in D3DShader_GetTranslationErrors. The last four
// arguments may be null. With useDefaultTextureTypes the types are those that the shader declares, not those
// of the key.
std::optional<std::string> D3DShader_Translate(const DWORD* byteCode, const PLXShaderMapKey& key,
                                               bool useDefaultTextureTypes, uint64_t* outTextureTypes,
                                               ShaderNeeds* needs, const char* effectNameHint,
                                               const char* shaderNameHint);

// One line a message; empty when the last translation had no errors.
void D3DShader_SetTranslationErrors(std::string errors);
const std::string& D3DShader_GetTranslationErrors();
void D3DShader_AddTranslationError(std::string_view message);
// Whether an error was added since the last question.
bool D3DShader_TakeTranslationFailure();

// Whether vertex colours reach shaders as blue, green, red, alpha. Setting returns the value before.
bool D3DShader_SetSwizzleD3DCOLOR(bool swizzle);
bool D3DShader_GetSwizzleD3DCOLOR();

// The names of the shaders made next. Null, or an empty name, means none.
void MacSetShaderNameHint(const char* name);
const char* MacGetShaderNameHint();
void MacSetShaderEffectNameHint(const char* name);
const char* MacGetShaderEffectNameHint();

void D3DShader_DumpBinaryToFile(std::string name, unsigned size, const DWORD* data);
