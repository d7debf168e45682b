#pragma once

// The quad of one particle, sorted among the scene's objects on its own. It belongs to its emitter, and lasts
// until the emitter is drawn again.

#include "core/math/Vector.h"
#include "engine/backend/D3DRender.h"
#include "engine/objects/ISortedRenderable.h"

#include <array>

class PartEmitter;

class RenderParticle : public ISortedRenderable {
public:
    // Works out the box and the distance, once until m_bPreRendered is cleared.
    void ISRDoPreRendering(Scene* scene, float dt) override;
    bool ISRShouldTestVisibility() override { return false; }
    void ISRGetBoundingBox(Vector& min, Vector& max) override;
    void ISRRender(Scene* scene) override;
    void ISRDoPostRendering() override {}
    bool ISRIsEffect() override { return false; }
    bool ISRIsTransparent() override { return true; }
    float ISRGetDistance() override { return m_fDistance; }
    bool ISRIsGob() override { return false; }

    void GetSphere(Vector& centre, float& radius) const;

    PartEmitter* m_pEmitter = nullptr;
    std::array<RenderVertexVTC, 4> m_aVertices{};
    bool m_bPreRendered = false;

private:
    Vector m_vBoxMin{};
    Vector m_vBoxMax{};
    float m_fDistance = 0;
};
