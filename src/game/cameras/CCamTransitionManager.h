#pragma once

// The player's cameras, one of each kind, and the changes between them.
//
// The cut-scene and fly cameras take over at once. The others are reached through the transition camera: the
// player's update calls EndTransition once that has stopped. The player owns the manager while it is in an
// area.

#include "core/math/Vector.h"
#include "game/cameras/CameraType.h"

#include <memory>

class CCameraCombat;
class CCameraFirstPerson;
class CCameraKingdom;
class CCameraParameters;
class CCameraTrackFollower;
class CCameraTransition;
class CCutsceneCamera;
class CFlyCamera;
class CInputTypeManager;
class CPlayerCreature;
class CZypObject;

class CCamTransitionManager {
public:
    explicit CCamTransitionManager(CPlayerCreature* player);
    ~CCamTransitionManager();

    // Without parameters, those of the player's room are taken.
    void InitiateTransition(CameraType type, const CCameraParameters* parameters = nullptr);
    void EndTransition();
    // Once a frame, also while a fight is paused: hands over to the next camera when the blend has stopped.
    void EndFinishedTransition();
    // Whether the transition camera is still on its way.
    bool IsTransitionRunning() const;

    // The camera to use when this one is asked for, or None to refuse. A fight keeps its combat camera.
    CameraType CheckCombatCamera(CameraType type, CPlayerCreature* player) const;
    // Holds the input until the player has left the fighting stance.
    void StartCombatEndTransition(CPlayerCreature* player);
    // Gives the input back.
    void CleanTransitionInput();

    // Puts the camera back where it stood, seen from the player, before the cut-scene.
    void SetPreviousPosition();
    void CheckPlayerIdle();
    // Gives an exploring player the camera of the room: its track, or the exploration camera with its
    // settings. In the first room of an area the camera is there at once.
    void EnterRoom(const CCameraParameters* parameters, bool first);
    // After the player's models have changed.
    void ReAttachPlayer();

    // Makes that camera unless it is there.
    void NewCameraPointer(CameraType type);
    // Makes the cameras that are missing.
    void UpdateCameraPointers();
    // Forgets a camera that is being deleted.
    void CleanCameraPointer(CameraType type);

    CameraType m_nCurrentType = CameraType::None; // or the one that is being blended to
    CameraType m_nPreviousType = CameraType::None;
    const CCameraParameters* m_pParameters = nullptr;
    // These three hold for the next transition only.
    bool m_bResetKingdomPosition = false;
    bool m_bJumpToStart = false;
    bool m_bMayRestorePosition = true;

    std::unique_ptr<CCameraCombat> m_pCombatCamera;
    std::unique_ptr<CCameraKingdom> m_pKingdomCamera;
    std::unique_ptr<CCameraTrackFollower> m_pTrackFollower;
    std::unique_ptr<CCutsceneCamera> m_pCutsceneCamera;
    std::unique_ptr<CCameraFirstPerson> m_pFirstPersonCamera;
    std::unique_ptr<CFlyCamera> m_pFlyCamera;
    std::unique_ptr<CCameraTransition> m_pTransitionCamera;
    std::unique_ptr<CInputTypeManager> m_pInputOverride;

    Vector m_vPreviousCameraPosition{};
    Vector m_vPreviousPlayerPosition{};
    float m_fPlayerAlphaCeiling = 1;
    bool m_bCombatEnding = false;
    int m_nCombatEndingFrames = 0;
    bool m_bLocked = false; // refuses all transitions
    bool m_bNoCombatInputOverride = false;

private:
    // Where the transition camera goes, and what it looks at.
    struct Blend {
        Vector destination;
        Vector lookAt;
    };

    CZypObject* GetFollowPart() const;
    bool GivesBackView() const;
    void HoldInput();
    void LeavePreviousCamera();
    void EnterCutsceneCamera(bool interrupted);
    void EnterCombatCamera(Blend& blend);
    bool EnterExplorationCamera(Blend& blend);
    bool EnterTrackCamera(Blend& blend);
    bool EnterCamera(bool interrupted, Blend& blend);
    void StartBlend(const Blend& blend);

    CPlayerCreature* m_player;
};
