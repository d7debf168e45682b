#pragma once

// A material that belongs to parts instead of the library. It is counted, and dies with its last user.

#include "engine/materials/Material.h"

#include <memory>

struct ReleaseLocalMaterial {
    void operator()(CBaseMaterial* material) const {
        if (material && --material->m_referenceCount <= 0)
            delete material;
    }
};

// One use of a local material, for whoever hands it out to parts.
using HeldMaterial = std::unique_ptr<CBaseMaterial, ReleaseLocalMaterial>;

// Null for no source.
inline HeldMaterial NewLocalMaterial(const CBaseMaterial* source) {
    if (!source)
        return nullptr;
    HeldMaterial copy(new CBaseMaterial);
    copy->Copy(source);
    copy->m_referenceCount = 1;
    return copy;
}
