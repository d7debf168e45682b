#pragma once

#include "platform/services/AchievementService.h"

namespace PLX {

// Achievements in a file of the player's own: achievements.json in the documents folder, a list of
// identifiers.
class LocalAchievements : public AchievementService {
public:
    bool Load(std::set<std::string>& earned, std::string& error) override;
    // The banner is a line in the log.
    bool Report(const std::string& identifier, bool showBanner, std::string& error) override;
    void ShowView() override;
};

} // namespace PLX
