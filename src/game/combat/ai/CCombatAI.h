#pragma once

// What a creature that the player doesn't steer does in a fight.
//
// Decisions are drawn from six probabilities, which the situation shifts, and become steps on a queue.
// Reflexes run every frame, and may push steps on top of those. Movement steps are then walked frame by
// frame.
//
// Distances to the target are gaps: what lies between the two personal spaces. Times are frames. A `move` is
// a row of the current style's move table, and an `animation` a row of its animation table.
//
// Every creature owns one, also the player, whose AI only measures gaps and walks in cut-scenes.

#include "game/combat/ai/CCombatAIQueue.h"
#include "game/combat/ai/CombatAIState.h"
#include "game/creatures/CStatusList.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <optional>

enum class ModifierGroup;

// Which button's moves a creature prefers.
enum class FavoredMove { None = 0, Fast = 1, Slam = 2, Area = 3 };

enum class SpeedKind { Automatic = -1, Sneak = 0, Walk = 1, Jog = 2, Run = 3 };

class CCombatAI {
public:
    static constexpr int MaxAggressiveness = 9;
    static constexpr int ReadyStance = 111; // as the animation of an idle step
    static constexpr float EvenChance = 0.5f;

    // Each new AI seeds the random numbers from the clock. Tests switch that off.
    static inline bool cm_bSeedFromClock = true;

    explicit CCombatAI(CCreature& creature);

    // --- Setting up (CCombatAI.cpp).
    // Forgets the fight.
    void Init();
    // Also reads the creature's rank, template and style: when a fight starts, and when the style changes.
    void Initialize();
    // Stops moving and forgets the fight, unless a cut-scene moves the creature.
    void Reset();
    // Each frame. False, and the AI has no target, when the id isn't that of a creature.
    bool SetCreatureVariables(CObjectId target = {}, bool targeted = false);
    void UpdateCreatureRankVariables();
    void SetInitialProbabilities();
    // False, and there is no pattern, when the table has no such row.
    bool SetAttackPattern(int row);

    // These take the number of a CombatAIState, and answer 0 for any other.
    bool SetAvoidState(int state, int value);
    int GetAvoidState(int state) const;
    void CleanAvoidStates() { m_anAvoidState = {}; }

    void SetNeutralStatus(NeutralStatus id, bool on, uint32_t value = CStatus::NoValue);
    bool GetNeutralStatus(NeutralStatus id) const;
    uint32_t GetNeutralStatusFlag(NeutralStatus id) const;
    void RemoveAllNeutralStatus() { m_lstNeutralStatus.ClearAllStatuses(); }

    // True with this probability.
    static bool ThrowCoin(float probability);
    static bool ThrowPercent(int chance);
    CCreature* GetTarget() const;

    // --- Decisions (CCombatAI_Decisions.cpp).
    void TakeCombatDecision();
    PerState<float> GetStateProbabilities();
    void DoBlock(bool mayStepBack);
    void DoIdle();
    void DoHeal();
    void DoMove();
    void DoSwitchStyle();

    // --- Attacks (CCombatAI_Attacks.cpp).
    void SetDamageRanges();
    void FindAttackingMoves();
    // The creature's own favoured move goes before the one that is asked for.
    void DoAttack(FavoredMove favored = FavoredMove::None);
    // Whether the creature can pay for the move.
    bool CanExecuteMove(int move);
    float GetMoveMaxRange(int animation, int style) const;
    float GetMoveMinRange(int animation, int style) const;

    // --- Reflexes (CCombatAI_Reflexes.cpp). One of the first three runs each frame.
    void HandleReflexiveTargetCombat();
    void HandleReflexiveBGCombat();
    void HandleReflexiveNonTargetCombat();
    bool IAmBeingDamaged() const;
    bool GetIdle();
    void StopBlocking();
    void OpponentChanged();
    void ResetCombatAnimation();

    // --- Reactions (CCombatAI_Reactions.cpp).
    void AddTauntingAnimation();
    void VerifyFocusMode();
    // The opponent's combo is over, so the quick answers to one may be used again.
    void EndExchange() { m_bFastBlockUsed = m_bFastAttackUsed = false; }
    // The first plans an evasion, and the second starts one.
    void DoEvasion(EvasiveMove evasion);
    void QueueEvasion(EvasiveMove evasion);

    // --- Planning movements (CCombatAI_Positioning.cpp). A step shorter than one frame's walk is left out.
    float GetMinimalStep() const;
    void MoveCloser(float distance);
    void MoveAway(float distance);
    void Rotate(float distance, bool left);
    void MoveToPosition(const Vector& position, MoveKind kind);
    // The first creature within the radius, which need not be the nearest.
    CCreature* GetClosestCreature(float radius) const;
    // Where the point lies, for the creature with this facing.
    MoveKind FindTargetOrientation(const Vector& point, const Vector& facing, bool sidesOnly) const;
    MoveKind SideAwayFrom(const CCreature& other) const;

    // --- Walking (CCombatAI_Walking.cpp).
    // One frame of the planned movement. True while the creature is busy with it.
    bool UpdateCombatPosition(float seconds);
    // With `dropWhenHit`, a creature that is being hit stops first.
    bool GetIsMoving(bool dropWhenHit);
    void CleanMovementVariables();

    CObjectId m_oidTarget;
    bool m_bTargeted = false; // it is its target's main opponent, and doesn't wait in the background
    float m_fGap = 0;
    std::unique_ptr<CCombatAIQueue> m_pQueue;
    CombatAIState m_nState = CombatAIState::Attack; // of the step sent last; an evasion counts as a block
    bool m_bStatusChanged = false;                  // the creature has gained a status: it decides anew
    int m_nRecoveryTime = 0;                        // the rest after each move
    int m_nAggressiveness = 0;
    int m_nAttackPattern = 0;
    int m_nBlockFrames = 0;  // of the block that was sent last
    float m_fReadySpeed = 1; // of the ready stance, so that a group doesn't sway in step
    float m_fAvgRange = 0;   // of the style's attacks
    float m_fAvgRangePlus = 0;

    // From the table of ranks. Chances are in percent.
    int m_nRankHeal = 0; // it heals, and never waits in the background
    int m_nRankFocus = 0;
    int m_nRankEvade = 0; // 1 may evade instead of blocking, 2 also backward and over the target
    int m_nRankBoss = 0;
    int m_nRankReflex = 3; // 1 is the quickest, and 3 has no reflexes
    int m_nRankSlamChance = 100;
    int m_nRankEvadeChance = 0;
    int m_nRankFastBlockChance = 100;

    // The present movement.
    Vector m_vMoveFacing{}; // when it was planned
    Vector m_vDesiredPos{};
    MoveKind m_nMoveKind = MoveKind::ToPosition;
    SpeedKind m_nSpeedKind = SpeedKind::Automatic;
    bool m_bOwnFacing = false; // the creature doesn't turn to its target on the way
    bool m_bMoving = false;
    bool m_bWalking = false;
    bool m_bFled = false;
    bool m_bCheckLineOfSight = false; // it approaches only until it can see its target
    int m_nTurnCounter = 0;           // the frames in which it has kept turning after its target

private:
    static constexpr int QuickestReflex = 1;
    static constexpr int LongestBlock = 150;
    // A block or an idle ends in the frame in which its countdown stands at this.
    static constexpr uint32_t LastFrame = 1;

    // The attacks are sorted by their damage.
    enum Bucket { WeakMoves, MediumMoves, StrongMoves, EffectMoves, BucketCount };

    void SendNext() { m_pQueue->SendNextElementToCombatAnimationSystem(); }
    bool HasStatus(Status status) const;
    bool ThrowForAggressiveness() const;
    bool IsEvader() const;
    bool IsBlockQueued() const;
    void PlayReadyAnimation();

    bool FollowAttackPattern();
    CombatAIState SelectState();
    void UpdateProbabilities(PerState<float>& probabilities);
    bool ModifierApplies(ModifierGroup group, int row, const CCreature& target) const;
    void DropPlans();
    int ChooseBlockFrames() const;
    void InsertPatternIdle(int frames);
    void Wander();
    bool CanSwitchTo(int style) const;
    void ToggleFocusModeByChance();

    std::optional<int> DoFavoredMoveLookup(FavoredMove favored) const;
    std::optional<Bucket> DrawBucket() const;
    std::vector<int> FindCandidates(Bucket bucket);
    bool MayUseAreaAttack() const;
    bool CanPayChi() const;

    bool ReactToTargetCombo();
    bool DoFastAttack() const;
    bool DoFastBlock() const;
    bool ComboProvokesReflex() const;
    void StartFastAttack();
    void StartFastBlock();
    void Interrupt();
    bool DoQuickAttackToBreakSlam() const;
    bool UseSlamAttack() const;
    bool CheckAdvancedEvasionRules();
    bool RollOutOfCorner();
    bool EvadeAreaAttack();
    void Sidestep();

    bool ReconsiderBlock(CCreature& target);
    void ReconsiderPosition();
    bool FightsAsTargeted() const;
    bool ReconsiderBackgroundBlock(CCreature& target);
    void KeepBackgroundDistance();

    void PushMovement(MoveKind kind, float distance);
    void FleeFromClosestCreature();
    bool MoveAwayFromClosestCreature();
    bool ShouldMoveToPowerUp();
    bool IsApproaching() const { return m_bMoving && m_nMoveKind == MoveKind::Closer; }
    bool WithinTargetRange();
    bool CheckLineOfSight() const;

    bool WaitForScriptedMoveReorientation();
    void ClearMovementFlags();
    std::optional<float> ChooseStepLength(float seconds);
    bool TakeStep(float length, float seconds);
    float GetCombatSpeed();
    bool CheckOrientation() const;
    void AvoidObstacle();

    CCreature* m_pCreature;
    PerState<float> m_afBaseProb{};
    PerState<float> m_afStateProb{}; // of the last decision
    PerState<int> m_anAvoidState{};
    CStatusList m_lstNeutralStatus;

    std::array<std::vector<int>, BucketCount> m_lstAttackMoves;
    int m_nDamageLow = 0;
    int m_nDamageHigh = 0;
    bool m_bHasFallbackMoves = false; // the style has attacks for when the chi has run out
    int m_nMinChiCost = 0;

    // Pairs of the number of decisions to take, and the frames to pause after them.
    std::vector<int> m_lstPatternSteps;
    int m_nPatternCounter = 0;
    size_t m_nPatternIndex = 0;

    // What the creature has already done in this exchange.
    bool m_bFastBlockUsed = false;
    bool m_bFastAttackUsed = false;
    bool m_bToPowerUp = false;
    bool m_bSteppedBack = false;
    bool m_bApproached = false;
    bool m_bObstacleRetry = false; // the next obstacle is passed along a path
};

// While this is set, no combat AI switches its creature's style.
inline bool bLockStyle = false;
