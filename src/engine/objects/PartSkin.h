#pragma once

// A mesh whose vertices follow up to four bones each. The bones are the nodes of its model.
//
// Drawing turns the object's pose into one 3 x 4 matrix for each slot of the skin's palette. A vertex program
// blends with them, or the processor does when the render settings ask for that or no scene is current. The
// lists and the palette here are shared by all skins, so only one skin is drawn at a time.

#include "engine/objects/PartTriMesh.h"

#include <array>

class MdlNodeSkin;

class PartSkin : public PartTriMesh {
public:
    using PartTriMesh::PartTriMesh;

    PartSkin* AsPartSkin() override { return this; }
    MdlNodeSkin* SkinNode() const;

    int HitCheckGeom(const Vector&, Vector&, Vector*, CHitInfo*, float) override { return 0; }
    ZyphraBoundsType GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType wanted) override;

    bool IsRenderable() override;
    void Project(const Vector& lightPosition, float radius, const Plane& plane,
                 CZypShadowData* data) override;
    void Draw(bool blurPass) override;
    void DrawNormals() override {}
    void SetupVertexArrays() override;
};

// The palette: three rows for each of 48 slots. Row r gives coordinate r of a point (x, y, z, 1).
inline constexpr int BonePaletteRows = 48 * 3;
inline constexpr int LowBoneRows = 51; // These go into the lower of two blocks of registers.
using BoneRow = std::array<float, 4>;
inline std::array<BoneRow, BonePaletteRows> g_vbones{};

// The poses that were gathered last, relative to their object.
inline List<Vector> g_tbones;
inline List<Quaternion> g_qbones;

// Sets the lists to the pose of every part of the root's model, composed under the given pose. Entry i
// belongs to the model's node i in depth-first order, whatever was appended to the tree or taken from it.
void GatherBones(Part* root, List<Vector>& positions, List<Quaternion>& orientations, const Vector& position,
                 const Quaternion& orientation);

// Fills g_vbones for the skin. The bones are gathered first when those of `object` are stale, or when the
// last ones came from another tree. The skin may belong to the object's shadow graft.
void BuildBonePalette(PartSkin* skin, Gob* object);

// Loads g_vbones into the vertex programs' constants.
void UploadBonePalette();

void RenderSkinnedVP(PartSkin* skin);

// The way of drawing that needs no scene, and so has no lights. RenderSkinned poses the bones, and
// ExecuteSkinTransforms blends with them and draws. Its lists have an entry for each entry of the bone map.
void RenderSkinned(PartSkin* skin);
void ExecuteSkinTransforms(MdlNodeSkin* node, List<Vector>& positions, List<Matrix>& rotations,
                           PartSkin* skin);
