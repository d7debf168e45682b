/*
 * Builds small shaders, gives them a default constant table and checks what can be read back from
 * it. Most tests go through the fixture: Open assembles the text, inserts the table and opens it,
 * and Describe then finds a constant by name and returns its description. Others check how type
 * names turn into registers, and that shaders without a table or with damaged bytes give errors or
 * readable strings.
 */
#include "direct3d/d3dx/ConstantTable.h"

#include <cstring>

#include <gtest/gtest.h>

#include "ShaderSamples.h"
#include "direct3d/shaders/DefaultConstants.h"
#include "direct3d/shaders/ShaderTokens.h"
#include "support/DamagedFiles.h"

namespace {

// Handles are numbers here, not addresses. The top 12 bits are 0xFFF for the one constant of the
// vertex shader, and the next ten hold the element: 3 << 10 gives 0xFFF00C00. With all ten set, it
// means the whole constant.
D3DXHANDLE Handle(uint32_t number) {
    return reinterpret_cast<D3DXHANDLE>(uintptr_t{number});
}

class ConstantTable : public testing::Test {
protected:
    // Releases the last table only. A test that calls Open again has to release the earlier one
    // first.
    ~ConstantTable() override {
        if (table)
            table->Release();
    }

    // The shader with a table of all its registers.
    void Open(const char* text) {
        shader = AssembleShader(text);
        HLSLUtils::PLX_InsertDefaultCTAB(shader);
        ASSERT_EQ(D3DXGetShaderConstantTable(shader.data(), &table), S_OK);
    }

    // A name that isn't found is a failure with that name in the message, and the description
    // returned is then still zero unless the call wrote to it.
    D3DXCONSTANT_DESC Describe(const char* name) {
        D3DXCONSTANT_DESC desc{};
        UINT count = 1;
        EXPECT_EQ(table->GetConstantDesc(table->GetConstantByName(nullptr, name), &desc, &count), S_OK)
            << name;
        return desc;
    }

    std::vector<DWORD> shader;
    ID3DXConstantTable* table = nullptr;
};

} // namespace

TEST_F(ConstantTable, FindsConstantsAndTheirElements) {
    Open("vs_2_0");
    D3DXCONSTANTTABLE_DESC desc{};
    ASSERT_EQ(table->GetDesc(&desc), S_OK);
    EXPECT_STREQ(desc.Creator, "PLX");
    EXPECT_TRUE(desc.Version == 0xFFFE0200 && desc.Constants == 1);

    const auto whole = Describe("vs_c");
    EXPECT_STREQ(whole.Name, "vs_c");
    EXPECT_TRUE(whole.RegisterSet == D3DXRS_FLOAT4 && whole.RegisterCount == 200 && whole.Elements == 200);
    EXPECT_TRUE(whole.Class == D3DXPC_VECTOR && whole.Rows == 1 && whole.Columns == 4);
    EXPECT_TRUE(whole.Bytes == 0 && !whole.DefaultValue);
    const auto element = Describe("vs_c[3]");
    EXPECT_TRUE(element.RegisterIndex == 3 && element.RegisterCount == 1 && element.Elements == 1);

    EXPECT_EQ(table->GetConstantByName(nullptr, "vs_c"), Handle(0xFFFFFC00));
    EXPECT_EQ(table->GetConstantByName(nullptr, "vs_c[3]"), Handle(0xFFF00C00));
    // An index that is no number, a missing bracket, one past the last element, a number too large
    // for 32 bits, the wrong case, and no name.
    for (const char* name : {"vs_c[x]", "vs_c[3", "vs_c[200]", "vs_c[99999999999]", "VS_C", ""})
        EXPECT_EQ(table->GetConstantByName(nullptr, name), nullptr) << name;
    UINT count = 1;
    D3DXCONSTANT_DESC unused;
    // No handle at all, one with other top bits, one with a low bit set that has to be 0, and
    // element 200, one past the last.
    for (const uint32_t handle : {0u, 0xFFEFFFFFu, 0xFFFFFC01u, 0xFFF00000u | 200 << 10})
        EXPECT_EQ(table->GetConstantDesc(Handle(handle), &unused, &count), D3DERR_INVALIDCALL) << handle;
}

TEST_F(ConstantTable, DefaultsCoverTheRegistersOfTheVersion) {
    const struct {
        const char* version;
        UINT constants;
        UINT samplers;
    } cases[] = {{"ps_1_1", 8, 4}, {"ps_1_4", 8, 6}, {"ps_2_0", 32, 16}, {"ps_3_0", 224, 16}};
    for (const auto& [version, constants, samplers] : cases) {
        SCOPED_TRACE(version);
        Open(version);
        // A comment token with its length in the upper half: 0x20 tokens follow, so 33 * 4 = 132
        // bytes are added to the two tokens for version and end.
        EXPECT_EQ(shader[1], 0x0020FFFEu);
        EXPECT_EQ(shader.size(), 2 + 132 / sizeof(DWORD));
        EXPECT_EQ(Describe("ps_c").RegisterCount, constants);
        EXPECT_EQ(Describe("ps_texture").RegisterCount, samplers);
        EXPECT_EQ(Describe("ps_texture").RegisterSet, D3DXRS_SAMPLER);
        // The next Open overwrites the pointer. The one after the loop leaves a live table for the
        // destructor.
        table->Release();
    }
    Open("vs_1_1");
    EXPECT_EQ(shader[1], 0x0014FFFEu);
    EXPECT_EQ(shader.size(), 2 + 84 / sizeof(DWORD));
}

TEST_F(ConstantTable, DeclaredTypesGiveTheirRegisters) {
    D3DXSHADER_CONSTANTINFO info{};
    D3DXSHADER_TYPEINFO type{};
    // A matrix in columns takes one register per column, so 3. The 12 elements don't multiply this
    // count.
    ASSERT_TRUE(HLSLUtils::GetInfoFromType("float4x3[12]", &info, &type));
    EXPECT_TRUE(info.RegisterSet == D3DXRS_FLOAT4 && info.RegisterCount == 3);
    EXPECT_TRUE(type.Class == D3DXPC_MATRIX_COLUMNS && type.Rows == 4 && type.Columns == 3 &&
                type.Elements == 12);
    for (const char* name : {"float5", "int2x2", "float4x", "half", "sampler", "float44", ""})
        EXPECT_FALSE(HLSLUtils::GetInfoFromType(name, &info, &type)) << name;
}

TEST_F(ConstantTable, MissesAndDamageAreErrors) {
    // The constant looks like the start of a comment, and the code around it like a table.
    auto plain = AssembleShader("vs_1_1\n def c0, 0, 0, 0, 0\n mov r0, c0");
    // Tokens 3 and 4 are the first two numbers of def, after its opcode and register. A search has
    // to step over whole instructions, or it takes them for a table.
    plain[3] = 0x0001FFFE;
    plain[4] = CommentCTAB;
    EXPECT_EQ(D3DXGetShaderConstantTable(plain.data(), &table), D3DERR_NOTFOUND);
    EXPECT_EQ(table, nullptr);

    auto good = AssembleShader("ps_2_0\n mov oC0, c0");
    HLSLUtils::PLX_InsertDefaultCTAB(good);
    // A damaged copy may be refused. If it is accepted, its strings are read to their ends, so
    // that one without an end inside the data shows up.
    ForEachDamagedCopy(std::as_bytes(std::span(good)), [](std::span<const std::byte> bytes) {
        const auto copy = MeasureShader(reinterpret_cast<const DWORD*>(bytes.data()), bytes.size());
        ID3DXConstantTable* damaged = nullptr;
        if (copy.empty() || FAILED(D3DXGetShaderConstantTable(copy.data(), &damaged)))
            return;
        D3DXCONSTANTTABLE_DESC desc{};
        damaged->GetDesc(&desc);
        size_t read = std::strlen(desc.Creator);
        for (UINT i = 0; i < desc.Constants; ++i) {
            D3DXCONSTANT_DESC constant{};
            UINT count = 1;
            if (SUCCEEDED(damaged->GetConstantDesc(damaged->GetConstant(nullptr, i), &constant, &count)))
                read += std::strlen(constant.Name);
        }
        EXPECT_LT(read, bytes.size());
        damaged->Release();
    });
}
