/*
 * Registers this computer with a push service and handles a notification that the program was
 * started with. For the registration, Describe gathers details of system, build and language and
 * the stored token in one JSON body; PostJson sends it, and LogAnswer judges the outcome on the
 * request's thread. The start-up path is separate: it takes JSON from the command line and passes
 * it to Open.
 */
#include "platform/services/PushRegistration.h"

#include "platform/app/Application.h"
#include "platform/app/Folders.h"
#include "platform/app/Preferences.h"
#include "platform/files/Paths.h"
#include "platform/host/Identity.h"
#include "platform/host/System.h"
#include "platform/services/HttpPost.h"
#include "platform/services/Json.h"

#include <SDL_locale.h>
#include <json/writer.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <ctime>
#include <memory>
#include <random>
#include <utility>

#include <sys/utsname.h>

namespace PLX {

using DeviceToken = std::array<std::byte, 32>;

std::string PLXPushStringWithHexEncodedData(std::span<const std::byte> data) {
    std::string text;
    for (const std::byte byte : data) {
        // Two digits and the terminating zero: the byte 10 gives "0a".
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned>(byte));
        text += digits;
    }
    return text;
}

// The token is generated at random once and then kept, so that the push service recognises this computer.
static DeviceToken GetDeviceToken() {
    const std::string path = PLX_GetAppDataParentPath() + "/device-token";
    DeviceToken token;
    // Unless all 32 bytes could be read, a new token is made and takes the file's place.
    if (PLX_ReadFile(path, token.data(), token.size()) == token.size())
        return token;
    std::random_device random;
    // The cast keeps the lowest eight bits of each random number.
    std::ranges::generate(token, [&] { return static_cast<std::byte>(random()); });
    if (!PLX_ReplaceFile(path, token.data(), token.size()))
        std::perror(path.c_str());
    // A token that couldn't be stored still serves for this registration, but a later call will
    // make a different one.
    return token;
}

static long SecondsFromGmt() {
    const time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    // Positive east of Greenwich and with daylight saving included: 7200 for Central European
    // Summer Time.
    return local.tm_gmtoff;
}

// "de-AT"; empty when the desktop doesn't tell.
static std::string PreferredLanguage() {
    // SDL lists the locales by preference and ends the list with an entry whose language is null,
    // so the first entry is the one wanted, or there is none. One SDL_free releases the list with
    // its strings, which is why the result is a copy.
    const std::unique_ptr<SDL_Locale, void (*)(void*)> locales(SDL_GetPreferredLocales(), SDL_free);
    if (!locales || !locales->language)
        return {};
    return locales->language + (locales->country ? std::string("-") + locales->country : std::string());
}

// What the desktop doesn't know is left out: the allowed kinds of notification and the signature's
// environment.
static std::string Describe(const DeviceToken& token) {
    Json::Value body;
    body["seconds_from_gmt"] = Json::Int64(SecondsFromGmt());
    if (utsname system; uname(&system) == 0)
        body["machine"] = system.machine;
    body["system_version"] = Host::CurrentSystem().SystemVersion();
    body["bundle_identifier"] = Host::BundleIdentifier;
    body["bundle_version"] = Host::Version;
    body["bundle_build"] = Host::Build;
    if (const std::string language = PreferredLanguage(); !language.empty())
        body["preferred_language"] = language;
    body["device_token"] = PLXPushStringWithHexEncodedData(token);
    Json::StreamWriterBuilder compact;
    // An empty indentation makes JsonCpp write the body without line breaks.
    compact["indentation"] = "";
    return Json::writeString(compact, body);
}

static void LogAnswer(const HttpAnswer& answer) {
    // The body is parsed only for status 200. There, an answer that isn't an object or has no
    // "errors" passes silently: `body` is const, so looking up a missing key gives null, which
    // counts as empty.
    if (!answer.error.empty()) {
        std::fprintf(stderr, "[PLXPush] Connection error: %s\n", answer.error.c_str());
    } else if (answer.status != 200) {
        std::fprintf(stderr, "[PLXPush] HTTP status code: %ld response: %s\n", answer.status,
                     answer.body.c_str());
    } else if (const Json::Value body = ParseJson(answer.body); body.isObject() && !body["errors"].empty()) {
        std::fprintf(stderr, "[PLXPush] Response errors: %s\n", body["errors"].toStyledString().c_str());
    }
}

static void Open(const Json::Value& notification) {
    // Text that isn't JSON arrives here as null, and JsonCpp throws when a key is looked up in an
    // array or a string.
    if (!notification.isObject())
        return;
    // "apple_id" matters only when "url" isn't a string. It may be a number or a text: 123 and
    // "123" are logged alike.
    if (const Json::Value& url = notification["url"]; url.isString())
        Host::CurrentSystem().OpenUrl(url.asString());
    else if (const Json::Value& product = notification["apple_id"];
             !product.isNull() && product.isConvertibleTo(Json::stringValue))
        std::fprintf(stderr, "[PLXPush] Failed to load product %s: there is no store on this system\n",
                     product.asString().c_str());
}

} // namespace PLX

using namespace PLX;

void PLX_PushRegisterForRemoteNotifications() {
    const std::string address = PLX_GetPrefString(Host::PreferencePushAddress, "");
    if (!address.empty())
        PostJson(address, "api/register", Describe(GetDeviceToken()), LogAnswer);
}

void PLX_PushDidFinishLaunching() {
    constexpr std::string_view Option = "--notification=";
    // Set for good by the first call, so a repeated one doesn't open the same address again.
    static bool handled = false;
    if (std::exchange(handled, true))
        return;
    // Each argument with the prefix is handled, and what follows the '=' is parsed as JSON.
    for (const std::string& argument : Tovan::Tovan_AppIOS::Inst().Arguments())
        if (argument.starts_with(Option))
            Open(ParseJson(std::string_view(argument).substr(Option.size())));
}
