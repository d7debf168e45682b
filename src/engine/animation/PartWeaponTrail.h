#pragma once

// A blade, and the fading ribbon that it sweeps behind it.
//
// Animating records the blade's pose in the world whenever it has moved far enough, and ages the recorded
// poses. Drawing lays a ribbon through them and changes nothing. A scale below 0.5 switches recording off.

#include "engine/objects/PartTriMesh.h"

#include <array>

class MdlNodeWeaponTrail;

class PartWeaponTrail : public PartTriMesh {
public:
    static constexpr int MostPoses = 25;

    struct Pose {
        Vector position{};
        Quaternion orientation;
        float age = 0;
    };

    explicit PartWeaponTrail(MdlNode* node);

    PartWeaponTrail* AsPartWeaponTrail() override { return this; }
    void Draw(bool) override;
    void Animate(float dt) override;
    virtual void ClearPoses();

    int GetPoseCount() const { return m_nCount; }

    // 0 is the newest.
    const Pose& GetPose(int stepsBack) const { return m_aPoses[Slot(stepsBack)]; }

    const MdlNodeWeaponTrail& TrailNode() const;

private:
    int Slot(int stepsBack) const { return (m_nHead + MostPoses - 1 - stepsBack) % MostPoses; }
    void AgePoses(float dt);
    bool HasMovedFarEnough(const Pose& pose) const;

    std::array<Pose, MostPoses> m_aPoses; // a ring
    int m_nHead = 0;                      // where the next pose goes
    int m_nCount = 0;
    Pose m_LastPose;
};
