#pragma once

// The common kinds of enemy. Their models face +y.

#include "game/minigame/CMGTimeLine.h"
#include "game/minigame/objects/CMGEnemy.h"

// Chases the nearest ship, keeps at it for a while once it has come close, and then leaves down the screen.
class CMGKamikaze : public CMGEnemy {
public:
    // The turn is in half turns a second.
    bool Spawn(const CMGEnemyParams& enemy, const Vector& position, float speed, float turn, float chaseTime,
               float closeDist, MGPowerUpType powerUp);
    void Update(float dt) override;

private:
    enum class ChaseState { Seek, Chase, Overshoot, Leave };

    Vector ChooseCourse(float dt);
    Vector Seek();
    void Steer(const Vector& course, float dt);

    CMGObject* m_pTarget = nullptr;
    ChaseState m_nChaseState = ChaseState::Seek;
    float m_fChaseTime = 0;
    float m_fTimer = 0;
    float m_fCloseDistSq = 0;
    float m_fTurnRate = 0; // radians a second
};

// Stands still, and turns towards the first ship unless its orientation is fixed.
class CMGGroundEnemy : public CMGEnemy {
public:
    void Update(float dt) override;

protected:
    float m_fYaw = 0;
};

class CMGTurret : public CMGGroundEnemy {
public:
    bool Spawn(const CMGEnemyParams& enemy, const Vector& position, float yaw);
};

// Flies a curve along places of the screen at an even speed, and straight on after the last.
class CMGWaypointEnemy : public CMGEnemy {
public:
    // It needs a place, and a speed above 0.
    bool Spawn(const CMGEnemyParams& enemy, std::span<const MGPlace> places, MGCurve curve, float speed,
               MGPowerUpType powerUp);
    void Update(float dt) override;

private:
    void DoneWaypoints();
    // The weights of a segment's four points at a share of the way along it.
    std::array<float, 4> Basis(float u) const;
    // The segment leads from the point of its number to the next.
    Vector PointOfSegment(size_t segment, float u) const;
    Vector GetCurvePoint(float time) const;
    void Turn(float dt);

    MGCurve m_nCurveType = MGCurve::CatmullRom;
    std::vector<Vector> m_points; // the waypoints, with one more before and after them
    std::vector<float> m_times;   // of the arrival at each
    float m_fElapsed = 0;
    Vector m_vScrollOffset{};
    float m_fLastYaw = 0;
    float m_fBank = 0;
};
