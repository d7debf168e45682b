/*
 * Sends a JSON text by POST with libcurl on a background thread and hands the outcome to a
 * callback on that thread. PostJson starts the thread, Send builds the request and waits for it to
 * end, and Receive gathers the body meanwhile. Transport failures become the answer's error text,
 * while an HTTP error shows only in its status.
 */
#include "platform/services/HttpPost.h"

#include <curl/curl.h>

#include <memory>
#include <thread>

namespace PLX {

constexpr long TimeoutSeconds = 30;
constexpr size_t LongestAnswer = 1 << 20;

// curl passes the element size, which is always 1, before the count. Returning less than was
// offered makes curl abort the transfer with an error, so an answer beyond 1 MiB fails.
static size_t Receive(const char* data, size_t, size_t size, void* target) {
    auto& body = *static_cast<std::string*>(target);
    if (body.size() + size > LongestAnswer)
        return 0;
    body.append(data, size);
    return size;
}

static HttpAnswer Send(const std::string& base, const std::string& path, const std::string& json) {
    const std::unique_ptr<CURLU, void (*)(CURLU*)> address(curl_url(), curl_url_cleanup);
    // The second call resolves the path against the first: "api/register" on a base ending in
    // "/v1/" gives "/v1/api/register", but on one ending in "/v1" it gives "/api/register".
    if (curl_url_set(address.get(), CURLUPART_URL, base.c_str(), 0) != CURLUE_OK ||
        curl_url_set(address.get(), CURLUPART_URL, path.c_str(), 0) != CURLUE_OK)
        return {"the address isn't valid"}; // The address may hold a login, so it isn't logged.

    const std::unique_ptr<CURL, void (*)(CURL*)> request(curl_easy_init(), curl_easy_cleanup);
    const std::unique_ptr<curl_slist, void (*)(curl_slist*)> headers(
        curl_slist_append(nullptr, "Content-Type: application/json"), curl_slist_free_all);
    HttpAnswer answer;
    char reason[CURL_ERROR_SIZE] = "";
    curl_easy_setopt(request.get(), CURLOPT_CURLU, address.get());
    curl_easy_setopt(request.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request.get(), CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(request.get(), CURLOPT_POSTFIELDSIZE, static_cast<long>(json.size()));
    // curl keeps only the pointer, so the text must live until the transfer has ended.
    curl_easy_setopt(request.get(), CURLOPT_POSTFIELDS, json.c_str());
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &answer.body);
    curl_easy_setopt(request.get(), CURLOPT_ERRORBUFFER, reason);
    curl_easy_setopt(request.get(), CURLOPT_TIMEOUT, TimeoutSeconds);
    curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L); // We may be on any thread.
    if (const CURLcode code = curl_easy_perform(request.get()); code != CURLE_OK)
        answer.error = *reason ? reason : curl_easy_strerror(code);
    curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &answer.status);
    return answer;
}

void PostJson(const std::string& base, const std::string& path, const std::string& json,
              std::function<void(const HttpAnswer&)> completion) {
    // Exit handlers run in reverse order. curl's libraries must outlast the thread, so they are initialised
    // first.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    static_cast<void>(started);
    static std::jthread request;
    // The strings are copied into the thread, since the caller's may be gone before it uses them.
    request = std::jthread([=, completion = std::move(completion)] { completion(Send(base, path, json)); });
}

} // namespace PLX
