/*
 * Changes how an object looks: its tint and alpha, its fog, and the textures and materials of its
 * parts. Most changes go to local materials held by the parts, while the materials of the model's
 * nodes serve as the source for restoring textures and for choosing meshes. Materials are loaded
 * once per call and handed to the parts that share them. Tint, glow and alpha are stored on the
 * object and announced by events.
 */
#include "engine/objects/Gob.h"

#include "engine/materials/MaterialLibrary.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/models/Model.h"
#include "engine/objects/LocalMaterial.h"
#include "engine/objects/PartTree.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/textures/CZypTexture.h"
#include "platform/text/Ascii.h"

#include <map>

// An object's colours, textures and materials.

namespace {

// Null for no name and for a material that can't be loaded.
HeldMaterial LoadMaterial(const char* name) {
    return NewLocalMaterial(name ? g_pMaterialLibrary->LoadLocalMaterial(name).get() : nullptr);
}

List<CBaseMaterial*> LocalMaterialsOf(Part* root) {
    List<CBaseMaterial*> materials;
    findallmaterials(root, materials);
    return materials;
}

// Meshes that share the material of their nodes share the local copy too.
template <class Setter, class Value>
void SetOnAllParts(Part* root, Setter set, const Value& value) {
    // Both lists live through the whole walk, so that a later part can find the copy made for an
    // earlier one. They start empty for each call.
    List<CBaseMaterial*> shared;
    List<CNodeMaterial*> sources;
    for (Part* part : PartsBreadthFirst(root))
        (part->*set)(shared, sources, value);
}

// Null when the name has no picture, which shows only once the texture is built.
CZypTexture* GetValidTexture(const char* name) {
    CZypTexture* const texture = ZypTextureGet(name);
    // A texture may still be waiting to be built, and IsInvalid tells nothing before that.
    if (!texture->IsFullyLoaded())
        ZypTextureMakeCurrent();
    if (!texture->IsInvalid())
        return texture;
    // The reference taken above is given back on failure. On success it passes to the caller.
    ZypTextureRelease(texture);
    return nullptr;
}

} // namespace

void Gob::SetColorShifting(Vector color, float alpha, int notify) {
    m_colorShift = color;
    m_colorAlpha = alpha;
    // Either a colour or an alpha turns the shift on; black with alpha 0 turns it off.
    m_colorShiftOn = magnitudesqr(color) > 0 || alpha != 0;
    if (notify)
        DoIDEvent(ZyphraEvent::ColorShifted, nullptr);
}

void Gob::SetIllumination(Vector color, int notify) {
    m_illumination = color;
    // Unlike the colour shift, illumination is on even for black.
    m_illuminationOn = true;
    if (notify)
        DoIDEvent(ZyphraEvent::Illuminated, nullptr);
}

void Gob::SetModAlpha(float alpha) {
    // Values are held between 0 and 1: 2 becomes 1 and -1 becomes 0. Written this way round, the
    // test turns a NaN into 0 as well.
    alpha = alpha > 0 ? std::min(alpha, 1.0f) : 0;
    // The event fires only on a real change, and comes last because a callback may delete the
    // object.
    if (std::exchange(m_modAlpha, alpha) != alpha)
        DoIDEvent(ZyphraEvent::ModAlphaChanged, nullptr);
}

void Gob::DisableFog() {
    PartSetFog(m_root, false);
}

void Gob::EnableFog() {
    PartSetFog(m_root, true);
}

// The old name plays no part: the first texture of each local material is replaced.
int Gob::ReplaceTexture(const char* /*oldName*/, const char* newName) {
    return ReplaceAllTextures(newName);
}

int Gob::ReplaceAllTextures(const char* name) {
    for (CBaseMaterial* material : LocalMaterialsOf(m_root))
        material->ReplaceTexture0(name);
    return 0;
}

bool Gob::RestoreTexture() {
    ForEachPart(m_root, &Part::AsPartTriMesh, [](PartTriMesh* mesh) {
        // The node's material still names the first texture that the model came with. Meshes
        // without a local material or without such a name are left alone.
        const CNodeMaterial* shared = mesh->MeshNode()->m_material;
        if (mesh->m_localMaterial && shared && shared->m_textures[0])
            mesh->m_localMaterial->ReplaceTexture0(shared->m_textures[0]->GetName());
    });
    return true;
}

int Gob::SetCanDownSample(char canDownSample) {
    // An unchanged setting returns 0 without walking the tree.
    if (std::exchange(m_canDownSample, canDownSample) == canDownSample)
        return 0;
    return PartSetCanDownSample(m_root, canDownSample);
}

bool Gob::SetTextureAttributes(const char* name, const char* settings) {
    List<CZypTexture*> textures;
    GetAllNamedTextures(m_root, textures, name);
    for (CZypTexture* texture : textures)
        ZypTextureSetAttributes(texture, settings);
    return textures.count > 0;
}

bool Gob::SetEnvironmentMap(const char* name) {
    CZypTexture* map = nullptr;
    if (name && *name && !EqualsIgnoringCase(name, "NULL")) {
        // The new map is fetched before the old one is released, so a bad name leaves the present
        // map in place. No name, or "NULL", removes the map.
        map = GetValidTexture(name);
        if (!map)
            return false;
    }

    if (CZypTexture* old = std::exchange(m_environmentMap, map))
        ZypTextureRelease(old);
    if (map)
        for (CBaseMaterial* material : LocalMaterialsOf(m_root))
            if (CZypTexture* decal = material->m_textures[0])
                decal->SetIsEnvironmentMapped(true);
    return true;
}

// Takes only the properties that are single numbers; others are ignored without notice, including
// those that the vector overload takes.
void Gob::SetLocalMaterialProperty(int property, float value) {
    if (property == MaterialProperty::CubeMultiplier)
        SetOnAllParts(m_root, &Part::SetMaterialCubeMultiplier, value);
    else if (property == MaterialProperty::BumpCoordMultiplier)
        SetOnAllParts(m_root, &Part::SetMaterialBumpCoordMultiplier, value);
    else if (property == MaterialProperty::Fresnel)
        SetOnAllParts(m_root, &Part::SetMaterialFresnel, value);
}

void Gob::SetLocalMaterialProperty(int property, const Vector& value) {
    if (property == MaterialProperty::Ambient)
        SetOnAllParts(m_root, &Part::SetMaterialAmbient, value);
    else if (property == MaterialProperty::DecalMultiplier)
        SetOnAllParts(m_root, &Part::SetMaterialDecalMultiplier, value);
}

void Gob::DeleteLocalMaterial() {
    ForEachPart(m_root, [](Part* part) { part->SetLocalMaterial(nullptr); });
}

// Reads the nodes of the object's own model, so neither local materials nor appended models show
// in the result. Each id is listed once.
void Gob::GetMaterialsList(List<unsigned>& ids) {
    ids.count = 0;
    List<MdlNode*> nodes;
    if (m_model && m_model->m_root)
        MakeInlineNodeList(m_model->m_root, nodes);
    for (MdlNode* node : nodes)
        if (const MdlNodeTriMesh* mesh = node->AsMdlNodeTriMesh(); mesh && mesh->m_material)
            ids.AddUnique(mesh->m_material->m_id);
}

// If the material can't be loaded, the parts are given null all the same, and the result is false.
bool Gob::SetLocalMaterial(const char* name) {
    const HeldMaterial material = LoadMaterial(name);
    ForEachPart(m_root, [&](Part* part) { part->SetLocalMaterial(material.get()); });
    return material != nullptr;
}

// The id serves as the material's name in decimal digits: 42 loads "42".
bool Gob::SetLocalMaterial(unsigned id) {
    return SetLocalMaterial(std::to_string(id).c_str());
}

bool Gob::SetPartLocalMaterial(const char* partName, const char* name) {
    Part* const part = PartNamed(partName);
    // Nothing is loaded unless the part exists and is a mesh.
    return part && part->AsPartTriMesh() && part->SetLocalMaterial(LoadMaterial(name).get());
}

bool Gob::SetPartLocalMaterial(const char* partName, unsigned id) {
    return SetPartLocalMaterial(partName, std::to_string(id).c_str());
}

void Gob::SetLocalMaterials(const List<unsigned>& ids, const List<const char*>& names) {
    std::map<int, HeldMaterial> loaded;
    ForEachPart(m_root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) {
        const CNodeMaterial* shared = mesh->MeshNode()->m_material;
        const int choice = shared ? ids.IndexOf(shared->m_id) : -1;
        // A mesh without a usable name keeps its material. With ids 7 and 9 but a single name,
        // meshes of material 9 have choice 1 and are skipped.
        if (choice < 0 || choice >= names.count || !names[choice])
            return;
        // Each name is loaded when first needed and shared after that. A failed load is stored as
        // null, so it isn't tried again for the next mesh.
        if (!loaded.contains(choice))
            loaded[choice] = LoadMaterial(names[choice]);
        mesh->SetLocalMaterial(loaded[choice].get());
    });
}

bool Gob::SetOverrideMaterials(const List<unsigned>& groups, const List<const char*>& names) {
    bool allLoaded = true;
    for (int i = 0; i < groups.count; i++) {
        // Unlike in SetLocalMaterials, a missing name isn't skipped: its group is given null.
        const char* name = i < names.count ? names[i] : nullptr;
        const HeldMaterial material = LoadMaterial(name);
        // Only a name that was given and couldn't be loaded counts as a failure. The other groups
        // are still handled.
        allLoaded &= material || !name;
        ForEachPart(m_root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) {
            if (static_cast<unsigned>(mesh->MeshNode()->m_nMaterialGroupID) == groups[i])
                mesh->SetLocalMaterial(material.get());
        });
    }
    return allLoaded;
}
