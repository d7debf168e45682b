/*
 * Checks what reaches the analytics clients and what the built-in ones leave in the player's log.
 * The first test puts in clients that append every call to one string, so a single comparison
 * covers content and order. The second runs the game on a Computer with a preference set and reads
 * analytics.log once that process has ended.
 */
#include "platform/services/Analytics.h"
#include "Computer.h"
#include "platform/RunAsGame.h"
#include "platform/services/AnalyticsClients.h"

namespace {

std::string sLog;

struct RecordingClients : PLX::AnalyticsClients {
    void SendScreen(const std::string& identifier, const std::string& screen) override {
        sLog += identifier + ":" + screen + " ";
    }
    void SendActivation(const std::string& token) override { sLog += token + ":active "; }
    void StartSecondClient(const std::string& key) override { sLog += key + ":start "; }
};

void ReturnToTheGame() {
    auto& app = Tovan::Tovan_AppIOS::Inst();
    app.InternalFocus(false);
    app.InternalFocus(true);
}

} // namespace

TEST(Analytics, ReportToTheServicesThatAreSwitchedOn) {
    EXPECT_GAME_PASSES([] {
        PLX::ReplaceAnalyticsClients(std::make_unique<RecordingClients>());
        PLX_AnalyticsTrackScreen("Too early");
        PLX_AnalyticsInit(nullptr, nullptr, nullptr);
        PLX_AnalyticsTrackScreen("New Game");
        ReturnToTheGame();
        EXPECT_EQ(sLog, "");

        PLX_AnalyticsInit("id", "social", "key");
        PLX_AnalyticsTrackScreen("New Game");
        ReturnToTheGame();
        // The main menu's screen and the start come first, though the test tracks only "New Game"
        // after the keys are given.
        EXPECT_EQ(sLog, "id:Main Menu key:start id:New Game social:active ");
    });
}

TEST(Analytics, GoToAFileOfThePlayers) {
    Computer computer;
    computer.Prefer("AnalyticsId", "4917260-81");
    EXPECT_PASSES_ON(computer, [] {
        RunAsGame([] {
            PLX_AnalyticsTrackScreen("Ending");
            // With no identifier given, the preference AnalyticsId has to supply it, even for the
            // screen tracked before this call.
            PLX_AnalyticsInit(nullptr, "social token", "second key");
            ReturnToTheGame();
        });
    });
    const std::string log = ReadWholeFile(computer.Documents() / "analytics.log");
    EXPECT_NE(log.find("4917260-81\tscreen\tMain Menu\n"), std::string::npos) << log;
    EXPECT_NE(log.find("4917260-81\tscreen\tEnding\n"), std::string::npos) << log;
    EXPECT_NE(log.find("\tstart\t"), std::string::npos) << log;
    EXPECT_NE(log.find("\tactivation\t"), std::string::npos) << log;
    // Neither the token nor the key may be written out in the log.
    EXPECT_EQ(log.find("social token"), std::string::npos) << log;
    EXPECT_EQ(log.find("second key"), std::string::npos) << log;
}
