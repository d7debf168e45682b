#pragma once

// A bolt from the emitter to its target, the object of its first reference child. Without one it is empty.
//
// Control points are scattered along a curve between the two ends, and the particles zigzag along the control
// points. Each is laid anew at an interval of its own, and in between the bolt is carried along rigidly. Its
// side bolts are emitters of their own on the same node, outside the tree of parts.

#include "engine/particles/PartEmitter.h"

#include <memory>
#include <span>
#include <vector>

class Gob;

class LightningEmitter : public PartEmitter {
public:
    explicit LightningEmitter(MdlNode* node);
    ~LightningEmitter() override;

    void Initialize() override;
    void Update(float dt) override;
    void CalculateRadius() override;
    LightningEmitter* AsLightningEmitter() override { return this; }

    std::span<const std::unique_ptr<LightningEmitter>> ActiveBranches() const {
        return std::span(m_lstBranches).first(m_nActiveBranches);
    }

    // The first is at the emitter and the last at the target. There is a tangent for each.
    std::vector<Vector> m_lstControlPoints;
    std::vector<Vector> m_lstTangents;

private:
    void OnFirstUpdate() override { RememberLayout(); }
    void InitializeBranch();
    void RememberLayout();
    Vector TargetOffset() const;
    float SmoothingBlend() const;

    void UpdateControlPoints();
    void UpdateEndControlPoints();
    void ScatterControlPoint(Vector& point, Vector& tangent) const;
    void UpdateParticlePositions(float blend, float dt);
    void PlaceParticlesOnCurve(float blend);
    void AddZigzag();
    void FollowEnds();

    void UpdateBranches();
    void AimBranch(LightningEmitter& branch, bool endsInAir, const Vector& direction, float length) const;

    Vector m_vTargetOffset{}; // both as they were when the particles were last placed
    Vector m_vLayoutPosition{};
    std::vector<Vector> m_lstOldControlPoints;
    std::vector<Vector> m_lstOldTangents;

    std::vector<std::unique_ptr<LightningEmitter>> m_lstBranches;
    std::vector<int> m_lstBranchStart; // the particle from which each one leaves
    int m_nActiveBranches = 0;

    bool m_bIsBranch = false;
    std::unique_ptr<Gob> m_pBranchEnd; // the target of a side bolt
};
