/*
 * Gives shader byte code a constant table with default names, stored as a CTAB comment.
 * PLX_InsertDefaultCTAB reads the version token and chooses register arrays by shader kind and
 * model; MakeArray describes them with the help of GetInfoFromType, which reads type names such as
 * "float4[8]"; BuildCTAB lays the table out and wraps it in a comment. The comment goes in
 * directly behind the version token.
 */
#include "direct3d/shaders/DefaultConstants.h"

#include <cstring>
#include <string_view>

#include "direct3d/shaders/ShaderTokens.h"
#include "direct3d/shaders/TextFormat.h"

namespace {

constexpr int VertexConstants = 200;
// With its terminator this takes 4 bytes. BuildCTAB divides the table into DWORDs and copies it
// whole, so a replacement must also fill a multiple of 4.
constexpr char Creator[] = "PLX";

struct BaseType {
    std::string_view name;
    D3DXREGISTER_SET registerSet;
    D3DXPARAMETER_TYPE type;
};
constexpr BaseType BaseTypes[] = {
    {"bool", D3DXRS_BOOL, D3DXPT_BOOL},
    {"int", D3DXRS_INT4, D3DXPT_INT},
    {"float", D3DXRS_FLOAT4, D3DXPT_FLOAT},
};
constexpr std::string_view Samplers[] = {"sampler1D", "sampler2D", "sampler3D", "samplerCUBE"};

bool IsSize(char letter) {
    return letter >= '1' && letter <= '4';
}

// What a type's name says, without the elements.
struct NamedType {
    D3DXREGISTER_SET registerSet;
    // Registers for one element, not for a whole array.
    int registers = 1;
    D3DXPARAMETER_CLASS parameterClass = D3DXPC_SCALAR;
    D3DXPARAMETER_TYPE type;
    int rows = 1;
    int columns = 1;
};

std::optional<NamedType> FindType(std::string_view name) {
    for (const auto sampler : Samplers)
        if (name == sampler)
            return NamedType{.registerSet = D3DXRS_SAMPLER, .type = D3DXPT_INT};
    for (const auto& base : BaseTypes) {
        if (!name.starts_with(base.name))
            continue;
        NamedType type{.registerSet = base.registerSet, .type = base.type};
        const auto sizes = name.substr(base.name.size());
        if (sizes.empty())
            return type;
        // The last digit counts the columns of vectors and matrices alike: 4 in "float4", 3 in
        // "float4x3". Other endings are refused below.
        type.columns = sizes.back() - '0';
        if (sizes.size() == 1 && IsSize(sizes[0])) {
            type.parameterClass = D3DXPC_VECTOR;
            return type;
        }
        const bool matrix = sizes.size() == 3 && IsSize(sizes[0]) && sizes[1] == 'x' && IsSize(sizes[2]);
        if (!matrix || base.type != D3DXPT_FLOAT)
            return std::nullopt;
        type.parameterClass = D3DXPC_MATRIX_COLUMNS;
        type.rows = sizes[0] - '0';
        // Matrices are stored by columns, a register for each, so "float4x3" takes 3 registers.
        type.registers = type.columns;
        return type;
    }
    return std::nullopt;
}

HLSLUtils::TableConstant MakeArray(const char* name, const char* type, int count) {
    HLSLUtils::TableConstant constant{.name = name};
    HLSLUtils::GetInfoFromType(stringf("%s[%i]", type, count), &constant.info, &constant.type);
    // GetInfoFromType counted the registers of one element; "float4[32]" needs 32.
    constant.info.RegisterCount = static_cast<WORD>(count);
    return constant;
}

int PixelConstants(unsigned major) {
    // Indexed by the major version; version 2, for example, has 32 constants.
    constexpr int counts[] = {0, 8, 32, 224};
    return major < std::size(counts) ? counts[major] : 0;
}

int PixelSamplers(unsigned major, unsigned minor) {
    if (major > 1)
        return 16;
    if (major == 0 || minor > 4)
        return 0;
    // Version 1.4 has 6 samplers, 1.0 to 1.3 have 4.
    return minor == 4 ? 6 : 4;
}

} // namespace

bool HLSLUtils::GetInfoFromType(const std::string& type, D3DXSHADER_CONSTANTINFO* info,
                                D3DXSHADER_TYPEINFO* typeInfo) {
    const size_t bracket = type.find('[');
    const auto found = FindType(std::string_view(type).substr(0, bracket));
    // Both outputs stay untouched when the type is unknown.
    if (!found)
        return false;
    // A type without brackets counts as one element.
    int elements = 1;
    if (bracket != std::string::npos)
        ReadNumber(type.substr(bracket + 1), elements);
    *info = {};
    info->RegisterSet = static_cast<WORD>(found->registerSet);
    info->RegisterCount = static_cast<WORD>(found->registers);
    *typeInfo = {};
    typeInfo->Class = static_cast<WORD>(found->parameterClass);
    typeInfo->Type = static_cast<WORD>(found->type);
    typeInfo->Rows = static_cast<WORD>(found->rows);
    typeInfo->Columns = static_cast<WORD>(found->columns);
    typeInfo->Elements = static_cast<WORD>(elements);
    return true;
}

std::vector<DWORD> HLSLUtils::BuildCTAB(DWORD version, std::span<const TableConstant> constants) {
    // The offsets of the table's sections, counted from its header.
    const size_t infos = sizeof(D3DXSHADER_CONSTANTTABLE);
    // The header is followed by the constants, their types, their names and the creator, in this
    // order. A single constant named "vs_c" puts these at 28, 48, 64 and 72.
    const size_t types = infos + constants.size() * sizeof(D3DXSHADER_CONSTANTINFO);
    const size_t names = types + constants.size() * sizeof(D3DXSHADER_TYPEINFO);
    size_t creator = names;
    // Rounds a name up to DWORDs with at least one null behind it: 4 letters take 8 bytes, 10 take
    // 12.
    for (const auto& constant : constants)
        creator += constant.name.size() / 4 * 4 + 4;

    // Starts as zeros, which supply the names' terminators and padding.
    std::vector<BYTE> table(creator + sizeof(Creator));
    const auto write = [&table](size_t offset, const void* data, size_t size) {
        std::memcpy(&table[offset], data, size);
    };
    const D3DXSHADER_CONSTANTTABLE header{.Size = sizeof(header),
                                          .Creator = static_cast<DWORD>(creator),
                                          .Version = version,
                                          .Constants = static_cast<DWORD>(constants.size()),
                                          .ConstantInfo = static_cast<DWORD>(infos),
                                          .Flags = 0,
                                          .Target = 0};
    write(0, &header, sizeof(header));
    // This offset must advance by the same amounts as the sum above, or the names run into the
    // creator.
    size_t name = names;
    for (size_t i = 0; i < constants.size(); ++i) {
        const auto& constant = constants[i];
        D3DXSHADER_CONSTANTINFO info = constant.info;
        info.Name = static_cast<DWORD>(name);
        info.TypeInfo = static_cast<DWORD>(types + i * sizeof(D3DXSHADER_TYPEINFO));
        info.DefaultValue = 0;
        write(infos + i * sizeof(info), &info, sizeof(info));
        write(info.TypeInfo, &constant.type, sizeof(constant.type));
        write(name, constant.name.data(), constant.name.size());
        name += constant.name.size() / 4 * 4 + 4;
    }
    write(creator, Creator, sizeof(Creator));

    // The first word is the CTAB mark. A table of 76 bytes gives 1 + 19 = 20 words; the comment
    // token itself isn't counted but needs its place in the vector.
    const size_t words = 1 + table.size() / sizeof(DWORD);
    std::vector<DWORD> comment(1 + words);
    comment[0] = D3DSIO_COMMENT | (words << D3DSI_COMMENTSIZE_SHIFT & D3DSI_COMMENTSIZE_MASK);
    comment[1] = CommentCTAB;
    std::memcpy(&comment[2], table.data(), table.size());
    return comment;
}

void HLSLUtils::PLX_InsertDefaultCTAB(std::vector<DWORD>& byteCode) {
    // The byte code must not be empty, as its first token is read as the version.
    const DWORD version = byteCode.front();
    std::vector<TableConstant> constants;
    if (IsPixelShader(version)) {
        const unsigned major = MajorVersion(version) & 0xF;
        const unsigned minor = MinorVersion(version) & 0xF;
        constants.push_back(MakeArray("ps_c", "float4", PixelConstants(major)));
        constants.push_back(MakeArray("ps_texture", "sampler2D", PixelSamplers(major, minor)));
    } else {
        constants.push_back(MakeArray("vs_c", "float4", VertexConstants));
    }
    const auto comment = BuildCTAB(version, constants);
    byteCode.insert(byteCode.begin() + 1, comment.begin(), comment.end());
}
