/*
 * Turns the player's language into folder names. Both are worked out on the first call and kept
 * for the rest of the run, so a later change of language doesn't reach them.
 */
#include "game/app/Languages.h"

#include "platform/app/Languages.h"

#include <string>
#include <vector>

const char* GetLocalizationFolderName() {
    constexpr size_t LongestName = 9;
    static const std::string name =
        PLX::Internal::PLX_LanguageFolder(PLX_GetLanguage()).substr(0, LongestName);
    return name.c_str();
}

const char* GetOverridePath(int index) {
    static const std::vector<std::string> paths = [] {
        std::vector<std::string> folders{std::string("localized\\") + GetLocalizationFolderName()};
        // With English, index 1 is already past the end.
        if (PLX_GetLanguage() != PLX::PLX_LANGUAGE_ENGLISH)
            folders.emplace_back("localized\\en");
        return folders;
    }();
    return index >= 0 && index < std::ssize(paths) ? paths[index].c_str() : nullptr;
}
