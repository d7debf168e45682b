#pragma once

// The hero: the one creature that the player steers. He adds to a creature his experience and money, gems and
// journal, followers, the cameras that follow him, and what the screens show of him.
//
// The campaign owns him and carries him from area to area in its save. Activate(waypoint) puts him into the
// active area once its objects exist, and Deactivate takes him out. Each topic below has a source file of its
// own.

#include "game/cameras/CameraType.h"
#include "game/combat/CCombatLog.h"
#include "game/creatures/CCreature.h"
#include "game/player/CFeedbackAccumulator.h"
#include "game/player/CHenchmanInfo.h"
#include "game/player/CPlayerStats.h"
#include "game/player/CStyleMapping.h"
#include "game/player/gems/CAmulet.h"

#include <deque>
#include <span>

class CCamTransitionManager;
class CCameraParameters;
class CJournal;
class CPlayerControl;
class CSoundCue;
class SavedFields;
struct CActionTrigger;

// Written by the queue of actions, and read when the stick moves.
enum class ScriptedMove : uint8_t {
    None = 0,
    Running = 1, // the action by which the stick drives him is running
    Cleared = 2, // it was taken away, and he stands until the stick is let go
};

class CPlayerCreature : public CCreature {
public:
    static constexpr int HenchmanCount = 13;
    static constexpr uint8_t NoHenchman = 255;
    static constexpr int SpecialWeaponCount = 10;
    static constexpr uint32_t NoMarker = 0xFFFFFFFF;
    static constexpr int AnySchool = -1;
    static constexpr const char* HenchmanStoreTag = "j00h_henchstorea";

    // --- The object (CPlayerCreature.cpp).

    CPlayerCreature();
    ~CPlayerCreature() override;

    void Init() override;
    void Clean() override;
    CPlayerCreature* AsCPlayerCreature() override { return this; }

    CExoLocString GetFullName() const override { return m_sFullName; }
    int GetGender() const override { return m_nGender; }
    CExoString GetSoundSet() const override { return m_sSoundSet; }
    uint32_t GetHealthBase() const override { return m_nHealthBase; }
    uint32_t GetChiBase() const override { return m_nChiBase; }
    void SetHealthBase(uint32_t value) override;
    void SetChiBase(uint32_t value) override;
    void SetDrunkBase(uint32_t value) override {
        m_nDrunkBase = value;
        CCreature::SetDrunkBase(value);
    }
    int GetCharm() const override;
    int GetIntimidate() const override;
    int GetIntuition() const override;

    // -1 for a style that he doesn't know.
    int GetStyleIndexOfStyleID(uint32_t styleId) const;
    // Fills the places with the minigame's weapons that he holds, the rest with -1, and gives their number.
    // Without any, the first place has the weapon that every ship has.
    int GetUnlockedSpecialWeapons(std::span<int, SpecialWeaponCount> weapons);
    // 0, or no name, for an alignment that the table of alignments doesn't cover.
    static int GetAlignmentIdleEffect(int alignment);
    static int GetAlignmentAnimation(int alignment);
    static CResRef GetAlignmentGuiRoom(int alignment);

    // --- His place in the area, and the cameras (CPlayerCreature_Placing.cpp).

    using CCreature::Activate;
    // An empty or unknown tag leaves him where he was loaded.
    void Activate(const CExoString& waypointTag);
    int Deactivate(int argument) override;
    void Transform(int appearance, int headType) override;

    // During a cut-scene only the cut-scene's camera can be asked for.
    void SetCameraBehavior(CameraType type, const CCameraParameters* parameters = nullptr);
    // False, and nothing happens, unless the combat camera is the current one.
    bool SetCombatCameraBehavior(CombatCameraBehavior behavior);
    void RestoreDefRoomCameraBehavior();

    bool ShouldPreventJitter() const { return m_bPreventJitter; }
    Vector GetJitterPreviousMovement() const { return m_vJitterMovement; }
    Vector GetJitterPreviousDesiredMovement() const { return m_vJitterDesiredMovement; }
    int GetJitterFrameCount() const { return m_nJitterFrames; }
    void ClearJittering() { m_bPreventJitter = false; }
    void SetJittering(const Vector& movement, const Vector& desired, int frames);
    // Once a frame, from the control. The longer he is stuck, the further off a free place is sought.
    void SetStuckThisFrame(bool stuck);

    // --- Saves (CPlayerCreature_Saving.cpp).

    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;
    void LoadHenchmanData(const SavedFields& henchmen);
    void SaveHenchmanData(SavedFields henchmen) const;
    static bool LoadHenchmanStore(SavedFields store);
    static bool SaveHenchmanStore(SavedFields store);

    // --- The frame (CPlayerCreature_Update.cpp).

    void Update() override;
    void ControlPlayerAlpha();
    void DoIdleEffect(AnimationId currentAnimation);
    void ResetPhysicalStates();

    // --- The nearest thing that he could use (CPlayerCreature_Selection.cpp).

    void DoPassiveSelection();
    void ClearPassiveSelection(bool showPanel);
    CObjectId GetSelectedObjectId() const { return m_oidSelected; }
    void OnExploreButtonAction();

    // --- What he is told (CPlayerCreature_Feedback.cpp).

    void UpdateHeartbeatFeedback();
    void StopHeartbeatFeedback();
    bool HasPendingRewards() const;
    void DisplayRewards();
    void FeedbackLostItem(uint16_t itemId, uint8_t count = 1);

    // --- Input outside fights (CPlayerCreature_Input.cpp).

    // The records are those of ExplorationAction.
    void HandleInputEvent(CActionTrigger* records);
    // As for the player's control, `forward` is negative when he is to go forwards.
    void MovePlayer(float forward, float side, const CActionTrigger* records, bool resetCamera);

    // --- Fights (CPlayerCreature_Combat.cpp). The questions are about the active combat areas around him.

    void SetCombatState(int inCombat) override;
    void SetTargetLock(bool on);
    void ClearStyleTypeDamage();
    bool GetUseCombatWalk() override;
    float GetCombatForwardRunOverrideFactor();
    bool CanAffordStyleSwitch(int style, bool showFeedback) override;
    void StyleSwitchProgression(int index, int style) override;

    void OverrideAllCombatAreas();
    // A creature that is in two of the areas counts twice.
    int GetNumberOfHostilesInCombatArea();
    bool IsInCombatOverrideArea();
    // The last foe is falling, and the camera waits for his closing stance.
    bool IsCombatEnding() const;
    bool ShouldPlayCombatEndTransition();
    void StartCombatCameraTransition();
    void EndCombatCameraTransition();
    // The seconds until the last of the dying has fallen, or -1 when nobody is dying.
    float GetMaxDyingAnimLength();
    void PlayReadyToPauseAnimation();
    static void DeactivateProjectiles();

    // --- Experience and money (CPlayerCreature_Experience.cpp).

    void AddCurrentExperience(uint32_t amount, CombatLogRow logKind);
    void SetCurrentExperience(uint32_t experience);
    bool IsLevelUpPending() const;
    void CheckLevelUp();
    bool AdvanceLevelIfPossible();
    // Tells of a new level, and has the menu open at his record.
    void ShowLevelUpNotice();
    int GetStatBase(Stat stat) const override;
    void ModifyStatBase(Stat stat, int delta, bool alsoCurrent) override;
    // The style of that school in which he has spent the most time. Null when he has spent none in any.
    CStyleDescriptor* GetMostPopularStyleDescriptor(int school);

    uint32_t GetMoney() const { return m_nMoney; }
    void SetMoney(uint32_t value, bool feedback);
    // Both stop at the ends of the range.
    void AddMoney(uint32_t amount, bool feedback);
    void SubtractMoney(uint32_t amount);

    // --- His loose gems (CPlayerCreature_Gems.cpp). A gem's id is its row in the table of gems.

    int CountGemsOfType(int gemId) const;
    // -1, null, -1 and 0 when he has no such gem.
    int GetGemIdFromItemId(int itemId) const;
    CGem* GetGemFromRepository(int gemId) const;
    int GetIndexOfFirstGemFromRepository(int gemId) const;
    int GetGemAlignmentStrRef(int gemId) const;
    // Null for an index outside the list.
    std::unique_ptr<CGem> RemoveGemFromRepository(int index);
    void SortGemRepositoryByPrice();
    bool IsGemRepositorySortedByPrice() const;
    bool CanEquipGem(int gemId) const;
    bool MoveGemFromInventoryToAmulet(int index, int slot);
    // A gem that is used up is deleted instead.
    bool MoveGemFromAmuletToInventory(int slot);

    // --- Followers (CPlayerCreature_Henchmen.cpp). For a slot or a form that there isn't, a setter does
    // nothing and a getter gives 0, null or no name; levels and combat modes give -1.

    void InitHenchmen();
    CHenchmanInfo* GetHenchmanInfo(int slot);
    const CHenchmanInfo* GetHenchmanInfo(int slot) const;
    static CExoString GetHenchmanBaseResref(int slot);
    static CExoString GetHenchmanResref(int slot);
    CCreature* GetHenchmanObject(int slot) const;
    // Both give -1 for one that is no follower.
    static int GetHenchmanIndex(CCreature* creature);
    static int GetHenchmanIndex(const CExoString& name);
    int GetHenchmanAvailable(int slot, int form) const;
    int GetHenchmanState(int slot, int form) const;
    void SetHenchmanState(int slot, int form, int row);
    int GetHenchmanLevel(int slot) const;
    void SetHenchmanLevel(int slot, int level, bool applyAdvance);
    void LoadHenchmanLevelData(int slot, CCreature* follower, bool applyAdvance);
    void SetHenchmanLockStrRef(int slot, uint32_t text);
    void SetHenchmanPortraitType(int slot, int type);
    CResRef GetHenchmanPortrait(int slot, int form) const;
    uint32_t GetHenchmanDecription(int slot) const;
    CExoString GetHenchmanQuote(int slot, int form) const;
    void LockCurrentHenchman(bool lock) { m_bHenchmanLock = lock; }
    bool IsCurrentlySelectedHenchman(const CCreature* creature) const;
    CObjectId GetCurrentHenchmenObjectId() const;
    bool PlaySoundSetOnHenchman(int entry);
    static bool AcquireHenchmanStore();

    // --- Bringing followers into the world (CPlayerCreature_HenchmanSpawning.cpp).

    // With a reference, the follower appears near that object instead of at the place given. `force` passes
    // over the lock on the choice of followers.
    bool ActivateHenchman(int slot, int form, Vector position, Vector orientation, bool snapToCamera,
                          CObjectId reference, bool noEffect, bool force);
    bool DeactivateHenchman(int slot);
    void DeactivateAllHenchmen();
    // NoHenchman sends the present follower away, to the waypoint if there is one.
    void SetCurrentlySelectedHenchman(uint8_t slot, uint8_t form, CObjectId waypoint, CObjectId reference,
                                      bool deactivateOld);
    // Replaces one follower by another where it stands. Neither may be the selected one.
    void TransformHenchman(int from, int to);
    void SetHenchmanLocationOnConversation(CObjectId speaker);

    // --- Followers in fights (CPlayerCreature_HenchmanCombat.cpp).

    int GetHenchmanCombatMode(int slot) const;
    int GetHenchmanCombatModeType(int slot) const;
    bool IsValidCombatMode(int slot, int mode) const;
    // Some followers fight in another form, which has a slot of its own. For the others this is the given slot.
    int GetHenchmanCombatForm(int slot) const;
    void SetHenchmanCombatMode(int slot, int mode);
    void ActivateHenchmenCombatMode(int slot);
    void CleanHenchmenCombatMode(int slot, bool playTransition);
    static void PlayHenchmanSupportTransitionAnimation(bool entering, CCreature* follower);
    void SetHenchmanFollowPlayer(int slot, bool follow);
    bool GetHenchmanFollowPlayer(int slot) const;
    // True when the follower was revived or healed.
    bool HandleHenchmanResurrection(CCreature* follower);
    void RestoreHenchmanStats(int slot);

    // --- The trail that the follower walks (CPlayerCreature_Following.cpp).

    void UpdateBreadcrumbs();
    void RemoveBreadcrumbs() { m_lstBreadcrumbs.clear(); }
    void UpdateHenchman();

    // --- Who he is.
    CExoLocString m_sFullName;
    uint8_t m_nGender = 0;
    uint8_t m_nClass = 0;
    uint8_t m_nSkinColor = 0;
    uint8_t m_nHairColor = 0;
    uint8_t m_nTattoo1Color = 0;
    uint8_t m_nTattoo2Color = 0;
    CExoString m_sSoundSet;
    int32_t m_nBaseAppearance = 0; // the one that he returns to after a fight
    bool m_bPolymorphed = false;   // he plays somebody else, and gains no levels

    // --- What he has gained.
    uint32_t m_nExperience = 0;
    uint8_t m_nLevel = 0;
    uint32_t m_nBody = 0; // each of the three attributes counts as at least 1
    uint32_t m_nMind = 0;
    uint32_t m_nSpirit = 0;
    uint32_t m_nUnassignedPoints = 0;
    uint32_t m_nHealthBase = 0;
    uint32_t m_nChiBase = 0;
    uint32_t m_nDrunkBase = 0;
    uint32_t m_nMoney = 0;
    CStyleMapping m_cStyleMapping;
    std::vector<std::unique_ptr<CGem>> m_lstGems;
    CAmulet m_cAmulet;
    std::vector<int32_t> m_lstRecipes;
    std::unique_ptr<CJournal> m_pJournal;
    CPlayerStats m_cPlayerStats;

    // --- Changes of area, and retries of a fight.
    CExoString m_sPendingArea;
    CExoString m_sPendingWaypoint;
    CExoString m_sAreaFromTag;
    bool m_bCombatRetryPending = false; // the next save puts him just outside the fight
    Vector m_vCombatRetryPosition{};
    Vector m_vCombatRetryOrientation{};

    // --- Steering.
    std::unique_ptr<CPlayerControl> m_pPlayerControl; // the application makes it
    ScriptedMove m_nScriptedMove = ScriptedMove::None;
    bool m_bWalkToggle = false;
    float m_fStickX = 0;
    float m_fStickY = 0;
    float m_fPreviousStickX = 0;
    float m_fPreviousStickY = 0;

    // --- Cameras.
    std::unique_ptr<CCamTransitionManager> m_pCamTransitionManager; // while he is in an area
    bool m_bCameraTransitionPending = false;
    bool m_bLookToggle = false; // he has chosen the first-person view
    bool m_bLookWanted = false; // that view is to be shown now
    bool m_bDepthOfField = false;

    // --- Fights.
    bool m_bTargetLock = true;
    uint32_t m_nTargetMarker = NoMarker; // the floating element over his target
    int32_t m_nStyleTypeDamageType = -1; // a follower's aid multiplies the damage of this school
    float m_fStyleTypeDamageFactor = -1;
    bool m_bReadyToPausePlayed = false;
    bool m_bIgnoreCombatEndTransition = false;

    // --- Selection.
    CObjectId m_oidSelected;
    int32_t m_nSelectionCycleIndex = 0; // how far he has gone on from the nearest one
    bool m_bCyclePending = false;       // since he has asked for the next or the previous

    // --- What the screens have yet to show.
    CFeedbackAccumulator m_cExperienceFloater;
    int32_t m_nRewardExperience = 0;
    int32_t m_nRewardSilver = 0;
    std::vector<uint16_t> m_lstRewardItems;
    std::vector<uint16_t> m_lstLostItems;
    std::vector<uint32_t> m_lstRewardStyles;

    // --- Followers.
    std::array<CHenchmanInfo, HenchmanCount> m_aHenchmen;
    uint8_t m_nSelectedHenchman = NoHenchman;
    bool m_bHenchmanLock = false;
    uint8_t m_nReturnHenchman = NoHenchman; // the one whose combat form is standing in for it
    uint8_t m_nReturnSubtype = 0;
    uint64_t m_nHenchmanCombatStartTime = 0; // in microseconds of the world timer
    std::deque<Vector> m_lstBreadcrumbs;     // oldest first
    uint64_t m_nLastBreadcrumbFrame = 0;
    uint64_t m_nLastHenchmanStepFrame = 0;

private:
    static constexpr int NoIdleEffect = -1;
    static constexpr int NoRumble = -1;
    static constexpr float IdleEffectDelay = 15; // in seconds

    void MoveIdToArea(uint32_t area);
    float GetUnstickRange();
    void ResetIdleEffect();
    static void ShowHenchmanPanel(uint8_t slot, uint8_t form);
    // Warns of a creature that an area's file has placed.
    static bool MayBeHenchman(CObjectId id);
    CCreature* FindOrMakeHenchman(int slot);
    // Takes a follower out of the world at once, and lets another fade in where it stood. When the other
    // can't appear the first comes back, and the result is null.
    CCreature* ReplaceHenchman(int from, int to, int form);
    void TakeCombatForm();
    void LeaveCombatForm();
    // Resurrects the follower if it is dead, and fills its stats.
    void ReviveHenchman(int slot);
    void StopHeartbeatRumble();

    int32_t m_nIdleEffect = NoIdleEffect;
    AnimationId m_nLastIdleAnimation = AnimationId::Pause;
    float m_fIdleEffectTimer = IdleEffectDelay;
    bool m_bSelectsThisFrame = true; // the selection runs in every second frame

    Vector m_vJitterMovement{};
    Vector m_vJitterDesiredMovement{};
    int32_t m_nJitterFrames = 0;
    bool m_bPreventJitter = false;
    int32_t m_nStuckFrames = 0;
    bool m_bLongStuck = false;

    std::unique_ptr<CSoundCue> m_pHeartbeatCue;
    int32_t m_nHeartbeatRumble = NoRumble;
};

// Set from the hero's closing stance at the end of a fight until the next fight begins.
inline bool g_EndingCombat = false;
