/*
 * Script assembly is compared byte for byte with known programs, and faulty source is checked by
 * its exact message. Each program pairs source text with hexadecimal code; the test assembles the
 * source, writes the bytes as digits and compares the two strings. Between them the programs cover
 * calls, jumps both ways, a saved state and the less common operands.
 */
#include "kit/formats/Script.h"

#include <gtest/gtest.h>

namespace {

struct Program {
    std::string_view name;
    std::string_view source;
    std::string_view code; // hexadecimal
};

// Jumps and calls count from the start of their own instruction. In the loop, JUMP_IF_ZERO holds
// 0x32 because done lies 50 bytes on, and JUMP holds FFFFFFC4, which is -60, back to loop.
// SAVE_STATE keeps its distance in the second byte: 10 bytes of its own and 6 of the JUMP give
// 0x10.
constexpr Program Programs[] = {
    {"returns 42", R"(
        RESERVE int
        CALL main
        RETURN
      main:
        CONST int 42
        COPY_DOWN_SP -8 4
        MOVE_SP -4
        RETURN)",
     "02031E000000000820000403 0000002A0101FFFFFFF800041B00FFFFFFFC2000"},
    {"a loop", R"(
        RESERVE int
        CALL main
        RETURN
      main:
        CONST int 5
        CONST int 1
      loop:
        COPY_TOP_SP -8 4
        CONST int 0
        GREATER int int
        JUMP_IF_ZERO done
        COPY_TOP_SP -4 4
        COPY_TOP_SP -12 4
        MUL int int
        COPY_DOWN_SP -8 4
        MOVE_SP -4
        DEC_SP_INT -8
        JUMP loop
      done:
        COPY_DOWN_SP -12 4
        MOVE_SP -8
        RETURN)",
     "02031E00000000082000 040300000005 040300000001 0301FFFFFFF80004 040300000000 0E20 1F0000000032"
     "0301FFFFFFFC0004 0301FFFFFFF40004 1620 0101FFFFFFF80004 1B00FFFFFFFC 2303FFFFFFF8 1D00FFFFFFC4"
     "0101FFFFFFF40004 1B00FFFFFFF8 2000"},
    {"a saved state", R"(
        CONST int 7
        SAVE_BP
        CALL main
        RESTORE_BP
        MOVE_SP -4
        RETURN
      main:
        CONST int 5
        SAVE_STATE resumed 4 4
        JUMP after
      resumed:
        COPY_TOP_BP -4 4
        COPY_TOP_SP -4 4
        ADD int int
        COMMAND 9 1
        MOVE_SP -4
        RETURN
      after:
        COMMAND 7 1
        MOVE_SP -4
        RETURN)",
     "040300000007 2A00 1E0000000010 2B00 1B00FFFFFFFC 2000 040300000005 2C100000000400000004 1D0000000025"
     "2701FFFFFFFC0004 0301FFFFFFFC0004 1420 0500000901 1B00FFFFFFFC 2000 0500000701 1B00FFFFFFFC 2000"},
    {"every other kind of operand", R"(
        CONST float 0.5
        CONST string "abc"
        CONST object 0
        RESERVE engine2
        EQUAL struct struct 8
        EQUAL engine1 engine1
        MUL float vector
        DISCARD_KEEP 12 0 4
        BYTES 0xFF 1)",
     "04043F000000 04050003616263 040600000000 0212 0B240008 0B31 163C 2101000C00000004 FF01"},
};

std::string Hexadecimal(std::span<const std::byte> bytes) {
    std::string text;
    // The high half of the byte comes first, in capitals, as in the expected code.
    for (const auto byte : bytes)
        for (const int digit : {std::to_integer<int>(byte) >> 4, std::to_integer<int>(byte) & 15})
            text += "0123456789ABCDEF"[digit];
    return text;
}

} // namespace

TEST(KitScript, AssemblesKnownPrograms) {
    for (const auto& program : Programs) {
        SCOPED_TRACE(program.name);
        std::string expected(program.code);
        // Spaces in the expected code only part the instructions for the reader.
        std::erase(expected, ' ');
        EXPECT_EQ(Hexadecimal(kit::AssembleCode(program.source)), expected);
    }
}

TEST(KitScript, NamesTheLineThatItCannotAssemble) {
    for (const auto& [source, complaint] : {
             std::pair("NOP\nJUMP nowhere", "line 2: there is no label \"nowhere\""),
             std::pair("ADD string int", "line 1: no operator takes string int"),
             std::pair("COMMAND 7", "line 1: something is missing after \"7\""),
         }) {
        try {
            kit::AssembleCode(source);
            // Reached only when the faulty source was assembled without an exception. An exception
            // of another type isn't caught and fails the test as well.
            ADD_FAILURE() << source;
        } catch (const std::invalid_argument& error) {
            EXPECT_STREQ(error.what(), complaint);
        }
    }
}
