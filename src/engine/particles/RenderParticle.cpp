/*
 * Lets the scene sort and draw a single particle's quad like any other transparent object.
 * Pre-rendering derives the box and the camera distance from the four corners and stores them, so
 * it has to run before the getters are asked. Drawing borrows the render state of the emitter and
 * puts it back afterwards.
 */
#include "engine/particles/RenderParticle.h"

#include "engine/particles/PartEmitter.h"
#include "engine/scene/Camera.h"

#include <utility>

void RenderParticle::ISRDoPreRendering(Scene*, float) {
    if (std::exchange(m_bPreRendered, true))
        return;
    // Starting from a corner, not from zero, keeps the world's origin out of the box.
    m_vBoxMin = m_vBoxMax = m_aVertices[0].position;
    for (const RenderVertexVTC& vertex : m_aVertices) {
        m_vBoxMin = VectorMin(m_vBoxMin, vertex.position);
        m_vBoxMax = VectorMax(m_vBoxMax, vertex.position);
    }
    // Without a camera the distance keeps its previous value.
    if (!CurrentCamera)
        return;

    // A quad that reaches through the plane of the camera is at no distance.
    const Vector look = CurrentCamera->GetLookDir();
    float least = INFINITY;
    float most = -INFINITY;
    for (const RenderVertexVTC& vertex : m_aVertices) {
        const float depth = dot(vertex.position - CurrentCamera->GetPosition(), look);
        least = std::min(least, depth);
        most = std::max(most, depth);
    }
    // Depths from 2 to 5 give 2, depths from -5 to -2 also give 2, and depths from -1 to 3 give 0.
    m_fDistance = std::max({least, -most, 0.0f});
}

void RenderParticle::ISRGetBoundingBox(Vector& min, Vector& max) {
    min = m_vBoxMin;
    max = m_vBoxMax;
}

void RenderParticle::ISRRender(Scene*) {
    bool fogWasOn;
    PartEmitter::StartEmitterLayer();
    m_pEmitter->SetupRenderProperties(&fogWasOn);
    D3DRender::RenderObjectsVTCQuadUP(m_aVertices.data(), static_cast<int>(m_aVertices.size()));
    m_pEmitter->RestoreRenderProperties(fogWasOn);
    PartEmitter::StopEmitterLayer();
}

// The centre is the mean of the corners and the radius reaches the farthest one, so the sphere
// encloses the quad.
void RenderParticle::GetSphere(Vector& centre, float& radius) const {
    centre = {};
    for (const RenderVertexVTC& vertex : m_aVertices)
        centre += vertex.position / static_cast<float>(m_aVertices.size());
    radius = 0;
    for (const RenderVertexVTC& vertex : m_aVertices)
        radius = std::max(radius, magnitude(vertex.position - centre));
}
