#pragma once

#include <memory>
#include <set>
#include <string>

namespace PLX {

// Keeps the achievements that the player has earned, by their full identifiers.
class AchievementService {
public:
    virtual ~AchievementService() = default;

    // Both give false and the reason after a failure. Load adds to the set.
    virtual bool Load(std::set<std::string>& earned, std::string& error) = 0;
    virtual bool Report(const std::string& identifier, bool showBanner, std::string& error) = 0;

    // Returns when the player has closed the view.
    virtual void ShowView() = 0;
};

// Shows the local service's list. The first view is a dialog of the system, which waits until it's closed.
using AchievementView = void (*)(const std::string& title, const std::string& list);
void SetAchievementView(AchievementView view);

// Puts another service in the place of the local one.
void ReplaceAchievementService(std::unique_ptr<AchievementService> service);

} // namespace PLX
