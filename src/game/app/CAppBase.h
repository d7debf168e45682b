#pragma once

// The application: it owns the game's services, runs them once a frame, and rebuilds the game between two
// frames when somebody has asked for a reboot.
//
// One object lives as long as the game runs, on the main thread. game/Game.h has short names for it and for
// its services. Every function may be called while there is no campaign, area or player.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "core/resources/CResRef.h"
#include "game/app/CRebootInfo.h"
#include "game/app/CWorldTimer.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <optional>
#include <vector>

class CAIMaster;
class CAnimationSystem;
class CCampaign;
class CCombat;
class CControllerRumble;
class CDyingEffects;
class CExoBase;
class CExoMoviePlayer;
class CExoResMan;
class CExoSound;
class CGameOptions;
class CGemRepository;
class CHintSystem;
class CIniParser;
class CInterpManager;
class CManagerVorlings;
class CObjectStorage;
class CRules;
class CTrigger;
class CVirtualMachine;
class CVirtualMachineCommands;
class CVorTlkTable;
class CXbInput;
class CZypCamera;
class CZyphraInterface;
class InputSettings;

// Who gets the player's input.
enum class InputClass {
    None = -1,
    Combat = 0,
    Gui = 1,
    MiniGame = 2,
    Exploration = 5,
    Placeable = 6,
};

// What the button for the next target does in a fight.
enum class StyleSwitchMode { NextTarget = 0, Panel = 1 };

class CAppBase {
public:
    static constexpr int BuildNumber = 173741;
    // Additional content lies in folders beside the settings, which have the aliases "LIVE1" and so on.
    static constexpr int ContentPackCount = 6;

    CAppBase();
    ~CAppBase();
    CAppBase(const CAppBase&) = delete;
    CAppBase& operator=(const CAppBase&) = delete;

    // --- Start and end.

    // False when the game can't run; the player has been told why.
    bool StartServices();
    // The services that need the window, such as the GUI and the input, and then the first reboot.
    void StartPresentation();
    // Ends all that StartPresentation has started, and closes the window.
    void Clean();
    // Tells the player which file of the game's data can't be read. Always false.
    static bool ReportMissingData(const char* file);

    // --- The frame. Exactly one of the three updates runs in each.

    // Moves the clocks on and carries out the pause request.
    void BeginFrame();
    void Update(bool drawScene);
    void UpdateGamePaused(bool drawScene);
    void UpdateCombatPaused(bool drawScene);
    // Draws one stage of the main camera's picture, if there is a camera.
    void RenderSceneStage(int stage);
    // The in-game menu, saves and the area change: what can only be done between two frames.
    void HandleRequests();

    // --- Input.

    void ProcessInput();
    // Polls the devices, and tells the player when the controller in use is gone.
    void HandleInputPanic();
    // The newest input type decides; without one, the state of the game does.
    void ChooseInputClass();
    void SetEventDescriptions();
    // Notes that the player has just done something.
    void ResetIdleClock();
    float GetSecondsSinceInput() const {
        return static_cast<float>(CExoTimers().GetHighResolutionTimer() - m_nLastInputTime) / 1e6f;
    }

    // --- Pausing. CGamePause pauses for as long as it lives.

    void SetGamePaused(bool paused, bool showPanel = false);
    void SetCombatPaused(bool paused, bool fromPlayer = false);
    // Works the three pause flags out anew, after a CGamePause has come or gone.
    void UpdatePause();
    // For the start of the next frame. The pause comes with its panel.
    void RequestPause(bool paused) { m_pauseRequest = paused; }

    // --- Combat.

    bool IsPlayerInCombatState() const;
    int GetCombatState() const;
    void EnableCombatInput(bool on);
    void ActivateCombatGUI();
    void DeactivateCombatGUI();
    // A fight ends with its combat area, so there is nothing to do for a single creature.
    void DeactivateCombatMode(CObjectId) {}
    void DeactivatePlayerCombatAreas();

    // Slows down all other creatures, and the combat timer, by this one's focus factor.
    void ActivateFocusMode(CObjectId creature);
    void DeactivateFocusMode(bool endSlowSound = true, bool byPlayer = false);
    bool IsInFocusMode() const { return m_oidFocusCreature.IsValid(); }
    // 1 outside focus mode.
    float GetFocusFactor() const { return m_fFocusFactor; }

    void AttachPlayerCreatureToArea(CZypCamera* camera);

    // --- The picture.

    // An amount of 1 or more leaves the colours alone.
    void SetGlobalSaturation(const Vector& color, float amount);
    void GetGlobalSaturation(Vector& color, float& amount) const;
    void UpdateGlobalSaturationSetting();
    // The movie has played when this returns, unless the loading screen is up: then it plays when that goes.
    void PlayBlockingMovie(const CResRef& movie, const CResRef& scriptAfterwards = {});
    // Covers the screen with a progress bar that fills in this time. A negative time removes the cover.
    void HideLoad(float seconds, bool selfDelete);

    // --- The story.

    // Whether the player has seen this cut-scene before. From now on they have.
    bool TestAndSetCutscene(const CExoString& name);
    void SetLastWorldMapDestination(const CExoString& tag) { m_sLastWorldMapDestination = tag; }
    const CExoString& GetLastWorldMapDestination() const { return m_sLastWorldMapDestination; }
    // Offers a flight of this group in place of the trigger's way to another area.
    void DoMGEncounter(CTrigger* trigger, int group, const CExoString& area, const CExoString& waypoint);

    // --- The front end.

    bool AttractModePossible() const;
    bool ActivateAttractMode();
    void DeactivateAttractMode();
    // Resources are loaded when they are needed, so there are no lists to load ahead.
    int RequestCacheList(const CExoString&, int*) { return 0; }
    static bool IsMorvMasterSave(const CExoString& name);

    // --- The reboot.

    // Replaces the pending request.
    void SetRebootInfo(std::unique_ptr<CRebootInfo> request) { m_pRebootInfo = std::move(request); }
    const CRebootInfo* GetRebootInfo() const { return m_pRebootInfo.get(); }
    // Carries out the pending request. False when the program is to end.
    bool HandlePotentialReboot();
    bool IsRebooting() const { return m_bRebooting; }

    // --- Services, in the order in which they build on each other.

    std::unique_ptr<CIniParser> m_pDebugIni;
    std::unique_ptr<CVorTlkTable> m_pTalkTable;
    std::unique_ptr<CExoBase> m_pBase;
    std::unique_ptr<CExoResMan> m_pResources;
    std::unique_ptr<CZyphraInterface> m_pEngineResources;
    std::unique_ptr<CRules> m_pRules;
    std::unique_ptr<CGameOptions> m_pOptions;
    std::unique_ptr<InputSettings> m_pInputSettings;
    std::unique_ptr<CXbInput> m_pInput;
    std::unique_ptr<CControllerRumble> m_pRumble; // may be null
    std::unique_ptr<CExoSound> m_pSound;
    std::unique_ptr<CInterpManager> m_pInterpManager;
    std::unique_ptr<CDyingEffects> m_pDyingEffects;
    std::unique_ptr<CAnimationSystem> m_pAnimationSystem;
    std::unique_ptr<CExoMoviePlayer> m_pMoviePlayer;
    std::unique_ptr<CManagerVorlings> m_pGuiManager;
    // These are made anew in each reboot.
    std::unique_ptr<CVirtualMachine> m_pVirtualMachine;
    std::unique_ptr<CVirtualMachineCommands> m_pCommands;
    std::unique_ptr<CAIMaster> m_pAIMaster;
    std::unique_ptr<CCombat> m_pCombat;
    std::unique_ptr<CGemRepository> m_pGemRepository;
    std::unique_ptr<CHintSystem> m_pHintSystem;
    std::unique_ptr<CObjectStorage> m_pObjectStorage;
    std::unique_ptr<CCampaign> m_pCampaign; // null in the front end

    // --- Time.

    CWorldTimer m_worldTimer;
    CWorldTimer m_combatTimer;
    CWorldTimer m_realTimer;
    float m_fFrameTime = 0;        // in seconds, like DeltaT
    float m_fElapsedWorldTime = 0; // of this frame; 0 while the game is paused
    // Microseconds of the high-resolution timer.
    uint64_t m_nLastInputTime = 0;
    uint64_t m_nIdleClock = 0;

    // --- State that others read, and where it says so write.

    InputClass m_eInputClass = InputClass::Gui;
    bool m_bGamePaused = false;
    bool m_bCombatPaused = false;
    bool m_bPaused = false; // one of the two
    bool m_bUnpausedUpdateRan = false;
    CObjectId m_oidFocusCreature;

    // Written by others.
    std::optional<bool> m_pauseRequest;
    bool m_bOpenInGameMenu = false;
    CObjectId m_oidDepthOfFieldFocus;
    float m_fDepthOfFieldRange = 5;
    bool m_bSepia = false;
    StyleSwitchMode m_eStyleSwitchMode = StyleSwitchMode::NextTarget;
    int m_nStyleSortMode = 0;
    int m_nIsInPOPBattle2 = 0;
    int m_nControllerPort = 0;
    int m_nSecondControllerPort = -1;
    bool m_bAttractAllowed = false;
    bool m_bAttractActive = false;
    int m_nLastMenuIndex = -1;
    bool m_bSkippableMovie = false; // a press ends any movie
    bool m_bMovieSetUp = false;     // UpdateScreen draws only for the movie
    bool m_bMasterGame = false;
    bool m_bMasterSave = false; // a master save exists
    MiniGameResult m_miniGameResult;

private:
    bool AddResources();
    bool OpenTalkTable();
    void PreRebootCleanup();
    void PostRebootInitialize();

    void DropPausesWithoutEnd();
    void UpdatePlayerControl();
    void UpdateDepthOfField();
    void RunResumeScript();
    void UpdateMouseLook();
    void AnswerQuickKeys();
    InputClass GetWantedInputClass() const;

    void TakeSaveRequests();
    void ChangeArea();

    bool PrepareLoad(const CRebootInfoLoadGame& request);
    // Gives the string reference of a failure, or 0.
    uint32_t StartCampaign(const CRebootInfo& request);
    void ShowFrontEnd(const CRebootInfo& request);

    std::unique_ptr<CRebootInfo> m_pRebootInfo;
    bool m_bRebooting = false;
    bool m_bPauseAsked = false; // by SetGamePaused, as opposed to a CGamePause
    bool m_bCombatInput = false;
    // The creatures that focus mode has slowed down, and by how much.
    std::vector<CObjectId> m_slowedCreatures;
    float m_fFocusFactor = 1;
    Vector m_vSaturationColor{1, 1, 1};
    float m_fSaturationAmount = 1;
    CExoString m_sLastWorldMapDestination;
};

extern CAppBase* g_pAppBase;

// Counts the frames.
inline uint64_t g_nCurrentUpdate = 0;
// A quick save is wanted at the end of the frame.
inline bool g_wqkQuickSave = false;

// Draws one frame during blocking work: the loading screen, over the scene when `drawGame` is set and no
// panel prevents that. While a loading movie is set up, only a call with `movie` draws.
void UpdateScreen(bool movie, bool drawGame);
// Makes the combat timer follow a jump of the world timer.
void UpdateGameWorldTimerForChangeInGameTimer(uint64_t microseconds, int = 0);
