#pragma once

// The base of every kind of part. A part is the instance of one model node, and holds what changes from
// object to object: above all the pose, which animation writes.
//
// A part owns its children and borrows its node. Parts without an object are the static geometry of rooms.
// PartTree.h builds and searches trees of parts.

#include "core/base/SafePointer.h"
#include "core/base/TightList.h"
#include "engine/objects/CZypPart.h"
#include "engine/objects/Pose.h"

#include <cstdint>
#include <initializer_list>

class CZypShadowData;
class Gob;
class MdlNode;
class PartAABB;
class PartCamera;
class PartCloth;
class PartCollision;
class PartCollisionCapsule;
class PartCollisionLozenge;
class PartCollisionSphere;
class PartDanglyBone;
class PartEmitter;
class PartGob;
class PartLight;
class PartReference;
class PartSkin;
class PartTriMesh;
class PartTrigger;
class PartWeaponTrail;
struct Plane;

// A box is given by its two corners, a sphere by its centre (the first vector) and its radius.
enum class ZyphraBoundsType { None = 0, Any = 1, Box = 2, Sphere = 3 };
enum class BoundsFrame { Local = 0, World = 1 };

// The number of parts alive.
inline int countpart = 0;

class Part : public CZypPart, public SafePointerList<Part> {
public:
    // Values of m_holdCount. Animation moves a part only while it isn't held.
    static constexpr int32_t NotHeld = 0, HeldByHand = 1, MostHeld = 2;

    // The pose and the scale start as the node's.
    explicit Part(MdlNode* node);
    Part(const Part&) = delete;
    Part& operator=(const Part&) = delete;
    ~Part() override;

    // The tree
    const char* Name() const override;
    Part* const* GetChildren() const override { return m_children.items; }
    int GetNumChildren() const override { return m_children.count; }
    CZypPart* GetParent() const override { return m_parent; }
    CZypObject* GetZypObject() const override;

    // Calls the function for every part below this one. The children of one part are visited in order.
    void ForEachDescendant(void (*visit)(Part*, void*), void* data);

    // Life. The two notices come when the tree of an object, or of a room's static geometry, is complete.
    virtual void OnGobCreated() {}
    virtual void OnStaticPartCreated() {}
    virtual void PostProcess(Part* root);
    virtual void ResetDefaultValues();
    virtual void Animate(float /*dt*/) {}
    void printMemory() override;

    // Transforms. A part's scale acts on its children, not on its own offset.
    void GetLocal(Vector& position, Quaternion& orientation) const override;
    void GetWorld(Vector& position, Quaternion& orientation) const override;
    Pose LocalPose() const { return {m_position, m_orientation}; }

    // The pose that places the part and its children. That of a gob part has gone into the object's instead.
    Pose PlacingPose() const;

    // Where the tree puts the part. This is Part::GetWorld, also for cloth, which answers GetWorld otherwise.
    Pose WorldPose() const;

    // Kinds
    virtual PartLight* AsPartLight() { return nullptr; }
    virtual PartCamera* AsPartCamera() { return nullptr; }
    virtual PartTriMesh* AsPartTriMesh() { return nullptr; }
    virtual PartWeaponTrail* AsPartWeaponTrail() { return nullptr; }
    virtual PartEmitter* AsPartEmitter() { return nullptr; }
    virtual PartReference* AsPartReference() { return nullptr; }
    virtual PartAABB* AsPartAABB() { return nullptr; }
    virtual PartCloth* AsPartCloth() { return nullptr; }
    virtual PartSkin* AsPartSkin() { return nullptr; }
    virtual PartTrigger* AsPartTrigger() { return nullptr; }
    virtual PartGob* AsPartGob() { return nullptr; }
    virtual PartDanglyBone* AsPartDanglyBone() { return nullptr; }
    virtual PartCollision* AsPartCollision() { return nullptr; }
    virtual PartCollisionSphere* AsPartCollisionSphere() { return nullptr; }
    virtual PartCollisionCapsule* AsPartCollisionCapsule() { return nullptr; }
    virtual PartCollisionLozenge* AsPartCollisionLozenge() { return nullptr; }

    // Only meshes have materials.
    bool CreateLocalMaterial(List<CBaseMaterial*>&, List<CNodeMaterial*>&) override { return false; }
    bool SetLocalMaterial(CBaseMaterial*) override { return false; }
    void SetMaterialDecalMultiplier(List<CBaseMaterial*>&, List<CNodeMaterial*>&, const Vector&) override {}
    void SetMaterialAmbient(List<CBaseMaterial*>&, List<CNodeMaterial*>&, const Vector&) override {}
    void SetMaterialFresnel(List<CBaseMaterial*>&, List<CNodeMaterial*>&, float) override {}
    void SetMaterialCubeMultiplier(List<CBaseMaterial*>&, List<CNodeMaterial*>&, float) override {}
    void SetMaterialBumpCoordMultiplier(List<CBaseMaterial*>&, List<CNodeMaterial*>&, float) override {}

    // Hit tests. HitCheckGeom tests the part's own geometry in its own space and shortens `end` to the hit
    // point. It gives 0 for a miss and StartsInsideBox for a segment that begins inside a mesh's box.
    static constexpr int StartsInsideBox = -1;
    Part* HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* query, float scale) override;
    virtual int HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* query, float scale);

    // Drawing. Mat and UnMat frame Draw. In the blur pass only weapon trails appear.
    virtual bool IsRenderable() { return false; }
    virtual void Project(const Vector& /*lightPosition*/, float /*radius*/, const Plane&, CZypShadowData*) {}
    virtual void TransformModelviewMatrix();
    virtual void Mat() {}
    virtual void UnMat() {}
    virtual void Draw(bool /*blurPass*/) {}

    // Bounds. The minimum box grows to hold the subtree's vertices, in the object's space. The minimum sphere
    // of the subtree is in the part's space.
    virtual void GetMinimumBoundingBox(Vector& min, Vector& max, float scale);
    virtual void GetMinimumSphere(Vector& centre, float& radius);
    virtual ZyphraBoundsType GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType wanted);
    virtual BoundsFrame GetBoundsReferenceFrame() { return BoundsFrame::Local; }

    MdlNode* m_node;
    Vector m_position{}; // in the parent's space
    Quaternion m_orientation;
    float m_scale = 1;

    // The subtree holds a mesh or an emitter. Drawing, shadows and bounds skip a subtree that doesn't.
    bool m_hasGeometry = false;

    TightList<Part*> m_children;
    Part* m_parent = nullptr;
    Gob* m_object = nullptr;
    int32_t m_holdCount = NotHeld;
    Part* m_shadowPartner = nullptr; // the matching part of the object's shadow graft

protected:
    // Prints the label and the place of each member within the part.
    void PrintMemberPlaces(const char* label, std::initializer_list<const void*> members,
                           const char* ending = "\n") const;
};
