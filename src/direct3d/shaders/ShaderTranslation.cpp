/*
 * Translates shader byte code by one of two routes, ARB program text or GLSL, and holds the state
 * that both routes and their callers share. Errors live in two statics: a text that gathers
 * messages and a flag that says one was added. Adding a message sets both, replacing the text
 * leaves the flag alone, and taking the flag clears it. The statics have no lock, so calls must
 * stay on one thread.
 */
#include "direct3d/shaders/ShaderTranslation.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "direct3d/device/Options.h"
#include "direct3d/shaders/TextPieces.h"
#include "direct3d/shaders/arb/ARBTranslator.h"
#include "direct3d/shaders/glsl/Translator.h"

namespace {

constexpr size_t LongestHint = 1023;
constexpr int VertexStages = 8;

bool sSwizzleD3DCOLOR = false;
bool sTranslationFailed = false;
std::string sTranslationErrors;
std::string sMacShaderNameHint;
std::string sMacShaderEffectNameHint;

std::string MakeHint(const char* text) {
    return std::string(text ? text : "").substr(0, LongestHint);
}

const char* GetHint(const std::string& hint) {
    return hint.empty() ? nullptr : hint.c_str();
}

} // namespace

std::optional<std::string> D3DShader_Translate(const DWORD* byteCode, const PLXShaderMapKey& key,
                                               bool useDefaultTextureTypes, uint64_t* outTextureTypes,
                                               ShaderNeeds* needs, const char* effectNameHint,
                                               const char* shaderNameHint) {
    if (!PLXGetGenerateGLSL()) {
        // The ARB compiler reads this local as its request and overwrites it with the resolved
        // types on success. After a failure it still holds the request, which is what the caller
        // then receives.
        uint64_t types = useDefaultTextureTypes ? D3DShader_GetDefaultTextureTypeList() : key.textureTypes;
        auto program = D3DShader_CompileToARB(byteCode, key.flags, key.depthSamplers, &types, needs,
                                              effectNameHint, shaderNameHint);
        if (outTextureTypes)
            *outTextureTypes = types;
        return program;
    }
    GLSLTranslator::Translator translator;
    auto text = translator.Translate(byteCode, key, useDefaultTextureTypes, outTextureTypes, needs,
                                     effectNameHint, shaderNameHint);
    D3DShader_SetTranslationErrors(translator.GetErrors());
    return text;
}

void D3DShader_SetTranslationErrors(std::string errors) {
    sTranslationErrors = std::move(errors);
}

const std::string& D3DShader_GetTranslationErrors() {
    return sTranslationErrors;
}

void D3DShader_AddTranslationError(std::string_view message) {
    Append(sTranslationErrors, message, '\n');
    sTranslationFailed = true;
}

bool D3DShader_TakeTranslationFailure() {
    return std::exchange(sTranslationFailed, false);
}

// A requested type wins over the declared one unless it is TextureTypeAsDeclared. Vertex shaders
// may use samplers 0 to 7, so sampler 8 adds an error, returns the 2D type and leaves both
// resolved and used untouched.
eShaderTextureType D3DShader_GetTextureType(int sampler, uint64_t requested, eShaderTextureType declared,
                                            uint64_t* resolved, uint64_t* used, bool pixelShader) {
    if (sampler >= (pixelShader ? MaximumSamplers : VertexStages)) {
        D3DShader_AddTranslationError(Concat(pixelShader ? "Pixel" : "Vertex", " shader accessing stage ",
                                             sampler, ", which exceeds ",
                                             pixelShader ? "MAX_SAMPLERS" : "MAX_STAGES"));
        return TextureType2D;
    }
    eShaderTextureType type = D3DShader_GetTT(sampler, requested);
    if (type == TextureTypeAsDeclared)
        type = declared;
    *resolved = D3DShader_SetTT(sampler, type, *resolved);
    *used |= D3DShader_GetStageMask(sampler);
    return type;
}

bool D3DShader_SetSwizzleD3DCOLOR(bool swizzle) {
    return std::exchange(sSwizzleD3DCOLOR, swizzle);
}

bool D3DShader_GetSwizzleD3DCOLOR() {
    return sSwizzleD3DCOLOR;
}

void MacSetShaderNameHint(const char* name) {
    sMacShaderNameHint = MakeHint(name);
    std::ranges::replace(sMacShaderNameHint, '/', '_');
}

// The pointer refers to the static string, so the next call that sets this hint can invalidate it.
const char* MacGetShaderNameHint() {
    return GetHint(sMacShaderNameHint);
}

void MacSetShaderEffectNameHint(const char* name) {
    sMacShaderEffectNameHint = MakeHint(name);
}

const char* MacGetShaderEffectNameHint() {
    return GetHint(sMacShaderEffectNameHint);
}

// The size counts bytes, not DWORDs. Colons become dots but slashes stay, so the name may still
// hold a path; nothing is reported when the file can't be opened.
void D3DShader_DumpBinaryToFile(std::string name, unsigned size, const DWORD* data) {
    std::ranges::replace(name, ':', '.');
    FILE* file = std::fopen(name.c_str(), "wb");
    if (!file)
        return;
    std::fwrite(data, 1, size, file);
    std::fclose(file);
}
