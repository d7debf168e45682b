// A controller under the weights of speech. The animation is a row of poses: expressions, mouth shapes and
// dedicated poses. They are taken from its keys as they are, without interpolation.

#include "engine/animation/keys/Hierarchy.h"
#include "engine/animation/keys/Keys.h"

namespace {

// Poses a part during speech by mixing whole keys of a controller under byte weights.
// ControlWeighted picks the attribute and the value type, then Speak builds a Face, which samples
// the emotion's expression once and reads mouth shapes from byte pairs. Depending on its number, a
// node takes the weighted mouth shapes or moves from the expression toward one pose of its own.
// Without outgoing weights, the present value of the part is the start of the mix.
constexpr float PosesPerSecond = 24;
constexpr int FirstDedicatedPose = 21;

float Share(uint8_t byte) {
    return static_cast<float>(byte) / 255;
}

template <class Value>
class Face {
public:
    Face(const GenericController& controller, const MdlNodeAnim& node, const VisemeBlend& blend)
        : m_controller(controller)
        , m_node(node)
        , m_blend(blend)
        , m_expression(PoseNumber(blend.emotion)) {
        // PoseNumber reads the controller and the node, so both references must be declared before
        // m_expression. An emotionBlend of 0.25 leaves three quarters of the previous emotion.
        if (blend.emotionBlend < 1)
            m_expression = Blend(PoseNumber(blend.previousEmotion), m_expression, blend.emotionBlend);
    }

    Value At(float time) const {
        int key;
        float alpha;
        m_controller.GetKeyIndexAndAlpha(time, &m_node, key, alpha);
        Value value;
        // The fraction in alpha is dropped, and an index past the end is held at the last key.
        Read(std::min(key, m_controller.m_keyCount - 1), value);
        return value;
    }

    // Calls the visitor with the value and the weight of each mouth shape of a key.
    template <class Visit>
    void ForEachShape(const uint8_t* bytes, Visit visit) const {
        // The first byte of a pair is a time within one second, the second a weight. Byte 85 gives
        // 85 / 255 = 1/3 s, which is pose 8 at 24 poses per second. An odd byte at the end is left
        // out.
        for (int i = 0; i + 1 < m_blend.pairBytes; i += 2)
            visit(At(Share(bytes[i])), Share(bytes[i + 1]));
    }

    const Value& Expression() const { return m_expression; }
    Value PoseNumber(int number) const { return At(static_cast<float>(number) / PosesPerSecond); }

private:
    void Read(int key, float& value) const { value = *KeySlots(m_controller, m_node, key); }
    void Read(int key, Vector& value) const { value = VectorOf(KeySlots(m_controller, m_node, key)); }
    void Read(int key, Quaternion& value) const {
        m_controller.GetQuaternionFromIndexLocation(key, &m_node, value);
    }

    const GenericController& m_controller;
    const MdlNodeAnim& m_node;
    const VisemeBlend& m_blend;
    Value m_expression;
};

float GetWeightedFloatValue(const Face<float>& face, const uint8_t* bytes) {
    float value = face.Expression();
    // Weights that add up to 1 replace the expression entirely. An expression of 2 and a shape of
    // 4 at weight 0.5 give 3.
    face.ForEachShape(bytes,
                      [&](float shape, float weight) { value += weight * (shape - face.Expression()); });
    return value;
}

// Vectors and rotations go by their difference from the first pose.
Vector GetWeightedVectorValue(const Face<Vector>& face, const uint8_t* bytes) {
    const Vector neutral = face.At(0);
    Vector value = face.Expression() - neutral;
    face.ForEachShape(bytes, [&](const Vector& shape, float weight) { value += weight * (shape - neutral); });
    return value;
}

Quaternion GetWeightedQuaternionValue(const Face<Quaternion>& face, const uint8_t* bytes) {
    const Quaternion neutral = face.At(0);
    Quaternion mean = neutral;
    float total = 0;
    face.ForEachShape(bytes, [&](const Quaternion& shape, float weight) {
        total += weight;
        // This keeps a running mean, so the first shape with a weight gets the share 1 and
        // displaces the neutral start. Weights of 0.5 and 0.25 give the second shape a share of
        // 1/3. The test also prevents 0 / 0 while the total is still zero.
        if (weight != 0)
            mean = slerp(mean, slerp(neutral, shape, weight), weight / total);
    });
    return face.Expression() * -neutral * mean;
}

// A node whose number names none of the dedicated poses keeps the expression.
float DedicatedWeight(const MdlNodeAnim& node, const VisemeBlend& blend) {
    const int pose = node.visemeindex - FirstDedicatedPose;
    if (pose < 0 || pose >= VisemeBlend::DedicatedPoses)
        return 0;
    // The weights of the dedicated poses lie directly behind the pairs in the same array.
    const float weight = Share(blend.to[blend.pairBytes + pose]);
    return blend.from ? Blend(Share(blend.from[blend.pairBytes + pose]), weight, blend.mix) : weight;
}

template <class Value>
Value Speak(const Value& present, const GenericController& controller, const MdlNodeAnim& node,
            const VisemeBlend& blend, Value (*weighted)(const Face<Value>&, const uint8_t*)) {
    const Face<Value> face(controller, node, blend);
    if (node.visemeindex <= blend.pairBytes + VisemeBlend::DedicatedPoses)
        return Blend(blend.from ? weighted(face, blend.from) : present, weighted(face, blend.to), blend.mix);

    const Value value =
        Blend(face.Expression(), face.PoseNumber(node.visemeindex), DedicatedWeight(node, blend));
    // With outgoing weights, DedicatedWeight has already applied the mix, so applying it here
    // again would count it twice.
    return blend.from ? value : Blend(present, value, blend.mix);
}

} // namespace

void GenericController::ControlWeighted(Part* part, const MdlNodeAnim* node, const VisemeBlend& blend) {
    const PartAttribute target = ResolveTarget(part->m_node->m_typeId);
    if (Kind() == KeyKind::Float) {
        if (float* value = FloatAttribute(*part, target))
            *value = Speak(*value, *this, *node, blend, GetWeightedFloatValue);
    } else if (Kind() == KeyKind::Vector) {
        // Speak works on offsets, so the rest is taken off the present value and put back
        // afterwards. With rest 1, present 1.2, a weighted offset of 0.4, no outgoing weights and
        // a mix of 0.5, the result is 1.3.
        const Vector rest = RestOffset(*this, *part);
        if (Vector* value = VectorAttribute(*part, target))
            *value = rest + Speak(*value - rest, *this, *node, blend, GetWeightedVectorValue);
    } else if (HoldsQuaternions(*this) && target == PartAttribute::Orientation) {
        part->m_orientation = Speak(part->m_orientation, *this, *node, blend, GetWeightedQuaternionValue);
    }
}
