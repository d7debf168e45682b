#include "Computer.h"
#include "platform/RunAsGame.h"
#include "platform/services/Analytics.h"
#include "platform/services/CloudSaves.h"

TEST(Services, KeepStillWithoutSettings) {
    const Computer computer;
    EXPECT_PASSES_ON(computer, [] {
        RunAsGame([] {
            EXPECT_FALSE(PLX_CloudAvailable());
            PLX_CloudWriteDirectory(".");
            PLX_CloudDelete();
            PLX_AnalyticsTrackScreen("Ending");
        });
    });
    // Nothing was made for a service: no archive, no device token, no log.
    for (const auto& entry : std::filesystem::directory_iterator(computer.Documents()))
        EXPECT_TRUE(entry.is_directory() || entry.path().filename() == "lock") << entry.path();
}
