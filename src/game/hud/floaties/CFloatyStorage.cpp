#include "game/hud/floaties/CFloatyStorage.h"

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/floaties/CFloatyObject.h"

#include <algorithm>

namespace {

std::unique_ptr<CFloatyObject> MakeFloaty(const CFloatyConfigBase& config) {
    using Kind = CFloatyConfigBase::Kind;
    if (config.m_eKind == Kind::Text)
        return std::make_unique<CFloatyLabel>(static_cast<const CFloatyText&>(config));
    if (config.m_eKind == Kind::Image)
        return std::make_unique<CFloatyLabel>(static_cast<const CFloatyImage&>(config));
    return std::make_unique<CFloatyProgressBarObject>(static_cast<const CFloatyProgressBar&>(config));
}

constexpr CGuiExtent Picture{0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight};

CGuiExtent Moved(CGuiExtent box, GuiPoint step) {
    box.left += step.x;
    box.top += step.y;
    return box;
}

CGuiExtent MovedIntoPicture(CGuiExtent box) {
    box.left = std::clamp(box.left, 0, std::max(Picture.width - box.width, 0));
    box.top = std::clamp(box.top, 0, std::max(Picture.height - box.height, 0));
    return box;
}

// By the shortest way that stays in the picture. Where there is none, it stays.
CGuiExtent MovedOff(const CGuiExtent& place, const CGuiExtent& box) {
    if (CGuiExtent::Intersection(box, place).IsEmpty())
        return box;
    CGuiExtent nearest = box;
    int shortest = Picture.width;
    for (const GuiPoint step : {GuiPoint{place.left - box.Right(), 0},
                                {place.Right() - box.left, 0},
                                {0, place.top - box.Bottom()},
                                {0, place.Bottom() - box.top}}) {
        const CGuiExtent moved = Moved(box, step);
        const int length = std::abs(step.x + step.y);
        if (length < shortest && moved == MovedIntoPicture(moved)) {
            nearest = moved;
            shortest = length;
        }
    }
    return nearest;
}

// Each step leads past one of the taken places at least.
int DistanceToRoom(const std::vector<CFloatyObject*>& texts, const std::vector<CGuiExtent>& taken,
                   bool upwards) {
    int distance = 0;
    for (size_t step = 0; step <= taken.size(); ++step) {
        int further = 0;
        for (const CFloatyObject* text : texts) {
            const CGuiExtent extent = Moved(text->GetExtent(), {0, distance});
            for (const CGuiExtent& place : taken)
                if (!CGuiExtent::Intersection(extent, place).IsEmpty())
                    further = std::max(
                        further, 1 + (upwards ? extent.Bottom() - place.top : place.Bottom() - extent.top));
        }
        if (further == 0)
            break;
        distance += upwards ? -further : further;
    }
    return distance;
}

bool Matches(const CFloatyStorageElement& element, CObjectId object) {
    return object == CObjectId::INVALID_OID || element.m_oidObject == object;
}

} // namespace

CFloatyStorageElement::CFloatyStorageElement(CObjectId object)
    : m_oidObject(object) {}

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
    if (!object)
        return m_aFloaties.clear();
    const uint64_t now = WorldTimer().GetSnapshotTime();
    for (const auto& floaty : m_aFloaties)
        floaty->Update(*object, now);
    std::erase_if(m_aFloaties, [](const auto& floaty) { return !floaty->IsAlive(); });
    if (m_bPreventOverlaps)
        PreventOverlaps();
}

void CFloatyStorageElement::KeepTextsReadable(const std::vector<CGuiExtent>& hud) {
    std::vector<CFloatyObject*> texts;
    CGuiExtent all;
    for (const auto& floaty : m_aFloaties) {
        const CGuiExtent extent = floaty->GetExtent();
        if (!floaty->IsText() || CGuiExtent::Intersection(extent, Picture).IsEmpty())
            continue;
        all = CGuiExtent::Union(all, extent);
        texts.push_back(floaty.get());
    }
    CGuiExtent readable = MovedIntoPicture(all);
    for (const CGuiExtent& place : hud)
        readable = MovedOff(place, readable);
    for (CFloatyObject* text : texts)
        text->SetExtent(Moved(text->GetExtent(), {readable.left - all.left, readable.top - all.top}));
}

void CFloatyStorageElement::MakeWay(std::vector<CGuiExtent>& taken) {
    if (!m_bPreventOverlaps)
        return;
    std::vector<CFloatyObject*> texts;
    for (const auto& floaty : m_aFloaties)
        if (floaty->IsText())
            texts.push_back(floaty.get());
        else
            taken.push_back(floaty->GetExtent());
    for (const bool upwards : {true, false}) {
        const int distance = DistanceToRoom(texts, taken, upwards);
        const auto staysOnScreen = [distance](const CFloatyObject* text) {
            const CGuiExtent extent = text->GetExtent();
            return extent.top + distance >= 0 && extent.Bottom() + distance <= CManagerVorlings::ScreenHeight;
        };
        if (distance != 0 && std::ranges::all_of(texts, staysOnScreen)) {
            for (CFloatyObject* text : texts)
                text->SetExtent(Moved(text->GetExtent(), {0, distance}));
            break;
        }
    }
    for (const CFloatyObject* text : texts)
        taken.push_back(text->GetExtent());
}

void CFloatyStorageElement::PreventOverlaps() {
    for (size_t earlier = 0; earlier < m_aFloaties.size(); ++earlier) {
        const CGuiExtent place = m_aFloaties[earlier]->GetExtent();
        for (size_t later = earlier + 1; later < m_aFloaties.size(); ++later) {
            CGuiExtent extent = m_aFloaties[later]->GetExtent();
            if (extent.top < place.Bottom() && place.top < extent.Bottom()) {
                extent.top = place.top - extent.height - 1;
                m_aFloaties[later]->SetExtent(extent);
            }
        }
    }
}

bool CFloatyStorage::IsDuplicate(const CFloatyConfigBase& config) const {
    const CFloatyStorageElement* element = Get(config.m_oidObject);
    return element && element->CheckForDuplicateID(config.m_nUniqueID);
}

void CFloatyStorage::Add(const CFloatyConfigBase& config, uint32_t id) {
    if (!FindObject(config.m_oidObject) || IsDuplicate(config))
        return;
    std::unique_ptr<CFloatyObject> floaty = MakeFloaty(config);
    floaty->SetVisible(m_bVisible);
    floaty->m_nID = id;

    CFloatyStorageElement* element = Get(config.m_oidObject);
    if (!element)
        element = m_aElements.emplace_back(std::make_unique<CFloatyStorageElement>(config.m_oidObject)).get();
    element->m_aFloaties.push_back(std::move(floaty));
}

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

void CFloatyStorage::KeepTextsReadable(const std::vector<CGuiExtent>& hud) {
    for (const auto& element : m_aElements)
        element->KeepTextsReadable(hud);
}

void CFloatyStorage::MakeWay(std::vector<CGuiExtent>& taken) {
    for (const auto& element : m_aElements)
        element->MakeWay(taken);
}
