/*
 * Entry points that prepare arguments for the shader assembler, the token reader and the vertex
 * format conversion, and turn their answers into D3DX results. Shaders come in two forms, Direct3D
 * byte code and ARB program text, and both assembling and measuring tell them apart by how the
 * data begins.
 */
#include <algorithm>
#include <cctype>
#include <cstring>
#include <string>

#include "direct3d/d3dx/Buffer.h"
#include "direct3d/d3dx/ShaderSize.h"
#include "direct3d/resources/Formats.h"
#include "direct3d/shaders/Assembler.h"
#include "direct3d/shaders/ShaderTokens.h"

namespace {

constexpr std::string_view ProgramText = "!!ARB";

} // namespace

HRESULT D3DXAssembleShader(LPCSTR text, UINT length, const D3DXMACRO*, ID3DXInclude*, DWORD,
                           ID3DXBuffer** shader, ID3DXBuffer**) {
    if (!text)
        return D3DERR_NOTAVAILABLE;
    const std::string_view given(text, length);
    // Leading white space is dropped so that the test for '!' sees the first real character.
    // Taking the letter as unsigned char keeps negative values away from isspace, which isn't
    // defined for them.
    const auto begin =
        std::ranges::find_if_not(given, [](unsigned char letter) { return std::isspace(letter); });
    const std::string source(begin, given.end());
    // Text that starts with '!' is already a program and is stored as it is. The size includes the
    // terminating zero, which _D3DXGetShaderSize counts too.
    if (source.starts_with('!'))
        *shader = new ID3DXBuffer_Mac(source.c_str(), source.size() + 1);
    else
        *shader = D3DShader_Assemble(source.c_str());
    return S_OK;
}

HRESULT D3DXFindShaderComment(const DWORD* function, DWORD tag, const void** data, UINT* size) {
    const auto comment = FindShaderComment(MeasureShader(function), tag);
    if (!comment)
        return S_FALSE;
    // Either output may be null when the caller wants only the other.
    if (data)
        *data = comment->data();
    if (size)
        *size = static_cast<UINT>(comment->size_bytes());
    return S_OK;
}

UINT _D3DXGetShaderSize(const DWORD* function, size_t limit) {
    if (!function)
        return 0;
    const auto* text = reinterpret_cast<const char*>(function);
    // The limit is tested first so that the comparison can't read past it.
    if (limit >= ProgramText.size() && std::strncmp(text, ProgramText.data(), ProgramText.size()) == 0) {
        const size_t length = strnlen(text, limit);
        // strnlen returns limit when it finds no terminator, and the result is then 0. "!!ARB"
        // with its zero gives 6 for a limit of 6, but 0 for a limit of 5.
        return length < limit ? static_cast<UINT>(length + 1) : 0;
    }
    return static_cast<UINT>(MeasureShader(function, limit).size_bytes());
}

HRESULT D3DXDeclaratorFromFVF(DWORD fvf, D3DVERTEXELEMENT9 (&elements)[MAX_FVF_DECL_SIZE]) {
    const auto declaration = D3DUtils::ConvertFVFToDeclaration(fvf);
    // The caller's array has a fixed size, so a longer declaration is refused before anything is
    // written.
    if (declaration.size() > MAX_FVF_DECL_SIZE)
        return D3DXERR_INVALIDMESH;
    std::ranges::copy(declaration, elements);
    return S_OK;
}

HRESULT D3DXCreateCubeTexture(IDirect3DDevice9* device, UINT size, UINT levels, DWORD usage, D3DFORMAT format,
                              D3DPOOL pool, IDirect3DCubeTexture9** texture) {
    return device->CreateCubeTexture(size, levels, usage, format, pool, texture, nullptr);
}
