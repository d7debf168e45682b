/*
 * Checks the listing of shader byte code against texts that were assembled first, and against a
 * compiled shader put together word by word. That shader carries a preshader and a constant table
 * in its comments, which are listed on request. Further tests cover the line endings with raw
 * words, the recognition of version words and copies of a shader with damaged bytes.
 */
#include "direct3d/shaders/Disassembler.h"

#include <gtest/gtest.h>

#include "ShaderSamples.h"
#include "direct3d/shaders/DefaultConstants.h"
#include "direct3d/shaders/ListingLines.h"
#include "support/DamagedFiles.h"

namespace {

// Gives "refused" instead of a listing when the disassembler declines. The buffer's size counts
// the terminating zero, hence the one more.
std::string List(const std::vector<DWORD>& shader, bool withComments = false) {
    ID3DXBuffer* buffer = nullptr;
    if (!D3DShader_Disassemble(shader.data(), &buffer, withComments, shader.size() * sizeof(DWORD)))
        return "refused";
    std::string text = static_cast<const char*>(buffer->GetBufferPointer());
    EXPECT_EQ(text.size() + 1, buffer->GetBufferSize());
    buffer->Release();
    return text;
}

// A preshader that adds a parameter and a literal, and a table whose structure holds itself.
std::vector<DWORD> MakeCompiledShader() {
    // Wraps data as a comment instruction. The upper half of its first word counts the tag and the
    // data but not that word itself: three words of data give 0x0004FFFE.
    const auto comment = [](DWORD tag, std::vector<DWORD> data) {
        data.insert(data.begin(), {0xFFFE | static_cast<DWORD>(data.size() + 1) << 16, tag});
        return data;
    };
    const auto append = [](std::vector<DWORD>& to, const std::vector<DWORD>& words) {
        to.insert(to.end(), words.begin(), words.end());
    };
    std::vector<DWORD> preshader = {0x46580201};
    // One literal, a double with its lower word first: 0x3FF8000000000000 is 1.5.
    append(preshader, comment(CommentCLIT, {1, 0, 0x3FF80000}));
    // Operands come as three words, the last two being kind and index. Indices count single
    // components: 4 is param[1].x, and 9 is result[2].y, since 9 = 2 * 4 + 1.
    append(preshader, comment(CommentFXLC, {1, 0x20400002, 2, 0, 2, 4, 0, 1, 0, 0, 4, 9}));
    append(preshader, comment(CommentPRSI, {5, 0, 0, 3, 0, 0, 1, 7, 2, 0, 0}));
    preshader.push_back(D3DSIO_END);

    // Offsets are bytes from the start of the table. The type at 48 has its member list at 64, and
    // the member there names 48 as its type again, so following it without a limit would never
    // end. The name at 88 is "Sx", from the bytes 0x53 and 0x78.
    const std::vector<DWORD> table = {28, 88, 0xFFFF0200, 1, 28, 0, 0, 88, 0x00040002, 1, 48, 0,
                                      // Its type, from 48 on, with one member of the same type.
                                      5, 0x00010001, 0x00010001, 64, 88, 48, 0, 0, 0, 0, 0x00007853};
    std::vector<DWORD> shader = {0xFFFF0200};
    append(shader, comment(CommentPRES, preshader));
    append(shader, comment(CommentCTAB, table));
    shader.push_back(D3DSIO_END);
    return shader;
}

} // namespace

TEST(Disassembler, ListsWhatAssemblesToTheSameWords) {
    const char* listings[] = {
        "vs_1_1\ndcl_position0 v0\ndcl_blendindices0 v1\ndef c0, 1.000000, -0.500000, 0.000000, 3.000000\n"
        "mov a0.x, v1.z\nmul r0.xyz, v0, c5[a0.x].yzxw\nmov oPos, r0\nmov oT3.xy, v0\n",
        "ps_1_1\ntex t0\ntexcoord t1\nmul_x2_sat r0.xyz, t0, v0_bx2\n+mov r0.w, -t1_bias\n",
        "ps_1_4\ntexld r0, t0\ntexcrd r1.xyz, t1\nphase\nmov r0, 1-r0\n",
        "vs_2_0\ndefi i1, 4, 0, 1, 0\ndefb b2, true\nrep i1\n  add r0, r0, c7[a0.y]\n  rep i1\n    nop\n  "
        "endrep\n"
        "endrep\nif b2\nmov r0, c3[aL]\nelse\nsetp_ge p0, r0, r1\nendif\nsincos r0.xy, r1.x, c0, c1\n",
        "ps_2_0\ndcl_cube s1\ndcl t0.xyz\ndcl v0\ntexldp_pp r0, t0, s1\ntexldb r0, t0, s1\ntexld r0, t0, "
        "s1\n",
        "ps_3_0\ndcl_texcoord2 v0.xy\ndcl vPos.xy\nif_lt r0.x, -r1.y\nbreak_ne r0.x, c1.w\nendif\nmov "
        "oDepth, r0.x\n",
        "vs_3_0\ndcl_color1 o2\nmov o[a0.x + 3], v[aL + 1]\nmov o2, r1\n",
    };
    for (const std::string text : listings) {
        const auto shader = AssembleShader(text);
        EXPECT_EQ(List(shader), text);
        // The same words with their bytes in the opposite order must give the same listing.
        auto swapped = shader;
        for (DWORD& word : swapped)
            word = __builtin_bswap32(word);
        EXPECT_EQ(List(swapped), text);
    }
    // These can't be among the listings above: the assembler reads _abs as a suffix, while the
    // listing writes abs() around the register, with the minus outside.
    EXPECT_EQ(List(AssembleShader("ps_3_0\n mov r0, -r1_abs.x\n mov r0, r1_abs")),
              "ps_3_0\nmov r0, -abs(r1.x)\nmov r0, abs(r1)\n");
    EXPECT_EQ(List({0x46580200, D3DSIO_END}), "refused");
}

TEST(Disassembler, ListsConstantsAndPreshaders) {
    auto shader = AssembleShader("ps_2_0");
    HLSLUtils::PLX_InsertDefaultCTAB(shader);
    EXPECT_EQ(List(shader), "ps_2_0\n\n") << "comments only on request";
    const std::string constants = List(shader, true);
    EXPECT_NE(constants.find("; COMMENT FOURCC('CTAB'), size: 32\n; Constants: 2\n; Constant 0: \"ps_c\"\n"
                             ";\tRegisterSet: D3DXRS_FLOAT4  RegisterIndex: 0  RegisterCount: 32\n"
                             ";\tClass: D3DXPC_VECTOR  Type: D3DXPT_FLOAT\n"
                             ";\tRows: 1  Columns: 4  Elements: 32  StructMembers: 0\n"
                             "; Constant 1: \"ps_texture\"\n"),
              std::string::npos)
        << constants;

    const std::string compiled = List(MakeCompiledShader(), true);
    // These parts follow from the words in MakeCompiledShader: input registers 5 to 7, one output
    // range of two registers from 7 on, and the structure's member listed once under its own name.
    for (const char* part :
         {"\tfx_2_1\n", "\t; Count: 1\n\t;   0:        1.5\n",
          "\t; Count: 1\n\t;   0: ADD(2) param[1].x, literal[0].x, result[2].y\n",
          "\t; INPUT RegisterIndex:   5  Unknown: 00000000 00000000\n\t; INPUT RegisterCount:   3  ",
          "\t; OUTPUT ranges: 1\n\t;\tRange 0: RegisterIndex:   7  RegisterCount:   2\n",
          "\t; [end of PRES shader]\n", "; Constant 0: \"Sx\"\n", ";\tStructMember 0: \"Sx\"\n"})
        EXPECT_NE(compiled.find(part), std::string::npos) << part << "\nin\n" << compiled.substr(0, 3000);
}

TEST(Disassembler, DumpsWordsBehindTheirLine) {
    std::string text = "mov r0, r1";
    const std::vector<DWORD> words = {0x02000001, 0x800F0000, 0x80E40001};
    EndShaderLine(text, words, true);
    // The words start at column 36: ten characters of text and 26 spaces.
    EXPECT_EQ(text, "mov r0, r1" + std::string(26, ' ') + "; 02000001 800f0000 80e40001\n");
    text.clear();
    // A line takes eight words, so the ninth opens a second one with the same prefix. Without text
    // there is no padding.
    EndShaderLine(text, std::vector<DWORD>(9, 1), true, "\t");
    EXPECT_EQ(text,
              "\t; 00000001 00000001 00000001 00000001 00000001 00000001 00000001 00000001\n\t; 00000001\n");
}

TEST(Disassembler, TellsVersionsFromInstructionsThatLookLikeThem) {
    // The second word shares its upper half, 0x4658, with a preshader's version, but is a dcl
    // instruction whose operands are cut off. In the next shader the first word ends like a
    // comment, 0xFFFE, yet counts as a version because of its place.
    const std::vector<DWORD> cutDeclaration{0xFFFF0200, 0x4658001F, 0x0000FFFF};
    const std::vector<DWORD> oddVersion{0xFFFEFFFE, 0x0000FFFF};
    EXPECT_FALSE(D3DShader_Disassemble(cutDeclaration.data(), nullptr, true, 3 * sizeof(DWORD)));
    EXPECT_TRUE(D3DShader_Disassemble(oddVersion.data(), nullptr, true, 2 * sizeof(DWORD)));
}

TEST(Disassembler, SurvivesDamagedShaders) {
    auto shader = MakeCompiledShader();
    const auto code =
        AssembleShader("ps_2_0\n dcl_2d s0\n def c0, 1, 2, 3, 4\n texld r0, t0, s0\n mul r0, r0, c0");
    // Puts instructions behind the comments, without their own version and end words, so that
    // damage can hit both kinds of content in one shader.
    shader.insert(shader.end() - 1, code.begin() + 1, code.end() - 1);
    size_t listed = 0;
    ForEachDamagedCopy(std::as_bytes(std::span(shader)), [&](std::span<const std::byte> bytes) {
        ID3DXBuffer* buffer = nullptr;
        if (!D3DShader_Disassemble(reinterpret_cast<const DWORD*>(bytes.data()), &buffer, true, bytes.size()))
            return;
        ++listed;
        // Damaged copies may be refused, but a listing must stay below 16 MiB. This would catch a
        // damaged count or the self-containing structure running away.
        EXPECT_LT(buffer->GetBufferSize(), 1u << 24);
        buffer->Release();
    });
    // Without this the test would pass even if no copy got as far as a listing.
    EXPECT_GT(listed, 0u);
}
