/*
 * Checks the machine around the instructions: results, files that are refused, the place a script
 * is taken from, scripts within scripts, and limits. Commands are lambdas that may call back into
 * the same machine, so a script's command can run another script while the first waits. What the
 * scripts tell, in order, shows which one ran and what state it found. The last test runs damaged
 * files on one machine and then asks it for a plain result.
 */
#include "core/script/ScriptGame.h"
#include "core/script/ScriptRun.h"
#include "kit/formats/Containers.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

namespace {

TEST(ScriptMachine, ReturnsOneValue) {
    struct Case {
        char const* code;
        char const* expected;
    };
    ScriptGame game;
    game.Write("inner", "CONST int 7\n RETURN");
    game.commands[1] = [&] { return game.Run("inner") - 1; };
    // Only a single integer left on the stack is a result: a float gives none, and two cells make
    // the run fail. The 7 of the inner script must not pass for a result of the outer one.
    for (const auto& [code, expected] : {
             Case{"CONST int 42\n RETURN", "= 42"},
             {"CONST float 1\n RETURN", ""},
             {"RETURN", ""},
             {"COMMAND 1 0\n RETURN", ""}, // runs a script that has a value
             {"CONST int 1\n CONST int 2\n RETURN", "failed"},
         }) {
        SCOPED_TRACE(code);
        EXPECT_EQ(game.Play(code), expected);
    }
}

TEST(ScriptMachine, RefusesWhatIsNoScript) {
    const kit::Bytes good = kit::AssembleScript("RETURN");
    const auto altered = [&](size_t place, char character) {
        kit::Bytes file = good;
        file[place] = std::byte(character);
        return file;
    };
    ScriptGame game;
    game.WriteFile("good", good);
    EXPECT_EQ(game.Run("good"), 1);
    EXPECT_EQ(game.Run("missing"), 0);
    // These are refused before they run, so no error is reported. The last is one byte short of
    // the 13 that stand before the first instruction.
    const kit::Bytes bad[] = {altered(0, 'X'), altered(5, '2'), altered(8, 'A'),
                              kit::Bytes(good.begin(), good.begin() + 12)};
    for (const auto& file : bad) {
        game.WriteFile("bad", file);
        EXPECT_EQ(game.Run("bad"), 0);
    }
    EXPECT_EQ(game.told, "");
    // With the 13 bytes and nothing after them, the run finds no instruction and reports 107.
    game.WriteFile("empty", kit::Bytes(good.begin(), good.begin() + 13));
    EXPECT_EQ(game.Run("empty"), 0);
    EXPECT_EQ(game.told, "error 107");
}

TEST(ScriptMachine, FollowsAScriptWhoseContainersComeAndGo) {
    ScriptGame game;
    const auto writeImage = [&](const std::string& name, const std::string& value) {
        const auto script = kit::AssembleScript("CONST int " + value + "\n COMMAND 0 1\n RETURN");
        game.library.data.Write(name + ".rim", kit::WriteResourceImage({{"door.ncs", script}}));
        game.library.resources.AddResourceImageFile(("HD0:" + name).c_str(), 0, 0, 0);
    };
    // Both images hold the script `door`; the one added first is used until it is removed.
    writeImage("quay", "1");
    writeImage("gate", "2");
    game.Run("door");
    game.library.resources.RemoveResourceImageFile("HD0:quay");
    game.Run("door");
    game.library.resources.RemoveResourceImageFile("HD0:gate");
    EXPECT_EQ(game.Run("door"), 0);
    writeImage("quay", "3");
    game.Run("door");
    // A module goes before an image, and the directory that Write adds goes before both.
    const auto patched = kit::AssembleScript("CONST int 4\n COMMAND 0 1\n RETURN");
    game.library.data.Write("patch.mod", kit::WriteModule({{"door.ncs", patched}}));
    game.library.resources.AddEncapsulatedResourceFile("HD0:patch", 1);
    game.Run("door");
    game.Write("door", "CONST int 5\n COMMAND 0 1\n RETURN");
    game.Run("door");
    EXPECT_EQ(game.told, "1 2 3 4 5");
}

TEST(ScriptMachine, RunsScriptsEightDeep) {
    ScriptGame game;
    int deepest = 0, level = 0;
    game.commands[1] = [&] {
        deepest = std::max(deepest, ++level);
        // The level serves as the object. At level 8 the run is refused with 0 while object 7,
        // that of the eighth script, is the running one: "0:7". On the way back each caller must
        // find its own object again, down to "1:0".
        const int done = game.Run("deeper", level);
        game.Add(std::to_string(done) + ":" + std::to_string(game.m_oidRunningObject));
        --level;
        return 0;
    };
    game.Write("deeper", "COMMAND 1 0\n RETURN");
    EXPECT_EQ(game.Run("deeper", 0), 1);
    EXPECT_EQ(deepest, 8);
    EXPECT_EQ(game.told, "0:7 1:6 1:5 1:4 1:3 1:2 1:1 1:0");
}

// The inner script moves the base pointer, drops its caller's variables or saves a state, and may fail.
TEST(ScriptMachine, KeepsTheCallersStateWhateverANestedScriptDoes) {
    for (char const* inner : {
             "CONST int 1\n SAVE_BP\n CONST int 1\n CONST int 0\n DIV int int",
             "CONST int 1\n SAVE_BP\n MOVE_SP -12\n RETURN",
             "CONST int 1\n SAVE_BP\n SAVE_STATE there 40 40\n there:\n MOVE_SP -8\n RETURN",
         }) {
        SCOPED_TRACE(inner);
        ScriptGame game;
        game.Write("inner", inner);
        game.commands[1] = [&] {
            game.Run("inner");
            // Drops the error that the first inner script reports, so that only the outer script's
            // own text is compared.
            game.told.clear();
            return 0;
        };
        CVirtualMachineScript* situation = nullptr;
        game.commands[2] = [&] { return game.machine->StackPopCommand_Internal(&situation) - 1; };
        // The global 40 lies at -4 from the base pointer, and SAVE_STATE keeps its 4 bytes for
        // `later`. The outer script reads it after the inner one has run, and the saved state
        // reads it once more on its own.
        EXPECT_EQ(game.Play(R"(
            CONST int 40
            SAVE_BP
            CALL main
            RESTORE_BP
            MOVE_SP -4
            RETURN
          main:
            SAVE_STATE later 4 0
            JUMP now
          later:
            COPY_TOP_BP -4 4
            COMMAND 0 1
            RETURN
          now:
            COMMAND 1 0
            COMMAND 2 0
            COPY_TOP_BP -4 4
            COMMAND 0 1
            RETURN)"),
                  "40");
        game.told.clear();
        EXPECT_EQ(game.machine->RunScriptSituation(situation, 0, 0), 1);
        EXPECT_EQ(game.told, "40");
    }
}

TEST(ScriptMachine, BoundsWhatAScriptTakes) {
    ScriptGame game;
    EXPECT_EQ(game.Play("again:\n COPY_TOP_SP -4 4\n JUMP again"), "error 100");
    EXPECT_EQ(game.Play("CONST int 0\n CONST int 0\n again:\n COPY_TOP_SP -8 8\n JUMP again"), "error 100");
    // The text doubles in each pass while the stack stays at one or two cells, so the limit met
    // here is on the length of the text.
    EXPECT_EQ(
        game.Play("CONST string \"abcdefgh\"\n again:\n COPY_TOP_SP -4 4\n ADD string string\n JUMP again"),
        "error 100");
}

TEST(ScriptMachine, SurvivesDamagedScripts) {
    ScriptGame game;
    game.Write("other", "CONST int 5\n RETURN");
    game.commands[1] = [&] { return game.Run("other") - 1; };
    const auto good = kit::AssembleScript(R"(
        CONST int 12
        SAVE_BP
        CONST string "text"
        RESERVE engine0
      again:
        COPY_TOP_SP -8 8
        EQUAL engine0 engine0
        CONST float 2
        MUL int float
        COMMAND 0 1
        COMMAND 1 0
        DEC_BP_INT -4
        COPY_TOP_BP -4 4
        JUMP_IF_NOT_ZERO again
        DISCARD_KEEP 8 4 4
        CALL function
        MOVE_SP -8
        RETURN
      function:
        COPY_DOWN_SP -4 4
        RETURN)");
    // No result is checked here, as a damaged script may run, fail or be refused; it only has to
    // end. The machine is shared, so the final 42 checks that it still works after all of them.
    ForEachDamagedCopy(good, [&](std::span<const std::byte> file) {
        game.told.clear();
        game.WriteFile("damaged", file);
        game.Run("damaged");
    });
    EXPECT_EQ(game.Play("CONST int 42\n RETURN"), "= 42");
}

} // namespace
