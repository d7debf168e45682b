/*
 * Tests the assembler that turns shader text into Direct3D tokens by comparing exact words.
 * AssembleLine puts a version in front of a line and strips the version and end words again, so
 * the table holds just the words of the line itself, and an empty list means that the line yields
 * none. The same line can give different words under different versions.
 */
#include "direct3d/shaders/Assembler.h"

#include <vector>

#include <gtest/gtest.h>

#include "ShaderSamples.h"

namespace {

using Words = std::vector<DWORD>;

// The words of one line of assembly.
Words AssembleLine(const char* version, const char* line) {
    Words words = AssembleShader(std::string(version) + "\n" + line);
    // Both the version and the end word must be there for the range below to be valid. The check
    // is an EXPECT because gtest's fatal assertions need a function that returns void.
    EXPECT_GE(words.size(), 2u);
    EXPECT_EQ(words.back(), 0x0000FFFFu);
    return {words.begin() + 1, words.end() - 1};
}

} // namespace

TEST(Assembler, WritesTheWordsOfEachLine) {
    // From version 2 on, bits 24 to 27 of an instruction count the words after it. So mov r0,
    // c5[a0.x] is 0x03000001 in vs_2_0, with the address register as third word, while vs_1_1 has
    // just the bit 0x2000 in the source. In a mask x is 1 and w is 8, so .wx gives 9. A swizzle
    // has two bits for each component, x lowest: .xy is read as x, y, y, y, or 0 + 4 + 16 + 64 =
    // 0x54.
    const struct {
        const char* version;
        const char* line;
        Words words;
    } cases[] = {
        {"vs_1_1", "mov oPos, v0", {0x00000001, 0xC00F0000, 0x90E40000}},
        {"vs_1_1", "mov r0, c5[a0.x]", {0x00000001, 0x800F0000, 0xA0E42005}},
        {"vs_1_1", "mov r0, c[a0.x + 5]", {0x00000001, 0x800F0000, 0xA0E42005}},
        {"vs_2_0", "mov r0, c5[a0.x]", {0x03000001, 0x800F0000, 0xA0E42005, 0xB0000000}},
        {"vs_2_0", "mov r0, c5[ a0.w ].x", {0x03000001, 0x800F0000, 0xA0002005, 0xB0030000}},
        {"vs_2_0", "mov r0, c5[aL]", {0x03000001, 0x800F0000, 0xA0E42005, 0xF0E40800}},
        {"vs_2_0", "mov r0, c[7]", {0x02000001, 0x800F0000, 0xA0E40007}},
        {"ps_2_0", "mad_sat_pp r0, r1, r2, r3", {0x04000004, 0x803F0000, 0x80E40001, 0x80E40002, 0x80E40003}},
        {"ps_1_1", "mul_x2 r0, r1, r0", {0x00000005, 0x810F0000, 0x80E40001, 0x80E40000}},
        {"ps_1_1", "mul_d2 r0, r1, r0", {0x00000005, 0x8F0F0000, 0x80E40001, 0x80E40000}},
        {"ps_1_1", "+mov r0.w, r1", {0x40000001, 0x80080000, 0x80E40001}},
        {"ps_1_1", "+ mov r0.w, r1", {0x40000001, 0x80080000, 0x80E40001}},
        {"ps_2_0", "+mov r0.w, r1", {}},
        {"ps_1_1", "tex t0", {0x00000042, 0xB00F0000}},
        {"ps_1_4", "texld r0, t0", {0x00000042, 0x800F0000, 0xB0E40000}},
        {"ps_2_0", "texld r0, t0, s1", {0x03000042, 0x800F0000, 0xB0E40000, 0xA0E40801}},
        {"ps_2_0", "texldp r0, t0, s1", {0x03010042, 0x800F0000, 0xB0E40000, 0xA0E40801}},
        {"ps_2_0", "texldb_pp r0, t0, s1", {0x03020042, 0x802F0000, 0xB0E40000, 0xA0E40801}},
        {"vs_2_0", "setp_ge p0, r0, r1", {0x0303005E, 0xB00F1000, 0x80E40000, 0x80E40001}},
        {"vs_2_0", "if b0", {0x01000028, 0xE00F0800}},
        {"ps_3_0", "if_lt r0.x, r1.y", {0x02040029, 0x80000000, 0x80550001}},
        {"ps_3_0", "break_ne r0.x, -r1.y", {0x0205002D, 0x80000000, 0x81550001}},
        {"vs_2_0", "rep i3", {0x01000026, 0xF0E40003}},
        {"ps_2_0", "dcl_2d s0", {0x0200001F, 0x90000000, 0xA00F0800}},
        {"vs_1_1", "dcl_texcoord3 v2", {0x0000001F, 0x80030005, 0x900F0002}},
        {"ps_3_0", "dcl_texcoord2_centroid v1.xy", {0x0200001F, 0x80020005, 0x90030001}},
        {"vs_2_0", "dcl v0", {0x0200001F, 0x80000000, 0x900F0000}},
        {"vs_1_1", "def c1, 0.5 0.25, 0, 1", {0x00000051, 0xA00F0001, 0x3F000000, 0x3E800000, 0, 0x3F800000}},
        {"vs_2_0", "defi i0, 4, -1, 1, 0", {0x05000030, 0xF00F0000, 4, 0xFFFFFFFF, 1, 0}},
        {"vs_2_0", "defb b2, true", {0x0200002F, 0xE00F0802, 1}},
        // Masks may come in any order, a short swizzle repeats its last letter.
        {"vs_2_0", "mov r0.wx, r1.xy", {0x02000001, 0x80090000, 0x80540001}},
        // What happens to a source.
        {"ps_1_4", "mov r0, -r1_bx2", {0x00000001, 0x800F0000, 0x85E40001}},
        {"ps_1_4", "mov r0, 1-r1", {0x00000001, 0x800F0000, 0x86E40001}},
        {"ps_3_0", "mov r0, - r1_abs.x", {0x02000001, 0x800F0000, 0x8C000001}},
        // Skipped: comments, and words that mean nothing.
        {"vs_2_0", "; mov r0, r1\n# mov r0, r1\n// mov r0, r1\nnonsense\nnop", {0x00000000}},
    };
    for (const auto& [version, line, words] : cases) {
        // Names the case when a check fails, including those inside AssembleLine.
        SCOPED_TRACE(std::string(version) + ": " + line);
        EXPECT_EQ(AssembleLine(version, line), words);
    }
}

TEST(Assembler, ReadsVersions) {
    // The x in 2_x is stored as minor version 1 and sw as 0xFF.
    EXPECT_EQ(AssembleShader("ps_2_x"), (Words{0xFFFF0201, 0xFFFF}));
    EXPECT_EQ(AssembleShader("vs_3_sw"), (Words{0xFFFE03FF, 0xFFFF}));
    EXPECT_EQ(AssembleShader("vs.1.1"), (Words{0xFFFE0101, 0xFFFF}));
    // The instruction is still assembled, so the last word is its source r1.
    EXPECT_EQ(AssembleShader("mov r0, r1").back(), 0x80E40001u) << "no end without a version";
    EXPECT_EQ(D3DShader_Assemble(nullptr), nullptr);
}
