#pragma once

// The upright rectangle that the combat camera fits into its view.
//
// Two edge points follow the fighters loosely, so that small steps don't shake the picture. The rectangle's
// base is the line between them as it looks from the camera's angle, and its height is that of the fighters'
// heads.

#include "core/math/Vector.h"
#include "game/cameras/CameraType.h"
#include "game/world/CObjectId.h"

#include <array>

class CCameraCombat;
class CCreature;
class CGameObject;

class CCombatMoveCamera {
public:
    // The first and the last corner form the base. The second lies above the first, the third above the last.
    using Rectangle = std::array<Vector, 4>;

    explicit CCombatMoveCamera(CCameraCombat& owner)
        : m_owner(owner) {}

    // Advances the rectangle by one frame, for the owner's targets.
    const Rectangle& GetCameraRectangle();

    // A creature's "camerahook", or any other object's position. With `positionHeight`, on the ground.
    static Vector GetCameraHookPosition(CGameObject* object, bool positionHeight = false);

    CombatCameraBehavior m_nBehavior = CombatCameraBehavior::Default;
    Vector m_vEdge1{}; // follows the player
    Vector m_vEdge2{};
    Rectangle m_vRect{};
    float m_fHeight = 0;
    bool m_bSide = false; // the first corner lies on the first edge point
    bool m_bFollowPlayer = false;
    Vector m_vOtherHook{}; // where the opponent was last framed
    bool m_bTargetsChanged = false;
    int m_nTargetsChangedFrames = 0;

private:
    // The shares of their way that the corners at the player and the other ones go in a frame.
    struct Rates {
        float nearRate;
        float farRate;
    };

    void TwoTargetRect();
    void OneTargetRect(CGameObject* object);
    void OneTargetRectFollowPlayer(CGameObject* object);

    void SetDefaultEdgesPosition(CGameObject* a, CGameObject* b);
    void MoveFirstEdge(CCreature& player);
    void RepositionEdge();
    float GetCornerHeight(const Vector& corner) const;
    Rates GetRectangleUpdateSpeed(const Rectangle& previous);
    Rates GetRatesForNewTargets(const Rectangle& previous);
    Rates GetRatesForPlayerState() const;

    // Whether the camera looks along the pair and one of them stands higher.
    bool GetInStairs() const;
    float GetWantedHeight(CCreature& player) const;
    float LimitHeightForCloseCamera(CCreature& player, float wanted) const;
    void ApproachHeight(CCreature& player, float wanted, float deadBand);
    void FitHeight(float height);
    void RaiseTop();

    CCameraCombat& m_owner;
};
