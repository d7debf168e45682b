#pragma once

// Works out where the bones lie in a pose: it bends arms and legs so that hands and feet reach their places.
//
// A foot on the ground always gets there, for the body sinks as far as the leg needs. A hand that can't reach
// stops at arm's length.

#include "kit/figures/Pose.h"

namespace kit::figures {

// The placement of each bone within its parent. The pose must name every channel. Throws
// std::invalid_argument when a foot lies farther out than its leg is long.
std::vector<Placement> Solve(const Skeleton& skeleton, const Pose& pose);

} // namespace kit::figures
