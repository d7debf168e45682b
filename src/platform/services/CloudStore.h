#pragma once

#include "platform/files/Data.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace PLX {

using CloudDate = std::filesystem::file_time_type;

struct CloudDocument {
    std::string name;
    CloudDate changed;
};

// Where named documents are kept for all of the player's computers.
class CloudStore {
public:
    virtual ~CloudStore() = default;

    virtual std::vector<CloudDocument> List() = 0;
    virtual bool Retrieve(const std::string& name, PLX_Data& data) = 0;
    // Replaces the document as a whole or not at all. Its new date, or nothing after a failure.
    virtual std::optional<CloudDate> Save(const std::string& name, const PLX_Data& data) = 0;
    virtual void Delete(const std::string& name) = 0;

    // Calls back, on any thread, whenever a document has arrived, until the process ends.
    virtual void Observe(std::function<void()> changed) = 0;
};

} // namespace PLX
