/*
 * Tests that an action stored by a running script can be run later, even out of a saved file, with
 * its own stack, global and code. Command 7 pops the stored situation into the fixture, Save and
 * Load take it through a GFF file, and Resume hands it to the machine and returns what the script
 * told. The fixture holds one situation at a time.
 */
#include "core/formats/CResGFF.h"
#include "core/script/ScriptGame.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

namespace {

// Hands an action to the game, which adds a global, a local and a structure later on.
constexpr char Action[] = R"(
    CONST int 7
    SAVE_BP
    CALL main
    RESTORE_BP
    MOVE_SP -4
    RETURN
  main:
    CONST string "late"
    RESERVE engine0
    CONST int 5
    SAVE_STATE resumed 4 12
    JUMP after
  resumed:
    COPY_TOP_SP -4 4
    COPY_TOP_BP -4 4
    ADD int int
    COMMAND 0 1
    MOVE_SP -4
    COMMAND 0 1
    COMMAND 0 1
    CONST object 0
    COMMAND 0 1
    RETURN
  after:
    COMMAND 7 1
    MOVE_SP -12
    RETURN)";

// 12 is the local 5 plus the global 7, <3> is the reserved structure, and #99 is object 0, which
// stands for the object that Resume passes on.
constexpr char DoneLater[] = "12 <3> \"late\" #99";

class Situations : public testing::Test {
protected:
    Situations() {
        game.Write("action", Action);
        game.commands[7] = [this] {
            Drop();
            // A successful pop returns 1, while a command reports success with 0.
            return game.machine->StackPopCommand_Internal(&situation) - 1;
        };
    }
    ~Situations() override { Drop(); }

    void Drop() { CVirtualMachine::DeleteScriptSituation(std::exchange(situation, nullptr)); }

    void Save() {
        CResGFF file;
        CResStruct top;
        file.CreateGFFFile(&top, "ACT ");
        EXPECT_EQ(game.machine->SaveScriptSituation_Internal(situation, &file, &top), 1);
        EXPECT_EQ(file.WriteGFFFile("HD0:saved", RESTYPE_RES), 1);
        Drop();
    }

    int Load(char const* name = "saved.res") {
        Drop();
        CResGFF file;
        CResStruct top;
        file.GetFileData(name);
        file.GetTopLevelStruct(&top);
        return game.machine->LoadScriptSituation_Internal(&situation, &file, &top);
    }

    std::string Resume() {
        game.told.clear();
        // The member is emptied before the script runs, because command 7 may fill it again during
        // the run.
        if (!game.machine->RunScriptSituation(std::exchange(situation, nullptr), 0x99, 1))
            game.Add("failed");
        return game.told;
    }

    ScriptGame game;
    CVirtualMachineScript* situation = nullptr;
};

TEST_F(Situations, ResumeLater) {
    ASSERT_EQ(game.Run("action"), 1);
    EXPECT_EQ(Resume(), DoneLater);
}

TEST_F(Situations, SurviveASaveWithoutTheirScript) {
    game.Run("action");
    Save();
    game.Restart();
    // With the script emptied, its code has to come from the save.
    game.library.data.Write("scripts/action.ncs", "");
    ASSERT_EQ(Load(), 1);
    EXPECT_EQ(Resume(), DoneLater);
}

// An action that hands over another one, after a restart.
TEST_F(Situations, TakeTheirCodeAlong) {
    game.Play(R"(
        SAVE_STATE_ALL first
        JUMP after
      first:
        SAVE_STATE_ALL second
        COMMAND 7 1
        RETURN
      second:
        CONST int 3
        COMMAND 0 1
        RETURN
      after:
        COMMAND 7 1
        RETURN)");
    Save();
    game.library.data.Write("scripts/played.ncs", "");
    ASSERT_EQ(Load(), 1);
    EXPECT_EQ(Resume(), "");
    ASSERT_NE(situation, nullptr);
    EXPECT_EQ(Resume(), "3");
}

TEST_F(Situations, RunInTheMiddleOfAnotherScript) {
    game.Run("action");
    // Resume clears what was told and leaves its own text, so the expected text begins with
    // DoneLater. After it the outer script must find its string and its own object, #7f, again.
    game.commands[8] = [this] { return Resume() == DoneLater ? 0 : -1; };
    EXPECT_EQ(game.Play(R"(
        CONST int 1
        CONST string "kept"
        COMMAND 8 0
        COMMAND 0 1
        CONST object 0
        COMMAND 0 1
        RETURN)"),
              std::string(DoneLater) + " \"kept\" #7f = 1");
}

TEST_F(Situations, RefuseDamagedSaves) {
    game.Run("action");
    Save();
    const std::string saved = ReadWholeFile(game.library.data / "saved.res");
    // A damaged copy may load or fail, as long as the run survives it. The whole save must still
    // work afterwards.
    ForEachDamagedCopy(std::as_bytes(std::span(saved)), [&](std::span<const std::byte> file) {
        game.library.data.Write("damaged.res", file);
        if (Load("damaged.res"))
            Resume();
    });
    ASSERT_EQ(Load(), 1);
    EXPECT_EQ(Resume(), DoneLater);
}

} // namespace
