#pragma once

// A character of the active area, and the base of the player: its stats and statuses, its models, how it
// stands, turns and walks, and all that it needs in a fight.
//
// A creature lives in a slot of the object storage. Init prepares the slot, the
// template and Load fill it, Activate builds the creature into the scene, Update runs every frame, Deactivate
// takes the models out, and Clean empties the slot. Activate may follow Deactivate again.
//
// The models, the appearance, the combat animation and the collision tree exist only while the creature is
// active, and a transformation replaces the models: look them up anew after anything that may run a script or
// an effect. Each section below names the files that define it.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "game/ai/ActionId.h"
#include "game/animation/AnimationId.h"
#include "game/animation/MoveDirection.h"
#include "game/creatures/CStatusList.h"
#include "game/creatures/Stat.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/world/CGameObject.h"
#include "game/world/TableRow.h"
#include "game/world/aspects/CGameObject_Inventory.h"
#include "game/world/aspects/CGameObject_Positional.h"
#include "game/world/paths/CPathInfo.h"

#include <array>
#include <memory>
#include <vector>

class C2DA;
class CAIActionNode;
class CAnimBaseHead;
class CAnimation;
class CAnimationController;
class CBIP;
class CCdFighter;
class CCombatAI;
class CCombatAnimation;
class CCreatureAppearance;
class CFocus;
class CForcedAction;
class CGameEffect;
class CKnockbackInfo;
class CLIP;
class CRandomRewards;
class CReplayAnimState;
class CResCreature;
class CRingOutInfo;
class CSoundCue;
class CStyleDescriptor;
class CStyleDescriptorSimple;
class CTargetingSystem;
class CTransformationList;
class CTriggerList;
class CZypObject;
class CZypPart;
class Gob;
class SavedFields;
struct CCombatAnimationElement;
struct StringCallBack;
enum class ModelPart : uint8_t;

enum class EffectType : uint16_t;
enum class ElementKind : int;

enum class ECreatureEmotions : int32_t {
    Normal = 0,
    Angry = 1,
    Happy = 2,
    Sad = 3,
    Scared = 4,
    Flirting = 5,
    All = 6, // every face at once, for an animation that blends them itself
};

enum class ECreatureFootstep : int32_t { Left = 0, Right = 1 };

// How a creature puts chi into its attacks. Each way has its statuses.
enum class ChiMode : int32_t { Charging = 0, Levels = 1, Powered = 2 };

// Which way round a creature turns, seen from above.
enum class TurnDirection : int32_t { Shortest = 0, Anticlockwise = 1, Clockwise = 2 };

// The gait of a move to a point. It stands in the two lowest bits of an action's parameter.
enum class MoveMode : int32_t { Walk = 0, Run = 1, Sneak = 2, Jog = 3 };

// A follower is only built while it stands in a room.
enum class HenchmanActivation : int32_t { None = 0, Pending = 1, Active = 2, Parked = 3 };

class CCreature : public CGameObject {
public:
    static constexpr int NoStyle = -1;
    static constexpr int NoCutsceneMove = -1;
    static constexpr int NeutralAlignment = 127;
    static constexpr float UsualPersonalSpace = 0.5f;
    static constexpr int UsualPauseType = 1;
    // Seconds since the last running step: a run is over after the first, and a new creature has the second.
    static constexpr float RunEndsAfter = 0.2f;
    static constexpr float NeverRan = 1'000'000;
    // One of the flags that choose an animation's variant.
    static constexpr uint32_t LeftFootLeads = 0x8;
    // Further from the camera than this, nobody turns his head.
    static constexpr float LookAtCameraDistance = 10;
    // The turn limit of a creature that walks, or is told to face something.
    static constexpr float SmallTurn = 15;
    // As a turn limit: no turn is large enough for a turning animation.
    static constexpr float NeverAnimateTurn = 360;
    // The value of Status::Dying when a script has forced the death.
    static constexpr uint32_t ForcedDying = 888;
    // As a component of a jump's facing: the creature faces the way that it jumps.
    static constexpr float FaceTheJump = 3.4028235e38f;
    // The chances to attack, block, heal, move, switch style and idle.
    static constexpr std::array<float, 6> UsualCombatProbabilities{0.4f, 0.15f, 0.15f, 0.2f, 0.05f, 0.05f};

    // --- The object (CCreature.cpp).
    CCreature();
    ~CCreature() override;

    void SetId(const CObjectId& id) override;
    void Init() override;
    void Clean() override;
    void CreateStaticCResObject() override;

    CCreature* AsCCreature() override { return this; }
    bool IsPlayer() const { return GetType() == ObjectType::PlayerCreature; }
    bool IsActive() const override { return HasFlag(GameObjectFlag::Active) && m_pAnimBase; }
    bool IsInCombatMode() const { return m_nCombatState != 0; }
    bool GetIsHenchman() const { return m_bIsHenchman; }
    bool HasCollisionVolume() const override { return m_pCdFighter != nullptr; }
    float GetPersonalSpace() const override { return m_fPersonalSpace; }
    CAnimBase* GetAnimBase() override;

    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }
    CGameObject_Inventory* GetCGameObject_Inventory() override { return &m_cInventory; }
    CGameObject_AI* GetCGameObject_AI() override { return m_pAI.get(); }
    CGameObject_Effects* GetCGameObject_Effects() override { return m_pEffects.get(); }
    CGameObject_VisualEffects* GetCGameObject_VisualEffects() override { return m_pVisualEffects.get(); }
    CGameObject_SoundSource* GetCGameObject_SoundSource() override { return m_pSoundSource.get(); }

    // --- Events (CCreature_Events.cpp).
    void EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload) override;

    // --- Statuses (CCreature_Statuses.cpp).
    // Without a value, setting adds nothing when the status holds with any value, and clearing removes all of
    // its records. Statuses that end by themselves belong in m_cDurationStatusList.
    void SetStatus(Status id, bool on, uint32_t value = CStatus::NoValue);
    bool GetStatus(Status id) const { return m_cStatusList.HasStatus(id); }
    bool GetStatus(Status id, uint32_t value) const { return m_cStatusList.HasStatus(id, value); }
    // The value of the status's oldest record, or CStatus::NoValue.
    uint32_t GetStatusFlag(Status id) const;
    bool GetDead() const override { return GetStatus(Status::Dead); }
    bool IsDeadOrDying() const { return GetStatus(Status::Dead) || GetStatus(Status::Dying); }

    // --- What the template gives, unless the creature has its own (CCreature_Template.cpp).
    CExoLocString GetFullName() const override;
    int GetGender() const override;
    const CResRef* GetScript(ScriptSlot slot) const override;
    int GetAppearanceType() const;
    void ResetAppearanceType();
    // The creature's row of the table of appearances.
    TableRow GetAppearanceRow() const;
    bool IsLarge() const;
    int GetHeadType() const;
    Vector GetDecalTint() const;
    int GetRank() const;
    int GetAutoBalance() const;
    int GetExperienceValue() const;
    virtual CExoString GetSoundSet() const;
    virtual uint32_t GetHealthBase() const;
    virtual uint32_t GetChiBase() const;
    virtual uint32_t GetFocusBase() const;
    virtual uint32_t GetDrunkBase() const;
    // These write into the creature's template too.
    virtual void SetHealthBase(uint32_t value);
    virtual void SetChiBase(uint32_t value);
    virtual void SetFocusBase(uint32_t value);
    virtual void SetDrunkBase(uint32_t value);
    virtual int GetCharm() const { return m_nCharm; }
    virtual int GetIntimidate() const { return m_nIntimidate; }
    virtual int GetIntuition() const { return m_nIntuition; }

    // --- Stats (CCreature_Stats.cpp).
    int GetStat(Stat stat) const;
    virtual int GetStatBase(Stat stat) const;
    // Whole points of health over the health base.
    float GetHealthRatio() const;
    // A loss of health goes to a shield or a battery first.
    void ModifyStat(Stat stat, float delta);
    virtual void ModifyStatBase(Stat stat, int delta, bool alsoCurrent);
    // Dying begins here, when health is below 1. `force` overrules invulnerability.
    void SetHealth(float value, bool force = false);
    void SetChi(float value, bool force = false);
    void SetDrunk(float value);
    void SetFocus(float value);
    void SetAlignment(int alignment);
    bool IsInvulnerable(bool checkMinimumHealth) const;
    bool IsStatChangeAllowed() const;
    bool GetIsSelectedHenchman() const;
    // Passes the player's healing on to the follower. An amount of 0 ends it.
    void UpdateHenchmanHealth(float amount);
    void PlayLoopingSound(unsigned index, bool on);

    // --- Effects (CCreature_Effects.cpp).
    // The way by which every effect reaches a creature. False when the effect was refused, or is null.
    bool ApplyEffect(std::unique_ptr<CGameEffect> effect, bool loading = false, bool radius = false);

    // --- Dying (CCreature_Death.cpp).
    void DoDying(bool forced, int dyingRow);
    void DoDeath();
    void RemoveDyingEffect();
    void RemoveDeathEffect();

    // --- The frame (CCreature_Update.cpp, CCreature_Fight.cpp, CCreature_Chi.cpp, CCreature_Markers.cpp).
    void Update() override;
    void Hilite() override;
    void Unhilite() override;
    // Follows the root motion and the facing of the body model.
    void AnimateGob();
    // Turns chi into health while Status::HealingWithChi holds.
    void UpdateState();
    void UpdateFloatyIcons();
    // Fades a follower who stands between the camera and the player.
    void ControlCreatureAlpha();
    void CheckPowerUps();
    void CheckScriptedAnimation();
    void DoCombatAI();
    void ResolveBlockEffects();
    void SetChiMode(ChiMode mode);
    // Of healing by chi, and of the present mode.
    void ClearChiStatuses();
    void SetPlotGiver(bool plotGiver);
    void SetTravelGiver(bool travelGiver) { m_bTravelGiver = travelGiver; }

    // --- Animations (CCreature_Animations.cpp).
    // While orientation changes are disabled this plays nothing, and answers true.
    bool SetAnimation(AnimationId animation, float speed = 1, int flags = 0, float startTime = 0,
                      const CAnimation* pattern = nullptr);
    void SetAnimationSpeed(float speed, float strafe);
    void SetPauseAnimation(bool stopLooping = false);
    void SetWalkAnimation();
    // Plays the gait for the creature's speed. False when something forbids that, or it is playing already.
    bool PlayAnimationBySpeed(MoveDirection direction, int flags);
    void ApplyPauseType();
    // The row that the body plays now, by the animation system's record or else the controller's.
    AnimationId GetPlayingAnimation();
    bool IsPlayingGait();
    uint32_t GetAnimModFlags() override;
    uint32_t GetAnimGroupsBlocked() override;
    // The animation that the combat animation plays, or -1.
    int GetCurrentAnimation() const;

    // --- Activation (CCreature_Activation.cpp).
    int Activate() override;
    // A creature that has a deactivation animation plays it first, and goes when it ends.
    int Deactivate(int) override;
    void FinishDeactivation();
    // Gives a creature without a style that of its appearance.
    void CheckStyleList();
    // Unloads a style's resource images. True when the style has an add-in set of animations.
    bool RemoveStyleRIM(int style);

    // --- Models (CCreature_Models.cpp, CCreature_Looks.cpp).
    // Each is null while there is no such model. Many figures have their head in the body model.
    Gob* GetBodyModel() const;
    Gob* GetHeadModel() const;
    // Those of the two that exist, the body first.
    std::vector<Gob*> GetModels() const;
    virtual void LoadAnimBase(const CResRef& model, ModelPart part);
    virtual void Transform(int appearance, int headType);
    bool SetOverrideBodyMaterial(int number);
    bool SetOverrideHeadMaterial(int number);
    // Takes off the materials that a status or a script has put on the models.
    void RestoreMaterials();
    void IlluminationSet(Vector colour, float duration);
    void IlluminationRestore();
    void UnEquipWeapons();
    void ToggleWeaponStreak(bool on);
    void SetEmotion(ECreatureEmotions emotion, int value = 0, float delay = 0);
    // Either form of the data may be null. Both stay the caller's.
    virtual bool LipSync(CLIP* text, CBIP* binary);
    void StopLipSync();
    void NormalizeHeight(float height);
    void ResetHeight(); // to the creature's own size
    void ScaleBody(float scale);
    void SetModelAlpha(float alpha);
    virtual void UpdateIsAllowedToFade(bool allowed);

    // --- Place and facing (CCreature_Placement.cpp, CCreature_Facing.cpp).
    // False when a trigger or a status refuses the move, and for a creature without models.
    bool SetPosition(const Vector& position, bool heightCheck = true);
    // A jump, which passes through no trigger on its way.
    void SetPositionFar(const Vector& position, int heightCheck) override;
    // Moves towards the goal as far as walls and others allow. With `result`, only tells where that would be.
    bool SetPrecalculatedPosition(const Vector& goal, Vector* result = nullptr);
    // False when a trigger forbids the move.
    bool UpdateSubareasOnMoveTo(Vector from, Vector to, bool noIntersect);
    bool UpdateSubareasOnJumpPosition(Vector point, CObjectId area);
    Vector GetFootPosition(ECreatureFootstep foot) const;
    bool IsMoving() const { return m_cPositional.m_vPosition != m_vLastPosition; }
    void SetOrientationFar(const Vector& direction);
    // Asks for a facing, which the next updates turn to. A turn of more than `turnLimit` degrees is animated.
    // False while there is still more than one step to turn.
    bool SetOrientation(Vector direction, bool snap, TurnDirection turn = TurnDirection::Shortest,
                        float turnLimit = NeverAnimateTurn);
    void UpdateOrientation();
    // Null stands for the main target, or else the background target.
    void ReorientToCombatTarget(CGameObject* target, bool apply, bool snap);

    // --- The head (CCreature_LookAt.cpp).
    // The creature's own id switches looking off, until no object is given.
    bool LookAt(CObjectId target, float range = 0, bool halfArc = false);
    void LookAtNearestObject();
    void EndLookAt();

    // --- Walking and reach (CCreature_Walking.cpp).
    // One step along the planned path.
    ActionResult WalkUpdateLocation();
    // The path record, with the creature's present place and size in it.
    CPathInfo& GetPathInfo();
    void ForgetPath();
    bool CheckHexGrid() const;
    // Between the two at the height of the eyes.
    bool HasLineOfSightTo(const Vector& point) const;
    bool SafePoint(const Vector& point, bool countMovers, CObjectId ignore = {}) const;
    bool GetUseRange(CObjectId object, Vector& point, float& distance) const;
    bool GetIsInUseRange(CObjectId object, float extraRange = 0, bool skipLineOfSight = false) const;

    // --- Actions (CCreature_MoveActions.cpp, CCreature_Actions.cpp, CCreature_Jumps.cpp).
    // The player takes them only during a cut-scene.
    bool TakesMoveOrders() const;
    void AddMoveToPointAction(uint16_t group, Vector point, CObjectId target = {},
                              MoveMode mode = MoveMode::Walk, float arrivalDistance = 0,
                              float forcedMoveDelay = 0, int walkAnimation = -1, int pathCostLimit = -1);
    void AddMoveToPointActionToFront(uint16_t group, Vector point, CObjectId target = {},
                                     MoveMode mode = MoveMode::Walk, float arrivalDistance = 0,
                                     float forcedMoveDelay = 0, int walkAnimation = -1,
                                     int pathCostLimit = -1);
    void AddPathfindingWaitActionToFront(uint16_t group);
    void ForceMoveToPoint(const CForcedAction& action);
    ActionResult AIActionMoveToPoint(CAIActionNode& node);
    ActionResult AIActionCheckMoveToObjectRadius(CAIActionNode& node);
    ActionResult AIActionCheckMoveAwayFromLocation(CAIActionNode& node);
    ActionResult AIActionCheckMoveAwayFromObject(CAIActionNode& node);
    ActionResult AIActionSetFacing(CAIActionNode& node);
    ActionResult AIActionChangeFacingPoint(CAIActionNode& node);
    ActionResult AIActionRandomWalk(CAIActionNode& node);
    ActionResult AIActionFollowCreature(CAIActionNode& node);
    ActionResult AIActionCheckFollowCreature(CAIActionNode& node);
    ActionResult AIActionJumpToPoint(CAIActionNode& node);
    ActionResult AIActionJumpToObject(CAIActionNode& node);
    ActionResult AIActionPushbackToPoint(CAIActionNode& node);

    // --- Spells (CCreature_Spells.cpp).
    bool AddCastSpellActions(int spell, CObjectId target, uint8_t flag);
    ActionResult AIActionCastSpell(CAIActionNode& node);
    // The style and the move are those that cast the spell, or -1.
    void CastSpell(int spell, CObjectId target, int style, int move, float rangeScale);
    void RemoveSlamVisualEffect();

    // --- Sounds of animations (AnimationEvents.cpp).
    void HandleLandingEvent();
    void HandleFootsteps(ECreatureFootstep foot, CZypObject* model);
    void PlayAttackSound();

    // --- Saving (CCreature_Save.cpp).
    // Saving takes a fading corpse away, and ends a temporary style.
    int Save(CResGFF* file, CResStruct* fields) override;
    int Load(CResGFF* file, CResStruct* fields) override;
    // The creature starts with full health and chi, and with the styles that the template names.
    int LoadFromTemplate() override;
    void SaveStyles(SavedFields& stats);
    bool LoadStyles(const SavedFields& stats);
    void LoadModelAnimState(const SavedFields& fields);
    void DeleteReplayModelAnimState();
    void SetAggressivenessValue(uint16_t value);
    void ModifyStyleResistanceBasedOnApperance();
    // In a fight, and unless forced, this only starts the switch back.
    void CleanTemporaryStyle(bool force);

    // --- Combat mode (combat/moves/CCreature_CombatMode.cpp).
    virtual void SetCombatState(int state) { m_nCombatState = state; }
    virtual void StartCombatMode();
    void EndCombatMode(bool keepEffectsWhenDying = false);
    void RemoveCombatStatus();
    void CancelCombat();
    void SurrenderToEnemies();
    bool GetIsNeutral() const;
    bool GetNeutralCombatWalk() const;
    void ActivateNeutralBehavior();
    void DeactivateNeutralBehavior();
    void SetCombatNeutralBehavior(int row);

    // --- Blocking, evading and speed (combat/moves/CCreature_Defence.cpp, CCreature_Speed.cpp).
    void ResolveBlockVisualEffects();
    void UpdateBlockVisualEffects();
    void ResolveBlockHitVisualEffect();
    void BreakBlock();
    void EndBlockEffects(bool clearStatus = true);
    // The direction is that of the stick. False when the creature can't evade now.
    bool DoEvasion(float dx, float dy, uint32_t input);
    void StartCharging();
    void StopCharging();
    virtual bool GetUseCombatWalk();
    float GetMaxMovementSpeed(bool allowRunModifiers);
    // These multiply the present factors.
    void SetTimeFactorOverall(float factor);
    void SetTimeFactorProjectiles(float factor);

    // --- Opponents and the combat AI (combat/moves/CCreature_Opponents.cpp, CCreature_CombatAI.cpp).
    bool IsValidCombatTarget(CCreature* other);
    bool IsBossCreature() const;
    CObjectId GetClosestTarget();
    bool SameCombatArea(CCreature* other);
    bool SameCombatArea(CObjectId other);
    bool IsPointInActiveCombatAreas(Vector point);
    bool IsTargetInYawRange(CGameObject* object, bool half) const;
    // False for a creature that nobody sees, whose fight may rest for this frame.
    bool SetCombatForceAnimate(CCreature* mainTarget, CCreature* backgroundTarget);
    void DoTargettedCombatAI(CCreature* target);
    void DoBackgroundCombatAI(CCreature* target);
    void DoNonTargetAI();
    // False when the combat AI doesn't move this creature.
    bool UpdateCombatPosition(float seconds);
    void DisableCreatureCombatAI(bool off);
    void DisableCreatureCombatAIFromScripting(bool off);
    float GetCombatProbabilities(int state) const;
    void SetCombatProbabilities(const std::array<float, 6>& chances) { m_fCombatProbabilities = chances; }
    void SetCombatTemplate(uint16_t row);

    // --- Styles (combat/styles/CCreature_Styles.cpp, CCreature_StyleLevels.cpp).
    // A style is named by its row of the style list; an index is its place in m_lstStyles.
    // The number of a style that has been removed is negative.
    int GetCurrentStyle() const;
    int GetCurrentStyleIndex() const { return m_nCurrentStyleIndex; }
    uint8_t GetCurrentStyleLevel() const;
    // Never null: a creature without styles asserts, and gets an empty descriptor.
    CStyleDescriptor* GetCurrentStyleDescriptor() const;
    // Null without a current style, or when that has been removed.
    CStyleDescriptor* GetValidStyleDescriptor() const;
    bool GetHasStyle(int style) const { return GetStyleIndex(style) != -1; }
    // These two give -1 for a style that the creature doesn't have.
    int GetStyleIndex(int style) const;
    int GetStyle(int index) const;
    int GetNumValidStyles() const;
    // The style begins at level 1.
    void AddStyle(int style);
    void RemoveStyle(int style);
    void SetCurrentStyle(int style);
    // How much of the stat a switch to the style needs. `noStat` gets the crust that shows its lack.
    int GetRequirementForStyle(int style, Stat stat, int* noStat = nullptr) const;
    virtual bool CanAffordStyleSwitch(int style, bool showFeedback);
    // In a fight the switch waits for its turn among the animations. False when it is refused.
    bool StartStyleSwitch(int style, bool force, int value);
    virtual void StyleSwitchProgression(int index, int style);
    // Adds the time since the fight or the last switch began to the current style.
    void CountTimeSpentInStyle();
    bool FinishStyleSwitch(int style);
    // The row of the transformation that a switch to the style brings, or 0.
    int ResolveTransformation(int style, bool rawValue);
    void SwitchToPreviousStyle();
    void RemoveTemporaryStyle(int index);
    void DecrementTemporaryStyleDuration();
    void SetCurrentStyleLevel(uint8_t level);
    // The table is that of the followers' styles. Null loads it for the call.
    void AddStyleFrom2DA(int row, const C2DA* table);
    void RemoveNon2daStyles(int row, const C2DA* table);
    // Applies the options that `target` has bought and `style` has not.
    void ApplyStyleLevelUp(CStyleDescriptorSimple* style, const CStyleDescriptorSimple* target,
                           const C2DA* levelUpTable);
    void ApplyStyleLevelUpRow(CStyleDescriptorSimple* style, int row);
    void CheckForStyleInitialization();

    // --- Events of the body's animations (combat/moves/CCreature_CombatCallbacks.cpp).
    void RegisterCombatCallbacks();
    void DeregisterCombatCallbacks();
    // Only the one that reports animations as done.
    void DeregisterAnimationCallback();
    void RegisterSoundCallbacks();
    // Activation binds these two to every event, with the creature as the first of the two pointers.
    static void EvasionCallBack(CZypObject* model, const char* event, void* creature, void*);
    static void EyeGlowCallBack(CZypObject* model, const char* event, void* creature, void*);

    // --- Weapons and stunt models (combat/moves/CCreature_Weapons.cpp).
    // Unless forced, only a creature that fights in an active combat area draws its weapons.
    void EquipWeapons(bool force);
    static bool EnumWeapHooks(CZypPart* part);
    void LoadSharedCombatStuntmodel();
    void AttachAreaStuntModel();
    // Whether the animations of the stunt model fit this model's skeleton.
    bool IsStuntModelValid(const CExoString& name, Gob* model, bool verbose);

    // --- Damage and resistances (combat/hits/CCreature_Damage.cpp, _MoveEffects.cpp, _Wounds.cpp).
    // The damage that the creature deals, by its style. The player's also depends on the difficulty.
    int ModifyDamageHealthGiven(int damage);
    int ModifyDamageChiGiven(int damage);
    int ModifyDamageFocusGiven(int damage);
    int ModifyDamageDrunkGiven(int damage);
    int ModifyDamageEffectGiven(int damage);
    // What is left of the damage after the style's resistance, the block and the difficulty.
    float ModifyDamageTaken(Stat stat, float damage, unsigned attackerStyle, CObjectId attacker,
                            bool applyResistance, bool ignoreBlock, bool& fullyBlocked);
    // A creature that blocks the effect also plays its reaction to that.
    int GetEffectResistance(unsigned attackerStyle, int ignoreBlock, CObjectId attacker,
                            int& blocked) override;
    // For CCombatAnimation::PlayDamageAnimation. `collider` is the part of the collision tree that was hit.
    struct HitReaction {
        int animation;
        ElementKind kind;
    };
    HitReaction ResolveDamageAnimation(int damage, int collider, bool fromFront);
    // The player's move may mark the target, or finish the combo of an earlier mark. True for a finish.
    bool ResolveHarmonicCombos(CObjectId target, int move, int style);
    // For a spell without a projectile.
    void ResolveCastSpellEffects(int spell, CObjectId target, int move, int style);
    // True when the creature's cut-scene move decides what its hit does.
    bool ExecuteScriptedMoveEffect();
    // The row of the table of ways to die that the creature really takes. It is also written into the effect.
    int VerifyDyingIndex(CGameEffect& effect);
    void ClearEffect(EffectType type);
    // A row of RulesTable::BloodTextures, or 0 for the creature's own look. True when the texture was
    // replaced.
    bool ResolveTextureReplace(int row);
    // An entry of CreatureCry.
    void ResolveSound(int cry);
    void PlayHealSound();

    // --- Focus (CCreature_Focus.cpp). The times are seconds of focus mode.
    int GetFocusTimeMax() const;
    float GetFocusTimeRemaining() const;
    float GetFocusPacketsRemaining() const;
    void HealFocusToFull();

    // --- Acquisition of items (CCreature_Acquisition.cpp).
    // Gives the creature items of a row of the table of items, each kind in its own way. With `silent` the
    // player isn't told.
    void AcquireItem(int row, int count, bool silent);
    void AcquireGem(int row, int count, bool silent);
    void AcquireWeapon(int row, int count, bool silent);
    void AcquirePowerUp(int row, int count);
    void AcquireMGWeapon(int row, int count, bool silent);
    void AcquireImprovement(int row, int count, bool silent);

    // --- The aspects. None is ever null.
    CGameObject_Positional m_cPositional;
    CGameObject_Inventory m_cInventory;
    std::unique_ptr<CGameObject_AI> m_pAI;
    std::unique_ptr<CGameObject_Effects> m_pEffects;
    std::unique_ptr<CGameObject_VisualEffects> m_pVisualEffects;
    std::unique_ptr<CGameObject_SoundSource> m_pSoundSource;

    // --- Parts that the creature always has. None is ever null.
    std::unique_ptr<CAnimationController> m_cAnimationController;
    std::unique_ptr<CTargetingSystem> m_TargetingSystem;
    std::unique_ptr<CFocus> m_cFocus;
    std::unique_ptr<CTransformationList> m_cTransformationList;
    std::unique_ptr<CRandomRewards> m_cRandomRewards;
    std::unique_ptr<CCombatAnimationElement> m_cScriptedAnimation; // what a script keeps queued
    std::unique_ptr<CTriggerList> m_pTriggerList;
    std::unique_ptr<CSoundCue> m_pLoopingSoundCue;
    CPathInfo m_cPathInfo;
    CStatusList m_cStatusList;
    CDurationStatusList m_cDurationStatusList;

    // --- Parts that exist from Init to Clean.
    std::unique_ptr<CCombatAI> m_pCombatAI;
    std::unique_ptr<CKnockbackInfo> m_pKnockbackInfo;
    std::unique_ptr<CRingOutInfo> m_pRingOutInfo;
    std::vector<std::unique_ptr<CStyleDescriptor>> m_lstStyles; // a removed style keeps its entry

    // --- Parts that exist from Activate to Deactivate. A body bag has no collision tree.
    std::unique_ptr<CAnimBaseHead> m_pAnimBase;
    std::unique_ptr<CCreatureAppearance> m_pAppearance;
    std::unique_ptr<CCombatAnimation> m_pCombatAnimation;
    std::unique_ptr<CCdFighter> m_pCdFighter;
    std::unique_ptr<CSoundCue> m_pDefaultSoundCue;
    std::unique_ptr<CReplayAnimState> m_pReplayAnimState; // waits from Load for Activate

    // --- What points into the models, and is forgotten with them.
    std::vector<CZypPart*> m_lstWeaponHooks; // by their numbers
    StringCallBack* m_pCombatAnimationCallBack = nullptr;
    StringCallBack* m_pCastCallBack = nullptr;
    StringCallBack* m_pHitOnCallBack = nullptr;
    StringCallBack* m_pHitOffCallBack = nullptr;
    StringCallBack* m_pSlamCallBack = nullptr;
    StringCallBack* m_pSlamVFXCallBack = nullptr;
    StringCallBack* m_pEvasionCallBack = nullptr;
    StringCallBack* m_pEyeGlowCallBack = nullptr;
    StringCallBack* m_pDeathCallBack = nullptr;
    bool m_bCombatCallbacksRegistered = false;
    // The colours that the meshes had before a tint, in the order of the tree of parts.
    std::vector<Vector> m_pBodyModelPartIllumination;
    std::vector<Vector> m_pHeadModelPartIllumination;

    // --- Stats.
    float m_fHealth = 0;
    float m_fChi = 0;
    float m_fDrunk = 0;
    int32_t m_nMinimumHealth = 0;
    int32_t m_nAlignment = NeutralAlignment; // 0 to 255
    int32_t m_nCharm = 0;
    int32_t m_nIntimidate = 0;
    int32_t m_nIntuition = 0;
    bool m_bHealthBaseOverride = false;
    uint32_t m_nHealthBaseOverride = 0;
    bool m_bChiBaseOverride = false;
    uint32_t m_nChiBaseOverride = 0;
    bool m_bFocusBaseOverride = false;
    uint32_t m_nFocusBaseOverride = 0;
    bool m_bDrunkBaseOverride = false;
    uint32_t m_nDrunkBaseOverride = 0;
    // Fractions of a point that healing has gathered, and that it will cost.
    float m_fHealAccumHealth = 0;
    float m_fHealAccumChi = 0;

    // --- Looks.
    int32_t m_nAppearance = -1; // -1: the template's
    int32_t m_nHeadType = -1;   // -1: the template's
    int32_t m_nAppearanceBeforeTransform = 0;
    int32_t m_nMaterialOverride = 0; // a row of RulesTable::OverrideMaterials
    int32_t m_nOverrideBody = 0;     // 0 to 5
    int32_t m_nOverrideHead = 0;
    bool m_bAlwaysPacking = false; // weapons stay attached outside fights
    float m_fPersonalSpace = UsualPersonalSpace;
    float m_fSize = 1;
    float m_fDestAlpha = 1;            // what the models fade to and rest at
    float m_fIlluminationDuration = 0; // seconds of tint left
    Vector m_vIllumination{};
    ECreatureEmotions m_nEmotion = ECreatureEmotions::Normal;
    int32_t m_nEmotionValue = 0;
    uint64_t m_nEmotionTime = 0; // when a delayed emotion is due, in microseconds of world time
    float m_fHeadArcV = 0;       // in degrees
    float m_fHeadArcH = 0;
    bool m_bHeadTrack = false;
    CExoString m_sHeadTrackPart;
    CObjectId m_oidLookAtTarget;

    // --- Animation and facing.
    uint32_t m_nExtraAnimModFlags = 0;
    uint32_t m_nAnimGroupsBlockedToggle = 0;
    float m_fTimeSinceLocomotion = NeverRan;  // seconds since the creature last ran
    float m_fLocomotionTime = 0;              // for how long it has run
    int32_t m_nPauseType = UsualPauseType;    // a row of RulesTable::PauseTypes
    float m_fSpeed = 0;
    float m_fStrafe = 0;
    float m_fSpeedRatio = 0; // the speed over that at which the gait plays at its own pace
    float m_fWalkSpeed = 0;  // along a path
    float m_fTimeFactor = 1;
    float m_fScriptedSpeed = 1; // the part of the time factor that scripts have given to this creature alone
    // What its own scripts have done to that. A save keeps nothing else, because others may do theirs again after a
    // load: the script of slow ground runs again for whoever stands on it.
    float m_fOwnScriptedSpeed = 1;
    bool m_bEnableOrientationChanges = true; // false also refuses animations
    Vector m_vDesiredOrientation{};
    Vector m_vTurnStep{}; // the facing after the next step of a turn
    AnimationId m_nTurnAnimation = AnimationId::None;
    float m_fTurnLimit = 60;
    AnimationId m_nResumeAnimation = AnimationId::None; // what a turn interrupted in a cut-scene
    AnimationId m_nActivateAnimation = AnimationId::None;
    AnimationId m_nDeactivateAnimation = AnimationId::None;
    float m_fDeactivateTimer = 0;
    Vector m_vLastPosition{}; // at the end of the last update
    int32_t m_nScriptedAnimationFrames = 0; // Below 0 it repeats without end.

    // --- Chi in a fight.
    ChiMode m_nChiMode = ChiMode::Charging;
    float m_fChargedChi = 0;
    int32_t m_nChargeFrames = 0;
    int32_t m_nChargeGlowCounter = 1;
    uint64_t m_nChargeTime = 0;

    // --- Styles.
    mutable int32_t m_nCurrentStyleIndex = -1; // into m_lstStyles; asking for the current style makes -1 a 0
    int32_t m_nPreviousStyle = NoStyle;
    int32_t m_nPendingStyle = 0; // while Status::StyleSwitchPending holds
    int32_t m_nTemporaryStyleUses = 0;
    bool m_bTemporaryStyle = false;
    int32_t m_nStyleSwitchValue = 0;
    bool m_bStyleImageLoaded = false;

    // --- Fights.
    int32_t m_nCombatState = 0;      // 1 in combat mode
    uint64_t m_nCombatStartTime = 0; // in microseconds of world time
    uint16_t m_nAggressiveness = 0;  // 0 to 9
    uint16_t m_nCombatTeam = 0;
    uint16_t m_nRecoveryTime = 0;
    uint16_t m_nFavoredMove = 0;
    uint16_t m_nCombatTemplate = 0;
    std::array<float, 6> m_fCombatProbabilities = UsualCombatProbabilities;
    bool m_bUseDefaultStyleAI = false;
    bool m_bDisableCombatAIEngine = false; // by the game
    bool m_bDisableCombatAI = false;       // by a script
    int16_t m_nRecoveryFramesLeft = 0;
    uint32_t m_nBlockFramesLeft = 0;
    uint32_t m_nHealFramesLeft = 0;
    uint32_t m_nIdleFramesLeft = 0;
    uint16_t m_nBlockAnimation = 0;
    int32_t m_nCutsceneMove = NoCutsceneMove;
    bool m_bCutsceneMove = false;        // it still walks to the place of its cut-scene move
    int32_t m_nHarmonicStyle = NoStyle;  // of the last hit that began a harmonic combo
    int32_t m_nLastDamagerStyle = NoStyle;
    int32_t m_nNeutralBehavior = 0; // a row of RulesTable::NeutralBehaviours
    bool m_bResistanceOverride = false;
    bool m_bUseDefaultDeath = true;
    int32_t m_nCastCrust = -1;
    uint64_t m_nLastHealSoundTime = 0; // in seconds of world time
    int32_t m_nAttackSoundCountdown = 0;
    bool m_bObtainPowerUp = false;
    bool m_bPowerUpWanted = false;
    int32_t m_nPowerUpWaitFrames = 0;

    // --- What scripts ask about the last event.
    int32_t m_nAcquiredItem = 0;
    CObjectId m_oidBlockingObject;
    CObjectId m_oidLastAttacker;    // whose blow has hit it, even a friend's
    Vector m_vLastImpactPosition{}; // of the last hit that ran a script on it
    int32_t m_nVoiceOverRetries = 0;

    // --- Roles, markers and timers.
    enum class SelectionMarker : int32_t { None = -1, Selected = 0, SelectedPlotGiver = 1, InReach = 2 };

    bool m_bPlotGiver = false;
    bool m_bTravelGiver = false;
    bool m_bHilited = false;
    uint32_t m_nSelectionMarker = CStatus::NoFloaty;
    SelectionMarker m_nSelectionMarkerKind = SelectionMarker::None;
    CrustId m_pPlotGiverCrust;
    CrustId m_pTravelGiverCrust;
    bool m_bHealCrustShown = false;
    bool m_bChiGlowShown = false;
    bool m_bIsHenchman = false;
    HenchmanActivation m_nHenchmanActivation = HenchmanActivation::None;
    bool m_bFadeInOnActivate = false;
    bool m_bFadingToDestAlpha = false;
    bool m_bDeathFade = false;
    uint32_t m_nDeathFadeStartMs = 0; // of world time, cut to 32 bits
    uint32_t m_nDeathFadeEndMs = 0;
    bool m_bFirstUpdate = true;
    bool m_bCombatAreaCheckPending = true;
    bool m_bHexGrid = true; // false lets a cut-scene walk it over blocked cells

private:
    // Asserts, and gives null, when there is no template.
    CResCreature* Template(const char* asker) const;

    // Deletes the models, the appearance and the collision tree, and forgets all that points into them.
    void DeleteModels();
    // The steps that activation and transformation share.
    void BuildAppearance();
    void TintModels();
    void AttachToArea();
    void ReadWeaponHooks();
    void ReadHeadAndSpace();
    void RegisterAnimationCallbacks();

    // Steps of the update.
    void UpdateFight();
    void ChargeChi();
    void UpdateCombatCrusts();
    void FollowModelsFacing();
    void ShowSelectionMarker(SelectionMarker marker);

    void OnScriptEvent(const CScriptEvent& event, CObjectId caller) override;
    void SpawnBodyBag(const CResRef& model);
};
