/*
 * Keeps a stack of named brightness curves, of which the top one is on show. Create shows an entry
 * before pushing it, removals bring back the one beneath, and an empty stack blends to the
 * identity curve. Loading folds a file's optional master curve into its three channels.
 */
#include "game/effects/CAmpEffect.h"

#include "core/base/CExoDebug.h"
#include "engine/backend/D3DRender.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/CZypScene.h"
#include "game/world/ResourceBytes.h"

#include <numeric>

namespace {

constexpr size_t PlainSize = 768, PlainSizeWithTrailer = 772;
constexpr size_t LeastMasterSize = 1024, LargestMasterSize = 1280;
constexpr float ClearingTime = 0.8f;

BrightenCurve IdentityCurve() {
    BrightenCurve curve;
    std::iota(curve.begin(), curve.end(), uint8_t{0});
    return curve;
}

} // namespace

int CAmpEffect::Create(CZypScene* scene, const CResRef& name, float blendTime) {
    if (!scene || !name.IsValid())
        return 0;
    if (m_rrEffectStack.size() == MaxEntries) {
        CExoDebug::Warning(__LINE__, __FILE__, "CAmpEffect::Create(): Stack Overflow");
        return 0;
    }
    const Entry entry{name, blendTime};
    // Shown first, so a file that can't be loaded leaves the stack as it was.
    if (!Show(entry))
        return 0;
    m_rrEffectStack.push_back(entry);
    scene->GetRenderOptions()->SetBrightenEnabled(true);
    return 1;
}

void CAmpEffect::Remove(CResRef name) {
    if (!name.IsValid())
        return;
    // Finds the oldest entry of that name, as the search starts at the bottom.
    const auto entry = std::ranges::find(m_rrEffectStack, name, &Entry::name);
    bool wasTop = false;
    if (entry != m_rrEffectStack.end()) {
        // Has to be settled before erase, which invalidates the iterator.
        wasTop = entry + 1 == m_rrEffectStack.end();
        m_rrEffectStack.erase(entry);
    }
    // Removing an entry from below the top changes nothing on screen, so nothing is shown anew.
    if (m_rrEffectStack.empty())
        ClearAll();
    else if (wasTop)
        Show(m_rrEffectStack.back());
}

void CAmpEffect::RemoveTop() {
    // The entry isn't removed by its name, which an older one may have too.
    if (m_rrEffectStack.size() <= 1)
        return ClearAll();
    m_rrEffectStack.pop_back();
    Show(m_rrEffectStack.back());
}

void CAmpEffect::ClearAll() {
    m_rrEffectStack.clear();
    const BrightenCurve identity = IdentityCurve();
    D3DRender::SetBrightenCurves(identity.data(), identity.data(), identity.data(), ClearingTime);
}

int CAmpEffect::LoadAmpFileToArrays(const CResRef& name, uint8_t* red, uint8_t* green, uint8_t* blue) {
    if (!red || !green || !blue || !name.IsValid())
        return 0;
    const ResourceBytes<RESTYPE_AMP> resource(name);
    ByteReader file = resource.Reader();
    const bool hasMaster = file.Size() >= LeastMasterSize && file.Size() <= LargestMasterSize;
    // A file of any other size is refused before the arrays are touched.
    if (!hasMaster && file.Size() != PlainSize && file.Size() != PlainSizeWithTrailer)
        return 0;

    // Each read moves the reader on, so the master must be taken before the channels, and these in
    // the order red, green, blue.
    const BrightenCurve master = hasMaster ? file.Read<BrightenCurve>() : IdentityCurve();
    // The master is applied to the channel's result: if red maps 100 to 120 and the master maps
    // 120 to 130, red[100] becomes 130.
    for (uint8_t* channel : {red, green, blue})
        std::ranges::transform(file.Read<BrightenCurve>(), channel,
                               [&](uint8_t value) { return master[value]; });
    return 1;
}

bool CAmpEffect::Show(const Entry& entry) {
    BrightenCurve red, green, blue;
    if (!LoadAmpFileToArrays(entry.name, red.data(), green.data(), blue.data()))
        return false;
    D3DRender::SetBrightenCurves(red.data(), green.data(), blue.data(), entry.blendTime);
    return true;
}
