#pragma once

// One part of a scene object, as the game sees it: a bone, a mesh, a light, a hook to attach things to.
//
// A part belongs to its object and dies with it, or when it is amputated. Positions are in metres.

#include "core/base/List.h"
#include "core/math/Quaternion.h"

class CBaseMaterial;
class CHitInfo;
class CNodeMaterial;
class CZypObject;
class Part;

class CZypPart {
public:
    virtual ~CZypPart() = default;

    // The name is empty when the part's node belongs to no model.
    virtual const char* Name() const = 0;

    // Turns a position and an orientation of the world into the part's own space.
    virtual void GetLocal(Vector& position, Quaternion& orientation) const = 0;
    virtual void GetWorld(Vector& position, Quaternion& orientation) const = 0;

    virtual Part* const* GetChildren() const = 0;
    virtual int GetNumChildren() const = 0;
    virtual CZypPart* GetParent() const = 0;
    virtual CZypObject* GetZypObject() const = 0;

    // The nearest part of the subtree that the segment touches, or null. The segment and the hit point are in
    // the parent's space, and `scale` is the product of the scales above the part.
    virtual CZypPart* HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* query, float scale) = 0;

    // A mesh draws with its node's material until it gets a local one. Within one pass over a tree the two
    // lists pair the copies made so far with their sources, so that parts with one source share one copy.
    virtual bool CreateLocalMaterial(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources) = 0;
    virtual bool SetLocalMaterial(CBaseMaterial* material) = 0;
    virtual void SetMaterialDecalMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                            const Vector& value) = 0;
    virtual void SetMaterialAmbient(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                    const Vector& value) = 0;
    virtual void SetMaterialFresnel(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                    float value) = 0;
    virtual void SetMaterialCubeMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                           float value) = 0;
    virtual void SetMaterialBumpCoordMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                                float value) = 0;

    // Prints where the members lie in memory, one line for each level of the class.
    virtual void printMemory() = 0;
};
