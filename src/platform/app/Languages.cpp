/*
 * Turns language numbers into codes and folder names, and a user's localizations into a list of
 * languages. One table backs both directions: codes are read from it by number, and a localization
 * is recognised by comparing it with the folder names built from it. English stands in for a bad
 * number or an unknown name.
 */
#include "platform/app/Languages.h"

#include "platform/app/Application.h"
#include "platform/text/Encodings.h"

#include <algorithm>
#include <array>

#include <strings.h>

namespace PLX {

namespace {
struct LanguageNames {
    const char* code;
    const char* script;
};
// The rows follow the order of PLX_Language, whose values index them. A row left out would leave
// null pointers at the end.
constexpr std::array<LanguageNames, PLX_LANGUAGE_COUNT> LanguageTable{{
    {"en", ""},
    {"zh", "hans"},
    {"zh", "hant"},
    {"cs", ""},
    {"fr", ""},
    {"de", ""},
    {"hu", ""},
    {"it", ""},
    {"ja", ""},
    {"ko", ""},
    {"pl", ""},
    {"ru", ""},
    {"es", ""},
}};

const LanguageNames& Names(PLX_Language language) {
    // A negative value becomes a huge size_t, so one comparison catches both ends: -1 and 13 give
    // English.
    const auto index = static_cast<size_t>(language);
    return LanguageTable[index < LanguageTable.size() ? index : size_t{PLX_LANGUAGE_ENGLISH}];
}

// The language of a localization such as "de" or "zh-Hans_CN"; English for every name that isn't known.
PLX_Language FromLocalization(const std::string& localization) {
    // "zh-Hans_CN" is cut to "zh-Hans", which matches the folder "zh-hans" because case is
    // ignored. Without an underscore the whole name is kept.
    const std::string name = localization.substr(0, localization.find('_'));
    for (int language = 1; language < PLX_LANGUAGE_COUNT; ++language)
        if (strcasecmp(name.c_str(), Internal::PLX_LanguageFolder(PLX_Language(language)).c_str()) == 0)
            return PLX_Language(language);
    return PLX_LANGUAGE_ENGLISH;
}

bool Holds(const std::vector<PLX_Language>& languages, PLX_Language language) {
    return std::find(languages.begin(), languages.end(), language) != languages.end();
}
} // namespace

PLX_Language PLX_GetLanguage() {
    return Tovan::Tovan_AppIOS::Inst().Languages().front();
}

const char* PLX_LanguageToCode(PLX_Language language) {
    return Names(language).code;
}

const char* PLX_LanguageToScriptCode(PLX_Language language) {
    return Names(language).script;
}

char* PLX_LanguageToCode(PLX_Language language, char* buffer, size_t size) {
    StrCopy(buffer, size, PLX_LanguageToCode(language));
    return buffer;
}

char* PLX_LanguageToScriptCode(PLX_Language language, char* buffer, size_t size) {
    StrCopy(buffer, size, PLX_LanguageToScriptCode(language));
    return buffer;
}

std::string Internal::PLX_LanguageFolder(PLX_Language language) {
    const auto& names = Names(language);
    return *names.script ? std::string(names.code) + "-" + names.script : names.code;
}

std::vector<PLX_Language> Internal::PLX_ChooseLanguages(const std::vector<std::string>& localizations,
                                                        const std::vector<PLX_Language>& supported) {
    std::vector<PLX_Language> chosen;
    for (const auto& localization : localizations) {
        // An unknown name counts as English and keeps its rank: "pt_BR" before "de_DE" puts
        // English ahead of German where both are supported.
        const auto language = FromLocalization(localization);
        if (Holds(supported, language) && !Holds(chosen, language))
            chosen.push_back(language);
    }
    // With only French supported and "de" preferred, this gives French; English is then added
    // last, so the list is never empty.
    if (chosen.empty() && !Holds(supported, PLX_LANGUAGE_ENGLISH))
        chosen = supported;
    if (!Holds(chosen, PLX_LANGUAGE_ENGLISH))
        chosen.push_back(PLX_LANGUAGE_ENGLISH);
    return chosen;
}

} // namespace PLX
