#include "engine/shading/ShaderFiles.h"

#include "core/base/SettingsSerializer.h"
#include "direct3d/d3dx/ShaderSize.h"

#include <cstdio>

std::optional<std::vector<DWORD>> ReadShaderFile(const char* path) {
    FILE* file = fopen(path, "rb");
    if (!file)
        return std::nullopt;
    fseek(file, 0, SEEK_END);
    std::vector<DWORD> code(std::max(ftell(file), 0L) / sizeof(DWORD));
    fseek(file, 0, SEEK_SET);
    if (!code.empty())
        code.resize(fread(code.data(), sizeof(DWORD), code.size(), file));
    fclose(file);

    if (_D3DXGetShaderSize(code.data(), code.size() * sizeof(DWORD)) == 0)
        code = {0};
    return code;
}

bool UsesShaderVersion2(DWORD deviceVersion) {
    constexpr DWORD majorVersionsFrom2 = 0xFE00;
    return (deviceVersion & majorVersionsFrom2) &&
           !SettingsSerializer::GetSetting("Render", "ForceShader1", 0);
}
