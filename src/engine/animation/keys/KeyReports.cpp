// Tells an object's listeners of every key that a traced run has passed, so that they can follow a fast
// motion between two frames.

#include "engine/FrameGlobals.h"
#include "engine/animation/AnimRun.h"
#include "engine/animation/keys/Keys.h"
#include "engine/objects/Gob.h"

#include <utility>

namespace {

// False when a callback has deleted the part or the run, which may have taken the animation with it.
bool Raise(Part* part, KeyReport report) {
    const SafePointer<Part> livingPart = part;
    const SafePointer<AnimRun> livingRun = AnimRun::m_pTraceRun;
    if (part->m_object)
        part->m_object->DoIDEvent(ZyphraEvent::KeysPassed, &report);
    return livingPart && livingRun;
}

const GenericController* OtherController(const GenericController& own, MdlNodeAnim& node, const Part& part,
                                         PartAttribute target) {
    for (GenericController& other : node.m_controllers) {
        if (&other != &own && other.ResolveTarget(part.m_node->m_typeId) == target)
            return &other;
    }
    return nullptr;
}

} // namespace

bool GenericController::ReportKeys(Part* part, MdlNodeAnim* node, float from, float to) const {
    if (AnimRun::m_AnimFlags & AnimStep::Backwards)
        return true;
    const float length = AnimRun::m_AnimLength;
    const float begin = std::max(from, 0.0f);
    const float end = std::min(to, length);

    float lastTime = begin;
    float reported = 0;
    const auto reportBetween = [&](float first, float beyond) {
        for (int key = 0; key < m_keyCount; key++) {
            const float time = KeyTime(*this, *node, key);
            if (time < first || time >= beyond)
                continue;
            const float delta = time - std::exchange(lastTime, time);
            reported += delta;
            if (!ReportKey(part, node, key, delta))
                return false;
        }
        return true;
    };

    // The previous time has lost some digits on its way here, so a clock that stands may seem to go back.
    constexpr float Rounding = 1e-4f;
    const bool wrapped = end < begin - Rounding;
    if (wrapped && !reportBetween(begin, INFINITY))
        return false;
    if (wrapped)
        lastTime -= length;
    return reportBetween(wrapped ? 0 : begin, end) &&
           Raise(part, {DeltaT - reported, nullptr, nullptr, Kind() == KeyKind::Vector});
}

bool GenericController::ReportKey(Part* part, MdlNodeAnim* node, int key, float delta) const {
    const float time = KeyTime(*this, *node, key);
    Vector position;
    Quaternion orientation = part->m_orientation;
    if (GetVectorValue(time, node, position)) {
        if (const GenericController* other = OtherController(*this, *node, *part, PartAttribute::Orientation))
            other->GetQuaternionValue(time, node, orientation);
        return Raise(part, {delta, &position, &orientation, true});
    }
    if (!GetQuaternionValue(time, node, orientation))
        return true;
    const GenericController* other = OtherController(*this, *node, *part, PartAttribute::Position);
    const bool hasPosition = other && other->GetVectorValue(time, node, position);
    return Raise(part, {delta, hasPosition ? &position : nullptr, &orientation, false});
}
