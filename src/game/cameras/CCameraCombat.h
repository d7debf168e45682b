#pragma once

// The camera of a fight. It keeps the player and one opponent in view without turning more than it must, stays out
// of walls, and fades the placeables and large creatures that stand in the way.
//
// Whatever happens, the view never turns faster than its player can follow (`TurnView`): the camera's place gives way,
// and for a moment even the foe may be out of the picture.
//
// The view angle, in degrees, lies between the line of the fighters and the line of sight; its sign chooses
// the side. A behaviour is a row of the camera moves table. Most rates are per frame, not per second.

#include "game/cameras/CBehaviourCamera.h"
#include "game/cameras/CCombatMoveCamera.h"
#include "game/cameras/SightLine.h"
#include "game/world/CObjectId.h"

#include <optional>

class CCreature;
class CGameObject;
class CPlayerCreature;
struct CActionTrigger;

class CCameraCombat : public CBehaviourCamera {
public:
    // What the camera and its lines of sight keep clear of walls.
    static constexpr float HitRadius = 0.35f;
    // For so many seconds the view may be less than good.
    static constexpr float Patience = 0.6f;

    CCameraCombat(CZypObject* camera, CObjectId target1, CObjectId target2);
    ~CCameraCombat() override;

    void Activate();
    int Control(float dt) override;
    void ResetPosition() override { Activate(); }
    // Where the camera will stand and look when it takes over.
    void GetCameraPosition(Vector& position, Vector& lookAt);

    // With `markChanged` the view swings slowly to the new pair.
    void SetTargets(CObjectId target1, CObjectId target2, bool markChanged);
    // The default stands for the behaviour of focus mode while that runs.
    void SetCombatCameraBehavior(CombatCameraBehavior behavior, bool reload = false);
    CombatCameraBehavior GetCombatCameraBehavior() const { return m_moveCamera.m_nBehavior; }
    void SetBehaviorParameters(bool reload);

    // Undoes all fading.
    void ResetAlpha();

    // Null for a target that is gone.
    CGameObject* GetTarget1() const;
    CGameObject* GetTarget2() const;
    // The player if it is one of the targets, and the other of the two.
    CPlayerCreature* GetPlayerTarget() const;
    CGameObject* GetOtherTarget() const;

    static bool IsPlayerDoingCombatMove(CPlayerCreature* player);
    // Seen from above. False for parallel lines; otherwise `out` gets its x and y.
    static bool LineIntersect2D(const Vector& p1, const Vector& d1, const Vector& p2, const Vector& d2,
                                Vector& out);
    // Gives a unit vector.
    static Vector Rotate2D(const Vector& v, float degrees);

    CObjectId m_oidTarget1;
    CObjectId m_oidTarget2;
    CCombatMoveCamera m_moveCamera{*this};
    bool m_bReset = true; // until the first frame after the activation
    bool m_bRectangleMoved = false;
    bool m_bChosenInPause = false; // In a paused fight the view rests until another foe is chosen.

    // The behaviour's factors, and the ones in use, which follow them.
    float m_fDistanceFactor = 0;
    float m_fHeightFactor = 0;
    float m_fLookHeightFactor = 0;
    float m_fCurDistanceFactor = 0;
    float m_fCurHeightFactor = 0;
    float m_fCurLookHeightFactor = 0;
    float m_fSavedDistanceFactor = 0;
    float m_fSavedHeightFactor = 0;
    float m_fMaxHeightAboveGround = 3;

    float m_fView = 0;               // the yaw in which the camera looks
    float m_fDirection = 0;          // the yaw in which it is to look
    float m_fTurning = 0;            // how fast it turns there, in degrees per second
    float m_fLine = 0;               // the yaw from the player to his foe
    float m_fAngle = 0;              // the view's, from that line
    float m_fBehaviorAngle = 0;      // how far beside the player's back the camera stands
    float m_fChosenSide = 0;         // the sign of the angle that a move waits for, or 0
    bool m_bAngleToBehavior = false; // the angle belongs to a move, which is to be seen from there
    bool m_bReaims = false;          // the behaviour doesn't wait for the player to come round
    float m_fUneasy = 0;             // for so many seconds the view has not been good

    bool m_bClipped = false;  // a wall has held the camera since the fight began, or holds it after an orbit
    bool m_bPushedIn = false; // a wall holds the camera nearer to the player than the least distance
    std::optional<Vector> m_vLastClip;
    float m_fMinDistance = 2;
    float m_fPlayerDistance = 0;

    std::optional<Vector> m_vGoal; // where the camera goes round the player

    bool m_bOrbiting = false;
    bool m_bOrbitReleased = false; // the camera rests until the rectangle moves
    float m_fOrbitDelay = 0;
    float m_fOrbitFactor = 0;
    float m_fOrbitRadius = 0;

    Vector m_vSmoothedLookAt{};
    std::optional<float> m_fPitch; // in degrees; none while the player turns the view, and after a cut

private:
    // How the camera has to stand to show the rectangle.
    struct Framing {
        float height;
        float distance;
        Vector lookAt;
        Vector clipFrom;
    };

    bool IsBehaviorRemembered() const;
    bool IsBehaviorOfMove() const;

    // Placement
    void SetCameraPosition(float dt, CPlayerCreature& player);
    void TakeOverView(const CPlayerCreature& player);
    void SetMemberVariables(CPlayerCreature& player);
    void AdjustCameraFocusFactors();
    void TakeBehaviorFactors();
    Framing Frame(const CCombatMoveCamera::Rectangle& rectangle, float headroom) const;
    Vector Raised(Vector position, const Framing& framing) const;
    float CheckHeight(const Vector& position) const;
    Vector GoTo(const Vector& place, float dt, const CPlayerCreature& player, const Vector& reference);
    float LimitPitch(float wanted, float dt);
    void SetCameraOrientation(const Vector& position, const Vector& lookAt, float dt,
                              CPlayerCreature& player);

    // Orbiting
    bool AdjustOrbitAngle(const CActionTrigger* records, CPlayerCreature& player);
    float DriveOrbit(float yaw, float smoothedYaw);
    float CoastOrbit();
    void PlaceOnOrbit(float radians, CPlayerCreature& player);

    // The place round the player
    static constexpr float NarrowScreen = 4.0f / 3;
    struct AngleRange {
        float least;
        float greatest;
    };
    // How an angle shows the fight. Only the order counts: the camera leaves a place for a better one, and never for
    // an equal one.
    enum class Sight {
        Lost,    // a fighter is out of the picture, or a wall hides him
        Cramped, // there is hardly room between the camera and the player
        Narrow,  // there will be hardly any if he backs away
        Aside,   // both are seen, but he hides his foe, or his keys lead elsewhere than the picture shows
        Good,
    };
    std::optional<float> TakeAngleOfArea(const CPlayerCreature& player);
    void LookTo(float yaw);
    void UpdateAngle(const CPlayerCreature& player);
    void ChooseDirection(float dt, const CPlayerCreature& player, const Framing& framing, float angleBefore);
    bool HasWish() const;
    Sight SightFrom(const CPlayerCreature& player, const Vector& place, float angle,
                    float roomToBackAway) const;
    float FindWay(const CPlayerCreature& player, const Framing& framing) const;
    static float ConstraintAngle(float distance);
    AngleRange GetAngleRange(const CPlayerCreature& player) const;
    void TurnView(float dt, const CPlayerCreature& player);
    Vector GetFacing(const CPlayerCreature& player) const;
    Vector GetPlaceAround(const CPlayerCreature& player, const Framing& framing, float angle) const;
    Vector GetReachablePlace(const CPlayerCreature& player, const Framing& framing, float angle) const;
    bool SeesBothFrom(const Vector& place, float yaw) const;
    bool HasBothBefore(const Vector& place, float yaw) const;
    float GetHalfWidth(float aspect = NarrowScreen) const;
    float GetHalfWidthForPlayer() const;
    Vector KeepPlayerInView(const Vector& camera, const CPlayerCreature& player) const;
    Vector LookDownToFighters(const Vector& camera, Vector lookAt) const;

    // Keeping the view free
    static std::optional<Vector> FindWallFrom(const Vector& fighter, const Vector& to,
                                              float radius = HitRadius);
    Vector ClipCamera(const Vector& camera, const Vector& reference);
    Vector KeepClear(const Vector& position, const Vector& reference) const;
    void NoteClip(const Vector& position);
    void NoteFreeView();
    SightBlocker CameraHitCheck(const Vector& from, const Vector& to, Vector& hit);
    SightBlocker PlaceableHitCheck(const Vector& camera, Vector& hit);
    static bool SetPlaceableTransparency();
    static void CleanPlaceableTransparencyFlag();
    void CreatureHitCheck(const Vector& camera) const;

    float m_fLastYaw = 0;
};
