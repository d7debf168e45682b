/*
 * Unlocks achievements directly, by lines of the story and by movies, and checks what is stored
 * and what the service is told. RecordingService takes the place of the real service: it hands out
 * a given set as earned and writes each report into a shared text. SignIn installs it and loads
 * from it, so each call starts with just the achievements it is given. The test of the stored file
 * goes through several runs on one Computer instead.
 */
#include "platform/services/Achievements.h"
#include "Computer.h"
#include "platform/services/AchievementService.h"

#include <algorithm>
#include <map>
#include <sstream>

namespace {

// Reports as text, such as "2! 2": the second one came without a banner.
std::string sReports;

struct RecordingService : PLX::AchievementService {
    explicit RecordingService(std::set<std::string> earned)
        : earned(std::move(earned)) {}
    bool Load(std::set<std::string>& result, std::string&) override {
        result = earned;
        return true;
    }
    bool Report(const std::string& identifier, bool showBanner, std::string&) override {
        const std::string prefix = "org.brelvandor.game.achievement_";
        EXPECT_TRUE(identifier.starts_with(prefix));
        sReports +=
            (sReports.empty() ? "" : " ") + identifier.substr(prefix.size()) + (showBanner ? "!" : "");
        return true;
    }
    // Checked from within the call, as the overlay is closed again once PLX_ShowAchievements
    // returns.
    void ShowView() override { EXPECT_TRUE(IsGameCenterOverlayOpen()); }

    std::set<std::string> earned;
};

void SignIn(std::initializer_list<int> earned = {}) {
    std::set<std::string> identifiers;
    for (const int number : earned)
        identifiers.insert("org.brelvandor.game.achievement_" + std::to_string(number));
    // The service has to be in place before the sign-in loads from it. Reports made during the
    // load are dropped, so that a test sees only its own.
    PLX::ReplaceAchievementService(std::make_unique<RecordingService>(identifiers));
    PLX_AuthenticateLocalPlayer();
    sReports.clear();
}

} // namespace

TEST(Achievements, AreKeptOverARestart) {
    const Computer computer;
    EXPECT_PASSES_ON(computer, [] {
        // Too early to count, but not lost: the next run has to find 18 as well.
        Achievements::UnlockAchievement(18);
        EXPECT_FALSE(Achievements::IsUnlocked(18)); // Not before the load.
        PLX_AuthenticateLocalPlayer();
        Achievements_UnlockAchievement(35);
        EXPECT_TRUE(Achievements::IsUnlocked(35));
    });
    const auto expectBoth = [] {
        PLX_AuthenticateLocalPlayer();
        EXPECT_TRUE(Achievements::IsUnlocked(18));
        EXPECT_TRUE(Achievements::IsUnlocked(35));
        EXPECT_FALSE(Achievements::IsUnlocked(17));
    };
    EXPECT_PASSES_ON(computer, expectBoth);

    // A damaged file is kept for the player to mend, and new achievements count again.
    const auto file = computer.Documents() / "achievements.json";
    // Cuts the JSON off, so that it can't be read.
    std::filesystem::resize_file(file, 20);
    EXPECT_PASSES_ON(computer, [] {
        // Again there is no sign-in before these, and the run after this one still has to know
        // them.
        Achievements::UnlockAchievement(18);
        Achievements::UnlockAchievement(35);
    });
    EXPECT_PASSES_ON(computer, expectBoth);
    EXPECT_EQ(std::filesystem::file_size(file.string() + ".damaged"), 20u);
}

TEST(Achievements, AreEarnedByLinesOfTheStory) {
    SignIn();
    for (const uint32_t line : {122738, 122737, 43547, 7866, 129132, 0})
        Achievements::EvaluateAchievement(line);
    // Six lines bring four reports. Achievement 2 comes twice, without a banner once it is
    // unlocked.
    EXPECT_EQ(sReports, "2! 2 37! 38!");
}

TEST(Achievements, AreEarnedByMovies) {
    struct Case {
        const char* movie;
        bool flag;
        const char* reports;
    };
    for (const auto& [movie, flag, reports] : {
             Case{"J01_Cut_2Rv_to", true, "0!"},
             {"x_c06_partycall_y", true, "4!"},
             {"cut_c3escape", false, "33!"},
             {"j02_cut", true, ""},
             {"J08_Final_02_G", true, "59! 6! 9! 16!"},
             {"j08_final_02", false, "16!"},
             {"j08_cut_final_03", false, "7! 12 16!"},
             {"j08_ending3_x", false, "8! 16!"},
         }) {
        SCOPED_TRACE(movie);
        // The first ending completes the variants.
        const bool complete = std::string_view(movie) != "J08_Final_02_G";
        // For the first movie 10 stands here twice, which the set reduces to one, and 9 is
        // missing. With 10 to 15 present, 9 is then reported as new. In the other rows 9 is
        // already there.
        SignIn({complete ? 9 : 10, 10, 11, 12, 13, 14, 15});
        Achievements::EvaluateAchievementMovie(movie, flag);
        // In "7! 12 16!" the 12 was earned before the movie, hence no banner.
        EXPECT_EQ(sReports, reports);
    }
    // Without 15 the ending still brings 9, but not the 16 that the j08 movies above bring.
    SignIn({10, 11, 12, 13, 14});
    Achievements::EvaluateAchievementMovie("j08_ending3_g", false);
    EXPECT_EQ(sReports, "8! 9!");
}

TEST(Achievements, ViewTellsTheGameWhileItIsOpen) {
    SignIn();
    PLX_ShowAchievements();
    EXPECT_FALSE(IsGameCenterOverlayOpen());
}
