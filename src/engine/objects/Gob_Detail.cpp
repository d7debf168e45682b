/*
 * Measures how far an object is from the camera and derives its level-of-detail distance and
 * fading from that. CalculateDistance has to run before CalculateLOD, which reads the stored
 * distance. A carried object takes its detail from its carrier, so that both fade together. The
 * fade range is shared by all objects.
 */
#include "engine/objects/Gob.h"

#include "core/math/Geometry.h"
#include "engine/backend/Zyphra.h"
#include "engine/models/Model.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/Camera.h"

// How far an object is from the camera, and how much of it is left at that distance.

namespace {

constexpr float DefaultFadeNear = 16, DefaultFadeFar = 24;
float characterfadenear = DefaultFadeNear;
float characterfadefar = DefaultFadeFar;

// Objects with a longer diagonal than a person's keep their detail farther away.
constexpr float PersonSize = 3.52f;

// Falls in a straight line between the two distances: with 16 and 24, a distance of 20 gives 0.5.
float CharacterFade(float distance) {
    if (distance <= characterfadenear)
        return 1;
    return distance >= characterfadefar
               ? 0
               : (characterfadefar - distance) / (characterfadefar - characterfadenear);
}

} // namespace

void CZypRenderOptions::GetCharacterFadeDistanceDefault(float* fadeNear, float* fadeFar) {
    *fadeNear = DefaultFadeNear;
    *fadeFar = DefaultFadeFar;
}

void CZypRenderOptions::GetCharacterFadeDistance(float* fadeNear, float* fadeFar) {
    *fadeNear = characterfadenear;
    *fadeFar = characterfadefar;
}

// A negative near distance becomes 0, and far lands beyond near even for swapped arguments: near
// 30 and far 10 store 30 and about 60.
void CZypRenderOptions::SetCharacterFadeDistance(float fadeNear, float fadeFar) {
    constexpr float ShortestFade = 0.0001f;
    characterfadenear = std::max(fadeNear, 0.0f);
    characterfadefar = 2 * std::max(fadeFar, characterfadenear + ShortestFade);
}

void Gob::CalculateDistance(Camera* camera) {
    OncePerChain([&] {
        const Pose eye = camera->WorldPose();
        Vector min, max;
        // The box is turned into the camera's axes, since only its extent in depth matters below.
        GetRotatedAABB((-eye.orientation * m_orientation).getmatrix(), m_looseBoxMin, m_looseBoxMax, min,
                       max);
        const float depth = eye.ApplyInverse(m_position).z;
        const float z1 = depth + min.z, z2 = depth + max.z;
        // A box that straddles the camera's plane has distance 0. Otherwise the nearer face
        // counts, on either side: depths of -11 and -9 give 9.
        m_cameraDistance = z1 < 0 && z2 > 0 ? 0 : std::min(std::abs(z1), std::abs(z2));

        if (Gob* carrier = Carrier())
            carrier->CalculateDistance(camera);
    });
}

void Gob::CalculateLOD() {
    OncePerChain([&] {
        if (!ZypGetGobLODEnabled()) {
            m_lodDistance = 0;
            m_lodAlpha = m_lodAlphaOfEffects = 1;
            m_isVeil = false;
        } else if (Gob* carrier = Carrier()) {
            carrier->CalculateLOD();
            m_lodDistance = carrier->GetLODDistance();
            m_lodAlphaOfEffects = carrier->m_lodAlphaOfEffects;
            // A carried effect follows the carrier's alpha for effects, not the one for its body.
            m_lodAlpha = HasModelFlag(ModelFlag::Effect) ? m_lodAlphaOfEffects : carrier->GetLODAlpha();
            m_isVeil = carrier->m_isVeil;
        } else {
            const float size = magnitude(m_looseBoxMax - m_looseBoxMin);
            // An object with a diagonal of 7.04 at distance 20 counts as being at 10. The lower
            // limit of 1 keeps small objects from counting as farther away than they are.
            m_lodDistance = m_cameraDistance / std::max(size / PersonSize, 1.0f);
            const bool fades = HasModelFlag(ModelFlag::Character) || HasModelFlag(ModelFlag::AlwaysVisible);
            const float left = fades && GetLODFadingEnabled() ? CharacterFade(m_cameraDistance) : 1;
            m_lodAlpha = m_nearAlpha * left;
            m_lodAlphaOfEffects = m_nearAlphaOfEffects * left;
            m_isVeil = m_nearAlpha < 1;
        }
    });
}

// The distances are ignored; only the count is kept, and the index starts again at 0.
void Gob::SetUpImposters(int count, const float* /*distances*/) {
    m_imposterIndex = 0;
    m_imposterCount = count;
}
