#pragma once

// A walk mesh. It is never drawn; its faces carry surface materials and are found through a tree of boxes.

#include "engine/objects/PartTriMesh.h"

class MdlNodeAABB;

class PartAABB : public PartTriMesh {
public:
    using PartTriMesh::PartTriMesh;

    PartAABB* AsPartAABB() override { return this; }
    MdlNodeAABB* WalkMeshNode() const;
    const Vector* GetVertex(int index) const;

    int HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* query, float scale) override;

    // Appends the faces whose boxes the capsule touches. The capsule is in the part's space.
    virtual int GetTrianglesInCapsule(const Vector& a, const Vector& b, float radius, List<int>& faces);

    bool IsRenderable() override;
    void Draw(bool) override {}
};
