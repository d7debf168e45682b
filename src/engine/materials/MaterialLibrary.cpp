/*
 * Keeps shared materials in an owning vector and in two sorted lists of pointers, one by content
 * and one by id, which are searched by halving. AddByID and Add look for a material first, and
 * either raise its count or hand a new one to Enter, which files it in all three and loads its
 * textures. Delete takes it out again when the count runs out. Materials of text models wait in
 * the top list of a stack until GetLocalMaterial exchanges a position for a shared copy. Whatever
 * the orders compare mustn't change while a material is filed.
 */
#include "engine/materials/MaterialLibrary.h"

#include "engine/materials/MaterialFiles.h"
#include "engine/resources/ZypResources.h"
#include "platform/ByteReader.h"

// MaterialLibraryInstance starts with a constant null, set before any initialiser like this one
// runs, so it can't be reset after the library is made.
CZypMaterialLibrary* g_pMaterialLibrary = CZypMaterialLibrary::CreateCZypMaterialLibrary();

namespace {

// Materials without an id come first.
int CompareIds(const CNodeMaterial* a, const CNodeMaterial* b) {
    // Unsigned wrap-around turns NoId into 0, while id 0 becomes 1 and id 7 becomes 8.
    const auto rank = [](const CNodeMaterial* material) { return material->m_id + 1; };
    static_assert(CNodeMaterial::NoId + 1 == 0);
    return (rank(a) > rank(b)) - (rank(a) < rank(b));
}

// The content order has tolerances, and so isn't the strict order that the standard searches ask for.
template <class Order>
int Search(const List<CNodeMaterial*>& list, const CNodeMaterial* material, Order order, bool& found) {
    // Both ends are inclusive, so an empty list skips the loop and gives place 0. On a miss, low
    // is the place for insertion: seeking 7 among 2, 5, 9 looks at 5, then at 9, and ends with 2.
    // Among several equals, the one hit first is the answer.
    int low = 0;
    for (int high = list.count - 1; low <= high;) {
        const int middle = (low + high) / 2;
        const int side = order(material, list[middle]);
        if (side == 0) {
            found = true;
            return middle;
        }
        if (side < 0)
            high = middle - 1;
        else
            low = middle + 1;
    }
    found = false;
    return low;
}

// Treats an equal entry as smaller, so that Search never stops early and ends behind the last
// equal. Inserting B into A, B, B gives place 3.
template <class Order>
void InsertBehindEquals(List<CNodeMaterial*>& list, CNodeMaterial* material, Order order) {
    bool found;
    list.Insert(material,
                Search(
                    list, material, [order](auto* a, auto* b) { return order(a, b) < 0 ? -1 : 1; }, found));
}

std::unique_ptr<CNodeMaterial> CopyOf(const CNodeMaterial& material) {
    auto copy = std::make_unique<CNodeMaterial>();
    copy->CopyDescription(material);
    return copy;
}

std::unique_ptr<CNodeMaterial> ReadNumberedMaterial(uint32_t id) {
    // Names are signed: the id 0xFFFFFFFE is sought as "-2.mab".
    const std::string name = std::to_string(static_cast<int32_t>(id));
    const ScopedResource resource(ZypResGet(name.c_str(), ".mab"));
    return resource ? ReadBinaryMaterial(ByteReader(resource->Unread()), name.c_str()) : nullptr;
}

CNodeMaterial* AddReference(CNodeMaterial* material) {
    material->m_referenceCount++;
    return material;
}

} // namespace

CZypMaterialLibrary* CZypMaterialLibrary::CreateCZypMaterialLibrary() {
    if (!MaterialLibraryInstance)
        MaterialLibraryInstance = new CZypMaterialLibrary;
    return MaterialLibraryInstance;
}

CZypMaterialLibrary::~CZypMaterialLibrary() {
    // DefaultCompareNodeMaterial reads this pointer and accepts null, so it mustn't go on pointing
    // to a deleted library.
    MaterialLibraryInstance = nullptr;
}

// --- Shared materials.

CNodeMaterial* CZypMaterialLibrary::AddByID(const CNodeMaterial* material, uint32_t id) {
    // Stands in for the material when only an id is given. When a material is given, Exists goes
    // by that material's own id, or by its content if it has none; `id` then only numbers a new
    // copy.
    CNodeMaterial sought;
    sought.m_id = id;
    if (CNodeMaterial* known = Exists(material ? material : &sought))
        return AddReference(known);
    std::unique_ptr<CNodeMaterial> added = material ? CopyOf(*material) : ReadNumberedMaterial(id);
    if (!added)
        return nullptr;
    // A resource that carries another id would never be found again.
    added->m_id = id;
    return Enter(std::move(added), 1);
}

CNodeMaterial* CZypMaterialLibrary::Add(const CNodeMaterial* material) {
    bool found;
    // Outside binarize mode the content order compares ids first, so equal materials with
    // different ids are kept apart.
    const int place = FindMaterial(material, found);
    return found ? AddReference(m_byContent[place])
                 : Enter(CopyOf(*material), material->m_referenceCount + 1);
}

CNodeMaterial* CZypMaterialLibrary::Enter(std::unique_ptr<CNodeMaterial> material, int32_t references) {
    // The vector may move its pointers as it grows, but the material itself stays where it is. Its
    // id and values must be final by now, because both lists are sorted by them; the textures
    // don't count in either order and can come last.
    CNodeMaterial* entered = m_owned.emplace_back(std::move(material)).get();
    AddSorted(entered);
    AddSortedByID(entered);
    entered->m_referenceCount = references;
    entered->InitializeTextures();
    return entered;
}

// The material is sought by its address, because after Clear there is nothing left to read of it.
void CZypMaterialLibrary::Delete(const CNodeMaterial* material) {
    const auto owned = std::ranges::find(m_owned, material, &std::unique_ptr<CNodeMaterial>::get);
    // The count is lowered only if the material was found. From 2 it drops to 1 and the material
    // stays; from 1 it drops to 0 and the material goes.
    if (owned == m_owned.end() || --(*owned)->m_referenceCount > 0)
        return;
    // The pointers leave the lists before the erase below destroys the material and releases its
    // textures.
    for (List<CNodeMaterial*>* list : {&m_byContent, &m_byId, &m_binarized})
        list->Remove(owned->get());
    m_owned.erase(owned);
}

// Drops the shared materials whatever their counts. Pointers that users still hold may afterwards
// only be given to Delete. The lists of the text models stay.
void CZypMaterialLibrary::Clear() {
    m_byContent = m_byId = m_binarized = List<CNodeMaterial*>();
    m_owned.clear();
}

// --- Materials of the caller's own.

std::unique_ptr<CNodeMaterial> CZypMaterialLibrary::LoadLocalMaterial(const char* name) {
    const ScopedResource resource(ZypResGet(name, ".mab"));
    // The text form is tried only when there is no binary one. A damaged binary material gives
    // null.
    if (!resource)
        return LoadLocalASCIIMaterial(name);
    std::unique_ptr<CNodeMaterial> material = ReadBinaryMaterial(ByteReader(resource->Unread()), name);
    if (material)
        material->InitializeTextures();
    return material;
}

std::unique_ptr<CNodeMaterial> CZypMaterialLibrary::LoadLocalASCIIMaterial(const char* name) {
    const ScopedResource resource(ZypResGet(name, ".mat"));
    if (!resource)
        return nullptr;
    // Reads from the current resource, so `resource` has to stay open until this is done.
    std::unique_ptr<CNodeMaterial> material = ReadTextMaterial();
    material->InitializeTextures();
    return material;
}

// --- The materials of text models.

void CZypMaterialLibrary::AddASCIIList() {
    m_textLists.emplace_back();
}

void CZypMaterialLibrary::RemoveASCIIList() {
    if (!m_textLists.empty())
        m_textLists.pop_back();
}

// The position in the list is the number by which GetLocalMaterial finds the material. With no
// list open, the material is destroyed on return, since it was passed by value.
void CZypMaterialLibrary::AddASCIIMaterial(std::unique_ptr<CNodeMaterial> material) {
    if (!m_textLists.empty())
        m_textLists.back().push_back(std::move(material));
}

void CZypMaterialLibrary::ClearTempASCIIMaterials() {
    if (!m_textLists.empty())
        m_textLists.back().clear();
}

CNodeMaterial* CZypMaterialLibrary::GetLocalMaterial(uint32_t position) {
    if (m_textLists.empty() || position >= m_textLists.back().size())
        return nullptr;
    CNodeMaterial* material = m_textLists.back()[position].get();
    // Without an id the material is sought by its content, so equal materials of several text
    // models share one copy.
    material->m_id = CNodeMaterial::NoId;
    if (!m_binarize)
        return Add(material);
    CNodeMaterial* numbered = AddNewMaterialToBinarize(material);
    m_binarized.AddUnique(numbered);
    return numbered;
}

// A new material has one reference more than users, so that it keeps its number when they are gone.
CNodeMaterial* CZypMaterialLibrary::AddNewMaterialToBinarize(const CNodeMaterial* material) {
    if (CNodeMaterial* known = Exists(material))
        return AddReference(known);
    // AddByID gives the first reference and AddReference the second, so one Delete leaves a count
    // of 1. Without a callback the number is the count of filed materials: with five of them, the
    // next becomes 5.
    return AddReference(AddByID(material, GetLocalBinarizeID ? GetLocalBinarizeID(material) : m_byId.count));
}

// --- Searching.

CNodeMaterial* CZypMaterialLibrary::Exists(const CNodeMaterial* material) const {
    bool found, byContent;
    const int place = FindMaterialByID(material, found, byContent);
    // A place means something only in the list that was searched, and byContent tells which one
    // that was.
    return found ? (byContent ? m_byContent : m_byId)[place] : nullptr;
}

int CZypMaterialLibrary::FindMaterial(const CNodeMaterial* material, bool& found) const {
    return Search(m_byContent, material, DefaultCompareNodeMaterial, found);
}

int CZypMaterialLibrary::FindMaterialByID(const CNodeMaterial* material, bool& found, bool& byContent) const {
    found = false;
    byContent = material && material->m_id == CNodeMaterial::NoId;
    if (!material)
        return 0;
    return byContent ? FindMaterial(material, found) : Search(m_byId, material, CompareIds, found);
}

void CZypMaterialLibrary::AddSorted(CNodeMaterial* material) {
    InsertBehindEquals(m_byContent, material, DefaultCompareNodeMaterial);
}

void CZypMaterialLibrary::AddSortedByID(CNodeMaterial* material) {
    InsertBehindEquals(m_byId, material, CompareIds);
}
