#pragma once

#include <functional>
#include <string>

namespace PLX {

struct HttpAnswer {
    std::string error; // Empty when an answer came.
    long status = 0;
    std::string body;
};

// Posts a JSON text, in the background, to a path that is resolved against the base address. The answer comes
// on another thread. One request at a time: the next one waits for it.
void PostJson(const std::string& base, const std::string& path, const std::string& json,
              std::function<void(const HttpAnswer&)> completion);

} // namespace PLX
