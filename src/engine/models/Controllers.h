#pragma once

// Keyframe controllers, and the node of an animation that holds them.
//
// A controller drives one attribute of a part. Its key times and values lie in the two lists of its node, and
// the loader has checked that all of them are there. Sampling and blending are in engine/animation.

#include "engine/models/MdlNode.h"

struct VisemeBlend;

// A part answers only for the attributes that it has: an animation may have been made for another model.
enum class PartAttribute : uint32_t {
    None,

    Position,
    Orientation,
    Scale,

    LightColor,
    LightRadius,
    LightShadowRadius,
    LightShadowColor,
    LightVerticalDisplacement,
    LightMultiplier,
    LightRimColor,

    MeshSelfIllumColor,
    MeshAlpha,
    MeshTextureWCoord,

    GobAccuracyMultiplier,
    GobFrictionMultiplier,
    GobGravityMultiplier,

    // The 48 members of EmitterValues follow in their order: ask its FindFloat and FindVector.
    FirstEmitterValue,
    EmitterDetonate = FirstEmitterValue + 47,
};

// The value of the part's node that is added to a controller's samples.
enum class RestValue : int16_t { None = -1, Position, Orientation };

// The attribute that a code of the model files stands for in parts of that kind of node.
PartAttribute GetOffset64(uint32_t code, uint32_t nodeTypeId);
RestValue GetDefaultOffset64(int16_t storedOffset);

enum class KeyKind : uint8_t {
    None = 0,
    Float = 1,
    Vector = 2,
    Quaternion = 3, // Stored x, y, z, w.
    Quaternion32Bit = 4,
    Quaternion64Bit = 5,
};

// They take the value slots as they are: each holds a pattern of 32 bits, not a number.
Quaternion UncompressQuaternion32Bit(float packed);
Quaternion UncompressQuaternion64Bit(float word1, float word2);

inline constexpr float KeyTicksPerSecond = 256;

struct GenericController {
    static constexpr uint32_t UnresolvedMark = 0x0F000000;
    static constexpr uint8_t KindMask = 0x0F;
    static constexpr uint8_t BezierBit = 0x10;
    static constexpr uint8_t UnsampledBit = 0x20;

    // A controller from a file learns its attribute from the first part that it is applied to.
    PartAttribute ResolveTarget(uint32_t nodeTypeId) {
        if (m_target & UnresolvedMark)
            SetTarget(GetOffset64(m_target & ~UnresolvedMark, nodeTypeId));
        return static_cast<PartAttribute>(m_target);
    }
    void SetTarget(PartAttribute attribute) { m_target = static_cast<uint32_t>(attribute); }

    KeyKind Kind() const { return static_cast<KeyKind>(m_type & KindMask); }
    bool IsBezier() const { return m_type & BezierBit; }

    // 0 for an unknown kind. A Bezier key has three values: itself and two tangents.
    int SlotsPerValue() const {
        constexpr int slots[KindMask + 1] = {0, 1, 3, 4, 1, 2};
        return slots[m_type & KindMask];
    }
    int SlotsPerKey() const { return SlotsPerValue() * (IsBezier() ? 3 : 1); }

    // Sampling (engine/animation/keys). The index is that of the first key at or after the time, and the
    // count of keys when there is none. The three getters refuse keys of another kind.
    void GetKeyIndexAndAlpha(float time, const MdlNodeAnim* node, int& index, float& alpha) const;
    bool GetFloatValue(float time, const MdlNodeAnim* node, float& value) const;
    bool GetVectorValue(float time, const MdlNodeAnim* node, Vector& value) const;
    bool GetQuaternionValue(float time, const MdlNodeAnim* node, Quaternion& value) const;
    void GetQuaternionFromIndexLocation(int key, const MdlNodeAnim* node, Quaternion& value) const;
    void GetQuaternionsForKeyframe(int key, const MdlNodeAnim* node, Quaternion (&values)[3]) const;

    // Blending, as Hierarchy.h describes it. A report gives false when its callback has ended the posing.
    void Control(Part* part, const MdlNodeAnim* node, float from, float to, float weight);
    void ControlWeighted(Part* part, const MdlNodeAnim* node, const VisemeBlend& blend);
    bool ReportKeys(Part* part, MdlNodeAnim* node, float from, float to) const;
    bool ReportKey(Part* part, MdlNodeAnim* node, int key, float delta) const;

    uint32_t m_target = 0;
    RestValue m_base = RestValue::None;
    uint16_t m_keyCount = 0; // At least 1 in a loaded model.
    uint16_t m_firstTime = 0;
    uint16_t m_firstValue = 0;
    uint8_t m_type = 0;
};

class MdlNodeAnim : public MdlNode {
public:
    MdlNodeAnim()
        : MdlNode(MDLNODE_ANIM_ID) {}

    // Every child of an animation's node is one itself.
    MdlNodeAnim* Child(int index) const { return static_cast<MdlNodeAnim*>(m_children[index]); }

    void InternalParseField(char* line);

    // These apply all controllers (engine/animation/keys), and give false when a callback has ended the
    // posing.
    bool Control(Part* part, bool isGobAnimation, float from, float to, float weight);
    bool ControlBase(Part* part, float from, float to, float weight);
    bool ControlMdlNodeGob(Part* part, bool isGobAnimation, float from, float to, float weight);
    void ControlWeighted(Part* part, const VisemeBlend& blend);

    uint32_t m_drivenTypeId = MDLNODE_BASE_ID;
    List<GenericController> m_controllers;
    TightList<uint16_t> m_keyTimes; // In 1/256 s.
    TightList<float> m_keyValues;
    int32_t visemeindex = 6;
};

// The three lists of an animation node, to which the model text appends.
struct ControllerStores {
    List<GenericController>& controllers;
    TightList<uint16_t>& times;
    TightList<float>& values;
};

// Adds (sign 1) or takes away (sign -1) the bytes of the node and all below it in `animationfootprint`.
void UpdateAnimFootprint(MdlNodeAnim* node, int sign);
