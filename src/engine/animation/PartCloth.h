#pragma once

// A sheet of mesh vertices, moved in world space by Verlet integration under gravity and wind, held by
// distance constraints, pinned to other parts and pushed out of collision volumes.
//
// The scene's cloth bucket steps and draws it; the walk over its object's parts draws nothing. A step is
// always a thirtieth of a second, times the object's base animation speed.

#include "engine/objects/PartTriMesh.h"

#include <vector>

class MdlNodeCloth;
class PartCollision;

class PartCloth : public PartTriMesh {
public:
    // A vertex held at an offset in the space of a part.
    struct HardConstraint {
        int32_t vertex;
        Vector offset;
        Part* part;
    };

    explicit PartCloth(MdlNode* node);
    ~PartCloth() override;

    // Where the centre vertex is, without a rotation.
    void GetWorld(Vector& position, Quaternion& orientation) const override;
    PartCloth* AsPartCloth() override { return this; }
    void Draw(bool) override {}
    void PostProcess(Part* root) override;
    ZyphraBoundsType GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType wanted) override;
    BoundsFrame GetBoundsReferenceFrame() override { return BoundsFrame::World; }
    void SetupVertexArrays() override;
    void PushPrimitives() override;
    void UnSetupVertexArrays() override {}

    // Lays the cloth out at rest.
    void Move(const Vector& position, const Quaternion& orientation);
    void MoveToPart();

    // These carry it along as it hangs.
    void Translate(const Vector& offset);
    void MoveToPartSpace(const Vector& position, const Quaternion& orientation);
    void MoveToWorldSpace(const Vector& position, const Quaternion& orientation);

    // One step; nothing outside a scene's animation or drawing.
    void AnimateFromBucket(float dt);
    void SetNewAnimationSpeed(float newSpeed, float oldSpeed);
    void DrawFromBucket(bool flag);

    MdlNodeCloth& ClothNode() const;

    std::vector<Vector> m_aPositions;
    std::vector<Vector> m_aNormals;
    std::vector<Vector> m_aPreviousPositions;
    List<HardConstraint> m_lstHardConstraints;
    List<PartCollision*> m_lstColliders;
    bool m_bInSimulation = true;

private:
    void AccumulateForces();
    void MoveVerts();
    void SatisfyConstraints();
    int ConstraintIterations() const;
    void ApplyPins();
    void DoCollisions();
    void CollideWithObject(Gob& other);
    void CollideWithOwnPart(const PartCollision& collider);
    void CalculateNormals();
    void CalculateBounds();
    void FollowWithBounds();

    std::vector<Vector> m_aFaceNormals;
    uint32_t m_nVertexPool = 0;
    uint32_t m_nVertexOffset = 0;
};
