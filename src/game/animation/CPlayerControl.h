#pragma once

// Moves the player by the stick, once a frame.
//
// The input code sets the two stick values, and the application then calls Control. The player owns the
// control and keeps it from area to area.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

class CCreature;
class CMoveDataCreature;
class CPlayerControlCamRelative;
class CZypCamera;

class CPlayerControl {
public:
    explicit CPlayerControl(CZypCamera* camera)
        : m_pCamera(camera) {}
    virtual ~CPlayerControl() = default;

    virtual CPlayerControlCamRelative* AsCPlayerControlCamRelative() = 0;
    virtual void SetPlayer(CObjectId player) = 0;
    virtual CObjectId GetPlayerObjectId() const = 0;
    CCreature* GetPlayer() const;

    // From -1 to 1. The first is negative for forward, the second positive to the right.
    virtual void UpDown(float value) = 0;
    virtual void LeftRight(float value) = 0;
    // Outside exploring and fighting the player stands. False then without a camera or a living player.
    virtual bool Control(float dt) = 0;
    virtual void SetMaxSpeed(float speed) = 0;

    // Only an enabled control turns the player by the camera's axis.
    void SetEnabled(bool enabled) { m_bEnabled = enabled; }

    CZypCamera* m_pCamera;
    bool m_bEnabled = false;
};

class CPlayerControlCamRelative : public CPlayerControl {
public:
    CPlayerControlCamRelative(CObjectId player, CZypCamera* camera)
        : CPlayerControl(camera)
        , m_oidPlayer(player) {}

    CPlayerControlCamRelative* AsCPlayerControlCamRelative() override { return this; }
    void SetPlayer(CObjectId player) override { m_oidPlayer = player; }
    CObjectId GetPlayerObjectId() const override { return m_oidPlayer; }

    void UpDown(float value) override { m_fUpDown = value; }
    void LeftRight(float value) override { m_fLeftRight = value; }
    bool Control(float dt) override;
    void SetMaxSpeed(float speed) override;

    void ControlExplore(float dt);
    // Whether the stick has to be read the other way round in the side view, with the target in this direction.
    bool IsReversedInSideView(float yaw);

    float m_fUpDown = 0;
    float m_fLeftRight = 0;
    // In the side view, the sideways value that was last seen with the target behind, and with it in front.
    float m_fSideViewLeftRightBack = 0;
    float m_fSideViewLeftRightFront = 0;
    CObjectId m_oidPlayer;
    bool m_bCameraChanged = false;
    bool m_bCutsceneRunning = false;

private:
    struct Steering {
        Vector facing;
        Vector velocity;
    };

    Vector GetStickDirection(CCreature& player) const;
    Steering SteerFreely(CCreature& player, CMoveDataCreature& move, Vector stick, float speed) const;
    Steering SteerAroundTarget(CCreature& player, const Vector& target, Vector stick, float speed);
    Vector GetSideViewDirection(float yaw) const;

    bool m_playerIsEvading = false;
};

// The factor from the stick's deflection to the share of the full speed.
inline constexpr float g_fLJoystickScale = 1;

// One area is fought in a side view, as long as the cut-scene camera shows it.
bool IsInSideViewArea();
bool IsInSideView();
