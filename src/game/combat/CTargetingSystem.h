#pragma once

// Whom a creature fights: a main target, which it attacks, or a background target, round which it circles.
//
// The player's opponents take turns. The one whom the player has chosen fights back, and the others keep the
// player as their background target. When the chosen one can't fight, being too far away or helpless, the
// "combat cookie" goes to another, who attacks for as long as he holds it.
//
// Every creature owns one of these. Its functions also change those of other creatures.

#include "game/world/CObjectId.h"

class CCreature;
class CPlayerCreature;

enum class TargetKind : uint16_t { None = 0, Main = 1, Background = 2 };

// What a creature makes of another.
enum class TargetValidity {
    Invalid = 0, // one of the two is dying, dead or inactive
    OtherCombatArea = 1,
    Hostile = 2,
    Friendly = 3,
    Neutral = 4, // also nobody, and the creature itself
    Stealthed = 5,
};

// The opponents that a follower takes on.
enum class TargetClass : uint32_t { Any = 0, PlayersTarget = 1, NotPlayersTarget = 2 };

class CTargetingSystem {
public:
    // The frames after which a target that the player has cycled to turns on the player.
    static constexpr int TargetChangeFrames = 30;

    // Forgets everything.
    void Init(CCreature* owner);
    // Once a frame in a fight. True when a creature other than the player has a target afterwards.
    bool VerifyTarget();

    CObjectId GetMainCombatTarget() const { return TargetOfKind(TargetKind::Main); }
    CObjectId GetBackgroundCombatTarget() const { return TargetOfKind(TargetKind::Background); }
    // During a cut-scene the target changes only when that is forced.
    void SetMainCombatTarget(CObjectId target, bool force = false);
    // Lets the main target turn on the owner, once the countdown has run out.
    void ResolveTargettingChanges();
    // Chooses for a creature other than the player. True when it found a target.
    bool SelectCombatTarget(bool checkArea);
    // Gives the player as a background target to the nearest of the player's other opponents.
    void FindNewTargetForPlayer(CPlayerCreature* player);

    // --- Judging others.
    TargetValidity GetCombatTargetValidity(CCreature* candidate, bool checkArea) const;
    TargetValidity IsValidSubAreaCombatTarget(CCreature* candidate, bool checkArea) const;
    // Whether both stand in exactly the same active combat areas, and in at least one.
    static bool ShareSameCombatAreas(CCreature* a, CCreature* b);

    // --- Taking turns.
    void CheckCombatCookie();
    // A holder drops the cookie, whatever the id. Anybody else takes it, with this as the main target.
    void SetHasCombatCookie(CObjectId target);
    // The player has chosen the owner, so all turns start afresh.
    void CheckForChangesInStatus();

    // --- Restricting the choice. Only the player's friends can favour a class, and only enemies be locked
    // on.
    void SetFavoredTargetClass(TargetClass favored);
    void VerifyTargetClass(bool clearTarget);
    bool IsValidTargetClass(CCreature* candidate) const;
    bool LockTarget(CObjectId target);
    bool UnlockTarget();
    bool HasLockedPlayer() const;

    CObjectId m_oidTarget;
    TargetKind m_nTargetKind = TargetKind::None;
    bool m_bStealthed = false;
    bool m_bIsPlayersTarget = false;
    bool m_bHasCombatCookie = false;
    bool m_bCookiePassed = false; // the player's target has handed the cookie on
    CObjectId m_oidLock;
    TargetClass m_nFavoredTargetClass = TargetClass::Any;
    int m_nTargetChangeCountdown = 0;
    int m_nSwitchTimer = 0; // the frames since the owner turned on the player's follower

private:
    struct Candidates;

    CObjectId TargetOfKind(TargetKind kind) const {
        return m_nTargetKind == kind ? m_oidTarget : CObjectId();
    }
    bool OwnerIsPlayer() const;
    void ClearTarget();
    void SetBackgroundTarget(CObjectId target);
    void MoveTargetMarks(CPlayerCreature& player, CObjectId previous);

    void VerifyPlayersTarget();
    void HandOverWhenDefeated();
    void VerifyLock();
    bool KeepsTarget();
    bool TargetStays(CCreature& target) const;
    bool TurnsOnFollower(CPlayerCreature& player);
    bool TiresOfFollower(CPlayerCreature& player);

    void Consider(CCreature& participant, Candidates& found, bool checkArea) const;
    bool JoinOthersFight(CPlayerCreature& player, CCreature* engaged);

    void PassCookie(CPlayerCreature& player);
    void VerifyCookie(CPlayerCreature& player);

    CCreature* m_pOwner = nullptr;
};
