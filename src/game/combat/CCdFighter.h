#pragma once

// The collision tree of a fighting creature. Its skeleton type decides which parts it has and in which order,
// so a bit of a mask always means the same limb.

#include "game/combat/CCdTree.h"

// What the appearance table names in its column "SKELETON".
enum class SkeletonType {
    Human = 0,
    Golem = 1,
    Rat = 2,
    Toad = 3,
    Elephant = 4,
    Bull = 5,
    Horse = 6,
    Fox = 7,
    Dweller = 8,
    Unknown = 255,
};

// The colliders of the human skeleton. Most other skeletons have the like at the same numbers.
namespace Limb {
enum : int {
    LeftUpperArm = 0,
    LeftForearm = 1,
    RightUpperArm = 2,
    RightForearm = 3,
    LeftThigh = 4,
    LeftShin = 5,
    RightThigh = 6,
    RightShin = 7,
    Belly = 8,
    Chest = 9,
    Head = 10,
};
}

class CCdFighter final : public CCdTree {
public:
    // The tree is empty when the type is unknown, or the creature's body lacks one of the parts.
    CCdFighter(Gob* body, SkeletonType skeleton);

    // The extra weapons follow the others.
    void AttachWeapons(CCdTree* appendages, int appendageCount, CCdTree* extras, int extraCount);

private:
    // The names of the parts of each skeleton, without "_Collision".
    static const std::string_view m_PartNamesAux[], m_PartNamesAuxGolem[], m_PartNamesAuxRat[],
        m_PartNamesAuxToad[], m_PartNamesAuxElephant[], m_PartNamesAuxBull[], m_PartNamesAuxHorse[],
        m_PartNamesAuxFox[], m_PartNamesAuxDweller[];
};
