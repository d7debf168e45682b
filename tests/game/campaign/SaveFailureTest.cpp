// No save is ever lost: every change of the disk fails in turn, and the process dies in each.

#include "core/base/Hooks.h"

#include "game/campaign/FailingDisk.h"
#include "game/campaign/SaveBench.h"

#include <algorithm>
#include <sys/wait.h>

using FailingDisk::Fault;

// Runs one operation over and over from the same files, spoiling a later change of the disk each
// time, and compares what is left with the states that are allowed.
class SaveFailure : public SaveBench {
protected:
    using Operation = std::function<bool()>;

    SaveFailure() {
        g_coreHooks.log = [](const char*) {};
    }

    // The files afterwards must be those of one of the states: the last one exactly when success was
    // reported.
    void SpoilEachCall(const std::vector<Files>& states, const Operation& operation) {
        for (const Fault fault : {Fault::Once, Fault::Always, Fault::Death}) {
            int failures = 0;
            // There is no upper bound: the first round that ends without meeting its fault leaves
            // the loop, and by then each change has been spoiled once.
            for (int call = 0;; ++call) {
                SCOPED_TRACE(testing::Message() << "fault " << int(fault) << " in call " << call);
                // Starting from the same files keeps the numbering of the changes the same from
                // round to round.
                SetFiles(states.front());
                const auto [reached, succeeded] = Run(fault, call, operation);
                // A single failure leaves things usable at once. Anything worse may take a new start.
                const Files atOnce = GetFiles(true);
                // The visible files had to be read before this, as recovery may alter them. From
                // here on hidden leftovers count too.
                RecoverSaves();
                const Files files = GetFiles();
                // States between the first and the last are allowed for operations of several
                // steps. A mixture of two states matches none of them and fails.
                ASSERT_TRUE(std::ranges::count(states, files)) << testing::PrintToString(files);
                ASSERT_TRUE(fault != Fault::Once || atOnce == files);
                // A process that died could report nothing, so its success is compared with the
                // files only if it ran to its end.
                if (!reached || fault != Fault::Death) {
                    ASSERT_EQ(succeeded, files == states.back());
                }
                if (!reached)
                    break;
                // Counts the rounds that fell short of the last state. A fault met after the work
                // was done isn't a failure.
                failures += files != states.back();
            }
            EXPECT_GT(failures, 0);
            // The last round ran unspoiled, so the operation must have reached its goal.
            EXPECT_EQ(GetFiles(), states.back());
        }
    }

private:
    struct Outcome {
        bool reached;
        bool succeeded;
    };

    static Outcome Run(Fault fault, int call, const Operation& operation) {
        if (fault != Fault::Death) {
            FailingDisk::Arm(fault, call);
            const bool succeeded = operation();
            return {FailingDisk::Disarm(), succeeded};
        }
        // The death takes place in a child, so that the test lives on. Both work on the same
        // folders, and the parent sees what the child left behind.
        const pid_t child = fork();
        if (child == 0) {
            FailingDisk::Arm(fault, call);
            _exit(operation() ? 0 : 1);
        }
        int status = -1;
        waitpid(child, &status, 0);
        // The exit code tells three ends apart: DeathCode for the fault, 0 for success, and 1 for
        // an operation that failed without dying.
        return {WIFEXITED(status) && WEXITSTATUS(status) == FailingDisk::DeathCode, status == 0};
    }
};

TEST_F(SaveFailure, InANewSave) {
    SpoilEachCall({Working(later), Both(Working(later), Saved("Game 1", later))},
                  [] { return WriteSave("Game 1", TakePicture) == SaveResult::Ok; });
}

// The names differ in case alone, so the old folder is replaced and keeps its spelling.
TEST_F(SaveFailure, InASaveOfTheSameName) {
    SpoilEachCall(
        {Both(Working(later), Saved("quick", earlier)), Both(Working(later), Saved("quick", later))},
        [] { return WriteSave("Quick", TakePicture) == SaveResult::Ok; });
}

// The old save goes only after the new one is written. A fault between the two steps may leave
// both, but never neither.
TEST_F(SaveFailure, InOverwritingASaveOfAnotherName) {
    const Files before = Both(Working(later), Saved("game 1", earlier));
    const Files after = Both(Working(later), Saved("Game 2", later));
    SpoilEachCall({before, Both(before, after), after}, [] {
        CExoString old = "game 1";
        return WriteSave("Game 2", TakePicture) == SaveResult::Ok && RemoveGame(old);
    });
}

TEST_F(SaveFailure, InUnpacking) {
    SpoilEachCall({Both(Working(later), Saved("a", earlier)), Both(Working(earlier), Saved("a", earlier))},
                  [] { return CopyToInProgress("a", true) == SaveResult::Ok; });
}

// Stands for the game writing its files into the folder it is given, and stops at the first one
// that can't be written.
TEST_F(SaveFailure, InAnAreaChange) {
    const auto writeBoth = [&](const CExoString& folder) {
        return std::ranges::all_of(later, [&](const auto& file) {
            const CExoString path =
                g_pExoBase->m_aliasList.ResolveFileName(folder + file.first.c_str(), RESTYPE_NONE);
            return PLX::PLX_WriteFile(path.CStr(), file.second.data(), file.second.size());
        });
    };
    // Both() prefers its first argument: save.sav becomes the later one and steps.sav is added,
    // while quay.sav and empty.gff stay as they were.
    SpoilEachCall({Working(earlier), Working(Both(later, earlier))},
                  [&] { return UpdateWorkingFolder(writeBoth) == SaveResult::Ok; });
}
