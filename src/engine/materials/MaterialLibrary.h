#pragma once

// The material library: loads the material of an id once, from the resource "<id>.mab", shares it among the
// model nodes that use it, and counts them. It also loads materials by name, which then belong to the caller,
// and keeps the materials of the text models that are being read. Main thread only.

#include "core/base/List.h"
#include "engine/materials/Material.h"

#include <memory>
#include <vector>

// Orders materials by what they hold: below, at or above 0. The blend pair doesn't count.
int DefaultCompareNodeMaterial(const CNodeMaterial* a, const CNodeMaterial* b);

class CZypMaterialLibrary {
public:
    // The one library, which is made at the first call.
    static CZypMaterialLibrary* CreateCZypMaterialLibrary();
    ~CZypMaterialLibrary();

    // --- Shared materials. Each answer carries one more reference, which Delete drops.
    // Without a material the resource is loaded; null when it is missing or damaged.
    CNodeMaterial* AddByID(const CNodeMaterial* material, uint32_t id);
    // The library's own copy of a material, found by its content.
    CNodeMaterial* Add(const CNodeMaterial* material);
    // Ignores null, and a material that isn't or is no longer the library's.
    void Delete(const CNodeMaterial* material);
    void Clear();
    int GetCount() const { return static_cast<int>(m_owned.size()); }

    // --- Materials of the caller's own: from "<name>.mab", else from the text "<name>.mat", else null.
    std::unique_ptr<CNodeMaterial> LoadLocalMaterial(const char* name);
    std::unique_ptr<CNodeMaterial> LoadLocalASCIIMaterial(const char* name);

    // --- The materials of text models: a stack of lists, in which nodes name a material by its position.
    void AddASCIIList();
    void RemoveASCIIList();
    void AddASCIIMaterial(std::unique_ptr<CNodeMaterial> material);
    void ClearTempASCIIMaterials();
    // The shared copy of a material of the top list; null when there is no such.
    CNodeMaterial* GetLocalMaterial(uint32_t position);

    // --- Binarize mode, which turns text materials into numbered ones.
    CNodeMaterial* AddNewMaterialToBinarize(const CNodeMaterial* material);
    CNodeMaterial* Exists(const CNodeMaterial* material) const;
    bool m_binarize = false;

    // --- The searches answer the place of the equal material, or the place where the material belongs.
    int FindMaterial(const CNodeMaterial* material, bool& found) const;
    // A material without an id is sought by its content, and the place is then one of the content list.
    int FindMaterialByID(const CNodeMaterial* material, bool& found, bool& byContent) const;

    static inline CZypMaterialLibrary* MaterialLibraryInstance = nullptr;

private:
    using OwnedMaterials = std::vector<std::unique_ptr<CNodeMaterial>>;

    CZypMaterialLibrary() = default;
    CNodeMaterial* Enter(std::unique_ptr<CNodeMaterial> material, int32_t references);
    void AddSorted(CNodeMaterial* material);
    void AddSortedByID(CNodeMaterial* material);

    // The first three hold the same materials.
    OwnedMaterials m_owned;
    List<CNodeMaterial*> m_byContent;
    List<CNodeMaterial*> m_byId;
    List<CNodeMaterial*> m_binarized;
    std::vector<OwnedMaterials> m_textLists;
};

// There from the start of the program until the game's clean-up deletes it.
extern CZypMaterialLibrary* g_pMaterialLibrary;
// Numbers the materials in binarize mode; while it is null, they are numbered as they come.
inline uint32_t (*GetLocalBinarizeID)(const CNodeMaterial* material) = nullptr;
