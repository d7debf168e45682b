#pragma once

// The running game: the player, the active area, the camera, and what the story remembers from one area to
// the next. Only the active area exists as objects; the others are files in the working folder.
//
// The application makes a campaign in a reboot and deletes it in the next, and every area change is such a
// reboot: what isn't saved doesn't outlast it. There is none in the front end, so what the menus need is
// static. A minigame that was started from the menu has a campaign without a player or an area.

#include "core/base/CExoLocString.h"
#include "core/math/Quaternion.h"
#include "core/resources/CResRef.h"
#include "game/campaign/saves/SaveStore.h"
#include "game/commands/CScriptVarTable.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <optional>
#include <vector>

class CArea;
class CCreature;
class CCutsceneCamera;
class CCutsceneStuntModelManager;
class CGameEffect;
class CGameObject;
class CMiniGame;
class CPlayerCreature;
class CRebootInfoMiniGame;
class CRebootInfoNewGame;
class CTutorial;
class CZypCamera;
class CZypObject;
class CZypScene;
class SavedFields;
struct SceneValues;

enum class SaveType {
    Named = 0,
    PlotPoint = 1, // "PP_" is put before the name
    Automatic = 2, // chooses its own name
    // These two write only the working folder.
    CombatRetry = 3,
    WorkingFolder = 4,
};

// A master save gives its hero to a new game: first the save is read, and then the new game over it.
enum class MasterLoadMode { None = 0, ReadingMaster = 1, ReadingNewGame = 2 };

struct CConversationHistoryElement {
    CExoLocString m_sSpeaker;
    CExoLocString m_sText;
    CResRef m_cSound;
};

struct PlotPointRequest {
    CExoLocString m_sName;
    CResRef m_cResource;
};

// Where the player is to go.
struct AreaDestination {
    CExoString m_sArea;
    CExoString m_sWaypoint;
};

class CCampaign {
public:
    static constexpr int None = -1;
    // For the yaw and the tolerance of a cut-scene that leaves the camera where it is.
    static constexpr float AnyAngle = -1;

    CCampaign();
    ~CCampaign();
    CCampaign(const CCampaign&) = delete;
    CCampaign& operator=(const CCampaign&) = delete;

    CPlayerCreature* GetPlayerCreature() const { return m_pPlayer.get(); }
    CArea* GetActiveArea() const;
    CZypCamera* GetCamera() const { return m_pCamera.get(); }
    CZypScene* GetScene() const { return m_pScene.get(); }
    CMiniGame* GetMiniGame() const { return m_pMiniGame.get(); }
    // Not one that was started from the menu. Hero and area wait in the working folder.
    bool IsInFlightOfStory() const;
    CTutorial& GetTutorial() const { return *m_pTutorial; }

    void Update();
    void UpdateCamera();

    // --- Areas. An area's number never changes within one game. Tags ignore case.

    // -1 for an area that isn't known.
    int GetAreaNumberByTag(const CExoString& tag) const;
    // Of the active area, or -1.
    int GetActiveAreaNumber() const { return m_nActiveArea; }
    // 0 for an area that isn't known, and 0xFFFF for an empty tag.
    uint16_t GetAreaStateByTag(const CExoString& tag) const;
    void SetAreaStateByTag(const CExoString& tag, uint16_t state);
    int GetHintsUsedByTag(const CExoString& tag) const;
    void SetHintsUsedByTag(const CExoString& tag, int count);

    // For the end of the frame. Ignored without a player, and for one who is dying or dead.
    void SetPendingNewArea(const CExoString& area, const CExoString& waypoint);
    std::optional<AreaDestination> TakePendingNewArea();
    bool IsNewAreaPending() const { return m_pendingArea.has_value(); }
    // Saves the game into the working folder, so that loading it brings the player there.
    SaveResult SaveForJourney(const AreaDestination& destination);
    // Takes the player out of the area and frees that. The campaign is only good for deleting afterwards.
    void DeactivateCurrentArea();

    // --- Objects of the active area.

    void AddObjectToTagLookup(const CExoString& tag, CObjectId id, unsigned grow = 0);
    void RemoveObjectFromTagLookup(CObjectId id);
    // The n-th object with the tag, counted from 0, or the invalid id. Deleted objects don't count.
    CObjectId FindObjectInTagLookup(const CExoString& tag, unsigned n = 0, ObjectType type = {}) const;
    // Counts through all static and dynamic slots, also those of deleted creatures. Null past the last.
    CCreature* GetTotalCreature(int index) const;

    // --- Saving and loading.

    // A failure leaves the old save as it was. The caller tells the player.
    SaveResult Save(const CExoString& name, SaveType type);
    SaveResult SaveMorvMaster();
    // False in a state that can't be loaded again, such as a cut-scene, a fight or the player's death.
    bool IsSavingAllowed() const;
    // Checks a save, and with `unpack` makes it the working folder. A request to load unpacks by itself.
    static SaveResult CopyToInProgress(const CExoString& name, bool unpack);
    // Null keeps the remembered save while it exists, and else takes the newest.
    static void SetMostRecentSavegame(const char* name);
    // Empty when there is no save.
    static const CExoString& GetMostRecentSavegame();
    // The screens read a save's picture from its file.
    static void GetSavedGameImage(int, int) {}
    // Plays the movie that waits for the next load. No other is then left to play, so this gives -1.
    static int GetLoadMovieID();

    // In microseconds.
    uint64_t GetPlayedTime() const;
    void GetFormattedPlayedTime(int* hours, int* minutes, int* seconds) const;
    void OnDifficultyChange(uint32_t difficulty);

    // For the reboot, on a new campaign. After false the campaign is only good for deleting.
    bool LoadWorkingFolder();
    // Takes only the hero from the working folder. A new game that follows keeps him.
    bool LoadMasterCharacter();
    bool LoadNewGame(const CRebootInfoNewGame& request);
    // Whether the files in this folder are those of a game that can be loaded.
    static bool IsLoadable(const CExoString& folder);

    // Turns the player into the follower of a slot, or back with -1.
    void PolymorphPlayerToHenchman(int slot);

    // --- Cut-scenes. They nest: each start needs its end.

    bool IsInCutscene() const { return m_nCutsceneCount > 0; }
    // A conversation asks for `bands`. A quiet cut-scene shows no bands and leaves the player's input alone.
    // The camera is turned to the yaw, in degrees, unless it is within half the tolerance of it.
    void StartCutscene(CObjectId owner, bool bands, bool fromScript, float yaw = AnyAngle,
                       float tolerance = AnyAngle, bool quiet = false);
    // Without `snapBack` the camera glides back.
    void EndCutscene(bool bands, bool fromScript, bool snapBack);
    // Null when the cut-scene has no owner, or that is gone.
    CGameObject* GetCutsceneObject() const;
    CCutsceneCamera* GetCutsceneCameraBehavior() const;
    // Null before the first cut-scene.
    CCutsceneStuntModelManager* GetStuntModelManager() const { return m_pStuntModels.get(); }
    int GetDialogShotConstraintMinLength() const;

    void CutscenePauseConversation();
    void CutsceneWaitOnSoundReady(bool wait);
    void CutsceneEnableAllTriggers(bool enable);
    void CutsceneCameraAnimation(const CExoString& model, const CExoString& animation, float viewAngle,
                                 bool loop, bool wait);
    void CutsceneStuntModelAnimation(CObjectId owner, const CExoString& model, const CExoString& animation,
                                     bool loop, bool atOrigin, bool holdConversation, float height);
    void CutscenePropLoad(const CResRef& model, const CExoString& tag);
    void CutscenePropUnload(const CExoString& tag);
    void CutscenePropAttach(const CExoString& prop, const CExoString& target, const CExoString& node);
    void CutscenePropDetach(const CExoString& tag);
    void CutscenePropSetPosition(const CExoString& tag, const Vector& position);
    void CutscenePropSetOrientation(const CExoString& tag, const Quaternion& orientation);
    void CutscenePropPlayAnimation(const CExoString& tag, const CExoString& animation, bool loop);
    // Runs the script that skips the present sequence.
    void RunRegisteredScript();

    // --- Conversations.

    void AddConversationString(const CExoLocString& speaker, const CExoLocString& text, const CResRef& sound);
    // The last hundred lines, the oldest first.
    const std::vector<CConversationHistoryElement>& GetConversationHistory() const { return m_history; }
    void StopLastConversationVO(int fadeMilliseconds = 0);

    // --- Effects.

    // From a row of the table of effects. Null for row 0 or less.
    static std::unique_ptr<CGameEffect> Create2DAEffect(int row, int value = 0);
    // Null when the style's move has no effect.
    static std::unique_ptr<CGameEffect> Create2DAEffectByAnimation(int move, int style);
    float GetViewAngleBeforeCutscene() const;
    void StoreFXStates();
    void RestoreFXStates(float seconds, int blendType);
    // The death panel opens a little later.
    void StartPlayerIsDeadTimer();

    // --- The minigame. Weapons are rows of their table, or -1.

    // From the menu the number is a level, and else a group of levels. Does nothing during a fight.
    static void ActivateMiniGame(unsigned group, const CExoString& returnArea,
                                 const CExoString& returnWaypoint, bool twoPlayers, int gamepad,
                                 bool fromMenu, int special1 = None, int special2 = None,
                                 int special3 = None);
    static void ActivateMiniGame(int level, bool highScore, int special1, int special2, int special3);
    // With the player's special weapons. A player who has more than a ship carries chooses first.
    static void StartStoryMiniGame(int group, const CExoString& returnArea, const CExoString& returnWaypoint);
    bool LaunchMiniGame(const CRebootInfoMiniGame& request);
    void DeactivateMiniGame();
    void DeleteMiniGame();

    // --- State that others read and write.

    CScriptVarTable m_varTable;
    int m_nChapter = 1;
    int m_nHintNum = 0;
    int m_nHintOverride = None;
    int m_nDeathHintOverride = None;
    int m_nInGameTab = 0;
    int m_nStyleShoutOverride = 0;
    bool m_bCountYPound = true; // the hint against pounding the focus button may still be shown
    bool m_bBlockRewards = false;
    uint32_t m_nDialogShotConstraint = 0;
    CResRef m_cRegisteredScript;
    int m_nAreaTransitionMovie = None; // a row of "loadmovie", for the next area change
    // Taken at the end of the frame.
    std::optional<PlotPointRequest> m_plotPointRequest;
    bool m_bAutoSaveRequest = false;
    // Made as soon as the game can be saved. A fight or a journey only puts it off.
    std::optional<PlotPointRequest> m_waitingPlotPoint;

    // --- State that others only read.

    MasterLoadMode m_eMasterLoadMode = MasterLoadMode::None;
    bool m_bLoadedFromAreaTransition = false;
    bool m_bRunningRegisteredScript = false;
    uint32_t m_nMinDifficulty;
    int m_nCutsceneCount = 0;
    int m_nScriptCutsceneCount = 0;
    int m_nLetterboxCount = 0;
    CObjectId m_oidCutsceneObject;

private:
    struct KnownArea {
        CExoString tag;
        uint16_t state = 0;
        int32_t hintsUsed = 0;
    };
    struct TaggedObject {
        CExoString tag;
        CObjectId id;
    };
    struct Cutscene;

    int AddArea(const CExoString& tag);
    void AddWorldMapAreas();
    bool EnterArea(const AreaDestination& place, SavedFields player, const CRebootInfoNewGame* hero);
    bool LoadPlayer(SavedFields fields);
    void SetActiveArea(const CExoString& waypoint);

    SaveResult SaveWorkingFolder();
    void WriteState(SavedFields top) const;
    void ReadState(SavedFields top);
    void ImportPlayer(SavedFields character);

    void BeginCutsceneMode();
    void EndCutsceneMode(bool snapBack);
    void EndAllCutscenes();
    void UnloadAnimatedCamera();
    void UpdateCutscene();

    std::unique_ptr<CZypScene> m_pScene;
    std::unique_ptr<CZypCamera> m_pCamera;
    std::unique_ptr<CPlayerCreature> m_pPlayer;
    std::unique_ptr<CCutsceneStuntModelManager> m_pStuntModels;
    std::unique_ptr<CTutorial> m_pTutorial;
    std::unique_ptr<Cutscene> m_pCutscene;
    std::unique_ptr<SceneValues> m_pFXStates;
    std::unique_ptr<CMiniGame> m_pMiniGame;

    std::vector<KnownArea> m_areas;
    int m_nActiveArea = None;
    std::vector<TaggedObject> m_tags; // by tag, and in the order of their coming
    std::optional<AreaDestination> m_pendingArea;
    std::vector<CConversationHistoryElement> m_history;
    std::optional<float> m_deathCountdown;
    uint64_t m_nStoredPlayedTime = 0;
    uint64_t m_nLoadedAt; // on the real timer
};

// Set while the player is being turned into a follower or back.
inline bool g_bInHenchmanPolymorph = false;
