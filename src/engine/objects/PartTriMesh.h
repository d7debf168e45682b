#pragma once

// A mesh, and the base of skins, walk meshes, weapon trails and cloth. The vertices belong to the model; the
// part holds what one object may change: alpha, glow, a material of its own, the lightmap.

#include "engine/objects/Part.h"

class CZypTexture;
class MdlNodeTriMesh;

// The number of meshes alive.
inline int counttrimesh = 0;

class PartTriMesh : public Part {
public:
    // A mesh with less alpha than this isn't drawn and has no bounds.
    static constexpr float LeastVisibleAlpha = 0.001f;

    explicit PartTriMesh(MdlNode* node);
    ~PartTriMesh() override;

    PartTriMesh* AsPartTriMesh() override { return this; }
    MdlNodeTriMesh* MeshNode() const;

    void ResetDefaultValues() override;
    void printMemory() override;

    // The local material, else the node's. It may be null.
    CBaseMaterial* Material() const;

    bool CreateLocalMaterial(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources) override;
    bool SetLocalMaterial(CBaseMaterial* material) override;
    void SetMaterialDecalMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                    const Vector& value) override;
    void SetMaterialAmbient(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                            const Vector& value) override;
    void SetMaterialFresnel(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                            float value) override;
    void SetMaterialCubeMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                   float value) override;
    void SetMaterialBumpCoordMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                        float value) override;

    // Hits and bounds
    int HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* query, float scale) override;
    void GetMinimumBoundingBox(Vector& min, Vector& max, float scale) override;
    void GetMinimumSphere(Vector& centre, float& radius) override;
    ZyphraBoundsType GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType wanted) override;
    virtual bool WithinRange(Vector point, float range);

    // Drawing. A mesh without an object transforms itself in Draw; an object does that for its parts.
    bool IsRenderable() override;
    void Project(const Vector& lightPosition, float radius, const Plane& plane,
                 CZypShadowData* data) override;
    void Mat() override;
    void UnMat() override;
    void Draw(bool blurPass) override;
    virtual void DrawNormals();

    // The part's alpha times its object's total alpha.
    float TotalAlpha() const;

    // The texture's angle is in radians.
    virtual void RotateTexture(float angle) { m_textureAngle = angle; }
    virtual float GetTextureAngle() { return m_textureAngle; }
    virtual void TransformTextureMatrix();
    virtual void RestoreTextureMatrix();

    // The draw call, which RenderBase makes for every render path.
    virtual void SetupVertexArrays();
    virtual void PushPrimitives();
    virtual void UnSetupVertexArrays() {}

    // The box in world space, which cloth and the static geometry of rooms keep.
    Vector m_boxMin{};
    Vector m_boxMax{};

    Vector m_selfIllumColor{};
    bool m_fogEnabled = true;
    float m_alpha = 1;
    CBaseMaterial* m_localMaterial = nullptr; // counted: change it through SetLocalMaterial
    float m_fTextureWCoord = 0;
    CZypTexture* m_lightmap = nullptr;
    float m_textureAngle = 0;

protected:
    void BindStream(int stream) const;

private:
    CBaseMaterial* LocalMaterial(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources);
};

// Draws the mesh with whatever program and states are set.
void RenderBase(PartTriMesh* part);
