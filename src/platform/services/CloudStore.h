#pragma once

#include "platform/files/Data.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace PLX {

using CloudDate = std::filesystem::file_time_type;

// Where named documents are kept for all of the player's computers.
class CloudStore {
public:
    virtual ~CloudStore() = default;

    // When the document was changed last; nothing when there is none.
    virtual std::optional<CloudDate> ChangeDate(const std::string& name) = 0;
    virtual bool Retrieve(const std::string& name, PLX_Data& data) = 0;
    // Replaces the document as a whole or not at all.
    virtual bool Save(const std::string& name, const PLX_Data& data) = 0;
    virtual void Delete(const std::string& name) = 0;

    // Calls back, on any thread, whenever the document has changed, until the process ends.
    virtual void Observe(const std::string& name, std::function<void()> changed) = 0;
};

} // namespace PLX
