/*
 * Looks up instructions and registers by shader version, measures byte code with and without a
 * limit, finds tagged comments and passes program texts through the assembler. Byte code comes
 * from AssembleShader or is written out word by word. Sizes are in bytes, and 0 is the answer for
 * code that doesn't end within its limit.
 */
#include <gtest/gtest.h>

#include "ShaderSamples.h"
#include "direct3d/d3dx/ShaderSize.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/ShaderTokens.h"

TEST(ShaderCode, InstructionsAndRegistersDependOnTheVersion) {
    shaderOpcode_t opcode;
    for (const auto& [version, name, operands] :
         {std::tuple{0xFFFF0101u, "tex", 1}, {0xFFFF0104u, "texld", 2}, {0xFFFF0200u, "texld", 3}}) {
        EXPECT_TRUE(D3DShader_FindOpcodeDesc(version, D3DSIO_TEX, &opcode));
        EXPECT_STREQ(opcode.name, name);
        EXPECT_EQ(opcode.operands, operands);
    }
    // Asked by name, the same version answers with 2 operands for "tex", where the token
    // D3DSIO_TEX gave "texld" with 3.
    EXPECT_TRUE(D3DShader_FindOpcodeDesc(0xFFFF0200, "tex", &opcode) && opcode.operands == 2);
    EXPECT_TRUE(D3DShader_FindOpcodeDesc(0xFFFE0200, "sincos", &opcode) && opcode.operands == 4);
    EXPECT_TRUE(D3DShader_FindOpcodeDesc(0xFFFE0300, D3DSIO_SINCOS, &opcode) && opcode.operands == 2);
    EXPECT_FALSE(D3DShader_FindOpcodeDesc(0xFFFE0300, 0x1234, &opcode));
    // A failed search overwrites the result too, so the name of the previous find doesn't linger.
    EXPECT_STREQ(opcode.name, "");

    registerEntry_t entry;
    // D3DSPR_TEXCRDOUT and D3DSPR_OUTPUT share one value, as do D3DSPR_ADDR and D3DSPR_TEXTURE, so
    // the version has to decide between them.
    const struct {
        DWORD version;
        D3DSHADER_PARAM_REGISTER_TYPE type;
        int number;
        const char* arbName;
    } registers[] = {{0xFFFE0200, D3DSPR_TEXCRDOUT, 3, "oT"}, {0xFFFE0300, D3DSPR_OUTPUT, 3, "o"},
                     {0xFFFE0101, D3DSPR_ADDR, 0, "a"},       {0xFFFF0101, D3DSPR_TEXTURE, 0, "t"},
                     {0xFFFF0200, D3DSPR_TEXTURE, 0, "T"},    {0xFFFE0101, D3DSPR_RASTOUT, 1, "oFog"},
                     {0xFFFF0300, D3DSPR_MISCTYPE, 0, "vPos"}};
    for (const auto& c : registers) {
        EXPECT_TRUE(D3DShader_FindRegisterDesc(c.version, c.type, c.number, &entry)) << c.arbName;
        EXPECT_STREQ(entry.arbName, c.arbName);
    }
    EXPECT_FALSE(D3DShader_FindRegisterDesc(0xFFFE0101, D3DSPR_RASTOUT, 5, &entry));
}

TEST(ShaderCode, IsMeasuredWithinItsLimit) {
    const auto shader = AssembleShader("vs_1_1\n def c0, 1, 2, 3, 4\n dcl_position v0\n mov oPos, v0");
    const auto bytes = static_cast<UINT>(shader.size() * sizeof(DWORD));
    EXPECT_EQ(_D3DXGetShaderSize(shader.data()), bytes);
    for (size_t count = 0; count < shader.size(); ++count) {
        // A block of its own, so that the address sanitiser sees a read past the end.
        const std::vector<DWORD> cut(shader.begin(), shader.begin() + static_cast<ptrdiff_t>(count));
        EXPECT_EQ(_D3DXGetShaderSize(cut.data(), count * sizeof(DWORD)), 0u) << count;
    }

    // Code in the other byte order must measure the same and come back in native order.
    std::vector<DWORD> swapped = shader;
    for (DWORD& word : swapped)
        word = __builtin_bswap32(word);
    EXPECT_EQ(_D3DXGetShaderSize(swapped.data()), bytes);
    EXPECT_EQ(CopyInNativeOrder(MeasureShader(swapped.data())), shader);

    auto longComment = shader;
    // A comment keeps its length above the low 16 bits: here 0x7FFF words, far more than the
    // shader has.
    longComment[1] = 0x7FFFFFFE;
    EXPECT_EQ(_D3DXGetShaderSize(longComment.data(), bytes), 0u);
    // Ten characters, a line break and END make 14, and the terminator counts as well: 15. A limit
    // of 14 leaves it out of reach.
    alignas(DWORD) const char program[] = "!!ARBvp1.0\nEND";
    EXPECT_EQ(_D3DXGetShaderSize(reinterpret_cast<const DWORD*>(program)), sizeof(program));
    EXPECT_EQ(_D3DXGetShaderSize(reinterpret_cast<const DWORD*>(program), sizeof(program) - 1), 0u);
}

TEST(ShaderCode, CommentsAreFoundByTheirTag) {
    // The lengths include the tag: 0x000A covers the tag at index 5 and nine words from index 6
    // on, so 9 * 4 = 36 bytes are reported.
    std::vector<DWORD> shader = {0xFFFE0101, 0x0002FFFE, CommentGLSL, 7, 0x000AFFFE, CommentCTAB};
    shader.resize(shader.size() + 9, 1);
    shader.push_back(D3DSIO_END);
    const void* data = nullptr;
    UINT size = 0;
    EXPECT_EQ(D3DXFindShaderComment(shader.data(), CommentCTAB, &data, &size), S_OK);
    EXPECT_EQ(data, &shader[6]);
    EXPECT_EQ(size, 36u);
    EXPECT_EQ(D3DXFindShaderComment(shader.data(), CommentPRES, nullptr, nullptr), S_FALSE);
}

TEST(ShaderCode, ProgramTextsPassTheAssemblerUnchanged) {
    // The length of 16 covers two blanks, which are dropped, and 14 characters up to END; a
    // terminator makes it 15.
    const std::string text = "  !!ARBvp1.0 END, and what follows";
    ID3DXBuffer* buffer = nullptr;
    ASSERT_EQ(D3DXAssembleShader(text.c_str(), 16, nullptr, nullptr, 0, &buffer, nullptr), S_OK);
    EXPECT_EQ(buffer->GetBufferSize(), 15u);
    EXPECT_STREQ(static_cast<const char*>(buffer->GetBufferPointer()), "!!ARBvp1.0 END");
    buffer->Release();
}
