#pragma once

// The table "animations" as records. The rules hold the one instance.
//
// A getter first turns the id into the version that suits the asking creature, which may be null. It answers
// from the first row for an id that has no row.

#include "core/base/CExoString.h"
#include "game/animation/AnimationId.h"

#include <vector>

class C2DA;
class CCreature;

// The table's columns, by position.
enum class AnimationColumn {
    Name = 1,
    Speed = 2,
    CombatVersion = 3,
    WoundedVersion = 4,
    PriorityType = 5,
    Looping = 6,
    EngineFlags = 7,
    NoLookAt = 8,
    TransitionTime = 9,
    Groups = 12,
    TransitionIn = 13,
    TransitionInFromGroups = 14,
    SyncWithGroups = 15,
    ModificationSources = 16,
    ModFlags = 17,
    TwitchWeight = 18,
    TwitchDelay = 19,
    MoveSpeedFactor = 20,
    TransitionOut = 21,
    TransitionOutToGroups = 22,
    IgnoreWalkmesh = 26,
};

// The priority types of the gaits. Each has a second one for its variant.
namespace GaitPriority {
enum : int {
    Sneaking = 2,
    Walking = 3,
    Jogging = 4,
    Running = 5,
    OtherSneaking = 17,
    OtherWalking = 18,
    OtherJogging = 19,
    OtherRunning = 20,
};
}

// The rows that have the same groups and can be played as twitches, the small movements of an idle creature.
struct CTwitchGroupStruct {
    int group;
    float totalWeight;
    AnimationId first;
};

class CAnimationContainer {
public:
    // False without the table.
    bool Load();
    void Load(const C2DA& table);

    // The combat version for a creature that uses its neutral combat walk, the wounded version for a weak
    // one. None for a creature's id that has no row.
    AnimationId ConvertAnimVersion(AnimationId id, CCreature* creature) const;

    const CExoString& GetAnimName(AnimationId id, CCreature* creature = nullptr) const;
    float GetAnimSpeed(AnimationId id, CCreature* creature = nullptr) const;
    float GetTransTime(AnimationId id, CCreature* creature = nullptr) const;
    int GetPriorityType(AnimationId id, CCreature* creature = nullptr) const;
    bool GetLooping(AnimationId id, CCreature* creature = nullptr) const;
    bool GetNoLookAt(AnimationId id, CCreature* creature = nullptr) const;
    bool GetIgnoreWalkmesh(AnimationId id, CCreature* creature = nullptr) const;
    float GetMoveSpeedFactor(AnimationId id, CCreature* creature = nullptr) const;

    // A modification is a variant of an animation for creatures that have all of its flags.
    AnimationId GetNextModification(AnimationId id, CCreature* creature = nullptr) const;
    int GetModFlags(AnimationId id, CCreature* creature = nullptr) const;

    const std::vector<CTwitchGroupStruct>& GetTwitchGroups() const { return m_twitchGroups; }
    AnimationId GetNextTwitchAnim(AnimationId id, CCreature* creature = nullptr) const;
    float GetTwitchWeight(AnimationId id, CCreature* creature = nullptr) const;
    // How often the twitch was chosen lately.
    int GetTwitchOverplayed(AnimationId id) const;
    void SetTwitchOverplayed(AnimationId id, int value);

private:
    struct Record {
        CExoString m_sName;
        float m_fSpeed = 1;
        float m_fTransitionTime = -1;
        AnimationId m_nCombatVersion = AnimationId::None;
        AnimationId m_nWoundedVersion = AnimationId::None;
        int m_nPriorityType = 0;
        bool m_bLooping = false;
        bool m_bNoLookAt = false;
        int m_nModFlags = 0;
        AnimationId m_nNextModification = AnimationId::None;
        AnimationId m_nNextTwitch = AnimationId::None;
        float m_fTwitchWeight = 0;
        int m_nTwitchOverplayed = 0;
        float m_fMoveSpeedFactor = 1;
        bool m_bIgnoreWalkmesh = false;
    };

    bool HasRow(AnimationId id) const;
    const Record& Find(AnimationId id, CCreature* creature) const;
    void LinkModifications(const C2DA& table);
    void LinkTwitches(const C2DA& table);

    std::vector<Record> m_records;
    std::vector<CTwitchGroupStruct> m_twitchGroups;
};
