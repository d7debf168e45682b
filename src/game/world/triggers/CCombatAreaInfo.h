#pragma once

// The fight in a trigger that is a combat area: who takes part, whether it is on, and what it is worth.
//
// A fight (a "sub-combat") starts when an active area holds two participants who are hostile to each other,
// and ends when it no longer does. That is asked when somebody joins or leaves, and after a change of sides
// (see Reconsider). The trigger's scripts "OnSubCombatStart" and "OnSubCombatEnd" hold the fighters still until
// they call StopSubCombat.

#include "game/world/CObjectId.h"
#include "game/world/CRandomRewards.h"
#include "game/world/ScriptSlot.h"

#include <vector>

class CCreature;
class CTrigger;

namespace CombatAreaState {
enum : int { Inactive = 0, Active = 1, Held = 2 }; // A held area is inactive, and nobody can leave it.
}

class CCombatAreaInfo {
public:
    static constexpr float UsualCameraAngle = 90;
    // As integer 0 of the event SubCombatEnded: the fight is over, but the fighters have yet to be told.
    static constexpr int EndWasPutOff = 1;

    explicit CCombatAreaInfo(CTrigger& trigger)
        : m_trigger(trigger) {}

    void Save(SavedFields& fields) const;
    void Load(const SavedFields& fields);

    CObjectId GetTriggerId() const;
    bool IsActive() const { return m_bActive; }
    void SetActive(int state);
    // It stays false while the area is held.
    void SetExitable(bool exitable) { m_bExitable = exitable && !m_bHeld; }
    // With the override the fight goes on without a hostile pair.
    void SetCombatOverride(bool on);
    // So it does while the player lies there, since a script may give him a second life.
    void SetPlayerHasFallen(bool fallen);
    // To be called when somebody may have changed sides. The fight begins or ends once the running script, and any
    // talk or scene, is over, and whoever has just come has joined.
    void Reconsider() { m_bReconsider = true; }
    // Once a frame.
    void Update();

    // --- Participants.

    void AddParticipant(CObjectId object);
    void RemoveParticipant(CObjectId object);
    bool IsParticipant(CObjectId object) const;
    // No object outside the list.
    CObjectId GetParticipant(int index) const;
    const std::vector<CObjectId>& GetParticipants() const { return m_participants; }
    // Those that are creatures and still exist.
    std::vector<CCreature*> GetCreatures() const;
    // Whether one participant is hostile to another. The dying still count.
    bool IsHostileInCombatArea() const;
    bool IsOverridden() const { return m_bCombatOverride || m_bPlayerHasFallen; }
    bool ShouldFight() const { return IsOverridden() || IsHostileInCombatArea(); }

    // --- The fight.

    void ActivateSubCombatStart();
    void ActivateSubCombatEnd();
    void StopSubCombat();
    void CalculateCombatAreaRewards();
    // The trigger calls these for the events that the area has posted to it.
    void OnPlayerStartsFight();
    void OnDelayedEnd();

    bool m_bActive = false;
    bool m_bSubCombatRunning = false;
    bool m_bEnterable = true;
    bool m_bExitable = true;
    bool m_bInvulnerable = false;
    bool m_bCutsceneMode = true; // The player takes no part.
    bool m_bCombatOverride = false;
    bool m_bHeld = false;
    CRandomRewards m_cRandomRewards;
    float m_fInitialCameraAngle = UsualCameraAngle; // in degrees
    int m_nCombatMusicState = 0;

private:
    bool HasScript(ScriptSlot slot) const;
    void EnableFighters(bool enable) const;
    void EndWithoutFoes();
    void LetGoOfPlayerOutside() const;
    bool FightsElsewhere(const CCreature& creature) const;
    void LeaveCombatMode(CCreature& creature) const;
    void RunEndOfFight();
    void FinishFight();

    CTrigger& m_trigger;
    std::vector<CObjectId> m_participants;
    bool m_bPlayerIsComing = false; // The fight waits for the event of his arrival.
    bool m_bHasFight = false;       // It runs, or the area has closed for it.
    bool m_bPlayerHasFallen = false;
    bool m_bReconsider = false;
};

// Those of the active area.
std::vector<CCombatAreaInfo*> AllCombatAreas();
// Asks each combat area in which the creature takes part to reconsider. Without a creature, all of them.
void ReconsiderFights(CObjectId participant = {});
