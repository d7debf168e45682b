/*
 * Passes achievements on to a replaceable service and keeps a set of the earned ones in memory.
 * Loading fills the set and unlocking adds to it, while questions about an achievement are
 * answered from the set alone.
 */
#include "platform/services/Achievements.h"

#include "platform/host/Identity.h"
#include "platform/services/LocalAchievements.h"

#include <cstdio>
#include <optional>

using namespace PLX;

namespace {

bool sOverlayOpen = false;
// Nothing until the first load.
std::optional<std::set<std::string>> sCachedAchievements;

std::unique_ptr<AchievementService>& Service() {
    static std::unique_ptr<AchievementService> service = std::make_unique<LocalAchievements>();
    return service;
}

std::string IdentifierOf(const char* name) {
    return std::string(Host::BundleIdentifier) + "." + name;
}

std::string NameOf(Achievements::AchievementId id) {
    return "achievement_" + std::to_string(id);
}

} // namespace

// The set in memory still holds what the former service loaded, until the next
// PLX_LoadAchievements.
void PLX::ReplaceAchievementService(std::unique_ptr<AchievementService> service) {
    Service() = std::move(service);
}

void PLX_AuthenticateLocalPlayer() {
    // The desktop's user is the player, so there is no sign-in to wait for.
    PLX_LoadAchievements();
}

void PLX_ShowAchievements() {
    // ShowView returns only after the view is closed, so the flag is seen by code that runs in the
    // meantime.
    sOverlayOpen = true;
    Service()->ShowView();
    sOverlayOpen = false;
}

bool IsGameCenterOverlayOpen() {
    return sOverlayOpen;
}

int PLX_LoadAchievements() {
    std::string error;
    // Load only adds, so the set has to start empty. After a failure it still counts as loaded,
    // with whatever was read.
    sCachedAchievements.emplace();
    if (!Service()->Load(*sCachedAchievements, error))
        std::fprintf(stderr, "Failed to read achievements: %s\n", error.c_str());
    return 1;
}

int PLX_UnlockAchievement(const char* name) {
    const std::string identifier = IdentifierOf(name);
    // Has to be asked before the insertion below, which would make each achievement look old.
    // Repeats are still reported, but without a banner.
    const bool isNew = !PLX_IsAchievementUnlocked(name);
    if (sCachedAchievements)
        sCachedAchievements->insert(identifier);
    std::string error;
    if (!Service()->Report(identifier, isNew, error))
        std::fprintf(stderr, "Failed to report achievement: %s\n", error.c_str());
    return 1;
}

bool PLX_IsAchievementUnlocked(const char* name) {
    return sCachedAchievements && sCachedAchievements->contains(IdentifierOf(name));
}

void Achievements::UnlockAchievement(AchievementId id) {
    PLX_UnlockAchievement(NameOf(id).c_str());
}

bool Achievements::IsUnlocked(AchievementId id) {
    return PLX_IsAchievementUnlocked(NameOf(id).c_str());
}
