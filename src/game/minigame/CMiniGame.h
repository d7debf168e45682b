#pragma once

// One run of the minigame: a shooter in which one or two ships fly along +y over the rooms of a layout, seen
// from above, while a timeline sends enemies.
//
// The campaign makes the run in a reboot, calls Go, and then Update and HandleInputEvent once a frame. The
// run ends by asking for the next reboot, in which the campaign stops and deletes it. There is at most one,
// and its objects reach it through g_pMiniGame. Times are seconds.

#include "game/app/CRebootInfo.h"
#include "game/minigame/CMGObjManager.h"
#include "game/minigame/CMGTimeLine.h"
#include "game/minigame/objects/CMGMosquitoShip.h"
#include "game/world/rooms/IRoomSettingsReader.h"

#include <span>

class CLYT;
class CVOSoundBank;
class RoomSet;
class SavedFields;
struct CActionTrigger;

class CMiniGame : public IRoomSettingsReader {
public:
    static constexpr int NoLimit = -1;

    // The scene and the camera must outlive the run.
    CMiniGame(CZypScene& scene, CZypCamera& camera);
    ~CMiniGame() override;

    // --- For the campaign and the application.

    // Loads a level and opens the panels. A level that can't be loaded is left at once, without a result.
    void Go(int level, bool twoPlayers, int gamepad, bool highScoreMode, const MGSpecialRows& specials);
    void Update();
    // A list of records for each ship. That of the second may be null.
    void HandleInputEvent(const std::array<const CActionTrigger*, 2>& triggers);
    // Stores the high score and leaves. After the loss of the last ship it first opens the death panel.
    void Stop();
    void Restart();
    // Slow motion drains the screen of colour.
    bool IsSaturated() const { return m_slowMotion.active; }
    void GetSaturation(Vector& color, float& amount) const;

    // --- For the run's objects.

    // Empty when the level failed to load.
    std::span<const std::unique_ptr<CMGMosquitoShip>> Ships() const { return m_ships; }
    CMGMosquitoShip& FirstShip() const { return *m_ships.front(); }
    CZypScene& GetScene() const { return m_scene; }
    CZypCamera& GetCamera() const { return m_camera; }
    const RoomSet& GetRooms() const { return *m_pRooms; }

    // Slows the world down and lets it speed up again within this time. 0 cancels slow motion.
    void SetFreezeDuration(float duration) { m_slowMotion = {true, duration}; }
    bool IsInSlowMotion() const { return m_slowMotion.active; }
    float GetTimeScale() const { return m_slowMotion.timeScale; }
    void SetCameraShake(float duration, float magnitude);
    // Two shakes that go with the collapse of the siege engine.
    void StartSiegeBlast() { m_siegeBlast.active = true; }
    void SetFadeOutTime(float seconds);
    bool IsFadingOut() const { return m_bFadingOut; }
    // Nothing can hit the ships any more once the level is won, or the run is ending.
    bool IsDecided() const { return m_bWon || m_bEnding; }
    // Ends the run as lost.
    void StopGracefully();

    void PlayVO(const CExoString& line);
    // These two nest.
    void StartCombatMusic();
    void EndCombatMusic();
    // Negative points are those of a friendly craft.
    void AddAllegiancePoints(int points);

    // Whether a sphere reaches into the screen, and whether it lies wholly inside.
    bool InScreen(const Vector& position, float radius) const { return IsWithinEdges(position, radius); }
    bool FullyInScreen(const Vector& position, float radius) const {
        return IsWithinEdges(position, -radius);
    }
    void ClampToScreen(Vector& position, float radius) const;
    bool CollidePlayer(CMGObject& object, int ship) const;
    // Of the walkable ground; 0 where there is none.
    float ComputeHeight(const Vector& position) const;
    CMGProjectile* SpawnWeapon(int weapon, const Vector& position, MGSide side, CMGElement element) {
        return m_ObjManager.AddWeapon(weapon, position, side, element);
    }

    CZypScene* RSRGetScene() override { return &m_scene; }
    CZypCamera* RSRGetCamera() override { return nullptr; }
    CPlayerCreature* RSRGetPlayerCreature() override { return nullptr; }
    int RSRAllowFadingSettings() override { return 1; }
    CInterpManager& RSRGetInterpManager() override;

    CMGObjManager m_ObjManager;
    CMGTimeLine m_TimeLine;
    std::vector<CMGDamageBark> m_damageBarks;

    // The timeline sets the targets, and the run eases towards them.
    float m_fScrollSpeed = 0;
    float m_fTargetScrollSpeed = 0;
    float m_fTargetCameraHeight = 0;
    float m_fFlightHeight = 0;
    float m_fTargetFlightHeight = 0;

    bool m_bWon = false; // The run goes on for some last words.
    bool m_bEnding = false;
    bool m_bQuit = false;                   // The player has chosen to quit to the title.
    bool m_bHighScoreMode = false;          // The run was started from the menu.
    CMGPlayerShip* m_pFiringShip = nullptr; // only while it fires a life drain

private:
    struct SlowMotion {
        bool active = false;
        float duration = 0;
        float elapsed = 0;
        float timeScale = 1;
    };
    struct Shake {
        float timeLeft = 0;
        float duration = 0;
        float magnitude = 0;
    };
    struct SiegeBlast {
        bool active = false;
        bool hasShaken = false;
        float time = 0;
    };
    struct Tally {
        bool IsReached() const { return limit != NoLimit && points >= limit; }

        int limit = NoLimit;
        int64_t points = 0;
        int kills = 0;
    };

    // --- Loading (CMiniGame_Level.cpp).
    bool LoadData(int level);
    void LoadLayoutImages(const CResRef& layout);
    bool LoadLayoutInfo(const CResRef& layout, CLYT& rooms);
    bool LoadShips(const SavedFields& file, const SavedFields& level);
    void LoadCamera(SavedFields level);
    void LoadCameraTracker(const CResRef& model);
    void LoadSound(const SavedFields& level);
    void UnloadResources();
    void SetClipDist(float clipNear, float clipFar);
    void SetCameraAngle(float degrees);

    // --- The frame (CMiniGame.cpp).
    void OpenPanels(const MGSpecialRows& specials);
    void UpdateSlowMotion(float dt);
    void UpdateCamera(float dt);
    Vector NextShakeOffset(float dt);
    void PlaceCamera(const Vector& position);
    void UpdateFlightHeight(float dt);
    void UpdateScrollSpeed(float dt);
    void UpdateSiegeBlast(float dt);

    // --- Input and the screen's edges (CMiniGame_Input.cpp).
    void HandlePausedInput(const CActionTrigger* triggers);
    void HandleButtons(CMGPlayerShip& ship, const CActionTrigger* triggers);
    bool IsWithinEdges(const Vector& position, float margin) const;

    // --- The end (CMiniGame_Ending.cpp).
    void CheckEndConditions(float dt);
    void FadeOut(float dt);
    MiniGameResult GetResult() const;
    void Leave(const MiniGameResult& result);

    CZypScene& m_scene;
    CZypCamera& m_camera;
    std::unique_ptr<RoomSet> m_pRooms;
    std::vector<CExoString> m_roomImages;
    std::vector<std::unique_ptr<CMGMosquitoShip>> m_ships;
    std::unique_ptr<CZypObject> m_pCameraTracker; // rides below the camera
    int m_nLevel = NoRow;
    bool m_bTwoPlayers = false;
    CExoString m_sResumeScript;

    Vector m_vCameraPosition{}; // without the shake
    Shake m_shake;
    SlowMotion m_slowMotion;
    SiegeBlast m_siegeBlast;

    Tally m_enemies;
    Tally m_friends;
    float m_fEndWait = 0;
    float m_fFadeOutTime = 5;
    float m_fFadeTimer = 0;
    bool m_bFadingOut = false;
    bool m_bLost = false;

    CVOSoundBank* m_pVOBank = nullptr;
    CSoundCue m_VOCue;
    CSoundCue m_AmbientCue;
    int m_nCombatMusic = 0;
};

inline CMiniGame* g_pMiniGame = nullptr;
