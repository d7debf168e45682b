/*
 * Runs the built program as a process of its own through a shell and judges it by its exit code
 * and output. The fixture lays out a bundle and a folder for temporary files anew for each test,
 * and Run names them in the environment before the test's command.
 */
#include "support/RunProgram.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <set>

namespace {
class ProcessLife : public testing::Test {
protected:
    void SetUp() override {
        folder.Write("bundle/greeting.txt", "hello");
        folder.Write("shared/of somebody else", "keep me");
    }

    // Runs a command for which the bundle and the temporary files lie in the test's folder, and GAME is the program.
    EndedProgram Run(const std::string& command) const {
        // The exports come first in the same shell, so a command may still replace one of them, as
        // the test with the relative bundle path does.
        return RunProgram("export GAME='" TEST_GAME "' BRELVANDOR_BUNDLE='" + (folder / "bundle") +
                          "' TMPDIR='" + (folder / "shared") + "'; " + command);
    }

    TemporaryFolder folder;
};
} // namespace

TEST_F(ProcessLife, GivesTheGameItsArgumentsAndEndsWithItsResult) {
    // The shell passes 'b c' as one argument, but the expected text joins all of them with spaces.
    // Split again, it gives the program, -a, b and c: 4 arguments with c as the last.
    const EndedProgram ended = Run("\"$GAME\" -a 'b c'");
    EXPECT_EQ(ended.code, 7);
    EXPECT_EQ(ended.output, "text [-a b c], 4 arguments, last [c]\n"
                            "thread 1, show flag 5\n"
                            "the data says hello\n");
}

TEST_F(ProcessLife, RemovesItsTemporaryFolderAndThoseOfKilledRunsAndNothingElse) {
    folder.Write("shared/brelvandor-run-killed/file", "");
    folder.Write("shared/brelvandor-run-living/file", "");
    // flock holds the lock on the living folder while the game runs, and that is all that sets it
    // apart from the killed one. It also hands on the game's exit code, hence the 7.
    EXPECT_EQ(Run("flock \"$TMPDIR/brelvandor-run-living\" \"$GAME\"").code, 7);
    std::set<std::string> left;
    for (const auto& entry : std::filesystem::directory_iterator(folder / "shared"))
        left.insert(entry.path().filename());
    // The folder of the run itself has to be gone as well. A set is used because a directory is
    // listed in no fixed order.
    EXPECT_EQ(left, (std::set<std::string>{"brelvandor-run-living", "of somebody else"}));
}

TEST_F(ProcessLife, FindsABundleByARelativePath) {
    const EndedProgram ended =
        Run("cd '" + folder.Path().string() + "' && BRELVANDOR_BUNDLE=bundle \"$GAME\"");
    EXPECT_TRUE(ended.output.ends_with("the data says hello\n")) << ended.output;
}

TEST_F(ProcessLife, HandsTheProcessToAnotherProgramOfItsFolder) {
    std::filesystem::copy_file(TEST_GAME, folder / "App");
    std::filesystem::permissions(folder.Write("Other", "#!/bin/sh\necho \"$0 $*\"\nexit 3\n"),
                                 std::filesystem::perms::owner_all);
    const EndedProgram ended = Run("cd '" + folder.Path().string() + "' && ./App relaunch Other");
    // Exit code and output both come from the script: its $0 is the full path, though the command
    // gave only the name.
    EXPECT_EQ(ended.code, 3);
    EXPECT_TRUE(ended.output.ends_with(folder / "Other" + " relaunch Other\n")) << ended.output;
}

TEST_F(ProcessLife, RefusesToRunTwiceOverTheSameSaves) {
    // The lock is this test's own, taken as a running game would.
    const std::string lock = std::string(std::getenv("XDG_DATA_HOME")) + "/brelvandor/lock";
    // flock creates the file if need be, but not its folder. The error stream is joined to the
    // output, where the message is looked for.
    const EndedProgram ended = Run("mkdir -p $(dirname " + lock + ") && flock " + lock + " \"$GAME\" 2>&1");
    EXPECT_EQ(ended.code, 1);
    EXPECT_NE(ended.output.find("already running"), std::string::npos) << ended.output;
}
