/*
 * Builds the data of a vertex and decides when two count as the same. The comparison goes
 * attribute by attribute through the PostProcessed functions, which share one tolerance, while
 * skin weights have their own.
 */
#include "engine/models/processing/VertexData.h"

#include "engine/models/MdlNodeMeshKinds.h"
#include "platform/text/Ascii.h"

namespace {

// Both are squares of distances.
constexpr float Tolerance = 1e-6f;
constexpr float WeightTolerance = 1e-4f;

bool Near(const Vector& a, const Vector& b) {
    // Comparing squares avoids a root: the limit is a distance of 0.001, so 0.0005 apart is equal
    // and 0.002 is not.
    return magnitudesqr(a - b) < Tolerance;
}

} // namespace

// A missing colour becomes white and a missing alpha 0, so vertices without them still compare
// equal.
VertexData::VertexData(const Vector& position, const Vector& normal, const Vector* tex0, const Vector* tex1,
                       const Vector* tex2, const Vector* tex3, const Vector* color, const float* alpha)
    : m_position(position)
    , m_normal(normal)
    , m_color(color ? *color : Vector{1, 1, 1})
    , m_alpha(alpha ? *alpha : 0) {
    const Vector* sets[] = {tex0, tex1, tex2, tex3};
    for (int set = 0; set < TextureSetCount; ++set)
        if (sets[set]) {
            m_texCoords[set] = *sets[set];
            m_presentSets |= 1 << set;
        }
}

// Closeness isn't transitive: a may equal b and b equal c while a and c differ.
bool VertexData::operator==(const VertexData& other) const {
    return PostProcessedVertexPositionsEqual(m_position, other.m_position) &&
           std::ranges::equal(m_texCoords, other.m_texCoords, PostProcessedTextureCoordinatesEqual) &&
           PostProcessedNormalsEqual(m_normal, other.m_normal) &&
           PostProcessedColorsEqual(m_color, other.m_color) &&
           PostProcessedVertexAlphasEqual(m_alpha, other.m_alpha);
}

bool PostProcessedVertexPositionsEqual(const Vector& a, const Vector& b) {
    return Near(a, b);
}

bool PostProcessedTextureCoordinatesEqual(const Vector& a, const Vector& b) {
    return Near(a, b);
}

bool PostProcessedNormalsEqual(const Vector& a, const Vector& b) {
    return Near(a, b);
}

bool PostProcessedColorsEqual(const Vector& a, const Vector& b) {
    return Near(a, b);
}

bool PostProcessedVertexAlphasEqual(float a, float b) {
    return (a - b) * (a - b) < Tolerance;
}

bool PostProcessedSkinVertexWeightsEqual(const SkinVertexWeight& a, const SkinVertexWeight& b) {
    if (a.count != b.count)
        return false;
    for (int bone = 0; bone < a.count; ++bone) {
        const float difference = a.weights[bone] - b.weights[bone];
        // Bones are compared place by place, so the same bones in another order are unequal.
        // Weights may differ by less than 0.01: 0.500 and 0.505 match.
        if (!EqualsIgnoringCase(a.names[bone], b.names[bone]) || difference * difference >= WeightTolerance)
            return false;
    }
    return true;
}
