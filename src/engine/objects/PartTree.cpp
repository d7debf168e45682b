/*
 * Builds part trees from model nodes and then walks them to collect parts, change settings or
 * answer questions. Building links parents and children first and post-processes the finished tree
 * afterwards. The walks rest on ForEachPart, with a cast that picks the kind of part, or on plain
 * recursion where the search may stop early. Transparency is decided for one part from its alpha,
 * its blend mode and the mean opacity of the one texture that its render path names.
 */
#include "engine/objects/PartTree.h"

#include "engine/animation/PartCloth.h"
#include "engine/animation/PartDanglyBone.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/models/Model.h"
#include "engine/objects/LocalMaterial.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/shading/RenderPaths.h"
#include "engine/textures/CZypTexture.h"
#include "platform/text/Ascii.h"

#include <cstdio>

namespace {

// The cast is a virtual method, so a derived part is found as well if it inherits or overrides
// that cast.
template <class Kind>
void Collect(Part* root, Kind* (Part::*as)(), List<Kind*>& found) {
    ForEachPart(root, as, [&](Kind* part) { found.Add(part); });
}

// Null unless the mesh's first texture has a picture.
CZypTexture* FirstTexture(const PartTriMesh* mesh) {
    // Material() prefers the mesh's local material, so a changed copy is looked at before the
    // node's.
    const CBaseMaterial* material = mesh->Material();
    CZypTexture* texture = material ? material->m_textures[0] : nullptr;
    return texture && !texture->IsNull() ? texture : nullptr;
}

// Where a render path takes its opacity from, and how to say so.
struct OpacitySource {
    // Index into the material's m_textures.
    int slot;
    bool isMask; // a mask holds the opacity in its colour, a decal in its alpha
    // A printf format that takes the render path as an int and then the mean as a floating-point
    // number. A new text must keep both, in this order.
    const char* reason;
};

// Returns nothing for paths whose textures don't make a mesh transparent. The caller then treats
// it as opaque.
std::optional<OpacitySource> OpacitySourceOf(const CBaseMaterial& material) {
    constexpr const char* FlaggedDecal =
        "material type is %d, blendmode is not punchthrough, useopacity flag is "
        "on, and decalalpha average value is %f";
    constexpr const char* Mask =
        "material type is %d, blendmode is not punchthrough, and opacitymask averagevalue is %f";
    constexpr const char* Decal =
        "material type is %d, blendmode is not punchthrough, and decalalphamean is %f";

    switch (material.RenderPathID) {
    case RenderPath::FlatDecal:
    case RenderPath::LightMapped:
    case RenderPath::FlatRimLight:
        // On these three paths the decal's alpha counts only if the material's flag is exactly 1.
        if (material.Opacity1 != 1)
            return std::nullopt;
        return OpacitySource{0, false, FlaggedDecal};
    case RenderPath::OverlayLightMapped:
    case RenderPath::Glaze:
    case RenderPath::GlazeLightMapped:
        return std::nullopt;
    case RenderPath::IrradianceSphereMapped:
    case RenderPath::IrradianceSphereMappedLight:
        return OpacitySource{2, true, Mask};
    case RenderPath::Fabric:
    case RenderPath::FabricLightMapped:
    case RenderPath::FresnelLightMapped:
        return OpacitySource{1, true, Mask};
    default:
        return OpacitySource{0, false, Decal};
    }
}

} // namespace

Part* CreateInstanceTreeR(MdlNode* root) {
    Part* const part = root ? root->CreateInstanceDispatch() : nullptr;
    if (!part)
        return nullptr;

    // Room for one child per node. If one of five nodes makes no part, four places are filled in
    // order and the array is cut to four below, so no empty entries remain.
    part->m_children.allocate(root->m_children.count);
    int made = 0;
    for (MdlNode* node : root->m_children) {
        if (Part* child = CreateInstanceTreeR(node)) {
            child->m_parent = part;
            part->m_children[made++] = child;
        }
    }
    if (made < part->m_children.count)
        part->m_children.allocate(made);
    return part;
}

Part* CreateInstanceTree(MdlNode* root) {
    Part* const tree = CreateInstanceTreeR(root);
    // Done once from the top, when the links in both directions exist. CreateInstanceTreeR can't
    // do it, since it calls itself for the subtrees.
    if (tree)
        tree->PostProcess(tree);
    return tree;
}

std::vector<Part*> PartsBreadthFirst(Part* root) {
    std::vector<Part*> parts;
    if (root)
        parts.push_back(root);
    // The vector is queue and result in one. It grows while it is read, so the loop uses an index,
    // which stays valid when the storage moves.
    for (size_t next = 0; next < parts.size(); next++) {
        const TightList<Part*>& children = parts[next]->m_children;
        parts.insert(parts.end(), children.begin(), children.end());
    }
    return parts;
}

Part* FindPart(Part* root, const char* name) {
    // An empty name finds nothing, even if some part has no name.
    if (!root || !name || !*name)
        return nullptr;
    if (EqualsIgnoringCase(root->Name(), name))
        return root;
    for (Part* child : root->m_children)
        if (Part* found = FindPart(child, name))
            return found;
    return nullptr;
}

void MakeInlinePartList(Part* root, List<Part*>& parts) {
    ForEachPart(root, [&](Part* part) { parts.Add(part); });
}

void findalllightparts(Part* root, List<PartLight*>& lights) {
    Collect(root, &Part::AsPartLight, lights);
}

// Skins are found too, because they inherit this cast from PartTriMesh.
void findalltrimeshparts(Part* root, List<PartTriMesh*>& meshes) {
    Collect(root, &Part::AsPartTriMesh, meshes);
}

void findallclothparts(Part* root, List<PartCloth*>& cloths) {
    Collect(root, &Part::AsPartCloth, cloths);
}

void findallcollisionparts(Part* root, List<PartCollision*>& volumes) {
    Collect(root, &Part::AsPartCollision, volumes);
}

void findalldanglybones(Part* root, List<PartDanglyBone*>& bones, bool wholeChains) {
    // In a chain A, B, C of dangly bones below an ordinary part, A alone passes without
    // `wholeChains`, because the parents of B and C are dangly bones themselves.
    ForEachPart(root, &Part::AsPartDanglyBone, [&](PartDanglyBone* bone) {
        if (wholeChains || !bone->m_parent || !bone->m_parent->AsPartDanglyBone())
            bones.Add(bone);
    });
}

void findallmaterials(Part* root, List<CBaseMaterial*>& materials) {
    ForEachPart(root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) {
        // Shares nothing between meshes, unlike CreateLocalMaterial: two meshes with one node
        // material get a copy each. SetLocalMaterial counts the mesh's reference before the
        // temporary gives up its own at the end of the statement.
        if (!mesh->m_localMaterial)
            mesh->SetLocalMaterial(NewLocalMaterial(mesh->MeshNode()->m_material).get());
        // Meshes may already share a local material, which is then listed once.
        if (mesh->m_localMaterial)
            materials.AddUnique(mesh->m_localMaterial);
    });
}

void GetAllNamedTextures(Part* root, List<CZypTexture*>& textures, const char* name) {
    ForEachPart(root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) {
        if (CZypTexture* texture = FirstTexture(mesh);
            texture && name && EqualsIgnoringCase(texture->GetName(), name))
            textures.AddUnique(texture);
    });
}

bool TreeHasGeometry(Part* root) {
    // A part without an object ends the search for its whole subtree, whereas TreeHasTransparency
    // still looks at the children of such a part.
    if (!root || !root->m_object)
        return false;
    return root->AsPartTriMesh() || std::ranges::any_of(root->m_children, TreeHasGeometry);
}

bool TreeHasTransparency(Part* root) {
    if (!root)
        return false;
    return PartHasTransparency(root, nullptr, 0) ||
           std::ranges::any_of(root->m_children, TreeHasTransparency);
}

bool PartHasTransparency(Part* part, char* reason, int size) {
    const PartTriMesh* mesh = part->AsPartTriMesh();
    if (!mesh || !mesh->m_object)
        return false;

    // snprintf accepts a null buffer if its size is 0, so the calls below need no test of their
    // own. A negative size becomes 0 instead of a huge unsigned number.
    const size_t room = reason ? std::max(size, 0) : 0;
    // The part's own alpha is judged, not the object's. It comes before the blend mode, so a faded
    // punch-through mesh still counts as transparent.
    if (mesh->m_alpha < 1) {
        std::snprintf(reason, room, "partalpha = %f", mesh->m_alpha);
        return true;
    }

    const CBaseMaterial* material = mesh->Material();
    if (!material || ZypIsBlendModePunchThrough(material->m_sourceBlend, material->m_destinationBlend))
        return false;
    const std::optional<OpacitySource> source = OpacitySourceOf(*material);
    const CZypTexture* texture = source ? material->m_textures[source->slot] : nullptr;
    if (!texture)
        return false;

    // A mean of 1 needs full opacity throughout, so 0.98 already counts as transparent. `reason`
    // is left untouched if the answer is no.
    const float mean = source->isMask ? texture->GetByteMean() : texture->GetAlphaMean();
    if (mean < 1)
        std::snprintf(reason, room, source->reason, material->RenderPathID, mean);
    return mean < 1;
}

bool TreeSetGeometryFlags(Part* root) {
    if (!root)
        return false;
    root->m_hasGeometry = root->AsPartTriMesh() || root->AsPartEmitter();
    // The call stands on the right of |=, so it runs even when the flag is set already. A
    // short-circuiting || would leave later children without their flags.
    for (Part* child : root->m_children)
        root->m_hasGeometry |= TreeSetGeometryFlags(child);
    return root->m_hasGeometry;
}

void PartSetFog(Part* root, bool enabled) {
    ForEachPart(root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) { mesh->m_fogEnabled = enabled; });
}

int PartSetCanDownSample(Part* root, char canDownSample) {
    int told = 0;
    ForEachPart(root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) {
        // A first texture implies a material, so Material() isn't null below. Two meshes that
        // share a texture count as two.
        if (FirstTexture(mesh)) {
            mesh->Material()->SetDownSampling(canDownSample, 0);
            told++;
        }
    });
    return told;
}

void ChangePartTexturePrefix(Part* part, void* prefix) {
    PartTriMesh* mesh = part->AsPartTriMesh();
    if (!mesh)
        return;

    const std::string_view letters = static_cast<const char*>(prefix);
    std::string name = mesh->MeshNode()->texture1;
    // Replaces as many letters as the prefix has: "room_a" with "XY" becomes "XYom_a". A name
    // shorter than the prefix is replaced whole. It starts from the node's name, so repeated calls
    // don't build on each other.
    name.replace(0, letters.size(), letters);
    name = name.substr(0, MaxTree::MaxNameLength);

    // The part holds one reference to its lightmap and gives it back before the pointer is
    // overwritten.
    if (mesh->m_lightmap)
        ZypTextureRelease(mesh->m_lightmap);
    mesh->m_lightmap = ZypTextureGet(name.c_str());
}
