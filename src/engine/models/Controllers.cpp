/*
 * Turns what model files store for controllers into engine terms: codes into attributes, offsets
 * into rest values, packed bits into quaternions. ResolveTarget sends a controller's code and node
 * type to GetOffset64, which tries a fixed table and then, for an emitter, codes counted out from
 * its field list. The unpackers cut out x, y and z and rebuild w. Apart from these, a recursive
 * walk keeps a running total of animation bytes.
 */
#include "engine/models/Controllers.h"

#include "engine/models/MdlNodeEmitter.h"
#include "engine/models/Model.h"
#include "engine/models/ModelDiagnostics.h"

#include <bit>

namespace {

struct AttributeCode {
    uint32_t kind; // The id of the nodes that have the attribute, and so of all kinds that build on them.
    uint32_t code;
    PartAttribute attribute;
};

// A code is the place that the attribute has in a part of the console's build.
constexpr AttributeCode AttributeCodes[] = {
    {MdlNode::MDLNODE_BASE_ID, 8, PartAttribute::Position},
    {MdlNode::MDLNODE_BASE_ID, 20, PartAttribute::Orientation},
    {MdlNode::MDLNODE_BASE_ID, 36, PartAttribute::Scale},
    {MdlNode::MDLNODE_LIGHT_ID, 68, PartAttribute::LightColor},
    {MdlNode::MDLNODE_LIGHT_ID, 80, PartAttribute::LightRadius},
    {MdlNode::MDLNODE_LIGHT_ID, 88, PartAttribute::LightShadowRadius},
    {MdlNode::MDLNODE_LIGHT_ID, 92, PartAttribute::LightShadowColor},
    {MdlNode::MDLNODE_LIGHT_ID, 108, PartAttribute::LightVerticalDisplacement},
    {MdlNode::MDLNODE_LIGHT_ID, 144, PartAttribute::LightMultiplier},
    {MdlNode::MDLNODE_LIGHT_ID, 164, PartAttribute::LightRimColor},
    {MdlNode::MDLNODE_TRIMESH_ID, 92, PartAttribute::MeshSelfIllumColor},
    {MdlNode::MDLNODE_TRIMESH_ID, 108, PartAttribute::MeshAlpha},
    {MdlNode::MDLNODE_TRIMESH_ID, 116, PartAttribute::MeshTextureWCoord},
    {MdlNode::MDLNODE_GOB_ID, 84, PartAttribute::GobAccuracyMultiplier},
};
constexpr uint32_t FirstEmitterCode = 72;

PartAttribute EmitterAttributeOfCode(uint32_t wanted) {
    const std::span<const EmitterValueField> fields = EmitterValueFields();
    uint32_t code = FirstEmitterCode;
    // Each code follows from the sizes of the fields before it: twelve floats precede colorStart,
    // which puts it at 72 + 12 * 4 = 120. A code that points inside a vector matches nothing.
    for (size_t index = 0; index < fields.size(); ++index) {
        if (code == wanted)
            return EmitterAttribute(index);
        code += fields[index].vector ? sizeof(Vector) : sizeof(float);
    }
    return PartAttribute::None;
}

// Packing leaves w out, and makes it positive.
Quaternion WithRebuiltW(float x, float y, float z) {
    const float squares = (x * x + y * y) + z * z;
    if (squares <= 1)
        return {std::sqrt(1 - squares), x, y, z};
    // Rounding can bring the sum above 1, where the root of 1 - squares would be NaN.
    const float length = std::sqrt(squares);
    return {0, x / length, y / length, z / length};
}

// Maps 0 to -1 and range to 1. With a range of 2046, step 1023 gives exactly 0, and 2047, the most
// that 11 bits hold, gives just over 1.
float FromSteps(uint32_t steps, uint32_t range) {
    return 2 * static_cast<float>(steps) / static_cast<float>(range) - 1;
}

} // namespace

PartAttribute GetOffset64(uint32_t code, uint32_t nodeTypeId) {
    // The kind must match too: 92 is LightShadowColor for a light but MeshSelfIllumColor for a
    // mesh.
    for (const AttributeCode& known : AttributeCodes)
        if (known.code == code && (nodeTypeId & known.kind) == known.kind)
            return known.attribute;

    const PartAttribute attribute =
        nodeTypeId == MdlNode::MDLNODE_EMITTER_ID ? EmitterAttributeOfCode(code) : PartAttribute::None;
    // ResolveTarget then stores None, which clears its mark, so a controller reports this only
    // once.
    if (attribute == PartAttribute::None)
        ModelDiagnostic("Offset32 not found for type_id %o\n", nodeTypeId);
    return attribute;
}

RestValue GetDefaultOffset64(int16_t storedOffset) {
    constexpr int16_t StoredPosition = 16, StoredOrientation = 28;
    switch (storedOffset) {
    case StoredPosition:
        return RestValue::Position;
    case StoredOrientation:
        return RestValue::Orientation;
    default:
        return RestValue::None;
    }
}

Quaternion UncompressQuaternion32Bit(float packed) {
    const auto bits = std::bit_cast<uint32_t>(packed);
    return WithRebuiltW(FromSteps(bits & 0x7FF, 2046), FromSteps(bits >> 11 & 0x7FF, 2046),
                        FromSteps(bits >> 22, 1022));
}

Quaternion UncompressQuaternion64Bit(float word1, float word2) {
    // The first word is the upper half. From the lowest bit up, x has 21 bits, y 21 (11 in the low
    // word, 10 in the high one) and z 22.
    const auto high = std::bit_cast<uint32_t>(word1), low = std::bit_cast<uint32_t>(word2);
    return WithRebuiltW(FromSteps(low & 0x1FFFFF, 1 << 21),
                        FromSteps((high & 0x3FF) << 11 | low >> 21, 1 << 21), FromSteps(high >> 10, 1 << 22));
}

// A node must be taken away with the same counts that it was added with, or the total drifts. Ten
// values, two controllers and one child make 144 + 40 + 32 + 8 = 224 bytes, before the child's
// own.
void UpdateAnimFootprint(MdlNodeAnim* node, int sign) {
    constexpr int NodeBytes = 144, ValueBytes = 4, ControllerBytes = 16, ChildBytes = 8;
    animationfootprint +=
        sign * (NodeBytes + ValueBytes * node->m_keyValues.count +
                ControllerBytes * node->m_controllers.count + ChildBytes * node->m_children.count);
    for (int child = 0; child < node->m_children.count; ++child)
        UpdateAnimFootprint(node->Child(child), sign);
}
