/*
 * Fills the hooks with defaults: lines go to stderr, achievements are ignored.
 */
#include "core/base/Hooks.h"

#include <cstdio>

CoreHooks g_coreHooks = {
    .log = [](char const* line) { std::fputs(line, stderr); },
    .evaluateAchievement = [](uint32_t) {},
    .localizationFolderName = [] { return "en"; },
};
