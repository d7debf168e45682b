#pragma once

// What a scene sorts into its render buckets: objects, emitters and single particles.
//
// In each frame the scene prepares every element, sorts the buckets, draws the elements and then lets them
// clean up. A bucket only borrows its elements.

struct Vector;
class Scene;

class ISortedRenderable {
public:
    virtual ~ISortedRenderable() = default;

    virtual void ISRDoPreRendering(Scene* scene, float dt) = 0;
    virtual bool ISRShouldTestVisibility() = 0;

    // The box is in world space.
    virtual void ISRGetBoundingBox(Vector& min, Vector& max) = 0;

    virtual void ISRRender(Scene* scene) = 0;
    virtual void ISRDoPostRendering() = 0;
    virtual bool ISRIsEffect() = 0;

    // Transparent elements are drawn after opaque ones.
    virtual bool ISRIsTransparent() = 0;

    virtual float ISRGetDistance() = 0;
    virtual bool ISRIsGob() { return false; }
};
