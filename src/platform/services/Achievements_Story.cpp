// What in the game earns achievements: some lines of the story, some scenes, and the endings.

#include "platform/files/Paths.h"
#include "platform/services/Achievements.h"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

namespace {

struct StoryLine {
    uint32_t stringReference;
    Achievements::AchievementId achievement;
};

// Several lines can earn the same achievement: 32575 and 60672 both give 43.
constexpr StoryLine StoryLines[] = {
    {7866, 37},   {18193, 45},  {20297, 52},  {21042, 50}, {22366, 26},  {23222, 48},  {25651, 39},
    {29247, 34},  {29455, 49},  {32575, 43},  {34065, 32}, {36622, 23},  {37164, 24},  {37664, 27},
    {41139, 47},  {43002, 50},  {43547, 2},   {45618, 3},  {47029, 44},  {47206, 41},  {60672, 43},
    {66219, 51},  {72594, 20},  {72597, 19},  {74816, 53}, {78233, 60},  {88481, 25},  {89041, 36},
    {90494, 30},  {90497, 31},  {92114, 55},  {94773, 5},  {95455, 22},  {95459, 21},  {100225, 42},
    {100572, 56}, {100575, 57}, {104468, 50}, {106544, 1}, {106994, 54}, {111955, 46}, {111957, 46},
    {116044, 28}, {116159, 29}, {121511, 58}, {122738, 2}, {125460, 40}, {128558, 3},  {129132, 38},
};
// The binary search in EvaluateAchievement needs this order, so an entry in the wrong place stops
// the build.
static_assert(std::ranges::is_sorted(StoryLines, {}, &StoryLine::stringReference));

struct Movie {
    std::string_view name;
    Achievements::AchievementId achievement;
};

// Fragments of scene names; the first match counts.
constexpr Movie Scenes[] = {{"j01_cut_2rv_to", 0}, {"c06_partycall", 4}, {"cut_c3escape", 33}};
// The underscore at the end of some fragments matters: "j08_final_02_" is found in
// "j08_final_02_g" but not in the plain "j08_final_02".
constexpr Movie Endings[] = {{"j08_cut_final_02", 6}, {"j08_final_02_", 6},   {"j08_cut_final_03", 7},
                             {"j08_final_03_", 7},    {"j08_cut_ending3", 8}, {"j08_ending3_", 8}};
// These count as endings, but have no achievement of their own.
constexpr std::string_view OtherEndings[] = {"j08_final_02", "j08_final_03"};

// These are matched as whole names.
constexpr Movie EndingVariants[] = {
    {"j08_final_02_g", 9},  {"j08_final_03_g", 9},    {"j08_ending3_g", 9},     {"j08_final_02_c", 10},
    {"j08_final_03_c", 10}, {"j08_ending3_c", 10},    {"j08_final_02_d", 11},   {"j08_final_03_d", 11},
    {"j08_ending3_d", 11},  {"j08_cut_final_02", 12}, {"j08_cut_final_03", 12}, {"j08_cut_ending3", 12},
    {"j08_final_02_e", 13}, {"j08_final_03_e", 13},   {"j08_ending3_e", 13},    {"j08_final_02_b", 14},
    {"j08_final_03_b", 14}, {"j08_ending3_b", 14},    {"j08_final_02_f", 15},   {"j08_final_03_f", 15},
    {"j08_ending3_f", 15},
};
// The variants have to be numbered without gaps from the first to the last, because
// HasEveryVariant asks for each number in between.
constexpr Achievements::AchievementId FirstVariant = 9;
constexpr Achievements::AchievementId LastVariant = 15;
constexpr Achievements::AchievementId EveryVariant = 16;
constexpr Achievements::AchievementId AnyEnding = 59;

// Gives a pointer into the table, or null when no fragment occurs in the name.
const Movie* FindPart(std::span<const Movie> movies, std::string_view name) {
    const auto found = std::ranges::find_if(
        movies, [&](const Movie& movie) { return name.find(movie.name) != std::string_view::npos; });
    return found == movies.end() ? nullptr : &*found;
}

// Unlocking puts an achievement into the loaded set at once, so a variant earned a moment ago
// already counts. Before the first load this is false.
bool HasEveryVariant() {
    for (auto id = FirstVariant; id <= LastVariant; ++id)
        if (!Achievements::IsUnlocked(id))
            return false;
    return true;
}

} // namespace

void Achievements::EvaluateAchievement(uint32_t stringReference) {
    // The search gives the first entry that isn't smaller, so a reference that isn't in the table
    // lands on its successor: 7867 finds 18193. Hence the second comparison.
    const auto* line = std::ranges::lower_bound(StoryLines, stringReference, {}, &StoryLine::stringReference);
    if (line != std::end(StoryLines) && line->stringReference == stringReference)
        UnlockAchievement(line->achievement);
}

void Achievements::EvaluateAchievementMovie(const char* movie, bool flag) {
    // The movie must not be null, since a string_view can't be made from a null pointer.
    const std::string name = PLX::PLX_NormalizePath(std::string_view(movie));
    if (const Movie* scene = FindPart(Scenes, name))
        return UnlockAchievement(scene->achievement);

    // One movie can earn several achievements. "j08_final_02_g" gives 6 by its fragment and 9 as a
    // whole name, and "j08_cut_final_02" gives 6 and 12. The plain "j08_final_02" has no entry in
    // either table and goes on only because of OtherEndings, so it can earn 59 and 16 alone.
    const Movie* const ending = FindPart(Endings, name);
    if (!ending &&
        std::ranges::none_of(OtherEndings, [&](auto part) { return name.find(part) != name.npos; }))
        return;
    if (flag)
        UnlockAchievement(AnyEnding);
    if (ending)
        UnlockAchievement(ending->achievement);
    const auto* variant = std::ranges::find(EndingVariants, name, &Movie::name);
    if (variant != std::end(EndingVariants))
        UnlockAchievement(variant->achievement);
    // Asked after each ending, not just after a new variant. Once 9 to 15 are earned, a further
    // ending reports 16 again, this time as an old one.
    if (HasEveryVariant())
        UnlockAchievement(EveryVariant);
}
