#pragma once

// Binds the shapes of a figure to its bones.

#include "kit/baker/Compiler.h"
#include "kit/figures/Skeleton.h"

namespace kit::figures {

constexpr const char* SkinTraits[] = {"glow", "soft", "favour", "below", "shadow", "hidden"};

// A skin for each material and glow, and an unseen one of all shapes that cast the shadow.
std::vector<ModelMesh> MakeSkins(Job& job, const Skeleton& skeleton,
                                 const std::vector<shapes::Piece>& pieces);

} // namespace kit::figures
