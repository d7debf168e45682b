#include "game/combat/CCdFighter.h"

#include "core/base/CExoDebug.h"

namespace {

constexpr std::string_view PartNamesAux[] = {"BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",
                                             "LegUppeL",     "LegLoweL",  "LegUppeR",     "LegLoweR",
                                             "SpinBone1",    "SpinBone2", "HeadBone"};
constexpr std::string_view PartNamesAuxGolem[] = {
    "ArmUppeL", "ArmLoweL",  "ArmUppeR",  "ArmLoweR", "LegUppeL", "LegLoweL", "LegUppeR",
    "LegLoweR", "SpinBone0", "SpinBone1", "HeadBone", "HandL",    "HandR"};
constexpr std::string_view PartNamesAuxRat[] = {"BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",
                                                "LegUppeL",     "LegLoweL",  "LegUppeR",     "LegLoweR",
                                                "SpinBone0",    "SpinBone3", "HeadBone"};
constexpr std::string_view PartNamesAuxToad[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",  "LegUppeL", "LegLoweL", "LegUppeR",
    "LegLoweR",     "SpinBone1", "SpinBone2",    "HeadBone", "Tong1",    "Tong2",    "Tong3"};
constexpr std::string_view PartNamesAuxElephant[] = {
    "BLArmUppeL01", "UlnaL01",  "BLArmUppeR01", "UlnaR01",   "LegUppeL", "LegLoweL",
    "LegUppeR",     "LegLoweR", "SpinBone1",    "SpinBone2", "HeadBone", "FaceTrun0"};
constexpr std::string_view PartNamesAuxBull[] = {"BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",
                                                 "LegUppeL",     "FootBallL", "LegUppeR",     "FootBallR",
                                                 "SpinBone0",    "SpinBone2", "HeadBone"};
constexpr std::string_view PartNamesAuxHorse[] = {"BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",
                                                  "LegUppeL",     "FootBallL", "LegUppeR",     "FootBallR",
                                                  "SpinBone0",    "SpinBone3", "HeadBone"};
constexpr std::string_view PartNamesAuxFox[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",  "LegUppeL", "FootBallL", "LegUppeR",
    "FootBallR",    "SpinBone0", "SpinBone3",    "HeadBone", "LegLoweL", "LegLoweR"};
constexpr std::string_view PartNamesAuxDweller[] = {"BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",
                                                    "SpinBone0",    "SpinBone1", "SpinBone2",    "SpinBone3",
                                                    "NeckBone0",    "HeadBone"};

// In the order of SkeletonType.
constexpr std::span<const std::string_view> PartNames[] = {
    PartNamesAux,     PartNamesAuxGolem, PartNamesAuxRat, PartNamesAuxToad,   PartNamesAuxElephant,
    PartNamesAuxBull, PartNamesAuxHorse, PartNamesAuxFox, PartNamesAuxDweller};

} // namespace

CCdFighter::CCdFighter(Gob* body, SkeletonType skeleton) {
    if (const auto index = static_cast<size_t>(skeleton); index < std::size(PartNames))
        Build(body, PartNames[index]);
    else
        CExoDebug::Warning(__LINE__, __FILE__, "CCdFighter::CCdFighter(): Unrecognized skeleton type");
}

void CCdFighter::AttachWeapons(CCdTree* appendages, int appendageCount, CCdTree* extras, int extraCount) {
    SetAppendages(appendages, appendageCount);
    AddAppendages(extras, extraCount);
}
