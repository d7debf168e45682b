/*
 * Checks the instructions of the script machine with short assembler programs, comparing what a
 * program tells the game with an expected text. The tables go through Check, which plays each case
 * twice: as it stands, and behind a prefix with which it is only interpreted. Jumps, loops and
 * limits get programs of their own. At the end RandomCode writes a hundred programs, and both ways
 * of running them must tell the same.
 */
#include "core/script/ScriptGame.h"

#include <gtest/gtest.h>

#include <random>

namespace {

struct Case {
    char const* name;
    char const* code;     // TELL hands the top of the stack to the game
    char const* expected; // what the game is told
};

// Nothing behind bytes that are no instruction is translated, only interpreted.
constexpr char Interpreted[] = "JUMP begin\n BYTES 0 0\n begin:\n";

std::string Program(std::string code) {
    for (size_t at; (at = code.find("TELL")) != std::string::npos;)
        code.replace(at, 4, "COMMAND 0 1");
    return code + "\nRETURN";
}

// One game serves all cases of a table, so a case that ends in an error must leave the machine fit
// for the next.
void Check(std::span<const Case> cases) {
    ScriptGame game;
    for (const auto& [name, code, expected] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(game.Play(Program(code)), expected);
        EXPECT_EQ(game.Play(Interpreted + Program(code)), expected);
    }
}

// A shift by 33 counts as a shift by 1. SHIFT_RIGHT takes -5 to -2, rounding toward zero, while
// SHIFT_RIGHT_ARITH takes it to -3. LOGICAL_AND of 2 and 1 is 1, though they share no bit.
TEST(ScriptInstructions, CalculateWithIntegers) {

    // Results wrap at 32 bits: 65536 * 65537 is 2^32 + 65536, of which 65536 is left. Division
    // rounds toward zero, so -7 / 2 is -3 with -1 over. The least integer has no positive
    // counterpart, so divided by -1 it must give itself, where a processor's own division may
    // trap.
    constexpr Case cases[] = {
        {"sum wraps", "CONST int 2147483647\n CONST int 1\n ADD int int\n TELL", "-2147483648"},
        {"difference", "CONST int 3\n CONST int 10\n SUB int int\n TELL", "-7"},
        {"product wraps", "CONST int 65536\n CONST int 65537\n MUL int int\n TELL", "65536"},
        {"quotient", "CONST int -7\n CONST int 2\n DIV int int\n TELL", "-3"},
        {"remainder", "CONST int -7\n CONST int 2\n MOD int int\n TELL", "-1"},
        {"least quotient", "CONST int -2147483648\n CONST int -1\n DIV int int\n TELL", "-2147483648"},
        {"least remainder", "CONST int -2147483648\n CONST int -1\n MOD int int\n TELL", "0"},
        {"by zero", "CONST int 1\n CONST int 0\n DIV int int\n TELL", "error 105"},
        {"rest by zero", "CONST int 1\n CONST int 0\n MOD int int\n TELL", "error 105"},
        {"signs", "CONST int 5\n NEG int\n TELL\n CONST int 5\n COMPLEMENT int\n TELL", "-5 -6"},
        {"not", "CONST int 5\n NOT int\n TELL\n CONST int 0\n NOT int\n TELL", "0 1"},
        {"logic",
         "CONST int 2\n CONST int 1\n LOGICAL_AND int int\n TELL\n"
         "CONST int 0\n CONST int 0\n LOGICAL_OR int int\n TELL",
         "1 0"},
        {"bits",
         "CONST int 12\n CONST int 10\n BIT_AND int int\n TELL\n CONST int 12\n CONST int 10\n"
         "BIT_OR int int\n TELL\n CONST int 12\n CONST int 10\n BIT_XOR int int\n TELL",
         "8 14 6"},
        {"shifts",
         "CONST int 1\n CONST int 33\n SHIFT_LEFT int int\n TELL\n"
         "CONST int -5\n CONST int 1\n SHIFT_RIGHT int int\n TELL\n"
         "CONST int -5\n CONST int 1\n SHIFT_RIGHT_ARITH int int\n TELL",
         "2 -2 -3"},
        {"comparisons",
         "CONST int 1\n CONST int 2\n LESS int int\n TELL\n CONST int 2\n CONST int 2\n"
         "GREATER int int\n TELL\n CONST int 2\n CONST int 2\n GREATER_EQUAL int int\n TELL\n"
         "CONST int 3\n CONST int 2\n LESS_EQUAL int int\n TELL",
         "1 0 1 0"},
        {"another type", "CONST float 1\n CONST int 2\n ADD int int", "error 100"},
        {"unknown types", "CONST int 1\n CONST int 2\n BYTES 20 34", "error 97"},
        {"unknown instruction", "BYTES 46 0", "error 101"},
    };
    Check(cases);
}

TEST(ScriptInstructions, CalculateWithFloatsAndVectors) {
    // A vector is three cells with z on top, so its parts are told backwards: 1 2 3 plus 4 5 6
    // gives 9 7 5. DIV float vector divides the vector by the number under it: 1 2 3 over 2 tells
    // 1.5 1 0.5. Both comparisons with what is not a number are false, so neither may be worked
    // out as the opposite of the other.
    constexpr Case cases[] = {
        {"mixed sum", "CONST int 1\n CONST float 0.5\n ADD int float\n TELL", "1.5"},
        {"mixed difference", "CONST float 0.5\n CONST int 2\n SUB float int\n TELL", "-1.5"},
        {"product, quotient",
         "CONST float 3\n CONST float 0.5\n MUL float float\n CONST float 4\n"
         "DIV float float\n TELL",
         "0.375"},
        {"by zero", "CONST float 3\n CONST float -0.0\n DIV float float\n TELL", "error 105"},
        {"negative", "CONST float 3\n NEG float\n TELL", "-3"},
        {"comparison", "CONST float 3\n CONST float 3.5\n LESS float float\n TELL", "1"},
        {"not a number",
         "BYTES 4 4 127 192 0 0\n CONST float 1\n GREATER_EQUAL float float\n TELL\n"
         "BYTES 4 4 127 192 0 0\n CONST float 1\n LESS float float\n TELL",
         "0 0"},
        {"vector sum",
         "CONST float 1\n CONST float 2\n CONST float 3\n CONST float 4\n CONST float 5\n"
         "CONST float 6\n ADD vector vector\n TELL\n TELL\n TELL",
         "9 7 5"},
        {"scaled vector",
         "CONST float 1\n CONST float 2\n CONST float 3\n CONST float 2\n"
         "MUL vector float\n TELL\n TELL\n TELL",
         "6 4 2"},
        {"divided vector",
         "CONST float 2\n CONST float 1\n CONST float 2\n CONST float 3\n"
         "DIV float vector\n TELL\n TELL\n TELL",
         "1.5 1 0.5"},
        {"vector by zero",
         "CONST float 1\n CONST float 2\n CONST float 3\n CONST float 0\n"
         "DIV vector float",
         "error 105"},
        {"no such product", "CONST float 1\n CONST float 2\n MUL vector vector", "error 97"},
    };
    Check(cases);
}

TEST(ScriptInstructions, HandleTextsObjectsAndStructures) {
    // Texts are equal whatever their case, also within `struct struct 8`, which compares two cells
    // of four bytes. CONST object 0 is the object that the script runs on, 0x7F from Run, and a
    // reserved object is the same as CONST object 1. A reserved engine0 holds the 3 that the game
    // creates.
    constexpr Case cases[] = {
        {"joined", "CONST string \"ab\"\n CONST string \"cd\"\n ADD string string\n TELL", "\"abcd\""},
        {"NUL inside", "BYTES 4 5 0 3 97 0 98\n TELL", "\"a\""},
        {"equal but for case", "CONST string \"Ab\"\n CONST string \"aB\"\n EQUAL string string\n TELL", "1"},
        {"empty", "RESERVE string\n CONST string \"\"\n NOT_EQUAL string string\n TELL", "0"},
        {"objects", "CONST object 0\n TELL\n CONST object 1\n TELL\n RESERVE object\n TELL",
         "#7f #ffffffff #ffffffff"},
        {"defaults",
         "RESERVE int\n TELL\n RESERVE float\n TELL\n RESERVE string\n TELL\n RESERVE engine0\n"
         "TELL",
         "0 0 \"\" <3>"},
        {"structures", "RESERVE engine0\n COPY_TOP_SP -4 4\n EQUAL engine0 engine0\n TELL", "1"},
        {"several cells",
         "CONST int 1\n CONST string \"a\"\n CONST int 1\n CONST string \"A\"\n"
         "EQUAL struct struct 8\n TELL",
         "1"},
        {"different cells",
         "CONST int 1\n CONST int 2\n CONST int 3\n CONST int 2\n"
         "EQUAL struct struct 8\n TELL",
         "0"},
        {"text with a number", "CONST int 1\n CONST string \"a\"\n EQUAL string string", "error 109"},
    };
    Check(cases);
}

TEST(ScriptInstructions, MoveCells) {
    // Places count in bytes from the top, four to a cell, so -4 is the top cell. COPY_DOWN_SP -12
    // 8 on 1 2 3 writes 2 3 over the lowest two cells and leaves 2 3 3, told as 3 3 2.
    // DISCARD_KEEP 12 4 4 takes off three cells but keeps the one that begins 4 bytes into them,
    // the 2.
    constexpr Case cases[] = {
        {"copy down", "CONST int 1\n CONST int 2\n CONST int 3\n COPY_DOWN_SP -12 8\n TELL\n TELL\n TELL",
         "3 3 2"},
        {"copy a text over itself", "CONST string \"abc\"\n COPY_DOWN_SP -4 4\n TELL", "\"abc\""},
        {"copy several up", "CONST int 1\n CONST string \"x\"\n COPY_TOP_SP -8 8\n TELL\n TELL\n TELL\n TELL",
         "\"x\" 1 \"x\" 1"},
        {"below the stack", "COPY_TOP_SP -4000 4", "error 100"},
        {"above the stack", "CONST int 1\n COPY_TOP_SP 4 4", "error 100"},
        {"count", "CONST int 5\n INC_SP_INT -4\n INC_SP_INT -4\n DEC_SP_INT -4\n TELL", "6"},
        {"count a float", "CONST float 5\n INC_SP_INT -4\n TELL", "5"},
        {"count with another type", "CONST int 5\n BYTES 36 4 255 255 255 252\n TELL", "5"},
        {"keep the middle", "CONST int 1\n CONST int 2\n CONST int 3\n DISCARD_KEEP 12 4 4\n TELL", "2"},
        {"keep more than there is",
         "CONST int 1\n CONST int 2\n CONST int 3\n DISCARD_KEEP 4 4 8\n TELL\n TELL", "3 2"},
        {"a value changed under its copy", "CONST int 5\n COPY_TOP_SP -4 4\n INC_SP_INT -8\n TELL\n TELL",
         "5 6"},
        {"a swap",
         "CONST int 1\n CONST int 2\n COPY_TOP_SP -8 4\n COPY_TOP_SP -8 4\n COPY_DOWN_SP -16 4\n"
         "MOVE_SP -4\n COPY_DOWN_SP -8 4\n MOVE_SP -4\n TELL\n TELL",
         "1 2"},
        {"a number in place of a text",
         "CONST string \"abc\"\n CONST int 5\n COPY_DOWN_SP -8 4\n MOVE_SP -4\n TELL", "5"},
        {"the number that replaced a text, moved on",
         "CONST int 1\n CONST string \"abc\"\n CONST int 5\n NOP\n COPY_DOWN_SP -8 4\n MOVE_SP -4\n"
         "COPY_DOWN_SP -8 4\n MOVE_SP -4\n TELL",
         "5"},
        {"a text dropped at the end of a function",
         "JUMP past\n function:\n CONST string \"abc\"\n MOVE_SP -4\n RETURN\n"
         "past:\n CONST int 5\n CALL function\n TELL",
         "5"},
        {"another type in its place", "CONST int 1\n CONST float 2.5\n COPY_DOWN_SP -8 4\n MOVE_SP -4\n TELL",
         "2.5"},
    };
    Check(cases);
}

// In the second program the first pass enters at `inside`, runs the four bytes as two instructions
// and tells 9. The jump back lands on `4 3`, which takes those same bytes as its number: 45 * 2^24
// + 45 * 2^8 is 754986240. So the same bytes are instructions or a number, depending on the way
// they are reached.
TEST(ScriptInstructions, Jump) {
    ScriptGame game;
    // Works out 5!: the loop multiplies the product by the counter while that is above 0, then
    // writes 120 over the cell reserved before the call, which is left as the script's result.
    EXPECT_EQ(game.Play(R"(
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
        RETURN)"),
              "= 120");
    // A constant, whose bytes are also instructions that do nothing.
    EXPECT_EQ(game.Play(R"(
        CONST int 0
        CONST int 1
        CONST int 9
        JUMP inside
      constant:
        BYTES 4 3
      inside:
        BYTES 45 0 45 0
        COMMAND 0 1
        JUMP_IF_NOT_ZERO constant
        RETURN)"),
              "9 754986240");
    // The jump needs a number to pop and finds the stack empty.
    EXPECT_EQ(game.Play("JUMP_IF_ZERO nowhere\n nowhere:"), "error 100");
    EXPECT_EQ(game.Play("BYTES 29 0 127 255 255 255"), "error 107");
}

// Divides 100 by 50, 49 and so on down to 1; the fifty-first pass divides by 0.
TEST(ScriptInstructions, FailInTheMiddleOfALoop) {
    ScriptGame game;
    EXPECT_EQ(game.Play(R"(
        CONST int 50
      again:
        CONST int 100
        COPY_TOP_SP -8 4
        DIV int int
        MOVE_SP -4
        DEC_SP_INT -4
        JUMP again)"),
              "error 105");
}

TEST(ScriptInstructions, EndAtTheLimit) {
    // A pass runs three instructions, and the 43689th brings the counter to 0. That makes 131067,
    // and with CONST, MOVE_SP, NOP and RETURN 131071 in all. This still passes, and one NOP more
    // must fail.
    const std::string loop = R"(
        CONST int 43689
      again:
        DEC_SP_INT -4
        COPY_TOP_SP -4 4
        JUMP_IF_NOT_ZERO again
        MOVE_SP -4
        NOP
        RETURN)";
    ScriptGame game;
    EXPECT_EQ(game.Play(loop), "");
    EXPECT_EQ(game.Play("NOP\n" + loop), "error 93");
    // The scripts that a script runs count as its own.
    game.Write("short", "RETURN");
    game.commands[1] = [&] { return game.Run("short"); };
    EXPECT_EQ(game.Play("COMMAND 1 0\n" + loop), "error 93");
}

TEST(ScriptInstructions, CallUpTo126Deep) {
    // The counter goes down by one in each call and the last call finds 0, so `deeper` is entered
    // exactly `depth` times, each within the one before.
    const auto nested = [](int depth) {
        return "CONST int " + std::to_string(depth) + R"(
            CALL deeper
            MOVE_SP -4
            RETURN
          deeper:
            DEC_SP_INT -4
            COPY_TOP_SP -4 4
            JUMP_IF_ZERO done
            CALL deeper
          done:
            RETURN)";
    };
    ScriptGame game;
    EXPECT_EQ(game.Play(nested(126)), "");
    EXPECT_EQ(game.Play(nested(127)), "error 99");
}

// Writes functions at random: assignments, counting and conditions on six variables and a global.
class RandomCode {
public:
    explicit RandomCode(uint32_t seed)
        : m_random(seed) {}

    // Pushes the six variables, with values from -4 to 4, and at the end tells them from the top
    // down. That takes them off again, so RETURN finds the stack as it was at the call.
    std::string Write() {
        for (int i = 0; i < Variables; ++i)
            Line("CONST int " + std::to_string(Pick(9) - 4));
        for (int i = 0; i < 25; ++i)
            Statement(2);
        for (int i = 0; i < Variables; ++i)
            Line("COMMAND 0 1");
        return m_code;
    }

private:
    static constexpr int Variables = 6;

    int Pick(int count) { return static_cast<int>(m_random() % count); }
    void Line(const std::string& line) { m_code += line + "\n"; }
    // Of a variable, while `pushed` more cells lie on the stack.
    std::string Place(int pushed) { return std::to_string(-4 * (1 + Pick(Variables) + pushed)); }

    // Leaves exactly one more integer on the stack. Callers count the cells they have pushed, so
    // that Place can reach past them to a variable. On average an operand asks for half an operand
    // more, so the recursion ends.
    void Operand(int pushed) {
        switch (Pick(8)) {
        case 0:
            return Line("CONST int " + std::to_string(Pick(7) - 3));
        case 1:
            return Line("COPY_TOP_BP -4 4");
        case 2:
            Operand(pushed);
            return Line("NEG int");
        case 3:
            return Expression(pushed);
        case 4:
            // The result's cell lies under the argument, so the argument is written with one more
            // cell pushed; `twice` takes the argument off and leaves the result.
            Line("RESERVE int");
            Operand(pushed + 1);
            return Line("CALL twice");
        default:
            return Line("COPY_TOP_SP " + Place(pushed) + " 4");
        }
    }

    void Expression(int pushed) {
        // DIV and MOD are not among them, as a zero divisor would end the program early.
        static constexpr char const* operators[] = {
            "ADD", "SUB", "MUL", "LESS", "EQUAL", "GREATER_EQUAL", "BIT_XOR", "LOGICAL_AND", "SHIFT_RIGHT"};
        Operand(pushed);
        Operand(pushed + 1);
        Line(std::string(operators[Pick(std::size(operators))]) + " int int");
    }

    void Statement(int depth) {
        switch (Pick(depth > 0 ? 6 : 4)) {
        case 0:
            Line("COPY_TOP_SP " + Place(0) + " 4");
            Line("INC_SP_INT " + Place(1));
            return Line("MOVE_SP -4");
        case 1:
            Expression(0);
            Line("COPY_DOWN_BP -4 4");
            return Line("MOVE_SP -4");
        case 4: {
            // The number is taken before the inner statements are written, so labels stay
            // distinct. The jump leads forward only, so the program comes to an end, and both ways
            // to the label arrive with the same stack height.
            const std::string label = "label" + std::to_string(m_labels++);
            Expression(0);
            Line((Pick(2) ? "JUMP_IF_ZERO " : "JUMP_IF_NOT_ZERO ") + label);
            Statement(depth - 1);
            Statement(depth - 1);
            return Line(label + ":");
        }
        default:
            Expression(0);
            Line("COPY_DOWN_SP " + Place(1) + " 4");
            return Line("MOVE_SP -4");
        }
    }

    std::mt19937 m_random;
    std::string m_code;
    int m_labels = 0;
};

TEST(ScriptInstructions, GiveTheSameTranslatedAndInterpreted) {
    ScriptGame game;
    // The seed fixes the program, as std::mt19937 gives the same numbers everywhere, so a failure
    // can be repeated. The 7 pushed before SAVE_BP is the global at -4 from the base pointer.
    for (uint32_t seed = 0; seed < 100; ++seed) {
        const std::string code = R"(
            CONST int 7
            SAVE_BP
            CALL main
            RESTORE_BP
            MOVE_SP -4
            RETURN
          twice:
            COPY_TOP_SP -4 4
            COPY_TOP_SP -8 4
            ADD int int
            COPY_DOWN_SP -12 4
            MOVE_SP -8
            RETURN
          main:
            )" + RandomCode(seed).Write() +
                                 "\nRETURN";
        const std::string translated = game.Play(code);
        ASSERT_EQ(translated, game.Play(Interpreted + code)) << code;
    }
}

} // namespace
