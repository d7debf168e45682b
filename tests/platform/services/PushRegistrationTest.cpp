/*
 * Lets the game register for notifications with a server on this machine, then checks the JSON it
 * sent, the token it keeps and the messages it logs. Each registration runs in a child process,
 * which also holds the HttpServer and its thread. The last test hands a notification to the game
 * as an argument and follows what it does through the error output, which the death tests match
 * against a pattern.
 */
#include "platform/services/PushRegistration.h"
#include "Computer.h"
#include "HttpServer.h"
#include "platform/RunAsGame.h"
#include "platform/host/LinuxSystem.h"
#include "platform/services/Json.h"

#include <sys/utsname.h>

namespace {

// Registers with a service that gives this answer, and returns what it was sent.
std::string Register(Computer& computer, const char* answer) {
    HttpServer server(answer);
    computer.Prefer("PushAddress", server.Address());
    PLX_PushRegisterForRemoteNotifications();
    // Waits until the exchange is over, so the server outlives a registration that goes on in the
    // background.
    return server.Request();
}

} // namespace

TEST(PushRegistration, DescribesThisComputer) {
    // In this notation a minus means east of Greenwich, so the offset is 5 * 3600 + 30 * 60 =
    // 19800 seconds. The child processes inherit it.
    setenv("TZ", "XYZ-5:30", 1);
    tzset();
    setenv("LANGUAGE", "de_AT", 1);
    Computer computer;
    const auto expectDescription = [&] {
        const std::string request = Register(computer, "200 OK\r\n\r\n{}");
        EXPECT_TRUE(request.starts_with("POST /api/register HTTP/1.1\r\n")) << request;
        EXPECT_NE(request.find("\r\nContent-Type: application/json\r\n"), std::string::npos) << request;
        const size_t end = request.find("\r\n\r\n");
        // Leaves the function here, as npos + 4 would wrap round to 3 and the headers would be
        // parsed as the body.
        ASSERT_NE(end, std::string::npos);
        const Json::Value body = PLX::ParseJson(std::string_view(request).substr(end + 4));
        utsname system{};
        uname(&system);
        EXPECT_EQ(body["machine"], system.machine);
        EXPECT_EQ(body["system_version"], std::string("Linux ") + system.release);
        EXPECT_EQ(body["bundle_identifier"], "org.brelvandor.game");
        EXPECT_EQ(body["bundle_version"], "1.0");
        EXPECT_EQ(body["bundle_build"], "1");
        EXPECT_EQ(body["preferred_language"], "de-AT");
        EXPECT_EQ(body["seconds_from_gmt"], 19800);
        const std::string token = ReadWholeFile(computer.Documents() / "device-token");
        EXPECT_EQ(token.size(), 32u);
        EXPECT_EQ(body["device_token"],
                  PLX::PLXPushStringWithHexEncodedData(std::as_bytes(std::span(token))));
    };
    EXPECT_PASSES_ON(computer, expectDescription);
    const std::string token = ReadWholeFile(computer.Documents() / "device-token");
    EXPECT_PASSES_ON(computer, expectDescription);
    // The first start makes the token and the second must send the same one, so the file may not
    // change.
    EXPECT_EQ(ReadWholeFile(computer.Documents() / "device-token"), token);
}

TEST(PushRegistration, LogsWhatWentWrong) {
    // The pattern "^$" asks for complete silence. With the empty answer the server sends just
    // "HTTP/1.1 " and closes, which has to be logged as a connection error.
    for (const auto& [answer, log] :
         {std::pair{"200 OK\r\n\r\n{\"errors\": []}", "^$"},
          {"200 OK\r\n\r\n{\"errors\": [\"no such app\"]}", "\\[PLXPush\\] Response errors: .*no such app"},
          {"500 Broken\r\n\r\nsorry", "\\[PLXPush\\] HTTP status code: 500 response: sorry"},
          {"", "\\[PLXPush\\] Connection error: "}}) {
        SCOPED_TRACE(answer);
        Computer computer;
        EXPECT_EXIT(computer.Run([&] { Register(computer, answer); }), testing::ExitedWithCode(0), log);
    }
}

TEST(PushRegistration, WritesTokensAsHexadecimalDigits) {
    // The length 2 leaves out the literal's closing zero. The byte 0x0A must keep its leading 0.
    EXPECT_EQ(PLX::PLXPushStringWithHexEncodedData(std::as_bytes(std::span("\n\xFF", 2))), "0aff");
    EXPECT_EQ(PLX::PLXPushStringWithHexEncodedData({}), "");
}

TEST(PushRegistration, HandlesTheNotificationThatStartedTheGame) {
    // Writes the address to the error output instead of opening it, where the pattern can find it
    // between "up" and "end".
    struct Desktop : Host::LinuxSystem {
        bool OpenUrl(const std::string& url) override {
            return std::fprintf(stderr, "open %s\n", url.c_str()) > 0;
        }
    };
    const auto open = [](const char* notification) {
        Host::ReplaceSystem(std::make_unique<Desktop>());
        RunAsGame(
            [] {
                std::fputs("up\n", stderr);
                PLX_PushDidFinishLaunching();
                // The second call must do nothing: the patterns have room for one action before
                // "end".
                PLX_PushDidFinishLaunching();
                std::fputs("end\n", stderr);
            },
            {"-other", std::string("--notification=") + notification});
    };
    // A url goes before an apple_id, as the first case has both and only opens the page. Text that
    // isn't JSON is passed over without a message.
    for (const auto& [notification, log] :
         {std::pair{R"({"url": "https://example.org/news", "apple_id": 7})",
                    "up\nopen https://example.org/news\nend"},
          {R"({"apple_id": 7})", "up\n\\[PLXPush\\] Failed to load product 7: [^\n]*\nend"},
          {"nonsense", "up\nend"}}) {
        SCOPED_TRACE(notification);
        EXPECT_EXIT(open(notification), testing::ExitedWithCode(0), log);
    }
}
