#pragma once

#include "platform/services/AchievementService.h"

#include <vector>

namespace PLX {

// Achievements in a file of the player's own: achievements.json in the documents folder, a list of
// identifiers.
class LocalAchievements : public AchievementService {
public:
    bool Load(std::set<std::string>& earned, std::string& error) override;
    // The banner is a line in the log.
    bool Report(const std::string& identifier, bool showBanner, std::string& error) override;
    void ShowView() override;

private:
    // Once. False when the file is damaged: it's kept under another name, and a new one is begun.
    bool Read(std::string& error);

    bool m_isRead = false;
    std::vector<std::string> m_earned; // The first one first.
};

} // namespace PLX
