#pragma once

// A table of constants for shaders that came without one: it names all registers of the shader's version, so
// that translated text can declare them.

#include <span>
#include <string>
#include <vector>

#include "direct3d/d3dx9.h"

namespace HLSLUtils {

// One constant of a table. BuildCTAB fills in the offsets.
struct TableConstant {
    std::string name;
    D3DXSHADER_CONSTANTINFO info{};
    D3DXSHADER_TYPEINFO type{};
};

// Fills the records for a declared type such as "float4[12]". False, with nothing written, for names that
// aren't types of constants.
bool GetInfoFromType(const std::string& type, D3DXSHADER_CONSTANTINFO* info, D3DXSHADER_TYPEINFO* typeInfo);

// The comment that holds the table, its comment token first.
std::vector<DWORD> BuildCTAB(DWORD version, std::span<const TableConstant> constants);

// Puts the table behind the version. Takes whole byte code in the machine's byte order.
void PLX_InsertDefaultCTAB(std::vector<DWORD>& byteCode);

} // namespace HLSLUtils
