/*
 * Shader sources are expanded into plain assembler text and compared, or refused with their file
 * and line. The assembler used here hands its text back as bytes, so the baked file shows exactly
 * what a real one would receive. It accepts anything, so each refusal has to come from the baker's
 * own checks.
 */
#include "BakerBench.h"

#include <gtest/gtest.h>

namespace {

// What the assembler is given stands for its byte code.
const kit::BakeOptions Options{.assembleShader = [](const std::string& text) { return kit::ToBytes(text); }};

TEST(Shaders, ExpandsMacrosAndNamesAndMovesDeclarationsToTheFront) {
    const auto files = BakeTexts({{"shared.macros", "name Bump t0\n"
                                                    "name a c9\n"
                                                    "macro Read into, from\n"
                                                    "    dcl from\n"
                                                    "    mov into.a, from_bx2.a\n"},
                                  {"one.shaders", "shader Test.pso\n"
                                                  "    ps_2_0\n"
                                                  "    name Result r1\n"
                                                  "    add r0, -a, 1-Bump   # a remark\n"
                                                  "    Read Result, Bump\n"
                                                  "    Read r2, t0\n"}},
                                 Options);
    // The name a becomes c9 where it is a register, but the component .a stays. Both uses of Read
    // declare t0, yet one dcl is left, and it moves ahead of the add.
    EXPECT_EQ(kit::ToText(files.at("test.pso")), "ps_2_0\ndcl t0\nadd r0, -c9, 1-t0\nmov r1.a, t0_bx2.a\nmov r2.a, t0_bx2.a\n");
}

TEST(Shaders, RefusesWhatTheAssemblerOrTheDeviceWouldGetWrong) {
    for (const std::string line :
         {"mov r0, c[a0.x-1]", "mov r0, 1 - t0", "mov r0, v0; mov r1, v1", "mov r0, v0 // remark", "m4x4 oPos, v0, c0",
          "texbem t1, t0", "mvo r0, v0", "mov r0, Unnamed", "add r0, v0", "mov r0 v0", "mul r0, v0, 2", "mov r0, v0.x.y",
          "dcl_normal v0", "def c1, 1, 2, 3, c0", "Again", "Again r0"}) {
        const std::string complaint = ComplaintAbout(
            {{"bad.shaders", "shader Bad.vso\n    vs_1_1\n    dcl_position v0\n    " + line + "\nmacro Again\n    Again\n"}}, Options);
        EXPECT_TRUE(complaint.starts_with(line == "Again" ? "bad.shaders:6:" : "bad.shaders:4:")) << line << ": " << complaint;
    }
}

} // namespace
