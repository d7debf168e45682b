/*
 * Looks up the language that PLX_GetLanguage reports in a small table of three-letter codes. Both
 * Chinese scripts share "chi", and a language that the table doesn't list gives "eng", so the
 * result is never null.
 */
#include "input/Language.h"

#include "platform/app/Languages.h"

#include <utility>

const char* GetMorvCurrentLanguage() {
    using namespace PLX;
    constexpr std::pair<PLX_Language, const char*> Codes[] = {
        {PLX_LANGUAGE_CHINESE_SIMPLIFIED, "chi"},
        {PLX_LANGUAGE_CHINESE_TRADITIONAL, "chi"},
        {PLX_LANGUAGE_CZECH, "cze"},
        {PLX_LANGUAGE_FRENCH, "fre"},
        {PLX_LANGUAGE_GERMAN, "deu"},
        {PLX_LANGUAGE_HUNGARIAN, "hun"},
        {PLX_LANGUAGE_ITALIAN, "ita"},
        {PLX_LANGUAGE_POLISH, "pol"},
        {PLX_LANGUAGE_RUSSIAN, "rus"},
        {PLX_LANGUAGE_SPANISH, "spa"},
    };
    for (const auto& [language, code] : Codes)
        if (language == PLX_GetLanguage())
            return code;
    return "eng";
}
