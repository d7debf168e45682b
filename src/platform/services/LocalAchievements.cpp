/*
 * Keeps the earned achievements in memory and as a JSON array on disk. Load, Report and ShowView
 * all go through Read, but only its first call looks at the file; from then on the list in memory
 * counts. Report adds to that list and rewrites the whole file, and ShowView joins the titles into
 * one text for a replaceable view function.
 */
#include "platform/services/LocalAchievements.h"

#include "platform/app/Folders.h"
#include "platform/app/Strings.h"
#include "platform/files/Data.h"
#include "platform/files/Paths.h"
#include "platform/services/Json.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace PLX {

static AchievementView sView = [](const std::string& title, const std::string& list) {
    PLX_Dialog((title + "|" + list).c_str(), 0);
};

void SetAchievementView(AchievementView view) {
    sView = view;
}

static std::string FilePath() {
    return PLX_GetAppDataParentPath() + "/achievements.json";
}

// "org.brelvandor.game.achievement_2" has its text under "achievement_2".
static std::string TitleOf(const std::string& identifier) {
    // Without a dot, rfind gives npos, and npos + 1 wraps to 0, so the whole identifier is the
    // key. The fallback text works alike: "achievement_2" becomes "Achievement 2".
    const std::string key = identifier.substr(identifier.rfind('.') + 1);
    return PLX_GetAssetStr(key.c_str(), ("Achievement " + key.substr(key.rfind('_') + 1)).c_str());
}

bool LocalAchievements::Read(std::string& error) {
    const std::string path = FilePath();
    // The flag is set before anything can fail, so a damaged file is reported once and later calls
    // return true.
    if (std::exchange(m_isRead, true) || PLX_GetPathType(path) == PLX_PATH_NONE)
        return true;
    PLX_Data data;
    data.ReadFile(path.c_str(), false);
    const Json::Value list = ParseJson({data.Data(), data.Size()});
    if (!list.isArray()) {
        const std::string kept = path + ".damaged";
        // Moves the old content out of the way of the next Report, which replaces the file under
        // its usual name.
        std::rename(path.c_str(), kept.c_str());
        error = path + " is damaged and now called " + kept;
        return false;
    }
    for (const Json::Value& identifier : list)
        if (identifier.isString())
            m_earned.push_back(identifier.asString());
    return true;
}

bool LocalAchievements::Load(std::set<std::string>& earned, std::string& error) {
    const bool read = Read(error);
    earned.insert(m_earned.begin(), m_earned.end());
    return read;
}

bool LocalAchievements::Report(const std::string& identifier, bool showBanner, std::string& error) {
    const bool read = Read(error);
    if (std::ranges::find(m_earned, identifier) != m_earned.end())
        return read;
    m_earned.push_back(identifier);
    Json::Value list(Json::arrayValue);
    for (const std::string& earned : m_earned)
        list.append(earned);
    const std::string text = list.toStyledString();
    if (!PLX_ReplaceFile(FilePath(), text.data(), text.size())) {
        // Taken out again so that the list matches the file and a later report of the same
        // identifier tries to write once more.
        m_earned.pop_back();
        error = "can't write " + FilePath();
        return false;
    }
    if (showBanner)
        std::fprintf(stderr, "Achievement earned: %s\n", TitleOf(identifier).c_str());
    // May be false although the achievement was stored: this call was then the one that found the
    // damaged file, and `error` tells of that.
    return read;
}

void LocalAchievements::ShowView() {
    constexpr int TitlesInLine = 4;
    std::string error;
    if (!Read(error))
        std::fprintf(stderr, "%s\n", error.c_str());
    std::string titles;
    int count = 0;
    for (const std::string& identifier : m_earned) {
        // Before the fifth title the count is 4, so the line breaks there.
        if (count > 0)
            titles += count % TitlesInLine == 0 ? ",\n" : ", ";
        titles += TitleOf(identifier);
        ++count;
    }
    if (titles.empty())
        titles = PLX_GetAssetStr("NoAchievements", "None so far.");
    sView(PLX_GetAssetStr("Achievements", "Achievements"), titles);
}

} // namespace PLX
