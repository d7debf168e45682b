/*
 * Groups living floaties by object and passes each frame's update down to them. Add makes the
 * floaty, and a group if the object has none yet; groups that have run empty are dropped at the
 * end of Update. Within a group the order of the vector is the order of adding, on which the
 * parting of overlapping floaties rests. A group from Get can therefore be gone after the next
 * Update.
 */
#include "game/hud/floaties/CFloatyStorage.h"

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/hud/floaties/CFloatyObject.h"

#include <algorithm>

namespace {

// The kind is const and set by the constructor of each config class, so it tells which cast is
// right. What is neither text nor picture is a health bar.
std::unique_ptr<CFloatyObject> MakeFloaty(const CFloatyConfigBase& config) {
    using Kind = CFloatyConfigBase::Kind;
    if (config.m_eKind == Kind::Text)
        return std::make_unique<CFloatyLabel>(static_cast<const CFloatyText&>(config));
    if (config.m_eKind == Kind::Image)
        return std::make_unique<CFloatyLabel>(static_cast<const CFloatyImage&>(config));
    return std::make_unique<CFloatyProgressBarObject>(static_cast<const CFloatyProgressBar&>(config));
}

bool Matches(const CFloatyStorageElement& element, CObjectId object) {
    return object == CObjectId::INVALID_OID || element.m_oidObject == object;
}

} // namespace

CFloatyStorageElement::CFloatyStorageElement(CObjectId object)
    : m_oidObject(object) {}

// Defined here, where CFloatyObject is a full type, as the vector of unique_ptrs has to delete
// them.
CFloatyStorageElement::~CFloatyStorageElement() = default;

CFloatyObject* CFloatyStorageElement::Find(uint32_t id) const {
    const auto found = std::ranges::find(m_aFloaties, id, &CFloatyObject::m_nID);
    return found == m_aFloaties.end() ? nullptr : found->get();
}

bool CFloatyStorageElement::CheckForDuplicateID(uint32_t id) const {
    return Find(id) != nullptr;
}

bool CFloatyStorageElement::Remove(uint32_t id) {
    const auto found = std::ranges::find(m_aFloaties, id, &CFloatyObject::m_nID);
    if (found == m_aFloaties.end())
        return false;
    m_aFloaties.erase(found);
    return true;
}

void CFloatyStorageElement::SetVisible(bool visible) {
    for (const auto& floaty : m_aFloaties)
        floaty->SetVisible(visible);
}

void CFloatyStorageElement::Update() {
    CGameObject* object = FindObject(m_oidObject);
    // The object is gone, and its floaties go with it. The storage then drops the empty group.
    if (!object)
        return m_aFloaties.clear();
    const uint64_t now = WorldTimer().GetSnapshotTime();
    for (const auto& floaty : m_aFloaties)
        floaty->Update(*object, now);
    // Update only marks a floaty dead, so the loop above can run undisturbed. The dead go before
    // the overlaps are settled, so that they push nothing aside.
    std::erase_if(m_aFloaties, [](const auto& floaty) { return !floaty->IsAlive(); });
    if (m_bPreventOverlaps)
        PreventOverlaps();
}

// A later floaty moves up when the top edge of an earlier one lies within its height. With the
// earlier top at 100, a later one at 90 and 20 high goes to 100 - 20 - 1 = 79. Extents are read
// afresh for each pair, so a floaty already moved is compared at its new place. Sideways distance
// does not count.
void CFloatyStorageElement::PreventOverlaps() {
    for (size_t earlier = 0; earlier < m_aFloaties.size(); ++earlier) {
        const int top = m_aFloaties[earlier]->GetExtent().top;
        for (size_t later = earlier + 1; later < m_aFloaties.size(); ++later) {
            CGuiExtent extent = m_aFloaties[later]->GetExtent();
            if (extent.top <= top && top < extent.Bottom()) {
                extent.top = top - extent.height - 1;
                m_aFloaties[later]->SetExtent(extent);
            }
        }
    }
}

bool CFloatyStorage::IsDuplicate(const CFloatyConfigBase& config) const {
    const CFloatyStorageElement* element = Get(config.m_oidObject);
    // Tests the id the config asks for, not the one assigned. A config with 0 passes, as the free
    // ids start above it.
    return element && element->CheckForDuplicateID(config.m_nUniqueID);
}

void CFloatyStorage::Add(const CFloatyConfigBase& config, uint32_t id) {
    // Both tests come before the floaty is made, since making it already adds a panel to the GUI.
    if (!FindObject(config.m_oidObject) || IsDuplicate(config))
        return;
    std::unique_ptr<CFloatyObject> floaty = MakeFloaty(config);
    // A floaty added while all are hidden must start hidden too.
    floaty->SetVisible(m_bVisible);
    floaty->m_nID = id;

    CFloatyStorageElement* element = Get(config.m_oidObject);
    if (!element)
        element = m_aElements.emplace_back(std::make_unique<CFloatyStorageElement>(config.m_oidObject)).get();
    element->m_aFloaties.push_back(std::move(floaty));
}

// With the invalid id, the first group that has the id loses its floaty and the search ends there.
// A group left empty stays until the next Update.
void CFloatyStorage::Remove(uint32_t id, CObjectId object) {
    for (const auto& element : m_aElements)
        if (Matches(*element, object) && element->Remove(id))
            return;
}

CFloatyStorageElement* CFloatyStorage::Get(CObjectId object) const {
    const auto found =
        std::ranges::find_if(m_aElements, [&](const auto& element) { return Matches(*element, object); });
    return found == m_aElements.end() ? nullptr : found->get();
}

void CFloatyStorage::SetVisible(bool visible) {
    m_bVisible = visible;
    for (const auto& element : m_aElements)
        element->SetVisible(visible);
}

void CFloatyStorage::Update() {
    for (const auto& element : m_aElements)
        element->Update();
    std::erase_if(m_aElements, [](const auto& element) { return element->m_aFloaties.empty(); });
}
