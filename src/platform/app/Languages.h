#pragma once

// The languages that the platform knows, and the one that the player reads.

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace PLX {

enum PLX_Language : int32_t {
    PLX_LANGUAGE_ENGLISH,
    PLX_LANGUAGE_CHINESE_SIMPLIFIED,
    PLX_LANGUAGE_CHINESE_TRADITIONAL,
    PLX_LANGUAGE_CZECH,
    PLX_LANGUAGE_FRENCH,
    PLX_LANGUAGE_GERMAN,
    PLX_LANGUAGE_HUNGARIAN,
    PLX_LANGUAGE_ITALIAN,
    PLX_LANGUAGE_JAPANESE,
    PLX_LANGUAGE_KOREAN,
    PLX_LANGUAGE_POLISH,
    PLX_LANGUAGE_RUSSIAN,
    PLX_LANGUAGE_SPANISH,
    PLX_LANGUAGE_COUNT
};

// The most preferred language that the assets support. Creates the application object on first use, so
// nothing that runs inside that object's constructor may ask.
PLX_Language PLX_GetLanguage();

// "en", "zh" ... A value that is no language counts as English.
const char* PLX_LanguageToCode(PLX_Language language);
// "hans" or "hant" for Chinese, else the empty text.
const char* PLX_LanguageToScriptCode(PLX_Language language);

// The same codes, truncated into the buffer, which is returned.
char* PLX_LanguageToCode(PLX_Language language, char* buffer, size_t size);
char* PLX_LanguageToScriptCode(PLX_Language language, char* buffer, size_t size);

namespace Internal {

// The name of a language's folder in the studio assets: "en", "zh-hans".
std::string PLX_LanguageFolder(PLX_Language language);

// The languages for a user who prefers these localizations ("de", "zh-Hans_CN"; most preferred first) when
// the assets support the given ones. English is always among them. Who prefers none of these reads English,
// and where there is no English either, whatever there is.
std::vector<PLX_Language> PLX_ChooseLanguages(const std::vector<std::string>& localizations,
                                              const std::vector<PLX_Language>& supported);

} // namespace Internal
} // namespace PLX

using PLX::PLX_GetLanguage;
using PLX::PLX_Language;
using PLX::PLX_LanguageToCode;
using PLX::PLX_LanguageToScriptCode;
