#pragma once

// Plays the animations of one creature's fights. It decides whether a request may be queued, pays the costs
// of a move as it begins, arms the detection of hits, and goes on when the model reports an animation done.
//
// A creature has one from its activation to its deactivation. A request that is refused leaves the queue as
// it was. An animation that the model lacks counts as done at once, so the queue never stalls.

#include "core/base/CExoString.h"
#include "game/combat/moves/CCombatAdvAnimQueue.h"

#include <string_view>
#include <vector>

class CCreature;
struct CAnimMoveStorage;
struct CMoveStorage;
enum class Status : uint16_t;

class CCombatAnimation {
public:
    // As a blend time it takes that of the animation or its table.
    static constexpr float UsualBlend = -1;

    explicit CCombatAnimation(CCreature* creature);

    // ---- The queue (CCombatAnimation.cpp) ----

    // An element in the creature's present style.
    CCombatAnimationElement MakeElement(int animation, ElementKind kind) const;
    // False when it is refused. Unless `keepCutsceneMove`, the request ends the creature's cut-scene move.
    bool QueueCombatAnimation(CCombatAnimationElement element, bool keepCutsceneMove = false);
    bool QueueMetaAnimation(const CCombatAnimationElement& element);
    bool CheckEligibleForQueuing(ElementKind kind);
    void AddFollowUpAnimationsToQueue(const CCombatAnimationElement& first);

    bool IsAnimationPlaying() const { return m_cQueue.NumberOfAnimsPlaying() > 0; }
    // Of the head; while nothing plays these are -1, -1 and None.
    int GetCurrentAnimationIndex() const;
    int GetCurrentMoveIndex() const;
    ElementKind GetCurrentAnimationType() const;
    int GetOverrideCombatStance() const { return m_nOverrideStance; }
    bool IsMovementAllowed();

    // A creature that is dead or dying keeps its queue, unless one of the two is set.
    void Reset(bool evenIfDead = false, bool force = false);
    // Ends what the playing move has brought about, and leaves the queue alone.
    void SoftReset();
    // With `playNext` the head goes too, and the first meta element is carried out.
    void ResetExcludingMeta(bool playNext, bool keepFollowUps = false);
    // True when the head was of the kind. Without `advance` it is then reported done.
    bool RemoveAllOfType(ElementKind kind, bool advance);
    void ResetAndRemoveAllOfType(ElementKind kind);
    bool RemoveLastInputBasedMoveAndFollowUp();
    // Finishes the crusts of the move that was started last, which may have left the queue already.
    void FinishCurrentCrustEffects();

    // ---- Starting the head (CCombatAnimation_Playing.cpp) ----

    void PlayNextAnimationInQueue(bool useBlend = false, float blend = UsualBlend);
    void PlayMetaAnimation();
    // Undoes what the playing move has asked of the combat camera.
    void RestoreCameraBehaviour();
    bool PlayAnimationSafe(const CExoString& name, float speed, int flags, float blend);

    // ---- Going on (CCombatAnimation_Progress.cpp) ----

    void Update();
    // The name is "done" followed by the animation's.
    void NotifyAnimationDone(std::string_view eventName);
    void HandleLastAnimationOnQueue(CCombatAnimationElement finished, bool modelHasAnimation);
    // Counts down the frame in which a combo may still go on after its animation, or ends it at once.
    void CountDownDelay(bool force);
    // The value of the status LastQueuedAnimation.
    static int GetMoveType(int moveRow, int animation, int style);

    // ---- What no move asks for (CCombatAnimation_Reactions.cpp) ----

    void PlayReadyAnimation(float blend = UsualBlend);
    void GetReadyAnimInfo(CExoString& name, float* speed, float* blend) const;
    // With `keepReactingOff` the creature doesn't count as reacting to damage afterwards.
    void PlayDamageAnimation(int animation, ElementKind kind, int damage, bool keepReactingOff = false);
    // An animation of 0 or less takes the usual one, here and when getting up.
    bool PlayDeathAnimation(int animation);
    void PlayDeadAnimation();
    void PlayGetUpAnimation(bool front, int animation);
    void FinishKnockdownAnimation();
    void PlayBlockingAnimation(const CCombatAnimationElement& block);

    // ---- Switching styles (CCombatAnimation_Styles.cpp) ----

    // The first half puts the old style away and begins to load the new one. False when it is refused.
    bool StartStyleSwitchAnimations(int style, uint8_t level, int styleIndex);
    // Whether the second half may follow.
    bool CheckStyleLoadStatus() const;
    void FinishStyleSwitchAnimations(int style);
    void CancelPendingStyleSwitches();
    // Takes a style's animations and resources from the creature.
    void RemoveStuntModel(int style);

    CCombatAdvAnimQueue m_cQueue;
    bool m_bComboWindow = false;
    bool m_bStyleSwitchAnimPlaying = false;
    int m_nSwitchToStyle = 0;
    uint8_t m_nSwitchToLevel = 0;
    int m_nSwitchFromStyle = -1;
    bool m_bCameraBehaviourSet = false;  // the playing move has changed the behaviour of the combat camera
    bool m_bMoveDuringAnimation = false; // the creature may walk although something plays
    int m_nOverrideStance = -1;          // a row of the table "animations" that replaces the ready stance
    bool m_bPlayNextPending = false;     // the next update starts the head
    std::vector<int> m_aStuntStyles;     // whose animations the creature's models may hold
    bool m_bSkipStuntRemoval = false;    // the next switch keeps the animations of the style before it

private:
    bool Has(Status status) const;
    void Set(Status status, bool on) const;
    bool PlayerHoldsBlock() const;
    void EndPlayerCombo() const;
    // -1 when no block is queued.
    int QueuedBlockAnimation() const;
    void BlockWith(int animation) const;

    bool ApplyInputRules(const CCombatAnimationElement& element);
    void ClearStaleStatuses(ElementKind kind);
    bool MakeRoomForEvasion();
    bool IsFreeFor(ElementKind kind) const;
    bool QueueStyleSwitch(const CCombatAnimationElement& element);
    CCombatAnimationElement* FindMeta(MetaKind instruction);

    bool Animate(const CCombatAnimationElement& head, float blend);
    void PayForHead();
    bool CanPay(const CMoveStorage& move) const;
    void PayCosts(const CMoveStorage& move);
    void ReplaceHeadMove(int moveRow);
    float SpeedFactor(const CAnimMoveStorage& row) const;
    void ApplyCameraBehaviour(const CAnimMoveStorage& row);
    void ShowMoveCrusts(const CAnimMoveStorage& row, ElementKind kind);
    static CExoString NameOf(const CCombatAnimationElement& element);
    bool ModelsKnow(const CExoString& name) const;
    bool IsRunning(const CExoString& name) const;
    bool HasJustBegun(const CExoString& name) const;
    void ReportDone(const CCombatAnimationElement& element);

    void WatchHead();
    void CloseComboWindow();
    void EndBlockNoLongerHeld();
    void LeaveCombatAnimations();
    void FinishMetaElement();
    void FinishElement(ElementKind kind);
    void DropWhatCameTooEarly();
    void GoOnAfter(const CCombatAnimationElement& finished);
    void EndCutsceneMoveWith(int animation) const;

    void FollowBlockButton() const;
    bool ShowsHitReactions() const;
    void QueueHitReaction(int animation, ElementKind kind);
    static float UsualDeathSpeed();
    void LoadStyleResources(int style);
    uint64_t ApplyStyleCost(int style);
    void RecordWayBack(int style, uint64_t costEffect);

    CCreature* m_pCreature;
    int m_nComboWindowFrames = 0;
    int m_nMoveCrust = 0; // the row of the crust that the playing move shows
    float m_fHeadAge = 0; // seconds
    // Counts the heads that were started, so that a caller can tell when a callback has begun another.
    uint32_t m_nStarts = 0;
};

// Replaces the focus cost of every move while it is 1 or more.
extern int g_nOverrideFocusCost;
