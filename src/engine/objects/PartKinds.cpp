#include "engine/objects/PartKinds.h"

#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/Gob.h"

void PartReference::DeleteReferenceObject() {
    // The object may be dying already, and one of its callbacks may be what deletes this part.
    if (Gob* object = AsGob(m_referenceObject); object && !object->IsBeingDestroyed())
        delete object;
}

PartGob::PartGob(MdlNode* node)
    : Part(node) {
    PartGob::ResetDefaultValues();
}

void PartGob::ResetDefaultValues() {
    Part::ResetDefaultValues();
    const MdlNodeGob& node = *static_cast<MdlNodeGob*>(m_node);
    m_fAccuracyMultiplier = node.m_fAccuracyMultiplier;
    m_fGravityMultiplier = node.m_fGravityMultiplier;
    m_fFrictionMultiplier = node.m_fFrictionMultiplier;
}
