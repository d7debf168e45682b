/*
 * Parses a text with JsonCpp and turns both kinds of failure, a false result and an exception,
 * into a null value, dropping what was read so far.
 */
#include "platform/services/Json.h"

#include <json/reader.h>

#include <memory>

namespace PLX {

Json::Value ParseJson(std::string_view text) {
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    Json::Value value;
    try {
        if (reader->parse(text.data(), text.data() + text.size(), &value, nullptr))
            return value;
    } catch (const Json::Exception&) {
        // Nested too deeply.
    }
    return {};
}

} // namespace PLX
