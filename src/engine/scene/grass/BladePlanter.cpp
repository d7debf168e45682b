/*
 * Plants the blades of one face. The constructor seeds the random generator from the corners, so
 * the same face gets the same blades each time it is built. Next either scatters a blade over the
 * face, which makes it the centre of a clump, or sets it at the clump's radius around the last
 * scattered one.
 */
#include "engine/scene/grass/BladePlanter.h"

#include "core/math/Geometry.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr float LargestRandom = 32767;

// Keeps the sum of three random weights above 0.
constexpr float LeastWeight = 1e-6f;

// At least 0 and below 1.
float RandomFraction() {
    return rand_wincompatible() / (LargestRandom + 1);
}

float RandomAngle() {
    return RandomFraction() * 2 * HalfTurn;
}

} // namespace

BladePlanter::BladePlanter(const CZypTriangleListElem& face, const CZypGrassInfo& kind)
    : m_face(face)
    , m_kind(kind) {
    const auto& [a, b, c] = face.corners;
    m_normal = normalize(cross(b - a, c - a));
    srand_wincompatible(FloatToInt(std::round(a.x + b.y + c.z)));
}

Blade BladePlanter::Next() {
    Blade blade{};
    if (JoinsClump())
        PlaceInClump(blade);
    else
        PlaceAnywhere(blade);
    blade.facing = Quaternion(zaxis, RandomAngle());
    blade.picture = ChoosePicture();
    // The random part runs from -1 to 1: a size of 2 with a spread of 0.2 gives 1.6 to 2.4.
    blade.size = m_kind.m_fSize * (1 + m_kind.m_fSizeRandom * (2 * rand_wincompatible() / LargestRandom - 1));
    ++m_planted;
    return blade;
}

// The last blades join the clump before them when they would make less than half a clump.
bool BladePlanter::JoinsClump() const {
    if (m_kind.m_fDensity >= m_kind.m_fSparseLevel || m_planted == 0)
        return false;
    const int size = m_kind.m_nClumpSize;
    // A size of 0 puts the whole face in one clump, and testing it first avoids a remainder by 0.
    // With clumps of 4, blade 8 of 9 joins the old clump, as 8 + 2 > 9, but of 10 it starts a new
    // one.
    return size == 0 || m_planted % size != 0 || m_planted + size / 2 > m_face.blades;
}

void BladePlanter::PlaceAnywhere(Blade& blade) {
    const Vector weights{RandomFraction(), RandomFraction(), RandomFraction() + LeastWeight};
    blade.barycentrics = weights / (weights.x + weights.y + weights.z);
    const auto& [a, b, c] = m_face.corners;
    blade.foot = blade.barycentrics.x * a + blade.barycentrics.y * b + blade.barycentrics.z * c;
    m_clumpCentre = blade.foot;
}

void BladePlanter::PlaceInClump(Blade& blade) const {
    const float angle = RandomAngle();
    const Vector tangent = Orth(m_normal);
    const Vector outward = std::cos(angle) * tangent + std::sin(angle) * cross(m_normal, tangent);
    const Vector* corners = m_face.corners.data();
    // The circle may reach over the face's edge, so the point is brought back inside.
    blade.foot = PutPointInsideTriangle(m_clumpCentre + m_kind.m_fClumpRadius * outward, corners, m_normal);
    blade.barycentrics = GetBarycentrics(blade.foot, corners, m_normal, true);
}

TexCoord BladePlanter::ChoosePicture() const {
    constexpr TexCoord Pictures[] = {{0, 0}, {0.5f, 0}, {0, 0.5f}, {0.5f, 0.5f}};
    // With four chances of 0.25, a draw of 0.6 falls to 0.35 and then 0.1, which picks the third
    // picture.
    float chance = RandomFraction();
    for (size_t i = 0; i < std::size(Pictures); ++i) {
        if (chance < m_kind.m_fProbability[i])
            return Pictures[i];
        chance -= m_kind.m_fProbability[i];
    }
    return Pictures[0];
}
