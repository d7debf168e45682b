/*
 * Finds the value of a controller at a given time and writes it into the attribute of the part
 * that it drives. Control resolves the attribute, gets a pointer to it and hands Apply a sampler,
 * with which Apply blends towards the value at the later time. The samplers for floats, vectors
 * and rotations share GetKeyIndexAndAlpha, which finds the two neighbouring keys; outside the keys
 * the first or the last one holds. A part of the wrong kind gives a null pointer and a key of the
 * wrong kind a false result, and either leaves the attribute as it was.
 */
#include "engine/animation/keys/Keys.h"

#include "core/math/Splines.h"
#include "engine/animation/AnimRun.h"
#include "engine/animation/keys/Hierarchy.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartLight.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/particles/PartEmitter.h"

namespace {

// A time that is exactly a key's counts as just before it.
constexpr float KeyMargin = 1e-5f;

// Lets the switches below cast and pick a member in one step: a part of another kind casts to
// null, and null comes out.
template <class Kind, class Value>
Value* MemberOf(Kind* part, Value Kind::*member) {
    return part ? &(part->*member) : nullptr;
}

// For floats and vectors, which `read` makes from their slots.
template <class Read>
auto Sample(const GenericController& controller, const MdlNodeAnim& node, float time, Read read) {
    int index;
    float alpha;
    controller.GetKeyIndexAndAlpha(time, &node, index, alpha);
    // Index 0 takes the first key, and an index equal to the key count takes the last: with 4
    // keys, index 4 reads key 3.
    if (index == 0 || index == controller.m_keyCount)
        return read(KeySlots(controller, node, std::max(index - 1, 0)));

    const auto start = read(KeySlots(controller, node, index - 1));
    const auto end = read(KeySlots(controller, node, index));
    if (!controller.IsBezier())
        return Blend(start, end, alpha);
    // Tangents are stored as offsets from their own keys, so each is added to its key to give a
    // control point.
    return InterpolateBezier(start, end,
                             start + read(KeySlots(controller, node, index - 1, KeyEntry::OutTangent)),
                             end + read(KeySlots(controller, node, index, KeyEntry::InTangent)), alpha);
}

// A kind that is neither Quaternion nor Quaternion32Bit is read as the two slots of the 64-bit
// form, so the kind must be checked beforehand, as GetQuaternionValue does.
Quaternion QuaternionOf(KeyKind kind, const float* slots) {
    if (kind == KeyKind::Quaternion)
        return {slots[3], slots[0], slots[1], slots[2]};
    return kind == KeyKind::Quaternion32Bit ? UncompressQuaternion32Bit(slots[0])
                                            : UncompressQuaternion64Bit(slots[0], slots[1]);
}

// `sample` has the form of GetFloatValue without the node.
template <class Value, class Sampler>
void Apply(Value* attribute, float from, float to, float weight, Sampler sample) {
    // The goal is sampled before anything is written, so that a failed sample leaves the attribute
    // untouched.
    Value goal;
    if (!attribute || !sample(to, goal))
        return;
    // With a real start time the animation's value at that time replaces the part's present one.
    // With 2 at the start and 6 at the end, a weight of 0.25 gives 3; from a present value of 10
    // it gives 9.
    if (!IsFromPresentPose(from))
        sample(std::clamp(from, 0.0f, LatestKeyTime), *attribute);
    // A full weight copies the goal, which keeps the rounding of a blend out of it.
    if (weight == 1)
        *attribute = goal;
    else
        *attribute = Blend(*attribute, goal, weight);
}

} // namespace

// Null means that the part has no such attribute. An attribute without a case of its own is looked
// up among the emitter's values, so a new one for another kind of part needs its own case here.
float* FloatAttribute(Part& part, PartAttribute attribute) {
    switch (attribute) {
    case PartAttribute::Scale:
        return &part.m_scale;
    case PartAttribute::LightRadius:
        return MemberOf(part.AsPartLight(), &PartLight::m_radius);
    case PartAttribute::LightShadowRadius:
        return MemberOf(part.AsPartLight(), &PartLight::m_shadowRadius);
    case PartAttribute::LightVerticalDisplacement:
        return MemberOf(part.AsPartLight(), &PartLight::m_verticalDisplacement);
    case PartAttribute::LightMultiplier:
        return MemberOf(part.AsPartLight(), &PartLight::m_multiplier);
    case PartAttribute::MeshAlpha:
        return MemberOf(part.AsPartTriMesh(), &PartTriMesh::m_alpha);
    case PartAttribute::MeshTextureWCoord:
        return MemberOf(part.AsPartTriMesh(), &PartTriMesh::m_fTextureWCoord);
    case PartAttribute::GobAccuracyMultiplier:
        return MemberOf(part.AsPartGob(), &PartGob::m_fAccuracyMultiplier);
    case PartAttribute::GobFrictionMultiplier:
        return MemberOf(part.AsPartGob(), &PartGob::m_fFrictionMultiplier);
    case PartAttribute::GobGravityMultiplier:
        return MemberOf(part.AsPartGob(), &PartGob::m_fGravityMultiplier);
    default:
        PartEmitter* emitter = part.AsPartEmitter();
        return emitter ? emitter->m_Values.FindFloat(attribute) : nullptr;
    }
}

Vector* VectorAttribute(Part& part, PartAttribute attribute) {
    switch (attribute) {
    case PartAttribute::Position:
        return &part.m_position;
    case PartAttribute::LightColor:
        return MemberOf(part.AsPartLight(), &PartLight::m_color);
    case PartAttribute::LightShadowColor:
        return MemberOf(part.AsPartLight(), &PartLight::m_shadowColor);
    case PartAttribute::LightRimColor:
        return MemberOf(part.AsPartLight(), &PartLight::m_rimLightColor);
    case PartAttribute::MeshSelfIllumColor:
        return MemberOf(part.AsPartTriMesh(), &PartTriMesh::m_selfIllumColor);
    default:
        PartEmitter* emitter = part.AsPartEmitter();
        return emitter ? emitter->m_Values.FindVector(attribute) : nullptr;
    }
}

// Gives the key at which the current piece ends, and how far the time is through that piece. For
// keys at ticks 0, 10 and 30, tick 15 gives index 2 and alpha 5 / 20 = 0.25, and tick 10 gives
// index 1 and alpha 1. Index 0 means at or before the first key, and the key count means after the
// last; neither has a piece to blend.
void GenericController::GetKeyIndexAndAlpha(float time, const MdlNodeAnim* node, int& index,
                                            float& alpha) const {
    const int tick = FloatToInt((time - KeyMargin) * KeyTicksPerSecond);
    const uint16_t* times = node->m_keyTimes.items + m_firstTime;
    alpha = 1;
    // The count is tested first, because without keys there is no first time to read.
    if (m_keyCount == 0 || times[0] >= tick) {
        index = 0;
    } else if (times[m_keyCount - 1] < tick) {
        index = m_keyCount;
    } else {
        // The last key is left out of the search: it is known to be late enough, and is the result
        // when no earlier key is. Two keys on one tick make a jump: with ticks 0, 10, 10 and 30,
        // tick 10 still ends at key 1, while tick 11 starts from key 2.
        index = static_cast<int>(std::lower_bound(times + 1, times + m_keyCount - 1, tick) - times);
        const int gap = times[index] - times[index - 1];
        alpha = gap > 0 ? static_cast<float>(tick - times[index - 1]) / static_cast<float>(gap) : 0;
    }
}

bool GenericController::GetFloatValue(float time, const MdlNodeAnim* node, float& value) const {
    if (Kind() != KeyKind::Float)
        return false;
    value = Sample(*this, *node, time, [](const float* slots) { return *slots; });
    return true;
}

bool GenericController::GetVectorValue(float time, const MdlNodeAnim* node, Vector& value) const {
    if (Kind() != KeyKind::Vector)
        return false;
    value = Sample(*this, *node, time, [](const float* slots) { return VectorOf(slots); });
    // Scales what the keys hold. Control adds the part's rest offset afterwards, so the offset
    // isn't scaled here.
    if (m_target == static_cast<uint32_t>(PartAttribute::Position))
        value *= position_scale_factor;
    return true;
}

void GenericController::GetQuaternionFromIndexLocation(int key, const MdlNodeAnim* node,
                                                       Quaternion& value) const {
    value = QuaternionOf(Kind(), KeySlots(*this, *node, key));
}

// The results are indexed by KeyEntry, so its three entries must keep the numbers 0 to 2.
void GenericController::GetQuaternionsForKeyframe(int key, const MdlNodeAnim* node,
                                                  Quaternion (&values)[3]) const {
    for (const KeyEntry entry : {KeyEntry::Value, KeyEntry::InTangent, KeyEntry::OutTangent})
        values[static_cast<int>(entry)] = QuaternionOf(Kind(), KeySlots(*this, *node, key, entry));
}

bool GenericController::GetQuaternionValue(float time, const MdlNodeAnim* node, Quaternion& value) const {
    if (!HoldsQuaternions(*this))
        return false;
    int index;
    float alpha;
    GetKeyIndexAndAlpha(time, node, index, alpha);
    // Reads the key that ends the piece or, outside the keys, the one that holds. In the second
    // case the value is already complete.
    GetQuaternionFromIndexLocation(std::min(index, m_keyCount - 1), node, value);
    if (index == 0 || index == m_keyCount)
        return true;

    // A Bezier key of rotations holds both control points of the piece that follows it.
    if (IsBezier()) {
        // Both control points come from the key that starts the piece and are used as they are,
        // whereas Sample takes one tangent from each key and adds it to that key's value.
        Quaternion piece[3];
        GetQuaternionsForKeyframe(index - 1, node, piece);
        value = InterpolateBezier(piece[0], value, piece[1], piece[2], alpha);
    } else {
        value = slerp(QuaternionOf(Kind(), KeySlots(*this, *node, index - 1)), value, alpha);
    }
    return true;
}

void GenericController::Control(Part* part, const MdlNodeAnim* node, float from, float to, float weight) {
    const PartAttribute target = ResolveTarget(part->m_node->m_typeId);
    const auto sampleFloat = [&](float time, float& value) { return GetFloatValue(time, node, value); };

    // Tested before the kind of the keys, because rotations come in several kinds. If the keys
    // hold no rotations, the sampler gives false and the part keeps its orientation.
    if (target == PartAttribute::Orientation) {
        Apply(&part->m_orientation, from, to, weight,
              [&](float time, Quaternion& value) { return GetQuaternionValue(time, node, value); });
    } else if (Kind() == KeyKind::Vector) {
        Apply(VectorAttribute(*part, target), from, to, weight, [&](float time, Vector& value) {
            // The result needs no test, since this branch is taken for vector keys alone. The rest
            // offset is added to the samples at both times, so a blend between them keeps it.
            GetVectorValue(time, node, value);
            value += RestOffset(*this, *part);
            return true;
        });
    } else if (target != PartAttribute::EmitterDetonate) {
        Apply(FloatAttribute(*part, target), from, to, weight, sampleFloat);
    } else if (PartEmitter* emitter = part->AsPartEmitter()) {
        // The flag passes through a float so that Apply can sample and blend it. A result other
        // than 0 sets it: an unset flag blended from the present pose towards 1 with a weight of
        // 0.3 gives 0.3, and is set.
        float raised = emitter->m_Values.detonate;
        Apply(&raised, from, to, weight, sampleFloat);
        emitter->m_Values.detonate = raised != 0;
    }
}
