#pragma once

// The small kinds of part, which add little to Part.

#include "core/base/SafePointer.h"
#include "engine/objects/CZypObject.h"
#include "engine/objects/Part.h"

// Marks a place for a camera.
class PartCamera : public Part {
public:
    using Part::Part;
    PartCamera* AsPartCamera() override { return this; }
};

// A place where another model stands, as an object of its own that is attached here and dies with the part.
class PartReference : public Part {
public:
    using Part::Part;
    ~PartReference() override { DeleteReferenceObject(); }
    PartReference* AsPartReference() override { return this; }
    void DeleteReferenceObject();

    // The pointer is weak because the object is registered by name, so that others can find and delete it.
    SafePointer<CZypObject> m_referenceObject;
};

// Carries the movement that an animation gives to the whole object. Its pose doesn't act on its children.
class PartGob : public Part {
public:
    explicit PartGob(MdlNode* node);
    PartGob* AsPartGob() override { return this; }
    void ResetDefaultValues() override;

    bool m_movesObject = true;
    float m_fAccuracyMultiplier = 1;
    float m_fGravityMultiplier = 1;
    float m_fFrictionMultiplier = 1;
};
