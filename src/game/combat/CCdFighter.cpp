/*
 * Picks the table of part names that belongs to a body's skeleton type and passes it with the body
 * to Build. The tables are constant and shared by all fighters; weapons are attached afterwards by
 * a separate call.
 */
#include "game/combat/CCdFighter.h"

#include "core/base/CExoDebug.h"

// Places 0 to 7 hold the limbs, 8 and 9 the spine, and 10 the head. The other tables keep to this,
// except for the last, and put additional parts behind the head.
const std::string_view CCdFighter::m_PartNamesAux[] = {
    "BLArmUppeL01", "UlnaL01",  "BLArmUppeR01", "UlnaR01",   "LegUppeL", "LegLoweL",
    "LegUppeR",     "LegLoweR", "SpinBone1",    "SpinBone2", "HeadBone"};
const std::string_view CCdFighter::m_PartNamesAuxGolem[] = {
    "ArmUppeL", "ArmLoweL",  "ArmUppeR",  "ArmLoweR", "LegUppeL", "LegLoweL", "LegUppeR",
    "LegLoweR", "SpinBone0", "SpinBone1", "HeadBone", "HandL",    "HandR"};
const std::string_view CCdFighter::m_PartNamesAuxRat[] = {
    "BLArmUppeL01", "UlnaL01",  "BLArmUppeR01", "UlnaR01",   "LegUppeL", "LegLoweL",
    "LegUppeR",     "LegLoweR", "SpinBone0",    "SpinBone3", "HeadBone"};
const std::string_view CCdFighter::m_PartNamesAuxToad[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",  "LegUppeL", "LegLoweL", "LegUppeR",
    "LegLoweR",     "SpinBone1", "SpinBone2",    "HeadBone", "Tong1",    "Tong2",    "Tong3"};
const std::string_view CCdFighter::m_PartNamesAuxElephant[] = {
    "BLArmUppeL01", "UlnaL01",  "BLArmUppeR01", "UlnaR01",   "LegUppeL", "LegLoweL",
    "LegUppeR",     "LegLoweR", "SpinBone1",    "SpinBone2", "HeadBone", "FaceTrun0"};
// Places 5 and 7 name the FootBall parts here, instead of the LegLowe ones.
const std::string_view CCdFighter::m_PartNamesAuxBull[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",   "LegUppeL", "FootBallL",
    "LegUppeR",     "FootBallR", "SpinBone0",    "SpinBone2", "HeadBone"};
const std::string_view CCdFighter::m_PartNamesAuxHorse[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",   "LegUppeL", "FootBallL",
    "LegUppeR",     "FootBallR", "SpinBone0",    "SpinBone3", "HeadBone"};
// Has the FootBall parts in places 5 and 7, so the LegLowe parts follow the head, in 11 and 12.
const std::string_view CCdFighter::m_PartNamesAuxFox[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",  "LegUppeL", "FootBallL", "LegUppeR",
    "FootBallR",    "SpinBone0", "SpinBone3",    "HeadBone", "LegLoweL", "LegLoweR"};
// Without legs, the spine begins at place 4 and the head is at 9, so places can't be compared with
// those of the other tables.
const std::string_view CCdFighter::m_PartNamesAuxDweller[] = {
    "BLArmUppeL01", "UlnaL01",   "BLArmUppeR01", "UlnaR01",   "SpinBone0",
    "SpinBone1",    "SpinBone2", "SpinBone3",    "NeckBone0", "HeadBone"};

// The tables differ in length, from 10 names to 14, and each span carries its own. A new skeleton
// type needs its table at the matching position. A negative value becomes a huge index in the
// cast, so the one comparison catches it too; Build is then skipped and a warning is all that
// happens.
CCdFighter::CCdFighter(Gob* body, SkeletonType skeleton) {
    // The tables stand in the order of SkeletonType.
    const std::span<const std::string_view> tables[] = {
        m_PartNamesAux,      m_PartNamesAuxGolem,    m_PartNamesAuxRat,
        m_PartNamesAuxToad,  m_PartNamesAuxElephant, m_PartNamesAuxBull,
        m_PartNamesAuxHorse, m_PartNamesAuxFox,      m_PartNamesAuxDweller};
    if (const auto index = static_cast<size_t>(skeleton); index < std::size(tables))
        Build(body, tables[index]);
    else
        CExoDebug::Warning(__LINE__, __FILE__, "CCdFighter::CCdFighter(): Unrecognized skeleton type");
}

// Passes both pairs on as they come: pointers and counts aren't checked here.
void CCdFighter::AttachWeapons(CCdTree* appendages, int appendageCount, CCdTree* extras, int extraCount) {
    SetAppendages(appendages, appendageCount);
    AddAppendages(extras, extraCount);
}
